#pragma once

#include "panes/tick/tables/BrokerData.h"
#include "ui/table/DepthLadder.h"

// Books in other forms than the two sides next to each other.

// One column of prices, the highest ask first: asks reach out to the right, bids to the left. The width only grows.
void PlaceVerticalLadder(CellSheet& sheet, const DepthBlock& book, int top, int& volumeWidth);

// One side alone, spread over the sheet, the highest price first and the prices toward the other side.
void PlaceBookSide(CellSheet& sheet, const DepthBlock& book, BookSide side);

// Ten levels of a mainland stock, with the totals and the average price of all waiting orders.
bool HasTenLevels(const CStockKey& key);
int GetTenLevelRows(const CStockKey& key); // of one side
void PlaceTenLevels(CellSheet& sheet, CStockKey& key, int top, bool isVertical);
// How far that average lies beyond the tenth level: 0 not at all, 1 up to ten steps, 2 further.
int GetDistanceBeyond(const CStockAttr& symbol, BookSide side, int tenthPrice, int averagePrice);

// Rows around the middle of the sheet, at most a line apart.
struct SpreadRows {
    SpreadRows(const CellSheet& sheet, int count);
    CRect GetCell(int row, int left, int right) const;

    int top, height, pitch;
};
