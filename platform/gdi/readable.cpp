/*
 * Shifts a text color by quarters of the remaining way to white or black until it differs enough
 * from the ground, and reads that ground from a context.
 */
#include "platform/gdi/readable.h"

#include "platform/gdi/dc.h"
#include "platform/gdi/shade.h"

COLORREF MakeReadable(COLORREF text, COLORREF ground)
{
    constexpr int LeastDifference = 90; // more would be out of reach on grounds that are just light
    auto getLightness
        = [](COLORREF color) { return (GetRValue(color) * 3 + GetGValue(color) * 6 + GetBValue(color)) / 10; };
    int end = IsDark(ground) ? 255 : 0;
    auto shift = [end](int part) { return part + (end - part) / 4; };
    // Rounding stops the shift no earlier than 252 or 3, while grounds change sides between 95 and
    // 96, so the loop ends.
    while (std::abs(getLightness(text) - getLightness(ground)) < LeastDifference)
        text = RGB(shift(GetRValue(text)), shift(GetGValue(text)), shift(GetBValue(text)));
    return text;
}

COLORREF GetGroundAt(const CDC& dc, CPoint corner)
{
    CRect painted;
    dc.GetClipBox(&painted);
    return dc.GetPixel(std::max(corner.x, painted.left), std::max(corner.y, painted.top));
}
