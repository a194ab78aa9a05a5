#include "ui/UIEditBox.h"

#include "platform/gdi/guards.h"

IMPLEMENT_DYNCREATE(CUIEditBox, CEdit)

BEGIN_MESSAGE_MAP(CUIEditBox, CEdit)
ON_WM_CHAR()
ON_WM_SETCURSOR()
ON_WM_CONTEXTMENU()
ON_MESSAGE(WM_PRINT, OnPrint)
END_MESSAGE_MAP()

bool CUIEditBox::Takes(char32_t character) const
{
    constexpr char32_t Delete = 0x7F;
    if (m_refused.find(character) != std::u32string::npos)
        return false;
    if (character < ' ' || character == Delete || (character >= '0' && character <= '9'))
        return true;
    if (character != '.')
        return false;
    CString text;
    GetWindowText(text);
    return !text.IsEmpty() && text.Find('.') < 0;
}

void CUIEditBox::OnChar(UINT character, UINT repeat, UINT flags)
{
    if (Takes(character))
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
