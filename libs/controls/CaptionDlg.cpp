/*
 * Replaces the system's dialog frame with a caption strip, a close button and a thin border that
 * the dialog paints itself. PreInitDialog strips the frame styles, OnNcCalcSize reserves the room
 * for the strip and the border, and the hit test tells the system which part of the window is
 * under the mouse, so that moving and sizing still work. The painting and the hit test share
 * GetCaptionRect and GetCloseRect, which count from the window's corner, not the client area's.
 * Changes of title or activation repaint the strip at once.
 */
#include "libs/controls/CaptionDlg.h"

#include "platform/win/adapt.h"
#include "platform/win/scheme.h"

IMPLEMENT_DYNCREATE(COwnerDrawCaptionDlg, CXTResizeDialog)

BEGIN_MESSAGE_MAP(COwnerDrawCaptionDlg, CXTResizeDialog)
ON_WM_NCCALCSIZE()
ON_WM_NCPAINT()
ON_WM_NCHITTEST()
ON_WM_NCLBUTTONDOWN()
ON_WM_NCMOUSEMOVE()
ON_WM_ACTIVATE()
ON_MESSAGE(WM_SETTEXT, OnSetText)
END_MESSAGE_MAP()

namespace {

constexpr int DialogCaptionHeight = 24;
constexpr int Border = 1;
constexpr int GripWidth = 5; // of the edges that size
constexpr int ButtonWidth = 26;

}

void COwnerDrawCaptionDlg::PreInitDialog(DialogTemplate& dialog)
{
    CXTResizeDialog::PreInitDialog(dialog);
    // Read before the next statement removes the flag; OnNcHitTest later offers sizing edges only
    // if it was set.
    m_canSize = dialog.style & WS_THICKFRAME;
    dialog.style
        = (dialog.style & ~(WS_CAPTION | WS_THICKFRAME | WS_SYSMENU | WS_MINIMIZEBOX | WS_MAXIMIZEBOX)) | WS_POPUP;
}

BOOL COwnerDrawCaptionDlg::OnInitDialog()
{
    // The template's size is that of the room for its controls.
    CRect window, client;
    GetWindowRect(window);
    GetClientRect(client);
    // Adds what the caption and borders took from the client area. A window of 300 by 200 has a
    // client area of 298 by 175; it grows to 302 by 225, which leaves 300 by 200 inside. The base
    // handler runs afterwards and so meets the final size.
    SetWindowPos(nullptr, 0, 0, 2 * window.Width() - client.Width(), 2 * window.Height() - client.Height(),
        SWP_NOMOVE | SWP_NOZORDER | SWP_NOACTIVATE);
    auto result = CXTResizeDialog::OnInitDialog();
    // The controls exist by now, so an override of SetupToolTip can attach tips to them.
    if (m_toolTip.Create(this, 0))
        SetupToolTip();
    return result;
}

void COwnerDrawCaptionDlg::OnNcCalcSize(BOOL, RECT* rect)
{
    // In both forms of the message the first rectangle is the proposed window, and shrinking it in
    // place sets the client area.
    rect->left += Border;
    rect->right -= Border;
    rect->top += DialogCaptionHeight;
    rect->bottom -= Border;
}

CCaptionRect COwnerDrawCaptionDlg::GetCaptionRect() const
{
    CRect window;
    GetWindowRect(window);
    // At a window width of 300 the caption runs from 1 to 273 and the close button from 273 to
    // 299. In a very narrow window the caption becomes empty instead of turning inside out.
    return CRect { Border, Border, std::max(Border, window.Width() - Border - ButtonWidth), DialogCaptionHeight };
}

CRect COwnerDrawCaptionDlg::GetCloseRect() const
{
    auto caption = GetCaptionRect();
    return { caption.right, caption.top, caption.right + ButtonWidth, caption.bottom };
}

