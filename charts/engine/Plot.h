#pragma once

#include "charts/engine/TABar.h"
#include "charts/engine/ValueScale.h"
#include "charts/engine/Viewport.h"

#include <span>
#include <vector>

class CColorSet;
class CFontRef;

enum ChartColorId {
    ColorChartPlot = 41,
    ColorChartBorder = 70,
    ColorChartGrid = 73,
    ColorChartTimeAxis = 74,
    ColorChartFirstLine = 223, // + line, up to 3
    ColorChartCloseLine = 224,
    ColorChartRise = 265,
    ColorChartFall = 266,
    ColorChartFallingCandle = 285,
    ColorChartSubTitle = 299,
    ColorChartSelection = 349,
};

// That many percent of the color, the rest of the background.
COLORREF BlendColor(COLORREF color, COLORREF background, int percent);

// One area of a chart while it is painted. The context is clipped to the area and has the font selected; only what lies
// in `clip` needs drawing. A copy with another scale draws on that one.
struct Plot {
    enum class Gaps { Bridge, Break };

    CDC& dc;
    const CColorSet& colors;
    CFontRef& font;
    const Viewport& view;
    CRect area;
    CRect clip;
    ValueScale scale;
    int lineWidth = 1;

    COLORREF GetColor(int id) const;
    BarSpan GetBars() const { return view.GetBarsBetween(clip.left, clip.right); } // that need drawing
    CRect GetBody(int bar, int y1, int y2) const; // a bar's column from row to row, at least one

    // One value for each bar, TANoValue where there is none; values beyond the bars fall on the blank slots. A lone
    // point becomes a small square.
    void DrawLine(std::span<const double> values, COLORREF color, Gaps gaps = Gaps::Bridge) const;
    // The inside of a block of 3 by 3 pixels or more is that many percent of the color.
    void DrawBlock(const CRect& block, COLORREF color, int insidePercent = 100) const;
    void DrawColumn(int bar, double from, double to, COLORREF color, int insidePercent = 100) const;
    void DrawCandle(int bar, double open, double high, double low, double close) const;
    void DrawOhlcBar(int bar, double open, double high, double low, double close) const;
    void DrawGridRow(int y) const;
    void DrawGridColumn(int x) const;
    // Readable over whatever lies beneath. Gives the x behind the text.
    int DrawHaloText(int x, int top, const CString& text, COLORREF color) const;

    // A price beside its bar, with a short line to it, on the side that has more room.
    struct PriceMark {
        CString text;
        CRect place;
        CPoint line; // its left end
    };
    PriceMark PlacePriceMark(int bar, double price, const CString& text) const; // in the selected font
    // Only where it can be read: whole in the area, and off those before it, which it joins.
    void DrawPriceMark(const PriceMark& mark, COLORREF color, std::vector<CRect>& taken) const;

private:
    COLORREF GetBarColor(double open, double close) const;
    void DrawPoints(std::span<const POINT> points, COLORREF color) const;
};
