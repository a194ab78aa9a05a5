/*
 * Divides a rectangle into panes with bars of equal width between them, and splits, merges and
 * scales them. The first m_paneCount entries of m_panes are in use; an index is the pane's number,
 * and removing a pane moves the later ones down. A bar starts at the right or bottom edge of one
 * pane, and the next pane starts m_bar further on. Neighbours and bars are found by comparing
 * these edges exactly, so each change has to keep them aligned to the pixel.
 */
#include "libs/controls/Area.h"

#include <set>

IMPLEMENT_DYNCREATE(CArea, CObject)

CArea& CArea::operator=(const CArea& other)
{
    // CObject can't be assigned, so this is done member by member; a new member has to be added
    // here.
    m_size = other.m_size;
    m_paneCount = other.m_paneCount;
    m_panes = other.m_panes;
    m_bar = other.m_bar;
    m_border = other.m_border;
    m_minimumSize = other.m_minimumSize;
    return *this;
}

BOOL CArea::IsValid() const
{
    if (m_size.cx <= 0 || m_size.cy <= 0 || m_paneCount < 1 || m_paneCount > MaximumPanes)
        return FALSE;
    CRect whole { {}, m_size };
    return std::all_of(m_panes.begin(), m_panes.begin() + m_paneCount,
        [&](const CRect& pane) { return !pane.IsRectEmpty() && (pane & whole) == pane; });
}

BOOL CArea::CanSplit(int pane, int type) const
{
    if (pane < 0 || pane >= m_paneCount || m_paneCount >= MaximumPanes)
        return FALSE;
    auto& rect = GetPaneRect(pane);
    // Both halves must reach the minimum: with 50 and a bar of 4 the pane needs 104.
    return (type == AreaSplitBelow ? rect.Height() : rect.Width()) >= 2 * m_minimumSize + m_bar;
}

BOOL CArea::Split(int pane, int type)
{
    if (!CanSplit(pane, type))
        return FALSE;
    auto& rect = m_panes[pane];
    auto& added = m_panes[m_paneCount++];
    // The new pane takes the next free number, so the others keep theirs. A height of 105 from 0
    // with a bar of 5 becomes 0 to 50 and 55 to 105.
    added = rect;
    if (type == AreaSplitBelow) {
        rect.bottom = rect.top + (rect.Height() - m_bar) / 2;
        added.top = rect.bottom + m_bar;
    } else {
        rect.right = rect.left + (rect.Width() - m_bar) / 2;
        added.left = rect.right + m_bar;
    }
    return TRUE;
}

// ---- Neighbours -------------------------------------------------------------------------------------------------

namespace {

// In the order of the edges in CRect, with opposite sides two apart for Opposite(). Absorb() takes
// its side as one of these numbers.
enum { Left, Above, Right, Below };

LONG EdgeOf(const CRect& rect, int side)
{
    const LONG edges[] = { rect.left, rect.top, rect.right, rect.bottom };
    return edges[side];
}

void SetEdge(CRect& rect, int side, LONG value)
{
    LONG* edges[] = { &rect.left, &rect.top, &rect.right, &rect.bottom };
    *edges[side] = value;
}

constexpr int Opposite(int side)
{
    return (side + 2) % 4;
}

}

// Those beyond the bar on that side, when together they are exactly as long as it.
std::vector<int> CArea::FindNeighbours(int pane, int side) const
{
    auto& rect = GetPaneRect(pane);
    LONG facing = EdgeOf(rect, side) + (side == Right || side == Below ? m_bar : -m_bar);
    int along = side == Left || side == Right ? Above : Left;
    LONG start = EdgeOf(rect, along), end = EdgeOf(rect, Opposite(along));

    std::vector<int> found;
    LONG covered = 0;
    for (int other = 0; other < m_paneCount; ++other) {
        auto& beside = GetPaneRect(other);
        if (other == pane || EdgeOf(beside, Opposite(side)) != facing)
            continue;
        LONG otherStart = EdgeOf(beside, along), otherEnd = EdgeOf(beside, Opposite(along));
        if (otherEnd <= start || otherStart >= end)
            continue;
        // One that sticks out past the pane can't move its edge without a gap or an overlap.
        if (otherStart < start || otherEnd > end)
            return {};
        found.push_back(other);
        covered += otherEnd - otherStart + m_bar;
    }
    // Each length was counted with one bar, which is one bar more than lies between them. With a
    // bar of 4, 0 to 48 and 52 to 100 beside 0 to 100 give 52 + 52 = 100 + 4.
    return covered == end - start + m_bar ? found : std::vector<int> {};
}

