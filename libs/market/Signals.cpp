/*
 * Makes the alerts of one alert key for a date, up to a moment. SignalTimes fixes the times from a
 * seed, and ReadSignals gives each a stock and its trading figures at that time, so a later moment
 * only lengthens the list.
 */
#include "libs/market/Calendar.h"
#include "libs/market/Lists.h"

#include <algorithm>

namespace market {

std::vector<int32_t> SignalTimes(const World& world, SymbolNo alert, int date)
{
    if (!IsTradingDay(date))
        return {};
    uint64_t seed = world.Seed(720, alert, date);
    int count = 30 + Below(seed, 90), from = SecondsOfClock(world.SymbolAt(alert).exchange == 1 ? 901 : 931),
        to = SecondsOfClock(1329);
    std::vector<int32_t> times;
    // The span is cut into count equal slots with one time in each, so times come out in ascending
    // order, on which the break in ReadSignals depends. From 9:01 to 13:29, 100 alerts have slots
    // of about 161 seconds.
    for (int i = 0; i < count; ++i)
        times.push_back(from + int32_t((to - from) * (i + Unit(Hash(seed, i))) / count));
    return times;
}

std::vector<Signal> ReadSignals(const World& world, SymbolNo alert, int date, Moment moment)
{
    std::vector<Signal> signals;
    auto& key = world.SymbolAt(alert);
    if (key.type != AlertKeyType)
        return signals;
    int day = TradingDayNumber(date);
    int32_t now = MillisOn(day, moment);
    // Signals name the stocks that trade most.
    std::vector<std::string> stocks = FindSymbols(
        world, [&](auto& s) { return key.exchange == 1 ? IsCompany(s) : s.type == 16 && s.exchange == key.exchange; },
        120);
    uint64_t seed = world.Seed(721, alert, date);
    for (int32_t time : SignalTimes(world, alert, date)) {
        if (time * 1000 > now)
            break;
        auto sequence = int32_t(signals.size()) + 1;
        auto stock = world.universe.Find(stocks[Below(Hash(seed, sequence), int(stocks.size()))]);
        auto trading = world.TradingOn(stock, day);
        // Before the stock's first trade the count is 0, and the reference price and a volume of 0
        // stand in.
        int count = trading->CountAt(time * 1000);
        int32_t reference = trading->bar.reference, price = count ? trading->trades[count - 1].price : reference;
        // The change is in hundredths of a percent: 102 against 100 gives 200.
        signals.push_back({ sequence, time, stock, price >= reference ? '2' : '1',
            { price, int32_t((price - reference) * 10000LL / reference), count ? trading->VolumeOf(count - 1) : 0,
                trading->TotalOf(count), reference } });
    }
    return signals;
}

}
