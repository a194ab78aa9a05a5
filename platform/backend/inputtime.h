#pragma once

#include <cstdint>

// When the user made the input that the display reports next, in milliseconds of its own clock; 0: unknown.
void NoteInputTime(std::uint64_t displayMs);

// The window manager has the keyboard for itself: Alt, if it is held, wasn't pressed for a menu.
void NoteKeyboardTaken();
