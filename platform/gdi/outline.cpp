/*
 * Builds ellipses, rounded rectangles and arcs out of cubic curves, and turns such paths into
 * whole-number points. Each builder begins with a Move to the place where its first arc starts,
 * since AddArc adds curves only and takes the end of the path as its start. Flatten then walks a
 * path once, carrying the current position from element to element.
 */
#include "platform/gdi/outline.h"

#include <algorithm>
#include <cmath>
#include <numbers>

namespace {

using std::numbers::pi;

// Adds an elliptic arc that starts where the path ends.
void AddArc(Path& path, const Frame& frame, double from, double to)
{
    double x = (frame.left + frame.right) / 2, y = (frame.top + frame.bottom) / 2;
    double width = (frame.right - frame.left) / 2, height = (frame.bottom - frame.top) / 2;
    // One curve spans at most a quarter turn, where it stays close to the true ellipse. The tiny
    // amount taken off keeps rounding errors from adding a piece: a full turn gives 4 parts, not
    // 5.
    int parts = std::max(1, static_cast<int>(std::ceil(std::abs(to - from) / (pi / 2) - 1e-9)));
    double step = (to - from) / parts;
    // Distance of the control points along the tangent, as a share of the radius: about 0.552 for
    // a quarter turn.
    double reach = 4.0 / 3.0 * std::tan(step / 4);
    for (int i = 0; i < parts; ++i) {
        double a = from + i * step, b = a + step;
        path.push_back({ PathElement::Curve,
            { x + width * (std::cos(a) - reach * std::sin(a)), y - height * (std::sin(a) + reach * std::cos(a)),
                x + width * (std::cos(b) + reach * std::sin(b)), y - height * (std::sin(b) - reach * std::cos(b)),
                x + width * std::cos(b), y - height * std::sin(b) } });
    }
}

PathElement Point(PathElement::Kind kind, double x, double y)
{
    return { kind, { x, y } };
}

}

Path EllipsePath(const Frame& frame)
{
    Path path { Point(PathElement::Move, frame.right, (frame.top + frame.bottom) / 2) };
    AddArc(path, frame, 0, 2 * pi);
    path.push_back({ PathElement::Close, {} });
    return path;
}

Path RoundRectPath(const Frame& frame, SIZE corner)
{
    // A corner of 40 in a frame 30 wide is cut to 30, so that opposite arcs meet instead of
    // overlapping.
    double width = std::min<double>(std::abs(corner.cx), frame.right - frame.left);
    double height = std::min<double>(std::abs(corner.cy), frame.bottom - frame.top);
    Path path { Point(PathElement::Move, frame.right, frame.top + height / 2) };
    // Each box holds the whole ellipse of one corner, and the Line after it leads to the start of
    // the next quarter.
    AddArc(path, { frame.right - width, frame.top, frame.right, frame.top + height }, 0, pi / 2);
    path.push_back(Point(PathElement::Line, frame.left + width / 2, frame.top));
    AddArc(path, { frame.left, frame.top, frame.left + width, frame.top + height }, pi / 2, pi);
    path.push_back(Point(PathElement::Line, frame.left, frame.bottom - height / 2));
    AddArc(path, { frame.left, frame.bottom - height, frame.left + width, frame.bottom }, pi, 1.5 * pi);
    path.push_back(Point(PathElement::Line, frame.right - width / 2, frame.bottom));
    AddArc(path, { frame.right - width, frame.bottom - height, frame.right, frame.bottom }, 1.5 * pi, 2 * pi);
    path.push_back({ PathElement::Close, {} });
    return path;
}

Path ArcPath(const Frame& frame, double from, double to)
{
    double x = (frame.left + frame.right) / 2, y = (frame.top + frame.bottom) / 2;
    // Equal angles give a full turn; from 0 to -pi/2 becomes 0 to 1.5 pi.
    while (to <= from)
        to += 2 * pi;
    Path path { Point(PathElement::Move, x + (frame.right - frame.left) / 2 * std::cos(from),
        y - (frame.bottom - frame.top) / 2 * std::sin(from)) };
    AddArc(path, frame, from, to);
    return path;
}

std::vector<POINT> Flatten(const Path& path, int scale)
{
    std::vector<POINT> points;
    double x = 0, y = 0;
    auto add = [&](double toX, double toY) {
        POINT point { static_cast<LONG>(std::lround(toX * scale)), static_cast<LONG>(std::lround(toY * scale)) };
        // Only neighbors are compared, so the outline of a closed shape may still end on its first
        // point.
        if (points.empty() || points.back() != point)
            points.push_back(point);
    };
    for (auto& [kind, p] : path) {
        if (kind == PathElement::Close)
            continue;
        if (kind == PathElement::Curve) {
            // The way along the control points is never shorter than the curve. A length of 100 at
            // scale 1 gives 20 steps.
            double length = std::hypot(p[0] - x, p[1] - y) + std::hypot(p[2] - p[0], p[3] - p[1])
                + std::hypot(p[4] - p[2], p[5] - p[3]);
            int steps = std::clamp(static_cast<int>(std::sqrt(length * scale) * 2), 4, 256);
            // x and y must stay at the start of the curve during this loop; its end is added
            // exactly below.
            for (int i = 1; i < steps; ++i) {
                double t = static_cast<double>(i) / steps, u = 1 - t;
                auto at = [&](double from, int axis) {
                    return u * u * u * from + 3 * u * u * t * p[axis] + 3 * u * t * t * p[2 + axis]
                        + t * t * t * p[4 + axis];
                };
                add(at(x, 0), at(y, 1));
            }
        }
        x = p[kind == PathElement::Curve ? 4 : 0];
        y = p[kind == PathElement::Curve ? 5 : 1];
        add(x, y);
    }
    return points;
}
