/*
 * Adds the contracts of the demo market to the universe: futures with their continuous months and
 * spreads, options with their strikes, and futures of foreign markets. ContractDates fixes the
 * expiries that all of them start from, and FinishContract fills in the fields that the futures
 * have in common. Options go from AddOptionSeries through AddStrikes down to AddOption. Futures
 * and spreads take their source from the size the symbol list has at that moment, so the order of
 * adding matters. AddOptionSeries also remembers each series in m_optionSeries, which
 * AddEarlierStrikes walks through afterwards.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/UniverseBuilder.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>

namespace market {

constexpr int ContractMonths = 5;
constexpr int TrialHoursAttribute = 23; // when a contract is matched on trial before its opening

// The first session holds opening and close in one number: 7451425 gives the opening 745. In
// minutes that is 465, less 15 is 450, and the text becomes V1="07300745". Counting in minutes is
// what carries the start back over the full hour.
static std::string FormatTrialHours(const Symbol& symbol)
{
    constexpr int TrialMinutes = 15;
    int opening = symbol.sessions[0] / 10000, start = opening / 100 * 60 + opening % 100 - TrialMinutes;
    return Format("V1=\"%02d%02d%04d\"", start / 60, start % 60, opening);
}

// Walks month by month from that of firstDate until five settlement dates are found. A contract
// that settles on firstDate itself still counts; one that has settled earlier in the month is
// passed over, and the list then starts with the next month.
static std::vector<int> ContractDatesFrom(int firstDate)
{
    std::vector<int> dates;
    for (int year = firstDate / 10000, month = firstDate / 100 % 100; dates.size() < ContractMonths;) {
        int date = SettlementDate(year, month);
        if (date >= firstDate)
            dates.push_back(date);
        if (++month > 12) {
            month = 1;
            ++year;
        }
    }
    return dates;
}

std::vector<int> UniverseBuilder::ContractDates() const
{
    return ContractDatesFrom(m_firstDate);
}

// Counts from the contract that was nearest on the origin day of the prices, not from m_firstDate.
// Added to a base number it gives each expiry a source of its own, one apart from month to month.
int UniverseBuilder::MonthsOf(int expiry) const
{
    return MonthsBetween(ContractDatesFrom(TradingDate(m_prices.OriginDay()))[0], expiry);
}

// The last reference up to the first day, in hundredths of a point as prices are. AddStrikes
// divides by 100 to get back to points.
double UniverseBuilder::LevelOf(SymbolNo symbol) const
{
    return m_prices.ReferencesUntil(symbol, m_prices.FirstDay()).back();
}

// For each product come the five months of the day session, then near and next month as continuous
// contracts, then the same again for the all-day session if it has one, and last the spreads. The
// spot symbols must be in the universe already, because they are looked up here and their ids are
// copied into the contracts.
void UniverseBuilder::AddFutures()
{
    struct Product {
        const char *code, *name, *spot;
        int volume, multiplier;
        int16_t rule, spreadRule;
        bool isAllDay;
        const char* priced = nullptr; // as this larger contract on the same index
    };
    // FITX must stand before FIMTX and FITMF, which look up its first contract by id to share its
    // prices.
    constexpr Product products[] = { { "FITX", "臺指", "TSE.TW", 118000, 200, LadderIndexFuture, LadderSpread, true },
        { "FIMTX", "小臺", "TSE.TW", 164000, 50, LadderIndexFuture, LadderSpread, true, "FITX" },
        { "FITMF", "微臺", "TSE.TW", 93000, 10, LadderIndexFuture, LadderSpread, true, "FITX" },
        { "FITE", "電子", "TSE23.TW", 2600, 4000, LadderElectronicsFuture, LadderElectronicsSpread, true },
        { "FITF", "金融", "TSE28.TW", 1900, 1000, LadderFinanceFuture, LadderFinanceSpread, true },
        { "FIT5", "臺灣50", "TW50.TW", 300, 100, LadderIndexFuture, LadderSpread, false },
        { "FIXI", "非金電", "TSE.TW", 700, 100, LadderIndexFuture, LadderSpread, false },
        { "FIGT", "櫃買", "OTC.TW", 250, 4000, LadderElectronicsFuture, LadderElectronicsSpread, false },
        { "FICD", "晶圓代工期", "2330.TW", 9800, 2000, LadderStockFuture, LadderElectronicsSpread, false },
        { "FIDH", "電子代工期", "2317.TW", 14000, 2000, LadderStockFuture, LadderElectronicsSpread, false },
        { "FIDF", "水泥龍頭期", "1101.TW", 1100, 2000, LadderStockFuture, LadderElectronicsSpread, false },
        { "FIDK", "灣區金控期", "2888.TW", 2100, 2000, LadderStockFuture, LadderElectronicsSpread, false } };
    auto dates = ContractDates();
    for (auto& product : products) {
        auto spot = m_universe.Find(product.spot);
        Kind kind = IndexFuture;
        kind.rule = product.rule;
        std::vector<SymbolNo> contracts[2];
        // The number that the first contract is about to get, or for a smaller contract the number
        // FITX had there. As FITX used that same number as its base, equal months of FITX, FIMTX
        // and FITMF end up with equal sources. The all-day pass keeps this base too, so both
        // sessions of a month agree.
        auto first = product.priced ? m_universe.Find(product.priced + ShortMonth(dates[0]) + ".TF")
                                    : SymbolNo(m_universe.symbols.size());
        // One pass for a product without all-day trading and two for the others. The day session
        // must come first, since the second pass links its contracts to contracts[0].
        for (int allDay = 0; allDay <= product.isAllDay; ++allDay) {
            std::string code = std::string(product.code) + (allDay ? "N" : "");
            kind.sessions = allDay ? AllDayHours : FutureHours;
            for (int i = 0; i < ContractMonths; ++i) {
                auto number = Add(kind, code + ShortMonth(dates[i]),
                    std::string(product.name) + ShortMonth(dates[i]) + (allDay ? "全" : ""),
                    { .model = Model::Future,
                        .source = first + MonthsOf(dates[i]),
                        .underlying = spot,
                        .noise = 0.0006f,
                        .volume = float(product.volume),
                        .listedDays = 250 });
                contracts[allDay].push_back(number);
                FinishContract(number, code, product.multiplier, dates[i], spot);
                if (allDay) {
                    Sym(number).twinId = Sym(contracts[0][i]).id;
                    Sym(contracts[0][i]).twinId = Sym(number).id;
                }
            }
            // The continuous contracts for near and next month copy the instrument of the real
            // one, source included, and differ only in the longer history and in nearMonth.
            for (int i = 0; i < 2; ++i) {
                auto real = contracts[allDay][i];
                Instrument instrument = Ins(real);
                instrument.listedDays = 2500;
                instrument.nearMonth = int8_t(i + 1);
                auto number = Add(kind, code + "*" + std::to_string(i + 1),
                    std::string(product.name) + (i ? "次月" : "近月") + (allDay ? "全" : ""), instrument);
                FinishContract(number, code, product.multiplier, dates[i], spot);
                // A filled readId marks a symbol as continuous. FindTradeId of the demo market's
                // symbol list skips such symbols, because they carry the same tradeId as the real
                // contract.
                Sym(number).readId = Sym(real).id;
                Sym(number).twinId = Sym(real).id;
                Sym(number).tradeId = Sym(real).tradeId;
            }
        }
        // Spreads and the list of related contracts below are built from the day session only.
        AddSpreads(product.code, product.name, product.spreadRule, contracts[0], dates);
        std::string related;
        for (auto number : contracts[0])
            related += (related.empty() ? "" : ",") + Sym(number).id;
        Extend(spot, 21, "V1=\"" + related + "\"");
    }
    Kind spotKind { ExchangeTaiwanFutures, ".TF", TypeFuturesSpot, 0, LadderCent, StockHours, "TWD", 1 };
    // Such a spot symbol mirrors an index that must have been added before.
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

// Expects a symbol that Add has already given its sessions, since the trial hours are worked out
// from them. The continuous contracts pass through here as well, with the product code and expiry
// of the real one.
void UniverseBuilder::FinishContract(
    SymbolNo number, const std::string& product, double multiplier, int expiry, SymbolNo spot)
{
    auto& symbol = Sym(number);
    symbol.product = product;
    symbol.expiry = expiry;
    symbol.ratio = multiplier;
    symbol.spotId = Sym(spot).id;
    // The month becomes a letter from A to L and the year its last digit. FITX with the expiry
    // 20250319 gives month 3, so C, and year 5: FITXC5.
    symbol.tradeId = product + char('A' + expiry / 100 % 100 - 1) + char('0' + expiry / 10000 % 10);
    Extend(number, 2, Format("V1=\"%04d\" V2=\"%02d\"", expiry / 10000, expiry / 100 % 100));
    Extend(number, TrialHoursAttribute, FormatTrialHours(symbol));
}

// Makes two spreads, first against second month and second against third, so legs and dates need
// at least three entries. Expiries 20250319 and 20250416 give the code ending 03-04.
void UniverseBuilder::AddSpreads(
    const char* code, const char* name, int16_t rule, const std::vector<SymbolNo>& legs, const std::vector<int>& dates)
{
    Kind kind = IndexFuture;
    kind.subType = 1;
    kind.rule = rule;
    for (int i = 0; i < 2; ++i) {
        auto months = Format("%.2d-%.2d", dates[i] / 100 % 100, dates[i + 1] / 100 % 100);
        // The list has grown by one when the second spread is made, and subtracting i takes that
        // back, so both count from one base. With 500 symbols before and months 3 and 4, the
        // sources are 503 and 504.
        auto number = Add(kind, code + months, name + months,
            { .model = Model::Spread,
                .source = SymbolNo(m_universe.symbols.size()) - i + MonthsOf(dates[i]),
                .underlying = legs[i],
                .secondLeg = legs[i + 1],
                .volume = 900,
                .listedDays = 20 });
        Sym(number).product = code;
        Sym(number).expiry = dates[i];
        // Cuts the three characters of the suffix .TF off the id.
        auto leg = [&](int n) { return Sym(legs[n]).id.substr(0, Sym(legs[n]).id.size() - 3); };
        Extend(number, 22, "V1=\"" + leg(i) + "\" V2=\"" + leg(i + 1) + "\"");
    }
}

// The step between strikes is in index points, while symbol.strike and the levels are in
// hundredths.
struct OptionProduct {
    const char *code, *name, *spotCode, *index, *future;
    int step, volume, multiplier;
    bool isAllDay = false;
};

namespace {

// m_optionSeries keeps pointers to these entries, so the table has to outlive every builder.
// AddFarOptions takes the first entry by position.
constexpr OptionProduct OptionProducts[] = { { "TXO", "臺指選擇權", "TXO00", "TSE.TW", "FITX", 100, 26000, 50, true },
    { "TEO", "電子選擇權", "TEO00", "TSE23.TW", "FITE", 10, 300, 1000 },
    { "TFO", "金融選擇權", "TFO00", "TSE28.TW", "FITF", 20, 240, 250 } };

}

// Each product gets a spot symbol, two monthly series and the next two weekly ones. The spot must
// be added before its series, because AddOptionSeries finds it by id.
void UniverseBuilder::AddOptions()
{
    auto monthly = ContractDates();
    for (auto& product : OptionProducts) {
        Kind spotKind { ExchangeTaiwanFutures, ".TF", TypeOptionSpot, 0, LadderCent, StockHours, "TWD", 1 };
        auto spot = Add(spotKind, product.spotCode, std::string(product.name) + "現貨",
            { .model = Model::Mirror, .underlying = m_universe.Find(product.index) });
        Sym(spot).product = product.code;
        m_universe.optionCatalogue.push_back({ "台灣期權", "TF", "指數選擇權", product.name, Sym(spot).id });
        // The order counts: the monthly series stand at 0 and 1, and the weekly ones follow at 2
        // and 3, where the last line of the loop picks them up.
        std::vector<OptionSeries> series { { product.code, "", monthly[0] }, { product.code, "", monthly[1] } };
        for (int date = m_firstDate; series.size() < 4;) {
            while (WeekDay(date) != 3)
                date = DateOfDays(DaysSince1970(date) + 1);
            // Which Wednesday of the month it is: day 14 gives 20 / 7 = 2, day 15 gives 21 / 7 =
            // 3. The second one of TXO becomes the series TX2 with the tag W2. If the date is a
            // holiday, the series ends on the next trading day.
            int inMonth = (date % 100 + 6) / 7;
            if (inMonth != 3) // the monthly series ends then
                series.push_back(
                    { std::string(product.code).substr(0, 2) + std::to_string(inMonth), "W" + std::to_string(inMonth),
                        IsTradingDay(date) ? date : TradingDate(TradingDayNumber(date) + 1) });
            // Steps off the Wednesday just handled. Without this the inner loop would stop at once
            // and the same date would come round again.
            date = DateOfDays(DaysSince1970(date) + 1);
        }
        for (auto& one : series)
            AddOptionSeries(product, one);
        Extend(spot, 17, "V1=\"" + std::string(product.future) + "*1.TF\"");
        Extend(spot, 19, "V1=\"" + series[2].code + "," + series[3].code + "\"");
    }
}

// Behind all others, whose numbers decide their prices.
void UniverseBuilder::AddFarOptions()
{
    auto dates = ContractDates();
    // Only the first product has series this far out: the third month from the start, and the
    // fourth with a first date of its own.
    AddOptionSeries(OptionProducts[0], { OptionProducts[0].code, "", dates[2] });
    // The next month is listed when the first has ended.
    AddOptionSeries(
        OptionProducts[0], { OptionProducts[0].code, "", dates[3], TradingDate(TradingDayNumber(dates[0]) + 1) });
}

// Adds a symbol for the series itself, then the strikes around the level of the first day, and
// remembers the series for AddEarlierStrikes.
void UniverseBuilder::AddOptionSeries(const OptionProduct& product, const OptionSeries& series)
{
    auto& [code, tag, expiry, firstDate] = series;
    auto index = m_universe.Find(product.index), spot = m_universe.Find(std::string(product.spotCode) + ".TF");
    // Expiry 20250319 with the tag W2 gives 202503W2. The symbol's code takes only the 2503 from
    // it, as the series code already tells the weeks apart.
    auto seriesName = Format("%04d%02d%s", expiry / 10000, expiry / 100 % 100, tag.c_str());
    Kind seriesKind = IndexOption;
    seriesKind.type = 24;
    auto seriesSymbol = Add(seriesKind, code + seriesName.substr(2, 4), product.name + seriesName,
        { .model = Model::Mirror, .underlying = index, .firstDate = firstDate });
    Sym(seriesSymbol).product = code;
    Sym(seriesSymbol).spotId = Sym(spot).id;
    Sym(seriesSymbol).expiry = expiry;
    double level = LevelOf(index);
    AddStrikes(product, series, level, level);
    m_optionSeries.emplace_back(&product, series);
}

// Behind all others, whose numbers decide their prices. What could be bought on a day of the series trades to its end.
void UniverseBuilder::AddEarlierStrikes()
{
    constexpr int MonthsLife = 65, WeeksLife = 15; // in trading days
    int today = m_prices.FirstDay();
    for (auto& [product, series] : m_optionSeries) {
        int life = series.tag.empty() ? MonthsLife : WeeksLife;
        // How many trading days the series has lived. A monthly one that ends 20 days from today
        // has 65 - 20 = 45 behind it, so the last 46 levels count, today's included. A series that
        // would begin later gets 0 and thus today's level alone.
        int past = std::max(0, today - (TradingDayNumber(series.expiry) - life));
        auto levels = m_prices.ReferencesUntil(m_universe.Find(product->index), today);
        // The span is cut to the levels there are, since last() must not ask for more than the
        // vector holds.
        auto [least, most] = std::ranges::minmax(std::span(levels).last(std::min(levels.size(), size_t(past) + 1)));
        // Most strikes overlap those already there, and AddOption passes over them. AddStrikes
        // leaves m_optionSeries alone, which this loop relies on while it walks through it.
        AddStrikes(*product, series, least, most);
    }
}

// Those that stand around the index while it moves between these levels.
void UniverseBuilder::AddStrikes(
    const OptionProduct& product, const OptionSeries& series, double leastLevel, double mostLevel)
{
    constexpr int EachWay = 20;
    auto stepAt = [&](double level) { return int(level / 100 / product.step + 0.5); };
    // With a step of 100 and the level 2300000 for both ends, the nearest step is 230, so strikes
    // run from 21000 to 24900: twenty below the level, the level itself and nineteen above. Two
    // different levels widen the range by the distance between them.
    int first = stepAt(leastLevel) - EachWay, end = stepAt(mostLevel) + EachWay;
    for (int step = first; step < end; ++step)
        for (bool isCall : { true, false })
            if (isCall || step != first || series.code != ScriptSymbols::MissingPut)
                AddOption(product, series, step * product.step, isCall);
}

void UniverseBuilder::AddOption(const OptionProduct& product, const OptionSeries& series, int strike, bool isCall)
{
    constexpr int StepsAtMoney = 6;
    auto& [seriesCode, tag, expiry, firstDate] = series;
    // Calls use A to L for the months and puts M to X, so March is C for a call and O for a put.
    // The March 2025 call of TXO at 23000 is TXO23000C5.
    char letter = char((isCall ? 'A' : 'M') + expiry / 100 % 100 - 1);
    auto code = seriesCode + Format("%05d%c%c", strike, letter, '0' + expiry / 10000 % 10);
    // AddEarlierStrikes offers strikes again that the series already has; the first one added
    // stays.
    if (m_universe.Find(code + IndexOption.suffix) != NoSymbol)
        return;
    Kind kind = IndexOption;
    if (product.isAllDay)
        kind.sessions = AllDayHours;
    // The first six bytes of the name are two Chinese characters in UTF-8. The reach is in
    // hundredths: six steps of 100 points give 60000. A series with a first date after m_firstDate
    // gets negative listedDays, so HistoryDate finds no history until it has been listed.
    auto number = Add(kind, code,
        std::string(product.name).substr(0, 6) + ShortMonth(expiry) + tag + (isCall ? "買權" : "賣權")
            + std::to_string(strike),
        { .model = Model::Option,
            .source = SymbolNo(Hash(seriesCode[1], strike, expiry, isCall) >> 34), // wherever the strikes begin
            .underlying = m_universe.Find(product.index),
            .volume = float(product.volume * (0.4 + Random(50, strike, expiry, isCall))),
            .reach = StepsAtMoney * product.step * 100,
            .listedDays = firstDate ? TradingDayNumber(m_firstDate) - TradingDayNumber(firstDate) : 40,
            .firstDate = firstDate });
    auto& symbol = Sym(number);
    symbol.product = seriesCode;
    symbol.strike = strike * 100;
    symbol.expiry = expiry;
    symbol.right = isCall ? 'C' : 'P';
    symbol.ratio = product.multiplier;
    symbol.spotId = std::string(product.spotCode) + IndexOption.suffix;
    symbol.tradeId = code;
    Extend(number, TrialHoursAttribute, FormatTrialHours(symbol));
    // A weekly tag gives its digit, so W2 becomes V6="2", and a monthly series without a tag gets
    // 6.
    Extend(number, 3,
        Format("V1=\"%04d\" V2=\"%02d\" V3=\"%d\" V4=\"%c\" V5=\"W\" V6=\"%s\"", expiry / 10000, expiry / 100 % 100,
            strike, symbol.right, tag.empty() ? "6" : tag.c_str() + 1));
}

// Each product gets a spot symbol with a price model of its own and one near-month contract on it.
// The expiry is the nearest of the Taiwan contract dates, for foreign products too.
void UniverseBuilder::AddForeignFutures()
{
    // The remaining three sessions are zero.
    constexpr std::array<int32_t, 4> japan = { 7451425 };
    auto america = HoursOfNewYork(m_firstDate);
    struct Product {
        const char *code, *name;
        double level;
        int type, exchange;
        Region region;
    };
    constexpr Product products[] = { { "NK", "日本指", 37870, TypeForeignIndexFutures, ExchangeJapan, HongKong },
        { "TPX", "東京指", 2657, TypeForeignIndexFutures, ExchangeJapan, HongKong },
        { "KSP", "韓指", 343.2, TypeForeignIndexFutures, ExchangeJapan, HongKong },
        { "SDJ", "美工業指", 42120, TypeForeignIndexFutures, ExchangeUnitedStates, America },
        { "SNQ", "美科技指", 18110, TypeForeignIndexFutures, ExchangeUnitedStates, America },
        { "CL", "輕原油", 71.92, TypeGeneralFutures, ExchangeUnitedStates, Currencies },
        { "GC", "黃金", 2646.2, TypeGeneralFutures, ExchangeUnitedStates, Currencies },
        { "SI", "白銀", 31.4, TypeGeneralFutures, ExchangeUnitedStates, Currencies },
        { "HG", "高級銅", 4.33, TypeGeneralFutures, ExchangeUnitedStates, Currencies },
        { "W", "小麥", 568.25, TypeGeneralFutures, ExchangeUnitedStates, Currencies } };
    auto dates = ContractDates();
    for (auto& product : products) {
        bool isJapan = product.exchange == ExchangeJapan;
        // Relies on the type of a spot being the one right after the type of its future.
        Kind spotKind { product.exchange, isJapan ? ".JT" : ".US", product.type + 1, 0, LadderCent,
            isJapan ? japan : america, isJapan ? "JPY" : "USD", 1 };
        auto spot = Add(spotKind, std::string(product.code) + "00", std::string(product.name) + "現貨",
            { .model = Model::Index,
                .region = product.region,
                .marketLoading = product.region == Currencies ? 3.f : 1.f,
                .basePrice = PriceOf(LadderCent, product.level) });
        Kind kind = spotKind;
        kind.type = product.type;
        // The spot has just been added, so the base is the number this contract itself will get.
        auto number = Add(kind, std::string(product.code) + "*1", std::string(product.name) + "近月",
            { .model = Model::Future,
                .region = product.region,
                .source = SymbolNo(m_universe.symbols.size()) + MonthsOf(dates[0]),
                .underlying = spot,
                .nearMonth = 1,
                .noise = 0.0008f,
                .volume = 42000 });
        FinishContract(number, product.code, 100, dates[0], spot);
    }
}

}
