/*
 * Checks the chart engine's arithmetic with numbers that can be worked out by hand: which bars a
 * viewport shows, how values and dates become positions and labels, how a window is divided and
 * how raw records become bars. Small helpers build a viewport or a list of dated bars, and another
 * joins label texts into one string, so that a whole axis is compared at once. The tests share no
 * state, and their order doesn't matter.
 */
#include "charts/engine/Axes.h"
#include "charts/engine/BarSeries.h"
#include "charts/engine/ChartFrame.h"
#include "charts/engine/DRMarkSet.h"
#include "charts/engine/Periods.h"
#include "libs/quotes/Frequency.h"

#include <climits>

namespace {

// Ten slots of eight pixels, two of them blank.
Viewport ViewOf(int bars)
{
    Viewport view;
    view.SetBlankSlots(2);
    // A band of 82 pixels holds ten whole slots of 8, with 2 pixels over. With 100 bars and two
    // blank slots, bars 92 to 99 are shown.
    view.SetBand(0, 82, 8);
    view.Reset(bars);
    return view;
}

std::vector<TABar> BarsOn(std::initializer_list<int> dates)
{
    std::vector<TABar> bars;
    for (int date : dates)
        bars.push_back({ .date = date });
    return bars;
}

CString Join(const auto& labels)
{
    CString text;
    // The blank follows each label, the last one too, so expected strings end in one and no labels
    // at all give an empty string.
    for (auto& label : labels)
        text += label.text + " ";
    return text;
}

}

TEST(Viewport, FollowsNewBarsOnlyWhileItShowsTheNewest)
{
    auto days = ViewOf(100), minutes = days, past = days;
    EXPECT_EQ(days.GetShownBars(), (BarSpan { 92, 99 }));
    days.Append(1, false);
    EXPECT_EQ(days.GetShownBars(), (BarSpan { 93, 100 }));

    EXPECT_FALSE(minutes.Append(2, true)) << "the blank slots are used first";
    EXPECT_TRUE(minutes.Append(1, true));
    EXPECT_EQ(minutes.GetShownBars(), (BarSpan { 95, 102 }));

    // The last slot stood at 101, two blanks behind bar 99. Scrolling back by 20 makes it 81, so
    // ten bars from 72 on are shown. Appending leaves them alone, and prepending 1000 shifts the
    // indices to 1072 and 1081.
    past.ScrollBy(-20);
    past.Append(5, false);
    past.Prepend(1000);
    EXPECT_EQ(past.GetShownBars(), (BarSpan { 1072, 1081 }));
    past.SetBand(0, 82, 4);
    EXPECT_EQ(past.GetShownBars(), (BarSpan { 1062, 1081 })) << "a zoom keeps the last bar";
    EXPECT_FALSE(ViewOf(3).ScrollBy(1));
}

TEST(Viewport, FindsEachBarAtItsOwnXAtEveryWidth)
{
    for (int width = 1; width <= 54; ++width) {
        auto view = ViewOf(500);
        view.SetBand(7, 400, width);
        // Starting two bars before the first shown one covers positions to the left of the band,
        // where the mapping must still be reversible.
        for (int bar = view.GetFirst() - 2; bar <= view.GetLast(); ++bar)
            ASSERT_EQ(view.XToBar(view.BarToX(bar)), bar) << width;
        EXPECT_LT(view.SlotLeft(view.GetLast() + 1), 400) << width;
    }
}

