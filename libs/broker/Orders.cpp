#include "libs/broker/Reports.h"
#include "libs/broker/Request.h"

#include "platform/text/time.h"

#include <algorithm>
#include <random>
#include <ranges>

namespace gxp {

namespace {

constexpr std::size_t LargestBatch = 100;
constexpr std::int64_t LongestSecond = 2'000'000; // with the way of the replies that tell it

int GetAccountKind(GX_DEAL deal)
{
    if (deal == GX_DEAL_STOCK || deal == GX_DEAL_EMERGING)
        return GX_ACCOUNT_STOCK;
    return deal == GX_DEAL_OVERSEAS ? GX_ACCOUNT_OVERSEAS : GX_ACCOUNT_FUTOPT;
}

class OrderRequest : public Request<ITSOrderRequest> {
public:
    OrderRequest(ITSObject* service, AUTH_OPTION action, const std::vector<GXP_ORDER>& orders, int longestConnecting)
        : Request(service, Workers::Kind::Order)
        , m_action(action)
        , m_longestConnecting(longestConnecting)
        , m_orders(orders)
    {
        auto accounts = m_service->GetAccounts();
        for (auto& order : m_orders) {
            auto account = std::ranges::find_if(accounts,
                [&](auto& known) { return order.account == known.id && known.kind == GetAccountKind(order.deal); });
            auto fault = account == accounts.end() ? UnknownAccount : CheckOrder(action, order, account->kind);
            m_answers.push_back(Refusal(fault ? fault : NotSent));
            if (!fault)
                Add(order, *account);
        }
    }

    std::vector<GXP_ORDER_ANSWER> GetAnswers() const override
    {
        std::lock_guard guard(m_lock);
        return m_answers;
    }

    int Sign() override
    {
        auto time = GetSigningTime(*m_service);
        m_signError.Empty();
        for (auto& parcel : m_parcels) {
            if (parcel.certificate.required
                && !SignText(
                    parcel.certificate, MakeSignedText(parcel.orders, time), time, parcel.signature, m_signError))
                return 0;
        }
        return 1;
    }

private:
    // What leaves in one exchange: orders of one account, in their order.
    struct Parcel {
        GXP_ACCOUNT_INFO account;
        std::shared_ptr<Session> session;
        GXP_CAINFO certificate;
        TSCARecord signature;
        std::vector<const GXP_ORDER*> orders;
        bool waits = false; // for bought legs
        bool hasLeft = false;
    };

    GXP_ORDER_ANSWER Refusal(int code) const
    {
        return { .errorCode = NumberText(code), .errorText = m_service->GetConfig()->GetErrorText(code) };
    }

    GXP_ORDER_ANSWER& AnswerTo(const GXP_ORDER* order) { return m_answers[order - m_orders.data()]; }

    auto GetBoughtLegs(const GXP_ORDER& sold) const
    {
        auto isBought = [&sold](auto& order) {
            return order.isStrategyLeg && order.side == GXP_SIDE_BUY && order.account == sold.account;
        };
        auto isOwn = [&sold, isBought](auto& order) {
            return isBought(order) && !sold.strategy.IsEmpty() && order.strategy == sold.strategy;
        };
        bool hasOwn = std::ranges::any_of(m_orders, isOwn);
        return m_orders | std::views::filter([=](auto& order) { return hasOwn ? isOwn(order) : isBought(order); });
    }

    // Of sold legs those that wait for the same bought ones, but none that opens with one that closes.
    static bool LeaveTogether(const GXP_ORDER& one, const GXP_ORDER& other)
    {
        return one.strategy == other.strategy && one.offset == other.offset;
    }

    // Where it comes first, the opening leg takes the contract that the other one is to close.
    static bool TakesFrom(const GXP_ORDER* opening, const GXP_ORDER* closing)
    {
        return opening->isStrategyLeg && opening->offset != GX_OFFSET_CLOSE && closing->offset == GX_OFFSET_CLOSE
            && opening->account == closing->account && opening->side == closing->side
            && opening->heldAs == closing->heldAs;
    }

