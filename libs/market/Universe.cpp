/*
 * Builds a made-up market from a seed and a first date: a list of symbols as readers see them and,
 * at the same positions, a list of instruments that describe how they are to be modelled. Builder
 * works through the markets step by step and hands symbols to Add, which numbers them, fills both
 * lists and registers the id for Find. Later steps look up earlier symbols as underlyings, so the
 * order of steps matters. Figures not fixed in tables come from hashes of the seed and some
 * labels. A last pass derives index volumes from the finished stocks.
 */
#include "libs/market/Universe.h"

#include "libs/market/Calendar.h"
#include "libs/market/Ladder.h"
#include "libs/market/Random.h"

#include <algorithm>
#include <cassert>
#include <cstdio>

namespace market {
namespace {

// The position in this table is the sector number kept in symbols and instruments. It is also
// written out in the reserved stocks, the counter industries and ids such as TSE23, so inserting
// or moving a row would shift their meaning. A row holds the names, the first stock code, the
// number of listed stocks to generate and the electronic flag. Rows 0 and 23 have a count of 0 and
// get no stocks.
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

// The number of expiries that ContractDates returns. The futures' table of volume shares has one
// entry for each, so the two must grow together.
constexpr int ContractMonths = 5;

// Text beyond 63 bytes is cut, so long lists such as the warrants of a stock are joined as strings
// instead. The values go through C varargs: strings must be passed with c_str().
std::string Format(const char* format, auto... values)
{
    char text[64];
    std::snprintf(text, sizeof text, format, values...);
    return text;
}

std::string ShortMonth(int date)
{
    // Dates are yyyymmdd: the division drops the day and the remainder drops the year, so a day in
    // March gives "03".
    return Format("%02d", date / 100 % 100);
}

// A price of p currency units for this rule, on the ladder.
int PriceOf(int16_t rule, double p)
{
    // Rule ids count from 1 and the list from 0. Add relies on the same offset, and a rule of 0
    // would read in front of the list.
    auto& ladder = DemoSpreadRules()[rule - 1];
    double scale = 1;
    for (int i = 0; i < ladder.decimals; ++i)
        scale *= 10;
    // With two decimals 33.4 is scaled to 3340 and then snapped, so that a base price lies on a
    // valid tick.
    return SnapNear(ladder, p * scale);
}

// What the symbols of one category have in common; Add copies it into each of them. Steps often
// copy a preset and alter a few fields, so a change to Listed also reaches the funds, warrants and
// counter stocks derived from it. The rule must be the id of a spread rule, and the currency needs
// at least three letters.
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

// Written as one number, HHMMhhmm loses its leading zero: 9001330 is 09:00 to 13:30.
constexpr std::array<int32_t, 4> StockHours = { 9001330 };
constexpr std::array<int32_t, 4> FutureHours = { 8451345 };
// 15:00 to 24:00, then 00:00 to 05:00 (500 is 00000500), then 08:45 to 13:45. The second entry
// starts before the first one ends and thereby counts as past midnight, so the order of the
// entries carries meaning.
constexpr std::array<int32_t, 4> AllDayHours = { 15002400, 500, 8451345 };

constexpr Kind Listed = { 1, ".TW", 1, 0, LadderStock, StockHours, "TWD", 1000, 'T' };
constexpr Kind TaiwanIndex = { 1, ".TW", 2, 0, LadderCent, StockHours, "TWD", 1, 'T' };
constexpr Kind IndexFuture = { 3, ".TF", 6, 0, LadderIndexFuture, FutureHours, "TWD", 1 };
constexpr Kind IndexOption = { 3, ".TF", 9, 0, LadderOption, FutureHours, "TWD", 1 };

// Holds the universe under construction and the few values that the steps share. Build moves the
// result out, so a builder serves for one call.
class Builder {
public:
    Builder(uint64_t seed, int firstDate, bool isSmall)
        : m_seed(seed)
        , m_isSmall(isSmall)
        , m_firstDate(firstDate)
    {
        // Spares reallocations while thousands of symbols are added. References from Sym and Ins
        // still end when a list outgrows its capacity, so the steps fetch them after Add and don't
        // keep them across the next one.
        m_universe.symbols.reserve(5200);
        m_universe.instruments.reserve(5200);
    }

    Universe Build()
    {
        // Indexes come first because futures, options and the leading indicator refer to them.
        // Stocks must precede the warrants, which rank them by turnover, and the futures on single
        // stocks. Numbers are handed out in this order, so a new step in the middle renumbers what
        // follows.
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
        // Needs the finished stocks of Taiwan with their final volumes, including the one set to
        // 0.
        EstimateIndexVolumes();
        return std::move(m_universe);
    }

private:
    // Numbers are positions, and neither this nor Ins checks them: a NoSymbol from a failed Find
    // must not get here.
    Symbol& Sym(SymbolNo number) { return m_universe.symbols[number]; }
    Instrument& Ins(SymbolNo number) { return m_universe.instruments[number]; }

    // The single way into the universe. It keeps both lists equally long, so that one number fits
    // both, and returns that number for later references. Fields that only some symbols have, such
    // as tradeId, sector or expiry, are left for the caller to set afterwards.
    SymbolNo Add(const Kind& kind, const std::string& code, std::string name, Instrument instrument = {})
    {
        // Taken before the symbol is appended, so it equals the symbol's position.
        auto number = SymbolNo(m_universe.symbols.size());
        auto& symbol = m_universe.symbols.emplace_back();
        symbol.number = number;
        symbol.id = code + kind.suffix;
        symbol.name = std::move(name);
        symbol.fullName = symbol.name;
        symbol.exchange = int16_t(kind.exchange);
        symbol.type = int16_t(kind.type);
        symbol.subType = int16_t(kind.subType);
        symbol.spreadRule = kind.rule;
        symbol.decimals = DemoSpreadRules()[kind.rule - 1].decimals;
        symbol.sessions = kind.sessions;
        // The array has four characters; the last stays 0 and ends the text.
        std::copy_n(kind.currency, 3, symbol.currency.begin());
        symbol.unitShares = kind.unitShares;
        symbol.board = kind.board;
        // An instrument without a source becomes its own. One copied from another symbol keeps the
        // source of the original, which is how continuous contracts stay tied to the real
        // contract.
        if (instrument.source == NoSymbol)
            instrument.source = number;
        m_universe.instruments.push_back(instrument);
        // Ids are registered in upper case, while the symbol keeps its own spelling: FqEI.TE is
        // found as FQEI.TE. Ids must be unique, also when case is ignored; emplace would leave the
        // first number in place, and the assertion stops on a second.
        bool isNew = m_universe.numbers.emplace(UpperId(symbol.id), number).second;
        assert(isNew);
        (void)isNew;
        return number;
    }

    // Entries add up instead of replacing each other: TSE.TW gets one of kind 21 for each futures
    // product based on it.
    void Extend(SymbolNo symbol, int kind, std::string text)
    {
        m_universe.extended[symbol].emplace_back(kind, std::move(text));
    }

    // A value depends on the seed and the labels, not on how many were drawn before, so adding a
    // symbol doesn't change the figures of others. The first label is the number of the use; a new
    // use needs a new one, or it would repeat the values of an old one.
    double Random(auto... what) const { return Unit(Hash(m_seed, what...)); }
    double Gauss(auto... what) const { return Normal(Hash(m_seed, what...)); }

