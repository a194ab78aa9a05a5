/*
 * Draws a column of values beside a chart, lined up with the chart's panes. The owner passes the
 * pane rectangles and the sections of items, and either call asks for a repaint. Draw fetches the
 * colours, paints the background and walks the panes and sections side by side, leaving each
 * region to its own method. Those methods use m_colors and m_font unchecked, so they may run only
 * after the check in Draw.
 */
#include "charts/kchart/InspectWnd.h"

#include "charts/engine/Plot.h"
#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "platform/gdi/guards.h"
#include "shell/AppValues.h"
#include "util/ColorSet.h"

IMPLEMENT_DYNCREATE(CInspectWnd, CWnd)

BEGIN_MESSAGE_MAP(CInspectWnd, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
END_MESSAGE_MAP()

namespace {

constexpr int Gap = 2;
// In the bar section item 0 is the heading, 1 to 4 are the prices, and the rest goes to the foot
// of the window.
constexpr size_t FirstPriceItem = 1, FirstFooterItem = 5;
constexpr size_t BarSection = 0, OverlaySection = 1, FirstSubSection = 2;

}

void DrawInspectMark(CDC& dc, const CColorSet& colors, const CString& mark, CPoint at, CSize size)
{
    int height = size.cy * 2 / 3;
    if (mark == "U" || mark == "D") {
        auto color = colors.GetColor(mark == "U" ? ColorUp : ColorDown);
        CDrawFunc::DrawArrow(&dc, mark == "U", color, at.x, at.y, size.cx, height, size.cy);
    } else if (mark == "N") {
        CDrawFunc::DrawEven(&dc, colors.GetColor(ColorPlain), at.x, at.y, size.cx, height / 2, size.cy);
    }
}

void CInspectWnd::SetChartRects(std::vector<CRect> areas)
{
    // The panes are expected from top to bottom, since Draw takes the first and the last as the
    // borders of heading and footer.
    m_areas = std::move(areas);
    Invalidate(FALSE);
}

void CInspectWnd::SetItems(std::vector<Section> sections)
{
    // Compares the old sections with the new ones and repaints only on a difference. FALSE skips
    // erasing, as Draw fills the whole client area itself.
    if (std::exchange(m_sections, std::move(sections)) != m_sections)
        Invalidate(FALSE);
}

void CInspectWnd::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc);
}

int CInspectWnd::GetLineHeight() const
{
    return m_font->GetHeight();
}

void CInspectWnd::Draw(CDC& dc)
{
    m_colors = GetColorSetOf(this);
    if (!m_colors || !m_font)
        return;
    CRect client;
    GetClientRect(client);
    CContextObjHandler font(&dc, m_font->GetFont());
    dc.FillSolidRect(client, m_colors->GetColor(ColorPaneBack));
    dc.SetBkMode(TRANSPARENT);
    CDrawFunc::DrawChartBorder(&dc, client, m_colors->GetColor(ColorChartBorder));
    if (m_areas.empty())
        return;
    auto rows
        = [&](int top, int bottom) { return CRect(client.left + Gap, top + Gap, client.right - Gap, bottom - 1); };
    auto drawEdge = [&](int y) { dc.FillSolidRect(0, y, client.Width(), 1, m_colors->GetColor(ColorChartBorder)); };
    drawEdge(m_areas.back().bottom);
    // With a main chart the first pane belongs to section 1, without one to section 2. So a main
    // chart with two panes below it uses sections 1, 2 and 3. A pane without a section still gets
    // its edge.
    for (size_t section = FirstSubSection - m_hasMainChart; auto& area : m_areas) {
        drawEdge(area.top);
        if (section == OverlaySection && m_sections.size() > section)
            DrawMainRegion(dc, rows(area.top, area.bottom));
        else if (m_sections.size() > section)
            DrawSubRegion(dc, rows(area.top, area.bottom), m_sections[section]);
        ++section;
    }
    if (m_sections.empty() || m_sections[BarSection].empty())
        return;
    std::span bar(m_sections[BarSection]);
    // The heading shows just the value of item 0, in the space above the first pane.
    DrawCentred(dc, rows(client.top, m_areas.front().top), bar.front().value, bar.front().color);
    if (bar.size() > FirstFooterItem)
        DrawItems(dc, rows(m_areas.back().bottom, client.bottom), bar.subspan(FirstFooterItem));
}

