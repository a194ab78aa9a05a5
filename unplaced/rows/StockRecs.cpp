/*
 * Builds the rows of the securities lists, from orders and holdings to public offers, credit
 * ratios and withdrawals. Constructors append cells from left to right, so a cell left out or
 * moved would shift those after it. Rows for orders get their front columns from a shared base
 * constructor, which runs first, and then add their own quantities, price and status. Values that
 * depend on the kind of order are chosen while the cells are written.
 */
#include "unplaced/rows/StockRecs.h"

#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeTexts.h"
#include "libs/tradegrid/EditCells.h"
#include "libs/tradegrid/QotReportCtrl.h"

#include <cmath>

namespace {

using Format = CTradeFormatUtil;

constexpr UINT SubtotalText = 37749, FirstOriginText = 57915;
constexpr int LastOrigin = 5;

// Ranks the kinds of order for sorting: the agent, own and plain variants of margin share one
// rank, and so do those of short sales. A type not listed gets -1.
int SortPriorityOf(GX_OT type)
{
    switch (type) {
    case GX_OT_CASH:
        return 0;
    case GX_OT_AGENTMARGIN:
    case GX_OT_OWNMARGIN:
    case GX_OT_MARGIN:
        return 1;
    case GX_OT_AGENTSHORT:
    case GX_OT_OWNSHORT:
    case GX_OT_SHORT:
        return 2;
    default:
        return -1;
    }
}

}

StockOrderRec::StockOrderRec(bool isChecked, bool mayCheck, CActionArgs actions, const COrder& order)
    : AccountRec(order)
{
    AddItem(new CQotRecItemCheck(isChecked))->SetEditable(mayCheck);
    AddItem(new CQotRecItemButton(std::move(actions)));
    AddTime(order.updateTime);
    AddText(order.orderNo);
    AddOrderType();
    AddProduct();
}

void StockOrderRec::AddPrice()
{
    // A price of 0 is written without decimals. If the order is at the upper or lower limit, the
    // name of that price type replaces the 0.
    auto* cell = AddValue(Order().price, Order().price != 0 ? 2 : 0);
    if (Order().price == 0 && (Order().priceType == GX_PT_LIMITUP || Order().priceType == GX_PT_LIMITDOWN))
        cell->SetCaption(Format::GetPriceTypeString(Order().priceType));
}

void StockOrderRec::AddStatus()
{
    auto* cell = AddText(Order().result.GetStatusText());
    // Any outcome but acceptance turns the status into a link.
    if (Order().GetOutcome() != OrderOutcome::Accepted)
        cell->AddHyperlink(new CXTPReportHyperlink(0, 0));
}

CStockQueryRec::CStockQueryRec(bool isChecked, CActionArgs actions, const COrder& order, bool mayCheck)
    : StockOrderRec(isChecked, mayCheck, std::move(actions), order)
{
    // For a pre-order the cancelled part is taken off first: 5000 shares with 2000 cancelled count
    // as 3000. Other orders show the full original quantity.
    AddUnits(order.origQty - (order.state & ORDER_PREORDER ? order.cancelQty : 0));
    AddPrice();
    AddUnits(order.cancelQty);
    AddUnits(order.filledQty);
    AddStatus();
}

CStockQueryPreOrderRec::CStockQueryPreOrderRec(bool isChecked, CActionArgs actions, const COrder& order, bool mayCheck)
    : StockOrderRec(isChecked, mayCheck, std::move(actions), order)
{
    AddText(Format::GetTradeTypeString(order.tradeType));
    AddUnits(order.origQty);
    AddPrice();
    AddStatus();
}

CStockHoldingRec::CStockHoldingRec(const COrder& order)
    : AccountRec(order)
{
    auto& [depository, margin, shortSale, odd, overseas] = order.holding;
    // Shares held from before count in all three groups. Of today's fills only margin purchases
    // and short sales count, so a plain purchase filled today doesn't enable the button by itself.
    bool canDispose = depository.prev || margin.prev || shortSale.prev || margin.buyFilled || shortSale.sellFilled;
    AddProduct();
    AddItem(new CQotRecItemButton(canDispose ? CActionArgs { { RowOrder, PictureTickAll } } : CActionArgs()));
    AddValue(0);
    // Three groups of five numbers give 15 cells; the columns must follow the same nesting.
    for (auto& group : { depository, margin, shortSale }) {
        for (int shares : { group.prev, group.buyOrdered, group.sellOrdered, group.buyFilled, group.sellFilled })
            AddValue(shares);
    }
    for (double live : { 0.0, double(NAN), double(NAN) })
        AddValue(live);
}

