#pragma once

#include "libs/controls/FlatScrollbar.h"
#include "ui/grid/Grid.h"
#include "ui/grid/ShiftArrowButton.h"

class IAlertView;
class RIRPaneWnd;

// What stands around the grid of alerts: a scroll bar for its rows, two arrows for its columns, and in the title the
// link to its sources.
class AlertPanel {
public:
    explicit AlertPanel(RIRPaneWnd& pane)
        : m_pane(pane)
    {
    }

    bool Create();
    void SetView(IAlertView* view); // null: the pane shows something else
    void ApplyColors(int colorStyle);

    // The user who has scrolled keeps his place while newer rows come in above it.
    void Layout(const CRect& client, const CRect& title);
    void ResetRows();
    void DrawLink(CDC& dc);

    void Scroll(UINT code, int position); // as WM_VSCROLL
    bool ScrollByWheel(int delta);
    void ShiftColumns(UINT command);
    void OnGridNotify(const GridNotify& notify, WPARAM code);
    void SetOrder(int order);
    void OnTabChange();
    bool TrackLink(CPoint point); // true: it is there
    void ClickLink();

private:
    int GetVisibleRows() const;
    int GetOverflow() const; // rows that the grid has no room for
    bool NeedsColumnScroll() const;
    void ScrollTo(int row);
    void PlaceScrollBar(CRect bar);
    void PlaceArrows(const CRect& header);
    void UpdateArrows();

    RIRPaneWnd& m_pane;
    IAlertView* m_view = nullptr;
    CFlatScrollbar m_scrollBar;
    CShiftArrowButton m_left { false }, m_right { true };
    CRect m_link;
    bool m_isLinkHot = false;
    int m_firstRow = 0;
    int m_rowCount = 0; // at the last layout
    int m_arrivedCount = 0; // the same way
};
