/*
 * Paints an intraday chart in layers onto a borrowed DC, from the areas, labels and scales that a
 * DayPlot holds. The caller sets the order, and a later layer covers the earlier ones. The clip
 * box is read once at the start; Fill, DrawSegment and DrawLabel leave out what lies beyond it, so
 * it must not change while the object lives.
 */
#include "ui/intraday/ChartLayers.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "platform/gdi/guards.h"
#include "util/ColorSet.h"

namespace {

constexpr BYTE GridPattern = 0xAA, ReferencePattern = 0xCC;

}

// The state is saved before the mode and the font change, so that the destructor can take all
// changes back at once.
ChartLayers::ChartLayers(CDC& dc, const CColorSet& colors, const DayPlot& plot)
    : m_dc(dc)
    , m_colors(colors)
    , m_plot(plot)
    , m_font(*plot.GetRequest().font)
    , m_savedState(dc.SaveDC())
{
    dc.GetClipBox(&m_clip);
    dc.SetBkMode(TRANSPARENT);
    dc.SelectObject(m_font.GetFont());
}

ChartLayers::~ChartLayers()
{
    // Puts the old pen back too, while m_pen still exists: members are destroyed only after this
    // body.
    m_dc.RestoreDC(m_savedState);
}

COLORREF ChartLayers::GetColor(int id) const
{
    return m_colors.GetColor(id);
}

// ---- The frame ----------------------------------------------------------------------------------------------------

void ChartLayers::DrawChartBack()
{
    Fill(m_plot.areas.chart, GetColor(ColorPlotBack));
}

