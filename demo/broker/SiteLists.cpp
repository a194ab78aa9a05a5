/*
 * Answers the site's pages that list symbols: warrants, futures and peers of a symbol, the members
 * of a group, and also notices and a strategy store. AnswerLists chooses by path. The three pages
 * about a symbol share ShowRelated, which reads the symbols from the query and calls the search
 * function it was given. The data comes from the feed at each request, and nothing is kept between
 * requests.
 */
#include "demo/broker/SiteLists.h"

#include "libs/market/DataSets.h"
#include "libs/market/Feed.h"

#include <algorithm>

namespace broker {

namespace {

using Symbols = std::vector<std::string>;

// The terminal gives one symbol, or several in one of two forms: "2330.TW,2317.TW" and "2330,TW,2317,TW".
Symbols ReadSymbols(const market::Feed& feed, const Form& query)
{
    auto table = feed.Symbols();
    auto parts = Split(query.Get("symbol"), ',');
    Symbols symbols;
    // Each part is tried alone and then joined to the next by a dot. For "2330,TW" the first part
    // is unknown but "2330.TW" is found; "TW" then gets its own turn and drops out if no symbol
    // matches. Unknown parts vanish without a message.
    for (std::size_t i = 0; i < parts.size(); ++i) {
        auto whole = i + 1 < parts.size() ? parts[i] + "." + parts[i + 1] : std::string();
        if (table->Find(parts[i]) != market::NoSymbol)
            symbols.push_back(parts[i]);
        else if (!whole.empty() && table->Find(whole) != market::NoSymbol)
            symbols.push_back(whole);
    }
    return symbols;
}

// Searches only the exchange of the underlying. The underlying must be a known symbol, which
// ReadSymbols has made sure of.
Symbols FindWarrants(const market::Feed& feed, const std::string& underlying)
{
    constexpr int Warrant = 2;
    auto table = feed.Symbols();
    Symbols warrants;
    for (auto number : table->OfExchange(table->At(table->Find(underlying)).exchange)) {
        auto& symbol = table->At(number);
        if (symbol.right && symbol.subType == Warrant && symbol.spotId == underlying)
            warrants.push_back(symbol.id);
    }
    return warrants;
}

Symbols FindFutures(const market::Feed& feed, const std::string& underlying)
{
    constexpr std::size_t List = 2;
    // The first row holds all the futures in one column, separated by commas. A missing item or
    // one without rows gives an empty list.
    auto item = feed.DatabaseItem(feed.Symbols()->Find(underlying), market::ItemRelatedFutures, feed.Now());
    return item && !item->rows.empty() ? Split(item->rows.front()[List], ',') : Symbols();
}

// Its industry.
Symbols FindPeers(const market::Feed& feed, const std::string& symbol)
{
    constexpr int MarketGroups = 1;
    for (auto& market : *feed.Groups(MarketGroups)) {
        for (auto& industry : market.groups) {
            // Groups of other markets are passed over even if they contain the symbol. The first
            // industry that has it is returned whole, the symbol itself included.
            bool isOfStocks = market.id == "G00020" || market.id == "G00030";
            if (isOfStocks && std::ranges::count(industry.symbols, symbol))
                return industry.symbols;
        }
    }
    return {};
}

HttpReply ShowRelated(const market::Feed& feed, const Form& query, const std::string& title,
    Symbols (*find)(const market::Feed&, const std::string&))
{
    auto symbols = ReadSymbols(feed, query);
    // Also reached when symbols were given but none is known. Beyond this point there is at least
    // one, so front() is valid.
    if (symbols.empty())
        return SitePage(title, "<p>請先由報價或首頁選擇標的商品。</p>");
    // Of one underlying; several are the answer already.
    auto related = symbols.size() == 1 ? find(feed, symbols.front()) : symbols;
    auto table = feed.Symbols();
    // One symbol heads the page with its own title, several with the title of the page.
    auto heading = symbols.size() == 1 ? TitleOf(table->At(table->Find(symbols.front()))) : title;
    if (related.empty())
        return SitePage(title, "<p>" + EscapeHtml(heading) + " 目前沒有" + title + "。</p>");
    return SitePage(title, "<main>" + Section(heading, QuoteRows(feed, related)) + "</main>");
}

// Searches depth first, a group before its inner ones, so of equal ids the first in this order
// wins. The result points into the given groups and is valid only as long as they are.
const market::Group* FindGroup(const std::vector<market::Group>& groups, const std::string& id)
{
    for (auto& group : groups) {
        if (group.id == id)
            return &group;
        if (auto* inner = FindGroup(group.groups, id))
            return inner;
    }
    return nullptr;
}

HttpReply ShowGroup(const market::Feed& feed, const Form& query)
{
    constexpr int GroupKinds[] = { 1, 2, 5 };
    for (int kind : GroupKinds) {
        // Kept in a variable because the pointers found below lead into it.
        auto groups = feed.Groups(kind);
        auto* group = FindGroup(*groups, query.Get("group"));
        // The parameter "name" is compared with ids too, and only inside the group already found.
        // If nothing matches there, the outer group is shown.
        auto* inner = group ? FindGroup(group->groups, query.Get("name")) : nullptr;
        // A group without symbols of its own doesn't end the search; the next kind is tried.
        if (auto* found = inner ? inner : group; found && !found->symbols.empty())
            return SitePage(found->name, "<main>" + Section("成分股", QuoteRows(feed, found->symbols)) + "</main>");
    }
    return SitePage("類股", "<p>找不到這個類股。請由個股的類股列重新選擇。</p>");
}

HttpReply ShowNotices(const market::Feed& feed)
{
    // The notices bear the trading date of the exchange, not the date of the calendar.
    auto today = DateText(feed.TradingDate(feed.Symbols()->Find("TSE.TW"), feed.Now()));
    return SitePage("公告",
        "<main>"
            + Section("最新公告",
                Row({ today, "示範環境的行情、帳戶與成交均為虛構，請勿作為投資依據。" })
                    + Row({ today, "集中市場交易時間為 9:00 至 13:30，盤後定價交易為 14:00 至 14:30。" })
                    + Row({ today, "下單前請先確認委託內容；委託送出後，請以回報列的狀態為準。" }),
                "class=text")
            + "</main>");
}

std::optional<HttpReply> AnswerStore(const market::Feed& feed, const std::string& path)
{
    constexpr int AlertGroups = 12;
    // Has to come before the test of the prefix, which this path would pass too. All other paths
    // below "/store/" get the same page of strategies.
    if (path == "/store/token")
        return HttpReply { .body
            = R"({"Success":true,"Result":{"token":"demonstration","home":"/store/home","logout":"/store/home"}})",
            .contentType = "application/json" };
    if (!path.starts_with("/store/"))
        return {};
    std::string strategies;
    for (auto& group : *feed.Groups(AlertGroups))
        for (auto& strategy : group.groups)
            strategies += Row({ group.name, strategy.name });
    return SitePage("雲端策略中心", "<main>" + Section("示範策略", strategies, "class=text") + "</main>");
}

}

std::optional<HttpReply> AnswerLists(const market::Feed& feed, const std::string& path, const Form& query)
{
    if (path == "/zoltweb/warrants.html" || path == "/zoltweb/browser.html")
        return ShowRelated(feed, query, "相關權證", FindWarrants);
    if (path == "/zoltweb/futures.html")
        return ShowRelated(feed, query, "相關期貨", FindFutures);
    if (path == "/zoltweb/industry.html")
        return ShowRelated(feed, query, "同業股票", FindPeers);
    if (path == "/zoltweb/group.html")
        return ShowGroup(feed, query);
    if (path == "/zoltweb/popup.html")
        return ShowNotices(feed);
    // Comes last, as its null also tells the caller that the path belongs to none of these pages.
    return AnswerStore(feed, path);
}

}
