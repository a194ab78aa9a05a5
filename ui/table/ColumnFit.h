#pragma once

#include "platform/afx.h"

// The widths of a table's columns, and where they stand in the room that it has.
class ColumnFit {
public:
    struct Gaps {
        int least = 10;
        int most = 70;
        bool isInCells = false; // each cell is a gap wider, and they touch
    };

    explicit ColumnFit(int count = 0) { Reset(count); }

    void Reset(int count); // all 0 wide
    bool Widen(int column, int width); // true: it was narrower

    // The spare width goes into the gaps, and what is left then to both sides. A table that is too wide starts at the
    // left.
    void Spread(int left, int right, Gaps gaps);
    void Spread(int left, int right) { Spread(left, right, Gaps()); }
    // From edge to edge: all as wide as the widest where there is room for that, else each as wide as it needs.
    void SpreadEvenly(int left, int right);

    int GetCount() const { return static_cast<int>(m_columns.size()); }
    int GetWidth(int column) const { return At(column).width; }
    int GetTotalWidth() const; // without gaps
    // As last spread, and cut at the right edge; empty beyond it.
    CRect GetCell(int column, int top, int bottom) const;
    CRect GetRow(int top, int bottom) const; // from the first cell to the last

    bool operator==(const ColumnFit&) const = default;

private:
    struct Column {
        int width = 0;
        int left = 0, right = 0;
        bool operator==(const Column&) const = default;
    };

    const Column& At(int column) const { return m_columns[column]; }
    void Place(int left, int right, int gap, int leastWidth, int padding);

    std::vector<Column> m_columns;
};
