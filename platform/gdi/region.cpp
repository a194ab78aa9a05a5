/*
 * Does set arithmetic on pixels kept as rectangles in horizontal bands. Polygons, unsorted
 * rectangles and combinations of two regions are brought into the same form, and AddBand builds it
 * from top to bottom, joining a band with an equal one right above. Spans within a band are sorted
 * and have a gap between them, so a set of pixels has just one list of rectangles, and comparing
 * the lists compares the sets. Combine walks both lists at once and relies on that order.
 */
#include "platform/gdi/region.h"

#include <algorithm>

namespace {

using Spans = std::vector<std::pair<int, int>>;

// The rectangles of the band that covers row `y`; `from` moves on as rows go down.
std::span<const CRect> BandAt(const std::vector<CRect>& rects, std::size_t& from, int y)
{
    // Bands above the row are left behind for good, so the caller must ask for rows in rising
    // order; in a gap between bands the result is empty.
    while (from < rects.size() && rects[from].bottom <= y)
        ++from;
    auto end = from;
    while (end < rects.size() && rects[end].top <= y)
        ++end;
    return { rects.data() + from, end - from };
}

// As those of a region are, which most clips come from.
bool AreInBands(std::span<const CRect> rects)
{
    // Rectangles that merely touch side by side also count as out of order, so that the union
    // joins them: 0 to 5 and 5 to 9 become 0 to 9.
    auto isOutOfOrder = [](const CRect& a, const CRect& b) {
        return b.top < a.bottom && (b.top != a.top || b.bottom != a.bottom || b.left <= a.right);
    };
    return std::ranges::none_of(rects, [](auto& rect) { return rect.IsRectEmpty(); })
        && std::ranges::adjacent_find(rects, isOutOfOrder) == rects.end();
}

Region Cut(const std::vector<CRect>& rects, const CRect& to)
{
    std::vector<CRect> parts;
    parts.reserve(rects.size());
    for (auto& rect : rects) {
        if (CRect part = rect & to; !part.IsRectEmpty())
            parts.push_back(part);
    }
    // The constructor joins bands that differed only in the part cut away.
    return Region(std::span<const CRect>(parts));
}

}

Region::Region(const RECT& rect)
{
    if (!CRect(rect).IsRectEmpty())
        m_rects.push_back(rect);
}

Region::Region(std::span<const CRect> rects)
{
    // Halving ends at single rectangles, and each union on the way back sorts and merges. An empty
    // list passes as bands and leaves the region empty.
    if (rects.size() == 1) {
        *this = Region(rects[0]);
    } else if (!AreInBands(rects)) {
        *this = Region(rects.first(rects.size() / 2)) | Region(rects.subspan(rects.size() / 2));
    } else {
        m_rects.reserve(rects.size());
        Spans spans;
        for (std::size_t i = 0; i < rects.size(); ++i) {
            spans.emplace_back(rects[i].left, rects[i].right);
            if (i + 1 < rects.size() && rects[i + 1].top == rects[i].top)
                continue;
            AddBand(rects[i].top, rects[i].bottom, spans);
            spans.clear();
        }
    }
}

Region Region::FromPolygon(std::span<const POINT> points, const PolygonRules& rules)
{
    Region result;
    int row = 0;
    Spans spans;
    auto flush = [&] {
        if (!spans.empty())
            result.AddBand(row, row + 1, spans);
        spans.clear();
    };
    ScanPolygon(points, rules, [&](int y, int left, int right) {
        if (y != row)
            flush();
        row = y;
        // With winding, neighbouring spans can touch: crossings at 2, 5 and 9 may give 2 to 5 and
        // 5 to 9, stored as 2 to 9.
        if (!spans.empty() && spans.back().second >= left)
            spans.back().second = std::max(spans.back().second, right);
        else
            spans.emplace_back(left, right);
    });
    flush();
    return result;
}

