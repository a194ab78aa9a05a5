/*
 * Lays out an item's cells in a row, finds the cell under a point and draws them. Measure has to
 * run first, and again after a change of fonts: it writes the rectangles, counted from the item's
 * corner, that width, height, hit tests and drawing then read. Kinds change the outcome through
 * MeasureCell, DrawCell and GetHotLine.
 */
#include "ui/ticker/MarqueeItem.h"

#include "libs/controls/FontRef.h"
#include "platform/gdi/guards.h"

void CMarqueeItem::Measure(CDC& dc, const MarqueeFonts& fonts)
{
    if (!fonts.text || !fonts.digits)
        return;
    constexpr int UsualHeight = 20;
    // Gaps grow with the text but don't shrink below their stated size: 50 becomes 75 for a text
    // height of 30 and stays 50 for 16.
    auto widen = [&](int gap) { return gap * std::max(fonts.text->GetHeight(), UsualHeight) / UsualHeight; };
    int height = 0;
    int left = widen(m_gaps.leading);
    for (auto& cell : m_cells) {
        auto size = MeasureCell(dc, *fonts.Get(cell.font), cell);
        if (&cell != &m_cells.front() && size.cx > 0)
            left += widen(m_gaps.between);
        cell.rect = { CPoint(left, 0), size };
        left = cell.rect.right;
        height = std::max(height, static_cast<int>(size.cy));
    }
    // All cells get the height of the tallest, so GetHeight can ask the first one alone and the
    // hot lines are level.
    for (auto& cell : m_cells)
        cell.rect.bottom = height;
}

CSize CMarqueeItem::MeasureCell(CDC& dc, CFontRef& font, const MarqueeCell& cell) const
{
    return cell.text.IsEmpty() ? CSize() : font.CalcTextSize(&dc, cell.text);
}

int CMarqueeItem::GetWidth() const
{
    // A line whose items had no width would count as empty, and Step would take another item on
    // each tick instead of moving.
    constexpr int EmptyWidth = 200;
    return m_cells.empty() || !m_cells.back().rect.right ? EmptyWidth : m_cells.back().rect.right;
}

int CMarqueeItem::GetHeight() const
{
    return m_cells.empty() ? 0 : m_cells.front().rect.Height();
}

int CMarqueeItem::HitTest(CPoint point) const
{
    auto found = std::ranges::find_if(m_cells, [&](auto& cell) { return cell.part && cell.rect.PtInRect(point); });
    return found == m_cells.end() ? 0 : found->part;
}

CRect CMarqueeItem::GetPartRect(int part) const
{
    auto found = std::ranges::find(m_cells, part, &MarqueeCell::part);
    return found == m_cells.end() ? CRect() : found->rect;
}

CRect CMarqueeItem::GetHotLine(int part) const
{
    auto line = GetPartRect(part);
    line.top = line.bottom - 1;
    return line;
}

void CMarqueeItem::Draw(const MarqueeCanvas& canvas, CPoint corner, int hotPart) const
{
    for (auto& cell : m_cells) {
        auto place = cell.rect + corner;
        if (!cell.text.IsEmpty() && canvas.dc.RectVisible(place))
            DrawCell(canvas, cell, place);
    }
    if (hotPart)
        canvas.dc.FillSolidRect(GetHotLine(hotPart) + corner, canvas.colors.GetColor(ColorPlain));
}

void CMarqueeItem::DrawCell(const MarqueeCanvas& canvas, const MarqueeCell& cell, CRect place) const
{
    DrawCellText(canvas, cell, place, canvas.colors.GetColor(cell.color));
}

void CMarqueeItem::DrawCellText(const MarqueeCanvas& canvas, const MarqueeCell& cell, CRect place, COLORREF color)
{
    auto* font = canvas.fonts.Get(cell.font);
    CContextObjHandler<CFont> selected(&canvas.dc, font ? font->GetFont() : nullptr);
    CColorText textColor(&canvas.dc, color);
    auto oldMode = canvas.dc.SetBkMode(TRANSPARENT);
    canvas.dc.DrawText(cell.text, place, DT_SINGLELINE | DT_CENTER | DT_VCENTER | DT_NOPREFIX | DT_NOCLIP);
    canvas.dc.SetBkMode(oldMode);
}