    void AddTaiwanIndexes()
    {
        auto add = [&](const Kind& kind, const char* code, const char* name, double level, float loading = 1,
                       int sector = 0) {
            // An index with a sector also follows that sector's factor with loading 1; sector 0
            // leaves the market factor alone.
            return Add(kind, code, name,
                { .model = Model::Index,
                    .sector = uint8_t(sector),
                    .marketLoading = loading,
                    .sectorLoading = sector ? 1.f : 0,
                    .basePrice = PriceOf(kind.rule, level) });
        };
        Kind counter = TaiwanIndex;
        // The board decides which stocks EstimateIndexVolumes adds up for an index: 'T' for listed
        // ones, 'O' for the counter.
        counter.board = 'O';
        m_universe.marketIndex = add(TaiwanIndex, "TSE", "加權指數", 21856.34);
        m_universe.counterIndex = add(counter, "OTC", "櫃買指數", 263.18, 1.05f, 0);
        add(TaiwanIndex, "TW50", "臺灣50指數", 17420.55, 1.02f);
        Kind sectorKind = TaiwanIndex;
        sectorKind.type = 3;
        for (int i = 1; i < std::ssize(AllIndustries); ++i) {
            // The product of two draws favours low levels: 0.5 and 0.5 give 60 + 900 * 0.25 = 285.
            // Electronics and finance get fixed levels, which the futures and the option strikes
            // build on.
            double level = 60 + 900 * Random(1, i) * Random(2, i);
            if (i == ElectronicsIndex)
                level = 1184.62;
            if (i == FinanceIndex)
                level = 2043.71;
            // The index of all electronic industries has no stocks of its own sector, so its model
            // borrows the factor of sector 13, the semiconductors. The symbol still gets its own
            // position as sector, because the volume estimate looks for that.
            auto number
                = add(sectorKind, Format("TSE%02d", i).c_str(), (std::string(AllIndustries[i].name) + "指數").c_str(),
                    level, i == ElectronicsIndex ? 1.1f : 0.9f, i == ElectronicsIndex ? 13 : i);
            Sym(number).sector = int16_t(i);
        }
        for (int i : { 13, 15, 16, 21, 27 }) {
            Kind kind = counter;
            kind.type = 3;
            Sym(add(kind, Format("OTC%02d", i).c_str(), ("櫃買" + std::string(AllIndustries[i].name)).c_str(),
                    80 + 120 * Random(3, i), 1, i))
                .sector
                = int16_t(i);
        }
        Kind emerging = { 2, ".TE", 11, 0, LadderCent, { 9001500 }, "TWD", 1 };
        add(emerging, "FqEI", "興櫃指數", 231.07, 0.6f);
        // Refers to marketIndex and so must follow the line that sets it.
        Add(TaiwanIndex, "TSEADV", "大盤領先指標", { .model = Model::Samples, .underlying = m_universe.marketIndex });
        Kind prices = { 1, ".TW", 16, 0, LadderCent, StockHours, "TWD", 1, 'T' };
        // The base price is given in price units here, 112.30 with two decimals, and doesn't pass
        // through PriceOf.
        auto priceIndex = Add(prices, "TPFI", "臺灣期權價格指標",
            { .model = Model::Index, .marketLoading = 0.4f, .noise = 0.003f, .basePrice = 11230 });
        Extend(priceIndex, 8, "V1=\"1\"");
    }

    struct Company {
        double price, volume;
    };

    // Price and daily lots, fixed for the codes that everybody knows.
    Company CompanyOf(int code) const
    {
        switch (code) {
        case 1101:
            return { 33.4, 18500 };
        case 2317:
            return { 176.5, 46000 };
        case 2330:
            return { 968, 32000 };
        case 2888:
            return { 11.35, 52000 };
        // Exponentials of normal values give many small and a few very large companies. A draw of
        // 0 means a price of about 42.5 and 602 lots, a draw of 1 about 99.5 and 2,566 lots.
        default:
            return { Exp(3.75 + 0.85 * Gauss(10, code)), Exp(6.4 + 1.45 * Gauss(11, code)) };
        }
    }

    // Derives a stock from its code alone, apart from the generated company name, which follows
    // the running count m_company. A given name replaces the generated Chinese one, while the
    // English names still come from the company. Codes below 1200, stocks with more than 10,000
    // lots and about four fifths of the rest have the full 2,500 days of history; others have 250
    // days or more.
    SymbolNo AddStock(Kind kind, int code, int industry, std::string name = {})
    {
        auto [price, volume] = CompanyOf(code);
        Instrument instrument { .model = Model::Walk,
            .sector = uint8_t(industry),
            .marketLoading = float(0.7 + 0.5 * Random(12, code)),
            .sectorLoading = float(0.6 + 0.6 * Random(13, code)),
            .noise = float(0.009 + 0.014 * Random(14, code)),
            .basePrice = PriceOf(kind.rule, price),
            .volume = float(volume),
            .listedDays
            = code < 1200 || volume > 10000 || Random(15, code) < 0.8 ? 2500 : int(250 + 2000 * Random(16, code)) };
        // The count advances for reserved stocks with a fixed name too, so adding any stock shifts
        // the companies of those that follow.
        auto company = NameCompany(m_company++, AllIndustries[industry]);
        auto number = Add(kind, Format("%04d", code), name.empty() ? company.name : name, instrument);
        auto& symbol = Sym(number);
        symbol.fullName = name.empty() ? company.fullName : name + "股份有限公司";
        symbol.englishShort = company.english;
        symbol.fullName = symbol.fullName;
        symbol.englishFull = company.fullEnglish;
        symbol.oddSessions = { 9001330 };
        symbol.sector = int16_t(industry);
        // Orders use the bare code: 2330 for the symbol 2330.TW.
        symbol.tradeId = Format("%04d", code);
        return number;
    }

    void AddTaiwanStocks()
    {
        struct Reserved {
            int code, industry;
            const char* name;
        };
        // Stocks that must exist for any seed and in the small universe too, because other steps
        // look some of them up by id. An empty name asks for a generated one.
        constexpr Reserved reserved[] = { { 1101, 1, "水泥龍頭" }, { 2330, 13, "晶圓代工" }, { 2317, 17, "電子代工" },
            { 2888, FinanceIndex, "灣區金控" }, { 1218, 2, "" }, { 1419, 4, "" }, { 2509, 21, "" }, { 1519, 5, "" },
            { 1619, 6, "" }, { 1819, 8, "" }, { 2019, 10, "" }, { 2119, 11, "" }, { 2219, 12, "" }, { 2609, 22, "" },
            { 2719, 24, "" }, { 6999, 30, "" }, { 9999, 32, "" }, { 6998, 30, "" }, { 6997, 30, "" } };
        // Indexed by the code, so codes must stay below 10000. Listed and counter stocks share the
        // suffix .TW and therefore this table.
        std::vector<bool> taken(10000);
        auto add = [&](const Kind& kind, int code, int industry, std::string name) {
            taken[code] = true;
            return AddStock(kind, code, industry, std::move(name));
        };
        // Marks the reserved codes before any stock is generated, so that the runs below step
        // around them.
        for (auto& [code, industry, name] : reserved)
            taken[code] = true;
        for (auto& [code, industry, name] : reserved)
            add(Listed, code, industry, name);
        for (int industry = 1; industry < std::ssize(AllIndustries); ++industry) {
            auto& [name, english, firstCode, count, isElectronic] = AllIndustries[industry];
            // Walks up from the industry's first code and takes about three of four free codes
            // until the count is reached. The gaps make a run longer than its count: 40 stocks
            // need about 53 codes. A run may reach into the next industry's codes; the table then
            // keeps them from being used twice.
            for (int code = firstCode, left = Scale(count); left > 0; ++code)
                if (!taken[code] && Random(17, code) < 0.75) {
                    add(Listed, code, industry, {});
                    --left;
                }
        }
        Kind counter = Listed;
        counter.board = 'O';
        // Industries of the counter stocks, picked by hash. The biotech sector 27 stands twice and
        // so is twice as likely.
        constexpr int counterIndustries[]
            = { 13, 14, 15, 16, 17, 18, 19, 20, 27, 27, 29, 30, 31, 5, 7, 10, 21, 24, 32 };
        // Fills separate ranges of codes: after 3399 comes 4401, after 4999 comes 5201. The jumps
        // test for equality, so the code must grow in steps of one to hit them.
        for (int code = 3064, left = Scale(700); left > 0; ++code) {
            if (code == 3400)
                code = 4401;
            if (code == 5000)
                code = 5201;
            if (code == 5600)
                code = 6121;
            if (code == 6700)
                code = 8011;
            if (!taken[code] && Random(18, code) < 0.5) {
                add(counter, code, counterIndustries[Below(Hash(m_seed, 19, code), int(std::size(counterIndustries)))],
                    {});
                --left;
            }
        }
        // These symbols get the special properties their constants are named for. Their ids must
        // be present for every seed and both sizes, as Ins can't take the NoSymbol of a failed
        // search.
        Instrument& young = Ins(m_universe.Find(ScriptSymbols::Young));
        young.listedDays = 30;
        Ins(m_universe.Find(ScriptSymbols::WithoutHistory)).listedDays = 0;
        Ins(m_universe.Find(ScriptSymbols::ListedLate)).listedDays = 0;
        // A volume of 0 also keeps the stock out of the choice of underlyings for warrants and
        // adds nothing to the index turnover.
        Ins(m_universe.Find(ScriptSymbols::WithoutTrade)).volume = 0;
        AddTaiwanSpecials();
    }

