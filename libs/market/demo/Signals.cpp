/*
 * Scans a stock's trades of one day in time order and notes where they meet alert conditions, then
 * serves those hits as signals. FindHits appends one stock's hits under their alert numbers.
 * World::HitsOn runs it over the stocks of an exchange, sorts and numbers the result, and keeps a
 * few days of it under m_hitsLock. ReadSignals cuts such a day at the asked moment, so hits that
 * lie later in the day stay hidden until then.
 */
#include "libs/market/demo/Signals.h"

#include "libs/market/Calendar.h"
#include "libs/market/demo/Lists.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

namespace market {
namespace {

// These numbers are the keys of HitsByAlert and recur on several exchanges, so an alert is
// identified by exchange and number together.
enum AlertNumber {
    SuddenRise = 1,
    SuddenFall = 2,
    AboveLastHigh = 3,
    BelowLastLow = 4,
    UpLimitOpened = 5,
    DownLimitOpened = 6,
    UpLimitReached = 7,
    DownLimitReached = 8,
    HeavyRise = 9,
    HeavyFall = 10,
};

constexpr const char* Movement = "價量異動";
constexpr const char* Breakout = "突破訊號";
constexpr const char* PriceLimit = "漲跌停訊號";

using enum AlertDefinition::Direction;
constexpr AlertDefinition Definitions[] = {
    { ExchangeTaiwan, SuddenRise, "急拉", Up, Movement },
    { ExchangeTaiwan, SuddenFall, "急殺", Down, Movement },
    { ExchangeTaiwan, AboveLastHigh, "突破昨高", Up, Breakout },
    { ExchangeTaiwan, BelowLastLow, "跌破昨低", Down, Breakout },
    { ExchangeTaiwan, UpLimitOpened, "漲停打開", Down, PriceLimit },
    { ExchangeTaiwan, DownLimitOpened, "跌停打開", Up, PriceLimit },
    { ExchangeTaiwan, UpLimitReached, "觸及漲停", Up, PriceLimit },
    { ExchangeTaiwan, DownLimitReached, "觸及跌停", Down, PriceLimit },
    { ExchangeTaiwan, HeavyRise, "量增上漲", Up, Movement },
    { ExchangeTaiwan, HeavyFall, "量增下跌", Down, Movement },
    { ExchangeTaiwan, 134, "單量大於%1張", Neither, nullptr },
    { ExchangeTaiwan, 135, "單量大於昨日量%1%", Neither, nullptr },
    { ExchangeHongKong, SuddenRise, "急拉", Up, Movement },
    { ExchangeHongKong, SuddenFall, "急殺", Down, Movement },
    { ExchangeHongKong, AboveLastHigh, "突破昨高", Up, Breakout },
    { ExchangeHongKong, BelowLastLow, "跌破昨低", Down, Breakout },
    { ExchangeHongKong, 57, "單量大於%1萬股", Neither, nullptr },
    { ExchangeHongKong, 58, "單量大於昨日量%1%", Neither, nullptr },
    { ExchangeShanghai, SuddenRise, "急拉", Up, Movement },
    { ExchangeShanghai, SuddenFall, "急殺", Down, Movement },
    { ExchangeShanghai, AboveLastHigh, "突破昨高", Up, Breakout },
    { ExchangeShanghai, BelowLastLow, "跌破昨低", Down, Breakout },
    { ExchangeShanghai, 64, "單量大於%1手", Neither, nullptr },
    { ExchangeShanghai, 65, "單量大於昨日量%1%", Neither, nullptr },
};

// The least that a user can ask for; the program keeps what is above his own threshold.
struct LargeTrade {
    // A trade must exceed volume to hit volumeAlert; shareAlert is tried after that and compares
    // it with the volume of the day before.
    int exchange;
    int volumeAlert, volume;
    int shareAlert;
    bool countsShares;
};
constexpr int LeastPercentOfLastDay = 3;
// Hong Kong counts shares: with 500 shares to a unit, 301 units are 150,500 and hit, while 300
// units are exactly 150,000 and do not.
constexpr LargeTrade LargeTrades[] = { { ExchangeTaiwan, 134, 100, 135, false },
    { ExchangeHongKong, 57, 150'000, 58, true }, { ExchangeShanghai, 64, 1'000, 65, false } };

// A price that has run that far within the time.
constexpr int32_t SuddenMillis = 180'000, SuddenPauseMillis = 600'000;
constexpr double SuddenMove = 0.015;

// Serves one stock for one day. The position of the window, the pause and the flags carry over
// from trade to trade, so an instance must not be used for a second pass.
class HitFinder {
public:
    // The exchange must have a row in LargeTrades, as the found row is dereferenced at once.
    HitFinder(const Symbol& symbol, const TradingDay& day, const DayBar& dayBefore, HitsByAlert& hits)
        : m_day(day)
        , m_dayBefore(dayBefore)
        , m_hits(hits)
        , m_largeTrade(*std::ranges::find(LargeTrades, int(symbol.exchange), &LargeTrade::exchange))
        , m_unit(m_largeTrade.countsShares ? symbol.unitShares : 1)
    {
    }

