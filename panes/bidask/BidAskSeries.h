#pragma once

#include "panes/bidask/BidAskRows.h"

struct ValueRange {
    double low = 0;
    double high = 0;

    void Include(double value);
    double GetSize() const { return high - low; }
    bool operator==(const ValueRange&) const = default;
};

// The lines of one statistic, and the ranges of values that show them.
struct BidAskSeries {
    std::array<std::vector<double>, SideCount> lines; // by side; one that isn't drawn is empty
    ValueRange range;
    // Of the first row, when the orders that waited for the opening would flatten all that follows.
    std::optional<ValueRange> opening;

    bool IsAtOpening(int side, int row) const; // that point lies in the range of the opening
    int GetMainSide() const; // the first line that is drawn

    static BidAskSeries Make(std::span<const BidAskRow> rows, UINT statistic, int unit);
};

// Widened to whole numbers that divide well into grid lines.
ValueRange RoundRange(ValueRange range);
