/*
 * Tests the indicator formulas, the block and bucket calculations and the list of indicators,
 * using Google Test. Worked values check the results themselves, while a comparison of live
 * updates with full calculations checks that bars arriving tick by tick lead to the same numbers.
 * Small hand-made bars cover flat prices, refused parameters, very large prices and gaps. Most
 * tests go through CreateIndicator; the data series call the formula of a spec directly with their
 * own columns.
 */
#include "charts/indicators/Calculation.h"
#include "charts/indicators/IndexList.h"
#include "charts/indicators/LineBreak.h"
#include "charts/indicators/tests/TestBars.h"
#include "charts/indicators/VolumeProfile.h"

#include <gtest/gtest.h>

namespace {

// The tests find gaps with == and !=, so this has to be a value that equals itself, which NaN
// doesn't.
constexpr double None = TANoValue;
using Numbers = std::vector<double>;

// The first unbroken run of values in a column: the row where it starts, its first value and its
// last. A five-bar average starts at row 4, the first with five bars behind it.
struct ExpectedLine {
    int firstRow;
    double first, last;
};

// Of 90 test bars, with 2024 in view. Worked from the definitions, window by window, outside this program.
const struct {
    int id;
    IndicatorParams params;
    // Matched by position, entry n against column n. Columns at the end may be left out, but not
    // one in between.
    std::vector<ExpectedLine> lines;
} Worked[] = {
    { 3001, { 5 }, { { 4, 10265, 9695 } } },
    { 3002, { 10, 1, 3 }, { { 9, 10255, 9801.82375 } } },
    { 3003, { 7, 2, 5 }, { { 6, 10276.7857, 9720.98214 } } },
    { 3009, {}, { { 20, 10243.6333, 10012.2719 }, { 12, 10219.4663, 9960.68433 }, { 7, 10220.18, 9758.54713 } } },
    { 3010, { 10, 3, 2, 2 },
        { { 9, 10883.55, 10401.25 }, { 9, 10575.525, 10106.875 }, { 9, 10267.5, 9812.5 }, { 9, 10062.15, 9616.25 },
            { 9, 9856.8, 9420 } } },
    { 3011, { 20, 200, 150, 1 },
        { { 19, 10827.415, 10408.9553 }, { 19, 10413.75, 9895 }, { 19, 10103.5012, 9509.53356 } } },
    { 1033, { 20, 200, 150, 3 }, { { 19, 6.95151879, 9.0896583 }, { 21, 7.16583371, 9.12142579 } } },
    { 3012, { 2, 2, 2 }, { { 0, 10300, 10052.875 } } },
    { 3013, {},
        { { 1, 10568.75, 10250 }, { 1, 10462.5, 10150 }, { 1, 10193.75, 9950 }, { 1, 10087.5, 9850 },
            { 1, 9818.75, 9650 } } },
    { 3014, { 9, 26, 52 },
        { { 8, 10225, 9775 }, { 25, 10450, 9862.5 }, { 0, 10350, 9750 }, { 51, 10500, 9818.75 },
            { 77, 10300, 9900 } } },
    { 1002, { 9, 3, 4 }, { { 7, 50, 44.3974083 }, { 7, 50, 38.3537123 }, { 8, 50, 47.3684211 } } },
    { 1003, { 9, 3 }, { { 7, 50, 47.3684211 }, { 7, 50, 44.3974083 } } },
    { 1030, { 9, 3, 3, 1 },
        { { 7, 50, 44.3974083 }, { 7, 50, 38.3751445 }, { 7, 50, 56.4419359 }, { 8, 50, 47.3684211 } } },
    { 1030, { 9, 3, 3, 2 }, { { 7, 50, 44.3974083 }, { 7, 50, 38.3751445 }, { 7, 50, 26.330617 } } },
    { 1032, { 9 }, { { 8, 50, 47.3684211 } } },
    { 1012, { 14, 28, 1 }, { { 13, -5.40540541, -57.1428571 }, { 27, -64.2857143, -60 }, { 0, -6.66666667, -80 } } },
    { 1004, { 12, 26, 9 },
        { { 26, 34.5153882, -68.0878368 }, { 26, 81.8487967, -55.1995867 }, { 26, -47.3334085, -12.8882501 } } },
    { 1009, { 5, 10 }, { { 9, 2.5, -117.5 } } },
    { 1007, { 5, 10, 20 },
        { { 4, 0.340964442, 0.567302733 }, { 9, -0.413927441, -0.636942675 }, { 19, 4.66930741, -1.46538656 } } },
    { 1008, { 3, 6 }, { { 5, -0.361256865, -1.96768349 } } },
    { 1010, { 10 }, { { 10, 250, -300 }, { 19, 292.5, -165 } } },
    { 1015, { 12, 24 }, { { 12, 41.6666667, 41.6666667 }, { 24, 37.5, 45.8333333 } } },
    { 1001, { 6, 12 }, { { 6, 59.7773798, 47.7380973 }, { 12, 58.306417, 47.5513344 } } },
    { 1016, { 14, 28, 42 },
        { { 26, -77.52443, -16.2639405 }, { 54, -75.7974513, -37.6925209 }, { 82, 22.892904, -29.8047152 } } },
    { 1013, { 14 }, { { 13, 34.4594485, 29.1087942 }, { 13, 8.55351714, 29.8124733 }, { 13, 31.6938623, 12.978662 } } },
    { 1014, { 14 }, { { 13, 25.9059314, -0.703679074 } } },
    { 1005, { 26 }, { { 25, 102.34375, 102.877698 } } },
    { 1006, { 26 }, { { 25, 92.1259843, 107.352941 } } },
    { 1019, { 2 }, { { 1, 0, 13.3333333 } } },
    { 1011, { 10 }, { { 20, 50, -475 } } },
    { 1017, {}, { { 0, 90, 16.6666667 } } },
    { 1018, {}, { { 0, 0, -1950 } } },
    { 1028, {}, { { 28, 0, -1375 } } },
    { 1021, { 14 }, { { 13, 258.928571, 294.642857 } } },
    { 1022, { 10 }, { { 15, 57.5, -225 } } },
    { 1029, { 10, 7 }, { { 16, 170, -177.5 } } },
    { 1023, { 9, 25 }, { { 33, 24.256823, 26.4197111 } } },
    { 1024, { 10 }, { { 10, 102.43309, 97.0149254 } } },
    { 1025, { 12, 8 }, { { 12, 0.0267639903, -0.0151515152 }, { 20, 0.0373160318, -0.0205959173 } } },
    { 1026, { 9, 15 }, { { 9, 0.00796509113, -0.171166791 }, { 15, 0.0537064519, -0.0711516579 } } },
    { 1027, { 42 }, { { 42, 0.158844765, 0.139158576 } } },
    { 2001, { 5, 10, 20, 60 },
        { { 0, 295, 769 }, { 4, 382.4, 720.8 }, { 9, 412.5, 660 }, { 19, 411.45, 612.85 },
            { 59, 526.45, 627.716667 } } },
    { 2002, {}, { { 0, 0, -6519 } } },
    { 2003, {}, { { 0, 255.666667, -461.4 } } },
    { 2004, {}, { { 28, -248, -5322.17295 } } },
    { 2005, { 26 }, { { 26, 87.0744276, 79.5335658 } } },
    { 2006, {}, { { 0, 0.0287104623, 0.0788717949 } } },
    { 2009, {}, { { 28, 2517200, 2217675 } } },
    { 2010, { 14 }, { { 1, 29.0697674, -18.286736 }, { 14, 55.6137311, 23.4442193 } } },
    { 2011, { 6 }, { { 6, 53.5596462, 43.7168927 } } },
    { 2012, {}, { { 28, 1, 1.0391644 } } },
    { 2013, {}, { { 28, 1, 0.924388033 } } },
    { 2014, {}, { { 28, 0, -21.8835973 } } },
    { 2015, {}, { { 28, -198.4, -3831.46391 } } },
    { 2016, { 12 }, { { 12, 237.288136, 132.326284 } } },
    { 2017, { 10 }, { { 9, 123.272727, 16.5151515 } } },
};

// Open, high, low and close are all the same and the volume is 10. The date is a plain number
// counted up from 20240101, so more than 31 closes would run past the end of January.
std::vector<TABar> BarsOfCloses(std::initializer_list<int> closes)
{
    std::vector<TABar> bars;
    for (int close : closes)
        bars.push_back({ 20240101 + static_cast<int>(bars.size()), 0, close, close, close, close, 10 });
    return bars;
}

// Returns a copy, because the indicator is destroyed on return. No view is set here, unlike in the
// tests that depend on one.
Numbers ValuesOf(int id, IndicatorParams params, const std::vector<TABar>& bars, int column = 0)
{
    auto indicator = CreateIndicator({ .id = id, .params = params });
    indicator->Calculate({ .bars = bars });
    auto values = indicator->GetValues(column);
    return { values.begin(), values.end() };
}

// A failed ASSERT only leaves this function. Callers that must stop as well wrap the call in
// ASSERT_NO_FATAL_FAILURE.
void ExpectNear(std::span<const double> values, std::span<const double> expected)
{
    ASSERT_EQ(values.size(), expected.size());
    // The tolerance grows with the expected value because the worked numbers are rounded to about
    // nine digits: around 10,000 it is 0.0001. An expected None adds nothing, so its own size
    // can't widen the tolerance.
    for (size_t row = 0; row < values.size(); ++row)
        ASSERT_NEAR(values[row], expected[row], 1e-6 + (expected[row] == None ? 0 : std::abs(expected[row]) * 1e-8))
            << "row " << row;
}

}

