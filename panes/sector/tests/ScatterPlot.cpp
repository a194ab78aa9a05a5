/*
 * Checks the geometry of the scatter plot with plain numbers, without a window. A range is made
 * from the bubbles and leaves room around them. A plot turns that range and a rectangle into
 * points, ticks and radii. MakeTrail turns minutes of trading into points of share and change.
 */
#include "panes/sector/ScatterPlot.h"

#include "platform/testing/app.h"

namespace {

constexpr int LabelWidth = 60;

SectorBubble Bubble(double share, double change, double turnover = 100)
{
    return { "TSE01.TW", "", share, change, turnover };
}

}

TEST(ScatterRange, LeavesRoomAroundAllBubbles)
{
    const std::vector small { Bubble(0.4, 0.5), Bubble(0.1, -0.5) };
    EXPECT_EQ(ScatterRange::Of(small, false), (ScatterRange { 0, 1.5, -2, 2 }));
    EXPECT_EQ(ScatterRange::Of({}, true), (ScatterRange { -1.5, 1.5, -2, 2 }));
    // Shares of -4 and 20 get edges half as far out again, -6 and 30; the changes -3 and 9 get -4
    // and 10.
    const std::vector wide { Bubble(-4, 9), Bubble(20, -3) };
    EXPECT_EQ(ScatterRange::Of(wide, true), (ScatterRange { -6, 30, -4, 10 }));
}

TEST(ScatterPlot, PlacesValuesBetweenItsEdges)
{
    const ScatterPlot plot({ 0, 0, 520, 430 }, { -6, 30, -4, 10 }, LabelWidth);
    auto& rect = plot.GetRect();
    EXPECT_EQ(rect, CRect(10, 10, 510, 400));
    EXPECT_EQ(plot.ToPoint(30, 10), CPoint(rect.right, rect.top + 1 - 1));
    EXPECT_EQ(plot.ToPoint(-6, 0).x, rect.left);
    EXPECT_EQ(plot.ToPoint(0, 0), plot.GetOrigin());
    for (double change : plot.GetChangeTicks(12))
        EXPECT_TRUE(change >= -4 && change < 10) << change;
    EXPECT_GT(plot.GetShareTicks(LabelWidth).size(), 3u);
}

TEST(ScatterPlot, DrawsTurnoverAsAreaWithinThePlot)
{
    const ScatterPlot plot({ 0, 0, 520, 430 }, { 0, 30, -4, 10 }, LabelWidth);
    EXPECT_EQ(plot.GetRadius(0, 1000), 0);
    EXPECT_EQ(plot.GetRadius(1, 1e9), 2);
    // Four times the turnover gives twice the radius, since the area grows with its square; 1
    // allows for rounding.
    EXPECT_NEAR(plot.GetRadius(400, 1000), 2 * plot.GetRadius(100, 1000), 1);
    auto atEdge = plot.GetBubbleRect(Bubble(29.9, 0, 900), 1000, true);
    EXPECT_LE(atEdge.right, plot.GetRect().right);
    EXPECT_EQ(atEdge.Width(), atEdge.Height());
}

TEST(MakeTrail, CountsTheMarketUpToEachMinute)
{
    const std::vector<TurnoverMinute> index { { 60, 0, 100 }, { 120, 0, 100 }, { 180, 0, 200 } };
    const std::vector<std::vector<TurnoverMinute>> one { index }, two { index, index };
    const std::vector<TurnoverMinute> company { { 60, 1000, 10 }, { 180, 1100, 30 } }; // without a trade between them
    // By minute 180 the company has traded 40 and the market 400, which is 10 percent, and 1100 is
    // 10 percent above 1000. Two such markets make it 40 of 800, or 5 percent.
    EXPECT_EQ(MakeTrail(company, one, 1000), (std::vector<TrailPoint> { { 10, 10 } }));
    EXPECT_EQ(MakeTrail(company, two, 1000), (std::vector<TrailPoint> { { 5, 10 } }));
    EXPECT_TRUE(MakeTrail(company, one, 400).empty()); // a damaged price
    EXPECT_TRUE(MakeTrail({}, one, 1000).empty());
}
