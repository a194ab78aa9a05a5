#pragma once

#include "libs/controls/FlatScrollbar.h"
#include "platform/gdi/document.h"

class CColorSet;

// An HTML text from a feed, in its own styles: it runs no scripts and loads nothing. A click on a link sends
// WM_HTML_OPENOUTSIDE to the parent.
class CStyledTextWnd : public CWnd {
public:
    using CWnd::Create;
    BOOL Create(CWnd& parent, UINT id);

    void SetHtml(const CString& html); // keeps its place where the text is as long
    void SetColors(const CColorSet& colors);
    void ScrollByKey(UINT key);
    void PrintTo(CDC& dc, const CRect& place) const;

private:
    void OnSize(UINT, int, int) { Arrange(); }
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnVScroll(UINT code, UINT position, CScrollBar*);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);

    void Arrange();
    void ScrollTo(int top);
    int GetPageHeight() const;

    std::unique_ptr<CHtmlDocument> m_document;
    CFlatScrollbar m_scrollBar;
    COLORREF m_back = RGB(255, 255, 255);
    int m_width = 0; // of the text
    int m_height = 0;
    int m_top = 0;

    DECLARE_MESSAGE_MAP()
};
