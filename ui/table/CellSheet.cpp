/*
 * Collects texts and figures as items with a rectangle each, then draws them, compares them with
 * those of an earlier sheet or searches them for a field. The Add methods end in Append, which
 * applies the limits of the area; AddMarked also puts empty placeholders straight into the list.
 * Drawing follows the order of adding, so a fill has to be added before the text that stands on
 * it. FindChanges pairs items by index, so two sheets have to be laid out in the same order to
 * give small areas to repaint.
 */
#include "ui/table/CellSheet.h"

#include "libs/controls/DrawFunc.h"
#include "libs/market/Fields.h"
#include "platform/gdi/guards.h"

namespace {

// Items keep a color number that is looked up only while drawing. New colors behind the same
// numbers therefore leave the items equal, and FindChanges doesn't report them.
COLORREF ColorOf(const CellPainter& painter, const CellSheet::Item& item)
{
    return painter.GetColors().GetColor(item.cell.color);
}

void DrawDirection(CellPainter& painter, const CellSheet::Item& item)
{
    auto& rect = item.rect;
    int width = rect.Width() - 1, row = rect.Height();
    if (item.values[0] == MarkedCell::Even)
        CDrawFunc::DrawEven(painter.GetDC(), ColorOf(painter, item), rect.left + 1, rect.top, width, row / 3, row);
    else {
        CDrawFunc::DrawArrow(painter.GetDC(), item.values[0] == MarkedCell::Rising, ColorOf(painter, item),
            rect.left + 1, rect.top, width, row * 3 / 5, row);
    }
}

void DrawChangeTriangle(CellPainter& painter, const CellSheet::Item& item)
{
    CColorText color(painter.GetDC(), ColorOf(painter, item));
    CDrawFunc::DrawTriangle(painter.GetDC(), item.rect, item.values[0]);
}

void DrawBar(CellPainter& painter, const CellSheet::Item& item)
{
    auto [length, kind] = item.values;
    if (length > 0) {
        CBar::DrawBar(painter.GetDC(), item.rect, static_cast<UINT>(item.rect.Width()), static_cast<UINT>(length),
            ColorOf(painter, item), kind);
    }
}

void DrawFill(CellPainter& painter, const CellSheet::Item& item)
{
    painter.Fill(item.rect, item.cell.color);
}

void DrawFrame(CellPainter& painter, const CellSheet::Item& item)
{
    painter.GetDC()->Draw3dRect(item.rect, ColorOf(painter, item), ColorOf(painter, item));
}

}

CellSheet::CellSheet(const CellMetrics& metrics, const CRect& area)
    : CellMetrics(metrics)
    , m_area(area)
{
    constexpr std::size_t UsualCount = 96;
    m_items.reserve(UsualCount);
}

// One digit's width for whichever mark, so the text before it doesn't shift when the mark changes.
int CellSheet::GetMarkWidth() const
{
    return GetWidth(ValueCell { "0" });
}

int CellSheet::GetWidth(const MarkedCell& cell) const
{
    return GetWidth(cell.value) + (cell.mark ? GetMarkWidth() : 0) + (cell.change ? GetTriangleSide() + 2 : 0);
}

// The right edge is cut first, so a rectangle that starts beyond the area becomes empty. Text lost
// that way is remembered for HasCutText; a figure has no text and is dropped silently, as is
// anything too high or too low.
void CellSheet::Append(Item item)
{
    item.rect.right = std::min(item.rect.right, m_area.right);
    if (!Fits(item.rect))
        return;
    if (!item.rect.IsRectEmpty())
        m_items.push_back(std::move(item));
    else if (!item.cell.text.IsEmpty())
        m_hasLostText = true;
}

void CellSheet::Add(ValueCell cell, const CRect& rect)
{
    Append({ rect, std::move(cell) });
}

