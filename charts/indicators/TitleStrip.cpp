/*
 * Draws the titles of an indicator's lines in one row from left to right, each as title, value,
 * trend mark and unit. The strip measures an item, clears its background and then draws it, so
 * MeasureItem and DrawItem must add up the same gaps. It stops at the first item without room.
 */
#include "charts/indicators/TitleStrip.h"

#include "libs/controls/DrawFunc.h"
#include "util/ColorSet.h"

namespace {

constexpr int GapDigits = 2;

int MeasureItem(CDC& dc, const TitleItem& item, int digit)
{
    int width = dc.GetTextExtent(item.title).cx + digit / 2 + dc.GetTextExtent(item.value).cx;
    // With a digit 8 wide, a title of 40 and a value of 30 take 74, and a mark makes it 84.
    if (item.trend != Trend::Unknown)
        width += digit + digit / 4;
    return item.unit.IsEmpty() ? width : width + digit / 4 + dc.GetTextExtent(item.unit).cx;
}

// Needs a known trend; Unknown would come out as the arrow down.
void DrawTrend(const Plot& plot, Trend trend, CPoint at, CSize digit)
{
    if (trend == Trend::Even) {
        plot.DrawHaloText(at.x, at.y, "=", plot.GetColor(ColorPlain));
        return;
    }
    bool isUp = trend == Trend::Up;
    CDrawFunc::DrawArrow(
        &plot.dc, isUp, plot.GetColor(isUp ? ColorUp : ColorDown), at.x, at.y, digit.cx, digit.cy * 2 / 3, digit.cy);
}

void DrawItem(const Plot& plot, const TitleItem& item, CPoint at, CSize digit)
{
    auto color = plot.GetColor(item.color);
    at.x = plot.DrawHaloText(at.x, at.y, item.title, color) + digit.cx / 2;
    at.x = plot.DrawHaloText(at.x, at.y, item.value, color) + digit.cx / 4;
    if (item.trend != Trend::Unknown) {
        DrawTrend(plot, item.trend, at, digit);
        at.x += digit.cx + digit.cx / 4;
    }
    if (!item.unit.IsEmpty())
        plot.DrawHaloText(at.x, at.y, item.unit, color);
}

}

int DrawTitleStrip(const Plot& plot, std::span<const TitleItem> items, CPoint at, int right, bool isUnderlined)
{
    auto digit = plot.dc.GetTextExtent("9");
    if (at.y + digit.cy > plot.area.bottom)
        return at.x;
    // Ideographs may reach below their line, where a new title would not erase them.
    int saved = plot.dc.SaveDC();
    plot.dc.IntersectClipRect(plot.clip.left, plot.clip.top, plot.clip.right, at.y + digit.cy);
    for (auto& item : items) {
        int width = MeasureItem(plot.dc, item, digit.cx);
        // Ends the row rather than trying shorter items, so no line is missing between two others.
        if (at.x + width > right)
            break;
        plot.dc.FillSolidRect(
            at.x, at.y, width, digit.cy, plot.GetColor(ColorChartPlot)); // the user may have drawn there
        DrawItem(plot, item, at, digit);
        if (isUnderlined)
            plot.dc.FillSolidRect(at.x, at.y + digit.cy - 1, width, 1, plot.GetColor(ColorPlain));
        // The gap is part of the result: an item 84 wide at 10 gives 110 with digits of 8.
        at.x += width + GapDigits * digit.cx;
    }
    plot.dc.RestoreDC(saved);
    return at.x;
}
