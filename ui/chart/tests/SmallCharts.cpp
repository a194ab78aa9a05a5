/*
 * Checks tick values, label layouts and both kinds of bar chart. The fixture gives each of its
 * tests a new 200 by 100 bitmap filled with Paper; bar tests draw into it and read pixels back,
 * while the label test uses its context for measuring and compares the resulting texts and places.
 */
#include "platform/testing/app.h"
#include "ui/chart/AxisLabels.h"
#include "ui/chart/BarChart.h"

#include <gtest/gtest.h>

namespace {

constexpr COLORREF Paper = RGB(0, 0, 0), Fill = RGB(200, 0, 0), Edge = RGB(0, 200, 0);

class SmallCharts : public testing::Test {
protected:
    SmallCharts()
    {
        dc.CreateCompatibleDC(nullptr);
        bitmap.CreateCompatibleBitmap(&dc, 200, 100);
        dc.SelectObject(&bitmap);
        dc.FillSolidRect(plot, Paper);
    }

    int LengthOfRow(int y)
    {
        int length = 0;
        // Fill and Edge both count as part of the bar; only Paper ends it.
        while (length < plot.right && dc.GetPixel(length, y) != Paper)
            ++length;
        return length;
    }

    static CString Texts(const std::vector<AxisLabel>& labels)
    {
        CString all;
        for (auto& label : labels)
            all += label.text + " ";
        return all;
    }

    // Members are destroyed in reverse order: the context goes before the bitmap that it has
    // selected, and app outlives both.
    TestApp app;
    CBitmap bitmap;
    CDC dc;
    CRect plot { 0, 0, 200, 100 };
};

}

TEST_F(SmallCharts, BarsFromTheLeftAreAsLongAsTheirShareOfTheLargest)
{
    CBarSeries series;
    for (double value : { 50.0, 0.1, NoBarValue, 100.0, -3.0 })
        series.AddIndexedBar(value, Fill, Edge, {}, Fill);
    CBarLeftOdr(plot).Draw(dc, series, true);
    // The first bar lies at the bottom, so row 90 belongs to 50 and row 10 to -3. Empty texts
    // leave all 200 pixels to the bars.
    EXPECT_EQ((std::array { LengthOfRow(90), LengthOfRow(70), LengthOfRow(50), LengthOfRow(30), LengthOfRow(10) }),
        (std::array { 100, 5, 0, 200, 0 }));
    EXPECT_EQ(dc.GetPixel(99, 90), Edge);

    dc.FillSolidRect(plot, Paper);
    series.AddIndexedBar(1, Fill, Edge, std::string(100, 'W'), Fill);
    CBarLeftOdr(plot).Draw(dc, series, true);
    EXPECT_EQ(LengthOfRow(90), 0) << "the text leaves no room";
}

TEST_F(SmallCharts, UprightBarsStandOnZeroOrHangFromIt)
{
    CBarSeries series;
    for (double value : { 25.0, 0.0, -1.0, 50.0 })
        series.AddIndexedBar(value, Fill, Edge, {}, Fill);
    CBarBottomUp chart(plot);
    chart.SetValueRange(-50, 10);
    // The value 50 widens the range to -50 to 50, which is one pixel per unit with 0 at row 50.
    // Each of the four bars is 50 pixels wide.
    EXPECT_EQ(chart.GetBarRect(series, { 0, 1 }, 25), CRect(0, 25, 50, 50));
    EXPECT_EQ(chart.GetBarRect(series, { 1, 2 }, NoBarValue), CRect(50, 45, 100, 50));
    EXPECT_EQ(chart.GetBarRect(series, { 2, 3 }, -1), CRect(100, 50, 150, 55));
    chart.Draw(dc, series, false);
    EXPECT_EQ(dc.GetPixel(25, 30), Fill);
    EXPECT_EQ(dc.GetPixel(175, 30), Paper) << "it would touch the top";
}

TEST(AxisTicks, SurroundTheValuesAndKeepZero)
{
    using Numbers = std::vector<double>;
    // In the third case the inner ticks start as -60, -40 and -20; none reaches 0, so the last of
    // them becomes 0.
    struct {
        Numbers values, ticks;
    } cases[] = {
        { { -12, 37 }, { -15, -10, 0, 20, 40 } },
        { { 98.2, NoBarValue, 118 }, { 95, 100, 105, 110, 120 } },
        { { -80, 2 }, { -80, -55, -30, 0, 5 } },
        { { -100, -100 }, { -105, -100, -95 } },
        { { NoBarValue }, {} },
    };
    for (auto& c : cases)
        EXPECT_EQ(ComputeAxisTicks(c.values, 5, 5), c.ticks);
}

TEST_F(SmallCharts, CrowdedLabelsGiveWay)
{
    int height = dc.GetTextExtent("9").cy, ideograph = dc.GetTextExtent("國").cx;
    // 0 takes the place of -2 and 40 that of 38, while 2 is dropped for overlapping 0.
    double ticks[] = { -40, -2, 0, 2, 38, 40 };
    EXPECT_EQ(Texts(ValueAxis(dc, ticks, { 0, 0, 40, 6 * height }).GetLabels()), "-40 0 40 ");
    // The label 40 would cross the right edge.
    EXPECT_EQ(Texts(NumberAxis(dc, 3, 40, { 0, 0, 1200, 20 }).GetLabels()), "3 5 10 15 20 25 30 35 ");
    EXPECT_EQ(Texts(NumberAxis(dc, 5, 5, plot).GetLabels()), "");

    std::vector<CString> names(6, "元大證券");
    // Six names divide the width into 13 parts, two from name to name. At 40 ideographs that is
    // about 6.2, enough for four and half a one of padding. At 22 it is 3.4, so two rows are
    // needed; at 8 even two rows give only 2.5, so names are cut; at 2 nothing fits.
    auto layOut = [&](int ideographs) { return NameAxis(dc, names, { 0, 80, ideographs * ideograph, 100 }); };
    EXPECT_EQ(layOut(40).GetTop(), 80);
    auto twoRows = layOut(22);
    EXPECT_LT(twoRows.GetTop(), 80);
    EXPECT_EQ(twoRows.GetLabels()[1].text, names[1]);
    EXPECT_GE(twoRows.GetLabels()[1].rect.top, twoRows.GetLabels()[0].rect.bottom);
    EXPECT_EQ(Texts(layOut(8).GetLabels()), "元 元 元 元 元 元 ");
    EXPECT_EQ(Texts(layOut(2).GetLabels()), "");
}
