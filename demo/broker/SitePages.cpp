#include "demo/broker/SitePages.h"

#include "demo/broker/SiteHelp.h"
#include "demo/broker/SiteWarrants.h"
#include "demo/broker/Text.h"
#include "libs/market/DataSets.h"
#include "libs/market/Feed.h"
#include "libs/market/Fields.h"
#include "libs/market/Random.h"

#include <cmath>

namespace broker {

namespace {

using enum market::Field;

constexpr const char* Style = R"css(
body { font-family: "Noto Sans CJK TC", sans-serif; --up: #e02020; --down: #108a30 }
body.dark { --up: #ff5050; --down: #30d060 }
nav { display: flex; flex-wrap: wrap; gap: 0 1.2em; border-bottom: 1px solid #8886; padding-bottom: 4px }
nav small { margin-left: auto; opacity: .7 }
a { text-decoration: none } a:hover { text-decoration: underline }
h1 { margin: .5em 0 .3em } h2 { font-size: 1em; margin: 0 0 .2em; padding: 1px 8px; background: #8883 }
main { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(28em, 100%), 1fr)); gap: 1em 1.5em; align-items: start }
table { width: 100%; font-variant-numeric: tabular-nums } tr { border-bottom: 1px solid #8883 }
th { font-weight: normal; opacity: .7 } td, th { text-align: right; white-space: nowrap }
td:first-child, th:first-child, .text td { text-align: left } .text td:last-child { white-space: normal }
tr[data-symbol] { cursor: default } tr[data-symbol]:hover { background: #8882 }
.price { font-size: 1.7em; margin-right: .4em } .quote { margin: 0 0 .6em } .quote > * { margin-right: .8em }
.up { color: var(--up) } .down { color: var(--down) }
* { scrollbar-color: #8888 transparent } ::-webkit-scrollbar { width: 10px; height: 10px } ::-webkit-scrollbar-thumb { background: #8888 }
)css";

// Outside the terminal the pages stand without their quotes.
constexpr const char* Script = R"js(
const terminal = window.external && external.GetAppValue ? external : null;
const all = (selector, root = document) => [...root.querySelectorAll(selector)];
const symbolOf = element => element.closest('[data-symbol]')?.dataset.symbol;
const Change = '78', Coloured = ['48', Change, '79'];

function OnSetCSS() {
    document.getElementById('colours').innerHTML = terminal.GetAppValue('CSSTYPE');
    const [red, green, blue] = getComputedStyle(document.body).backgroundColor.match(/\d+/g);
    document.body.classList.toggle('dark', +red + +green + +blue < 300);
}

function showQuotes(symbols) {
    const cells = all('[data-field]').filter(cell => symbols.includes(symbolOf(cell)));
    const fields = [...new Set([Change, ...cells.map(cell => cell.dataset.field)])];
    const answer = terminal.ReadSymbolQuoteJSON(JSON.stringify({ ReadQuote: { IDS: symbols.join(), Field: fields.join() } }));
    const quotes = answer[0] == '{' ? JSON.parse(answer) : {};
    for (const cell of cells) {
        const values = quotes[symbolOf(cell)];
        if (!values)
            continue;
        cell.textContent = values[fields.indexOf(cell.dataset.field)];
        const isColoured = Coloured.includes(cell.dataset.field) && /[1-9]/.test(values[0]), isDown = /[-▼]/.test(values[0]);
        cell.classList.toggle('up', isColoured && !isDown);
        cell.classList.toggle('down', isColoured && isDown);
    }
}

function OnSymbolQuoteChange(symbol) { showQuotes([symbol]); }

function watchQuotes() {
    const symbols = [...new Set(all('[data-symbol]').map(symbolOf))];
    terminal.SetQuoteSymbols(symbols.join());
    showQuotes(symbols);
}

function startPage() {
    terminal.SetFlag(0, 1);
    OnSetCSS();
    terminal.SetPageTitle(location.href, document.title);
    const onRow = (type, action) => addEventListener(type, event => {
        const row = event.target.closest?.('tr[data-symbol]');
        if (row && !event.target.closest('a'))
            action(symbolOf(row));
    });
    onRow('click', symbol => terminal.SetPageInfo('', symbol, ''));
    onRow('dblclick', symbol => terminal.OpenSymbolPage(symbol, '0'));
    onRow('contextmenu', symbol => terminal.ShowQuickMenu(symbol));
}
)js";

// The user's first list, which only the terminal knows.
constexpr const char* HomeScript = R"js(
const [name, symbols = ''] = terminal.GetSymbolLists().split(';')[0].split(':');
const list = document.getElementById('own'), model = all('tr[data-symbol]')[0];
list.previousSibling.textContent += name ? '：' + name : '';
for (const symbol of symbols.split(',').filter(id => id.includes('.')).slice(0, 12)) {
    const row = list.tBodies[0].appendChild(model.cloneNode(true)), link = row.querySelector('a');
    row.dataset.symbol = symbol;
    link.textContent = terminal.GetSymbolText(symbol);
    link.search = '?@symbolid=' + encodeURIComponent(symbol);
}
)js";

constexpr const char* ProfileScript = R"js(
const symbol = symbolOf(document.querySelector('.quote'));
terminal.SetPageInfo('', symbol, '');
for (const button of all('[data-action]'))
    button.onclick = () => (terminal[button.dataset.action](symbol, '0'), false);
)js";

constexpr const char* SpeedScript = R"js(
const start = performance.now();
fetch('/speedtest', { cache: 'no-store' }).then(() =>
    document.getElementById('time').textContent = Math.round(performance.now() - start) + ' 毫秒');
)js";

// Every address of this site is that of its page already.
constexpr const char* PageMap
    = "<script>function getPageJSON() { return '' } function getPageUrl() { return '' }</script>";
constexpr const char* HtmlType = "text/html; charset=utf-8";

std::string Row(const std::vector<std::string>& texts, const std::string& cell = "td")
{
    std::string html = "<tr>";
    for (auto& text : texts)
        html += "<" + cell + ">" + EscapeHtml(text) + "</" + cell + ">";
    return html + "</tr>";
}

std::string Section(const std::string& title, const std::string& rows, const std::string& attributes = {})
{
    return "<section><h2>" + EscapeHtml(title) + "</h2><table " + attributes + ">"
        + (rows.empty() ? Row({ "無資料" }) : rows) + "</table></section>";
}

std::string Live(const std::string& tag, int field, const std::string& attributes = {})
{
    return "<" + tag + " data-field=" + std::to_string(field) + " " + attributes + ">--</" + tag + ">";
}

std::string Fixed(double value, int decimals)
{
    char text[40];
    std::snprintf(text, sizeof text, "%.*f", decimals, value);
    return text;
}

std::string DateText(int date)
{
    auto digits = std::to_string(date);
    return digits.size() == 8 ? digits.insert(6, "/").insert(4, "/") : digits;
}

std::string TitleOf(const market::Symbol& symbol)
{
    return symbol.id.substr(0, symbol.id.rfind('.')) + " " + symbol.name;
}

std::string QuoteHeading()
{
    return Row({ "商品", "成交", "漲跌", "幅度", "總量" }, "th");
}

std::string QuoteRows(const market::Feed& feed, const std::vector<std::string>& ids)
{
    auto symbols = feed.Symbols();
    auto html = QuoteHeading();
    for (auto& id : ids) {
        auto number = symbols->Find(id);
        if (number == market::NoSymbol)
            continue;
        auto& symbol = symbols->At(number);
        html += "<tr data-symbol=\"" + EscapeHtml(symbol.id) + "\"><td><a href=\"/zoltweb/qov3.aspx?@symbolid="
            + UrlEncode(symbol.id) + "\">" + EscapeHtml(TitleOf(symbol)) + "</a></td>";
        for (int field : { FieldPrice, FieldChange, FieldChangeRatio, FieldVolume })
            html += Live("td", field);
        html += "</tr>";
    }
    return html;
}

std::string Markets(const market::Feed& feed)
{
    return Section("主要指數", QuoteRows(feed, { "TSE.TW", "OTC.TW", "HSI.HK" }))
        + Section("權值股", QuoteRows(feed, { "2330.TW", "2317.TW", "2888.TW", "1101.TW" }));
}

// ---- A company ----------------------------------------------------------------------------------------------------

std::string Facts(const market::Symbol& symbol)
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
    constexpr int Days = 9;
    auto bars = feed.Bars(symbol.number, { .count = Days }, feed.Now());
    auto price = [&](int units) { return Fixed(units / std::pow(10., symbol.decimals), symbol.decimals); };
    auto html = Row({ "日期", "開盤", "最高", "最低", "收盤" }, "th");
    for (auto bar = bars.rbegin(); bar != bars.rend(); ++bar)
        html += Row({ DateText(bar->date), price(bar->open), price(bar->high), price(bar->low), price(bar->close) });
    return html;
}

std::string Dividends(const market::Feed& feed, const market::Symbol& symbol)
{
    constexpr std::size_t Most = 6;
    std::string html;
    auto table = feed.DatabaseItem(symbol.number, market::ItemExDates, feed.Now());
    for (std::size_t i = 0; table && i < std::min(Most, table->rows.size()); ++i) {
        auto& row = table->rows[table->rows.size() - 1 - i];
        html += Row({ DateText(std::atoi(row[0].c_str())), row[1] });
    }
    return html;
}

std::string Headlines(const market::Feed& feed, const market::Symbol& symbol)
{
    constexpr int Days = 7;
    constexpr std::size_t Most = 8;
    auto now = feed.Now();
    auto headlines = feed.SymbolHeadlines(symbol.number, feed.TradingDate(symbol.number, now), Days, now);
    std::ranges::sort(headlines, std::greater(), [](auto& one) { return std::pair(one.date, one.time); });
    headlines.resize(std::min(Most, headlines.size()));
    std::string html;
    for (auto& headline : headlines)
        html += Row({ DateText(headline.date), headline.title });
    return html;
}

HttpReply Profile(const market::Feed& feed, const Form& query)
{
    std::string id;
    for (auto& [name, value] : query.Fields()) {
        if (auto key = Lower(name); key == "@symbolid" || key == "symbolid" || key == "symbol" || key == "b")
            id = value.substr(0, value.find('|'));
    }
    auto symbols = feed.Symbols();
    auto number = symbols->Find(id);
    if (number == market::NoSymbol)
        return SitePage("查無商品", "<p>找不到「" + EscapeHtml(id) + "」。</p>");
    auto& symbol = symbols->At(number);
    return SitePage(TitleOf(symbol),
        "<div data-symbol=\"" + EscapeHtml(symbol.id) + "\"><p class=quote>" + Live("b", FieldPrice, "class=price")
            + Live("span", FieldChange) + Live("span", FieldChangeRatio) + "<span>總量 " + Live("span", FieldVolume)
            + "</span>" + Live("span", FieldTime)
            + "<a href=# data-action=OpenSymbolPage>走勢</a><a href=# data-action=OpenSymbolChart>技術分析</a>"
              "<a href=# data-action=AddToSymbolList>加入自選</a></p><main>"
            + Section("基本資料", Facts(symbol)) + Section("近期股價", Prices(feed, symbol))
            + Section("股利", Dividends(feed, symbol), "class=text")
            + Section("相關新聞", Headlines(feed, symbol), "class=text") + "</main></div>",
        ProfileScript);
}

// ---- Who bought and sold a stock between two days -----------------------------------------------------------------

int DateOf(std::string text)
{
    std::erase(text, '-');
    return std::atoi(text.c_str());
}

HttpReply BrokersOfPeriod(const market::Feed& feed, const Form& query)
{
    constexpr int DaysRead = 1500;
    auto symbols = feed.Symbols();
    auto number = symbols->Find(query.Get("b"));
    int start = DateOf(query.Get("sD")), end = DateOf(query.Get("ed"));
    auto brokers = feed.InfoTable(market::InfoMakers);
    if (number == market::NoSymbol || !brokers)
        return SitePage("查無商品", "<p>找不到「" + EscapeHtml(query.Get("b")) + "」。</p>");
    double volume = 0;
    for (auto& bar : feed.Bars(number, { .count = DaysRead }, feed.Now()))
        volume += bar.date >= start && bar.date <= end ? bar.volume : 0;

    // Each has a share of its own in both sides of the volume.
    auto seed = market::Hash(static_cast<std::uint64_t>(number), start, end);
    auto shareOf = [&](std::size_t broker, int side) { return 0.2 + market::Unit(market::Hash(seed, broker, side)); };
    double shares[2] {};
    for (std::size_t i = 0; i < brokers->rows.size(); ++i)
        for (int side : { 0, 1 })
            shares[side] += shareOf(i, side);
    std::vector<std::pair<double, std::string>> buyers, sellers;
    for (std::size_t i = 0; i < brokers->rows.size(); ++i) {
        double bought = std::round(volume * shareOf(i, 0) / shares[0]);
        double sold = std::round(volume * shareOf(i, 1) / shares[1]);
        auto row = Row({ brokers->rows[i][1], Fixed(bought, 0), Fixed(sold, 0), Fixed(bought - sold, 0) });
        (bought > sold ? buyers : sellers).emplace_back(std::abs(bought - sold), row);
    }
    auto list = [](auto& rows) {
        std::ranges::sort(rows, std::greater());
        std::string html = Row({ "券商", "買進", "賣出", "買賣超" }, "th");
        for (auto& [difference, row] : rows)
            html += row;
        return html;
    };
    return SitePage(TitleOf(symbols->At(number)) + " 主力進出 " + DateText(start) + " - " + DateText(end),
        "<p>期間成交量 " + Fixed(volume, 0) + "</p><main>" + Section("買超", list(buyers))
            + Section("賣超", list(sellers)) + "</main>");
}

}

