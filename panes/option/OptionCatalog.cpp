/*
 * Reads the option catalogue from the symbol hub and fits stored places to it. Markets are
 * filtered by what the user is authorised for, then groups and items are fetched level by level,
 * and nothing is cached, so each call sees the hub's present state. Without a hub the lookups come
 * back empty. NormalizeGroupInfo ties the steps together: it parses a stored place, finds its
 * market and group again, and then settles on an item.
 */
#include "panes/option/OptionCatalog.h"

#include "services/StockMgr.h"

#include <algorithm>

namespace {

constexpr int MarketKeyColumn = 1, GroupColumn = 2, NameColumn = 3;

std::vector<CatalogEntry> Pair(const CStringArray& texts, const CStringArray& keys)
{
    std::vector<CatalogEntry> entries;
    // The hub fills two parallel arrays; stopping at the shorter one keeps the index valid in
    // both.
    for (int i = 0; i < std::min(texts.GetSize(), keys.GetSize()); ++i)
        entries.push_back({ texts[i], keys[i] });
    return entries;
}

bool IsMarketShown(const CatalogEntry& market)
{
    // Either the key or the text may carry the authorisation. Both start at 0, so an answer left
    // unset counts as no.
    int byKey = 0, byText = 0;
    GetSymbolHub()->IsExchAuthorized(market.key, &byKey);
    GetSymbolHub()->IsExchAuthorized(market.text, &byText);
    return byKey || byText;
}

// Points into the vector passed in, so it is valid only as long as that lives.
const CString* FindGroup(const std::vector<CString>& groups, const CString& name)
{
    auto found = std::ranges::find_if(groups, [&](auto& group) { return group.CompareNoCase(name) == 0; });
    return found == groups.end() ? nullptr : &*found;
}

// The first group of that market, or else of any, that has one.
std::optional<CatalogPlace> GetFirstGroup(const std::vector<CatalogEntry>& markets, const CString& preferred)
{
    std::optional<CatalogPlace> first;
    for (auto& market : markets) {
        auto groups = GetCatalogGroups(market.key);
        // The first market with groups is held as a fallback until the preferred one turns up:
        // with A and B both filled and B preferred, A is taken and then replaced.
        if (!groups.empty() && (!first || market.key.CompareNoCase(preferred) == 0))
            first = CatalogPlace { market.key, groups.front(), {} };
    }
    return first;
}

}

std::optional<CatalogPlace> CatalogPlace::Parse(const CString& text)
{
    int first = text.Find(','), last = text.ReverseFind(',');
    // Rejects an empty part. Further commas stay in the group: "A,B,C,D" gives A, "B,C" and D.
    if (first <= 0 || last <= first + 1 || last + 1 == text.GetLength())
        return {};
    return CatalogPlace { text.Left(first), text.Mid(first + 1, last - first - 1), text.Mid(last + 1) };
}

std::vector<CatalogEntry> GetCatalogMarkets()
{
    if (!GetSymbolHub())
        return {};
    CStringArray texts, keys;
    GetSymbolHub()->GetCatalogLevels(texts, keys);
    auto markets = Pair(texts, keys);
    std::erase_if(markets, [](auto& market) { return !IsMarketShown(market); });
    return markets;
}

std::vector<CString> GetCatalogGroups(const CString& market)
{
    CStringArray groups;
    if (GetSymbolHub())
        GetSymbolHub()->GetCatalogChildren(market, groups);
    return { groups.begin(), groups.end() };
}

std::vector<CatalogEntry> GetCatalogItems(const CString& market, const CString& group)
{
    CStringArray texts, keys;
    if (GetSymbolHub())
        GetSymbolHub()->GetCatalogItems(market, group, texts, keys);
    return Pair(texts, keys);
}

CString GetDefaultGroupInfo()
{
    auto place = GetFirstGroup(GetCatalogMarkets(), {});
    auto items = place ? GetCatalogItems(place->market, place->group) : std::vector<CatalogEntry>();
    if (items.empty())
        return {};
    place->item = items.front().key;
    return place->Format();
}

CString NormalizeGroupInfo(const CString& text)
{
    if (text.IsEmpty())
        return {};
    auto stored = CatalogPlace::Parse(text);
    // Text that can't be parsed is replaced by the default place, unlike a place that merely can't
    // be looked up.
    if (!stored)
        return GetDefaultGroupInfo();
    auto markets = GetCatalogMarkets();
    // Keeps the stored text when no market has a group, so an empty catalogue doesn't wipe the
    // setting.
    auto place = GetFirstGroup(markets, stored->market);
    if (!place)
        return text;
    // Groups move between markets.
    for (auto& market : markets) {
        // Must be a named local, because FindGroup returns a pointer into it.
        auto groups = GetCatalogGroups(market.key);
        if (auto* group = FindGroup(groups, stored->group))
            *place = { market.key, *group, {} };
    }
    auto items = GetCatalogItems(place->market, place->group);
    if (items.empty())
        return text;
    auto item = std::ranges::find_if(items, [&](auto& i) { return i.key.CompareNoCase(stored->item) == 0; });
    // The catalogue's spelling of the key replaces the stored one, which may differ in case.
    place->item = item == items.end() ? items.front().key : item->key;
    return place->Format();
}

std::optional<CatalogPlace> FindCatalogPlace(const CString& product)
{
    CStringArray row;
    if (!GetSymbolHub() || !GetSymbolHub()->FindCatalogRow(product, &row))
        return {};
    return CatalogPlace { row[MarketKeyColumn], row[GroupColumn], product };
}

CString GetCatalogItemName(const CString& product)
{
    CStringArray row;
    return GetSymbolHub() && GetSymbolHub()->FindCatalogRow(product, &row) ? row[NameColumn] : CString();
}