void COwnerDrawCaptionDlg::DrawTitleBar(CDC& dc)
{
    CRect window;
    GetWindowRect(window);
    // A window DC has its origin at the window's corner, so the screen position is taken off.
    window.OffsetRect(-window.left, -window.top);
    auto get = [scheme = GetWindowScheme(m_hWnd)](XTPColor role) { return GetSchemeColor(scheme, role); };
    auto border = get(m_isActive ? xtpColorDisabledText : xtpColorEditBorder);
    dc.FillSolidRect(0, 0, window.right, Border, border);
    dc.FillSolidRect(0, 0, Border, window.bottom, border);
    dc.FillSolidRect(window.right - Border, 0, Border, window.bottom, border);
    dc.FillSolidRect(0, window.bottom - Border, window.right, Border, border);

    auto caption = GetCaptionRect();
    auto close = GetCloseRect();
    CRect strip { caption.left, caption.top, close.right, caption.bottom };
    dc.FillSolidRect(strip, get(m_isActive ? xtpColorSeparator : xtpColorCaption));

    CString title;
    GetWindowText(title);
    CContextObjHandler font(&dc, GetFont() ? GetFont() : &theme::GetDefaultFont());
    CColorText color(&dc, get(m_isActive ? xtpColorText : xtpColorDimText));
    int mode = dc.SetBkMode(TRANSPARENT);
    CRect text = caption;
    text.DeflateRect(7, 0);
    dc.DrawText(title, text, DT_SINGLELINE | DT_VCENTER | DT_NOPREFIX | DT_END_ELLIPSIS);
    dc.SetBkMode(mode);

    if (m_isCloseHot)
        dc.FillSolidRect(close, RGB(224, 80, 72));
    CPen pen(PS_SOLID, 2, m_isCloseHot ? RGB(255, 255, 255) : get(xtpColorText));
    CContextObjHandler cross(&dc, &pen);
    auto at = close.CenterPoint();
    dc.MoveTo(at.x - 4, at.y - 4);
    dc.LineTo(at.x + 5, at.y + 5);
    dc.MoveTo(at.x + 4, at.y - 4);
    dc.LineTo(at.x - 5, at.y + 5);
}

void COwnerDrawCaptionDlg::OnNcPaint()
{
    CWindowDC dc(this);
    DrawTitleBar(dc);
    // Derived classes draw last, since the strip's fill would cover anything drawn earlier.
    DrawTitleBarDetail(&dc, GetCaptionRect());
}

void COwnerDrawCaptionDlg::RedrawCaption()
{
    // The 1 stands for the whole frame as the region to update. Sent, not posted, so the frame is
    // painted on return.
    if (m_hWnd)
        SendMessage(WM_NCPAINT, 1);
}

UINT COwnerDrawCaptionDlg::OnNcHitTest(CPoint screen)
{
    CRect window;
    GetWindowRect(window);
    if (m_canSize) {
        bool isLeft = screen.x < window.left + GripWidth, isRight = screen.x >= window.right - GripWidth;
        bool isTop = screen.y < window.top + GripWidth - 2, isBottom = screen.y >= window.bottom - GripWidth;
        static constexpr int Edges[3][3]
            = { { HTTOPLEFT, HTTOP, HTTOPRIGHT }, { HTLEFT, 0, HTRIGHT }, { HTBOTTOMLEFT, HTBOTTOM, HTBOTTOMRIGHT } };
        // The row is picked by height and the column by width; the 0 in the middle means no edge.
        // A point 2 pixels from the left and 1 from the top gives HTTOPLEFT. Edges go before the
        // close button, so its outermost pixels size the dialog where sizing is allowed. The top
        // edge is only 3 pixels deep, which leaves more of the caption for dragging.
        if (int edge = Edges[isTop ? 0 : isBottom ? 2 : 1][isLeft ? 0 : isRight ? 2 : 1])
            return static_cast<UINT>(edge);
    }
    // From here on the point counts from the window's corner, as the caption's rectangles do.
    screen -= window.TopLeft();
    if (GetCloseRect().PtInRect(screen))
        return HTCLOSE;
    return screen.y < DialogCaptionHeight ? HTCAPTION : HTCLIENT;
}

void COwnerDrawCaptionDlg::OnNcLButtonDown(UINT hitTest, CPoint screen)
{
    if (hitTest == HTCLOSE)
        PostMessage(WM_CLOSE);
    else
        CXTResizeDialog::OnNcLButtonDown(hitTest, screen);
}

void COwnerDrawCaptionDlg::OnNcMouseMove(UINT hitTest, CPoint screen)
{
    if (std::exchange(m_isCloseHot, hitTest == HTCLOSE) != m_isCloseHot)
        RedrawCaption();
    CXTResizeDialog::OnNcMouseMove(hitTest, screen);
}

void COwnerDrawCaptionDlg::OnActivate(UINT state, CWnd* other, BOOL minimized)
{
    CXTResizeDialog::OnActivate(state, other, minimized);
    m_isActive = state != WA_INACTIVE;
    RedrawCaption();
}

LRESULT COwnerDrawCaptionDlg::OnSetText(WPARAM, LPARAM)
{
    // The system has to store the new text first, because DrawTitleBar reads it back from the
    // window.
    auto result = Default();
    RedrawCaption();
    return result;
}
