#pragma once

#include "platform/afx.h"

class LadderPrices;

// The rows at whose prices the arrow keys buy and sell. They keep their distance to the middle of the ladder.
class KeyboardPrices {
public:
    static constexpr int None = -1;

    void Clear() { m_buy = m_sell = None; }
    void Follow(const LadderPrices& prices, int oldCentre);
    // Up: both prices nearer to an immediate fill; down: further from it.
    void Move(const LadderPrices& prices, bool isUp);

    int GetRow(bool isBuy) const { return isBuy ? m_buy : m_sell; }

private:
    void Clamp(const LadderPrices& prices);

    int m_buy = None, m_sell = None;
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
