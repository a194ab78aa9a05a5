#pragma once

#include "libs/market/Calendar.h"
#include "libs/market/demo/World.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>
#include <cmath>

// What the readers of data sets share. Most sets grow with the trades, the minutes or a beat of five seconds; the
// others are filled anew at every reading.
namespace market {

inline int32_t ClockOf(int32_t millis)
{
    return std::max(1, ((millis / 1000) % 86400 + 86400) % 86400);
}
inline int32_t RatioOf(int64_t part, int64_t whole)
{
    return whole ? int32_t(std::llround(part * 10000. / whole)) : NoValue;
}

inline int32_t MarkText(char mark)
{
    return mark == '*' || (mark >= 'B' && mark <= 'Z') ? Records::TextNumber({ &mark, 1 }) : NoValue;
}

// One reading of one set.
struct Reading {
    const World& world;
    const Symbol& symbol;
    const TradingDay& day;
    int32_t millis;
    int set;
    Records& records;

    const SpreadRule& Ladder() const { return world.prices.LadderOf(day.symbol); }
    int Trades() const { return day.CountAt(millis); }
    bool IsTaiwanIndex() const
    {
        return symbol.exchange == ExchangeTaiwan && (symbol.type == TypeMarketIndex || symbol.type == TypeSectorIndex);
    }

    // Brings the records to the layout and day; false when they were filled anew.
    bool Prepare(const SetLayout& layout)
    {
        if (records.IsOf(layout, symbol.number, day.day) && records.revision <= millis)
            return true;
        records.Reset(layout, symbol.number, day.day);
        return false;
    }
};

// By the minute: `fill` adds a record from the trades [first, end). The running minute is written again until it has
// passed.
template <typename Fill> void ReadMinutes(Reading& r, const SetLayout& layout, Fill fill)
{
    r.Prepare(layout);
    // The cursor is the first trade of the last record, which may have grown.
    int first = int(r.records.cursor), end = r.Trades();
    if (r.records.Size())
        r.records.Truncate(r.records.Size() - 1);
    while (first < end) {
        int minute = std::min(r.day.trades[first].millis, r.day.hours.CloseMillis() - 1) / 60000;
        if (r.day.trades[first].millis < 0)
            minute = (r.day.trades[first].millis + 1) / 60000 - 1;
        int next = first + 1;
        while (next < end) {
            int32_t millis = std::min(r.day.trades[next].millis, r.day.hours.CloseMillis() - 1);
            if ((millis < 0 ? (millis + 1) / 60000 - 1 : millis / 60000) != minute)
                break;
            ++next;
        }
        fill(ClockOf((minute + 1) * 60000), first, next);
        r.records.cursor = first;
        first = next;
    }
}

// By the beat: `fill` sets the fields of a quote for the moment, the layout says which of them to keep.
template <typename Fill> void ReadBeats(Reading& r, const SetLayout& layout, int seconds, Fill fill)
{
    r.Prepare(layout);
    int step = seconds * 1000, open = r.day.hours.OpenMillis();
    int last = std::min(r.millis, r.day.hours.CloseMillis());
    Quote quote;
    for (int64_t millis = open + r.records.cursor * step; millis <= last; millis += step, ++r.records.cursor) {
        if (r.day.hours.count > 1
            && r.day.hours.MinuteAt(int32_t(millis)) == r.day.hours.MinuteAt(int32_t(millis) - 60000) && millis != open)
            continue; // between two sessions
        quote.Clear();
        fill(int32_t(millis), quote);
        int32_t values[SetLayout::MaxFields] = { ClockOf(int32_t(millis)) };
        for (int i = 1; i < layout.FieldCount(); ++i)
            values[i] = quote.Get(layout.FieldAt(i));
        r.records.Append(values);
    }
}

using SetReader = void (*)(Reading&);

// TradeSets.cpp
void ReadTrades(Reading&);
void ReadPriceVolumes(Reading&);
void ReadSpecialTrades(Reading&);
void ReadMinuteBars(Reading&);
void ReadRunningTotals(Reading&);
void ReadTrials(Reading&);
void ReadOddTrials(Reading&);
void ReadOddLots(Reading&);

// MarketSets.cpp
void ReadBreadth(Reading&);
void ReadMarketOrders(Reading&);
void ReadOrderStatistics(Reading&);
void ReadDepths(Reading&);
void ReadOptionValues(Reading&);
void ReadVolatilityIndex(Reading&);

// BookSets.cpp
void ReadPriceList(Reading&);
void ReadMakers(Reading&); // of Hong Kong: the broker queue
void ReadBrokerLevels(Reading&);
void ReadOrderQueue(Reading&);
void ReadSingleOrders(Reading&);
void ReadBlocks(Reading&);

// SpecialSets.cpp: symbols without trades of their own
// The five best levels of all issues of an index together.
void FillMarketDepth(const World&, const Breadth&, const Symbol& index, int day, int set, int bin, Quote&);
void ReadSample(const World&, const Symbol&, int day, int32_t millis, int set, Records&);
void ReadRanking(const World&, const Symbol&, int day, int32_t millis, int set, Records&);
void ReadBills(const World&, const Symbol&, int day, int32_t millis, Records&);

}