TEST(Formulas, GiveWhatTheirDefinitionsGive)
{
    auto bars = MakeTestBars(90);
    for (auto& worked : Worked) {
        auto indicator = CreateIndicator({ .id = worked.id, .params = worked.params });
        indicator->Calculate({ .bars = bars });
        // Lines that start with the year take their origin from the view, so the rows expected in
        // Worked hold for this range only.
        indicator->SetView(40, 89);
        for (int column = 0; auto& line : worked.lines) {
            SCOPED_TRACE(FormatText("indicator %d, line %d", worked.id, column));
            auto values = indicator->GetValues(column++);
            // The leading gap is the warm-up, and its length is checked as firstRow. Without a
            // value the ASSERT stops the test before `first` is dereferenced.
            auto first = std::ranges::find_if(values, [](double value) { return value != None; });
            ASSERT_NE(first, values.end());
            // The value before the next gap, or the last of the column if there is none. Since
            // *first isn't None, the search ends at least one further on and stepping back stays
            // within the run.
            auto last = std::find(first, values.end(), None) - 1;
            EXPECT_EQ(first - values.begin(), line.firstRow);
            ExpectNear(Numbers { *first, *last }, Numbers { line.first, line.last });
        }
    }
}

TEST(Formulas, TickByTickEqualsAFullCalculation)
{
    auto finished = MakeTestBars(450);
    for (auto& spec : GetIndicatorSpecs()) {
        // These need outside figures, which the test bars don't supply.
        if (spec.seriesKind)
            continue;
        SCOPED_TRACE(spec.id);
        // `live` keeps its state over all ticks, while `full` starts afresh at each comparison.
        // Both use the same default parameters.
        CTASubBase live(spec, MakeDefaultArgument(spec)), full(spec, MakeDefaultArgument(spec));
        std::vector<TABar> bars;
        for (int row = 0; auto& bar : finished) {
            // A new bar opens with all four prices at the open and a volume of 1. Four ticks of 7
            // each bring it to 29.
            bars.push_back({ bar.date, 0, bar.open, bar.open, bar.open, bar.open, 1 });
            for (int close : { bar.open, bar.high, bar.low, bar.close }) {
                auto& last = bars.back();
                // The ticks visit open, high, low and close, so the high and low widen step by
                // step until the bar has the prices of the finished one. The right side is built
                // from the old values before it is assigned.
                last = { bar.date, 0, bar.open, std::max(last.high, close), std::min(last.low, close), close,
                    last.volume + 7 };
                // Only the newest row is recalculated, four times over. A formula that added to
                // its running sum on each call, instead of starting from the row before, would
                // drift away from `full`.
                live.CalculateFrom({ .bars = bars }, row);
                // The view moves along with the bars and reaches three rows past the last one, so
                // shifting origins and lines drawn ahead are covered too.
                live.SetView(std::max(row - 20, 0), row + 3);
            }
            // A full calculation goes over all bars so far, so it is done for the first 60 rows,
            // where the warm-ups end, and then for each 30th.
            if (row < 60 || row % 30 == 0) {
                full.Calculate({ .bars = bars });
                full.SetView(std::max(row - 20, 0), row + 3);
                for (auto& line : full.GetLines())
                    ASSERT_NO_FATAL_FAILURE(ExpectNear(live.GetValues(line.column), full.GetValues(line.column)))
                        << row;
            }
            ++row;
        }
    }
}

