/*
 * Builds the price bars that answer a chart query, as they stand at the given moment, from the
 * world's stored days and trades. ReadBars chooses between IntradayBars, which turns trades into
 * ticks or minute bars, and DayBars, which folds whole days into daily or longer bars. Both may
 * return more than was asked for; Cut then trims the list to the query's key, direction and count.
 * Cut searches by halving, so both must deliver bars in ascending order of date, time and stamp.
 * Trades after the moment stay out, so a running bar holds just what has happened so far.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/World.h"

#include <algorithm>
#include <span>

namespace market {
namespace {

constexpr int MinuteDays = 60, TickDays = 5;

// Minutes in one bar, or 0 for a frequency that isn't counted in minutes. IntradayBars takes a
// length of 0 to mean one bar for each trade.
int MinutesOf(int frequency)
{
    switch (frequency) {
    case 2:
        return 1;
    case 23:
        return 2;
    case 18:
        return 3;
    case 3:
        return 5;
    case 4:
        return 10;
    case 5:
        return 15;
    case 17:
        return 20;
    case 6:
        return 30;
    case 19:
        return 45;
    case 7:
        return 60;
    case 20:
        return 90;
    case 21:
        return 120;
    case 22:
        return 180;
    default:
        return 0;
    }
}

// Days that belong to one bar share a number.
int PeriodOf(int frequency, int date)
{
    // Months count from 0 so that the divisions below group them: 20240515 gives month 4 and
    // quarter 2024 * 4 + 1 = 8097, the same as April and June.
    int month = date / 100 % 100 - 1, year = date / 10000;
    switch (frequency) {
    case 9:
    case 12:
    case 28:
        // Day 0 was a Thursday, so adding 3 makes the number change on Mondays: Sunday, 4 January
        // 1970, is day 3 and gives 6 / 7 = 0, the Monday after it gives 7 / 7 = 1.
        return (DaysSince1970(date) + 3) / 7;
    case 10:
    case 13:
    case 29:
        return year * 12 + month;
    case 14:
    case 30:
        return year * 4 + month / 3;
    case 15:
    case 31:
        return year * 2 + month / 6;
    case 16:
    case 32:
        return year;
    default:
        return date;
    }
}

bool IsAdjusted(int frequency)
{
    return frequency >= 11 && frequency <= 13;
}

// A query without a date has no key to go forward from, so it is treated as one for the newest
// bars.
bool IsForward(const BarQuery& query)
{
    return !query.isBackward && query.date > 0;
}

bool IsBefore(const Bar& bar, const BarQuery& query)
{
    return std::tuple(bar.date, bar.time, bar.stamp) < std::tuple(query.date, query.time, query.stamp);
}

bool IsAt(const Bar& bar, const BarQuery& query)
{
    return bar.date == query.date && bar.time == query.time && bar.stamp == query.stamp;
}

std::vector<Bar> Cut(std::vector<Bar> bars, const BarQuery& query)
{
    if (query.date > 0) {
        auto key = std::ranges::partition_point(bars, [&](auto& bar) { return IsBefore(bar, query); });
        // The bar at the key stays only if the query is inclusive. Of bars 1, 2, 3 with key 2,
        // backward keeps 1 and 2, or just 1 when exclusive; forward keeps 2 and 3, or just 3.
        bool isThere = key != bars.end() && IsAt(*key, query);
        if (query.isBackward)
            bars.erase(key + (isThere && query.isInclusive), bars.end());
        else
            bars.erase(bars.begin(), key + (isThere && !query.isInclusive));
    }
    // A negative count is taken as 0, which empties the list.
    auto surplus = std::ssize(bars) - std::max(0, query.count);
    if (surplus > 0) {
        // The bars nearest to the key survive: the last ones going backward or without a date, the
        // first ones going forward.
        bool isNewest = query.isBackward || query.date <= 0;
        bars.erase(isNewest ? bars.begin() : bars.end() - surplus, isNewest ? bars.begin() + surplus : bars.end());
    }
    return bars;
}

std::vector<Bar> DayBars(const World& world, SymbolNo symbol, const BarQuery& query, Moment moment)
{
    int today = world.DayAt(symbol, moment);
    auto history = world.prices.HistoryBefore(symbol, today);
    std::vector<Bar> bars;
    size_t days = size_t(std::max(0, today - history->firstDay));
    // A chart asks for its newest bar with every trade.
    size_t start
        = IsForward(query) ? size_t(std::clamp(TradingDayNumber(query.date) - history->firstDay, 0, int(days))) : 0;
    // Goes back to the first day of the period that holds the query's date. Otherwise a weekly
    // query from a Wednesday would produce a bar dated Wednesday that lacks Monday and Tuesday.
    while (start > 0
        && PeriodOf(query.frequency, TradingDate(history->firstDay + int(start) - 1))
            == PeriodOf(query.frequency, query.date))
        --start;
    bars.reserve(days - start + 1);
    int period = 0;
    double factor = 1;
    std::vector<double> factors;
    if (IsAdjusted(query.frequency)) {
        factors.assign(days, 1);
        auto event = history->events.rbegin();
        // Runs from the newest day to the oldest, so that each factor gathers the events that came
        // after its day. The day of an event itself keeps its price.
        for (size_t i = days; i-- > start;) {
            // Events must be in ascending order of day; those after today are passed over. With a
            // previous close of 10000, a dividend of 500 and a rate of 100, the factor is 9500 /
            // (1.1 * 10000), about 0.864, so an earlier price of 10000 becomes 8636.
            for (; event != history->events.rend() && event->day > history->firstDay + int(i); ++event)
                if (event->day <= today)
                    factor *= (event->previousClose - event->dividend)
                        / ((1 + event->rate / 1000.) * event->previousClose);
            factors[i] = factor;
        }
    }
    auto add = [&](int date, const DayBar& day, double by) {
        // A day without a close adds nothing, so it neither opens a bar nor pulls the low down to
        // 0.
        if (!day.close)
            return;
        auto price = [by](int32_t value) { return by == 1 ? value : int32_t(value * by + 0.5); };
        int key = PeriodOf(query.frequency, date);
        // The bar keeps the date of its first day, which is what Cut compares; lastDate is set
        // once a second day joins.
        if (bars.empty() || key != period) {
            bars.push_back({ .date = date,
                .volume = double(day.volume),
                .close = price(day.close),
                .open = price(day.open),
                .high = price(day.high),
                .low = price(day.low) });
            period = key;
            return;
        }
        auto& bar = bars.back();
        bar.lastDate = date;
        bar.volume += day.volume;
        bar.close = price(day.close);
        bar.high = std::max(bar.high, price(day.high));
        bar.low = std::min(bar.low, price(day.low));
    };
    for (size_t i = start; i < days; ++i)
        add(TradingDate(history->firstDay + int(i)), history->bars[i], factors.empty() ? 1 : factors[i]);
    // Today joins only when the running period is wanted and a trade has happened by the moment.
    // Its factor is 1, since the adjustment brings older prices to today's level.
    if (query.hasRunningPeriod)
        if (auto trading = world.TradingOn(symbol, today))
            if (int count = trading->CountAt(MillisOn(today, moment))) {
                auto totals = trading->TotalsAt(count);
                add(TradingDate(today),
                    { 0, trading->trades[0].price, totals.high, totals.low, trading->trades[count - 1].price,
                        trading->trades[count - 1].total },
                    1);
            }
    return bars;
}

// Date and hhmmss of a time that counts from midnight of the trading date.
std::pair<int32_t, int32_t> StampOf(const TradingDay& day, int32_t millis)
{
    Moment moment = day.midnight + millis;
    return { DateOf(moment), ClockOfSeconds(SecondsOf(moment)) };
}

int BarNumberOf(const TradingDay& day, int32_t millis, int length)
{
    // The cap puts a trade at the very close into the last bar: with 270 minutes and a length of
    // 5, minute 270 counts as 269 and falls into bar 53 instead of a bar 54 of its own.
    return std::min(day.hours.MinuteAt(millis), day.hours.minutes - 1) / length;
}

int32_t EndOfBar(const TradingDay& day, int number, int length)
{
    // Takes the bar's last minute and adds one minute to it. The last bar may be short: with 270
    // minutes and a length of 60, bar 4 ends after minute 269, not 299.
    return day.hours.MillisAt(std::min((number + 1) * length, day.hours.minutes) - 1) + 60000;
}

// The first trade that may belong to the query's bar or a later one; no bar is cut in two.
int FirstTradeFor(const TradingDay& day, int count, int length, const BarQuery& query)
{
    auto trades = std::span(day.trades).first(size_t(count));
    auto first = std::ranges::partition_point(trades, [&](auto& trade) {
        // Minute bars are compared by their end, the time they are stamped with, so all trades of
        // a bar fall on the same side of the search. Ticks of one second also stay together, which
        // lets AddTicks number them from 0.
        int32_t millis = length ? EndOfBar(day, BarNumberOf(day, trade.millis, length), length) : trade.millis;
        return StampOf(day, millis) < std::pair(query.date, query.time);
    });
    return int(first - trades.begin());
}

void AddTicks(const TradingDay& day, int first, int count, std::vector<Bar>& bars)
{
    bars.reserve(size_t(count - first));
    for (int i = first; i < count; ++i) {
        auto [date, time] = StampOf(day, day.trades[i].millis);
        // Trades within one second get stamps 0, 1, 2 and so on, so that date, time and stamp
        // together tell them apart.
        int stamp = !bars.empty() && bars.back().date == date && bars.back().time == time ? bars.back().stamp + 1 : 0;
        int32_t price = day.trades[i].price;
        bars.push_back({ .date = date,
            .time = time,
            .volume = double(day.VolumeOf(i)),
            .stamp = stamp,
            .close = price,
            .open = price,
            .high = price,
            .low = price });
    }
}

void AddMinutes(const TradingDay& day, int first, int count, int length, std::vector<Bar>& bars)
{
    int last = -1;
    bars.reserve(size_t(day.hours.minutes / length) + 1);
    for (int i = first; i < count; ++i) {
        auto& trade = day.trades[i];
        int minute = BarNumberOf(day, trade.millis, length);
        int32_t volume = day.VolumeOf(i);
        // A bar is opened by its first trade, so a stretch without trades leaves no bar.
        if (minute != last) {
            auto [date, time] = StampOf(day, EndOfBar(day, minute, length));
            bars.push_back({ .date = date,
                .time = time,
                .volume = 0,
                .close = trade.price,
                .open = trade.price,
                .high = trade.price,
                .low = trade.price });
            last = minute;
        }
        auto& bar = bars.back();
        bar.volume += volume;
        bar.close = trade.price;
        bar.high = std::max(bar.high, trade.price);
        bar.low = std::min(bar.low, trade.price);
    }
}

std::vector<Bar> IntradayBars(const World& world, SymbolNo symbol, const BarQuery& query, Moment moment)
{
    int length = MinutesOf(query.frequency), today = world.DayAt(symbol, moment);
    int oldest
        = std::max(today - (length ? MinuteDays : TickDays), world.firstDay - world.InstrumentAt(symbol).listedDays);
    auto barsOf = [&](int number) {
        std::vector<Bar> bars;
        if (auto day = world.TradingOn(symbol, number)) {
            int count = number == today ? day->CountAt(MillisOn(today, moment)) : int(day->trades.size());
            int first = IsForward(query) ? FirstTradeFor(*day, count, length, query) : 0;
            length ? AddMinutes(*day, first, count, length, bars) : AddTicks(*day, first, count, bars);
        }
        return bars;
    };
    // Without the running period, the whole of today is left out, not just its unfinished bar.
    int newest = query.hasRunningPeriod ? today : today - 1;
    std::vector<Bar> bars;
    if (query.isBackward || query.date <= 0) {
        // A night session may stand on the calendar day before its trading date.
        int from = query.date > 0 ? std::min(newest, TradingDayNumber(query.date) + 1) : newest;
        std::vector<std::vector<Bar>> days;
        size_t count = 0;
        // Reads one bar beyond the count, because Cut may still drop the one at the key. Only bars
        // up to the key are counted, as later ones will be cut.
        for (int number = from; number >= oldest && count < size_t(query.count) + 1; --number) {
            days.push_back(barsOf(number));
            for (auto& bar : days.back())
                count += query.date <= 0 || IsBefore(bar, query) || IsAt(bar, query);
        }
        size_t all = 0;
        for (auto& day : days)
            all += day.size();
        bars.reserve(all);
        // The days were gathered newest first and are joined in reverse, to give Cut its ascending
        // order.
        for (auto day = days.rbegin(); day != days.rend(); ++day)
            bars.insert(bars.end(), day->begin(), day->end());
    } else {
        size_t count = 0;
        // Starts a day early, as calendar stamps may differ from the trading date; bars before the
        // key are not counted.
        for (int number = std::max(oldest, TradingDayNumber(query.date) - 1);
            number <= newest && count < size_t(query.count) + 1; ++number)
            for (auto& bar : barsOf(number)) {
                count += !IsBefore(bar, query);
                bars.push_back(bar);
            }
    }
    return bars;
}

}

std::vector<Bar> ReadBars(const World& world, SymbolNo symbol, const BarQuery& query, Moment moment)
{
    auto model = world.InstrumentAt(symbol).model;
    if (model == Model::None || model >= Model::Samples)
        return {};
    // A frequency that is neither 1 nor in MinutesOf goes to DayBars, where one unknown to
    // PeriodOf yields daily bars.
    bool isIntraday = query.frequency == 1 || MinutesOf(query.frequency);
    return Cut(isIntraday ? IntradayBars(world, symbol, query, moment) : DayBars(world, symbol, query, moment), query);
}

}
