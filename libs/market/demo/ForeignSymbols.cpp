/*
 * Adds symbols by market to the universe: Hong Kong, China, America and currencies, besides a bond
 * index and the sub-industry indexes. Each group fills a Kind with what its symbols share and an
 * Instrument with how the price moves, hands both to Add, and completes the symbol by the number
 * that comes back. Order matters where one symbol builds on another: an underlying must be there
 * before its warrants and futures. Prices and volumes that are drawn hang on a fixed number and
 * the symbol's code or index, not on what was added before. The hours of New York are worked out
 * by date, as they shift with summer time.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/SubIndustries.h"
#include "libs/market/demo/UniverseBuilder.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>

namespace market {

void UniverseBuilder::AddHongKong()
{
    // A session is start * 10000 + end, so 9301200 runs from 9:30 to 12:00 and 13001600 from 13:00
    // to 16:00. Unused places stay zero.
    constexpr std::array<int32_t, 4> hours = { 9301200, 13001600 };
    Kind index { ExchangeHongKong, ".HK", TypeGeneralIndex, 2, LadderCent, hours, "HKD", 1 };
    Kind stock { ExchangeHongKong, ".HK", TypeGeneralStock, 2, LadderHongKong, hours, "HKD", 500 };
    auto hsi = Add(index, "HSI", "香港指數", { .model = Model::Index, .region = HongKong, .basePrice = 1988245 });
    Add(index, "HSCEI", "香港國企指數",
        { .model = Model::Index, .region = HongKong, .marketLoading = 1.08f, .basePrice = 714367 });
    Add(index, "HSTECH", "香港科技指數",
        { .model = Model::Index, .region = HongKong, .marketLoading = 1.5f, .basePrice = 448512 });
    constexpr int known[] = { 1, 5, 388, 700, 939 };
    constexpr int lots[] = { 100, 200, 400, 500, 1000, 2000 };
    // The known codes come first, then i * 9 + 2 (47 to 893), then i * 11 + 8 (from 1108). With up
    // to 280 stocks these ranges meet neither each other, nor the known codes, nor the special
    // ones below. A new formula must keep that, and 0700 must remain among the first, because the
    // warrants look it up.
    for (int i = 0; i < Scale(280); ++i) {
        int code = i < 5 ? known[i] : i < 100 ? i * 9 + 2 : i * 11 + 8;
        double price = code == 700 ? 412.6 : code == 1 ? 41.35 : Exp(2.2 + 1.3 * Gauss(60, code));
        // Overwritten for each stock, so kinds copied from this one later must set their own lot.
        // The 6 is the length of lots and has to change with it.
        stock.unitShares = lots[Below(Hash(m_seed, 61, code), 6)];
        auto company = NameCompany(1700 + i, Industries()[ChineseIndustryAt(i)]);
        auto number = Add(stock, Format("%04d", code),
            code == 700     ? "網路平臺控股"
                : code == 1 ? "長灣實業"
                            : company.name + "控股",
            { .model = Model::Walk,
                .region = HongKong,
                .marketLoading = float(0.6 + 0.7 * Random(62, code)),
                .noise = 0.013f,
                .basePrice = PriceOf(LadderHongKong, price),
                .volume = float((code == 700 ? 38000
                        : code == 5          ? 9000
                                             : Exp(6.3 + 1.4 * Gauss(63, code)))) });
        Sym(number).tradeId = Format("%04d", code);
        Sym(number).englishShort = company.english;
    }
    struct Special {
        const char *code, *name;
        int subType;
        double price;
    };
    constexpr Special specials[] = { { "2800", "大型指數基金", 205, 19.94 }, { "2823", "A50中國ETF", 205, 13.12 },
        { "2828", "國企ETF", 205, 71.8 }, { "0823", "領灣房產基金", 203, 33.65 }, { "4218", "政府債券一", 201, 100.25 },
        { "4228", "政府債券二", 201, 99.8 } };
    // Subtype 205 follows the market in full, the others by a fifth. The copy of the kind keeps
    // these changes out of the stock's own, from which the warrants start.
    for (auto& [code, name, subType, price] : specials) {
        Kind kind = stock;
        kind.subType = subType;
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
    // Needs the stock to be in the universe already, as the issues are derived from its reference
    // prices up to the first day.
    auto internetReferences = m_prices.ReferencesUntil(internet, m_prices.FirstDay());
    std::string warrants;
    for (int i = 0; i < 10; ++i) {
        auto issue = IssueOf(internetReferences, 30 + i * 12);
        // Every third one is a put: i = 2, 5 and 8, so there are three puts and seven calls.
        bool isPut = i % 3 == 2;
        auto number = Add(warrant, std::to_string(13250 + i * 7), Format("網路凱鼎%02d", i + 1) + (isPut ? "沽" : "購"),
            { .model = Model::Warrant,
                .region = HongKong,
                .underlying = internet,
                .volume = 600,
                .listedDays = issue.listedDays });
        auto& symbol = Sym(number);
        // The steps 380, 392 up to 488 are meant for a stock at its base price of 412.6, thus from
        // about 92% to 118% of it. Scaling by the spot at issue keeps that distance: had the stock
        // stood at half its base price then, the first strike would be 190 before rounding to the
        // ladder.
        symbol.strike = PriceOf(LadderHongKong, (380 + 12 * i) * issue.spot / Ins(internet).basePrice);
        symbol.right = isPut ? 'P' : 'C';
        symbol.ratio = 0.01;
        symbol.expiry = issue.expiry;
        symbol.spotId = "0700.HK";
        symbol.tradeId = std::to_string(13250 + i * 7);
        warrants += (warrants.empty() ? "" : ",") + symbol.id;
    }
    // The stock lists its warrants by id, separated by commas, so this has to wait until the loop
    // has named them all.
    Extend(internet, 16, "V1=\"" + warrants + "\"");
    Kind future { ExchangeHongKong, ".HK", TypeFutures, 301, LadderIndexFuture, { 9151200, 13001630 }, "HKD", 1 };
    auto dates = ContractDates();
    // The number of symbols grows by one with each contract, so taking off i gives all three the
    // same base, to which the contract's month is added. Adding anything else inside this loop
    // would shift the source of the later contracts.
    for (int i = 0; i < 3; ++i)
        FinishContract(Add(future, "HSIF" + ShortMonth(dates[i]), "香港指" + ShortMonth(dates[i]),
                           { .model = Model::Future,
                               .region = HongKong,
                               .source = SymbolNo(m_universe.symbols.size()) - i + MonthsOf(dates[i]),
                               .underlying = hsi,
                               .noise = 0.0006f,
                               .volume = 90000,
                               .listedDays = 120 }),
            "HSIF", 50, dates[i], hsi);
    auto real = m_universe.Find("HSIF" + ShortMonth(dates[0]) + ".HK");
    // A copy of the nearest contract, with its source and underlying, so that the continuous one
    // is driven by the same data but reaches back 2500 days instead of 120. Its readId then points
    // to the real contract.
    Instrument continuous = Ins(real);
    continuous.listedDays = 2500;
    continuous.nearMonth = 1;
    auto number = Add(future, "HSIF*1", "香港指近月", continuous);
    FinishContract(number, "HSIF", 50, dates[0], hsi);
    Sym(number).readId = Sym(real).id;
}

void UniverseBuilder::AddChina()
{
    constexpr std::array<int32_t, 4> hours = { 9301130, 13001500 };
    struct Market {
        int exchange;
        const char *suffix, *index, *name;
        double level;
        int first, boardB;
    };
    constexpr Market markets[] = { { ExchangeShanghai, ".SH", "000001", "上證指數", 3267.19, 600000, 900901 },
        { ExchangeShenzhen, ".SZ", "399001", "深證成指", 10344.26, 1, 200002 } };
    for (auto& market : markets) {
        Kind index { market.exchange, market.suffix, TypeGeneralIndex, SubTypeChineseIndex, LadderCent, hours, "CNY",
            1 };
        Add(index, market.index, market.name,
            { .model = Model::Index, .region = China, .basePrice = PriceOf(LadderCent, market.level) });
        if (market.exchange == ExchangeShenzhen)
            Add(index, "399106", "深證綜指",
                { .model = Model::Index, .region = China, .marketLoading = 1.05f, .basePrice = 189231 });
        // Of each 150, the first 130 are shares, 130 to 134 funds and the rest B shares. The small
        // universe takes every tenth, 15 per market, and still meets a fund at 130 and a B share
        // at 140.
        for (int i = 0; i < 150; i += m_isSmall ? 10 : 1) {
            bool isB = i >= 135;
            Kind stock { market.exchange, market.suffix, TypeGeneralStock, i >= 130 && !isB ? SubTypeChineseFund : 1,
                LadderCent, hours, isB ? "USD" : "CNY", 100, isB ? 'B' : 'A' };
            // For Shanghai i = 2 gives 600014, i = 131 gives 510080 and i = 136 gives 900904.
            // Shenzhen starts at 1, hence the padding to six digits; its 000001 equals the code of
            // the Shanghai index, and only the suffix tells them apart.
            int code = isB ? market.boardB + (i - 135) * 3
                : stock.subType == SubTypeChineseFund
                ? (market.exchange == ExchangeShanghai ? 510050 : 159901) + (i - 130) * 30
                : market.first + i * 7;
            // The markets' name numbers lie at least 200 apart, more than the 150 used in each, so
            // they do not overlap. The industry runs from 1 to 32, except that 23 is replaced by
            // 32.
            auto company
                = NameCompany(2100 + i + market.exchange * 200 - 1600, Industries()[i % 32 == 22 ? 32 : 1 + i % 32]);
            auto number = Add(stock, Format("%06d", code),
                company.name
                    + (isB                                        ? "B股"
                            : stock.subType == SubTypeChineseFund ? "ETF"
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
    // Seven rankings for each board: three kinds with two sides each, such as 01AB, and 02 without
    // a side, such as 02A.
    Kind rank { ExchangeShanghai, ".SH", TypeRanking, 0, LadderCent, hours, "CNY", 100 };
    for (char market : { 'A', 'B' }) {
        for (auto kind : { "01", "03", "04" })
            for (char side : { 'B', 'A' })
                Add(rank, std::string(kind) + market + side, std::string("委託排行") + kind + market + side);
        Add(rank, std::string("02") + market, std::string("產業排行") + market);
    }
}

void UniverseBuilder::AddOtherIndexes()
{
    struct Part {
        const char *code, *name;
        int level;
        float share; // of the market's turnover
    };
    // The shares of each list add up to 1, so that its parts together make up ForeignIndexVolume.
    // Whoever adds a part must take its share from the others.
    auto add = [&](const Kind& kind, Region region, std::span<const Part> parts) {
        for (auto& [code, name, level, share] : parts)
            Add(kind, code, name,
                { .model = Model::Index,
                    .region = region,
                    .noise = 0.005f,
                    .basePrice = level,
                    .volume = ForeignIndexVolume * share });
    };
    constexpr Part hongKong[]
        = { { "HSFI", "香港金融分類", 3312450, 0.34f }, { "HSUI", "香港公用分類", 3578820, 0.06f },
              { "HSPI", "香港地產分類", 1634175, 0.09f }, { "HSCI", "香港工商分類", 1121960, 0.51f } };
    add({ ExchangeHongKong, ".HK", TypeSubIndustryIndex, 0, LadderCent, { 9301200, 13001600 }, "HKD", 1 }, HongKong,
        hongKong);
    // The slightly negative loading lets bonds lean against the market.
    Add({ ExchangeEmerging, ".TE", TypeBondMarket, 0, LadderCent, { 9001330 }, "TWD", 1 }, "BOND", "公債指數",
        { .model = Model::Index, .marketLoading = -0.02f, .noise = 0.001f, .basePrice = 13842 });
    constexpr Part china[] = { { "SHI01", "上證能源", 184210, 0.05f }, { "SHI02", "上證材料", 271866, 0.12f },
        { "SHI03", "上證工業", 233507, 0.19f }, { "SHI04", "上證可選消費", 402918, 0.11f },
        { "SHI05", "上證主要消費", 1320744, 0.08f }, { "SHI06", "上證醫藥", 609355, 0.07f },
        { "SHI07", "上證金融地產", 511230, 0.16f }, { "SHI08", "上證資訊", 478812, 0.17f },
        { "SHI09", "上證電信", 350047, 0.03f }, { "SHI10", "上證公用事業", 216093, 0.02f } };
    add({ ExchangeShanghai, ".SH", TypeSubIndustryIndex, 0, LadderCent, { 9301130, 13001500 }, "CNY", 1 }, China,
        china);

    Kind part = TaiwanIndex;
    part.type = 4;
    // Industry 0 is left out. The letter starts again at A for each industry, so the second name
    // of industry 3 becomes TSE03B. The base price is drawn by industry and letter: reordering the
    // names changes both their codes and their levels.
    for (int industry = 1; industry < std::ssize(Industries()); ++industry) {
        for (char letter = 'A'; auto* name : SubIndustriesOf(industry)) {
            auto number = Add(part, Format("TSE%02d%c", industry, letter), name,
                { .model = Model::Index,
                    .sector = uint8_t(industry),
                    .marketLoading = 0.9f,
                    .sectorLoading = 1,
                    .noise = 0.006f,
                    .basePrice = PriceOf(LadderCent, 80 + 300 * Random(4, industry, letter)) });
            Sym(number).sector = int16_t(industry);
            ++letter;
        }
    }
}

// Trading hours of New York on the clock of Taiwan, which has no summer time: 21:30 to 4:00 in
// summer, an hour later in winter. The night is cut at midnight into two sessions, so 400 means
// 0:00 to 4:00.
std::array<int32_t, 4> HoursOfNewYork(int date)
{
    if (IsSummerTimeInNewYork(date))
        return { 21302400, 400 };
    return { 22302400, 500 };
}

// The sessions stored in an American symbol are those of the first date's season. For another date
// they may be an hour off, so they are worked out anew; other exchanges keep theirs all year.
std::array<int32_t, 4> SessionsOn(const Symbol& symbol, int date)
{
    return symbol.exchange == ExchangeUnitedStates ? HoursOfNewYork(date) : symbol.sessions;
}

void UniverseBuilder::AddAmerica()
{
    auto hours = HoursOfNewYork(m_firstDate);
    Kind stock { ExchangeUnitedStates, ".US", TypeGeneralStock, 5, LadderCent, hours, "USD", 1 };
    // Sets the subtype on the shared kind at each call, so a fund's 505 does not stick to the
    // stocks after it. Funds of 505 follow the market with a loading of 1 and little noise.
    auto add = [&](const std::string& code, const std::string& name, double price, double volume, int subType = 5) {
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
        // Consonant, vowel, consonant: i = 0 gives BAF. The pattern repeats after 16 * 5 = 80, so
        // from there an X is appended and i = 80 becomes BAFX. That keeps codes unique up to 160.
        std::string code { letters[i % 16], "AEIOU"[i / 16 % 5], letters[(i * 7 + 3) % 16] };
        if (i >= 80)
            code += 'X';
        auto company = NameCompany(2500 + i, Industries()[i % 32 == 22 ? 32 : 1 + i % 32]);
        add(code, company.english + " Inc.", Exp(4 + 0.9 * Gauss(81, i)), Exp(10 + Gauss(82, i)));
    }
    Kind index { ExchangeUnitedStates, ".US", TypeGeneralIndex, 101, LadderCent, hours, "USD", 1 };
    Add(index, "DJX", "美國工業指數",
        { .model = Model::Index, .region = America, .marketLoading = 0.85f, .basePrice = 4210335 });
    Add(index, "NQX", "美國科技指數",
        { .model = Model::Index, .region = America, .marketLoading = 1.3f, .basePrice = 1808412 });
    index.subType = 201;
    Add(index, "SPX", "美國500指數", { .model = Model::Index, .region = America, .basePrice = 571856 });
}

void UniverseBuilder::AddCurrencies()
{
    struct Currency {
        const char *code, *name;
        double rate;
    };
    // Quoted as is customary: most are units per US dollar, such as 31.84 for TWD, but EUR, GBP,
    // AUD and NZD are dollars per unit.
    constexpr Currency currencies[] = { { "TWD", "新臺幣", 31.84 }, { "JPY", "日圓", 143.27 },
        { "EUR", "歐元", 1.1136 }, { "GBP", "英鎊", 1.3317 }, { "CHF", "瑞士法郎", 0.8492 },
        { "CNY", "人民幣", 7.0519 }, { "HKD", "港幣", 7.7921 }, { "KRW", "韓元", 1335.4 }, { "CAD", "加幣", 1.3562 },
        { "AUD", "澳幣", 0.6814 }, { "NZD", "紐幣", 0.6241 } };
    Kind kind { ExchangeCurrencies, ".FX", TypeCurrency, 0, LadderCurrency, { 9001600 }, "USD", 1 };
    // The H picks out HKD, which is pegged to the US dollar and so gets a tenth of the noise.
    // Another code that begins with H would get it too.
    for (auto& [code, name, rate] : currencies)
        Add(kind, code, name,
            { .model = Model::Walk,
                .region = Currencies,
                .marketLoading = 0.3f,
                .noise = code[0] == 'H' ? 0.0003f : 0.003f,
                .basePrice = PriceOf(LadderCurrency, rate),
                .volume = 5200 });
}

}
