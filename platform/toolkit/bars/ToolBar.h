#pragma once

#include "platform/toolkit/bars/CommandBar.h"

// A row of controls: docked at a side of the site, floating, or placed by hand over a pane.
class CXTPToolBar : public CXTPCommandBar {
public:
    DECLARE_DYNCREATE(CXTPToolBar)

    CXTPToolBar();
    ~CXTPToolBar() override;

    // By hand: the parent hears the commands and places the window. Without docking.
    BOOL CreateToolBar(DWORD style, CWnd* parent, UINT id);

    BOOL IsVisible() const { return m_isVisible; }
    void SetVisible(BOOL visible);
    BOOL IsCloseable() const { return m_isCloseable; }
    void SetCloseable(BOOL closeable) { m_isCloseable = closeable; }
    void SetCustomizable(BOOL customizable) { m_isCustomizable = customizable; }
    // A right click opens the bars' own context menu.
    BOOL HasContextMenu() const { return m_hasContextMenu; }
    void SetContextMenuPresent(BOOL present) { m_hasContextMenu = present; }
    DWORD GetDockingFlags() const { return m_dockingFlags; }
    void SetDockingFlags(DWORD flags);
    BOOL IsDocked() const { return m_isManaged && m_position < xtpBarFloating; }
    BOOL IsFloating() const { return m_position == xtpBarFloating; }
    void Float(const CRect& onScreen);

    // The room around the controls.
    virtual CRect GetToolBarBorder();
    // How large the bar is with that room along its row.
    CSize CalcSize(int room, BOOL isVertical) { return LayOut(room, isVertical, false); }
    void OnRecalcLayout() override;
    void PlaceControls(); // inside the window as it is
    void Copy(const CXTPCommandBar* source) override;

    CXTPControl* HitTest(CPoint point) const override;
    CXTPControl* GetPoppedUp() const override;
    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
    int ProcessSpecialKey(XTPSpecialKey key) override;

protected:
    void DrawCommandBar(CDC* dc, const CRect& clip) override;
    void OnLButtonDown(UINT flags, CPoint point);
    void OnRButtonDown(UINT flags, CPoint point);
    void OnSize(UINT type, int width, int height);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    DECLARE_MESSAGE_MAP()

private:
    friend class CXTPCommandBars;
    friend class CXTPDockBar;
    friend class CXTPFloatingFrame;
    friend class BarDrag;

    CSize LayOut(int room, BOOL isVertical, bool places);
    CRect GetGripperRect() const; // empty when the bar can't be moved

    BOOL m_isVisible = TRUE;
    BOOL m_isManaged = FALSE; // by the command bars, not by hand
    BOOL m_isCloseable = TRUE;
    BOOL m_isCustomizable = TRUE;
    BOOL m_hasContextMenu = TRUE;
    DWORD m_dockingFlags = xtpDockHideWrap;
    int m_row = 0;
    int m_order = 0; // in the row
    CRect m_floatingRect;
    std::unique_ptr<CXTPControlPopup> m_overflow; // what found no room
};
