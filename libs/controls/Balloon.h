#pragma once

#include "libs/controls/Pictures.h"
#include "platform/afx.h"
#include "platform/ctl/edit.h"

// A tip with a title in a balloon that points to a place. Deleting it closes it; it never takes the focus.
class CBalloonHelp : public CWnd {
public:
    DECLARE_DYNCREATE(CBalloonHelp)

    enum : unsigned {
        unCLOSE_ON_MOUSE_MOVE = 1, // further than the tolerance
    };

    ~CBalloonHelp() override;

    void SetBackgroundColor(COLORREF color) { m_back = color; }
    void SetTimeout(UINT milliseconds) { m_timeoutMs = milliseconds; } // 0: none
    void SetMouseMoveTolerance(int pixels) { m_tolerance = pixels; }

    using CWnd::Create;
    // The anchor is on the screen. A click opens the address, when there is one.
    BOOL Create(const CString& title, const CString& text, CPoint anchor, unsigned options, CWnd* parent,
        const CString& address = "", HICON icon = nullptr);

protected:
    void OnPaint();
    void OnTimer(UINT_PTR id);
    void OnLButtonUp(UINT flags, CPoint point);
    int OnMouseActivate(CWnd*, UINT, UINT) { return MA_NOACTIVATE; }
    DECLARE_MESSAGE_MAP()

private:
    void Place(CPoint anchor);

    CString m_title;
    CString m_content;
    CString m_address;
    Picture m_icon;
    COLORREF m_back = GetSysColor(COLOR_INFOBK);
    COLORREF m_text = GetSysColor(COLOR_INFOTEXT);
    UINT m_timeoutMs = 0;
    int m_tolerance = 16;
    unsigned m_options = 0;
    CPoint m_mouse; // when it opened
    bool m_isBelow = false; // the anchor, which is above otherwise
    int m_tip = 0; // where it points, from the left
    CFont m_boldFont;
};

// A password field that tells that capitals are locked.
class CBalloonEdit : public CEdit {
public:
    DECLARE_DYNCREATE(CBalloonEdit)

    void SetBalloonText(const char* title, const char* text) { m_title = title, m_content = text; }
    void HideBalloon() { m_balloon.reset(); }

protected:
    void OnSetFocus(CWnd* old);
    void OnKillFocus(CWnd* next);
    void OnKeyUp(UINT key, UINT repeat, UINT flags);
    void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    void UpdateBalloon();

    CString m_title;
    CString m_content;
    std::unique_ptr<CBalloonHelp> m_balloon;
};
