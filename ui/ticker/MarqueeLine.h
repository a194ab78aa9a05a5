#pragma once

#include <optional>
#include <vector>

// Where the items of a line stand that moves to the left and begins anew behind its end. Lengths are pixels; content
// counts from the left edge of the first item.
class MarqueeLine {
public:
    struct Place {
        int item = 0;
        int left = 0; // of the item, in the view
    };

    void SetWidths(std::vector<int> widths); // of the items, in their order
    void SetViewWidth(int width);
    bool IsEmpty() const { return m_length <= 0; }
    void Restart() { m_offset = -m_viewWidth; } // the content stands behind the right edge

    // The items that have left the view; a short line keeps them.
    int CountPassed() const;
    void RemoveFirst(int count);

    // The next step brings a new repetition into view.
    bool IsRepeating(int step) const;
    bool ShowsRepetition() const { return m_length > 0 && m_offset + m_viewWidth > m_length; }
    void Advance(int step);
    // With the pointer, by so much to the right. Answers how far the content went.
    int Drag(int distance);

    std::optional<Place> Find(int x) const;
    std::vector<Place> FindAll(int left, int right) const; // what meets that part of the view

private:
    int m_viewWidth = 0;
    int m_offset = 0; // the content at the view's left edge
    std::vector<int> m_widths;
    int m_length = 0; // of all
};
