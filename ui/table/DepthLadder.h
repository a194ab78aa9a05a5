#pragma once

#include "ui/table/ColumnFit.h"
#include "ui/table/ValueCell.h"

#include <array>

// A line of a book: the volume and price of a bid, the price and volume of an ask.
struct DepthRow {
    enum Column { BidVolume, BidPrice, AskPrice, AskVolume, ColumnCount };

    std::array<ValueCell, ColumnCount> cells;
    int bidSize = 0, askSize = 0; // of the bars

    bool operator==(const DepthRow&) const = default;
};

// Levels, the best first, under a line with the titles of the prices and the sums of the volumes.
struct DepthBlock {
    static DepthBlock OfQuote(CStockKey& key, int levels);
    void SetHeading(CStockKey& key, UINT bidTitleId, UINT askTitleId, double bidTotal, double askTotal);

    DepthRow heading;
    std::vector<DepthRow> rows;

    bool operator==(const DepthBlock&) const = default;
};

// Draws blocks below one another in the same columns, with bars beside the volumes where there is room.
class DepthLadder {
public:
    void Measure(const CellMetrics& metrics, const DepthBlock& block); // each block, then Fit
    void Fit(int left, int right);

    // The heading and the rows from that one on, as far as they fit. Gives the bottom of the last.
    int Draw(CellPainter& painter, const DepthBlock& block, int top, int bottom, int firstRow = 0) const;

private:
    void DrawRow(CellPainter& painter, const DepthRow& row, int top, int bottom, int indent) const;

    ColumnFit m_columns { DepthRow::ColumnCount };
    int m_largestSize = 0;
    int m_barWidth = 0; // 0: no bars
    std::array<int, DepthRow::ColumnCount> m_lefts {}; // with bars
};
