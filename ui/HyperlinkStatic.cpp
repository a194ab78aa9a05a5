/*
 * Paints a centred text as a link or a plain label and follows the pointer to underline it. Mouse
 * moves and leaves switch m_isHot, which OnPaint reads; clicks are posted to the parent.
 */
#include "ui/HyperlinkStatic.h"

#include "platform/gdi/guards.h"

IMPLEMENT_DYNAMIC(CHyperlinkStatic, CStatic)

BEGIN_MESSAGE_MAP(CHyperlinkStatic, CStatic)
ON_WM_CREATE()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_PAINT()
END_MESSAGE_MAP()

int CHyperlinkStatic::OnCreate(const CREATESTRUCT* create)
{
    auto result = CStatic::OnCreate(create);
    ModifyStyle(0, SS_NOTIFY); // else clicks fall through to the parent
    return result;
}

void CHyperlinkStatic::OnMouseMove(UINT flags, CPoint point)
{
    CStatic::OnMouseMove(flags, point);
    if (!m_isClickable)
        return;
    ::SetCursor(LoadCursor(IDC_HAND));
    // TME_LEAVE reports once and then lapses, so it is requested anew at each entry, and only
    // then.
    if (std::exchange(m_isHot, true))
        return;
    TRACKMOUSEEVENT leave { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    ::TrackMouseEvent(&leave);
    Invalidate();
}

void CHyperlinkStatic::OnMouseLeave()
{
    if (std::exchange(m_isHot, false))
        Invalidate();
}

void CHyperlinkStatic::OnLButtonDown(UINT flags, CPoint point)
{
    CStatic::OnLButtonDown(flags, point);
    auto* parent = GetParent();
    if (!parent)
        return;
    // Posted rather than sent, so the parent acts only after this handler has returned.
    if (m_isClickable)
        parent->PostMessage(WM_HYPERLINK_CLICKED, static_cast<WPARAM>(GetDlgCtrlID()), reinterpret_cast<LPARAM>(this));
    else
        parent->PostMessage(WM_LBUTTONDOWN, MK_LBUTTON, MAKELPARAM(point.x, point.y));
}

void CHyperlinkStatic::OnPaint()
{
    CPaintDC dc(this);
    CRect client;
    GetClientRect(client);
    if (client.IsRectEmpty())
        return;
    dc.FillSolidRect(client, m_backColor);
    CContextObjHandler<CFont> selected(&dc, GetFont());
    auto size = dc.GetTextExtent(m_text);
    CRect place(CPoint((client.Width() - size.cx) / 2, (client.Height() - size.cy) / 2), size);
    auto color = m_isClickable ? m_linkColor : m_textColor;
    CColorText textColor(&dc, color);
    dc.SetBkMode(TRANSPARENT);
    dc.DrawText(m_text, place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    // The line lies one pixel below the text's box: with a client height of 20 and a text height
    // of 12 the box ends at 16 and the line is at 17.
    if (m_isHot && m_isClickable)
        dc.FillSolidRect(place.left, place.bottom + 1, place.Width(), 1, color);
}
