/*
 * Paints a list header through a replaceable theme object and keeps dragged columns from getting
 * too narrow. Screen painting and printing both end in Draw, which asks the theme for the
 * background and then, item by item, for the face, the sort arrow and the text. The mouse handlers
 * keep the hot item and the pressed flag that Draw reads, and invalidate the window when these
 * change. Widths are corrected after the base class has handled the mouse, because it is the base
 * class that resizes the columns.
 */
#include "platform/toolkit/dialogs/HeaderCtrl.h"

#include "platform/win/adapt.h"

IMPLEMENT_DYNCREATE(CXTHeaderCtrlTheme, CObject)
IMPLEMENT_DYNCREATE(CXTHeaderCtrl, CHeaderCtrl)
IMPLEMENT_DYNCREATE(CXTFlatHeaderCtrl, CXTHeaderCtrl)

BEGIN_MESSAGE_MAP(CXTHeaderCtrl, CHeaderCtrl)
ON_WM_PAINT()
ON_MESSAGE(WM_PRINTCLIENT, OnPrintClient)
ON_WM_LBUTTONDOWN()
ON_WM_MOUSEMOVE()
ON_WM_LBUTTONUP()
ON_WM_MOUSELEAVE()
END_MESSAGE_MAP()

namespace {

constexpr int ArrowRoom = 16;
constexpr int HeaderTextGap = 5;

}

// ---- Theme ------------------------------------------------------------------------------------------------------

void CXTHeaderCtrlTheme::OnDrawBackground(CDC* dc, CXTHeaderCtrl*, const CRect& rect)
{
    theme::DrawHeaderItem(*dc, rect, {});
}

void CXTHeaderCtrlTheme::OnDrawItemBackground(
    CDC* dc, CXTHeaderCtrl*, int, const CRect& rect, BOOL isHot, BOOL isPressed)
{
    theme::DrawHeaderItem(*dc, rect, { .isHot = isHot != FALSE, .isPressed = isPressed != FALSE });
}

void CXTHeaderCtrlTheme::OnDrawItemText(CDC* dc, CXTHeaderCtrl* header, int index, CRect rect)
{
    rect.DeflateRect(HeaderTextGap, 0);
    int format = header->GetItemFormat(index) & HDF_JUSTIFYMASK;
    UINT alignment = format == HDF_CENTER ? DT_CENTER : format == HDF_RIGHT ? DT_RIGHT : DT_LEFT;
    CColorText color(dc, theme::Adapt(header->IsWindowEnabled() ? theme::Text : theme::DisabledText));
    dc->SetBkMode(TRANSPARENT);
    auto text = header->GetItemText(index);
    if (text.Find('\n') < 0) {
        dc->DrawText(text, rect, alignment | DT_SINGLELINE | DT_VCENTER | DT_END_ELLIPSIS | DT_NOPREFIX);
        return;
    }
    // DT_VCENTER works for single lines only, so text with line breaks is measured and moved down
    // by hand: 26 needed in a height of 40 starts 7 lower. Text that is too high starts at the
    // top.
    CRect needed = rect;
    dc->DrawText(text, needed, DT_CALCRECT | DT_NOPREFIX);
    rect.top += std::max(0, rect.Height() - needed.Height()) / 2;
    dc->DrawText(text, rect, alignment | DT_NOPREFIX);
}

void CXTHeaderCtrlTheme::OnDrawSortArrow(CDC* dc, CXTHeaderCtrl*, const CRect& rect, BOOL isAscending)
{
    theme::DrawSortMark(*dc, rect.CenterPoint(), isAscending);
}

// ---- Header -----------------------------------------------------------------------------------------------------

void CXTHeaderCtrl::SetTheme(CXTHeaderCtrlTheme* theme)
{
    // Takes ownership and deletes the former theme. Null brings back the default one, so Draw can
    // use m_theme without a check.
    m_theme.reset(theme ? theme : new CXTHeaderCtrlTheme);
    if (m_hWnd)
        Invalidate();
}

void CXTHeaderCtrl::SetSortImage(int column, BOOL isAscending)
{
    m_sortColumn = column;
    m_isAscending = isAscending;
    if (m_hWnd)
        Invalidate();
}

