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

// Whether a dialog opens this one after a wait, in which the user has gone on in another window.
bool ComesBesideUser(const CWnd& dialog);

// False while the active window has the keyboard only because another one was minimised: what the user types then may
// be meant for another program. His click there, or his way back from elsewhere, changes it. False, too, for a key that
// the display sent to another window than the active one, because the user is just on his way there.
bool HasUserChosenWindow();

// True while the window in question is only being woken by the press in hand (WM_MOUSEACTIVATE and after): it wasn't
// active when the button went down, whatever the display reported first.
bool IsAwakeningPress();
