/*
 * Registers the button theme class for dynamic creation, based on CXTButtonTheme.
 */
#include "libs/controls/ButtonTheme.h"

#include "platform/ctl/theme.h"

IMPLEMENT_DYNCREATE(CQotButtonTheme, CXTButtonTheme)
