#pragma once

#include "platform/base/types.h"

// The window gets WM_ENDSESSION when the system asks the program to end (SIGTERM, SIGHUP, SIGINT). The same signal once
// more ends it at once.
void WatchTermination(HWND window);
// The window is sent WM_QUERYENDSESSION when the user leaves the desktop, which he may still call off, and gets
// WM_ENDSESSION when the session manager orders the program to end.
void WatchDesktopSession(HWND window);
