#pragma once

#include "platform/base/rect.h"

#include <algorithm>
#include <cstdint>
#include <span>
#include <vector>

enum class Corners {
    OnPixels, // the corners are pixels themselves, as of figures with an outline
    BetweenPixels, // the corners of an area: a pixel counts when its middle lies inside
};

struct PolygonRules {
    bool winding = false; // counts turns; else every second crossing is outside
    Corners corners = Corners::OnPixels;
    int top = INT32_MIN; // only these rows
    int bottom = INT32_MAX;
};

// Calls span(y, left, right) for the pixels of a closed polygon, by rows and from left to right. Neighbours with a
// common side neither overlap nor leave a gap.
template <class SpanHandler>
void ScanPolygon(std::span<const POINT> points, const PolygonRules& rules, SpanHandler span)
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
    for (int y = std::max(top, rules.top), end = std::min(bottom, rules.bottom); y < end; ++y) {
        std::erase_if(active, [y](auto* edge) { return edge->bottom <= y; });
        for (; next < edges.size() && edges[next].top <= y; ++next) {
            if (edges[next].bottom > y)
                active.push_back(&edges[next]);
        }
        crossings.clear();
        for (auto* edge : active) {
            // The first pixel that is not left of the edge: ceil(x), or ceil(x - 1/2) at the row's middle.
            int middle = rules.corners == Corners::BetweenPixels ? 1 : 0;
            auto numerator = (2 * (y - edge->y) + middle) * edge->dx - middle * edge->dy;
            auto denominator = 2 * edge->dy;
            auto offset = numerator >= 0 ? (numerator + denominator - 1) / denominator : -(-numerator / denominator);
            crossings.push_back({ static_cast<int>(edge->x + offset), edge->direction });
        }
        std::ranges::sort(crossings, {}, &Crossing::x);
        int turns = 0;
        for (std::size_t i = 0; i + 1 < crossings.size(); ++i) {
            turns += rules.winding ? crossings[i].direction : 1;
            bool isInside = rules.winding ? turns != 0 : turns % 2 != 0;
            if (isInside && crossings[i].x < crossings[i + 1].x)
                span(y, crossings[i].x, crossings[i + 1].x);
        }
    }
}
