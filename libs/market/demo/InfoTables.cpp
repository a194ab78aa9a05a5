/*
 * Produces the numbered reference tables of the demo market, each as rows of text columns.
 * MakeInfoTable switches on the table number and fills the rows from literals, from simple
 * formulas or from the world's symbols, prices and option catalogue; MakeMoneyFlow does the work
 * for the largest grouping. The result is shared as const, so rows are complete before it leaves
 * the function. A null result means an unknown number, while a known table may be empty.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/Lists.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>
#include <cstdio>
#include <map>

namespace market {
namespace {

// Markets, their groups, and the indexes that are the members of each.
std::vector<Row> MakeMoneyFlow(const World& world)
{
    // One line of the market and group hierarchy, with the test that decides which symbols belong
    // to it. A plain function pointer is enough because the lambdas below capture nothing.
    struct Group {
        const char *market, *marketId, *hasGroups, *name, *id;
        bool (*holds)(const Symbol&);
    };
    // Static constexpr lets the captureless lambdas in the table call it. ElectronicsIndex is left
    // out, so that index appears in none of the three listed groups.
    static constexpr auto isListed
        = [](const Symbol& s) { return s.type == TypeSectorIndex && s.board == 'T' && s.sector != ElectronicsIndex; };
    // Looks the sector up in the industry list, so it is called after isListed has passed. That
    // order keeps other symbols and ElectronicsIndex away from the lookup.
    static constexpr auto isElectronic = [](const Symbol& s) { return Industries()[s.sector].isElectronic; };
    // Groups may overlap: a listed sector index appears in group 1 and again in either 2 or 3. The
    // international indexes have no groups, hence the 0 and the two empty columns.
    const Group groups[] = {
        { "台灣", "1", "1", "上市類股", "1", isListed },
        { "台灣", "1", "1", "上市電子", "2", [](auto& s) { return isListed(s) && isElectronic(s); } },
        { "台灣", "1", "1", "上市傳產金融", "3", [](auto& s) { return isListed(s) && !isElectronic(s); } },
        { "台灣", "1", "1", "上櫃類股", "4", [](auto& s) { return s.type == TypeSectorIndex && s.board == 'O'; } },
        { "中國", "2", "1", "上證類股", "1",
            [](auto& s) { return s.type == TypeSubIndustryIndex && s.exchange == ExchangeShanghai; } },
        { "香港", "3", "1", "分類指數", "1",
            [](auto& s) { return s.type == TypeSubIndustryIndex && s.exchange == ExchangeHongKong; } },
        { "國際指數", "4", "0", "", "", [](auto& s) { return s.type == TypeGeneralIndex; } },
    };
    std::vector<Row> rows;
    // The outer loop runs over the groups, so rows of one group stay together and follow the order
    // of the universe within it. The closing word 指數 is cut from names except in market 4. The
    // market id is compared through std::string because two char pointers would compare addresses,
    // not text.
    for (auto& group : groups)
        for (auto& symbol : world.universe.symbols)
            if (group.holds(symbol))
                rows.push_back({ group.market, group.marketId, group.hasGroups, group.name, group.id, symbol.id,
                    symbol.name.ends_with("指數") && group.marketId != std::string("4")
                        ? symbol.name.substr(0, symbol.name.size() - std::string_view("指數").size())
                        : symbol.name });
    return rows;
}

}

// Returns the table for a number, or null if the number is not known here. Callers must check for
// null before they use the rows.
std::shared_ptr<const Table> MakeInfoTable(const World& world, int number)
{
    auto table = std::make_shared<Table>();
    auto& rows = table->rows;
    switch (number) {
    case InfoMakers: {
        constexpr const char* makers[][2]
            = { { "6010", "元盛證券" }, { "6160", "凱鼎證券" }, { "7000", "群晟證券" }, { "8440", "富灣證券" },
                  { "9200", "永岳證券" }, { "9600", "兆岳證券" }, { "5850", "臺匯證券" }, { "7790", "星禾證券" },
                  { "8880", "國灣證券" }, { "5380", "第灣證券" }, { "9100", "群泓證券" }, { "8150", "臺岳證券" } };
        // The telephone column is made from the code, so 6010 gives 02-2700-6010.
        for (auto& [code, name] : makers)
            rows.push_back({ code, name, "02-2700-" + std::string(code), "推薦證券商" });
        break;
    }
    case InfoLevelNames: {
        constexpr const char* levels[][2] = { { "SR0018", "最高值(AH)" }, { "SR0019", "近高值(NH)" },
            { "SR0020", "近低值(NL)" }, { "SR0021", "最低值(AL)" }, { "SR0001", "昨日最高" }, { "SR0002", "昨日最低" },
            { "SR0003", "需求值(CDP)" } };
        for (auto& [key, name] : levels)
            rows.push_back({ key, name });
        break;
    }
    case InfoBondDealers:
        // Codes rise in steps of three from 700 to 721, with the letters A to H. The cast to char
        // is needed because 'A' + i is an int, which cannot be appended to a string with +.
        for (int i = 0; i < 8; ++i)
            rows.push_back({ std::to_string(700 + i * 3), std::string("債券自營商") + char('A' + i) });
        break;
    case InfoSymbolKinds:
        rows = { { "1", "股票" }, { "2", "大盤指數" }, { "3", "類股指數" }, { "6", "期貨" }, { "9", "選擇權" },
            { "12", "興櫃股票" }, { "16", "海外股票" }, { "17", "外匯" } };
        break;
    case InfoBrokers: {
        constexpr const char* names[]
            = { "長灣", "匯盛", "渣華", "星禾", "高朔", "摩岳", "瑞璟", "中泓", "建曜", "國昊" };
        // Splits the codes 0000 to 9999 into 100 ranges of a hundred without gaps. The ten names
        // repeat, with i / 10 added after the first round to keep them distinct: i = 12 covers
        // 1200 to 1299 and gets the third name followed by 1.
        for (int i = 0; i < 100; ++i) {
            char from[8], to[8];
            std::snprintf(from, sizeof from, "%04d", i * 100);
            std::snprintf(to, sizeof to, "%04d", i * 100 + 99);
            rows.push_back({ from, to, std::string(names[i % 10]) + (i / 10 ? std::to_string(i / 10) : "") });
        }
        break;
    }
    case InfoEconomy:
        rows = { { "EC001", "國內生產毛額年增率" }, { "EC002", "消費者物價指數年增率" }, { "EC003", "工業生產指數" },
            { "EC004", "失業率" }, { "EC005", "景氣對策信號" }, { "EC006", "貨幣總計數年增率" },
            { "EC007", "外銷訂單金額" } };
        break;
    case InfoCommodities:
        rows = { { "CM001", "輕原油" }, { "CM002", "黃金" }, { "CM003", "銅" }, { "CM004", "小麥" } };
        break;
    case InfoForeignFutures:
        rows = { { "IF001", "美國工業指數期貨" }, { "IF002", "日本指數期貨" }, { "IF003", "德國指數期貨" } };
        break;
    case InfoRawMaterials:
        rows = { { "RM001", "熱軋鋼捲" }, { "RM002", "聚乙烯" }, { "RM003", "動態記憶體" }, { "RM004", "面板" } };
        break;
    case InfoProducts: {
        // Keyed by product code, so the rows come out sorted and each product appears once.
        // try_emplace keeps the row of the first contract met and ignores later ones. A futures
        // name is cut at its first digit to drop the contract's own part; a name without digits
        // stays whole.
        std::map<std::string, Row> products;
        for (auto& symbol : world.universe.symbols)
            if (!symbol.product.empty() && (symbol.type == TypeFutures || symbol.type == TypeOption)
                && symbol.subType != 1)
                products.try_emplace(symbol.product,
                    Row { symbol.product,
                        symbol.type == TypeOption ? "選擇權 " + symbol.product
                                                  : symbol.name.substr(0, symbol.name.find_first_of("0123456789")),
                        Decimal(symbol.ratio, 0) });
        for (auto& [code, row] : products)
            rows.push_back(row);
        break;
    }
    case InfoOptionParameters:
    case InfoWarrantParameters:
        // Riskless rate, then the volatility of each underlying.
        rows.push_back({ "RATE", Decimal(Prices::InterestRate, 4) });
        // Volatilities are taken at the world's first day, so these rows do not change as later
        // days are reached.
        for (auto id : { "TSE.TW", "TSE23.TW", "TSE28.TW", "2330.TW", "2317.TW" })
            rows.push_back({ id, Decimal(world.prices.VolatilityOf(world.universe.Find(id), world.firstDay), 4) });
        break;
    case InfoOptionCatalog:
        // The same rows that AddProductGroups reads by column position, so a change in their
        // columns affects both.
        rows = world.universe.optionCatalogue;
        break;
    case InfoProductCodes:
        for (auto& symbol : world.universe.symbols)
            if (symbol.type == TypeOptionSpot)
                rows.push_back({ symbol.product, symbol.product });
        break;
    case InfoOptionFutures:
        // One row for each option underlying, with all its related futures joined into a single
        // column.
        for (auto& symbol : world.universe.symbols)
            if (symbol.type == TypeOptionSpot)
                rows.push_back({ symbol.id, Join(RelatedFutures(world, symbol)) });
        break;
    case InfoGroupQualifiers:
        // The two ids are top groups opened in AddSystemGroups and have to match them. Exchanges
        // other than 1 get empty strings, so rows keep three columns.
        for (auto& exchange : DemoExchanges())
            rows.push_back({ exchange.code, exchange.id == 1 ? "G04510" : "", exchange.id == 1 ? "G04010" : "" });
        break;
    case InfoIndustries:
        for (int i = 1; i < std::ssize(Industries()); ++i)
            rows.push_back({ Industries()[i].name, Industries()[i].name });
        break;
    case InfoMoneyFlow:
        rows = MakeMoneyFlow(world);
        break;
    case InfoVolatilityOutlook:
        rows = { { "1", "波動率預期", "0" } };
        break;
    case FixedPageTemplate: {
        // The last ten fields form the right column. With 16 fields, for example, the first depth
        // field would be 7.
        constexpr int DepthRows = 10, FirstDepthField = FixedPageFields - DepthRows + 1; // beside the day's figures
        std::string html = "<html><head></head><body><table>";
        // The field number is padded to three digits, so field 7 gets the id sp007.
        auto cell = [](int field) {
            char text[64];
            std::snprintf(text, sizeof text, "<td><span id=\"sp%03d\"></span></td>", field);
            return std::string(text);
        };
        // The left column counts up from field 1 and turns to blank cells once it reaches the
        // depth fields, so no id occurs twice. Each field gets a cell as long as FixedPageFields
        // is from 10 to 20.
        for (int row = 0; row < DepthRows; ++row)
            html += "<tr>" + (row + 1 < FirstDepthField ? cell(row + 1) : "<td></td>") + cell(FirstDepthField + row)
                + "</tr>";
        html += "</table>";
        // Starts at the first firm product instead of scanning the whole universe; the type test
        // passes over other symbols in that range.
        for (auto number = world.universe.firmProducts; number < SymbolNo(world.universe.symbols.size()); ++number) {
            auto& product = world.SymbolAt(number);
            if (product.type != TypeFirmProduct)
                continue;
            html += "<p><a href=\"javascript:window.external.OpenSymbolPage('" + product.id + "', '0')\">"
                + product.name + "</a></p>";
        }
        // The page is a single row with one column. CDATA keeps the HTML tags from being read as
        // elements of the surrounding XML.
        rows = { { "<Template><Html><![CDATA[" + html + "</body></html>]]></Html></Template>" } };
        break;
    }
    // These numbers are known but have no rows, so they return an empty table and not null.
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

}
