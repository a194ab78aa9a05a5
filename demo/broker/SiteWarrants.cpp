#include "demo/broker/SiteWarrants.h"

#include "libs/market/Feed.h"
#include "libs/market/SymbolTypes.h"

#include <chrono>
#include <map>

namespace broker {

namespace {

constexpr const char* FormPage = R"html(
<style>nav a, h1 { display: none } label { display: block; margin: .7em 0 } select { display: block; width: 100%; font: inherit }</style>
<form><label>標的<select name=spot><option value="">全部</select></label>
<label>類別<select name=right><option value="">全部<option value=C>認購<option value=P>認售<option value=U>牛證<option value=B>熊證</select></label>
<label>剩餘天數<select name=days><option value=0>不限<option value=30>30 天以上<option value=90>90 天以上<option value=180>180 天以上</select></label>
</form><p id=count></p>
)html";

constexpr const char* SearchScript = R"js(
const form = document.forms[0];
for (const [id, name] of spots)
    form.spot.add(new Option(name, id));
for (const [name, value] of new URLSearchParams(terminal.GetPaneValue('WarrantSearch')))
    form[name].value = value;
(form.onchange = () => {
    const found = warrants.filter(([, spot, right, days]) =>
        [spot, ''].includes(form.spot.value) && [right, ''].includes(form.right.value) && days >= form.days.value);
    document.getElementById('count').textContent = '符合條件：' + found.length + ' 檔';
    terminal.SetPaneValue('WarrantSearch', new URLSearchParams(new FormData(form)).toString());
    terminal.OnPageHook(found.map(([id]) => id).join());
})();
)js";

constexpr const char* Statistics = "<style>nav a, h1 { display: none } td { cursor: default }</style>"
                                   "<table><tr><th>標的<th>認購<th>認售</table>";

constexpr const char* StatisticsScript = R"js(
for (const [id, name] of spots) {
    const own = warrants.filter(([, spot]) => spot == id), row = document.querySelector('table').insertRow();
    const calls = own.filter(([, , right]) => 'CU'.includes(right)).length;
    for (const text of [name, calls, own.length - calls])
        row.insertCell().textContent = text;
    row.onclick = () => terminal.OnPageHook(own.map(([id]) => id).join());
}
document.querySelector('table').rows[1]?.click();
)js";

std::chrono::sys_days ToDay(int date)
{
    return std::chrono::year(date / 10000) / (date / 100 % 100) / (date % 100);
}

// As script: `warrants` of id, underlying, right and days left; `spots` of id and name.
std::string ListWarrants(const market::Feed& feed)
{
    auto symbols = feed.Symbols();
    auto quoted = [](const std::string& text) { return "'" + EscapeHtml(text) + "',"; };
    std::string warrants, spots;
    std::map<std::string, market::SymbolNo> underlyings;
    for (auto number : symbols->OfExchange(symbols->At(symbols->Find("TSE.TW")).exchange)) {
        auto& symbol = symbols->At(number);
        if (symbol.type != market::TypeStock || symbol.subType != market::SubTypeWarrant
            || symbols->Find(symbol.spotId) == market::NoSymbol)
            continue;
        auto left = ToDay(symbol.expiry) - ToDay(feed.TradingDate(number, feed.Now()));
        warrants += "[" + quoted(symbol.id) + quoted(symbol.spotId) + quoted({ symbol.right })
            + std::to_string(left.count()) + "],";
        underlyings[symbol.spotId] = symbols->Find(symbol.spotId);
    }
    for (auto& [id, number] : underlyings)
        spots += "[" + quoted(id) + quoted(id.substr(0, id.find('.')) + " " + symbols->At(number).name) + "],";
    return "const warrants = [" + warrants + "], spots = [" + spots + "];";
}

}

std::optional<HttpReply> AnswerWarrants(const market::Feed& feed, const std::string& path)
{
    if (path == "/zoltweb/warrants/search.html")
        return SitePage("自訂條件", FormPage, ListWarrants(feed) + SearchScript);
    if (path == "/zoltweb/warrants/statistics.html")
        return SitePage("市場統計", Statistics, ListWarrants(feed) + StatisticsScript);
    return {};
}

}
