/*
 * Serves HTML pages of symbols straight from the market feed, and announces a requested page with
 * a notification.
 */
#include "libs/quotes/RwProxy.h"

#include "libs/quotes/RwFeed.h"
#include "platform/text/mbcs.h"

using namespace rw;

namespace {

// Gives nothing for an unknown symbol or a null page name; a null id is looked up as an empty one.
std::optional<std::string> ReadHtml(const char* id, const char* page)
{
    auto symbol = Feed().Symbols()->Find(id ? id : "");
    return symbol == market::NoSymbol || !page ? std::nullopt : Feed().HtmlData(symbol, page, Feed().Now());
}

}

int RwAddHtmlData(const char* key1, const char* key2, const char* key3)
{
    if (!ReadHtml(key1, key2))
        return 0;
    RwHtmlDataChange change {};
    CopyFixed(change.k1, key1);
    CopyFixed(change.k2, key2);
    CopyFixed(change.k3, key3 ? key3 : "");
    // Only the keys travel with the notification; the page's text is fetched separately, through
    // RwGetHtmlData.
    DataService::Get().Post(RWS_HtmlDataChange, &change, sizeof change);
    return 1;
}

// Pages are made when they are asked for, so there is nothing to give up.
int RwRemoveHtmlData(const char* key1, const char* key2, const char*)
{
    return ReadHtml(key1, key2).has_value();
}
void RwClearHtmlData(const char*, const char*, const char*) { }

std::optional<std::string> RwGetHtmlData(const char* key1, const char* key2, const char*, const char*)
{
    return ReadHtml(key1, key2);
}
