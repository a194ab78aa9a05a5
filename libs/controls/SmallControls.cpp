#include "libs/controls/SmallControls.h"

#include "platform/win/adapt.h"
#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CVariantButton, CXTButton)

void CVariantButton::DrawItem(DRAWITEMSTRUCT* draw)
{
    CXTButton::DrawItem(draw);
    if (m_variant != 0)
        return;
    auto* dc = CDC::FromHandle(draw->hDC);
    auto at = CRect(draw->rcItem).CenterPoint();
    CPen pen(PS_SOLID, 2, theme::Adapt(draw->itemState & ODS_DISABLED ? theme::DisabledText : theme::Text));
    CContextObjHandler cross(dc, &pen);
    dc->MoveTo(at.x - 3, at.y - 3);
    dc->LineTo(at.x + 4, at.y + 4);
    dc->MoveTo(at.x + 3, at.y - 3);
    dc->LineTo(at.x - 4, at.y + 4);
}

// ---- Selected text ----------------------------------------------------------------------------------------------

IMPLEMENT_DYNCREATE(CFocusEdit, CEdit)

BEGIN_MESSAGE_MAP(CFocusEdit, CEdit)
ON_WM_SETFOCUS()
ON_WM_LBUTTONUP()
END_MESSAGE_MAP()

void CFocusEdit::OnSetFocus(CWnd* old)
{
    CEdit::OnSetFocus(old);
    SetSel(0, -1);
    // The click that brought the focus puts the caret afterwards.
    m_selectsOnRelease = GetKeyState(VK_LBUTTON) < 0;
}

void CFocusEdit::OnLButtonUp(UINT flags, CPoint point)
{
    CEdit::OnLButtonUp(flags, point);
    int start = 0, end = 0;
    GetSel(start, end);
    if (std::exchange(m_selectsOnRelease, false) && start == end)
        SetSel(0, -1);
}

IMPLEMENT_DYNCREATE(CMyXTColorPopup, CXTColorPopup)