// The four prices keep their place at the bottom; the overlays get what is left.
void CInspectWnd::DrawMainRegion(CDC& dc, CRect room) const
{
    auto& bar = m_sections[BarSection];
    // Goes from item 4 up to item 1, each line placed above the one before. If the room runs out,
    // the first prices are the ones left out.
    for (size_t item = std::min(bar.size(), FirstFooterItem);
        item > FirstPriceItem && room.Height() >= GetLineHeight();) {
        DrawItem(dc, { room.left, room.bottom - GetLineHeight(), room.right, room.bottom }, bar[--item]);
        room.bottom -= GetLineHeight() + Gap;
    }
    if (room.IsRectEmpty())
        return;
    // The room was narrowed by Gap on both sides, so the line is widened by as much to reach the
    // borders.
    dc.FillSolidRect(room.left - Gap, room.bottom, room.Width() + 2 * Gap, 1, m_colors->GetColor(ColorChartBorder));
    DrawItems(dc, room, m_sections[OverlaySection]);
}

// The first item lends its name and colour to the title bar, and its value is not shown. The
// others follow below.
void CInspectWnd::DrawSubRegion(CDC& dc, CRect room, const Section& items) const
{
    if (items.empty() || room.Height() < GetLineHeight())
        return;
    CRect title(room.left, room.top, room.right, room.top + GetLineHeight());
    dc.FillSolidRect(title, m_colors->GetColor(ColorChartSubTitle));
    DrawCentred(dc, title, items.front().name, items.front().color);
    room.top = title.bottom + Gap;
    DrawItems(dc, room, std::span(items).subspan(1));
}

void CInspectWnd::DrawItems(CDC& dc, CRect room, std::span<const CInspectItem> items) const
{
    // The gaps go first where the room is tight.
    int gap = std::ssize(items) * (GetLineHeight() + Gap) <= room.Height() ? Gap : 0;
    for (auto& item : items) {
        if (room.Height() < GetLineHeight())
            return;
        DrawItem(dc, { room.left, room.top, room.right, room.top + GetLineHeight() }, item);
        room.top += GetLineHeight() + gap;
    }
}

// A number is shown whole or not at all.
void CInspectWnd::DrawItem(CDC& dc, const CRect& line, const CInspectItem& item) const
{
    int digit = m_font->ufnGetDigitWidth(), right = line.right - Gap;
    if (!item.mark.IsEmpty()) {
        // The mark takes the width of one digit at the right end, and a quarter digit separates it
        // from the value.
        right -= digit;
        DrawInspectMark(dc, *m_colors, item.mark, { right, line.top }, { digit, line.Height() });
        right -= digit / 4;
    }
    dc.SetTextColor(item.color);
    int valueLeft = right - dc.GetTextExtent(item.value).cx;
    if (valueLeft >= line.left)
        dc.TextOut(valueLeft, line.top, item.value);
    // The name gets what the value leaves and is cut with dots. If the value is too wide for the
    // line, this box is empty and the name is left out too.
    CRect name(line.left + Gap, line.top, valueLeft - Gap, line.bottom);
    if (!name.IsRectEmpty())
        dc.DrawText(item.name, name, DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void CInspectWnd::DrawCentred(CDC& dc, const CRect& place, const CString& text, COLORREF color) const
{
    CRect box = place;
    dc.SetTextColor(color);
    if (place.Height() >= GetLineHeight())
        dc.DrawText(text, box, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
}
