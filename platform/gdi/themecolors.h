/*
 * Fixed colors as compile-time COLORREF values, named by the part and state of a control that they
 * paint.
 */
#pragma once

#include "platform/base/rect.h"

// The colors of standard controls (win/theme.h), which are the system's colors too.
namespace theme {

constexpr COLORREF Face = RGB(245, 246, 248); // dialogs, pages
constexpr COLORREF Field = RGB(255, 255, 255);
constexpr COLORREF DisabledField = RGB(240, 242, 245);
constexpr COLORREF Text = RGB(0, 0, 0);
constexpr COLORREF DimText = RGB(92, 102, 117); // notes
constexpr COLORREF DisabledText = RGB(150, 157, 168);
constexpr COLORREF Border = RGB(196, 202, 212);
constexpr COLORREF StrongBorder = RGB(150, 159, 173);
constexpr COLORREF LightBorder = RGB(220, 224, 231);
constexpr COLORREF Accent = RGB(32, 104, 206);
constexpr COLORREF AccentOnDark = RGB(98, 166, 255);
// Follows Accent, as HotBorder does, so a new accent reaches both. AccentOnDark, HotRow and
// HotFill are numbers of their own and have to be changed by hand.
constexpr COLORREF Selection = Accent;
constexpr COLORREF SelectionText = RGB(255, 255, 255);
constexpr COLORREF InactiveSelection = RGB(222, 227, 235);
constexpr COLORREF HotRow = RGB(234, 241, 252);
constexpr COLORREF Grid = RGB(232, 235, 240);
constexpr COLORREF Tip = RGB(255, 255, 255);
// Equal to StrongBorder but written out separately: changing one leaves the other.
constexpr COLORREF TipBorder = RGB(150, 159, 173);
constexpr COLORREF HotFill = RGB(214, 229, 250);
constexpr COLORREF HotBorder = Accent;

}
