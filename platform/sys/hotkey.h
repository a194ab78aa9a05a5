#pragma once

#include "platform/base/types.h"

// Keys that this program gets whatever window has the focus: each press together with Ctrl posts `message` with the
// virtual key as wParam.
// FALSE where the desktop gives none away, or when another program has the key.
BOOL RegisterGlobalKey(int virtualKey, HWND window, UINT message);
void UnregisterGlobalKey(int virtualKey);
