/*
 * Answers requests for numbered data items and fixed-width pages about one symbol at one moment.
 * ReadItem packs world, symbol, trading day and moment into a query, and MakeItem sends it to the
 * reader for that item number. A reader gives back an empty optional when the item doesn't apply
 * to the symbol, and this reaches the caller as a null pointer. MakePage takes its lines from the
 * symbol and a freshly read quote instead, and HtmlData turns two of the items into HTML.
 */
#include "libs/market/Calendar.h"
#include "libs/market/demo/DemoMarket.h"
#include "libs/market/demo/Lists.h"
#include "libs/market/demo/SubIndustries.h"
#include "libs/market/Exchanges.h"
#include "libs/market/SymbolTypes.h"

#include <algorithm>
#include <map>

namespace market {
namespace {

// Holds references to the world and the symbol, so a query must not outlive the call it is made
// for.
struct ItemQuery {
    const World& world;
    const Symbol& symbol;
    int today; // trading day of the moment
    Moment moment;

    // Depends on the order of the Model values: whatever is declared from Samples on counts as
    // having no prices.
    bool HasPrices() const
    {
        auto model = world.InstrumentAt(symbol.number).model;
        return model != Model::None && model < Model::Samples;
    }
    std::string Price(int32_t price) const { return PriceText(symbol, price); }
};

using ItemTable = std::optional<Table>;

// The four lines of the day from yesterday's high, low and close, then these three themselves.
ItemTable ReadLevels(const ItemQuery& q)
{
    // Without prices, or without a close yesterday, there is no table. With high 110, low 100 and
    // close 105, middle is 105 and range 10, so the four lines are 115, 110, 100 and 95.
    auto bar = q.HasPrices() ? q.world.prices.BarOn(q.symbol.number, q.today - 1) : DayBar {};
    if (!bar.close)
        return {};
    double middle = (bar.high + bar.low + 2. * bar.close) / 4, range = bar.high - bar.low;
    auto row = [&](const char* key, double price) {
        return Row { key, q.Price(SnapNear(q.world.prices.LadderOf(q.symbol.number), price)) };
    };
    return Table { TradingDate(q.today),
        { row("SR0018", middle + range), row("SR0019", 2 * middle - bar.low), row("SR0020", 2 * middle - bar.high),
            row("SR0021", middle - range), row("SR0001", bar.high), row("SR0002", bar.low), row("SR0003", middle) } };
}

// Adds up the traded shares at each price over both end days and the days between. The map is
// ordered, so the rows run from the lowest price to the highest. Days without trading are skipped,
// and indexes are refused.
ItemTable ReadVolumesByPrice(const ItemQuery& q, int firstDay, int lastDay)
{
    if (!q.HasPrices() || q.world.InstrumentAt(q.symbol.number).model == Model::Index)
        return {};
    std::map<int32_t, int64_t> shares;
    for (int day = firstDay; day <= lastDay; ++day)
        if (auto trading = q.world.TradingOn(q.symbol.number, day)) {
            // The cast comes before the multiplication, so that lots times shares per lot is
            // worked out in 64 bits.
            for (int i = 0; i < std::ssize(trading->trades); ++i)
                shares[trading->trades[i].price] += int64_t(trading->VolumeOf(i)) * q.symbol.unitShares;
        }
    Table table { TradingDate(lastDay) };
    for (auto [price, volume] : shares)
        table.rows.push_back({ q.Price(price), std::to_string(volume), q.Price(price), q.Price(price) });
    return table;
}

// A day joins them when it is over, so that nothing of it is still to come.
int LastDayOfVolumes(const ItemQuery& q)
{
    // At the very millisecond of the close the day still counts as running, and yesterday is the
    // last day.
    auto trading = q.HasPrices() ? q.world.TradingOn(q.symbol.number, q.today) : nullptr;
    return trading && MillisOn(q.today, q.moment) > trading->hours.CloseMillis() ? q.today : q.today - 1;
}

ItemTable ReadCloses(const ItemQuery& q)
{
    if (!q.HasPrices())
        return {};
    constexpr size_t most = 250;
    auto history = q.world.prices.HistoryBefore(q.symbol.number, q.today);
    Table table { TradingDate(q.today - 1) };
    // Goes back from yesterday, so the newest close comes first. Days without a close are left out
    // and don't use up any of the 250 rows.
    for (int day = q.today - 1; day >= history->firstDay && table.rows.size() < most; --day)
        if (auto& bar = history->bars[day - history->firstDay]; bar.close)
            table.rows.push_back({ q.Price(bar.close), std::to_string(TradingDate(day)) });
    return table;
}

ItemTable ReadRatings(const ItemQuery& q)
{
    bool isInHongKong
        = q.symbol.exchange == ExchangeHongKong && q.symbol.type == TypeGeneralStock && q.symbol.subType != 204;
    if (!IsCompany(q.symbol) && q.symbol.type != TypeBond && !isInHongKong)
        return {};
    constexpr const char* ratings[] = { "twAAA", "twAA", "twAA-", "twA+", "twA", "twA-", "twBBB+", "twBBB" };
    Table table;
    for (int i = 0; i < 3; ++i) {
        int date = TradingDate(q.today - 40 - i * 250);
        // Halving i gives 0, 0, 1, so the two newest rows share one seed and show the same rating,
        // while the oldest row is drawn separately and may differ.
        const char* rating = ratings[Below(q.world.Seed(710, q.symbol.number, i / 2), int(std::size(ratings)))];
        // For Hong Kong the pointer moves past the two letters "tw", which turns "twAA-" into
        // "AA-".
        table.rows.push_back(
            { i ? "展望穩定" : "長期信用評等", rating + (isInHongKong ? 2 : 0), std::to_string(date) });
        table.rowDates.push_back(date);
    }
    table.date = table.rowDates[0];
    return table;
}

// Row 1 lists what is derived from the symbol, row 2 what is related to it. Futures come first in
// row 1, then the warrants by turnover, up to the default limit of FindSymbols.
ItemTable ReadProducts(const ItemQuery& q)
{
    std::vector<std::string> reference;
    for (auto& relation : ReadRelations(q.world, q.symbol.number, 7))
        reference.push_back(q.world.SymbolAt(relation.symbol).id);
    auto derived = RelatedFutures(q.world, q.symbol);
    auto isWarrantOnIt
        = [&](const Symbol& other) { return other.right && other.type != TypeOption && other.spotId == q.symbol.id; };
    std::ranges::copy(FindSymbols(q.world, isWarrantOnIt), std::back_inserter(derived));
    if (derived.empty() && q.symbol.exchange == ExchangeHongKong) // what hedges it
        derived = { "HSIF*1.HK", "2800.HK", "2828.HK" };
    return Table { 0, { { "1", q.symbol.id, Join(derived) }, { "2", q.symbol.id, Join(reference) } } };
}

// A sector index of board T is divided into its sub-industries, an index without a sector into the
// sector indexes of its board, and the electronics index into the electronic ones among these.
ItemTable ReadSubIndustries(const ItemQuery& q)
{
    auto& index = q.symbol;
    if (!IsExchangeIndex(index.type) && index.type != TypeGeneralIndex)
        return {};
    std::vector<std::string> parts;
    if (index.type == TypeSectorIndex && index.board == 'T')
        for (auto& other : q.world.universe.symbols)
            if (IsSubIndustry(other) && other.sector == index.sector)
                parts.push_back(other.id);
    if (!index.sector || index.sector == ElectronicsIndex)
        for (auto& other : q.world.universe.symbols) {
            // The electronics index spans several industries that have indexes of their own, so it
            // is kept out of the parts.
            bool isIndustry
                = other.type == TypeSectorIndex && other.board == index.board && other.sector != ElectronicsIndex;
            if (isIndustry && (!index.sector || Industries()[other.sector].isElectronic))
                parts.push_back(other.id);
        }
    if (parts.empty()) // it isn't divided
        parts.push_back(index.id);
    return Table { 0, { { Join(parts) } } };
}

ItemTable ReadConstituents(const ItemQuery& q)
{
    int type = q.symbol.type;
    if (!IsExchangeIndex(type) && !IsTypeAmong(type, TypeEmergingIndex, TypeGeneralIndex))
        return {};
    return Table { 0, { { Join(Constituents(q.world, q.symbol)) } } };
}

ItemTable ReadExDates(const ItemQuery& q)
{
    if (!q.HasPrices())
        return {};
    Table table;
    for (auto& event : q.world.prices.HistoryBefore(q.symbol.number, q.today)->events) {
        // Stopping here needs the events in order of their days. An event of today itself is still
        // listed.
        if (event.day > q.today)
            break;
        std::string text = event.dividend ? "現金股利 " + q.Price(event.dividend) : "";
        if (event.rate)
            text += (text.empty() ? "" : "、") + std::string("股票股利 ") + Decimal(event.rate / 100.);
        // The kind is a sum: 1 for cash, 2 for stock, 3 for both on the same day.
        int kind = (event.dividend ? 1 : 0) + (event.rate ? 2 : 0);
        table.rows.push_back({ std::to_string(TradingDate(event.day)), text, std::to_string(kind) });
    }
    return table;
}

// In the terminal's styles.
ItemTable ReadCompanyPage(const ItemQuery& q)
{
    if (!IsTypeAmong(q.symbol.type, TypeStock, TypeEmergingStock, TypeGeneralStock))
        return {};
    std::string rows, events;
    // An empty value adds no row, so a symbol without an English name simply has one line fewer.
    auto add = [](std::string& to, const std::string& name, const std::string& value) {
        if (!value.empty())
            to += "<tr><td class=\"SMALL\">" + name + "</td><td>" + value + "</td></tr>";
    };
    add(rows, "英文名稱", q.symbol.englishFull);
    add(rows, "產業別", Industries()[q.symbol.sector].name);
    add(rows, "掛牌市場", q.symbol.board == 'T' ? "集中市場" : q.symbol.board == 'O' ? "櫃買中心" : "");
    add(rows, "交易單位", std::to_string(q.symbol.unitShares) + " 股");
    add(rows, "計價幣別", q.symbol.currency.data());
    auto dates = ReadExDates(q);
    // ReadExDates lists the oldest first, so this reads from the end and shows at most the last
    // four, newest on top.
    for (std::size_t shown = 0; dates && shown < std::min<std::size_t>(4, dates->rows.size()); ++shown) {
        auto& row = dates->rows[dates->rows.size() - 1 - shown];
        auto day = row[0];
        // The later slash goes in first, so that position 4 still fits: "20240315" becomes
        // "202403/15" and then "2024/03/15".
        add(events, day.insert(6, "/").insert(4, "/"), row[1]);
    }
    if (!events.empty())
        events = "<p><b>除權息紀錄</b></p><table>" + events + "</table>";
    return Table {
        TradingDate(q.today),
        { { "<div><p class=\"TITLE\">" + q.symbol.fullName + "</p><table>" + rows + "</table>" + events + "</div>" } }
    };
}

// The undated volumes cover the nine trading days before today. The dated ones start on the same
// day but take in today as a tenth once it has closed. Unknown item numbers give nothing.
ItemTable MakeItem(const ItemQuery& q, int item)
{
    switch (item) {
    case ItemPriceVolumes:
        return ReadVolumesByPrice(q, q.today - 9, q.today - 1);
    case ItemSupportLevels:
        return ReadLevels(q);
    case ItemDatedPriceVolumes:
        return ReadVolumesByPrice(q, q.today - 9, LastDayOfVolumes(q));
    case ItemHtmlBlock:
        return ReadCompanyPage(q);
    case ItemDailyCloses:
        return ReadCloses(q);
    case ItemRatings:
        return ReadRatings(q);
    case ItemRelatedProducts:
        return ReadProducts(q);
    case ItemSubIndustries:
        return ReadSubIndustries(q);
    case ItemConstituents:
        return ReadConstituents(q);
    case ItemExDates:
        return ReadExDates(q);
    case ItemRelatedFutures:
        return Table { 0, { { "1", q.symbol.id, Join(RelatedFutures(q.world, q.symbol)) } } };
    default:
        return {};
    }
}

}

std::shared_ptr<const Table> ReadItem(const World& world, SymbolNo number, int item, Moment moment)
{
    auto made = MakeItem({ world, world.SymbolAt(number), world.DayAt(number, moment), moment }, item);
    return made ? std::make_shared<const Table>(std::move(*made)) : nullptr;
}

// Page 0 needs no quote, pages 1 and 2 show the same lines in fields of different width, and the
// text page exists for Hong Kong only. Other pages give an empty optional.
std::optional<FixedPage> MakePage(const World& world, SymbolNo number, int page, Moment moment)
{
    auto& symbol = world.SymbolAt(number);
    if (page == 0) { // what the exchange says about the symbol
        auto lot = "LOT " + std::to_string(symbol.unitShares) + " " + symbol.currency.data();
        return FixedPage { 1, 2, 21,
            { { symbol.englishShort.empty() ? symbol.id : symbol.englishShort, 0 }, { lot, 0 } } };
    }
    if (page == TextPage && symbol.exchange == ExchangeHongKong)
        return MakeTextPage(world, symbol, moment);
    if (page != 1 && page != 2)
        return {};
    FixedPage made { .kind = page, .fieldCount = 0, .fieldWidth = page == 1 ? 42 : 21 };
    Quote quote;
    ReadQuote(world, number, moment, quote);
    // A missing change counts as zero, so that the last price gets the neutral colour.
    int change = quote.Get(FieldChange) == NoValue ? 0 : quote.Get(FieldChange);
    // Pads or cuts each text to two characters less than the field width: 40 on page 1, 19 on page
    // 2.
    auto add = [&](std::string text, int color = 0) {
        text.resize(size_t(made.fieldWidth) - 2, ' ');
        made.fields.emplace_back(std::move(text), int16_t(color));
    };
    auto price = [&](int field) { return quote.Get(field) == NoValue ? "--" : PriceText(symbol, quote.Get(field)); };
    add(symbol.id);
    add("LAST " + price(FieldPrice), change > 0 ? 1 : change < 0 ? 2 : 0);
    add("OPEN " + price(FieldOpen));
    add("HIGH " + price(FieldHigh), 1);
    add("LOW  " + price(FieldLow), 2);
    add("PREV " + price(FieldReference));
    auto count = [&](int field) { return VolumeText(symbol, quote.Get(field)); };
    add("VOL  " + count(FieldVolume));
    // Asks run from the deepest level up to the best and bids from the best down, so the two best
    // prices stand next to each other.
    for (int level = DepthLevels - 1; level >= 0; --level)
        add("ASK" + std::to_string(level + 1) + " " + price(FieldAskPrices + level) + " x "
                + count(FieldAskVolumes + level),
            2);
    for (int level = 0; level < DepthLevels; ++level)
        add("BID" + std::to_string(level + 1) + " " + price(FieldBidPrices + level) + " x "
                + count(FieldBidVolumes + level),
            1);
    // The reported count is this constant and not the size of the list, so adding a line above
    // doesn't change it.
    made.fieldCount = FixedPageFields;
    return made;
}

std::optional<std::string> DemoMarket::HtmlData(SymbolNo symbol, std::string_view page, Moment moment) const
{
    constexpr int CompanyPage = 15, ExDates = 44;
    auto table = page == "Profile" || page == "Dividends"
        ? DatabaseItem(symbol, page == "Profile" ? CompanyPage : ExDates, moment)
        : nullptr;
    if (!table)
        return {};
    if (page == "Profile")
        return table->rows.front().front();
    std::string html = "<table>";
    // Only the first two cells of a row are shown, which leaves out the kind of an ex-date.
    for (auto& row : table->rows)
        html += "<tr><td>" + row[0] + "</td><td>" + row[1] + "</td></tr>";
    return html + "</table>";
}

}
