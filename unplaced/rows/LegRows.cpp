/*
 * Fills the extra row that shows the second leg of a futures or options order, and offers helpers
 * for the side text and gain of a position. The main row creates the child, gives it the same
 * order and has it write its cells for one list. The number of cells depends on that list, so that
 * they fall under the right columns.
 */
#include "unplaced/rows/LegRows.h"

#include "libs/orders/OrderUtil.h"
#include "libs/orders/TradeColor.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"

#include <cmath>

BOOL CFutOptLegsRec::AddLegRow(List list)
{
    if (!GetOrder() || !Order().HasTwoLegs())
        return FALSE;
    // The default constructor leaves the row without cells or order, so both are supplied here;
    // the cells read the order, which must come first.
    auto* leg = new CFutOptLegsRec;
    GetChilds()->Add(leg);
    leg->SetOrder(GetOrder());
    leg->AddLegCells(list);
    return TRUE;
}

void CFutOptLegsRec::AddLegCells(List list)
{
    struct Blanks {
        int before, after;
    };
    // Indexed by the value of List, so both must keep the same sequence. For Orders, 5 blanks,
    // side and product, then 11 blanks make 18 cells.
    constexpr Blanks Around[] = { { 1, 1 }, { 5, 11 }, { 1, 4 }, { 2, 8 }, { 2, 4 }, { 3, 0 } }; // by list

    auto& order = Order();
    AddBlanks(Around[int(list)].before);
    AddSideAndProduct();
    if (list == List::OrderDetail) {
        AddValue(order.leg2.qty);
        AddBlanks(2);
        AddEventQuantities();
        // Without a fill there is no price to show, and NAN appears as dashes.
        AddValue(order.filledQty < 1 ? NAN : order.leg2.price, 2);
    } else if (list == List::OldFills || list == List::Fills) {
        AddValue(order.leg2.qty);
        AddValue(order.leg2.price, order.priceDecimals);
    } else if (list == List::Positions) {
        AddBlanks(1);
        AddValue(order.leg2.price, order.avgPriceDecimals);
        AddValue(0);
        AddBlanks(4);
        AddValue(order.leg2.RTPrice, order.priceDecimals);
    }
    AddBlanks(Around[int(list)].after);
}

void CFutOptLegsRec::AddSideAndProduct()
{
    auto& order = Order();
    SetBSTextColor(AddText(CTradeFormatUtil::FormatBSString(order.leg2.side)), order, 1);
    CString symbol, name;
    COrderUtil::ConvertSymbol(order.leg2.symbol, order.market, symbol, name);
    AddItem(new CReportRecordItemProdID(
        COrderUtil::FormatSymbolString(symbol, name.IsEmpty() ? order.leg2.name : name, 0)));
}

// Ordered, cancelled and filled: only that which the event is about.
void CFutOptLegsRec::AddEventQuantities()
{
    // Adds a cell in either case, so the columns stay in place. Report code 5 gives dashes, dashes
    // and the filled quantity.
    auto addFor = [this](std::initializer_list<int> events, int quantity) {
        AddValue(std::ranges::count(events, Order().reportCode) ? double(quantity) : NAN);
    };
    addFor({ 0, 1, 9, 11 }, Order().origQty);
    addFor({ 3, 4, 31, 41 }, Order().cancelQty);
    addFor({ 5 }, Order().filledQty);
}

COLORREF CFutOptLegsRec::BuySellMode()
{
    // The default constructor leaves a row without an order, hence the first test.
    if (!GetOrder() || !Order().HasTwoLegs())
        return CStockTradeRec::BuySellMode();
    auto side = Order().leg2.side;
    return GetColor(side == GX_BS_BUY || side == GX_BS_OPENBUY ? QotColorBuyBase
            : side == GX_BS_SELL || side == GX_BS_LONGSELL     ? QotColorSellBase
                                                               : QotColorNeither);
}

CString GetClosedPositionSideText(int side)
{
    constexpr std::pair<int, UINT> Texts[]
        = { { GX_BS_BUY, 37261 }, { GX_BS_SELL, 37262 }, { GX_BS_OPENBUY, 37208 }, { GX_BS_LONGSELL, 37209 } };
    // A side that isn't in the table gives an empty text.
    auto found = std::ranges::find(Texts, side, &std::pair<int, UINT>::first);
    return found == std::end(Texts) ? CString() : GetString(found->second);
}

double GetPositionValue(const COrder& position)
{
    // Positions of other account kinds count as 0, whatever gain they carry.
    if (AccountKindOf(position.market) != GX_ACCOUNT_FUTOPT)
        return 0;
    return position.gain + (position.HasTwoLegs() ? position.leg2.gain : 0);
}
