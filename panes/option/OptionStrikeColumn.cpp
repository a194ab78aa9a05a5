/*
 * Draws the column of strikes between calls and puts and finds which part of it the mouse is on.
 * SetLines supplies the lines and says which sides have marks; GetRect derives from that where the
 * text and the marks lie, and drawing, hit testing and invalidating all rely on it, so that they
 * agree. Lines without text have no rectangle, so they are neither drawn nor hit.
 */
#include "panes/option/OptionStrikeColumn.h"

#include "libs/controls/FontRef.h"
#include "ui/grid/GridColors.h"

namespace {

constexpr int EvenStrikeColor = 212, OddStrikeColor = 213, AtTheMoneyColor = 466;

// A triangle of pixel columns, half as wide as it is high.
void DrawPointer(CDC& dc, const CRect& rect, bool pointsLeft, COLORREF color)
{
    // In a rectangle 10 wide and 20 high half is 7, which gives columns 1, 3 and so on up to 13
    // pixels high. In a very small one it is 0 or less and nothing is drawn.
    int half = std::min(rect.Height(), 2 * rect.Width()) / 2 - 3;
    auto centre = rect.CenterPoint();
    for (int step = 0; step < half; ++step) {
        // Step 0 is the tip; the columns grow away from it, to the right for a pointer to the
        // left.
        int x = pointsLeft ? centre.x - half / 2 + step : centre.x + half / 2 - step;
        dc.FillSolidRect(x, centre.y - step, 1, 2 * step + 1, color);
    }
}

}

void COptionStrikeColumn::SetLines(std::vector<Line> lines, int markWidth, bool hasCallMarks, bool hasPutMarks)
{
    m_lines = std::move(lines);
    m_markWidth = markWidth;
    m_hasCallMarks = hasCallMarks;
    m_hasPutMarks = hasPutMarks;
    // With fewer lines than before, the hot or pressed part may lie beyond the end and is then
    // forgotten.
    for (auto* hit : { &m_hot, &m_pressed })
        if (hit->line >= GetLineCount())
            *hit = {};
}

CRect COptionStrikeColumn::GetRect(Hit hit) const
{
    if (hit.line < 0 || hit.line >= GetLineCount() || m_lines[hit.line].text.IsEmpty())
        return {};
    auto rect = m_lines[hit.line].cell;
    // Without puts the calls stand on the right.
    bool isCallMarkRight = m_hasCallMarks && !m_hasPutMarks;
    // For a cell from 0 to 60 and marks of 10, the text gets 10 to 50 with both marks and 0 to 50
    // with one, whichever side it belongs to.
    int left = rect.left + (m_hasCallMarks && !isCallMarkRight ? m_markWidth : 0);
    int right = rect.right - (m_hasPutMarks || isCallMarkRight ? m_markWidth : 0);
    switch (hit.part) {
    case Cell:
        return { left, rect.top, right, rect.bottom };
    case CallMark:
        if (!m_hasCallMarks)
            return {};
        return isCallMarkRight ? CRect(right, rect.top, rect.right, rect.bottom)
                               : CRect(rect.left, rect.top, left, rect.bottom);
    case PutMark:
        return m_hasPutMarks ? CRect(right, rect.top, rect.right, rect.bottom) : CRect();
    default:
        return {};
    }
}

COptionStrikeColumn::Hit COptionStrikeColumn::HitTest(CPoint point) const
{
    // The parts of a cell do not overlap, so the order of testing does not affect the result.
    for (int line = 0; line < GetLineCount(); ++line)
        for (auto part : { Cell, CallMark, PutMark })
            if (GetRect({ part, line }).PtInRect(point))
                return { part, line };
    return {};
}

void COptionStrikeColumn::Change(CWnd& pane, Hit& which, Hit hit)
{
    if (which == hit)
        return;
    // The exchange stores the new hit and hands back the old one, so both places are repainted:
    // one loses its frame, the other gains it.
    for (auto changed : { std::exchange(which, hit), hit })
        if (auto rect = GetRect(changed); !rect.IsRectEmpty())
            pane.InvalidateRect(rect, FALSE);
}

void COptionStrikeColumn::Draw(CDC& dc, const CColorSet& colors, CFontRef& font) const
{
    CContextObjHandler selectedFont(&dc, font.GetFont());
    auto mode = dc.SetBkMode(TRANSPARENT);
    for (int index = 0; auto& line : m_lines) {
        if (!line.text.IsEmpty()) {
            // The stripes follow the line number, and blank lines count too, so a line's shade
            // does not depend on whether those above it have text.
            dc.FillSolidRect(line.cell, colors.GetColor(index % 2 ? OddStrikeColor : EvenStrikeColor));
            CColorText textColor(&dc, colors.GetColor(line.isAtTheMoney ? AtTheMoneyColor : int(ColorPlain)));
            auto rect = GetRect({ Cell, index });
            dc.DrawText(line.text, rect, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
            for (auto part : { CallMark, PutMark })
                DrawMark(dc, colors, { part, index });
        }
        ++index;
    }
    dc.SetBkMode(mode);

    auto light = colors.GetColor(ColorHeaderLight), shadow = colors.GetColor(ColorHeaderShadow);
    // A pressed part takes precedence over a hot one, so at most one frame is drawn. Swapping
    // light and shadow makes it look sunken.
    bool isPressed = m_pressed.part != None;
    if (auto rect = GetRect(isPressed ? m_pressed : m_hot); !rect.IsRectEmpty()) {
        rect.DeflateRect(1, 1);
        dc.Draw3dRect(rect, isPressed ? shadow : light, isPressed ? light : shadow);
    }
}

void COptionStrikeColumn::DrawMark(CDC& dc, const CColorSet& colors, Hit hit) const
{
    // The call mark points left only while puts are marked too; alone it stands on the right and
    // points that way.
    if (auto rect = GetRect(hit); !rect.IsRectEmpty())
        DrawPointer(dc, rect, hit.part == CallMark && m_hasPutMarks, colors.GetColor(ColorPlain));
}
