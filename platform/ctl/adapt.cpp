/*
 * Translates the theme's fixed colours into the current colour table, but only for a window that
 * follows its frame's scheme.
 */
#include "platform/ctl/adapt.h"

#include "platform/toolkit/core/ColorTable.h"
#include "platform/win/painted.h"
#include "platform/win/record.h"

COLORREF theme::Adapt(COLORREF colour)
{
    constexpr std::pair<COLORREF, XTPColor> Roles[]
        = { { Face, xtpColorSite }, { Field, xtpColorWindow }, { DisabledField, xtpColorSite }, { Text, xtpColorText },
              { DisabledText, xtpColorDisabledText }, { Border, xtpColorEditBorder },
              { StrongBorder, xtpColorDisabledText }, { LightBorder, xtpColorSeparator }, { Accent, xtpColorAccent },
              { InactiveSelection, xtpColorPressed }, { HotRow, xtpColorHot }, { HotFill, xtpColorCheckedFill } };
    // Climbs from the painted window to the nearest one with the style; null if there is none, and
    // the colour then stays.
    auto* window = FindRecord(GetPaintedWindow());
    while (window && !(window->exStyle & WS_EX_FOLLOWSFRAME))
        window = window->parent;
    // Matches by value, so a caller's own colour that equals one of the theme's is translated as
    // well. Among equal entries the first counts.
    auto* role = std::ranges::find(Roles, colour, [](auto& each) { return each.first; });
    return window && role != std::end(Roles) ? CXTPColorTable().Get(role->second) : colour;
}
