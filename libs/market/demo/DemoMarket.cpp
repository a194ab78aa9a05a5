/*
 * Plays an invented market against a clock of its own and answers what its readers ask about a
 * symbol at a moment. RunClock moves the time on, and StepOnce goes from one due thing to the
 * next: the planned events of the date in m_events, and the watched symbols in the heap m_due.
 * Notices go to the queues of the readers, who then fetch quotes, sets and tables through the
 * const methods. m_lock guards the planning, the readers and the watched symbols; m_tablesLock
 * guards the cached groups and tables and may be taken inside m_lock, so not the other way round.
 */
#include "libs/market/demo/DemoMarket.h"

#include "libs/market/Calendar.h"
#include "libs/market/demo/NewsDesk.h"
#include "libs/market/demo/Strategies.h"
#include "libs/market/Exchanges.h"
#include "libs/market/GroupKinds.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>
#include <chrono>

namespace market {
namespace {

// Stands for "nothing planned", so that it loses against any real moment when StepOnce looks for
// the earliest.
constexpr Moment Never = std::numeric_limits<Moment>::max();
constexpr Moment Beat = 5 * Second;
constexpr int StrategyMessage = 2; // a kind of message, not a notice to read
constexpr int CutCode = 102; // of the network

constexpr int SlowNetworkWarning = 2;
constexpr const char* RankingGroup = "L01";

// Sets that change with a trade, with the beat of five seconds and with the minute.
constexpr uint64_t TradeSets = SetBit(SetTrades) | SetBit(SetPriceList) | SetBit(SetSpecialTrades) | SetBit(SetMinutes)
    | SetBit(SetChartMinutes) | SetBit(SetFullTrades) | SetBit(SetPriceVolumes) | SetBit(SetRunningTotals)
    | SetBit(SetBidQueue) | SetBit(SetAskQueue) | SetBit(SetSingleOrders) | SetBit(SetMakers) | SetBit(SetBrokerLevels);
constexpr uint64_t BeatSets = SetBit(SetOrderStatistics) | SetBit(SetSideIssues) | SetBit(SetSideValues)
    | SetBit(SetUpDownIssues) | SetBit(SetUpDownValues) | SetBit(SetDepth) | SetBit(SetEffectiveDepth)
    | SetBit(SetHeavyweightDepth) | SetBit(SetNewHighsLows) | SetBit(SetSideValuesNoWarrants)
    | SetBit(SetUpDownIssuesNoWarrants) | SetBit(SetSideIssuesNoWarrants) | SetBit(SetUpDownValuesNoWarrants)
    | SetBit(SetOptionValues) | SetBit(SetOptionVolatility) | SetBit(SetVolatilityIndex) | SetBit(SetPriceList)
    | SetBit(SetMakers) | SetBit(SetBrokerLevels) | SetBit(SetBidQueue) | SetBit(SetAskQueue);
constexpr uint64_t MinuteSets = SetBit(SetMarketOrders) | SetBit(SetFundOrders) | SetBit(SetStockOrders)
    | SetBit(SetCallWarrantOrders) | SetBit(SetPutWarrantOrders) | SetBit(SetInnovationOrders) | SetBit(SetBlockTrades)
    | SetBit(SetBlockOrders) | SetBit(SetCombinationTrades) | SetBit(SetCombinationOrders) | SetBit(SetBlockOrderList);
// Told only when an odd-lot trade fell into the step, not with each beat.
constexpr uint64_t OddSets = SetBit(SetOddLotTrades) | SetBit(SetOddLotBars) | SetBit(SetOddLotDifferences);
constexpr uint64_t TrialSets = SetBit(SetPreMarketMatches) | SetBit(SetTrialMatches);

// What the service tells all its users each day.
struct DailyMessage {
    int time; // hhmm
    const char* title;
    const char* text;
};
constexpr DailyMessage DailyMessages[] = {
    { 845, "開盤提醒", "期貨市場已開盤，股票市場將於 09:00 開盤。\n示範市場的所有價格均為虛構。" },
    { 1005, "系統公告", "本日收盤後 14:30 至 15:00 進行例行維護，期間歷史資料查詢可能較慢，即時報價不受影響。" },
    { 1230, "盤中提醒", "股票市場將於 13:25 進入收盤集合競價，請留意未成交的委託。" },
    { 1335, "收盤通知", "股票市場已收盤。盤後零股交易自 13:40 開始，盤後定價交易自 14:00 開始。" },
};

// The id is the date and time as twelve digits, and the shown date is cut out of it by position:
// 20250305 and 845 give 202503050845 and then 2025/03/05 08:45. Multiplying by 10000 keeps the
// leading zero of the hour.
std::string WriteMessage(int date, int time, const std::string& title, const std::string& text, const char* idType)
{
    auto id = std::to_string(date * 10000LL + time);
    auto shown
        = id.substr(0, 4) + "/" + id.substr(4, 2) + "/" + id.substr(6, 2) + " " + id.substr(8, 2) + ":" + id.substr(10);
    return "<Msg ID='" + id + "' IDType='" + idType + "' Title='" + title + "' Source='示範市場' Date='" + shown + "'>"
        + text + "</Msg>";
}

}

// Each list of the groups becomes the first of its symbols by what they have traded today.
static std::vector<Group> RankByValue(const Feed& feed, std::vector<Group> groups, Moment moment)
{
    constexpr size_t Places = 50;
    auto symbols = feed.Symbols();
    for (auto& group : groups) {
        for (auto& list : group.groups) {
            // The values are read once per symbol before sorting, so that the comparisons need not
            // read quotes. A symbol without a quote, or with a negative value, counts as 0.
            std::unordered_map<std::string, double> values;
            Quote quote;
            for (auto& id : list.symbols)
                values[id]
                    = feed.Read(symbols->Find(id), moment, quote) ? std::max(quote.GetNumber(FieldValue), 0.0) : 0;
            // Stable, so that symbols of equal value, such as all those at 0 before the open, keep
            // the order the group gave them.
            std::ranges::stable_sort(list.symbols, std::greater {}, [&](auto& id) { return values[id]; });
            list.symbols.resize(std::min(list.symbols.size(), Places));
        }
    }
    return groups;
}

// Without contracts that have ended, and the months that held no others.
static std::vector<Group> ListedOf(const SymbolTable& table, std::vector<Group> groups)
{
    for (auto& group : groups) {
        std::erase_if(group.groups, [&](auto& list) {
            auto ended = std::erase_if(list.symbols, [&](auto& id) { return table.Find(id) == NoSymbol; });
            // A list goes only if it lost something and is now empty. One that was empty from the
            // start stays.
            return ended && list.symbols.empty();
        });
    }
    return groups;
}

// A snapshot of the symbols for one moment, which does not change once built; RebuildTable puts a
// new one in its place. It refers to the universe and the shown symbols without owning them, and
// holds its own copies only of symbols that differ at that moment.
class DemoMarket::SymbolList : public SymbolTable {
public:
    using Changed = std::unordered_map<SymbolNo, Symbol>;