    void AddTaiwanSpecials()
    {
        struct Fund {
            const char *code, *name;
            double price, volume;
            float loading;
        };
        constexpr Fund funds[]
            = { { "0050", "臺灣50ETF", 182.4, 9500, 1.03f }, { "0051", "中型100ETF", 78.2, 160, 0.95f },
                  { "0056", "高股息ETF", 38.1, 28000, 0.7f }, { "006208", "臺灣領先ETF", 104.6, 5200, 1.02f },
                  { "00631L", "臺灣50正二", 221.3, 14000, 2.05f }, { "00632R", "臺灣50反一", 3.62, 86000, -1.02f },
                  { "00878", "永續高息ETF", 22.6, 61000, 0.72f }, { "00919", "精選高息ETF", 24.3, 73000, 0.74f },
                  { "00679B", "美債20年ETF", 29.8, 24000, -0.1f }, { "00713", "高息低波ETF", 56.7, 8800, 0.6f } };
        // A subtype other than 0 keeps funds, and the other specials below, from becoming
        // underlyings in AddWarrants. Their type stays 1, so they do count in the turnover of
        // their board.
        Kind fund = Listed;
        fund.subType = 1;
        fund.rule = LadderFund;
        auto finish = [&](SymbolNo number) {
            auto& symbol = Sym(number);
            // Cuts the three characters of ".TW", so 00631L.TW is ordered as 00631L. Suffixes of
            // another length would need another cut.
            symbol.tradeId = symbol.id.substr(0, symbol.id.size() - 3);
            symbol.oddSessions = { 9001330 };
        };
        for (auto& [code, name, price, volume, loading] : funds)
            finish(Add(fund, code, name,
                { .model = Model::Walk,
                    .marketLoading = loading,
                    .noise = 0.0012f,
                    .basePrice = PriceOf(LadderFund, price),
                    .volume = float(volume) }));

        struct Variant {
            const char* suffix;
            const char* name;
            int subType, industry, firstCode, count;
            float noise;
        };
        // The suffix is appended to a stock code: 2881 becomes 2881A, 3006 becomes 30061. The
        // latter has five digits and can't meet a warrant, whose serial is padded to six.
        constexpr Variant variants[]
            = { { "A", "特", 5, 28, 2881, 12, 0.003f }, { "1", "一", 4, 13, 3006, 20, 0.006f } };
        for (auto& variant : variants)
            for (int i = 0; i < variant.count; ++i) {
                Kind kind = Listed;
                kind.subType = variant.subType;
                kind.board = variant.subType == 4 ? 'O' : 'T';
                auto company = NameCompany(700 + i, AllIndustries[variant.industry]);
                finish(Add(kind, Format("%04d", variant.firstCode + i) + variant.suffix, company.name + variant.name,
                    { .model = Model::Walk,
                        .sector = uint8_t(variant.industry),
                        .marketLoading = 0.15f,
                        .noise = variant.noise,
                        .basePrice
                        = PriceOf(LadderStock, variant.subType == 4 ? 108 + 8 * Gauss(20, i) : 52 + 4 * Gauss(21, i)),
                        .volume = float(60 + 200 * Random(22, i)),
                        .listedDays = 700 }));
            }
        Kind foreign = Listed;
        foreign.subType = 6;
        // Codes 9105 to 9120 in steps of three. They bypass the table of taken codes, so the
        // generated stocks must stay clear of them.
        for (int i = 0; i < 6; ++i)
            finish(Add(foreign, Format("91%02d", i * 3 + 5), NameCompany(900 + i, AllIndustries[32]).name + "-DR",
                { .model = Model::Walk,
                    .marketLoading = 0.5f,
                    .noise = 0.018f,
                    .basePrice = PriceOf(LadderStock, 4 + 30 * Random(23, i)),
                    .volume = float(300 + 2000 * Random(24, i)) }));
        Kind closedFund = Listed;
        closedFund.subType = 3;
        for (int i = 0; i < 4; ++i)
            finish(Add(closedFund, Format("010%02dT", i + 1), "不動產投信" + std::to_string(i + 1),
                { .model = Model::Walk,
                    .marketLoading = 0.1f,
                    .noise = 0.003f,
                    .basePrice = PriceOf(LadderStock, 12 + 8 * Random(25, i)),
                    .volume = 300 }));
    }

    // Gives each of the 40 listed stocks with the highest turnover, or 4 in the small universe, a
    // set of 15 warrants. Terms derive from the serial number and the stock's base price; the
    // warrant gets no base price of its own, only its underlying. Both directions are recorded:
    // spotId in the warrant and a list of warrants at the stock.
    void AddWarrants()
    {
        std::vector<SymbolNo> stocks;
        // Ordinary stocks of the main board only, and without those that don't trade.
        for (auto& symbol : m_universe.symbols)
            if (symbol.type == 1 && symbol.subType == 0 && symbol.board == 'T' && Ins(symbol.number).volume > 0)
                stocks.push_back(symbol.number);
        // Descending by volume times price. The stable sort keeps stocks of equal turnover in the
        // order of their numbers, so the choice is reproducible.
        std::ranges::stable_sort(stocks, std::greater {}, [&](SymbolNo n) { return Ins(n).volume * Ins(n).basePrice; });
        Kind kind = Listed;
        kind.subType = 2;
        kind.rule = LadderWarrant;
        // One right for each of the 15 warrants of a stock; the inner loop uses the same count.
        constexpr char rights[] = { 'C', 'C', 'P', 'C', 'U', 'P', 'C', 'B', 'C', 'C', 'P', 'C', 'C', 'P', 'C' };
        constexpr const char* issuers[] = { "元盛", "凱鼎", "群晟", "富灣", "永岳" };
        int serial = 30000;
        for (int i = 0; i < Scale(40); ++i) {
            std::string listed;
            for (int j = 0; j < 15; ++j, ++serial) {
                char right = rights[j];
                auto spot = stocks[i];
                bool isPut = right == 'P' || right == 'B';
                bool isBarrier = right == 'U' || right == 'B';
                // The barrier kinds are struck away from the price: at 100 a bull 'U' gets 80 and
                // a bear 'B' gets 120. Others lie between 85 and 120.
                double moneyness = isBarrier ? (isPut ? 1.2 : 0.8) : 0.85 + 0.35 * Random(30, serial);
                int days = 3 + int(247 * Random(31, serial));
                double price = Ins(spot).basePrice / 100.;
                // The ratio brings warrants on dear stocks into the usual range of 0.3 to 5.
                double ratio = price > 500 ? 0.02 : price > 150 ? 0.06 : price > 50 ? 0.2 : 0.6;
                // A serial of 30002 becomes 030002, with a P behind it for puts and bears. The
                // name takes the first six bytes of the stock's name, which are two Chinese
                // characters of three bytes each in UTF-8; another length could split a character.
                auto number = Add(kind, Format(isPut ? "%06dP" : "%06d", serial).substr(0, isPut ? 7 : 6),
                    Sym(spot).name.substr(0, 6) + issuers[(i + j) % 5] + Format("%02d", j + 1) + (isPut ? "售" : "購"),
                    { .model = Model::Warrant,
                        .underlying = spot,
                        .volume = float(Exp(4.6 + 1.2 * Gauss(32, serial))),
                        .listedDays = 40 });
                auto& symbol = Sym(number);
                symbol.tradeId = symbol.id.substr(0, symbol.id.size() - 3);
                symbol.right = right;
                symbol.spotId = Sym(spot).id;
                symbol.strike = PriceOf(LadderStock, price * moneyness);
                // Turns calendar days into trading days at five to seven, rounded down. The
                // shortest term of 3 days gives 2, plus 1, so the expiry lies at least three
                // trading days after the first date.
                symbol.expiry = TradingDate(TradingDayNumber(m_firstDate) + 1 + days * 5 / 7);
                symbol.ratio = ratio;
                listed += (listed.empty() ? "" : ",") + symbol.id;
                Extend(number, 101, Format("V4=\"%c\"", right));
            }
            // After the inner loop, when the comma-separated list is complete.
            Extend(stocks[i], 16, "V1=\"" + listed + "\"");
        }
    }

