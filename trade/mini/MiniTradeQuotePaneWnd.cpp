/*
 * Connects a quote list to the mini trade window around it. The settings come from the parent
 * panel and the order forms are reached through the tab two levels up; both are looked up through
 * the window chain at each call and may be absent. A row that is opened goes to the single quote,
 * an announced symbol to the shown form, and a price to an order, after which the single quote may
 * follow.
 */
#include "trade/mini/MiniTradeQuotePaneWnd.h"

#include "libs/orders/OrderUtil.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/TradedSymbol.h"
#include "pages/settings/ColumnSetGroup.h"
#include "trade/frame/QuoteToOrder.h"
#include "trade/mini/MiniTradeQuoteTab.h"
#include "trade/mini/MiniTradeUDQuoteWnd.h"

IMPLEMENT_DYNCREATE(CMiniTradeQuotePaneWnd, CQuotePaneWnd)

BEGIN_MESSAGE_MAP(CMiniTradeQuotePaneWnd, CQuotePaneWnd)
ON_MESSAGE(WM_GETDLGCODE, OnAskForKeys)
END_MESSAGE_MAP()

// The dialog around it takes these for its own controls otherwise.
LRESULT CMiniTradeQuotePaneWnd::OnAskForKeys(WPARAM key, LPARAM)
{
    // For this message wParam holds the virtual key. Return is claimed besides the arrows, while
    // other keys such as Tab stay with the dialog.
    return DLGC_WANTARROWS | (key == VK_RETURN ? DLGC_WANTMESSAGE : 0);
}

CQuoteModeData* CMiniTradeQuotePaneWnd::GetQuoteModeData() const
{
    auto* panel = m_hWnd ? dynamic_cast<CMiniTradeUDQuoteWnd*>(GetParent()) : nullptr;
    return panel ? &panel->GetSettings() : nullptr;
}

CMiniTradeQuoteTab* CMiniTradeQuotePaneWnd::GetQuoteTab() const
{
    return m_hWnd ? dynamic_cast<CMiniTradeQuoteTab*>(GetParent()->GetParent()) : nullptr;
}

bool CMiniTradeQuotePaneWnd::FillListSelector()
{
    if (auto* panel = dynamic_cast<CMiniTradeUDQuoteWnd*>(GetParent()))
        panel->FillListBox();
    return CQuotePaneWnd::FillListSelector();
}

void CMiniTradeQuotePaneWnd::EditList()
{
    if (CSingleDBChecker checker; checker.Check(this))
        m_editor.EditStoredList();
}

void CMiniTradeQuotePaneWnd::EditColumns()
{
    if (CSingleDBChecker checker; checker.Check(this))
        EditColumnSet(GetQuoteModeData()->GetTitleListID(), this);
}

// ---- To the order forms -------------------------------------------------------------------------------------------

void CMiniTradeQuotePaneWnd::OpenSymbolPage(CStockKey* key, CStockList*)
{
    CString symbol;
    key->GetID(symbol);
    if (GetQuoteTab())
        GetQuoteTab()->ShowSymbol(symbol);
}

void CMiniTradeQuotePaneWnd::AnnounceSymbol(const CString& symbol)
{
    if (GetQuoteTab())
        GetQuoteTab()->GiveSymbolToTrade(symbol);
}

bool CMiniTradeQuotePaneWnd::FillTicketFromQuote(CStockKey* key, int field, bool onlyAsks)
{
    auto* quotes = GetQuoteTab();
    if (!quotes || !TradeFromQuote(quotes->GetTradePane(), key, field, onlyAsks))
        return false;
    // Reached only after TradeFromQuote has succeeded. A call that only asks must leave the symbol
    // of the single quote as it is.
    if (COrder order; !onlyAsks && COrderUtil::SetSymbol(order, GetTradedSymbol(*key)))
        quotes->TrackTradeSymbol(order);
    return true;
}
