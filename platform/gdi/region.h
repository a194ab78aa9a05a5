#pragma once

#include "platform/gdi/scan.h"

#include <span>
#include <vector>

// A set of pixels as disjoint rectangles, sorted by row and column. Rectangles of one row band share top and bottom.
class Region {
public:
    Region() = default;
    explicit Region(const RECT& rect);
    // The rectangles may overlap.
    explicit Region(std::span<const CRect> rects);
    static Region FromPolygon(std::span<const POINT> points, const PolygonRules& rules);

    const std::vector<CRect>& Rects() const { return m_rects; }
    bool IsEmpty() const { return m_rects.empty(); }
    CRect Bounds() const;
    bool Contains(POINT point) const;
    void Offset(int dx, int dy);

    Region operator|(const Region& other) const
    {
        return Combine(other, [](bool a, bool b) { return a || b; });
    }
    Region operator&(const Region& other) const
    {
        return Combine(other, [](bool a, bool b) { return a && b; });
    }
    Region operator-(const Region& other) const
    {
        return Combine(other, [](bool a, bool b) { return a && !b; });
    }
    Region operator^(const Region& other) const
    {
        return Combine(other, [](bool a, bool b) { return a != b; });
    }
    bool operator==(const Region&) const = default;

private:
    using Rule = bool (*)(bool inA, bool inB);
    Region Combine(const Region& other, Rule keep) const;
    void AddBand(int top, int bottom, std::span<const std::pair<int, int>> spans);

    std::vector<CRect> m_rects;
    std::size_t m_lastBand = 0; // where the lowest band starts
};
