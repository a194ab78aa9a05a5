#pragma once

#include <map>
#include <vector>

class CStockKey;

// One price: what has traded there today, and what waits there.
struct tagPVHData {
    int price = 0;
    double volume = 0;
    double inner = 0, neutral = 0, outer = 0; // its parts by the side of the trades
    int trades = 0;
    int level = 0; // 1 to 5 of the bids, -1 to -5 of the asks
    double orderVolume = 0;

    bool operator==(const tagPVHData&) const = default;
};

// The traded prices and those of the five best bids and asks, the highest first.
class PriceAnalysis {
public:
    bool Update(CStockKey& key); // takes the new trades and the present orders; true when the rows have changed

    const std::vector<tagPVHData>& GetRows() const { return m_rows; }
    double GetTotalVolume() const { return m_totalVolume; }
    int FindRow(int price) const; // -1 none

private:
    void AddNewTrades(CStockKey& key);

    std::map<int, tagPVHData, std::greater<>> m_traded;
    std::vector<tagPVHData> m_rows;
    double m_totalVolume = 0;
    int m_nextTrade = 0;
};
