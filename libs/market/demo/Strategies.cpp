/*
 * Picks one company for each of a day's scan times and, if its price has changed over the last
 * five minutes, writes the message about it. StrategyTimes gives the times to ask for. The pick is
 * seeded by time and date, so the same request tells the same thing again.
 */
#include "libs/market/demo/Strategies.h"

#include "libs/market/Calendar.h"
#include "libs/market/demo/Lists.h"

namespace market {

namespace {

constexpr int32_t Interval = 7 * 60, ScanSeconds = 5 * 60;

std::string FormatMoment(int date, int32_t time)
{
    // The added million keeps leading zeros: 9:07 becomes 1090700 and, without its first digit,
    // 090700.
    auto clock = std::to_string(1'000'000 + time / 3600 * 10000 + time / 60 % 60 * 100 + time % 60);
    return std::to_string(date) + "-" + clock.substr(1);
}

}

std::vector<int32_t> StrategyTimes(int date)
{
    std::vector<int32_t> times;
    // From 9:07 to 13:19, which are 37 times; none on a day without trading.
    for (int32_t time = SecondsOfClock(907); IsTradingDay(date) && time < SecondsOfClock(1325); time += Interval)
        times.push_back(time);
    return times;
}

std::optional<StrategyHit> FindStrategyHit(const World& world, int date, int32_t time)
{
    auto stocks = FindSymbols(world, IsCompany, 40);
    auto number = world.universe.Find(stocks[Below(world.Seed(730, time, date), int(stocks.size()))]);
    auto& symbol = world.SymbolAt(number);
    auto day = TradingDayNumber(date);
    auto trading = world.TradingOn(number, day);
    // Both ends need a trade: one before the scan began to compare with, and a later one within
    // it.
    int now = trading->CountAt(time * 1000), before = trading->CountAt((time - ScanSeconds) * 1000);
    if (!before || now == before)
        return {};
    auto change = trading->trades[now - 1].price - trading->trades[before - 1].price;
    if (change == 0)
        return {};

    Quote quote;
    ReadQuote(world, number, MidnightOf(date) + time * Second, quote);
    std::string message = "<XSMsg Type='1'>";
    auto add = [&](const char* name, const std::string& value) {
        message += std::string("<") + name + " val='" + value + "'/>";
    };
    // A price that the quote does not have leaves its element out.
    auto addPrice = [&](const char* name, int field) {
        if (auto price = quote.Get(field); price != NoValue)
            add(name, PriceText(symbol, price));
    };
    auto isRise = change > 0;
    add("SensorID", isRise ? "DEMO-RISE" : "DEMO-FALL");
    add("SensorName", isRise ? "五分鐘走升" : "五分鐘走弱");
    add("Symbol", symbol.id);
    add("Time", FormatMoment(date, time));
    add("TriggerTime", FormatMoment(date, time));
    addPrice("Price", FieldPrice);
    addPrice("PreClose", FieldReference);
    addPrice("Bid", FieldBid);
    addPrice("Ask", FieldAsk);
    addPrice("Uplimit", FieldUpLimit);
    addPrice("Downlimit", FieldDownLimit);
    add("Vol", std::to_string(quote.Get(FieldLastVolume)));
    add("TotalVol", std::to_string(quote.Get(FieldVolume)));
    constexpr int SharesPerLot = 1000;
    add("CurrentK_Volume", std::to_string((trading->TotalOf(now) - trading->TotalOf(before)) * SharesPerLot));
    add("Ratio", PriceText(symbol, change));
    // A fraction, not a percentage: 150 on 10,000 is 0.015.
    add("RatioChange", Decimal(double(change) / trading->trades[before - 1].price, 4));
    add("BSType", isRise ? "多方" : "空方");
    add("Msg", isRise ? "五分鐘內股價上漲" : "五分鐘內股價下跌");
    add("GIndex", "0");
    add("WS", "0");
    return StrategyHit { number, message + "</XSMsg>" };
}

}
