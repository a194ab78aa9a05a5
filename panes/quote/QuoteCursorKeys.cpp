/*
 * Turns a key into the row where the cursor goes next, in a table split into runs of rowsPerGrid
 * rows, one for each grid. GetRowAfter picks the move: paging shifts by a screen of rows, while
 * the arrows look for the neighbouring grid in an order that GetGrids builds from the places in
 * the block. The result is only a row and may lie off the screen.
 */
#include "panes/quote/QuoteCursorKeys.h"

#include "platform/afx.h"

namespace {

std::optional<int> FindNeighbour(const std::vector<int>& grids, int grid, int step)
{
    auto place = std::ranges::find(grids, grid) - grids.begin();
    if (place == std::ssize(grids) || place + step < 0 || place + step >= std::ssize(grids))
        return {};
    return grids[place + step];
}

}

QuoteCursorKeys::QuoteCursorKeys(const QuotePaging& paging, const QuotePaneGeometry& block, int screenStart)
    : m_paging(paging)
    , m_block(block)
    , m_start(screenStart)
{
}

int QuoteCursorKeys::GetRowAfter(unsigned key, int row) const
{
    auto page = m_paging.GetRowsPerScreen();
    // For an empty table the upper bound is -1, which the outer max turns into row 0.
    auto inside = [this](int target) { return std::max(0, std::min(target, m_paging.rowCount - 1)); };
    switch (key) {
    case VK_UP:
    case VK_DOWN:
        return inside(MoveVertically(row, key == VK_UP ? -1 : 1));
    case VK_LEFT:
    case VK_RIGHT:
        return MoveSideways(row, key == VK_LEFT ? -1 : 1);
    case VK_PRIOR:
        return inside(row - page);
    case VK_NEXT:
        // On the last screen the cursor stays where it is instead of jumping to the last row.
        return m_start + page < m_paging.rowCount ? inside(row + page) : row;
    default:
        return row;
    }
}

int QuoteCursorKeys::MoveVertically(int row, int step) const
{
    auto grid = m_paging.GetGridOfRow(row, m_start);
    auto isAtEdge = grid >= 0 && row == (step < 0 ? GetTop(grid) : GetBottom(grid));
    // With ten rows per grid, start 0 and grids numbered across a 2 x 2 block, down from row 9
    // leads to the top of grid 2, row 20, not to row 10. On the table's last row no neighbour is
    // taken, and GetRowAfter clamps the step back.
    auto next = isAtEdge && row + step < m_paging.rowCount ? FindNeighbour(GetGrids(false), grid, step) : std::nullopt;
    if (!next)
        return row + step;
    return step < 0 ? GetBottom(*next) : GetTop(*next);
}

int QuoteCursorKeys::MoveSideways(int row, int step) const
{
    auto grid = m_paging.GetGridOfRow(row, m_start);
    auto next = FindNeighbour(GetGrids(true), grid, step);
    // Keeps the height within the grid: row 3 of grid 0 leads to row 13 in grid 1. If the table
    // ends before that, the cursor stays.
    auto target = next ? GetTop(*next) + row - GetTop(grid) : row;
    return target < m_paging.rowCount ? target : row;
}

std::vector<int> QuoteCursorKeys::GetGrids(bool isAcross) const
{
    std::vector<int> grids;
    for (int place = 0; place < m_block.blockRows * m_block.blockColumns; ++place) {
        auto grid = isAcross ? m_block.GetGridIndex(place / m_block.blockColumns, place % m_block.blockColumns)
                             : m_block.GetGridIndex(place % m_block.blockRows, place / m_block.blockRows);
        // Grids beyond the end of the table are left out, so that no arrow leads into an empty
        // one.
        if (GetTop(grid) < m_paging.rowCount)
            grids.push_back(grid);
    }
    return grids;
}

int QuoteCursorKeys::GetBottom(int grid) const
{
    return std::min(GetTop(grid + 1), m_paging.rowCount) - 1;
}
