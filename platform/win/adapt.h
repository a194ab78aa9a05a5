#pragma once

#include "platform/win/theme.h"

// Dialogs and pop-ups take the scheme of their frame. Standard controls in a pane are light, unless it or a window
// around them has this extended style.
constexpr DWORD WS_EX_FOLLOWSFRAME = 0x20000000;

enum class ColorScheme;

// That of its frame; the last frame's for a window without one.
ColorScheme GetWindowScheme(HWND window);

namespace theme {

bool FollowsFrame(HWND window);
bool HasDarkScheme(HWND window);

// While it lives, parts are drawn for the ground that they stand on, such as a pale row of a dark grid.
class OnGround {
public:
    explicit OnGround(COLORREF ground); // CLR_NONE: that of the window
    OnGround(const OnGround&) = delete;
    ~OnGround();

private:
    bool m_before;
};

// One of the theme's colors as the window that is being drawn shows it; any other color stays.
COLORREF Adapt(COLORREF color);
// For colors that somebody named: black is a text's role and white a ground's, never the other way round. A pale tint
// becomes a dark one.
COLORREF AdaptGround(COLORREF ground);
COLORREF AdaptText(COLORREF text);
COLORREF AdaptText(COLORREF text, COLORREF ground); // in the shade that can be read there

}