    void AddEmerging()
    {
        Kind stock { 2, ".TE", 12, 0, LadderStock, { 9001500 }, "TWD", 1000 };
        for (int i = 0; i < Scale(150); ++i) {
            // Grows by at least one each time and never repeats: 6700, 6703, 6704, 6706, 6709. The
            // suffix .TE keeps these ids apart from listed stocks with the same digits.
            int code = 6700 + i * 2 + (i % 3 == 1);
            // Runs through sectors 13 to 19, which are electronic industries.
            int industry = 13 + i % 7;
            auto company = NameCompany(m_company++, AllIndustries[industry]);
            auto number = Add(stock, Format("%04d", code), company.name,
                { .model = Model::Walk,
                    .sector = uint8_t(industry),
                    .marketLoading = 0.4f,
                    .sectorLoading = 0.4f,
                    .noise = 0.021f,
                    .basePrice = PriceOf(LadderStock, Exp(4 + 0.7 * Gauss(40, i))),
                    .volume = float(Exp(3.8 + 1.2 * Gauss(41, i))),
                    .listedDays = 600 });
            auto& symbol = Sym(number);
            symbol.fullName = company.fullName;
            symbol.englishShort = company.english;
            symbol.englishFull = company.fullEnglish;
            symbol.tradeId = Format("%04d", code);
            symbol.sector = int16_t(industry);
        }
        Kind fund = stock;
        fund.subType = 601;
        Add(fund, "T1001", "開放式基金一",
            { .model = Model::Walk, .marketLoading = 0.5f, .noise = 0.002f, .basePrice = 1532, .volume = 40 });
        Kind gold = stock;
        gold.subType = 602;
        Add(gold, "AU9901", "黃金現貨",
            { .model = Model::Walk, .marketLoading = -0.1f, .noise = 0.008f, .basePrice = 278000, .volume = 90 });
        Kind bond { 2, ".TE", 27, 0, LadderCent, { 9001330 }, "TWD", 1 };
        // Four bonds share a year, numbered 101 to 104. The two digits of the year run 98, 99 and
        // then from 01 on, as 98 + 2 - 99 is 1, so the ids go from A98101 over A99101 to A01101.
        for (int i = 0; i < 30; ++i)
            Add(bond, Format("A%02d%03d", 98 + i / 4 - (i / 4 > 1 ? 100 - 1 : 0), 101 + i % 4),
                Format("%d年期央債%d",
                    i % 3 == 0       ? 5
                        : i % 3 == 1 ? 10
                                     : 20,
                    i + 1),
                { .model = Model::Walk,
                    .marketLoading = -0.01f,
                    .noise = 0.0012f,
                    .basePrice = PriceOf(LadderCent, 98 + 8 * Random(42, i)),
                    .volume = float(10 + 30 * Random(43, i)) });
        Kind bills { 1, ".TW", 32, 0, LadderCent, { 9001330 }, "TWD", 1 };
        Add(bills, "BILL", "票券利率", { .model = Model::Bills });
    }

    // The next settlement dates in ascending order, one a month, beginning with the month of the
    // first date. Futures, spreads and options all take their months from here, so their expiries
    // agree.
    std::vector<int> ContractDates() const
    {
        std::vector<int> dates;
        for (int year = m_firstDate / 10000, month = m_firstDate / 100 % 100; dates.size() < ContractMonths;) {
            int date = SettlementDate(year, month);
            // A contract that settles on the first date itself is still included; one that has
            // settled earlier in the month is passed over.
            if (date >= m_firstDate)
                dates.push_back(date);
            if (++month > 12) {
                month = 1;
                ++year;
            }
        }
        return dates;
    }

