#pragma once

#include "ui/table/CellSheet.h"
#include "ui/table/ColumnFit.h"

// A line of a book: the volume and price of a bid, the price and volume of an ask.
struct DepthRow {
    enum Column { BidVolume, BidPrice, AskPrice, AskVolume, ColumnCount };

    // Every book has its fields in the same order: bid prices, bid volumes, ask prices, ask volumes.
    static DepthRow OfFields(CStockKey& key, int bidPriceField, const PriceLimits& limits);

    std::array<ValueCell, ColumnCount> cells;
    int bidSize = 0, askSize = 0; // of the bars
    ValueCell bidChange, askChange;

    bool operator==(const DepthRow&) const = default;
};

// Levels, the best first, under a line with the titles of the prices and the sums of the volumes.
struct DepthBlock {
    static DepthBlock OfQuote(CStockKey& key, int levels);
    static DepthBlock OfOddLots(CStockKey& key);
    static DepthBlock OfBlockTrades(CStockKey& key);
    void SetHeading(CStockKey& key, UINT bidTitleId, UINT askTitleId, double bidTotal, double askTotal);
    int GetLargestSize() const;

    DepthRow heading;
    char titleMark = MarkedCell::NoMark; // on the outer side of both titles
    std::vector<DepthRow> rows;

    bool operator==(const DepthBlock&) const = default;
};

// Places blocks below one another in the same columns, with bars beside the volumes where there is room. The columns
// only widen, so a ladder that is kept stands still while the book moves.
class DepthLadder {
public:
    struct Style {
        int narrowestBar;
        int barFactor; // times the width of a price
        int barGap; // to the price
        bool hasChanges; // outside of the volumes, when there are bars
        int gridColor;
    };
    static constexpr Style LongBars { 50, 3, 15, false, NoColor }, ShortBars { 20, 2, 10, false, NoColor };
    static constexpr Style BarsAndChanges { 20, 2, 10, true, NoColor };

    explicit DepthLadder(Style style = LongBars)
        : m_style(style)
    {
    }

    void Measure(const CellMetrics& metrics, const DepthBlock& block); // each block, then Fit
    void Fit(int left, int right);

    // The heading and the rows from that one on, as far as they fit. Both give the bottom of the last.
    int Place(CellSheet& sheet, const DepthBlock& block, int top, int firstRow = 0) const;
    int Draw(CellPainter& painter, const DepthBlock& block, int top, int bottom, int firstRow = 0) const;
    int PlaceAlone(CellSheet& sheet, const DepthBlock& block, int top); // measured and fitted to the sheet

private:
    CRect GetCell(int column, int top, int bottom) const;
    void PlaceHeading(CellSheet& sheet, const DepthBlock& block, int top, int bottom) const;
    void PlaceRow(CellSheet& sheet, const DepthRow& row, int top, int bottom) const;
    void PlaceGrid(CellSheet& sheet, int top, int bottom) const;

    Style m_style;
    ColumnFit m_columns { DepthRow::ColumnCount };
    int m_left = 0, m_right = 0;
    int m_bracketWidth = 0;
    int m_largestSize = 0;
    int m_barWidth = 0; // 0: no bars
    std::array<int, DepthRow::ColumnCount> m_lefts {}; // with bars
};
