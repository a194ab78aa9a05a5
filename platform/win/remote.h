#pragma once

#include "platform/win/wnd.h"

// Windows of other processes of the same user. A process that has a window of a public class (WNDCLASS::isPublic)
// listens on a socket of that name. Whoever finds it there may send it a text as WM_COPYDATA, or post the message
// below; no other message and no parameter gets in.

constexpr UINT WM_ANOTHERSTART = WM_USER + 0x384; // the program was started once more

// By class name; null when no other process has one. The handle stays good while that process lives.
HWND FindRemoteWindow(const char* className);
bool HasRemoteWindow(const char* className); // at once, even when that process hangs

// ---- For win/: when such a window comes and goes -----------------------------------------------------------------
void OpenToOtherProcesses(HWND window, const CString& className);
void CloseToOtherProcesses(HWND window);
