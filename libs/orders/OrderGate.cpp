/*
 * Takes orders and changes of orders from the program's forms, checks them, asks the user where
 * needed, signs and sends them, and tells the outcome. Send copies the caller's orders into a
 * Batch that lives on its stack; Run leads it through Judge, Split, Confirm and TransmitInTurn,
 * and the results are written back to the caller's objects. Waits and dialogs let messages
 * through, so other sends and timers can run in between: the stage of the batch decides who takes
 * the answers and tells them. Approve makes the same checks beforehand for an order that waits for
 * a price. Changes under way, used names, outcomes and unclear orders are kept in the gate across
 * sends.
 */
#include "libs/orders/OrderGate.h"

#include "libs/orders/forms/OrderDialogs.h"
#include "libs/orders/HeldContract.h"
#include "libs/orders/InputPause.h"
#include "libs/orders/MissedMarket.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/PriceSteps.h"
#include "libs/orders/SafetyLimits.h"
#include "libs/orders/SendPress.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeCenter.h"
#include "libs/orders/TradeFormatUtil.h"
#include "libs/orders/TradeSymbols.h"
#include "libs/orders/TradeTexts.h"
#include "libs/orders/TradeUtility.h"
#include "libs/orders/TradingHours.h"
#include "libs/program/Common.h"
#include "libs/quotes/PriceAge.h"
#include "platform/base/clock.h"
#include "platform/win/hand.h"
#include "platform/win/modal.h"

#include <ranges>

namespace text = trade_text;
using text::Text;

namespace {

// What the user agrees to beside the order itself.
struct OrderTerms {
    CString account;
    CTime tradeDate;
    bool isReservation = false;
    // Filled for new orders and price changes; for other actions it stays ORDER_VALID.
    ORDER_CHECK_ERROR fault = ORDER_VALID;
    double openQty = 0; // that a reduction starts from

    // Confirm compares the terms from before and after a question with this, so a member added
    // here makes a change of it a reason to ask again.
    bool operator==(const OrderTerms&) const = default;
};

// Fills only what matters to the action and leaves the rest at its defaults, so that the rest
// can't cause another question. A reduction, for example, compares only the account and the open
// quantity, which a fill lowers while the user reads.
OrderTerms TermsToConfirm(const COrder& order, CStockKey* key, AUTH_OPTION action)
{
    OrderTerms terms { .account = DescribeAccount(order) };
    if (action == AUTH_CHANGEQTY)
        terms.openQty = order.GetOpenQty();
    if (action == AUTH_NEWORDER || action == AUTH_CHANGEPRICE)
        terms.fault = order.IsValid(key);
    if (action == AUTH_NEWORDER) {
        terms.tradeDate = order.tradeDate;
        terms.isReservation = !IsMarketOpen(order);
    }
    return terms;
}

}

// Copies, taken before any dialog: what is shown and what is sent are the same.
struct OrderGate::Batch {
    // Only moves forward. Code that runs from a timer looks here first, so that the answers are
    // taken once and told once.
    enum Stage {
        Open, // being checked, or on its way
        Answered, // each order has its outcome; also where the call has failed
        Told, // to the user, who may still be reading it
    };

    Request request;
    // `faulty` and the keys of `remarks` are addresses of these elements, so none may be added or
    // removed once the checks have begun.
    std::vector<COrder> orders;
    const COrder* faulty = nullptr; // the one that keeps the others from being sent
    CComPtr<ITSObject> service;
    // The highest serial among the users of the orders, noted at the first check; a different one
    // later means that somebody has signed in anew.
    int loginSerial = 0;
    std::map<CString, StockStanding> standings;
    std::optional<std::int64_t> standingsAt; // when the broker was asked for them
    std::vector<CString> warnings;
    std::map<const COrder*, CString> remarks; // each beside its order
    bool isAsked = false; // whatever the settings: one of the orders waits now, or counts in lots
    // Runs parallel to `orders`: the entry at i was made from the order at i, and Renew and
    // TakeAnswers rely on that.
    std::vector<SentOrder> sent;
    CComPtr<ITSOrderRequest> givenUp; // its answer may still come
    // Steady time in microseconds, set just before the request is called.
    std::int64_t leftAt = 0;
    Stage stage = Open;
    bool isLate = false; // the user does something else by now
    bool isSettled = false; // while he read the outcome
    std::function<void()> tell;
    std::shared_ptr<COutcomeDialog> told; // beside what he does

    bool IsNew() const { return request.action == AUTH_NEWORDER; }
    bool IsChange() const { return request.action == AUTH_CHANGEQTY || request.action == AUTH_CHANGEPRICE; }
    // An unclear change may be made again; a new order that is unclear still awaits its answer.
    bool AllowsTwin() const
    {
        bool isUnclear = std::ranges::count(orders, OrderOutcome::Unclear, &COrder::GetOutcome) > 0;
        return stage == Told && (!IsNew() || !isUnclear);
    }
    bool IsSameLogin() const { return service->IsLoggedIn() && FindLoginSerial() == loginSerial; }
    // Only the logins of those who order count.
    int FindLoginSerial() const
    {
        // Needs at least one order, since the maximum of an empty range is undefined; Send turns
        // empty lists away before it makes a batch.
        auto serialOf = [this](const COrder& order) { return service->GetLoginSerial(order.userId); };
        return std::ranges::max(orders | std::views::transform(serialOf));
    }
    CWnd* GetOwner() const { return ::IsWindow(request.owner) ? CWnd::FromHandle(request.owner) : nullptr; }
    std::vector<OrderTerms> GetTerms(const std::vector<PooledKey>& keys) const
    {
        // Expects one key for each order, in the same sequence.
        std::vector<OrderTerms> terms;
        std::ranges::transform(orders, keys, std::back_inserter(terms),
            [&](auto& order, auto& key) { return TermsToConfirm(order, key.Get(), request.action); });
        return terms;
    }
    // What was asked about keeps its names and pieces.
    void Renew()
    {
        // Judge works on `orders`, while the names given by Split stand only in `sent`. So the
        // newly judged order is taken over, and the names are put back into it; the pieces and the
        // remark aren't touched.
        for (std::size_t i = 0; i < sent.size(); ++i) {
            auto order = orders[i];
            for (auto name : { &COrder::CID, &COrder::OID, &COrder::orderNo, &COrder::brokerOrderNo })
                order.*name = sent[i].order.*name;
            sent[i].order = std::move(order);
        }
    }
};

