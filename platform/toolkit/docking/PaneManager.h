#pragma once

#include "platform/toolkit/docking/DockingPaintManager.h"
#include "platform/toolkit/docking/DragContext.h"
#include "platform/toolkit/docking/MiniWnd.h"
#include "platform/toolkit/docking/Splitter.h"
#include "platform/toolkit/docking/TabbedContainer.h"
#include "platform/win/control.h"

class CXTPCommandBars;

// The panes of one site, a frame or any other window, around its client area. Several managers may share a site: each
// takes its part of what the one before left. What the program does here it is never asked about; the user's actions
// are reported to the site, which may refuse them.
class CXTPDockingPaneManager : public CCmdTarget, public CXTPSiteLayout, private MessageObserver {
public:
    DECLARE_DYNCREATE(CXTPDockingPaneManager)

    CXTPDockingPaneManager();
    ~CXTPDockingPaneManager() override;

    // The bars of the site, where it has some, say how much room there is; else its client area does.
    BOOL InstallDockingPanes(CWnd* site);
    CWnd* GetSite() const { return CWnd::FromHandle(m_site); }
    // For sites that share their area out themselves: from now on only this rectangle counts.
    void SetArea(const CRect& area);

    // ---- Panes
    CXTPDockingPane* CreatePane(
        int id, const CRect& rect, XTPDockingPaneDirection direction, CXTPDockingPaneBase* neighbour = nullptr);
    // Beside the neighbour; without one along the edge of all others.
    void DockPane(CXTPDockingPane* pane, XTPDockingPaneDirection direction, CXTPDockingPaneBase* neighbour = nullptr);
    void FloatPane(CXTPDockingPane* pane, const CRect& onScreen = {});
    // Into the container of the other pane.
    void AttachPane(CXTPDockingPane* pane, CXTPDockingPane* to);
    void HidePane(CXTPDockingPane* pane);
    void ClosePane(CXTPDockingPane* pane);
    void ShowPane(CXTPDockingPane* pane, BOOL setFocus = TRUE); // where it was last, in front
    void DestroyPane(CXTPDockingPane* pane);
    void DestroyAll();
    CXTPDockingPane* FindPane(int id) const;
    const std::vector<std::unique_ptr<CXTPDockingPane>>& GetPanes() const { return m_panes; }
    // The neighbour of panes that stand next to the client area.
    CXTPDockingPaneBase* GetClientPane() { return &m_client; }
    CRect GetClientRect() const { return m_client.m_rect; }
    void SetClientMinSize(CSize size) { m_client.m_minimumSize = size; } // panes give way to it
    BOOL HasFocus(const CXTPDockingPane* pane) const;

    void RecalcLayout();
    void RedrawPanes();
    void UpdatePanes(); // at idle: which one is active

    // ---- Look
    void SetCustomTheme(CXTPDockingPanePaintManager* theme); // owned
    void SetTheme(int theme); // all numbers look alike
    CXTPDockingPanePaintManager* GetPaintManager() const { return m_paintManager.get(); }
    CXTPImageManager* GetImageManager() const;
    void SetImageManager(CXTPImageManager* images); // shared
    // Owned; for all drags from now on.
    void SetDockingContext(CXTPDockingPaneContext* context);
    CXTPDockingPaneContext* GetDockingContext() const { return m_context.get(); }

    // ---- Settings
    BOOL m_usesSplitterTracker = FALSE; // sizes change when the bar is let go
    BOOL m_showsContentsWhileDragging = TRUE;
    BOOL m_hasAlphaContext = TRUE; // translucent hints
    BOOL m_hasStickers = TRUE; // markers to dock at
    BOOL m_canMaximize = FALSE;

    // Everything in the layout is made here.
    virtual CXTPDockingPaneBase* OnCreatePane(XTPDockingPaneType type);

    // ---- For the parts
    void HandleCaptionButton(CXTPDockingPaneTabbedContainer* container, UINT button);
    void Forget(const CXTPDockingPaneBase* part); // its window has ended
    void OnContainerDestroyed(CXTPDockingPaneTabbedContainer* container); // by somebody else
    void OnSiteLayout(CRect& rest) override;
    // Asks the site, or tells it. False: refused.
    bool NotifyAction(int action, CXTPDockingPane* pane);
    void NotifyShow(CXTPDockingPane* pane);
    CXTPDockingPaneTabbedContainer* FindContainerAt(CPoint screen, const CXTPDockingPaneBase* except) const;
    CRect GetLayoutRect() const { return m_area; } // of the site
    void DockContainer(CXTPDockingPaneTabbedContainer* container, const XTPDOCKTARGET& target);
    void FloatContainer(CXTPDockingPaneTabbedContainer* container, const CRect& onScreen);

private:
    class ClientPane : public CXTPDockingPaneBase {
    public:
        XTPDockingPaneType GetType() const override { return xtpPaneTypeClient; }
        CSize GetMinSize() const override { return m_minimumSize; }
        void OnSizeParent(CWnd*, CRect rect, void*) override { m_rect = rect; }
        CRect m_rect;
        CSize m_minimumSize;
    };

    template <class Part> Part* Make(XTPDockingPaneType type);
    bool OnObserved(HWND window, UINT message, WPARAM wParam, LPARAM lParam, LRESULT& result) override;
    void Uninstall();
    CXTPDockingPaneTabbedContainer* MakeContainer(CXTPDockingPane* pane);
    void Insert(CXTPDockingPaneBase* node, XTPDockingPaneDirection direction, CXTPDockingPaneBase* neighbour);
    void Replace(CXTPDockingPaneBase* old, CXTPDockingPaneBase* node);
    void TakeOut(CXTPDockingPaneBase* node);
    bool IsDocked(const CXTPDockingPaneBase* node) const;
    void TakeFromContainer(CXTPDockingPane* pane);
    void DestroyContainer(CXTPDockingPaneTabbedContainer* container);
    void DestroyMiniWnd(CXTPDockingPaneMiniWnd* window);
    void PutAway(CXTPDockingPane* pane, bool isClosed);
    void LayOut(const CRect& area);

    HWND m_site = nullptr;
    CXTPCommandBars* m_bars = nullptr;
    bool m_hasOwnArea = false;
    CRect m_area;
    std::vector<std::unique_ptr<CXTPDockingPane>> m_panes;
    // Windows delete themselves at their end.
    std::vector<CXTPDockingPaneTabbedContainer*> m_containers;
    std::vector<CXTPDockingPaneMiniWnd*> m_miniWindows;
    std::vector<std::unique_ptr<CXTPDockingPaneSplitterContainer>> m_splitters;
    std::unique_ptr<CXTPDockingPaneAutoHidePanel> m_panels[4];
    ClientPane m_client;
    CXTPDockingPaneBase* m_root = &m_client; // null: the client is hidden and nothing docked
    std::unique_ptr<CXTPDockingPanePaintManager> m_paintManager;
    std::unique_ptr<CXTPDockingPaneContext> m_context;
    CXTPImageManager* m_images = nullptr;
    CXTPDockingPaneTabbedContainer* m_active = nullptr;
    bool m_isLayingOut = false;
    bool m_isLayoutDue = false;
    bool m_isEnding = false;
};
