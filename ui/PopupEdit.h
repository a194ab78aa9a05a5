#pragma once

#include "platform/ctl/edit.h"

// The text of a notice, in colours and a font of its own.
class CPopupEdit : public CEdit {
public:
    DECLARE_DYNCREATE(CPopupEdit)

    BOOL CreateReadOnly(CWnd* parent, const CRect& place, const CString& text);
    void SetBkColor(COLORREF colour);
    void SetTextColor(COLORREF colour);
    void SetEditFont(const LOGFONT* font);

private:
    HBRUSH CtlColor(CDC* dc, UINT kind);

    COLORREF m_textColour = 0;
    COLORREF m_backColour = RGB(255, 255, 255);
    CBrush m_brush { m_backColour };
    CFont m_font;

    DECLARE_MESSAGE_MAP()
};
