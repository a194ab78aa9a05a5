/*
 * Turns a strategy of one or two legs into a single order and sends it once the user has set
 * account and quantity. MakeStrategyOrder decides whether the legs fit one order and prices them.
 * The dialog works on its own copy of that order: it lists the legs, then writes quantity and
 * account into the copy when the user sends. The order travels to the main frame in a message that
 * is sent, not posted, because the list it points to lives on the stack.
 */
#include "trade/strategy/StrategyConfirmOrderDlg.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradeUtility.h"
#include "libs/text/Texts.h"
#include "shell/AppValues.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "trade/strategy/StrategyLegs.h"

namespace {

// Limits the arrows and is checked again on sending, as the field also takes typed text.
constexpr int HighestQuantity = 200;

enum : UINT {
    AccountBox = 670,
    SendButton = 740,
    CancelButton = 741,
    QuantityField = 1121,
    StrategyConfirmOrderLegList = 1225,
    QuantityArrows = 1245,
};

// A price of 0 stands for a contract or quote that isn't there, and MakeStrategyOrder then gives
// no order.
double GetLegOrderPrice(const StrategyLeg& leg)
{
    PooledKey key(leg.contract.symbol);
    return key.Get() ? COrderUtil::GetFitPrice(key.Get(), leg.side) : 0;
}

// Expects the first leg to be in the order already, with its side and RTPrice. The side is copied
// to leg1Side first, because the side of the whole may change below.
void TakeTwoLegs(COrder& order, const StrategyLeg& second)
{
    order.market = GX_DEAL_OPTION2;
    order.tradeType = GX_TT_OPTION2;
    order.leg1Side = order.side;
    order.leg2.symbol = second.contract.symbol;
    order.leg2.name = second.contract.name;
    order.lastDay = order.FindLastDay();
    order.leg2.side = second.side;
    order.leg2.RTPrice = GetLegOrderPrice(second);
    // The side of the whole is the one that has a price above 0.
    order.price = COrderUtil::GetTwoLegPrice(order, order.RTPrice, order.leg2.RTPrice);
    // A negative net price means the second leg outweighs the first. At -12 the order becomes one
    // at 12 with the side of the second leg, while leg1Side and leg2.side still tell what happens
    // to each leg.
    if (order.price < 0) {
        order.price = -order.price;
        order.side = order.leg2.side;
    }
}

}

// Checks the legs before it builds anything and the prices after, so an order that comes back has
// a price above 0 and a quantity of 1.
std::optional<COrder> MakeStrategyOrder(const CStrategyPack& pack)
{
    auto isDealt = [](auto& leg) { return FindDealedProd(leg.contract.symbol) != nullptr; };
    bool isPair = pack.legs.size() == 2 && std::ranges::all_of(pack.legs, &StrategyLeg::IsOption);
    // Also rules out an empty pack, which the call of front() below depends on.
    if ((pack.legs.size() != 1 && !isPair) || !std::ranges::all_of(pack.legs, isDealt))
        return {};
    auto& first = pack.legs.front();
    COrder order;
    if (!COrderUtil::SetSymbol(order, first.contract.symbol))
        return {};
    order.state |= ORDER_STRATEGYLEG;
    order.side = first.side;
    order.price = order.RTPrice = GetLegOrderPrice(first);
    if (isPair)
        TakeTwoLegs(order, pack.legs[1]);
    // The net price alone would hide a missing quote: with legs at 30 and 0 it may well be above
    // 0, so both legs of a pair are tested too. A net price of exactly 0 gives no order either.
    if (order.price <= 0 || (isPair && (order.RTPrice <= 0 || order.leg2.RTPrice <= 0)))
        return {};
    // Rounding takes the order as well as the price, so it comes after side, type and legs are
    // final.
    order.price = RoundToFill(order, order.price);
    order.timeInForce = GX_COND_IOC;
    order.SetQty(1);
    return order;
}

IMPLEMENT_DYNAMIC(CStrategyConfirmOrderDlg, CXTResizeDialog)

BEGIN_MESSAGE_MAP(CStrategyConfirmOrderDlg, CXTResizeDialog)
ON_BN_CLICKED(SendButton, OnSendConfirmed)
ON_BN_CLICKED(CancelButton, OnCancel)
END_MESSAGE_MAP()

CStrategyConfirmOrderDlg::CStrategyConfirmOrderDlg(const COrder& order, CWnd* parent)
    : CXTResizeDialog(426, parent)
    , m_order(order)
{
}

