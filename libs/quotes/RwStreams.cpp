/*
 * Runs one background thread that hands the feed's trades, signals, service messages and clock to
 * callbacks. The functions at the end are thin entries: some set a callback, the others change
 * which symbols are followed. The thread drains a notice queue attached to the feed, looks up new
 * signals, takes m_running and calls back. Targets, subscriptions and the feed pointer are shared
 * under m_lock, which is released before a callback starts, so a callback may use these same
 * functions. Where both locks are needed, m_running comes first.
 */
#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/quotes/RwFeed.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/ServerMoment.h"
#include "platform/text/mbcs.h"

#include <atomic>
#include <cstddef>
#include <cstring>
#include <map>
#include <set>
#include <thread>

using namespace rw;

namespace {

// The one kind of callback data served here; the functions below ignore every other kind.
constexpr int SignalKind = 1;
constexpr int SignalDataKind = 26;
constexpr int SignalSeries = 24;

struct SignalKey {
    int users = 0;
    // Trading date last told; it starts at 0 so that the first look at the symbol counts as a new
    // date.
    int date = 0;
    int sent = 0; // sequence of the last record that was told
    int requests = 0; // each brings the whole day again
};

// The service's thread: once a second the time, and the trades and signals that somebody wants as they come. Callbacks
// run without any lock, so that they may call back; removing one waits for a call that runs, except from within it.
class StreamThread {
public:
    // The first call builds the object and starts its thread; later calls share it.
    static StreamThread& Get()
    {
        static StreamThread thread;
        return thread;
    }

    ~StreamThread()
    {
        // The loop tests the flag once per pass, so the join waits for the pass under way,
        // callbacks included. It must end before the members that Run uses are destroyed.
        m_isStopping = true;
        m_thread.join();
    }

    template <class Change> void Configure(Change change)
    {
        // The service's thread already holds m_running when a callback calls this, and locking it
        // twice would hang. Other threads do lock it: once they return, a callback they removed is
        // no longer running and won't be called again.
        std::unique_lock running(m_running, std::defer_lock);
        if (std::this_thread::get_id() != m_thread.get_id())
            running.lock();
        std::lock_guard lock(m_lock);
        change(m_targets);
    }

    // Users are counted by symbol: two adds and one removal leave 1, and the second removal erases
    // the entry. A removal without an add gives -1 and is erased too, so no negative count stays
    // behind. This doesn't wait for m_running, so a callback for the symbol may still be finishing
    // when a removal returns.
    void SubscribeTrades(const char* ids, bool isOn)
    {
        FollowMarket();
        auto symbols = Feed().Symbols();
        ForEachId(ids ? ids : "", [&](std::string_view id) {
            auto number = symbols->Find(id);
            if (number == market::NoSymbol)
                return;
            if (isOn)
                Feed().Subscribe(m_queue, number, 1);
            else
                Feed().Unsubscribe(m_queue, number, 1);
            std::lock_guard lock(m_lock);
            if ((m_trades[number] += isOn ? 1 : -1) <= 0)
                m_trades.erase(number);
        });
    }

    void SubscribeSignals(const char* ids, bool isOn)
    {
        FollowMarket();
        auto symbols = Feed().Symbols();
        ForEachId(ids ? ids : "", [&](std::string_view id) {
            auto number = symbols->Find(id);
            if (number == market::NoSymbol)
                return;
            std::lock_guard lock(m_lock);
            auto& key = m_signals[number];
            key.users += isOn ? 1 : -1;
            if (key.users <= 0) {
                m_signals.erase(number);
            } else if (isOn) {
                // A further user needs the day from its start, so the position goes back to 0 for
                // all users of the symbol. The higher request number makes TellSignals drop what
                // was read before this reset.
                key.sent = 0;
                ++key.requests;
            }
        });
    }

