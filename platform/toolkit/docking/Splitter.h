#pragma once

#include "platform/toolkit/docking/Pane.h"

#include <span>

// How one direction of a splitter is shared.
struct XTPPaneExtent {
    int wanted = 0;
    int minimum = 0;
    int maximum = 0;
    bool takesRest = false;
};
// The one that takes the rest gives and takes; without it all grow and shrink alike, within their limits.
std::vector<int> ShareExtent(std::span<const XTPPaneExtent> parts, int total);

class CXTPDockingPaneSplitterWnd;

// Places its children side by side, or one below the other, with bars between them that can be dragged.
class CXTPDockingPaneSplitterContainer : public CObject, public CXTPDockingPaneBase {
public:
    DECLARE_DYNCREATE(CXTPDockingPaneSplitterContainer)

    CXTPDockingPaneSplitterContainer();
    ~CXTPDockingPaneSplitterContainer() override;

    XTPDockingPaneType GetType() const override { return xtpPaneTypeSplitterContainer; }
    BOOL IsHorizontal() const { return m_isHorizontal; } // side by side
    const std::vector<CXTPDockingPaneBase*>& GetChildren() const { return m_children; }
    bool HoldsClient() const;

    CSize GetMinSize() const override;
    CSize GetMaxSize() const override;
    void OnSizeParent(CWnd* parent, CRect rect, void* layout) override;

private:
    friend class CXTPDockingPaneManager;
    friend class CXTPDockingPaneSplitterWnd;

    std::vector<XTPPaneExtent> GetExtents() const;
    int GetBarSize() const;
    void MakeBars(CWnd* parent);
    void DropBars();
    // How far the bar behind that child may go.
    std::pair<int, int> GetLimits(std::size_t index) const;
    void MoveBar(std::size_t index, int distance);

    BOOL m_isHorizontal = TRUE;
    std::vector<CXTPDockingPaneBase*> m_children;
    std::vector<int> m_sizes; // as laid out last
    std::vector<CXTPDockingPaneSplitterWnd*> m_bars; // which delete themselves
};

// The bar behind one child of a splitter.
class CXTPDockingPaneSplitterWnd : public CWnd {
public:
    CXTPDockingPaneSplitterWnd(CXTPDockingPaneSplitterContainer* container, std::size_t index)
        : m_container(container)
        , m_index(index)
    {
    }

protected:
    void PostNcDestroy() override;
    void OnPaint();
    BOOL OnEraseBkgnd(CDC* dc) { return TRUE; }
    BOOL OnSetCursor(CWnd* window, UINT hit, UINT message);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnCancelMode();
    DECLARE_MESSAGE_MAP()

private:
    friend class CXTPDockingPaneSplitterContainer;
    int GetPointerPosition(CPoint point) const; // on the screen, in the direction that it moves
    void Finish(bool isDropped);

    CXTPDockingPaneSplitterContainer* m_container;
    std::size_t m_index;
    bool m_isDragging = false;
    int m_start = 0;
    int m_moved = 0;
    CRect m_place;
};
