#include "trade/fills/CustomerPage.h"

#include "pages/XmlConfig.h"
#include "shell/IFeatureFrame.h"
#include "trade/fills/ShowItem.h"

void OpenCustomerPage(const CWnd& window, const CMatchReportShowItem& item)
{
    constexpr int ReportWorkspace = 4, SecuritiesPage = 60, FuturesPage = 61;
    constexpr int Futures = 5, Options = 6;
    auto* frame = dynamic_cast<IFeatureFrame*>(GetMainFrameOf(&window));
    if (!frame)
        return;
    bool isFutures = item.market == Futures || item.market == Options;
    auto address = GetConfigUrl(isFutures ? FuturesPage : SecuritiesPage);
    address.Replace("%s", item.accountText);
    WindowGuard alive(frame->GetWnd());
    frame->SwitchWorkspace(ReportWorkspace);
    if (alive && !address.IsEmpty())
        frame->OpenUrl(address);
}
