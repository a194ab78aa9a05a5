#pragma once

#include "platform/base/rect.h"

#include <cstdint>
#include <memory>
#include <vector>

// A raster image in memory: 0xAARRGGBB, color premultiplied by alpha. Everything that is drawn lands in one of these;
// the display only copies them to the screen. Sizes are logical pixels; `scale` device pixels make one of them.
class Surface {
public:
    Surface(int width, int height, int scale = 1, bool opaque = true)
        : Surface(width, height, scale, opaque, opaque ? 0xFF000000 : 0)
    {
    }
    Surface(int width, int height, int scale, bool opaque, std::uint32_t fill);

    int Width() const { return m_width; }
    int Height() const { return m_height; }
    int Scale() const { return m_scale; }
    bool IsOpaque() const { return m_opaque; }
    int DeviceWidth() const { return m_width * m_scale; }
    int DeviceHeight() const { return m_height * m_scale; }
    // Device pixels from one row to the next.
    int Stride() const { return DeviceWidth(); }
    std::uint32_t* Row(int deviceY)
    {
        return m_pixels.data() + static_cast<std::size_t>(deviceY) * static_cast<std::size_t>(Stride());
    }
    const std::uint32_t* Row(int deviceY) const { return const_cast<Surface*>(this)->Row(deviceY); }

private:
    int m_width;
    int m_height;
    int m_scale;
    bool m_opaque;
    std::vector<std::uint32_t> m_pixels;
};

constexpr std::uint32_t ToPixel(COLORREF color)
{
    return 0xFF000000u | (static_cast<std::uint32_t>(GetRValue(color)) << 16)
        | (static_cast<std::uint32_t>(GetGValue(color)) << 8) | GetBValue(color);
}
constexpr COLORREF ToColor(std::uint32_t pixel)
{
    return RGB(static_cast<int>(pixel >> 16), static_cast<int>(pixel >> 8), static_cast<int>(pixel));
}