// Marks keep their places in the list also while there are none, so that the items behind them still compare equal.
void CellSheet::AddMarked(const MarkedCell& cell, CRect rect)
{
    if (!Fits(rect))
        return;
    rect.right = std::min(rect.right, m_area.right);
    auto count = m_items.size();
    // The triangle is tried only when no mark was placed, so at most one item comes before the
    // value.
    if (int left = rect.right - GetMarkWidth(); cell.mark && left >= rect.left) {
        AddMark(cell.mark, cell.markColor, { left, rect.top, rect.right, rect.bottom });
        rect.right = left;
    } else if (cell.change != 0) {
        int side = GetTriangleSide();
        // Leaves 2 pixels between the triangle and a value that ends at the right edge: with the
        // edge at 200, a text of 40 and a side of 9, the triangle spans 149 to 158 and the text
        // starts at 160.
        CPoint corner(rect.right - GetWidth(cell), rect.CenterPoint().y - side / 2);
        if (corner.x >= rect.left)
            AddFigure(DrawChangeTriangle, { corner, CSize(side, side) }, cell.value.color, { cell.change > 0 });
    }
    // Appends an empty item if neither mark nor triangle was added, and changes nothing if one
    // was. The value thus stands at index count + 1.
    m_items.resize(count + 1);
    Add(cell.value, rect);
}

void CellSheet::AddMark(char mark, int letterColor, const CRect& rect)
{
    if (mark == MarkedCell::Rising || mark == MarkedCell::Falling)
        AddFigure(DrawDirection, rect, mark == MarkedCell::Rising ? ColorUp : ColorDown, { mark });
    else if (mark == MarkedCell::Even)
        AddFigure(DrawDirection, rect, ColorValue, { mark });
    else if (mark != MarkedCell::NoMark)
        Add({ CString(mark), letterColor }, rect);
}

void CellSheet::AddBar(const CRect& row, int size, int largest, int color, BarKind kind)
{
    // 64 bits keep width times size from overflowing. A size of 50 against 200 in a row of 120
    // gives 30 pixels; a tiny positive size still gives 1. With 0 the item is added all the same
    // but draws nothing, which keeps the indexes steady.
    int length
        = size > 0 && largest > 0 ? std::max(static_cast<int>(std::int64_t { row.Width() } * size / largest), 1) : 0;
    // The whole row is tested, since the bar is lower and could still fit where its row doesn't.
    if (Fits(row))
        AddFigure(DrawBar, { row.left, row.top + 2, row.right, row.bottom - 2 }, color, { length, kind });
}

void CellSheet::AddFill(const CRect& rect, int color)
{
    AddFigure(DrawFill, rect, color);
}

void CellSheet::AddFrame(const CRect& rect, int color)
{
    AddFigure(DrawFrame, rect, color);
}

void CellSheet::AddFigure(Figure figure, const CRect& rect, int color, std::array<int, 2> values)
{
    Append({ rect, { .color = color }, figure, values });
}

void CellSheet::Draw(CellPainter& painter) const
{
    for (auto& item : m_items) {
        auto reach = item.rect;
        reach.InflateRect(1, 1); // a glyph may stand a little over
        if (item.rect.IsRectEmpty() || !painter.GetDC()->RectVisible(reach))
            continue;
        if (item.figure)
            item.figure(painter, item);
        else
            painter.Draw(item.cell, item.rect);
    }
}

std::vector<CRect> CellSheet::FindChanges(const CellSheet& before) const
{
    // A different count means that indexes no longer match, so the whole area is repainted, with
    // the extra pixel at the bottom that Fits allows.
    if (m_items.size() != before.m_items.size())
        return { CRect(m_area.left, m_area.top, m_area.right, m_area.bottom + 1) };
    std::vector<CRect> changes;
    for (std::size_t index = 0; index < m_items.size(); ++index) {
        // The union covers both the place to erase and the place to draw. An empty placeholder
        // adds nothing to it.
        if (m_items[index] != before.m_items[index])
            changes.emplace_back().UnionRect(m_items[index].rect, before.m_items[index].rect);
    }
    return changes;
}

int CellSheet::FindField(CPoint point) const
{
    // Where rectangles overlap, the item added first wins. PtInRect leaves out the right and
    // bottom edges, so touching cells don't both match.
    auto found
        = std::ranges::find_if(m_items, [&](auto& item) { return item.cell.field && item.rect.PtInRect(point); });
    return found == m_items.end() ? 0 : found->cell.field;
}

bool CellSheet::HasCutText() const
{
    return m_hasLostText || std::ranges::any_of(m_items, [&](auto& item) {
        return !item.figure && GetWidth(item.cell) > item.rect.Width();
    });
}

char GetDeferralMark(int deferral)
{
    return deferral == market::DeferralRising ? MarkedCell::Rising
        : deferral == market::DeferralFalling ? MarkedCell::Falling
                                              : MarkedCell::NoMark;
}
