/*
 * Checks the grids of the option chain and the orders made from them: call and put tables, the
 * table of spreads and the contracts shown below. The tests read cells from the texts actually
 * drawn, so they cover the path from quote to screen. Market time and the timers are separate:
 * TestMarket brings new quotes and the TestClock lets the windows catch up, so both have to be
 * advanced before a change can be seen.
 */
#include "demo/testing/TestMarket.h"
#include "panes/option/grids/OptionOrders.h"
#include "panes/option/tests/OptionWorld.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"

namespace {

class OptionTableTest : public testing::Test, protected OptionWorld {
protected:
    // Fixes the product and turns the rotation off, so rows keep their places while a test moves
    // the clock.
    void ShowChain(const CString& settings) { OptionWorld::ShowChain("SymbolID='TXO00.TF' CycleMode='0' " + settings); }
    COptGrid& Grid(UINT id) { return dynamic_cast<COptGrid&>(*Chain().GetDlgItem(static_cast<int>(id))); }
    // A text belongs to the cell that holds its center. A cell with nothing drawn gives an empty
    // string.
    CString TextAt(COptGrid& grid, int row, int column)
    {
        for (auto& drawn : DrawnTexts(grid)) {
            if (grid.GetCellRect(row, column).PtInRect(drawn.rect.CenterPoint()))
                return drawn.text;
        }
        return {};
    }
    // An empty cell reads as 0, so checks on differences alone could pass on a blank table; that
    // is why the volume must be above 0 as well.
    double NumberAt(int row, int column) { return std::atof(TextAt(Grid(SpreadGridId), row, column)); }
    void DoubleClick(COptGrid& grid, int row, int column)
    {
        user.DoubleClick(grid, grid.GetCellRect(row, column).CenterPoint());
        app.Pump();
    }
    void ExpectSpreadsOfTheirLegs()
    {
        for (int row : { 0, 5 }) {
            // Opening a spread earns the bid of the leg sold and costs the ask of the leg bought.
            EXPECT_NEAR(
                NumberAt(row, SpreadOpeningPrice), NumberAt(row, SpreadSoldBid) - NumberAt(row, SpreadBoughtAsk), 0.01);
            EXPECT_GT(NumberAt(row, SpreadBoughtVolume), 0);
        }
    }

    TestClock clock;
};

}

TEST_F(OptionTableTest, ADoubleClickFillsTheOrderForm)
{
    ShowChain("TitleID='49,50,52'");
    frame.takesOrders = true;
    // With columns 49, 50, 52, column 1 is the ask and column 0 the bid. Puts count their columns
    // in the same direction as calls.
    DoubleClick(Grid(CallGridId), 3, 1);
    DoubleClick(Grid(PutGridId), 3, 0);
    EXPECT_EQ(frame.orderedFields, (std::vector<int> { market::FieldAsk, market::FieldBid }));
}

TEST_F(OptionTableTest, ADoubleClickOrdersAtThePriceOfItsFirstClick)
{
    constexpr int Row = 3;
    frame.takesOrders = true;
    struct {
        const char* settings;
        UINT grid;
        int column;
    } cases[] = { { "TitleID='49,50,52'", CallGridId, 1 }, { "ShowType='4'", SpreadGridId, SpreadOpeningPrice } };
    for (auto& c : cases) {
        ShowChain(c.settings);
        auto place = Grid(c.grid).GetCellRect(Row, c.column).CenterPoint();
        // Sends a single mouse message, so that the market can move between the two clicks, and
        // returns the latest ordered price, or 0 before the first order.
        auto click = [&](UINT message) {
            Grid(c.grid).SendMessage(message, MK_LBUTTON, MAKELPARAM(place.x, place.y));
            return frame.orderedPrices.empty() ? 0 : frame.orderedPrices.back();
        };
        click(WM_LBUTTONDOWN);
        double pressed = click(WM_LBUTTONDBLCLK);
        // The market hasn't moved since the first double click, so this press sees the same price
        // as that one did.
        click(WM_LBUTTONDOWN);
        auto text = TextAt(Grid(c.grid), Row, c.column);
        // Goes on until the cell shows another price; otherwise the old and the new price would be
        // the same and the check would prove nothing.
        while (TextAt(Grid(c.grid), Row, c.column) == text) {
            TestMarket().Advance(1000);
            clock.Advance(app, 1000);
        }
        EXPECT_EQ(click(WM_LBUTTONDBLCLK), pressed) << c.settings;

        click(WM_LBUTTONDOWN);
        auto count = frame.orderedPrices.size();
        // Pressing on the heading drops the price remembered from the cell, so the double click
        // that follows must not order.
        Grid(c.grid).SendMessage(WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(place.x, 2)); // the heading
        click(WM_LBUTTONDBLCLK);
        EXPECT_EQ(frame.orderedPrices.size(), count) << "an earlier price is no longer meant";
    }
}

