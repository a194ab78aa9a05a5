#include "trade/strategy/SentStrategies.h"

#include "libs/orders/DealMgr.h"
#include "shell/FrameMgrFeature.h"

namespace {

class CStrategyTracker : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override { return DealMgr()->AddNotifyWnd(ManagerWnd()->GetSafeHwnd()), true; }
    void Term() override { DealMgr()->RemoveNotifyWnd(ManagerWnd()->GetSafeHwnd()); }

private:
    LRESULT OnOrderNotice(WPARAM notice, LPARAM orders)
    {
        bool isAnswer = notice == NoticeOrderAnswered || notice == NoticeBatchAnswered;
        auto* history = StrategyMgr();
        auto* center = DealMgr()->GetTradeCenter();
        if (!isAnswer || !history || !center || !m_sent.Add(*history, *reinterpret_cast<const COrderArray*>(orders)))
            return 0;
        center->AddNotifyWnd(ManagerWnd()->GetSafeHwnd());
        m_sent.TakeOutCancelled(*history, *center);
        TellStrategiesChanged();
        return 0;
    }

    LRESULT OnOrdersChanged(WPARAM, LPARAM)
    {
        auto* history = StrategyMgr();
        auto* center = DealMgr()->GetTradeCenter();
        if (history && center && m_sent.TakeOutCancelled(*history, *center))
            TellStrategiesChanged();
        return 0;
    }

    SentStrategies m_sent;

    DECLARE_MESSAGE_MAP()
};

// By the broker's clock, as his lists.
int GetDateOf(const COrder& order)
{
    auto service = DealMgr()->GetTSObject(order.TSID);
    auto now = service ? CTime(service->GetServerTime()) : CTime::GetCurrentTime();
    return atoi(now.Format("%Y%m%d"));
}

bool Reduce(std::vector<CStrategyUnit>& units, const COrder& leg, int contracts)
{
    auto unit = std::ranges::find_if(
        units, [&](auto& one) { return one.ProdID == leg.symbol && one.Vol != 0 && (one.Vol < 0) == leg.IsSell(); });
    if (unit == units.end()) // the user has edited it away
        return false;
    unit->Vol += std::min(contracts, std::abs(unit->Vol)) * (leg.IsSell() ? 1 : -1);
    if (unit->Vol == 0)
        units.erase(unit);
    return true;
}

}

REGISTER_FEATURE(CStrategyTracker)

BEGIN_MESSAGE_MAP(CStrategyTracker, CFrameMgrFeature)
ON_MESSAGE(WM_ORDER_NOTICE, OnOrderNotice)
ON_MESSAGE(WM_TRADE_ORDERS_CHANGED, OnOrdersChanged)
END_MESSAGE_MAP()

void TellStrategiesChanged()
{
    DealMgr()->SendNotifyWndMsg(WM_STRATEGIES_CHANGED, 0, 0);
}

bool SentStrategies::Add(CStrategyMgr& history, const COrderArray& answered)
{
    bool hasAdded = false;
    for (auto* order : answered) {
        if (!(order->state & ORDER_STRATEGYLEG) || order->tag.IsEmpty()
            || order->GetOutcome() != OrderOutcome::Accepted)
            continue;
        auto* record = history.FindStrategy(m_keys[order->tag]);
        if (!record) {
            CStrategyRecord made;
            made.CreateDate = GetDateOf(*order);
            record = history.FindStrategy(m_keys[order->tag] = history.AddStrategy(made));
        }
        int volume = static_cast<int>(order->GetQty());
        record->Units.push_back({ order->symbol, order->IsSell() ? -volume : volume,
            order->priceType == GX_PT_MARKET ? order->RTPrice : order->price });
        m_legs.push_back({ record->Key, *order });
        hasAdded = true;
    }
    if (hasAdded)
        history.OnChanged();
    return hasAdded;
}

bool SentStrategies::TakeOutCancelled(CStrategyMgr& history, const CTradeCenter& center)
{
    bool hasChanged = false;
    for (auto& leg : m_legs) {
        auto cancelled = static_cast<int>(center.GetStateOf(leg.order).cancelled);
        int more = cancelled - leg.cancelled;
        auto* record = more > 0 ? history.FindStrategy(leg.key) : nullptr;
        if (!record)
            continue;
        leg.cancelled = cancelled;
        hasChanged |= Reduce(record->Units, leg.order, more);
        if (record->Units.empty())
            history.RemoveStrategy(leg.key);
    }
    if (hasChanged)
        history.OnChanged();
    return hasChanged;
}
