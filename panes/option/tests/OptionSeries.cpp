/*
 * Checks the parts of the option chain that need no window or market: grouping contracts into
 * months and strikes, computing values, sorting rows and dividing the pane into rectangles.
 * Contract writes the attribute text that the series parses, and Describe turns a page back into
 * one line of text, so a whole page can be compared at once.
 */
#include "panes/option/OptionSeries.h"
#include "panes/option/OptionPaneGeometry.h"
#include "panes/option/OptionValues.h"

#include <gtest/gtest.h>

namespace {

// The week is split into its letter and its number: "W1" becomes V5="W" and V6="1", and a standard
// month leaves both empty.
OptionContract Contract(const char* symbol, const char* month, const char* strike, char right, const char* week = "")
{
    return { symbol,
        FormatText("V1=\"2025\" V2=\"%s\" V3=\"%s\" V4=\"%c\" V5=\"%s\" V6=\"%s\"", month, strike, right,
            CString(week).Left(1), CString(week).Mid(1)) };
}

// Writes a row as strike:call/put. A side without a contract has an empty symbol, as in "95.5:/C".
std::string Describe(const OptionPage& page)
{
    std::string text;
    for (int i = 0; i < page.GetRowCount(); ++i) {
        auto &call = *page.calls[i], &put = *page.puts[i];
        text += call.strike.Std() + ":" + call.symbol.Std() + "/" + put.symbol.Std() + " ";
    }
    return text;
}

}

TEST(OptionSeries, GroupsContractsByMonthAndStrike)
{
    COptionSeries series;
    // F has no V4 to tell call from put and G has no attributes, so both are left out. The small c
    // of B counts as a call.
    series.Build({ Contract("A", "02", "1000", 'C'), Contract("B", "01", "100", 'c', "W1"),
        Contract("C", "02", "95.5", 'P'), Contract("D", "02", "1000", 'P'), Contract("E", "02", "100", 'C'),
        { "F", "V1=\"2025\" V2=\"02\" V3=\"90\"" }, { "G", "" } });
    ASSERT_EQ(series.GetMonths().size(), 2u);
    EXPECT_EQ(series.GetMonths()[0].GetText(), "2025/01W1");
    EXPECT_EQ(series.GetDefaultGroup(true), 1) << "the first standard month";
    ASSERT_EQ(series.GetStrikes().size(), 3u);
    // Strikes are ordered as numbers; as text, "95.5" would come after "1000".
    EXPECT_EQ(series.GetStrikes()[0].strike, "95.5");

    auto page = series.MakePage(true, 1, true);
    EXPECT_EQ(Describe(page), "95.5:/C 100:E/ 1000:A/D ");
    EXPECT_FALSE(page.calls[0]->HasContract());
    EXPECT_EQ(Describe(series.MakePage(true, 1, false)), "1000:A/D 100:E/ 95.5:/C ");
    // Here index 1 is the strike 100 and the rows are months. They ascend although the last
    // argument asks for descending.
    EXPECT_EQ(Describe(series.MakePage(false, 1, false)), "100:B/ 100:E/ ") << "months ascend";
    // An index beyond the two months gives an empty page.
    EXPECT_EQ(series.MakePage(true, 7, true).GetRowCount(), 0);
}

TEST(OptionValues, ComputesSyntheticFuturesAndTheirSpreads)
{
    // Synthetic long is strike + call ask - put bid: 23000 + 122 - 80 = 23042, and its spread is
    // the futures' bid less that, 23045 - 23042 = 3. Synthetic short is 23000 + 120 - 83 = 23037,
    // and its spread is 23037 - 23046 = -9.
    OptionPrices call { 120, 122 }, put { 80, 83 }, futures { 23045, 23046 };
    struct {
        int column;
        std::optional<double> value;
    } cases[] = { { ColumnSyntheticLong, 23042 }, { ColumnLongSpread, 3 }, { ColumnSyntheticShort, 23037 },
        { ColumnShortSpread, -9 } };
    for (auto& c : cases)
        EXPECT_EQ(ComputeColumn(c.column, call, put, 23000, futures), c.value) << c.column;
    // The long side needs the ask of the call, so without it there is no value, not a zero.
    EXPECT_EQ(ComputeColumn(ColumnLongSpread, { 120, {} }, put, 23000, futures), std::nullopt);
    EXPECT_EQ(ComputeColumn(ColumnShortSpread, call, put, 23000, {}), std::nullopt);
}

TEST(OptionValues, CountsTheDaysToExpiry)
{
    // Today and the last day both count, so December 30 to January 2 gives 4. A past day, one
    // years ahead or a number that is no date gives 0.
    struct {
        int today, last, days;
    } cases[] = { { 20250115, 20250115, 1 }, { 20250115, 20250114, 0 }, { 20241230, 20250102, 4 },
        { 20250115, 20290101, 0 }, { 0, 20250115, 0 }, { 20250115, INT_MIN, 0 }, { 20250115, 20251341, 0 } };
    for (auto& c : cases)
        EXPECT_EQ(GetDaysLeft(c.today, c.last), c.days) << c.today << " " << c.last;
}

TEST(OptionValues, SortsRowsWithoutAValueLast)
{
    std::vector<std::optional<double>> values { 2, {}, 3, 1 };
    // The results are row numbers. Row 1 has no value and is last in both directions, so one order
    // isn't simply the reverse of the other.
    EXPECT_EQ(SortRowsByValue(values, true), (std::vector { 3, 0, 2, 1 }));
    EXPECT_EQ(SortRowsByValue(values, false), (std::vector { 2, 0, 3, 1 }));
}

TEST(OptionPaneGeometry, DividesThePane)
{
    OptionPaneGeometry place { .client = { 0, 0, 800, 600 }, .titleHeight = 20, .bandHeight = 20, .strikeWidth = 100 };
    place.Arrange();
    // The strikes take 100 of 800 and each side half of the remaining 700; the title and the band
    // push the top down to 20 + 20 = 40.
    EXPECT_EQ(place.calls, CRect(0, 40, 350, 600));
    EXPECT_EQ(place.strikes, CRect(350, 40, 450, 600));
    EXPECT_EQ(place.puts, CRect(450, 40, 800, 600));

    place.hasComputedColumns = true;
    place.hasScrollBar = true;
    place.Arrange();
    // Calls, puts and the strip get a third each: 3 * 228 = 684, which with the strikes' 100
    // leaves 16 of 800 for the scroll bar and rounding.
    EXPECT_EQ(place.calls.Width(), 228) << "a third beside the strikes";
    EXPECT_EQ(place.puts.right, place.strip.left);

    place.layout = COptionModeData::LayoutPuts;
    place.showsContracts = true;
    // A splitter this high would leave the table no room, so its bottom is held at 100.
    place.splitter = 5;
    place.Arrange();
    EXPECT_TRUE(place.calls.IsRectEmpty());
    EXPECT_EQ(place.strikes.left, 0);
    EXPECT_EQ(place.table.bottom, 100) << "a few rows stay";
    EXPECT_TRUE(place.contracts[0].IsRectEmpty());
    EXPECT_EQ(place.contracts[1].right, 799) << "beside it the frame";

    // Smaller than the headings and the strike column together, where plain subtraction would give
    // negative sizes.
    place.client = { 0, 0, 30, 25 };
    place.Arrange();
    EXPECT_GE(place.table.Width(), 0);
}
