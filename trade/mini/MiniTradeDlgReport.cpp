/*
 * Makes the order forms the content of a query pane and passes news both ways. Orders and symbols
 * from the pane go down into the tab; a change of page or a symbol shown in a form goes up to the
 * parent as a message. Trade actions not handled here go to the main frame. CreateView supplies
 * the place and first page on which the rest relies.
 */
#include "trade/mini/MiniTradeDlgReport.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeUtility.h"
#include "shell/IMainFrame.h"
#include "shell/Messages.h"
#include "trade/frame/QuoteToOrder.h"
#include "trade/reports/QuickReportPaneWnd.h"
#include "trade/views/TradeLayoutOwner.h"

IMPLEMENT_DYNCREATE(CMiniTradeDlgReport, CXTResizeDialog)

BEGIN_MESSAGE_MAP(CMiniTradeDlgReport, CXTResizeDialog)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_MESSAGE(WM_PANE_SETSYMBOL, OnSetSymbol)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
END_MESSAGE_MAP()

namespace {

constexpr UINT MiniReportTemplateId = 25172;

}

CMiniTradeDlgReport::CMiniTradeDlgReport()
    : CXTResizeDialog(MiniReportTemplateId)
{
}

CMiniTradeDlgReport::~CMiniTradeDlgReport()
{
    DestroyWindow();
}

BOOL CMiniTradeDlgReport::CreateView(CWnd* parent, const Setup& setup)
{
    // Both are set before Create, which runs OnInitDialog at once: that dereferences m_place, and
    // its first ApplyTradeState may fall back on firstPage.
    m_trade.firstPage = setup.dealType;
    m_place = setup.place;
    return Create(MiniReportTemplateId, parent);
}

BOOL CMiniTradeDlgReport::OnInitDialog()
{
    CXTResizeDialog::OnInitDialog();
    if (!m_trade.Create(*this, *m_place))
        return FALSE;
    m_trade.onPageChosen = [this] { TellPageChosen(); };
    DealMgr()->GetForms().Add(m_hWnd);
    RefreshAfterTradeLogin();
    return FALSE;
}

void CMiniTradeDlgReport::OnDestroy()
{
    DealMgr()->GetForms().Remove(m_hWnd);
    m_trade.DestroyWindow();
    CXTResizeDialog::OnDestroy();
}

void CMiniTradeDlgReport::RefreshAfterTradeLogin()
{
    auto service = GetChosenService(this);
    m_trade.ApplyTradeState(service, DealMgr()->IsConnected(service));
}

void CMiniTradeDlgReport::OnSize(UINT type, int width, int height)
{
    CXTResizeDialog::OnSize(type, width, height);
    // A size can arrive during creation, before the tab has a window.
    if (m_trade.m_hWnd && type != SIZE_MINIMIZED)
        m_trade.MoveWindow(0, 0, width, height);
}

// ---- With the pane ------------------------------------------------------------------------------------------------

void CMiniTradeDlgReport::TellPageChosen()
{
    auto* page = m_trade.GetShownPage();
    if (!page)
        return;
    // Also kept as the page to fall back on when nothing is remembered for a user.
    m_trade.firstPage = page->GetTradeType();
    GetParent()->SendMessage(WM_MINITRADE_DEALTYPE, static_cast<WPARAM>(m_trade.firstPage));
}

void CMiniTradeDlgReport::SetOrder(const COrder& order, int priceRule)
{
    // The tab calls onPageChosen for clicks only, so a page turned by an order has to be reported
    // here.
    if (m_trade.SetOrder(order, priceRule))
        TellPageChosen();
}

// Only the symbol, for an account that may trade it. A look chooses no market.
void CMiniTradeDlgReport::SetSymbol(const CString& symbol)
{
    // FollowSymbol starts from the order now in the form. If it yields nothing, or the accounts
    // lack the bit of its market, the form stays unchanged. The tab is filled directly, so this
    // method doesn't report a page to the parent.
    auto* form = m_trade.GetShownForm();
    bool follows = form && form->FollowsSymbol() && IsSymbolTradable(symbol);
    auto order = follows ? FollowSymbol(symbol, *form->GetOrder(), m_trade.GetStockPage()) : std::nullopt;
    if (order
        && SupportBitOfBar(CTradeUtility::TransTTToTradeType(order->tradeType)) & DealMgr()->GetAccountSupportTrade(""))
        m_trade.SetOrder(*order, PriceFromQuote);
}

LRESULT CMiniTradeDlgReport::OnSetSymbol(WPARAM text, LPARAM)
{
    CString symbol(reinterpret_cast<const char*>(text));
    // Just the part before the first bar counts: "ABC|1" sets ABC.
    SetSymbol(symbol.SpanExcluding("|"));
    return !symbol.IsEmpty();
}

LRESULT CMiniTradeDlgReport::OnTradeAction(WPARAM code, LPARAM payload)
{
    auto* order = reinterpret_cast<COrder*>(payload);
    switch (static_cast<int>(code)) {
    case ActionSymbolShown:
        m_trade.RememberPage(true);
        TellPageChosen();
        // The parent gets a copy of its own and has to delete it; the order in the payload stays
        // with its sender.
        return GetParent()->SendMessage(
            WM_TRADE_ACTION, static_cast<WPARAM>(ActionTakeSymbol), reinterpret_cast<LPARAM>(new COrder(*order)));
    case ActionConnectionChanged: // or another broker was chosen
        if (GetChosenService(this) != m_trade.GetService())
            RefreshAfterTradeLogin();
        return 1;
    default:
        auto* frame = GetMainFrameOf(this);
        return frame ? frame->GetWnd()->SendMessage(WM_TRADE_ACTION, code, payload) : 0;
    }
}
