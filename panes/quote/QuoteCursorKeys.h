#pragma once

#include "panes/quote/QuotePaging.h"
#include "panes/quote/QuotePaneGeometry.h"

#include <vector>

// Where the keys take the cursor in a block of grids. The arrows go by what the user sees, however the grids are
// numbered. Rows count in the row table; a row that can't be left that way comes back.
class QuoteCursorKeys {
public:
    QuoteCursorKeys(const QuotePaging& paging, const QuotePaneGeometry& block, int screenStart);

    int GetRowAfter(unsigned key, int row) const;

private:
    int MoveVertically(int row, int step) const;
    int MoveSideways(int row, int step) const;
    // The grids that show rows: down each column of the block in turn, or across each of its rows.
    std::vector<int> GetGrids(bool isAcross) const;
    int GetTop(int grid) const { return m_start + grid * m_paging.rowsPerGrid; }
    int GetBottom(int grid) const;

    QuotePaging m_paging;
    QuotePaneGeometry m_block;
    int m_start;
};
