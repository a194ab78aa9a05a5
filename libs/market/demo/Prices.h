#pragma once

#include "libs/market/demo/Universe.h"
#include "libs/market/Ladder.h"

#include <memory>
#include <mutex>

namespace market {

// Of a contract that is traded at night, too: all of its day, or what came after that night.
enum class Session : uint8_t { WholeDay, Daytime };

// The trading hours of one symbol on one date, laid end to end. Minutes count trading time, milliseconds run from
// midnight of the trading date; evening sessions before it are negative.
struct DayHours {
    struct Part {
        int32_t start, length; // minutes
    };
    int count = 0;
    int minutes = 0;
    std::array<Part, 4> parts = {};

    DayHours(const std::array<int32_t, 4>& sessions, int date);
    int32_t MillisAt(double minute) const;
    int MinuteAt(int32_t millis) const; // trading minutes begun up to then, 0 before the first session
    DayHours LastPart() const;
    int32_t OpenMillis() const { return parts[0].start * 60000; }
    int32_t CloseMillis() const { return (parts[count - 1].start + parts[count - 1].length) * 60000; }
};

struct DayBar {
    int32_t reference = 0;
    int32_t open = 0, high = 0, low = 0, close = 0; // 0 without a trade
    int32_t volume = 0;
    int32_t LastPrice() const { return close ? close : reference; }
};

// The prices that a day passes through: the first, the last and, between them, its high and low.
struct DayShape {
    static constexpr int MaxKnots = 18;
    int count = 0;
    std::array<int16_t, MaxKnots> minute = {};
    std::array<int32_t, MaxKnots> price = {};

    void Add(int atMinute, int32_t atPrice)
    {
        minute[count] = int16_t(atMinute);
        price[count++] = atPrice;
    }
};

struct ExEvent {
    int32_t day = 0;
    int32_t dividend = 0; // in price units
    int32_t rate = 0; // new shares per 1000
    int32_t previousClose = 0, reference = 0;
};

struct History {
    int firstDay = 0;
    std::vector<DayBar> bars; // one a trading day, the last one is that before the day asked for
    std::vector<ExEvent> events; // ascending
};

// Prices as functions of seed, symbol and day. Days are numbers of the calendar.
class Prices {
public:
    static constexpr int Knots = 11;
    static constexpr int OriginDate
        = 20260105; // whose references are known; a market that starts earlier knows its own

    Prices(uint64_t seed, const Universe&, int firstDay, bool isFalling = false);

    DayBar BarOn(SymbolNo, int day, Session = Session::WholeDay) const;
    DayShape ShapeOn(SymbolNo, int day, Session = Session::WholeDay) const;
    // Prices between trades at the start of each trading minute and at the close.
    std::vector<float> PathOn(SymbolNo, int day, Session = Session::WholeDay) const;
    int32_t ReferenceOn(SymbolNo, int day) const;
    int32_t SettlementOn(SymbolNo, int day) const; // of a contract, at its close
    int32_t VolumeOn(SymbolNo, int day, Session = Session::WholeDay) const;
    // Of a contract, more when it ends next.
    double UsualVolumeOn(SymbolNo, int day, Session = Session::WholeDay) const;
    std::pair<int32_t, int32_t> LimitsOf(SymbolNo, int day, int32_t reference) const; // up, down; 0 = none
    std::shared_ptr<const History> HistoryBefore(SymbolNo, int day) const;
    double VolatilityOf(SymbolNo, int day) const; // yearly, a fraction
    double YearsToExpiry(SymbolNo, int day) const;
    int DaysToExpiry(SymbolNo, int day) const; // trading days, 0 without an end
    SymbolNo SourceOn(SymbolNo, int day) const; // whose random numbers it uses
    bool OpensHigher(SymbolNo, int day) const; // of a symbol that walks, cheaply for any day
    const SpreadRule& LadderOf(SymbolNo symbol) const
    {
        return DemoSpreadRules()[m_universe.symbols[symbol].spreadRule - 1];
    }
    bool HasNight(SymbolNo symbol, Session session) const
    {
        return session == Session::WholeDay && m_universe.symbols[symbol].sessions == AllDayHours;
    }
    std::array<int32_t, 4> SessionsOn(SymbolNo, int day) const;
    DayHours HoursOn(SymbolNo, int day, Session = Session::WholeDay) const;
    int ExpiryOn(SymbolNo, int day) const;
    int FirstDay() const { return m_firstDay; }
    int OriginDay() const { return m_originDay; }
    // Of a symbol that walks, day by day from the origin up to a later day.
    std::vector<int32_t> ReferencesUntil(SymbolNo, int day) const;

