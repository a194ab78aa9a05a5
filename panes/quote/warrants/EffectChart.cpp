/*
 * Draws curves of gain over price into a context, as lines or with one bar for each warrant, and
 * remembers where the things lie that can be pointed at. Draw takes off the margins and the
 * caption and leaves the rest to DrawLines or DrawBars. Both compute the axis ticks first, because
 * the width of the tick labels decides where the plot begins. The remembered rectangles carry
 * indices into the curves given to Draw, so they mean something only together with that vector.
 */
#include "panes/quote/warrants/EffectChart.h"

#include "libs/controls/DrawFunc.h"
#include "platform/text/mbcs.h"
#include "ui/chart/AxisLabels.h"
#include "ui/chart/BarChart.h"

#include <array>

namespace {

constexpr COLORREF HighlightColor = RGB(0, 255, 0), MarkerColor = RGB(255, 0, 0);
constexpr double ValueStep = 5;
constexpr int ValueTicks = 5;
constexpr int EffectChartMargin = 4, RightMargin = 16, TopMargin = 5;

struct Frame {
    Frame(CDC& dc, const CRect& area, std::span<const double> ticks)
        : plot(area.left + ValueAxis::MeasureWidth(dc, ticks), area.top, area.right, area.bottom)
        , valueArea(area.left, area.top, plot.left, area.bottom)
    {
    }

    // The plot has to stay the first of the two: members are initialised in the order of
    // declaration, and the value area ends at plot.left.
    CRect plot, valueArea;
};

// The ground comes first, then axis and grid, so that lines or bars drawn afterwards lie on top.
void FillPlot(CDC& dc, const CRect& plot, const ValueAxis& axis, const EffectChartColors& colors)
{
    dc.FillSolidRect(plot, colors.plot);
    axis.Draw(dc, colors.axis);
    axis.DrawGrid(dc, plot, colors.grid);
}

}

double EffectCurve::GetGainAtBase() const
{
    // Of 11 points this takes index 5, the middle one; of 4 it takes index 2, the upper of the
    // middle two.
    return points.empty() ? NoBarValue : points[points.size() / 2].gain;
}

void CEffectChartModel::Draw(CDC& dc, const CRect& area, const std::vector<EffectCurve>& curves, bool asBars,
    const CString& caption, const EffectChartColors& colors)
{
    // Cleared before the early return, so that an empty or too small drawing leaves no old
    // rectangles to hit.
    Clear();
    auto line = dc.GetTextExtent("9").cy;
    auto inner = area;
    // The bottom leaves room for the labels below the plot, which take one and a half lines. With
    // lines of 14 the top margin is 7 and the bottom one 5 + 21 = 26.
    inner.DeflateRect(EffectChartMargin, std::max<int>(TopMargin, line / 2), RightMargin, TopMargin + line * 3 / 2);
    if (curves.empty() || inner.Width() <= 0 || inner.Height() <= line)
        return;
    int mode = dc.SetBkMode(TRANSPARENT);
    inner = DrawCaption(dc, inner, caption, colors.axis);
    if (asBars)
        DrawBars(dc, inner, curves, colors);
    else
        DrawLines(dc, inner, curves, colors);
    dc.SetBkMode(mode);
}

