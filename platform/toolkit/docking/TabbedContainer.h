#pragma once

#include "platform/toolkit/docking/Pane.h"
#include "platform/toolkit/tabs/TabManager.h"

// Buttons of captions by their commands.
constexpr UINT XTP_IDS_DOCKINGPANE_AUTOHIDE = 9900;
constexpr UINT XTP_IDS_DOCKINGPANE_CLOSE = 9901;
constexpr UINT XTP_IDS_DOCKINGPANE_MAXIMIZE = 9907;
constexpr UINT XTP_IDS_DOCKINGPANE_RESTORE = 9908;
constexpr UINT XTP_IDS_DOCKINGPANE_MENU = 9909;

class CXTPDockingPaneCaptionButton {
public:
    explicit CXTPDockingPaneCaptionButton(UINT id, const CString& tip = "")
        : m_id(id)
        , m_tooltip(tip)
    {
    }

    UINT GetID() const { return m_id; }
    const CString& GetTooltip() const { return m_tooltip; }
    void SetTooltip(const CString& tip) { m_tooltip = tip; }
    const CRect& GetRect() const { return m_rect; } // empty while it does not show
    BOOL IsHot() const { return m_isHot; }
    BOOL IsPressed() const { return m_isPressed; }

private:
    friend class CXTPDockingPaneTabbedContainer;
    UINT m_id;
    CString m_tooltip;
    CRect m_rect;
    BOOL m_isHot = FALSE;
    BOOL m_isPressed = FALSE;
};

// One or more panes at one place: a caption, the window of the selected pane, and tabs when there are several.
class CXTPDockingPaneTabbedContainer : public CWnd, public CXTPTabManager, public CXTPDockingPaneBase {
public:
    DECLARE_DYNCREATE(CXTPDockingPaneTabbedContainer)

    CXTPDockingPaneTabbedContainer();
    ~CXTPDockingPaneTabbedContainer() override;

    XTPDockingPaneType GetType() const override { return xtpPaneTypeTabbedContainer; }
    const std::vector<CXTPDockingPane*>& GetPanes() const { return m_panes; }
    CXTPDockingPane* GetSelectedPane() const { return m_selectedPane; }
    virtual void SelectPane(CXTPDockingPane* pane, BOOL setFocus = TRUE);

    // The caption, unless the selected pane wants none.
    void ShowTitle(BOOL show);
    BOOL IsTitleVisible() const;
    const CRect& GetCaptionRect() const { return m_captionRect; }
    BOOL IsActive() const { return m_isActive; } // holds the focus
    BOOL IsFloating() const;
    // Fills its splitter beside which the others keep their captions only.
    BOOL IsMaximized() const { return m_isMaximized; }
    BOOL CanMaximize() const;
    void SetMaximized(BOOL on);

    // Further ones may be added.
    std::vector<std::unique_ptr<CXTPDockingPaneCaptionButton>>& GetCaptionButtons() { return m_buttons; }
    CXTPDockingPaneCaptionButton* HitTestButton(CPoint point) const;
    virtual BOOL IsCaptionButtonVisible(CXTPDockingPaneCaptionButton* button);
    virtual void OnCaptionButtonClick(CXTPDockingPaneCaptionButton* button);

    CSize GetMinSize() const override;
    CSize GetMaxSize() const override;
    void OnSizeParent(CWnd* parent, CRect rect, void* layout) override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
    virtual void InvalidatePane();

    void RedrawTabs(const CRect& rect) override { InvalidateRect(rect, FALSE); }

protected:
    void OnItemClick(CXTPTabManagerItem* item) override;
    void PostNcDestroy() override { DeleteSelf(); }

    void OnDestroy();
    void OnPaint();
    BOOL OnEraseBkgnd(CDC* dc) { return TRUE; }
    void OnSize(UINT type, int width, int height);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnMouseMove(UINT flags, CPoint point);
    void OnMouseLeave();
    void OnCancelMode();
    BOOL OnCommand(WPARAM wParam, LPARAM lParam) override;
    BOOL OnNotify(WPARAM wParam, LPARAM lParam, LRESULT* result) override;
    DECLARE_MESSAGE_MAP()

private:
    friend class CXTPDockingPaneManager;

    BOOL MoveInto(CWnd* parent);
    void TakeLook();
    void AddPane(CXTPDockingPane* pane);
    void RemovePane(CXTPDockingPane* pane);
    void PlaceContent();
    void PlaceButtons();
    void SetHotButton(CXTPDockingPaneCaptionButton* button);
    void SetActiveLook(BOOL isActive);
    int GetFrameHeight() const; // of caption and tabs

    std::vector<CXTPDockingPane*> m_panes;
    CXTPDockingPane* m_selectedPane = nullptr;
    std::vector<std::unique_ptr<CXTPDockingPaneCaptionButton>> m_buttons;
    CXTPDockingPaneCaptionButton* m_pressedButton = nullptr;
    CRect m_captionRect;
    std::optional<CPoint> m_pressedAt; // on the caption, where a drag may begin
    BOOL m_showsTitle = TRUE;
    BOOL m_isActive = FALSE;
    BOOL m_isMaximized = FALSE;
    bool m_isPlacing = false;
};
