/*
 * Builds two-level menus of symbol groups for a demo market: top groups that hold named
 * sub-groups, whose members are symbol ids. MakeGroups chooses a branch by kind, passes one
 * GroupBuilder to a helper or fills it in place, and moves the finished vector out. Members come
 * from FindSymbols with a predicate and a limit, from FindLargestCompanies, or from fixed ids.
 * Order matters: a top group has to be filled before the next one is opened, because opening one
 * may move those already stored.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/Lists.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>

namespace market {
namespace {

struct GroupBuilder {
    // Held by reference, so the builder must not outlive the world it reads.
    const World& world;
    std::vector<Group> groups;

    // The returned reference points into the vector and is good until the next call, which may
    // reallocate the storage. Callers finish with one top group before they open another, or reach
    // the latest through groups.back().
    Group& Top(std::string id, std::string name)
    {
        return groups.emplace_back(Group { std::move(id), std::move(name), {}, {} });
    }

    // Static because it touches nothing but the group it is given. The symbols go in the fourth
    // field and the third stays empty, so a sub-group is a leaf and the tree stops at two levels.
    static void Add(Group& group, std::string id, std::string name, std::vector<std::string> symbols)
    {
        group.groups.push_back({ std::move(id), std::move(name), {}, std::move(symbols) });
    }
};

void AddSystemGroups(GroupBuilder& builder)
{
    auto& world = builder.world;
    // Sub-groups hold at most 60 symbols unless the caller passes another limit, as the option
    // contracts do with 400.
    auto byType = [&](auto test, size_t limit = 60) { return FindSymbols(world, test, limit); };
    auto& sectors = builder.Top("G00010", "台股類股");
    GroupBuilder::Add(sectors, "G10010050", "上市類股指數",
        byType([](auto& s) { return s.type == TypeSectorIndex && s.board == 'T'; }));
    GroupBuilder::Add(sectors, "G10010060", "上櫃類股指數",
        byType([](auto& s) { return s.type == TypeSectorIndex && s.board == 'O'; }));

    // Opens one top group for a board and adds a sub-group for each industry that has companies
    // there. An industry without members is skipped, so the ids may have gaps but still follow the
    // industry's index.
    auto addIndustries = [&](const char* id, const char* name, char board) {
        auto& top = builder.Top(id, name);
        // Starts at 1, so entry 0 of the industry list gets no group. InfoIndustries leaves it out
        // too.
        for (int i = 1; i < std::ssize(Industries()); ++i) {
            auto members = byType([&](auto& s) { return IsCompany(s) && s.board == board && s.sector == i; }, 100);
            // The sub-group id is the top id with its second character changed to 1, then 100 + i.
            // For G00020 and i = 12 that gives G10020 followed by 112, so G10020112. Adding 100
            // keeps the number at three digits for small indexes.
            if (!members.empty())
                GroupBuilder::Add(top, std::string(id).replace(1, 1, "1") + std::to_string(100 + i),
                    Industries()[i].name, std::move(members));
        }
    };
    addIndustries("G00020", "上市產業", 'T');
    addIndustries("G00030", "上櫃產業", 'O');
    auto& funds = builder.Top("G00040", "ETF與特別股");
    // ETFs, preferred shares and convertible bonds share TypeStock with ordinary shares, so the
    // subType alone tells these three groups apart.
    GroupBuilder::Add(funds, "G10040010", "ETF", byType([](auto& s) { return s.type == TypeStock && s.subType == 1; }));
    GroupBuilder::Add(
        funds, "G10040020", "特別股", byType([](auto& s) { return s.type == TypeStock && s.subType == 5; }));
    GroupBuilder::Add(
        funds, "G10040030", "可轉債", byType([](auto& s) { return s.type == TypeStock && s.subType == 4; }));

    auto& futures = builder.Top("G01010", "台灣期權");
    GroupBuilder::Add(futures, "G11010010", "近月期貨", byType([](auto& s) {
        return s.exchange == ExchangeTaiwanFutures && s.type == TypeFutures && s.id.find("*1") != std::string::npos;
    }));
    GroupBuilder::Add(futures, "G11010110", "選擇權契約", byType([](auto& s) { return s.type == TypeOption; }, 400));
    // Spreads are futures with subType 1, the same ones that InfoProducts leaves out of its
    // product list.
    GroupBuilder::Add(
        futures, "G11010120", "期貨價差", byType([](auto& s) { return s.type == TypeFutures && s.subType == 1; }));

    auto& china = builder.Top("G02030", "滬深股市");
    GroupBuilder::Add(china, "G12030010", "上海A股",
        byType([](auto& s) { return s.exchange == ExchangeShanghai && s.board == 'A'; }, 150));
    GroupBuilder::Add(china, "G12030020", "上海B股",
        byType([](auto& s) { return s.exchange == ExchangeShanghai && s.board == 'B'; }));
    GroupBuilder::Add(china, "G12030030", "深圳A股",
        byType([](auto& s) { return s.exchange == ExchangeShenzhen && s.board == 'A'; }, 150));
    GroupBuilder::Add(china, "G12030040", "深圳B股",
        byType([](auto& s) { return s.exchange == ExchangeShenzhen && s.board == 'B'; }));
    auto& sectorCharts = builder.Top("G02040", "港陸類股");
    GroupBuilder::Add(sectorCharts, "G12M20050", "香港分類指數",
        byType([](auto& s) { return s.exchange == ExchangeHongKong && s.type == TypeSubIndustryIndex; }));
    GroupBuilder::Add(sectorCharts, "G12M10050", "陸股類股指數",
        byType([](auto& s) { return s.exchange == ExchangeShanghai && s.type == TypeSubIndustryIndex; }));

    auto& world1 = builder.Top("G03010", "國際行情");
    // With these and the near futures, the twentieth entry of the strips on a Hong Kong page is the symbol's own index.
    GroupBuilder::Add(world1, "G13010010", "國際指數",
        byType([](auto& s) { return s.type == TypeGeneralIndex && s.id != "399106.SZ"; }));
    // Foreign index futures and general futures are taken from any exchange, while the plain
    // futures type counts here just for Hong Kong. Without the exchange test the Taiwan contracts
    // would come in as well.
    GroupBuilder::Add(world1, "G13010015", "國際期貨", byType([](auto& s) {
        return (s.type == TypeForeignIndexFutures || s.type == TypeGeneralFutures)
            || (s.exchange == ExchangeHongKong && s.type == TypeFutures);
    }));
    GroupBuilder::Add(world1, "G13010020", "外匯", byType([](auto& s) { return s.type == TypeCurrency; }));
    GroupBuilder::Add(world1, "G13010030", "美股",
        byType([](auto& s) { return s.exchange == ExchangeUnitedStates && s.type == TypeGeneralStock; }, 120));
    auto& hongKong = builder.Top("G03020", "香港股市");
    // A subType has to be read together with its exchange or type: 2 selects the Hong Kong main
    // board here, while 2 with TypeStock selects the warrants in kind 3.
    GroupBuilder::Add(hongKong, "G13020010", "香港主板",
        byType([](auto& s) { return s.exchange == ExchangeHongKong && s.subType == 2; }, 300));
    GroupBuilder::Add(hongKong, "G13020020", "香港基金",
        byType([](auto& s) { return s.exchange == ExchangeHongKong && (s.subType == 203 || s.subType == 205); }));

    constexpr int FirstFundSubType = 100; // funds, bonds and warrants are none of the leading shares
    // Themes cut across the industries.
    struct Theme {
        const char *top, *topName, *id, *name;
        int salt;
    };
    // An empty topName means the theme joins the top group opened by an earlier row, and its own
    // top id is then not read. Rows of one top group must therefore stay together, with the named
    // row first. The first four rows, for example, give one group G04510 with four sub-groups.
    constexpr Theme themes[] = { { "G04510", "產業地圖", "G14510063", "晶片設計", 13 },
        { "G04510", "", "G14510064", "伺服器", 14 }, { "G04510", "", "G14510065", "被動元件", 17 },
        { "G04510", "", "G14510067", "網通設備", 16 }, { "G04010", "概念股", "G14010020", "電動車", 12 },
        { "G04010", "", "G14010045", "高殖利率", 28 }, { "G04010", "", "G14010050", "生技新藥", 27 },
        { "G04010", "", "G14010060", "綠能", 29 }, { "G04010", "", "G14010070", "航運復甦", 22 },
        { "G04210", "集團股", "G14210010", "晟達集團", 3 }, { "G04410", "供應鏈", "G14410010", "手機供應鏈", 15 },
        { "G05010", "台股權值", "G15010010", "權值五十", 0 }, { "G05011", "陸股權值", "G15011010", "滬深權值", -8 },
        { "G05012", "港股權值", "G15012010", "香港權值", -7 } };
    for (auto& theme : themes) {
        if (*theme.topName)
            builder.Top(theme.top, theme.topName);
        // The sign of salt picks the rule. A negative salt is an exchange number with its sign
        // turned, so -8 takes general stocks of exchange 8 with a subType below 100. A positive
        // salt takes companies of the sector with that number, plus a few others.
        auto isMember = [&](auto& s) {
            if (theme.salt < 0)
                return s.type == TypeGeneralStock && s.exchange == -theme.salt && s.subType < FirstFundSubType;
            // The seed depends on the theme and the symbol's number, so a company from another
            // sector is drawn separately for each theme. The low threshold of 0.004 keeps such
            // additions rare.
            return IsCompany(s) && (s.sector == theme.salt || Unit(world.Seed(700, theme.salt, s.number)) < 0.004);
        };
        // Salt 0 bypasses isMember and takes the largest companies. Otherwise the limit is 25 for
        // a theme and 50 for the shares of a foreign exchange.
        GroupBuilder::Add(builder.groups.back(), theme.id, theme.name,
            theme.salt == 0 ? FindLargestCompanies(world) : byType(isMember, theme.salt > 0 ? 25 : 50));
    }
}

// Finds the definition behind an alert symbol by exchange and number together. The symbol must
// have such a definition, because the search result is dereferenced directly.
const AlertDefinition& DefinitionOf(const Symbol& symbol)
{
    return *std::ranges::find_if(AlertDefinitions(),
        [&](auto& alert) { return alert.exchange == symbol.exchange && alert.number == AlertNumberOf(symbol); });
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
        // An ordered map, so the sub-groups come out sorted by strategy name, whatever order the
        // symbols were found in.
        std::map<std::string, std::vector<std::string>> strategies;
        for (auto& id : FindSymbols(
                 builder.world, [&](auto& s) { return s.type == TypeAlertKey && s.exchange == market.exchange; })) {
            auto& alert = DefinitionOf(builder.world.SymbolAt(builder.world.universe.Find(id)));
            // Alerts whose definition has no strategy are left out of these groups.
            if (alert.strategy)
                strategies[alert.strategy].push_back(id);
        }
        // Letters are given in sorted order of the names: the first strategy of S01 becomes S01A,
        // the second S01B. A new strategy that sorts earlier shifts the letters of those after it.
        for (char letter = 'A'; auto& [name, alerts] : strategies)
            GroupBuilder::Add(top, std::string(market.id) + letter++, name, std::move(alerts));
    }
}

void AddTrendGroups(GroupBuilder& builder)
{
    auto& top = builder.Top("S11", "台股強弱訊號");
    // For alert symbols the subType holds the direction, so this needs no lookup of the
    // definition, unlike AddAlertGroups.
    auto add = [&](const char* id, const char* name, AlertDefinition::Direction direction) {
        GroupBuilder::Add(top, id, name, FindSymbols(builder.world, [&](auto& s) {
            return s.type == TypeAlertKey && s.exchange == ExchangeTaiwan && s.subType == direction;
        }));
    };
    add("S11A", "轉強", AlertDefinition::Up);
    add("S11B", "轉弱", AlertDefinition::Down);
}

void AddProductGroups(GroupBuilder& builder)
{
    constexpr size_t MostContracts = 200;
    // One group a product, one sub-group a series with its contracts.
    auto& world = builder.world;
    // Column 3 of a catalogue row is the product's display name and column 4 the id of the symbol
    // that its series name as their spotId.
    for (auto& row : world.universe.optionCatalogue) {
        auto& name = row[3];
        auto& product = world.SymbolAt(world.universe.Find(row[4]));
        auto& group = builder.Top(product.product, name);
        for (auto& series : world.universe.symbols) {
            if (series.type != TypeOptionSeries || series.spotId != product.id)
                continue;
            auto isOfSeries = [&](auto& s) {
                return s.type == TypeOption && s.product == series.product && s.expiry == series.expiry;
            };
            // The limit is applied before the sort, so sorting orders the contracts that were kept
            // but does not decide which they are.
            auto contracts = FindSymbols(world, isOfSeries, MostContracts);
            std::ranges::sort(contracts); // by strike
            // Series names start with the product name, so cutting off that many bytes leaves the
            // part that tells one series from another. A series name shorter than the product name
            // would make substr throw.
            GroupBuilder::Add(group, series.id, series.name.substr(name.size()), std::move(contracts));
        }
    }
}

}

// Kinds that share a case get identical groups. A kind with no case yields an empty vector.
std::vector<Group> MakeGroups(const World& world, int kind)
{
    GroupBuilder builder { world, {} };
    switch (kind) {
    case 1:
    case 2:
        AddSystemGroups(builder);
        break;
    case 3: { // the market ranks them
        auto& top = builder.Top("L01", "熱門排行");
        // SIZE_MAX lifts the limit, so the ranking has all companies to choose from, although the
        // title speaks of fifty.
        GroupBuilder::Add(top, "L0101", "成交值前五十", FindSymbols(world, IsCompany, SIZE_MAX));
        GroupBuilder::Add(top, "L0102", "熱門權證",
            FindSymbols(world, [](auto& s) { return s.type == TypeStock && s.subType == 2; }, SIZE_MAX));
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
    case 7: // the directory of teletext pages
        // The new top group is filled straight away, and the next call reaches the same one
        // through groups.back().
        GroupBuilder::Add(builder.Top("T07", "港股大利市"), "T0701", "指數",
            FindSymbols(world, [](auto& s) { return s.exchange == ExchangeHongKong && s.type == TypeGeneralIndex; }));
        GroupBuilder::Add(builder.groups.back(), "T0702", "主板",
            FindSymbols(world, [](auto& s) { return s.exchange == ExchangeHongKong && s.subType == 2; }));
        break;
    case 12:
    case 21:
        AddAlertGroups(builder);
        break;
    case 101:
    case 102: // the same alerts by another view
        AddTrendGroups(builder);
        break;
    case 201: {
        auto& top = builder.Top("ORYXG01", "雲端組合");
        GroupBuilder::Add(top, "ORYXG0101", "雲端自選一",
            FindSymbols(world, [](auto& s) { return IsCompany(s) && s.board == 'T'; }, 12));
        GroupBuilder::Add(top, "ORYXG0102", "雲端自選二",
            FindSymbols(world, [](auto& s) { return IsCompany(s) && s.board == 'O'; }, 12));
        break;
    }
    }
    // The move is needed: a member of a local object is not moved implicitly on return, so the
    // whole tree would be copied.
    return std::move(builder.groups);
}

}
