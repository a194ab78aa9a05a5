/*
 * Gives CProgressCtrl its styles and messages. The methods turn into messages to the window, which
 * holds the range and position, so they need a created window.
 */
#pragma once

#include "platform/ctl/common.h"

constexpr DWORD PBS_SMOOTH = 1;
constexpr DWORD PBS_VERTICAL = 4;
constexpr DWORD PBS_MARQUEE = 8;

constexpr UINT PBM_SETRANGE = WM_USER + 1;
constexpr UINT PBM_SETPOS = WM_USER + 2;
constexpr UINT PBM_SETSTEP = WM_USER + 4;
constexpr UINT PBM_SETRANGE32 = WM_USER + 6;
constexpr UINT PBM_GETPOS = WM_USER + 8;
constexpr UINT PBM_SETBARCOLOR = WM_USER + 9;
constexpr UINT PBM_SETMARQUEE = WM_USER + 10;

class CProgressCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CProgressCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    /* Takes the 32-bit message, so negative ends and those above 65535 arrive whole. */
    void SetRange(int low, int high) { SendMessage(PBM_SETRANGE32, static_cast<WPARAM>(low), high); }
    /* Returns the position before the change; the new one is clamped to the range. */
    int SetPos(int position) { return static_cast<int>(SendMessage(PBM_SETPOS, static_cast<WPARAM>(position))); }
    int GetPos() const { return static_cast<int>(::SendMessage(m_hWnd, PBM_GETPOS)); }
    int SetStep(int step) { return static_cast<int>(SendMessage(PBM_SETSTEP, static_cast<WPARAM>(step))); }
    /* CLR_DEFAULT brings back the standard colour. Returns the former one. */
    COLORREF SetBarColor(COLORREF color)
    {
        return static_cast<COLORREF>(SendMessage(PBM_SETBARCOLOR, 0, static_cast<LPARAM>(color)));
    }
};
