#pragma once

#include "libs/controls/SplitWnd.h"
#include "pages/Layout.h"
#include "pages/PageData.h"
#include "pages/pane/PaneFrame.h"

#include <deque>
#include <functional>
#include <map>

class CPageViewWnd;

// The window of one page: a cell for each record, in their order. The records take its rectangles only when the user
// has changed the layout, so that resizing never drifts. Deletes itself.
class CPageSplitWnd : public CQOSplitWnd {
public:
    DECLARE_DYNAMIC(CPageSplitWnd)

    CPageSplitWnd(CPageViewWnd& view, CPageData& page);

    CPageData& GetPage() const { return m_page; }
    CPaneFrame* GetCell(int index) const { return static_cast<CPaneFrame*>(GetPaneWnd(index)); }
    bool CreateCellWindows();
    void DestroyCellWindows();
    void ApplyColors();

    // Whatever a visit destroys, this window included, is not visited.
    template <class Visit> void ForEachCell(Visit visit) const
    {
        for (auto handle : std::vector(m_paneWindows)) {
            if (auto* cell = static_cast<CPaneFrame*>(FromHandle(handle)))
                visit(*cell);
        }
    }
    template <class Visit> void ForEachShownPane(Visit visit) const
    {
        ForEachCell([&](CPaneFrame& cell) {
            if (auto* pane = cell.GetActivePane())
                visit(*pane);
        });
    }

    CPaneFrame* GetZoomedCell() const { return static_cast<CPaneFrame*>(FromHandle(m_zoomedCell)); }
    void ZoomCell(CPaneFrame* cell); // null: all cells again

    // Changes of the layout, which can be undone
    bool CanSplit(const CPaneFrame* cell, CAreaSplit way) const;
    CPaneFrame* Split(CPaneFrame* cell, CAreaSplit way); // the new one
    // The cells that it would take in: those to its right, else below, to its left or above.
    std::vector<int> FindCellsToMerge(const CPaneFrame* cell) const;
    void MergeInto(CPaneFrame* cell);
    bool CanDelete(const CPaneFrame* cell) const;
    void Delete(CPaneFrame* cell);
    void MoveCellEdge(const CRect& now, const CRect& old); // the bar at its right

    // Undoing a step touches only the cells that it made, changed or took away.
    void ReplaceContent(CPaneFrame& cell, const std::function<void()>& replace);
    bool CanUndo() const { return !m_undoSteps.empty(); }
    int CountPanesAddedByUndo() const;
    bool UndoLosesContent() const; // the cell that the step made has been changed since
    void Undo();

    BOOL PreTranslateMessage(MSG* message) override;

protected:
    void OnAction(int action) override;
    BOOL CanMergeAway(CWnd* pane) override;
    int GetLeastPaneSize() const override;
    int GetDragLimit() const override;
    void PostNcDestroy() override { DeleteSelf(); }

private:
    // Cells are known by their places, which hold because steps are undone in reverse order.
    struct UndoStep {
        CLayout layout;
        int activeCell = 0;
        int madeCell = -1;
        std::int64_t lastChange = -1; // of the made cell, as the step left it; -1: it had no content
        std::map<int, std::unique_ptr<CMultiPaneDataSet>> goneCells;
    };

    void TakeLayoutFromPage();
    void StoreLayoutInPage();
    CPaneFrame* CreateCell(int index);
    void DropCell(int index);
    UndoStep& BeginUndoStep();
    int FindSideToMerge(const CPaneFrame* cell) const;
    std::optional<CPoint> FindGrip(CPoint point) const;
    void TellTracking(bool isTracking);

    void OnSize(UINT type, int width, int height);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnCaptureChanged(CWnd* window);

    CPageViewWnd& m_view;
    CPageData& m_page;
    HWND m_zoomedCell = nullptr;
    CArea m_areaBeforeDrag;
    std::deque<UndoStep> m_undoSteps;

    DECLARE_MESSAGE_MAP()
};
