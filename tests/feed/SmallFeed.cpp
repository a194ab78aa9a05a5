/*
 * Plays one fixed trading day from a table of trades. Quotes, records and bars are worked out
 * afresh from the trades up to the moment asked for, so they need no stored state and no lock. A
 * thread, started by the first reader to attach, moves the clock on by a second at a time and
 * posts ticks to the queues that subscribed. Clients attach a queue, subscribe symbols to it and
 * detach it before it goes; the lock guards these readers against the thread.
 */
#include "tests/feed/SmallFeed.h"

#include "libs/market/Calendar.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>
#include <chrono>
#include <ranges>

using namespace market;

namespace {

// The clock starts at 10:00:00, so the first six trades are history from the outset and the last
// four come while it runs.
constexpr int Today = 20260105, BeginsAt = 100000;
constexpr int32_t Reference = 10000; // yesterday's close of all three: 100.00
constexpr int DayBars = 8, ExchangesDayBars = 27; // the user chooses whether charts show those

struct Trade {
    SymbolNo symbol;
    int time; // hhmmss
    int32_t price, volume; // in hundredths, in lots
};
// Has to stay in order of time: Range takes the first trade as the open and the last as the close,
// and totals add up along the way.
constexpr Trade Trades[] = {
    { 0, 90004, 10050, 120 },
    { 1, 90007, 9980, 40 },
    { 2, 90011, 10000, 8 },
    { 0, 91530, 10150, 35 },
    { 1, 92242, 9910, 61 },
    { 0, 94818, 10100, 22 },
    { 0, 100003, 10200, 15 },
    { 1, 100004, 9950, 12 },
    { 0, 100012, 10250, 9 }, // while the line is lost
    { 0, 100020, 10350, 30 },
};
// The end is exclusive: silent from 10:00:06 through 10:00:15. The trade at 10:00:12 is never
// posted as a tick, yet Read and Bars include it once the clock has passed it.
constexpr int LineIsLostAt = 100006, LineReturnsAt = 100016;

Moment At(int time)
{
    // 91530 is split into 915, the clock to the minute, and 30 seconds.
    return MidnightOf(Today) + SecondsOfClock(time / 100) * Second + time % 100 * Second;
}

bool IsLineLost(Moment now)
{
    return now >= At(LineIsLostAt) && now < At(LineReturnsAt);
}

auto TradesOf(SymbolNo symbol, Moment moment)
{
    // The lambda captures by value because the view is evaluated after this function has returned.
    return Trades | std::views::filter([=](auto& trade) { return trade.symbol == symbol && At(trade.time) <= moment; });
}

class SymbolList : public SymbolTable {
public:
    explicit SymbolList(std::vector<Symbol> symbols)
        : m_symbols(std::move(symbols))
    {
        for (auto& symbol : m_symbols)
            m_numbers.push_back(symbol.number);
    }

    SymbolNo Find(std::string_view id) const override
    {
        // Cuts trailing blanks, so "9001.tw  " finds "9001.TW". For nothing but blanks the search
        // gives npos, and adding 1 wraps to 0: an empty id.
        std::string wanted(id.substr(0, id.find_last_not_of(' ') + 1));
        std::ranges::transform(wanted, wanted.begin(), [](unsigned char c) { return std::toupper(c); });
        auto found = std::ranges::find(m_symbols, wanted, &Symbol::id);
        return found == m_symbols.end() ? NoSymbol : found->number;
    }
    // Throws for a number outside the table; a negative one becomes a huge index and throws too.
    const Symbol& At(SymbolNo number) const override { return m_symbols.at(size_t(number)); }
    const std::vector<SymbolNo>& OfExchange(int exchange) const override
    {
        static const std::vector<SymbolNo> none;
        return exchange == ExchangeTaiwan ? m_numbers : none;
    }
    SymbolNo FindTradeId(int exchange, std::string_view tradeId) const override
    {
        auto found = std::ranges::find(m_symbols, tradeId, &Symbol::tradeId);
        // Exchange -1 accepts a match on whichever exchange it is.
        return found == m_symbols.end() || (exchange != -1 && exchange != found->exchange) ? NoSymbol : found->number;
    }
    int Size() const override { return int(m_symbols.size()); }

private:
    const std::vector<Symbol> m_symbols; // each at the place of its number
    std::vector<SymbolNo> m_numbers;
};

Symbol MakeStock(SymbolNo number, const std::string& code, const std::string& name)
{
    return { .number = number,
        .id = code + ".TW",
        .name = name,
        .tradeId = code,
        .fullName = name,
        .exchange = ExchangeTaiwan,
        .type = TypeStock,
        .authority = 1,
        .board = 'T',
        .currency = { 'T', 'W', 'D' },
        .sessions = { 9001330 }, // 09:00 to 13:30
        .unitShares = 1000 };
}

// Of the trades of one minute, or of a day.
struct Range {
    // Zero means no trade yet, which works because prices are above zero.
    int32_t open = 0, high = 0, low = 0, close = 0, volume = 0;