    static bool MustFollow(const Parcel& later, const Parcel& earlier)
    {
        return std::ranges::find_first_of(later.orders, earlier.orders, TakesFrom) != later.orders.end();
    }

    void Add(GXP_ORDER& order, const AccInfo& account)
    {
        bool isSoldLeg = m_action == AUTH_NEWORDER && order.isStrategyLeg && order.side == GXP_SIDE_SELL;
        bool waits = isSoldLeg && !GetBoughtLegs(order).empty();
        if (!order.tradeDate)
            order.tradeDate = m_service->GetTDate(DateTypeOfAccount(account.kind)).value_or(GXP_TDATE {}).date;
        auto parcel = std::ranges::find_if(m_parcels, [&](auto& other) {
            return CanBatch(m_action, order) && CanBatch(m_action, *other.orders.front())
                && other.orders.size() < LargestBatch && other.account.account == order.account
                && other.account.accountKind == account.kind && other.waits == waits
                && (!waits || LeaveTogether(*other.orders.front(), order));
        });
        if (parcel == m_parcels.end()) {
            GXP_ACCOUNT_INFO identity(account, order.source.IsEmpty() ? "5" : order.source.GetString());
            parcel = m_parcels.insert(parcel, { identity, m_service->FindSession(account.uid) });
            parcel->waits = waits;
            m_service->GetCAInfo(account.kind, parcel->certificate, account.uid);
        }
        parcel->orders.push_back(&order);
    }

    bool Prepare() override
    {
        auto lacksSignature = [](auto& parcel) { return parcel.certificate.required && parcel.signature[0].IsEmpty(); };
        if (std::ranges::none_of(m_parcels, lacksSignature))
            return true;
        for (auto& parcel : m_parcels)
            Tell(parcel, Refusal(NotSigned));
        return false;
    }

    void Tell(const Parcel& parcel, const GXP_ORDER_ANSWER& answer)
    {
        for (auto* order : parcel.orders)
            AnswerTo(order) = answer;
    }

    // Each parcel leaves at once: none waits for the answer to another, but the sold legs of a strategy for its bought
    // ones.
    bool Leave() override { return SendReady(nullptr); }

    // What needn't wait any more, and the first of it over the wire that is open. False when the service has stopped.
    bool SendReady(Wire* openWire)
    {
        std::vector<const Parcel*> ready;
        for (auto& parcel : m_parcels) {
            auto mustFollow = [&](auto* other) { return MustFollow(parcel, *other); };
            if (!parcel.hasLeft && MayLeave(parcel) && std::ranges::none_of(ready, mustFollow)) {
                parcel.hasLeft = true;
                ready.push_back(&parcel);
            }
        }
        m_parcelsLeft = ready.size();
        if (ready.empty())
            return End(new Result), true;
        for (auto* parcel : ready | std::views::drop(openWire ? 1 : 0)) {
            auto send = [self = CComPtr<OrderRequest>(this), parcel](Wire& wire) { self->SendNext(wire, *parcel); };
            if (!m_service->Push(Workers::Kind::Order, send))
                return false;
        }
        if (openWire)
            SendNext(*openWire, *ready.front());
        return true;
    }

    void SendNext(Wire& wire, const Parcel& parcel)
    {
        Send(wire, parcel);
        if (--m_parcelsLeft == 0 && !SendReady(&wire))
            Cancel();
    }

    // Without the bought legs the sold ones could cost any amount.
    bool MayLeave(const Parcel& parcel)
    {
        auto isTaken = [this](auto& order) { return AnswerTo(&order).outcome == GXP_OUTCOME::Accepted; };
        return !parcel.waits || std::ranges::all_of(GetBoughtLegs(*parcel.orders.front()), isTaken);
    }

    void Work(Wire&, Result&) override { }

