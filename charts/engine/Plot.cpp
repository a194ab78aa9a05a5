/*
 * Paints the elements of one chart area: lines, columns, candles, grid and price labels. The view
 * turns bars into x and the scale turns values into y, and the results go straight to the context.
 * Candles, OHLC bars and columns share GetBody, so they line up on the same bar. Price marks take
 * two steps, placing and drawing, and the caller's list of taken places links one mark to the
 * next.
 */
#include "charts/engine/Plot.h"

#include "libs/controls/DrawFunc.h"
#include "libs/controls/FontRef.h"
#include "platform/gdi/guards.h"
#include "util/ColorSet.h"

#include <algorithm>

namespace {

constexpr BYTE GridPattern = 0xAA;
constexpr int RisingInsidePercent = 50;
constexpr int WickShare = 11; // of a wide body
constexpr int PointerLength = 10, PointerGap = 2; // of a price mark

}

COLORREF BlendColor(COLORREF color, COLORREF background, int percent)
{
    // Whole-number arithmetic for one channel: 255 over 0 at 50 percent gives 127.
    auto blend = [percent](int front, int back) { return (front * percent + back * (100 - percent)) / 100; };
    return RGB(blend(GetRValue(color), GetRValue(background)), blend(GetGValue(color), GetGValue(background)),
        blend(GetBValue(color), GetBValue(background)));
}

COLORREF Plot::GetColor(int id) const
{
    return colors.GetColor(id);
}

// An odd width, so that the wick stands in the middle, and a gap to the next bar.
CRect Plot::GetBody(int bar, int y1, int y2) const
{
    // At width 8 half is 3, so the body is 7 wide and one pixel stays free. At 3 or less there is
    // no room for a gap: width 3 gives a body of 3, width 1 a body of 1.
    int half = view.GetBarWidth() <= 3 ? view.GetBarWidth() / 2 : (view.GetBarWidth() - 2) / 2;
    int x = view.BarToX(bar);
    // Right and bottom are exclusive, hence the + 1: equal rows still give a body one pixel high.
    return { x - half, std::min(y1, y2), x + half + 1, std::max(y1, y2) + 1 };
}

void Plot::DrawLine(std::span<const double> values, COLORREF color, Gaps gaps) const
{
    // A segment that crosses the clip starts and ends outside it, and so does the edge of a wide one.
    int lastShown = std::min(view.GetLast(), static_cast<int>(values.size()) - 1);
    // One bar more on either side of the clip, so that the segments which enter and leave it are
    // drawn too.
    int first = std::max(view.GetFirst(), view.XToBar(clip.left - lineWidth) - 1);
    int last = std::min(lastShown, view.XToBar(clip.right + lineWidth) + 1);
    // Also covers an empty span, whose last index is -1. Past this point last is below
    // values.size(), which the indexing below relies on.
    if (first > last)
        return;
    // Without a value at the end of the range, the bridging segment comes from further out.
    // Walking on to the nearest value gives a partial repaint the same segment as a full one.
    while (gaps == Gaps::Bridge && first > view.GetFirst() && values[first] == TANoValue)
        --first;
    while (gaps == Gaps::Bridge && last < lastShown && values[last] == TANoValue)
        ++last;
    // A range of one bar would yield a single point and so a square, even where a segment reaches
    // that bar from the left. The bar before is taken in to tell the two apart.
    if (first == last && first > view.GetFirst())
        --first;

    CPen pen(PS_SOLID | PS_ENDCAP_SQUARE, lineWidth, color);
    // Declared after the pen, so it is destroyed before the pen is.
    CContextObjHandler<CPen> selected(&dc, &pen);
    std::vector<POINT> points;
    points.reserve(static_cast<size_t>(last - first + 1));
    for (int bar = first; bar <= last; ++bar) {
        if (values[bar] != TANoValue) {
            points.push_back({ view.BarToX(bar), scale.ToY(values[bar]) });
        } else if (gaps == Gaps::Break) {
            // A missing value ends the run, which is drawn by itself. With Bridge the bar is just
            // skipped, and the next point connects to the one before the gap.
            DrawPoints(points, color);
            points.clear();
        }
    }
    DrawPoints(points, color);
}

void Plot::DrawPoints(std::span<const POINT> points, COLORREF color) const
{
    // A lone point gets a square of 2 * lineWidth + 1, 3 pixels for a line of 1. It must lie near
    // the clip, because a run cut off at the end of the range can leave a single point outside
    // that has neighbours in truth.
    if (points.size() > 1)
        dc.Polyline(points.data(), static_cast<int>(points.size()));
    else if (points.size() == 1 && clip.left - lineWidth <= points[0].x && points[0].x < clip.right + lineWidth)
        dc.FillSolidRect(points[0].x - lineWidth, points[0].y - lineWidth, 2 * lineWidth + 1, 2 * lineWidth + 1, color);
}

