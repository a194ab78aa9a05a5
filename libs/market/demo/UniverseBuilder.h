#pragma once

#include "libs/market/demo/Prices.h"
#include "libs/market/demo/Universe.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Ladder.h"
#include "libs/market/Random.h"
#include "libs/market/SymbolTypes.h"

#include <cstdio>

namespace market {

// What symbols of one kind have in common.
struct Kind {
    int exchange;
    const char* suffix;
    int type, subType;
    int16_t rule;
    std::array<int32_t, 4> sessions;
    const char* currency;
    int unitShares;
    char board = 0;
};

inline constexpr std::array<int32_t, 4> StockHours = { 9001330 };
inline constexpr std::array<int32_t, 2> OddLotHours = { 9001330, 13401430 }; // and once more after the close
inline constexpr std::array<int32_t, 4> FutureHours = { 8451345 };

inline constexpr Kind Listed = { ExchangeTaiwan, ".TW", TypeStock, 0, LadderStock, StockHours, "TWD", 1000, 'T' };
inline constexpr Kind TaiwanIndex
    = { ExchangeTaiwan, ".TW", TypeMarketIndex, 0, LadderCent, StockHours, "TWD", 1, 'T' };
inline constexpr Kind IndexFuture
    = { ExchangeTaiwanFutures, ".TF", TypeFutures, 0, LadderIndexFuture, FutureHours, "TWD", 1 };
inline constexpr Kind IndexOption
    = { ExchangeTaiwanFutures, ".TF", TypeOption, 0, LadderOption, FutureHours, "TWD", 1 };

inline std::string Format(const char* format, auto... values)
{
    char text[64];
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

struct OptionProduct;

// One month or week of options.
struct OptionSeries {
    std::string code, tag; // "TX2" and "W2"; a month has no tag
    int expiry;
    int firstDate = 0; // as that of its contracts
};

std::string ShortMonth(int date); // "03"
int PriceOf(int16_t rule, double price); // in price units, on the ladder

// Makes the symbol table, market by market; see the three files named after its parts.
class UniverseBuilder {
public:
    UniverseBuilder(uint64_t seed, int firstDate, bool isSmall);
    Universe Build(bool hasRankingSymbols);

private:
    Symbol& Sym(SymbolNo number) { return m_universe.symbols[number]; }
    Instrument& Ins(SymbolNo number) { return m_universe.instruments[number]; }
    double Random(auto... what) const { return Unit(Hash(m_seed, what...)); }
    double Gauss(auto... what) const { return Normal(Hash(m_seed, what...)); }
    int Scale(int count) const { return m_isSmall ? (count + 9) / 10 : count; }
    SymbolNo Add(const Kind&, const std::string& code, std::string name, Instrument = {});
    void Extend(SymbolNo, int kind, std::string text);
    void CollectIssues();
    void AddAlertKeys();

    // TaiwanSymbols.cpp
    SymbolNo AddStock(Kind, int code, int industry, std::string name = {});
    void AddTaiwanIndexes();
    void AddTaiwanStocks();
    void AddTaiwanSpecials();
    void AddFirmProducts();
    void AddWarrants();
    // A warrant that has ended is followed by another one of the same code.
    struct WarrantIssue {
        int expiry, listedDays;
        double spot; // price of the stock at the issue
    };
    WarrantIssue IssueOf(const std::vector<int32_t>& spotReferences, int firstLife) const; // a life in trading days
    void AddEmerging();
    void AddEmergingPast();

    // ContractSymbols.cpp
    std::vector<int> ContractDates() const; // last trading dates of the listed months
    double LevelOf(SymbolNo) const; // on the first date, in price units
    int MonthsOf(int expiry) const; // since those contracts that were near when prices had their known levels
    void AddFutures();
    void FinishContract(SymbolNo, const std::string& product, double multiplier, int expiry, SymbolNo spot);
    void AddSpreads(const char* code, const char* name, int16_t rule, const std::vector<SymbolNo>& legs,
        const std::vector<int>& dates);
    void AddOptions();
    void AddFarOptions();
    void AddOptionSeries(const OptionProduct&, const OptionSeries&);
    void AddEarlierStrikes();
    void AddStrikes(const OptionProduct&, const OptionSeries&, double leastLevel, double mostLevel);
    void AddOption(const OptionProduct&, const OptionSeries&, int strike, bool isCall);
    void AddForeignFutures();

    // ForeignSymbols.cpp
    void AddHongKong();
    void AddChina();
    void AddOtherIndexes();
    void AddAmerica();
    void AddCurrencies();

    uint64_t m_seed;
    bool m_isSmall;
    int m_firstDate;
    int m_company = 0;
    std::vector<std::pair<const OptionProduct*, OptionSeries>> m_optionSeries;
    Universe m_universe;
    const Prices m_prices;
};

}