    struct Targets {
        // A set: adding the same callback twice keeps one entry, and one removal ends it.
        std::set<RwTimerEvent> timers;
        RwAlertEvent trade = nullptr;
        RwCallBackEvent signal = nullptr;
        RwMsgEvent message = nullptr;
    };

private:
    StreamThread()
        : m_market(DataService::Get().SharedMarket())
    {
        // The queue is attached before the thread starts to wait on it.
        m_market->Attach(m_queue);
        m_thread = std::thread([this] { Run(); });
    }

    void Run()
    {
        constexpr int PollMs = 200;
        ServerMoment last;
        while (!m_isStopping) {
            // The wait is bounded so that signals, clock and stop flag are looked at even when no
            // notice comes.
            auto hasNotice = m_queue.Wait(PollMs);
            auto signals = ReadNewSignals();
            std::lock_guard running(m_running);
            for (market::Notice notice; hasNotice && m_queue.Take(notice);)
                Tell(notice);
            for (auto& news : signals)
                TellSignals(news);
            // Timers run when the reading changes, so seconds that pass during a slow callback are
            // not made up for. A lost connection gives the empty moment, which is told once, as
            // date 0 and time -1; at the start it equals last and isn't told.
            if (auto now = GetServerMoment(); now != last)
                TellTime(last = now);
        }
        Market()->Detach(m_queue);
    }

    // Returns a shared copy, so the feed outlives the call made on it even if FollowMarket
    // replaces m_market meanwhile.
    std::shared_ptr<market::Feed> Market()
    {
        std::lock_guard lock(m_lock);
        return m_market;
    }

    // The service may have been started anew since.
    void FollowMarket()
    {
        auto market = DataService::Get().SharedMarket();
        std::lock_guard lock(m_lock);
        if (market == m_market)
            return;
        // The queue moves from the former feed to the new one, which doesn't know the
        // subscriptions yet, so they are entered again from m_trades.
        m_market->Detach(m_queue);
        m_market = market;
        m_market->Attach(m_queue);
        for (auto& [number, users] : m_trades)
            m_market->Subscribe(m_queue, number, 1);
        // Date and sent fall back to 0, so the new feed's day is told from its beginning. A key
        // with 2 users and 3 requests becomes one with 2 users and 4 requests.
        for (auto& [number, key] : m_signals)
            key = { .users = key.users, .requests = key.requests + 1 };
    }

    // A copy, so that callbacks run without m_lock and may change the targets themselves.
    Targets Current()
    {
        std::lock_guard lock(m_lock);
        return m_targets;
    }

    void TellTime(ServerMoment now)
    {
        // The loop walks a copy of the set, so a timer may add or remove timers; such a change
        // counts from the next reading on.
        for (auto event : Current().timers)
            event(now.date, now.time);
    }

    void Tell(const market::Notice& notice)
    {
        if (notice.kind == market::NoticeTick)
            TellTrade(notice);
        else if (notice.kind == market::NoticeMessage)
            TellMessage(notice);
    }

    // Its value is the kind of the event: 0 for a notice of the service, 2 for what a strategy has found.
    void TellMessage(const market::Notice& notice)
    {
        // The pointer leads into the notice, which the loop in Run reuses, so the callback must
        // copy what it wants to keep.
        if (auto event = Current().message; event && DataService::Get().IsConnected())
            event(notice.value, notice.text.data(), static_cast<int>(notice.text.size()));
    }

    void TellTrade(const market::Notice& notice)
    {
        auto event = Current().trade;
        {
            std::lock_guard lock(m_lock);
            // A notice may have been queued before its symbol was removed, so the subscription is
            // checked again here.
            if (!event || !m_trades.contains(notice.symbol) || !DataService::Get().IsConnected())
                return;
        }
        market::Quote quote;
        // Reads the quote as of the notice's own moment, so that trades waiting in the queue are
        // not all told with the latest values.
        if (!Market()->Read(notice.symbol, notice.moment, quote))
            return;
        auto& symbol = Market()->Symbols()->At(notice.symbol);
        RwTradeTS record {};
        record.exch = symbol.exchange;
        // The code is the id up to its last dot, filled with blanks or cut to the field's length
        // less one: "2330.TW" gives "2330" and blanks. An id without a dot is taken whole.
        auto code = symbol.id.substr(0, symbol.id.rfind('.'));
        code.resize(sizeof record.code - 1, ' ');
        CopyFixed(record.code, code);
        record.trade = ReadTrade(quote);
        event(&record);
    }

