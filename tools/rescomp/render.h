#pragma once

#include "tools/rescomp/resources.h"

#include <string>
#include <vector>

// A drawing as the content of an SVG of the given size.
struct Drawing {
    std::string svg;
    int width = 0;
    int height = 0;
};

// PNGs of all drawings, `scale` times as large. What the cache lacks is drawn in a few large sheets,
// because starting the renderer costs more than drawing a picture.
std::vector<std::string> RenderDrawings(const std::vector<Drawing>& drawings, int scale, const PictureTools& tools);

// An endless animation of equally large PNGs.
std::string MakeAnimation(const std::vector<std::string>& frames, int hundredthsPerFrame, const PictureTools& tools);