std::vector<int> CArea::Absorb(int pane, int side)
{
    if (pane < 0 || pane >= m_paneCount || side < Left || side > Below)
        return {};
    auto taken = FindNeighbours(pane, side);
    // As far as the nearest of them reaches, when they differ none can be taken whole.
    for (int other : taken) {
        if (EdgeOf(GetPaneRect(other), side) != EdgeOf(GetPaneRect(taken.front()), side))
            return {};
    }
    if (taken.empty())
        return {};
    SetEdge(m_panes[pane], side, EdgeOf(GetPaneRect(taken.front()), side));
    // From the highest number down, so that the lower ones still fit. The numbers returned are
    // those from before, and the grown pane's own number falls, too, for each lower one taken.
    for (auto other = taken.rbegin(); other != taken.rend(); ++other)
        std::copy(m_panes.begin() + *other + 1, m_panes.begin() + m_paneCount--, m_panes.begin() + *other);
    return taken;
}

BOOL CArea::Remove(int pane)
{
    if (pane < 0 || pane >= m_paneCount)
        return FALSE;
    // The first side with neighbours exactly as long as the pane gets its room. A single pane has
    // none, so it can't be removed.
    for (int side : { Above, Left, Below, Right }) {
        auto neighbours = FindNeighbours(pane, side);
        if (neighbours.empty())
            continue;
        for (int other : neighbours)
            SetEdge(m_panes[other], Opposite(side), EdgeOf(GetPaneRect(pane), Opposite(side)));
        std::copy(m_panes.begin() + pane + 1, m_panes.begin() + m_paneCount--, m_panes.begin() + pane);
        return TRUE;
    }
    return FALSE;
}

// ---- Sizes ------------------------------------------------------------------------------------------------------

void CArea::ScaleTo(CSize size)
{
    if (m_size == size)
        return;
    // Bars keep their width: where one starts is scaled, so that panes that met there still do.
    auto scale = [this](LONG position, LONG from, LONG to) {
        // Without room between the old borders MulDiv() would have no usable divisor.
        return from <= 2 * m_border ? position
                                    : m_border + MulDiv(position - m_border, to - 2 * m_border, from - 2 * m_border);
    };
    auto scaleStart = [&](LONG position, LONG from, LONG to) {
        // The edge where the bar starts is scaled, and the pane before ends on it, so both are
        // rounded alike. Without a border, from 204 to 408, its 100 becomes 200 and the 104 here
        // becomes 204.
        return position <= m_border ? m_border : scale(position - m_bar, from, to) + m_bar;
    };
    auto scaleEnd = [&](LONG position, LONG from, LONG to) {
        return position >= from - m_border ? to - m_border : scale(position, from, to);
    };
    for (int pane = 0; pane < m_paneCount; ++pane) {
        auto& rect = m_panes[pane];
        rect = { scaleStart(rect.left, m_size.cx, size.cx), scaleStart(rect.top, m_size.cy, size.cy),
            scaleEnd(rect.right, m_size.cx, size.cx), scaleEnd(rect.bottom, m_size.cy, size.cy) };
    }
    // Last, since the loop scales from the old size.
    m_size = size;
}

CSize CArea::GetSmallestSize() const
{
    // The longest row of panes, one behind the other.
    auto longest = [this](int start, int along) {
        std::vector<int> order(static_cast<std::size_t>(m_paneCount));
        for (int pane = 0; pane < m_paneCount; ++pane)
            order[pane] = pane;
        // Whatever lies before a pane also starts before it, so its length is final when it is
        // needed.
        std::ranges::sort(order, {}, [&](int pane) { return EdgeOf(GetPaneRect(pane), start); });
        std::vector<int> lengths(order.size(), m_minimumSize);
        int result = 0;
        for (int pane : order) {
            auto& length = lengths[pane];
            for (int before : order) {
                auto &rect = GetPaneRect(pane), &other = GetPaneRect(before);
                bool isInRow = EdgeOf(other, along) < EdgeOf(rect, Opposite(along))
                    && EdgeOf(other, Opposite(along)) > EdgeOf(rect, along);
                // Three in a row with a minimum of 50 and a bar of 4 reach 50, 104 and 158.
                if (isInRow && EdgeOf(other, Opposite(start)) <= EdgeOf(rect, start))
                    length = std::max(length, lengths[before] + m_bar + m_minimumSize);
            }
            result = std::max(result, length);
        }
        return result + 2 * m_border;
    };
    return { longest(Left, Above), longest(Above, Left) };
}

