/*
 * Builds the symbol table of the demo market and works out usual trading volumes. Build runs one
 * step per group of symbols, and each step goes through Add, which appends to symbols and
 * instruments together, so one SymbolNo indexes both, and enters the id for Find. CollectIssues
 * then reads the finished stocks to give indexes their members and volume. The free functions
 * below turn an instrument's ordinary volume into that of one contract or option on a date.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/SubIndustries.h"
#include "libs/market/demo/UniverseBuilder.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include "libs/market/demo/Signals.h"

#include <algorithm>
#include <cassert>

namespace market {
namespace {

// The position is the number kept in Symbol::sector, and ElectronicsIndex (23) and FinanceIndex
// (28) point into it, so rows must not be moved.
constexpr Industry AllIndustries[] = {
    { "", "", 0, 0 },
    { "水泥", "Cement", 1101, 8 },
    { "食品", "Foods", 1201, 24 },
    { "塑膠", "Plastics", 1301, 24 },
    { "紡織", "Textile", 1401, 44 },
    { "機械", "Machinery", 1501, 50 },
    { "電纜", "Wire and Cable", 1603, 14 },
    { "化學", "Chemical", 1701, 30 },
    { "玻璃陶瓷", "Glass", 1801, 6 },
    { "造紙", "Paper", 1901, 8 },
    { "鋼鐵", "Steel", 2001, 30 },
    { "橡膠", "Rubber", 2101, 10 },
    { "汽車", "Motor", 2201, 10 },
    { "半導體", "Semiconductor", 2329, 66, true },
    { "電腦週邊", "Computer", 2420, 58, true },
    { "光電", "Optoelectronics", 3008, 66, true },
    { "通信網路", "Communications", 3311, 44, true },
    { "電子零組件", "Electronic Parts", 2308, 8, true },
    { "電子通路", "Components Trading", 3010, 20, true },
    { "資訊服務", "Information Service", 6112, 14, true },
    { "其他電子", "Electronics", 2314, 6, true },
    { "建設", "Construction", 2501, 48 },
    { "航運", "Marine", 2601, 20 },
    { "電子類", "", 0, 0 }, // the index of all electronic industries
    { "觀光", "Hotels", 2701, 16 },
    { "貿易百貨", "Trading", 2901, 14 },
    { "油電燃氣", "Energy", 9908, 8 },
    { "生技醫療", "Biotech", 4104, 60 },
    { "金融控股", "Financial Holding", 2801, 34 },
    { "綠能環保", "Green Energy", 6806, 20 },
    { "數位雲端", "Digital", 6902, 16 },
    { "居家生活", "Home", 8341, 24 },
    { "其他", "Industrial", 9921, 40 },
};

}

std::string ShortMonth(int date)
{
    return Format("%02d", date / 100 % 100);
}

// Rules count from 1. With two decimals 12.34 becomes 1234 before it is snapped to a step of the
// ladder.
int PriceOf(int16_t rule, double price)
{
    auto& ladder = DemoSpreadRules()[rule - 1];
    double scale = 1;
    for (int i = 0; i < ladder.decimals; ++i)
        scale *= 10;
    return SnapNear(ladder, price * scale);
}

// Members are made in the order of their declaration, so m_universe exists, still empty, when
// m_prices is built from it.
UniverseBuilder::UniverseBuilder(uint64_t seed, int firstDate, bool isSmall)
    : m_seed(seed)
    , m_isSmall(isSmall)
    , m_firstDate(firstDate)
    , m_prices(seed, m_universe, TradingDayNumber(firstDate))
{
    // Past this capacity an Add moves the elements, and references from Sym or Ins no longer hold.
    m_universe.symbols.reserve(5200);
    m_universe.instruments.reserve(5200);
}

// The order of the steps fixes the symbol numbers. The table is moved out at the end, so a builder
// serves for one Build.
Universe UniverseBuilder::Build(bool hasRankingSymbols)
{
    AddTaiwanIndexes();
    AddTaiwanStocks();
    AddWarrants();
    AddEmerging();
    AddFutures();
    AddOptions();
    AddHongKong();
    AddChina();
    AddAmerica();
    AddCurrencies();
    AddForeignFutures();
    AddAlertKeys();
    AddOtherIndexes();
    AddFarOptions();
    AddEmergingPast();
    // Must follow the steps that add stocks, since it sees just the symbols present by now.
    CollectIssues();
    AddFirmProducts();
    for (auto* ranking : RankingSymbols) {
        if (hasRankingSymbols)
            Add({ ExchangeTaiwan, "", 0, 0, LadderCent, StockHours, "TWD", 1 }, ranking, ranking);
    }
    AddEarlierStrikes();
    return std::move(m_universe);
}

SymbolNo UniverseBuilder::Add(const Kind& kind, const std::string& code, std::string name, Instrument instrument)
{
    constexpr int16_t TradedClass = 1, IndexClass = 2;
    auto number = SymbolNo(m_universe.symbols.size());
    auto& symbol = m_universe.symbols.emplace_back();
    symbol.number = number;
    symbol.id = code + kind.suffix;
    symbol.name = std::move(name);
    symbol.fullName = symbol.name;
    symbol.exchange = int16_t(kind.exchange);
    symbol.type = int16_t(kind.type);
    symbol.subType = int16_t(kind.subType);
    symbol.authority = instrument.model == Model::Index ? IndexClass : TradedClass;
    symbol.spreadRule = kind.rule;
    symbol.decimals = DemoSpreadRules()[kind.rule - 1].decimals;
    symbol.sessions = kind.sessions;
    std::copy_n(kind.currency, 3, symbol.currency.begin());
    symbol.unitShares = kind.unitShares;
    symbol.board = kind.board;
    // Without a source given, a symbol draws on its own random numbers.
    if (instrument.source == NoSymbol)
        instrument.source = number;
    m_universe.instruments.push_back(instrument);
    // Ids must be unique regardless of case. emplace keeps the first entry, so Find would not lead
    // to a second symbol of the same id.
    bool isNew = m_universe.numbers.emplace(UpperId(symbol.id), number).second;
    assert(isNew);
    (void)isNew;
    return number;
}

void UniverseBuilder::Extend(SymbolNo symbol, int kind, std::string text)
{
    m_universe.extended[symbol].emplace_back(kind, std::move(text));
}

// Holds pointers into symbols, so nothing may be added while it runs.
void UniverseBuilder::CollectIssues()
{
    auto isCounted = [](const Symbol& issue, const Symbol& index) {
        if (issue.board != index.board)
            return false;
        // An index without a sector takes its whole board, including stocks with a subType, which
        // the sector indexes below leave out.
        if (!index.sector)
            return true;
        if (issue.subType != 0)
            return false;
        if (IsSubIndustry(index))
            return IsInSubIndustry(issue, index);
        // The electronics index has no stocks under its own number and gathers those of the
        // industries marked electronic.
        return issue.sector == index.sector
            || (index.sector == ElectronicsIndex && AllIndustries[issue.sector].isElectronic);
    };
    std::vector<const Symbol*> stocks;
    for (auto& symbol : m_universe.symbols)
        if (symbol.type == TypeStock && symbol.subType != SubTypeWarrant)
            stocks.push_back(&symbol);
    for (auto& index : m_universe.symbols) {
        auto& instrument = Ins(index.number);
        if (instrument.model != Model::Index)
            continue;
        if (index.exchange != ExchangeTaiwan || index.type == TypeGeneralStock) {
            if (index.type != TypeSubIndustryIndex)
                instrument.volume = ForeignIndexVolume;
            continue;
        }
        auto& issues = m_universe.issues[index.number];
        // TW50.TW picks its stocks by the same rule as the others, but counts 0.6 of their money.
        issues.part = index.id == "TW50.TW" ? 0.6 : 1;
        double sum = 0;
        for (auto* issue : stocks)
            if (isCounted(*issue, index)) {
                issues.symbols.push_back(issue->number);
                sum += UsualMoney(Ins(issue->number));
            }
        // Stocks with equal money stay in symbol order, which keeps the result repeatable.
        std::ranges::stable_sort(issues.symbols, std::greater {}, [&](SymbolNo n) { return UsualMoney(Ins(n)); });
        instrument.volume = float(sum * issues.part * UsualActivity);
    }
}

// With lots of 1000 shares and prices in cents, 2000 lots at 50.00 give 2000 x 5000 / 1000 =
// 10,000, that is 100 million.
double UsualMoney(const Instrument& stock)
{
    return double(stock.volume) * stock.basePrice / 1000;
}

void UniverseBuilder::AddAlertKeys()
{
    Kind kind { 1, ".TW", TypeAlertKey, 0, LadderCent, StockHours, "TWD", 1 };
    for (auto& alert : AlertDefinitions()) {
        kind.exchange = alert.exchange;
        kind.suffix = alert.exchange == ExchangeHongKong ? ".HK" : alert.exchange == ExchangeShanghai ? ".SH" : ".TW";
        kind.subType = alert.direction;
        Add(kind, Format("AL%06d", alert.number), alert.name);
    }
}

std::span<const Industry> Industries()
{
    return AllIndustries;
}

// Gives 1 to 32 in turn; 32 comes up twice in a round, at places 22 and 31.
int ChineseIndustryAt(int place)
{
    return place % 32 == 22 ? 32 : 1 + place % 32; // an electronics index has no companies of its own
}

bool IsContract(const Symbol& symbol)
{
    return symbol.expiry && IsTypeAmong(symbol.type, TypeFutures, TypeOption, TypeOptionSeries);
}

// Days are ignored: from 20231215 to 20240103 is 12 + 1 - 12 = 1.
int MonthsBetween(int from, int to)
{
    return (to / 10000 - from / 10000) * 12 + to / 100 % 100 - from / 100 % 100;
}

// The 100 stands for January of year 0, so 20240315 counts as 2024 x 12 + 2 = 24290. On the
// settlement date itself the month is still the current one.
int NextSettlementMonth(int date)
{
    int month = MonthsBetween(100, date);
    return SettlementDate(date / 10000, date / 100 % 100) < date ? month + 1 : month;
}

// A weekly series that ends after its month's settlement would give -1, hence the floor of 0.
static int MonthsAhead(int expiry, int date)
{
    return std::max(0, MonthsBetween(100, expiry) - NextSettlementMonth(date));
}

// Volume falls with each month ahead: 100,000 becomes 11,000 one month out. From the fourth month
// on the last share holds, and the result is at least 3.
double ContractVolume(const Instrument& instrument, int expiry, int date)
{
    constexpr double Shares[] = { 1, 0.11, 0.012, 0.006, 0.003 };
    return std::max(3., instrument.volume * Shares[std::min<size_t>(MonthsAhead(expiry, date), std::size(Shares) - 1)]);
}

double OptionVolume(const Symbol& option, const Instrument& instrument, int date, double spot)
{
    constexpr double Shares[] = { 1, 0.3, 0.1 }, WeeklyShare = 0.5;
    int year = option.expiry / 10000, month = option.expiry / 100 % 100;
    int months = std::min(2, MonthsAhead(option.expiry, date));
    double share = option.expiry == SettlementDate(year, month) ? Shares[months] : WeeklyShare;
    double distance = (option.strike - spot) / instrument.reach;
    return instrument.volume * share * Exp(-distance * distance / 2) + 1;
}

// Changes ASCII letters only, so other bytes of an id pass through whatever the locale. Add and
// Find both use it, which makes their keys match.
std::string UpperId(std::string_view id)
{
    while (!id.empty() && id.back() == ' ')
        id.remove_suffix(1);
    std::string upper(id);
    for (char& c : upper)
        if (c >= 'a' && c <= 'z')
            c = char(c - 'a' + 'A');
    return upper;
}

SymbolNo Universe::Find(std::string_view id) const
{
    auto found = numbers.find(UpperId(id));
    return found == numbers.end() ? NoSymbol : found->second;
}

const std::vector<Exchange>& DemoExchanges()
{
    static const std::vector<Exchange> exchanges { { 1, "TW", "台灣證券", true }, { 2, "TE", "台灣興櫃", true },
        { 3, "TF", "台灣期權", true }, { 7, "HK", "香港", true }, { 8, "SH", "上海", true }, { 9, "SZ", "深圳", true },
        { 11, "JT", "日本", true }, { 12, "US", "美國", true }, { 20, "FX", "外匯", true } };
    return exchanges;
}

Universe BuildUniverse(uint64_t seed, int firstDate, bool isSmall, bool hasRankingSymbols)
{
    return UniverseBuilder(seed, firstDate, isSmall).Build(hasRankingSymbols);
}

}
