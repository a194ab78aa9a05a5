#pragma once

#include "platform/toolkit/bars/CommandBar.h"

// A menu: a top-level window that never takes the focus. Its window is made when it first opens.
class CXTPPopupBar : public CXTPCommandBar {
public:
    DECLARE_DYNCREATE(CXTPPopupBar)

    CXTPPopupBar();

    // Below or beside the control that it belongs to. FALSE when there is nothing to show.
    virtual BOOL Popup(CXTPControlPopup* control, BOOL selectFirst = FALSE);
    // At a point on the screen, inside the work area and off the rectangle. Flags as of TrackPopupMenu.
    BOOL PopupAt(CPoint screen, const CRect& exclude = CRect(), UINT flags = 0);
    void SetTrackingMode(BOOL on) override;

    CSize CalcSize();
    void OnRecalcLayout() override;

    int ProcessSpecialKey(XTPSpecialKey key) override;
    int OnHookKeyDown(UINT key, LPARAM lParam) override;

protected:
    virtual BOOL CreatePopupWindow();
    void ShowAt(const CRect& rect);
    CWnd* GetOwnerWindow() const; // the pop-up stays above it and dies with it
    void DrawCommandBar(CDC* dc, const CRect& clip) override;

    void OnTimer(UINT_PTR id);
    void OnMouseMove(UINT flags, CPoint point);
    void OnLButtonDown(UINT flags, CPoint point);
    void OnLButtonUp(UINT flags, CPoint point);
    void OnRButtonUp(UINT flags, CPoint point);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    void OnActivateApp(BOOL active, UINT);
    DECLARE_MESSAGE_MAP()

private:
    void ScrollTo(int offset);
    void EnsureVisible(const CXTPControl* control);
    CRect GetScrollStrip(bool isLower) const; // empty when everything fits
    void SwitchMenu(int step); // the neighbour on the menu bar

    int m_minimumWidth = 0;
    int m_fullHeight = 0;
    int m_scroll = 0;
    CPoint m_openedAt; // the pointer then, on the screen
    CPoint m_lastMouse;
    bool m_hasMouseActed = false; // a release counts only after a press or a move
};

// Where a pop-up of that size goes: at the point, off the rectangle, inside the area. `isBeside`: rather left or right
// of the rectangle than above or below.
CRect PlacePopup(CPoint at, CSize size, const CRect& area, const CRect& exclude, UINT flags, bool isBeside);