namespace {

constexpr int PauseSeconds = 1; // then the user may cancel or order something else

// Looks now and then, whatever loop runs, until it has happened.
class Lookout : public CWnd {
public:
    explicit Lookout(std::function<bool()> hasHappened)
        : m_hasHappened(std::move(hasHappened))
    {
        constexpr UINT LookEveryMs = 100;
        // A timer message needs a window to go to. This one is never shown, and whichever message
        // loop is running, also that of a modal dialog, delivers to it.
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        SetTimer(1, LookEveryMs);
    }
    ~Lookout() override { DestroyWindow(); }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // The timer goes on until the function returns true. A function that opens a dialog can be
        // called again before it has returned, so it must guard itself against a second run.
        if (message == WM_TIMER && m_hasHappened())
            KillTimer(wParam);
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::function<bool()> m_hasHappened;
};

// Checks what the broker needs for a change: a number by which it finds the order, and a new value
// that makes sense.
Verdict CheckChange(const COrder& order, AUTH_OPTION action)
{
    if (order.OID.IsEmpty() && order.orderNo.IsEmpty())
        return Text(text::NotChangeable);
    if (action == AUTH_CHANGEQTY) {
        auto filled = order.GetFilledQty();
        // The new quantity includes the fills. With 10 ordered, 3 filled and 7 open, 3 to 9 are
        // taken: 3 gives up all that is open, 10 would change nothing, and 2 is less than what is
        // already filled.
        bool isLess = order.newQty >= filled && order.newQty < filled + order.GetOpenQty();
        if (!isLess || !IsInWholeUnits(order, order.newQty))
            return Text(text::WrongNewQty);
    }
    // Of the faults that CheckComplete reports, only a missing price stops a change of price.
    if (action == AUTH_CHANGEPRICE && order.CheckComplete() == ORDER_NO_PRICE)
        return Text(text::NoPrice);
    return Verdict::Valid();
}

// The same for a twin, and for no other order.
CString Describe(const COrderArray& orders, AUTH_OPTION action)
{
    CString text;
    // Enumerations, integers and prices all go through double, so one format serves them; the
    // blank in front keeps neighbours such as 1 and 12 from running together.
    auto add = [&](auto... choices) { (text.AppendFormat(" %.15g", static_cast<double>(choices)), ...); };
    for (auto* order : orders) {
        for (auto& part : { order->bucketKey, order->account, order->OID, order->orderNo })
            text += part + " ";
        text += order->symbol + "/" + order->leg2.symbol;
        add(action, order->side, order->leg1Side, order->leg2.side, order->tradeType, order->orderType,
            order->offsetType, order->timeInForce, order->tradingPeriod, order->amountMode, order->costCurrency,
            order->priceType);
        // A price left over in an order without a limit doesn't count, so two market orders are
        // twins whatever their price fields hold. For a change of quantity it is the new quantity
        // that tells two requests apart.
        add(order->HasLimitPrice() ? order->price : 0, action == AUTH_CHANGEQTY ? order->newQty : order->GetQty());
        text += "|";
    }
    return text;
}

// For the question that follows, which shows the new terms.
std::vector<CString> DescribeChanges(
    const std::vector<OrderTerms>& asked, const std::vector<OrderTerms>& now, const std::vector<COrder>& orders)
{
    // The first line says why the question comes again; it stands alone when a change has no line
    // of its own, such as a new open quantity.
    std::vector lines { Text(text::AskedAgain) };
    auto add = [&](const CString& line) {
        // Several orders often change in the same way, for example when the market opens for all
        // of them; the line then appears once.
        if (!std::ranges::count(lines, line))
            lines.push_back(line);
    };
    for (std::size_t i = 0; i < now.size(); ++i) {
        if (now[i].tradeDate != asked[i].tradeDate)
            add(Text(text::NewTradeDate, now[i].tradeDate.Format("%Y/%m/%d")));
        if (asked[i].isReservation && !now[i].isReservation)
            add(Text(text::WaitsNoMore));
        // A fault that has gone is not mentioned, though it does count as a change of terms.
        if (now[i].fault != asked[i].fault && now[i].fault != ORDER_VALID)
            add(COrderUtil::OrderCheckErrorString(now[i].fault, orders[i]));
    }
    return lines;
}

UnreadResult DescribeResult(const COrder& order, CTime time)
{
    auto text = CTradeFormatUtil::FormatOrder(order) + "  （" + time.Format("%m/%d %H:%M:%S");
    for (auto& part : { order.result.GetStatusText(), order.result.GetErrorText() })
        text += part.IsEmpty() ? part : " " + part;
    // Keeps each result on a single line, whatever the status and error texts contain.
    text.Replace("\n", " ");
    return { order.TSID, order.account, AccountKindOf(order.market), text + "）" };
}

// A count and not a flag, because a second order can be sent from a message loop while the first
// still waits.
int theSendings = 0;

// Lowers the count however Send is left.
struct Sending {
    Sending() { ++theSendings; }
    ~Sending() { --theSendings; }
};

}

OrderGate::OrderGate(CDealMgr& deals)
    : m_deals(deals)
    , m_unclear([this](const SentOrder& sent) { OnSettled(sent); })
{
}

