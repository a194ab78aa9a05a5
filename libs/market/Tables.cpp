#include "libs/market/Calendar.h"
#include "libs/market/World.h"

#include <algorithm>
#include <cstdio>
#include <map>

// What stands beside the quotes: relations, groups, database items, info tables, pages and signals.
namespace market {
namespace {

std::string Join(const std::vector<std::string>& texts)
{
    std::string joined;
    for (auto& text : texts)
        joined += (joined.empty() ? "" : ",") + text;
    return joined;
}

std::string Decimal(double value, int digits = 2)
{
    char text[40];
    std::snprintf(text, sizeof text, "%.*f", digits, value);
    return text;
}

std::string PriceText(const Symbol& symbol, int32_t price)
{
    double scale = 1;
    for (int i = 0; i < symbol.decimals; ++i)
        scale *= 10;
    return Decimal(price / scale, symbol.decimals);
}

// Ids of the symbols that a test accepts, the most traded first.
template <typename Test> std::vector<std::string> Find(const World& world, Test test, size_t limit = 60)
{
    std::vector<SymbolNo> found;
    for (auto& symbol : world.universe.symbols)
        if (test(symbol) && symbol.id != ScriptSymbols::ListedLate && symbol.id != ScriptSymbols::Delisted)
            found.push_back(symbol.number);
    std::ranges::stable_sort(found, std::greater {},
        [&](SymbolNo n) { return double(world.InstrumentAt(n).volume) * world.InstrumentAt(n).basePrice; });
    found.resize(std::min(found.size(), limit));
    std::vector<std::string> ids;
    for (auto number : found)
        ids.push_back(world.SymbolAt(number).id);
    return ids;
}

bool IsCompany(const Symbol& symbol)
{
    return symbol.type == 1 && symbol.subType == 0;
}

std::vector<std::string> Constituents(const World& world, const Symbol& index)
{
    return Find(
        world,
        [&](const Symbol& symbol) {
            if (index.exchange == 2)
                return symbol.type == 12;
            if (index.exchange != 1)
                return symbol.type == 16 && symbol.exchange == index.exchange;
            bool isPart = !index.sector || symbol.sector == index.sector
                || (index.sector == ElectronicsIndex && Industries()[symbol.sector].isElectronic);
            return IsCompany(symbol) && symbol.board == index.board && isPart;
        },
        index.id == "TW50.TW" ? 50 : 200);
}

std::string IndexOf(const World& world, const Symbol& symbol)
{
    if (symbol.exchange == 1)
        return symbol.board == 'O' ? "OTC.TW" : "TSE.TW";
    switch (symbol.exchange) {
    case 2:
        return "FqEI.TE";
    case 3:
        return symbol.spotId.empty() ? "TSE.TW" : symbol.spotId;
    case 7:
        return "HSI.HK";
    case 8:
        return "000001.SH";
    case 9:
        return "399001.SZ";
    case 12:
        return "SPX.US";
    default:
        return "TWD.FX";
    }
}

std::vector<std::string> RelatedFutures(const World& world, const Symbol& symbol)
{
    std::vector<std::string> ids;
    auto spot = symbol.type == 10 || symbol.type == 7 || symbol.type == 24
        ? world.InstrumentAt(symbol.number).underlying
        : symbol.number;
    for (auto& other : world.universe.symbols)
        if (other.type == 6 && other.subType != 1 && world.InstrumentAt(other.number).underlying == spot
            && !other.readId.empty() && other.sessions[1] == 0)
            ids.push_back(other.id);
    return ids;
}

struct GroupBuilder {
    const World& world;
    std::vector<Group> groups;

    Group& Top(std::string id, std::string name)
    {
        return groups.emplace_back(Group { std::move(id), std::move(name), {}, {} });
    }

