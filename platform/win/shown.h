#pragma once

#include "platform/base/types.h"

#include <vector>

// The visible top-level windows, the one in which the user was last at the end.
std::vector<HWND> ListShownWindows();
