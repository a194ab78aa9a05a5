#pragma once

#include "libs/controls/Pictures.h"

// The tabs of a color style in one strip of 450 x 18, from which tab strips cut bodies, slanted separators and caps.
Picture DrawTabSkin(int colorStyle);