    void Find()
    {
        for (int i = 0; i < std::ssize(m_day.trades); ++i) {
            FindSuddenMove(i);
            FindBreakout(i);
            // Definitions has the price limit and heavy volume alerts for Taiwan alone.
            if (m_largeTrade.exchange == ExchangeTaiwan) {
                FindLimit(i);
                FindHeavyVolume(i);
            }
            FindLargeTrade(i);
        }
    }

private:
    // Volumes are turned into the unit of the exchange here. The final sequence is left to HitsOn,
    // because a hit's place is known only when the stocks are merged.
    void Add(int alert, int index)
    {
        auto& trade = m_day.trades[index];
        m_hits[alert].push_back({ trade.millis,
            { 0, trade.millis / 1000, m_day.symbol, trade.side,
                { trade.price, m_day.VolumeOf(index) * m_unit, trade.total * m_unit, m_day.bar.reference,
                    m_day.previousVolume * m_unit } } });
    }

    void FindSuddenMove(int index)
    {
        auto& trade = m_day.trades[index];
        // Moves on to the oldest trade of the last three minutes, stopping at the current trade at
        // the latest. It runs before the check of the pause so that the window is up to date when
        // the pause ends.
        while (m_day.trades[m_recentStart].millis < trade.millis - SuddenMillis)
            ++m_recentStart;
        if (trade.millis < m_quietUntil)
            return;
        // The step is cut to a whole price unit: from 3340 it is 50, so 3390 is a rise and 3389 is
        // not yet one.
        auto from = m_day.trades[m_recentStart].price, step = int(from * SuddenMove);
        if (trade.price < from + step && trade.price > from - step)
            return;
        Add(trade.price > from ? SuddenRise : SuddenFall, index);
        // The pause of ten minutes holds for both directions, so a fall right after a reported
        // rise is not told.
        m_quietUntil = trade.millis + SuddenPauseMillis;
    }

    void FindBreakout(int index)
    {
        auto price = m_day.trades[index].price;
        // The flag is set last, once the price has really passed the high, which limits the alert
        // to one hit a day. A high of zero turns the check off.
        if (m_dayBefore.high && price > m_dayBefore.high && !std::exchange(m_isAbove, true))
            Add(AboveLastHigh, index);
        if (m_dayBefore.low && price < m_dayBefore.low && !std::exchange(m_isBelow, true))
            Add(BelowLastLow, index);
    }

    void FindLimit(int index)
    {
        if (!m_day.upLimit)
            return;
        // The first trade is compared with the reference price, so a stock that opens at its limit
        // counts as having reached it.
        auto price = m_day.trades[index].price, last = index ? m_day.trades[index - 1].price : m_day.bar.reference;
        if (price == last)
            return;
        // One change can hit twice: a fall from the upper straight to the lower limit both opens
        // the one and reaches the other.
        if (last == m_day.upLimit)
            Add(UpLimitOpened, index);
        if (last == m_day.downLimit)
            Add(DownLimitOpened, index);
        if (price == m_day.upLimit)
            Add(UpLimitReached, index);
        if (price == m_day.downLimit)
            Add(DownLimitReached, index);
    }