// Works on copies and writes them back at up to two moments: when the outcome is known, and again
// if an unclear one was settled while the user read it. The caller's orders must live until this
// returns.
OrderGate::Sent OrderGate::Send(const COrderArray& orders, const Request& request)
{
    std::vector<COrder*> originals(orders.begin(), orders.end());
    if (originals.empty() || std::ranges::count(originals, nullptr))
        return {};
    Batch batch { request };
    // The same window, view and content make a twin, which is how a second click differs from a
    // second order.
    Twin sending(request.owner, request.view, Describe(orders, request.action));
    if (!request.isUnattended) {
        if (SendPress::IsSecond() || IsTwinAwaited(sending))
            return RefuseRepeated(originals, batch);
        // Holds the address of a local, so the entry must be gone before this returns. An earlier
        // batch that allows a twin has its entry replaced here.
        m_sending[sending] = &batch;
    }
    Sending isSending;
    for (auto* order : originals)
        batch.orders.push_back(*order);
    // Also used when nothing was sent, since the checks fill in members such as the service and
    // the reason for a refusal.
    auto writeBack = [&] {
        for (std::size_t i = 0; i < originals.size(); ++i)
            *originals[i] = batch.orders[i];
    };
    auto isAllRefused = [&] {
        return std::ranges::count(batch.orders, OrderOutcome::Refused, &COrder::GetOutcome) == std::ssize(originals);
    };
    // The stage is set before any dialog opens, so a timer that fires under it doesn't tell the
    // outcome again. The caller's orders are written first and so already carry their results
    // while the dialog stands.
    batch.tell = [&] {
        batch.stage = Batch::Told;
        writeBack();
        if (!request.isUnattended)
            SendPress::NoteAnswered();
        Tell(batch);
    };
    Run(batch);
    // Looked at before tell() below, whose dialog would itself bring presses.
    bool wasAwaited = !HasPressedSince(batch.leftAt);
    // Still open means that nothing was sent: the checks have stopped it or the user has declined,
    // and there is no outcome to tell.
    if (batch.stage == Batch::Open) {
        writeBack();
    } else if (batch.stage == Batch::Answered) {
        batch.tell();
    } else if (batch.told) { // it may be settled since
        batch.isSettled = batch.told->IsSettled();
        batch.orders = batch.told->GetOrders();
    }
    if (batch.isSettled)
        writeBack();
    // A twin that was let through may have put its own batch under this key; that entry is for the
    // twin to remove.
    if (auto own = m_sending.find(sending); own != m_sending.end() && own->second == &batch)
        m_sending.erase(own);
    // Counts as sent once there are answers, unless each order was refused; a batch with one
    // accepted or unclear order is a sent one.
    return { batch.stage != Batch::Open && !isAllRefused(), wasAwaited };
}

OrderGate::Sent OrderGate::RefuseRepeated(const std::vector<COrder*>& orders, const Batch& batch)
{
    // The earlier batch goes on untouched. Of the new one only the request is used here, since its
    // orders have not been copied yet.
    for (auto* order : orders)
        order->result.Withhold(Text(text::StillSending), false);
    if (batch.IsChange()) // a change is never just a second click: the user hears of it
        qoShowMessageStr(batch.GetOwner(), Text(text::StillSending), MB_OK | MB_ICONWARNING);
    return {};
}

bool OrderGate::IsTwinAwaited(const Twin& twin) const
{
    // Entries belong to calls of Send that have not returned, so the batch found here still
    // exists.
    auto earlier = m_sending.find(twin);
    return earlier != m_sending.end() && !earlier->second->AllowsTwin();
}

// Makes sure, while the user is there, that the order could be sent later without him. The
// caller's order is changed only when everything has succeeded.
bool OrderGate::Approve(COrder& order, const CString& condition, double touchPrice, const Request& request)
{
    Batch batch { request, { order } };
    // Runs once before the question and once after it, as login, limits or market may have changed
    // meanwhile. Judge empties the warnings, so those of the request are added after it.
    auto judge = [&] {
        auto verdict = Judge(batch);
        // Rebuilt at each run from the order as it was just judged, in one piece; the condition
        // and touch price set further down serve only the question.
        batch.sent = { { batch.orders.front(), AUTH_NEWORDER, { order.GetQty() } } };
        CComPtr<ITSOrderRequest> trial; // goes with its signature, which would be outdated when the price comes
        if (verdict.IsValid())
            verdict = MakeSignedRequest(batch, trial);
        if (verdict.IsValid()
            && !batch.service->RequirePassword(*batch.service->FindAccount(order.account, AccountKindOf(order.market))))
            verdict = batch.service->GetConfig()->GetErrorText(GXP_PASSWORD_REFUSED);
        if (!verdict.IsValid())
            qoShowMessageStr(batch.GetOwner(), verdict.GetReason(), MB_OK | MB_ICONWARNING);
        for (auto& warning : { request.warning, DescribeLateTouch(order) }) {
            if (!warning.IsEmpty())
                batch.warnings.push_back(warning);
        }
        return verdict.IsValid();
    };
    if (!judge())
        return false;
    auto allDay = FindSymbol(FindAllDayTwin(order.symbol));
    // The symbol has a twin that trades all day, and the market of the order itself is closed now.
    bool missesNight = allDay && !IsMarketOpen(batch.orders.front()); // while the user may think that it watches
    // Without warnings an order that the user has already confirmed passes with no second
    // question.
    if (request.confirmation != ConfirmedAlready || !batch.warnings.empty() || missesNight) {
        batch.sent.front().condition = condition;
        batch.sent.front().touchPrice = touchPrice;
        batch.warnings.push_back(Text(text::TouchWaits));
        if (allDay)
            batch.warnings.push_back(Text(text::TouchByDay, CString(allDay->name)));
        if (!ConfirmOrders(batch.sent, batch.warnings, batch.GetOwner()) || !judge())
            return false;
    }
    order = batch.orders.front(); // now it names its service
    // CheckLimits reads this when the order leaves unattended, and does not apply the limits
    // again.
    order.state |= ORDER_ISAPPROVED;
    // Kept so that a later check can notice when the symbol's name has passed on to another
    // contract.
    order.lastDay = order.FindLastDay();
    return true;
}