TEST(Formulas, HaveAnAnswerForFlatBarsAndRefuseAbsurdParameters)
{
    auto flat = BarsOfCloses({ 500, 500, 500, 500, 500 });
    struct {
        int id;
        IndicatorParams params;
        // Flat bars have no range and no change, which leads ratios to their special cases. In
        // 2005 the unchanged volume counts equally for both sides, 30 against 30, giving 100; in
        // 2011 no typical price rises, giving 0. The later cases with None have parameters that
        // must be refused: zero, negative, huge or surplus ones.
        double last;
    } cases[] = {
        { 1002, { 3, 3, 3 }, 50 },
        { 1032, { 3 }, None },
        { 1012, { 3, 3, 3 }, -50 },
        { 1001, { 2, 3 }, 50 },
        { 1016, { 2, 2, 2 }, 0 },
        { 1005, { 3 }, 1000 },
        { 1017, {}, 50 },
        { 1027, { 3 }, 1 },
        { 2005, { 3 }, 100 },
        { 2011, { 3 }, 0 },
        { 3011, { 3, 200, 200, 1 }, 500 },
        { 3001, { 0 }, None },
        { 3001, { -4 }, None },
        { 3001, { INT_MAX }, None },
        { 3001, { 2, 3 }, None },
        { 3001, { 2, 0, 6 }, None },
        { 1002, { 3, 0, 3 }, None },
        { 1004, { 1, 2, 0 }, None },
    };
    for (auto& c : cases)
        EXPECT_EQ(ValuesOf(c.id, c.params, flat).back(), c.last) << c.id << " with " << c.params[0];
}

