#pragma once

#include "platform/backend/painter.h"

#include <vector>

// Curves as paths, and as points for exact drawing.

using Path = std::vector<PathElement>;

// A rectangle between whole or half points.
struct Frame {
    Frame(double l, double t, double r, double b)
        : left(l)
        , top(t)
        , right(r)
        , bottom(b)
    {
    }
    Frame(const RECT& rect)
        : Frame(rect.left, rect.top, rect.right, rect.bottom)
    {
    }

    double left;
    double top;
    double right;
    double bottom;
};

Path EllipsePath(const Frame& frame);
// `corner` is the size of the ellipse that the corners are quarters of.
Path RoundRectPath(const Frame& frame, SIZE corner);
// Angles in radians, counted against the clock from the right.
Path ArcPath(const Frame& frame, double from, double to);

// The corners of the path in steps of 1/scale, curves divided finely enough to look round.
std::vector<POINT> Flatten(const Path& path, int scale);
