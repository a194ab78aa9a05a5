#pragma once

#include "libs/market/Feed.h"

#include <span>
#include <unordered_map>

namespace market {

// How the prices of a symbol come about.
enum class Model : uint8_t {
    None, // a name only: alert keys, rankings
    Walk, // reference x exp(loadings x factors + own noise)
    Index, // the same without own noise; one value every 5 seconds
    Mirror, // spot symbols: the quote of the underlying
    Future,
    Spread, // far leg minus near leg
    Option,
    Warrant,
    Samples, // market totals, sampled
    Bills,
};

inline constexpr std::array<int32_t, 4> AllDayHours = { 15002400, 500, 8451345 }; // of contracts with a night

enum Region : uint8_t { Taiwan, China, HongKong, America, Currencies, RegionCount };

struct Instrument {
    Model model = Model::None;
    uint8_t region = Taiwan;
    uint8_t sector = 0; // position in Industries, 0 none
    SymbolNo source = NoSymbol; // whose random numbers it uses: the real contract of a continuous one
    SymbolNo underlying = NoSymbol;
    SymbolNo secondLeg = NoSymbol;
    int8_t nearMonth = 0; // of a continuous contract: 1 is the next one to end, 2 the one behind it
    float marketLoading = 1, sectorLoading = 0;
    float noise = 0; // own daily standard deviation
    int32_t basePrice = 0; // reference on the day from which all prices lead
    float volume = 0; // units of an ordinary day; of a contract that ends next, and of an option at the money
    int32_t reach = 0; // of an option: how far from the money it is traded
    int32_t listedDays = 2500; // trading days of history
    int32_t firstDate = 0; // of a contract that is listed later; 0: it was there when the market started
};

struct Industry {
    const char* name;
    const char* english;
    int firstCode; // listed companies
    int count;
    bool isElectronic;
};
std::span<const Industry> Industries(); // [0] is none; industry i has the index "TSE%.2d.TW"
int ChineseIndustryAt(int place); // of a company, by its place in the list of its exchange
constexpr int ElectronicsIndex = 23, FinanceIndex = 28;
constexpr double UsualActivity = 1.4; // of a day's volume over that of an ordinary one, on average
constexpr float ForeignIndexVolume = 9e6f; // of a whole market on an ordinary day

// Symbols that the day's script plays with.
struct ScriptSymbols {
    // On fixed dates, for yesterday is the same whenever the market starts; in turn they change their sides.
    static constexpr const char* LimitUp = "1218.TW";
    static constexpr const char* LimitDown = "1419.TW";
    static constexpr const char* Suspended = "2509.TW"; // 10:00 to 10:30
    static constexpr const char* DeferredFalling = "1519.TW"; // 11:00 to 11:02
    static constexpr const char* DeferredRising = "1619.TW";
    static constexpr const char* WithoutTrade = "1819.TW";
    static constexpr const char* MarketOrder = "2019.TW"; // the best bid from 9:30 to 9:35, then the best ask
    static constexpr const char* OpenDelayed = "2119.TW"; // until 9:02
    static constexpr const char* CloseDelayed = "2219.TW"; // until 13:32
    static constexpr const char* Corrected = "2609.TW"; // its tenth trade, at 10:15
    static constexpr const char* LimitChanged = "2719.TW"; // at 10:20
    static constexpr const char* ListedLate = "6999.TW"; // at 10:40
    static constexpr const char* EmergingBefore = "6999.TE"; // the same one until then
    static constexpr const char* Delisted = "9999.TW"; // at 10:45
    static constexpr const char* Young = "6998.TW"; // 30 days of history
    static constexpr const char* WithoutHistory = "6997.TW";
    static constexpr const char* CoolingOff = "0939.HK"; // 10:50 to 10:55
    static constexpr const char* MissingPut = "TXO"; // its series lacks the put of the lowest strike
};

// What a Taiwan index counts, without warrants, which are many and turn over next to nothing.
struct Issues {
    std::vector<SymbolNo> symbols; // those that turn over most come first
    double part = 1; // of their money
};

struct Universe {
    std::vector<Symbol> symbols;
    std::vector<Instrument> instruments;
    std::unordered_map<SymbolNo, std::vector<std::pair<int, std::string>>> extended; // kind, text
    std::unordered_map<SymbolNo, Issues> issues; // by index
    std::vector<std::vector<std::string>> optionCatalogue; // rows of info table 17
    SymbolNo firmProducts = NoSymbol; // the first of them; behind it the number of symbols may differ
    SymbolNo marketIndex = NoSymbol, counterIndex = NoSymbol; // TSE.TW, OTC.TW

    SymbolNo Find(std::string_view id) const;

    std::unordered_map<std::string, SymbolNo> numbers; // by upper-case id
};

Universe BuildUniverse(uint64_t seed, int firstDate, bool isSmall = false, bool hasRankingSymbols = false);
bool IsContract(const Symbol&); // that ends on a day
std::array<int32_t, 4> HoursOfNewYork(int date); // sessions of all its symbols
std::array<int32_t, 4> SessionsOn(const Symbol&, int date);
const std::vector<Exchange>& DemoExchanges();
inline constexpr const char* RankingSymbols[] = { "L0101", "L0102" }; // named like the groups
std::string UpperId(std::string_view id); // without blanks at the end
int MonthsBetween(int from, int to); // dates
int NextSettlementMonth(int date); // counted from year 0
// Units of an ordinary day then.
double OptionVolume(const Symbol&, const Instrument&, int date, double spot);
double ContractVolume(const Instrument&, int expiry, int date);
double UsualMoney(const Instrument& stock); // that it turns over on an ordinary day, in units of 10,000

// Made-up company names: the n-th for an industry.
struct CompanyName {
    std::string name, fullName, english, fullEnglish;
};
CompanyName NameCompany(int n, const Industry&);

}
