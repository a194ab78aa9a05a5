#pragma once

#include "libs/controls/IconButton.h"
#include "libs/controls/ToolTip.h"
#include "news/list/NewsGrid.h"
#include "pages/ChildPaneSplitWnd.h"
#include "ui/table/RowScrollBar.h"

class CNewsPaneWnd;

// The upper part of a news pane: a line that names sources and filters, and the headlines with their scroll bar.
class CNewsTitleWnd : public CChildPaneSplitWnd {
public:
    DECLARE_DYNCREATE(CNewsTitleWnd)

    void OnNewsChanged();
    void UpdateFont();
    void UpdateColors();
    void Arrange(); // header, grid and scroll bar
    CNewsGrid& GetGrid() { return *m_grid; }
    CString GetHeaderText() const;
    void Draw(CDC& dc);

private:
    enum Control : UINT { NewestButton = 9073, ScrollBar, Grid };

    int GetHeaderHeight() const;
    void DrawHeader(CDC& dc) const;
    void ShowPosition();

    int OnCreate(const CREATESTRUCT* create);
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    void OnSetFocus(CWnd* old);
    void OnKillFocus(CWnd* next);
    void OnKeyDown(UINT key, UINT repeats, UINT flags);
    void OnVScroll(UINT code, UINT position, CScrollBar* bar);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    void OnNewest();
    void OnLButtonDblClk(UINT flags, CPoint point);

    CNewsPaneWnd* m_pane = nullptr;
    std::unique_ptr<CNewsGrid> m_grid;
    CRowScrollBar m_scrollBar;
    CQOIconButton m_newest;
    CQOToolTip m_toolTip;
    bool m_isTextClicked = false; // the last click was on the headline whose text is shown

    DECLARE_MESSAGE_MAP()
};
