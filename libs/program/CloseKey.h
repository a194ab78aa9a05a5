#pragma once

#include "platform/afx.h"

// For PreTranslateMessage of a window beside a main frame, which would take Escape for its page.
inline bool CloseByEscape(CWnd& window, const MSG& message)
{
    return message.message == WM_KEYDOWN && message.wParam == VK_ESCAPE && window.PostMessage(WM_CLOSE);
}
