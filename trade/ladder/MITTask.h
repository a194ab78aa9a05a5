#pragma once

#include "libs/addons/MITHost.h"
#include "libs/orders/StockMgr2.h"

// An order that is sent with the first trade at or beyond its touch price.
class CMITTask : public ITradeTask {
public:
    enum : int { DayLimit = -2, OwnPrice = -1, MostBetterTicks = 10 };

    // With better ticks the order's limit is the touch price, moved that many ticks towards the market; DayLimit is the
    // highest or lowest price of the day on which it is touched. Null: the symbol is unknown or has no quotes yet,
    // there are two of them, no touch price, or no such number of ticks.
    static std::unique_ptr<CMITTask> Create(
        const CString& id, const COrder& order, double touchPrice, Direction direction, int betterTicks = OwnPrice);

    std::optional<int> CheckTask() override;
    const CString& GetID() const override { return m_id; }
    const COrder& GetOrder() const override { return m_order; }
    double GetTouchPrice() const override { return m_touchPrice; }
    Direction GetDirection() const override { return m_direction; }

private:
    CMITTask() = default;
    void SetLimit(CStockKey& key);

    CString m_id;
    COrder m_order;
    double m_touchPrice = 0;
    Direction m_direction = UpToPrice;
    int m_betterTicks = OwnPrice;
    PooledKey m_key;
    int m_day = 0, m_seenTrades = 0; // of that day
};
