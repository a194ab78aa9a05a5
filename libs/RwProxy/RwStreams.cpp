/*
 * Delivers the time, trades, signals and messages to registered callbacks from one background
 * thread. The Rw functions at the end set callbacks through Configure and symbols through
 * Subscribe. The market puts notices into m_queue; Run takes them out and passes each to the Tell
 * method for its kind, which looks up the callback and calls it. m_running is held for a whole
 * round of calls, m_lock only for short looks at the shared maps and targets. The first use of any
 * of these functions starts the thread.
 */
#include "libs/market/Calendar.h"
#include "libs/RwProxy/HandOut.h"
#include "libs/RwProxy/RwProxy.h"
#include "platform/text/mbcs.h"

#include <atomic>
#include <cstddef>
#include <cstring>
#include <map>
#include <set>
#include <thread>

using namespace rw;

namespace {

constexpr int SignalKind = 1;
constexpr int SignalDataKind = 26;
constexpr int SignalSeries = 24;
constexpr int HongKong = 7;
constexpr int Shanghai = 8;

// The date starts at 0, so the first look at a symbol counts as a new date and sends a sunrise.
struct SignalKey {
    int users = 0;
    int date = 0;
    int sent = 0; // sequence of the last record that was told
};

// The service's thread: once a second the time, and the trades and signals that somebody wants as they come. Callbacks
// run without any lock, so that they may call back; removing one waits for a call that runs, except from within it.
class StreamThread {
public:
    static StreamThread& Get()
    {
        static StreamThread thread;
        return thread;
    }

    // The flag has to be set before the join, or Run would never leave its loop. It is seen after
    // the current round, at the latest when the wait for a notice times out.
    ~StreamThread()
    {
        m_isStopping = true;
        m_thread.join();
    }

    template <class Change> void Configure(Change change)
    {
        // Waiting for m_running means that no callback is under way when the change is made, so a
        // removed one isn't called after this returns. A callback that gets here already holds
        // m_running through Run, and locking it again would block its own thread for good.
        std::unique_lock running(m_running, std::defer_lock);
        if (std::this_thread::get_id() != m_thread.get_id())
            running.lock();
        std::lock_guard lock(m_lock);
        change(m_targets);
    }

    // Takes a list of ids; a null list counts as empty and unknown ids are passed over. It leaves
    // m_running alone, so it doesn't wait for callbacks.
    void Subscribe(const char* ids, bool isOn, bool areSignals)
    {
        auto symbols = Feed().Symbols();
        ForEachId(ids ? ids : "", [&](std::string_view id) {
            auto number = symbols->Find(id);
            if (number == market::NoSymbol)
                return;
            if (isOn)
                Feed().Subscribe(m_queue, number, areSignals ? 0 : 1);
            else
                Feed().Unsubscribe(m_queue, number, areSignals ? 0 : 1);
            std::lock_guard lock(m_lock);
            // Counts users for each symbol: after two additions and one removal it is still told.
            // A removal without an addition gives -1 and drops the entry, so no count stays at or
            // below 0. A new signal user sets the flag, so that signals from before the
            // subscription are told too.
            auto& users = areSignals ? m_signals[number].users : m_trades[number];
            users += isOn ? 1 : -1;
            if (users <= 0)
                areSignals ? m_signals.erase(number) : m_trades.erase(number);
            else if (areSignals && isOn)
                m_isSignalDue = true;
        });
    }

    struct Targets {
        std::set<RwTimerEvent> timers;
        RwAlertEvent trade = nullptr;
        RwCallBackEvent signal = nullptr;
        RwMsgEvent message = nullptr;
    };

private:
    StreamThread()
        : m_market(DataService::Get().SharedMarket())
    {
        m_market->Attach(m_queue);
        m_thread = std::thread([this] { Run(); });
    }

