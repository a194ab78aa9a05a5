/*
 * Computes an indicator's values, fits a scale to them and paints them as lines or bars. Update
 * has to come before Rescale, and Rescale before drawing, since each works on what the previous
 * one stored. On a time axis the items come straight from m_values; on a tick axis Update copies
 * them into m_samples at the trades' positions. The key is held by reference and must outlive the
 * layer.
 */
#include "panes/tick/chart/IndicatorLayer.h"

#include "libs/controls/FontRef.h"
#include "libs/quotes/StockKey.h"
#include "util/ColorSet.h"

namespace {

// Odd, and at most half of a minute's room.
int CalcBarWidth(const DayPlot& plot)
{
    // At least two minutes, because the loop below steps by 2 * minutes - 2 and would never end
    // with a step of 0.
    int minutes = std::max(2, plot.GetRequest().time.GetLength() / 60), width = 1;
    if (plot.GetRequest().hasTickAxis)
        return width;
    // The bar grows by two pixels for each step that still fits. With 271 minutes on 1700 pixels,
    // taken runs 1080, 1620, 2160, which gives a width of 5.
    for (int taken = 4 * minutes - 4; taken < plot.GetDataRect().Width(); taken += 2 * minutes - 2)
        width += 2;
    return width;
}

COLORREF Mix(COLORREF one, COLORREF other)
{
    return RGB((GetRValue(one) + GetRValue(other)) / 2, (GetGValue(one) + GetGValue(other)) / 2,
        (GetBValue(one) + GetBValue(other)) / 2);
}

}

IndicatorLayer::IndicatorLayer(
    const IntradayIndicator& indicator, CStockKey& key, const TimeAxis& axis, bool hasTickAxis)
    : m_key(key)
    , m_values(indicator, key, axis, hasTickAxis)
    , m_texts(indicator, key)
    , m_name(indicator.GetName())
    , m_hasTickAxis(hasTickAxis)
{
}

std::optional<int> IndicatorLayer::Update(DaySlots tickSlots)
{
    auto changed = m_values.Calculate();
    if (!m_hasTickAxis)
        return changed;
    std::vector<IndValueItem> samples;
    const IndValueItem* previous = nullptr;
    for (auto& slot : tickSlots) {
        // Trades that share an item give one sample, at the first of them. The last trade gives
        // one too if it has an item, so that the line reaches it.
        auto* item = m_values.FindItemOfTrade(slot.time);
        if (item && (std::exchange(previous, item) != item || &slot == &tickSlots.back()))
            samples.push_back({ slot.position, item->Time, item->Value });
    }
    return ReplaceItems(m_samples, std::move(samples));
}

bool IndicatorLayer::Rescale(const PlotRequest& request)
{
    auto values = FindIndicatorRange(GetShownItems(), m_values.GetLineStyle());
    if (values && !m_hasTickAxis) {
        // The first range is stretched up to 0 at least, and later ones are joined with what was
        // seen before. A first range of -2 to -8 becomes 0 to -8; a later one of 4 to -5 then
        // gives 4 to -8.
        auto seen = m_seen.value_or(IndicatorRange { 0, values->bottom });
        values = { std::max(values->top, seen.top), std::min(values->bottom, seen.bottom) };
    }
    m_seen = values;
    CRect area = request.CalcAreas(0).indicator;
    int rowHeight = std::max(1, request.GetRowHeight());
    auto scale = IndValueScale::Calc(m_values.GetIndicator(), values, area.Height() / rowHeight,
        values ? m_key.FindSpread(static_cast<int>(std::clamp<double>(values->bottom, 0, INT_MAX))) : 0);
    if (scale == m_scale && area == m_scaledArea && request.font == m_scaledFont)
        return false;
    m_scale = scale;
    m_scaledArea = area;
    m_scaledFont = request.font;
    m_labels.clear();
    m_labelWidth = 0;
    for (double value : scale.grid) {
        PlotLabel label { m_texts.FormatLabel(value), scale.IndValueToY(area, m_texts.RoundToLabel(value)),
            ColorPlain };
        label.hasLine = label.y > area.top && label.y < area.bottom - 1;
        // The lowest label of the area above reaches into this one.
        bool isCrowded
            = label.y - area.top < rowHeight - 2 || (!m_labels.empty() && m_labels.back().y - label.y < rowHeight - 2);
        // The grid is expected from the bottom up. With rows of 14, a label at y 190 is dropped
        // after one kept at 200, since 10 is less than 12.
        if (isCrowded)
            continue;
        m_labelWidth = std::max<int>(m_labelWidth, request.font->CalcValueSizeCached(nullptr, label.text).cx);
        m_labels.push_back(label);
    }
    return true;
}

