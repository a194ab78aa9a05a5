/*
 * Sorts lists of symbols by one quote field for add-ons. CreateRequest puts a request into the
 * service's map, the setters fill in the query, and Start makes it eligible. A timer event walks
 * the map, lets each due request build its answer and calls its listener, which fetches the text
 * with GetResult. The service's lock is held for the whole round; a request's own lock guards its
 * fields and is let go before the listener runs.
 */
#include "libs/quotes/RwCmdSvc.h"

#include "libs/quotes/RwFeed.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/TradeVolume.h"
#include "platform/xml/dom.h"

#include <cmath>
#include <map>

// The command service of the demonstration market. It knows one command, and keeps time by the market's clock.

namespace RwCmdSvr {

namespace {

// A missing quote or value gives minus infinity: such a symbol comes first in ascending order and
// last in descending order, where Sort turns the sign.
double ReadSortKey(const market::Feed& feed, const market::Symbol& symbol, int field)
{
    using namespace market;
    constexpr double AmountUnit = 10000;
    Quote quote;
    if (!feed.Read(symbol.number, feed.NowOf(symbol.number), quote) || quote.Get(field) == market::NoValue)
        return -HUGE_VAL;
    double value = quote.Get(field);
    // Scaled by the symbol's decimals, so that changes compare across symbols: 150 with 2 decimals
    // counts as 1.5.
    if (field == FieldChange)
        return value / std::pow(10, symbol.decimals);
    if (field != FieldLastVolume && field != FieldVolume)
        return value;
    // Volumes are brought to one scale: 5 with a volume unit of 1000 counts as 5000. The floor of
    // 1 keeps a unit of 0 from wiping out the volume.
    return value * (CountsMoney(symbol.type, symbol.subType) ? AmountUnit : std::max(quote.Get(FieldVolumeUnit), 1));
}

// "<Param><Data>ids;field;1 for ascending</Data></Param>" gives "<Result><ID>code.exchange,...</ID></Result>".
std::optional<std::string> Sort(const market::Feed& feed, std::string_view query)
{
    XmlDocument document;
    document.LoadText(query);
    auto data = document.GetRoot().GetFirstChild("Data").GetText();
    auto ids = data.SpanExcluding(";");
    int field = 0, isAscending = 0;
    if (std::sscanf(data.Mid(ids.GetLength()), ";%d;%d", &field, &isAscending) != 2)
        return {};

    std::vector<std::pair<double, std::string>> rows;
    auto symbols = feed.Symbols();
    rw::ForEachId(ids, [&](std::string_view id) {
        auto number = symbols->Find(id);
        if (number == market::NoSymbol)
            return;
        auto& symbol = symbols->At(number);
        // Descending order negates the key, so one ascending stable sort serves both ways and ties
        // keep the order of the list. The id's part after the last dot gives way to the exchange
        // number: "ABC.XY" on exchange 3 becomes "ABC.3".
        auto key = ReadSortKey(feed, symbol, field);
        rows.emplace_back(
            isAscending ? key : -key, symbol.id.substr(0, symbol.id.rfind('.') + 1) + std::to_string(symbol.exchange));
    });
    std::ranges::stable_sort(rows, {}, [](auto& row) { return row.first; });
    std::string order;
    for (auto& row : rows)
        order += (order.empty() ? "" : ",") + row.second;
    document.CreateRoot("Result").AddChild("ID").SetText(order);
    return document.GetXml().Std();
}

class Request;

class CommandService : public IRwCmdService {
public:
    static CommandService& Get()
    {
        static auto* service = new CommandService; // the service's thread outlives static objects
        return *service;
    }

    IRwCmdRequest* CreateRequest(IRwCmdServiceEvent* events) override;
    void Remove(unsigned long id);

private:
    void AnswerDueRequests();

    // Recursive, because a listener may create or release requests from within its callback.
    std::recursive_mutex m_running; // held while requests are answered, so that none ends under its listener
    std::map<unsigned long, std::shared_ptr<Request>> m_requests;
    unsigned long m_lastId = 0;
};

class Request final : public IRwCmdRequest {
public:
    Request(unsigned long id, IRwCmdServiceEvent& events)
        : m_id(id)
        , m_events(events)
    {
    }

