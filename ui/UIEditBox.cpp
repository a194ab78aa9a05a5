/*
 * Narrows an edit control to typed digits, points and commas, and draws its text on request into a
 * device context it is given.
 */
#include "ui/UIEditBox.h"

#include "platform/gdi/guards.h"

IMPLEMENT_DYNCREATE(CUIEditBox, CEdit)

BEGIN_MESSAGE_MAP(CUIEditBox, CEdit)
ON_WM_CHAR()
ON_WM_SETCURSOR()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_PRINT, OnPrint)
END_MESSAGE_MAP()

void CUIEditBox::OnChar(UINT character, UINT repeat, UINT flags)
{
    constexpr UINT Delete = 0x7F;
    // Codes below the space must pass: Backspace and the edit control's Ctrl+C and Ctrl+V arrive
    // as such characters. Pasted text isn't filtered here.
    bool isOfNumber = (character >= '0' && character <= '9') || character == '.' || character == ',';
    if (isOfNumber || character < ' ' || character == Delete)
        CEdit::OnChar(character, repeat, flags);
}

BOOL CUIEditBox::OnSetCursor(CWnd*, UINT, UINT)
{
    ::SetCursor(LoadCursor(IDC_IBEAM));
    return TRUE;
}

LRESULT CUIEditBox::OnPrint(WPARAM wParam, LPARAM)
{
    auto* dc = CDC::FromHandle(reinterpret_cast<HDC>(wParam));
    if (!dc)
        return 0;
    CRect client;
    GetClientRect(client);
    CString text;
    GetWindowText(text);
    CContextObjHandler<CFont> selected(dc, GetFont());
    dc->DrawText(text, client, DT_VCENTER | DT_NOPREFIX);
    return 1;
}