TEST(ValueScale, MapsRatiosToEqualDistancesWhenLogarithmic)
{
    ValueScale scale({ 100, 10000 }, 0, 200, true);
    // 1000 is the geometric mean of 100 and 10000, so it lies halfway down the 200 pixels.
    EXPECT_EQ(scale.ToY(1000), 100);
    EXPECT_NEAR(scale.ToValue(100), 1000, 1e-6);
    EXPECT_EQ(ValueScale({ -100, 100 }, 0, 200, true).ToY(0), 100) << "linear where it can't be";
    EXPECT_EQ(ValueScale({ 5, 5 }, 0, 200).ToY(5), 100);
    ValueScale narrow({ 1000, 1010 }, 0, 200);
    // The scale has 20 pixels for 1, so 4000 more is 80,000 pixels higher. Values far outside the
    // range must not be clamped, or lines leaving the plot would change their slope.
    EXPECT_EQ(narrow.ToY(9000) - narrow.ToY(5000), -80'000) << "a line through both is straight";
}

TEST(PriceAxis, HasRoundLabelsAtWholeTicks)
{
    struct {
        ValueRange range;
        PriceUnits units;
        bool isLogarithmic;
        const char* labels;
    } cases[] = {
        { { 48000, 53000 }, { 50, 2 }, false, "520.0 510.0 500.0 490.0 " },
        { { 1000, 1015 }, { 5, 2 }, false, "10.10 10.05 " },
        { { 100, 10000 }, { 1, 2 }, true, "50.00 20.00 10.00 5.00 2.00 " },
        { { 500, 500 }, { 1, 2 }, false, "" },
    };
    for (auto& c : cases)
        EXPECT_EQ(Join(LayOutPriceLabels({ c.range, 0, 200, c.isLogarithmic }, c.units, 15)), c.labels);
    EXPECT_EQ(WidenPriceRange({ 500, 500 }, 5), (ValueRange { 495, 505 }));
    EXPECT_GT(WidenPriceRange({ 1, 1000 }, 1).min, 0);
}

TEST(TimeAxis, NamesWhatBeginsAndLetsTheLargerUnitWin)
{
    auto bars = BarsOn({ 20231030, 20231031, 20231101, 20231129, 20231130, 20231201, 20240102, 20240103 });
    auto labelsAt = [&](int barWidth) {
        Viewport view;
        view.SetBand(0, 1000, barWidth);
        view.Reset(8);
        return Join(
            LayOutTimeLabels(bars, view, FreqDay, 0, 1000, [](auto& text, bool) { return text.GetLength() * 6; }));
    };
    // A label is 6 pixels wide for each character, so the first takes 60. At 50 pixels a bar,
    // month 11 begins 100 pixels on and fits; at 20 it begins after 40 and is dropped. Month 12
    // then stands one bar before the new year and gives way to it.
    EXPECT_EQ(labelsAt(50), "2023/10/30 11 12 2024/01 ");
    EXPECT_EQ(labelsAt(20), "2023/10/30 2024/01 ");
}

TEST(Periods, GroupDatesAsBarsDo)
{
    struct {
        int frequency, first, last, next;
    } cases[] = { { FreqWeek, 20231231, 20240106, 20240107 }, { FreqAdjustedMonth, 20240201, 20240229, 20240301 },
        { FreqQuarter, 20241001, 20241231, 20250101 }, { FreqHalfYear, 20240101, 20240630, 20240701 } };
    for (auto& c : cases) {
        EXPECT_EQ(GetPeriodOf(c.frequency, c.first), GetPeriodOf(c.frequency, c.last)) << c.frequency;
        // Periods are numbered without gaps, even across a year's end. Weeks run from Sunday to
        // Saturday here.
        EXPECT_EQ(GetPeriodOf(c.frequency, c.last) + 1, GetPeriodOf(c.frequency, c.next)) << c.frequency;
    }
}

TEST(RepairBar, FillsWhatARecordLacks)
{
    QOHistData broken {
        .Date = 20240102, .AltDate = 20240105, .Volume = -1, .Close = 110, .Open = INT_MIN, .High = 105
    };
    // The alternative date wins, the missing open becomes the 100 passed in, the high rises to the
    // close of 110, and the negative volume becomes 0.
    EXPECT_EQ(RepairBar(broken, 100), (TABar { 20240105, 0, 100, 110, 100, 110, 0 }));
    EXPECT_EQ(RepairBar({ .Date = 20240102 }, 0), std::nullopt);
    EXPECT_EQ(RepairBar({ .Close = 5 }, 5), std::nullopt);
}

TEST(ChartFrame, GivesEveryShownAreaALine)
{
    const double weights[] = { 0, 1000, 1, 1 };
    auto frame = ChartFrame::LayOut({ 0, 0, 400, 300 }, 20, 50, 14, weights);
    EXPECT_TRUE(frame.areas[0].IsRectEmpty());
    EXPECT_EQ(frame.areas[1].top, frame.plot.top);
    // By its weight the area would get less than a pixel, but a minimum height keeps room for a
    // line of text.
    EXPECT_EQ(frame.areas[2].Height(), 16);
    EXPECT_EQ(frame.areas[3].bottom, frame.plot.bottom);
    EXPECT_TRUE(ChartFrame::LayOut({ 0, 0, 30, 30 }, 20, 50, 14, weights).areas[1].IsRectEmpty());
}

TEST(ExDates, BelongToTheBarOfTheirPeriod)
{
    auto bars = BarsOn({ 20231229, 20240105, 20240112 });
    struct {
        int frequency, date;
        // Empty where the date belongs to no bar. A daily date between bars 1 and 2 goes to bar 1,
        // while the one between bars 0 and 1 gets none.
        std::optional<int> bar;
    } cases[] = { { FreqDay, 20240105, 1 }, { FreqDay, 20240108, 1 }, { FreqDay, 20240101, {} },
        { FreqDay, 20240112, 2 }, { FreqDay, 20240113, {} }, { FreqDay, 20231201, {} }, { FreqWeek, 20240107, 2 },
        { FreqWeek, 20240114, {} } };
    for (auto& c : cases)
        EXPECT_EQ(FindExDateBar(bars, c.frequency, c.date), c.bar) << c.frequency << " " << c.date;
}
