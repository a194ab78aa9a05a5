#pragma once

#include "libs/market/demo/Prices.h"

#include <functional>

namespace market {

struct Trade {
    int32_t millis; // from midnight of the trading date
    int32_t price;
    int32_t total; // volume of the day up to this trade
    char side; // '1' at the bid, '2' at the ask, 0 in an auction
    char mark; // '*' special, 'A' auction
};

constexpr int32_t OddOpeningMillis = 600'000; // odd lots are first matched so long after the board lots
constexpr int32_t OddTrialMillis = 10'000; // until then a trial match is told so often

// Running figures of a day.
struct Totals {
    int32_t count = 0;
    int32_t high = 0, low = 0;
    int32_t inner = 0, outer = 0; // volume at the bid, at the ask
    int32_t innerCount = 0, outerCount = 0;
    int32_t last = 0; // price
    int32_t up = 0, down = 0; // volume traded above, below the trade before
    int64_t value = 0; // sum of price x volume

    void Add(const Trade&, int32_t volume);
};

// Minutes in which a symbol of the script rests, from the start of the session.
struct Pause {
    int from = 0, to = 0;
    bool Holds(int minute) const { return minute >= from && minute < to; }
};
Pause PauseOf(const Symbol&, bool isFirstDay);

// All trades of one symbol on one day, those to come included: readers take as many as their moment has seen.
class TradingDay {
public:
    // An index has no trades but a value every five seconds, with the money traded by then.
    using MoneyAt = std::function<int64_t(int32_t millis)>;

    TradingDay(uint64_t seed, const Prices&, const Universe&, SymbolNo, int day, double activity, const MoneyAt& = {},
        int leastTrades = 0, Session = Session::WholeDay);

    SymbolNo symbol;
    int day;
    Moment midnight;
    DayHours hours;
    DayBar bar;
    int32_t upLimit = 0, downLimit = 0;
    int32_t previousVolume = 0;
    double usualVolume = 0; // of an ordinary day around this one
    std::vector<float> usualShares; // of a day's volume, traded by the start of each minute and by the close
    std::vector<Trade> trades;

    int CountAt(int32_t millis) const; // trades up to and including that time
    int32_t VolumeOf(int index) const { return trades[index].total - (index ? trades[index - 1].total : 0); }
    int32_t TotalOf(int count) const { return count ? trades[count - 1].total : 0; }
    Totals TotalsAt(int count) const;
    const std::vector<Trade>& OddTrades() const; // volumes in shares
    int OddTrialsAt(int32_t millis) const; // how many have been told
    Trade OddTrial(int index) const; // its total is the volume that would be matched
    Totals OddTotalsAt(int count) const;
    size_t Bytes() const
    {
        return sizeof *this + trades.capacity() * sizeof(Trade) + m_checks.capacity() * sizeof(Totals)
            + usualShares.capacity() * sizeof(float);
    }

private:
    void MakeTrades(const Prices&, const Universe&, double activity, int leastTrades, Session);
    void AddSession(const TradingDay& session); // behind the night
    void MakeValues(const Prices&, const MoneyAt&);
    void MakeOddTrades() const;

    uint64_t m_seed;
    const SpreadRule* m_ladder;
    Pause m_pause;
    std::vector<Totals> m_checks; // the totals at every few trades
    mutable std::once_flag m_oddOnce;
    mutable std::vector<Trade> m_oddTrades;
    mutable std::vector<Totals> m_oddChecks;
};

}
