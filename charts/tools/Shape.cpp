/*
 * Cuts lines to a box and decides whether a point touches a figure. The three clip functions
 * differ just in the range of shares they hand to Clip, and their result, empty or not, can go
 * straight into Shape::Add. IsHitBy tests the strokes, the polygon and the text box, within the
 * clip rectangle.
 */
#include "charts/tools/Shape.h"

#include <algorithm>
#include <cmath>

namespace {

constexpr double Reach = 2.5; // pixels
constexpr double Endless = 1e12;

// `first` and `last` count from 0 at the line's start to 1 at its end.
std::optional<Segment> Clip(Segment line, const CRect& box, double first, double last)
{
    // From (0,0) to (100,50) in a box of x 20 to 60 and y 0 to 40, x leaves the shares 0.2 to 0.6
    // and y allows 0 to 0.8, so the result runs from (20,10) to (60,30).
    double dx = 1.0 * line.to.x - line.from.x, dy = 1.0 * line.to.y - line.from.y;
    auto narrow = [&](double start, double step, double low, double high) {
        // This coordinate is constant, so it can't narrow the range; it can only rule the line
        // out.
        if (step == 0)
            return start >= low && start <= high;
        double one = (low - start) / step, other = (high - start) / step;
        first = std::max(first, std::min(one, other));
        last = std::min(last, std::max(one, other));
        return first <= last;
    };
    if (line.from == line.to || !narrow(line.from.x, dx, box.left, box.right)
        || !narrow(line.from.y, dy, box.top, box.bottom))
        return {};
    auto at = [&](double share) {
        return CPoint(static_cast<int>(std::lround(line.from.x + share * dx)),
            static_cast<int>(std::lround(line.from.y + share * dy)));
    };
    return Segment { at(first), at(last) };
}

bool IsNear(CPoint point, CPoint from, CPoint to)
{
    double dx = 1.0 * to.x - from.x, dy = 1.0 * to.y - from.y, x = 1.0 * point.x - from.x, y = 1.0 * point.y - from.y;
    // Clamped to the ends: for (0,0) to (10,0), the point (12,1) gets share 1 and lies 2.24 pixels
    // away, which is near enough.
    double share = from == to ? 0 : std::clamp((x * dx + y * dy) / (dx * dx + dy * dy), 0.0, 1.0);
    return std::hypot(x - share * dx, y - share * dy) <= Reach;
}

bool IsInside(CPoint point, const std::vector<CPoint>& polygon)
{
    bool isInside = false;
    for (size_t index = 0; index < polygon.size(); ++index) {
        CPoint a = polygon[index], b = polygon[(index + 1) % polygon.size()];
        // Counts the edges crossed to the right of the point; an odd count means inside. The first
        // test also skips level edges, which would divide by zero.
        if ((a.y > point.y) != (b.y > point.y) && point.x < a.x + 1.0 * (b.x - a.x) * (point.y - a.y) / (b.y - a.y))
            isInside = !isInside;
    }
    return isInside;
}

}

std::optional<Segment> ClipSegment(Segment line, const CRect& box)
{
    return Clip(line, box, 0, 1);
}

std::optional<Segment> ClipRay(Segment line, const CRect& box)
{
    return Clip(line, box, 0, Endless);
}

std::optional<Segment> ClipEndlessLine(Segment line, const CRect& box)
{
    return Clip(line, box, -Endless, Endless);
}

void Shape::Add(std::optional<Segment> line, Pen pen)
{
    if (line)
        strokes.push_back({ { line->from, line->to }, pen });
}

// Closes the outline by repeating the first corner, so there must be at least one.
void Shape::AddOutline(std::vector<CPoint> corners, Pen pen)
{
    corners.push_back(CPoint(corners.front()));
    strokes.push_back({ std::move(corners), pen });
}

bool Shape::IsHitBy(CPoint point) const
{
    auto isOn = [&](const Stroke& stroke) {
        return std::ranges::adjacent_find(stroke.points, [&](CPoint a, CPoint b) { return IsNear(point, a, b); })
            != stroke.points.end();
    };
    return clip.PtInRect(point)
        && (textBox.PtInRect(point) || IsInside(point, body) || std::ranges::any_of(strokes, isOn));
}
