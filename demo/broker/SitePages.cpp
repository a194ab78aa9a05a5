#include "demo/broker/SitePages.h"

#include "demo/broker/SiteBills.h"
#include "demo/broker/SiteHelp.h"
#include "demo/broker/SiteLists.h"
#include "demo/broker/SiteNotices.h"
#include "demo/broker/SiteProfile.h"
#include "demo/broker/SiteWarrants.h"
#include "demo/broker/Text.h"
#include "libs/market/Feed.h"
#include "libs/market/Fields.h"

namespace broker {

namespace {

using enum market::Field;

constexpr const char* Style = R"css(
:root { color-scheme: light dark }
body { font-family: "Noto Sans CJK TC", sans-serif; --up: #e02020; --down: #108a30 }
body.dark { --up: #ff5050; --down: #30d060 }
nav { display: flex; flex-wrap: wrap; gap: 0 1.2em; border-bottom: 1px solid #8886; padding-bottom: 4px }
nav small { margin-left: auto; opacity: .7 }
a { text-decoration: none } a:hover { text-decoration: underline }
h1 { margin: .5em 0 .3em } h2 { font-size: 1em; margin: 0 0 .2em; padding: 1px 8px; background: #8883 }
main { display: grid; grid-template-columns: repeat(auto-fit, minmax(min(28em, 100%), 1fr)); gap: 1em 1.5em; align-items: start }
table { width: 100%; font-variant-numeric: tabular-nums } tr { border-bottom: 1px solid #8883 }
th { font-weight: normal; opacity: .7 } td, th { text-align: right; white-space: nowrap }
td:first-child, th:first-child, .text td, .text th { text-align: left } .text td:last-child { white-space: normal }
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
const Change = '78', Colored = ['48', Change, '79'], Volume = '52', SharesInLot = '128';

function setDark(isDark) {
    document.documentElement.style.colorScheme = isDark ? 'dark' : 'light';
    document.body.classList.toggle('dark', isDark);
}

function OnSetCSS() {
    document.getElementById('colors').innerHTML = terminal.GetAppValue('CSSTYPE');
    const [red, green, blue, alpha = 1] = getComputedStyle(document.body).backgroundColor.match(/[\d.]+/g);
    setDark(+alpha ? +red + +green + +blue < 300 : matchMedia('(prefers-color-scheme: dark)').matches);
}

function showQuotes(symbols) {
    const cells = all('[data-field]').filter(cell => symbols.includes(symbolOf(cell)));
    const fields = [...new Set([Change, SharesInLot, ...cells.map(cell => cell.dataset.field)])];
    const answer = terminal.ReadSymbolQuoteJSON(JSON.stringify({ ReadQuote: { IDS: symbols.join(), Field: fields.join() } }));
    const quotes = answer[0] == '{' ? JSON.parse(answer) : {};
    for (const cell of cells) {
        const values = quotes[symbolOf(cell)];
        if (!values)
            continue;
        const text = values[fields.indexOf(cell.dataset.field)];
        const countsShares = cell.dataset.field == Volume && !/\.T[WEF]$/.test(symbolOf(cell)); // abroad, as the terminal's lists do
        cell.textContent = countsShares && +text ? text * values[1] : text;
        const isColored = Colored.includes(cell.dataset.field) && /[1-9]/.test(values[0]), isDown = /[-▼]/.test(values[0]);
        cell.classList.toggle('up', isColored && !isDown);
        cell.classList.toggle('down', isColored && isDown);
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

constexpr const char* SpeedScript = R"js(
const start = performance.now();
fetch('/speedtest', { cache: 'no-store' }).then(() =>
    document.getElementById('time').textContent = Math.round(performance.now() - start) + ' 毫秒');
)js";

// Every address of this site is that of its page already.
constexpr const char* PageMap
    = "<script>function getPageJSON() { return '' } function getPageUrl() { return '' }</script>";
constexpr const char* HtmlType = "text/html; charset=utf-8";

std::string Markets(const market::Feed& feed)
{
    return Section("主要指數", QuoteRows(feed, { "TSE.TW", "OTC.TW", "HSI.HK" }))
        + Section("權值股", QuoteRows(feed, { "2330.TW", "2317.TW", "2888.TW", "1101.TW" }));
}

}

std::string Row(const std::vector<std::string>& texts, const std::string& cell)
{
    std::string html = "<tr>";
    for (auto& text : texts)
        html += "<" + cell + ">" + EscapeHtml(text) + "</" + cell + ">";
    return html + "</tr>";
}

std::string Section(const std::string& title, const std::string& rows, const std::string& attributes)
{
    return "<section><h2>" + EscapeHtml(title) + "</h2><table " + attributes + ">"
        + (rows.empty() ? Row({ "無資料" }) : rows) + "</table></section>";
}

std::string Live(const std::string& tag, int field, const std::string& attributes)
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
            + "</style><body><div id=colors hidden></div><nav><a href=/zoltweb/home.html>首頁</a>"
              "<a href=/zoltweb/market.html>市場總覽</a>"
              "<a href=/zoltweb/popup.html>公告</a><a href=/zoltweb/help/index.html>操作說明</a>"
              "<small>示範網站：所有資料均為虛構</small></nav><h1>"
            + EscapeHtml(title) + "</h1>" + body + "<script>" + Script + "if (terminal) { startPage(); " + script
            + "\nwatchQuotes(); } else setDark(matchMedia('(prefers-color-scheme: dark)').matches)</script></html>",
        .contentType = HtmlType };
}

std::optional<HttpReply> AnswerSite(const market::Feed& feed, const HttpRequest& request)
{
    auto path = Lower(request.path);
    if (path == "/" || path == "/zoltweb/home.html")
        return SitePage("示範證券",
            "<main>" + Markets(feed) + Section("我的自選", QuoteHeading(), "id=own") + "</main>", HomeScript);
    if (path == "/zoltweb/market.html")
        return SitePage("市場總覽", "<main>" + Markets(feed) + "</main>");
    if (path == "/zoltweb/logout.html")
        return SitePage("尚未登入", "<p>登入後即可查看即時報價與個股資料。</p>");
    if (path == "/speedtest")
        return SitePage("連線速度測試", "<p>網站回應時間：<b id=time>--</b></p>", SpeedScript);
    if (path == "/z/xz/pagemapjsonwv.xfqhtm")
        return HttpReply { .body = PageMap, .contentType = HtmlType };
    if (path == "/vandrel_zolt_aspx/wvwebinstallv2.aspx")
        return HttpReply { .body = "<Result><Modules/></Result>" };
    const Form query(request.query);
    for (auto answer : { AnswerNotices, AnswerProfile, AnswerLists }) {
        if (auto page = answer(feed, path, query))
            return page;
    }
    for (auto& page : { AnswerHelp(path), AnswerWarrants(feed, path), AnswerBills(path, query) }) {
        if (page)
            return page;
    }
    if (!path.starts_with("/zoltweb/"))
        return {};
    auto missing = SitePage("找不到網頁", "<p>示範網站沒有這個網頁。請由上方的連結繼續。</p>");
    missing.status = 404;
    return missing;
}

}