    void FindHeavyVolume(int index)
    {
        auto& trade = m_day.trades[index];
        // The flag comes last in the condition. If the volume passes yesterday's while the price
        // equals the reference, the alert waits for the next trade at another price.
        if (trade.total <= m_day.previousVolume || trade.price == m_day.bar.reference || std::exchange(m_isHeavy, true))
            return;
        Add(trade.price > m_day.bar.reference ? HeavyRise : HeavyFall, index);
    }

    void FindLargeTrade(int index)
    {
        auto volume = int64_t(m_day.VolumeOf(index)) * m_unit;
        if (volume <= m_largeTrade.volume)
            return;
        Add(m_largeTrade.volumeAlert, index);
        // With 10,000 lots yesterday, a trade of 301 lots gives 30,100 against 30,000 and hits;
        // one of 300 does not.
        if (volume * 100 > int64_t(m_day.previousVolume) * m_unit * LeastPercentOfLastDay)
            Add(m_largeTrade.shareAlert, index);
    }

    const TradingDay& m_day;
    const DayBar& m_dayBefore;
    HitsByAlert& m_hits;
    const LargeTrade& m_largeTrade;
    int m_unit;
    int m_recentStart = 0;
    int32_t m_quietUntil = 0;
    bool m_isAbove = false, m_isBelow = false, m_isHeavy = false;
};

}

std::span<const AlertDefinition> AlertDefinitions()
{
    return Definitions;
}

int AlertNumberOf(const Symbol& alert)
{
    // Skips the two letters, and atoi stops at the first character after the digits.
    return std::atoi(alert.id.c_str() + std::string_view("AL").size());
}

void FindHits(const Symbol& symbol, const TradingDay& day, const DayBar& dayBefore, HitsByAlert& hits)
{
    HitFinder(symbol, day, dayBefore, hits).Find();
}

std::shared_ptr<const HitsByAlert> World::HitsOn(int exchange, int day) const
{
    // Held while the hits are computed, so a second caller for the same day waits and then finds
    // them kept.
    std::lock_guard guard(m_hitsLock);
    for (auto& kept : m_hits)
        if (kept.exchange == exchange && kept.day == day)
            return kept.hits;
    if (exchange == ExchangeTaiwan)
        BreadthOn(day); // makes the trades of all stocks at once
    HitsByAlert hits;
    for (auto& symbol : universe.symbols) {
        if (symbol.exchange != exchange
            || !(exchange == ExchangeTaiwan ? IsCompany(symbol) : symbol.type == TypeGeneralStock))
            continue;
        if (auto trading = TradingOn(symbol.number, day))
            FindHits(symbol, *trading, prices.BarOn(symbol.number, day - 1), hits);
    }
    for (auto& [alert, found] : hits) {
        // Stable, so hits of the same millisecond stay in the order of the symbols and get the
        // same numbers on a new computation.
        std::ranges::stable_sort(found, {}, &Hit::millis);
        for (int32_t sequence = 0; auto& hit : found)
            hit.signal.sequence = ++sequence;
    }
    constexpr size_t KeptDays = 6; // today and the day before of each exchange
    // Drops the entry that was added first, even if it was read lately. Readers that still hold
    // its shared pointer are not affected.
    if (m_hits.size() >= KeptDays)
        m_hits.erase(m_hits.begin());
    return m_hits.emplace_back(exchange, day, std::make_shared<const HitsByAlert>(std::move(hits))).hits;
}

std::vector<Signal> ReadSignals(const World& world, SymbolNo alert, int date, Moment moment, int after)
{
    auto& key = world.SymbolAt(alert);
    if (key.type != TypeAlertKey || !IsTradingDay(date))
        return {};
    int day = TradingDayNumber(date);
    auto hits = world.HitsOn(key.exchange, day);
    auto found = hits->find(AlertNumberOf(key));
    if (found == hits->end())
        return {};
    // A hit at exactly the asked moment is included.
    auto end = std::ranges::upper_bound(found->second, MillisOn(day, moment), {}, &Hit::millis);
    std::vector<Signal> signals;
    // Sequences start at 1 without gaps, so the last one a reader has seen is also the number to
    // skip: after 3 it continues with 4. The minimum yields an empty result when fewer hits have
    // come yet.
    for (auto hit = found->second.begin() + std::min<ptrdiff_t>(after, end - found->second.begin()); hit != end; ++hit)
        signals.push_back(hit->signal);
    return signals;
}

}
