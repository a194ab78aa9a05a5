/*
 * Feeds hand-made broker records into the order and fill reports and compares the rows as text,
 * without a window. Take with true replaces the whole list, as after a query, while false merges
 * the records into what is there. Ticks, filters, sums and pending cancellations have to hold
 * through both. Column joins one field of the rows from top to bottom, so "C B A" checks content
 * and order at once; unsorted orders stand with the newest on top.
 */
#include "demo/testing/TestDealing.h"
#include "libs/market/Fields.h"
#include "libs/orders/forms/OrderDialogs.h"
#include "trade/reports/FillReport.h"
#include "trade/reports/OrderActions.h"
#include "trade/reports/OrderReport.h"

#include <gtest/gtest.h>

namespace {

// The time is written as the digits of hours, minutes and seconds, so 90001 is 09:00:01. The
// quantity of 2000 shares shows as 2 in the cells of a board lot stock order.
GXP_ORDER_RECORD Order(const char* oid, int time, double price, GXP_SIDE side = GXP_SIDE_BUY)
{
    GXP_ORDER_RECORD order;
    order.oid = order.orderNo = oid;
    order.symbol = "2330";
    order.side = side;
    order.price = price;
    order.qty = order.current = 2000;
    order.status = GXP_STATUS_ACCEPTED;
    order.actions = GXP_CAN_CANCEL;
    order.created = { 20260105, time };
    return order;
}

// Leaves nothing open and no action allowed, which is why such an order loses its tick.
GXP_ORDER_RECORD Filled(GXP_ORDER_RECORD order)
{
    order.filled = order.current;
    order.actions = 0;
    return order;
}

// The id tells the fills of one order apart: a fill with a known id replaces the earlier one. The
// amount is kept in step with quantity and price, as the sums are checked against it.
GXP_MATCH_RECORD Fill(const char* orderNo, const char* id, double quantity, double price)
{
    GXP_MATCH_RECORD fill;
    fill.oid = fill.orderNo = orderNo;
    fill.omid = id;
    fill.symbol = "2330";
    fill.qty = quantity;
    fill.price = price;
    fill.amount = quantity * price;
    return fill;
}

CString Column(const Report& report, ReportField field = ReportField::BookNumber)
{
    CString text;
    // A spread takes one row per leg, so the cell has to be asked for the leg of its row.
    for (int row = 0; row < report.GetRowCount(); ++row)
        text += (row ? " " : "") + FormatReportCell(report.GetRowOrder(row), field, report.GetRowState(row).leg);
    return text;
}

CString Ticked(const OrderReport& report)
{
    CString text;
    for (auto& order : report.GetTickedOrders())
        text += order.OID;
    return text;
}

struct Reports : testing::Test, TestQuotes {
    OrderReport orders;
    FillReport fills;
};

}

TEST_F(Reports, ATickStaysWithItsOrderThroughSortingAndQueries)
{
    orders.Take({ Order("A", 90001, 30), Order("B", 90002, 10), Order("C", 90003, 20) }, true);
    EXPECT_EQ(Column(orders), "C B A");
    orders.Sort(ReportField::Price, 1);
    orders.Tick("C", true);

    // Adds D and reprices B, so by rising price the rows are D 15, C 20, A 30, B 40. The tick
    // belongs to C and not to its row number.
    orders.Take({ Order("D", 90004, 15), Order("B", 90002, 40) }, false);
    EXPECT_EQ(Column(orders), "D C A B");
    EXPECT_EQ(Ticked(orders), "C");

    // The full list no longer names A and B, so they go, while C keeps its tick.
    orders.Take({ Order("C", 90003, 20), Order("D", 90004, 15) }, true);
    EXPECT_EQ(Column(orders), "D C");
    EXPECT_EQ(Ticked(orders), "C");
    orders.Take({ Filled(Order("C", 90003, 20)) }, false);
    EXPECT_EQ(Ticked(orders), "");
}

