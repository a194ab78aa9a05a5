/*
 * Checks the column builder and the price conversion without a chart or market data. Build feeds a
 * list of prices to a builder as daily bars, and Describe turns the resulting columns into a short
 * text that the cases compare. The boxes are small numbers because the prices already have four
 * decimals, so one price unit equals one unit of the grid.
 */
#include "charts/special/pointfigure/OXSeries.h"

namespace {

using Prices = std::vector<std::array<int, 3>>; // high, low, close

// The open repeats the close; the builder does not read it. Days must start at 1 to give a valid
// date.
TABar MakeBar(int day, const std::array<int, 3>& prices)
{
    return { 20240100 + day, 0, prices[2], prices[0], prices[1], prices[2], 0 };
}

// One bar a day, of prices that need no conversion.
OXBuilder Build(OXBuilder::Rule rule, const Prices& prices)
{
    rule.decimals = 4;
    OXBuilder builder(rule);
    for (int day = 1; auto& bar : prices)
        builder.Add(MakeBar(day++, bar));
    return builder;
}

// "X100-112 O109-103"
CString Describe(const OXBuilder& builder)
{
    CString text;
    for (auto& column : builder.GetColumns()) {
        // Writes the end where the column started first, so a falling one reads from top to
        // bottom.
        text.AppendFormat("%s%c%d-%d", text.IsEmpty() ? "" : " ", column.isRising ? 'X' : 'O',
            static_cast<int>(column.isRising ? column.Bottom : column.Top), static_cast<int>(column.GetEnd()));
    }
    return text;
}

}

TEST(OXBuilder, TurnsOnlyAfterTheReversal)
{
    struct {
        const char* what;
        OXBuilder::Rule rule;
        Prices prices;
        const char* columns;
    } cases[] = {
        { "too little for a column", { 1, 3 }, { { 101, 100, 101 }, { 102, 100, 102 } }, "" },
        { "a close in the middle rises", { 1, 3 }, { { 101, 100, 101 }, { 104, 100, 102 } }, "X100-104" },
        { "a close below falls", { 1, 3 }, { { 104, 100, 101 } }, "O104-100" },
        { "back by three", { 1, 3 }, { { 110, 100, 110 }, { 109, 108, 108 }, { 109, 107, 107 } }, "X100-110 O109-107" },
        { "equal tops go on", { 1, 3 }, { { 110, 100, 110 }, { 110, 105, 105 } }, "X100-110" },
        { "equal bottoms go on", { 1, 3 }, { { 110, 100, 100 }, { 105, 100, 105 } }, "O110-100" },
        { "only whole boxes", { 5, 1 }, { { 109, 101, 109 }, { 114, 108, 114 }, { 119, 111, 119 } }, "X105-115" },
        { "ticks need one box", { 5, 3, 0, true }, { { 100, 100, 100 }, { 103, 103, 103 } }, "X100-100" },
        { "falling ticks", { 5, 3, 0, true }, { { 100, 100, 100 }, { 99, 99, 99 }, { 95, 95, 95 } }, "O100-95" },
    };
    for (auto& [what, rule, prices, columns] : cases)
        EXPECT_EQ(Describe(Build(rule, prices)), columns) << what;
}

TEST(OXBuilder, TellsTheBoxesOfPricesBeforeTheFirstColumn)
{
    for (bool isOfTicks : { false, true }) {
        // The low of 102 rounds up to 105 but the high of 104 down to 100, so no whole box is
        // filled. The bounds must then come from the price run, where both 102 and 104 lie in the
        // box at 100.
        auto builder = Build({ 5, 3, 0, isOfTicks }, { { 103, 102, 103 }, { 104, 103, 104 } });
        EXPECT_TRUE(builder.GetColumns().empty());
        EXPECT_EQ(std::pair(builder.GetMinBox(), builder.GetMaxBox()), std::pair(BoxPrice(100), BoxPrice(100)));
    }
}

TEST(OXBuilder, ALiveBarReplacesItself)
{
    Prices prices { { 110, 100, 110 }, { 112, 109, 112 } };
    for (auto live : Prices { { 113, 111, 113 }, { 112, 104, 104 }, { 120, 104, 120 }, { 111, 110, 110 } }) {
        auto all = prices;
        all.push_back(live);
        auto expected = Build({ 1, 3 }, all);
        auto builder = Build({ 1, 3 }, prices);
        // This bar falls 12 boxes from the top at 112 and adds a second column. None of the live
        // bars turns: three reach 112 or more, and the last comes back 2 boxes. A column left
        // behind by Undo would therefore show.
        builder.Add(MakeBar(3, { 111, 100, 100 }));
        EXPECT_EQ(builder.GetColumns().size(), 2u);
        builder.Undo();
        builder.Add(MakeBar(3, live));
        EXPECT_EQ(builder.GetColumns(), expected.GetColumns());
        EXPECT_EQ(builder.GetMinBox(), expected.GetMinBox());
        EXPECT_EQ(builder.GetMaxBox(), expected.GetMaxBox());
    }
}

TEST(OXBuilder, CountsTheColumnsOfADay)
{
    OXBuilder builder({ 1, 1, 4 });
    // The first price starts no column; 105, 102 and 106 then give a rise, a fall and a rise on
    // one date, numbered 0 to 2. The turn on the next day begins at 0 again.
    for (int price : { 100, 105, 102, 106 })
        builder.Add({ 20240102, 90000, price, price, price, price, 0 });
    builder.Add({ 20240103, 90000, 101, 101, 101, 101, 0 });
    std::vector<std::pair<int, int>> places;
    for (auto& column : builder.GetColumns())
        places.emplace_back(column.Date, column.Seq);
    EXPECT_EQ(places,
        (std::vector<std::pair<int, int>> { { 20240102, 0 }, { 20240102, 1 }, { 20240102, 2 }, { 20240103, 0 } }));
}

TEST(BoxPrices, HoldAnyPriceOfAnyDecimals)
{
    EXPECT_EQ(NormalizePrice(1234, 2), 123400);
    EXPECT_EQ(NormalizePrice(123456, 5), 12345);
    EXPECT_EQ(NormalizePrice(2'000'000'000, 0), 20'000'000'000'000);
    EXPECT_EQ(ComputeBoxSize({ 1, 50, 3 }, 1000000), 5000);
    EXPECT_EQ(ComputeBoxSize({ 1, 50, 3 }, 20'000'000'000'000), 100'000'000'000);
    EXPECT_EQ(ComputeBoxSize({ 0, 50, 3 }, 1000000), 50);
    EXPECT_EQ(ComputeBoxSize({ 1, -7, 3 }, 1000000), 1);

    // The two ends add up to 4,294,880,000 when the first column looks for its middle, more than a
    // signed 32-bit number holds. The second bar's high rounds down to the old top, so the highest
    // box stays.
    auto high = Build({ 5000, 3 }, { { 2'147'480'000, 2'147'400'000, 2'147'480'000 } });
    high.Add({ 20240103, 0, 0, 2'147'483'647, 2'147'400'000, 2'147'483'647, 0 });
    EXPECT_EQ(high.GetMaxBox(), 2'147'480'000);
}
