/*
 * Shows the news manager's settings dialog and has the manager refresh only when the accepted
 * providers differ from the present ones.
 */
#include "news/model/ChosenSources.h"

#include "news/model/RSSNewsCage.h"
#include "shell/AppValues.h"
#include "util/Config.h"

void ChooseNewsSources(CWnd* parent)
{
    auto* news = GetRssNewsMgr();
    CString providers;
    if (news && news->ShowRSSNewsSettingDlg(parent, GetSettingsFolder(), providers)
        && providers != news->GetProviderIDs())
        news->RefreshProviderIDs(providers);
}
