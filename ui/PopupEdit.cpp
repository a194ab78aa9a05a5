#include "ui/PopupEdit.h"

IMPLEMENT_DYNCREATE(CPopupEdit, CEdit)

BEGIN_MESSAGE_MAP(CPopupEdit, CEdit)
ON_WM_CTLCOLOR_REFLECT()
END_MESSAGE_MAP()

BOOL CPopupEdit::CreateReadOnly(CWnd* parent, const CRect& place, const CString& text)
{
    constexpr UINT Id = 100; // no button of a dialog has it
    if (!Create(WS_CHILD | WS_VISIBLE | WS_VSCROLL | ES_MULTILINE | ES_READONLY, place, parent, Id))
        return FALSE;
    SetWindowText(text);
    return TRUE;
}

void CPopupEdit::SetBkColor(COLORREF color)
{
    m_backColor = color;
    m_brush.DeleteObject();
    m_brush.CreateSolidBrush(color);
    if (m_hWnd)
        Invalidate();
}

void CPopupEdit::SetTextColor(COLORREF color)
{
    m_textColor = color;
    if (m_hWnd)
        Invalidate();
}

void CPopupEdit::SetEditFont(const LOGFONT* font)
{
    SetFont(nullptr);
    m_font.DeleteObject();
    if (font && m_font.CreateFontIndirect(*font))
        SetFont(&m_font);
}

HBRUSH CPopupEdit::CtlColor(CDC* dc, UINT)
{
    dc->SetTextColor(m_textColor);
    dc->SetBkColor(m_backColor);
    return m_brush;
}
