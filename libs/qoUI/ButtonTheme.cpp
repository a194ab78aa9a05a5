/*
 * Draws push buttons in the common theme by turning the button's flags into the theme's drawing
 * state.
 */
#include "libs/qoUI/ButtonTheme.h"

#include "platform/ctl/theme.h"

IMPLEMENT_DYNCREATE(CQotButtonTheme, CXTButtonTheme)

void CQotButtonTheme::DrawQotButton(CDC* dc, const CRect& rect, BOOL selected, BOOL pressed, BOOL enabled, BOOL checked)
{
    // A checked button looks pressed even when nobody holds it; a disabled one never looks hot.
    if (dc)
        theme::DrawPushButton(
            *dc, rect, { .isHot = selected && enabled, .isPressed = pressed || checked, .isDisabled = !enabled });
}