TEST(Formulas, TheBandsOfLargePricesKeepTheirLastDigits)
{
    // Squares of such prices are near 4e18, beyond the 2^53 up to which a double holds each whole
    // number, so a deviation taken from raw squares would lose the small differences. The closes
    // 2000000000 and 2000000002 have a mean of 2e9 + 1 and a deviation of 1; twice that gives 2e9
    // + 3. The last two closes are equal, so the band falls to their price.
    auto bars = BarsOfCloses({ 2000000000, 2000000002, 2000000000, 2000000002, 2000000002 });
    EXPECT_EQ(
        ValuesOf(IndicatorBBands, { 2, 200, 200, 1 }, bars), (Numbers { None, 2e9 + 3, 2e9 + 3, 2e9 + 3, 2e9 + 2 }));
}

TEST(Formulas, SumsAreZeroAtABarThatFollowsTheView)
{
    auto bars = MakeTestBars(700);
    auto obv = CreateIndicator({ .id = 2002 });
    obv->Calculate({ .bars = bars });
    // No recalculation follows: changing the view alone has to move the zero point, from row 649
    // here to row 450 below.
    obv->SetView(500, 650);
    EXPECT_EQ(obv->GetValue(699 - 50, 0), 0);
    // The difference between two rows doesn't depend on where zero lies, so it must survive the
    // move exactly.
    double rise = obv->GetValue(600, 0) - obv->GetValue(0, 0);
    obv->SetView(400, 549);
    EXPECT_EQ(obv->GetValue(699 - 249, 0), 0);
    EXPECT_EQ(obv->GetValue(600, 0) - obv->GetValue(0, 0), rise);
}

