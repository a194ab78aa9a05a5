#include "trade/strategy/SentStrategies.h"

#include "libs/orders/DealMgr.h"
#include "shell/FrameMgrFeature.h"

namespace {

class CStrategyTracker : public CFrameMgrFeature {
public:
    using CFrameMgrFeature::CFrameMgrFeature;

    bool Init() override { return DealMgr()->AddNotifyWnd(ManagerWnd()->GetSafeHwnd()), true; }
    void OnLoginState(int) override // before the lists of a trade login come
    {
        if (auto* center = DealMgr()->GetTradeCenter())
            center->AddNotifyWnd(ManagerWnd()->GetSafeHwnd());
    }
    void Term() override { DealMgr()->RemoveNotifyWnd(ManagerWnd()->GetSafeHwnd()); }

private:
    LRESULT OnOrderNotice(WPARAM notice, LPARAM orders)
    {
        bool isAnswer = notice == NoticeOrderAnswered || notice == NoticeBatchAnswered;
        auto* history = StrategyMgr();
        auto* center = DealMgr()->GetTradeCenter();
        if (!isAnswer || !history || !center || !m_sent.Add(*history, *reinterpret_cast<const COrderArray*>(orders)))
            return 0;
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
            order->priceType == GX_PT_MARKET ? order->RTPrice : order->price, order->CID });
        hasAdded = true;
    }
    if (hasAdded)
        history.OnChanged();
    return hasAdded;
}

bool SentStrategies::TakeOutCancelled(CStrategyMgr& history, const CTradeCenter& center)
{
    bool hasChanged = false;
    auto cancelled = center.GetCancelled();
    for (int i = cancelled.empty() ? 0 : history.GetCount(); i-- > 0;) {
        auto& record = *history.GetStrategy(i);
        for (auto& unit : record.Units) {
            auto order = cancelled.find(unit.Order);
            int more = order == cancelled.end() ? 0 : order->second - unit.Cancelled;
            if (more <= 0)
                continue;
            unit.Cancelled += more;
            unit.Vol -= std::clamp(unit.Vol, -more, more);
            hasChanged = true;
        }
        bool hadUnits = !record.Units.empty();
        std::erase_if(record.Units, [](auto& unit) { return unit.Vol == 0 && unit.Cancelled > 0; });
        if (hadUnits && record.Units.empty())
            history.RemoveStrategy(CString(record.Key));
    }
    if (hasChanged)
        history.OnChanged();
    return hasChanged;
}
