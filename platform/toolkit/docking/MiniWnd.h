#pragma once

#include "platform/toolkit/docking/Pane.h"

// A small window of its own around a container that was taken out of the layout. With WS_THICKFRAME its edges size it.
class CXTPDockingPaneMiniWnd : public CWnd, public CXTPDockingPaneBase {
public:
    DECLARE_DYNCREATE(CXTPDockingPaneMiniWnd)

    ~CXTPDockingPaneMiniWnd() override;

    XTPDockingPaneType GetType() const override { return xtpPaneTypeMiniWnd; }
    CXTPDockingPaneTabbedContainer* GetContainer() const { return m_container; }

    // A button of the container's caption.
    virtual void OnCaptionButtonClick(class CXTPDockingPaneCaptionButton* button);
    // Its container has another selected pane, or other sizes.
    virtual void OnChildContainerChanged() { InvalidatePane(); }
    virtual void InvalidatePane();
    // Whole on the work area, and seen.
    void Expand();

    CSize GetMinSize() const override;
    CSize GetMaxSize() const override;
    void OnSizeParent(CWnd* parent, CRect rect, void* layout) override;

protected:
    void PostNcDestroy() override { DeleteSelf(); }
    void OnPaint();
    void OnSize(UINT type, int width, int height);
    void OnSetFocus(CWnd* before); // the keys are for what it holds
    UINT OnNcHitTest(CPoint screen);
    void OnClose();
    DECLARE_MESSAGE_MAP()

private:
    friend class CXTPDockingPaneManager;

    BOOL CreateFor(CXTPDockingPaneTabbedContainer* container, const CRect& onScreen);

    CXTPDockingPaneTabbedContainer* m_container = nullptr;
};

// The hidden panes of one side. They leave no tabs: only the program brings them back.
class CXTPDockingPaneAutoHidePanel : public CWnd, public CXTPDockingPaneBase {
public:
    DECLARE_DYNCREATE(CXTPDockingPaneAutoHidePanel)

    XTPDockingPaneType GetType() const override { return xtpPaneTypeAutoHidePanel; }
    XTPDockingPaneDirection GetDirection() const { return m_direction; }
    const std::vector<CXTPDockingPane*>& GetPanes() const { return m_panes; }

    // The panel takes nothing of the rectangle.
    void OnSizeParent(CWnd* parent, CRect rect, void* layout) override { }

private:
    friend class CXTPDockingPaneManager;

    XTPDockingPaneDirection m_direction = xtpPaneDockLeft;
    std::vector<CXTPDockingPane*> m_panes;
};