bool OrderGate::IsSending()
{
    return theSendings > 0;
}

bool OrderGate::IsAnyOutcomeUnread()
{
    // Returning FALSE ends the enumeration, which then returns FALSE itself; the negation below
    // turns this into "one was found". Windows that aren't outcome dialogs fail the cast.
    auto isOther = [](HWND window, LPARAM) -> BOOL {
        return !IsWindowVisible(window) || !dynamic_cast<COutcomeDialog*>(CWnd::FromHandle(window));
    };
    return !EnumThreadWindows(GetCurrentThreadId(), isOther, 0);
}

void OrderGate::Run(Batch& batch)
{
    // Before the checks, whose refusals are written into these results.
    for (auto& order : batch.orders)
        order.result.Begin(batch.request.action);
    // The sequence matters: Split works on checked orders, and Asks must come after it because an
    // order in several pieces is a reason to ask.
    auto verdict = Judge(batch);
    if (verdict.IsValid())
        verdict = Split(batch);
    // When Confirm returns false the user has declined, and nothing more is said. When a new check
    // has failed it returns true with an invalid verdict, which reaches Stop below.
    if (verdict.IsValid() && Asks(batch) && !Confirm(batch, verdict))
        return;
    if (verdict.IsValid())
        verdict = TransmitInTurn(batch);
    if (!verdict.IsValid())
        Stop(batch, verdict.GetReason());
}

void OrderGate::Stop(Batch& batch, CString reason)
{
    // The result keeps only the first line of the reason, as the rest names orders. If one order
    // is at fault, only that one is marked so; without one, all are.
    for (auto& order : batch.orders)
        order.result.Withhold(reason.SpanExcluding("\n"), !batch.faulty || &order == batch.faulty);
    if (!batch.request.isUnattended) {
        qoShowMessageStr(batch.GetOwner(), reason, MB_OK | MB_ICONWARNING);
        return;
    }
    for (auto& order : batch.orders) { // the user may be away: each is named
        // An order that the reason already names, as Check does within a batch, isn't listed
        // twice.
        if (auto text = CTradeFormatUtil::FormatOrder(order); reason.Find(text) < 0)
            reason += "\n\n" + text;
    }
    if (auto& occasion = batch.request.occasion; !occasion.IsEmpty())
        reason = Text(text::TouchCondition) + "：" + occasion + "\n\n" + reason;
    std::vector<UnreadResult> results;
    for (auto& order : batch.orders)
        results.push_back(DescribeResult(order, CTradeUtility::GetBrokerTime(order.TSID)));
    m_stopped.Show(batch.GetOwner(), reason, MB_OK | MB_ICONWARNING, std::move(results));
}

Verdict OrderGate::Judge(Batch& batch)
{
    // Each round collects its warnings anew, so one whose cause has gone isn't shown again.
    batch.warnings.clear();
    auto verdict = Check(batch);
    return verdict.IsValid() ? CheckLimits(batch) : verdict;
}

Verdict OrderGate::Check(Batch& batch)
{
    // The first round chooses the service by the first order and notes the login; later rounds
    // insist on the same login, since accounts and permissions may differ after a new one.
    bool isFirst = !batch.service;
    if (isFirst) {
        batch.service = m_deals.GetTSObject(batch.orders.front().TSID);
        if (!batch.service || !batch.service->IsLoggedIn())
            return Text(text::NotLoggedIn);
    } else if (!batch.IsSameLogin()) {
        return Text(text::LoginEnded);
    }
    for (auto& order : batch.orders) {
        auto verdict = CheckOrder(batch, order);
        if (verdict.IsValid())
            continue;
        // Stops at the first faulty order, so none of the batch is sent.
        batch.faulty = &order;
        auto named = batch.orders.size() > 1 ? "\n\n" + CTradeFormatUtil::FormatOrder(order) : CString();
        return verdict.GetReason() + named;
    }
    // After the loop, because the serial is looked up by userId and SetAccount has run for each
    // order by then. A failed first check ends the batch, so later rounds find the serial set.
    if (isFirst)
        batch.loginSerial = batch.FindLoginSerial();
    if (!batch.IsNew())
        return Verdict::Valid();
    for (auto& warning :
        { DescribeMissedLegs(batch.orders), DescribeUnseenLegs(batch.orders), DescribeWaitingLegs(batch.orders) }) {
        if (!warning.IsEmpty())
            batch.warnings.push_back(warning);
    }
    return Verdict::Valid();
}

