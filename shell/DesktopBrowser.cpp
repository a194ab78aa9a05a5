#include "shell/DesktopBrowser.h"

#include "libs/program/DefaultBrowser.h"
#include "shell/AppValues.h"

void ShowInDesktopBrowser(CWnd* parent, const CString& address)
{
    constexpr UINT NoBrowserText = 47358;
    if (!CDefaultBrowserUtil::OpenDefaultBrowser(address))
        ShowMessageBoxById(parent, NoBrowserText);
}
