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
        if (isAnswer && history && m_sent.Add(*history, *reinterpret_cast<const COrderArray*>(orders)))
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
        hasAdded = true;
    }
    if (hasAdded)
        history.OnChanged();
    return hasAdded;
}
