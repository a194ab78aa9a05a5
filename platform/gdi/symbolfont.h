#pragma once

#include "platform/backend/painter.h"

// The window symbols that programs write with the face "Marlett": "0" minimise, "1" maximise, "2" restore, "r" close,
// "3" to "6" arrows left, right, up and down, "a" a check mark. Other characters are blank.
std::unique_ptr<FontBackend> MakeSymbolFont(int pixelHeight);
