#pragma once

#include "ui/table/ValueCell.h"

#include <array>
#include <vector>

class CellSheet;

// Volume that was traded at the bid (inner) and at the ask (outer).
struct InOut {
    std::int64_t inner = 0;
    std::int64_t outer = 0;

    InOut& operator+=(InOut other) { return inner += other.inner, outer += other.outer, *this; }
    bool operator==(const InOut&) const = default;
};

// For indexes, both need the set of GetTickKind subscribed.
InOut GetTickInOutVolume(CStockKey& key, int tickIndex);
InOut GetTotalInOut(CStockKey& key);

// A symbol's trades by the minute, with the inner and outer volume of the last sixteen minutes.
class MinuteBars {
public:
    static constexpr int WindowMinutes = 16;

    struct Bar {
        int minute = 0; // its start, seconds of the day
        int open = 0, high = 0, low = 0, close = 0;
        std::int64_t volume = 0;
        InOut sides;
        int firstTick = 0, endTick = 0;
        InOut recent; // of the window that ends with it
    };

    // Takes the trades that are new since the last call; true when there were any. Reset first when the symbol, the
    // day or the list has changed.
    bool BuildMinuteBars(CStockKey& key);
    void AddTrade(int tickIndex, int time, int price, int volume, InOut sides);
    void Reset() { *this = {}; }
    void ResetToRecent(CStockKey& key); // for who needs only GetRecentInOut: older trades are passed over

    const std::vector<Bar>& GetBars() const { return m_bars; }
    InOut GetRecentInOut() const { return m_bars.empty() ? InOut() : m_bars.back().recent; }

private:
    void SumWindow(std::size_t bar);

    std::vector<Bar> m_bars;
    int m_nextTick = 0;
};

// Two rows of shares inside a frame; the second is the thin one.
struct RatioBar {
    struct Row {
        double left = 0, middle = 0, right = 0;
    };
    Row main, second;
    bool isLeftFalling = true; // else the left part has the rising color
    bool isSecondAbove = false;
};
void DrawRatioBar(CDC* dc, const CColorSet& colors, const CRect& rect, const RatioBar& bar);

// What stands beside a bar of the shares.
struct InOutCells {
    explicit InOutCells(InOut total);

    ValueCell innerLabel, inner, outer, outerLabel;
};
void AddInOutBar(CellSheet& sheet, InOut total, InOut recent, const CRect& rect);

// A line over the width of the sheet: the day's shares, around a bar of them and of the recent ones. Gives its bottom.
int PlaceInOutRow(CellSheet& sheet, InOut total, InOut recent, int top);
int PlaceInOutRow(CellSheet& sheet, CStockKey& key, InOut recent, int top);
