#pragma once

#include "platform/file/path.h"
#include "platform/gdi/objects.h"

// Writes a 24-bit .bmp file; FALSE on failure.
inline BOOL SaveDIB(CBitmap& bitmap, const char* path)
{
    return bitmap.SaveAsBmp(ToNativePath(path).c_str());
}
