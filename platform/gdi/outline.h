#pragma once

#include "platform/backend/painter.h"

#include <vector>

// Curves as paths, and as points for exact drawing.

using Path = std::vector<PathElement>;

// A rectangle between whole or half points.
struct Frame {
    double left = 0;
    double top = 0;
    double right = 0;
    double bottom = 0;
};

Path EllipsePath(const Frame& frame);
// `corner` is the size of the ellipse that the corners are quarters of.
Path RoundRectPath(const Frame& frame, SIZE corner);
// Angles in radians, counted against the clock from the right.
enum class ArcKind { Open, Pie, Chord };
Path ArcPath(const Frame& frame, double from, double to, ArcKind kind);

// The corners of the path in steps of 1/scale, curves divided finely enough to look round.
std::vector<POINT> Flatten(const Path& path, int scale);
