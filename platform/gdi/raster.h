#pragma once

#include "platform/backend/surface.h"

#include <algorithm>
#include <span>

// Exact drawing into surfaces. All coordinates are pixels of the surface; `clip` holds disjoint rectangles inside it.

// Any raster operation of one color on the pixels below it: pixel = (pixel & keep) ^ flip.
struct PixelOperation {
    std::uint32_t keep = 0;
    std::uint32_t flip = 0;

    // `rule` is a pen mode (R2_*): its number less one tells the result for each pair of bits.
    static constexpr PixelOperation Make(int rule, COLORREF color)
    {
        constexpr std::uint32_t Colors = 0x00FFFFFF;
        std::uint32_t pen = ToPixel(color) & Colors;
        auto table = static_cast<unsigned>(rule - 1);
        auto result = [&](unsigned below) {
            return ((table >> below) & 1 ? ~pen : 0) | ((table >> (2 + below)) & 1 ? pen : 0);
        };
        std::uint32_t onZero = result(0) & Colors;
        std::uint32_t keep = (result(0) ^ result(1)) & Colors;
        return keep ? PixelOperation { keep | ~Colors, onZero } : PixelOperation { 0, onZero | ~Colors };
    }
    std::uint32_t operator()(std::uint32_t pixel) const { return (pixel & keep) ^ flip; }
};

inline void FillPixels(std::uint32_t* first, int count, PixelOperation operation)
{
    if (operation.keep == 0) {
        std::fill_n(first, count, operation.flip);
        return;
    }
    for (auto* end = first + count; first < end; ++first)
        *first = operation(*first);
}

void FillPixels(Surface& surface, std::span<const CRect> clip, const CRect& rect, PixelOperation operation);

// On and off lengths in points; none for a solid line.
struct DashPattern {
    int on = 0;
    int off = 0;
    std::int64_t phase = 0; // points that went before
    int dots = 0; // between two dashes, each as long as a gap

    int Period() const { return on + off + 2 * dots * off; }
    bool IsOn(std::int64_t point) const
    {
        auto place = (point + phase) % Period();
        return place < on || (place - on) / off % 2 == 1;
    }
};

// The pieces of a line that is `unit` pixels thick, as rectangles that do not overlap. `from` and `to` are the top left
// pixels of the line's first point and of the point behind its last one.
template <class Piece>
void ScanLine(CPoint from, CPoint to, int unit, const CRect& bounds, DashPattern dash, Piece piece)
{
    int dx = to.x - from.x, dy = to.y - from.y;
    bool isSteep = std::abs(dy) > std::abs(dx);
    std::int64_t run = isSteep ? dy : dx, rise = isSteep ? dx : dy;
    std::int64_t steps = std::abs(run);
    int start = isSteep ? from.y : from.x, across = isSteep ? from.x : from.y;
    int direction = run < 0 ? -1 : 1;
    if (direction < 0)
        start += unit - 1;

    // Only the steps that can be seen.
    std::int64_t low = isSteep ? bounds.top : bounds.left, high = isSteep ? bounds.bottom : bounds.right;
    std::int64_t first = std::max<std::int64_t>(0, direction > 0 ? low - start : start - high + 1);
    std::int64_t last = std::min(steps, direction > 0 ? high - start : start - low + 1);

    if (first >= last)
        return;

    // across + floor(first * rise / steps + 1/2), then step by step.
    std::int64_t divisor = 2 * steps, sum = 2 * first * rise + steps;
    std::int64_t place = sum / divisor, rest = sum % divisor;
    if (rest < 0)
        --place, rest += divisor;
    auto advance = [&] {
        rest += 2 * rise;
        if (rest >= divisor)
            ++place, rest -= divisor;
        else if (rest < 0)
            --place, rest += divisor;
    };
    int period = dash.Period();
    auto isOn = [&](std::int64_t step) { return period == 0 || dash.IsOn(step / unit); };
    while (first < last) {
        int at = static_cast<int>(across + place);
        bool on = isOn(first);
        auto end = first + 1;
        if (rise == 0 && period == 0)
            end = last;
        else
            for (advance(); end < last && across + place == at && isOn(end) == on; ++end)
                advance();
        int a = static_cast<int>(start + direction * first), b = static_cast<int>(start + direction * (end - 1));
        if (a > b)
            std::swap(a, b);
        piece(isSteep ? CRect { at, a, at + unit, b + 1 } : CRect { a, at, b + 1, at + unit }, on);
        first = end;
    }
}

// The operations between a picture and what lies below it.
struct CopyMode {
    enum Kind { Plain, Blend, Rule } kind = Plain;
    int alpha = 255; // Blend: on top of the picture's own alpha
    int rule = 0; // Rule: 1 to 16 as for pens, the picture in the pen's place
};

// Copies `size` pixels. Both surfaces may be the same.
void CopyPixels(
    Surface& surface, std::span<const CRect> clip, CPoint to, const Surface& picture, const CRect& from, CopyMode mode);
// A part of a picture in another size, each pixel the nearest of the source.
Surface ScalePixels(const Surface& picture, const CRect& from, CSize size);

// Adds one color through a coverage mask.
void BlendMask(Surface& surface, const CRect& clip, CPoint at, const std::uint8_t* coverage, int width, int height,
    std::uint32_t pixel);

void FillGradient(
    Surface& surface, std::span<const CRect> clip, const CRect& rect, COLORREF from, COLORREF to, bool vertical);
