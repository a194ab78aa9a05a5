#pragma once

#include "util/ColorSet.h"

// The colors that tables take from the color set.
enum GridColorId {
    ColorGridBackground = 20,
    ColorUpperLimitBack = 31,
    ColorLowerLimitBack = 33,
    ColorChangedBack = 35,
    ColorHeader = 50,
    ColorHeaderHot = 51,
    ColorHeaderLight = 52,
    ColorHeaderShadow = 53,
    ColorHeaderHotLight = 54,
    ColorHeaderHotShadow = 55,
    ColorHeaderText = 56,
    ColorCursorMark = 57,
    ColorEvenRow = 58,
    ColorOddGridRow = 59, // where it isn't the background
    ColorChangedFrame = 60,
    ColorSubTitleText = 62,
    ColorSubTitleBack = 66,
    ColorBarBack = 302,
    ColorAutoSorted = 467,
};

constexpr COLORREF GridLineColor = RGB(119, 120, 123);

// The system parameter GridLineType.
enum GridLines : int { GridLinesNone = 0, GridLinesBoth = 1, GridLinesVertical = 2 };