TEST_F(Reports, AnAcceptedOrderStandsAtOnceWhereTheListsWillShowIt)
{
    // Both orders bear the same second, but A also has 300 ms and B is given none. B still has to
    // stand on top as the newer one.
    auto listed = Order("A", 90001, 30);
    listed.created.ms = 300;
    orders.Take({ listed }, true);
    orders.Take({ Order("B", 90001, 10) }, false);
    EXPECT_EQ(Column(orders), "B A");
}

TEST_F(Reports, WhatIsBeingCancelledStaysInItsPlaceUntilTheAnswerWhateverTheListsTell)
{
    orders.SetFilter(OrderFilter::Working);
    OrderResult cancellation;
    cancellation.Begin(AUTH_CANCEL);
    // B keeps row 0 with its first button off while the cancellation is under way, even when the
    // list reports it as done and the Working filter would drop it. The answer then decides:
    // refused leaves B and A, accepted leaves A.
    for (bool isRefused : { true, false }) {
        orders.Take({ Order("A", 90001, 30), Order("B", 90002, 10) }, true);
        cancellation.SetLeaving();
        orders.TakeCancellation("B", cancellation);
        auto gone = Filled(Order("B", 90002, 10));
        orders.Take({ isRefused ? Order("B", 90002, 10) : gone }, false);
        EXPECT_EQ(Column(orders), "B A");
        EXPECT_EQ(Column(orders, ReportField::Status).Find("刪單傳送中"), 0);
        EXPECT_FALSE(GetOrderButtons(orders.GetRowOrder(0)).front().isEnabled);
        isRefused ? cancellation.Refuse("") : cancellation.Accept();
        orders.TakeCancellation("B", cancellation);
        EXPECT_EQ(Column(orders), isRefused ? "B A" : "A");
        // Row 0 is B after a refusal and A after an acceptance, and the button has to work for
        // either.
        EXPECT_TRUE(GetOrderButtons(orders.GetRowOrder(0)).front().isEnabled);
    }
}

TEST_F(Reports, WhatWasCancelledCanBeChosenAgainOnlyIfTheBrokerStillListsItAsOpen)
{
    orders.Take({ Order("A", 90001, 30), Order("B", 90002, 10) }, true);
    OrderResult cancellation;
    cancellation.Begin(AUTH_CANCEL);
    cancellation.Accept();
    orders.TakeCancellation("A", cancellation);
    orders.TickAll(true);
    EXPECT_EQ(Ticked(orders), "B");
    // A list that is behind may still show A as open from before the cancellation, so it must not
    // make A available again. A current list that shows it open does.
    for (bool isBehind : { true, false }) {
        orders.Take({ Order("A", 90001, 30) }, false, isBehind);
        EXPECT_EQ(orders.CanTick(orders.FindRow("A")), !isBehind);
    }
}

TEST_F(Reports, FiltersFollowTheOrdersAndLeaveNoTickOutOfSight)
{
    auto refused = Order("R", 90004, 10);
    refused.status = GXP_STATUS_FAILED;
    refused.actions = 0;
    orders.Take(
        { Order("A", 90001, 10), Order("S", 90002, 10, GXP_SIDE_SELL), Filled(Order("F", 90003, 10)), refused }, true);
    orders.TickAll(true);
    // F and R allow no action, so TickAll passes them over.
    EXPECT_EQ(Ticked(orders), "SA");
    orders.TickSide(GXP_SIDE_SELL);
    EXPECT_EQ(Ticked(orders), "S");

    using enum OrderFilter;
    // Filled is here the value of OrderFilter, which hides the helper function of that name; the
    // call further down therefore needs ::Filled.
    for (auto [filter, shown] : { std::pair(Filled, "F"), { Failed, "R" }, { All, "R F S A" }, { Working, "S A" } }) {
        orders.SetFilter(filter);
        EXPECT_EQ(Column(orders), shown);
    }
    // S was ticked, but the first filter hid it. The tick is dropped then and does not return when
    // S is shown again.
    EXPECT_EQ(Ticked(orders), "");
    orders.Take({ ::Filled(Order("A", 90001, 10)) }, false);
    EXPECT_EQ(Column(orders), "S");
}

