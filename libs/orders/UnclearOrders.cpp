#include "libs/orders/UnclearOrders.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/base/clock.h"

namespace {

constexpr UINT_PTR AskTimer = 1;
constexpr UINT AskEveryMs = 2000;

int DayOf(const COrder& order)
{
    return atoi(order.tradeDate.Format("%Y%m%d"));
}

}

void UnclearOrders::Watch(SentOrder sent)
{
    m_watched.push_back({ std::move(sent), GetSteadyTime() });
    if (m_watched.size() == 1)
        SetTimer(AskTimer, AskEveryMs);
    PostMessage(WM_TIMER, AskTimer);
}

bool UnclearOrders::IsWatching(const CString& cid) const
{
    return std::ranges::any_of(m_watched, [&](auto& watched) { return watched.sent.order.CID == cid; });
}

LRESULT UnclearOrders::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_TIMER)
        return BrokerCalls::WindowProc(message, wParam, lParam);
    if (m_watched.empty())
        KillTimer(AskTimer);
    Ask();
    return 0;
}

void UnclearOrders::Ask()
{
    for (auto& [sent, since] : m_watched) {
        auto account = sent.order.account;
        auto service = DealMgr()->GetTSObject(sent.order.TSID);
        CComPtr<ITSRequest> request;
        if (m_asked.contains(account) || !service || !GxPRequest_QueryOrders(service, &request, { .isAutomatic = 1 }))
            continue;
        auto today = sent.order;
        DealMgr()->GetOrderTDate(&today);
        auto receive = [=, this, now = GetSteadyTime()](ITSResult& list) { OnList(account, now, DayOf(today), list); };
        if (Start(*service, request, account, AccountKindOf(sent.order.market), receive))
            m_asked.insert(account);
    }
}

void UnclearOrders::OnList(const CString& account, std::int64_t askedAt, int tradeDate, ITSResult& result)
{
    m_asked.erase(account);
    CComPtr<ITSResultQueryOrder> listed;
    if (!GxPResult_Orders(&result, &listed))
        return;
    std::vector<SentOrder> settled;
    std::erase_if(m_watched, [&](Watched& watched) {
        auto& sent = watched.sent;
        if (sent.order.account != account)
            return false;
        // The list of another day says nothing of an order that it lacks; that one is left to the user.
        bool isOver = askedAt - watched.since >= LongestTravelMs * 1000LL;
        sent.Compare(listed->records, isOver && DayOf(sent.order) == tradeDate);
        sent.Conclude();
        if (sent.order.GetOutcome() == OrderOutcome::Unclear)
            return isOver;
        settled.push_back(sent);
        return true;
    });
    for (auto onSettled = m_onSettled; auto& sent : settled)
        onSettled(sent);
}
