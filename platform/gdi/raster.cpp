/*
 * Draws straight into surface pixels: fills, copies, scaled pictures, masks and gradients. The
 * public functions cut their work down to the visible part and then handle it row by row, while
 * the helpers above them combine single pixels or small groups. Blending expects color channels
 * already multiplied by alpha, which lets one formula serve all four channels.
 */
#include "platform/gdi/raster.h"

#include <cstring>

namespace {

// From this width on copying a row is several times faster than filling it.
constexpr int WorthCopying = 16;

// (a * b) / 255 for both halves of a pixel at once, rounded.
std::uint32_t Fade(std::uint32_t pixel, std::uint32_t alpha)
{
    // Two channels lie 16 bits apart, so a product of at most 65025 plus 128 cannot run into its
    // neighbor. Adding the high byte before the shift divides by 255 instead of 256: 200 at alpha
    // 128 gives 25728, then 25828, and finally 100.
    std::uint32_t odd = ((pixel >> 8) & 0x00FF00FF) * alpha + 0x00800080;
    std::uint32_t even = (pixel & 0x00FF00FF) * alpha + 0x00800080;
    odd = (odd + ((odd >> 8) & 0x00FF00FF)) & 0xFF00FF00;
    even = ((even + ((even >> 8) & 0x00FF00FF)) >> 8) & 0x00FF00FF;
    return odd | even;
}

using ByteLanes = std::uint8_t __attribute__((vector_size(16)));
using Halves = std::uint16_t __attribute__((vector_size(16)));
using Pixels = std::uint32_t __attribute__((vector_size(16)));

// Up to four pixels at once: `above` where it covers all, what is there where it covers nothing.
template <std::size_t Count> void Mix(std::uint32_t* pixels, const std::uint8_t* coverage, std::uint32_t above)
{
    std::uint32_t packed = 0;
    // Reads exactly Count bytes, so the end of the mask is never passed; unused lanes keep
    // coverage 0.
    std::memcpy(&packed, coverage, Count);
    auto bytes = ByteLanes(Pixels { packed });
    auto words
        = Halves(__builtin_shufflevector(bytes, ByteLanes {}, 0, 16, 1, 17, 2, 18, 3, 19, 4, 20, 5, 21, 6, 22, 7, 23));
    // Each pixel fills two 16-bit lanes, so its coverage is needed twice.
    Halves cover = __builtin_shufflevector(words, words, 0, 0, 1, 1, 2, 2, 3, 3);
    auto mix = [cover](Halves over, Halves under) {
        // The sum stays within 16 bits because both weights add up to 255. Coverage 128 of 200
        // over 100 gives 38428, which ends as 150; coverage 0 and 255 return their input exactly.
        Halves sum = over * cover + under * (255 - cover) + 128;
        return (sum + (sum >> 8)) >> 8;
    };
    Halves color = Halves(Pixels {} + above), below {};
    std::memcpy(&below, pixels, Count * sizeof *pixels);
    // High and low bytes of each lane are mixed apart, to leave room for the products, and then
    // joined again.
    Halves mixed = mix(color >> 8, below >> 8) << 8 | mix(color & 255, below & 255);
    std::memcpy(pixels, &mixed, Count * sizeof *pixels);
}

std::uint32_t Over(std::uint32_t above, std::uint32_t below)
{
    // `above` is added unscaled, as its channels already contain its alpha. At alpha 255 nothing
    // of `below` remains.
    return above + Fade(below, 255 - (above >> 24));
}

std::uint32_t ApplyRule(int rule, std::uint32_t picture, std::uint32_t below)
{
    // Each bit of the table answers for one pair of picture and lower bit. Rule 7 gives 6, binary
    // 0110, which is exclusive or; rule 13 gives 12, the picture itself.
    auto table = static_cast<unsigned>(rule - 1);
    std::uint32_t result = 0;
    if (table & 1)
        result |= ~picture & ~below;
    if (table & 2)
        result |= ~picture & below;
    if (table & 4)
        result |= picture & ~below;
    if (table & 8)
        result |= picture & below;
    // The rule also acts on the alpha bits, so they are set again to keep the pixel opaque.
    return result | 0xFF000000;
}

void CopyRow(std::uint32_t* to, const std::uint32_t* from, int count, const CopyMode& mode, bool backwards)
{
    auto each = [&](auto change) {
        if (backwards) {
            for (int i = count - 1; i >= 0; --i)
                change(to[i], from[i]);
        } else {
            for (int i = 0; i < count; ++i)
                change(to[i], from[i]);
        }
    };
    switch (mode.kind) {
    case CopyMode::Plain:
        // memmove copes with overlap by itself, so the direction matters only for the other kinds.
        std::memmove(to, from, static_cast<std::size_t>(count) * sizeof *to);
        break;
    case CopyMode::Blend:
        if (mode.alpha == 255)
            each([](auto& below, auto above) { below = Over(above, below); });
        else
            each([&](auto& below, auto above) {
                // Alpha is faded along with the colors, so the pixel stays valid for Over.
                below = Over(Fade(above, static_cast<std::uint32_t>(mode.alpha)), below);
            });
        break;
    case CopyMode::Rule:
        each([&](auto& below, auto above) { below = ApplyRule(mode.rule, above, below); });
        break;
    }
}

}

