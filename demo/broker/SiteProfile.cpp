#include "demo/broker/SiteProfile.h"

#include "libs/market/DataSets.h"
#include "libs/market/Feed.h"
#include "libs/market/Fields.h"

#include <cmath>
#include <map>

namespace broker {

namespace {

using enum market::Field;

constexpr const char* ProfileScript = R"js(
const symbol = symbolOf(document.querySelector('.quote'));
terminal.SetPageInfo('', symbol, '');
for (const button of all('[data-action]'))
    button.onclick = () => (terminal[button.dataset.action](symbol, '0'), false);
)js";

constexpr int Days = 8, Months = 10; // frequencies of series
constexpr double LargestFigure = 1e15; // beyond it stands what is missing

// ---- Tables -------------------------------------------------------------------------------------------------------

std::string Facts(const market::Feed&, const market::Symbol& symbol)
{
    auto live = [](const char* label, int field) {
        return "<tr><td>" + std::string(label) + "</td>" + Live("td", field) + "</tr>";
    };
    return Row({ "全名", symbol.fullName.empty() ? symbol.name : symbol.fullName })
        + (symbol.englishFull.empty() ? "" : Row({ "英文名稱", symbol.englishFull }))
        + Row({ "幣別", symbol.currency.data() }) + Row({ "交易單位", std::to_string(symbol.unitShares) })
        + live("參考價", FieldReference) + live("開盤", FieldOpen) + live("最高", FieldHigh) + live("最低", FieldLow)
        + live("買進", FieldBid) + live("賣出", FieldAsk);
}

std::string Prices(const market::Feed& feed, const market::Symbol& symbol)
{
    constexpr int Shown = 9;
    auto bars = feed.Bars(symbol.number, { .count = Shown }, feed.Now());
    auto price = [&](int units) { return Fixed(units / std::pow(10., symbol.decimals), symbol.decimals); };
    auto html = Row({ "日期", "開盤", "最高", "最低", "收盤" }, "th");
    for (auto bar = bars.rbegin(); bar != bars.rend(); ++bar)
        html += Row({ DateText(bar->date), price(bar->open), price(bar->high), price(bar->low), price(bar->close) });
    return html;
}

// Newest first; the first text of a row is its date.
std::string ItemRows(const market::Feed& feed, const market::Symbol& symbol, int item)
{
    constexpr std::size_t Most = 6;
    std::string html;
    auto table = feed.DatabaseItem(symbol.number, item, feed.Now());
    auto rows = table ? table->rows : std::vector<market::Row>();
    for (auto& row : rows) {
        if (item == market::ItemRatings)
            std::ranges::rotate(row, row.end() - 1); // theirs ends with the date
    }
    std::ranges::stable_sort(rows, std::greater(), [](auto& row) { return row.front(); });
    rows.resize(std::min(Most, rows.size()));
    for (auto& row : rows) {
        row[0] = DateText(std::atoi(row[0].c_str()));
        html += Row({ row.begin(), row.begin() + (item == market::ItemRatings ? 3 : 2) });
    }
    return html;
}

std::string Dividends(const market::Feed& feed, const market::Symbol& symbol)
{
    return ItemRows(feed, symbol, market::ItemExDates);
}

std::string Ratings(const market::Feed& feed, const market::Symbol& symbol)
{
    return ItemRows(feed, symbol, market::ItemRatings);
}

std::string Headlines(const market::Feed& feed, const market::Symbol& symbol)
{
    constexpr int Month = 30;
    constexpr std::size_t Most = 8;
    auto now = feed.Now();
    auto headlines = feed.SymbolHeadlines(symbol.number, feed.TradingDate(symbol.number, now), Month, now);
    std::ranges::sort(headlines, std::greater(), [](auto& one) { return std::pair(one.date, one.time); });
    headlines.resize(std::min(Most, headlines.size()));
    std::string html;
    for (auto& headline : headlines)
        html += Row({ DateText(headline.date), headline.title });
    return html;
}

// A column of figures that the charts draw too.
struct Column {
    const char* name;
    int series;
    std::size_t value;
    int decimals = 0;
};

std::string Figures(
    const market::Feed& feed, const market::Symbol& symbol, int frequency, const std::vector<Column>& columns)
{
    constexpr int Most = 20;
    std::map<int, std::vector<std::string>, std::greater<>> rows;
    for (std::size_t place = 0; place < columns.size(); ++place) {
        auto& column = columns[place];
        market::SeriesQuery query { .kind = column.series, .frequency = frequency };
        query.count = Most;
        for (auto& record : feed.Series(symbol.number, query, feed.Now())) {
            if (!(std::abs(record.values[column.value]) < LargestFigure))
                continue;
            auto& row = rows.try_emplace(record.date, columns.size() + 1, "--").first->second;
            row[0] = DateText(record.date);
            row[place + 1] = Fixed(record.values[column.value], column.decimals);
        }
    }
    std::vector<std::string> heading { "日期" };
    for (auto& column : columns)
        heading.push_back(column.name);
    auto html = rows.empty() ? std::string() : Row(heading, "th");
    for (auto& [date, row] : rows)
        html += Row(row);
    return html;
}

// ---- Sections -----------------------------------------------------------------------------------------------------

struct SectionKind {
    int mode; // as the terminal's pages number them
    const char* title;
    std::string (*make)(const market::Feed&, const market::Symbol&) = nullptr; // null: the figures
    bool isInOverview = false;
    const char* attributes = "";
    std::vector<Column> figures = {};
    int frequency = Days;
    const char* unit = "";
};

constexpr const char* Text = "class=text";

const SectionKind Sections[] = {
    { 11, "基本資料", Facts, true },
    { 14, "近期股價", Prices, true },
    { 12, "股利", Dividends, true, Text },
    { 9, "相關新聞", Headlines, true, Text },
    { .mode = 3,
        .title = "法人買賣超",
        .figures = { { "外資", 2, 1 }, { "投信", 3, 1 }, { "自營商", 4, 1 }, { "合計", 5, 1 } },
        .unit = "（張）" },
    { .mode = 4,
        .title = "資券餘額",
        .figures = { { "融資餘額", 1, 0 }, { "融券餘額", 1, 1 }, { "券資比%", 1, 2, 2 } },
        .unit = "（張）" },
    { .mode = 5,
        .title = "主力進出",
        .figures = { { "買進", 9, 1 }, { "賣出", 9, 2 }, { "買賣超", 9, 0 } },
        .unit = "（張）" },
    { .mode = 39,
        .title = "法人持股",
        .figures = { { "外資", 2, 0 }, { "投信", 3, 0 }, { "自營商", 4, 0 } },
        .unit = "（張）" },
    { .mode = 41, .title = "營收", .figures = { { "營收(萬元)", 10, 0 } }, .frequency = Months },
    { 18, "機構評等", Ratings, false, Text },
};

std::string MakeSection(const SectionKind& kind, const market::Feed& feed, const market::Symbol& symbol)
{
    auto rows = kind.make ? kind.make(feed, symbol) : Figures(feed, symbol, kind.frequency, kind.figures);
    return Section(std::string(kind.title) + kind.unit, rows, kind.attributes);
}

std::string MakeLinks(const market::Symbol& symbol)
{
    auto address = "<a href=\"/zoltweb/qov3.aspx?@sectionid=F10&@symbolid=" + UrlEncode(symbol.id) + "&@funcid=";
    auto html = "<p class=quote>" + address + "0\">速覽</a>";
    for (auto& kind : Sections)
        html += address + std::to_string(kind.mode) + "\">" + kind.title + "</a>";
    return html + "</p>";
}

// ---- Pages --------------------------------------------------------------------------------------------------------

struct Request {
    std::string symbol;
    int mode = 0; // 0: the overview
};

// The names of the fields differ by the page that the terminal means, and so does their case.
Request ReadRequest(const Form& query)
{
    Request request;
    for (auto& [name, value] : query.Fields()) {
        auto key = Lower(name);
        if (key.starts_with('@'))
            key.erase(0, 1);
        if (key == "symbolid" || key == "symbol" || key == "b")
            request.symbol = value.substr(0, value.find('|'));
        else if (key == "modeid" || key == "funcid" || key == "c")
            request.mode = std::max(request.mode, std::atoi(value.c_str()));
    }
    return request;
}

HttpReply Find(const market::Feed& feed, const std::string& text)
{
    constexpr std::size_t Most = 40;
    std::vector<std::string> found;
    auto symbols = feed.Symbols();
    for (auto& exchange : feed.Exchanges()) {
        for (auto number : symbols->OfExchange(exchange.id)) {
            auto& symbol = symbols->At(number);
            if (found.size() < Most && !text.empty()
                && (Lower(symbol.id).starts_with(Lower(text)) || symbol.name.find(text) != std::string::npos))
                found.push_back(symbol.id);
        }
    }
    if (found.empty())
        return SitePage(
            "查無商品", "<p>找不到「" + EscapeHtml(text) + "」。請改用代碼或名稱查詢，或由首頁選擇商品。</p>");
    return SitePage("查詢結果", "<main>" + Section("符合「" + text + "」的商品", QuoteRows(feed, found)) + "</main>");
}

}