    static RwTradeTS::Trade ReadTrade(const market::Quote& quote)
    {
        return { .reference = quote.Get(market::FieldReference),
            .price = quote.Get(market::FieldPrice),
            .bid = quote.Get(market::FieldBid),
            .ask = quote.Get(market::FieldAsk),
            .volume = quote.Get(market::FieldLastVolume),
            .totalVolume = quote.Get(market::FieldVolume),
            .previousPrice = quote.Get(market::FieldPreviousPrice),
            .side = quote.Get(market::FieldSide),
            .upLimit = quote.Get(market::FieldUpLimit),
            .downLimit = quote.Get(market::FieldDownLimit),
            .time = quote.Get(market::FieldTime),
            .oddVolume = quote.Get(market::FieldOddLotLastVolume),
            .totalOddVolume = quote.Get(market::FieldVolumeShares) };
    }

    struct NewSignals {
        market::SymbolNo alert;
        int date;
        bool isNewDate;
        // The key's request number at the time of reading; TellSignals compares it with the
        // current one.
        int requests;
        std::vector<market::Signal> signals;
    };

    // What has come since the last time, or while the connection was lost. The first look at a day takes a while, so it
    // is taken before callbacks run.
    std::vector<NewSignals> ReadNewSignals()
    {
        std::map<market::SymbolNo, SignalKey> keys;
        {
            std::lock_guard lock(m_lock);
            // Without a callback or a connection nothing is read and no position moves, so the
            // signals stay due for a later pass.
            if (m_targets.signal && DataService::Get().IsConnected())
                keys = m_signals;
        }
        std::vector<NewSignals> all;
        for (auto& [alert, key] : keys) {
            auto moment = Market()->NowOf(alert);
            auto date = Market()->TradingDate(alert, moment);
            auto isNewDate = key.date != date;
            // The last sequence belongs to the date it was told for. With sent at 57, the same
            // date goes on from 57 and a new date starts from 0.
            auto signals = Market()->Signals(alert, date, moment, isNewDate ? 0 : key.sent);
            // A new date is passed on even without signals, because it has to be announced.
            if (isNewDate || !signals.empty())
                all.push_back({ alert, date, isNewDate, key.requests, std::move(signals) });
        }
        return all;
    }

    // A new date starts with a sunrise.
    void TellSignals(const NewSignals& news)
    {
        auto event = Current().signal;
        if (!event)
            return;
        {
            std::lock_guard lock(m_lock);
            auto found = m_signals.find(news.alert);
            if (found == m_signals.end() || found->second.requests != news.requests)
                return; // asked for anew meanwhile
            // The position is stored before the callback runs. If the callback asks for the symbol
            // again, its reset to 0 then comes later and isn't overwritten. After sequences 4, 5
            // and 6 the next pass asks with 6.
            found->second.date = news.date;
            if (!news.signals.empty())
                found->second.sent = news.signals.back().sequence;
            else if (news.isNewDate)
                found->second.sent = 0;
        }
        // The empty list makes Send build the message of type 0 that announces the date.
        if (news.isNewDate)
            Send(event, news.alert, news.date, {});
        if (!news.signals.empty())
            Send(event, news.alert, news.date, news.signals);
    }

