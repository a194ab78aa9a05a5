#include "ui/grid/GridLook.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "platform/gdi/guards.h"
#include "shell/IMainFrame.h"
#include "ui/grid/FieldRoles.h"
#include "ui/grid/GridColors.h"
#include "util/Services.h"
#include "util/SysParam.h"

namespace {

// Takes its room from the right end of the rectangle.
void DrawSortMark(CDC* dc, CRect& rect, int textHeight, bool isUp, COLORREF color)
{
    CSize size((textHeight / 2) | 1, textHeight / 3);
    if (rect.Width() < size.cx)
        return;
    CColorText usesColor(dc, color);
    CDrawFunc::DrawTriangle(dc, { CPoint(rect.right - size.cx, rect.top + (rect.Height() - size.cy) / 2), size }, isUp);
    rect.right -= size.cx + GridTextMargin;
}

}

const CSysParam& GridParameters()
{
    static const CSysParam defaults;
    auto* parameters = Services().GetSysParam();
    return parameters ? *parameters : defaults;
}

bool HasRowLines()
{
    return GridParameters().GetGridLineType() == GridLinesBoth;
}

bool HasColumnLines()
{
    return HasRowLines() || GridParameters().GetGridLineType() == GridLinesVertical;
}

void DrawGridLabel(CDC* dc, CFont* font, COLORREF color, const CString& text, CRect rect, UINT align)
{
    constexpr UINT OneLine = DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS;
    if (rect.IsRectEmpty())
        return;
    CContextObjHandler<CFont> usesFont(dc, font);
    CColorText usesColor(dc, color);
    auto mode = dc->SetBkMode(TRANSPARENT);
    dc->DrawText(text, &rect, align | OneLine);
    dc->SetBkMode(mode);
}

void DrawGridHeading(CDC* dc, const CColorSet& colors, const CRect& cell, const GridHeading& heading)
{
    auto isHot = heading.isHot;
    if (isHot)
        dc->FillSolidRect(&cell, colors.GetColor(ColorHeaderHot));
    if (heading.isPressed)
        dc->Draw3dRect(&cell, colors.GetColor(ColorHeaderShadow), colors.GetColor(ColorHeaderLight));
    else
        dc->Draw3dRect(&cell, colors.GetColor(isHot ? ColorHeaderHotLight : ColorHeaderLight),
            colors.GetColor(isHot ? ColorHeaderHotShadow : ColorHeaderShadow));

    auto color = colors.GetColor(heading.isAutoSorted ? ColorAutoSorted : ColorHeaderText);
    auto rect = cell;
    rect.DeflateRect(GridTextMargin + 1, 1);
    rect.left += heading.indent;
    if (heading.sortMark != SortMarkNone)
        DrawSortMark(dc, rect, heading.font->GetHeight(), heading.sortMark != SortMarkDescending, color);
    auto widthOf = [&](const char* text) { return heading.font->CalcTextSizeCached(dc, text).cx; };
    if (heading.title.IsEmpty() || rect.Width() < widthOf("..."))
        return;
    auto isNarrow = cell.Width() < widthOf(heading.field == FieldKBar ? "K棒" : "國...");
    DrawGridLabel(dc, heading.font->GetFont(), color, isNarrow ? CString("...") : heading.title, rect,
        heading.isText ? DT_LEFT : DT_RIGHT);
}

void DrawGridLines(CDC* dc, const GridColumns& columns, const CRect& rowRect, int row, bool dividesColumns)
{
    auto across = [&](int y) { dc->FillSolidRect(rowRect.left, y, rowRect.Width(), 1, GridLineColor); };
    auto down = [&](int x) { dc->FillSolidRect(x, rowRect.top, 1, rowRect.Height(), GridLineColor); };
    if (HasRowLines()) {
        if (row == 0)
            across(rowRect.top);
        across(rowRect.bottom - 1);
    }
    if (!HasColumnLines())
        return;
    down(rowRect.left);
    down(rowRect.right - 1);
    for (auto& column : columns.all) {
        if (dividesColumns && column.inView)
            down(column.rect.right - 1);
    }
}

CRect GetInsideOfCell(const GridCell& cell, int clientRight)
{
    auto inside = cell.rect;
    if (HasRowLines())
        inside.DeflateRect(0, cell.row == 0 ? 1 : 0, 0, 1);
    if (HasColumnLines()) {
        inside.left = std::max<int>(inside.left, 1);
        inside.right = std::min<int>(inside.right, clientRight) - 1;
    }
    return inside;
}

void GridAlertMarks::Draw(CDC* dc, HWND grid, int row, const CString& symbol, CRect& textRect)
{
    auto* alerts = GetIWVSymbolAlertMgr();
    if (!alerts || textRect.Width() < textRect.Height())
        return;
    SymbolAlertMark mark { symbol, textRect };
    mark.rect.left = textRect.right - textRect.Height();
    m_marks.resize(std::max(m_marks.size(), static_cast<std::size_t>(row) + 1));
    m_areDrawn.resize(m_marks.size());
    auto& known = m_marks[row];
    if (known.symbol != mark.symbol || known.rect != mark.rect) {
        known = mark;
        m_isPublished = false;
    }
    m_areDrawn[row] = alerts->Draw(grid, dc, mark) != 0;
    if (m_areDrawn[row])
        textRect.right = mark.rect.left - GridTextMargin;
}

bool GridAlertMarks::IsOver(int row, CPoint point) const
{
    return row < std::ssize(m_areDrawn) && m_areDrawn[row] && m_marks[row].rect.PtInRect(point);
}

void GridAlertMarks::Publish(HWND grid, IMainFrame* frame)
{
    auto* alerts = GetIWVSymbolAlertMgr();
    if (!std::exchange(m_isPublished, true) && alerts && frame)
        alerts->Register(grid, m_marks, 0, frame->GetAlertInspector());
}

void GridAlertMarks::Reset(HWND grid)
{
    m_marks.clear();
    m_areDrawn.clear();
    m_isPublished = true;
    if (auto* alerts = GetIWVSymbolAlertMgr())
        alerts->Remove(grid, "");
}
