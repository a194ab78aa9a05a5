/*
 * Shows a grid of push buttons in one window, without a child window for each. Every position
 * comes from the cell's index: painting and hit testing share GetCellRect, so what is drawn is
 * what can be clicked. The mouse handlers keep the hot and the pressed cell, -1 for none, and Tell
 * reports finished clicks to the parent.
 */
#include "unplaced/GridButtonCtrl.h"

#include "platform/win/adapt.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CGridButtonCtrl, CWnd)

BEGIN_MESSAGE_MAP(CGridButtonCtrl, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_RBUTTONUP()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

BOOL CGridButtonCtrl::Init(int columns, int cells)
{
    // At least one column is a rule of the class, since the layout divides by m_columns.
    if (columns < 1 || cells < 0)
        return FALSE;
    m_columns = columns;
    m_cells.assign(static_cast<std::size_t>(cells), {});
    if (m_hWnd)
        Invalidate(FALSE);
    return TRUE;
}

void CGridButtonCtrl::Term()
{
    m_cells.clear();
    m_hot = m_pressed = -1;
}

// Measures a Chinese character on the screen's device context, so it also works outside painting.
// The result is cut to whole pixels: a text 16 high gives 25.
int CGridButtonCtrl::GetRowHeight() const
{
    constexpr double HeightRatio = 1.6;
    CClientDC dc(nullptr);
    CContextObjHandler font(&dc, GetFont() ? GetFont() : &theme::GetDefaultFont());
    return static_cast<int>(dc.GetTextExtent("國").cy * HeightRatio);
}

int CGridButtonCtrl::GetNeededHeight() const
{
    // Rounds up to full rows: 7 cells in 3 columns make (7 + 2) / 3 = 3 rows.
    return (GetCellCount() + m_columns - 1) / m_columns * GetRowHeight();
}

CRect CGridButtonCtrl::GetCellRect(int cell) const
{
    CRect client;
    GetClientRect(client);
    int row = cell / m_columns, column = cell % m_columns, height = GetRowHeight();
    // Multiplying before dividing spreads the remainder and lets neighbors share an edge: 100
    // pixels in 3 columns give edges at 0, 33, 66 and 100.
    return { client.Width() * column / m_columns, row * height, client.Width() * (column + 1) / m_columns,
        (row + 1) * height };
}

int CGridButtonCtrl::HitTest(CPoint point) const
{
    for (int cell = 0; cell < GetCellCount(); ++cell) {
        // DrawCell shows nothing for an empty cell, so it must not react to the mouse either.
        if (GetCellRect(cell).PtInRect(point) && !m_cells[cell].IsEmpty())
            return cell;
    }
    return -1;
}

void CGridButtonCtrl::DrawCell(CDC& dc, int cell, const CRect& rect, bool isHot, bool isPressed)
{
    auto& text = m_cells[cell];
    if (text.IsEmpty())
        return;
    CRect face = rect;
    face.DeflateRect(1, 1);
    theme::DrawPushButton(dc, face, { .isHot = isHot, .isPressed = isPressed });
    face.DeflateRect(3, 0);
    dc.DrawText(text, face, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX | DT_END_ELLIPSIS);
}

void CGridButtonCtrl::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    // Fills the whole client area, because OnEraseBkgnd erases nothing.
    dc.FillSolidRect(client, theme::Adapt(theme::Face));
    dc.SetTextColor(theme::Adapt(theme::Text));
    dc.SetBkMode(TRANSPARENT);
    CContextObjHandler font(&dc, GetFont() ? GetFont() : &theme::GetDefaultFont());
    for (int cell = 0; cell < GetCellCount(); ++cell)
        DrawCell(dc, cell, GetCellRect(cell), cell == m_hot, cell == m_pressed);
}

void CGridButtonCtrl::Tell(int kind, int cell)
{
    // Sent, not posted: the parent has handled the click when this returns. Kind 2 on cell 5
    // travels as 0x00050002.
    if (auto* parent = GetParent())
        parent->SendMessage(WM_GRIDBUTTON_CLICKED, static_cast<WPARAM>(MAKELONG(kind, cell)));
}

void CGridButtonCtrl::OnLButtonDown(UINT, CPoint point)
{
    m_pressed = HitTest(point);
    Invalidate(FALSE);
}

void CGridButtonCtrl::OnLButtonUp(UINT, CPoint point)
{
    // Cleared before the parent is told, so that its handler finds no button pressed.
    int pressed = std::exchange(m_pressed, -1);
    Invalidate(FALSE);
    // A click counts only if it ends on the cell where it began; dragging to another cell cancels
    // it.
    if (pressed >= 0 && pressed == HitTest(point))
        Tell(0, pressed);
}

void CGridButtonCtrl::OnRButtonUp(UINT, CPoint point)
{
    if (int cell = HitTest(point); cell >= 0)
        Tell(2, cell);
}

void CGridButtonCtrl::OnMouseMove(UINT, CPoint point)
{
    if (std::exchange(m_hot, HitTest(point)) == m_hot)
        return;
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&track);
    Invalidate(FALSE);
}

void CGridButtonCtrl::OnMouseLeave()
{
    // Leaving also drops the pressed cell, so a release after coming back tells nothing.
    m_hot = m_pressed = -1;
    Invalidate(FALSE);
}