Verdict OrderGate::CheckOrder(Batch& batch, COrder& order)
{
    // Such an order may already stand at the broker, and sending it again could double it.
    if (batch.IsNew() && order.GetOutcome() == OrderOutcome::Unclear)
        return Text(text::StillUnclear);
    if (order.account.IsEmpty())
        return Text(text::NoAccount);
    auto tsid = batch.service->GetTSID();
    auto account = batch.service->FindAccount(order.account, AccountKindOf(order.market));
    // One request goes to one service, so an order that names a different one than the first can't
    // come along.
    if (!account || (!order.TSID.IsEmpty() && order.TSID != tsid))
        return Text(text::UnknownAccount, order.account);
    order.TSID = tsid;
    order.SetAccount(*account);
    // Cancelling or reducing isn't stopped here for an ended contract, as neither asks the market
    // for anything new.
    bool needsMarket = batch.IsNew() || batch.request.action == AUTH_CHANGEPRICE;
    if (needsMarket && HasContractEnded(order, PooledKey(COrderUtil::GetQuoteSymbol(order)).Get()))
        return COrderUtil::OrderCheckErrorString(ORDER_CONTRACT_ENDED, order.symbol);
    if (!batch.IsNew()) {
        // The order may have been filled since the form was opened. Nothing open is only concluded
        // when the trade center knows the order; otherwise the form's own figures go on to
        // CheckChange.
        bool isKnown = m_deals.GetTradeCenter()->TakeFills(order);
        if (batch.request.action == AUTH_CHANGEQTY && isKnown && order.GetOpenQty() <= 0)
            return Text(text::NothingOpen);
        return CheckChange(order, batch.request.action);
    }

    // Without live quotes the price becomes 0, which is none, and one from an earlier day doesn't
    // stay in the order.
    if (order.priceType == GX_PT_REFERENCE) // that of its day, for a row of a bucket too
        order.price = AreQuotesLive() ? COrderUtil::GetTypePrice(order, PooledKey(order.symbol).Get()).value_or(0) : 0;
    // Must be read before the next call, which sets the date anew. A time of 0 means that the
    // order wasn't prepared for a day. As the new date stays in the order, the next round reports
    // it only if it has moved again.
    auto prepared = order.tradeDate;
    m_deals.GetOrderTDate(&order);
    if (prepared.GetTime() && prepared != order.tradeDate)
        (batch.orders.size() > 1 ? batch.remarks[&order] : batch.warnings.emplace_back()) = DescribeOldPrice(order);
    if (order.state & ORDER_SUSPENDED)
        return Text(text::Suspended);
    if (auto fault = order.CheckComplete(); fault != ORDER_VALID) // the others are the user's to overrule
        return COrderUtil::OrderCheckErrorString(fault, order);
    // Must come before the flags are cleared below. An order that would wait because its market is
    // closed needs a question, unless ORDER_PREORDER shows that the user knows. One such order
    // makes the whole batch ask.
    batch.isAsked |= (order.state & ORDER_ISASKED) || (!(order.state & ORDER_PREORDER) && !IsMarketOpen(order));
    order.state &= ~(ORDER_PREORDER | ORDER_ISASKED);
    return Verdict::Valid();
}

void OrderGate::AskStandings(Batch& batch, const CTradeSafeSetting& limits)
{
    constexpr int WarningSeconds = 2, LimitSeconds = 5; // without an answer a warning says so, and a limit stops
    constexpr std::int64_t LongestAge = 60'000'000; // of an answer, while the user reads
    // Steady time counts microseconds, so this is one minute: standings asked for 40 seconds ago
    // serve again, those of 70 seconds ago are fetched anew. Confirm judges after each question
    // and would otherwise wait for the broker each time.
    if (batch.standingsAt && GetSteadyTime() - *batch.standingsAt < LongestAge)
        return;
    std::vector<COrder> orders;
    std::ranges::copy_if(batch.orders, std::back_inserter(orders),
        [&](auto& order) { return batch.IsNew() && NeedsStanding(order, limits); });
    if (orders.empty())
        return;
    InputPause pause(batch.GetOwner());
    bool isLimit = limits.StockFlags & CTradeSafeSetting::BarDayTradeKinds;
    batch.standings = StockStanding::Ask(*batch.service, orders, isLimit ? LimitSeconds : WarningSeconds);
    // Noted whether or not all have answered, so a silent broker doesn't hold up each round.
    batch.standingsAt = GetSteadyTime();
}

Verdict OrderGate::CheckLimits(Batch& batch)
{
    auto isApproved = [](auto& order) { return order.state & ORDER_ISAPPROVED; };
    // One order without approval is enough for the limits to apply to the batch.
    if (batch.request.isUnattended && std::ranges::all_of(batch.orders, isApproved))
        return Verdict::Valid();
    // A copy, so clearing the warning flags below leaves the user's settings as they are.
    auto limits = m_deals.GetTradeSetting()->Safe;
    if (batch.request.isUnattended)
        limits.StockWarnFlags = 0; // nobody is shown them, and asking would hold the order up
    bool hasLimits = limits.StockFlags || limits.FutOptFlags || limits.StockWarnFlags;
    // Cancelling and reducing are not subject to limits.
    if (!hasLimits || (!batch.IsNew() && batch.request.action != AUTH_CHANGEPRICE))
        return Verdict::Valid();
    AskStandings(batch, limits);
    // Limit warnings go in front of the leg warnings that Check has left. Inserting invalidates
    // the iterator, so it is taken from each insertion: A and then B before an existing L gives A,
    // B, L.
    auto place = batch.warnings.begin();
    for (auto& order : batch.orders) {
        auto facts = OrderFacts::FromQuote(order);
        if (batch.IsNew() && NeedsStanding(order, limits)) {
            if (auto standing = batch.standings.find(order.symbol); standing != batch.standings.end())
                facts.standing = standing->second;
            for (auto& warning : FindWarnings(order, facts, limits)) {
                if (auto line = order.FormatSymbolString(1) + " " + warning; !std::ranges::count(batch.warnings, line))
                    place = std::next(batch.warnings.insert(place, line)); // what the user has asked for comes first
            }
        }
        // A change of price is tested against the price limits alone.
        auto verdict = (batch.IsNew() ? CheckSafetyLimits : CheckPriceLimits)(order, facts, limits);
        if (verdict.IsValid())
            continue;
        batch.faulty = &order;
        return Text(text::SafetyStop, verdict.GetReason(), CTradeFormatUtil::FormatOrder(order));
    }
    return Verdict::Valid();
}

