/*
 * Keeps the measured width of each column and derives positions from it. Widths come from Widen
 * and survive a spread; the positions that GetCell and GetRow return are stale until Spread or
 * SpreadEvenly runs again.
 */
#include "ui/table/ColumnFit.h"

void ColumnFit::Reset(int count)
{
    m_columns.assign(static_cast<std::size_t>(count), {});
}

bool ColumnFit::Widen(int column, int width)
{
    if (width <= GetWidth(column))
        return false;
    m_columns[column].width = width;
    return true;
}

int ColumnFit::GetTotalWidth() const
{
    int total = 0;
    for (auto& column : m_columns)
        total += column.width;
    return total;
}

void ColumnFit::Spread(int left, int right, Gaps gaps)
{
    // Three columns of 200 in all, with gaps from 10 to 70: a room of 300 gives two gaps of 50,
    // while 500 gives 70 each and moves the start by 80. A negative spare gives the least gap and
    // no shift.
    int spare = right - left - GetTotalWidth();
    int count = gaps.isInCells ? GetCount() : GetCount() - 1;
    int gap = count > 0 ? std::clamp(spare / count, gaps.least, gaps.most) : 0;
    left += std::max(spare - gap * count, 0) / 2;
    Place(left, right, gaps.isInCells ? 0 : gap, 0, gaps.isInCells ? gap : 0);
}

void ColumnFit::SpreadEvenly(int left, int right)
{
    if (m_columns.empty())
        return;
    int widest = std::ranges::max(m_columns, {}, &Column::width).width;
    bool isUniform = right - left >= GetCount() * widest;
    int spare = right - left - (isUniform ? GetCount() * widest : GetTotalWidth());
    // Widths 40, 60 and 50 in a room of 200 become 60 each, with gaps of 20 / 2 - 1 = 9.
    int gap = spare < 0 ? 1 : std::max(spare / std::max(GetCount() - 1, 1) - 1, 0);
    Place(left, right, gap, isUniform ? widest : 0, 0);
}

void ColumnFit::Place(int left, int right, int gap, int leastWidth, int padding)
{
    for (auto& column : m_columns) {
        int width = std::max(column.width, leastWidth) + padding;
        // The running left edge isn't cut itself, so columns past the right edge come out empty
        // there.
        column.left = std::min(left, right);
        column.right = std::min(left + width, right);
        left += width + gap;
    }
}

CRect ColumnFit::GetCell(int column, int top, int bottom) const
{
    return { At(column).left, top, At(column).right, bottom };
}

CRect ColumnFit::GetRow(int top, int bottom) const
{
    return m_columns.empty() ? CRect() : CRect(m_columns.front().left, top, m_columns.back().right, bottom);
}
