/*
 * Draws a few window symbols as if they were characters of a font. ShapeOf gives the polygons of a
 * character on a grid, and RenderText scales them into square cells side by side, fills them and
 * hands on the alpha of the picture as text coverage. Metrics and widths follow from the pixel
 * height alone.
 */
#include "platform/gdi/symbolfont.h"

#include "platform/gdi/raster.h"

namespace {

// Corners on a grid of 16 by 16; several polygons make one symbol.
using Shape = std::vector<std::vector<POINT>>;

std::vector<POINT> Box(int left, int top, int right, int bottom)
{
    return { { left, top }, { right, top }, { right, bottom }, { left, bottom } };
}

Shape ShapeOf(char character)
{
    switch (character) {
    case '0':
        return { Box(4, 11, 12, 13) };
    case '1':
        return { Box(3, 3, 13, 5), Box(3, 5, 4, 13), Box(12, 5, 13, 13), Box(4, 12, 12, 13) };
    case '2':
        // Two windows: the one behind stops one unit short of the one in front, so that a gap
        // keeps them apart.
        return { Box(6, 3, 13, 5), Box(6, 5, 7, 6), Box(12, 5, 13, 10), Box(11, 9, 12, 10), Box(3, 7, 10, 9),
            Box(3, 9, 4, 13), Box(9, 9, 10, 13), Box(4, 12, 9, 13) };
    case 'r':
        return { { { 4, 3 }, { 8, 7 }, { 12, 3 }, { 13, 4 }, { 9, 8 }, { 13, 12 }, { 12, 13 }, { 8, 9 }, { 4, 13 },
            { 3, 12 }, { 7, 8 }, { 3, 4 } } };
    case '3':
        return { { { 10, 4 }, { 10, 12 }, { 6, 8 } } };
    case '4':
        return { { { 6, 4 }, { 10, 8 }, { 6, 12 } } };
    case '5':
        return { { { 8, 6 }, { 12, 10 }, { 4, 10 } } };
    case '6':
        return { { { 4, 6 }, { 12, 6 }, { 8, 10 } } };
    case 'a':
        return { { { 4, 7 }, { 7, 10 }, { 12, 5 }, { 12, 8 }, { 7, 13 }, { 4, 10 } } };
    // An empty shape draws nothing, but the character still takes up its cell.
    default:
        return {};
    }
}

class SymbolFont : public FontBackend {
public:
    explicit SymbolFont(int pixelHeight)
        : m_height(pixelHeight)
    {
    }

    FontMetrics GetMetrics() const override
    {
        return { .ascent = m_height, .averageWidth = m_height, .maximumWidth = m_height };
    }
    // One cell per byte, as wide as it is high, which must match the cells that RenderText lays
    // out.
    int MeasureText(std::string_view text) const override { return m_height * static_cast<int>(text.size()); }

    TextMask RenderText(std::string_view text, int scale) const override
    {
        constexpr double Grid = 16;
        int cell = m_height * scale;
        // Scale 1 because the cell already contains the scale; width and height are then real
        // pixels, as the mask needs.
        Surface picture(cell * static_cast<int>(text.size()), cell, 1, false);
        CRect all { 0, 0, picture.Width(), picture.Height() };
        for (std::size_t i = 0; i < text.size(); ++i) {
            for (auto& polygon : ShapeOf(text[i])) {
                std::vector<PathElement> path;
                for (auto corner : polygon) {
                    auto kind = path.empty() ? PathElement::Move : PathElement::Line;
                    // At height 16 and scale 2 a cell is 32 pixels, so grid column 4 of the second
                    // character lands at (1 + 4 / 16) * 32 = 40.
                    path.push_back(
                        { kind, { (static_cast<double>(i) + corner.x / Grid) * cell, corner.y / Grid * cell } });
                }
                path.push_back({ PathElement::Close, {} });
                // The white does not reach the mask, which takes just the alpha.
                GetPainterBackend().FillPath(picture, { &all, 1 }, path, RGB(255, 255, 255), true);
            }
        }
        TextMask mask { picture.Width(), picture.Height(), {}, {} };
        mask.coverage.reserve(static_cast<std::size_t>(mask.width) * static_cast<std::size_t>(mask.height));
        for (int y = 0; y < mask.height; ++y) {
            for (int x = 0; x < mask.width; ++x)
                mask.coverage.push_back(static_cast<std::uint8_t>(picture.Row(y)[x] >> 24));
        }
        return mask;
    }

private:
    int m_height;
};

}

std::unique_ptr<FontBackend> MakeSymbolFont(int pixelHeight)
{
    return std::make_unique<SymbolFont>(pixelHeight);
}
