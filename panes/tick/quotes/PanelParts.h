#pragma once

#include "ui/table/CellSheet.h"

#include <span>

// What quote panels are made of, each over the width of the sheet. All give their bottom.

struct LabelledCell {
    ValueCell label;
    MarkedCell value;
};
// The first half on the left and the second on the right of the middle.
int PlacePairs(CellSheet& sheet, std::span<const LabelledCell> pairs, int top);
// The same in four columns that follow the widths of their texts.
int PlacePairColumns(CellSheet& sheet, std::span<const LabelledCell> pairs, int top);
// One below the other, each as wide as the sheet.
int PlacePairLines(CellSheet& sheet, std::span<const LabelledCell> pairs, int top);
int PlaceDealerQuotes(CellSheet& sheet, CStockKey& key, int top);