TEST_F(Reports, OfOneTradeTypeListTheOthersNeitherAtOnceNorLater)
{
    auto odd = Order("O", 90002, 10), future = Order("F", 90003, 10);
    odd.tradeType = GX_TT_INTRADAYODD;
    future.deal = GX_DEAL_FUTURES; // the user may turn to such an account there
    // A and B are left out, the one in the full list and the other in the later news. F stays,
    // because futures are not held to these trade types.
    orders.ShowOnly({ GX_TT_ODD, GX_TT_INTRADAYODD });
    orders.Take({ Order("A", 90001, 10), odd, future }, true);
    orders.Take({ Order("B", 90004, 10) }, false);
    EXPECT_EQ(Column(orders), "F O");
    orders.TickAll(true);
    EXPECT_EQ(Ticked(orders), "FO");
}

TEST_F(Reports, ASummaryCountsEachFillOnce)
{
    fills.SetSummary(true);
    fills.Take({ Fill("A", "1", 1000, 10), Fill("A", "2", 3000, 10.5) }, true);
    // Fills 1 and 2 arrive a second time and still count once. A has 1000 + 3000 = 4000 shares,
    // shown as 4, at (10,000 + 31,500) / 4000 = 10.375.
    fills.Take({ Fill("A", "1", 1000, 10), Fill("A", "2", 3000, 10.5), Fill("B", "3", 1000, 9) }, false);
    EXPECT_EQ(Column(fills, ReportField::FilledQty), "1 4");
    EXPECT_EQ(Column(fills, ReportField::FillPrice), "9 10.375");

    fills.Take({ Fill("A", "2", 2000, 10.5) }, false); // corrected
    // Fill 2 is replaced, not added: A comes to 10,000 + 21,000 = 31,000, and B stays at 9,000.
    EXPECT_EQ(Column(fills, ReportField::Amount), "9,000 31,000");
    fills.SetSummary(false);
    EXPECT_EQ(Column(fills, ReportField::FilledQty), "1 2 1");
}

TEST_F(Reports, ASumIsThatOfItsOrderThoughARepricingHasGivenThatAnotherNumber)
{
    auto early = Fill("A", "1", 1000, 10), late = Fill("A", "2", 3000, 10);
    fills.SetSummary(true);
    fills.Take({ early }, true);
    // The order number changes to B while oid remains A. The sum goes by oid, so both fills make
    // one row of 4.
    early.orderNo = late.orderNo = "B";
    fills.Take({ early, late }, false);
    EXPECT_EQ(Column(fills, ReportField::FilledQty), "4");
}

TEST_F(Reports, ASumLosesAFillThatIsTakenBack)
{
    auto early = Fill("A", "1", 1000, 10), late = Fill("A", "2", 3000, 10.5);
    early.matched = { 20260105, 90001 }, late.matched = { 20260105, 90002 };
    fills.SetSummary(true);
    fills.Take({ early, late }, true);
    // The full list lacks fill 2, so the sum falls from 4 to 1.
    fills.Take({ early }, true);
    EXPECT_EQ(Column(fills, ReportField::FilledQty), "1");
}

