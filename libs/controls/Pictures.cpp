#include "libs/controls/Pictures.h"

#include "platform/gdi/context.h"
#include "platform/res/module.h"
#include "platform/win/theme.h"

#include <algorithm>
#include <map>

namespace {

// Decoded once: every cell and pane of a page cuts its buttons from the same few strips.
const Picture& GetStrip(UINT id)
{
    thread_local std::map<std::pair<const void*, UINT>, Picture> strips;
    auto& strip = strips[{ AfxFindResourceHandle(ResourceKind::Bitmap, id), id }];
    if (!strip)
        strip = LoadPicture(ResourceKind::Bitmap, id).picture;
    return strip;
}

}

Picture CutStrip(UINT strip, CSize cell, int column, int row, COLORREF mask)
{
    CRect part { CPoint(column * cell.cx, row * cell.cy), cell };
    auto& loaded = GetStrip(strip);
    if (!loaded || column < 0 || part.right > loaded.Size().cx || part.bottom > loaded.Size().cy)
        return {};
    return loaded.Cut(part, mask);
}

Picture DrawPicture(CSize size, const std::function<void(CDC&)>& draw)
{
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

const ControlColors& GetControlColors(int style)
{
    static constexpr ControlColors Dialog { theme::Face, theme::Text, theme::DisabledText, theme::Border, theme::Grid,
        theme::Border, theme::StrongBorder, theme::Accent };
    static constexpr ControlColors Black { RGB(0, 0, 0), RGB(255, 255, 255), RGB(158, 166, 179), RGB(50, 54, 63),
        RGB(20, 22, 26), RGB(52, 57, 68), RGB(92, 99, 114), theme::AccentOnDark };
    static constexpr ControlColors Blue { RGB(214, 232, 248), RGB(0, 0, 0), RGB(96, 108, 120), RGB(160, 183, 210),
        RGB(204, 222, 241), RGB(174, 201, 231), RGB(132, 168, 210), theme::Accent };
    static constexpr ControlColors White { RGB(255, 255, 255), RGB(0, 0, 0), RGB(112, 112, 112), theme::Border,
        theme::Face, RGB(218, 223, 231), RGB(170, 178, 190), theme::Accent };
    if (style < 0)
        return Dialog;
    return style % 3 == 0 ? Black : style % 3 == 1 ? Blue : White;
}
