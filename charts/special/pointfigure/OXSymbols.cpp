/*
 * Draws one column of a point-and-figure chart as a stack of crosses or rings in square cells. The
 * constructor computes the ring once for a cell at the origin, and DrawColumn shifts it into place
 * for each falling cell. The cell size must be at least 1, as it divides the distance to the clip.
 */
#include "charts/special/pointfigure/OXSymbols.h"

#include "platform/gdi/guards.h"

#include <cmath>
#include <numbers>

namespace {

constexpr int ColorRising = 28, ColorFalling = 29;
constexpr int SmallestSymbol = 4;
constexpr int WidestPen = 2;
constexpr int RingCorners = 16;

}

OXSymbols::OXSymbols(const Plot& plot, int cell)
    : m_plot(plot)
    , m_cell(cell)
{
    double centre = cell / 2.0, radius = (cell - 2) / 2.0;
    // Runs to the starting corner again to close the ring. Neighbouring corners that round to the
    // same pixel in a small cell are kept once.
    for (int corner = 0; corner <= RingCorners; ++corner) {
        double angle = 2 * std::numbers::pi * corner / RingCorners;
        POINT point { static_cast<int>(std::lround(centre + radius * std::cos(angle))),
            static_cast<int>(std::lround(centre + radius * std::sin(angle))) };
        if (m_ring.empty() || m_ring.back().x != point.x || m_ring.back().y != point.y)
            m_ring.push_back(point);
    }
}

void OXSymbols::DrawColumn(int left, int top, int bottom, bool isRising) const
{
    auto& dc = m_plot.dc;
    auto color = m_plot.GetColor(isRising ? ColorRising : ColorFalling);
    // Skips whole cells, so the rest stay on the grid: with a top of 0, a clip from 25 and cells
    // of 10, drawing starts at 20.
    int skipped = std::max<int>(m_plot.clip.top - top, 0) / m_cell;
    top += skipped * m_cell;
    bottom = std::min<int>(bottom, m_plot.clip.bottom + m_cell);
    if (m_cell < SmallestSymbol)
        return dc.FillSolidRect(left + m_cell / 2, top, 1, std::max(bottom - top, 0), color);

    CPen pen(PS_SOLID, std::clamp(m_plot.lineWidth, 1, WidestPen), color);
    // Declared after the pen and so destroyed before it.
    CContextObjHandler<CPen> selected(&dc, &pen);
    auto drawLine = [&](POINT from, POINT to) {
        POINT points[] = { from, to };
        dc.Polyline(points, 2);
    };
    std::vector<POINT> ring(m_ring.size());
    for (int y = top; y + m_cell <= bottom; y += m_cell) {
        if (isRising) {
            drawLine({ left + 1, y + 1 }, { left + m_cell, y + m_cell });
            drawLine({ left + 1, y + m_cell - 1 }, { left + m_cell, y });
            continue;
        }
        std::ranges::transform(
            m_ring, ring.begin(), [&](POINT point) { return POINT { point.x + left, point.y + y }; });
        dc.Polyline(ring.data(), static_cast<int>(ring.size()));
    }
}
