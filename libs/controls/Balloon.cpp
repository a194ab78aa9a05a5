/*
 * Shows a pop-up tip whose pointer aims at a spot on the screen, and uses one to warn about Caps
 * Lock while an edit field has the focus. Create stores the texts, makes the window, lets Place
 * size and shape it, and then starts the timers, so the timeout has to be set before. Place leaves
 * m_isBelow and m_tip for OnPaint, and both must use the same measures. The edit field owns its
 * balloon and drops it when the focus leaves, the lock is released or the field is destroyed.
 */
#include "libs/controls/Balloon.h"

#include "libs/program/DefaultBrowser.h"
#include "platform/backend/display.h"
#include "platform/gdi/icon.h"
#include "platform/win/adapt.h"

// ---- The balloon ------------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CBalloonHelp, CWnd)

BEGIN_MESSAGE_MAP(CBalloonHelp, CWnd)
ON_WM_PAINT()
ON_WM_TIMER()
ON_WM_LBUTTONUP()
ON_WM_MOUSEACTIVATE()
END_MESSAGE_MAP()

namespace {

constexpr UINT_PTR CloseTimer = 1;
constexpr UINT_PTR MouseTimer = 2;
constexpr UINT MousePollMs = 100;
constexpr int PointerHeight = 12;
constexpr int PointerWidth = 12;
constexpr int WidestText = 320;
constexpr CSize BalloonPadding { 10, 8 };

}

CBalloonHelp::~CBalloonHelp()
{
    // A timer or a click may have destroyed the window already while the object lived on.
    if (m_hWnd)
        DestroyWindow();
}

BOOL CBalloonHelp::Create(const CString& title, const CString& text, CPoint anchor, unsigned options, CWnd* parent,
    const CString& address, HICON icon)
{
    m_title = title;
    m_content = text;
    m_address = address;
    m_options = options;
    m_icon = icon ? icon->picture : Picture();
    LOGFONT bold;
    theme::GetDefaultFont().GetLogFont(&bold);
    bold.lfWeight = FW_BOLD;
    m_boldFont.CreateFontIndirect(bold);
    if (!CreateEx(WS_EX_NOACTIVATE | WS_EX_TOOLWINDOW | WS_EX_TOPMOST, nullptr, "", WS_POPUP, {}, parent, 0))
        return FALSE;
    ::GetCursorPos(&m_mouse);
    // The window is still hidden here and has an empty rectangle; showing it before Place would
    // show it without its size and outline.
    Place(anchor);
    ShowWindow(SW_SHOWNOACTIVATE);
    if (m_timeoutMs)
        SetTimer(CloseTimer, m_timeoutMs);
    if (m_options & unCLOSE_ON_MOUSE_MOVE)
        SetTimer(MouseTimer, MousePollMs);
    return TRUE;
}

void CBalloonHelp::Place(CPoint anchor)
{
    CClientDC dc(nullptr);
    CRect title, text { 0, 0, WidestText, 0 };
    {
        CContextObjHandler font(&dc, &m_boldFont);
        dc.DrawText(m_title, title, DT_CALCRECT | DT_NOPREFIX);
    }
    CContextObjHandler font(&dc, &theme::GetDefaultFont());
    dc.DrawText(m_content, text, DT_CALCRECT | DT_WORDBREAK | DT_NOPREFIX);
    int iconWidth = m_icon ? m_icon.Size().cx + 6 : 0;
    // The icon widens the title's row only. A title of 100 pixels without icon over a text of 200
    // gives a width of 200 + 20 = 220. The 4 pixels under a title are the gap that OnPaint leaves
    // there.
    CSize size { std::max(title.Width() + iconWidth, text.Width()) + 2 * BalloonPadding.cx,
        title.Height() + (m_title.IsEmpty() ? 0 : 4) + text.Height() + 2 * BalloonPadding.cy + PointerHeight };

    // Above the anchor where there is room, else below.
    CRect work { anchor.x - 2000, anchor.y - 2000, anchor.x + 2000, anchor.y + 2000 };
    for (auto& monitor : GetDisplay().GetMonitors()) {
        if (monitor.bounds.PtInRect(anchor))
            work = monitor.workArea;
    }
    m_isBelow = anchor.y - size.cy < work.top;
    // The inner max keeps the bounds in order when the balloon is wider than the work area; it
    // then starts at the left edge.
    int left = std::clamp<int>(anchor.x - 20, work.left, std::max<int>(work.left, work.right - size.cx));
    // The pointer follows the anchor after the balloon was pushed inward. With a width of 220, a
    // work area from 0 to 1920 and an anchor at 1910, left is 1700 and the wanted 210 is cut to
    // 204. The padding alone makes the width 20, so the upper bound does not fall below 4.
    m_tip = std::clamp<int>(anchor.x - left, 4, size.cx - PointerWidth - 4);
    int top = m_isBelow ? anchor.y : anchor.y - size.cy;
    SetWindowPos(&wndTopMost, left, top, size.cx, size.cy, SWP_NOACTIVATE);

    int bodyTop = m_isBelow ? PointerHeight : 0, bodyBottom = m_isBelow ? size.cy : size.cy - PointerHeight;
    CRgn shape, pointer;
    // A region leaves out its right and bottom edge, hence the added pixel.
    shape.CreateRoundRectRgn(0, bodyTop, size.cx + 1, bodyBottom + 1, 8, 8);
    // The triangle reaches 2 pixels into the body, so that the union has no seam.
    POINT corners[]
        = { { m_tip, m_isBelow ? 0 : size.cy }, { m_tip + PointerWidth, m_isBelow ? bodyTop + 2 : bodyBottom - 2 },
              { m_tip, m_isBelow ? bodyTop + 2 : bodyBottom - 2 } };
    pointer.CreatePolygonRgn(corners, 3, WINDING);
    shape.CombineRgn(&shape, &pointer, RGN_OR);
    SetWindowRgn(shape, TRUE);
}

