/*
 * Settles orders that got no clear answer by comparing them with the account's order list again
 * and again. Watch starts a timer; each tick takes late answers and then asks, and the list comes
 * back to OnList, while changes at the trade center go through Consult. Both ways end in
 * TellSettled, which forgets an order and reports it. Refused new orders are kept apart and
 * reported again by TellTaken if a list shows them. For each account a witness, the latest order
 * known as taken, tells when a missing order proves something.
 */
#include "libs/orders/UnclearOrders.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeMessages.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/base/clock.h"

namespace {

constexpr UINT_PTR AskTimer = 1;
constexpr UINT AskEveryMs = 2000;
// From here on times are microseconds of the steady clock, not the milliseconds of the timer.
constexpr std::int64_t LongestTravel = UnclearOrders::LongestTravelMs * 1000LL;
constexpr std::int64_t ShortestPause = AskEveryMs * 1000, LongestPause = 30'000'000;

int DayOf(const COrder& order)
{
    return atoi(order.tradeDate.Format("%Y%m%d"));
}

bool IsRefused(const SentOrder::Piece& piece)
{
    return piece.answer.outcome == GXP_OUTCOME::Refused;
}

// Later than the list from which the user changed the order.
bool HasNews(const SentOrder& sent, const ListedOrders& listed)
{
    auto* record = listed.Find(sent.order.OID);
    // An order without a key can't be dated against the list and so never has news.
    return record && sent.order.orderKey && record->updated.ToKey() > sent.order.orderKey;
}

bool HasPrice(const SentOrder& sent, const ListedOrders& listed)
{
    auto* record = sent.action == AUTH_CHANGEPRICE ? listed.Find(sent.order.OID) : nullptr;
    return record && GxPIsChanged(*record, sent.action, sent.ToWire(sent.pieces.front()));
}

int TodayFor(COrder order)
{
    DealMgr()->GetOrderTDate(&order);
    return DayOf(order);
}

}

void UnclearOrders::Watch(SentOrder sent, ITSOrderRequest* givenUp)
{
    auto& watched = m_watched.emplace_back(std::move(sent), GetSteadyTime(), 0, givenUp);
    if (m_watched.size() == 1)
        SetTimer(AskTimer, AskEveryMs);
    if (auto* center = DealMgr()->GetTradeCenter()) {
        center->AddNotifyWnd(m_hWnd);
        // Must be noted before the next list comes: if the order already had the wanted price,
        // seeing that price later doesn't prove that the change was taken.
        watched.hadPrice = HasPrice(watched.sent, center->GetListed(watched.sent.order.account));
    }
    // The first question needn't wait two seconds. Posting it lets Watch return before any
    // callback can run.
    PostMessage(WM_TIMER, AskTimer);
}

UnclearOrders::Account UnclearOrders::AccountOf(const COrder& order)
{
    return { order.account, AccountKindOf(order.market) };
}

bool UnclearOrders::IsWatching(const CString& cid) const
{
    return std::ranges::any_of(m_watched, [&](auto& watched) { return watched.sent.order.CID == cid; });
}

std::vector<COrder> UnclearOrders::ListNew() const
{
    std::vector<COrder> orders;
    for (auto& watched : m_watched) {
        if (watched.sent.action == AUTH_NEWORDER)
            orders.push_back(watched.sent.order);
    }
    return orders;
}

void UnclearOrders::KeepRefused(const SentOrder& sent, std::int64_t leftAt)
{
    if (sent.action != AUTH_NEWORDER || std::ranges::none_of(sent.pieces, IsRefused))
        return;
    // leftAt serves as the present here. An entry with the same CID is replaced, so that one order
    // isn't reported twice for the same find.
    std::erase_if(m_refused, [&](auto& refused) {
        return leftAt - refused.since >= LongestTravel || refused.sent.order.CID == sent.order.CID;
    });
    m_refused.push_back({ sent, leftAt });
    if (auto* center = DealMgr()->GetTradeCenter())
        center->AddNotifyWnd(m_hWnd);
}

