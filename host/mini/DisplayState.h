#pragma once

#include <optional>

// How much of the program is on the screen: its main frames, the mini window in their place, or nothing at all.
enum class DisplayState { Normal, Mini, Hidden };

enum HotkeyKind : int { MiniModeKey = 0, HiddenModeKey = 1 };

// What a hot key leads to; `before` is the state that was left for this one. None: nothing changes.
std::optional<DisplayState> GetStateAfterKey(HotkeyKind key, DisplayState now, DisplayState before);
