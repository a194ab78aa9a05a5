/*
 * Turns the style column of a color set into a scheme for controls: -1 counts as 0, and 4 wraps
 * round to 1, Blue.
 */
#include "util/ColorScheme.h"

#include "util/ColorSet.h"

ColorScheme GetSchemeOf(const CColorSet& colors)
{
    constexpr ColorScheme Schemes[] = { ColorScheme::Dark, ColorScheme::Blue, ColorScheme::Light };
    return Schemes[std::max(colors.GetStyleColumn(), 0) % std::ssize(Schemes)];
}