TEST(ZigZag, TurnsAtMovesOfTheThresholdAndEndsAtTheLastBar)
{
    constexpr int ByClose = 3;
    // With a threshold of 5, the dip from 106 to 104 is no turn, but the fall from 110 to 100 is.
    // The rise to 103 is too small as well, and the line simply ends at the last bar.
    auto bars = BarsOfCloses({ 100, 106, 104, 110, 107, 108, 100, 103, 102 });
    EXPECT_EQ(ValuesOf(IndicatorZigZag, { 5, 0, ByClose }, bars),
        (Numbers { None, None, None, 110, None, None, 100, None, 102 }));
    // The fall now goes on to 95, so 100 is no longer a low and the last bar takes its place.
    // Changing the close alone is enough, as this variant reads nothing else.
    bars.back().close = 95;
    EXPECT_EQ(ValuesOf(IndicatorZigZag, { 5, 0, ByClose }, bars),
        (Numbers { None, None, None, 110, None, None, None, None, 95 }));
    // A move of exactly the threshold counts: 106 to 104 is 2 points and turns, while 107 to 108
    // is only 1 and doesn't.
    EXPECT_EQ(ValuesOf(IndicatorZigZag, { 2, 1, ByClose }, bars),
        (Numbers { None, 106, 104, 110, None, None, 100, 103, 95 }));
}

TEST(Blocks, TurnOnlyWhenEnoughOfThemAreBroken)
{
    struct {
        std::vector<int> closes;
        // In the first case 11 breaks two of the last three blocks but not the one from 10, so
        // nothing is added; 9 breaks all three and starts a block at 14, the low of the last one.
        // In the second the three start at 12, so 11 is enough. With fewer than three blocks,
        // breaking those that exist will do.
        std::vector<LineBreak::Block> blocks;
    } cases[] = {
        { { 10, 10, 12, 14, 16, 11, 9 }, { { 10, 12 }, { 12, 14 }, { 14, 16 }, { 14, 9 } } },
        { { 10, 12, 14, 16, 18, 11 }, { { 10, 12 }, { 12, 14 }, { 14, 16 }, { 16, 18 }, { 16, 11 } } },
        { { 10, 8, 11 }, { { 10, 8 }, { 10, 11 } } },
        { { 10, 12, 9 }, { { 10, 12 }, { 10, 9 } } },
    };
    for (auto& c : cases) {
        // A fresh rule for each case, since the blocks add up over the calls to Add.
        LineBreak rule(3);
        for (int close : c.closes)
            rule.Add(close);
        EXPECT_EQ(rule.GetBlocks(), c.blocks) << c.closes.back();
    }

    // Column 3 holds a state code per bar instead of a price. The two indicators differ at the
    // second 12: 1020 still reports StillUp there, 1031 reports None.
    constexpr double StillUp = 41196, TurnedUp = 41198, TurnedDown = 41199;
    auto bars = BarsOfCloses({ 10, 11, 12, 13, 12, 9 });
    EXPECT_EQ(ValuesOf(1020, { 3 }, bars, 3), (Numbers { None, None, None, TurnedUp, StillUp, TurnedDown }));
    EXPECT_EQ(ValuesOf(1031, { 3 }, bars, 3), (Numbers { None, TurnedUp, StillUp, StillUp, None, TurnedDown }));
}

TEST(VolumeProfile, CountsEachBarAtItsClose)
{
    // Three buckets of 10 points each. 100 and 109 share the lowest; 110 and 120 lie on an edge
    // and go to the upper bucket; 130 is the top and still belongs to the highest.
    EXPECT_EQ(CalcVolumeProfile(BarsOfCloses({ 100, 110, 120, 109, 130 }), 3),
        (std::vector<PriceBucket> { { 100, 110, 20 }, { 110, 120, 10 }, { 120, 130, 20 } }));
    // Equal prices leave no range to divide, so there are no buckets at all.
    EXPECT_TRUE(CalcVolumeProfile(BarsOfCloses({ 100, 100 }), 3).empty());
}

