#pragma once

#include "platform/text/string.h"

#include <algorithm>
#include <memory>
#include <vector>

// Columns that the pane computes from a call, a put and the futures.
enum OptionColumn : int {
    ColumnSyntheticLong = 1000,
    ColumnLongSpread = 1001,
    ColumnSyntheticShort = 1002,
    ColumnShortSpread = 1003,
};
constexpr bool IsComputedColumn(int column)
{
    return column >= ColumnSyntheticLong;
}

constexpr const char* MonthlySeries = "W6"; // the week tag of the standard series

// One contract, or the gap where its counterpart has none.
struct OptionRow {
    static constexpr int NoContract = -1;
    bool HasContract() const { return index != NoContract; }

    int index = NoContract; // its row key in the quote buffers
    CString symbol;
    CString month; // "2025/01"
    CString week; // MonthlySeries or "W1"
    CString strike;
    bool isCall = false;
};

// The rows on show; row i of both sides stands in line i.
struct OptionPage {
    int GetRowCount() const { return static_cast<int>(std::min(calls.size(), puts.size())); }
    const std::vector<OptionRow*>& GetSide(bool isCall) const { return isCall ? calls : puts; }

    CString title;
    int topRow = 0;
    std::vector<OptionRow*> calls, puts;
    std::vector<std::unique_ptr<OptionRow>> gaps; // those without a contract
};