TEST_F(OptionTableTest, SpreadsFollowTheirLegsAndTheChoices)
{
    ShowChain("ShowType='4'");
    ExpectSpreadsOfTheirLegs();
    // A bull call spread buys the lower strike and sells the next one, 100 points higher.
    EXPECT_EQ(NumberAt(0, SpreadSoldStrike) - NumberAt(0, SpreadBoughtStrike), 100);

    auto before = TextAt(Grid(SpreadGridId), 5, SpreadBoughtVolume);
    // Waits at most 60 steps for a trade, so a quiet market fails the check below and doesn't hang
    // the test.
    for (int step = 0; step < 60 && TextAt(Grid(SpreadGridId), 5, SpreadBoughtVolume) == before; ++step) {
        TestMarket().Advance(1000);
        clock.Advance(app, 1000);
    }
    EXPECT_NE(TextAt(Grid(SpreadGridId), 5, SpreadBoughtVolume), before);
    ExpectSpreadsOfTheirLegs();

    auto& bar = *Chain().GetDlgItem(SpreadBarId);
    for (auto id : { CmdSpreadBear, CmdSpreadPut })
        user.Click(*bar.GetDlgItem(id), { 6, 10 });
    auto& gap = static_cast<CComboBox&>(*bar.GetDlgItem(StrikeGapComboId));
    gap.SetCurSel(2);
    // SetCurSel alone doesn't tell the bar, so the notification is sent by hand.
    bar.SendMessage(WM_COMMAND, MAKEWPARAM(StrikeGapComboId, CBN_SELCHANGE), reinterpret_cast<LPARAM>(gap.m_hWnd));
    app.Pump();
    EXPECT_EQ(Settings().SpreadQuoteType, COptionModeData::BearPut);
    EXPECT_EQ(Settings().GetPriceGapInfo(), "3");
    // The third entry is a gap of three strikes, 3 * 100 points; it is negative because a bear
    // spread sells the lower strike.
    EXPECT_EQ(NumberAt(0, SpreadSoldStrike) - NumberAt(0, SpreadBoughtStrike), -300);
    ExpectSpreadsOfTheirLegs();

    auto month = Chain().GetPage()->title;
    auto& months = static_cast<CComboBox&>(*Grid(SpreadGridId).GetDlgItem(SpreadMonthComboId));
    months.SetFocus();
    // A real key press in the focused list, so the month changes through the list's own
    // notification.
    user.Key(VK_DOWN);
    EXPECT_NE(Chain().GetPage()->title, month);
    ExpectSpreadsOfTheirLegs();
}

