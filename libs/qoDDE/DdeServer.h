#pragma once

// The data exchange server of other platforms: it starts, and nobody asks it anything.
inline int qoDDEStart(const char*)
{
    return 1;
}
inline int qoDDENotify(int, const void*)
{
    return 0;
}
inline void qoDDEStop() { }
