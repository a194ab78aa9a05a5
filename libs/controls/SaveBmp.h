#pragma once

#include "platform/gdi/objects.h"

// Writes the format that the name says: .png, .jpg, or else a 24-bit .bmp. FALSE on failure.
BOOL SaveDIB(CBitmap& bitmap, const char* path);
