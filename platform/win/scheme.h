#pragma once

#include "platform/base/types.h"

class CWnd;

// The colors of bars, menus and panes by their role. Callers know the numbers.
enum XTPColor {
    xtpColorWindow = 5, // fields and their lists
    xtpColorFace = 15,
    xtpColorShadow = 16,
    xtpColorDisabledText = 17,
    xtpColorText = 18,
    xtpColorLightEdge = 20,
    xtpColorDarkEdge = 21,
    xtpColorBar = 30, // of pop-ups
    xtpColorHot = 33,
    xtpColorPressed = 35,
    xtpColorAccent = 37,
    xtpColorGripDot = 38,
    xtpColorCheckedFill = 39,
    xtpColorDisabledControlText = 40,
    xtpColorDimText = 41,
    xtpColorSeparator = 42,
    xtpColorPopupBorder = 43,
    xtpColorPopupText = 44,
    xtpColorHotText = 45,
    xtpColorBarText = 46,
    xtpColorPressedText = 47,
    xtpColorEditBorder = 48,
    xtpColorSite = 49, // bars, tab strips, the status bar and what lies behind them
    xtpColorCaption = 51, // of floating bars and docking panes
    xtpColorLightFrame = 53,
    xtpColorListStrip = 55, // under a list that can be made taller
    xtpColorFloatingFrame = 61,
};

enum class ColorScheme { Dark, Blue, Light };

COLORREF GetSchemeColor(ColorScheme scheme, int index);

// For a frame and for all that it contains or owns, its dialogs too. Repaints what changes.
void SetWindowScheme(CWnd& frame, ColorScheme scheme);

class CXTPColorTable {
public:
    // In the scheme of the window that is being drawn, so that one theme serves frames of different styles.
    COLORREF Get(int index) const;

private:
    ColorScheme m_scheme = ColorScheme::Light;
};
