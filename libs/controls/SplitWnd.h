#pragma once

#include "libs/controls/Area.h"

enum CSplitAction {
    SplitActionResized = 0,
    SplitActionBarMoved = 1, // by the user or the program
    SplitActionSplit = 2,
    SplitActionMerged = 3,
};

// Child windows in the panes of an area, with bars to drag between them.
class CQOSplitWnd : public CWnd {
public:
    DECLARE_DYNCREATE(CQOSplitWnd)

    // What CreatePaneWindow makes next.
    void SetPaneClass(CRuntimeClass* paneClass) { m_paneClass = paneClass; }
    // Hidden, at that place in the order. The parameter comes as lpCreateParams.
    BOOL CreatePaneWindow(int index, const RECT& rect, UINT id, void* param);
    UINT GetNextPaneID() const;
    int GetPaneIndex(const CWnd* pane) const; // -1: none of ours
    CWnd* GetPaneWnd(int index) const;
    int GetPaneWndCount() const { return static_cast<int>(m_paneWindows.size()); }
    CArea& GetArea() { return m_area; }
    void SetArea(const CArea& area) { m_area = area; }

    // The pane takes its neighbours on that side in (0 left, 1 above, 2 right, 3 below); their windows are destroyed.
    BOOL Merge(CWnd* pane, int type);
    // Its neighbours take the room.
    BOOL DeletePane(CWnd* pane);

    // Sizes are scaled from the area that was saved last, so that nothing drifts.
    void SaveLastArea() { m_lastArea = m_area; }
    void RestoreLastArea() { m_area = m_lastArea; }
    CSize CalcMinSize() const { return m_area.GetSmallestSize(); }
    void PlacePanes();

    BOOL IsTracking() const { return m_isTracking; }
    void SetBarColor(COLORREF color);

protected:
    virtual void OnDrawPaneBorder(CDC* dc, CWnd* pane, const RECT& rect) { }
    // After it happened: CSplitAction.
    virtual void OnAction(int action) { }
    // The user made the pane smaller than it can be. FALSE: it comes back.
    virtual BOOL CanMergeAway(CWnd* pane) { return TRUE; }
    // Width or height below which the user's drag merges a pane away.
    virtual int GetLeastPaneSize() const { return m_area.GetMinSize(); }

    // Width or height at which the bar stops.
    virtual int GetDragLimit() const { return 0; }

    BOOL PreCreateWindow(CREATESTRUCT& create) override;
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    void OnPaint();
    BOOL OnEraseBkgnd(CDC*) { return TRUE; }
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnCaptureChanged(CWnd* window);
    DECLARE_MESSAGE_MAP()

    CArea m_area;
    CArea m_lastArea;
    std::vector<HWND> m_paneWindows; // in the order of the area's panes
    BOOL m_isTracking = FALSE;

private:
    bool MergeAwayTooSmall();
    void DestroyPane(int index);

    CRuntimeClass* m_paneClass = nullptr;
    CArea::Bar m_bar;
    int m_grip = 0;
    COLORREF m_barColor = RGB(160, 160, 160);
};
