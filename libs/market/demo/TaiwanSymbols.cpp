/*
 * Builds the Taiwanese part of the symbol catalogue with invented prices and names. Each symbol is
 * added from a Kind, which says how it is listed and traded, and an Instrument, which says how its
 * price is modelled; further details are then set through Sym. Random traits depend on a stream
 * number and a code or index, so they repeat for the same seed. AddTaiwanStocks must come before
 * AddWarrants, AddEmerging and AddEmergingPast, which look up the stocks it has added.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/UniverseBuilder.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>

namespace market {

namespace {

// The price is in whole currency, before PriceOf turns it into the stored units.
struct Company {
    double price, volume;
};

// Price and daily lots, fixed for the codes that everybody knows.
Company CompanyOf(uint64_t seed, int code)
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
    default:
        // Both are lognormal, with medians of about 42.5 for the price and 600 for the lots.
        // Streams 10 and 11 keep them independent of each other.
        return { Exp(3.75 + 0.85 * Normal(Hash(seed, 10, code))), Exp(6.4 + 1.45 * Normal(Hash(seed, 11, code))) };
    }
}

}

SymbolNo UniverseBuilder::AddStock(Kind kind, int code, int industry, std::string name)
{
    auto [price, volume] = CompanyOf(m_seed, code);
    Instrument instrument { .model = Model::Walk,
        .sector = uint8_t(industry),
        .marketLoading = float(0.7 + 0.5 * Random(12, code)),
        .sectorLoading = float(0.6 + 0.6 * Random(13, code)),
        .noise = float(0.009 + 0.014 * Random(14, code)),
        .basePrice = PriceOf(kind.rule, price),
        .volume = float(volume),
        .listedDays
        = code < 1200 || volume > 10000 || Random(15, code) < 0.8 ? 2500 : int(250 + 2000 * Random(16, code)) };
    // Uses up a company number even when the caller gives a name. A stock added or left out
    // therefore shifts the invented names of those that follow, but not their prices.
    auto company = NameCompany(m_company++, Industries()[industry]);
    auto number = Add(kind, Format("%04d", code), name.empty() ? company.name : name, instrument);
    auto& symbol = Sym(number);
    symbol.fullName = name.empty() ? company.fullName : name + "股份有限公司";
    symbol.englishShort = company.english;
    symbol.englishFull = company.fullEnglish;
    symbol.oddSessions = OddLotHours;
    symbol.sector = int16_t(industry);
    symbol.tradeId = Format("%04d", code);
    return number;
}

void UniverseBuilder::AddTaiwanIndexes()
{
    auto add
        = [&](const Kind& kind, const char* code, const char* name, double level, float loading = 1, int sector = 0) {
              // Without a sector the index follows the market alone; with one it also follows that
              // sector fully.
              return Add(kind, code, name,
                  { .model = Model::Index,
                      .sector = uint8_t(sector),
                      .marketLoading = loading,
                      .sectorLoading = sector ? 1.f : 0,
                      .basePrice = PriceOf(kind.rule, level) });
          };
    Kind counter = TaiwanIndex;
    counter.board = 'O';
    // Must be set before TSEADV is added below, which takes it as its underlying.
    m_universe.marketIndex = add(TaiwanIndex, "TSE", "加權指數", 21856.34);
    m_universe.counterIndex = add(counter, "OTC", "櫃買指數", 263.18, 1.05f, 0);
    add(TaiwanIndex, "TW50", "臺灣50指數", 17420.55, 1.02f);
    Kind sectorKind = TaiwanIndex;
    sectorKind.type = 3;
    for (int i = 1; i < std::ssize(Industries()); ++i) {
        // The product of two draws favours low levels: between 60 and 960, with a mean of 285.
        double level = 60 + 900 * Random(1, i) * Random(2, i);
        if (i == ElectronicsIndex)
            level = 1184.62;
        if (i == FinanceIndex)
            level = 2043.71;
        // The electronics index has no stocks' sector of its own to follow here, so its model uses
        // sector 13.
        auto number
            = add(sectorKind, Format("TSE%02d", i).c_str(), (std::string(Industries()[i].name) + "指數").c_str(), level,
                i == ElectronicsIndex ? 1.1f : 0.9f, i == ElectronicsIndex ? 13 : i);
        // The symbol keeps the number of its own industry, which for electronics differs from the
        // sector in its model.
        Sym(number).sector = int16_t(i);
    }
    for (int i : { 13, 15, 16, 21, 27 }) {
        Kind kind = counter;
        kind.type = 3;
        Sym(add(kind, Format("OTC%02d", i).c_str(), ("櫃買" + std::string(Industries()[i].name)).c_str(),
                80 + 120 * Random(3, i), 1, i))
            .sector
            = int16_t(i);
    }
    Kind emerging = { ExchangeEmerging, ".TE", TypeEmergingIndex, 0, LadderCent, { 9001500 }, "TWD", 1 };
    add(emerging, "FqEI", "興櫃指數", 231.07, 0.6f);
    Add(TaiwanIndex, "TSEADV", "大盤領先指標", { .model = Model::Samples, .underlying = m_universe.marketIndex });
    Kind prices = { ExchangeTaiwan, ".TW", TypeGeneralStock, 0, LadderCent, StockHours, "TWD", 1, 'T' };
    // Listed as a general stock, though its price comes from the index model with a weak pull of
    // the market.
    auto priceIndex = Add(prices, "TPFI", "臺灣期權價格指標",
        { .model = Model::Index, .marketLoading = 0.4f, .noise = 0.003f, .basePrice = 11230 });
    Extend(priceIndex, 8, "V1=\"1\"");
}

void UniverseBuilder::AddTaiwanStocks()
{
    struct Reserved {
        int code, industry;
        const char* name;
    };
    // These codes get a fixed industry before the random filling starts. An empty name lets
    // AddStock invent one.
    constexpr Reserved reserved[] = { { 1101, 1, "水泥龍頭" }, { 2330, 13, "晶圓代工" }, { 2317, 17, "電子代工" },
        { 2888, FinanceIndex, "灣區金控" }, { 1218, 2, "" }, { 1419, 4, "" }, { 2509, 21, "" }, { 1519, 5, "" },
        { 1619, 6, "" }, { 1819, 8, "" }, { 2019, 10, "" }, { 2119, 11, "" }, { 2219, 12, "" }, { 2609, 22, "" },
        { 2719, 24, "" }, { 6999, 30, "" }, { 9999, 32, "" }, { 6998, 30, "" }, { 6997, 30, "" } };
    // Indexed by the code itself, so codes must stay below 10000.
    std::vector<bool> taken(10000);
    auto add = [&](const Kind& kind, int code, int industry, std::string name) {
        taken[code] = true;
        return AddStock(kind, code, industry, std::move(name));
    };
    for (auto& [code, industry, name] : reserved)
        taken[code] = true;
    for (auto& [code, industry, name] : reserved)
        add(Listed, code, industry, name);
    for (int industry = 1; industry < std::ssize(Industries()); ++industry) {
        auto& [name, english, firstCode, count, isElectronic] = Industries()[industry];
        // Walks upwards and takes about three of four free codes, which leaves gaps as in a real
        // list. It goes on until the count is reached, and taken keeps an industry from reusing
        // codes of another.
        for (int code = firstCode, left = Scale(count); left > 0; ++code)
            if (!taken[code] && Random(17, code) < 0.75) {
                add(Listed, code, industry, {});
                --left;
            }
    }
    Kind counter = Listed;
    counter.board = 'O';
    // Industry 27 stands twice and so gets two chances in 19.
    constexpr int counterIndustries[] = { 13, 14, 15, 16, 17, 18, 19, 20, 27, 27, 29, 30, 31, 5, 7, 10, 21, 24, 32 };
    // Uses the codes 3064 to 3399, 4401 to 4999, 5201 to 5599, 6121 to 6699 and then those from
    // 8011. The comparisons for equality suffice because the code grows by one at a time.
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
            add(counter, code, counterIndustries[Below(Hash(m_seed, 19, code), int(std::size(counterIndustries)))], {});
            --left;
        }
    }
    // Changes symbols that must already exist, so this follows the loops above. The reserved list
    // is the place that guarantees a code regardless of the random draws.
    Instrument& young = Ins(m_universe.Find(ScriptSymbols::Young));
    young.listedDays = 30;
    Ins(m_universe.Find(ScriptSymbols::WithoutHistory)).listedDays = 0;
    Ins(m_universe.Find(ScriptSymbols::ListedLate)).listedDays = 0;
    // AddWarrants passes over stocks without volume, so this must be set before it runs.
    Ins(m_universe.Find(ScriptSymbols::WithoutTrade)).volume = 0;
    AddTaiwanSpecials();
}

void UniverseBuilder::AddTaiwanSpecials()
{
    struct Fund {
        const char *code, *name;
        double price, volume;
        float loading;
    };
    // The loading says how the fund moves with the market: 2.05 about doubles its moves, -1.02
    // turns them round.
    constexpr Fund funds[] = { { "0050", "臺灣50ETF", 182.4, 9500, 1.03f }, { "0051", "中型100ETF", 78.2, 160, 0.95f },
        { "0056", "高股息ETF", 38.1, 28000, 0.7f }, { "006208", "臺灣領先ETF", 104.6, 5200, 1.02f },
        { "00631L", "臺灣50正二", 221.3, 14000, 2.05f }, { "00632R", "臺灣50反一", 3.62, 86000, -1.02f },
        { "00878", "永續高息ETF", 22.6, 61000, 0.72f }, { "00919", "精選高息ETF", 24.3, 73000, 0.74f },
        { "00679B", "美債20年ETF", 29.8, 24000, -0.1f }, { "00713", "高息低波ETF", 56.7, 8800, 0.6f } };
    Kind fund = Listed;
    fund.subType = 1;
    fund.rule = LadderFund;
    auto finish = [&](SymbolNo number) {
        auto& symbol = Sym(number);
        // Cuts the three characters of the suffix: 0050.TW becomes 0050.
        symbol.tradeId = symbol.id.substr(0, symbol.id.size() - 3);
        symbol.oddSessions = OddLotHours;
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
    // The suffix is joined to the running code: the first row gives 2881A to 2892A, the second
    // 30061 to 30251.
    constexpr Variant variants[] = { { "A", "特", 5, 28, 2881, 12, 0.003f }, { "1", "一", 4, 13, 3006, 20, 0.006f } };
    for (auto& variant : variants)
        for (int i = 0; i < variant.count; ++i) {
            Kind kind = Listed;
            kind.subType = variant.subType;
            kind.board = variant.subType == 4 ? 'O' : 'T';
            // Takes company numbers from 700 on instead of m_company, so these names do not shift
            // those of the ordinary stocks.
            auto company = NameCompany(700 + i, Industries()[variant.industry]);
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
    for (int i = 0; i < 6; ++i)
        finish(Add(foreign, Format("91%02d", i * 3 + 5), NameCompany(900 + i, Industries()[32]).name + "-DR",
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

// Follows one place in the list of warrants through its successive issues: whenever one expires by
// the first day, another with a life of 180 days takes over. The result is the issue still alive
// after the first day, with the stock's price at its start.
UniverseBuilder::WarrantIssue UniverseBuilder::IssueOf(const std::vector<int32_t>& spotReferences, int firstLife) const
{
    constexpr int Life = 180, ListedDays = 40;
    int issue = m_prices.OriginDay(), expiry = issue + firstLife, listedDays = ListedDays;
    // With origin 0, first day 230 and a first life of 30, issues start on days 0, 30 and 210. The
    // last expires on day 390 and has been listed for 20 days, not the usual 40.
    while (expiry <= m_prices.FirstDay()) {
        issue = expiry;
        expiry += Life;
        listedDays = std::min(ListedDays, m_prices.FirstDay() - issue);
    }
    // The references start at the origin day, so they must reach as far as the last issue. The
    // price is still in stored units; AddWarrants divides it by 100.
    return { TradingDate(expiry), listedDays, double(spotReferences[size_t(issue - m_prices.OriginDay())]) };
}

void UniverseBuilder::AddWarrants()
{
    // The numbers are collected first, because adding warrants changes the list of symbols that
    // this loop walks through.
    std::vector<SymbolNo> stocks;
    for (auto& symbol : m_universe.symbols)
        if (symbol.type == TypeStock && symbol.subType == 0 && symbol.board == 'T' && Ins(symbol.number).volume > 0)
            stocks.push_back(symbol.number);
    // Largest turnover first, so the warrants go to the busiest stocks; the stable sort keeps ties
    // in catalogue order.
    std::ranges::stable_sort(stocks, std::greater {}, [&](SymbolNo n) { return Ins(n).volume * Ins(n).basePrice; });
    Kind kind = Listed;
    kind.subType = 2;
    kind.rule = LadderWarrant;
    // One letter for each of a stock's 15 warrants, so every stock gets the same mixture.
    constexpr char rights[] = { 'C', 'C', 'P', 'C', 'U', 'P', 'C', 'B', 'C', 'C', 'P', 'C', 'C', 'P', 'C' };
    constexpr const char* issuers[] = { "元盛", "凱鼎", "群晟", "富灣", "永岳" };
    int serial = 30000;
    for (int i = 0; i < Scale(40); ++i) {
        std::string listed;
        // Read once for the stock and shared by its 15 warrants, whose issue days differ.
        auto references = m_prices.ReferencesUntil(stocks[i], m_prices.FirstDay());
        for (int j = 0; j < 15; ++j, ++serial) {
            char right = rights[j];
            auto spot = stocks[i];
            bool isPut = right == 'P' || right == 'B';
            bool isBarrier = right == 'U' || right == 'B';
            // Barrier warrants start in the money, with a put's strike 20% above the price at
            // issue and a call's 20% below it. The others lie between 0.85 and 1.2 times that
            // price.
            double moneyness = isBarrier ? (isPut ? 1.2 : 0.8) : 0.85 + 0.35 * Random(30, serial);
            int days = 3 + int(247 * Random(31, serial));
            // Converts calendar days to trading days at five in seven: 14 days give a first life
            // of 11. The added day keeps it above zero.
            auto issue = IssueOf(references, 1 + days * 5 / 7);
            double price = issue.spot / 100;
            // The ratio brings warrants on dear stocks into the usual range of 0.3 to 5.
            double ratio = price > 500 ? 0.02 : price > 150 ? 0.06 : price > 50 ? 0.2 : 0.6;
            // The serial runs on across the stocks, so codes do not repeat. A put carries a P: the
            // third warrant of the first stock is 030002P.
            auto number = Add(kind, Format(isPut ? "%06dP" : "%06d", serial).substr(0, isPut ? 7 : 6),
                Sym(spot).name.substr(0, 6) + issuers[(i + j) % 5] + Format("%02d", j + 1) + (isPut ? "售" : "購"),
                { .model = Model::Warrant,
                    .underlying = spot,
                    .volume = float(Exp(4.6 + 1.2 * Gauss(32, serial))),
                    .listedDays = issue.listedDays });
            auto& symbol = Sym(number);
            symbol.tradeId = symbol.id.substr(0, symbol.id.size() - 3);
            symbol.right = right;
            symbol.spotId = Sym(spot).id;
            // Based on the price at issue, not the present one, so a warrant may have moved far
            // from its strike by the first day.
            symbol.strike = PriceOf(LadderStock, price * moneyness);
            symbol.expiry = issue.expiry;
            symbol.ratio = ratio;
            listed += (listed.empty() ? "" : ",") + symbol.id;
            Extend(number, 101, Format("V4=\"%c\"", right));
        }
        // Attached after the inner loop, when the ids of the stock's warrants are complete.
        Extend(stocks[i], 16, "V1=\"" + listed + "\"");
    }
}

static constexpr Kind EmergingStock
    = { ExchangeEmerging, ".TE", TypeEmergingStock, 0, LadderStock, { 9001500 }, "TWD", 1000 };

void UniverseBuilder::AddEmerging()
{
    auto stock = EmergingStock;
    for (int i = 0; i < Scale(150); ++i) {
        // The codes rise by uneven steps without repeating: 6700, 6703, 6704, 6706, 6709.
        int code = 6700 + i * 2 + (i % 3 == 1);
        // A code that a listed stock has is moved up by 300. For i = 149 the code would be 6998,
        // which AddTaiwanStocks reserves, so 7298 is tried next.
        while (m_universe.Find(Format("%04d.TW", code)) != NoSymbol)
            code += 300;
        // Goes round the industries 13 to 19.
        int industry = 13 + i % 7;
        auto company = NameCompany(m_company++, Industries()[industry]);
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
    // The base price is given in stored units here, without PriceOf.
    Add(fund, "T1001", "開放式基金一",
        { .model = Model::Walk, .marketLoading = 0.5f, .noise = 0.002f, .basePrice = 1532, .volume = 40 });
    Kind gold = stock;
    gold.subType = 602;
    Add(gold, "AU9901", "黃金現貨",
        { .model = Model::Walk, .marketLoading = -0.1f, .noise = 0.008f, .basePrice = 278000, .volume = 90 });
    Kind bond { ExchangeEmerging, ".TE", TypeBond, 0, LadderCent, { 9001330 }, "TWD", 1 };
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
    Kind bills { ExchangeTaiwan, ".TW", TypeBills, 0, LadderCurrency, { 9001330 }, "TWD", 10000 };
    Add(bills, "BILL", "票券利率", { .model = Model::Bills });
}

// Gives the stock that was listed late a second symbol on the emerging market, with the same code
// and names, so that its earlier trading can be found there.
void UniverseBuilder::AddEmergingPast()
{
    // Both are copies, so the history of 600 days goes to the new symbol and the listed one keeps
    // its zero.
    auto listed = Sym(m_universe.Find(ScriptSymbols::ListedLate));
    auto instrument = Ins(listed.number);
    instrument.listedDays = 600;
    // The trade id is the code without a suffix, so the new id differs from the listed one in its
    // ending.
    auto& symbol = Sym(Add(EmergingStock, listed.tradeId, listed.name, instrument));
    symbol.fullName = listed.fullName;
    symbol.englishShort = listed.englishShort;
    symbol.englishFull = listed.englishFull;
    symbol.tradeId = listed.tradeId;
    symbol.sector = listed.sector;
}

// Those that the fixed pages of all symbols lead to.
void UniverseBuilder::AddFirmProducts()
{
    // Subtypes of TypeFirmProduct.
    constexpr int Portfolio = 1, Fund = 0;
    auto add = [&](int subType, const char* code, const char* name) {
        Kind kind { ExchangeTaiwan, ".TW", TypeFirmProduct, subType, LadderCent, StockHours, "TWD", 1 };
        return Add(kind, code, name,
            { .model = Model::Walk, .noise = 0.001f, .basePrice = PriceOf(LadderCent, 10), .volume = 10 });
    };
    m_universe.firmProducts = add(Portfolio, "FIRM1", "示範投資組合");
    add(Fund, "FIRM2", "示範基金");
}

}
