#pragma once

#include "platform/gdi/dc.h"

// The one look of all standard controls: flat and light, with one accent. Plain drawing; the controls keep the state.
namespace theme {

constexpr COLORREF Face = RGB(245, 246, 248); // dialogs, pages
constexpr COLORREF Field = RGB(255, 255, 255);
constexpr COLORREF DisabledField = RGB(240, 242, 245);
constexpr COLORREF Text = RGB(0, 0, 0);
constexpr COLORREF DisabledText = RGB(150, 157, 168);
constexpr COLORREF Border = RGB(196, 202, 212);
constexpr COLORREF StrongBorder = RGB(150, 159, 173);
constexpr COLORREF LightBorder = RGB(220, 224, 231);
constexpr COLORREF Accent = RGB(32, 104, 206);
constexpr COLORREF AccentOnDark = RGB(98, 166, 255);
constexpr COLORREF Selection = Accent;
constexpr COLORREF SelectionText = RGB(255, 255, 255);
constexpr COLORREF InactiveSelection = RGB(222, 227, 235);
constexpr COLORREF HotRow = RGB(234, 241, 252);
constexpr COLORREF Grid = RGB(232, 235, 240);
constexpr COLORREF Tip = RGB(255, 255, 255);
constexpr COLORREF TipBorder = RGB(150, 159, 173);
constexpr COLORREF HotFill = RGB(214, 229, 250);
constexpr COLORREF HotBorder = Accent;

struct State {
    bool isHot = false;
    bool isPressed = false;
    bool isDisabled = false;
    bool isFocused = false;
    bool isDefault = false;
    int check = 0; // BST_*
};

enum class Arrow { Up, Down, Left, Right };

void DrawPushButton(CDC& dc, const CRect& rect, const State& state);
void DrawCheckMark(CDC& dc, const CRect& rect, const State& state); // 13 x 13, centred in the rectangle
void DrawRadioMark(CDC& dc, const CRect& rect, const State& state);
void DrawGroupFrame(CDC& dc, const CRect& rect, const CRect& gap); // the gap is the title's
// The border of fields, lists and trees, one pixel wide.
void DrawFieldFrame(CDC& dc, const CRect& rect, const State& state);
void DrawComboBox(CDC& dc, const CRect& rect, const CRect& button, const State& state);
void DrawSpinButton(CDC& dc, const CRect& rect, Arrow arrow, const State& state);
void DrawHeaderItem(CDC& dc, const CRect& rect, const State& state);
void DrawTab(CDC& dc, const CRect& rect, bool isSelected, bool isBelow, const State& state);
void DrawTabPane(CDC& dc, const CRect& rect);
void DrawProgress(CDC& dc, const CRect& rect, const CRect& filled, COLORREF color);
void DrawSlider(CDC& dc, const CRect& channel, const CRect& thumb, const State& state);
void DrawScrollTrack(CDC& dc, const CRect& rect, bool isVertical);
void DrawScrollThumb(CDC& dc, const CRect& rect, bool isVertical, const State& state);
void DrawScrollArrow(CDC& dc, const CRect& rect, Arrow arrow, const State& state);
void DrawExpandBox(CDC& dc, const CRect& rect, bool isExpanded);
void DrawFocusRing(CDC& dc, const CRect& rect);

// Shapes with smooth edges at any scale.
void DrawArrow(CDC& dc, const CRect& rect, Arrow arrow, COLORREF color);
void DrawSortMark(CDC& dc, CPoint centre, bool isAscending);
void FillRoundRect(CDC& dc, const CRect& rect, int radius, COLORREF top, COLORREF bottom, COLORREF border);
// MB_ICON* as a picture of 32 x 32.
void DrawMessageIcon(CDC& dc, CPoint at, UINT icon);

// The font of controls that were given none.
CFont& GetDefaultFont();

}