    // Builds one block of bytes, the header directly followed by the records, and passes its
    // address. The block ends with this call, so the callback must copy what it keeps.
    void Send(RwCallBackEvent event, market::SymbolNo number, int date, const std::vector<market::Signal>& signals)
    {
        auto symbols = Market()->Symbols();
        auto& alert = symbols->At(number);
        // Room for at least one record: three signals take three, while an announcement has one
        // zeroed record and a count of 0.
        std::vector<char> bytes(
            offsetof(RwSignalMsg, records) + std::max<std::size_t>(signals.size(), 1) * sizeof(RwSignalRecord));
        RwSignalMsg header {};
        header.type = signals.empty() ? 0 : 1;
        header.market = alert.id.ends_with(".HK") ? market::ExchangeHongKong
            : alert.id.ends_with(".SH")           ? market::ExchangeShanghai
                                                  : 1;
        CopyFixed(header.code, alert.id.substr(0, alert.id.rfind('.')));
        header.tradeDate = static_cast<std::uint32_t>(date);
        header.series = SignalSeries;
        header.dataKind = SignalDataKind;
        header.stride = sizeof(RwSignalRecord);
        header.first = signals.empty() ? 0 : static_cast<std::uint32_t>(signals.front().sequence);
        header.count = static_cast<std::uint32_t>(signals.size());
        // Copies just the part of the header before the records, which are then written one after
        // the other from that offset.
        std::memcpy(bytes.data(), &header, offsetof(RwSignalMsg, records));
        auto* place = bytes.data() + offsetof(RwSignalMsg, records);
        for (auto& signal : signals) {
            RwSignalRecord record {};
            record.time = signal.time;
            record.v1 = signal.values[0];
            record.v2 = signal.values[1];
            record.v3 = signal.values[2];
            record.v4 = signal.values[3];
            record.v5 = signal.values[4];
            record.side = signal.side;
            CopyFixed(record.symbol, symbols->At(signal.symbol).id);
            std::memcpy(place, &record, sizeof record);
            place += sizeof record;
        }
        event(SignalKind, bytes.data());
    }

    std::shared_ptr<market::Feed> m_market;
    market::NoticeQueue m_queue;
    std::mutex m_running; // held while callbacks run
    std::mutex m_lock;
    Targets m_targets;
    std::map<market::SymbolNo, int> m_trades;
    std::map<market::SymbolNo, SignalKey> m_signals;
    std::atomic<bool> m_isStopping = false;
    std::thread m_thread;
};

}

void RwAddTimerEvent(RwTimerEvent event)
{
    StreamThread::Get().Configure([event](auto& targets) { targets.timers.insert(event); });
}

void RwRemoveTimerEvent(RwTimerEvent event)
{
    StreamThread::Get().Configure([event](auto& targets) { targets.timers.erase(event); });
}

// Gives 1 even when ids are unknown; those are skipped.
int RwAddAlertTS(const char* ids)
{
    StreamThread::Get().SubscribeTrades(ids, true);
    return 1;
}

int RwRemoveAlertTS(const char* ids)
{
    StreamThread::Get().SubscribeTrades(ids, false);
    return 1;
}

// There is one place for this callback, so a new one replaces the former.
void RwAddAlertTSEvent(RwAlertEvent event)
{
    StreamThread::Get().Configure([event](auto& targets) { targets.trade = event; });
}

void RwRemoveAlertTSEvent()
{
    RwAddAlertTSEvent(nullptr);
}

void RwAddCallBackDataEvent(int kind, RwCallBackEvent event)
{
    if (kind == SignalKind)
        StreamThread::Get().Configure([event](auto& targets) { targets.signal = event; });
}

// Clears the single place whichever callback is passed.
void RwRemoveCallBackDataEvent(int kind, RwCallBackEvent)
{
    RwAddCallBackDataEvent(kind, nullptr);
}

// The result tells whether the kind is served, not whether the ids were found.
int RwAddCallBackData(int kind, const char* keys)
{
    if (kind == SignalKind)
        StreamThread::Get().SubscribeSignals(keys, true);
    return kind == SignalKind;
}

int RwRemoveCallBackData(int kind, const char* keys)
{
    if (kind == SignalKind)
        StreamThread::Get().SubscribeSignals(keys, false);
    return kind == SignalKind;
}

void RwAddMsgEvent(RwMsgEvent event)
{
    StreamThread::Get().Configure([event](auto& targets) { targets.message = event; });
}

void RwRemoveMsgEvent(RwMsgEvent)
{
    RwAddMsgEvent(nullptr);
}
