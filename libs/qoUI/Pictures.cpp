/*
 * Supplies the controls with pictures and colours. CutStrip cuts one cell from a bitmap strip that
 * is kept per thread, DrawPicture paints a new picture at two scales, and PaintPicture chooses the
 * one that suits the device. IsDark and Lighten help with dark backgrounds, and GetControlColours
 * turns a style number into a colour set.
 */
#include "libs/qoUI/Pictures.h"

#include "platform/ctl/theme.h"
#include "platform/gdi/context.h"
#include "platform/res/module.h"

#include <algorithm>
#include <map>

namespace {

// Decoded once: every cell and pane of a page cuts its buttons from the same few strips.
const Picture& GetStrip(UINT id)
{
    // One map per thread needs no lock. The module is part of the key because two modules may use
    // the same id for different bitmaps. References into a std::map stay valid when more strips
    // are added.
    thread_local std::map<std::pair<const void*, UINT>, Picture> strips;
    auto& strip = strips[{ AfxFindResourceHandle(ResourceKind::Bitmap, id), id }];
    if (!strip)
        strip = LoadPicture(ResourceKind::Bitmap, id).picture;
    return strip;
}

}

Picture CutStrip(UINT strip, CSize cell, int column, int row, COLORREF mask)
{
    // Cells of 20 by 16 at column 2, row 1 cover 40,16 to 60,32. A cell that reaches beyond the
    // strip gives an empty picture.
    CRect part { CPoint(column * cell.cx, row * cell.cy), cell };
    auto& loaded = GetStrip(strip);
    if (!loaded || column < 0 || part.right > loaded.Size().cx || part.bottom > loaded.Size().cy)
        return {};
    return loaded.Cut(part, mask);
}

Picture DrawPicture(CSize size, const std::function<void(CDC&)>& draw)
{
    // `draw` runs twice, at scale 1 and 2, with the same logical size, so it must paint the same
    // thing each time.
    auto drawFor = [&](int scale) {
        auto surface = std::make_shared<Surface>(size.cx, size.cy, scale, false);
        CDC dc;
        dc.Attach(CreateDeviceContext({ .surface = surface.get(), .clip = { { {}, size } } }));
        draw(dc);
        return surface;
    };
    return { drawFor(1), drawFor(2) };
}

void PaintPicture(CDC& dc, CPoint at, const Picture& picture)
{
    if (auto* context = dc.GetSafeHdc(); context && picture)
        dc.DrawSurface(at.x, at.y, picture.ForScale(context->Unit()));
}

bool IsDark(COLORREF colour)
{
    // Weighted brightness with weights 3, 6 and 1, dark below 96 of 255. Full red gives 765 and is
    // dark; full green gives 1530 and is not.
    return GetRValue(colour) * 3 + GetGValue(colour) * 6 + GetBValue(colour) < 10 * 96;
}

Picture Lighten(const Picture& picture)
{
    auto lighten = [](const std::shared_ptr<Surface>& from) {
        if (!from)
            return from;
        constexpr std::uint32_t MostColour = 64; // between the strongest and the weakest part of a grey
        auto result = std::make_shared<Surface>(*from);
        for (int y = 0; y < result->DeviceHeight(); ++y) {
            for (auto* pixel = result->Row(y); pixel < result->Row(y) + result->DeviceWidth(); ++pixel) {
                std::uint32_t alpha = *pixel >> 24, parts[] = { *pixel >> 16 & 255, *pixel >> 8 & 255, *pixel & 255 };
                auto [weakest, strongest] = std::ranges::minmax(parts);
                // Light pixels and clearly coloured ones stay as they are. The parts are measured
                // against alpha, as they are already multiplied by it.
                if (strongest * 2 > alpha || (strongest - weakest) * 255 > MostColour * alpha)
                    continue;
                // Turns dark into light: opaque black becomes 255, grey 100 becomes 205. It can't
                // fall below zero, as the parts here are at most half of alpha.
                auto turn = [&](std::uint32_t part) { return alpha - part / 2; };
                *pixel = alpha << 24 | turn(parts[0]) << 16 | turn(parts[1]) << 8 | turn(parts[2]);
            }
        }
        return result;
    };
    return { lighten(picture.plain), lighten(picture.sharp) };
}

const ControlColours& GetControlColours(int style)
{
    static constexpr ControlColours Dialog { theme::Face, theme::Text, theme::DisabledText, theme::Border,
        RGB(232, 239, 249), RGB(194, 213, 241), RGB(222, 235, 253), theme::Accent };
    static constexpr ControlColours Black { RGB(0, 0, 0), RGB(255, 255, 255), RGB(160, 160, 160), RGB(96, 96, 96),
        RGB(28, 28, 30), RGB(78, 80, 84), RGB(112, 116, 122), RGB(255, 176, 48) };
    static constexpr ControlColours Blue { RGB(214, 232, 248), RGB(0, 0, 0), RGB(96, 108, 120), RGB(112, 144, 176),
        RGB(196, 217, 238), RGB(140, 178, 216), RGB(112, 158, 206), RGB(192, 80, 0) };
    static constexpr ControlColours White { RGB(255, 255, 255), RGB(0, 0, 0), RGB(112, 112, 112), RGB(160, 160, 160),
        RGB(238, 240, 242), RGB(196, 202, 208), RGB(164, 172, 180), RGB(208, 96, 0) };
    if (style < 0)
        return Dialog;
    // Styles repeat in threes: 0 and 3 are black, 1 and 4 blue, 2 and 5 white.
    return style % 3 == 0 ? Black : style % 3 == 1 ? Blue : White;
}
