#pragma once

#include "platform/toolkit/core/XtDefs.h"

class CXTPDockingPaneManager;
class CXTPDockingPaneSplitterContainer;
class CXTPDockingPaneTabbedContainer;

enum XTPDockingPaneType {
    xtpPaneTypeDockingPane,
    xtpPaneTypeTabbedContainer,
    xtpPaneTypeSplitterContainer,
    xtpPaneTypeMiniWnd,
    xtpPaneTypeClient, // what the panes leave
    xtpPaneTypeAutoHidePanel,
};

enum XTPDockingPaneDirection { xtpPaneDockLeft, xtpPaneDockRight, xtpPaneDockTop, xtpPaneDockBottom };

constexpr DWORD xtpPaneNoCloseable = 1;
constexpr DWORD xtpPaneNoHideable = 2;
constexpr DWORD xtpPaneNoFloatable = 4; // by a double click on the caption
constexpr DWORD xtpPaneNoCaption = 8;
constexpr DWORD xtpPaneHasMenuButton = 16;

// What the user did; the first two and 4 may be refused.
constexpr int xtpPaneActionClosing = 2;
constexpr int xtpPaneActionClosed = 3;
constexpr int xtpPaneActionDocking = 4;
constexpr int xtpPaneActionDocked = 5;
constexpr int xtpPaneActionActivated = 13;
constexpr int xtpPaneActionMoved = 14; // or resized

// Whatever has a place in the layout.
class CXTPDockingPaneBase {
public:
    virtual ~CXTPDockingPaneBase() = default;

    virtual XTPDockingPaneType GetType() const = 0;
    CXTPDockingPaneManager* GetDockingPaneManager() const { return m_manager; }
    // The splitter, floating window or panel around it; of a pane its tabbed container.
    CXTPDockingPaneBase* GetParentContainer() const { return m_parentContainer; }

    // The size that it wants when docked: the width counts at the sides, the height above and below.
    CSize GetDockingSize() const { return m_dockingSize; }
    void SetDockingSize(CSize size) { m_dockingSize = size; }
    void SetDockingWidth(int width) { m_dockingSize.cx = width; }
    void SetDockingHeight(int height) { m_dockingSize.cy = height; }
    virtual CSize GetMinSize() const { return {}; }
    virtual CSize GetMaxSize() const; // with what surrounds the content

    // Each layout: takes the rectangle of the parent window.
    virtual void OnSizeParent(CWnd* parent, CRect rect, void* layout) = 0;

protected:
    friend class CXTPDockingPaneManager;
    friend class CXTPDockingPaneMiniWnd;
    friend class CXTPDockingPaneSplitterContainer;
    friend class CXTPDockingPaneTabbedContainer;

    CXTPDockingPaneManager* m_manager = nullptr;
    CXTPDockingPaneBase* m_parentContainer = nullptr;
    CSize m_dockingSize { 200, 120 };
};

// A window of the program with its title. Its manager owns the pane, the program the window.
class CXTPDockingPane : public CCmdTarget, public CXTPDockingPaneBase {
public:
    DECLARE_DYNCREATE(CXTPDockingPane)

    XTPDockingPaneType GetType() const override { return xtpPaneTypeDockingPane; }

    int GetID() const { return m_id; }
    const CString& GetTitle() const { return m_title; }
    void SetTitle(const CString& title);
    int GetIconID() const { return m_icon; } // in the image manager; 0: none
    void SetIconID(int icon) { m_icon = icon; }
    DWORD GetOptions() const { return m_options; }
    void SetOptions(DWORD options);
    DWORD_PTR GetPaneData() const { return m_data; }

    // The window shows inside the pane from now on. Null: detaches.
    void Attach(CWnd* window);
    void Detach() { Attach(nullptr); }
    CWnd* GetChild() const { return CWnd::FromHandle(m_window); }

    // Of the content.
    void SetMinTrackSize(CSize size);
    void SetMaxTrackSize(CSize size);
    CSize GetMinTrackSize() const { return m_minimumSize; }
    CSize GetMaxTrackSize() const { return m_maximumSize; }
    CSize GetMinSize() const override { return m_minimumSize; }
    CSize GetMaxSize() const override { return m_maximumSize; }

    void Hide();
    void Close();
    BOOL IsHidden() const { return m_state == State::Hidden; }
    BOOL IsClosed() const { return m_state == State::Closed; }
    BOOL IsFloating() const;
    BOOL IsSelected() const; // in front of the other panes of its container
    // Where it is docked, or was last.
    XTPDockingPaneDirection GetDirection() const { return m_direction; }
    CXTPDockingPaneTabbedContainer* GetContainer() const { return m_container; } // null: not shown anywhere

    void OnSizeParent(CWnd* parent, CRect rect, void* layout) override;

private:
    friend class CXTPDockingPaneManager;
    friend class CXTPDockingPaneTabbedContainer;
    enum class State { Shown, Hidden, Closed };

    int m_id = 0;
    int m_icon = 0;
    CString m_title;
    DWORD m_options = 0;
    DWORD_PTR m_data = 0;
    HWND m_window = nullptr;
    CSize m_minimumSize { 20, 20 };
    CSize m_maximumSize { 32000, 32000 };
    XTPDockingPaneDirection m_direction = xtpPaneDockLeft;
    CRect m_floatingRect;
    State m_state = State::Closed;
    CXTPDockingPaneTabbedContainer* m_container = nullptr;
};
