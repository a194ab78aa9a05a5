/*
 * Stacks rows from the top row down until the area is full, then answers questions about positions
 * from that list. Fill has to run again when the area, the top row or a height changes.
 */
#include "platform/toolkit/report/Page.h"

void CXTPReportPage::Fill(int count, const HeightOf& heightOf)
{
    m_places.clear();
    m_fullRows = 0;
    int y = m_area.top;
    for (int row = m_topRow; row < count && y < m_area.bottom; ++row) {
        int height = std::max(1, heightOf(row));
        m_places.push_back({ row, y, height });
        y += height;
        // A row cut off at the bottom gets a place but is not counted: 50 pixels and rows of 20
        // give three places, two of them full.
        m_fullRows += y <= m_area.bottom;
    }
}

CRect CXTPReportPage::GetRect(int row) const
{
    if (m_places.empty() || row < m_places.front().row || row > m_places.back().row)
        return {};
    // Places hold consecutive rows, so the distance from the first one is the index.
    auto& place = m_places[row - m_places.front().row];
    return { m_area.left, place.top, m_area.right, place.top + place.height };
}

int CXTPReportPage::HitTest(int y) const
{
    for (auto& place : m_places) {
        if (y >= place.top && y < place.top + place.height)
            return place.row;
    }
    return -1;
}

int CXTPReportPage::FindGap(int y, int count) const
{
    for (auto& place : m_places) {
        if (y < place.top + place.height / 2)
            return place.row;
    }
    return count;
}

int CXTPReportPage::FindTopRowFor(int lastRow, const HeightOf& heightOf) const
{
    int room = m_area.Height() - heightOf(lastRow);
    int top = lastRow;
    // With 50 pixels, rows of 20 and last row 9, the room goes 30, 10, -10, so the top row is 8.
    while (top > 0 && (room -= heightOf(top - 1)) >= 0)
        --top;
    return top;
}