// At the opening a broker may refuse only after the user was told that nothing is known. Of changes only the lists
// tell: one that arrives after the next is refused though the order is changed.
void UnclearOrders::TakeLateRefusals()
{
    for (auto& watched : m_watched) {
        auto& order = watched.sent.order;
        auto service = DealMgr()->GetTSObject(order.TSID);
        bool isClientHere = service && service->FindAccount(order.account, AccountKindOf(order.market));
        if (!watched.givenUp || !isClientHere || watched.sent.action != AUTH_NEWORDER)
            continue;
        watched.sent.Take(watched.givenUp->GetAnswers());
        if (order.GetOutcome() != OrderOutcome::Unclear)
            KeepRefused(watched.sent, watched.since);
    }
    TellSettled();
}

void UnclearOrders::OnAnswered(const SentOrder& sent, std::int64_t leftAt)
{
    KeepRefused(sent, leftAt);
    auto& witness = m_witnesses[AccountOf(sent.order)];
    auto taken
        = std::ranges::find(sent.pieces, GXP_OUTCOME::Accepted, [](auto& piece) { return piece.answer.outcome; });
    // Answers may come in another order than their requests left. The witness must be the latest
    // to leave, so an earlier one doesn't replace it.
    if (sent.action != AUTH_NEWORDER || taken == sent.pieces.end() || leftAt < witness.leftAt)
        return;
    witness = { taken->cid, leftAt };
    for (auto& watched : m_watched) {
        // If the watched order left at minute 0 and the witness at minute 11 or later, the former
        // can't arrive any more. The next tick asks without waiting out the pause.
        if (AccountOf(watched.sent.order) == AccountOf(sent.order) && leftAt - watched.since >= LongestTravel)
            watched.nextAsk = 0; // its list may decide
    }
}

void UnclearOrders::Consult(const std::vector<SentOrder*>& orders)
{
    auto* center = DealMgr()->GetTradeCenter();
    std::map<CString, ListedOrders> lists; // by account
    for (auto* sent : orders) {
        auto& order = sent->order;
        if (!center || order.GetOutcome() != OrderOutcome::Unclear)
            continue;
        auto known = lists.find(order.account);
        if (known == lists.end())
            known = lists.emplace(order.account, center->GetListed(order.account)).first;
        if (sent->action == AUTH_CHANGEPRICE && !HasNews(*sent, known->second)) // it may have had this price before
            continue;
        // With false, an order that is missing here stays unclear: only OnList checks whether the
        // list is good enough to prove absence.
        sent->Compare(known->second, false);
        sent->Conclude();
    }
}

void UnclearOrders::TellSettled()
{
    std::vector<SentOrder> settled;
    std::erase_if(m_watched, [&](auto& watched) {
        bool isSettled = watched.sent.order.GetOutcome() != OrderOutcome::Unclear;
        if (isSettled)
            settled.push_back(watched.sent);
        return isSettled;
    });
    // The orders have left m_watched before anyone is told, so a callback may call Watch without
    // disturbing the loop above.
    for (auto onSettled = m_onSettled; auto& sent : settled)
        onSettled(sent);
}

void UnclearOrders::TellTaken(const CString& account, const ListedOrders& listed)
{
    std::vector<SentOrder> taken;
    std::erase_if(m_refused, [&](auto& refused) {
        auto& sent = refused.sent;
        bool isTaken = false;
        for (auto& piece : sent.pieces) {
            bool mayBeThere = sent.order.account == account && IsRefused(piece);
            auto told = mayBeThere ? listed.FindSent(piece.cid) : GXP_ORDER_ANSWER();
            if (told.outcome != GXP_OUTCOME::Accepted)
                continue;
            piece.answer = told;
            isTaken = true;
        }
        if (isTaken) {
            sent.Conclude();
            taken.push_back(sent);
        }
        // Of three pieces with two refused, a list that shows one of them has the order reported
        // now. It stays for the other and is reported again if that turns up.
        return isTaken && std::ranges::none_of(sent.pieces, IsRefused); // the others may turn up later
    });
    for (auto onSettled = m_onSettled; auto& sent : taken)
        onSettled(sent);
}