CRect Region::Bounds() const
{
    if (m_rects.empty())
        return {};
    // The order by rows gives top and bottom at once, but a band in the middle can reach furthest
    // left or right.
    CRect bounds { m_rects[0].left, m_rects[0].top, m_rects[0].right, m_rects.back().bottom };
    for (auto& rect : m_rects) {
        bounds.left = std::min(bounds.left, rect.left);
        bounds.right = std::max(bounds.right, rect.right);
    }
    return bounds;
}

bool Region::Contains(POINT point) const
{
    return std::ranges::any_of(m_rects, [&](auto& rect) { return rect.PtInRect(point); });
}

void Region::Offset(int dx, int dy)
{
    for (auto& rect : m_rects)
        rect.OffsetRect(dx, dy);
}

void Region::AddBand(int top, int bottom, std::span<const std::pair<int, int>> spans)
{
    // Grow the band above when it looks the same and touches.
    auto above = std::span(m_rects).subspan(m_lastBand);
    bool sameShape = !above.empty() && above[0].bottom == top && above.size() == spans.size()
        && std::ranges::equal(
            above, spans, [](auto& rect, auto& span) { return rect.left == span.first && rect.right == span.second; });
    if (sameShape) {
        for (auto& rect : above)
            rect.bottom = bottom;
        return;
    }
    m_lastBand = m_rects.size();
    for (auto [left, right] : spans)
        m_rects.emplace_back(left, top, right, bottom);
}

Region Region::Combine(const Region& other, Rule keep) const
{
    // Of the four operators, only the intersection drops pixels that lie in just one region, so
    // the rule is recognised by asking it.
    bool isIntersection = !keep(true, false) && !keep(false, true);
    if (isIntersection && other.m_rects.size() == 1) // as most clips are
        return Cut(m_rects, other.m_rects[0]);
    if (isIntersection && m_rects.size() == 1)
        return Cut(other.m_rects, m_rects[0]);
    // Between two neighbouring edges neither region changes, so one row stands for the whole
    // strip.
    std::vector<int> rows;
    rows.reserve(2 * (m_rects.size() + other.m_rects.size()));
    for (auto* rects : { &m_rects, &other.m_rects }) {
        for (auto& rect : *rects) {
            rows.push_back(rect.top);
            rows.push_back(rect.bottom);
        }
    }
    std::ranges::sort(rows);
    rows.erase(std::unique(rows.begin(), rows.end()), rows.end());

    Region result;
    std::size_t fromA = 0, fromB = 0;
    std::vector<int> columns;
    Spans spans;
    for (std::size_t i = 0; i + 1 < rows.size(); ++i) {
        auto a = BandAt(m_rects, fromA, rows[i]);
        auto b = BandAt(other.m_rects, fromB, rows[i]);
        columns.clear();
        for (auto band : { a, b }) {
            for (auto& rect : band) {
                columns.push_back(rect.left);
                columns.push_back(rect.right);
            }
        }
        std::ranges::sort(columns);

        spans.clear();
        std::size_t inA = 0, inB = 0;
        // The same by columns: 0 to 10 minus 4 to 6 has the edges 0, 4, 6 and 10; the middle cell
        // fails the rule, and 0 to 4 and 6 to 10 remain.
        for (std::size_t c = 0; c + 1 < columns.size(); ++c) {
            int left = columns[c], right = columns[c + 1];
            if (left == right)
                continue;
            while (inA < a.size() && a[inA].right <= left)
                ++inA;
            while (inB < b.size() && b[inB].right <= left)
                ++inB;
            if (!keep(inA < a.size() && a[inA].left <= left, inB < b.size() && b[inB].left <= left))
                continue;
            if (!spans.empty() && spans.back().second == left)
                spans.back().second = right;
            else
                spans.emplace_back(left, right);
        }
        if (!spans.empty())
            result.AddBand(rows[i], rows[i + 1], spans);
    }
    return result;
}
