#pragma once

#include "platform/afx.h"

// F10 comes as a system key even without Alt; with Shift it asks for the context menu.
inline bool IsPlainF10(const MSG& message)
{
    return message.message == WM_SYSKEYDOWN && message.wParam == VK_F10 && GetKeyState(VK_MENU) >= 0
        && GetKeyState(VK_SHIFT) >= 0;
}
