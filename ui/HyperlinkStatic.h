#pragma once

#include "platform/ctl/static.h"

// Posted to the parent for a click: wParam is the control's id, lParam the control.
constexpr UINT WM_HYPERLINK_CLICKED = WM_USER + 0x73;

// A centred text that is underlined under the pointer and tells its parent of clicks. What is set shows with the next
// paint.
class CHyperlinkStatic : public CStatic {
public:
    DECLARE_DYNAMIC(CHyperlinkStatic)

    void SetText(const CString& text) { m_text = text; } // the window's own text isn't shown
    void SetBkColor(COLORREF color) { m_backColor = color; }
    void SetHoverColor(COLORREF color) { m_linkColor = color; } // while it can be clicked
    void SetTextColor(COLORREF color) { m_textColor = color; } // while it can't
    // Off: a plain label, whose clicks are the parent's.
    void SetClickable(bool isClickable) { m_isClickable = isClickable; }

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonDown(UINT flags, CPoint point);
    void OnPaint();
    DECLARE_MESSAGE_MAP()

    CString m_text;
    bool m_isClickable = true;
    bool m_isHot = false;
    COLORREF m_backColor = RGB(255, 255, 255);
    COLORREF m_linkColor = RGB(0, 0, 255);
    COLORREF m_textColor = RGB(0, 0, 0);
};
