/*
 * Names the up-down control's styles, messages and notification, and wraps them in a small window
 * class. The class keeps no state of its own: range, position and buddy live in the control, and
 * each inline method turns into one message sent to it. Range and position travel in the 32-bit
 * messages, so values beyond 16 bits come through whole.
 */
#pragma once

#include "platform/ctl/common.h"

constexpr DWORD UDS_WRAP = 1;
constexpr DWORD UDS_SETBUDDYINT = 2;
constexpr DWORD UDS_ALIGNRIGHT = 4;
constexpr DWORD UDS_ALIGNLEFT = 8;
constexpr DWORD UDS_AUTOBUDDY = 0x10;
constexpr DWORD UDS_ARROWKEYS = 0x20;
constexpr DWORD UDS_HORZ = 0x40;
constexpr DWORD UDS_NOTHOUSANDS = 0x80;

constexpr UINT UDM_SETRANGE = WM_USER + 101;
constexpr UINT UDM_GETRANGE = WM_USER + 102;
constexpr UINT UDM_SETPOS = WM_USER + 103;
constexpr UINT UDM_GETPOS = WM_USER + 104;
constexpr UINT UDM_GETBUDDY = WM_USER + 106;
constexpr UINT UDM_SETRANGE32 = WM_USER + 111;
constexpr UINT UDM_GETRANGE32 = WM_USER + 112;
constexpr UINT UDM_SETPOS32 = WM_USER + 113;
constexpr UINT UDM_GETPOS32 = WM_USER + 114;

// Held in an unsigned type, the code wraps to 4294966574, so compare it with an equally unsigned
// notification code.
constexpr UINT UDN_DELTAPOS = -722;

struct NMUPDOWN {
    NMHDR hdr;
    int iPos = 0;
    int iDelta = 0; // the receiver may change it; a result other than 0 refuses the step
};

// Two arrows beside an edit field, its buddy, whose number they change.
class CSpinButtonCtrl : public CWnd {
public:
    DECLARE_DYNCREATE(CSpinButtonCtrl)

    using CWnd::Create;
    BOOL Create(DWORD style, const RECT& rect, CWnd* parent, UINT id);

    void SetRange(int low, int high) { SendMessage(UDM_SETRANGE32, static_cast<WPARAM>(low), high); }
    // The control writes both bounds through the two pointers before the call returns.
    void GetRange(int& low, int& high) const
    {
        ::SendMessage(m_hWnd, UDM_GETRANGE32, reinterpret_cast<WPARAM>(&low), reinterpret_cast<LPARAM>(&high));
    }
    int SetPos(int position) { return static_cast<int>(SendMessage(UDM_SETPOS32, 0, position)); }
    int GetPos() const { return static_cast<int>(::SendMessage(m_hWnd, UDM_GETPOS32)); }
    CWnd* GetBuddy() const { return CWnd::FromHandle(reinterpret_cast<HWND>(::SendMessage(m_hWnd, UDM_GETBUDDY))); }
};