    void Run()
    {
        constexpr int PollMs = 200;
        // No time has been told yet, so the first one read counts as new.
        long lastTime = -1;
        while (!m_isStopping) {
            // The limit on the wait keeps the clock, the stop flag and due signals looked at even
            // when no notice comes.
            auto hasNotice = m_queue.Wait(PollMs);
            std::lock_guard running(m_running);
            for (market::Notice notice; hasNotice && m_queue.Take(notice);)
                Tell(notice);
            // Cleared before the telling, so that a subscription arriving meanwhile sets it again
            // and gets another round.
            if (m_isSignalDue.exchange(false))
                TellAllSignals();
            if (auto time = RwGetServerTime(); time != lastTime)
                TellTime(lastTime = time);
        }
        m_market->Detach(m_queue);
    }

    // Returns a copy, so that callbacks can be called after m_lock is released and may change the
    // targets themselves.
    Targets Current()
    {
        std::lock_guard lock(m_lock);
        return m_targets;
    }

    void TellTime(long time)
    {
        // Runs over the copy: a timer added or removed by a callback counts from the next second
        // on.
        for (auto event : Current().timers)
            event(RwGetServerDate(), time);
    }

    void Tell(const market::Notice& notice)
    {
        if (notice.kind == market::NoticeTick)
            TellTrade(notice);
        else if (notice.kind == market::NoticeSignal)
            TellSignals(notice.symbol);
        else if (notice.kind == market::NoticeMessage)
            TellMessage(notice.text);
    }

    void TellMessage(const std::string& text)
    {
        constexpr int SystemNotice = 0, StrategyHit = 2;
        auto kind = text.starts_with("<XSMsg") ? StrategyHit : SystemNotice;
        // Texts that come while the service isn't connected are dropped, not kept for later.
        if (auto event = Current().message; event && DataService::Get().IsConnected())
            event(kind, text.data(), static_cast<int>(text.size()));
    }

