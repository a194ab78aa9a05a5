/*
 * Takes an order from a trade page to its broker and shows the report afterwards. CheckOrder fills
 * in the account, prepares the order and validates it, asking the user about a broken rule;
 * SendOrder is a separate step that doesn't check again. The page also makes an order bar unless
 * its host has one, so the code that works with the bar's window tests for it first. Requests from
 * other windows arrive as WM_TRADE_ACTION and are spread from OnTradeAction.
 */
#include "trade/views/ViewTrade.h"

#include "libs/orders/ActReportConfig.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeUtility.h"
#include "libs/program/Common.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "libs/tradegrid/StockTradeRec.h"
#include "platform/toolkit/xml/PropExchange.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "trade/views/BucketOrderMgr.h"
#include "trade/views/TradeGroups.h"
#include "trade/views/TradeLayoutOwner.h"

IMPLEMENT_DYNCREATE(CViewTrade, CViewStrategyBaseFooter)
IMPLEMENT_DYNCREATE(CViewTradeFutOpt, CViewTrade)

BEGIN_MESSAGE_MAP(CViewTrade, CViewStrategyBaseFooter)
ON_WM_CREATE()
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
END_MESSAGE_MAP()

namespace {

constexpr UINT AddAnywayText = 37464, TooManyText = 38875;
constexpr int MostOrders = 500;

// A symbol passes when it has a quote key, when the market is GX_DEAL_FUTURES2 or when FindSymbol
// knows it. An order of GX_DEAL_OPTION2 needs a key for its second leg as well. Other rules are
// only looked at after that, so ORDER_NO_SYMBOL comes before any fault in price or quantity.
ORDER_CHECK_ERROR Validate(const COrder& order)
{
    bool hasTwoQuotes = order.market == GX_DEAL_OPTION2;
    PooledKey first(COrderUtil::GetQuoteSymbol(order)), second(hasTwoQuotes ? order.leg2.symbol : CString());
    bool isKnown = (first.Get() || order.market == GX_DEAL_FUTURES2 || FindSymbol(order.symbol))
        && (!hasTwoQuotes || second.Get());
    return isKnown ? order.IsValid(first.Get()) : ORDER_NO_SYMBOL;
}

}

CViewTrade::CViewTrade(UINT templateId, int barType)
    : CViewStrategyBaseFooter(templateId)
    , m_barType(barType)
{
}

int CViewTrade::OnCreate(CREATESTRUCT* create)
{
    if (CViewStrategyBaseFooter::OnCreate(create) == -1)
        return -1;
    auto* host = GetQotViewFace();
    m_bar.m_window = GetPlace().name;
    // The tests run from left to right, so a bar is only set up when the page wants one and the
    // host has none. A page that ends up without a bar is still created: the result is 0, not -1.
    if (!HasOrderBar() || (host && host->GetTradeBar())
        || !CTradeUtility::SetupTradeBar(
            GetChosenService(this), &m_bar, this, GetOrderBarPlace(GetMainFrameOf(this)), CTradeBar::InView, TRUE))
        return 0;
    m_bar.EnableIndicator(IsIndicatorEnabled());
    m_bar.SetTrade(m_barType);
    return 0;
}

void CViewTrade::LayOut(CRect area)
{
    // The height follows from the width, so the bar is asked again at each layout.
    if (m_bar.m_hWnd)
        m_bar.MoveWindow(0, 0, area.Width(), m_bar.GetMinMaxSize(area.Width()).cy);
}

void CViewTrade::DoPropExchange(CXTPPropExchange* exchange)
{
    if (auto* node = dynamic_cast<CXTPPropExchangeXMLNode*>(exchange); node && m_bar.m_hWnd) {
        auto section = node->GetSection("TradeBar");
        m_bar.DoPropExchange(&section);
    }
}

// The lists beside it may be those of another broker.
void CViewTrade::EnableDeal(const char*, BOOL)
{
    // Both arguments are ignored. The service chosen for this page decides, so news of another
    // connection can't switch the form to the wrong broker.
    auto chosen = GetChosenService(this);
    if (auto* form = m_bar.GetActiveTradeDlgDealHelper())
        form->EnableDeal(chosen, DealMgr()->IsConnected(chosen));
}

BOOL CViewTrade::SetTradeBarOrder(const COrder* order)
{
    return order && m_bar.SetOrder(*order, TRUE, CTradeUtility::GetPriceRuleOpt(order));
}

