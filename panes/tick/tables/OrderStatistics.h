#pragma once

#include "ui/table/ValueCell.h"

// The tables of the day's orders and trades, as rows of cells.
using CellGrid = std::vector<std::vector<ValueCell>>;

// The parts of a market; the numbers are stored in pages.
enum MarketSegment : int {
    SegmentWhole = 1,
    SegmentStocks,
    SegmentFunds,
    SegmentWarrants,
    SegmentStrategicBoard,
    SegmentInnovationBoard,
};

std::vector<int> GetStatisticsSets(int symbolType); // to subscribe
CString GetSegmentName(int segment);

// Of a market index: now and at the opening, perhaps without the orders at the limit prices.
CellGrid BuildSegmentStatistics(CStockKey& key, int segment, bool excludesLimits);
// Of a contract, or of the index of emerging stocks or bonds.
CellGrid BuildContractStatistics(CStockKey& key);
// Of the block orders of a contract.
CellGrid BuildBlockStatistics(CStockKey& key);
// Of a market index: what each segment has traded.
CellGrid BuildTradeStatistics(CStockKey& key);

CString FormatTenThousandths(int value);
void DrawCellGrid(CellPainter& painter, const CellGrid& grid, const CRect& area);