    // Makes for each product five monthly contracts and two continuous ones, the same again with
    // all-day hours where offered, and two calendar spreads. The spots are found by id and must
    // exist already. The all-day codes have an N behind the product code, so FITX03 has the twin
    // FITXN03.
    void AddFutures()
    {
        struct Product {
            const char *code, *name, *spot;
            int volume, multiplier;
            int16_t rule;
            bool isAllDay;
        };
        constexpr Product products[] = { { "FITX", "臺指", "TSE.TW", 118000, 200, LadderIndexFuture, true },
            { "FIMTX", "小臺", "TSE.TW", 164000, 50, LadderIndexFuture, true },
            { "FITMF", "微臺", "TSE.TW", 93000, 10, LadderIndexFuture, true },
            { "FITE", "電子", "TSE23.TW", 2600, 4000, LadderStockFuture, true },
            { "FITF", "金融", "TSE28.TW", 1900, 1000, LadderStockFuture, true },
            { "FIT5", "臺灣50", "TW50.TW", 300, 100, LadderIndexFuture, false },
            { "FIXI", "非金電", "TSE.TW", 700, 100, LadderIndexFuture, false },
            { "FIGT", "櫃買", "OTC.TW", 250, 4000, LadderStockFuture, false },
            { "FICD", "晶圓代工期", "2330.TW", 9800, 2000, LadderStockFuture, false },
            { "FIDH", "電子代工期", "2317.TW", 14000, 2000, LadderStockFuture, false },
            { "FIDF", "水泥龍頭期", "1101.TW", 1100, 2000, LadderStockFuture, false },
            { "FIDK", "灣區金控期", "2888.TW", 2100, 2000, LadderStockFuture, false } };
        auto dates = ContractDates();
        for (auto& product : products) {
            auto spot = m_universe.Find(product.spot);
            Kind kind = IndexFuture;
            kind.rule = product.rule;
            std::vector<SymbolNo> contracts[2];
            // The day contracts come first, because the second round links its contracts to them
            // as twins.
            for (int allDay = 0; allDay <= product.isAllDay; ++allDay) {
                std::string code = std::string(product.code) + (allDay ? "N" : "");
                kind.sessions = allDay ? AllDayHours : FutureHours;
                for (int i = 0; i < ContractMonths; ++i) {
                    // Volume by distance of the expiry, the nearest month having the full figure:
                    // of 118,000 lots the second month gets 12,980. At least 3 lots remain for
                    // thin products.
                    constexpr double shares[] = { 1, 0.11, 0.012, 0.006, 0.003 };
                    auto number = Add(kind, code + ShortMonth(dates[i]),
                        std::string(product.name) + ShortMonth(dates[i]) + (allDay ? "全" : ""),
                        { .model = Model::Future,
                            .underlying = spot,
                            .noise = 0.0006f,
                            .volume = float(std::max(3., product.volume * shares[i] * (allDay ? 1.5 : 1))),
                            .listedDays = 250 });
                    contracts[allDay].push_back(number);
                    FinishContract(number, code, product.multiplier, dates[i], spot);
                    if (allDay) {
                        // Both directions are set here, as the day contract couldn't know the id
                        // of a twin not yet added.
                        Sym(number).twinId = Sym(contracts[0][i]).id;
                        Sym(contracts[0][i]).twinId = Sym(number).id;
                    }
                }
                for (int i = 0; i < 2; ++i) {
                    auto real = contracts[allDay][i];
                    // A copy, not a reference, since Add may move the list. It carries the source
                    // of the real contract along, and only the history is longer: 2,500 days
                    // instead of 250.
                    Instrument instrument = Ins(real);
                    instrument.listedDays = 2500;
                    auto number = Add(kind, code + "*" + std::to_string(i + 1),
                        std::string(product.name) + (i ? "次月" : "近月") + (allDay ? "全" : ""), instrument);
                    FinishContract(number, code, product.multiplier, dates[i], spot);
                    // The continuous contract is displayed and traded as the real one it stands
                    // for at present.
                    Sym(number).readId = Sym(real).id;
                    Sym(number).twinId = Sym(real).id;
                    Sym(number).tradeId = Sym(real).tradeId;
                }
            }
            // Spreads exist for the day contracts only.
            AddSpreads(product.code, product.name, contracts[0], dates);
            std::string related;
            for (auto number : contracts[0])
                related += (related.empty() ? "" : ",") + Sym(number).id;
            Extend(spot, 21, "V1=\"" + related + "\"");
        }
        // Cash prices under the codes of the futures exchange; they mirror an index. The ending 00
        // can't be a month, so FITX00 doesn't collide with a contract.
        Kind spotKind { 3, ".TF", 7, 0, LadderCent, StockHours, "TWD", 1 };
        auto addSpot = [&](const char* code, const char* name, const char* index) {
            auto number = m_universe.Find(index);
            Add(spotKind, code, name, { .model = Model::Mirror, .underlying = number });
        };
        addSpot("FITX00", "臺指現貨", "TSE.TW");
        addSpot("FIMTX00", "小臺現貨", "TSE.TW");
        addSpot("FITE00", "電子現貨", "TSE23.TW");
        addSpot("FITF00", "金融現貨", "TSE28.TW");
        addSpot("TY", "指數參考價", "TSE.TW");
    }

    // Sets what contracts have beyond Add. It is shared by the futures of Taiwan, Hong Kong and
    // the foreign exchanges, for real and continuous contracts alike. The product already includes
    // the N of all-day contracts.
    void FinishContract(SymbolNo number, const std::string& product, double multiplier, int expiry, SymbolNo spot)
    {
        auto& symbol = Sym(number);
        symbol.product = product;
        symbol.expiry = expiry;
        symbol.ratio = multiplier;
        symbol.spotId = Sym(spot).id;
        // The month as a letter from A for January and the last digit of the year: FITX for March
        // of a year ending in 6 is FITXC6.
        symbol.tradeId = product + char('A' + expiry / 100 % 100 - 1) + char('0' + expiry / 10000 % 10);
        Extend(number, 2, Format("V1=\"%04d\" V2=\"%02d\"", expiry / 10000, expiry / 100 % 100));
    }

    // Pairs the first contract with the second and the second with the third, so at least three
    // legs and dates are needed. A spread takes the expiry of its nearer leg. The tradeId stays
    // empty, which marks it as not tradable.
    void AddSpreads(
        const char* code, const char* name, const std::vector<SymbolNo>& legs, const std::vector<int>& dates)
    {
        Kind kind = IndexFuture;
        kind.subType = 1;
        kind.rule = LadderSpread;
        for (int i = 0; i < 2; ++i) {
            auto months = Format("%.2d-%.2d", dates[i] / 100 % 100, dates[i + 1] / 100 % 100);
            auto number = Add(kind, code + months, name + months,
                { .model = Model::Spread,
                    .underlying = legs[i],
                    .secondLeg = legs[i + 1],
                    .volume = 900.f / (1 + i * 6),
                    .listedDays = 20 });
            Sym(number).product = code;
            Sym(number).expiry = dates[i];
            auto leg = [&](int n) { return Sym(legs[n]).id.substr(0, Sym(legs[n]).id.size() - 3); };
            // The legs are named without their suffix, like order codes.
            Extend(number, 22, "V1=\"" + leg(i) + "\" V2=\"" + leg(i + 1) + "\"");
        }
    }