// ---- Lines ------------------------------------------------------------------------------------------------------

namespace {

// A piece of a line: its position across, then its two ends. Join() sorts by the members in this
// order, so they can't be rearranged.
struct Span {
    LONG at;
    LONG from;
    LONG to;
    auto operator<=>(const Span&) const = default;
};

std::vector<Span> Join(std::vector<Span> spans)
{
    std::ranges::sort(spans);
    std::vector<Span> joined;
    for (auto& span : spans) {
        // Once sorted, a piece can only continue the last one. Touching is enough: 0 to 50 and 50
        // to 90 become 0 to 90. A later piece may also end inside the earlier one, hence max().
        if (!joined.empty() && joined.back().at == span.at && span.from <= joined.back().to)
            joined.back().to = std::max(joined.back().to, span.to);
        else
            joined.push_back(span);
    }
    return joined;
}

bool IsCovered(const std::vector<Span>& lines, LONG at, LONG from, LONG to)
{
    // A single piece has to cover the whole stretch, so the lines must have gone through Join().
    return std::ranges::any_of(
        lines, [&](const Span& line) { return line.at == at && line.from <= from && line.to >= to; });
}

}

int CArea::LayoutToLines(CLine* lines, int maximum) const
{
    int d = m_border, right = m_size.cx - d, bottom = m_size.cy - d;
    // Reaches back over the bar to where the neighbour's piece ends, so that Join() connects them:
    // after a pane up to 100, one that starts at 104 has its line drawn from 100.
    auto startOf = [&](LONG edge) { return edge <= d ? LONG { d } : edge - m_bar; };
    std::vector<Span> horizontal, vertical;
    for (int pane = 0; pane < m_paneCount; ++pane) {
        auto& rect = GetPaneRect(pane);
        if (rect.bottom < bottom)
            horizontal.push_back({ rect.bottom, startOf(rect.left), rect.right });
        if (rect.right < right)
            vertical.push_back({ rect.right, startOf(rect.top), rect.bottom });
    }

    std::vector<CLine> all { { d, d, d, bottom }, { d, d, right, d }, { right, d, right, bottom } };
    for (auto& line : Join(horizontal))
        all.push_back({ line.from, line.at, line.to, line.at });
    for (auto& line : Join(vertical))
        all.push_back({ line.at, line.from, line.at, line.to });
    all.push_back({ d, bottom, right, bottom });
    // All or nothing: when the room is too small, lines stays untouched.
    if (std::ssize(all) > maximum)
        return 0;
    std::ranges::copy(all, lines);
    return static_cast<int>(all.size());
}

// Cuts the area into cells at all the lines and puts panes together from them. The order and
// direction of the lines don't matter. The panes are replaced only at the end, so FALSE leaves
// them as they were.
BOOL CArea::LinesToLayout(const CLine* lines, int count)
{
    std::vector<Span> horizontal, vertical;
    std::set<LONG> columns, rows;
    for (auto& line : std::span(lines, static_cast<std::size_t>(std::max(0, count)))) {
        if (line.y1 == line.y2) {
            horizontal.push_back({ line.y1, std::min(line.x1, line.x2), std::max(line.x1, line.x2) });
            rows.insert(line.y1);
        } else {
            vertical.push_back({ line.x1, std::min(line.y1, line.y2), std::max(line.y1, line.y2) });
            columns.insert(line.x1);
        }
    }
    horizontal = Join(horizontal);
    vertical = Join(vertical);
    std::vector<LONG> x(columns.begin(), columns.end()), y(rows.begin(), rows.end());
    if (x.size() < 2 || y.size() < 2)
        return FALSE;

    // A pane starts in a cell with lines above and to the left, and grows to the next lines.
    std::vector<CRect> panes;
    for (std::size_t row = 0; row + 1 < y.size(); ++row) {
        for (std::size_t column = 0; column + 1 < x.size(); ++column) {
            if (!IsCovered(vertical, x[column], y[row], y[row + 1])
                || !IsCovered(horizontal, y[row], x[column], x[column + 1]))
                continue;
            auto right = column + 1, bottom = row + 1;
            while (right + 1 < x.size() && !IsCovered(vertical, x[right], y[row], y[row + 1]))
                ++right;
            while (bottom + 1 < y.size() && !IsCovered(horizontal, y[bottom], x[column], x[column + 1]))
                ++bottom;
            // No bar precedes the first column and row. Lines at 1, 100 and 200 with a bar of 4
            // give 1 to 100 and 104 to 200.
            panes.push_back({ x[column] + (column ? m_bar : 0), y[row] + (row ? m_bar : 0), x[right], y[bottom] });
        }
    }
    if (panes.empty() || std::ssize(panes) > MaximumPanes)
        return FALSE;

    // Each pane keeps its number: the n-th from the top left is still the n-th.
    std::vector<int> order(panes.size());
    for (std::size_t pane = 0; pane < order.size(); ++pane)
        order[pane] = static_cast<int>(pane);
    // The new panes were found row by row, so the old ones are sorted likewise, before they are
    // overwritten. If 0 lay right of 1, the first one found becomes 1 again. When the count
    // differs, they are numbered as found.
    if (std::ssize(panes) == m_paneCount)
        std::ranges::sort(
            order, {}, [this](int pane) { return std::pair(GetPaneRect(pane).top, GetPaneRect(pane).left); });
    m_paneCount = static_cast<int>(panes.size());
    for (std::size_t pane = 0; pane < panes.size(); ++pane)
        m_panes[order[pane]] = panes[pane];
    return TRUE;
}

