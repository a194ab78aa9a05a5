#pragma once

#include "platform/win/scheme.h"

class CColorSet;

// The colors of controls beside those of the panes.
ColorScheme GetSchemeOf(const CColorSet& colors);
