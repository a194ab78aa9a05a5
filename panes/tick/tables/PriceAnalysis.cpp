/*
 * Gathers the day's trades by price and merges the present bids and asks into them. The traded
 * sums grow with each Update, while the orders are laid afresh over a copy, so old orders leave no
 * trace. The rows run from the highest price down, which the binary searches here need.
 */
#include "panes/tick/tables/PriceAnalysis.h"

#include "libs/market/SymbolTypes.h"
#include "libs/quotes/StockKey.h"
#include "panes/tick/tables/PriceVolumes.h"
#include "ui/table/ValueCell.h"
#include "util/Values.h"

using namespace market;

namespace {

struct Order {
    int price;
    double volume;
};

Order ReadOrder(CStockKey& key, bool isBid, int level)
{
    auto read = [&](int ofBids, int ofAsks) { return key.GetField((isBid ? ofBids : ofAsks) + level); };
    if (key.GetSymbolType() != TypeEmergingStock)
        return { read(FieldBidPrices, FieldAskPrices), 1.0 * std::max(read(FieldBidVolumes, FieldAskVolumes), 0) };
    // Lots and odd shares are joined into one volume: 3 lots and 500 shares at 1000 a lot give
    // 3.5. Negative readings count as 0.
    double shares = std::max(read(FieldEmergingBidShares, FieldEmergingAskShares), 0);
    return { read(FieldEmergingBidPrices, FieldEmergingAskPrices),
        std::max(read(FieldEmergingBidLots, FieldEmergingAskLots), 0)
            + shares / std::max(GetTypeDependentField(&key), 1) };
}

}

void PriceAnalysis::AddNewTrades(CStockKey& key)
{
    // The position is kept between calls, so a trade is counted once and not read again.
    for (int end = key.GetTickCurrentIndex(SetTrades); m_nextTrade < end; ++m_nextTrade) {
        int price = key.GetTickField(SetTrades, m_nextTrade, FieldPrice);
        if (!key.HasPrice(price))
            continue;
        auto& row = m_traded[price];
        row.price = price;
        double volume = GetTradeVolume(key, SetTrades, m_nextTrade);
        // The row already exists by now, so the price is listed even without a usable volume.
        if (volume < 0)
            continue;
        int side = key.GetTickField(SetTrades, m_nextTrade, FieldSide);
        (side == SideInner ? row.inner : side == SideOuter ? row.outer : row.neutral) += volume;
        row.volume += volume;
        ++row.trades;
        m_totalVolume += volume;
    }
}

bool PriceAnalysis::Update(CStockKey& key)
{
    AddNewTrades(key);
    std::vector<tagPVHData> rows;
    rows.reserve(m_traded.size() + 2 * DepthLevels);
    for (auto& [price, row] : m_traded)
        rows.push_back(row);
    for (int level = 0; level < DepthLevels; ++level) {
        for (bool isBid : { true, false }) {
            auto [price, volume] = ReadOrder(key, isBid, level);
            if (!key.HasPrice(price) && price != -MarketOrderPrice)
                continue;
            if (!isBid && price == MarketOrderPrice)
                price = -MarketOrderPrice; // it sells below all prices
            auto row = std::ranges::lower_bound(rows, price, std::greater(), &tagPVHData::price);
            if (row == rows.end() || row->price != price)
                row = rows.insert(row, { .price = price });
            // The asks come second at each level, so on equal prices an ask replaces a bid of the
            // same level.
            row->level = isBid ? level + 1 : -level - 1;
            row->orderVolume = volume;
        }
    }
    m_rows.swap(rows);
    // After the swap this compares with the previous rows, orders included.
    return m_rows != rows;
}

int PriceAnalysis::FindRow(int price) const
{
    auto row = std::ranges::lower_bound(m_rows, price, std::greater(), &tagPVHData::price);
    return row != m_rows.end() && row->price == price ? static_cast<int>(row - m_rows.begin()) : -1;
}
