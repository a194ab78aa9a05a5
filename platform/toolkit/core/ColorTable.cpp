/*
 * Holds the built-in color schemes as one table, a row for each role and a column for each scheme,
 * and serves colors from a working copy. LoadScheme chooses a column and copies it into m_colours,
 * which Get reads and Set changes. Loading replaces the whole copy, so single colors given to Set
 * have to be set again after a change of scheme.
 */
#include "platform/toolkit/core/ColorTable.h"

namespace {

// One role's color in the three schemes. The color members are chosen through a pointer to member,
// so a further scheme needs a member here, a value in each row and a name in LoadScheme.
struct Entry {
    int index;
    COLORREF blue;
    COLORREF black;
    COLORREF aqua;
};

// Rows may stand in any order, since each carries its own index, but that index must stay below
// xtpColorCount because LoadScheme uses it unchecked. Of two rows with the same index the later
// would win.
constexpr Entry Entries[] = {
    { xtpColorWindow, RGB(255, 255, 255), RGB(255, 255, 255), RGB(255, 255, 255) },
    { xtpColorFace, RGB(226, 236, 250), RGB(224, 226, 230), RGB(232, 237, 243) },
    { xtpColorShadow, RGB(132, 158, 196), RGB(134, 138, 146), RGB(146, 158, 174) },
    { xtpColorDisabledText, RGB(141, 155, 176), RGB(146, 150, 156), RGB(150, 158, 168) },
    { xtpColorText, RGB(0, 0, 0), RGB(0, 0, 0), RGB(0, 0, 0) },
    { xtpColorLightEdge, RGB(255, 255, 255), RGB(255, 255, 255), RGB(255, 255, 255) },
    { xtpColorDarkEdge, RGB(74, 105, 152), RGB(70, 74, 82), RGB(90, 106, 128) },
    { xtpColorBar, RGB(250, 252, 255), RGB(250, 250, 251), RGB(251, 252, 253) },
    { xtpColorGradientLight, RGB(221, 236, 254), RGB(240, 241, 243), RGB(246, 249, 252) },
    { xtpColorGradientDark, RGB(129, 169, 226), RGB(176, 181, 190), RGB(198, 211, 226) },
    { xtpColorHotTop, RGB(255, 247, 217), RGB(255, 247, 217), RGB(255, 247, 217) },
    { xtpColorHotBottom, RGB(255, 217, 134), RGB(255, 217, 134), RGB(255, 217, 134) },
    { xtpColorPressedTop, RGB(253, 187, 102), RGB(253, 187, 102), RGB(253, 187, 102) },
    { xtpColorPressedBottom, RGB(255, 216, 146), RGB(255, 216, 146), RGB(255, 216, 146) },
    { xtpColorHotBorder, RGB(206, 152, 66), RGB(206, 152, 66), RGB(206, 152, 66) },
    { xtpColorGripDot, RGB(71, 104, 160), RGB(92, 97, 107), RGB(108, 126, 150) },
    { xtpColorCheckedFill, RGB(255, 230, 170), RGB(255, 230, 170), RGB(255, 230, 170) },
    { xtpColorDisabledControlText, RGB(141, 155, 176), RGB(146, 150, 156), RGB(150, 158, 168) },
    { xtpColorIconColumn, RGB(219, 233, 252), RGB(233, 235, 238), RGB(236, 241, 247) },
    { xtpColorSeparator, RGB(154, 184, 226), RGB(186, 190, 197), RGB(192, 204, 218) },
    { xtpColorPopupBorder, RGB(101, 135, 184), RGB(124, 130, 140), RGB(134, 150, 172) },
    { xtpColorPopupText, RGB(0, 0, 0), RGB(0, 0, 0), RGB(0, 0, 0) },
    { xtpColorHotText, RGB(0, 0, 0), RGB(0, 0, 0), RGB(0, 0, 0) },
    { xtpColorBarText, RGB(14, 40, 82), RGB(32, 34, 38), RGB(30, 46, 70) },
    { xtpColorPressedText, RGB(0, 0, 0), RGB(0, 0, 0), RGB(0, 0, 0) },
    { xtpColorEditBorder, RGB(128, 157, 202), RGB(150, 155, 164), RGB(158, 172, 190) },
    { xtpColorSite, RGB(199, 219, 248), RGB(214, 217, 222), RGB(224, 231, 239) },
    { xtpColorSiteDark, RGB(166, 195, 238), RGB(192, 196, 203), RGB(206, 217, 229) },
    { xtpColorCaption, RGB(221, 236, 254), RGB(236, 237, 240), RGB(240, 245, 250) },
    { xtpColorCaptionDark, RGB(168, 198, 238), RGB(198, 202, 209), RGB(206, 218, 231) },
    { xtpColorLightFrame, RGB(172, 197, 232), RGB(194, 198, 205), RGB(202, 214, 227) },
    { xtpColorCaptionText, RGB(18, 52, 104), RGB(36, 38, 42), RGB(38, 56, 82) },
    { xtpColorListStrip, RGB(206, 223, 247), RGB(222, 224, 228), RGB(226, 233, 241) },
    { xtpColorFloatingFrame, RGB(88, 124, 178), RGB(104, 109, 119), RGB(122, 140, 164) },
};

}

bool CXTPColorTable::LoadScheme(std::string_view name)
{
    // Names must match exactly, including case. "OFFICE2007BLACK.INI" selects Entry::black, so
    // index 15 becomes RGB(224, 226, 230).
    COLORREF Entry::* scheme = name == "OFFICE2007BLUE.INI" ? &Entry::blue
        : name == "OFFICE2007BLACK.INI"                     ? &Entry::black
        : name == "OFFICE2007AQUA.INI"                      ? &Entry::aqua
                                                            : nullptr;
    // Leaving before the fill keeps the current colors when the name is unknown.
    if (!scheme)
        return false;
    // Indices without a row, such as 0 to 4 or 19, get this color in every scheme, and nothing set
    // earlier survives.
    m_colours.fill(RGB(226, 236, 250));
    for (auto& entry : Entries)
        m_colours[static_cast<std::size_t>(entry.index)] = entry.*scheme;
    return true;
}

// An index outside 0 to 63 gives 0, which is also plain black, so the caller can't tell the two
// apart.
COLORREF CXTPColorTable::Get(int index) const
{
    return index >= 0 && index < xtpColorCount ? m_colours[static_cast<std::size_t>(index)] : 0;
}

// An index out of range is ignored without notice.
void CXTPColorTable::Set(int index, COLORREF colour)
{
    if (index >= 0 && index < xtpColorCount)
        m_colours[static_cast<std::size_t>(index)] = colour;
}
