#pragma once

#include "platform/toolkit/core/ColorTable.h"

class CColorSet;

// The colours of controls beside those of the panes.
ColorScheme GetSchemeOf(const CColorSet& colors);