// One character below the other, when they have room.
CRect CEffectChartModel::DrawCaption(CDC& dc, CRect area, const CString& caption, COLORREF color) const
{
    std::vector<CString> characters;
    // The text is cut where NextCharacter ends a character, not after each byte, since a character
    // may take several.
    for (std::size_t from = 0, next = 0; from < caption.Std().size(); from = next) {
        NextCharacter(caption.Std(), next);
        characters.emplace_back(caption.Std().substr(from, next - from));
    }
    auto height = dc.GetTextExtent("國").cy;
    CRect column(area.left, area.top, area.left + height, area.top + height);
    // The column is taken off even when the caption does not fit, so the plot begins at the same
    // place either way.
    area.left = column.right + EffectChartMargin;
    auto count = static_cast<int>(characters.size());
    // Fewer than two characters are not drawn, which also keeps the division by count - 1 below
    // from being one by zero.
    if (count < 2 || count * height > area.Height())
        return area;
    CColorText usesColor(&dc, color);
    for (auto& character : characters) {
        dc.DrawText(character, column, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
        // The free height is spread between the characters. Five of 16 in a height of 200 leave
        // 120, so each step is 16 + 30 = 46 and the last character ends exactly at the bottom.
        column.OffsetRect(0, height + (area.Height() - count * height) / (count - 1));
    }
    return area;
}

void CEffectChartModel::DrawLines(
    CDC& dc, const CRect& area, const std::vector<EffectCurve>& curves, const EffectChartColors& colors)
{
    constexpr int MarkerReach = 3;
    std::vector<double> gains, prices;
    for (auto& curve : curves) {
        for (auto& point : curve.points) {
            prices.push_back(point.price);
            gains.push_back(point.gain);
        }
    }
    // The minimum and maximum of an empty range must not be asked for.
    if (prices.empty())
        return;
    auto ticks = ComputeAxisTicks(gains, ValueStep, ValueTicks);
    const Frame frame(dc, area, ticks);
    auto& plot = frame.plot;
    const ValueAxis values(dc, ticks, frame.valueArea);
    auto [lowest, highest] = std::ranges::minmax(prices);
    const NumberAxis axis(
        dc, lowest, highest, { plot.left, plot.bottom, plot.right, plot.bottom + dc.GetTextExtent("9").cy * 3 / 2 });
    FillPlot(dc, plot, values, colors);
    axis.Draw(dc, colors.names);
    axis.DrawGrid(dc, plot, colors.grid);

    for (int index = 0; auto& curve : curves) {
        CPen pen(PS_SOLID, curve.isHighlighted ? 2 : 1, curve.isHighlighted ? HighlightColor : curve.color);
        CContextObjHandler<CPen> usesPen(&dc, &pen);
        std::vector<POINT> line;
        for (int point = 0; auto& [price, gain] : curve.points) {
            // A point without a gain is left out, and the line joins its neighbours directly. It
            // is still counted, so that the index in a mark fits curve.points.
            if (gain != NoBarValue) {
                CPoint place(axis.ValueToPixel(price), values.ValueToPixel(gain));
                line.push_back(place);
                // A point at (100, 50) gets the square from (97, 47) to (104, 54), 7 pixels wide.
                // Only highlighted curves get such marks, and so tips.
                CRect mark(place, CSize(1, 1));
                mark.InflateRect(MarkerReach, MarkerReach);
                if (curve.isHighlighted)
                    m_marks.push_back({ mark, index, point });
            }
            ++point;
        }
        // Polyline needs at least two points.
        if (line.size() > 1)
            dc.Polyline(line.data(), static_cast<int>(line.size()));
        ++index;
    }
    // Border and markers wait until all curves are drawn, so that no line covers them.
    CDrawFunc::DrawChartBorder(&dc, plot, colors.border);
    for (auto& mark : m_marks)
        dc.FillSolidRect(mark.rect, MarkerColor);
}

void CEffectChartModel::DrawBars(
    CDC& dc, const CRect& area, const std::vector<EffectCurve>& curves, const EffectChartColors& colors)
{
    constexpr double HeadRoom = 1.1, RangeStep = 10;
    CBarSeries series;
    // The series begins with a gap, and one follows each bar: three warrants give seven entries,
    // with the bars at 1, 3 and 5.
    series.AddIndexedBar(NoBarValue, 0, 0, {}, 0);
    std::vector<CString> names;
    std::vector<int> bars; // the curve of each
    for (int index = 0; auto& curve : curves) {
        if (!curve.isUnderlying) {
            auto color = curve.isHighlighted ? HighlightColor : curve.color;
            series.AddIndexedBar(curve.GetGainAtBase(), color, color, curve.name, color);
            series.AddIndexedBar(NoBarValue, 0, 0, {}, 0); // a gap
            names.push_back(curve.name);
            // The underlying has no bar, so bar and curve numbers can differ. If it is curve 0
            // before two warrants, this holds 1 and 2.
            bars.push_back(index);
        }
        ++index;
    }
    // The same reach up and down puts zero in the middle. Gains of 23 and -41 give 41 * 1.1 =
    // 45.1, rounded up to 50.
    auto reach = SnapToStep(std::max(series.MaxValue(), -series.MinValue()) * HeadRoom, RangeStep, Snap::Up);
    if (names.empty())
        return;
    auto ticks = ComputeAxisTicks(std::array { -reach, reach }, ValueStep, ValueTicks);
    const Frame frame(dc, area, ticks);
    auto plot = frame.plot;
    const NameAxis axis(
        dc, names, { plot.left, plot.bottom, plot.right, plot.bottom + dc.GetTextExtent("9").cy * 3 / 2 });
    // The names may need more height than was set aside. The plot then gets shorter, and the value
    // axis with it, before anything is filled.
    plot.bottom = std::min<int>(plot.bottom, axis.GetTop());
    auto valueArea = frame.valueArea;
    valueArea.bottom = plot.bottom;
    FillPlot(dc, plot, ValueAxis(dc, ticks, valueArea), colors);
    axis.Draw(dc, colors.names);
    CBarBottomUp chart(plot);
    // The bars use the ends of the axis as their range, so their heights agree with its ticks.
    chart.SetValueRange(ticks.front(), ticks.back());
    chart.Draw(dc, series, false);
    CDrawFunc::DrawChartBorder(&dc, plot, colors.border);

    for (std::size_t bar = 0; bar < bars.size(); ++bar) {
        // Skips the gaps: bar 0 is entry 1, bar 2 is entry 5.
        auto& drawn = series.GetBars()[2 * bar + 1];
        m_marks.push_back({ chart.GetBarRect(series, drawn.keys, drawn.value), bars[bar] });
        // The axis may have fewer labels than there are bars; a bar without one cannot be clicked
        // by its name.
        if (bar < axis.GetLabels().size())
            m_names.push_back({ axis.GetLabels()[bar].rect, bars[bar] });
    }
}
