#pragma once

#include "libs/quotes/DataNotify.h"

// The spreadsheet's real-time data server of other platforms: it starts, and nobody asks it anything.
inline int WVRTDInit(const char*, const char*, const char*, const char*)
{
    return 1;
}
inline void WVRTDDataChange(const DataNotify&) { }
inline void WVRTDFini() { }
