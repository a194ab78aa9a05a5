#pragma once

// The spreadsheet's real-time data server of other platforms: it starts, and nobody asks it anything.
inline int WVRTDInit(const char*, const char*, const char*, const char*)
{
    return 1;
}
inline void WVRTDDataChange(int, const void*) { }
inline void WVRTDFini() { }
