#pragma once

#include "libs/quotes/DataNotify.h"

// The data exchange server of other platforms: it starts, and nobody asks it anything.
inline int qoDDEStart(const char*)
{
    return 1;
}
inline int qoDDENotify(const DataNotify&)
{
    return 0;
}
inline void qoDDEStop() { }