    // Builds for each product a mirrored cash symbol and four series, two monthly and two weekly.
    // A series has a symbol of its own, a row in the catalogue, and calls and puts at 40 strikes
    // around the index level.
    void AddOptions()
    {
        struct Product {
            const char *code, *name, *spotCode, *index, *future;
            int step, volume;
        };
        constexpr Product products[] = { { "TXO", "臺指選擇權", "TXO00", "TSE.TW", "FITX", 100, 26000 },
            { "TEO", "電子選擇權", "TEO00", "TSE23.TW", "FITE", 10, 300 },
            { "TFO", "金融選擇權", "TFO00", "TSE28.TW", "FITF", 20, 240 } };
        auto monthly = ContractDates();
        for (auto& product : products) {
            auto index = m_universe.Find(product.index);
            Kind spotKind { 3, ".TF", 10, 0, LadderCent, StockHours, "TWD", 1 };
            auto spot = Add(spotKind, product.spotCode, std::string(product.name) + "現貨",
                { .model = Model::Mirror, .underlying = index });
            Sym(spot).product = product.code;
            double level = Ins(index).basePrice / 100.;
            // The strike nearest to the index: 21856.34 at a step of 100 gives int(219.06) * 100 =
            // 21900. The strikes then run from 19900 to 23800.
            int middle = int(level / product.step + 0.5) * product.step;

            struct Series {
                std::string code, tag;
                int expiry;
                double share;
            };
            // The monthly series must stay in front: the list of weekly codes below takes the
            // entries 2 and 3.
            std::vector<Series> series { { product.code, "", monthly[0], 1 }, { product.code, "", monthly[1], 0.3 } };
            // Adds weekly series until there are four in all, searching from the first date on for
            // days with weekday 3.
            for (int week = 1, date = m_firstDate; series.size() < 4; ++week) {
                while (WeekDay(date) != 3)
                    date = DateOfDays(DaysSince1970(date) + 1);
                // Which week of the month the day falls in: day 9 gives 15 / 7 = 2 and day 16
                // gives 22 / 7 = 3. The result becomes part of the code, so the second week of TXO
                // is TX2 with the tag W2.
                int inMonth = (date % 100 + 6) / 7;
                if (inMonth != 3) // the monthly series ends then
                    series.push_back({ std::string(product.code).substr(0, 2) + std::to_string(inMonth),
                        "W" + std::to_string(inMonth),
                        IsTradingDay(date) ? date : TradingDate(TradingDayNumber(date) + 1), 0.5 });
                // Steps past the day just handled, or the search would stop there again.
                date = DateOfDays(DaysSince1970(date) + 1);
            }
            std::string contracts;
            for (auto& [code, tag, expiry, share] : series) {
                auto seriesName = Format("%04d%02d%s", expiry / 10000, expiry / 100 % 100, tag.c_str());
                // The last weekly series of TFO is marked as hidden in the catalogue; its symbols
                // are still created. The test compares addresses, which works because the loop
                // binds references to the entries. The string_view makes the other comparison one
                // of texts instead of pointers.
                bool isHidden = product.code == std::string_view("TFO") && !tag.empty() && &series.back().code == &code;
                Kind seriesKind = IndexOption;
                seriesKind.type = 24;
                // Takes yymm from the series name, so a March series has an id like TXO, two
                // digits of the year and 03.
                auto seriesSymbol = Add(seriesKind, code + seriesName.substr(2, 4), product.name + seriesName,
                    { .model = Model::Mirror, .underlying = index });
                Sym(seriesSymbol).product = code;
                Sym(seriesSymbol).spotId = Sym(spot).id;
                Sym(seriesSymbol).expiry = expiry;
                m_universe.optionCatalogue.push_back(
                    { "台灣期權", "TF", product.name, seriesName, Sym(seriesSymbol).id, isHidden ? "1" : "" });
                // Twenty strikes below the middle and nineteen above it.
                for (int i = -20; i < 20; ++i) {
                    int strike = middle + i * product.step;
                    for (bool isCall : { true, false }) {
                        // One series deliberately lacks the put at its lowest strike, so a call
                        // without a counterpart occurs.
                        if (!isCall && i == -20 && code == ScriptSymbols::MissingPut)
                            continue;
                        // Volume falls off like a bell curve on both sides of the middle: six
                        // strikes away the factor is about 0.61, twenty away about 0.004. The 1
                        // added to the product keeps the volume above zero.
                        double distance = double(i) / 6;
                        // Calls use A to L for the months, puts M to X. In March of a year ending
                        // in 6, strike 21900 is TXO21900C6 as a call and TXO21900O6 as a put.
                        char letter = char((isCall ? 'A' : 'M') + expiry / 100 % 100 - 1);
                        auto number
                            = Add(IndexOption, code + Format("%05d%c%c", strike, letter, '0' + expiry / 10000 % 10),
                                std::string(product.name).substr(0, 6) + ShortMonth(expiry) + tag
                                    + (isCall ? "買權" : "賣權") + std::to_string(strike),
                                { .model = Model::Option,
                                    .underlying = index,
                                    .volume = float(product.volume * share * Exp(-distance * distance / 2)
                                            * (0.4 + Random(50, strike, expiry, isCall))
                                        + 1),
                                    .listedDays = 40 });
                        auto& symbol = Sym(number);
                        symbol.product = code;
                        // Strikes are kept in price units with two decimals, so 21900 is stored as
                        // 2190000.
                        symbol.strike = strike * 100;
                        symbol.expiry = expiry;
                        symbol.right = isCall ? 'C' : 'P';
                        symbol.ratio = 50;
                        symbol.spotId = Sym(spot).id;
                        symbol.tradeId = symbol.id.substr(0, symbol.id.size() - 3);
                        // V6 is the week number without its W, or 6 for a monthly series, which no
                        // week of a month can reach.
                        Extend(number, 3,
                            Format("V1=\"%04d\" V2=\"%02d\" V3=\"%d\" V4=\"%c\" V5=\"%s\" V6=\"%s\"", expiry / 10000,
                                expiry / 100 % 100, strike, symbol.right, tag.c_str(),
                                tag.empty() ? "6" : tag.c_str() + 1));
                    }
                }
            }
            Extend(spot, 17, "V1=\"" + std::string(product.future) + "\"");
            Extend(spot, 19, "V1=\"" + series[2].code + "," + series[3].code + "\"");
        }
    }

    // Adds the indexes, stocks, funds and bonds, then warrants on 0700.HK and the index futures.
    void AddHongKong()
    {
        constexpr std::array<int32_t, 4> hours = { 9301200, 13001600 };
        Kind index { 7, ".HK", 15, 2, LadderCent, hours, "HKD", 1 };
        Kind stock { 7, ".HK", 16, 2, LadderHongKong, hours, "HKD", 500 };
        auto hsi = Add(index, "HSI", "香港指數", { .model = Model::Index, .region = HongKong, .basePrice = 1988245 });
        Add(index, "HSCEI", "香港國企指數",
            { .model = Model::Index, .region = HongKong, .marketLoading = 1.08f, .basePrice = 714367 });
        Add(index, "HSTECH", "香港科技指數",
            { .model = Model::Index, .region = HongKong, .marketLoading = 1.5f, .basePrice = 448512 });
        constexpr int known[] = { 1, 5, 388, 700, 939 };
        constexpr int lots[] = { 100, 200, 400, 500, 1000, 2000 };
        for (int i = 0; i < Scale(280); ++i) {
            // The first five codes are fixed, so they exist in the small universe of 28 stocks as
            // well, and the warrants below find 0700.HK. Two formulas supply the rest, 47 to 893
            // and 1108 to 3077. They avoid the fixed codes and the specials further down; changed
            // factors must do so too, as ids have to be unique.
            int code = i < 5 ? known[i] : i < 100 ? i * 9 + 2 : i * 11 + 8;
            double price = code == 700 ? 412.6 : code == 1 ? 41.35 : Exp(2.2 + 1.3 * Gauss(60, code));
            stock.unitShares = lots[Below(Hash(m_seed, 61, code), 6)];
            // Cycles through the industries. A remainder of 22 would select row 23, the
            // electronics index without a stock range, and takes row 32 instead.
            auto company = NameCompany(1700 + i, AllIndustries[i % 32 == 22 ? 32 : 1 + i % 32]);
            auto number = Add(stock, Format("%04d", code),
                code == 700     ? "網路平臺控股"
                    : code == 1 ? "長灣實業"
                                : company.name + "控股",
                { .model = Model::Walk,
                    .region = HongKong,
                    .marketLoading = float(0.6 + 0.7 * Random(62, code)),
                    .noise = 0.013f,
                    .basePrice = PriceOf(LadderHongKong, price),
                    .volume = float((code == 700 ? 38000 : Exp(6.3 + 1.4 * Gauss(63, code)))) });
            Sym(number).tradeId = Format("%04d", code);
            Sym(number).englishShort = company.english;
        }
        struct Special {
            const char *code, *name;
            int subType;
            double price;
        };
        constexpr Special specials[] = { { "2800", "大型指數基金", 205, 19.94 }, { "2823", "A50中國ETF", 205, 13.12 },
            { "2828", "國企ETF", 205, 71.8 }, { "0823", "領灣房產基金", 203, 33.65 },
            { "4218", "政府債券一", 201, 100.25 }, { "4228", "政府債券二", 201, 99.8 } };
        for (auto& [code, name, subType, price] : specials) {
            Kind kind = stock;
            kind.subType = subType;
            // Overrides the lot size that the last stock of the loop left in the shared kind.
            kind.unitShares = 500;
            Sym(Add(kind, code, name,
                    { .model = Model::Walk,
                        .region = HongKong,
                        .marketLoading = subType == 205 ? 1.f : 0.2f,
                        .noise = 0.002f,
                        .basePrice = PriceOf(LadderHongKong, price),
                        .volume = 4000 }))
                .tradeId
                = code;
        }
        Kind warrant = stock;
        warrant.subType = 204;
        warrant.unitShares = 5000;
        auto internet = m_universe.Find("0700.HK");
        for (int i = 0; i < 10; ++i) {
            // Every third warrant is a put, the first at i = 2.
            bool isPut = i % 3 == 2;
            auto number
                = Add(warrant, std::to_string(13250 + i * 7), Format("網路凱鼎%02d", i + 1) + (isPut ? "沽" : "購"),
                    { .model = Model::Warrant,
                        .region = HongKong,
                        .underlying = internet,
                        .volume = 600,
                        .listedDays = 40 });
            auto& symbol = Sym(number);
            symbol.strike = PriceOf(LadderHongKong, 380 + 12 * i);
            symbol.right = isPut ? 'P' : 'C';
            symbol.ratio = 0.01;
            symbol.expiry = TradingDate(TradingDayNumber(m_firstDate) + 30 + i * 12);
            symbol.spotId = "0700.HK";
            symbol.tradeId = std::to_string(13250 + i * 7);
        }
        Kind future { 7, ".HK", 6, 301, LadderIndexFuture, { 9151200, 13001630 }, "HKD", 1 };
        auto dates = ContractDates();
        for (int i = 0; i < 3; ++i)
            FinishContract(Add(future, "HSIF" + ShortMonth(dates[i]), "香港指" + ShortMonth(dates[i]),
                               { .model = Model::Future,
                                   .region = HongKong,
                                   .underlying = hsi,
                                   .noise = 0.0006f,
                                   .volume = i ? 4000.f : 90000.f,
                                   .listedDays = 120 }),
                "HSIF", 50, dates[i], hsi);
        auto real = m_universe.Find("HSIF" + ShortMonth(dates[0]) + ".HK");
        // As with the futures of Taiwan, the copy keeps the source of the nearest contract and
        // gets a longer history.
        Instrument continuous = Ins(real);
        continuous.listedDays = 2500;
        auto number = Add(future, "HSIF*1", "香港指近月", continuous);
        FinishContract(number, "HSIF", 50, dates[0], hsi);
        Sym(number).readId = Sym(real).id;
    }

