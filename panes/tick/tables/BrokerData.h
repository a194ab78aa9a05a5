#pragma once

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "platform/text/string.h"

#include <array>
#include <climits>
#include <span>
#include <vector>

class CStockAttr;
class CStockKey;

enum BookSide : int { BidSide, AskSide };

// One price of a Hong Kong queue.
struct CHKBrokerItem {
    int price = INT_MIN;
    int volume = 0;
    std::vector<int> brokers; // their numbers, the first in the queue first
};

// The brokers that queue on both sides of a Hong Kong stock, the best price first.
class CTickHKBrokerData {
public:
    // From the set that ModifyHKTickID names, which has to be subscribed. A failure leaves it empty.
    bool Parse(CStockKey& key, int set = market::SetMakers);
    bool ParseQueue(std::span<const int> values);
    bool ParseLevels(std::span<const int> values, const CStockAttr& symbol);
    void Clear();

    const std::vector<CHKBrokerItem>& GetEntries(BookSide side) const { return m_sides[side]; }
    // For what doesn't exist they answer 0, INT_MIN and "--".
    int GetBrokerCount(int entry, BookSide side) const;
    int GetBrokerId(int entry, BookSide side, int position) const;
    int GetLevelOrders(int level, BookSide side) const;

private:
    const CHKBrokerItem* Find(int entry, BookSide side) const;

    std::array<std::vector<CHKBrokerItem>, 2> m_sides;
    // Of the best levels, also where the queue names no broker of them.
    std::array<std::array<int, market::DepthLevels>, 2> m_orders {};
};

CString FormatBrokerNumber(int number); // four digits
CString GetBrokerName(int number); // empty when unknown

// The quote of one market maker or bond dealer.
struct CTickBrokerData {
    void LoadInfo(bool withExtras); // the names, by the key
    std::vector<CString> FormatCells(bool isWide, CStockKey& symbol) const;

    CString key;
    double value = 0; // its volume
    int price = INT_MIN;
    int kind = market::InfoMakers; // or market::InfoBondDealers
    CString name, shortName, extra1, extra2;
};

// Of market::SetMakers, with their names, in the order of the records.
std::array<std::vector<CTickBrokerData>, 2> ReadBrokerRows(CStockKey& key);
