/*
 * Opens the web page for the account of a report, with the account's number put into the address.
 */
#include "trade/fills/CustomerPage.h"

#include "pages/XmlConfig.h"
#include "shell/IMainFrame.h"
#include "trade/fills/ShowItem.h"

// Does nothing if the window has no frame or the page has no address.
void OpenCustomerPage(const CWnd& window, const CMatchReportShowItem& item)
{
    constexpr int SecuritiesPage = 60, FuturesPage = 61;
    constexpr int Futures = 5, Options = 6;
    auto* frame = GetMainFrameOf(&window);
    // Markets 5 and 6 share page 61; any other market gets page 60.
    bool isFutures = item.market == Futures || item.market == Options;
    auto address = GetConfigUrl(isFutures ? FuturesPage : SecuritiesPage);
    address.Replace("%s", item.accountText);
    if (frame && !address.IsEmpty())
        frame->OpenUrl(address);
}
