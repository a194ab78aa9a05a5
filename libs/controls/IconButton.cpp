/*
 * Draws picture buttons and handles their clicks. The first class leaves drawing to its base but
 * exchanges the picture for a lighter one on dark ground, and can track a press by itself. The
 * two-state button paints its own faces from a strip, and its text variant paints a word in a pair
 * of colors for up and down. The held press relies on the order of mouse and capture messages.
 */
#include "libs/controls/IconButton.h"

#include "platform/gdi/readable.h"
#include "platform/win/control.h"
#include "platform/win/theme.h"

// ---- One picture ------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CQOIconButton, CXTButton)

BEGIN_MESSAGE_MAP(CQOIconButton, CXTButton)
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_CAPTURECHANGED()
END_MESSAGE_MAP()

BOOL CQOIconButton::SetBitmap(UINT strip, int cellWidth, int cellHeight, int index, COLORREF mask)
{
    m_normal = m_hot = {};
    // The base is about to get the picture as cut, so the flag has to say so, or DrawItem would
    // miss the next change.
    m_isOnDark = false;
    m_picture = CutStrip(strip, { cellWidth, cellHeight }, index, 0, mask);
    return CXTButton::SetBitmap({ cellWidth, cellHeight }, m_picture);
}

// Strips are drawn for light grounds, and so is a checked button. A bare picture stands on whatever the pane has
// painted.
void CQOIconButton::DrawItem(DRAWITEMSTRUCT* draw)
{
    auto* dc = CDC::FromHandle(draw->hDC);
    // Bare means unchecked and flat, with none of the themed, filled or use-theme bits set.
    bool isBare = !GetChecked()
        && (GetXButtonStyle() & (xtpButtonFlat | xtpButtonThemed | xtpButtonFilled | xtpButtonUseTheme))
            == xtpButtonFlat;
    bool isOnDark = m_picture && isBare && IsDark(GetGroundAt(*dc, CRect(draw->rcItem).TopLeft()));
    // The base gets another picture only when the ground has changed between light and dark since
    // the last drawing, and it gets it before it draws.
    if (std::exchange(m_isOnDark, isOnDark) != isOnDark)
        CXTButton::SetBitmap(m_picture.Size(), isOnDark ? Lighten(m_picture) : m_picture, FALSE);
    CXTButton::DrawItem(draw);
}

void CQOIconButton::SetActiveIcon(CSize hotSize, HICON hot, CSize size, HICON normal)
{
    m_picture = {};
    m_hot = hot ? *hot : IconData();
    m_normal = normal ? *normal : IconData();
    // One size serves both icons; the hot one's counts only when there is no normal icon.
    m_iconSize = normal ? size : hotSize;
    ShowIcons();
}

void CQOIconButton::ShowIcons()
{
    // Hands out the addresses of members, with null for an icon without a picture.
    SetIcon(m_iconSize, m_normal.picture ? &m_normal : nullptr, m_hot.picture ? &m_hot : nullptr);
}

void CQOIconButton::Printing(CDC* dc, UINT strip, int cellWidth, int cellHeight, int index)
{
    CRect client;
    GetClientRect(client);
    if (!dc || client.IsRectEmpty())
        return;
    CPoint at { (client.Width() - cellWidth) / 2, (client.Height() - cellHeight) / 2 };
    auto picture = CutStrip(strip, { cellWidth, cellHeight }, index);
    // The ground is taken where the picture will stand, before it is painted over.
    PaintPicture(*dc, at, IsDark(GetGroundAt(*dc, at)) ? Lighten(picture) : picture);
}

// Without the focus the standard button can't press itself, so it is held here.
void CQOIconButton::OnLButtonDown(UINT flags, CPoint point)
{
    if (!m_leavesFocus)
        return CXTButton::OnLButtonDown(flags, point);
    m_isHeld = true;
    // With the capture, moves and the release arrive even from outside the button.
    SetCapture();
    SetState(TRUE);
}

void CQOIconButton::OnMouseMove(UINT flags, CPoint point)
{
    if (m_isHeld) {
        CRect client;
        GetClientRect(client);
        // The face follows the pointer out and in again, and the release reads this state to tell
        // whether it was a click.
        SetState(client.PtInRect(point));
    }
    CXTButton::OnMouseMove(flags, point);
}

void CQOIconButton::OnLButtonUp(UINT flags, CPoint point)
{
    // The flag is cleared before ReleaseCapture, whose WM_CAPTURECHANGED would otherwise find the
    // button still held.
    if (!std::exchange(m_isHeld, false))
        return CXTButton::OnLButtonUp(flags, point);
    // Read first, because SetState(FALSE) clears the pushed bit.
    bool isInside = GetState() & BST_PUSHED;
    SetState(FALSE);
    ReleaseCapture();
    // Comes last, since the parent may destroy the button in its handler.
    if (isInside)
        NotifyCommand(m_hWnd, BN_CLICKED);
}

