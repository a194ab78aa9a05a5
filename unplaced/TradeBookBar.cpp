/*
 * Hosts a trade book in a popup tool window, sized from the work area.
 */
#include "unplaced/TradeBookBar.h"

#include "platform/toolkit/core/DrawHelpers.h"

IMPLEMENT_DYNAMIC(CTradeBookBar, CWnd)

BEGIN_MESSAGE_MAP(CTradeBookBar, CWnd)
ON_WM_CLOSE()
ON_WM_SIZE()
END_MESSAGE_MAP()

bool CTradeBookBar::Create(CWnd& frame, UINT captionStringId)
{
    // A work area of 1000 by 900 at 0,0 gives a window of 800 by 600 at 100,225.
    auto screen = CXTPDrawHelpers::GetWorkArea(&frame);
    CSize size(screen.Width() * 4 / 5, screen.Height() * 2 / 3);
    CPoint corner(screen.left + screen.Width() / 10, screen.top + screen.Height() / 4);
    return CreateEx(WS_EX_TOOLWINDOW, AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)), GetString(captionStringId),
               WS_POPUP | WS_CAPTION | WS_SYSMENU | WS_THICKFRAME | WS_CLIPCHILDREN, CRect(corner, size), &frame, 0)
        && m_book.Create(*this, CTradeBookWnd::UsualId);
}

void CTradeBookBar::OnSize(UINT type, int width, int height)
{
    // A size can arrive before the book has a window, and a minimized one would shrink the book to
    // nothing.
    if (m_book.m_hWnd && type != SIZE_MINIMIZED)
        m_book.MoveWindow(0, 0, width, height);
}