TEST_F(Reports, SumsOfSecuritiesKeepTheirPlacesAndThoseOfContractsFollowTheirFills)
{
    fills.SetSummary(true);
    for (auto [deal, shown] : { std::pair(GX_DEAL_STOCK, "A10 A9"), { GX_DEAL_FUTURES, "A9 A10" } }) {
        auto early = Fill("A9", "1", 1000, 10), other = Fill("A10", "2", 1000, 10), late = Fill("A9", "3", 1000, 10);
        early.deal = other.deal = late.deal = deal;
        early.matched = { 20260105, 90001 }, other.matched = { 20260105, 90002 }, late.matched = { 20260105, 90003 };
        fills.Take({ early, other }, true);
        EXPECT_EQ(Column(fills), "A10 A9");
        // Fill 3 is the latest and belongs to A9. With stocks A10 keeps its place on top, while
        // with futures A9 moves above it.
        fills.Take({ late }, false);
        EXPECT_EQ(Column(fills), shown);
    }
}

TEST_F(Reports, TwoLegsTakeTwoRowsAndOneTick)
{
    auto spread = Order("T", 90001, 12);
    spread.deal = GX_DEAL_OPTION2;
    spread.tradeType = GX_TT_OPTION2;
    spread.symbol = spread.symbolName = "call";
    spread.symbol2 = spread.symbolName2 = "put";
    spread.side2 = GXP_SIDE_SELL;
    orders.Take({ spread }, true);
    EXPECT_EQ(Column(orders, ReportField::Product), "call put");
    // The price belongs to the spread as a whole and stands in its first row; the empty second
    // cell leaves the space at the end.
    EXPECT_EQ(Column(orders, ReportField::Price), "12 ");
    orders.TickAll(true);
    // The first row alone bears the tick, so the spread counts as one ticked order and not as two.
    EXPECT_FALSE(orders.IsTicked(1));
    EXPECT_EQ(Ticked(orders), "T");
    // The spread buys its first leg and sells its second. For options TickSide goes by the first,
    // for futures by the second.
    for (auto [deal, side] : { std::pair(GX_DEAL_OPTION2, GXP_SIDE_BUY), { GX_DEAL_FUTURES2, GXP_SIDE_SELL } }) {
        spread.deal = deal;
        orders.Take({ spread }, true);
        for (auto ticked : { GXP_SIDE_BUY, GXP_SIDE_SELL }) {
            orders.TickSide(ticked);
            EXPECT_EQ(Ticked(orders), ticked == side ? "T" : "") << deal;
        }
    }
}

TEST_F(Reports, TheQuantityOfASecuritiesOrderIsWhatIsStillOpen)
{
    auto order = Order("A", 90001, 12);
    order.qty = order.current = 5000;
    order.filled = 1000;
    order.cond = GX_COND_NONE;
    // As a stock order it shows 5 ordered and 5000 - 1000 = 4000 still open, that is 4, and no
    // condition.
    orders.Take({ order }, true);
    EXPECT_EQ(Column(orders, ReportField::FirstQty), "5");
    EXPECT_EQ(Column(orders, ReportField::CurrentQty), "4");
    EXPECT_EQ(Column(orders, ReportField::Condition), "");
    // As a futures order the same record shows its current quantity of 5,000 without taking off
    // the fill, and names the condition ROD.
    order.deal = GX_DEAL_FUTURES;
    orders.Take({ order }, true);
    EXPECT_EQ(Column(orders, ReportField::CurrentQty), "5,000");
    EXPECT_EQ(Column(orders, ReportField::Condition), "ROD");
}

TEST_F(Reports, ARefusedContractOrderStillShowsWhatWasOrdered)
{
    auto working = Order("W", 90001, 12), refused = Order("R", 90002, 12);
    for (auto* order : { &working, &refused }) {
        order->deal = GX_DEAL_FUTURES;
        order->tradeType = GX_TT_FUTURES;
        order->qty = 3;
    }
    // The working order shows its current 2 instead of the 3 first ordered. The refused one has 0
    // left, so it falls back to the ordered 3, while its open quantity is 0.
    working.current = 2;
    refused.current = 0;
    refused.status = GXP_STATUS_FAILED;
    orders.Take({ working, refused }, true);
    EXPECT_EQ(Column(orders, ReportField::CurrentQty), "3 2");
    EXPECT_EQ(Column(orders, ReportField::OpenQty), "0 2");
}

