/*
 * Puts a single quote, the user's lists, the holdings and two reports into one tab control. The
 * pages are owned by m_pages, the tab items are reached by their window handles, and m_single
 * points at the first page to carry symbols from the order forms. Symbols go the other way through
 * GiveSymbolToTrade. Font size and colors are handed out by visiting the tabs, so a page whose
 * window could not be created gets neither.
 */
#include "trade/mini/MiniTradeQuoteTab.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/forms/TradeBar.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeUtility.h"
#include "libs/quotes/StockKey.h"
#include "shell/Messages.h"
#include "trade/frame/QuoteToOrder.h"
#include "trade/mini/MiniTradeQuoteWnd.h"
#include "trade/mini/MiniTradeUDQuoteWnd.h"
#include "trade/reports/QuickReportWnd.h"

IMPLEMENT_DYNAMIC(CMiniTradeQuoteTab, CQotMainTab)

BEGIN_MESSAGE_MAP(CMiniTradeQuoteTab, CQotMainTab)
ON_WM_DESTROY()
ON_MESSAGE(WM_PANE_COLORSCHANGED, OnColorsChanged)
END_MESSAGE_MAP()

namespace {

constexpr UINT MiniTradeQuoteTabId = 6946, FirstPageId = 25171, FirstQuoteCaption = 63001;

std::unique_ptr<CWnd> MakeReport(ReportLayout layout, CWnd& host, const TradePlace& place)
{
    // The layout number goes into the place name, so the two reports get different places.
    auto report = std::make_unique<CQuickReportWnd>(
        place.GetNeighbour(place.name + CString(FormatText("/report %d", static_cast<int>(layout)))));
    report->SetLayout(layout);
    // The host is captured by reference and must outlive the report. The message is posted, so the
    // handler of the key returns before the host acts on it.
    report->GetPane().onEscape = [&host] { host.PostMessage(WM_TRADE_ACTION, static_cast<WPARAM>(ActionCloseMini)); };
    return report;
}

}

CMiniTradeQuoteTab::CMiniTradeQuoteTab(CTradePaneBase& trade)
    : m_trade(trade)
{
}

CMiniTradeQuoteTab::~CMiniTradeQuoteTab()
{
    // Destroying the window here, while the members still exist and this class still answers its
    // messages, lets OnDestroy clear the pages. In the base destructor it would be too late for
    // that.
    DestroyWindow();
}

BOOL CMiniTradeQuoteTab::Create(CWnd& host, const TradePlace& place)
{
    if (!Create(WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, CRect(), &host, MiniTradeQuoteTabId))
        return FALSE;
    auto single = std::make_unique<CMiniTradeQuoteWnd>();
    m_single = single.get();
    m_pages.push_back(std::move(single));
    m_pages.push_back(std::make_unique<CMiniTradeUDQuoteWnd>());
    m_pages.push_back(std::make_unique<CMiniTradeTSQuoteWnd>());
    m_pages.push_back(MakeReport(LayoutStockOrders, host, place));
    m_pages.push_back(MakeReport(LayoutStockFills, host, place));
    // The index also advances past a page that fails, which keeps ids and captions tied to their
    // pages: the third has 25173 and 63003 even if the second is missing.
    for (UINT index = 0; auto& page : m_pages) {
        if (page->Create(nullptr, "", WS_CHILD | WS_CLIPSIBLINGS | WS_CLIPCHILDREN, CRect(), this, FirstPageId + index))
            InsertView(GetItemCount(), GetString(FirstQuoteCaption + index), page.get());
        ++index;
    }
    ForEachPage([this](CWnd* page) {
        if (auto* quotes = dynamic_cast<CMiniTradeBaseWnd*>(page))
            quotes->ApplyFontSize(m_file.GetFontSize());
    });
    return TRUE;
}

void CMiniTradeQuoteTab::OnDestroy()
{
    // The items go first, as ForEachPage turns their handles into windows. Then m_single is
    // cleared before the page it points to is deleted.
    DeleteAllItems();
    m_single = nullptr;
    m_pages.clear();
    CQotMainTab::OnDestroy();
}

void CMiniTradeQuoteTab::SetFontSize(int size)
{
    m_file.SetFontSize(size);
    ForEachPage([size](CWnd* page) {
        if (auto* quotes = dynamic_cast<CMiniTradeBaseWnd*>(page))
            quotes->ApplyFontSize(size);
    });
}

LRESULT CMiniTradeQuoteTab::OnColorsChanged(WPARAM wParam, LPARAM lParam)
{
    ForEachPage([=](CWnd* page) { page->SendMessage(WM_PANE_COLORSCHANGED, wParam, lParam); });
    return 0;
}

// ---- Reports ------------------------------------------------------------------------------------------------------

void CMiniTradeQuoteTab::ApplyTradeState()
{
    ForEachPage([](CWnd* page) {
        if (auto* report = dynamic_cast<CQuickReportWnd*>(page))
            report->RefreshConnection();
    });
}

void CMiniTradeQuoteTab::RefreshShownReport()
{
    auto* item = GetSelectedItem();
    auto* page = item ? CWnd::FromHandle(item->GetHandle()) : nullptr;
    if (dynamic_cast<CQuickReportWnd*>(page) && IsWindowVisible())
        page->PostMessage(WM_TRADE_REQUERY);
}

void CMiniTradeQuoteTab::OnItemClick(CXTPTabManagerItem* item)
{
    CQotMainTab::OnItemClick(item);
    RefreshShownReport();
}

// ---- Symbols ------------------------------------------------------------------------------------------------------

void CMiniTradeQuoteTab::TrackTradeSymbol(const COrder& order)
{
    if (m_single)
        m_single->TrackTradeSymbol(order);
}

void CMiniTradeQuoteTab::ShowSymbol(const CString& symbol)
{
    if (!m_single)
        return;
    SetCurSel(0);
    m_single->SetSymbol(symbol);
}

void CMiniTradeQuoteTab::GiveSymbolToTrade(const CString& symbol)
{
    // Nothing is applied unless the shown form follows symbols, the symbol is tradable with the
    // current trade service and FollowSymbol yields an order.
    auto* form = m_trade.GetShownForm();
    bool follows = form && form->FollowsSymbol() && IsSymbolTradable(symbol, m_trade.GetTradeServiceID());
    if (auto order = follows ? FollowSymbol(symbol, *form->GetOrder(), m_trade.GetStockPage()) : std::nullopt)
        m_trade.ApplyOrder({ *order, PriceFromQuote });
}
