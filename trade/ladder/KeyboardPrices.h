#pragma once

#include "platform/afx.h"

class LadderPrices;

// The rows at whose prices the arrow keys buy and sell: as far below the middle of the ladder as above it. They stop at
// its ends, and have their distance again when the middle leaves them.
class KeyboardPrices {
public:
    static constexpr int None = -1;

    void Clear() { m_distance = 0; }
    // Up: both prices nearer to an immediate fill; down: further from it. Neither leaves the middle by more rows.
    void Move(const LadderPrices& prices, bool isUp, int mostRows);

    int GetDistance() const { return m_distance; } // also where the ladder ends before
    int GetRow(const LadderPrices& prices, bool isBuy) const; // None without a price
    int GetRow(const LadderPrices& prices, bool isBuy, int middle) const; // while that row was the middle

private:
    int m_distance = 0; // of the buying price below the middle; less than 0: above it
};

// What a key does in keyboard mode.
enum class LadderKey {
    None,
    Buy,
    Sell,
    Up,
    Down,
    CancelAll,
    CancelBuys,
    CancelSells,
    BuyAtMarket,
    SellAtMarket,
    Centre,
};

// `hotKeys` are the rows of the keyboard page that are ticked.
LadderKey FindLadderKey(const std::vector<int>& hotKeys, UINT key, bool hasShift);
// What the keypad's key has printed on it, also where Num Lock makes an arrow of it. -1: no digit, or another key.
int FindKeypadDigit(UINT key, UINT flags); // of WM_KEYDOWN
