#pragma once

#include "platform/base/constants.h"
#include "platform/text/string.h"

// What the main frame sends down to its panes, and panes to one another through it.
enum PaneMessage : UINT {
    WM_PANE_SETSYMBOL = WM_USER + 0x201, // wParam const char* symbol id
    WM_PANE_LISTCHANGED = WM_USER + 0x202, // wParam const CListID*
    WM_PANE_SHOWTOOL = WM_USER + 0x203, // wParam tool type, lParam flag
    WM_PANE_COLORSCHANGED = WM_USER + 0x204,
    WM_PANE_RELOAD = WM_USER + 0x205,
    WM_PANE_TOOLOWNERCHANGED = WM_USER + 0x206, // lParam the pane that now has the drawing tools
    WM_PANE_TOOLSCHANGED = WM_USER + 0x207, // of a symbol
    WM_PANE_FORCESYMBOL = WM_USER + 0x208,
    WM_PANE_AFTERLOGIN = WM_USER + 0x209,
    WM_PANE_COUNTDOWN = WM_USER + 0x20a,
    WM_PANE_SETSYMBOLALL = WM_USER + 0x20d, // in all cells
    WM_PANE_KREFRESH = WM_USER + 0x20e,
    WM_PANE_TAKEFONTS = WM_USER + 0x20f, // to a pane inside another; wParam const CModeData* of that
};

constexpr UINT WM_FRAME_NEWPANE = WM_USER + 0xc8; // wParam the kind; page views hand it to their frame

// Sent to the frame manager, with the address of an AlertSetup in lParam.
constexpr UINT WM_ALERT_SETUP = WM_USER + 0x1a5;
struct AlertSetup {
    CString symbol;
    double price = 0;
};
