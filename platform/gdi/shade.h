#pragma once

#include "platform/gdi/picture.h"

bool IsDark(COLORREF color);
// For a dark ground: dark grey lines become light, and colors a little lighter. A picture that brings its own ground
// stays.
Picture Lighten(const Picture& picture);
