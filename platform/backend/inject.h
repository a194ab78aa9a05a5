#pragma once

#include "platform/backend/display.h"

#include <functional>

// Input as if the user made it: it enters where the platform's own does and is served by the next pump.

// The window under the pointer is named, since windows may overlap. Presses never join to a double click: that is a
// Press, a Release and a DoubleClick.
void InjectMouse(HWND topLevel, DisplayEvents::MouseKind kind, int button, int wheelDelta, CPoint screen);
// The user drags an edge or the title; the client area on the screen.
void InjectBounds(HWND topLevel, const CRect& bounds);
// The window manager didn't move it as the program had asked, and doesn't tell.
void InjectRefusedBounds(HWND topLevel, const CRect& bounds);
// The window manager gives it the keyboard.
void InjectActivation(HWND topLevel);
// Of every screen, as a change in the desktop's settings.
void InjectDotsPerInch(double dots);
// As while a web page's message box is open: the display deletes nothing of its own until the action is over.
void RunInsideQt(const std::function<void()>& action);
// To the window that has the keyboard. Shift, Ctrl and Alt work for what follows while they are down.
void InjectKey(bool isDown, int virtualKey, const CString& text);
// An input method shows `preedit` in the focused field and hands over `committed`, if the field takes any.
void InjectComposition(const CString& preedit, const CString& committed);
// A key that an input method has no use for, as it gives it back.
void InjectReturnedKey(int virtualKey, const CString& text);
