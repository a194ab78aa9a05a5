/*
 * Computes where the bubbles, axes and labels of a scatter chart go, without drawing them.
 * ScatterRange::Of finds the values to cover, the ScatterPlot constructor fits them into the
 * client area and fixes the origin, and ToPoint, the ticks and the bubble sizes all build on these
 * two. MakeTrail stands apart: it turns the minutes of a day into points of share and change.
 */
#include "panes/sector/ScatterPlot.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

constexpr int Margin = 10, ScatterPlotTabsHeight = 20;
constexpr double LargestChange = 100; // percent; more is a damaged price

// Part of the plot that the whole market would fill, by the plot's width to height.
double GetMarketArea(const CRect& plot)
{
    struct Shape {
        double ratio, divisor;
    };
    // Sorted by ratio, as the first one above the plot's own is taken. A plot of 400 by 400 passes
    // 1 and stops at 1.5, so the market fills 160000 / 16 = 10000 square pixels.
    constexpr Shape Shapes[]
        = { { 0.5, 48 }, { 0.6, 36 }, { 0.7, 30 }, { 0.8, 24 }, { 1, 12 }, { 1.5, 16 }, { 2, 20 } };
    constexpr double WidestDivisor = 24;
    double width = plot.Width(), height = plot.Height();
    auto* shape = std::ranges::find_if(Shapes, [&](auto& each) { return width < each.ratio * height; });
    return width * height / (shape == std::end(Shapes) ? WidestDivisor : shape->divisor);
}

double GetStep(double range, int labelSize, int pixels)
{
    // A whole step of at least 1 that gives a label about twice its size: a range of 15 with
    // labels of 40 on 400 pixels gives 3. Without pixels the step exceeds the range, so the loops
    // over the ticks end after one value at most.
    return pixels > 0 ? std::max(1.0, std::round(range * 2 * labelSize / pixels)) : range + 1;
}

}

ScatterRange ScatterRange::Of(std::span<const SectorBubble> bubbles, bool isDifference)
{
    constexpr double Widening = 1.5;
    // Starting at 1 and -1 keeps the range from being empty, even without bubbles, so the plot can
    // divide by it. Shares of 4 and 10 with changes of -2 and 3 give 0 to 15 and -3 to 4.
    ScatterRange range { .left = isDifference ? -1. : 0, .right = 1, .bottom = -1, .top = 1 };
    for (auto& bubble : bubbles) {
        range.left = isDifference ? std::min(range.left, bubble.share) : 0;
        range.right = std::max(range.right, bubble.share);
        range.bottom = std::min(range.bottom, bubble.change);
        range.top = std::max(range.top, bubble.change);
    }
    return { range.left * Widening, range.right * Widening, range.bottom - 1, range.top + 1 };
}

ScatterPlot::ScatterPlot(const CRect& client, const ScatterRange& range, int labelWidth)
    : m_range(range)
    , m_rect(client.left + Margin, client.top + Margin, client.right - Margin,
          client.bottom - Margin - ScatterPlotTabsHeight)
{
    double width = m_rect.Width(), height = m_rect.Height();
    int x = m_rect.left + static_cast<int>(-range.left / (range.right - range.left) * width);
    int leftmost = m_rect.left + labelWidth;
    // Moves the zero line inward to leave room for labels on both sides. If the plot is too narrow
    // for both, the left side wins.
    m_origin.x = std::max(leftmost, std::min<int>(x, m_rect.right - labelWidth));
    m_origin.y = m_rect.top + static_cast<int>(range.top / (range.top - range.bottom) * height);
}

CPoint ScatterPlot::ToPoint(double share, double change) const
{
    // The origin may have been moved, so the two sides have scales of their own. A negative share
    // needs a range whose left is below 0, since it is divided by it.
    double across = share >= 0 ? share / m_range.right * (m_rect.right - m_origin.x)
                               : -share / m_range.left * (m_origin.x - m_rect.left);
    double up = change / (m_range.top - m_range.bottom) * m_rect.Height();
    return { m_origin.x + static_cast<int>(across), m_origin.y - static_cast<int>(up) };
}

std::vector<double> ScatterPlot::GetShareTicks(int labelWidth) const
{
    std::vector<double> ticks;
    if (m_range.left < 0) {
        // Begins one step from zero, which the loop for the right side adds.
        double step = GetStep(-m_range.left, labelWidth, m_origin.x - m_rect.left);
        for (double value = -step; value >= std::round(m_range.left); value -= step)
            ticks.push_back(value);
    }
    double step = GetStep(m_range.right, labelWidth, m_rect.right - m_origin.x);
    for (double value = 0; value <= std::round(m_range.right); value += step)
        ticks.push_back(value);
    return ticks;
}

std::vector<double> ScatterPlot::GetChangeTicks(int labelHeight) const
{
    std::vector<double> ticks;
    double step = GetStep(m_range.top - m_range.bottom, labelHeight, m_rect.Height());
    // Starts at the rounded bottom and not at zero, so zero needn't be among the ticks: from -3 in
    // steps of 2 come -3, -1, 1 and 3.
    for (double value = std::round(m_range.bottom); value < m_range.top; value += step)
        ticks.push_back(value);
    return ticks;
}

int ScatterPlot::GetRadius(double turnover, double marketTurnover) const
{
    constexpr int Smallest = 2;
    if (turnover <= 0 || marketTurnover <= 0)
        return 0;
    // In the plot of 400 by 400, 5 percent of the market's turnover gets 500 square pixels, a
    // radius of 13.
    double area = turnover / marketTurnover * GetMarketArea(m_rect);
    return std::max(Smallest, static_cast<int>(std::lround(std::sqrt(area / std::numbers::pi))));
}

CRect ScatterPlot::GetBubbleRect(const SectorBubble& bubble, double marketTurnover, bool isLarge) const
{
    auto centre = ToPoint(bubble.share, bubble.change);
    int radius = GetRadius(bubble.turnover, marketTurnover);
    if (isLarge) {
        // The distance to the nearest edge limits the doubled radius.
        radius = std::min<int>({ 2 * radius, m_rect.bottom - centre.y, centre.y - m_rect.top, m_rect.right - centre.x,
            centre.x - m_rect.left });
    }
    return { centre.x - radius, centre.y - radius, centre.x + radius, centre.y + radius };
}

std::vector<TrailPoint> MakeTrail(
    std::span<const TurnoverMinute> symbol, std::span<const std::vector<TurnoverMinute>> markets, int referencePrice)
{
    std::vector<TrailPoint> trail;
    // The position reached in each market, so that a minute is added once. This needs the minutes
    // of the symbol and of the markets in ascending time.
    std::vector<std::size_t> next(markets.size());
    double own = 0, all = 0;
    for (auto& minute : symbol) {
        // A company doesn't trade in every minute of its market.
        for (std::size_t i = 0; i < markets.size(); ++i) {
            for (; next[i] < markets[i].size() && markets[i][next[i]].time <= minute.time; ++next[i])
                all += markets[i][next[i]].turnover;
        }
        own += minute.turnover;
        // Skipped minutes still count in both sums. With 15 of 300 turned over so far, the share
        // is 5.
        if (&minute == &symbol.front() || own <= 0 || all <= 0)
            continue;
        double change = referencePrice > 0 ? (minute.close - referencePrice) * 100. / referencePrice : 0;
        if (std::abs(change) <= LargestChange)
            trail.push_back({ own * 100 / all, change });
    }
    return trail;
}
