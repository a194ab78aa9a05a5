#pragma once

#include "platform/base/rect.h"

// The text's own color, in a shade that can be read on that ground.
COLORREF MakeReadable(COLORREF text, COLORREF ground);
