/*
 * Weak, empty definitions let the program link without a window layer; a strong definition
 * elsewhere takes the place of its weak one.
 */
#include "platform/backend/display.h"

// What the display reports while no window layer is linked.
#define UNHEARD __attribute__((weak)) void DisplayEvents::

UNHEARD Mouse(HWND, MouseKind, int, int, CPoint) { }
UNHEARD Key(HWND, bool, int, int, bool, const CString&) { }
UNHEARD Moved(HWND, const CRect&) { }
UNHEARD StateChanged(HWND, int) { }
UNHEARD CloseRequested(HWND) { }
UNHEARD Activated(HWND, bool) { }
UNHEARD ApplicationActivated(bool) { }
UNHEARD ScreensChanged() { }
UNHEARD ScaleChanged(HWND) { }
// Zero reads as up and not toggled.
__attribute__((weak)) short GetKeyState(int) { return 0; }
