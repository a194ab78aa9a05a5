/*
 * Draws one cell of a monitor table: its fill, its text, a triangle for the trend and an underline
 * when hot. All are placed by the measured width of the text, numbers from the right edge and
 * labels from the left.
 */
#include "alerts/monitor/MonitorCellDraw.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "platform/gdi/guards.h"
#include "ui/grid/GridLook.h"

namespace {

void DrawTriangle(CDC& dc, const MatchCell& cell, const MonitorCellLook& look, int textWidth, const CRect& rect)
{
    auto digit = static_cast<int>(look.font->CalcTextSizeCached(&dc, "8").cx), height = look.font->GetHeight();
    // With a digit 10 wide and a text of 60 ending at 200, the mark runs from 122 to 137, 3 short
    // of the text.
    CRect mark(rect.right - textWidth - digit * 9 / 5, rect.top + height / 5, 0, rect.top + height - 2);
    mark.right = mark.left + digit * 3 / 2;
    // No room is left beside the text, so the triangle is dropped.
    if (mark.left < rect.left)
        return;
    CColorText usesColor(&dc, look.color);
    CDrawFunc::DrawTriangle(&dc, mark, cell.trend > 0);
}

}

void DrawMonitorCell(CDC& dc, const CColorSet& colors, CRect rect, MatchCell cell, const MonitorCellLook& look)
{
    rect.DeflateRect(GridTextMargin, 1);
    bool hasTriangle = look.hasTriangle && cell.trend != 0;
    if (hasTriangle)
        cell.text = cell.GetTextBesideTriangle();
    auto& font = *look.font;
    auto size = look.isLabel ? font.CalcTextSizeCached(&dc, cell.text) : font.CalcValueSizeCached(&dc, cell.text);
    auto width = static_cast<int>(size.cx);
    // width stays that of the full number, so the fill and the underline then span the whole cell.
    // The triangle is left out.
    if (!look.isLabel && width > rect.Width())
        cell.text = "..."; // a part of a number would read as another number
    else if (hasTriangle)
        DrawTriangle(dc, cell, look, width, rect);
    // A negative index means no fill.
    if (cell.backColor >= 0)
        dc.FillSolidRect(std::max<int>(rect.right - width, rect.left), rect.top, std::min<int>(width, rect.Width()),
            rect.Height(), colors.GetColor(cell.backColor));
    DrawGridLabel(&dc, font.GetFont(), look.color, cell.text, rect, look.isLabel ? DT_LEFT : DT_RIGHT);
    if (look.isHot)
        dc.FillSolidRect(rect.left, rect.bottom - 1, std::min<int>(width, rect.Width()), 1, look.color);
}
