/*
 * Declares the slider's styles and messages and a class that wraps them. Its window keeps range
 * and position, so it must exist before the methods are called.
 */
#pragma once

#include "platform/ctl/common.h"

constexpr DWORD TBS_AUTOTICKS = 1;
constexpr DWORD TBS_VERT = 2;
constexpr DWORD TBS_TOP = 4;
constexpr DWORD TBS_BOTH = 8;
constexpr DWORD TBS_NOTICKS = 0x10;

constexpr UINT TBM_GETPOS = WM_USER;
constexpr UINT TBM_SETPOS = WM_USER + 5;
constexpr UINT TBM_SETRANGE = WM_USER + 6;
constexpr UINT TBM_SETRANGEMIN = WM_USER + 7;
constexpr UINT TBM_SETRANGEMAX = WM_USER + 8;

// Tells its parent by WM_HSCROLL or WM_VSCROLL, and NM_RELEASEDCAPTURE when the mouse lets go.
class CSliderCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CSliderCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    int GetPos() const { return static_cast<int>(::SendMessage(m_hWnd, TBM_GETPOS)); }
    // Clamped to the range held at that moment, so set the range first. The parent is not told.
    void SetPos(int position) { SendMessage(TBM_SETPOS, TRUE, position); }
    // Goes by the two 32-bit messages, so the ends are not cut to words.
    void SetRange(int low, int high, BOOL redraw = FALSE);
    void SetRangeMin(int low, BOOL redraw = FALSE) { SendMessage(TBM_SETRANGEMIN, static_cast<WPARAM>(redraw), low); }
    void SetRangeMax(int high, BOOL redraw = FALSE) { SendMessage(TBM_SETRANGEMAX, static_cast<WPARAM>(redraw), high); }
};