std::optional<HttpReply> AnswerProfile(const market::Feed& feed, const std::string& path, const Form& query)
{
    if (path != "/zoltweb/qov3.aspx" && path != "/zoltweb/company.html" && path != "/zoltweb/info.html")
        return {};
    auto request = ReadRequest(query);
    auto symbols = feed.Symbols();
    auto number = symbols->Find(request.symbol);
    if (number == market::NoSymbol)
        return Find(feed, request.symbol);
    auto& symbol = symbols->At(number);
    std::string sections;
    auto* chosen = std::ranges::find(Sections, request.mode, &SectionKind::mode);
    for (auto& kind : Sections) {
        if (chosen == std::end(Sections) ? kind.isInOverview : &kind == chosen)
            sections += MakeSection(kind, feed, symbol);
    }
    if (request.mode && chosen == std::end(Sections))
        sections = "<p>示範網站沒有這一頁。正式網站由券商提供。</p>";
    return SitePage(TitleOf(symbol),
        "<div data-symbol=\"" + EscapeHtml(symbol.id) + "\"><p class=quote>" + Live("b", FieldPrice, "class=price")
            + Live("span", FieldChange) + Live("span", FieldChangeRatio) + "<span>總量 " + Live("span", FieldVolume)
            + "</span>" + Live("span", FieldTime)
            + "<a href=# data-action=OpenSymbolPage>走勢</a><a href=# data-action=OpenSymbolChart>技術分析</a>"
              "<a href=# data-action=AddToSymbolList>加入自選</a></p>"
            + MakeLinks(symbol) + "<main>" + sections + "</main></div>",
        ProfileScript);
}

}