    static void Add(Group& group, std::string id, std::string name, std::vector<std::string> symbols)
    {
        group.groups.push_back({ std::move(id), std::move(name), {}, std::move(symbols) });
    }
};

void AddSystemGroups(GroupBuilder& builder)
{
    auto& world = builder.world;
    auto byType = [&](auto test, size_t limit = 60) { return Find(world, test, limit); };
    auto& sectors = builder.Top("G00010", "臺股類股");
    GroupBuilder::Add(
        sectors, "G10010050", "上市類股指數", byType([](auto& s) { return s.type == 3 && s.board == 'T'; }));
    GroupBuilder::Add(
        sectors, "G10010060", "上櫃類股指數", byType([](auto& s) { return s.type == 3 && s.board == 'O'; }));

    auto addIndustries = [&](const char* id, const char* name, char board) {
        auto& top = builder.Top(id, name);
        for (int i = 1; i < std::ssize(Industries()); ++i) {
            auto members = byType([&](auto& s) { return IsCompany(s) && s.board == board && s.sector == i; }, 100);
            if (!members.empty())
                GroupBuilder::Add(top, std::string(id).replace(1, 1, "1") + std::to_string(100 + i),
                    Industries()[i].name, std::move(members));
        }
    };
    addIndustries("G00020", "上市產業", 'T');
    addIndustries("G00030", "上櫃產業", 'O');
    auto& funds = builder.Top("G00040", "ETF與特別股");
    GroupBuilder::Add(funds, "G10040010", "ETF", byType([](auto& s) { return s.type == 1 && s.subType == 1; }));
    GroupBuilder::Add(funds, "G10040020", "特別股", byType([](auto& s) { return s.type == 1 && s.subType == 5; }));
    GroupBuilder::Add(funds, "G10040030", "可轉債", byType([](auto& s) { return s.type == 1 && s.subType == 4; }));

    auto& futures = builder.Top("G01010", "臺灣期權");
    GroupBuilder::Add(futures, "G11010010", "近月期貨",
        byType([](auto& s) { return s.exchange == 3 && s.type == 6 && s.id.find("*1") != std::string::npos; }));
    GroupBuilder::Add(futures, "G11010110", "選擇權契約", byType([](auto& s) { return s.type == 9; }, 400));
    GroupBuilder::Add(futures, "G11010120", "期貨價差", byType([](auto& s) { return s.type == 6 && s.subType == 1; }));

    auto& china = builder.Top("G02030", "滬深股市");
    GroupBuilder::Add(
        china, "G12030010", "上海A股", byType([](auto& s) { return s.exchange == 8 && s.board == 'A'; }, 150));
    GroupBuilder::Add(china, "G12030020", "上海B股", byType([](auto& s) { return s.exchange == 8 && s.board == 'B'; }));
    GroupBuilder::Add(
        china, "G12030030", "深圳A股", byType([](auto& s) { return s.exchange == 9 && s.board == 'A'; }, 150));
    GroupBuilder::Add(china, "G12030040", "深圳B股", byType([](auto& s) { return s.exchange == 9 && s.board == 'B'; }));
    auto& sectorCharts = builder.Top("G02040", "港陸類股");
    GroupBuilder::Add(sectorCharts, "G12M20050", "香港指數與權值",
        byType([](auto& s) { return s.exchange == 7 && (s.type == 15 || s.subType == 2); }, 30));
    GroupBuilder::Add(sectorCharts, "G12M10050", "中國指數與權值",
        byType([](auto& s) { return (s.exchange == 8 || s.exchange == 9) && (s.type == 15 || s.type == 16); }, 30));

    auto& world1 = builder.Top("G03010", "國際行情");
    GroupBuilder::Add(world1, "G13010010", "國際指數", byType([](auto& s) { return s.type == 15; }));
    GroupBuilder::Add(world1, "G13010015", "國際期貨",
        byType([](auto& s) { return (s.type == 13 || s.type == 18) || (s.exchange == 7 && s.type == 6); }));
    GroupBuilder::Add(world1, "G13010020", "外匯", byType([](auto& s) { return s.type == 17; }));
    GroupBuilder::Add(
        world1, "G13010030", "美股", byType([](auto& s) { return s.exchange == 12 && s.type == 16; }, 120));
    auto& hongKong = builder.Top("G03020", "香港股市");
    GroupBuilder::Add(
        hongKong, "G13020010", "香港主板", byType([](auto& s) { return s.exchange == 7 && s.subType == 2; }, 300));
    GroupBuilder::Add(hongKong, "G13020020", "香港基金",
        byType([](auto& s) { return s.exchange == 7 && (s.subType == 203 || s.subType == 205); }));

    // Themes cut across the industries.
    struct Theme {
        const char *top, *topName, *id, *name;
        int salt;
    };
    constexpr Theme themes[] = { { "G04510", "產業地圖", "G14510063", "晶片設計", 13 },
        { "G04510", "", "G14510064", "伺服器", 14 }, { "G04510", "", "G14510065", "被動元件", 17 },
        { "G04510", "", "G14510067", "網通設備", 16 }, { "G04010", "概念股", "G14010020", "電動車", 12 },
        { "G04010", "", "G14010045", "高殖利率", 28 }, { "G04010", "", "G14010050", "生技新藥", 27 },
        { "G04010", "", "G14010060", "綠能", 29 }, { "G04010", "", "G14010070", "航運復甦", 22 },
        { "G04210", "集團股", "G14210010", "晟達集團", 3 }, { "G04410", "供應鏈", "G14410010", "手機供應鏈", 15 },
        { "G05010", "臺股權值", "G15010010", "權值五十", 0 }, { "G05011", "陸股權值", "G15011010", "滬深權值", -8 },
        { "G05012", "港股權值", "G15012010", "香港權值", -7 } };
    for (auto& theme : themes) {
        if (*theme.topName)
            builder.Top(theme.top, theme.topName);
        GroupBuilder::Add(builder.groups.back(), theme.id, theme.name,
            byType(
                [&](auto& s) {
                    if (theme.salt < 0)
                        return s.type == 16 && s.exchange == -theme.salt;
                    return IsCompany(s)
                        && (theme.salt == 0 || s.sector == theme.salt
                            || Unit(world.Seed(700, theme.salt, s.number)) < 0.004);
                },
                theme.salt > 0 ? 25 : 50));
    }
}

void AddAlertGroups(GroupBuilder& builder)
{
    struct Market {
        int exchange;
        const char *id, *name;
    };
    for (auto& market :
        { Market { 1, "S01", "台股訊號" }, Market { 7, "S07", "港股訊號" }, Market { 8, "S08", "陸股訊號" } }) {
        auto& top = builder.Top(market.id, market.name);
        auto keys
            = Find(builder.world, [&](auto& s) { return s.type == AlertKeyType && s.exchange == market.exchange; });
        auto middle = keys.begin() + ptrdiff_t(keys.size() / 2);
        GroupBuilder::Add(top, std::string(market.id) + "A", "價量異動", { keys.begin(), middle });
        GroupBuilder::Add(top, std::string(market.id) + "B", "突破訊號", { middle, keys.end() });
    }
}

void AddProductGroups(GroupBuilder& builder)
{
    // One group a product, one sub-group a series with its contracts.
    std::map<std::string, size_t> products;
    for (auto& row : builder.world.universe.optionCatalogue) {
        auto [place, isNew] = products.try_emplace(row[2], builder.groups.size());
        auto& series = builder.world.SymbolAt(builder.world.universe.Find(row[4]));
        if (isNew)
            builder.Top(series.product, row[2]);
        GroupBuilder::Add(builder.groups[place->second], row[4], row[3],
            Find(
                builder.world,
                [&](auto& s) { return s.type == 9 && s.product == series.product && s.expiry == series.expiry; }, 100));
    }
}

}

std::vector<std::pair<int, std::string>> ReadAttributes(const World& world, SymbolNo number)
{
    auto& symbol = world.SymbolAt(number);
    std::vector<std::pair<int, std::string>> attributes;
    if (auto found = world.universe.extended.find(number); found != world.universe.extended.end())
        attributes = found->second;
    auto add = [&](int kind, const std::string& value) { attributes.emplace_back(kind, "V1=\"" + value + "\""); };
    if (IsCompany(symbol)) {
        std::string indexes = IndexOf(world, symbol);
        if (symbol.sector)
            indexes += ",TSE" + std::to_string(100 + symbol.sector).substr(1) + ".TW";
        if (symbol.sector && Industries()[symbol.sector].isElectronic)
            indexes += ",TSE23.TW";
        add(12, indexes);
    }
    if (symbol.exchange == 3 && (symbol.type == 6 || symbol.type == 9) && symbol.sessions[0] == 8451345)
        add(23, "08300845");
    if (symbol.type == 17 || symbol.type == 12) // nobody trades at a bid or an ask here
        add(7, "1");
    if (world.InstrumentAt(number).volume > 0)
        add(178, std::to_string(int64_t(world.InstrumentAt(number).volume)));
    if (symbol.type > 0 && symbol.type < AlertKeyType)
        attributes.emplace_back(201, "Type=\"1\" V1=\"1\" V2=\"0\" V3=\"40\" V4=\"6\"");
    std::ranges::stable_sort(attributes, {}, &std::pair<int, std::string>::first);
    return attributes;
}

std::vector<Relation> ReadRelations(const World& world, SymbolNo number, int kind)
{
    auto& symbol = world.SymbolAt(number);
    std::vector<std::string> ids;
    switch (kind) {
    case 3:
        if (symbol.type == 10 || symbol.type == 24 || symbol.type == 9)
            ids = RelatedFutures(world, symbol.type == 9 ? world.SymbolAt(world.universe.Find(symbol.spotId)) : symbol);
        break;
    case 4:
        if (symbol.type == 24 || symbol.type == 10)
            ids = Find(
                world,
                [&](auto& s) {
                    return s.type == 9
                        && (symbol.type == 24 ? s.product == symbol.product && s.expiry == symbol.expiry
                                              : s.spotId == symbol.id);
                },
                400);
        break;
    case 5:
        ids = { symbol.id };
        if (symbol.sector)
            ids = Find(
                world, [&](auto& s) { return s.sector == symbol.sector && IsCompany(s); }, 6);
        break;
    case 6:
        ids = symbol.exchange == 7 ? std::vector<std::string> { "HSI.HK", "HSCEI.HK", "HSTECH.HK" }
            : symbol.exchange == 8 || symbol.exchange == 9
            ? std::vector<std::string> { "000001.SH", "399001.SZ", "399106.SZ" }
            : symbol.exchange == 12
            ? std::vector<std::string> { "DJX.US", "NQX.US", "SPX.US" }
            : std::vector<std::string> { "TSE.TW", "OTC.TW", "FITX*1.TF", "TSE23.TW", "TSE28.TW" };
        break;
    case 7:
        if (!symbol.spotId.empty())
            ids.push_back(symbol.spotId);
        if (symbol.sector && symbol.type == 1)
            ids.push_back("TSE" + std::to_string(100 + symbol.sector).substr(1) + ".TW");
        if (auto index = IndexOf(world, symbol); index != symbol.id && index != symbol.spotId)
            ids.push_back(index);
        break;
    }
    std::vector<Relation> relations;
    for (auto& id : ids)
        if (auto found = world.universe.Find(id); found != NoSymbol)
            relations.push_back({ found, relations.empty() });
    return relations;
}

std::vector<Relation> ReadBenchmarks(const World& world, SymbolNo number)
{
    auto relations = ReadRelations(world, number, 7);
    if (relations.empty())
        relations.push_back({ world.universe.marketIndex, true });
    return relations;
}

std::vector<Group> MakeGroups(const World& world, int kind)
{
    GroupBuilder builder { world, {} };
    switch (kind) {
    case 1:
    case 2:
        AddSystemGroups(builder);
        break;
    case 3: {
        auto& top = builder.Top("L01", "熱門排行");
        GroupBuilder::Add(top, "L0101", "成交值前五十", Find(world, IsCompany, 50));
        GroupBuilder::Add(top, "L0102", "熱門權證",
            Find(
                world, [](auto& s) { return s.type == 1 && s.subType == 2; }, 50));
        break;
    }
    case 4: {
        auto& top = builder.Top("E01", "市場別");
        GroupBuilder::Add(top, "E0101", "上市", { "TSE.TW" });
        GroupBuilder::Add(top, "E0102", "上櫃", { "OTC.TW" });
        GroupBuilder::Add(top, "E0103", "興櫃", { "FqEI.TE" });
        break;
    }
    case 5:
        AddProductGroups(builder);
        break;
    case 12:
    case 21:
    case 101:
    case 102:
        AddAlertGroups(builder);
        break;
    case 201: {
        auto& top = builder.Top("ORYXG01", "雲端組合");
        GroupBuilder::Add(top, "ORYXG0101", "雲端自選一",
            Find(
                world, [](auto& s) { return IsCompany(s) && s.board == 'T'; }, 12));
        GroupBuilder::Add(top, "ORYXG0102", "雲端自選二",
            Find(
                world, [](auto& s) { return IsCompany(s) && s.board == 'O'; }, 12));
        break;
    }
    }
    return std::move(builder.groups);
}

std::shared_ptr<const Table> ReadItem(const World& world, SymbolNo number, int item, Moment moment)
{
    auto& symbol = world.SymbolAt(number);
    auto model = world.InstrumentAt(number).model;
    auto table = std::make_shared<Table>();
    int today = world.DayAt(number, moment);
    bool hasPrices = model != Model::None && model < Model::Samples;
    switch (item) {
    case 2: {
        if (!hasPrices)
            return nullptr;
        auto bar = world.prices.BarOn(number, today - 1);
        if (!bar.close)
            return nullptr;
        // The four lines of the day from yesterday's high, low and close, and a pair of round supports.
        double middle = (bar.high + bar.low + 2. * bar.close) / 4, range = bar.high - bar.low;
        auto row = [&](const char* key, double price) {
            return Row { key, PriceText(symbol, SnapNear(world.prices.LadderOf(number), price)) };
        };
        table->date = TradingDate(today);
        table->rows = { row("SR0018", middle + range), row("SR0019", 2 * middle - bar.low),
            row("SR0020", 2 * middle - bar.high), row("SR0021", middle - range), row("SR0001", bar.high),
            row("SR0002", bar.low), row("SR0003", middle) };
        return table;
    }
    case 1:
    case 9: {
        if (!hasPrices || model == Model::Index)
            return nullptr;
        std::map<int32_t, std::array<int64_t, 3>> rows; // price: shares, high, low of the day's trades there
        int last = item == 9 ? today : today - 1, first = last - (item == 9 ? 0 : 4);
        for (int day = first; day <= last; ++day)
            if (auto trading = world.TradingOn(number, day)) {
                int count = day == today ? trading->CountAt(MillisOn(today, moment)) : int(trading->trades.size());
                for (int i = 0; i < count; ++i)
                    rows[trading->trades[i].price][0] += int64_t(trading->VolumeOf(i)) * symbol.unitShares;
            }
        table->date = TradingDate(last);
        for (auto& [price, figures] : rows)
            table->rows.push_back({ PriceText(symbol, price), std::to_string(figures[0]), PriceText(symbol, price),
                PriceText(symbol, price) });
        return table;
    }
    case 16: {
        if (!hasPrices)
            return nullptr;
        auto history = world.prices.HistoryBefore(number, today);
        table->date = TradingDate(today - 1);
        for (int day = today - 1; day >= history->firstDay && table->rows.size() < 250; --day)
            if (auto& bar = history->bars[day - history->firstDay]; bar.close)
                table->rows.push_back({ PriceText(symbol, bar.close), std::to_string(TradingDate(day)) });
        return table;
    }
    case 17: {
        if (!IsCompany(symbol) && symbol.type != 27)
            return nullptr;
        constexpr const char* ratings[] = { "twAAA", "twAA", "twAA-", "twA+", "twA", "twA-", "twBBB+", "twBBB" };
        for (int i = 0; i < 3; ++i) {
            int date = TradingDate(today - 40 - i * 250);
            table->rows.push_back({ std::to_string(date), i ? "展望穩定" : "長期信用評等",
                ratings[Below(world.Seed(710, number, i / 2), 8)] });
            table->rowDates.push_back(date);
        }
        table->date = table->rowDates[0];
        return table;
    }
    case 15:
        if (!IsCompany(symbol))
            return nullptr;
        table->rows = { { "<div><b>" + symbol.fullName + "</b><p>" + symbol.englishFull + "</p><p>產業別："
            + Industries()[symbol.sector].name + "</p></div>" } };
        return table;
    case 35: {
        auto relations = ReadRelations(world, number, 7);
        std::vector<std::string> related = RelatedFutures(world, symbol), reference;
        for (auto& relation : relations)
            reference.push_back(world.SymbolAt(relation.symbol).id);
        table->rows = { { "1", symbol.id, Join(related) }, { "2", symbol.id, Join(reference) } };
        return table;
    }
    case 37: {
        if (symbol.type != 2 && symbol.type != 3 && symbol.type != 15)
            return nullptr;
        std::vector<std::string> parts;
        if (!symbol.sector || symbol.sector == ElectronicsIndex)
            for (auto& other : world.universe.symbols)
                if (other.type == 3 && other.board == symbol.board && other.sector != ElectronicsIndex
                    && (!symbol.sector || Industries()[other.sector].isElectronic))
                    parts.push_back(other.id);
        table->rows = { { Join(parts) } };
        return table;
    }
    case 38:
        if (symbol.type != 2 && symbol.type != 3 && symbol.type != 11 && symbol.type != 15)
            return nullptr;
        table->rows = { { Join(Constituents(world, symbol)) } };
        return table;
    case 44: {
        if (!hasPrices)
            return nullptr;
        for (auto& event : world.prices.HistoryBefore(number, today)->events)
            if (event.day <= today) {
                int kind = (event.dividend ? 1 : 0) + (event.rate ? 2 : 0);
                std::string text = event.dividend ? "現金股利 " + PriceText(symbol, event.dividend) : "";
                if (event.rate)
                    text += (text.empty() ? "" : "、") + std::string("股票股利 ") + Decimal(event.rate / 100.);
                table->rows.push_back({ std::to_string(TradingDate(event.day)), text, std::to_string(kind) });
            }
        return table;
    }
    case 50:
        table->rows = { { "1", symbol.id, Join(RelatedFutures(world, symbol)) } };
        return table;
    default:
        return nullptr;
    }
}

std::shared_ptr<const Table> MakeInfoTable(const World& world, int number)
{
    auto table = std::make_shared<Table>();
    auto& rows = table->rows;
    switch (number) {
    case 1: {
        constexpr const char* makers[][2]
            = { { "6010", "元盛證券" }, { "6160", "凱鼎證券" }, { "7000", "群晟證券" }, { "8440", "富灣證券" },
                  { "9200", "永岳證券" }, { "9600", "兆岳證券" }, { "5850", "臺匯證券" }, { "7790", "星禾證券" },
                  { "8880", "國灣證券" }, { "5380", "第灣證券" }, { "9100", "群泓證券" }, { "8150", "臺岳證券" } };
        for (auto& [code, name] : makers)
            rows.push_back({ code, name, "02-2700-" + std::string(code), "推薦證券商" });
        break;
    }
    case 2: {
        constexpr const char* levels[][2] = { { "SR0018", "最高值(AH)" }, { "SR0019", "近高值(NH)" },
            { "SR0020", "近低值(NL)" }, { "SR0021", "最低值(AL)" }, { "SR0001", "昨日最高" }, { "SR0002", "昨日最低" },
            { "SR0003", "需求值(CDP)" } };
        for (auto& [key, name] : levels)
            rows.push_back({ key, name });
        break;
    }
    case 5:
        for (int i = 0; i < 8; ++i)
            rows.push_back({ std::to_string(700 + i * 3), std::string("債券自營商") + char('A' + i) });
        break;
    case 6:
        for (int type : { 1, 2, 3, 6, 9, 12, 16, 17 })
            rows.push_back({ std::to_string(type), "0" });
        break;
    case 7: {
        constexpr const char* names[]
            = { "長灣", "匯盛", "渣華", "星禾", "高朔", "摩岳", "瑞璟", "中泓", "建曜", "國昊" };
        for (int i = 0; i < 100; ++i) {
            char from[8], to[8];
            std::snprintf(from, sizeof from, "%04d", i * 100);
            std::snprintf(to, sizeof to, "%04d", i * 100 + 99);
            rows.push_back({ from, to, std::string(names[i % 10]) + (i / 10 ? std::to_string(i / 10) : "") });
        }
        break;
    }
    case 8:
        rows = { { "EC001", "國內生產毛額年增率" }, { "EC002", "消費者物價指數年增率" }, { "EC003", "工業生產指數" },
            { "EC004", "失業率" }, { "EC005", "景氣對策信號" }, { "EC006", "貨幣總計數年增率" },
            { "EC007", "外銷訂單金額" } };
        break;
    case 10:
        rows = { { "CM001", "輕原油" }, { "CM002", "黃金" }, { "CM003", "銅" }, { "CM004", "小麥" } };
        break;
    case 11:
        rows = { { "IF001", "美國工業指數期貨" }, { "IF002", "日本指數期貨" }, { "IF003", "德國指數期貨" } };
        break;
    case 24:
        rows = { { "RM001", "熱軋鋼捲" }, { "RM002", "聚乙烯" }, { "RM003", "動態記憶體" }, { "RM004", "面板" } };
        break;
    case 12: {
        std::map<std::string, Row> products;
        for (auto& symbol : world.universe.symbols)
            if (!symbol.product.empty() && (symbol.type == 6 || symbol.type == 9) && symbol.subType != 1)
                products.try_emplace(symbol.product,
                    Row { symbol.product,
                        symbol.type == 9 ? "選擇權 " + symbol.product
                                         : symbol.name.substr(0, symbol.name.find_first_of("0123456789")),
                        Decimal(symbol.ratio, 0) });
        for (auto& [code, row] : products)
            rows.push_back(row);
        break;
    }
    case 14:
    case 15:
        // Riskless rate, then the volatility of each underlying.
        rows.push_back({ "RATE", Decimal(Prices::InterestRate, 4) });
        for (auto id : { "TSE.TW", "TSE23.TW", "TSE28.TW", "2330.TW", "2317.TW" })
            rows.push_back({ id, Decimal(world.prices.VolatilityOf(world.universe.Find(id), world.firstDay), 4) });
        break;
    case 17:
        rows = world.universe.optionCatalogue;
        break;
    case 18:
        for (auto& symbol : world.universe.symbols)
            if (symbol.type == 10)
                rows.push_back({ symbol.product, symbol.product });
        break;
    case 21:
        for (auto& symbol : world.universe.symbols)
            if (symbol.type == 10)
                rows.push_back({ symbol.id, Join(RelatedFutures(world, symbol)) });
        break;
    case 22:
        for (auto& exchange : DemoExchanges())
            rows.push_back({ exchange.code, exchange.id == 1 ? "G04510" : "", exchange.id == 1 ? "G04010" : "" });
        break;
    case 25:
        for (int i = 1; i < std::ssize(Industries()); ++i)
            rows.push_back({ Industries()[i].name, Industries()[i].name });
        break;
    case 26: {
        auto add = [&](const char* market, const char* id, const Symbol& group) {
            for (auto& member : Constituents(world, group))
                rows.push_back({ market, id, "1", group.name, group.id, member,
                    world.SymbolAt(world.universe.Find(member)).name });
        };
        for (auto& symbol : world.universe.symbols)
            if (symbol.type == 3 && symbol.board == 'T' && symbol.sector != ElectronicsIndex)
                add("台灣", "1", symbol);
        add("中國", "2", world.SymbolAt(world.universe.Find("000001.SH")));
        add("中國", "2", world.SymbolAt(world.universe.Find("399001.SZ")));
        add("香港", "3", world.SymbolAt(world.universe.Find("HSI.HK")));
        for (auto& member : Find(
                 world, [](auto& s) { return s.exchange == 12 && s.type == 16; }, 40))
            rows.push_back(
                { "美國", "4", "0", "美股", "US", member, world.SymbolAt(world.universe.Find(member)).name });
        break;
    }
    case 28:
        rows = { { "1", "波動率預期", "0" } };
        break;
    case 3:
    case 4:
    case 9:
    case 29:
    case 30:
    case 36:
        break;
    default:
        return nullptr;
    }
    return table;
}

std::optional<FixedPage> MakePage(const World& world, SymbolNo number, int page, Moment moment)
{
    if (page != 1 && page != 2)
        return {};
    FixedPage made { .kind = page, .fieldCount = 0, .fieldWidth = page == 1 ? 42 : 21 };
    auto& symbol = world.SymbolAt(number);
    Quote quote;
    ReadQuote(world, number, moment, quote);
    int change = quote.Get(FieldChange) == NoValue ? 0 : quote.Get(FieldChange);
    auto add = [&](std::string text, int colour = 0) {
        text.resize(size_t(made.fieldWidth) - 2, ' ');
        made.fields.emplace_back(std::move(text), int16_t(colour));
    };
    auto price = [&](int field) { return quote.Get(field) == NoValue ? "--" : PriceText(symbol, quote.Get(field)); };
    add(symbol.id);
    add("LAST " + price(FieldPrice), change > 0 ? 1 : change < 0 ? 2 : 0);
    add("OPEN " + price(FieldOpen));
    add("HIGH " + price(FieldHigh), 1);
    add("LOW  " + price(FieldLow), 2);
    add("PREV " + price(FieldReference));
    made.fieldCount = int(made.fields.size());
    return made;
}

std::vector<int32_t> SignalTimes(const World& world, SymbolNo alert, int date)
{
    if (!IsTradingDay(date))
        return {};
    uint64_t seed = world.Seed(720, alert, date);
    int count = 30 + Below(seed, 90), from = SecondsOfClock(world.SymbolAt(alert).exchange == 1 ? 901 : 931),
        to = SecondsOfClock(1329);
    std::vector<int32_t> times;
    for (int i = 0; i < count; ++i)
        times.push_back(from + int32_t((to - from) * (i + Unit(Hash(seed, i))) / count));
    return times;
}

std::vector<Signal> ReadSignals(const World& world, SymbolNo alert, int date, Moment moment)
{
    std::vector<Signal> signals;
    auto& key = world.SymbolAt(alert);
    if (key.type != AlertKeyType)
        return signals;
    int day = TradingDayNumber(date);
    int32_t now = MillisOn(day, moment);
    // Signals name the stocks that trade most.
    std::vector<std::string> stocks = Find(
        world, [&](auto& s) { return key.exchange == 1 ? IsCompany(s) : s.type == 16 && s.exchange == key.exchange; },
        120);
    uint64_t seed = world.Seed(721, alert, date);
    for (int32_t time : SignalTimes(world, alert, date)) {
        if (time * 1000 > now)
            break;
        auto sequence = int32_t(signals.size()) + 1;
        auto stock = world.universe.Find(stocks[Below(Hash(seed, sequence), int(stocks.size()))]);
        auto trading = world.TradingOn(stock, day);
        int count = trading->CountAt(time * 1000);
        int32_t reference = trading->bar.reference, price = count ? trading->trades[count - 1].price : reference;
        signals.push_back({ sequence, time, stock, price >= reference ? '2' : '1',
            { price, int32_t((price - reference) * 10000LL / reference), count ? trading->VolumeOf(count - 1) : 0,
                trading->TotalOf(count), reference } });
    }
    return signals;
}

}
