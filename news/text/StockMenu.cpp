/*
 * Tells the main frame around a window which stock its menus are about, when that stock's menu
 * opens or a news is chosen.
 */
#include "news/text/StockMenu.h"

#include "news/text/NewsArticle.h"
#include "platform/toolkit/bars/CommandBars.h"
#include "platform/win/menu.h"
#include "shell/IMainFrame.h"

void ShowStockMenu(const CWnd* window, const CString& symbol)
{
    auto* frame = GetMainFrameOf(window);
    auto menu = frame ? frame->BuildSymbolMenu(symbol) : nullptr;
    if (!menu)
        return;
    // Set only once there is a menu, so a symbol without one leaves the frame's choice alone.
    frame->SetMenuSymbol(symbol);
    CPoint point;
    ::GetCursorPos(&point);
    CXTPCommandBars::TrackPopupMenu(menu.get(), TPM_RIGHTBUTTON, point.x, point.y, frame->GetWnd());
}

CString ChooseStockOf(const CNewsItem& news, const CWnd* window)
{
    auto* frame = GetMainFrameOf(window);
    auto stocks = NameStocks(news.symbols);
    if (!frame || stocks.empty())
        return {};
    frame->SetMenuSymbol(stocks.front().id);
    return stocks.front().id;
}
