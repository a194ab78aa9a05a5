#pragma once

#include <optional>

// How rows spread over a block of grids of one height. `start` is the first row on screen.
struct QuotePaging {
    int rowsPerGrid = 0;
    int gridCount = 0;
    int rowCount = 0;

    int GetRowsPerScreen() const { return rowsPerGrid * gridCount; }
    bool NeedsVScroll() const { return GetRowsPerScreen() < rowCount; }
    int ClampScreenStart(int start) const; // the last screen stays full
    int GetGridOfRow(int row, int start) const; // -1 off screen
    int GetScreenStartFor(int row, int start) const; // of the page with that row
    // After a scroll bar's code; none for codes that don't scroll.
    std::optional<int> Scroll(int start, unsigned code, int thumb, bool wrapsAround) const;

    // The rows that get quotes: a screen before the first one shown, three screens in all.
    int GetSubscriptionStart(int start) const;
    int GetSubscriptionLength() const;
};