void FillPixels(Surface& surface, std::span<const CRect> clip, const CRect& rect, PixelOperation operation)
{
    for (auto& part : clip) {
        CRect visible = part & rect;
        if (visible.IsRectEmpty())
            continue;
        auto* first = surface.Row(visible.top) + visible.left;
        FillPixels(first, visible.Width(), operation);
        for (int y = visible.top + 1; y < visible.bottom; ++y) {
            auto* row = surface.Row(y) + visible.left;
            // A row can be copied from the first only if the result does not depend on the pixels
            // below, that is when `keep` is 0.
            if (operation.keep == 0 && visible.Width() >= WorthCopying)
                std::memcpy(row, first, static_cast<std::size_t>(visible.Width()) * sizeof *row);
            else
                FillPixels(row, visible.Width(), operation);
        }
    }
}

void CopyPixels(
    Surface& surface, std::span<const CRect> clip, CPoint to, const Surface& picture, const CRect& from, CopyMode mode)
{
    // A plain copy would write the clear pixels of the picture over what is there.
    if (mode.kind == CopyMode::Plain && !picture.IsOpaque())
        mode.kind = CopyMode::Blend;
    CRect source = from & CRect { 0, 0, picture.DeviceWidth(), picture.DeviceHeight() };
    // Taken from `from` before clipping, so cut-off pixels do not move the rest: with from.left -5
    // and to.x 10 the shift is 15, and source column 0 lands on 15.
    CPoint shift { to.x - from.left, to.y - from.top };
    bool isSame = &surface == &picture;
    // Moving down within one surface starts at the bottom row, and moving right within a row at
    // its last pixel. Otherwise pixels would be overwritten before they are read.
    bool upwards = isSame && shift.y > 0;
    bool backwards = isSame && shift.y == 0 && shift.x > 0;

    // Within one surface later parts must not read what earlier ones wrote.
    std::vector<CRect> parts(clip.begin(), clip.end());
    if (isSame && parts.size() > 1) {
        std::ranges::sort(parts, [&](auto& a, auto& b) {
            if (a.top != b.top)
                return upwards ? a.top > b.top : a.top < b.top;
            return shift.x > 0 ? a.left > b.left : a.left < b.left;
        });
    }
    for (auto& part : parts) {
        CRect visible = part & (source + shift);
        for (int i = 0; i < visible.Height(); ++i) {
            int y = upwards ? visible.bottom - 1 - i : visible.top + i;
            CopyRow(surface.Row(y) + visible.left, picture.Row(y - shift.y) + visible.left - shift.x, visible.Width(),
                mode, backwards);
        }
    }
}

