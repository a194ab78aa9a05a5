#include "ui/grid/Grid.h"

// Whoever is notified may end the grid.

const GridNotify* AsGridNotify(WPARAM wParam, LPARAM lParam)
{
    if (wParam < GridHeaderClicked || wParam > GridBorderDoubleClicked || !lParam)
        return nullptr;
    auto* notify = reinterpret_cast<const GridNotify*>(lParam);
    return dynamic_cast<CGrid*>(CWnd::FromHandlePermanent(notify->grid)) ? notify : nullptr;
}

bool CGrid::Notify(GridNotifyCode code, int first, int second)
{
    if (code != GridRowClicked)
        NoteScrolledByUser(); // he sorts the rows, or sizes a column
    GridNotify notify { GetSafeHwnd(), first, second };
    ::SendMessage(::GetParent(notify.grid), WM_NOTIFY, code, reinterpret_cast<LPARAM>(&notify));
    return ::IsWindow(notify.grid);
}

void CGrid::NotifyResizeBegin(int)
{
    Notify(GridResizing, GetDlgCtrlID(), 1);
}

void CGrid::NotifyResizeEnd(int)
{
    Notify(GridResizing, GetDlgCtrlID(), 0);
}

void CGrid::CaptureMouse()
{
    if (!std::exchange(m_isMouseCaptured, true))
        SetCapture();
}

void CGrid::ReleaseMouse()
{
    if (std::exchange(m_isMouseCaptured, false))
        ReleaseCapture();
}

BOOL CGrid::OnSetCursor(CWnd*, UINT, UINT)
{
    SetCursor(LoadCursor(BorderHitTest(GetMousePoint()) ? IDC_SIZEWE : IDC_ARROW));
    return TRUE;
}

CPoint CGrid::GetMousePoint() const
{
    CPoint point;
    GetCursorPos(&point);
    ScreenToClient(&point);
    return point;
}

SeenPlaces::Places CGrid::ListRowPlaces() const
{
    SeenPlaces::Places places;
    auto bands = GetRowBands();
    for (int row = 0; row < bands.count; ++row) {
        if (auto name = GetRowName(row); !name.IsEmpty())
            places.push_back({ name, bands.RectOf(row).top, bands.RectOf(row).bottom });
    }
    return places;
}

SeenPlaces::Places CGrid::ListColumnPlaces() const
{
    SeenPlaces::Places places;
    for (auto& column : m_columns.all) {
        if (column.inView)
            places.push_back({ column.title, column.rect.left, column.rect.right }); // it may turn to its next field
    }
    return places;
}

void CGrid::NoteSight()
{
    bool isMovedByUser = std::exchange(m_isScrolledByUser, false);
    m_seenRows.Show(ListRowPlaces(), isMovedByUser);
    m_seenColumns.Show(ListColumnPlaces(), isMovedByUser);
    NoteRowsSeen(isMovedByUser);
}

LRESULT CGrid::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    CPoint point(lParam);
    bool isMenu = message == WM_CONTEXTMENU && point != CPoint(-1, -1); // not by the keyboard
    if (isMenu)
        ScreenToClient(&point);
    bool isPress = (message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK) && !PointInHeader(point);
    if (!isMenu && !isPress)
        return CWnd::WindowProc(message, wParam, lParam);
    auto x = m_seenColumns.Follow(point.x, ListColumnPlaces()), y = m_seenRows.Follow(point.y, ListRowPlaces());
    if (!x || !y)
        return TellGone(*this, point), 0;
    point = { *x, *y };
    if (isMenu)
        ClientToScreen(&point);
    return CWnd::WindowProc(message, wParam, MAKELPARAM(point.x, point.y));
}

void CGrid::OnLButtonDown(UINT, CPoint point)
{
    if (auto border = BorderHitTest(point); border && m_isResizeEnabled) {
        CaptureMouse();
        SetCursor(LoadCursor(IDC_SIZEWE));
        m_resizeColumn = *border;
        m_isResizeActive = true;
        NotifyResizeBegin(*border);
    } else if (auto column = HeaderHitTest(point)) {
        CaptureMouse();
        m_pressedColumn = *column;
        m_columns[*column].pressed = m_isHeaderPressed = true;
        InvalidateRect(GetColumnRect(*column));
    } else if (auto cell = HitTest(point))
        Notify(GridRowClicked, GetDlgCtrlID(), cell->row);
    else
        Notify(GridRowClicked, 0, -1);
}

void CGrid::OnMouseMove(UINT flags, CPoint point)
{
    if (flags == MK_LBUTTON && m_isResizeActive && m_columns.Has(m_resizeColumn))
        DrawResizeTracker(std::max(point.x, GetColumnRect(m_resizeColumn).left + GridColumns::MinimumWidth), point.y);
}

void CGrid::OnLButtonUp(UINT, CPoint point)
{
    ReleaseMouse();
    if (m_resizeColumn >= 0)
        FinishResize(point.x);
    else
        FinishHeaderPress(point);
}

void CGrid::OnLButtonDblClk(UINT, CPoint point)
{
    if (auto border = BorderHitTest(point))
        Notify(GridBorderDoubleClicked, GetDlgCtrlID(), *border);
}

void CGrid::OnCancelMode()
{
    ReleaseMouse();
    ReleaseHeaderPress();
    if (m_resizeColumn >= 0)
        EndResize();
}

void CGrid::EndResize()
{
    HideTracker();
    m_isResizeActive = false;
    NotifyResizeEnd(std::exchange(m_resizeColumn, -1));
}

void CGrid::FinishResize(int x)
{
    auto column = m_resizeColumn;
    auto width = std::max<int>(x - GetColumnRect(column).left, GridColumns::MinimumWidth);
    WindowGuard alive(this);
    EndResize();
    if (alive && m_columns.Has(column) && Notify(GridColumnResized, width, column))
        InvalidateHeader();
}

void CGrid::FinishHeaderPress(CPoint point)
{
    if (!m_columns.Has(m_pressedColumn) || !std::exchange(m_columns[m_pressedColumn].pressed, false))
        return;
    auto cell = GetColumnRect(m_pressedColumn);
    InvalidateRect(&cell);
    if (cell.PtInRect(point))
        Notify(GridHeaderClicked, GetDlgCtrlID(), m_pressedColumn);
}

void CGrid::ReleaseHeaderPress()
{
    if (m_columns.Has(m_pressedColumn) && std::exchange(m_columns[m_pressedColumn].pressed, false))
        InvalidateRect(GetColumnRect(m_pressedColumn));
    m_pressedColumn = -1;
    m_isHeaderPressed = false;
}
