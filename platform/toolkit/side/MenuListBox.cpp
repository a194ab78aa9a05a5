/*
 * Shows items as a column of equally high cells and turns a press and release on the same cell
 * into a selection and a message. HitTest and OnPaint both derive a cell from its index and
 * GetItemHeight, so no rectangles are stored. The mouse handlers keep the hot and pressed indexes,
 * where -1 means none, and repaint the whole control when they change. SetCurSel changes the
 * selection without sending the message.
 */
#include "platform/toolkit/side/MenuListBox.h"

#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/core/PaintManager.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CXTMenuListBox, CWnd)

BEGIN_MESSAGE_MAP(CXTMenuListBox, CWnd)
ON_WM_PAINT()
ON_WM_ERASEBKGND()
ON_WM_MOUSEMOVE()
ON_WM_MOUSELEAVE()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

namespace {

constexpr int MenuIconSize = 32;

}

BOOL CXTMenuListBox::Create(DWORD style, const RECT& rect, CWnd* parent, UINT id)
{
    return CWnd::Create(AfxRegisterWndClass(0, LoadCursor(IDC_ARROW)), "", style, rect, parent, id);
}

int CXTMenuListBox::AddMenuItem(const CString& text, UINT iconId)
{
    m_items.push_back({ text, LoadIcon(iconId, MenuIconSize, MenuIconSize) });
    // Items may be added before the window exists; then there is nothing to repaint.
    if (m_hWnd)
        Invalidate(FALSE);
    return GetItemCount() - 1;
}

void CXTMenuListBox::RemoveAll()
{
    m_items.clear();
    m_selected = m_hot = m_pressed = -1;
    if (m_hWnd)
        Invalidate(FALSE);
}

int CXTMenuListBox::GetItemHeight() const
{
    return 2 * MenuIconSize;
}

// Takes the index unchecked; -1, or one past the items, leaves no cell marked.
void CXTMenuListBox::SetCurSel(int index)
{
    if (std::exchange(m_selected, index) != index && m_hWnd)
        Invalidate(FALSE);
}

int CXTMenuListBox::HitTest(CPoint point) const
{
    CXTPClientRect client(this);
    int index = point.y / GetItemHeight();
    // The client test is needed for points above the window as well: y = -5 divided by 64 gives 0
    // and would hit the first item.
    return client.PtInRect(point) && index < GetItemCount() ? index : -1;
}

void CXTMenuListBox::OnPaint()
{
    CPaintDC dc(this);
    CXTPClientRect client(this);
    dc.FillSolidRect(client, XTPPaintManager()->GetColor(xtpColorWindow));
    CContextObjHandler font(&dc, GetFont() ? GetFont() : &theme::GetDefaultFont());
    dc.SetBkMode(TRANSPARENT);
    for (int i = 0; i < GetItemCount(); ++i) {
        auto& item = m_items[i];
        CRect rect { client.left, i * GetItemHeight(), client.right, (i + 1) * GetItemHeight() };
        if (i == m_hot || i == m_selected) {
            CRect face = rect;
            face.DeflateRect(3, 1);
            XTPPaintManager()->DrawRectangle(
                &dc, face, i == m_hot, i == m_pressed, TRUE, i == m_selected, FALSE, xtpBarTypeOther, xtpBarTop);
        }
        if (item.icon)
            dc.DrawIconEx(rect.CenterPoint().x - MenuIconSize / 2, rect.top + 5, item.icon, MenuIconSize, MenuIconSize);
        // The icon ends 37 below the cell's top, the text gets 40 to 64.
        CRect text { rect.left + 2, rect.top + MenuIconSize + 8, rect.right - 2, rect.bottom };
        CColorText color(&dc, XTPPaintManager()->GetColor(xtpColorText));
        dc.DrawText(item.text, text, DT_CENTER | DT_SINGLELINE | DT_END_ELLIPSIS | DT_NOPREFIX);
    }
}

void CXTMenuListBox::OnMouseMove(UINT, CPoint point)
{
    TRACKMOUSEEVENT track { .dwFlags = TME_LEAVE, .hwndTrack = m_hWnd };
    ::TrackMouseEvent(&track);
    int hit = HitTest(point);
    if (std::exchange(m_hot, hit) != hit)
        Invalidate(FALSE);
}

void CXTMenuListBox::OnMouseLeave()
{
    if (std::exchange(m_hot, -1) >= 0)
        Invalidate(FALSE);
}

void CXTMenuListBox::OnLButtonDown(UINT, CPoint point)
{
    m_pressed = HitTest(point);
    // With the capture, a release outside the window still arrives here and can cancel the click.
    SetCapture();
    Invalidate(FALSE);
}

void CXTMenuListBox::OnLButtonUp(UINT, CPoint point)
{
    int pressed = std::exchange(m_pressed, -1);
    if (::GetCapture() == m_hWnd)
        ::ReleaseCapture();
    Invalidate(FALSE);
    if (pressed < 0 || HitTest(point) != pressed)
        return;
    // Stored before the message, so a handler that asks GetCurSel gets the new index. Clicking the
    // selected item again sends the message again.
    m_selected = pressed;
    HWND notified = ::IsWindow(m_notified) ? m_notified : ::GetParent(m_hWnd);
    ::SendMessage(notified, WM_XTP_MENULISTBOX, static_cast<WPARAM>(pressed), GetDlgCtrlID());
}
