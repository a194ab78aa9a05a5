/*
 * Draws an indicator's columns into a plot, choosing for each of its lines a routine by the line's
 * shape. PaintAreas handles the filled shapes and PaintStrokes the lines, crosses and zigzags; it
 * has to run second, or the fills would cover the strokes. Both give lines on the side scale a
 * plot with that scale first. Most routines walk the rows through ForEachValue, which skips
 * missing values and what lies outside the clip.
 */
#include "charts/indicators/IndicatorPainter.h"

#include "charts/indicators/SubBase.h"
#include "charts/indicators/VolumeProfile.h"
#include "platform/gdi/guards.h"
#include "util/ColorSet.h"

namespace {

constexpr int HalfInside = 50, StrongInside = 60; // percent of a bar's color
constexpr int ColorNoTrend = 267, ColorRisingCloud = 262, ColorFallingCloud = 263;

using Values = std::span<const double>;

// draw(row, value) for those with a value that the clip touches, in blank slots too.
template <class Draw> void ForEachValue(const Plot& plot, Values values, Draw draw)
{
    constexpr int Reach = 3; // pixels beside a narrow slot that its mark may cover
    // The clip is widened by Reach before it is turned into rows, so that a mark reaching in from
    // a neighbouring slot is redrawn too. The bounds of the view and the number of values still
    // limit the rows; without values, last is -1 and nothing is drawn.
    int first = std::max(plot.view.GetFirst(), plot.view.XToBar(plot.clip.left - Reach));
    int last = std::min(
        { plot.view.GetLast(), plot.view.XToBar(plot.clip.right + Reach), static_cast<int>(values.size()) - 1 });
    for (int row = first; row <= last; ++row) {
        if (values[row] != TANoValue)
            draw(row, values[row]);
    }
}

void DrawBars(const Plot& plot, Values values, int above, int below, int inside, int sign = 1)
{
    ForEachValue(plot, values, [&](int row, double value) {
        // The color follows the value before its sign is turned, and zero takes the color for
        // below. With sign -1, a value of 5 becomes a column from 0 down to -5.
        plot.DrawColumn(row, 0, value * sign, plot.GetColor(value > 0 ? above : below), inside);
    });
}

void DrawVolumes(const Plot& plot, Values values, std::span<const TABar> bars)
{
    ForEachValue(plot, values, [&](int row, double volume) {
        // The first bar has no close before it, so it counts as unchanged and gets ColorPlain. The
        // bars are indexed by the same row as the values, so there must be at least as many of
        // them.
        int change = row > 0 ? bars[row].close - bars[row - 1].close : 0;
        if (volume > 0)
            plot.DrawColumn(row, 0, volume,
                plot.GetColor(change > 0 ? ColorUp
                        : change < 0     ? ColorDown
                                         : ColorPlain),
                StrongInside);
    });
}

void DrawStacked(const Plot& plot, const CTASubBase& indicator, const IndicatorLine& line)
{
    ForEachValue(plot, indicator.GetValues(line.column), [&](int row, double value) {
        double base = 0;
        // The columns before this one form its base, and negative values among them add nothing.
        // With 3, 5 and 2 in a row, the third column reaches from 8 to 10.
        for (int column = 0; column < line.column; ++column)
            base += std::max(indicator.GetValue(row, column), 0.0);
        plot.DrawColumn(row, base, base + value, plot.GetColor(line.color), StrongInside);
    });
}

void DrawCandles(const Plot& plot, const CTASubBase& indicator)
{
    ForEachValue(plot, indicator.GetValues(0), [&](int row, double close) {
        double open = indicator.GetValue(row, 1), high = indicator.GetValue(row, 2), low = indicator.GetValue(row, 3);
        // The loop has only checked the close, so the other three prices are checked here; a bar
        // lacking one of them is left out.
        if (open != TANoValue && high != TANoValue && low != TANoValue)
            plot.DrawCandle(row, open, high, low, close);
    });
}

void DrawBlocks(const Plot& plot, const CTASubBase& indicator)
{
    ForEachValue(plot, indicator.GetValues(0), [&](int row, double start) {
        // Column 2 gives only the color; the block itself spans the values of columns 0 and 1.
        auto color = plot.GetColor(GetBlockColor(indicator.GetValue(row, 2)));
        plot.DrawColumn(row, start, indicator.GetValue(row, 1), color, HalfInside);
    });
}

void DrawCrosses(const Plot& plot, Values values, COLORREF color)
{
    ForEachValue(plot, values, [&](int row, double value) {
        int x = plot.view.BarToX(row), y = plot.scale.ToY(value);
        // Two fills make a plus sign, three pixels wide and high, centered on the value.
        plot.dc.FillSolidRect(x - 1, y, 3, 1, color);
        plot.dc.FillSolidRect(x, y - 1, 1, 3, color);
    });
}

void DrawCloud(const Plot& plot, Values firstSpan, Values secondSpan)
{
    ForEachValue(plot, secondSpan, [&](int row, double second) {
        // The loop has checked only the second span; a strip needs both ends.
        if (firstSpan[row] == TANoValue)
            return;
        int from = plot.scale.ToY(firstSpan[row]), to = plot.scale.ToY(second);
        // Pixels count downwards, so to < from means that the second span lies above the first,
        // which gives the falling color. The strip's top is the smaller of the two, whichever span
        // it belongs to.
        plot.dc.FillSolidRect(plot.view.BarToX(row) - plot.lineWidth / 2, std::min(from, to), plot.lineWidth,
            std::abs(to - from), plot.GetColor(to < from ? ColorFallingCloud : ColorRisingCloud));
    });
}

// The first leg comes in from the last turn before the view.
void DrawZigZag(const Plot& plot, Values turns)
{
    constexpr COLORREF Rising = RGB(255, 0, 0), Falling = RGB(0, 255, 0);
    int first = plot.view.GetFirst(), last = std::min(plot.view.GetLast(), static_cast<int>(turns.size()) - 1);
    int from = -1;
    // Starts at row 0 rather than at the first row in view, because the turn that the first
    // visible leg comes from may lie any number of bars back. Legs that end before the view only
    // move `from` on.
    for (int row = 0; row <= last; ++row) {
        if (turns[row] == TANoValue)
            continue;
        if (from >= 0 && row >= first) {
            POINT leg[] = { { plot.view.BarToX(from), plot.scale.ToY(turns[from]) },
                { plot.view.BarToX(row), plot.scale.ToY(turns[row]) } };
            // The color depends on the leg's direction, so each leg has its own pen. The pen is
            // declared before the guard and thus outlives it; a GDI pen should not be deleted
            // while a context still has it selected.
            CPen pen(PS_SOLID | PS_ENDCAP_SQUARE, plot.lineWidth, turns[row] > turns[from] ? Rising : Falling);
            CContextObjHandler<CPen> selected(&plot.dc, &pen);
            plot.dc.Polyline(leg, 2);
        }
        from = row;
    }
}

// Takes the plot by value, so changing the scale here leaves the caller's plot as it was for the
// next line.
Plot GetPlotOf(const IndicatorLine& line, Plot plot, const ValueScale& sideScale)
{
    if (line.IsOnSideScale())
        plot.scale = sideScale;
    return plot;
}

void DrawAreas(const CTASubBase& indicator, const IndicatorLine& line, const Plot& plot)
{
    auto values = indicator.GetValues(line.column);
    switch (line.shape) {
    case LineShape::Bars:
    case LineShape::SideBars:
        return DrawBars(plot, values, ColorUp, ColorDown, HalfInside);
    case LineShape::NetBars:
        return DrawBars(plot, values, ColorChartRise, ColorChartFall, StrongInside);
    case LineShape::UpBars:
    case LineShape::DownBars:
        // Both colors are the line's own, so the sign of a value shows only in the direction of
        // its column.
        return DrawBars(plot, values, line.color, line.color, HalfInside, line.shape == LineShape::UpBars ? 1 : -1);
    case LineShape::StackedBars:
        return DrawStacked(plot, indicator, line);
    case LineShape::VolumeBars:
        return DrawVolumes(plot, values, indicator.GetBars());
    case LineShape::Candles:
        return DrawCandles(plot, indicator);
    case LineShape::Blocks:
        return DrawBlocks(plot, indicator);
    case LineShape::CloudEdge:
        // The shade needs the column before as its other edge, so a CloudEdge line can't be the
        // first. DrawStrokes handles the same shape again to draw the edge itself.
        return DrawCloud(plot, indicator.GetValues(line.column - 1), values);
    case LineShape::VolumeProfile:
        return DrawVolumeProfile(plot, indicator.GetBars(), indicator.GetArgument().params);
    default:
        return;
    }
}

void DrawStrokes(const CTASubBase& indicator, const IndicatorLine& line, const Plot& plot)
{
    auto values = indicator.GetValues(line.column);
    switch (line.shape) {
    case LineShape::Line:
    case LineShape::SideLine:
    case LineShape::CloudEdge:
        return plot.DrawLine(values, plot.GetColor(line.color));
    case LineShape::BrokenLine:
        return plot.DrawLine(values, plot.GetColor(line.color), Plot::Gaps::Break);
    case LineShape::Crosses:
        return DrawCrosses(plot, values, plot.GetColor(line.color));
    case LineShape::ZigZag:
        return DrawZigZag(plot, values);
    default:
        return;
    }
}

}

int GetBlockColor(double direction)
{
    // A missing direction must be caught first, as the comparisons below would take it for a
    // number. A direction of 0 is a real value and gets ColorNoTrend.
    if (direction == TANoValue)
        return ColorPlain;
    return direction > 0 ? ColorUp : direction < 0 ? int(ColorDown) : ColorNoTrend;
}

void PaintAreas(const CTASubBase& indicator, const Plot& plot, const ValueScale& sideScale)
{
    // Lines are painted in their order in the indicator, so where two overlap the later one covers
    // the earlier.
    for (auto& line : indicator.GetLines())
        DrawAreas(indicator, line, GetPlotOf(line, plot, sideScale));
}

void PaintStrokes(const CTASubBase& indicator, const Plot& plot, const ValueScale& sideScale)
{
    for (auto& line : indicator.GetLines())
        DrawStrokes(indicator, line, GetPlotOf(line, plot, sideScale));
}