    void Send(Wire& wire, const Parcel& parcel)
    {
        bool maySend = m_service->SpeakFor(wire, parcel.session);
        {
            std::lock_guard guard(m_lock);
            if (IsCancelled())
                return;
            Tell(parcel, maySend ? GXP_ORDER_ANSWER { GXP_OUTCOME::Unclear } : Refusal(GXP_NOT_LOGGED_IN));
        }
        if (!maySend)
            return;
        auto call = MakeOrderCall(m_action, parcel.orders, parcel.account.accountKind);
        Reply reply;
        auto age = m_service->RunWithPassword(wire, reply, call.market, call.command, parcel.account, call.rows,
            &parcel.signature, { .connecting = m_longestConnecting });
        if (age >= LongestSecond && m_action == AUTH_NEWORDER && ShowsTimeOf(reply, wire, *parcel.session))
            age = 0;
        std::vector<GXP_ORDER_ANSWER> answers;
        for (std::unique_lock guard(m_lock); auto* order : parcel.orders) {
            answers.push_back(Judge(*order, reply, answers.size(), age));
            if (MayComeLater(answers.back()))
                m_service->NoteMissingAnswer(*order);
            if (!IsCancelled() || answers.back().outcome == GXP_OUTCOME::Refused) // else only the lists hear of it
                AnswerTo(order) = answers.back();
        }
        ShowAccepted(parcel, answers);
        m_service->Heed(wire, *parcel.session, reply);
    }

    // New ones are shown at once; the lists look for them, whether or not a report comes.
    void ShowAccepted(const Parcel& parcel, const std::vector<GXP_ORDER_ANSWER>& answers) const
    {
        for (std::size_t i = 0; i < answers.size() && !parcel.session->hasEnded; ++i) {
            auto& order = *parcel.orders[i];
            auto& answer = answers[i];
            if (answer.outcome != GXP_OUTCOME::Accepted)
                continue;
            std::deque<GXP_ORDER_RECORD> accepted;
            if (m_action == AUTH_NEWORDER && !answer.oid.IsEmpty() && !order.isByAmount)
                accepted.push_back(RecordOf(order, answer));
            AddOrder(m_service->GetTSID(), parcel.account,
                { order.tradeType, answer.oid.IsEmpty() ? order.oid : answer.oid, answer.orderNo, order.symbol,
                    order.symbol2 },
                std::move(accepted));
        }
    }

    GXP_ORDER_RECORD RecordOf(const GXP_ORDER& order, const GXP_ORDER_ANSWER& answer) const
    {
        GXP_ORDER_RECORD record;
        static_cast<GXP_DEAL_RECORD&>(record) = order;
        record.oid = answer.oid;
        record.orderNo = answer.orderNo;
        record.tradeDate = answer.tradeDate ? answer.tradeDate : order.tradeDate;
        record.current = order.qty;
        record.actions = GXP_CAN_CANCEL;
        record.status = GXP_STATUS_ACCEPTED;
        record.isPreOrder = answer.isPreOrder;
        record.created = ReadMoment(CTime(m_service->GetServerTime()).Format("%Y%m%d %H%M%S"));
        return record;
    }

    // It stands as unclear, and stays so unless the reply is plain, and about this request.
    GXP_ORDER_ANSWER Judge(
        const GXP_ORDER& order, const Reply& reply, std::size_t place, const std::optional<std::int64_t>& age)
    {
        auto answer = AnswerTo(&order);
        auto* record = place < reply.set.Records.size() ? reply.set.Records[place].get() : nullptr;
        if (record && record->IsAnswered) {
            auto told = ReadAnswer(*record);
            if (age && !MayReadAlike(told, *age))
                return answer;
            if (told.outcome == GXP_OUTCOME::Refused || IsCredible(order, told, *record))
                answer = told;
        } else if (reply.outcome == TSRUN_FAILURE || reply.HasBrokersReason()) {
            answer = { .outcome = reply.outcome == TSRUN_FAILURE ? GXP_OUTCOME::Refused : GXP_OUTCOME::Unclear,
                .errorCode = reply.set.CodeText,
                .errorText = reply.GetMessage() };
        }
        if (answer.outcome == GXP_OUTCOME::Refused && answer.errorText.IsEmpty())
            answer.errorText = m_service->GetConfig()->GetErrorText(
                reply.outcome == TSRUN_SUCCESS ? GXP_BROKER_ERROR : reply.GetCode());
        return answer;
    }

