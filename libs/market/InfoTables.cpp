/*
 * Builds one numbered reference table as rows of text cells, some from constant lists, others from
 * the symbols and prices of the given world. A single switch picks the table, and its case fills
 * the rows of a new Table that is handed over read-only. The world is only read and nothing is
 * kept between calls. An unknown number gives null, so a caller must test the pointer first.
 */
#include "libs/market/Calendar.h"
#include "libs/market/Lists.h"

#include <algorithm>
#include <cstdio>
#include <map>

namespace market {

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
        // The third column is made from the code: 6010 gives 02-2700-6010.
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
        // A hundred ranges of a hundred codes cover 0000 to 9999 without a gap. The ten names
        // repeat, with a number from the second round on: i = 12 gives 1200, 1299 and the third
        // name followed by 1.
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
        // Many contracts share a product. The map keeps one row for each, from the first symbol
        // met, and sorts them by product code. A future's name is cut at its first digit; without
        // a digit it stays whole.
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
    case InfoOptionParameters:
    case InfoWarrantParameters:
        // Riskless rate, then the volatility of each underlying.
        rows.push_back({ "RATE", Decimal(Prices::InterestRate, 4) });
        // Volatilities are taken at the world's first day, so they do not follow the moment of
        // asking.
        for (auto id : { "TSE.TW", "TSE23.TW", "TSE28.TW", "2330.TW", "2317.TW" })
            rows.push_back({ id, Decimal(world.prices.VolatilityOf(world.universe.Find(id), world.firstDay), 4) });
        break;
    case InfoOptionCatalog:
        rows = world.universe.optionCatalogue;
        break;
    case InfoProductCodes:
        for (auto& symbol : world.universe.symbols)
            if (symbol.type == 10)
                rows.push_back({ symbol.product, symbol.product });
        break;
    case InfoOptionFutures:
        for (auto& symbol : world.universe.symbols)
            if (symbol.type == 10)
                rows.push_back({ symbol.id, Join(RelatedFutures(world, symbol)) });
        break;
    case InfoGroupQualifiers:
        // Only exchange 1 has group ids; the others get empty cells, so that each row keeps three
        // columns.
        for (auto& exchange : DemoExchanges())
            rows.push_back({ exchange.code, exchange.id == 1 ? "G04510" : "", exchange.id == 1 ? "G04010" : "" });
        break;
    case InfoIndustries:
        // Entry 0 of the list is left out.
        for (int i = 1; i < std::ssize(Industries()); ++i)
            rows.push_back({ Industries()[i].name, Industries()[i].name });
        break;
    case InfoMoneyFlow: {
        // Writes one row per member and repeats the group's name and id in each, so the flat rows
        // still show the groups.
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
        // These are picked from the symbols directly and not through an index, so the group's name
        // and id are constants and the third column is 0.
        for (auto& member : FindSymbols(world, [](auto& s) { return s.exchange == 12 && s.type == 16; }, 40))
            rows.push_back(
                { "美國", "4", "0", "美股", "US", member, world.SymbolAt(world.universe.Find(member)).name });
        break;
    }
    case InfoVolatilityOutlook:
        rows = { { "1", "波動率預期", "0" } };
        break;
    case FixedPageTemplate: {
        // The last ten fields fill the right column, one per row. The left column counts up from 1
        // and must stop before them, or a span id would occur twice: with 15 fields in all, the
        // right would hold 6 to 15, the left 1 to 5 and then blank cells.
        constexpr int DepthRows = 10, FirstDepthField = FixedPageFields - DepthRows + 1; // beside the day's figures
        std::string html = "<html><head></head><body><table>";
        auto cell = [](int field) {
            char text[64];
            std::snprintf(text, sizeof text, "<td><span id=\"sp%03d\"></span></td>", field);
            return std::string(text);
        };
        for (int row = 0; row < DepthRows; ++row)
            html += "<tr>" + (row + 1 < FirstDepthField ? cell(row + 1) : "<td></td>") + cell(FirstDepthField + row)
                + "</tr>";
        rows = { { "<Template><Html><![CDATA[" + html + "</table></body></html>]]></Html></Template>" } };
        break;
    }
    // Known numbers that have no rows: the table is empty, not null.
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
