#pragma once

#include "platform/base/constants.h"

// What the frame's windows send it.
enum FrameMessage : UINT {
    WM_FRAME_RESTORE = WM_USER + 0x1b1, // wParam: the stage
    WM_FRAME_BOOKMARKS = WM_USER + 0x1c6, // their file has changed
    WM_FRAME_NAVIGATE = WM_USER + 0x1c8, // wParam: const char*, for the web page in view
    WM_FRAME_OPENADDRESS = WM_USER + 0x1f4, // wParam: const char*
};

// What a frame comes back to, step by step.
enum RestoreStage {
    RestoreNotice = 0,
    RestoreHelpPane = 1,
    RestoreBars = 2,
    RestoreDisplayMode = 3,
    RestoreBookmarks = 4
};

// The messages of the frame manager that others send.
enum FrameMgrMessage : UINT {
    WM_FRAMEMGR_FRAMECLOSED = WM_USER + 0x1b5, // a main frame ended its closing, gone or not
    WM_FRAMEMGR_LAUNCH = WM_USER + 0x1b6, // wParam 0 to 5, lParam const CString*
    WM_FRAMEMGR_TRAYMENU = WM_USER + 0x1b7,
    WM_FRAMEMGR_SHELLCOMMAND = WM_USER + 0x1bb, // wParam CString*, taken over
    WM_FRAMEMGR_SERVERTIME = WM_USER + 0x1c0, // yyyymmdd, hhmmss
    WM_FRAMEMGR_FRAMEGONE = WM_USER + 0x1d8, // lParam CMainFrame*
};
