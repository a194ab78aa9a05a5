/*
 * Creates a hidden popup with a web page inside and keeps the page fitted to it. Create must
 * succeed before ShowAt places and shows the window. Later sizes pass through OnSize, where
 * GetPageRect lets a derived class leave room around the page.
 */
#include "news/bars/FloatingPage.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "shell/IFeatureFrame.h"

BEGIN_MESSAGE_MAP(CFloatingPage, CWnd)
ON_WM_CLOSE()
ON_WM_SIZE()
ON_WM_GETMINMAXINFO()
END_MESSAGE_MAP()

bool CFloatingPage::Create(UINT titleId, double width, double height, int colorStyle)
{
    constexpr UINT PageId = 9605;
    auto* frame = m_frame.GetWnd();
    auto screen = CXTPDrawHelpers::GetWorkArea(frame);
    // With a width of 0.5, a work area of 1920 pixels gives a window of 960. The corner is
    // provisional until ShowAt.
    CRect place(
        screen.TopLeft(), CSize(static_cast<int>(screen.Width() * width), static_cast<int>(screen.Height() * height)));
    if (!CreateEx(WS_EX_TOOLWINDOW, AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)), GetString(titleId),
            WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN, place, frame, 0)
        || !m_page.Create({}, this, PageId, 0, colorStyle, WS_CHILD | WS_VISIBLE))
        return false;
    m_page.Set3DBorder(FALSE);
    CRect client;
    GetClientRect(client);
    // The size messages of the creation came before the page existed, so the first fitting is done
    // by hand.
    OnSize(SIZE_RESTORED, client.Width(), client.Height());
    return true;
}

void CFloatingPage::ShowAt(CPoint corner)
{
    if (!IsWindowVisible())
        SetWindowPos(nullptr, corner.x, corner.y, 0, 0, SWP_NOSIZE | SWP_NOZORDER | SWP_NOACTIVATE);
    // Shows the window without taking the activation from the one the user works in.
    ShowWindow(SW_SHOWNA);
}

void CFloatingPage::OnSize(UINT type, int width, int height)
{
    CWnd::OnSize(type, width, height);
    // A minimized window reports no useful size, so the page keeps its last one.
    if (type != SIZE_MINIMIZED && m_page.GetSafeHwnd())
        m_page.MoveWindow(GetPageRect({ width, height }));
}

void CFloatingPage::OnGetMinMaxInfo(MINMAXINFO* info)
{
    constexpr POINT Smallest { 160, 40 };
    info->ptMinTrackSize = Smallest;
}