void CQOIconButton::OnCaptureChanged(CWnd* window)
{
    // Still held here means that something else took the mouse: the button rises without a click.
    if (std::exchange(m_isHeld, false))
        SetState(FALSE);
    CXTButton::OnCaptureChanged(window);
}

// ---- Two states -------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CQOTwoStateBtn, CQOIconButton)

BOOL CQOTwoStateBtn::InitBitmap(UINT strip, CSize cell, int index)
{
    m_cell = cell;
    m_pictures[0] = CutStrip(strip, cell, index);
    // The pressed face is in the strip's second row, if it has one. Otherwise a 60 by 20 cell at
    // index 2 takes index 3, while a 16 by 16 cell has no pressed face and Draw shifts the normal
    // one.
    m_pictures[1] = CutStrip(strip, cell, index, 1);
    // A button with a word on it has its pressed face in the next cell.
    if (!m_pictures[1] && cell.cx > cell.cy)
        m_pictures[1] = CutStrip(strip, cell, index + 1);
    if (m_hWnd)
        Invalidate();
    return m_pictures[0] ? TRUE : FALSE;
}

void CQOTwoStateBtn::SetBackColor(COLORREF color)
{
    m_back = color;
    if (m_hWnd)
        Invalidate();
}

void CQOTwoStateBtn::SetCheck(int check)
{
    if (std::exchange(m_check, check != 0) != m_check && m_hWnd)
        Invalidate();
}

void CQOTwoStateBtn::DrawItem(DRAWITEMSTRUCT* draw)
{
    auto state = GetFaceState(*draw);
    // A checked button looks the same as one being pushed, and the hot border is left to the
    // raised face.
    bool isDown = m_check || state.isPushed;
    auto* dc = CDC::FromHandle(draw->hDC);
    Draw(*dc, draw->rcItem, isDown);
    if (state.isHot && !isDown)
        dc->Draw3dRect(&draw->rcItem, theme::HotBorder, theme::HotBorder);
}

void CQOTwoStateBtn::Printing(CDC* dc)
{
    CRect client;
    GetClientRect(client);
    // Here the check alone decides; a push or a hovering mouse doesn't show.
    if (dc && !client.IsRectEmpty())
        Draw(*dc, client, m_check != 0);
}

void CQOTwoStateBtn::Draw(CDC& dc, const CRect& rect, bool isDown)
{
    CPoint at { rect.left + (rect.Width() - m_cell.cx) / 2, rect.top + (rect.Height() - m_cell.cy) / 2 };
    if (m_back != CLR_NONE)
        dc.FillSolidRect(rect, m_back);
    // A pressed face is drawn as it is, without shift, lightening or sunken edge.
    if (isDown && m_pictures[1])
        return PaintPicture(dc, at, m_pictures[1]);
    // A strip of one row: the picture sinks into the button.
    if (isDown)
        at.Offset(1, 1);
    // A cell wider than high carries a word and its own face, so it is not lightened.
    bool isBare = m_cell.cx <= m_cell.cy;
    PaintPicture(dc, at, isBare && m_back != CLR_NONE && IsDark(m_back) ? Lighten(m_pictures[0]) : m_pictures[0]);
    if (isDown)
        dc.Draw3dRect(rect, RGB(112, 112, 112), RGB(224, 224, 224));
}

IMPLEMENT_DYNCREATE(CQOTwoStateTextBtn, CQOTwoStateBtn)

void CQOTwoStateTextBtn::SetPair(Pair& pair, COLORREF off, COLORREF on)
{
    pair = { off, on };
    if (m_hWnd)
        Invalidate();
}

void CQOTwoStateTextBtn::Draw(CDC& dc, const CRect& rect, bool isDown)
{
    // Picks from the color pairs: 0 for up, 1 for down.
    std::size_t state = isDown;
    dc.FillSolidRect(rect, m_face[state]);
    dc.Draw3dRect(rect, m_border[state], m_border[state]);
    CContextObjHandler font(&dc, GetFont() ? GetFont() : &theme::GetDefaultFont());
    CColorText color(&dc, m_text[state]);
    // The text must not paint a background over the face; the context's former mode is put back
    // afterwards.
    int mode = dc.SetBkMode(TRANSPARENT);
    CRect text = rect;
    dc.DrawText(GetButtonText(), text, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_END_ELLIPSIS);
    dc.SetBkMode(mode);
}
