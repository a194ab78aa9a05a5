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

void CGrid::NoteSight()
{
    Sight sight;
    for (int row = 0; row < GetVisibleRowCount(); ++row)
        sight.rows.push_back(GetRowName(row));
    for (auto& column : m_columns.all)
        sight.columns.push_back({ column.title, column.inView ? column.rect : CRect() });
    m_sight.Show(std::move(sight));
    bool isMovedByUser = std::exchange(m_isScrolledByUser, false);
    if (isMovedByUser)
        m_sight.Settle();
    NoteRowsSeen(isMovedByUser);
}

bool CGrid::WasColumnSeen(int column, int x) const
{
    auto& columns = m_sight.GetSeen().columns;
    if (columns.empty()) // nothing stood there before
        return true;
    return column < std::ssize(columns) && columns[column].title == m_columns[column].title
        && x >= columns[column].rect.left && x < columns[column].rect.right;
}

bool CGrid::WasSeen(CPoint point) const
{
    auto cell = HitTest(point);
    auto name = cell ? GetRowName(cell->row) : CString();
    auto& [rows, columns] = m_sight.GetSeen();
    if (name.IsEmpty() || columns.empty())
        return true;
    return cell->row < std::ssize(rows) && rows[cell->row] == name && WasColumnSeen(cell->column, point.x);
}

// A live order may just have moved the rows, a longer text the columns, or a column has turned to its next field: then
// the press was meant for another cell.
LRESULT CGrid::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_LBUTTONDOWN)
        m_pressLostAt = WasSeen(CPoint(lParam)) ? 0 : GetSteadyTime();
    if ((message == WM_LBUTTONDOWN || message == WM_LBUTTONDBLCLK) && m_pressLostAt)
        return 0;
    if (CPoint point(lParam); message == WM_CONTEXTMENU && point != CPoint(-1, -1)) { // not by the keyboard
        ScreenToClient(&point);
        auto header = HeaderHitTest(point); // whose menu deletes its column
        if (!WasSeen(point) || (header && !WasColumnSeen(*header, point.x)))
            return 0;
    }
    return CWnd::WindowProc(message, wParam, lParam);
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