TEST_F(OptionTableTest, OrdersHaveTheLegsOfTheirStrategy)
{
    ShowChain("");
    auto& page = *Chain().GetPage();
    auto leg = [](const OptionRow& row) { return SpreadRow::Leg { row.symbol, row.strike }; };
    struct {
        int kind;
        double opening, price;
        GX_BS side, lower;
    } cases[] = {
        { COptionModeData::BullCall, -51, 51, GX_BS_BUY, GX_BS_BUY },
        { COptionModeData::BearCall, 49, 49, GX_BS_SELL, GX_BS_SELL },
        { COptionModeData::BullPut, 49, 49, GX_BS_SELL, GX_BS_BUY },
        { COptionModeData::BearPut, -51, 51, GX_BS_BUY, GX_BS_SELL },
        { COptionModeData::BearPut, -84.5, 85, GX_BS_BUY, GX_BS_SELL }, // the ticks are whole points there
        { COptionModeData::BearCall, 84.5, 84, GX_BS_SELL, GX_BS_SELL },
    };
    for (auto& c : cases) {
        // Relies on the two call strategies coming before the put strategies in the enumeration.
        auto& side = page.GetSide(c.kind <= COptionModeData::BearCall);
        // Rows 20 and 21 are neighbors in rising order, so the first leg has the lower strike and
        // leg1Side is compared with lower.
        auto order = MakeSpreadOrder(c.kind, { leg(*side[20]), leg(*side[21]), {} }, c.opening);
        order.SetQty(1);
        EXPECT_EQ(order.CheckComplete(), ORDER_VALID) << c.kind;
        EXPECT_EQ(order.price, c.price) << c.kind;
        EXPECT_EQ(order.side, c.side) << c.kind;
        EXPECT_EQ(order.leg1Side, c.lower) << c.kind;
        EXPECT_NE(order.leg2.side, order.leg1Side) << c.kind;
    }

    CStockKey call, put, futures;
    ASSERT_TRUE(call.Setup(page.calls[20]->symbol) && put.Setup(page.puts[20]->symbol) && futures.Setup("FITX*1.TF"));
    for (auto* key : { &call, &put, &futures })
        key->UpdateQuote();
    auto orders = MakeArbitrageOrders(ColumnLongSpread, call, put, futures);
    ASSERT_EQ(orders.size(), 3u);
    // The call is bought and the put sold, which makes a synthetic future, and the real future is
    // sold against it.
    constexpr GX_BS Sides[] = { GX_BS_BUY, GX_BS_SELL, GX_BS_SELL };
    constexpr int Quantities[] = { 4, 4, 1 }; // a point of the futures is worth four of the options'
    for (std::size_t i = 0; i < orders.size(); ++i) {
        EXPECT_EQ(orders[i].side, Sides[i]) << i;
        EXPECT_EQ(orders[i].GetQty(), Quantities[i]) << i;
        EXPECT_EQ(orders[i].CheckComplete(), ORDER_VALID) << i;
    }
}

TEST_F(OptionTableTest, TheContractsBelowShowTheValuesOfTheChain)
{
    constexpr int Fields[] = { market::FieldDelta, market::FieldImpliedVolatility, market::FieldTheoryPrice };
    // The month and the scroll position are fixed, so grid rows 0 and 1 are the lowest strikes.
    ShowChain("FontSize='20' ShowQuote='1' ScrollPosInfo='1,2024/10,0' ActiveItem='1,2024/10' TitleID='137,142,143'");
    auto values = DrawnTexts(*Chain().GetDlgItem(ContractWndId));
    for (auto id : { CallGridId, PutGridId }) {
        for (int column = 0; column < std::ssize(Fields); ++column) {
            // The comparison counts as a number: row 1 for the puts and row 0 for the calls.
            auto text = TextAt(Grid(id), id == PutGridId, column); // the lowest strike has no put
            // The chain shows delta with more decimals, so 0.512 has to become 0.51 before it can
            // match the text below.
            if (Fields[column] == market::FieldDelta)
                text = FormatText("%.2f", std::atof(text)); // shorter below
            EXPECT_TRUE(std::ranges::any_of(values, [&](auto& value) { return text == CString(value.text); }))
                << text << " of " << Fields[column];
        }
    }
}