    SymbolList(const Universe& universe, const std::vector<Symbol>& shown, Changed changed, std::vector<bool> missing)
        : m_universe(universe)
        , m_shown(shown)
        , m_changed(std::move(changed))
        , m_missing(std::move(missing))
    {
        // At uses the number as an index, so the shown symbols must come in the order of their
        // numbers without gaps. The pointers to changed symbols lead into m_changed, which is
        // const and lives as long as the table.
        m_symbols.reserve(m_shown.size());
        for (auto& symbol : m_shown) {
            auto changedNow = m_changed.find(symbol.number);
            m_symbols.push_back(changedNow == m_changed.end() ? &symbol : &changedNow->second);
        }
        for (auto& symbol : universe.symbols) {
            if (m_missing[symbol.number])
                continue;
            m_exchanges[symbol.exchange].push_back(symbol.number);
            if (!symbol.tradeId.empty())
                m_tradeIds.emplace(UpperId(symbol.tradeId), symbol.number);
        }
    }

    // A symbol that is not listed at the moment is as unknown as one that never existed.
    SymbolNo Find(std::string_view id) const override
    {
        auto number = m_universe.Find(id);
        return number == NoSymbol || m_missing[number] ? NoSymbol : number;
    }

    // Answers for missing symbols as well, so a number obtained earlier can still be looked up
    // after its contract has ended.
    const Symbol& At(SymbolNo number) const override { return *m_symbols[number]; }

    const std::vector<SymbolNo>& OfExchange(int exchange) const override
    {
        // The method returns a reference, so the empty answer needs something that outlasts the
        // call.
        static const std::vector<SymbolNo> none;
        auto found = m_exchanges.find(exchange);
        return found == m_exchanges.end() ? none : found->second;
    }

    // The exchange -1 stands for all. Several symbols may share a trade id and the map keeps them
    // in no useful order, so the lowest number wins and the answer is the same each time.
    SymbolNo FindTradeId(int exchange, std::string_view tradeId) const override
    {
        auto [first, last] = m_tradeIds.equal_range(UpperId(tradeId));
        SymbolNo best = NoSymbol;
        for (; first != last; ++first) {
            auto& symbol = At(first->second);
            // A continuous contract trades under the id of the real one.
            if ((exchange == -1 || symbol.exchange == exchange) && symbol.readId.empty()
                && (best == NoSymbol || symbol.number < best))
                best = symbol.number;
        }
        return best;
    }

