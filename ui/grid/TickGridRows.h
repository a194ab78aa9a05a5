#pragma once

#include "platform/text/string.h"
#include "ui/grid/GridLook.h"

#include <limits>
#include <vector>

class CQuoteDataItem;

struct TickGridSort {
    TickGridSort AfterClickOn(int clicked) const; // the largest first, the smallest first, the list's order

    int column = -1;
    int mark = SortMarkNone;
};

// The rows of a short quote list in the order that the user chose. An index counts in the owner's list, a position on
// the screen.
class TickGridRows {
public:
    static constexpr double NoValue = std::numeric_limits<double>::lowest();

    struct Cell {
        double value = NoValue;
        CString text = "--";
    };

    void SetSymbols(const std::vector<CString>& symbols); // in their own order
    // Rows that compare equal keep the order of the list. No value is less than any.
    void Sort(std::vector<Cell> cells, int mark, bool isText);
    // Symbols separated by commas. False, and nothing moves, unless they name every row once.
    bool ApplyOrder(const CString& symbols);
    CString GetOrder() const;

    int GetCount() const { return static_cast<int>(m_symbols.size()); }
    int GetIndex(int position) const; // -1: none
    int GetPosition(int index) const; // -1: none
    const CString& GetSymbol(int index) const { return m_symbols[index]; }

private:
    std::vector<CString> m_symbols;
    std::vector<int> m_order; // indexes by position
};

// As the cell shows it. Texts of changes have no sign, those of times can't be compared as numbers.
TickGridRows::Cell GetSortCell(const CQuoteDataItem* item);