LRESULT CViewTrade::OnTradeAction(WPARAM action, LPARAM payload)
{
    switch (static_cast<int>(action)) {
    case ActionSendOrder:
        // SendOrder writes the outcome into the order behind the payload, so the sender has to
        // keep that order alive until the call returns.
        return payload ? SendOrder(*reinterpret_cast<COrder*>(payload)) : 0;
    case ActionConnectionChanged:
        EnableDeal(DealMgr()->GetActServiceTSID(), DealMgr()->IsConnected());
        return 0;
    case ActionReloadFooter:
        // The new footer is counted from the present one: with id 900 and an offset of 2 it is
        // 902. A page whose footer id is 0 has nothing to count from and stays as it is.
        if (auto* context = reinterpret_cast<const TradeBarContext*>(payload); context && GetFooterID()) {
            CreateFooter(GetFooterID() + context->footerOffset);
            LayOutPage();
        }
        return 0;
    case ActionOpenSettings:
    case ActionQuotaDetail:
        if (auto* frame = GetQotViewFace() ? GetQotViewFace()->GetMainFrame(this) : nullptr)
            return frame->GetWnd()->SendMessage(WM_TRADE_ACTION, action, payload);
        return 0;
    default:
        return 0;
    }
}

// ---- Checking and sending -----------------------------------------------------------------------------------------

bool CViewTrade::FillAccount(COrder& order, CWnd* asker, const TradePlace& place)
{
    if (!order.account.IsEmpty())
        return true;
    // Only an account of the kind that the order's market needs is accepted.
    if (auto* account = AccountChoice(order.TSID, place, { AccountKindOf(order.market) }).Get().account) {
        order.SetAccount(*account);
        return true;
    }
    qoShowMessageStr(asker, COrderUtil::OrderCheckErrorString(ORDER_NO_ACCOUNT, order.symbol), MB_ICONWARNING);
    return false;
}

void CViewTrade::PrepareOrder(COrder& order)
{
    // This is an assignment, so flags left from an earlier sending, such as ORDER_PREORDER, are
    // dropped.
    order.state = ORDER_READY;
    FillForeignMarket(order);
}

bool CViewTrade::CheckOrder(COrder& order, CWnd* asker, const TradePlace& place)
{
    if (!FillAccount(order, asker, place))
        return false;
    // The order is changed in place. It keeps its new account and state even when the user then
    // answers no.
    PrepareOrder(order);
    auto verdict = Validate(order);
    if (verdict == ORDER_VALID)
        return true;
    auto question = COrderUtil::OrderCheckErrorString(verdict, order) + "\n\n" + GetString(AddAnywayText);
    return qoShowMessageStr(asker, question, MB_YESNO | MB_ICONQUESTION) == IDYES;
}

bool CViewTrade::CheckOrderCount(CXTPReportControl& grid, int added)
{
    // The limit itself is allowed: 499 rows and one more make 500 and pass, while two more make
    // 501 and are refused.
    if (grid.GetRecords()->GetCount() + added <= MostOrders)
        return true;
    qoShowMessage(this, TooManyText, MB_ICONWARNING);
    return false;
}

// The gate works on a copy: a row may be deleted while it waits for the broker.
int CViewTrade::SendOrder(COrder& order)
{
    COrder copy = order;
    COrderArray orders;
    orders.Add(&copy);
    WindowGuard alive(this);
    int opensReport = 0;
    int isSent = DealMgr()->SendOrder(orders, AUTH_NEWORDER, &opensReport, GetOwner(), this);
    // The page can be destroyed during the call. Then neither the caller's order nor a member is
    // touched, and only the result goes back.
    if (!alive)
        return isSent;
    order = copy;
    if (isSent && opensReport)
        ShowReportOf(copy);
    return isSent;
}

bool CViewTrade::RemoveOrderRecord(CQotReportCtrl& grid, const CString& orderKey)
{
    if (orderKey.IsEmpty())
        return false;
    auto& records = *grid.GetRecords();
    // The loop stops at the first match, as the removal shifts the records behind it. A key that
    // no row has still gives true.
    for (int i = 0; i < records.GetCount(); ++i) {
        if (auto* order = CStockTradeRec::OrderOf(records.GetAt(i)); order && order->bucketKey == orderKey) {
            records.RemoveAt(i);
            break;
        }
    }
    grid.Populate();
    return true;
}

// An order from a floating window turns no page.
void CViewTrade::ShowReportOf(const COrder& order)
{
    auto* host = GetQotViewFace();
    if (!host)
        return;
    auto kind = order.state & ORDER_PREORDER ? LocationPreOrder : LocationQuery;
    if (!host->IsTradePageActive()) // the workspace; other pages have reports of their own
        return host->ShowOwnReport(kind, order);
    auto location = host->GetViewLocation(kind);
    // The receiver of the posted message becomes the owner of this copy. Until the post has
    // succeeded the unique_ptr holds it, so a missing group or a failed post frees it here.
    auto given = std::make_unique<COrder>(order);
    if (location.groupId >= FirstGroupId
        && host->PostToMainFrame(MakeViewAddress(location.groupId - FirstGroupId, location.viewIndex),
            reinterpret_cast<LPARAM>(given.get())))
        std::ignore = given.release();
}
