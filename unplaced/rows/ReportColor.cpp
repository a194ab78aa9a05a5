/*
 * Looks up the text and background colours of the account grids by number, with one value for the
 * dark theme and one for the light.
 */
#include "unplaced/rows/ReportColor.h"

namespace {

constexpr COLORREF White = RGB(255, 255, 255), Charcoal = RGB(36, 36, 36), Red = RGB(255, 0, 0);
constexpr COLORREF Pink = RGB(255, 162, 252), Blue = RGB(0, 144, 213);

struct Shade {
    COLORREF dark, light;
    // Shorter lists are filled up with zeros, which is why GetColor must not look up id 0: it
    // would match the first shade.
    std::array<int, 24> ids;
};

// The first shade that holds an id wins, so an id belongs in one list only.
constexpr Shade Shades[] = {
    { Charcoal, White, { 19, 56, 77, 142, 163, 176 } },
    { Charcoal, RGB(241, 242, 242), { 2, 20, 57, 78, 143, 164, 177 } },
    { Red, Red, { 3, 28, 31, 35, 36, 39, 58, 60, 88, 94, 145, 165, 183, 189 } },
    { RGB(0, 192, 0), RGB(0, 192, 0), { 4 } },
    { RGB(0, 196, 0), RGB(0, 140, 0),
        { 21, 22, 23, 30, 33, 37, 41, 62, 79, 80, 85, 87, 90, 95, 98, 147, 178, 179, 180, 182, 194 } },
    { RGB(247, 142, 28), RGB(255, 0, 255), { 29, 86, 181 } },
    { RGB(62, 188, 239), Blue, { 32, 38, 59, 89, 91, 184, 199 } },
    { Pink, RGB(61, 183, 180), { 34 } },
    { White, Charcoal, { 40, 61, 146 } },
    { RGB(0, 255, 255), Blue, { 144 } },
    { Pink, RGB(51, 102, 255), { 166 } },
};

}

COLORREF CReportColor::GetColor(int id) const
{
    for (auto& shade : Shades) {
        if (id != 0 && std::ranges::count(shade.ids, id))
            return m_theme == Dark ? shade.dark : shade.light;
    }
    // Plain is in no list and ends here, as does 0.
    return m_theme == Dark ? White : RGB(0, 0, 0);
}
