#pragma once

#include "util/FontSize.h"

// One line of text that stands in place of a cell's panes.
class CMsgWnd : public CWnd {
public:
    DECLARE_DYNCREATE(CMsgWnd)

    const CString& GetText() const { return m_text; }
    void SetText(const CString& text);
    void PaintTo(CDC* dc);

private:
    int OnCreate(const CREATESTRUCT* create);
    void OnPaint();
    void OnSize(UINT, int, int) { Invalidate(FALSE); }

    CString m_text;
    CFontSize m_font;

    DECLARE_MESSAGE_MAP()
};
