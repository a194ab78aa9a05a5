/*
 * Collects what has to be queried, either single order ids or the whole list, and sends it in
 * rounds. The Want methods only mark work as due; AskWhatIsDue sends it and has to be called
 * afterwards. Answers come to OnAnswer, which sets timers for a retry or for a list that lags,
 * starts what became due meanwhile and then calls the handler. An empty id stands for the whole
 * list throughout.
 */
#include "trade/reports/ReportFeed.h"

#include "libs/broker/gxlists.h"
#include "libs/orders/DealMgr.h"

namespace {

constexpr UINT_PTR RetryTimer = 1, LagTimer = 2;
constexpr UINT RetryMs = 3000;
constexpr std::size_t MostSingleQueries = 12; // beyond them the whole list is cheaper

}

ReportFeed::ReportFeed(
    CString tsid, const AccInfo& account, ReportKind kind, const CWnd& viewer, AnswerHandler onAnswer)
    : m_tsid(std::move(tsid))
    , m_account(account.id)
    , m_accountKind(account.kind)
    , m_kind(kind)
    , m_viewer(viewer)
    , m_onAnswer(std::move(onAnswer))
{
}

void ReportFeed::WantOrder(const CString& oid)
{
    m_lagPause.Reset();
    // With 12 ids waiting, the next one makes the whole list due instead.
    if (oid.IsEmpty() || m_dueOrders.size() >= MostSingleQueries)
        m_isAllDue = true;
    else
        m_dueOrders.insert(oid);
}

void ReportFeed::WantAll()
{
    m_isAllDue = true;
}

void ReportFeed::WantAllAfterGap()
{
    m_fillEcho.Start();
    WantAll();
}

void ReportFeed::WantAllForUser()
{
    m_isAllDue = m_isUserWaiting = true;
    // Ends the pause after a failure, so that the user needn't wait out the 3 seconds.
    m_isResting = false;
}

void ReportFeed::AskWhatIsDue()
{
    if ((!m_isAllDue && m_dueOrders.empty()) || m_isResting || IsBusy())
        return;
    auto service = DealMgr()->GetTSObject(m_tsid);
    bool isForUser = std::exchange(m_isUserWaiting, false);
    // The due marks stay for the next call, though no longer as the user's request.
    if (!service || CDealMgr::bDelayQuery || !m_viewer.IsWindowVisible())
        return;
    auto due = std::exchange(m_dueOrders, {});
    // The whole list covers the single orders, so one query replaces them.
    if (std::exchange(m_isAllDue, false))
        due = { CString() };
    for (auto& oid : due)
        m_isAllDue |= !Ask(*service, oid, isForUser);
    m_isUserWaiting = isForUser && !m_isAllDue;
}

bool ReportFeed::Ask(ITSObject& service, const CString& oid, bool isForUser)
{
    CComPtr<ITSRequest> request;
    auto make = m_kind == ReportKind::Orders ? GxPRequest_QueryOrders : GxPRequest_QueryMatches;
    make(&service, &request, { .isAutomatic = !isForUser, .oid = oid });
    return Start(service, request, m_account, m_accountKind, [=, this](ITSResult& result) {
        bool isOfAll = oid.IsEmpty(), isBehind = GxPResult_IsBehind(result);
        OnAnswer(oid, { result, isOfAll && !isBehind, isOfAll && isBehind, isForUser });
    });
}

void ReportFeed::OnAnswer(const CString& oid, const Answer& answer)
{
    m_isUserWaiting &= !answer.isForUser;
    if (answer.result.GetResultCode() != GXP_OK) {
        m_isAllDue = true;
        m_isResting = !m_isUserWaiting;
        SetTimer(RetryTimer, RetryMs);
    } else if (GxPResult_IsBehind(answer.result) && m_behind.insert(oid).second) {
        SetTimer(LagTimer, m_lagPause.GetNextMs());
    } else if (auto nextMs = oid.IsEmpty() && m_behind.empty() ? m_fillEcho.GetNextMs() : std::nullopt) {
        m_behind.insert(oid);
        SetTimer(LagTimer, *nextMs);
    }
    AskWhatIsDue();
    // The handler may destroy this feed, so a copy is called and no member is used after it.
    auto onAnswer = m_onAnswer;
    onAnswer(answer);
}

LRESULT ReportFeed::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message != WM_TIMER)
        return BrokerCalls::WindowProc(message, wParam, lParam);
    KillTimer(wParam);
    if (wParam == RetryTimer)
        m_isResting = false;
    // The retry timer leaves m_behind alone, since the ids there wait for the other timer.
    for (auto& oid : wParam == LagTimer ? std::exchange(m_behind, {}) : std::set<CString>()) {
        m_isAllDue |= oid.IsEmpty();
        if (!oid.IsEmpty())
            m_dueOrders.insert(oid);
    }
    AskWhatIsDue();
    return 0;
}
