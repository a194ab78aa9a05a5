#pragma once

#include "platform/toolkit/core/XtDefs.h"

// A tip with a title above its text, shown when the program says so.
class CXTTipWindow : public CWnd {
public:
    DECLARE_DYNCREATE(CXTTipWindow)

    ~CXTTipWindow() override;

    BOOL Create(CWnd* owner);
    void SetTipText(const CString& title, const CString& text);
    void SetMargins(CSize margins) { m_margins = margins; }
    // Below the pointer, or below the rectangle, which is on the screen. Hides after `elapseMs`, 0: when the mouse
    // leaves it.
    void ShowTipWindow(const CRect& over, CPoint at, UINT delayMs = 0, UINT elapseMs = 0, bool isCentred = false);
    void HideTipWindow();

protected:
    void OnPaint();
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    void Place();

    CString m_title;
    CString m_text;
    CSize m_margins { 4, 4 };
    int m_lineSpace = 2;
    CRect m_over;
    CPoint m_at;
    UINT m_elapseMs = 0;
    bool m_isCentred = false;
};
