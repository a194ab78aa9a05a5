/*
 * Judges whether a color is dark, and adapts pictures to dark grounds by rewriting the pixels of a
 * copy.
 */
#include "platform/gdi/shade.h"

#include <algorithm>

bool IsDark(COLORREF color)
{
    // The weights add up to 10, so this compares a lightness of 0 to 255 with 96 without dividing.
    return GetRValue(color) * 3 + GetGValue(color) * 6 + GetBValue(color) < 10 * 96;
}

static bool HasOwnGround(const Surface& surface)
{
    int solid = 0;
    for (int y = 0; y < surface.DeviceHeight(); ++y)
        solid += static_cast<int>(std::count_if(
            surface.Row(y), surface.Row(y) + surface.DeviceWidth(), [](auto pixel) { return pixel >> 24 == 255; }));
    // More than four fifths must be opaque: of 100 pixels, 81 count as a ground and 80 do not.
    return solid * 5 > surface.DeviceWidth() * surface.DeviceHeight() * 4;
}

Picture Lighten(const Picture& picture)
{
    if (picture.plain && HasOwnGround(*picture.plain))
        return picture;
    auto lighten = [](const std::shared_ptr<Surface>& from) {
        if (!from)
            return from;
        constexpr std::uint32_t MostColor = 64; // between the strongest and the weakest part of a grey
        auto result = std::make_shared<Surface>(*from);
        for (int y = 0; y < result->DeviceHeight(); ++y) {
            for (auto* pixel = result->Row(y); pixel < result->Row(y) + result->DeviceWidth(); ++pixel) {
                std::uint32_t alpha = *pixel >> 24, parts[] = { *pixel >> 16 & 255, *pixel >> 8 & 255, *pixel & 255 };
                auto [weakest, strongest] = std::ranges::minmax(parts);
                bool isGrey = (strongest - weakest) * 255 <= MostColor * alpha;
                if (isGrey && strongest * 2 > alpha)
                    continue;
                // Parts are measured against alpha, not 255. At alpha 255 a grey of 100 becomes
                // 205, while a color part of 100 becomes 138.
                auto turn = [&](std::uint32_t part) { return isGrey ? alpha - part / 2 : part + (alpha - part) / 4; };
                *pixel = alpha << 24 | turn(parts[0]) << 16 | turn(parts[1]) << 8 | turn(parts[2]);
            }
        }
        return result;
    };
    return { lighten(picture.plain), lighten(picture.sharp) };
}
