#pragma once

#include "platform/base/rect.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

// Calls span(y, left, right) for the pixels of a closed polygon, by rows and from left to right. A pixel counts when its
// centre lies inside, so that neighbours with a common side neither overlap nor leave a gap.
template <class SpanHandler>
void ScanPolygon(std::span<const POINT> points, bool winding, SpanHandler span, int clipTop = INT32_MIN, int clipBottom = INT32_MAX)
{
    if (points.size() < 3)
        return;
    struct Edge {
        std::int64_t x, y, dx, dy;
        int top, bottom, direction;
    };
    std::vector<Edge> edges;
    int top = INT32_MAX, bottom = INT32_MIN;
    for (std::size_t i = 0; i < points.size(); ++i) {
        POINT a = points[i], b = points[(i + 1) % points.size()];
        if (a.y == b.y)
            continue;
        int direction = a.y < b.y ? 1 : -1;
        if (direction < 0)
            std::swap(a, b);
        edges.push_back({ a.x, a.y, b.x - std::int64_t { a.x }, b.y - std::int64_t { a.y }, a.y, b.y, direction });
        top = std::min(top, a.y);
        bottom = std::max(bottom, b.y);
    }
    std::ranges::sort(edges, {}, &Edge::top);

    struct Crossing {
        int x, direction;
    };
    std::vector<Crossing> crossings;
    std::vector<const Edge*> active;
    std::size_t next = 0;
    for (int y = std::max(top, clipTop), end = std::min(bottom, clipBottom); y < end; ++y) {
        std::erase_if(active, [y](auto* edge) { return edge->bottom <= y; });
        for (; next < edges.size() && edges[next].top <= y; ++next) {
            if (edges[next].bottom > y)
                active.push_back(&edges[next]);
        }
        crossings.clear();
        for (auto* edge : active) {
            // The first pixel whose centre is not left of the edge at the row's middle: ceil(x - 1/2).
            auto numerator = (2 * (y - edge->y) + 1) * edge->dx - edge->dy;
            auto denominator = 2 * edge->dy;
            auto offset = numerator >= 0 ? (numerator + denominator - 1) / denominator : -(-numerator / denominator);
            crossings.push_back({ static_cast<int>(edge->x + offset), edge->direction });
        }
        std::ranges::sort(crossings, {}, &Crossing::x);
        int turns = 0;
        for (std::size_t i = 0; i + 1 < crossings.size(); ++i) {
            turns += winding ? crossings[i].direction : 1;
            bool isInside = winding ? turns != 0 : turns % 2 != 0;
            if (isInside && crossings[i].x < crossings[i + 1].x)
                span(y, crossings[i].x, crossings[i + 1].x);
        }
    }
}
