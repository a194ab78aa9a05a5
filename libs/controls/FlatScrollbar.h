#pragma once

#include "platform/afx.h"
#include "platform/win/scrollpart.h"

// A scroll bar in the colors of a pane. It tells its parent by WM_VSCROLL and WM_HSCROLL and leaves the position to
// it. The arrows of a horizontal bar send 6 and 7, not 0 and 1.
class CFlatScrollbar : public CWnd {
public:
    DECLARE_DYNCREATE(CFlatScrollbar)

    static constexpr int Thickness = 16;

    using CWnd::Create;
    BOOL Create(const char* className, const char* title, DWORD style, const RECT& rect, CWnd* parent, UINT id,
        BOOL horizontal, int colorStyle);

    BOOL SetScrollInfo(SCROLLINFO info, BOOL redraw = TRUE);
    // All members; fMask is 0 while nothing was ever set.
    BOOL GetScrollInfo(SCROLLINFO& info) const;
    int GetScrollPos() const { return m_bar.GetPosition(); }
    int SetScrollPos(int position, BOOL redraw = TRUE); // returns the one before
    void ColorSetChange(int colorStyle);
    void Printing(CDC* dc);

protected:
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    LRESULT OnPrintClient(WPARAM wParam, LPARAM lParam);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point) { OnLButtonDown(flags, point); }
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnLButtonUp(UINT flags, CPoint point);
    void OnCaptureChanged(CWnd* window);
    void OnTimer(UINT_PTR id);
    DECLARE_MESSAGE_MAP()

private:
    void Draw(CDC& dc, const CRect& rect) const;
    void Tell(int code, int position);
    CRect GetBar() const;

    ScrollBarPart m_bar { true };
    ScrollBarPart::Part m_hot = ScrollBarPart::Part::None;
    bool m_isHorizontal = false;
    bool m_isSet = false;
    bool m_isHiddenByRange = false;
    int m_colorStyle = -1;
    CPoint m_mouse;
};