    void Add(const Trade& trade)
    {
        // By 10:00:00 symbol 0 has traded at 10050, 10150 and 10100: open and low 10050, high
        // 10150, close 10100, volume 120 + 35 + 22 = 177.
        open = open ? open : trade.price;
        high = std::max(high, trade.price);
        low = low ? std::min(low, trade.price) : trade.price;
        close = trade.price;
        volume += trade.volume;
    }
};

}

SmallFeed::SmallFeed()
    : m_symbols(std::make_shared<SymbolList>(
          std::vector { MakeStock(0, "9001", "山嵐"), MakeStock(1, "9002", "海濤"), MakeStock(2, "9003", "原野") }))
    , m_exchanges { { ExchangeTaiwan, "TW", "台灣", true } }
    , m_now(At(BeginsAt))
{
}

int SmallFeed::TradingDate(SymbolNo, Moment) const
{
    return Today;
}

bool SmallFeed::Read(SymbolNo symbol, Moment moment, Quote& quote) const
{
    quote.Clear();
    quote.moment = moment;
    quote.date = quote.endDate = Today;
    quote.Set(FieldTradingDay, int32_t((MidnightOf(Today) + 4 * 60 * Minute) / Second)); // noon in Taiwan
    quote.Set(FieldState, StateTrading);
    quote.Set(FieldReference, Reference);
    quote.Set(FieldUpLimit, Reference * 11 / 10);
    quote.Set(FieldDownLimit, Reference * 9 / 10);
    Range day;
    // Each trade overwrites time and last volume, so those of the latest remain.
    for (auto& trade : TradesOf(symbol, moment)) {
        day.Add(trade);
        quote.Set(FieldTime, SecondsOf(At(trade.time)));
        quote.Set(FieldLastVolume, trade.volume);
    }
    // Before the first trade the quote is still valid, with reference and limits but no price.
    if (!day.close)
        return true;
    quote.Set(FieldPrice, day.close);
    quote.Set(FieldChange, day.close - Reference);
    // In hundredths of a percent: a close of 10350 gives 350 * 10000 / 10000 = 350, or 3.50%.
    // Multiplying first keeps the fraction that the division would lose.
    quote.Set(FieldChangeRatio, (day.close - Reference) * 10000 / Reference);
    quote.Set(FieldOpen, day.open);
    quote.Set(FieldHigh, day.high);
    quote.Set(FieldLow, day.low);
    quote.Set(FieldVolume, day.volume);
    quote.Set(FieldBid, day.close - 50);
    quote.Set(FieldAsk, day.close);
    return true;
}

bool SmallFeed::Read(SymbolNo symbol, int set, Moment moment, Records& records) const
{
    // The values passed to Append below follow the order of these fields; change both together.
    static const SetLayout trades { FieldTime, FieldPrice, FieldLastVolume, FieldVolume, FieldChange };
    static const SetLayout minutes { FieldTime, FieldBarOpen, FieldBarHigh, FieldBarLow, FieldBarClose, FieldBarVolume,
        FieldBarTotalVolume };
    int32_t total = 0;
    if (set == SetTrades) {
        records.Reset(trades, symbol, Today);
        for (auto& trade : TradesOf(symbol, moment)) {
            total += trade.volume;
            records.Append({ SecondsOf(At(trade.time)), trade.price, trade.volume, total, trade.price - Reference });
        }
        return true;
    }
    if (set != SetMinutes && set != SetChartMinutes)
        return false;
    records.Reset(minutes, symbol, Today);
    // The map keeps the minutes ascending, which the running total needs. Minutes without a trade
    // get no bar.
    std::map<int, Range> byMinute; // at whose end it stands
    for (auto& trade : TradesOf(symbol, moment))
        byMinute[SecondsOf(At(trade.time)) / 60 + 1].Add(trade);
    for (auto& [minute, range] : byMinute) {
        total += range.volume;
        records.Append({ minute * 60, range.open, range.high, range.low, range.close, range.volume, total });
    }
    return true;
}

