#pragma once

#include "platform/backend/surface.h"
#include "platform/res/resource.h"

struct GifFrame {
    std::shared_ptr<Surface> picture; // whole, with all frames before it
    int delayMs = 0;
};

// The frames of a GIF file, as far as it can be read; none when it is no such file.
std::vector<GifFrame> DecodeGif(ResourceBytes file);
