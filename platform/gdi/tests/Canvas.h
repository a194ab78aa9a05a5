#pragma once

#include "platform/gdi/context.h"
#include "platform/gdi/dc.h"

#include <string>

// A small surface with a context on it, whose pixels can be compared as text: '#' black, '.' white, '?' any other
// color.
struct Canvas {
    explicit Canvas(int width, int height, int scale = 1, std::vector<CRect> clip = {})
        : surface(width, height, scale)
    {
        for (int y = 0; y < surface.DeviceHeight(); ++y)
            std::fill_n(surface.Row(y), surface.DeviceWidth(), 0xFFFFFFFF);
        if (clip.empty())
            clip.emplace_back(0, 0, width, height);
        dc.Attach(CreateDeviceContext({ .surface = &surface, .clip = clip }));
    }

    std::string Picture() const
    {
        std::string picture;
        for (int y = 0; y < surface.DeviceHeight(); ++y) {
            for (int x = 0; x < surface.DeviceWidth(); ++x)
                picture += surface.Row(y)[x] == 0xFF000000 ? '#' : surface.Row(y)[x] == 0xFFFFFFFF ? '.' : '?';
            picture += '\n';
        }
        return picture;
    }
    int CountBlack() const { return static_cast<int>(std::ranges::count(Picture(), '#')); }

    // The rectangle around all pixels that are not white.
    CRect Inked() const
    {
        CRect box;
        for (int y = 0; y < surface.DeviceHeight(); ++y) {
            for (int x = 0; x < surface.DeviceWidth(); ++x) {
                if (surface.Row(y)[x] != 0xFFFFFFFF)
                    box.UnionRect(box, CRect(x, y, x + 1, y + 1));
            }
        }
        return box;
    }

    Surface surface;
    CDC dc;
};
