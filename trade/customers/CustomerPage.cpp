/*
 * Chooses one of two configured pages by the report's market, fills in the account and opens the
 * address in the main frame, after switching that to its report workspace.
 */
#include "trade/customers/CustomerPage.h"

#include "pages/XmlConfig.h"
#include "shell/FrameCommands.h"
#include "shell/IFeatureFrame.h"
#include "trade/customers/ShowItem.h"

void OpenCustomerPage(const CWnd& window, const CMatchReportShowItem& item)
{
    constexpr int SecuritiesPage = 60, FuturesPage = 61;
    constexpr int Futures = 5, Options = 6;
    auto* frame = dynamic_cast<IFeatureFrame*>(GetMainFrameOf(&window));
    if (!frame)
        return;
    frame->SwitchWorkspace(ReportWorkspace);
    bool isFutures = item.market == Futures || item.market == Options;
    if (!isFutures)
        frame->GetFrameSettings().MatchPage = 1;
    // An empty address opens nothing, but the workspace has changed by then.
    auto address = FillConfigUrl(isFutures ? FuturesPage : SecuritiesPage, { item.accountText });
    if (!address.IsEmpty())
        frame->OpenUrl(address);
}
