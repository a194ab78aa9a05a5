#pragma once

#include "panes/option/OptionPane.h"
#include "panes/option/OptionValues.h"

#include <map>

class COptionFeed;

// What stands in the columns of OptionColumn, by rows of the page. A change is marked for a second.
class COptionComputedColumns {
public:
    using Cell = std::pair<int, int>; // row and column

    void Clear() { m_values.clear(); } // the rows are others
    // The columns of that row whose values are new.
    std::vector<int> Update(
        int row, const OptionPage& page, const std::vector<int>& columns, const COptionFeed& feed, bool marksChanges);
    std::optional<IOptionPane::ComputedValue> Get(int row, int column) const; // none: not computed yet
    std::vector<Cell> EndMarks(std::int64_t until); // seconds since 1970; the cells that look different now

private:
    std::map<Cell, IOptionPane::ComputedValue> m_values;
    std::map<Cell, std::int64_t> m_markEnds;
};