TEST_F(Reports, OfARefusedStockOrderNothingIsOpen)
{
    // The current quantity stays at 2000 here, so it is the failed status that brings the open
    // quantity to 0.
    auto refused = Order("R", 90002, 12);
    refused.status = GXP_STATUS_FAILED;
    orders.Take({ Order("W", 90001, 12), refused }, true);
    EXPECT_EQ(Column(orders, ReportField::OpenQty), "0 2");
}

TEST_F(Reports, CellsAndButtonsFollowTheKindOfOrder)
{
    struct Case {
        GX_DEAL deal;
        GX_TT type;
        GX_PT priceType;
        double price;
        // One digit per button, 1 if it is enabled; "11" for the overseas order also tells that it
        // has two buttons and not three.
        const char *priceText, *quantity, *buttons;
        bool isReserved = false;
    };
    PooledKey key("2330.TW");
    // Taken from the quotes of the test, so the expected text follows them; value() throws if the
    // quotes have no such price.
    auto reference = COrderUtil::FormatPrice(COrderUtil::GetFieldPrice(key.Get(), market::FieldReference).value());
    Case cases[] = {
        { GX_DEAL_STOCK, GX_TT_BOARD, GX_PT_LIMIT, 1005.5, "1,005.5", "2", "111" },
        { GX_DEAL_STOCK, GX_TT_INTRADAYODD, GX_PT_LIMITUP, 0, "漲停", "2,000股", "111" },
        { GX_DEAL_STOCK, GX_TT_FIXED, GX_PT_LIMIT, 600, "定盤", "2", "110" },
        { GX_DEAL_STOCK, GX_TT_BOARD, GX_PT_REFERENCE, 0, reference, "2", "111" },
        { GX_DEAL_STOCK, GX_TT_BOARD, GX_PT_REFERENCE, 968, "平盤", "2", "111", true },
        { GX_DEAL_STOCK, GX_TT_BOARD, GX_PT_LIMITUP, 1060, "漲停", "2", "111", true },
        { GX_DEAL_EMERGING, GX_TT_EMERGING, GX_PT_LIMIT, 50, "50", "2", "111" },
        { GX_DEAL_FUTURES, GX_TT_FUTURES, GX_PT_MARKET, 9, "市價", "2,000", "111" },
        { GX_DEAL_OPTION2, GX_TT_OPTION2, GX_PT_LIMIT, 0, "0", "2,000", "100" },
        { GX_DEAL_OVERSEAS, GX_TT_OVERSEAS, GX_PT_LIMIT, 7, "7", "2,000", "11" },
    };
    for (auto& c : cases) {
        auto record = Order("A", 90001, c.price);
        std::tie(record.deal, record.tradeType, record.priceType) = std::tuple(c.deal, c.type, c.priceType);
        // All three actions are allowed by the record, so a 0 among the buttons comes from the
        // kind of order.
        record.actions = GXP_CAN_CANCEL | GXP_CAN_REDUCE | GXP_CAN_REPRICE;
        record.isPreOrder = c.isReserved;
        orders.Take({ record }, true);
        auto& order = orders.GetRowOrder(0);
        EXPECT_EQ(FormatReportCell(order, ReportField::Price), c.priceText);
        EXPECT_EQ(FormatReportCell(order, ReportField::FirstQty), c.quantity);
        CString buttons;
        for (auto& button : GetOrderButtons(order))
            buttons += button.isEnabled ? "1" : "0";
        EXPECT_EQ(buttons, c.buttons) << c.priceText;
    }
    // Row 0 still holds the order of the last case, so the overseas one has to stay at the end of
    // the table.
    auto& abroad = orders.GetRowOrder(0); // which may be settled in either currency
    EXPECT_EQ(FormatReportCell(abroad, ReportField::CostCurrency), "");
    EXPECT_EQ(DescribeOrderKind(abroad), "現股");
}