void Plot::DrawBlock(const CRect& block, COLORREF color, int insidePercent) const
{
    dc.FillSolidRect(block, color);
    // The frame takes one pixel on each side, so a smaller block has no inside and stays solid.
    if (insidePercent < 100 && block.Width() >= 3 && block.Height() >= 3) {
        dc.FillSolidRect(block.left + 1, block.top + 1, block.Width() - 2, block.Height() - 2,
            BlendColor(color, GetColor(ColorPaneBack), insidePercent));
    }
}

void Plot::DrawColumn(int bar, double from, double to, COLORREF color, int insidePercent) const
{
    DrawBlock(GetBody(bar, scale.ToY(from), scale.ToY(to)), color, insidePercent);
}

COLORREF Plot::GetBarColor(double open, double close) const
{
    if (open == close)
        return GetColor(ColorPlain);
    return GetColor(close > open ? ColorChartRise : ColorChartFallingCandle);
}

void Plot::DrawCandle(int bar, double open, double high, double low, double close) const
{
    auto color = GetBarColor(open, close);
    auto body = GetBody(bar, scale.ToY(open), scale.ToY(close));
    // Bodies up to 21 pixels get a wick of one pixel; at 23 the share is 2, half is 1 and the wick
    // is 3 wide. The form 2 * half + 1 keeps it odd and thus centred.
    int half = body.Width() / WickShare / 2;
    int top = scale.ToY(high);
    dc.FillSolidRect(view.BarToX(bar) - half, top, 2 * half + 1, scale.ToY(low) - top + 1, color);
    // Drawn after the wick, to cover the part of it between open and close. Where the body is one
    // pixel wide, the wick alone stands for the candle.
    if (body.Width() > 1)
        DrawBlock(body, color, close > open ? RisingInsidePercent : 100);
}

void Plot::DrawOhlcBar(int bar, double open, double high, double low, double close) const
{
    auto color = GetBarColor(open, close);
    auto column = GetBody(bar, scale.ToY(high), scale.ToY(low));
    int x = view.BarToX(bar);
    dc.FillSolidRect(x, column.top, 1, column.Height(), color);
    // The open reaches from the left edge to the stem, the close from the stem to the right edge.
    // In a column one pixel wide the open has no width left.
    dc.FillSolidRect(column.left, scale.ToY(open), x - column.left, 1, color);
    dc.FillSolidRect(x, scale.ToY(close), column.right - x, 1, color);
}

void Plot::DrawGridRow(int y) const
{
    CDrawFunc::DrawArtLine(
        &dc, { area.left, y }, { area.right, y }, GridPattern, GetColor(ColorChartGrid), GetColor(ColorPaneBack));
}

void Plot::DrawGridColumn(int x) const
{
    CDrawFunc::DrawArtLine(
        &dc, { x, area.top }, { x, area.bottom }, GridPattern, GetColor(ColorChartGrid), GetColor(ColorPaneBack));
}

int Plot::DrawHaloText(int x, int top, const CString& text, COLORREF color) const
{
    constexpr UINT Format = DT_LEFT | DT_TOP | DT_SINGLELINE | DT_NOPREFIX | DT_NOCLIP;
    CRect place(CPoint(x, top), dc.GetTextExtent(text));
    // Text wholly outside the clip is skipped, but the x behind it is still returned, so that what
    // follows it lands in the same place in every repaint.
    if (place.left <= clip.right && place.right >= clip.left && place.top <= clip.bottom && place.bottom >= clip.top) {
        if (place.bottom > area.top) // nothing lies beneath the titles above the area
            CDrawFunc::DrawAdumbrate(&dc, text, place, GetColor(ColorChartPlot), Format);
        CColorText textColor(&dc, color);
        dc.DrawText(text, place, Format);
    }
    return place.right;
}

Plot::PriceMark Plot::PlacePriceMark(int bar, double price, const CString& text) const
{
    auto size = dc.GetTextExtent(text);
    // To the right of x = 100 the line covers 103 to 112 and the text starts at 114; the left side
    // mirrors this.
    int x = view.BarToX(bar), y = scale.ToY(price), distance = PointerLength + 2 * PointerGap;
    bool isLeft = x > area.CenterPoint().x;
    // The text is centred on the price but pushed back inside the area, while the line stays at
    // the price's own row. If the area is lower than the text, its top edge wins.
    int top = std::max<int>(area.top, std::min<int>(y - size.cy / 2, area.bottom - size.cy));
    return { text, { CPoint(isLeft ? x - distance - size.cx : x + distance, top), size },
        { isLeft ? x - PointerLength - PointerGap : x + PointerGap + 1, y } };
}

void Plot::DrawPriceMark(const PriceMark& mark, COLORREF color, std::vector<CRect>& taken) const
{
    auto isHidden = [&](const CRect& other) { return !(mark.place & other).IsRectEmpty(); };
    // The intersection equals the place only if the text lies wholly in the area. A mark that is
    // dropped doesn't enter the list, so it blocks no later one, and the order of the calls
    // decides which of two overlapping marks is seen.
    if ((mark.place & area) != mark.place || std::ranges::any_of(taken, isHidden))
        return;
    taken.push_back(mark.place);
    dc.FillSolidRect(mark.line.x, mark.line.y, PointerLength, 1, color);
    DrawHaloText(mark.place.left, mark.place.top, mark.text, color);
}
