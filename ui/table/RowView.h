#pragma once

#include <algorithm>

// Which rows of a list are in sight. Rows are numbered from the oldest, positions and slots from the top.
class RowView {
public:
    enum Kind {
        Fixed, // stays where it is
        Growing, // keeps the newest row in sight until the user scrolls away from it
    };

    explicit RowView(Kind kind = Fixed)
        : m_kind(kind)
    {
    }

    // Rows come and go at the newest end. A view that doesn't follow keeps showing the same ones.
    void SetRowCount(int count);
    void SetPageRows(int rows);
    void SetNewestAtTop(bool isAtTop);

    // These tell whether the view has moved.
    bool ScrollTo(int position);
    bool Scroll(int code, int thumbPosition, int pageStep); // SB_LINEUP and so on
    bool ShowNewest() { return ScrollTo(GetNewestPosition()); }
    bool ShowFrom(int row); // that row and the newer ones fill the view
    bool CenterOn(int position) { return ScrollTo(position - m_pageRows / 2); }

    int GetRowCount() const { return m_count; }
    int GetPageRows() const { return m_pageRows; }
    int GetPosition() const { return m_position; }
    int GetLastPosition() const { return std::max(m_count - std::max(m_pageRows, 1), 0); }
    bool IsNewestAtTop() const { return m_isNewestAtTop; }
    bool IsFollowing() const { return m_kind == Growing && m_position == GetNewestPosition(); }
    bool NeedScrollBar() const { return m_pageRows > 0 && m_count > m_pageRows; }

    int GetSlotCount() const { return std::clamp(m_count - m_position, 0, m_pageRows); } // those that hold a row
    int RowAt(int slot) const { return m_isNewestAtTop ? m_count - 1 - m_position - slot : m_position + slot; }
    int SlotOf(int row) const { return (m_isNewestAtTop ? m_count - 1 - row : row) - m_position; } // maybe out of sight

private:
    int GetNewestPosition() const { return m_isNewestAtTop ? 0 : GetLastPosition(); }

    Kind m_kind;
    int m_count = 0;
    int m_pageRows = 0;
    int m_position = 0;
    bool m_isNewestAtTop = false;
};
