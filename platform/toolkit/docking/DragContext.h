#pragma once

#include "platform/toolkit/docking/Pane.h"

constexpr int xtpPaneDockInto = 4; // as a further tab

struct XTPDOCKTARGET {
    int direction = -1; // XTPDockingPaneDirection, xtpPaneDockInto; -1: the pane will float
    CXTPDockingPaneBase* neighbour = nullptr; // null: the edge of the whole layout
    CRect rect; // on the screen, where the pane will stand

    bool operator==(const XTPDOCKTARGET&) const = default;
};

// One drag of a container by its caption: an outline goes with the pointer, markers show where it may be docked.
class CXTPDockingPaneContext : public CObject {
public:
    DECLARE_DYNCREATE(CXTPDockingPaneContext)

    CXTPDockingPaneContext();
    ~CXTPDockingPaneContext() override;

    virtual void Start(CXTPDockingPaneTabbedContainer* container, CPoint screen);
    // A step of the pointer.
    virtual void Drag(CPoint screen);
    virtual void Drop();
    virtual void Cancel();
    void Forget(const CXTPDockingPaneBase* part); // it ends
    bool IsDragging() const { return m_container != nullptr; }

    // What the markers may offer.
    virtual BOOL AcceptsTarget(const XTPDOCKTARGET& target) { return TRUE; }
    const XTPDOCKTARGET& GetTarget() const { return m_target; }

protected:
    // With Ctrl nothing is docked.
    XTPDOCKTARGET FindTarget(CPoint screen);

    CXTPDockingPaneTabbedContainer* m_container = nullptr;

private:
    class Markers;
    class Hint;
    void ShowMarkers(CXTPDockingPaneBase* over, const CRect& onScreen);

    CPoint m_grip; // of the pointer in the outline
    CRect m_outline;
    XTPDOCKTARGET m_target;
    std::unique_ptr<Hint> m_hint;
    std::unique_ptr<Markers> m_markers;
};