    // Each exchange has 150 positions: 0 to 129 are ordinary shares, 130 to 134 funds, 135 to 149
    // B shares. The exchanges differ in suffix and code ranges.
    void AddChina()
    {
        constexpr std::array<int32_t, 4> hours = { 9301130, 13001500 };
        struct Market {
            int exchange;
            const char *suffix, *index, *name;
            double level;
            int first, boardB;
        };
        constexpr Market markets[] = { { 8, ".SH", "000001", "上證指數", 3267.19, 600000, 900901 },
            { 9, ".SZ", "399001", "深證成指", 10344.26, 1, 200002 } };
        for (auto& market : markets) {
            Kind index { market.exchange, market.suffix, 15, 1, LadderCent, hours, "CNY", 1 };
            Add(index, market.index, market.name,
                { .model = Model::Index, .region = China, .basePrice = PriceOf(LadderCent, market.level) });
            if (market.exchange == 9)
                Add(index, "399106", "深證綜指",
                    { .model = Model::Index, .region = China, .marketLoading = 1.05f, .basePrice = 189231 });
            // The small universe takes every tenth position. 130 and 140 are among them, so a fund
            // and a B share remain on each exchange.
            for (int i = 0; i < 150; i += m_isSmall ? 10 : 1) {
                bool isB = i >= 135;
                Kind stock { market.exchange, market.suffix, 16, i >= 130 && !isB ? 103 : 1, LadderCent, hours,
                    isB ? "USD" : "CNY", 100, isB ? 'B' : 'A' };
                // Padded to six digits when used, so Shenzhen's shares start at 000001. Shanghai's
                // index has the same digits but another suffix.
                int code = isB             ? market.boardB + (i - 135) * 3
                    : stock.subType == 103 ? (market.exchange == 8 ? 510050 : 159901) + (i - 130) * 30
                                           : market.first + i * 7;
                // Shanghai uses the company numbers 2100 to 2249 and Shenzhen 2300 to 2449, clear
                // of Hong Kong's from 1700 to 1979 and America's from 2500 on.
                auto company = NameCompany(
                    2100 + i + market.exchange * 200 - 1600, AllIndustries[i % 32 == 22 ? 32 : 1 + i % 32]);
                auto number = Add(stock, Format("%06d", code),
                    company.name
                        + (isB                         ? "B股"
                                : stock.subType == 103 ? "ETF"
                                                       : "股份"),
                    { .model = Model::Walk,
                        .region = China,
                        .marketLoading = float(0.7 + 0.6 * Random(70, code)),
                        .noise = isB ? 0.009f : 0.014f,
                        .basePrice = PriceOf(LadderCent, Exp(2.5 + 0.8 * Gauss(71, code))),
                        .volume = float(Exp((isB ? 7 : 9.2) + 1.1 * Gauss(72, code))) });
                Sym(number).tradeId = Format("%06d", code);
            }
        }
        // Entries for ranking lists with default instruments. Ids join a list number, the board
        // and, except for list 02, a side: 01AB.SH, 02A.SH.
        Kind rank { 8, ".SH", 20, 0, LadderCent, hours, "CNY", 100 };
        for (char market : { 'A', 'B' }) {
            for (auto kind : { "01", "03", "04" })
                for (char side : { 'B', 'A' })
                    Add(rank, std::string(kind) + market + side, std::string("委託排行") + kind + market + side);
            Add(rank, std::string("02") + market, std::string("產業排行") + market);
        }
    }

    void AddAmerica()
    {
        // 21:30 to 24:00 and then 00:00 to 04:00 of the next day.
        constexpr std::array<int32_t, 4> hours = { 21302400, 400 };
        Kind stock { 12, ".US", 16, 5, LadderCent, hours, "USD", 1 };
        auto add = [&](const std::string& code, const std::string& name, double price, double volume, int subType = 5) {
            // The lambda changes the shared kind, so the subtype is set on each call and a fund's
            // 505 doesn't stick.
            stock.subType = subType;
            auto number = Add(stock, code, name,
                { .model = Model::Walk,
                    .region = America,
                    .marketLoading = subType == 505 ? 1 : float(0.7 + 0.7 * Random(80, price)),
                    .noise = subType == 505 ? 0.001f : 0.013f,
                    .basePrice = PriceOf(LadderCent, price),
                    .volume = float(volume) });
            Sym(number).tradeId = code;
            Sym(number).englishShort = code;
        };
        add("AAPL", "消費電子", 228.2, 480000);
        add("AA", "輕金屬", 41.3, 52000);
        add("SPX1", "大型500ETF", 571.4, 300000, 505);
        add("TEC1", "科技100ETF", 489.6, 260000, 505);
        constexpr const char* letters = "BCDFGHKLMNPRSTVW";
        for (int i = 0; i < Scale(96); ++i) {
            // Consonant, vowel, consonant: 0 gives BAF and 1 gives CAP. The pattern repeats after
            // 16 * 5 = 80 codes, so number 80 would be BAF again; the X appended from there on
            // makes it BAFX.
            std::string code { letters[i % 16], "AEIOU"[i / 16 % 5], letters[(i * 7 + 3) % 16] };
            if (i >= 80)
                code += 'X';
            auto company = NameCompany(2500 + i, AllIndustries[i % 32 == 22 ? 32 : 1 + i % 32]);
            add(code, company.english + " Inc.", Exp(4 + 0.9 * Gauss(81, i)), Exp(10 + Gauss(82, i)));
        }
        Kind index { 12, ".US", 15, 101, LadderCent, hours, "USD", 1 };
        Add(index, "DJX", "美國工業指數",
            { .model = Model::Index, .region = America, .marketLoading = 0.85f, .basePrice = 4210335 });
        Add(index, "NQX", "美國科技指數",
            { .model = Model::Index, .region = America, .marketLoading = 1.3f, .basePrice = 1808412 });
        index.subType = 201;
        Add(index, "SPX", "美國500指數", { .model = Model::Index, .region = America, .basePrice = 571856 });
    }

