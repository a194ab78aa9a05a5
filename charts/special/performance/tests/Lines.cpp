/*
 * Checks the arithmetic and layout of the comparison without opening a window. Short series of
 * bars go through PerformanceLines, and the resulting dates and percentages are compared with
 * values worked out by hand. The percent axis, the date labels and the legend's prices are laid
 * out with invented pixel sizes.
 */
#include "charts/special/performance/PerformanceAxes.h"
#include "charts/special/performance/PerformanceLegend.h"
#include "charts/special/performance/PerformanceLines.h"
#include "libs/quotes/Frequency.h"

#include <gtest/gtest.h>

namespace {

// The close stands for all four prices, so a test states only what the lines depend on.
std::vector<TABar> Bars(std::initializer_list<std::pair<int, int>> closes)
{
    std::vector<TABar> bars;
    for (auto [date, close] : closes)
        bars.push_back({ date, 0, close, close, close, close });
    return bars;
}

// Holds copies only. The lines' spans point into the bars given to Build, which are often
// temporaries that end with the calling statement.
struct Built {
    std::vector<int> dates;
    std::vector<std::vector<double>> values;
};

Built Build(int frequency, DateRange range, const std::vector<std::vector<TABar>>& symbols)
{
    std::vector<std::span<const TABar>> spans(symbols.begin(), symbols.end());
    PerformanceLines lines;
    lines.Build(frequency, range, spans);
    Built built;
    for (int column = 0; column < lines.GetCount(); ++column)
        built.dates.push_back(lines.GetColumn(column).date);
    for (auto& line : lines.GetLines())
        built.values.push_back(line.values);
    return built;
}

constexpr double None = TANoValue;

}

TEST(PerformanceLines, MeasureEachSymbolFromTheCloseBeforeTheRange)
{
    // The second symbol rests on the 4th, the third is listed then, the fourth is delisted, the fifth unknown.
    auto built = Build(FreqDay, { 20240302, 20240305 },
        { Bars({ { 20240229, 50 }, { 20240301, 100 }, { 20240304, 110 }, { 20240305, 90 }, { 20240306, 500 } }),
            Bars({ { 20240301, 200 }, { 20240305, 300 } }), Bars({ { 20240304, 10 }, { 20240305, 11 } }),
            Bars({ { 20240229, 10 } }), {} });
    // The range starts on the 2nd, but the bar of the 1st is the base and gets a column. Those of
    // 29 February and 6 March get none.
    EXPECT_EQ(built.dates, (std::vector { 20240301, 20240304, 20240305 }));
    // From the base of 100, 110 is +10 and 90 is -10.
    EXPECT_EQ(built.values[0], (std::vector { 0.0, 10.0, -10.0 }));
    // On the 4th it has no bar and stays at 0; on the 5th 300 against 200 makes 50.
    EXPECT_EQ(built.values[1], (std::vector { 0.0, 0.0, 50.0 }));
    // Nothing precedes the range, so its first bar within, at 10, is the base.
    EXPECT_EQ(built.values[2], (std::vector { None, 0.0, 10.0 }));
    EXPECT_EQ(built.values[3], (std::vector { None, None, None }));
    EXPECT_EQ(built.values[4], (std::vector { None, None, None }));
}

TEST(PerformanceLines, ARestingSymbolKeepsItsPerformance)
{
    std::vector symbols { Bars({ { 20240301, 100 }, { 20240304, 110 }, { 20240305, 120 } }),
        Bars({ { 20240301, 200 }, { 20240304, 300 } }), Bars({ { 20240305, 10 } }) };
    // Built would lose the Line that GetPerformance needs, so the lines are made here and symbols
    // stays alive beside them.
    std::vector<std::span<const TABar>> spans(symbols.begin(), symbols.end());
    PerformanceLines lines;
    lines.Build(FreqDay, { 20240301, 20240305 }, spans);
    // Its last bar is in column 1, at 300 against 200, and column 2 still tells of it.
    EXPECT_EQ(lines.GetPerformance(lines.GetLines()[1], 2), 50);
    EXPECT_EQ(lines.GetPerformance(lines.GetLines()[2], 1), None);
}

TEST(PerformanceLines, ATradedFirstDayIsItsOwnBase)
{
    auto built
        = Build(FreqDay, { 20240301, 20240304 }, { Bars({ { 20240229, 50 }, { 20240301, 100 }, { 20240304, 110 } }) });
    // A bar on the first day of the range is the base, so 29 February has no column.
    EXPECT_EQ(built.dates, (std::vector { 20240301, 20240304 }));
}