std::string EscapeHtml(std::string_view text)
{
    std::string escaped;
    for (char byte : text) {
        bool isMarkup = byte == '<' || byte == '>' || byte == '&' || byte == '"' || byte == '\'';
        escaped += isMarkup ? "&#" + std::to_string(byte) + ";" : std::string(1, byte);
    }
    return escaped;
}

HttpReply SitePage(const std::string& title, const std::string& body, const std::string& script)
{
    return { .body = "<!doctype html><html lang=zh-TW><title>" + EscapeHtml(title) + "</title><style>" + Style
            + "</style><body><div id=colours hidden></div><nav><a href=/zoltweb/home.html>首頁</a>"
              "<a href=/zoltweb/market.html>市場總覽</a><small>示範網站：所有資料均為虛構</small></nav><h1>"
            + EscapeHtml(title) + "</h1>" + body + "<script>" + Script + "if (terminal) { startPage(); " + script
            + "\nwatchQuotes(); }</script></html>",
        .contentType = HtmlType };
}

std::optional<HttpReply> AnswerSite(const market::Feed& feed, const HttpRequest& request)
{
    auto path = Lower(request.path);
    if (path == "/zoltweb/qov3.aspx" && Form(request.query).Get("C") == "310")
        return BrokersOfPeriod(feed, Form(request.query));
    if (path == "/zoltweb/notice.html")
        return SitePage("示範公告",
            "<p>歡迎使用示範帳號。所有報價、新聞與成交均為虛構，委託只會送到示範證券。</p>"
            "<p>勾選下方「下次不再通知我」後關閉視窗，這則公告就不會再出現。</p>");
    if (path == "/zoltweb/messages.html")
        return SitePage("歷史訊息",
            "<table class=text><tr><th>時間<th>訊息<tr><td>每日 08:45<td>開盤提醒<tr><td>每日 10:05<td>系統公告"
            "<tr><td>每日 12:30<td>盤中提醒<tr><td>每日 13:35<td>收盤通知</table>");
    if (path == "/" || path == "/zoltweb/home.html")
        return SitePage("示範證券",
            "<main>" + Markets(feed) + Section("我的自選", QuoteHeading(), "id=own") + "</main>", HomeScript);
    if (path == "/zoltweb/market.html")
        return SitePage("市場總覽", "<main>" + Markets(feed) + "</main>");
    if (path == "/zoltweb/qov3.aspx" || path == "/zoltweb/company.html" || path == "/zoltweb/info.html")
        return Profile(feed, Form(request.query));
    if (path == "/zoltweb/logout.html")
        return SitePage("尚未登入", "<p>登入後即可查看即時報價與個股資料。</p>");
    if (path == "/speedtest")
        return SitePage("連線速度測試", "<p>網站回應時間：<b id=time>--</b></p>", SpeedScript);
    if (path == "/z/xz/pagemapjsonwv.xfqhtm")
        return HttpReply { .body = PageMap, .contentType = HtmlType };
    if (path == "/vandrel_zolt_aspx/wvwebinstallv2.aspx")
        return HttpReply { .body = "<Result><Modules/></Result>" };
    if (auto page = AnswerHelp(path))
        return page;
    return AnswerWarrants(feed, path);
}

}