Verdict OrderGate::Split(Batch& batch)
{
    for (auto& original : batch.orders) {
        auto order = original;
        // One piece with the whole quantity, unless a new order of a present user is to be
        // divided.
        std::vector quantities { order.GetQty() };
        if (batch.IsNew() && !batch.request.isUnattended)
            quantities = SplitQuantity(order, *m_deals.GetTradeSetting());
        if (std::ssize(quantities) > MostPieces) {
            batch.faulty = &original;
            return Text(text::TooManyPieces, MostPieces);
        }
        // A holder that stores its orders names them before it sends them; a name serves once.
        while (batch.IsNew() && (order.CID.IsEmpty() || !order.OID.IsEmpty() || !m_usedIds.insert(order.CID).second)) {
            // The insertion in the condition both tests the name and reserves it, so the loop ends
            // with a name that is taken from now on. If two orders of a batch carry the same name,
            // the first keeps it and the second gets a new one. An order that already has an OID
            // was sent before, so its old numbers are dropped.
            order.CID = GxPNewClientOrderID();
            order.OID = order.orderNo = order.brokerOrderNo = "";
        }
        batch.sent.emplace_back(std::move(order), batch.request.action, quantities).remark = batch.remarks[&original];
    }
    return Verdict::Valid();
}

// Three ways lead to a question: the request always wants one; it isn't confirmed yet and
// something about the batch or the settings calls for one; or a present user has warnings or
// remarks to see, even if he has confirmed already.
bool OrderGate::Asks(const Batch& batch) const
{
    auto isWanted = [&](auto& order) { return m_deals.GetTradeSetting()->IsConfirmed(order.market, order.userId); };
    auto isInPieces = [](auto& sent) { return sent.pieces.size() > 1; };
    auto hasRemark = [](auto& sent) { return !sent.remark.IsEmpty(); };
    return batch.request.confirmation == ConfirmAlways
        || (batch.request.confirmation != ConfirmedAlready
            && (batch.isAsked || AreOfSeveralClients(batch.orders) || std::ranges::any_of(batch.sent, isInPieces)
                || std::ranges::any_of(batch.orders, isWanted)))
        || (!batch.request.isUnattended && (!batch.warnings.empty() || std::ranges::any_of(batch.sent, hasRemark)));
}

// What has changed while the question stood is asked about again.
bool OrderGate::Confirm(Batch& batch, Verdict& verdict)
{
    // Repeats the question until an answer was given to terms and warnings that still hold. A
    // reservation, for example, confirmed just as the market opens comes back with the line that
    // it waits no more.
    std::set<CString> read; // warnings, each of which is asked about once
    std::vector<PooledKey> keys; // held while the question stands: the answer waits for no quote
    for (auto& order : batch.orders)
        keys.emplace_back(COrderUtil::GetQuoteSymbol(order));
    for (std::vector<CString> changes;;) {
        // Taken right before the question, so anything that moves while it stands shows up in the
        // comparison below.
        auto terms = batch.GetTerms(keys);
        auto warnings = batch.warnings;
        changes.insert(changes.end(), warnings.begin(), warnings.end());
        if (!ConfirmOrders(batch.sent, changes, batch.GetOwner()))
            return false;
        verdict = Judge(batch);
        // True does not mean agreed here: Run looks at the verdict next and stops the batch.
        if (!verdict.IsValid())
            return true;
        // Needed before another question or the sending, both of which read `sent` and not
        // `orders`.
        batch.Renew();
        read.insert(warnings.begin(), warnings.end());
        auto now = batch.GetTerms(keys);
        auto isRead = [&](auto& warning) { return read.contains(warning); };
        if (now == terms && std::ranges::all_of(batch.warnings, isRead))
            return true;
        changes = DescribeChanges(terms, now, batch.orders);
    }
}

// A change leaves when the earlier one of its order is answered: the broker keeps what arrives last.
Verdict OrderGate::TransmitInTurn(Batch& batch)
{
    // Only changes are looked up, by OID; new orders and cancellations never wait here.
    std::vector<CComPtr<ITSOrderRequest>> earlier;
    for (auto& order : batch.orders) {
        auto change = batch.IsChange() ? m_changes.find(order.OID) : m_changes.end();
        if (change == m_changes.end())
            continue;
        // One change may wait behind the one under way. With A unanswered, B waits for it, and a
        // third, C, is refused, since the sequence of B and C would be uncertain.
        if (std::exchange(change->second.isAwaited, true))
            return Text(text::StillSending);
        earlier.push_back(change->second.request);
    }
    for (auto& order : batch.orders) {
        // Before the request leaves; TakeAnswers takes it back if the broker refuses.
        if (batch.request.action == AUTH_CHANGEPRICE)
            m_deals.GetTradeCenter()->NoteNewPrice(order);
    }
    if (earlier.empty())
        return Transmit(batch);
    auto verdict = Verdict::Valid();
    bool hasBegun = false;
    // Also while a dialog, opened meanwhile, holds up the waits below.
    Lookout turn([&] {
        // Either this timer or the code after the waits transmits, whichever is first. `hasBegun`
        // is set before Transmit because that runs message loops in which the timer fires again.
        if (hasBegun || std::ranges::any_of(earlier, [](auto& request) { return request->IsBusy(); }))
            return hasBegun;
        hasBegun = true;
        verdict = Transmit(batch);
        batch.isLate = true;
        // The waits below may be held up by a dialog, so the outcome is told from here and Send
        // finds it told.
        if (batch.stage == Batch::Answered)
            batch.tell();
        return true;
    });
    // When this time has passed without an answer the change leaves all the same.
    for (auto& request : earlier)
        request->Wait(AnswerSeconds);
    if (!std::exchange(hasBegun, true))
        verdict = Transmit(batch);
    return verdict;
}