    // Counts missing symbols too, since numbers run over the whole universe.
    int Size() const override { return int(m_universe.symbols.size()); }

private:
    const Universe& m_universe;
    const std::vector<Symbol>& m_shown;
    const Changed m_changed;
    std::vector<const Symbol*> m_symbols; // by number; windows ask at every tick
    const std::vector<bool> m_missing; // by symbol
    std::unordered_map<int, std::vector<SymbolNo>> m_exchanges;
    std::unordered_multimap<std::string, SymbolNo> m_tradeIds;
};

// Of New York, when its clock has changed since the first date.
static std::unordered_map<SymbolNo, Symbol> ChangeSeason(const std::vector<Symbol>& symbols, int firstDate)
{
    // One day in each half of the year, as month and day. For a first date of 20250305, still
    // winter time in New York, the other season is taken from 20250701.
    constexpr int Winter = 101, Summer = 701;
    int other = firstDate / 10000 * 10000 + (IsSummerTimeInNewYork(firstDate) ? Winter : Summer);
    std::unordered_map<SymbolNo, Symbol> changed;
    for (auto& symbol : symbols) {
        // Only symbols whose sessions really differ are copied.
        if (auto sessions = SessionsOn(symbol, other); sessions != symbol.sessions)
            changed.emplace(symbol.number, symbol).first->second.sessions = sessions;
    }
    return changed;
}

// Translated copies of the symbols are made only when there is a translator. The starting time is
// hhmmss: 93015 becomes 9 * 3600 + 30 * 60 + 15 = 34215 seconds after midnight.
DemoMarket::DemoMarket(const MarketOptions& options)
    : m_world(options)
    , m_exchanges(Shown(DemoExchanges()))
    , m_shownSymbols(options.translator ? Shown(m_world.universe.symbols) : std::vector<Symbol>())
    , m_inOtherSeason(ChangeSeason(ShownSymbols(), options.date))
    , m_news(new NewsDesk(m_world))
    , m_now(MidnightOf(options.date)
          + (options.time / 10000 * 3600 + options.time / 100 % 100 * 60 + options.time % 100) * Second)
    , m_lateness(m_world.universe.symbols.size())
{
    RebuildTable(Now());
    // Events of the date that lie before the starting time stay in the plan, and the first step
    // hands them out together. Seek passes over them instead.
    PlanDate(DateOf(Now()));
}

// The clock thread uses the members, so it must have ended before they go.
DemoMarket::~DemoMarket()
{
    Stop();
}

// --- clock

void DemoMarket::Run(double speed)
{
    // Assigning to a std::thread that is still running would end the program. The flag is cleared
    // only after the old thread has been joined, or that thread might miss it and run on.
    Stop();
    m_isStopping = false;
    m_thread = std::thread([this, speed] { RunClock(speed); });
}

// May be called any number of times. The clock thread must not call it, since it would wait for
// itself, nor may a caller hold m_lock, which the thread needs to finish its step.
void DemoMarket::Stop()
{
    m_isStopping = true;
    if (m_thread.joinable())
        m_thread.join();
}

// Turns real time into market time. At a fixed speed each round moves the clock by the real time
// passed times the speed: 250 ms at speed 4 are 1000 ms of the market. Flat out, it goes as fast
// as the readers empty their queues.
void DemoMarket::RunClock(double speed)
{
    using namespace std::chrono;
    constexpr auto pause = milliseconds(StepMillis);
    auto last = system_clock::now(); // as the broker counts: it goes on while the machine sleeps
    // Index readers need all stocks of the day; better now than when the first window asks.
    m_world.BreadthOn(m_world.DayAt(m_world.universe.marketIndex, Now()));
    // So do contracts, whose next day begins in the evening before.
    auto contract = m_world.allDayContract;
    int preparedDay = 0;
    std::jthread maker;
    while (!m_isStopping) {
        if (speed == FlatOut) {
            // The next step waits until each queue is idle, so that readers see every notice at
            // its own market time however fast the clock runs.
            while (!m_isStopping && !AllTaken())
                std::this_thread::sleep_for(microseconds(20));
            // Time and count of seeks are read under one lock, so they belong together. If someone
            // seeks after that, the count no longer fits and the step is dropped.
            std::unique_lock lock(m_lock);
            Moment limit = Now() + Minute;
            int seeks = m_seeks;
            lock.unlock();
            // One step per round, so that readers catch up in between. With nothing due within the
            // minute, the clock simply moves to its end.
            if (!StepOnce(limit, seeks))
                MoveTo(limit, seeks);
            continue;
        }
        // The next day's breadth is made a minute of market time ahead on a thread of its own, so
        // that the clock need not stand still for it. Without an all-day contract the day is 0,
        // which never exceeds preparedDay.
        if (int day = contract == NoSymbol ? 0 : m_world.DayAt(contract, Now() + Minute); day > preparedDay) {
            preparedDay = day;
            // Assigning to a jthread joins the one before, so at most one such thread runs.
            // Leaving RunClock waits for it as well.
            maker = std::jthread([this, day] { m_world.BreadthOn(day); });
        }
        std::this_thread::sleep_for(pause);
        auto passed = duration_cast<milliseconds>(system_clock::now() - last);
        auto millis = int64_t(double(passed.count()) * speed);
        // More than a real minute between two rounds means that the machine slept. The time is
        // then jumped over instead of being played step by step.
        passed > minutes(1) ? Sleep(millis) : Advance(millis);
        // Adds the whole milliseconds that were counted, so the fraction cut off by the cast goes
        // into the next round and the clock does not fall behind.
        last += passed;
    }
}

// With no readers attached this is true, and a flat-out clock runs freely.
bool DemoMarket::AllTaken()
{
    std::lock_guard guard(m_lock);
    return std::ranges::all_of(m_readers, [](auto* queue) { return queue->IsIdle(); });
}

void DemoMarket::Advance(int64_t millis)
{
    std::unique_lock lock(m_lock);
    Moment target = Now() + millis;
    int seeks = m_seeks;
    lock.unlock();
    MoveTo(target, seeks);
}

// Sets the clock forward first and lets Advance(0) hand out everything overdue at the new time, so
// many trades of a symbol become one notice. Every watched symbol is then told that all its sets
// may have changed.
void DemoMarket::Sleep(int64_t millis)
{
    {
        // The inner block gives the lock back before Advance takes it again.
        std::lock_guard guard(m_lock);
        m_now.store(Now() + millis, std::memory_order_release);
    }
    Advance(0);
    std::lock_guard guard(m_lock);
    for (auto& [symbol, watched] : m_watched)
        Tell(watched, { .kind = NoticeSymbol, .symbol = symbol, .moment = NowOf(symbol), .sets = AllSets });
}

void DemoMarket::AdvanceTo(Moment target)
{
    std::unique_lock lock(m_lock);
    int seeks = m_seeks;
    lock.unlock();
    MoveTo(target, seeks);
}

// Steps through everything due up to the target and then sets the clock to it. The lock is taken
// anew for each step, so readers can subscribe in between. A target in the past does not turn the
// clock back, and after a seek the clock is left where the seek put it.
void DemoMarket::MoveTo(Moment target, int seeks)
{
    while (StepOnce(target, seeks)) { }
    std::lock_guard guard(m_lock);
    if (seeks == m_seeks)
        m_now.store(std::max(Now(), target), std::memory_order_release);
}

// Moves to the earliest of midnight, next event and next due symbol, and hands out all that is due
// by then. Returns false when nothing is due up to the limit or a seek has made the caller's count
// old, and true when it should be called again.
bool DemoMarket::StepOnce(Moment limit, int seeks)
{
    std::lock_guard guard(m_lock);
    if (seeks != m_seeks)
        return false;
    Moment midnight = MidnightOf(m_plannedDate) + market::Day;
    Moment event = m_nextEvent < m_events.size() ? m_events[m_nextEvent].moment : Never;
    Moment due = m_due.empty() ? Never : m_due.front().step * StepMillis;
    Moment next = std::min({ midnight, event, due });
    if (next > limit)
        return false;
    // After a sleep the next moment may lie behind the clock; the maximum keeps the time from
    // going back.
    int64_t step = StepOf(std::max(next, Now()));
    Moment now = step * StepMillis;
    m_now.store(now, std::memory_order_release);
    // The next date is planned only when the old one has no events left, because PlanDate clears
    // the list. It takes the date that begins at this midnight, not that of the clock, so after a
    // long sleep each date gets its turn.
    if (now >= midnight && event >= midnight)
        PlanDate(DateOf(midnight));
    for (; m_nextEvent < m_events.size() && m_events[m_nextEvent].moment <= now; ++m_nextEvent) {
        // A copy, because the insertion below may move the whole list in memory.
        auto notice = m_events[m_nextEvent].notice;
        notice.moment = notice.symbol == NoSymbol ? now : ShownAt(notice.symbol, now);
        // The new table must be in place before the notice goes out, since readers fetch the list
        // of symbols in answer to it.
        if (notice.kind == NoticeExchangeStart)
            RebuildTable(now);
        // The plan holds only the times of the strategies; whether one has a hit is found out when
        // its time comes. Without a hit nothing is told.
        if (notice.kind == NoticeMessage && notice.value == StrategyMessage) {
            auto hit = FindStrategyHit(m_world, m_plannedDate, notice.first);
            if (!hit)
                continue;
            Moment shown = WhenShown(hit->symbol, MidnightOf(m_plannedDate) + notice.first * Second);
            if (shown > now) {
                // A symbol shown late must not be given away early by its hit, so the notice is
                // put back for when its data are shown. The new place lies behind the current one,
                // so m_nextEvent stays right. notice.first still holds the original second, so the
                // next round finds the same hit.
                m_events.insert(std::ranges::upper_bound(m_events, shown, {}, &Event::moment), { shown, notice });
                continue;
            }
            notice.text = std::move(hit->message);
        }
        if (notice.symbol == NoSymbol)
            TellAll(notice);
        else if (auto watched = m_watched.find(notice.symbol); watched != m_watched.end())
            Tell(watched->second, notice);
    }
    if (now >= MidnightOf(m_plannedDate) + market::Day) // after a sleep, the events of all its dates come first
        return true;
    while (!m_due.empty() && m_due.front().step <= step) {
        auto [dueStep, symbol] = m_due.front();
        std::ranges::pop_heap(m_due, std::greater {});
        m_due.pop_back();
        auto watched = m_watched.find(symbol);
        // Entries are never taken out of the heap when a plan changes. An entry counts only if its
        // step is the one the symbol now waits for; others stem from an earlier plan or from a
        // symbol no longer watched.
        if (watched != m_watched.end() && watched->second.dueStep == dueStep)
            TellSymbol(symbol, watched->second, ShownAt(symbol, now));
    }
    return true;
}

// Takes a copy, since it sets the time and translates the text before posting.
void DemoMarket::TellAll(Notice notice)
{
    notice.moment = Now();
    notice.text = Shown(std::move(notice.text));
    for (auto* queue : m_readers)
        queue->Post(notice);
}

// A queue gets the notice once, however many times it has subscribed to the symbol.
void DemoMarket::Tell(const Watched& watched, const Notice& notice)
{
    for (auto& reader : watched.readers)
        reader.queue->Post(notice);
}

// Puts a symbol at a moment of its day: which day it is, its trades, its sets and how many trades
// have already happened. Those count as known and are not told as ticks. The moment is the one
// shown for the symbol, so lateness is already taken off.
void DemoMarket::Enter(SymbolNo symbol, Watched& watched, Moment moment)
{
    watched.day = m_world.DayAt(symbol, moment);
    watched.trading = m_world.TradingOn(symbol, watched.day);
    watched.sets = SetsOf(m_world, symbol);
    watched.next = watched.trading ? watched.trading->CountAt(MillisOn(watched.day, moment)) : 0;
    Plan(symbol, watched, moment);
}

// The next time at which something about the symbol changes: a trade, the beat, or a new day.
void DemoMarket::Plan(SymbolNo symbol, Watched& watched, Moment after)
{
    // The beginning of the next day is the latest possible time, so each symbol always has
    // something planned.
    Moment next = m_world.SunriseOf(symbol, watched.day + 1);
    if (watched.trading) {
        auto& trading = *watched.trading;
        if (watched.next < std::ssize(trading.trades))
            next = std::min(next, trading.midnight + trading.trades[watched.next].millis);
        Moment open = trading.midnight + trading.hours.OpenMillis(),
               close = trading.midnight + trading.hours.CloseMillis();
        // The futures that an index is compared with trade on after its close.
        bool hasSpread = m_world.SymbolAt(symbol).type == TypeMarketIndex;
        Moment first = open - 30 * Minute, last = close + (hasSpread ? 20 : 10) * Minute;
        // The first beat after the given time, on a grid that starts at first. Twelve seconds
        // after first gives 12 - 2 + 5 = 15, and exactly ten also gives 15, so the beat never
        // falls on the time just handled.
        Moment beat = after < first ? first : after - (after - first) % Beat + Beat;
        if (beat <= last)
            next = std::min(next, beat);
        else if (m_world.SymbolAt(symbol).type == TypeStock && after < close + 60 * Minute)
            next = std::min(next, close + 60 * Minute); // the volume of the after-hours session
    } else if (auto sets = watched.sets; sets) {
        // Symbols without trades of their own but with sets are told every two seconds from 9:00
        // on, rankings until 15:01 and others until 13:35.
        Moment start = MidnightOf(market::TradingDate(watched.day));
        int last = m_world.SymbolAt(symbol).type == TypeRanking ? 1501 : 1335;
        if (after < start + SecondsOfClock(last) * Second)
            next = std::min(next, std::max(start + SecondsOfClock(900) * Second, after + 2 * Second));
    }
    // Up to here the times are those shown for the symbol; WhenShown turns them into times of the
    // clock. The step is at least the next one, or the loop over m_due in StepOnce would meet the
    // symbol again in the same step without end.
    watched.dueStep = std::max(StepOf(WhenShown(symbol, next)), StepOf(Now() + 1));
    m_due.push_back({ watched.dueStep, symbol });
    std::ranges::push_heap(m_due, std::greater {});
}

// Finds out what has changed for a symbol since its last plan, tells it in one notice and plans
// the next time. On a new day it only enters that day and says so, as readers then begin anew.
void DemoMarket::TellSymbol(SymbolNo symbol, Watched& watched, Moment now)
{
    if (now >= m_world.SunriseOf(symbol, watched.day + 1)) {
        Enter(symbol, watched, now);
        return Tell(watched, { .kind = NoticeSunrise, .symbol = symbol, .moment = now });
    }
    if (!watched.trading) {
        Plan(symbol, watched, now);
        return Tell(watched, { .kind = NoticeSymbol, .symbol = symbol, .moment = now, .sets = watched.sets });
    }
    auto& trading = *watched.trading;
    int32_t millis = MillisOn(watched.day, now);
    Notice notice { .kind = NoticeSymbol, .symbol = symbol, .moment = now, .sets = 0 };
    int before = watched.next;
    // All trades up to now go into a single tick. It carries the price and volume of the last one
    // and the day's total after it.
    while (watched.next < std::ssize(trading.trades) && trading.trades[watched.next].millis <= millis)
        ++watched.next;
    if (watched.next > before) {
        auto& trade = trading.trades[watched.next - 1];
        notice.kind = NoticeTick;
        notice.sets = TradeSets & watched.sets;
        // Option chains look for the last price, field 48, among the sets.
        if (m_world.SymbolAt(symbol).type == TypeOption && (!before || trading.trades[before - 1].price != trade.price))
            notice.sets |= SetBit(FieldPrice);
        notice.price = trade.price;
        notice.lastVolume = trading.VolumeOf(watched.next - 1);
        notice.volume = trade.total;
    }
    // A step covers the time since the one before it.
    int32_t sinceOpen = millis - trading.hours.OpenMillis();
    // Holds for the first step at or after a beat, since a step rarely falls on the beat itself.
    // The condition for the minute below works the same way.
    if (sinceOpen % Beat < StepMillis) {
        notice.sets |= watched.sets & (sinceOpen < 0 ? TrialSets : BeatSets);
        if (sinceOpen >= 0 && sinceOpen < OddOpeningMillis)
            notice.sets |= watched.sets & SetBit(SetOddLotTrialMatches);
        if (sinceOpen % Minute < StepMillis)
            notice.sets |= watched.sets & MinuteSets;
        if (watched.sets & OddSets && sinceOpen >= OddOpeningMillis) {
            auto& odd = trading.OddTrades();
            // Looks for an odd-lot trade after the step before and up to this one. The + 1 leaves
            // out a trade exactly on the earlier step, which has been told already.
            auto found = std::ranges::lower_bound(odd, millis - StepMillis + 1, {}, &Trade::millis);
            if (found != odd.end() && found->millis <= millis)
                notice.sets |= OddSets;
        }
    }
    // Must follow the loop over the trades, as it plans from watched.next.
    Plan(symbol, watched, now);
    // A notice without sets would tell a reader nothing, so the trades stand in.
    if (!notice.sets)
        notice.sets = SetBit(SetTrades);
    Tell(watched, notice);
}

void DemoMarket::Seek(int date, int hhmmss)
{
    std::lock_guard guard(m_lock);
    Moment now = MidnightOf(date) + (hhmmss / 10000 * 3600 + hhmmss / 100 % 100 * 60 + hhmmss % 100) * Second;
    // Whoever is moving the clock just now holds the old count and stops at its next step, without
    // setting the time afterwards.
    ++m_seeks;
    m_now.store(now, std::memory_order_release);
    // Old plans are void. Enter fills the heap again for each watched symbol, and it plans from
    // the clock, which is why m_now is stored first.
    m_due.clear();
    PlanDate(date);
    // Events up to the new time count as past and are not told.
    m_nextEvent = size_t(std::ranges::upper_bound(m_events, now, {}, &Event::moment) - m_events.begin());
    RebuildTable(now);
    TellAll({ .kind = NoticeServerTime });
    std::vector<SymbolNo> symbols;
    for (auto& [symbol, watched] : m_watched)
        symbols.push_back(symbol);
    // The map has no fixed order; sorting makes the notices come in the same order each time.
    std::ranges::sort(symbols);
    for (auto symbol : symbols) {
        auto& watched = m_watched[symbol];
        int day = watched.day;
        Moment shown = ShownAt(symbol, now);
        Enter(symbol, watched, shown);
        // A new day is announced only if the seek led to another one. All sets are told in either
        // case, since going back within a day changes them too.
        if (day != watched.day)
            Tell(watched, { .kind = NoticeSunrise, .symbol = symbol, .moment = shown });
        Tell(watched, { .kind = NoticeSymbol, .symbol = symbol, .moment = shown, .sets = AllSets });
    }
}

// Calls latenessOf under m_lock, so that function must not come back into a method that takes it.
// A watched symbol whose lateness changes is entered again at its new shown time and announced
// like a new day.
void DemoMarket::SetLateness(const std::function<Lateness(const Symbol&)>& latenessOf)
{
    std::lock_guard guard(m_lock);
    for (auto& symbol : m_world.universe.symbols) {
        auto lateness = latenessOf(symbol);
        if (m_lateness[symbol.number].exchange(lateness) == lateness)
            continue;
        if (auto watched = m_watched.find(symbol.number); watched != m_watched.end()) {
            Moment shown = NowOf(symbol.number);
            Enter(symbol.number, watched->second, shown);
            Tell(watched->second, { .kind = NoticeSunrise, .symbol = symbol.number, .moment = shown });
        }
    }
}

// The moment whose data a symbol shows at a given time of the clock, the counterpart of WhenShown.
// With 15 minutes of lateness, 10:00 shows 9:45. A held symbol shows the present only once its day
// has closed.
Moment DemoMarket::ShownAt(SymbolNo symbol, Moment moment) const
{
    auto lateness = m_lateness[symbol].load();
    if (lateness.hold == Lateness::None)
        return moment - lateness.minutes * Minute;
    if (WhenShown(symbol, moment) == moment)
        return moment;
    // Until the close it stands at the beginning of its day, or one millisecond before it, which
    // still belongs to the day before and so shows that day's end.
    return m_world.SunriseOf(symbol, m_world.DayAt(symbol, moment)) - (lateness.hold == Lateness::AtLastClose);
}

// When the data of a moment come to be shown: later by the minutes of lateness, or for a held
// symbol at the close of its day. Moments after the close are shown at once, and so is the
// beginning of the day for AtSunrise.
Moment DemoMarket::WhenShown(SymbolNo symbol, Moment moment) const
{
    auto lateness = m_lateness[symbol].load();
    if (lateness.hold == Lateness::None)
        return moment + lateness.minutes * Minute;
    int day = m_world.DayAt(symbol, moment);
    if (lateness.hold == Lateness::AtSunrise && moment == m_world.SunriseOf(symbol, day))
        return moment;
    return std::max(moment, MidnightOf(market::TradingDate(day)) + m_world.prices.HoursOn(symbol, day).CloseMillis());
}

// Plays everything up to 8:00 of the next trading day, where Seek would leap over it. Called
// before 8:00 on a trading day, it still goes to the day after.
void DemoMarket::NextDay()
{
    int date = DateOf(Now());
    AdvanceTo(MidnightOf(market::TradingDate(TradingDayNumber(date) + 1)) + SecondsOfClock(800) * Second);
}

void DemoMarket::Reconnect()
{
    // One lock for both, so no other notice can come between the cut and the return of the line.
    std::lock_guard guard(m_lock);
    TellAll({ .kind = NoticeStatus, .value = CutCode });
    TellAll({ .kind = NoticeStatus, .value = LineStands });
}

// Everything of a date that is not a trade: the script of the first trading date, and the news.
void DemoMarket::PlanDate(int date)
{
    m_plannedDate = date;
    m_events.clear();
    m_nextEvent = 0;
    auto add = [&](Moment time, Notice notice) { m_events.push_back({ MidnightOf(date) + time, std::move(notice) }); };
    for (auto& provider : m_news->Providers()) {
        add(6 * 60 * Minute, { .kind = NoticeNewsSunrise, .value = date, .text = provider.code });
        for (auto& headline : *m_news->Of(provider.code, date)) {
            Moment time
                = (headline.time / 10000 * 3600 + headline.time / 100 % 100 * 60 + headline.time % 100) * Second;
            add(time,
                { .kind = NoticeNews, .value = date, .first = headline.sequence, .count = 1, .text = provider.code });
            for (auto& related : headline.related)
                if (auto symbol = m_world.universe.Find(related); symbol != NoSymbol)
                    add(time,
                        { .kind = NoticeSymbolNews,
                            .symbol = symbol,
                            .value = date,
                            .first = headline.sequence,
                            .text = provider.code });
        }
    }
    // Each minute from 9:01 to 13:31, both included, which makes 271 times. The rankings are
    // announced either as one group or symbol by symbol, never both.
    for (Moment time = (9 * 60 + 1) * Minute; time <= (13 * 60 + 31) * Minute; time += Minute) {
        if (!m_world.options.tellsRanksBySymbol)
            add(time, { .kind = NoticeGroup, .value = RankingGroups, .text = RankingGroup });
        else
            for (auto* ranking : RankingSymbols)
                add(time,
                    { .kind = NoticeTickList,
                        .symbol = m_world.universe.Find(ranking),
                        .value = SetTrades,
                        .count = 1 });
    }
    auto at = [](int hhmm) { return SecondsOfClock(hhmm) * Second; };
    for (auto& message : DailyMessages) {
        if (IsTradingDay(date))
            add(at(message.time),
                { .kind = NoticeMessage, .text = WriteMessage(date, message.time, message.title, message.text, "0") });
    }
    for (auto time : StrategyTimes(date))
        add(time * Second, { .kind = NoticeMessage, .value = StrategyMessage, .first = time });
    auto addChange = [&](Moment time, int exchange) {
        // The order matters: on the first of the three StepOnce rebuilds the table, and the other
        // two follow at the same moment.
        for (auto kind : { NoticeExchangeStart, NoticeExchangeEnd, NoticeExchange })
            add(time, { .kind = kind, .value = exchange });
    };
    // Compares with the day before, so both the change into the other season and the way back are
    // told, on the day itself. The first date has nothing to change from.
    if (date > m_world.options.date && IsInOtherSeason(date) != IsInOtherSeason(DateOfDays(DaysSince1970(date) - 1)))
        addChange(at(600), ExchangeUnitedStates);
    // Zero on days without trading. The check of lastDay below then also keeps symbols with the
    // expiry 0 from matching.
    int lastDay = IsTradingDay(date) ? market::TradingDate(TradingDayNumber(date) - 1) : 0;
    for (int exchange : { ExchangeTaiwan, ExchangeHongKong }) {
        bool hasEndedWarrants = std::ranges::any_of(m_world.universe.symbols, [&](auto& symbol) {
            return lastDay && symbol.expiry == lastDay && symbol.exchange == exchange && !IsContract(symbol);
        });
        if (hasEndedWarrants)
            addChange(at(800), exchange);
    }
    for (auto time : ContractChanges(date)) {
        addChange(time, ExchangeTaiwanFutures);
        addChange(time, ExchangeHongKong);
        for (int kind : ContractGroups)
            add(time, { .kind = NoticeGroupType, .value = kind });
    }
    if (date == m_world.options.date) {
        auto find = [&](const char* id) { return m_world.universe.Find(id); };
        add(at(1015),
            { .kind = NoticeTickList,
                .symbol = find(ScriptSymbols::Corrected),
                .value = SetTrades,
                .first = 9,
                .count = 1 });
        add(at(1020), { .kind = NoticeSymbol, .symbol = find(ScriptSymbols::LimitChanged), .sets = SetBit(SetTrades) });
        constexpr int Added = 1, Removed = 2;
        // Each change is framed by start and end of its exchange. The start makes StepOnce rebuild
        // the table, so the symbol has come or gone before the notice naming it is read.
        for (auto [time, exchange, change, id] :
            { std::tuple(1040, ExchangeEmerging, Removed, ScriptSymbols::EmergingBefore),
                std::tuple(1040, ExchangeTaiwan, Added, ScriptSymbols::ListedLate),
                std::tuple(1045, ExchangeTaiwan, Removed, ScriptSymbols::Delisted) }) {
            add(at(time), { .kind = NoticeExchangeStart, .value = exchange });
            add(at(time),
                { .kind = NoticeExchangeSymbols, .value = exchange, .first = change, .count = 1, .text = id });
            add(at(time), { .kind = NoticeExchangeEnd, .value = exchange });
            add(at(time), { .kind = NoticeExchange, .value = exchange });
        }
        add(at(1110), { .kind = NoticeInfo, .value = InfoOptionParameters });
        add(at(1119),
            { .kind = NoticeMessage,
                .text = WriteMessage(
                    date, 1119, "線路切換", "示範市場將於 11:20 切換線路，行情會中斷約五秒後自動恢復。", "1") });
        // The first warning comes at 11:19:30, the line is cut at 11:20:00 and stands again at
        // 11:20:05, and the second warning follows at 11:20:06.
        add(at(1120) - 30 * Second, { .kind = NoticeWarning, .value = SlowNetworkWarning, .first = 3, .count = 1 });
        add(at(1120) + 6 * Second, { .kind = NoticeWarning, .value = SlowNetworkWarning });
        add(at(1120), { .kind = NoticeStatus, .value = CutCode });
        add(at(1120) + 5 * Second, { .kind = NoticeStatus, .value = LineStands });
    }
    // StepOnce walks the list in order and Seek searches it by halves, so it must be sorted.
    // Stable, because notices of the same moment, such as start and end of an exchange, must keep
    // the order they were added in.
    std::ranges::stable_sort(m_events, {}, &Event::moment);
}

// Contracts have other hours on their last day, and leave when the next one begins.
std::vector<Moment> DemoMarket::ContractChanges(int date) const
{
    if (!IsTradingDay(date))
        return {};
    int day = TradingDayNumber(date);
    auto endsOn = [&](int other) {
        return std::ranges::any_of(m_world.universe.symbols,
            [&](auto& symbol) { return IsContract(symbol) && symbol.expiry == market::TradingDate(other); });
    };
    std::vector<Moment> times;
    // For a contract that ends on Wednesday, the changes come on Tuesday evening when Wednesday's
    // session begins, on Wednesday at 8:00 and in the evening, and on Thursday at 8:00.
    if (endsOn(day - 1) || endsOn(day))
        times.push_back(SecondsOfClock(800) * Second);
    // The all-day contract's next day begins on the evening of this date; taking off midnight
    // gives the time of day that PlanDate expects.
    if (endsOn(day) || endsOn(day + 1))
        times.push_back(m_world.SunriseOf(m_world.allDayContract, day + 1) - MidnightOf(date));
    return times;
}

bool DemoMarket::IsInOtherSeason(int date) const
{
    return IsSummerTimeInNewYork(date) != IsSummerTimeInNewYork(m_world.options.date);
}

// Builds a new table for the moment: which symbols are listed, the sessions of the other season
// where they apply, and contracts as they are then. Times of New York need no work of their own in
// the season the market started in.
void DemoMarket::RebuildTable(Moment now)
{
    std::vector<bool> missing(m_world.universe.symbols.size());
    auto changed = IsInOtherSeason(DateOf(now)) ? m_inOtherSeason : SymbolList::Changed();
    for (auto& symbol : ShownSymbols()) {
        missing[symbol.number] = !m_world.IsListed(symbol.number, now);
        if (IsContract(symbol))
            changed.emplace(symbol.number, m_world.ContractAt(symbol, now));
    }
    std::shared_ptr<const SymbolTable> table
        = std::make_shared<const SymbolList>(m_world.universe, ShownSymbols(), std::move(changed), std::move(missing));
    // Readers load the table without a lock and keep the old one alive for as long as they hold
    // it.
    std::atomic_store(&m_table, std::move(table));
    std::lock_guard guard(m_tablesLock);
    // The groups were cut down to the symbols of the old table. They are cleared only after the
    // new one is stored, or another thread could make them from the old table again.
    m_groups.clear();
}

// --- readers

void DemoMarket::Attach(NoticeQueue& queue)
{
    // Only the pointer is kept, so a queue must be detached before it is destroyed. Attaching
    // twice changes nothing.
    std::lock_guard guard(m_lock);
    if (std::ranges::find(m_readers, &queue) == m_readers.end())
        m_readers.push_back(&queue);
}

// Also ends all subscriptions of the queue, whatever their count, and forgets symbols that nobody
// else watches. Their entries in the heap stay and are passed over when their step comes.
void DemoMarket::Detach(NoticeQueue& queue)
{
    std::lock_guard guard(m_lock);
    std::erase(m_readers, &queue);
    for (auto& [symbol, watched] : m_watched)
        std::erase_if(watched.readers, [&](auto& reader) { return reader.queue == &queue; });
    std::erase_if(m_watched, [](auto& entry) { return entry.second.readers.empty(); });
}

void DemoMarket::Subscribe(NoticeQueue& queue, SymbolNo symbol, int)
{
    if (symbol < 0 || symbol >= std::ssize(m_world.universe.symbols))
        return;
    std::lock_guard guard(m_lock);
    auto [place, isNew] = m_watched.try_emplace(symbol);
    auto& watched = place->second;
    // Only the first subscriber starts the planning; later ones join where the symbol stands and
    // do not disturb its ticks.
    if (isNew)
        Enter(symbol, watched, NowOf(symbol));
    auto reader = std::ranges::find(watched.readers, &queue, &Watched::Reader::queue);
    if (reader == watched.readers.end())
        watched.readers.push_back({ &queue, 1 });
    else
        ++reader->count;
}

void DemoMarket::Unsubscribe(NoticeQueue& queue, SymbolNo symbol, int)
{
    std::lock_guard guard(m_lock);
    auto watched = m_watched.find(symbol);
    if (watched == m_watched.end())
        return;
    auto& readers = watched->second.readers;
    auto reader = std::ranges::find(readers, &queue, &Watched::Reader::queue);
    // The count goes down only if the queue is found. A queue that subscribed three times stays
    // until the third call.
    if (reader == readers.end() || --reader->count > 0)
        return;
    readers.erase(reader);
    if (readers.empty())
        m_watched.erase(watched);
}

// --- data

int DemoMarket::TradingDate(SymbolNo symbol, Moment moment) const
{
    return market::TradingDate(m_world.DayAt(symbol, moment));
}

bool DemoMarket::Read(SymbolNo symbol, Moment moment, Quote& quote) const
{
    ReadQuote(m_world, symbol, moment, quote);
    // A date of 0 is how the quote says that there was nothing to read.
    return quote.date != 0;
}

std::string DemoMarket::QuoteText(SymbolNo symbol, Moment moment, int field) const
{
    return Shown(ReadQuoteText(m_world, symbol, moment, field));
}

bool DemoMarket::Read(SymbolNo symbol, int set, Moment moment, Records& records) const
{
    return ReadSet(m_world, symbol, set, moment, records);
}

std::vector<Bar> DemoMarket::Bars(SymbolNo symbol, const BarQuery& query, Moment moment) const
{
    return ReadBars(m_world, symbol, query, moment);
}

int DemoMarket::HistoryDate(SymbolNo symbol, int, Moment moment) const
{
    int day = m_world.DayAt(symbol, moment) - 1;
    // The day before the moment's own, or 0 if the symbol was not yet listed then. With a first
    // day of 100 and 40 listed days, day 60 still has history and day 59 has none.
    return day < m_world.firstDay - m_world.InstrumentAt(symbol).listedDays ? 0 : market::TradingDate(day);
}

int DemoMarket::BarLotSize(SymbolNo symbol, int) const
{
    // At least 1, also for symbols without a unit of shares.
    return std::max(1, m_world.SymbolAt(symbol).unitShares);
}

std::vector<SeriesRecord> DemoMarket::Series(SymbolNo symbol, const SeriesQuery& query, Moment moment) const
{
    return ReadSeries(m_world, symbol, query, moment);
}

bool DemoMarket::HasSeries(SymbolNo symbol, int kind, int frequency) const
{
    // Without the namespace the name would mean this method itself.
    return market::HasSeries(m_world.SymbolAt(symbol), kind, frequency);
}

std::string DemoMarket::ExtendedAttribute(SymbolNo symbol, int kind) const
{
    for (auto& [found, text] : ExtendedAttributes(symbol))
        if (found == kind)
            return text;
    return {};
}

std::vector<std::pair<int, std::string>> DemoMarket::ExtendedAttributes(SymbolNo symbol) const
{
    auto attributes = ReadAttributes(m_world, symbol);
    for (auto& [kind, text] : attributes)
        Translate(m_world.options.translator, text);
    return attributes;
}

std::vector<Relation> DemoMarket::Relations(SymbolNo symbol, int kind) const
{
    return ReadRelations(m_world, symbol, kind);
}
std::vector<Relation> DemoMarket::Benchmarks(SymbolNo symbol) const
{
    return ReadBenchmarks(m_world, symbol);
}
std::vector<Signal> DemoMarket::Signals(SymbolNo alert, int date, Moment moment, int after) const
{
    return ReadSignals(m_world, alert, date, moment, after);
}

std::vector<std::string> DemoMarket::StrategyHits(Moment moment) const
{
    std::vector<std::string> messages;
    int date = DateOf(moment);
    for (auto time : StrategyTimes(date)) {
        Moment found = MidnightOf(date) + time * Second;
        // Relies on the times coming in ascending order.
        if (found > moment)
            break;
        // The same test as in StepOnce, so the list holds what has been told by then and no hit of
        // a symbol still held back.
        if (auto hit = FindStrategyHit(m_world, date, time); hit && WhenShown(hit->symbol, found) <= moment)
            messages.push_back(Shown(std::move(hit->message)));
    }
    return messages;
}

// Groups are made at the first request and kept until RebuildTable clears them. Only the rankings
// depend on the time of day, and they are sorted anew once a minute.
std::shared_ptr<const std::vector<Group>> DemoMarket::Groups(int kind) const
{
    std::unique_lock guard(m_tablesLock);
    auto& made = m_groups[kind];
    if (!made)
        made = std::make_shared<const std::vector<Group>>(Shown(ListedOf(*Symbols(), MakeGroups(m_world, kind))));
    // made refers into the map, which may be cleared as soon as the lock is released; this copy
    // keeps the groups alive.
    auto groups = made;
    auto minute = Now() / Minute * Minute;
    if (kind != RankingGroups)
        return groups;
    if (m_ranking.second && m_ranking.first == minute)
        return m_ranking.second;
    // Ranking reads a quote for every symbol, and the clock thread needs this lock to rebuild the
    // table. Two threads may therefore rank the same minute at once; both results are valid, and
    // the later one is kept.
    guard.unlock();
    auto ranked = std::make_shared<const std::vector<Group>>(RankByValue(*this, *groups, minute));
    guard.lock();
    m_ranking = { minute, ranked };
    return ranked;
}

std::shared_ptr<const market::Table> DemoMarket::InfoTable(int table) const
{
    std::lock_guard guard(m_tablesLock);
    // Made once and kept for the life of the market, as RebuildTable clears only the groups.
    auto [place, isNew] = m_tables.try_emplace(table);
    if (isNew)
        place->second = Shown(MakeInfoTable(m_world, table));
    return place->second;
}

std::shared_ptr<const market::Table> DemoMarket::DatabaseItem(SymbolNo symbol, int item, Moment moment) const
{
    return Shown(ReadItem(m_world, symbol, item, moment));
}

std::optional<FixedPage> DemoMarket::ReadPage(SymbolNo symbol, int page, Moment moment) const
{
    return Shown(MakePage(m_world, symbol, page, moment));
}

// --- news

std::vector<NewsProvider> DemoMarket::NewsProviders() const
{
    return Shown(m_news->Providers());
}
std::vector<NewsCategory> DemoMarket::NewsCategories() const
{
    return Shown(m_news->Categories());
}
std::vector<NewsDate> DemoMarket::NewsDates(std::string_view provider, Moment moment) const
{
    return m_news->Dates(provider, moment);
}
std::string DemoMarket::NewsText(std::string_view provider, int date, int sequence) const
{
    return Shown(m_news->Text(provider, date, sequence));
}

std::vector<Headline> DemoMarket::Headlines(
    std::string_view provider, int date, int first, int count, Moment moment) const
{
    // Compares the distance from first instead of adding first and count, so a very large count
    // does not overflow.
    return Shown(m_news->Until(provider, date, moment,
        [&](auto& headline) { return headline.sequence >= first && headline.sequence - first < count; }));
}

std::vector<Headline> DemoMarket::SymbolHeadlines(SymbolNo symbol, int lastDate, int days, Moment moment) const
{
    std::vector<Headline> found;
    auto& id = m_world.SymbolAt(symbol).id;
    auto isAboutIt = [&](auto& headline) { return std::ranges::find(headline.related, id) != headline.related.end(); };
    // Goes back day by day from lastDate, weekends included, and no further than the news desk
    // keeps its news.
    for (int i = 0; i < std::min(days, NewsDesk::KeptDays); ++i)
        for (auto& provider : m_news->Providers())
            std::ranges::move(m_news->Until(provider.code, DateOfDays(DaysSince1970(lastDate) - i), moment, isAboutIt),
                std::back_inserter(found));
    // Newest first. Headlines of the same second stay in the order in which the providers were
    // asked.
    std::ranges::stable_sort(
        found, std::greater {}, [](auto& headline) { return std::pair(headline.date, headline.time); });
    return Shown(std::move(found));
}

}
