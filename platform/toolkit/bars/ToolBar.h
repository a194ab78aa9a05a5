#pragma once

#include "platform/toolkit/bars/CommandBar.h"

// A row of controls: docked at a side of the site, floating, or placed by hand over a pane.
class CXTPToolBar : public CXTPCommandBar {
public:
    DECLARE_DYNCREATE(CXTPToolBar)

    CXTPToolBar();

    // By hand: the parent hears the commands and places the window. Without docking.
    BOOL CreateToolBar(DWORD style, CWnd* parent, UINT id);

    BOOL IsVisible() const { return m_isVisible; }
    void SetVisible(BOOL visible);
    BOOL IsCloseable() const { return m_isCloseable; }
    void SetCloseable(BOOL closeable) { m_isCloseable = closeable; }
    BOOL IsCustomizable() const { return m_isCustomizable; }
    void SetCustomizable(BOOL customizable) { m_isCustomizable = customizable; }
    // A right click opens the bars' own context menu.
    BOOL HasContextMenu() const { return m_hasContextMenu; }
    void SetContextMenuPresent(BOOL present) { m_hasContextMenu = present; }
    DWORD GetDockingFlags() const { return m_dockingFlags; }
    void SetDockingFlags(DWORD flags) { m_dockingFlags = flags; }
    BOOL IsDocked() const { return m_isDocked && m_position < xtpBarFloating; }
    BOOL IsFloating() const { return m_position == xtpBarFloating; }
    void Float(const CRect& onScreen);
    const CRect& GetFloatingRect() const { return m_floatingRect; }

    // Inside the frame of the bar, beside the gripper.
    virtual CRect GetToolBarBorder();
    // How large the bar would be with that room along its row. One row unless it may wrap.
    virtual CSize CalcSize(int room, BOOL isVertical, BOOL hidesOverflow);
    // Places the controls inside the window.
    void OnRecalcLayout() override;
    CXTPControlPopup* GetOverflowControl() const { return m_overflow.get(); }
    void Copy(const CXTPCommandBar* source) override;

    INT_PTR OnToolHitTest(CPoint point, TOOLINFO* info) const override;
    int ProcessSpecialKey(XTPSpecialKey key) override;

protected:
    void DrawCommandBar(CDC* dc, const CRect& clip) override;
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonDblClk(UINT flags, CPoint point);
    void OnRButtonDown(UINT flags, CPoint point);
    void OnSize(UINT type, int width, int height);
    BOOL OnSetCursor(CWnd* window, UINT hitTest, UINT message);
    DECLARE_MESSAGE_MAP()

private:
    friend class CXTPCommandBars;
    friend class CXTPDockBar;
    friend class BarStateKeeper;
    CRect GetGripperRect() const;
    CSize LayOut(int room, BOOL isVertical, BOOL hidesOverflow, BOOL places);

    BOOL m_isVisible = TRUE;
    BOOL m_isDocked = FALSE; // by the command bars, not by hand
    BOOL m_isCloseable = TRUE;
    BOOL m_isCustomizable = TRUE;
    BOOL m_hasContextMenu = TRUE;
    DWORD m_dockingFlags = xtpDockHideWrap;
    int m_row = 0;
    int m_order = 0; // along the row, as the user left it
    CRect m_floatingRect;
    std::unique_ptr<CXTPControlPopup> m_overflow;
    HWND m_floatingFrame = nullptr;
};