Verdict OrderGate::MakeSignedRequest(Batch& batch, CComPtr<ITSOrderRequest>& request)
{
    std::vector<GXP_ORDER> wire;
    for (auto& sent : batch.sent) {
        // Where the pieces of this order begin among the answers. A first order in 3 pieces has
        // place 0, and the next one has place 3.
        sent.place = wire.size();
        for (auto& piece : sent.pieces)
            wire.push_back(sent.ToWire(piece));
    }
    // An unattended order may leave late. Any other gives up while its user still waits.
    int longestConnecting = batch.request.isUnattended ? 0 : AnswerSeconds - 1;
    // The login is compared once more, as time may have passed since the last check while a
    // question or an earlier change was waited for.
    if (!batch.IsSameLogin()
        || !GxPRequest_Orders(batch.service, &request, batch.request.action, wire, longestConnecting))
        return Text(text::LoginEnded);
    return request->Sign() ? Verdict::Valid() : Text(text::NotSigned, request->GetSignError());
}

Verdict OrderGate::Transmit(Batch& batch)
{
    CComPtr<ITSOrderRequest> request;
    auto verdict = MakeSignedRequest(batch, request);
    // Called last, when the request is signed and could leave at once; it can still stop the
    // sending.
    if (auto& onLeaving = batch.request.onLeaving; verdict.IsValid() && onLeaving)
        verdict = onLeaving();
    if (!verdict.IsValid())
        return verdict;
    // From here on another change of the same order waits for this one. TakeAnswers removes the
    // entries, also when the call fails.
    for (auto& order : batch.orders) {
        if (batch.IsChange())
            m_changes[order.OID] = { request };
    }
    auto next = batch.request.isUnattended ? NextStep::TypesOn : batch.IsNew() ? NextStep::Waits : NextStep::GoesOn;
    // The forms receive the address of `next` and can alter how the sending window behaves before
    // Await reads it.
    for (auto& sent : batch.sent)
        m_deals.GetForms().Send(
            WM_ORDER_LEAVES, reinterpret_cast<WPARAM>(&next), reinterpret_cast<LPARAM>(&sent.order));
    for (auto& told : m_outcomes) { // before this one has left; what comes later is news
        if (batch.IsNew() && !batch.request.isUnattended)
            told->GiveWay(batch.orders);
    }
    batch.leftAt = GetSteadyTime();
    if (!batch.request.isUnattended)
        SendPress::NoteLeft();
    // If the call fails there is nothing to wait for, but TakeAnswers still gives each order its
    // outcome.
    if (request->Call() >= 0)
        Await(batch, *request, next);
    // The timer in Await may have taken the answers already.
    if (batch.stage == Batch::Open)
        TakeAnswers(batch, *request);
    return verdict;
}

// The window that has sent waits for a moment, unless its user goes on. Where he does something else by then, the
// result is told beside that.
void OrderGate::Await(Batch& batch, ITSOrderRequest& request, NextStep next)
{
    auto hasPassed = [&](int seconds) { return GetSteadyTime() - batch.leftAt >= seconds * 1'000'000LL; };
    // Holds input to the window only for a form that waits. The timer below lifts it after
    // PauseSeconds, unless a dialog stands under it.
    std::optional<InputPause> pause(std::in_place, next == NextStep::Waits ? batch.GetOwner() : nullptr);
    // Acts on the second look after the answer has come or the time is up: the first look only
    // notes it in `wasOver`. This leaves the wait below one interval, in which it normally ends by
    // itself and the answers are taken in Transmit.
    Lookout news([&, wasOver = false]() mutable {
        if (pause && hasPassed(PauseSeconds) && !pause->HasDialog())
            pause.reset();
        // Also while a dialog, opened meanwhile, holds up the wait below.
        if (!std::exchange(wasOver, !request.IsBusy() || hasPassed(AnswerSeconds)) || batch.stage != Batch::Open)
            return false;
        batch.isLate = true;
        TakeAnswers(batch, request);
        batch.tell();
        return true;
    });
    request.Wait(AnswerSeconds);
    // Late if the form goes on typing, the wait was longer than the pause, or the user has pressed
    // something since; the result is then shown beside his work.
    batch.isLate |= next == NextStep::TypesOn || hasPassed(PauseSeconds) || HasPressedSince(batch.leftAt);
}

void OrderGate::TakeAnswers(Batch& batch, ITSOrderRequest& request)
{
    // The request is given up but kept, as UnclearOrders can still learn from an answer that comes
    // later.
    if (request.IsBusy()) {
        request.Cancel();
        batch.givenUp = &request;
    }
    // Compares the request and not the OID: a later change of the same order has put its own
    // request there, and that must stay.
    std::erase_if(m_changes, [&](auto& change) { return change.second.request.p == &request; });
    auto answers = request.GetAnswers();
    for (auto& sent : batch.sent)
        sent.Take(answers);
    std::vector<SentOrder*> sentOrders;
    std::ranges::transform(batch.sent, std::back_inserter(sentOrders), [](auto& sent) { return &sent; });
    // Before OnAnswered and the copying below, so that what the lists already know is part of the
    // outcome.
    UnclearOrders::Consult(sentOrders); // the lists may have shown them while their answer was awaited
    for (std::size_t i = 0; i < batch.sent.size(); ++i) {
        auto& sent = batch.sent[i];
        m_unclear.OnAnswered(sent, batch.leftAt);
        if (sent.action == AUTH_CHANGEQTY && sent.order.GetOutcome() == OrderOutcome::Accepted)
            m_deals.GetTradeCenter()->NoteReduction(sent.order);
        if (sent.action == AUTH_CHANGEPRICE && sent.order.GetOutcome() == OrderOutcome::Refused)
            m_deals.GetTradeCenter()->DropNewPrice(sent.order);
        if (sent.action == AUTH_CHANGEPRICE && sent.order.GetOutcome() == OrderOutcome::Unclear)
            m_deals.GetTradeCenter()->Refresh(sent.order.account); // no report may come
        if (!batch.request.occasion.IsEmpty() && (sent.order.state & ORDER_PREORDER)) // it has arrived after the close
            sent.order.result.Accept(Text(text::PreOrderAccepted), Text(text::WillWait));
        // Brings the names from Split and the outcome back into the batch, from which writeBack
        // and Tell read.
        batch.orders[i] = sent.order;
    }
    // Set before the forms hear of it: if one of them lets messages through, the timer finds the
    // batch no longer open.
    batch.stage = Batch::Answered;
    for (auto& sent : batch.sent) {
        if (!batch.IsNew())
            m_deals.GetForms().Send(WM_CHANGE_ANSWERED, 0, reinterpret_cast<LPARAM>(&sent.order));
    }
}