CStockHoldingSellRec::CStockHoldingSellRec(bool isChecked, CActionArgs actions, const COrder& order)
    : AccountRec(order)
{
    if (order.IsValidSymbol()) {
        AddItem(new CQotRecItemCheck(isChecked));
        AddItem(new CQotRecItemButton(std::move(actions)));
    } else {
        // Two empty cells stand in for the check box and the button, so that the later columns
        // stay in place.
        AddText()->SetEditable(FALSE);
        AddText()->SetEditable(FALSE);
    }
    std::vector<FormChoice> sessions;
    // An odd lot can only keep its own session, so it gets a list of one and a locked cell. Other
    // holdings may choose between board and fixed.
    for (auto session : order.IsOddLot() ? std::vector { order.tradeType } : std::vector { GX_TT_BOARD, GX_TT_FIXED })
        sessions.push_back({ .value = session, .text = Format::GetTradeTypeString(session) });
    auto* session = AddItem(new CQotRecItemComboTT(order.tradeType, sessions));
    session->SetEditable(!order.IsOddLot());
    // The flag serves as a number: whole lots rank 0 and odd lots 1, which keeps them apart when
    // sorted.
    session->SetSortPriority(order.IsOddLot());
    AddText(order.FormatOTString(0))->SetSortPriority(SortPriorityOf(order.orderType));
    AddProduct();
    AddValue(0);

    // Whole units only, as the integer division drops the rest: 3500 shares in units of 1000 give
    // 3. The unit must not be 0.
    int units = order.origQty / order.GetVolUnit();
    AddItem(new CReportRecordItemNumber(units, 0, "", order.GetVolUnitType() ? GetString(trade_text::Shares) : ""));
    auto* quantity = new CQotSellingRecItemComboSpin(units);
    // The quantity starts at everything held, which is also its upper bound.
    quantity->SetMost(units);
    AddItem(quantity);
    auto* price = new CQotRecItemComboSpinButton(order.price, CQotRecItemComboSpin::Price);
    price->SetPriceTypes({ GX_PT_LIMITUP, GX_PT_REFERENCE, GX_PT_LIMITDOWN });
    price->SetPriceType(order.priceType);
    AddItem(price);
}

CStockProfitLossRec::CStockProfitLossRec(const COrder& order, const Figures& figures)
    : AccountRec(order)
{
    AddProduct();
    // Checked before the text number is formed: origin 2 reads text 57915 + 2 = 57917, while
    // anything outside 0 to 5 gets an empty cell.
    bool isKnown = figures.origin >= 0 && figures.origin <= LastOrigin;
    SetBSTextColor(AddText(isKnown ? GetString(FirstOriginText + UINT(figures.origin)) : ""), order);
    AddValue(order.origQty);
    for (double money : { order.avgPrice, figures.cost, figures.income, figures.gain })
        AddValue(money, 2);
    AddValue(figures.rate);
    AddValue(order.price, 2);
}

CStockPurchaseListRec::CStockPurchaseListRec(
    bool isChecked, CActionArgs actions, const COrder& order, const Offer& offer)
    : AccountRec(order)
{
    AddItem(new CQotRecItemCheck(isChecked));
    AddItem(new CQotRecItemButton(std::move(actions)));
    AddProduct();
    AddText(Format::ConvertPurchaseType(offer.type));
    AddValue(order.price, 2);
    AddValue(0);
    AddUnits(order.origQty);
    AddUnits(offer.issuedShares);
    for (int day : offer.days)
        AddDay(COrderUtil::ConvertTime(day));
}

CStockRateRec::CStockRateRec(const COrder& order, const Figures& figures)
    : AccountRec(order)
{
    // Both flags stay false for other order types, and the two columns that depend on them then
    // show 0.
    bool isMargin = order.orderType == GX_OT_AGENTMARGIN || order.orderType == GX_OT_MARGIN;
    bool isShort = order.orderType == GX_OT_SHORT;
    AddDay(order.orderTime);
    AddText(order.orderNo);
    AddProduct();
    AddValue(0);
    AddOrderType();
    AddValue(figures.shares);
    AddValue(order.price, order.priceDecimals);
    // Margin purchases and short sales share these two columns: own funds or deposit first, then
    // loan or collateral.
    AddValue(isMargin ? figures.ownFunds : isShort ? figures.deposit : 0);
    AddValue(isMargin ? figures.loan : isShort ? figures.collateral : 0);
    for (int charge : figures.charges)
        AddValue(charge);
    AddValue(figures.ratio, 2);
    AddValue(0, 2);
}

CStockRateRec::CStockRateRec(int loans, int ownFunds, const std::array<int, 3>& charges)
{
    // Six blanks and the label take the place of the seven cells before the amounts in a detail
    // row, so the sums stand beneath their own columns.
    AddBlanks(6);
    AddText(GetString(SubtotalText));
    // Own funds come before loans, as in the detail rows, although the parameters come the other
    // way round.
    for (int amount : { ownFunds, loans, charges[0], charges[1], charges[2] })
        AddItem(new CReportRecordItemAmount(amount));
    AddBlanks(1);
}

CWithdrawQueryHistRec::CWithdrawQueryHistRec(const COrder& order)
    : AccountRec(order)
{
    // The order time is shown only if an update time is set; otherwise the cell gets an empty
    // time.
    AddTime(order.updateTime.GetTime() ? order.orderTime : CTime());
    AddText(order.account);
    AddValue(order.price, 2);
    // The currency code fills in when there is no currency text.
    AddText(order.currency.IsEmpty() ? order.currencyCode : order.currency);
    AddText(order.result.GetStatusText());
}

CWithdrawQueryRec::CWithdrawQueryRec(CActionArgs actions, const COrder& order)
    : CWithdrawQueryHistRec(order)
{
    AddItem(new CQotRecItemButton(std::move(actions)));
}
