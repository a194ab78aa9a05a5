#pragma once

#include "platform/win/wnd.h"

// For what changes by itself. While this lives no window inside `area` takes the keyboard from whoever has it
// elsewhere: in another part of the frame, another frame or another program. When the user comes there, it has it.
class KeyboardStays {
public:
    explicit KeyboardStays(const CWnd& area);
    ~KeyboardStays();
    KeyboardStays(const KeyboardStays&) = delete;
    KeyboardStays& operator=(const KeyboardStays&) = delete;

private:
    HWND m_before;
};
