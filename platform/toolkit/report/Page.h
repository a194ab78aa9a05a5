#pragma once

#include "platform/base/rect.h"

#include <functional>
#include <vector>

// The rows that are in sight, and where each of them stands. Rows have heights of their own.
class CXTPReportPage {
public:
    struct Place {
        int row;
        int top;
        int height;
    };
    using HeightOf = std::function<int(int row)>;

    const CRect& GetArea() const { return m_area; }
    void SetArea(const CRect& area) { m_area = area; }
    // What Fill begins with; it may be more than there are.
    int GetTopRow() const { return m_topRow; }
    void SetTopRow(int row) { m_topRow = std::max(0, row); }
    void Fill(int count, const HeightOf& heightOf);
    void Clear() { m_places.clear(); }

    const std::vector<Place>& GetPlaces() const { return m_places; }
    int GetFullRows() const { return m_fullRows; } // those seen as a whole
    CRect GetRect(int row) const; // empty while out of sight
    int HitTest(int y) const; // -1: below the last row
    int FindGap(int y, int count) const; // the row before which something dropped here goes

    // The top row with which this one is the last that fits.
    int FindTopRowFor(int lastRow, const HeightOf& heightOf) const;

private:
    CRect m_area;
    std::vector<Place> m_places;
    int m_topRow = 0;
    int m_fullRows = 1;
};
