#pragma once

#include "platform/gdi/dc.h"

// A line from (x1, y1) to (x2, y2).
struct CLine {
    int x1 = 0;
    int y1 = 0;
    int x2 = 0;
    int y2 = 0;
};

// What charts and grids draw again and again. The context's state is as before afterwards.
class CDrawFunc {
public:
    // Inside the rectangle; one that is a pixel wide or high becomes a solid line.
    static void DrawChartBorder(CDC* dc, const CRect& rect, COLORREF color, int width = 1);
    // The pattern's bits from the high one on, again after eight pixels: 0xAA grid lines, 0xCC reference lines. The end
    // point is left out; gaps take the background color in opaque mode.
    static void DrawArtLine(CDC* dc, CPoint from, CPoint to, BYTE pattern, COLORREF color, COLORREF background);
    // Fills the rectangle's triangle with the text color.
    static void DrawTriangle(CDC* dc, const CRect& rect, BOOL up);
    static void DrawArrow(CDC* dc, int up, COLORREF color, int x, int top, int width, int height, int rowHeight);
    static void DrawEven(CDC* dc, COLORREF color, int x, int top, int width, int height, int rowHeight);
    static void DrawTextICON(CDC* dc, const CRect& rect, const char* text, COLORREF textColor, COLORREF fillColor);
    // A sort mark, light on the left and dark on the right; 1 points up.
    static void Draw3DTriangle(CDC* dc, const CRect& rect, int up);
    // A halo: the text at the eight pixels around its place, which the caller then draws over.
    static void DrawAdumbrate(CDC* dc, const CString& text, const CRect& rect, COLORREF color, UINT format);
    static void DrawGradientFill(CDC* dc, const CRect& rect, COLORREF left, COLORREF right);
    // Where a second of the day lies between opening and close.
    static int MapMinuteX(const CRect& rect, int time, int open, int close);
};

class CBar {
public:
    // A filled bar of value / maximum of the width. Kind 2 grows from the left edge, kind 3 from the right one.
    static void DrawBar(CDC* dc, CRect rect, UINT maximum, UINT value, COLORREF color, int kind);
};

class CKBar {
public:
    // One candle; a body color of CLR_NONE leaves it hollow.
    static void DrawKBar(CDC* dc, const CRect& rect, double open, double high, double low, double close,
        double scaleTop, double scaleBottom, COLORREF body, COLORREF outline);
};

// An off-screen surface that a whole window class shares: a function-local static object, for the UI thread only. It
// grows with its users and starts each time with a fresh context over whatever was painted last.
class CWVMemDC {
public:
    // Null when it can't be made. The context is never deleted or kept across messages.
    CDC* GetDC(int width, int height);

private:
    CDC m_dc;
    CBitmap m_bitmap;
    CSize m_size;
    int m_state = 0;
};