std::vector<Bar> SmallFeed::Bars(SymbolNo symbol, const BarQuery& query, Moment moment) const
{
    if (query.frequency != DayBars && query.frequency != ExchangesDayBars)
        return {};
    // Oldest first, with today's appended last; the trimming below relies on this order.
    std::vector<Bar> bars { { .date = 20251231, .volume = 210, .close = 9900, .open = 9700, .high = 9950, .low = 9650 },
        { .date = 20260102, .volume = 180, .close = Reference, .open = 9900, .high = 10100, .low = 9850 } };
    Range day;
    for (auto& trade : TradesOf(symbol, moment))
        day.Add(trade);
    if (query.hasRunningPeriod && day.close)
        bars.push_back({ .date = Today,
            .volume = double(day.volume),
            .close = day.close,
            .open = day.open,
            .high = day.high,
            .low = day.low });
    // A date of 0 or less sets no bound. Backward from 20260102, not inclusive, leaves only the
    // bar of 20251231.
    std::erase_if(bars, [&](auto& bar) {
        bool isBehind = query.isBackward ? bar.date > query.date : bar.date < query.date;
        return query.date > 0 && (isBehind || (bar.date == query.date && !query.isInclusive));
    });
    if (auto surplus = std::ssize(bars) - query.count; surplus > 0) {
        // Keeps the bars nearest to where the query starts: with three bars and a count of 2,
        // backward drops the oldest and forward the newest.
        auto first = query.isBackward ? bars.begin() : bars.end() - surplus;
        bars.erase(first, first + surplus);
    }
    return bars;
}

void SmallFeed::Attach(NoticeQueue& queue)
{
    std::lock_guard guard(m_lock);
    // Makes an empty entry, so the queue hears of the line's state even before it subscribes to a
    // symbol.
    m_readers[&queue];
    // A reader that comes during the outage has missed the notice of its start.
    if (IsLineLost(m_now))
        queue.Post({ .kind = NoticeStatus, .moment = m_now, .value = LineLost });
    // Until the first reader comes, the clock stands at its beginning.
    if (!m_thread.joinable())
        m_thread = std::thread([this] { Run(); });
}

void SmallFeed::Detach(NoticeQueue& queue)
{
    std::lock_guard guard(m_lock);
    // Run posts under the same lock, so once this returns it posts nothing more to the queue.
    m_readers.erase(&queue);
}

void SmallFeed::Subscribe(NoticeQueue& queue, SymbolNo symbol, int)
{
    std::lock_guard guard(m_lock);
    // Counted for all sets together: after two subscriptions, one Unsubscribe still leaves the
    // ticks coming.
    ++m_readers[&queue][symbol];
}

void SmallFeed::Unsubscribe(NoticeQueue& queue, SymbolNo symbol, int)
{
    std::lock_guard guard(m_lock);
    --m_readers[&queue][symbol];
}

void SmallFeed::Stop()
{
    {
        std::lock_guard guard(m_lock);
        m_isStopping = true;
    }
    // The lock is released by now. Run needs it to wake and leave its loop, so joining under it
    // would hang. A second call finds nothing to join.
    m_stop.notify_all();
    if (m_thread.joinable())
        m_thread.join();
}

void SmallFeed::Run()
{
    using namespace std::chrono_literals;
    std::unique_lock lock(m_lock);
    // Gives up the lock while it waits and holds it for the rest of the round. A timeout means
    // another second has passed; true means Stop was called.
    while (!m_stop.wait_for(lock, 1s, [&] { return m_isStopping; })) {
        Moment now = m_now += Second;
        // Equality is enough, since the clock moves in whole seconds and skips none.
        if (now == At(LineIsLostAt))
            TellAll({ .kind = NoticeStatus, .moment = now, .value = LineLost });
        if (now == At(LineReturnsAt))
            TellAll({ .kind = NoticeStatus, .moment = now, .value = LineStands });
        if (IsLineLost(now))
            continue;
        for (auto& trade : Trades) {
            if (At(trade.time) != now)
                continue;
            for (auto& [queue, symbols] : m_readers) {
                if (symbols[trade.symbol] > 0)
                    queue->Post({ .kind = NoticeTick, .symbol = trade.symbol, .moment = now, .price = trade.price });
            }
        }
    }
}

void SmallFeed::TellAll(const Notice& notice)
{
    for (auto& [queue, symbols] : m_readers)
        queue->Post(notice);
}
