/*
 * Watches the trades of one symbol for an order that waits for its touch price. Create answers
 * unusable input with null; otherwise it notes the trading day and how many trades are listed
 * already, so that the order waits for later ones. CheckTask reads on from that count at each
 * call. The first trade that touches fixes the order's limit through SetLimit, and its time is the
 * answer; until then the answer is empty.
 */
#include "trade/ladder/MITTask.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "trade/ladder/TouchPrice.h"

std::unique_ptr<CMITTask> CMITTask::Create(
    const CString& id, const COrder& order, double touchPrice, Direction direction, int betterTicks)
{
    PooledKey key(order.symbol);
    if (id.IsEmpty() || order.HasTwoLegs() || !key.Get() || key.Get()->GetTradingDate() <= 0 || !(touchPrice > 0)
        || betterTicks > MostBetterTicks)
        return nullptr;
    std::unique_ptr<CMITTask> task(new CMITTask);
    task->m_id = id;
    task->m_order = order;
    task->m_touchPrice = touchPrice;
    task->m_direction = direction;
    task->m_betterTicks = betterTicks;
    key.Get()->UpdateTick(market::SetTrades); // they come from now on
    auto present = key.Get()->CopyWithMissed();
    task->m_day = present->GetTradingDate();
    task->m_seenTrades = present->UpdateTick(market::SetTrades);
    task->m_key = std::move(key);
    return task;
}

std::optional<int> CMITTask::CheckTask()
{
    auto* key = m_key.Get();
    if (!key || key->GetTradingDate() < m_day) // no quotes now, or older ones
        return {};
    if (std::exchange(m_day, key->GetTradingDate()) != m_day)
        m_seenTrades = 0;
    // The list is shorter for a while when the user's rights change; what was read doesn't come again.
    int count = key->UpdateTick(market::SetTrades);
    // The count is moved on before the loop starts. With 5 trades seen and 8 listed, trades 5 to 7
    // are read and 8 is kept; with 3 listed nothing is read and 5 stays.
    for (int trade = std::exchange(m_seenTrades, std::max(m_seenTrades, count)); trade < count; ++trade) {
        double price = key->GetDoubleTickField(market::SetTrades, trade, market::FieldPrice);
        if (price > 0 && IsTouched(m_touchPrice, m_direction, price))
            return SetLimit(*key), key->GetTickField(market::SetTrades, trade, market::FieldTime);
    }
    return {};
}

void CMITTask::SetLimit(CStockKey& key)
{
    if (m_betterTicks == DayLimit)
        m_order.price = COrderUtil::GetFieldPrice(&key, m_order.IsBuy() ? market::FieldUpLimit : market::FieldDownLimit)
                            .value_or(m_order.price);
    else if (m_betterTicks >= 0)
        m_order.price = PriceSteps(m_order, &key).Step(m_touchPrice, m_order.IsBuy() ? m_betterTicks : -m_betterTicks);
}