TEST(DataSeries, CombineTheFiguresAndLeaveGapsEmpty)
{
    // The row of NoFigures shows what a gap does: differences such as id 1 need a figure right
    // before them and stay None one row longer, while running sums such as id 5 with symbol type 2
    // go on from 60 to 75. The last row has zeros for ratios: id 15 divides by their sum and gives
    // None.
    const Figures figures[]
        = { { 10, 30, 4, 8 }, { 20, 20, 0, 5 }, { 30, 10, 6, 3 }, NoFigures, { 15, 5, 2, 4 }, { 0, 0, 1, 1 } };
    struct {
        int id, column;
        Numbers expected;
        int symbolType = 1;
    } cases[] = {
        { 1, 1, { None, 10, 10, None, None, -15 } },
        { 5, 1, { 30, 20, 10, None, 5, 0 } },
        { 5, 0, { 10, 30, 60, None, 75, 75 }, 2 },
        { 9, 0, { 2000, 2000, 2000, None, 1000, 0 } },
        { 12, 0, { 8, 5, 3, None, 4, 1 } },
        { 14, 2, { 20, 0, -20, None, -10, 0 } },
        { 15, 0, { 75, 50, 25, None, 25, None } },
        { 23, 0, { -20, -20, 0, None, 10, 10 } },
        { 24, 0, { None, 0.6, 50 / 30.0, None, 3, 3 } },
        { 25, 0, { None, -20, 20, None, 10, 10 } },
        { 41, 0, { 4, None, 6, None, 2, 1 } },
        { 48, 0, { None, 10, -10, None, None, -5 } },
        { 54, 1, { 26, 20, 4, None, 3, -1 } },
        { 103, 0, { 2 / 3.0, 1, 1.5, None, 6, 1 } },
        { 105, 1, { None, 37.5, 62.5, None, None, 62.5 } },
        { 107, 0, { None, None, 200 / 3.0, None, None, 50 } },
        { 214, 0, { -10, -20, -30, None, -15, 0 } },
        { 233, 2, { -4, -5, 3, None, -2, 0 } },
        { 2008, 0, { -20, -20, 0, None, 10, 10 } },
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.id);
        // Filled with None beforehand, so a row that the formula leaves out reads as a gap.
        std::vector columns(5, Numbers(6, None));
        FindIndicatorSpec(c.id)->formula(
            { .figures = figures, .columns = columns, .params = { 2, 2 }, .end = 6, .symbolType = c.symbolType });
        ExpectNear(columns[c.column], c.expected);
    }
}

TEST(IndexList, OffersOnlyWhatTheFactoryMakes)
{
    std::vector<int> counts;
    // `list` is the position of the group and `group` its own number; the count is asked for by
    // the first, the entries by the second.
    for (int list = 0; int group : TAIndexGroups) {
        counts.push_back(GetTAIndexGroupCount(list++));
        for (int index = 0; index < counts.back(); ++index) {
            int id = GetTAIndexGroup(group, index).id;
            EXPECT_TRUE(CreateIndicator({ .id = id })) << id;
            // Looking up the id must lead back to the same place, which would fail for an id
            // listed twice.
            EXPECT_EQ(FindTAIndexPlace(id), (TAIndexPlace { group, index }));
        }
    }
    // Adding an indicator to a group or taking one out means changing its count here.
    EXPECT_EQ(counts, (std::vector { 33, 17, 34, 14, 39 }));
    EXPECT_EQ(GetTAIndexGroup(0, 24).id, IndicatorComparedSymbol);
    // Ids in the gaps and past the ends of the ranges, such as 2018 right after the last volume
    // indicator, must yield no object.
    for (int unassigned : { -1, 0, 55, 104, 237, 1034, 2018, 3018 })
        EXPECT_FALSE(CreateIndicator({ .id = unassigned })) << unassigned;

    EXPECT_EQ(GetDefaultTAIndexParam(IndicatorBBands)->params, (IndicatorParams { 20, 200, 200, 1 }));
    EXPECT_EQ(GetDefaultTAIndexParam(IndicatorComparedSymbol), (TAIndexParam { { 1 }, "TSE.TW" }));
    // Having parameters doesn't imply an entry here: 2001 takes four periods and still has none.
    for (int without : { 1002, 2001, 2002, 3009 })
        EXPECT_FALSE(GetDefaultTAIndexParam(without)) << without;
}
