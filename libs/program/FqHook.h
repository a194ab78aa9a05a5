#pragma once

#include "platform/base/types.h"

// Keys that reach the program, pressed with Ctrl, whatever window has the focus.
constexpr UINT WM_FQHOOK_KEY = 0x8065; // WM_APP + 0x65, wParam: virtual key

void FqSetWindow(HWND window); // that gets the message
void FqStart();
void FqStop();
// FALSE when the desktop gives no such key: a program that hides all its windows could not be brought back then.
BOOL FqAddKey(int virtualKey);
void FqRemoveKey(int virtualKey);
