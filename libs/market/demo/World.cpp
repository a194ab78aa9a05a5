/*
 * Works out, from the options and a symbol, which trading day is on show at a moment, which
 * contracts are listed then and what trades a day holds. DayAt steps back through SunriseOf, and
 * IsListed and ContractAt build on it. TradingOn makes a day on first request and keeps it in a
 * cache of limited size; for an index it leans on BreadthOn or MoneyOf, which in turn call
 * TradingOn for the stocks. Because of these nested calls, neither cache lock is held while a day
 * or a breadth is made.
 */
#include "libs/market/demo/World.h"
#include "libs/market/demo/SubIndustries.h"
#include "libs/market/demo/UniverseBuilder.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include "libs/market/Calendar.h"
#include "libs/market/Random.h"

#include <algorithm>
#include <thread>

namespace market {
namespace {

constexpr size_t MakerCount = 4;
constexpr size_t MaxDayBytes = 150 << 20;
const Moment Never = MidnightOf(20991231); // for whoever adds to it

}

int32_t MillisOn(int day, Moment moment)
{
    // Twenty days are 1,728,000,000 ms, which an int32_t holds; twenty-five would overflow it.
    return int32_t(std::clamp<Moment>(moment - MidnightOf(TradingDate(day)), -20 * Day, 20 * Day));
}

World::World(const MarketOptions& given)
    : options(given)
    , universe(BuildUniverse(given.seed, given.date, given.isSmall, given.tellsRanksBySymbol))
    , firstDay(TradingDayNumber(given.date))
    , prices(given.seed, universe, firstDay, given.isFalling)
    , allDayContract(universe.Find("FITXN*1.TF"))
{
}

// A session opening at 9:00 has its sunrise at 8:00, one opening at 7:00 at 6:45. Days that open
// the evening before or run past midnight begin ten minutes ahead of their opening. Never, for
// days after a contract's expiry, makes DayAt settle on its last day.
Moment World::SunriseOf(SymbolNo symbol, int day) const
{
    auto& info = SymbolAt(symbol);
    if (info.expiry && !InstrumentAt(symbol).nearMonth && TradingDate(day) > info.expiry)
        return Never;
    auto hours = prices.HoursOn(symbol, day);
    auto open = hours.OpenMillis();
    bool opensInTheEvening = open < 0 || hours.CloseMillis() > Day;
    return MidnightOf(TradingDate(day))
        + (opensInTheEvening ? open - 10 * Minute : std::min<Moment>(8 * 60 * Minute, open - 15 * Minute));
}

// Starts one day ahead, since an evening session already belongs to the next trading day.
int World::DayAt(SymbolNo symbol, Moment moment) const
{
    int day = TradingDayNumber(DateOf(moment)) + 1;
    while (moment < SunriseOf(symbol, day))
        --day;
    return day;
}

bool World::IsListed(SymbolNo symbol, Moment moment) const
{
    auto& id = SymbolAt(symbol).id;
    auto at = [&](int hhmm) { return MidnightOf(TradingDate(firstDay)) + SecondsOfClock(hhmm) * Second; };
    if (id == ScriptSymbols::ListedLate)
        return moment >= at(1040);
    if (id == ScriptSymbols::EmergingBefore)
        return moment < at(1040);
    if (id == ScriptSymbols::Delisted)
        return moment < at(1045);
    if (!SymbolAt(symbol).expiry || InstrumentAt(symbol).nearMonth)
        return true;
    int date = TradingDate(ContractDayAt(symbol, moment));
    return date >= InstrumentAt(symbol).firstDate && date <= SymbolAt(symbol).expiry;
}

std::pair<SymbolNo, SymbolNo> World::CallAndPutOf(const Symbol& option) const
{
    constexpr int CallToPut = 'M' - 'A';
    bool isCall = option.right == 'C';
    auto id = option.id;
    // The month letter is two places before the dot; twelve letters on, the A of a call becomes
    // the M of its put.
    auto& month = id[id.rfind('.') - 2];
    month = char(month + (isCall ? CallToPut : -CallToPut));
    auto other = universe.Find(id);
    return isCall ? std::pair(option.number, other) : std::pair(other, option.number);
}

int World::ContractDayAt(SymbolNo symbol, Moment moment) const
{
    constexpr Moment Morning = 8 * 60 * Minute;
    return SymbolAt(symbol).exchange == ExchangeTaiwanFutures ? DayAt(allDayContract, moment)
                                                              : TradingDayNumber(DateOf(moment - Morning));
}

Symbol World::ContractAt(const Symbol& shown, Moment moment) const
{
    auto symbol = shown;
    symbol.sessions = prices.SessionsOn(symbol.number, DayAt(symbol.number, moment));
    int expiry = prices.ExpiryOn(symbol.number, ContractDayAt(symbol.number, moment));
    auto suffix = symbol.id.substr(symbol.id.rfind('.'));
    auto real = universe.Find(symbol.product + ShortMonth(expiry) + suffix);
    // Without a contract of exactly this expiry, only the sessions change.
    if (symbol.readId.empty() || real == NoSymbol || SymbolAt(real).expiry != expiry)
        return symbol;
    symbol.expiry = expiry;
    symbol.readId = SymbolAt(real).id;
    symbol.tradeId = SymbolAt(real).tradeId;
    if (!symbol.twinId.empty())
        symbol.twinId = symbol.readId;
    return symbol;
}

std::shared_ptr<const TradingDay> World::TradingOn(SymbolNo symbol, int day) const
{
    auto& instrument = InstrumentAt(symbol);
    if (instrument.model == Model::Mirror)
        return TradingOn(instrument.underlying, day);
    if (instrument.model == Model::None || instrument.model >= Model::Samples)
        return nullptr;
    // The cast to uint32_t keeps a negative day from spreading its sign bits over the symbol's
    // half.
    auto key = uint64_t(uint32_t(symbol)) << 32 | uint32_t(day);
    {
        // Released before the day is made: making an index calls TradingOn again, and the mutex
        // isn't recursive.
        std::lock_guard guard(m_daysLock);
        if (auto found = m_days.find(key); found != m_days.end()) {
            found->second.used = ++m_uses;
            return found->second.day;
        }
    }
    TradingDay::MoneyAt moneyAt;
    auto& info = SymbolAt(symbol);
    auto issues = universe.issues.find(symbol);
    // Earlier days leave moneyAt empty, so an index's past needs no trades of its issues.
    if (issues != universe.issues.end() && day >= firstDay) {
        if (IsSubIndustry(info)) {
            moneyAt = [money = MoneyOf(issues->second, day)](int32_t millis) {
                int bin = Breadth::BinAt(millis);
                return bin < 0 ? 0 : money[size_t(bin)];
            };
        } else {
            moneyAt = [&info, part = issues->second.part, breadth = BreadthOn(day)](int32_t millis) {
                return int64_t(part * double(breadth->Index(info, Count::Value, Breadth::BinAt(millis))));
            };
        }
    }
    auto made = std::make_shared<const TradingDay>(options.seed, prices, universe, symbol, day, options.activity,
        moneyAt, symbol == m_busySymbol ? m_busyTrades.load() : 0);
    std::lock_guard guard(m_daysLock);
    // Drops what was used before the median use: of uses 3, 7, 9 and 12 the limit is 9, so two go.
    // Readers keep dropped days alive by their shared_ptr.
    if (m_dayBytes > MaxDayBytes) {
        std::vector<uint64_t> uses;
        for (auto& [other, cached] : m_days)
            uses.push_back(cached.used);
        auto middle = uses.begin() + ptrdiff_t(uses.size() / 2);
        std::ranges::nth_element(uses, middle);
        std::erase_if(m_days, [&, limit = *middle](auto& entry) {
            if (entry.second.used >= limit)
                return false;
            m_dayBytes -= entry.second.day->Bytes();
            return true;
        });
    }
    // If another thread made the same day meanwhile, its copy stays, is returned and is counted
    // once.
    auto [place, isNew] = m_days.try_emplace(key, Cached { made, ++m_uses });
    if (isNew)
        m_dayBytes += made->Bytes();
    return place->second.day;
}

std::vector<int64_t> World::MoneyOf(const Issues& issues, int day) const
{
    std::vector<int64_t> sum(Breadth::Bins);
    for (SymbolNo issue : issues.symbols)
        if (auto trading = TradingOn(issue, day))
            std::ranges::transform(sum, MoneyByBin(*trading), sum.begin(), std::plus());
    return sum;
}

void World::SetLeastTrades(SymbolNo symbol, int count) const
{
    // Stored before the symbol, so that TradingOn, which reads them the other way round, doesn't
    // pair a new symbol with the old count. Days already cached aren't remade.
    m_busyTrades = count;
    m_busySymbol = symbol;
}

size_t World::GetCachedBytes() const
{
    std::lock_guard guard(m_daysLock);
    return m_dayBytes;
}

std::shared_ptr<const Breadth> World::BreadthOn(int day) const
{
    std::promise<std::shared_ptr<const Breadth>> promise;
    {
        std::unique_lock lock(m_breadthLock);
        auto found = std::ranges::find(m_breadths, day, &std::pair<int, SharedBreadth>::first);
        if (found != m_breadths.end()) {
            // A copy, because the entry may be erased once the lock is open.
            auto breadth = found->second;
            lock.unlock(); // others may ask for another day meanwhile
            return breadth.get();
        }
        if (m_breadths.size() >= 2)
            m_breadths.erase(m_breadths.begin());
        // Entered before the work begins, so that a second caller waits for this result instead of
        // making it too.
        m_breadths.emplace_back(day, promise.get_future());
    }
    // Two thousand stocks at once; their trades are kept for whoever looks at them next.
    std::vector<std::jthread> makers;
    for (size_t first = 0; first < MakerCount; ++first)
        makers.emplace_back([this, day, first] {
            for (size_t i = first; i < universe.symbols.size(); i += MakerCount)
                if (universe.symbols[i].type == TypeStock)
                    TradingOn(SymbolNo(i), day);
        });
    // Joins the threads, so the trades are made before the breadth reads them.
    makers.clear();
    auto breadth = std::make_shared<const Breadth>(
        universe, [&](SymbolNo symbol, auto& take) { take(*TradingOn(symbol, day)); });
    promise.set_value(breadth);
    return breadth;
}

}
