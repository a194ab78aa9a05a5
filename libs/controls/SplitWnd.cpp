#include "libs/controls/SplitWnd.h"

#include <numeric>

IMPLEMENT_DYNCREATE(CQOSplitWnd, CWnd)

BEGIN_MESSAGE_MAP(CQOSplitWnd, CWnd)
ON_WM_DESTROY()
ON_WM_SIZE()
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SETCURSOR()
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
END_MESSAGE_MAP()

BOOL CQOSplitWnd::PreCreateWindow(CREATESTRUCT& create)
{
    create.style |= WS_CLIPCHILDREN;
    return CWnd::PreCreateWindow(create);
}

void CQOSplitWnd::OnDestroy()
{
    CWnd::OnDestroy();
    m_paneWindows.clear();
}

// ---- Panes ------------------------------------------------------------------------------------------------------

BOOL CQOSplitWnd::CreatePaneWindow(int index, const RECT& rect, UINT id, void* param)
{
    auto* object = m_paneClass ? m_paneClass->CreateObject() : nullptr;
    auto* pane = object && object->IsKindOf(RUNTIME_CLASS(CWnd)) ? static_cast<CWnd*>(object) : nullptr;
    if (!pane || !pane->Create(nullptr, "", WS_CHILD | WS_CLIPCHILDREN, rect, this, id, param))
        return FALSE;
    m_paneWindows.insert(m_paneWindows.begin() + std::clamp(index, 0, GetPaneWndCount()), *pane);
    return TRUE;
}

UINT CQOSplitWnd::GetNextPaneID() const
{
    UINT id = AFX_IDW_PANE_FIRST;
    while (GetDlgItem(static_cast<int>(id)))
        ++id;
    return id;
}

int CQOSplitWnd::GetPaneIndex(const CWnd* pane) const
{
    auto found = std::ranges::find(m_paneWindows, pane ? pane->GetSafeHwnd() : nullptr);
    return found == m_paneWindows.end() ? -1 : static_cast<int>(found - m_paneWindows.begin());
}

CWnd* CQOSplitWnd::GetPaneWnd(int index) const
{
    return index >= 0 && index < GetPaneWndCount() ? CWnd::FromHandle(m_paneWindows[index]) : nullptr;
}

void CQOSplitWnd::DestroyPane(int index)
{
    auto* pane = GetPaneWnd(index);
    m_paneWindows.erase(m_paneWindows.begin() + index);
    if (pane)
        pane->DestroyWindow();
}

BOOL CQOSplitWnd::Merge(CWnd* pane, int type)
{
    int index = GetPaneIndex(pane);
    auto taken = index < 0 ? std::vector<int> {} : m_area.Absorb(index, type);
    if (taken.empty())
        return FALSE;
    for (auto other = taken.rbegin(); other != taken.rend(); ++other)
        DestroyPane(*other);
    PlacePanes();
    SaveLastArea();
    OnAction(SplitActionMerged);
    return TRUE;
}

BOOL CQOSplitWnd::DeletePane(CWnd* pane)
{
    int index = GetPaneIndex(pane);
    if (index < 0 || !m_area.Remove(index))
        return FALSE;
    DestroyPane(index);
    PlacePanes();
    SaveLastArea();
    OnAction(SplitActionMerged);
    return TRUE;
}

void CQOSplitWnd::PlacePanes()
{
    for (int index = 0; index < std::min(GetPaneWndCount(), m_area.GetPaneCount()); ++index) {
        auto& rect = m_area.GetPaneRect(index);
        if (auto* pane = GetPaneWnd(index))
            pane->SetWindowPos(nullptr, rect.left, rect.top, std::max(0, rect.Width()), std::max(0, rect.Height()),
                SWP_NOZORDER | SWP_NOACTIVATE);
    }
    Invalidate(FALSE);
}

void CQOSplitWnd::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    CSize size { width, height };
    auto least = CalcMinSize();
    if (m_area.GetPaneCount() == 0 || type == SIZE_MINIMIZED || size == m_area.GetAreaSize() || width < least.cx
        || height < least.cy)
        return;
    if (m_lastArea.GetPaneCount() == m_area.GetPaneCount())
        RestoreLastArea();
    m_area.ScaleTo(size);
    PlacePanes();
    OnAction(SplitActionResized);
}

// ---- Drawing ----------------------------------------------------------------------------------------------------

void CQOSplitWnd::SetBarColor(COLORREF color)
{
    m_barColor = color;
    if (m_hWnd)
        Invalidate(FALSE);
}

void CQOSplitWnd::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    dc.FillSolidRect(client, m_barColor);
    for (int index = 0; index < std::min(GetPaneWndCount(), m_area.GetPaneCount()); ++index)
        OnDrawPaneBorder(&dc, GetPaneWnd(index), m_area.GetPaneRect(index));
}

// ---- Dragging ---------------------------------------------------------------------------------------------------

BOOL CQOSplitWnd::OnSetCursor(CWnd* window, UINT hitTest, UINT message)
{
    CPoint point;
    ::GetCursorPos(&point);
    ScreenToClient(&point);
    auto bar = window == this ? m_area.FindBar(point) : std::nullopt;
    if (!bar)
        return CWnd::OnSetCursor(window, hitTest, message);
    ::SetCursor(LoadCursor(bar->isVertical ? IDC_SIZEWE : IDC_SIZENS));
    return TRUE;
}

void CQOSplitWnd::OnLButtonDown(UINT, CPoint point)
{
    auto bar = m_area.FindBar(point);
    if (!bar)
        return;
    SaveLastArea();
    m_bar = *bar;
    m_grip = (bar->isVertical ? point.x : point.y) - bar->position;
    m_isTracking = TRUE;
    SetCapture();
}

void CQOSplitWnd::OnMouseMove(UINT, CPoint point)
{
    if (!m_isTracking)
        return;
    int before = m_bar.position;
    if (m_area.MoveBar(m_bar, (m_bar.isVertical ? point.x : point.y) - m_grip, GetDragLimit()) != before)
        PlacePanes();
}

void CQOSplitWnd::OnLButtonUp(UINT, CPoint)
{
    if (!std::exchange(m_isTracking, FALSE))
        return;
    ReleaseCapture();
    WindowGuard guard(this);
    bool hasMerged = MergeAwayTooSmall();
    if (!guard)
        return;
    PlacePanes();
    SaveLastArea();
    OnAction(hasMerged ? SplitActionMerged : SplitActionBarMoved);
}

void CQOSplitWnd::OnCaptureChanged(CWnd*)
{
    // Something else took the mouse: as if the bar had not been touched.
    if (!std::exchange(m_isTracking, FALSE))
        return;
    RestoreLastArea();
    PlacePanes();
}

bool CQOSplitWnd::MergeAwayTooSmall()
{
    bool hasMerged = false;
    WindowGuard guard(this);
    for (int index = GetPaneWndCount() - 1; index >= 0 && index < m_area.GetPaneCount(); --index) {
        auto& rect = m_area.GetPaneRect(index);
        if ((m_bar.isVertical ? rect.Width() : rect.Height()) >= std::max(1, GetLeastPaneSize()))
            continue;
        auto* pane = GetPaneWnd(index);
        bool agrees = CanMergeAway(pane);
        if (!guard)
            return false;
        if (!agrees || !m_area.Remove(index)) {
            if (!hasMerged)
                RestoreLastArea();
            return hasMerged;
        }
        DestroyPane(index);
        hasMerged = true;
    }
    return hasMerged;
}
