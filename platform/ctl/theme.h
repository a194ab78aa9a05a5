#pragma once

#include "platform/gdi/dc.h"

// The one look of all standard controls: a calm blue office style. Plain drawing; the controls keep the state.
namespace theme {

constexpr COLORREF Face = RGB(236, 242, 250); // dialogs, pages
constexpr COLORREF Field = RGB(255, 255, 255);
constexpr COLORREF DisabledField = RGB(245, 247, 250);
constexpr COLORREF Text = RGB(0, 0, 0);
constexpr COLORREF DisabledText = RGB(148, 158, 172);
constexpr COLORREF Border = RGB(150, 170, 198);
constexpr COLORREF StrongBorder = RGB(104, 132, 172);
constexpr COLORREF LightBorder = RGB(206, 217, 232);
constexpr COLORREF Accent = RGB(47, 102, 178);
constexpr COLORREF Selection = RGB(49, 106, 197);
constexpr COLORREF SelectionText = RGB(255, 255, 255);
constexpr COLORREF InactiveSelection = RGB(213, 224, 239);
constexpr COLORREF HotRow = RGB(229, 239, 252);
constexpr COLORREF Grid = RGB(226, 232, 241);
constexpr COLORREF Tip = RGB(255, 255, 250);
constexpr COLORREF TipBorder = RGB(122, 144, 176);
constexpr COLORREF HotFill = RGB(255, 230, 166);
constexpr COLORREF HotBorder = RGB(214, 160, 72);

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
void DrawProgress(CDC& dc, const CRect& rect, const CRect& filled, COLORREF colour);
void DrawSlider(CDC& dc, const CRect& channel, const CRect& thumb, const State& state);
void DrawScrollTrack(CDC& dc, const CRect& rect, bool isVertical);
void DrawScrollThumb(CDC& dc, const CRect& rect, bool isVertical, const State& state);
void DrawScrollArrow(CDC& dc, const CRect& rect, Arrow arrow, const State& state);
void DrawExpandBox(CDC& dc, const CRect& rect, bool isExpanded);
void DrawFocusRing(CDC& dc, const CRect& rect);

// Shapes with smooth edges at any scale.
void DrawArrow(CDC& dc, const CRect& rect, Arrow arrow, COLORREF colour);
void DrawSortMark(CDC& dc, CPoint centre, bool isAscending);
void FillRoundRect(CDC& dc, const CRect& rect, int radius, COLORREF top, COLORREF bottom, COLORREF border);
// MB_ICON* as a picture of 32 x 32.
void DrawMessageIcon(CDC& dc, CPoint at, UINT icon);

// The font of controls that were given none.
CFont& GetDefaultFont();

}
