#pragma once

#include "platform/gdi/dc.h"
#include "platform/gdi/themecolors.h"

// The one look of all standard controls: flat and light, with one accent. Plain drawing; the controls keep the state.
namespace theme {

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
void DrawScrollTrack(CDC& dc, const CRect& rect);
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
