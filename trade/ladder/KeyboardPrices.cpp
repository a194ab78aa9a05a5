#include "trade/ladder/KeyboardPrices.h"

#include "trade/ladder/LadderPrices.h"

namespace {

struct HotKey {
    int row; // of the keyboard page; the last has none there
    UINT key;
    LadderKey action;
};
constexpr HotKey HotKeys[] = {
    { 0, VK_LEFT, LadderKey::Buy },
    { 1, VK_RIGHT, LadderKey::Sell },
    { 2, VK_UP, LadderKey::Up },
    { 3, VK_DOWN, LadderKey::Down },
    { 4, VK_SPACE, LadderKey::CancelAll },
    { 5, VK_OEM_2, LadderKey::CancelBuys },
    { 5, VK_DIVIDE, LadderKey::CancelBuys },
    { 6, '8', LadderKey::CancelSells }, // the one with the asterisk
    { 6, VK_MULTIPLY, LadderKey::CancelSells },
    { 9, VK_HOME, LadderKey::Centre },
};
constexpr HotKey ShiftedKeys[] = {
    { 7, VK_LEFT, LadderKey::BuyAtMarket },
    { 8, VK_RIGHT, LadderKey::SellAtMarket },
};

}

LadderKey FindLadderKey(const std::vector<int>& hotKeys, UINT key, bool hasShift)
{
    bool isShifted = hasShift && std::ranges::count(ShiftedKeys, key, &HotKey::key);
    for (auto& hotKey : isShifted ? std::span<const HotKey>(ShiftedKeys) : std::span<const HotKey>(HotKeys)) {
        if (hotKey.key == key && std::ranges::count(hotKeys, hotKey.row))
            return hotKey.action;
    }
    return LadderKey::None;
}

void KeyboardPrices::Clamp(const LadderPrices& prices)
{
    int last = std::max(0, prices.GetLast());
    m_buy = std::clamp(m_buy, 0, last);
    m_sell = std::clamp(m_sell, 0, last);
}

void KeyboardPrices::Follow(const LadderPrices& prices, int oldCentre)
{
    int centre = prices.GetCentre();
    if (!prices.GetPrice(centre))
        return Clear();
    m_buy = m_buy == None ? centre : m_buy + centre - oldCentre;
    m_sell = m_sell == None ? centre : m_sell + centre - oldCentre;
    Clamp(prices);
}

void KeyboardPrices::Move(const LadderPrices& prices, bool isUp)
{
    int centre = prices.GetCentre(), step = isUp ? -1 : 1;
    if (!centre)
        return;
    m_buy = (m_buy == None ? centre : m_buy) + step;
    m_sell = (m_sell == None ? centre : m_sell) - step;
    int buyDistance = std::abs(m_buy - centre), sellDistance = std::abs(m_sell - centre);
    if (buyDistance > sellDistance)
        m_sell += step;
    else if (buyDistance < sellDistance)
        m_buy -= step;
    Clamp(prices);
}
