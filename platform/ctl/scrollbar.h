/*
 * Declares the scroll bar's styles and a class whose methods send SBM messages to its window,
 * where the range, page and position are kept. The window must exist before they are called.
 */
#pragma once

#include "platform/ctl/common.h"

constexpr DWORD SBS_HORZ = 0;
constexpr DWORD SBS_VERT = 1;

// A scroll bar as a window of its own. It tells its parent by WM_HSCROLL and WM_VSCROLL.
class CScrollBar : public CWnd {
public:
    DECLARE_DYNCREATE(CScrollBar)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int GetScrollPos() const { return static_cast<int>(::SendMessage(m_hWnd, SBM_GETPOS)); }
    int SetScrollPos(int position, BOOL redraw = TRUE)
    {
        // Returns the position before the change.
        return static_cast<int>(SendMessage(SBM_SETPOS, static_cast<WPARAM>(position), redraw));
    }
    void GetScrollRange(int* low, int* high) const
    {
        ::SendMessage(m_hWnd, SBM_GETRANGE, reinterpret_cast<WPARAM>(low), reinterpret_cast<LPARAM>(high));
    }
    void SetScrollRange(int low, int high, BOOL redraw = TRUE)
    {
        SendMessage(SBM_SETRANGE, static_cast<WPARAM>(low), high);
    }
    BOOL SetScrollInfo(const SCROLLINFO* info, BOOL redraw = TRUE)
    {
        return static_cast<BOOL>(
            SendMessage(SBM_SETSCROLLINFO, static_cast<WPARAM>(redraw), reinterpret_cast<LPARAM>(info)));
    }
    // Overwrites info->fMask with `mask`.
    BOOL GetScrollInfo(SCROLLINFO* info, UINT mask = SIF_ALL);
    // The greatest position that still shows a full page, which is below the maximum when a page
    // is set.
    int GetScrollLimit();
    // Just ESB_DISABLE_BOTH disables the bar; other values enable it.
    BOOL EnableScrollBar(UINT arrows = ESB_ENABLE_BOTH)
    {
        return static_cast<BOOL>(SendMessage(SBM_ENABLE_ARROWS, arrows));
    }
};