TEST(PerformanceLines, AWeekStaysWholeWhereAMonthEnds)
{
    // One symbol's week ends on Thursday the 29th, the other's on Friday the 1st.
    auto built = Build(FreqWeek, { 20240227, 20240308 },
        { Bars({ { 20240216, 90 }, { 20240223, 100 }, { 20240229, 110 }, { 20240308, 120 } }),
            Bars({ { 20240223, 100 }, { 20240301, 130 }, { 20240308, 140 } }) });
    // Both ends of that week share one column, dated by the later of the two.
    EXPECT_EQ(built.dates, (std::vector { 20240223, 20240301, 20240308 }));
    EXPECT_EQ(built.values[0].size(), 3u);
    EXPECT_NEAR(built.values[0][1], 10, 1e-9);
    EXPECT_NEAR(built.values[1][1], 30, 1e-9);

    built = Build(FreqMonth, { 20240110, 20240305 },
        { Bars({ { 20231130, 50 }, { 20231229, 100 }, { 20240131, 110 }, { 20240229, 120 }, { 20240305, 130 } }) });
    // The range starts within January, so December's bar is the base and November's is left out.
    EXPECT_EQ(built.dates, (std::vector { 20231229, 20240131, 20240229, 20240305 }));
}

TEST(PercentAxis, HoldsTheLinesAndLabelsRoundValuesApart)
{
    constexpr int Top = 20, Bottom = 420, LineHeight = 16;
    // From no spread at all, through less than one percent, to several thousand.
    for (ValueRange values : { ValueRange { 0, 0 }, ValueRange { -0.4, 0.3 }, ValueRange { 0, 7 },
             ValueRange { -35, 12 }, ValueRange { 0, 180 }, ValueRange { -99, 4200 } }) {
        auto axis = LayOutPercentAxis(values, Top, Bottom, LineHeight);
        // Pixels grow downwards, so the largest value must not lie above Top nor the smallest
        // below Bottom.
        EXPECT_GE(axis.scale.ToY(values.max), Top);
        EXPECT_LE(axis.scale.ToY(values.min), Bottom);
        ASSERT_GE(axis.labels.size(), 2u) << values.max;
        // Labels are listed from the top down, at least a line's height apart.
        for (size_t index = 1; index < axis.labels.size(); ++index)
            EXPECT_GE(axis.labels[index].y - axis.labels[index - 1].y, LineHeight) << values.max;
        auto isZero = [](auto& label) { return label.text == "0%" || label.text == "0.0%"; };
        auto zero = std::ranges::find_if(axis.labels, isZero);
        ASSERT_NE(zero, axis.labels.end()) << values.max;
        // Half a line stays free on both sides, here from 28 to 412, so the zero isn't cut off.
        EXPECT_TRUE(zero->y >= Top + LineHeight / 2 && zero->y <= Bottom - LineHeight / 2) << values.max;
    }
    // An axis without height gets no labels.
    EXPECT_TRUE(LayOutPercentAxis({ 0, 5 }, 10, 10, LineHeight).labels.empty());
}

TEST(DateLabels, MarkYearsThenMonthsWithoutOverlap)
{
    std::vector<int> dates;
    // Three columns for each of six months, 18 in all; 202310 and 2 make 20231002.
    for (int month : { 202310, 202311, 202312, 202401, 202402, 202403 }) {
        for (int day : { 2, 12, 22 })
            dates.push_back(month * 100 + day);
    }
    auto textsOf = [&](bool hasMonths, int width) {
        std::vector<std::string> texts;
        auto labels = LayOutDateLabels(
            dates, hasMonths, [&](int column) { return column * width; }, width * 18,
            [](auto& text) { return text.GetLength() * 5; });
        for (auto& label : labels)
            texts.push_back(label.text.Std());
        return texts;
    };
    using Texts = std::vector<std::string>;
    EXPECT_EQ(textsOf(false, 20), (Texts { "2023/10", "2024/01" }));
    EXPECT_EQ(textsOf(true, 20), (Texts { "2023/10", "11/02", "12/02", "2024/01", "02/02", "03/02" }));
    // Now a month is 30 pixels wide and "2023/10" takes 35, so only the years remain.
    EXPECT_EQ(textsOf(true, 10), (Texts { "2023/10", "2024/01" }));
    dates.erase(dates.begin(), dates.begin() + 8); // from 2023/12/22 on
    // December has a single column left, 20 pixels, too few for its label before that of January.
    EXPECT_EQ(textsOf(true, 20), (Texts { "2024/01", "02/02", "03/02" }));
}

TEST(PerformanceLegend, ShortensAPriceToItsRoom)
{
    // A dot is 2 wide and any other character 6, so "1234.5" takes 32. At 31 it becomes "1234...",
    // which takes 30; at 14 "1..." takes 12, as "12..." would need 18. At 5 not even a digit fits.
    auto measure = [](const CString& text) {
        return static_cast<int>(std::ranges::count(text.Std(), '.')) * 2
            + static_cast<int>(text.GetLength() - std::ranges::count(text.Std(), '.')) * 6;
    };
    const std::pair<int, const char*> cases[]
        = { { 32, "1234.5" }, { 31, "1234..." }, { 14, "1..." }, { 9, "1." }, { 5, "" } };
    for (auto [width, text] : cases)
        EXPECT_EQ(ShortenPrice("1234.5", width, measure), text) << width;
}
