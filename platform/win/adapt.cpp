/*
 * Exchanges the theme's fixed colors for those in the scheme of the window being painted. Adapt
 * looks a color up by its exact value, and the functions for grounds and texts add rules for
 * colors outside the table. A flag of the thread, held by OnGround, turns the lookup off while
 * something is drawn on a pale ground.
 */
#include "platform/win/adapt.h"

#include "platform/gdi/readable.h"
#include "platform/gdi/shade.h"
#include "platform/win/painted.h"
#include "platform/win/scheme.h"

static thread_local bool isOnPaleGround = false;

// The former value is kept so that nested objects restore it, last made first gone. CLR_NONE turns
// the lookup on again even inside a pale ground.
theme::OnGround::OnGround(COLORREF ground)
    : m_before(std::exchange(isOnPaleGround, ground != CLR_NONE && !IsDark(ground)))
{
}

theme::OnGround::~OnGround()
{
    isOnPaleGround = m_before;
}

COLORREF theme::Adapt(COLORREF color)
{
    constexpr COLORREF Balloon = RGB(255, 255, 225);
    constexpr std::pair<COLORREF, XTPColor> Roles[]
        = { { Face, xtpColorSite }, { Field, xtpColorWindow }, { DisabledField, xtpColorSite }, { Text, xtpColorText },
              { DimText, xtpColorDimText }, { DisabledText, xtpColorDisabledText }, { Border, xtpColorEditBorder },
              { StrongBorder, xtpColorDisabledText }, { LightBorder, xtpColorSeparator }, { Accent, xtpColorAccent },
              { InactiveSelection, xtpColorPressed }, { HotRow, xtpColorHot }, { HotFill, xtpColorCheckedFill },
              { Grid, xtpColorSeparator }, { Balloon, xtpColorBar } };
    auto* role = std::ranges::find(Roles, color, [](auto& each) { return each.first; });
    if (role == std::end(Roles) || isOnPaleGround)
        return color;
    auto window = GetPaintedWindow();
    return FollowsFrame(window) ? GetSchemeColor(GetWindowScheme(window), role->second) : color;
}

COLORREF theme::AdaptGround(COLORREF ground)
{
    constexpr int Pale = 128;
    auto adapted = Adapt(ground), field = Adapt(Field);
    int red = GetRValue(ground), green = GetGValue(ground), blue = GetBValue(ground);
    int grey = std::min({ red, green, blue });
    // Past this point the ground is pale and the field dark. A ground that Adapt leaves alone then
    // keeps its tint: RGB(255, 240, 240) has grey 240, so on a field of RGB(30, 30, 30) it becomes
    // RGB(45, 30, 30). Pale limits what is added to 127.
    if (grey < Pale || !IsDark(field))
        return IsDark(ground) ? ground : adapted;
    // As far from grey on the dark field as it is on white.
    return adapted != ground
        ? adapted
        : RGB(GetRValue(field) + red - grey, GetGValue(field) + green - grey, GetBValue(field) + blue - grey);
}

COLORREF theme::AdaptText(COLORREF text)
{
    return IsDark(text) ? Adapt(text) : text;
}

COLORREF theme::AdaptText(COLORREF text, COLORREF ground)
{
    return MakeReadable(IsDark(ground) ? AdaptText(text) : text, ground);
}
