/*
 * Draws the signs and bars of quote cells straight into a device context. Price markers and trend
 * marks share DrawDirection and take their size from the letter "s", so the font must be selected
 * beforehand. The two range bars share one inset and FillShare, which also paints a full bar when
 * asked for 1 of 1. The ratio bar has its own frame and splits its inside between two colors.
 */
#include "ui/grid/QuoteCellMarks.h"

#include "libs/controls/DrawFunc.h"

namespace {

constexpr UINT AtRight = DT_RIGHT | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX;

int GetMarkWidth(CDC* dc)
{
    return dc->GetTextExtent("s", 1).cx;
}

void DrawDirection(CDC* dc, const CRect& place, PriceMarker::Shape shape, COLORREF color)
{
    // Place widths of 7 and 8 both give 7, and 6 gives 5.
    auto size = (place.Width() - 1) | 1; // odd, for a pointed tip
    if (shape == PriceMarker::Even)
        CDrawFunc::DrawEven(dc, color, place.right - size + 1, place.top, size - 2, size * 2 / 3, place.Height());
    else
        CDrawFunc::DrawArrow(
            dc, shape == PriceMarker::Up, color, place.right - size, place.top, size, size + 2, place.Height());
}

CRect GetRangeBarRect(CRect rect)
{
    rect.DeflateRect(2, 4, 2, 5);
    return rect;
}

// A whole of zero or less draws nothing, which also keeps the division valid. The product is
// computed in 64 bits: 30 of 40 in a bar of 56 pixels fills 42.
void FillShare(CDC* dc, CRect bar, std::int64_t value, std::int64_t whole, COLORREF color)
{
    if (whole <= 0 || value <= 0 || bar.IsRectEmpty())
        return;
    bar.right = bar.left + static_cast<int>(bar.Width() * value / whole);
    dc->FillSolidRect(&bar, color);
}

void MarkOutOfRange(CDC* dc, CRect rect, bool isBelow)
{
    dc->DrawText(isBelow ? "-" : "+", 1, &rect, AtRight);
}

}

// With an "s" of 6 pixels and a right edge of 100 the marker takes 93 to 100 and the text has to
// end at 92. If that would start left of the rectangle, nothing is drawn and the text keeps its
// full width.
int DrawPriceMarker(CDC* dc, const CRect& rect, const PriceMarker& marker, const CColorSet& colors)
{
    // The room is the same with any marker or none, so that the prices of a column stand one below the other.
    CRect place(rect.right - 1 - GetMarkWidth(dc), rect.top, rect.right, rect.bottom);
    if (place.left < rect.left)
        return rect.right;
    auto color = colors.GetColor(marker.colorId);
    if (marker.shape == PriceMarker::Letter) {
        CColorText text(dc, color);
        dc->DrawText(marker.letter, -1, &place, DT_CENTER | DT_VCENTER | DT_SINGLELINE | DT_NOPREFIX);
    } else if (marker.shape != PriceMarker::None)
        DrawDirection(dc, { place.left + 1, place.top, place.right, place.bottom }, marker.shape, color);
    return place.left - 1;
}

void DrawTrendMarks(CDC* dc, const CRect& rect, std::string_view codes, const CColorSet& colors)
{
    constexpr int MaximumMarks = 12;
    auto width = GetMarkWidth(dc);
    CRect place = rect;
    // The start leaves room for twelve marks, so the third code stands in the same place however
    // many follow. In a narrow cell the marks start at the left edge and stop before the first
    // that would stick out.
    place.left = std::max(rect.right - MaximumMarks * width, rect.left);
    for (auto code : codes.substr(0, MaximumMarks)) {
        place.right = place.left + width;
        if (place.right > rect.right)
            return;
        if (code == 'U')
            DrawDirection(dc, place, PriceMarker::Up, colors.GetColor(ColorUp));
        else if (code == 'D')
            DrawDirection(dc, place, PriceMarker::Down, colors.GetColor(ColorDown));
        else if (code == 'E')
            DrawDirection(dc, place, PriceMarker::Even, colors.GetColor(ColorPlain));
        // Moves on for unknown codes too, which leaves a gap and keeps later marks in their
        // places.
        place.left = place.right;
    }
}

void DrawRatioBar(CDC* dc, const CRect& rect, RatioPart first, RatioPart second, COLORREF frame, bool fillsWhenEmpty)
{
    CRect bar = rect;
    bar.DeflateRect(2, 3, 2, 4);
    CRect inside = bar;
    inside.DeflateRect(1, 1);
    if (inside.IsRectEmpty())
        return;
    CDrawFunc::DrawChartBorder(dc, bar, frame);
    if (first.percent <= 0 && second.percent <= 0) {
        if (fillsWhenEmpty)
            dc->FillSolidRect(&inside, frame);
        return;
    }
    // A bar of 56 has an inside of 54: at 50 per cent the first part gets 27 and the second the
    // remaining 27. The second takes whatever is left, so rounding leaves no gap, and at 100 per
    // cent the clamp cuts 55 to 54.
    auto firstWidth = std::clamp(static_cast<int>((bar.Width() - 1) * first.percent / 100), 0, inside.Width());
    dc->FillSolidRect(inside.left, inside.top, firstWidth, inside.Height(), first.color);
    dc->FillSolidRect(inside.left + firstWidth, inside.top, inside.Width() - firstWidth, inside.Height(), second.color);
}

void DrawInnerOuterBar(CDC* dc, const CRect& rect, int value, COLORREF inner, COLORREF outer, COLORREF frame)
{
    // Rounds to hundredths of a per cent: 45678 becomes 4568, or 45.68. A negative value makes
    // both shares zero, so the bar is filled with the frame color.
    auto percent = value < 0 ? 0 : std::min(value / 10 + (value % 10 >= 5), 10000) / 100.0;
    DrawRatioBar(dc, rect, { inner, percent }, { outer, value < 0 ? 0 : 100 - percent }, frame);
}

// The share counts from zero, not from the minimum: 30 in a range of 10 to 40 fills three
// quarters. Outside the range the bar is full and carries the sign.
void DrawRangeBar(CDC* dc, const CRect& rect, BarRange range, COLORREF color, int value)
{
    if (value >= range.minimum && value <= range.maximum)
        return FillShare(dc, GetRangeBarRect(rect), value, range.maximum, color);
    FillShare(dc, GetRangeBarRect(rect), 1, 1, color);
    MarkOutOfRange(dc, rect, value < range.minimum);
}

void DrawSignedRangeBar(
    CDC* dc, const CRect& rect, BarRange range, COLORREF positive, COLORREF negative, int value, COLORREF back)
{
    auto bar = GetRangeBarRect(rect);
    FillShare(dc, bar, 1, 1, back);
    // The larger magnitude of the two ends is the full length, so both signs share one scale. In a
    // range of -30 to 20 the value -15 fills half, from the left, in the negative color.
    auto largest = std::max(std::llabs(range.minimum), std::llabs(range.maximum));
    if (value < range.minimum || value > largest)
        MarkOutOfRange(dc, rect, value < range.minimum);
    else
        FillShare(dc, bar, std::llabs(value), largest, value > 0 ? positive : negative);
}