CString CXTHeaderCtrl::GetItemText(int index) const
{
    // Text beyond 511 bytes is cut off. The zeroed buffer yields an empty string if GetItem fails.
    char text[512] = {};
    HDITEM item { .mask = HDI_TEXT, .pszText = text, .cchTextMax = sizeof(text) };
    GetItem(index, &item);
    return text;
}

int CXTHeaderCtrl::GetItemFormat(int index) const
{
    HDITEM item { .mask = HDI_FORMAT };
    GetItem(index, &item);
    return item.fmt;
}

void CXTHeaderCtrl::Draw(CDC& dc)
{
    CContextObjHandler font(&dc, GetFont() ? GetFont() : &theme::GetDefaultFont());
    CRect client;
    GetClientRect(client);
    m_theme->OnDrawBackground(&dc, this, client);
    for (int i = 0; i < GetItemCount(); ++i) {
        CRect rect;
        // Columns of no width have nothing to draw.
        if (!GetItemRect(i, rect) || rect.IsRectEmpty())
            continue;
        m_theme->OnDrawItemBackground(&dc, this, i, rect, i == m_hot, i == m_hot && m_isPressed);
        // Columns of 32 pixels or less show no arrow, which leaves their room to the text. In a
        // column from 0 to 100 the arrow gets 84 to 98 and the text ends at 84.
        if (i == m_sortColumn && rect.Width() > 2 * ArrowRoom) {
            m_theme->OnDrawSortArrow(
                &dc, this, { rect.right - ArrowRoom, rect.top, rect.right - 2, rect.bottom }, m_isAscending);
            rect.right -= ArrowRoom;
        }
        m_theme->OnDrawItemText(&dc, this, i, rect);
    }
}

void CXTHeaderCtrl::OnPaint()
{
    CPaintDC dc(this);
    Draw(dc);
}

LRESULT CXTHeaderCtrl::OnPrintClient(WPARAM wParam, LPARAM)
{
    // The caller's device context comes in wParam, so no CPaintDC is used here.
    if (auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam)))
        Draw(*dc);
    return 0;
}

void CXTHeaderCtrl::OnLButtonDown(UINT flags, CPoint point)
{
    HDHITTESTINFO hit { .pt = point };
    HitTest(&hit);
    // True on an item's face but not on a divider, so dragging a column's edge doesn't draw the
    // item as pressed.
    m_isPressed = hit.flags & HHT_ONHEADER;
    CHeaderCtrl::OnLButtonDown(flags, point);
    if (m_hWnd)
        Invalidate();
}

void CXTHeaderCtrl::KeepWidths()
{
    // A minimum of 0 ends the loop at once: no limit.
    for (int i = 0; m_minimumWidth && i < GetItemCount(); ++i) {
        HDITEM item { .mask = HDI_WIDTH };
        if (GetItem(i, &item) && item.cxy < m_minimumWidth) {
            item.cxy = m_minimumWidth;
            SetItem(i, &item);
        }
    }
}

void CXTHeaderCtrl::OnMouseMove(UINT flags, CPoint point)
{
    HDHITTESTINFO hit { .pt = point };
    HitTest(&hit);
    // Repaints only when the pointer gets to another item, not on each move.
    if (std::exchange(m_hot, hit.iItem) != hit.iItem)
        Invalidate();
    CHeaderCtrl::OnMouseMove(flags, point);
    // The capture is held during a drag, so a column that became too narrow is widened again at
    // each step.
    if (m_hWnd && ::GetCapture() == m_hWnd)
        KeepWidths();
}

void CXTHeaderCtrl::OnLButtonUp(UINT flags, CPoint point)
{
    m_isPressed = false;
    // The base class may notify the parent, whose handler may destroy this window; after that no
    // member may be touched.
    WindowGuard alive(this);
    CHeaderCtrl::OnLButtonUp(flags, point);
    if (!alive)
        return;
    KeepWidths();
    Invalidate();
}

void CXTHeaderCtrl::OnMouseLeave()
{
    // No item has the index -1, so none is drawn hot, nor pressed, as that needs the hot item.
    m_hot = -1;
    Invalidate();
    CHeaderCtrl::OnMouseLeave();
}
