#pragma once

#include "platform/toolkit/core/ColorTable.h"

class CColorSet;

// The colors of controls beside those of the panes.
ColorScheme GetSchemeOf(const CColorSet& colors);
