#pragma once

#include "platform/base/types.h"

// Posts WM_TIMECHANGE to this window whenever somebody sets the machine's clock, until the window is gone.
void WatchTimeChange(HWND window);