LRESULT UnclearOrders::WindowProc(UINT message, WPARAM wParam, LPARAM lParam)
{
    if (message == WM_TRADE_ORDERS_CHANGED) { // the center has asked for what was reported
        std::vector<SentOrder*> orders;
        for (auto& watched : m_watched)
            orders.push_back(&watched.sent);
        Consult(orders);
        TellSettled();
        std::set<CString> accounts;
        for (auto& refused : m_refused)
            accounts.insert(refused.sent.order.account);
        // The accounts were copied first because TellTaken erases from m_refused and calls out.
        for (auto* center = DealMgr()->GetTradeCenter(); center && !accounts.empty(); accounts.erase(accounts.begin()))
            TellTaken(*accounts.begin(), center->GetListed(*accounts.begin()));
        return 0;
    }
    if (message != WM_TIMER)
        return BrokerCalls::WindowProc(message, wParam, lParam);
    TakeLateRefusals();
    // Refused orders need no timer: they wait for the center's messages.
    if (m_watched.empty())
        KillTimer(AskTimer);
    Ask();
    return 0;
}

void UnclearOrders::Ask()
{
    auto now = GetSteadyTime();
    for (auto& watched : m_watched) {
        auto& order = watched.sent.order;
        auto account = AccountOf(order);
        auto service = DealMgr()->GetTSObject(order.TSID);
        CComPtr<ITSRequest> request;
        // One request at a time serves all watched orders of an account.
        if (now < watched.nextAsk || m_asked.contains(account) || !service
            || !GxPRequest_QueryOrders(service, &request, { .isAutomatic = 1 }))
            continue;
        // The date is taken when asking, so that a list which arrives after a change of day is
        // still judged by the day it was asked for.
        auto receive = [=, this, today = TodayFor(order)](ITSResult& list) { OnList(account, today, list); };
        if (Start(*service, request, account.first, account.second, receive))
            m_asked.insert(account);
    }
    for (auto& watched : m_watched) {
        // The pause is a tenth of the order's age within 2 to 30 seconds: 6 seconds after one
        // minute, 30 from five minutes on. If Start failed, nextAsk stays and the next tick tries
        // again.
        if (m_asked.contains(AccountOf(watched.sent.order)) && now >= watched.nextAsk)
            watched.nextAsk = now + std::clamp((now - watched.since) / 10, ShortestPause, LongestPause);
    }
}

void UnclearOrders::OnList(const Account& account, int tradeDate, ITSResult& result)
{
    // Comes before the checks, or a failed answer would block the account from being asked again.
    m_asked.erase(account);
    auto* center = DealMgr()->GetTradeCenter();
    CComPtr<ITSResultQueryOrder> listed;
    if (!center || !GxPResult_Orders(&result, &listed))
        return;
    auto& witness = m_witnesses[account];
    bool showsWitness
        = !witness.cid.IsEmpty() && std::ranges::count(listed->records, witness.cid, &GXP_ORDER_RECORD::cid);
    ListedOrders known(listed->records, center->GetFills(account.first));
    auto now = GetSteadyTime();
    std::erase_if(m_watched, [&](Watched& watched) {
        auto& sent = watched.sent;
        if (AccountOf(sent.order) != account)
            return false;
        bool isOver = witness.leftAt - watched.since >= LongestTravel;
        bool isToday = DayOf(sent.order) == tradeDate;
        if (!watched.hadPrice || isOver || HasNews(sent, known)) {
            // A missing order counts as not taken only if the list shows the witness, the witness
            // left late enough and the list is of the order's day. Without a witness leftAt is 0
            // and isOver false.
            sent.Compare(known, showsWitness && isOver && isToday);
            sent.Conclude();
        }
        // When no list will tell any more, the user must.
        return sent.order.GetOutcome() == OrderOutcome::Unclear && !isToday && now - watched.since >= LongestTravel;
    });
    // Settled orders were left in m_watched for this call. Those given up above are gone without a
    // callback.
    TellSettled();
    TellTaken(account.first, known);
}
