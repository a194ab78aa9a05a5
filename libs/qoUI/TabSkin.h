#pragma once

#include "libs/qoUI/Pictures.h"

// The tabs of a colour style in one strip of 450 x 18, from which tab strips cut bodies, slanted separators and caps.
Picture DrawTabSkin(int colourStyle);