    void AddCurrencies()
    {
        struct Currency {
            const char *code, *name;
            double rate;
        };
        constexpr Currency currencies[] = { { "TWD", "新臺幣", 31.84 }, { "JPY", "日圓", 143.27 },
            { "EUR", "歐元", 1.1136 }, { "GBP", "英鎊", 1.3317 }, { "CHF", "瑞士法郎", 0.8492 },
            { "CNY", "人民幣", 7.0519 }, { "HKD", "港幣", 7.7921 }, { "KRW", "韓元", 1335.4 },
            { "CAD", "加幣", 1.3562 }, { "AUD", "澳幣", 0.6814 }, { "NZD", "紐幣", 0.6241 } };
        Kind kind { 20, ".FX", 17, 0, LadderCurrency, { 9001600 }, "USD", 1 };
        // The noise test singles out HKD, the only code here that begins with H, and gives it a
        // tenth of the others' movement. A new code with H would share that.
        for (auto& [code, name, rate] : currencies)
            Add(kind, code, name,
                { .model = Model::Walk,
                    .region = Currencies,
                    .marketLoading = 0.3f,
                    .noise = code[0] == 'H' ? 0.0003f : 0.003f,
                    .basePrice = PriceOf(LadderCurrency, rate),
                    .volume = 5200 });
    }

    // Each product gets a cash symbol ending in 00 and one continuous future on it. There are no
    // single months behind it, so the future is its own source and readId stays empty.
    void AddForeignFutures()
    {
        constexpr std::array<int32_t, 4> japan = { 7451425 }, america = { 21302400, 400 };
        struct Product {
            const char *code, *name;
            double level;
            int type, exchange;
            Region region;
        };
        constexpr Product products[]
            = { { "NK", "日本指", 37870, 13, 11, HongKong }, { "TPX", "東京指", 2657, 13, 11, HongKong },
                  { "KSP", "韓指", 343.2, 13, 11, HongKong }, { "SDJ", "美工業指", 42120, 13, 12, America },
                  { "SNQ", "美科技指", 18110, 13, 12, America }, { "CL", "輕原油", 71.92, 18, 12, Currencies },
                  { "GC", "黃金", 2646.2, 18, 12, Currencies }, { "SI", "白銀", 31.4, 18, 12, Currencies },
                  { "HG", "高級銅", 4.33, 18, 12, Currencies }, { "W", "小麥", 568.25, 18, 12, Currencies } };
        auto dates = ContractDates();
        for (auto& product : products) {
            bool isJapan = product.exchange == 11;
            // The cash symbol's type is the future's plus one, 14 for 13 and 19 for 18; the kind
            // copied from it below goes back to the future's type.
            Kind spotKind { product.exchange, isJapan ? ".JT" : ".US", product.type + 1, 0, LadderCent,
                isJapan ? japan : america, isJapan ? "JPY" : "USD", 1 };
            auto spot = Add(spotKind, std::string(product.code) + "00", std::string(product.name) + "現貨",
                { .model = Model::Index,
                    .region = product.region,
                    .marketLoading = product.region == Currencies ? 3.f : 1.f,
                    .basePrice = PriceOf(LadderCent, product.level) });
            Kind kind = spotKind;
            kind.type = product.type;
            auto number = Add(kind, std::string(product.code) + "*1", std::string(product.name) + "近月",
                { .model = Model::Future,
                    .region = product.region,
                    .underlying = spot,
                    .noise = 0.0008f,
                    .volume = 42000 });
            FinishContract(number, product.code, 100, dates[0], spot);
        }
    }

    // What a market turns over on an ordinary day, in units of 10,000.
    void EstimateIndexVolumes()
    {
        // The key is the board's character times 100 plus the sector: 'T' is 84, so 8400 is the
        // whole main board and 8413 its semiconductors. Sectors must stay below 100.
        std::unordered_map<int, double> value;
        for (auto& symbol : m_universe.symbols)
            if (symbol.type == 1) {
                // Lots of 1,000 shares times a price in hundredths, divided by 1,000, come out in
                // units of 10,000; a fifth is added. For 2330 that is 32,000 * 96,800 / 1,000 *
                // 1.2 = 3,717,120.
                double money = double(Ins(symbol.number).volume) * Ins(symbol.number).basePrice / 1000 * 1.2;
                value[symbol.board * 100] += money;
                // A stock without a sector adds 0 here, because its key is that of the whole
                // board, which already has the money.
                value[symbol.board * 100 + symbol.sector] += symbol.sector ? money : 0;
                // Electronic stocks count three times: for the board, their own industry and the
                // index of all electronic industries.
                if (symbol.sector && AllIndustries[symbol.sector].isElectronic)
                    value[symbol.board * 100 + ElectronicsIndex] += money;
            }
        // Indexes of exchange 1 get the sum for their board and sector. Those elsewhere have no
        // such sums and get one flat figure.
        for (auto& symbol : m_universe.symbols)
            if (auto& instrument = Ins(symbol.number); instrument.model == Model::Index)
                instrument.volume = symbol.exchange == 1 ? float(value[symbol.board * 100 + symbol.sector]) : 9e6f;
    }

    // Alert definitions are symbols too, with ids such as AL000134.TW and default instruments. The
    // kind is altered from market to market, so exchange and suffix must be changed together.
    void AddAlertKeys()
    {
        struct Alert {
            int number;
            const char* name;
        };
        constexpr Alert taiwan[] = { { 1, "急拉" }, { 134, "大單敲進" }, { 135, "大單敲出" }, { 146, "突破前高" },
            { 147, "跌破前低" }, { 148, "爆量上漲" }, { 149, "爆量下跌" }, { 150, "漲停打開" }, { 151, "跌停打開" } };
        auto add = [&](const Kind& kind, const Alert& alert) { Add(kind, Format("AL%06d", alert.number), alert.name); };
        Kind kind { 1, ".TW", AlertKeyType, 0, LadderCent, StockHours, "TWD", 1 };
        for (auto& alert : taiwan)
            add(kind, alert);
        kind.exchange = 7;
        kind.suffix = ".HK";
        add(kind, { 57, "大手買入" });
        add(kind, { 58, "大手賣出" });
        kind.exchange = 8;
        kind.suffix = ".SH";
        add(kind, { 64, "快速上攻" });
        add(kind, { 65, "快速下殺" });
    }

    // A tenth for the small universe, rounded up: 24 becomes 3 and 8 becomes 1, so no industry
    // with stocks vanishes, while 0 stays 0.
    int Scale(int count) const { return m_isSmall ? (count + 9) / 10 : count; }

    uint64_t m_seed;
    bool m_isSmall;
    int m_firstDate;
    // Number of the next company for listed, counter and emerging stocks; the other steps use
    // fixed numbers.
    int m_company = 0;
    Universe m_universe;
};

}

std::span<const Industry> Industries()
{
    return AllIndustries;
}

// The common form of ids for registering and finding. Spaces at the end go, those at the front
// stay. Only the letters a to z change, whatever the locale, so bytes of UTF-8 text remain intact.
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

// Ignores case and trailing spaces. Callers must check for NoSymbol before they use the result as
// a position.
SymbolNo Universe::Find(std::string_view id) const
{
    auto found = numbers.find(UpperId(id));
    return found == numbers.end() ? NoSymbol : found->second;
}

const std::vector<Exchange>& DemoExchanges()
{
    // The ids match the exchange numbers of the kinds above, and the codes are their suffixes
    // without the dot. Built on the first call and kept, so the reference stays valid.
    static const std::vector<Exchange> exchanges { { 1, "TW", "台灣證券", true }, { 2, "TE", "台灣興櫃", true },
        { 3, "TF", "台灣期權", true }, { 7, "HK", "香港", true }, { 8, "SH", "上海", true }, { 9, "SZ", "深圳", true },
        { 11, "JT", "日本", true }, { 12, "US", "美國", true }, { 20, "FX", "外匯", true } };
    return exchanges;
}

// The first date is yyyymmdd; contract months and expiries count from it. Equal arguments give
// equal universes, numbers included. The small form thins out the larger groups and keeps the
// reserved stocks.
Universe BuildUniverse(uint64_t seed, int firstDate, bool isSmall)
{
    return Builder(seed, firstDate, isSmall).Build();
}

}