    static constexpr double InterestRate = 0.016;

private:
    using Logs = std::array<float, Knots>;

    // Made piece by piece: most readers only want the last few days.
    struct FactorPiece {
        std::once_flag once;
        std::vector<Logs> days;
    };

    // What a symbol that walks starts from on the last days, up to the one after the first trading date.
    struct Recent {
        static constexpr int Days = 12;
        std::once_flag once;
        std::array<int32_t, Days> references;
    };

    const Logs& Factor(int region, int sector, int day) const;
    bool FallsOn(SymbolNo, int day) const;
    int32_t FollowFall(SymbolNo, int day, int32_t price) const;
    Logs WalkLogs(SymbolNo, int day, double pull) const;
    double PullOn(SymbolNo, int day, int32_t price) const;
    DayBar WalkBar(SymbolNo, int day, int32_t reference, int32_t close, const Logs&, DayShape*) const;
    DayBar WalkForward(SymbolNo, int day, int32_t reference, DayShape* shape = nullptr) const;
    DayBar WalkBack(SymbolNo, int day, int32_t nextReference, ExEvent&, DayShape* shape = nullptr) const;
    DayBar WalkOn(SymbolNo, int day, DayShape* shape) const;
    int32_t ReferenceAfterWalk(SymbolNo, int day, int32_t reference) const; // of the next day
    int32_t WalkTo(SymbolNo, int day) const; // the reference of a recent or coming day
    SymbolNo NoiseSourceOn(SymbolNo, int day) const;
    ExEvent EventOn(SymbolNo, int day, int32_t price) const;
    DayShape DerivedShape(SymbolNo, int day, const DayShape& underlying, int32_t volume, Session) const;
    DayShape NightAndDay(SymbolNo, int day, const DayShape& underlying, int32_t volume) const;
    // An option keeps some time value on its last day, as long as some of the day is left: 1 all of it, 0 none.
    int32_t DerivedPrice(SymbolNo, int day, double underlyingPrice, double noise, double dayLeft) const;
    double Derive(SymbolNo, int day, double underlyingPrice, int expiry, double dayLeft) const;
    int32_t DerivedClose(SymbolNo, int day, int expiry) const;
    int32_t VolumeOn(SymbolNo, int day, double change, Session = Session::WholeDay) const;
    int32_t TurnoverOn(const Issues&, int day) const;
    void AddTurnover(SymbolNo index, int day, History&) const;
    void BuildHistory(SymbolNo, int day, History&) const;
    bool IsDerived(SymbolNo symbol) const { return m_universe.instruments[symbol].model >= Model::Future; }

    uint64_t m_seed;
    const Universe& m_universe;
    int m_firstDay;
    bool m_isFalling; // on the first day
    int m_originDay; // all prices lead from the known levels of this day, whenever the market starts
    int m_recentDay;
    int m_nearDay; // from here on, the price of a symbol that walks is found without its history
    std::unique_ptr<FactorPiece[]> m_factors; // factor * pieces + piece
    std::unique_ptr<Recent[]> m_recent; // by symbol

    struct CachedHistory {
        std::shared_ptr<const History> history;
        uint64_t used = 0;
    };
    mutable std::mutex m_historyLock;
    mutable std::unordered_map<SymbolNo, CachedHistory> m_histories;
    mutable uint64_t m_uses = 0;
};

}
