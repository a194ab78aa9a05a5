/*
 * Defines the run-time class data that lets both themes be created dynamically.
 */
#include "platform/toolkit/core/Themes.h"

IMPLEMENT_DYNCREATE(CXTPOfficeTheme, CXTPPaintManager)
IMPLEMENT_DYNCREATE(CXTPRibbonTheme, CXTPOfficeTheme)
