#pragma once

#include "platform/ctl/edit.h"

// The text of a notice, in colors and a font of its own.
class CPopupEdit : public CEdit {
public:
    DECLARE_DYNCREATE(CPopupEdit)

    BOOL CreateReadOnly(CWnd* parent, const CRect& place, const CString& text);
    void SetBkColor(COLORREF color);
    void SetTextColor(COLORREF color);
    void SetEditFont(const LOGFONT* font);

private:
    HBRUSH CtlColor(CDC* dc, UINT kind);

    COLORREF m_textColor = 0;
    COLORREF m_backColor = RGB(255, 255, 255);
    CBrush m_brush { m_backColor };
    CFont m_font;

    DECLARE_MESSAGE_MAP()
};
