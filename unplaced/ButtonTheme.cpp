/*
 * Gives the button theme its run-time class, so that MFC can create it dynamically.
 */
#include "unplaced/ButtonTheme.h"

#include "platform/win/theme.h"

IMPLEMENT_DYNCREATE(CQotButtonTheme, CXTButtonTheme)
