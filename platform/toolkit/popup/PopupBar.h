#pragma once

#include "platform/toolkit/bars/CommandBar.h"

// A menu: a top-level window that never takes the focus. Its window is made when it first opens.
class CXTPPopupBar : public CXTPCommandBar {
public:
    DECLARE_DYNCREATE(CXTPPopupBar)

    CXTPPopupBar();

    // Below or beside the control that it belongs to.
    virtual BOOL Popup(CXTPControlPopup* control, BOOL selectFirst = FALSE);
    // At a point on the screen, inside the work area and off the rectangle. Flags as of TrackPopupMenu.
    BOOL PopupAt(CPoint screen, const CRect& exclude = CRect(), UINT flags = 0);
    void SetTrackingMode(BOOL on) override;

    // Items that do not fit the screen are scrolled to.
    CSize CalcSize();
    int ProcessSpecialKey(XTPSpecialKey key) override;
    int OnHookKeyDown(UINT key, LPARAM lParam) override;
    void OnRecalcLayout() override;
    void SetMinimumWidth(int width) { m_minimumWidth = width; }
    int GetIconColumn() const { return m_iconColumn; }

protected:
    void DrawCommandBar(CDC* dc, const CRect& clip) override;
    void OnTimer(UINT_PTR id);
    void OnMouseMove(UINT flags, CPoint point);
    BOOL OnMouseWheel(UINT flags, short delta, CPoint point);
    DECLARE_MESSAGE_MAP()

    virtual BOOL CreatePopupWindow();
    void ShowAt(const CRect& rect);

private:
    void ScrollTo(int offset);
    void EnsureVisible(const CXTPControl* control);

    int m_minimumWidth = 0;
    int m_iconColumn = 0;
    int m_fullHeight = 0;
    int m_scroll = 0;
    CXTPControl* m_hovered = nullptr;
    CPoint m_lastMouse { -1, -1 };
};

// Where a pop-up of that size goes: preferred corners first, then the other side, always inside the area.
CRect PlacePopup(CPoint at, CSize size, const CRect& area, const CRect& exclude, UINT flags, bool isBeside);
