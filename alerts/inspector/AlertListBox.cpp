/*
 * Draws the inspector's rows from its own copy of their texts, in columns that the inspector sets.
 * DrawItem finds a row by its item number, so SetRows replaces the items and m_rows together. The
 * empty handler for the left button swallows clicks, and no row gets selected by them.
 */
#include "alerts/inspector/AlertListBox.h"

#include "shell/AppValues.h"
#include "ui/grid/GridLook.h"
#include "util/ColorSet.h"

BEGIN_MESSAGE_MAP(CAlertListBox, CListBox)
ON_WM_LBUTTONDOWN()
END_MESSAGE_MAP()

void CAlertListBox::SetRows(std::vector<Row> rows)
{
    m_rows = std::move(rows);
    ResetContent();
    for (auto& row : m_rows)
        AddString(row.condition);
    Invalidate();
}

void CAlertListBox::DrawItem(DRAWITEMSTRUCT* draw)
{
    auto* colors = GetColorSetOf(this);
    // itemID is unsigned, so the -1 that Windows sends for an empty list fails this test too.
    if (!colors || draw->itemID >= m_rows.size())
        return;
    auto& dc = *CDC::FromHandle(draw->hDC);
    auto& row = m_rows[draw->itemID];
    dc.FillSolidRect(&draw->rcItem, colors->GetColor(ColorPaneBack));
    auto drawText = [&](const CString& text, const CRect& column, UINT align) {
        CRect place(column.left, draw->rcItem.top, column.right, draw->rcItem.bottom);
        DrawGridLabel(&dc, GetFont(), colors->GetColor(ColorPlain), text, place, align);
    };
    drawText(row.number, m_columns.number, DT_RIGHT);
    drawText(row.time, m_columns.time, DT_RIGHT);
    drawText(row.condition, m_columns.condition, DT_LEFT);
    drawText(row.source, m_columns.source, DT_LEFT);
}
