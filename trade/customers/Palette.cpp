/*
 * Picks the text color of a fill-report cell from the color style, the column and the side of the
 * report.
 */
#include "trade/customers/Palette.h"

#include "trade/customers/ShowItem.h"

#include <array>

namespace {

struct Palette {
    std::array<COLORREF, 4> texts; // by side: bought, sold, ordered to buy, any other
    COLORREF kind;
    // By side, in the same order as the texts.
    std::array<COLORREF, 4> price;
};

constexpr COLORREF DarkYellow = RGB(248, 244, 0), Blue = RGB(0, 168, 235), Rose = RGB(238, 16, 90);
constexpr COLORREF Magenta = RGB(255, 1, 255), Grey = RGB(98, 98, 98);

constexpr Palette Dark { { RGB(255, 0, 0), RGB(0, 176, 52), RGB(235, 107, 118), RGB(199, 225, 157) }, DarkYellow,
    { DarkYellow, RGB(255, 0, 255), DarkYellow, RGB(255, 0, 255) } };
constexpr Palette Light { { RGB(255, 0, 0), RGB(0, 159, 60), RGB(175, 93, 156), RGB(169, 131, 79) }, Blue,
    { Blue, RGB(152, 0, 52), Blue, RGB(152, 0, 52) } };
constexpr Palette DarkReport { { Rose, RGB(0, 159, 60), RGB(80, 203, 253), RGB(172, 211, 114) }, Rose,
    { Rose, RGB(255, 185, 106), Rose, RGB(255, 185, 106) } };
constexpr Palette LightReport { { Rose, RGB(2, 129, 65), RGB(165, 39, 163), RGB(0, 114, 188) }, Magenta,
    { Grey, Grey, Magenta, Grey } };

// The style is the index, so entries can't be reordered freely; some styles share a palette.
constexpr const Palette* Palettes[] = { &Dark, &Light, &Light, &DarkReport, &LightReport, &LightReport };

}

COLORREF FillReportCellColor(int style, int column, int side)
{
    // An unknown style gives black. So does the query column, whose color the grid takes from its
    // color set instead.
    if (style < 0 || style >= std::ssize(Palettes) || column == FillQuery)
        return RGB(0, 0, 0);
    auto& palette = *Palettes[style];
    // Sides count from 1, so a bought fill takes index 0 and an order to buy index 2. Any side
    // outside that range takes the last entry.
    auto index = side >= CMatchReportShowItem::FillBuy && side <= CMatchReportShowItem::OrderBuy ? side - 1 : 3;
    return column == FillKind ? palette.kind : column == FillPrice ? palette.price[index] : palette.texts[index];
}