CRect IndicatorLayer::GetChangedStrip(const DayPlot& plot, int position, int lineWidth) const
{
    auto items = GetShownItems();
    auto before = std::ranges::lower_bound(items, position, {}, &IndValueItem::position);
    // The line into the changed item starts at the last earlier item with a number, so the strip
    // begins there, or at the area's left edge if there is none.
    while (before != items.begin() && before[-1].Value[m_values.GetFirstDrawnValue()] == NoNumber)
        --before;
    CRect strip = plot.areas.indicator;
    if (before != items.begin())
        strip.left = plot.PositionToX(before[-1].position);
    if (!items.empty())
        strip.right = plot.PositionToX(std::max(position, items.back().position)) + 1;
    strip.InflateRect(std::max(lineWidth, CalcBarWidth(plot)), lineWidth);
    return strip;
}

int IndicatorLayer::GetLineColor(std::size_t value) const
{
    constexpr int Colors[] = { ColorPlotUp, ColorPlotDown, ColorPlotEven };
    return value == 2 && m_values.GetLineStyle() == IntradayIndicator::OneLine ? ColorPlotUp : Colors[value];
}

void IndicatorLayer::DrawAxis(ChartLayers& layers, const DayPlot& plot) const
{
    layers.DrawValueAxis(m_labels, plot.areas.labels.right);
}

void IndicatorLayer::Draw(ChartLayers& layers, const DayPlot& plot, int lineWidth, CFontRef& legendFont) const
{
    auto style = m_values.GetLineStyle();
    int width = std::max(1, lineWidth - 1);
    if (style == IntradayIndicator::Bars)
        DrawBars(layers, plot);
    else if (style == IntradayIndicator::OneLine)
        DrawLine(layers, plot, 2, width);
    else {
        for (std::size_t value = 0; value < static_cast<std::size_t>(style); ++value)
            DrawLine(layers, plot, value, width);
    }
    layers.DrawHaloLabel(
        m_name, plot.areas.indicator.TopLeft() + CSize(2, 2), layers.GetColor(ColorPlotLegend), legendFont);
}

void IndicatorLayer::DrawLine(ChartLayers& layers, const DayPlot& plot, std::size_t value, int width) const
{
    auto items = GetShownItems();
    auto [first, end] = layers.FindVisible(items, width);
    // Goes back to an earlier item with a number, so that the segment entering from the left is
    // drawn as well.
    while (first > 0 && items[--first].Value[value] == NoNumber) { }
    std::optional<CPoint> before;
    for (auto index = first; index < items.size(); ++index) {
        if (items[index].Value[value] == NoNumber)
            continue;
        CPoint point(plot.PositionToX(items[index].position),
            m_scale.IndValueToY(plot.areas.indicator, items[index].Value[value]));
        // On a time axis a line that starts from the first items runs level from the left edge;
        // otherwise the first point draws only itself.
        if (!before)
            before = first == 0 && !m_hasTickAxis ? CPoint(plot.areas.indicator.left + 1, point.y) : point;
        layers.DrawSegment(*before, point, width, layers.GetColor(GetLineColor(value)));
        before = point;
        // Stops only after a number at or beyond the end is drawn, so that the line runs on across
        // the right edge.
        if (index >= end)
            return;
    }
}

void IndicatorLayer::DrawBars(ChartLayers& layers, const DayPlot& plot) const
{
    CRect area = plot.areas.indicator;
    area.DeflateRect(0, 1);
    auto items = GetShownItems();
    int half = CalcBarWidth(plot) / 2, zero = m_scale.IndValueToY(area, 0);
    auto [first, end] = layers.FindVisible(items, half + 1);
    for (auto& item : items.subspan(first, end - first)) {
        double value = item.Value[2];
        if (value == NoNumber || value == 0)
            continue;
        int x = plot.PositionToX(item.position), y = m_scale.IndValueToY(area, value);
        // The right and bottom edges are exclusive, hence the + 1. With half at 2 and x at 100 the
        // bar covers 98 to 102.
        CRect bar(x - half, std::min(y, zero), x + half + 1, std::max(y, zero) + 1);
        auto color = layers.GetColor(value > 0 ? ColorPlotUp : ColorPlotDown);
        layers.Fill(bar, color);
        if (bar.Width() > 2 && bar.Height() > 2)
            layers.Fill({ bar.left + 1, bar.top + 1, bar.right - 1, bar.bottom - 1 },
                Mix(color, layers.GetColor(ColorPaneBack)));
    }
}
