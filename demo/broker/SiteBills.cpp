/*
 * Serves one form in two variants, in which the user sets a range of days, kinds of bills and
 * kinds of deals. The markup and the script are shared; a constant put before the script tells it
 * which variant it runs in. The script fills the form from what the terminal has stored and hands
 * the whole choice back at every change.
 */
#include "demo/broker/SiteBills.h"

namespace broker {

namespace {

constexpr const char* Choice = R"html(
<style>nav, h1 { display: none } body { margin: 8px } form > div { margin: .35em 0 } b { display: inline-block; width: 5em }
input[type=number] { width: 4.5em; font: inherit } label { margin-right: 1.2em }</style>
<form><div><b>資料日期</b><span id=date>--/--/--</span></div>
<div><b>天期</b><input type=number name=least min=1 max=365> 至 <input type=number name=most min=1 max=365> 天</div>
<div id=kinds><b>票券類別</b></div><div id=deals><b>交易類別</b></div></form>
)html";

// The first number of the terms is the page's own; the last of the deals says whether trades that were cancelled are
// left out.
constexpr const char* ChoiceScript = R"js(
const form = document.forms[0];
const addBoxes = (place, names) => names.forEach((name, index) => {
    const label = document.getElementById(place).appendChild(document.createElement('label'));
    const box = label.appendChild(document.createElement('input'));
    Object.assign(box, { type: 'checkbox', name: place, value: index + 1 });
    label.append(name);
});
addBoxes('kinds', ['CP1', 'CP2', 'BA', 'NCD', 'ABCP'].slice(0, isDetail ? 5 : 4));
addBoxes('deals', ['賣斷', 'RP賣出']);
const read = isDetail ? 'GetQueryRangeDetail' : 'GetQueryRange';
const [terms, kinds, deals] = (terminal[read]('', '', '') || '10,1,180-1,2,3,4,5-1,2,1').split('-').map(part => part.split(','));
[, form.least.value, form.most.value] = terms;
const chosenDeals = isDetail ? deals.slice(0, -1) : deals;
for (const box of document.querySelectorAll('[type=checkbox]'))
    box.checked = (box.name == 'kinds' ? kinds : chosenDeals).includes(box.value);
const chosen = name => [...document.querySelectorAll(`[name=${name}]:checked`)].map(box => box.value);
form.onchange = () => {
    const picked = chosen('deals');
    const range = ['10', form.least.value, form.most.value].join();
    terminal[isDetail ? 'SetQueryRangeDetail' : 'SetQueryRange'](
        range, chosen('kinds').join(), isDetail && picked.length ? picked.join() + ',1' : picked.join());
};
window.chgTradeDateChange = date => document.getElementById('date').textContent = date;
)js";

}

// The stored choice has three parts joined by dashes. From the fallback "10,1,180-1,2,3,4,5-1,2,1"
// the script takes 1 to 180 days, ticks the kinds 1 to 5 and the deals 1 and 2; page 12 first
// drops the last 1 of the deals and adds it again when it stores them.
std::optional<HttpReply> AnswerBills(const std::string& path, const Form& query)
{
    auto page = query.Get("c");
    if (path != "/zoltweb/qov1.aspx" || (page != "10" && page != "12"))
        return {};
    // The constant must come first, as the script reads isDetail while it builds the boxes.
    return SitePage(
        "票券市場", Choice, "const isDetail = " + std::string(page == "12" ? "true" : "false") + ";" + ChoiceScript);
}

}