    unsigned long GetID() const override { return m_id; }
    void SetMode(int mode) override { Set(m_repeats, mode == 1); }
    void SetService(const char* name) override { Set(m_service, name); }
    void SetCommand(const char* name) override { Set(m_command, name); }
    void SetParam(const char*) override { } // a sort has none
    void SetBody(const char* bytes, int length) override { Set(m_body, std::string(bytes, bytes + length)); }
    void SetInterval(int intervalMs) override { Set(m_intervalMs, intervalMs); }
    void Stop() override { Set(m_lastAnswer, std::nullopt); }
    void Cancel() override { Stop(), Set(m_result, ""); }
    void Release() override { CommandService::Get().Remove(m_id); }
    // Counts as an answer given now: a repeating request first waits a full interval, a single one
    // is answered in the next round.
    int Start() override { return Set(m_lastAnswer, rw::Feed().Now()), 1; }

    int GetResult(int index, char** text, int* length, int) override
    {
        std::lock_guard lock(m_lock);
        if (index != 0 || m_result.empty())
            return 0;
        *length = static_cast<int>(m_result.size());
        *text = new char[m_result.size() + 1];
        std::copy_n(m_result.c_str(), m_result.size() + 1, *text);
        return 1;
    }

    void AnswerWhenDue(const market::Feed& feed)
    {
        std::unique_lock lock(m_lock);
        auto now = feed.Now();
        // The distance has no sign, so a market clock that is set back doesn't stall a request:
        // with an interval of 3000 and the last answer at 10000, both 13000 and 7000 are due.
        if (!m_lastAnswer || (m_repeats && std::abs(now - *m_lastAnswer) < m_intervalMs))
            return;
        // A single request is stopped before its listener is called, so the listener can start it
        // again.
        m_lastAnswer = m_repeats ? std::optional(now) : std::nullopt;
        auto result = m_service == "FqSort" && m_command == "Sort" ? Sort(feed, m_body) : std::nullopt;
        m_result = result.value_or("");
        // The listener calls GetResult, which takes this same lock; holding on to it would
        // deadlock.
        lock.unlock();
        result ? m_events.OnResult(m_id) : m_events.OnError(m_id);
    }

private:
    template <class Member, class Value> void Set(Member& member, Value value)
    {
        std::lock_guard lock(m_lock);
        member = std::move(value);
    }

    const unsigned long m_id;
    IRwCmdServiceEvent& m_events;
    std::mutex m_lock;
    std::string m_service, m_command, m_body, m_result;
    bool m_repeats = false;
    int m_intervalMs = 0;
    std::optional<market::Moment> m_lastAnswer; // or the start; none while it is stopped
};

IRwCmdRequest* CommandService::CreateRequest(IRwCmdServiceEvent* events)
{
    if (!events)
        return nullptr;
    static std::once_flag joined;
    std::call_once(joined, [] { RwAddTimerEvent([](long, long) { Get().AnswerDueRequests(); }); });
    std::lock_guard running(m_running);
    auto request = std::make_shared<Request>(++m_lastId, *events);
    m_requests[m_lastId] = request;
    return request.get();
}

void CommandService::Remove(unsigned long id)
{
    std::lock_guard running(m_running);
    m_requests.erase(id);
}

void CommandService::AnswerDueRequests()
{
    std::lock_guard running(m_running);
    if (m_requests.empty() || !DataService::Get().IsConnected())
        return;
    auto feed = DataService::Get().SharedMarket();
    // Walks a copy: listeners may change the map meanwhile, and the copied pointers keep a request
    // alive that is released in its own callback.
    for (auto& [id, request] : std::map(m_requests))
        request->AnswerWhenDue(*feed);
}

}

}

RwCmdSvr::IRwCmdService* rwCmdSvcGetService()
{
    return &RwCmdSvr::CommandService::Get();
}