void OrderGate::Tell(Batch& batch)
{
    // Read outcomes go, except those that a batch further up the stack still holds through `told`.
    std::erase_if(m_outcomes, [](auto& told) { return told->IsRead() && told.use_count() == 1; });
    auto outcomes = std::make_shared<COutcomeDialog>(batch.orders, batch.request.action, batch.request.occasion);
    m_outcomes.push_back(outcomes);
    auto& last = batch.orders.back();
    // Only an order that the user has entered himself sets the account offered next; an unattended
    // one doesn't move it.
    if (batch.IsNew() && !batch.request.isUnattended) {
        CDealMgr::nAccLastType = AccountKindOf(last.market);
        CDealMgr::LastTradeAccount(CDealMgr::nAccLastType) = last.account;
    }
    for (auto& sent : batch.sent) {
        if (sent.order.GetOutcome() == OrderOutcome::Unclear)
            m_unclear.Watch(sent, batch.givenUp);
    }
    if (batch.IsNew())
        Announce(batch.orders, batch.request.view);
    if (batch.service->GetConnState() != GXP_WITH_REPORTS) // no report will make the lists look again
        GetTradeHub()->PostMessage(WM_TRADE_REQUERY);
    bool hasTrouble = std::ranges::any_of(outcomes->GetOrders(), &OrderResult::HasTrouble, &COrder::result);
    if (hasTrouble)
        outcomes->Show(batch.GetOwner(), batch.isLate);
    // The dialog stays open beside the user's work, so it remains in the list, and Send asks it
    // later whether the orders were settled.
    if (hasTrouble && batch.isLate) {
        batch.told = outcomes;
        ShowOnlyTo(m_deals.GetLogins(last.TSID).GetAccounts(), last.TSID); // those who are still signed in
        return;
    }
    if (!hasTrouble || outcomes->IsRead()) // else the program ends
        std::erase(m_outcomes, outcomes);
    // The dialog was closed by now, and an unclear order may have been settled while it stood;
    // Send then writes the orders back once more.
    batch.isSettled = outcomes->IsSettled();
    batch.orders = outcomes->GetOrders();
}

// Takes the orders by value, since the receivers get pointers to them that are not const. The
// pointers end with this call, so a receiver must copy what it keeps.
void OrderGate::Announce(std::vector<COrder> orders, HWND view)
{
    COrderArray list;
    for (auto& order : orders)
        list.Add(&order);
    auto notice = orders.size() == 1 ? NoticeOrderAnswered : NoticeBatchAnswered;
    m_deals.SendNotifyWndMsg(WM_ORDER_NOTICE, notice, reinterpret_cast<LPARAM>(&list), view);
}

// Takes up the watch for an order that is still unclear from before. Orders without a name can't
// be recognised in the broker's lists, and one already watched isn't watched twice.
void OrderGate::Settle(const COrder& unclear)
{
    if (unclear.GetOutcome() != OrderOutcome::Unclear || unclear.CID.IsEmpty() || m_unclear.IsWatching(unclear.CID))
        return;
    // Keeps Split from giving a new order the name of this one.
    m_usedIds.insert(unclear.CID);
    m_unclear.Watch(SentOrder::Restore(unclear));
}

std::vector<UnreadResult> OrderGate::ListUnread() const
{
    auto unread = m_stopped.ListUnread();
    for (auto& outcomes : m_outcomes) {
        for (auto& order : outcomes->GetOrders()) {
            // Tested for each order: of a batch with one refused and two accepted orders only the
            // refused one is listed.
            if (!outcomes->IsRead() && order.result.HasTrouble())
                unread.push_back(DescribeResult(order, outcomes->GetTime()));
        }
    }
    return unread;
}

void OrderGate::PutUnreadAway()
{
    m_stopped.PutAway();
    for (auto& outcomes : m_outcomes)
        outcomes->PutAway();
}

void OrderGate::ShowOnlyTo(const std::vector<AccInfo>& accounts, const CString& service)
{
    m_stopped.ShowOnlyTo(accounts, service);
    auto isHis = [&](const COrder& order) { return HasAccount(accounts, order.account, AccountKindOf(order.market)); };
    for (auto& outcomes : m_outcomes) {
        // Without accounts nobody is signed in, and what is shown stays as it is. The first order
        // speaks for the service of its batch, as a batch has only one; a single order of the
        // user's own reveals the whole batch.
        if (auto& orders = outcomes->GetOrders(); !accounts.empty() && orders.front().TSID == service)
            outcomes->Reveal(std::ranges::any_of(orders, isHis));
    }
}

// Called by m_unclear when an unclear order has found its outcome, possibly long after Send has
// returned.
void OrderGate::OnSettled(const SentOrder& sent)
{
    GetTradeHub()->PostMessage(WM_TRADE_REQUERY);
    for (auto& outcomes : m_outcomes)
        outcomes->Follow(sent);
    // A settled change is shown by the outcomes and the lists; only new orders are announced.
    if (sent.action != AUTH_NEWORDER)
        return;
    // A copy, so the report flags and text below reach the receivers without altering the watched
    // order.
    auto order = sent.order;
    if (order.GetOutcome() == OrderOutcome::Refused) { // no report of the broker may ever tell of it
        order.m_dwOFT = OFT_ORDER | OFT_FAILED;
        order.reportName = order.result.GetStatusText() + "：" + order.result.GetErrorText();
    }
    Announce({ order }, nullptr);
}
