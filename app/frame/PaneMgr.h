#pragma once

#include "platform/toolkit/docking/PaneManager.h"
#include "shell/HelpPanes.h"

#include <map>

class CWVHelpDialog;

class CWVPaneTabbedContainer : public CXTPDockingPaneTabbedContainer {
public:
    DECLARE_DYNCREATE(CWVPaneTabbedContainer)

    void SelectPane(CXTPDockingPane* pane, BOOL setFocus = TRUE) override;
    BOOL IsCaptionButtonVisible(CXTPDockingPaneCaptionButton* button) override;
    void OnCaptionButtonClick(CXTPDockingPaneCaptionButton* button) override;
    void OnSizeParent(CWnd* parent, CRect rect, void* layout) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;

    CRect m_columnBefore; // on the screen, before it was collapsed
};

// A floating pane keeps its size, and its close button only puts it out of sight.
class CWVPaneMiniWnd : public CXTPDockingPaneMiniWnd {
public:
    void OnCaptionButtonClick(CXTPDockingPaneCaptionButton* button) override;
    void OnChildContainerChanged() override;
};

// The docking panes of a main frame. The navigation pane shows beside those pages for which the user left it open.
class CWVPaneManager : public CXTPDockingPaneManager, public IHelpPanes {
public:
    static constexpr int HelpPane = 6704;

    CWVPaneManager();
    ~CWVPaneManager() override;

    CWVHelpDialog& GetHelpDialog() const { return *m_dialog; }
    BOOL InstallPanes(CWnd* frame, UINT titleId);
    void UpdateHelpPane(const CString& address) override;
    void SetHelpPaneVisible(bool isVisible);
    void SetHelpPaneCloseable(bool isCloseable) { m_isHelpCloseable = isCloseable; }
    void SetHelpPaneDisplayFlag(int flag);
    void ShowHelpPane(bool isFloating);
    void HideHelpPane();
    void CollapseHelpPane(); // one that cannot be closed
    bool IsHelpPaneOpen() const;
    void ResizeHelpPaneColumn(int pane, int mode, int width); // 0 collapse, 1 expand
    bool LocateInHelpPane(int kind, const CString& text) override;
    void RefreshHelpPaneFonts();
    void SetPageMemory(int kind) { m_pages[m_mode] = kind; }
    bool TakesFocus() const { return m_takesFocus; }
    int GetMode() const { return m_mode; }
    bool IsCloseable(const CXTPDockingPane* pane) const { return pane->GetID() != HelpPane || m_isHelpCloseable; }
    int GetCollapsedWidth() const { return m_collapsedWidth; }

    CXTPDockingPaneBase* OnCreatePane(XTPDockingPaneType type) override;

private:
    enum Mode { PageMode = 1, WebMode = 2 };
    static constexpr int PreferredWidth = 200;

    bool IsAway(const CXTPDockingPane* pane) const { return pane->IsHidden() || pane->IsClosed(); }

    std::map<int, bool> m_visibility; // by mode
    std::map<int, int> m_pages;
    int m_mode = 0;
    bool m_takesFocus = true;
    bool m_isHelpCloseable = true;
    int m_collapsedWidth = 10;
    std::unique_ptr<CWVHelpDialog> m_dialog;
};