void ChartLayers::DrawWatermark(const CString& text, int color, CFontRef& font)
{
    LOGFONT description;
    CRect area = m_plot.areas.chart;
    // An empty text must leave here, as its length is a divisor below.
    if (text.IsEmpty() || !font.GetFont() || !font.GetFont()->GetLogFont(&description))
        return;
    // Counts UTF-8 characters by leaving out continuation bytes: three characters of 3 bytes each
    // give 3, not 9.
    auto characters = std::ranges::count_if(text.Std(), [](char byte) { return (byte & 0xC0) != 0x80; });
    // Three times the font's height, but no more than the width allows: 3 characters in 240 pixels
    // get at most 80. The minus sign asks GDI for a character height instead of a cell height.
    description.lfHeight
        = -std::min<int>(3 * std::abs(description.lfHeight), area.Width() / static_cast<int>(characters));
    CFont large;
    large.CreateFontIndirect(description);
    // Declared after the font, so it goes first and the font is out of the DC when it is deleted.
    CContextObjHandler<CFont> selected(&m_dc, &large);
    m_dc.SetTextColor(GetColor(color));
    m_dc.DrawText(text, &area, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
}

std::vector<AxisTime> ChartLayers::PlaceTickTimes(DaySlots slots) const
{
    constexpr int Minute = 60;
    std::vector<AxisTime> labels;
    int width = m_font.CalcTextSizeCached(&m_dc, "00:00").cx, minute = -1, free = INT_MIN;
    for (auto& slot : slots) {
        // Takes the first slot of each minute. The exchange runs for each valid time, so a minute
        // whose label found no room isn't tried again with its later slots.
        if (!IsValidTimeSeconds(slot.time) || std::exchange(minute, slot.time / Minute) == slot.time / Minute)
            continue;
        int x = m_plot.PositionToX(slot.position), left = x - width / 2;
        if (left < free || left + width > m_plot.areas.timeAxis.right)
            continue;
        labels.push_back({ FormatClock(slot.time).Left(5), x, left });
        // Leaves half a label between two: one 30 wide at 100 lets the next begin at 145.
        free = left + width * 3 / 2;
    }
    return labels;
}

void ChartLayers::DrawTimeAxis(DaySlots tickSlots)
{
    if (m_plot.GetRequest().hasTickAxis)
        DrawTimeLabels(PlaceTickTimes(tickSlots));
    else
        DrawTimeLabels(m_plot.timeLabels);
}

void ChartLayers::DrawTimeLabels(std::span<const AxisTime> labels)
{
    auto &chart = m_plot.areas.chart, &axis = m_plot.areas.timeAxis;
    for (auto& [text, x, left] : labels) {
        // A line at the frame's edge would run into the border.
        if (x > chart.left + 1 && x < chart.right - 1) {
            CDrawFunc::DrawArtLine(&m_dc, { x, chart.top + 1 }, { x, chart.bottom }, GridPattern,
                GetColor(ColorPlotGrid), GetColor(ColorPaneBack));
        }
        if (text.IsEmpty())
            continue;
        Fill({ x, chart.bottom, x + 1, chart.bottom + axis.Height() / 2 }, GetColor(ColorPlotTime));
        DrawLabel(text, { left, axis.top }, GetColor(ColorPlotTime));
    }
}

void ChartLayers::DrawHorizontalDots(int y, BYTE pattern, int color)
{
    auto& chart = m_plot.areas.chart;
    CDrawFunc::DrawArtLine(
        &m_dc, { chart.left + 1, y }, { chart.right, y }, pattern, GetColor(color), GetColor(ColorPaneBack));
}

void ChartLayers::DrawValueAxis(std::span<const PlotLabel> labels, int labelsRight)
{
    for (auto& label : labels) {
        if (label.hasLine)
            DrawHorizontalDots(label.y, GridPattern, ColorPlotGrid);
        // The dotted line is drawn even when the paint doesn't reach the column of the labels.
        if (label.text.IsEmpty() || m_clip.left >= labelsRight)
            continue;
        auto size = m_font.CalcValueSizeCached(&m_dc, label.text);
        CPoint place(labelsRight - size.cx, label.y - size.cy / 2);
        // A negative back means that the label has none.
        if (label.back >= 0)
            Fill({ place, size }, GetColor(label.back));
        DrawLabel(label.text, place, GetColor(label.color));
    }
}

void ChartLayers::DrawPriceAxis()
{
    auto& scale = m_plot.price;
    // A reference outside the range has no place in the chart.
    if (scale && scale->GetRange().Contains(scale->GetReference()))
        DrawHorizontalDots(scale->PriceToY(scale->GetReference()), ReferencePattern, ColorPlotReference);
    DrawValueAxis(m_plot.priceLabels, m_plot.areas.labels.right);
}

void ChartLayers::DrawVolumeAxis()
{
    if (m_plot.GetRequest().volume != VolumeLayout::Inside)
        return DrawValueAxis(m_plot.volumeLabels, m_plot.areas.labels.right);
    // Inside the frame, standing on their level.
    for (auto& label : m_plot.volumeLabels) {
        auto size = m_font.CalcValueSizeCached(&m_dc, label.text);
        DrawLabel(label.text, { m_plot.areas.chart.right - 2 - size.cx, label.y - size.cy }, GetColor(label.color));
    }
}

void ChartLayers::DrawAreaBorders()
{
    auto& areas = m_plot.areas;
    CDrawFunc::DrawChartBorder(&m_dc, areas.chart, GetColor(ColorPlotBorder));
    // One line closes the price area, the other lies just above the indicator. Without an
    // indicator the second falls on the chart's lower edge.
    for (int bottom : { areas.price.bottom, areas.indicator.IsRectEmpty() ? areas.chart.bottom : areas.indicator.top })
        Fill({ areas.chart.left, bottom - 1, areas.chart.right, bottom }, GetColor(ColorPlotBorder));
}

// ---- Data ---------------------------------------------------------------------------------------------------------

void ChartLayers::DrawPriceLine(const PriceLine& line, COLORREF color, bool showsDirection)
{
    line.Trace(m_plot, m_clip.left, m_clip.right, [&](CPoint from, CPoint to, int change) {
        bool isPlain = !showsDirection || change == 0;
        DrawSegment(from, to, line.width, isPlain ? color : GetColor(change > 0 ? ColorPlotUp : ColorPlotDown));
    });
}

void ChartLayers::DrawVolumeBars(DaySlots slots)
{
    auto& area = m_plot.areas.volume;
    if (!IsVisible(area))
        return;
    auto [first, end] = FindVisible(slots, 1);
    for (auto& slot : slots.subspan(first, end - first)) {
        int x = m_plot.PositionToX(slot.position), top = m_plot.volume.VolumeToY(static_cast<double>(slot.volume));
        // Leaves the area's last row to the border. A small volume still gets one pixel: with the
        // bottom at 200 its bar goes from 198 to 199.
        if (slot.volume > 0)
            Fill({ x, std::min<int>(top, area.bottom - 2), x + 1, area.bottom - 1 }, GetColor(ColorPlotVolume));
    }
}

// Draws the close of each slot as a signed difference, up or down from a base; isNegated swaps
// both the side and the color.
void ChartLayers::DrawDifferenceBars(DaySlots slots, bool isNegated)
{
    auto range = FindCloseRange(slots);
    if (!range || !m_plot.price)
        return;
    auto& areas = m_plot.areas;
    int base = m_plot.price->PriceToY(m_plot.price->GetReference());
    // Half of the shorter side, so the longest bar stays inside the price area in both directions.
    int reach = std::min<int>(base - areas.price.top, areas.price.bottom - base) / 2;
    if (m_plot.GetRequest().volume == VolumeLayout::Apart) {
        // With the volume apart, the base moves to the edge between the price and the volume area.
        base = areas.price.bottom - 1;
        reach = areas.volume.Height() / 2;
    }
    double largest = std::max(std::abs(range->high), std::abs(range->low));
    auto [first, end] = FindVisible(slots, 1);
    for (auto& slot : slots.subspan(first, end - first)) {
        if (!slot.HasPrice() || slot.close == 0)
            continue;
        int x = m_plot.PositionToX(slot.position);
        // With a reach of 40 and a largest of 200, a close of 50 gets 10 pixels; a tiny one still
        // gets 1. Slots at zero were skipped, so the divisor isn't zero here.
        int length = std::max(1, static_cast<int>(reach * (std::abs(slot.close) / largest)));
        // The row of the base itself stays free: one bar ends above it, the other starts below.
        if ((slot.close > 0) != isNegated)
            Fill({ x, base - length, x + 1, base }, GetColor(ColorPlotUp));
        else
            Fill({ x, base + 1, x + 1, base + 1 + length }, GetColor(ColorPlotDown));
    }
}

// Returns the line's y for whatever is to be placed at it, or nothing when the price is out of
// range and no line was due.
std::optional<int> ChartLayers::DrawPriceLevelLine(int price, COLORREF color)
{
    if (!m_plot.price || !m_plot.price->GetRange().Contains(price))
        return {};
    int y = m_plot.price->PriceToY(price);
    Fill({ m_plot.areas.price.left + 1, y, m_plot.areas.price.right - 1, y + 1 }, color);
    return y;
}

void ChartLayers::DrawPriceTag(int y, const CString& text, COLORREF color)
{
    constexpr int Inset = 5;
    auto& area = m_plot.areas.price;
    auto size = m_font.CalcValueSizeCached(&m_dc, text);
    // Above the line if there is room, else below: at y 8, with a text 12 high and the area's top
    // at 0, the tag starts at 9.
    CRect tag(CPoint(area.right - Inset - size.cx, y - size.cy >= area.top ? y - size.cy : y + 1), size);
    // A tag that the area would cut is left out.
    if ((tag & area) == tag)
        DrawLabel(text, tag.TopLeft(), color);
}

void ChartLayers::DrawMark(const ChartMark& mark, int color)
{
    DrawLabel(mark.text, mark.rect.TopLeft(), GetColor(color));
}

// ---- Strokes and texts --------------------------------------------------------------------------------------------

// Thin lines side by side: unlike a wide pen's, their pixels don't depend on what else is drawn in the same paint.
void ChartLayers::DrawSegment(CPoint from, CPoint to, int width, COLORREF color)
{
    // The lanes run from -before to after - 1: a width of 3 gives -1, 0 and 1. Inflating by after
    // on the right and below makes up for a rectangle's excluded edges, so a single point becomes
    // a square of 3.
    int before = width / 2, after = width - before;
    auto widened = [&](CPoint one, CPoint other) {
        CRect rect(one, other);
        rect.NormalizeRect();
        rect.InflateRect(before, before, after, after);
        return rect;
    };
    if (!IsVisible(widened(from, to)))
        return;
    if (from.x == to.x || from.y == to.y)
        return Fill(widened(from, to), color);
    if (color != m_penColor) {
        auto pen = std::make_unique<CPen>(PS_SOLID, 1, m_penColor = color);
        // The new pen is selected before the move deletes the old one, as a pen must not be
        // deleted while a DC holds it.
        m_dc.SelectObject(pen.get());
        m_pen = std::move(pen);
    }
    // Steep lines are shifted sideways and flat ones up and down; shifted along their length the
    // lanes would mostly overlap.
    bool isSteep = std::abs(to.y - from.y) > std::abs(to.x - from.x);
    for (int lane = -before; lane < after; ++lane) {
        CSize shift(isSteep ? lane : 0, isSteep ? 0 : lane);
        m_dc.MoveTo(from + shift);
        m_dc.LineTo(to + shift);
    }
    // LineTo leaves out its last point; the square adds it and fills the joint to the next
    // segment.
    Fill(widened(to, to), color);
}

void ChartLayers::DrawLabel(const CString& text, CPoint place, COLORREF color, CFontRef* font)
{
    // These tests need no measuring, so they come first.
    if (text.IsEmpty() || place.x >= m_clip.right || place.y >= m_clip.bottom)
        return;
    font = font ? font : &m_font;
    CRect ink(place, font->CalcValueSizeCached(&m_dc, text));
    // Allows for ink that reaches a pixel beyond the measured size.
    ink.InflateRect(1, 1);
    if (!IsVisible(ink))
        return;
    CContextObjHandler<CFont> selected(&m_dc, font->GetFont());
    m_dc.SetTextColor(color);
    m_dc.TextOut(place.x, place.y, text);
}

void ChartLayers::DrawHaloLabel(const CString& text, CPoint place, COLORREF color, CFontRef& font)
{
    CRect rect(place, font.CalcValueSizeCached(&m_dc, text)), halo = rect;
    halo.InflateRect(2, 2);
    if (!IsVisible(halo))
        return;
    CContextObjHandler<CFont> selected(&m_dc, font.GetFont());
    // The halo goes first, in the color of the plot, and the text covers its middle. DT_NOCLIP
    // lets it reach beyond the rectangle.
    CDrawFunc::DrawAdumbrate(&m_dc, text, rect, GetColor(ColorPlotBack), DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP);
    DrawLabel(text, place, color, &font);
}

void ChartLayers::Fill(const CRect& rect, COLORREF color)
{
    if (IsVisible(rect))
        m_dc.FillSolidRect(rect & m_clip, color);
}