Surface ScalePixels(const Surface& picture, const CRect& from, CSize size)
{
    Surface result(size.cx, size.cy, 1, picture.IsOpaque());
    std::vector<int> columns(static_cast<std::size_t>(size.cx));
    auto source = [](int index, int count, int first, int length, int limit) {
        // Takes the source pixel under the middle of the target pixel: going from 4 to 2 pixels
        // picks columns 1 and 3. The clamp repeats the border where `from` reaches outside the
        // picture.
        return std::clamp(
            first + static_cast<int>((2 * std::int64_t { index } + 1) * length / (2 * std::int64_t { count })), 0,
            limit - 1);
    };
    for (int x = 0; x < size.cx; ++x)
        columns[x] = source(x, size.cx, from.left, from.Width(), picture.DeviceWidth());
    for (int y = 0; y < size.cy; ++y) {
        auto* row = picture.Row(source(y, size.cy, from.top, from.Height(), picture.DeviceHeight()));
        auto* to = result.Row(y);
        for (int column : columns)
            *to++ = row[column];
    }
    return result;
}

void BlendMask(Surface& surface, const CRect& clip, CPoint at, const std::uint8_t* coverage, int width, int height,
    std::uint32_t pixel)
{
    CRect visible = clip & CRect { at.x, at.y, at.x + width, at.y + height };
    for (int y = visible.top; y < visible.bottom; ++y) {
        // The mask has `width` bytes a row without padding; rows and columns cut off by the clip
        // are skipped.
        auto* mask = coverage + static_cast<std::ptrdiff_t>(y - at.y) * width + (visible.left - at.x);
        auto* to = surface.Row(y) + visible.left;
        int i = 0, count = visible.Width();
        for (; i + 4 <= count; i += 4)
            Mix<4>(to + i, mask + i, pixel);
        if (count & 2)
            Mix<2>(to + i, mask + i, pixel);
        // `i` does not move on after the pair, so the last pixel is counted from the end: 7 pixels
        // go as 4, 2 and 1.
        if (count & 1)
            Mix<1>(to + count - 1, mask + count - 1, pixel);
    }
}

void FillGradient(
    Surface& surface, std::span<const CRect> clip, const CRect& rect, COLORREF from, COLORREF to, bool vertical)
{
    int length = vertical ? rect.Height() : rect.Width();
    auto color = [&](int position) {
        auto mix = [&](int a, int b) {
            // Dividing by length - 1 makes the last position hit `to` exactly, and max avoids
            // dividing by zero at length 1. From 100 to 50 over 11 pixels, position 5 gives 75.
            return a + static_cast<int>(std::int64_t { b - a } * position / std::max(1, length - 1));
        };
        return ToPixel(RGB(mix(GetRValue(from), GetRValue(to)), mix(GetGValue(from), GetGValue(to)),
            mix(GetBValue(from), GetBValue(to))));
    };
    std::vector<std::uint32_t> ramp;
    for (auto& part : clip) {
        CRect visible = part & rect;
        if (visible.IsRectEmpty())
            continue;
        if (vertical) {
            // Positions count from `rect`, not from the visible part, so the colors match across
            // clip rectangles.
            for (int y = visible.top; y < visible.bottom; ++y)
                std::fill_n(surface.Row(y) + visible.left, visible.Width(), color(y - rect.top));
            continue;
        }
        // All rows of a horizontal gradient are alike, so the colors are worked out once for the
        // columns of this part.
        ramp.clear();
        for (int x = visible.left; x < visible.right; ++x)
            ramp.push_back(color(x - rect.left));
        for (int y = visible.top; y < visible.bottom; ++y)
            std::ranges::copy(ramp, surface.Row(y) + visible.left);
    }
}
