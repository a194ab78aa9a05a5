/*
 * Every change of position goes through ScrollTo, which clamps it to 0 up to GetLastPosition; the
 * setters ask whether the view follows before they change the values that the answer depends on.
 */
#include "ui/table/RowView.h"

#include "platform/afx.h"

void RowView::SetRowCount(int count)
{
    bool follows = IsFollowing();
    int added = std::max(count, 0) - m_count;
    m_count += added;
    // With the newest on top, added rows push the position along: 9 of 30 rows becomes 24 of 45,
    // and RowAt(0) stays 20.
    ScrollTo(follows ? GetNewestPosition() : m_position + (m_isNewestAtTop ? added : 0));
}

void RowView::SetPageRows(int rows)
{
    bool follows = IsFollowing();
    m_pageRows = std::max(rows, 0);
    ScrollTo(follows ? GetNewestPosition() : m_position);
}

void RowView::SetNewestAtTop(bool isAtTop)
{
    if (std::exchange(m_isNewestAtTop, isAtTop) != isAtTop && (m_position == 0 || m_position == GetLastPosition()))
        ShowNewest();
}

bool RowView::ScrollTo(int position)
{
    position = std::clamp(position, 0, GetLastPosition());
    return std::exchange(m_position, position) != position;
}

bool RowView::Scroll(int code, int thumbPosition, int pageStep)
{
    pageStep = std::max(pageStep, 1);
    switch (code) {
    case SB_LINEUP:
        return ScrollTo(m_position - 1);
    case SB_LINEDOWN:
        return ScrollTo(m_position + 1);
    case SB_PAGEUP:
        return ScrollTo(m_position - pageStep);
    case SB_PAGEDOWN:
        return ScrollTo(m_position + pageStep);
    case SB_THUMBPOSITION:
    case SB_THUMBTRACK:
        return ScrollTo(thumbPosition);
    default:
        return false;
    }
}

bool RowView::ShowFrom(int row)
{
    // With 45 rows, 5 to a page and the newest on top, row 12 gives position 28 and so lands in
    // slot 4, the lowest.
    return ScrollTo(m_isNewestAtTop ? m_count - m_pageRows - row : row);
}