void CBalloonHelp::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    auto back = theme::AdaptGround(m_back), border = theme::Adapt(theme::TipBorder);
    dc.FillSolidRect(client, back);
    CRect body { 0, m_isBelow ? PointerHeight : 0, client.right,
        m_isBelow ? client.bottom : client.bottom - PointerHeight };
    theme::FillRoundRect(dc, body, 4, back, back, border);
    // The body's border is painted over between the two sides of the pointer, which opens the body
    // into it.
    int edge = m_isBelow ? body.top : body.bottom - 1;
    dc.FillSolidRect(m_tip + 1, edge, PointerWidth - 2, 1, back);
    CPen pen(PS_SOLID, 1, border);
    CContextObjHandler line(&dc, &pen);
    int point = m_isBelow ? 0 : client.bottom - 1;
    dc.MoveTo(m_tip, edge);
    dc.LineTo(m_tip, point);
    dc.MoveTo(m_tip, point);
    dc.LineTo(m_tip + PointerWidth, edge);

    body.DeflateRect(BalloonPadding.cx, BalloonPadding.cy);
    dc.SetBkMode(TRANSPARENT);
    dc.SetTextColor(theme::AdaptText(m_text));
    if (!m_title.IsEmpty()) {
        CContextObjHandler font(&dc, &m_boldFont);
        CRect title = body;
        if (m_icon) {
            PaintPicture(dc, title.TopLeft(), m_icon);
            title.left += m_icon.Size().cx + 6;
        }
        // DrawText returns the title's height, and the text starts below that.
        body.top += dc.DrawText(m_title, title, DT_NOPREFIX) + 4;
    }
    CContextObjHandler font(&dc, &theme::GetDefaultFont());
    dc.DrawText(m_content, body, DT_WORDBREAK | DT_NOPREFIX);
}

void CBalloonHelp::OnTimer(UINT_PTR id)
{
    if (id == MouseTimer) {
        CPoint now;
        ::GetCursorPos(&now);
        // Both axes must stay within the tolerance of where the mouse was at opening; by default
        // 16 pixels keep the balloon and 17 close it.
        if (std::abs(now.x - m_mouse.x) <= m_tolerance && std::abs(now.y - m_mouse.y) <= m_tolerance)
            return;
    }
    // The close timer comes straight here. Destroying the window ends its timers too, so neither
    // needs to be killed.
    DestroyWindow();
}

void CBalloonHelp::OnLButtonUp(UINT, CPoint)
{
    // Copied first, so that no member is read once the window is destroyed.
    auto address = m_address;
    DestroyWindow();
    if (!address.IsEmpty())
        CDefaultBrowserUtil::OpenOrTell(nullptr, address);
}

// ---- Locked capitals --------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CBalloonEdit, CEdit)

BEGIN_MESSAGE_MAP(CBalloonEdit, CEdit)
ON_WM_SETFOCUS()
ON_WM_KILLFOCUS()
ON_WM_KEYUP()
ON_WM_DESTROY()
END_MESSAGE_MAP()

void CBalloonEdit::UpdateBalloon()
{
    constexpr UINT ShownMs = 10000;
    bool isLocked = GetKeyState(VK_CAPITAL) & 1;
    // The balloon object outlives its window after a timeout. It therefore still counts as shown,
    // and the warning does not come back until the lock or the focus changes.
    if (isLocked == (m_balloon != nullptr))
        return;
    if (!isLocked)
        return HideBalloon();
    CRect place;
    GetWindowRect(place);
    m_balloon = std::make_unique<CBalloonHelp>();
    // Create reads the timeout when it starts the timer, so this cannot come later.
    m_balloon->SetTimeout(ShownMs);
    m_balloon->Create(
        m_title, m_content, { place.left + 12, place.bottom }, 0, this, "", LoadIcon(IDI_WARNING, 16, 16));
}

void CBalloonEdit::OnSetFocus(CWnd* old)
{
    CEdit::OnSetFocus(old);
    UpdateBalloon();
}

void CBalloonEdit::OnKillFocus(CWnd* next)
{
    HideBalloon();
    CEdit::OnKillFocus(next);
}

void CBalloonEdit::OnKeyUp(UINT key, UINT repeat, UINT flags)
{
    if (key == VK_CAPITAL)
        UpdateBalloon();
    CEdit::OnKeyUp(key, repeat, flags);
}

void CBalloonEdit::OnDestroy()
{
    HideBalloon();
    CEdit::OnDestroy();
}
