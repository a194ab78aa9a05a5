/*
 * Gives a container taken out of the layout a window of its own. The window fits the container
 * into its client area less a narrow frame, turns hits on that frame into sizing codes, and passes
 * caption buttons and closing on to the manager. m_manager must be set before CreateFor, which
 * takes the owner window from it.
 */
#include "platform/toolkit/docking/MiniWnd.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/docking/PaneManager.h"

IMPLEMENT_DYNCREATE(CXTPDockingPaneMiniWnd, CWnd)
IMPLEMENT_DYNCREATE(CXTPDockingPaneAutoHidePanel, CWnd)

BEGIN_MESSAGE_MAP(CXTPDockingPaneMiniWnd, CWnd)
ON_WM_PAINT()
ON_WM_SIZE()
ON_WM_SETFOCUS()
ON_WM_NCHITTEST()
ON_WM_CLOSE()
END_MESSAGE_MAP()

namespace {

constexpr int MiniFrameWidth = 3;
constexpr int CornerReach = 12;

}

CXTPDockingPaneMiniWnd::~CXTPDockingPaneMiniWnd()
{
    if (m_manager)
        m_manager->Forget(this);
}

BOOL CXTPDockingPaneMiniWnd::CreateFor(CXTPDockingPaneTabbedContainer* container, const CRect& onScreen)
{
    // Set before CreateEx, so that messages sent during creation already find the container.
    m_container = container;
    auto* site = m_manager->GetSite();
    const char* name = AfxRegisterWndClass(CS_DBLCLKS, LoadCursor(IDC_ARROW));
    // The main window owns this one, so it stays above it. It is not visible until it is shown, as
    // Expand does.
    return CreateEx(WS_EX_TOOLWINDOW, name, "", WS_POPUP | WS_THICKFRAME | WS_CLIPCHILDREN, onScreen.left, onScreen.top,
        onScreen.Width(), onScreen.Height(), site->GetTopLevelParent()->m_hWnd, nullptr);
}

CSize CXTPDockingPaneMiniWnd::GetMinSize() const
{
    CSize size = m_container ? m_container->GetMinSize() : CSize();
    // The frame counts on both sides: a container of at least 100 by 50 needs a window of 106 by
    // 56.
    return { size.cx + 2 * MiniFrameWidth, size.cy + 2 * MiniFrameWidth };
}

CSize CXTPDockingPaneMiniWnd::GetMaxSize() const
{
    CSize size = m_container ? m_container->GetMaxSize() : CSize(32000, 32000);
    return { size.cx + 2 * MiniFrameWidth, size.cy + 2 * MiniFrameWidth };
}

void CXTPDockingPaneMiniWnd::OnSizeParent(CWnd*, CRect, void* layout)
{
    // The rectangle passed in is ignored, since the window sets its own size; OnSize may therefore
    // pass an empty one. A client area of 206 by 106 gives the container (3, 3) to (203, 103).
    if (!m_container || !m_hWnd)
        return;
    CRect client;
    GetClientRect(client);
    client.DeflateRect(MiniFrameWidth, MiniFrameWidth);
    m_container->OnSizeParent(this, client, layout);
}

void CXTPDockingPaneMiniWnd::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    OnSizeParent(nullptr, {}, nullptr);
    Invalidate(FALSE);
}

void CXTPDockingPaneMiniWnd::OnSetFocus(CWnd*)
{
    auto* pane = m_container ? m_container->GetSelectedPane() : nullptr;
    if (pane && pane->GetChild())
        pane->GetChild()->SetFocus();
}

void CXTPDockingPaneMiniWnd::InvalidatePane()
{
    if (m_hWnd)
        Invalidate(FALSE);
}

void CXTPDockingPaneMiniWnd::Expand()
{
    CXTPWindowRect place(this);
    // The size is kept, and a window that already lies in view is not moved. Showing it does not
    // activate it.
    if (auto corner = CXTPDrawHelpers::MoveIntoView(place); corner != place.TopLeft())
        SetWindowPos(nullptr, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    ShowWindow(SW_SHOWNA);
}

void CXTPDockingPaneMiniWnd::OnCaptionButtonClick(CXTPDockingPaneCaptionButton* button)
{
    if (m_container)
        m_manager->HandleCaptionButton(m_container, button->GetID());
}

void CXTPDockingPaneMiniWnd::OnClose()
{
    // The base handler is not called, because it would destroy the window. The manager treats this
    // like a click on the close button.
    if (m_container)
        m_manager->HandleCaptionButton(m_container, XTP_IDS_DOCKINGPANE_CLOSE);
}

UINT CXTPDockingPaneMiniWnd::OnNcHitTest(CPoint screen)
{
    if (!(GetStyle() & WS_THICKFRAME))
        return HTCLIENT;
    CXTPWindowRect place(this);
    CRect inner = place;
    inner.DeflateRect(MiniFrameWidth, MiniFrameWidth);
    if (!place.PtInRect(screen) || inner.PtInRect(screen))
        return HTCLIENT;
    // Near a corner both directions move.
    int across = screen.x < place.left + CornerReach ? -1 : screen.x >= place.right - CornerReach;
    // A comparison gives 0 or 1, so both values run from -1 to 1. In a window 200 by 100, (5, 1)
    // gives -1 and -1, the top left corner, while (100, 1) gives 0 and -1, the top edge.
    int down = screen.y < place.top + CornerReach ? -1 : screen.y >= place.bottom - CornerReach;
    constexpr UINT Codes[3][3] = { { HTTOPLEFT, HTTOP, HTTOPRIGHT }, { HTLEFT, HTCLIENT, HTRIGHT },
        { HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT } };
    // The middle entry just fills the table: a point in the frame is within 3 of some edge, so
    // across and down are not both 0.
    return Codes[down + 1][across + 1];
}

void CXTPDockingPaneMiniWnd::OnPaint()
{
    CPaintDC dc(this);
    if (m_manager)
        m_manager->GetPaintManager()->DrawFloatingFrame(&dc, CXTPClientRect(this));
}