    void TellTrade(const market::Notice& notice)
    {
        // Has to come before the block below, since Current takes m_lock itself and a std::mutex
        // can't be locked twice by one thread.
        auto event = Current().trade;
        {
            std::lock_guard lock(m_lock);
            if (!event || !m_trades.contains(notice.symbol))
                return;
        }
        market::Quote quote;
        // Reads the quote as of the notice's moment, so that several trades waiting in the queue
        // each show their own values and not the latest.
        if (!m_market->Read(notice.symbol, notice.moment, quote))
            return;
        auto& symbol = m_market->Symbols()->At(notice.symbol);
        RwTradeTS record {};
        record.exch = symbol.exchange;
        // Cuts the market suffix and fills up with blanks: "2330.TW" becomes "2330" and spaces up
        // to one less than the field's size. An id without a dot stays whole, as rfind then gives
        // npos.
        auto code = symbol.id.substr(0, symbol.id.rfind('.'));
        code.resize(sizeof record.code - 1, ' ');
        CopyFixed(record.code, code);
        record.trade = ReadTrade(quote);
        // The record lives on this stack, so the callback must copy what it wants to keep.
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

    void TellAllSignals()
    {
        // The numbers are copied first, because TellSignals locks m_lock itself and its callback
        // may remove entries from the map.
        std::vector<market::SymbolNo> keys;
        {
            std::lock_guard lock(m_lock);
            for (auto& [number, key] : m_signals)
                keys.push_back(number);
        }
        for (auto number : keys)
            TellSignals(number);
    }

    // What has come since the last time; a new date starts with a sunrise.
    void TellSignals(market::SymbolNo number)
    {
        auto event = Current().signal;
        if (!event)
            return;
        auto moment = m_market->Now();
        auto date = m_market->TradingDate(number, moment);
        int sent = 0;
        auto isNewDate = false;
        {
            std::lock_guard lock(m_lock);
            auto found = m_signals.find(number);
            if (found == m_signals.end())
                return;
            isNewDate = found->second.date != date;
            // Sequences are compared within one date, so a new date starts again from 0; only the
            // count of users is kept.
            if (isNewDate)
                found->second = { found->second.users, date, 0 };
            sent = found->second.sent;
        }
        auto signals = m_market->Signals(number, date, moment);
        // With 3 sent and signals 1 to 5 on hand, 4 and 5 remain and sent becomes 5 below. This
        // needs the list in rising sequence, since its last entry sets the mark.
        std::erase_if(signals, [sent](auto& signal) { return signal.sequence <= sent; });
        if (isNewDate)
            Send(event, number, date, {});
        if (signals.empty())
            return;
        Send(event, number, date, signals);
        std::lock_guard lock(m_lock);
        // Looked up again, because the callback ran without m_lock and may have removed the
        // symbol.
        if (auto found = m_signals.find(number); found != m_signals.end())
            found->second.sent = signals.back().sequence;
    }

    // Builds one block of a header and the records behind it. An empty list makes the sunrise:
    // type 0, count 0 and room for one record that stays zero. The block is freed on return, so
    // the callback must not keep the pointer.
    void Send(RwCallBackEvent event, market::SymbolNo number, int date, const std::vector<market::Signal>& signals)
    {
        auto symbols = m_market->Symbols();
        auto& alert = symbols->At(number);
        std::vector<char> bytes(
            offsetof(RwSignalMsg, records) + std::max<std::size_t>(signals.size(), 1) * sizeof(RwSignalRecord));
        RwSignalMsg header {};
        header.type = signals.empty() ? 0 : 1;
        header.market = alert.id.ends_with(".HK") ? HongKong : alert.id.ends_with(".SH") ? Shanghai : 1;
        CopyFixed(header.code, alert.id.substr(0, alert.id.rfind('.')));
        header.tradeDate = static_cast<std::uint32_t>(date);
        header.series = SignalSeries;
        header.dataKind = SignalDataKind;
        header.stride = sizeof(RwSignalRecord);
        header.first = signals.empty() ? 0 : static_cast<std::uint32_t>(signals.front().sequence);
        header.count = static_cast<std::uint32_t>(signals.size());
        // Copies only the part before the records, which start at place. Each is built as a local
        // and copied as bytes, so place needs no alignment.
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

    std::shared_ptr<market::DemoMarket> m_market;
    market::NoticeQueue m_queue;
    std::mutex m_running; // held while callbacks run
    // Guards the targets and both maps; it must not be held during a callback, which may come back
    // through Subscribe or Configure.
    std::mutex m_lock;
    Targets m_targets;
    std::map<market::SymbolNo, int> m_trades;
    std::map<market::SymbolNo, SignalKey> m_signals;
    // Atomic because Run clears it without m_lock.
    std::atomic<bool> m_isSignalDue = false;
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

// Reports 1 even when none of the ids is known.
int RwAddAlertTS(const char* ids)
{
    StreamThread::Get().Subscribe(ids, true, false);
    return 1;
}

int RwRemoveAlertTS(const char* ids)
{
    StreamThread::Get().Subscribe(ids, false, false);
    return 1;
}

void RwAddAlertTSEvent(RwAlertEvent event)
{
    StreamThread::Get().Configure([event](auto& targets) { targets.trade = event; });
}

// Setting null takes the same way through Configure, so it too waits for a running callback.
void RwRemoveAlertTSEvent()
{
    RwAddAlertTSEvent(nullptr);
}

void RwAddCallBackDataEvent(int kind, RwCallBackEvent event)
{
    if (kind == SignalKind)
        StreamThread::Get().Configure([event](auto& targets) { targets.signal = event; });
}

// There is one place for the callback, so whichever is set goes, whatever is passed here.
void RwRemoveCallBackDataEvent(int kind, RwCallBackEvent)
{
    RwAddCallBackDataEvent(kind, nullptr);
}

// Other kinds are left alone and give 0.
int RwAddCallBackData(int kind, const char* keys)
{
    if (kind == SignalKind)
        StreamThread::Get().Subscribe(keys, true, true);
    return kind == SignalKind;
}

int RwRemoveCallBackData(int kind, const char* keys)
{
    if (kind == SignalKind)
        StreamThread::Get().Subscribe(keys, false, true);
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