BOOL CStrategyConfirmOrderDlg::OnInitDialog()
{
    SetResize(StrategyConfirmOrderLegList, { 0, 0 }, { 1, 1 });
    for (auto id : { AccountBox, QuantityField, QuantityArrows, SendButton, CancelButton })
        SetResize(id, { 0, 1 }, { 0, 1 });
    CXTResizeDialog::OnInitDialog();
    m_quantity.SubclassDlgItem(QuantityField, this);
    m_quantityArrows.SubclassDlgItem(QuantityArrows, this);
    m_quantityArrows.SetRange(1, HighestQuantity);
    m_quantityArrows.SetStep(1);
    m_quantityArrows.SetValue(1);
    FillAccounts();
    FillConfirmList();
    FocusDialogControl(&m_quantity); // what is typed blind
    // FALSE keeps the focus set above; with TRUE Windows would move it to the first control.
    return FALSE;
}

// The choice is narrowed to the kind of account that suits the order's market, so the market has
// to be set before the dialog opens. Without such an account the send button stays disabled.
void CStrategyConfirmOrderDlg::FillAccounts()
{
    m_account.SubclassDlgItem(AccountBox, this);
    m_account.Show({ m_order.TSID, GetOrderBarPlace(GetMainFrameOf(this)), { AccountKindOf(m_order.market) } });
    GetDlgItem(SendButton)->EnableWindow(!m_account.IsEmpty());
}

void CStrategyConfirmOrderDlg::FillConfirmList()
{
    m_legs.SubclassDlgItem(StrategyConfirmOrderLegList, this);
    m_legs.SetExtendedStyle(LVS_EX_GRIDLINES | LVS_EX_FULLROWSELECT);
    // The headings are consecutive texts, 38090 to 38094, in the order of the alignments.
    constexpr UINT FirstHeading = 38090;
    constexpr int alignments[] = { LVCFMT_CENTER, LVCFMT_CENTER, LVCFMT_CENTER, LVCFMT_CENTER, LVCFMT_RIGHT };
    for (int column = 0; column < std::ssize(alignments); ++column)
        m_legs.InsertColumn(column, GetString(FirstHeading + column), alignments[column], 50);

    auto add = [this](GX_BS side, const CString& name, double price) {
        int row = m_legs.GetItemCount();
        m_legs.InsertItem(row, CString(FormatText("%d", row + 1)));
        m_legs.SetItemText(row, 1, CTradeFormatUtil::FormatBSString(side));
        m_legs.SetItemText(row, 2, name);
        m_legs.SetItemText(row, 3, CTradeFormatUtil::GetCondString(m_order.timeInForce));
        m_legs.SetItemText(row, 4, COrderUtil::FormatPrice(price));
    };
    // A pair shows the side and price of each leg, not the net price: legs at 30 and 18 appear as
    // 30 and 18. A single leg shows the price of the order itself.
    bool hasTwo = m_order.HasTwoLegs();
    add(hasTwo ? m_order.leg1Side : m_order.side, m_order.symbolName, hasTwo ? m_order.RTPrice : m_order.price);
    if (hasTwo)
        add(m_order.leg2.side, m_order.leg2.name, m_order.leg2.RTPrice);
    CTradeUtility::AdjustListColWidth(m_legs);
}

// A failed check warns, puts the focus on the field in question and leaves the dialog open for
// another try.
void CStrategyConfirmOrderDlg::OnSendConfirmed()
{
    auto* account = m_account.GetAccount();
    auto* frame = GetMainFrameOf(this);
    if (!frame)
        return;
    if (!account) {
        ShowMessageBoxById(this, trade_text::NoAccount, MB_ICONWARNING);
        m_account.SetFocus();
        return;
    }
    // Text that isn't a number reads as 0 and so fails the check for at least 1.
    auto quantity = static_cast<int>(GetDlgItemInt(QuantityField));
    if (quantity < 1 || quantity > HighestQuantity) {
        ShowMessageBoxById(this, texts::WrongQuantity, MB_ICONWARNING);
        m_quantity.SetFocus();
        return;
    }
    m_order.SetQty(quantity);
    m_order.SetAccount(*account);
    m_account.OnChosen(AccountChoice::Look);
    // The copy keeps m_order as it is, whatever the receiver does with the order, in case the user
    // has to send again.
    auto order = m_order;
    COrderArray list;
    list.Add(&order);
    // The dialog may be destroyed while the message is handled, so it is ended only if it still
    // exists. A result of 0 keeps it open.
    WindowGuard alive(this);
    GetDlgItem(CancelButton)->SetFocus(); // where the next key sends nothing
    if (frame->GetWnd()->SendMessage(WM_TRADE_ACTION, ActionSendOrders, reinterpret_cast<LPARAM>(&list)) && alive)
        EndDialog(IDOK);
}