// ---- Bars -------------------------------------------------------------------------------------------------------

std::optional<CArea::Bar> CArea::FindBar(CPoint point) const
{
    for (int pane = 0; pane < m_paneCount; ++pane) {
        auto& rect = GetPaneRect(pane);
        for (bool isVertical : { true, false }) {
            int side = isVertical ? Right : Below, along = isVertical ? Above : Left;
            LONG across = isVertical ? point.x : point.y, at = isVertical ? point.y : point.x;
            LONG edge = EdgeOf(rect, side);
            bool isFrame = edge >= (isVertical ? m_size.cx : m_size.cy) - m_border;
            // Lengthwise a bar counts as one bar longer than the pane, so that crossings are hit,
            // too.
            if (isFrame || across < edge || across >= edge + m_bar || at < EdgeOf(rect, along)
                || at >= EdgeOf(rect, Opposite(along)) + m_bar)
                continue;

            // All panes along the line that is seen there.
            Bar bar { .isVertical = isVertical, .position = edge };
            LONG from = EdgeOf(rect, along), to = EdgeOf(rect, Opposite(along));
            std::vector<bool> isTaken(static_cast<std::size_t>(m_paneCount));
            // Each pane taken may lengthen the line and so reach one that was passed over, hence
            // another round until none is added.
            for (bool hasGrown = true; hasGrown;) {
                hasGrown = false;
                for (int other = 0; other < m_paneCount; ++other) {
                    auto& beside = GetPaneRect(other);
                    bool isBefore = EdgeOf(beside, side) == edge,
                         isAfter = EdgeOf(beside, Opposite(side)) == edge + m_bar;
                    LONG start = EdgeOf(beside, along), end = EdgeOf(beside, Opposite(along));
                    // Panes on both sides of a crossing bar belong together: after 0 to 48 with a
                    // bar of 4, one from 52 on is still taken.
                    if (isTaken[other] || (!isBefore && !isAfter) || start > to + m_bar || end + m_bar < from)
                        continue;
                    isTaken[other] = hasGrown = true;
                    (isBefore ? bar.before : bar.after).push_back(other);
                    from = std::min(from, start), to = std::max(to, end);
                }
            }
            return bar;
        }
    }
    return {};
}

int CArea::MoveBar(Bar& bar, int position, int least)
{
    int side = bar.isVertical ? Right : Below;
    LONG lowest = 0, highest = bar.isVertical ? m_size.cx : m_size.cy;
    // The innermost edges on both sides set the limits. Between 0 and 200, with a bar of 4 and
    // least 50, the bar may start from 50 to 146, which leaves 150 to 200.
    for (int pane : bar.before)
        lowest = std::max<LONG>(lowest, EdgeOf(GetPaneRect(pane), Opposite(side)) + least);
    for (int pane : bar.after)
        highest = std::min<LONG>(highest, EdgeOf(GetPaneRect(pane), side) - m_bar - least);
    // Too little room for both sides: the bar stays, and clamp() mustn't get crossed limits.
    if (lowest > highest)
        return bar.position;
    // Kept in bar, so that it can be moved again as long as the panes keep their numbers.
    bar.position = std::clamp<int>(position, lowest, highest);
    for (int pane : bar.before)
        SetEdge(m_panes[pane], side, bar.position);
    for (int pane : bar.after)
        SetEdge(m_panes[pane], Opposite(side), bar.position + m_bar);
    return bar.position;
}
