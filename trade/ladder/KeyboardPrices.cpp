/*
 * Turns key presses into ladder actions or digits, and keeps the buying and the selling row
 * equally far from the centre row, on opposite sides. Only the distance is stored: GetRow works
 * the rows out from the prices it is given, so they follow the centre without another Move.
 */
#include "trade/ladder/KeyboardPrices.h"

#include "trade/ladder/LadderPrices.h"

#include <cctype>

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
    { 6, VK_MULTIPLY, LadderKey::CancelSells },
    { 9, VK_HOME, LadderKey::Centre },
};
constexpr HotKey ShiftedKeys[] = {
    { 6, '8', LadderKey::CancelSells }, // the asterisk
    { 7, VK_LEFT, LadderKey::BuyAtMarket },
    { 8, VK_RIGHT, LadderKey::SellAtMarket },
};

}

LadderKey FindLadderKey(const std::vector<int>& hotKeys, UINT key, bool hasShift)
{
    // The shifted table replaces the plain one as soon as it names the key, ticked or not:
    // Shift+Left with row 7 unticked gives None, not Buy, while Shift+Up is still looked up as Up.
    bool isShifted = hasShift && std::ranges::count(ShiftedKeys, key, &HotKey::key);
    for (auto& hotKey : isShifted ? std::span<const HotKey>(ShiftedKeys) : std::span<const HotKey>(HotKeys)) {
        if (hotKey.key == key && std::ranges::count(hotKeys, hotKey.row))
            return hotKey.action;
    }
    return LadderKey::None;
}

int FindKeypadDigit(UINT key, UINT flags)
{
    constexpr std::string_view Keypad = "789-456+1230."; // by scan codes
    constexpr UINT FirstCode = 71;
    if (key >= VK_NUMPAD0 && key <= VK_NUMPAD9)
        return static_cast<int>(key) - VK_NUMPAD0;
    // Scan code 82 gives place 11 and digit 0; a code below 71 wraps to a huge unsigned number and
    // fails the size test.
    auto place = (flags & 0xFF) - FirstCode;
    return place < Keypad.size() && std::isdigit(Keypad[place]) ? Keypad[place] - '0' : -1;
}

int KeyboardPrices::GetRow(const LadderPrices& prices, bool isBuy) const
{
    return GetRow(prices, isBuy, prices.GetCentre());
}

int KeyboardPrices::GetRow(const LadderPrices& prices, bool isBuy, int middle) const
{
    if (!prices.GetPrice(middle))
        return None;
    // Row numbers grow downwards: with middle 50 and distance 2 the buy row is 52 and the sell row
    // 48.
    return std::clamp(isBuy ? middle + m_distance : middle - m_distance, 0, std::max(0, prices.GetLast()));
}

void KeyboardPrices::Move(const LadderPrices& prices, bool isUp, int mostRows)
{
    if (prices.GetPrice(prices.GetCentre()))
        m_distance = std::clamp(m_distance + (isUp ? -1 : 1), -mostRows, mostRows);
}
