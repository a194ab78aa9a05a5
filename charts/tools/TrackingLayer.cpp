/*
 * Draws the cross-hair and the tracked figure over the chart by inverting pixels, so a second pass
 * with the same marks takes them off again. m_shown must match what is on the screen: Show inverts
 * the old marks away before it draws new ones, Paint adds them to a chart being repainted, and
 * Clear leaves the erasing to a repaint. The axis tags are windows of their own and are placed
 * separately.
 */
#include "charts/tools/TrackingLayer.h"

#include "charts/tools/FigurePainter.h"
#include "pages/pane/ToolPaneBase.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"
#include "util/FontSize.h"

namespace {

int KeepWithin(int start, int length, int low, int high)
{
    // Where the length doesn't fit, the low end wins. A start of 95 with length 20 in 0 to 100
    // becomes 80.
    return std::max(low, std::min(start, high - length));
}

}

TrackingLayer::Marks TrackingLayer::LayOut(const CToolPaneBase& host, const Tracking& tracking)
{
    Marks marks { .shape = tracking.shape };
    auto* colors = GetColorSetOf(&host);
    if (!tracking.crossHair || !colors)
        return marks;
    auto& [area, logic] = *tracking.crossHair;
    auto info = host.GetAreaInfo(area);
    auto cross = host.LogicToPixel(area, logic);
    // The chart rectangle stays empty here, which tells Invert and PlaceTags that there is no
    // cross-hair.
    if (!info || cross.x < info->Rect.left || cross.x > info->Rect.right)
        return marks;
    marks.chart = host.GetChartRect();
    marks.cross = { cross.x, KeepWithin(cross.y, 1, info->Rect.top, info->Rect.bottom) };
    // Exclusive-or with this mask turns the background color into the text color, and back.
    marks.mask = colors->GetColor(ColorPaneBack) ^ colors->GetColor(ColorToolValueText);
    return marks;
}

void TrackingLayer::Invert(CDC& dc) const
{
    auto& [chart, cross, mask, shape] = m_shown;
    if (!shape.clip.IsRectEmpty())
        InvertShape(dc, shape);
    if (chart.IsRectEmpty())
        return;
    CPen pen(PS_SOLID, 1, mask);
    CContextObjHandler selected(&dc, &pen);
    CROP2 mode(&dc, R2_XORPEN);
    dc.MoveTo(cross.x, chart.top);
    dc.LineTo(cross.x, chart.bottom);
    dc.MoveTo(chart.left, cross.y);
    dc.LineTo(chart.right, cross.y);
}

void TrackingLayer::Show(CToolPaneBase& host, Tracking tracking)
{
    if (auto marks = LayOut(host, tracking); marks != m_shown) {
        CClientDC dc(&host);
        Invert(dc);
        m_shown = std::move(marks);
        Invert(dc);
    }
    // Done even if the marks are the same, since the value can change within one pixel row.
    PlaceTags(host, tracking.crossHair);
}

void TrackingLayer::Paint(CToolPaneBase& host, CDC& dc, Tracking tracking)
{
    // The chart has moved under the marks, and some of the old ones may lie outside this paint.
    if (auto marks = LayOut(host, tracking); marks != m_shown) {
        m_shown = std::move(marks);
        // The paint that follows finds equal marks if nothing has moved since, and then doesn't
        // invalidate again.
        host.Invalidate(FALSE);
        PlaceTags(host, tracking.crossHair);
    }
    Invert(dc);
}

void TrackingLayer::Clear(CToolPaneBase* host)
{
    // Without a host there is nothing to repaint, and the marks are just forgotten.
    if (std::exchange(m_shown, {}) != Marks() && host)
        host->Invalidate(FALSE);
    m_valueTag.Hide();
    m_timeTag.Hide();
}

void TrackingLayer::PlaceTags(CToolPaneBase& host, const std::optional<ChartPoint>& point)
{
    bool hasTags = point && !m_shown.chart.IsRectEmpty() && host.ShowsToolValues();
    auto* font = hasTags ? host.GetToolFontSize().GetFontRef(FontDigit) : nullptr;
    auto info = font ? host.GetAreaInfo(point->area) : std::nullopt;
    CRect client;
    host.GetClientRect(client);
    auto show = [&](CToolYValueWnd& tag, const CString& text, auto getCorner) {
        // Without a font or area info both texts are empty, so neither is read further down.
        if (text.IsEmpty())
            return tag.Hide();
        auto size = CToolYValueWnd::CalcSize(*font, text);
        CPoint corner = getCorner(size);
        corner = { KeepWithin(corner.x, size.cx, 0, client.right), KeepWithin(corner.y, size.cy, 0, client.bottom) };
        tag.Show(host, *font, text, CRect(corner, size));
    };
    bool hasValue = info && !info->ValueAxis.IsRectEmpty(), hasTime = info && !info->TimeAxis.IsRectEmpty();
    show(m_valueTag, hasValue ? host.FormatAxisValue(point->area, point->logic.Value) : CString(), [&](CSize size) {
        auto& axis = info->ValueAxis;
        // On an axis left of the chart the tag ends at the axis's right edge, next to the chart;
        // otherwise it starts at the left edge.
        return CPoint(axis.left < info->Rect.left ? axis.right - size.cx : axis.left, m_shown.cross.y - size.cy / 2);
    });
    show(m_timeTag, hasTime ? host.FormatBarTime(point->logic) : CString(),
        [&](CSize size) { return CPoint(m_shown.cross.x - size.cx / 2, info->TimeAxis.top); });
}
