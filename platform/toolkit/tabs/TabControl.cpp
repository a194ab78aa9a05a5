/*
 * Joins the tab strip of CXTPTabManager to a real window. Paint, size and mouse messages go to the
 * manager, which places, draws and hit-tests the tabs and answers through RedrawTabs, OnItemShown
 * and OnSelectionChanged. Reposition splits the client area into strip and page, keeps the page in
 * m_page and fits the selected tab's window to it. Page windows are moved, shown and hidden here,
 * not destroyed.
 */
#include "platform/toolkit/tabs/TabControl.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/control.h"

IMPLEMENT_DYNCREATE(CXTPTabControl, CWnd)
IMPLEMENT_DYNCREATE(CXTTabCtrl, CTabCtrl)

BEGIN_MESSAGE_MAP(CXTPTabControl, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_SIZE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_CANCELMODE()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
END_MESSAGE_MAP()

BOOL CXTPTabControl::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create(nullptr, "", style, rect, parent, id);
}

BOOL CXTPTabControl::PreCreateWindow(CREATESTRUCT& create)
{
    if (!create.lpszClass)
        create.lpszClass = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    // Draw fills the whole page area, so the page windows lying on it must be clipped out.
    create.style |= WS_CLIPCHILDREN;
    return CWnd::PreCreateWindow(create);
}

CXTPTabManagerItem* CXTPTabControl::InsertItem(int index, const char* caption, HWND window, int image)
{
    if (window) {
        auto* page = CWnd::FromHandle(window);
        if (page->GetParent() != this)
            page->SetParent(this);
        // Hide before AddItem: the first tab is selected at once, and OnItemShown must have the
        // last word on its window.
        page->ShowWindow(SW_HIDE);
    }
    return AddItem(index, caption, window, image);
}

void CXTPTabControl::DeleteItem(int index)
{
    auto* item = GetItem(index);
    // Read the handle first, as the base call destroys the item. The base also clears the
    // selection before it picks a successor, so OnItemShown gets no previous tab and the window
    // has to be hidden here.
    auto window = item ? item->GetHandle() : nullptr;
    CXTPTabManager::DeleteItem(index);
    if (::IsWindow(window))
        ::ShowWindow(window, SW_HIDE);
}

void CXTPTabControl::SetPadding(CSize padding)
{
    auto& margin = GetPaintManager()->GetButtonMargin();
    margin.left = margin.right = padding.cx;
    margin.top = margin.bottom = padding.cy;
    Reposition();
}

void CXTPTabControl::Reposition()
{
    if (!m_hWnd)
        return;
    m_page = LayOut(CXTPClientRect(this));
    if (auto* item = GetSelectedItem(); item && ::IsWindow(item->GetHandle()))
        CWnd::FromHandle(item->GetHandle())->MoveWindow(m_page);
    Invalidate(FALSE);
}

void CXTPTabControl::RedrawTabs(const CRect& rect)
{
    if (m_hWnd)
        InvalidateRect(rect, FALSE);
}

void CXTPTabControl::OnItemShown(CXTPTabManagerItem* previous)
{
    auto show = [](CXTPTabManagerItem* item, int command) {
        if (item && ::IsWindow(item->GetHandle()))
            ::ShowWindow(item->GetHandle(), command);
    };
    auto* item = GetSelectedItem();
    if (item && ::IsWindow(item->GetHandle()))
        CWnd::FromHandle(item->GetHandle())->MoveWindow(m_page);
    // The new page appears before the old one goes, so the bare page area is not uncovered in
    // between.
    show(item, SW_SHOWNA);
    show(previous, SW_HIDE);
}

void CXTPTabControl::OnSelectionChanged(CXTPTabManagerItem*)
{
    if (!m_hWnd)
        return;
    NMHDR header;
    NotifyParent(m_hWnd, header, static_cast<UINT>(TCN_SELCHANGE));
}

INT_PTR CXTPTabControl::OnToolHitTest(CPoint point, TOOLINFO* info) const
{
    return PerformToolHitTest(this, point, info);
}

void CXTPTabControl::Draw(CDC* dc)
{
    if (!m_page.IsRectEmpty())
        dc->FillSolidRect(m_page, GetPaintManager()->GetColorSet().selected);
    DrawTabs(dc);
}

void CXTPTabControl::OnPaint()
{
    CPaintDC dc(this);
    Draw(&dc);
}

LRESULT CXTPTabControl::OnPrintClient(WPARAM wParam, LPARAM)
{
    Draw(CDC::FromHandle(reinterpret_cast<HDC>(wParam)));
    return 0;
}

void CXTPTabControl::OnSize(UINT, int, int)
{
    Reposition();
    EnsureVisible(GetSelectedItem());
}

void CXTPTabControl::OnLButtonDown(UINT, CPoint point)
{
    WindowGuard alive(this);
    // The click can run handlers that destroy the window, so the capture is taken only if it still
    // exists.
    if (PerformMouseDown(point) && alive)
        SetCapture();
}

void CXTPTabControl::OnLButtonUp(UINT, CPoint point)
{
    if (::GetCapture() == m_hWnd)
        ReleaseCapture();
    PerformMouseUp(point);
}

void CXTPTabControl::OnMouseMove(UINT, CPoint point)
{
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    TrackMouseEvent(&track);
    PerformMouseMove(point);
}

void CXTPTabControl::OnMouseLeave()
{
    PerformMouseLeave();
}

void CXTPTabControl::OnCancelMode()
{
    // Stands for a release away from the buttons: the press ends without its action.
    PerformMouseUp({ -1, -1 });
    CWnd::OnCancelMode();
}