    // Two refusals that name no order are the same word by word, as long as the broker's clock shows the same second.
    bool MayReadAlike(const GXP_ORDER_ANSWER& told, std::int64_t age) const
    {
        return m_action == AUTH_NEWORDER && told.outcome == GXP_OUTCOME::Refused && told.oid.IsEmpty()
            && age < LongestSecond;
    }

    // That clock may stand, or go in steps. Whoever has no money would else hear of no further refusal.
    static bool ShowsTimeOf(const Reply& reply, Wire& wire, const Session& session)
    {
        if (reply.set.ServerTime.IsEmpty())
            return true;
        Reply now;
        wire.RunPage(now, "check", { IdentityOf(session.uid) }, {});
        return now.set.ServerTime == reply.set.ServerTime;
    }

    // The refusal of a new order doesn't name it, so it may be another's. A cancellation that is told late is still
    // true.
    bool MayComeLater(const GXP_ORDER_ANSWER& answer) const
    {
        if (m_action == AUTH_NEWORDER)
            return answer.outcome != GXP_OUTCOME::Accepted;
        return answer.outcome == GXP_OUTCOME::Unclear && (m_action == AUTH_CHANGEQTY || m_action == AUTH_CHANGEPRICE);
    }

    // An earlier answer has the number of another order, or shows the order without the change. One that doesn't show
    // it counts only when no other can still be on its way; else the lists decide.
    bool IsCredible(const GXP_ORDER& order, const GXP_ORDER_ANSWER& told, const CResultCache& record) const
    {
        if (m_action == AUTH_NEWORDER)
            return m_service->TakeOrderNumber(order, told);
        auto shown = ReadWholeOrder(record);
        return shown ? GxPIsChanged(*shown, m_action, order) : !m_service->MissesAnswer(order);
    }

    const AUTH_OPTION m_action;
    const int m_longestConnecting;
    std::vector<GXP_ORDER> m_orders;
    std::vector<Parcel> m_parcels;
    std::atomic<std::size_t> m_parcelsLeft = 0;
    std::vector<GXP_ORDER_ANSWER> m_answers;
};

}

}

int GxPRequest_Orders(ITSObject* service, ITSOrderRequest** request, AUTH_OPTION action,
    const std::vector<GXP_ORDER>& orders, int longestConnecting)
{
    return service && !orders.empty()
        && gxp::HandOut(request, new gxp::OrderRequest(service, action, orders, longestConnecting));
}

bool GxPIsChanged(const GXP_ORDER_RECORD& shown, AUTH_OPTION action, const GXP_ORDER& change)
{
    // As the numbers were sent: 0.3 less 0.1 isn't quite 0.2.
    auto isSame = [](double one, double other) { return gxp::NumberText(one) == gxp::NumberText(other); };
    if (action == AUTH_CHANGEQTY)
        return isSame(shown.current, change.newQty);
    if (action == AUTH_CHANGEPRICE) {
        bool isLimit = change.priceType == GX_PT_LIMIT || change.priceType == GX_PT_LONGVALID;
        return shown.priceType == change.priceType && (!isLimit || isSame(shown.price, change.price));
    }
    if (shown.cancelled <= 0 || shown.current > shown.filled)
        return false;
    // An earlier reduction and fills of the rest are no cancellation. Where nothing tells what happened, the quantity
    // does.
    constexpr int Cancelled = 4;
    if (!shown.events.empty())
        return std::ranges::count(shown.events, Cancelled, &GXP_ORDER_EVENT::action) > 0;
    return change.current == 0 || (shown.current < change.current && !isSame(shown.current, change.current));
}

CString GxPNewClientOrderID()
{
    static const auto run = FormatText("%08X%04X", std::random_device()(), std::random_device()() & 0xFFFF);
    static std::atomic<unsigned> last = 0;
    return FormatText("%s%06u", run, ++last);
}
