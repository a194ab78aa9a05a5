/*
 * Supplies the shared colors, brushes, pens, font and bitmap that are handed out by index or by
 * kind. Function-local statics build each set on its first use, and later calls return the same
 * pointers. MakeStock marks what it creates as stock, and nothing here deletes it. GetStockObject
 * maps one index range to brushes, one to pens and one to the font.
 */
#include "platform/gdi/stock.h"

#include "platform/gdi/themecolors.h"

#include <array>

namespace {

// Stock objects and their aliases live as long as the process: contexts may be released at exit.
template <class Data, class... Arguments> Data* MakeStock(Arguments&&... arguments)
{
    auto* data = new Data(std::forward<Arguments>(arguments)...);
    data->isStock = true;
    ObjectOf(data);
    return data;
}

struct Colors {
    std::array<COLORREF, 31> values {};

    Colors()
    {
        // Comes first, so that an index without a color of its own below is light grey instead of
        // black.
        values.fill(RGB(240, 240, 240));
        auto set = [this](int index, COLORREF color) { values[index] = color; };
        set(COLOR_SCROLLBAR, theme::Face);
        set(COLOR_ACTIVECAPTION, theme::HotFill);
        set(COLOR_MENU, RGB(246, 246, 246));
        set(COLOR_WINDOW, RGB(255, 255, 255));
        set(COLOR_WINDOWFRAME, RGB(100, 100, 100));
        set(COLOR_MENUTEXT, RGB(0, 0, 0));
        set(COLOR_WINDOWTEXT, RGB(0, 0, 0));
        set(COLOR_CAPTIONTEXT, RGB(0, 0, 0));
        set(COLOR_APPWORKSPACE, RGB(144, 153, 174));
        set(COLOR_HIGHLIGHT, theme::Selection);
        set(COLOR_HIGHLIGHTTEXT, RGB(255, 255, 255));
        set(COLOR_BTNFACE, theme::Face);
        set(COLOR_BTNSHADOW, theme::Border);
        set(COLOR_GRAYTEXT, theme::DisabledText);
        set(COLOR_BTNTEXT, RGB(0, 0, 0));
        set(COLOR_BTNHIGHLIGHT, RGB(255, 255, 255));
        set(COLOR_3DDKSHADOW, theme::StrongBorder);
        set(COLOR_3DLIGHT, theme::LightBorder);
        set(COLOR_INFOTEXT, RGB(0, 0, 0));
        set(COLOR_INFOBK, RGB(255, 255, 225));
        set(COLOR_HOTLIGHT, theme::Accent);
    }
};

}

COLORREF GetSysColor(int index)
{
    static const Colors colors;
    // Valid indexes are 0 to 30; others give 0, which a caller cannot tell from a real black.
    return index >= 0 && index < std::ssize(colors.values) ? colors.values[index] : 0;
}

HBRUSH GetSysColorBrush(int index)
{
    // The first call makes a brush for each color. The array takes its length from the color
    // table, so the two cannot drift apart.
    static const auto brushes = [] {
        std::array<BrushData*, std::tuple_size_v<decltype(Colors::values)>> made {};
        for (std::size_t i = 0; i < made.size(); ++i)
            made[i] = MakeStock<BrushData>(BrushData::Fill::Solid, GetSysColor(static_cast<int>(i)));
        return made;
    }();
    return index >= 0 && index < std::ssize(brushes) ? brushes[index] : nullptr;
}

PenData* StockPen(int index)
{
    static PenData* const white = MakeStock<PenData>(PS_SOLID, 1, RGB(255, 255, 255));
    static PenData* const black = MakeStock<PenData>(PS_SOLID, 1, RGB(0, 0, 0));
    static PenData* const none = MakeStock<PenData>(PS_NULL, 1, 0u);
    return index == WHITE_PEN ? white : index == NULL_PEN ? none : black;
}

BrushData* StockBrush(int index)
{
    using Fill = BrushData::Fill;
    // In the order of the indexes from WHITE_BRUSH, 0, to NULL_BRUSH, 5, because the index is used
    // as the position.
    static BrushData* const brushes[] = {
        MakeStock<BrushData>(Fill::Solid, RGB(255, 255, 255)),
        MakeStock<BrushData>(Fill::Solid, RGB(192, 192, 192)),
        MakeStock<BrushData>(Fill::Solid, RGB(128, 128, 128)),
        MakeStock<BrushData>(Fill::Solid, RGB(64, 64, 64)),
        MakeStock<BrushData>(Fill::Solid, RGB(0, 0, 0)),
        MakeStock<BrushData>(Fill::Hollow),
    };
    // Clamping keeps the access inside the array: 9 gives the hollow brush, -1 the white one.
    return brushes[std::clamp(index, WHITE_BRUSH, NULL_BRUSH)];
}

FontData* StockFont()
{
    static FontData* const font = [] {
        // In GDI a negative height means that of the characters, not of the whole cell.
        LOGFONT description { .lfHeight = -12, .lfWeight = FW_NORMAL, .lfCharSet = DEFAULT_CHARSET };
        CopyFixed(description.lfFaceName, "新細明體");
        return MakeStock<FontData>(description);
    }();
    return font;
}

BitmapData* StockBitmap()
{
    static BitmapData* const bitmap = MakeStock<BitmapData>(std::make_shared<Surface>(1, 1));
    return bitmap;
}

HGDIOBJ GetStockObject(int index)
{
    if (index >= WHITE_BRUSH && index <= NULL_BRUSH)
        return StockBrush(index);
    if (index >= WHITE_PEN && index <= NULL_PEN)
        return StockPen(index);
    // Brushes are 0 to 5, pens 6 to 8 and the font's range 10 to 17, so 9 gives null.
    return index >= SYSTEM_FONT - 3 && index <= DEFAULT_GUI_FONT ? StockFont() : nullptr;
}
