#pragma once

#include "platform/gdi/picture.h"

bool IsDark(COLORREF colour);
// For a dark ground: dark grey lines become light, and colours a little lighter. A picture that brings its own ground
// stays.
Picture Lighten(const Picture& picture);
