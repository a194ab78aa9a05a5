#pragma once

#include "platform/afx.h"

class CFontRef;

// A tag on a chart's axis that reads the value or the time under the cross-hair.
class CToolYValueWnd : public CWnd {
public:
    DECLARE_DYNCREATE(CToolYValueWnd)

    static CSize CalcSize(CFontRef& font, const CString& text);
    void Show(CWnd& chart, CFontRef& font, const CString& text, const CRect& place);
    void Hide();

private:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    LRESULT OnNcHitTest(CPoint) { return HTTRANSPARENT; }

    CFontRef* m_font = nullptr;
    CString m_text;

    DECLARE_MESSAGE_MAP()
};
