/*
 * Decides which headlines belong in a window. The caller marks providers and categories, adds
 * symbols and switches filters on; Accepts then lets an item through that passes every filter in
 * use, and within the provider, category and symbol filters a single match is enough.
 */
#include "news/model/NewsCriteria.h"

#include "services/StockMgr.h"

#include <cstring>

constexpr int RelationOfNews = 5;

namespace {

// Records whose code isn't listed lose an earlier selection; codes that no record has are ignored.
template <class Records> bool Select(Records& records, const std::vector<CString>& codes)
{
    bool hasAny = false;
    for (auto& record : records) {
        record.isSelected = std::ranges::find(codes, CString(record.code)) != codes.end();
        hasAny |= record.isSelected;
    }
    return hasAny;
}

bool ContainsAny(const std::set<CString>& wanted, const std::vector<CString>& codes)
{
    return std::ranges::any_of(codes, [&](auto& code) { return wanted.contains(code); });
}

}

bool CNewsCriteria::SelectProviders(const std::vector<CString>& codes)
{
    return Select(providers, codes);
}

void CNewsCriteria::SelectCategories(const std::vector<CString>& codes)
{
    Select(categories, codes);
}

void CNewsCriteria::AddSymbols(const std::vector<CString>& ids)
{
    for (auto& id : ids) {
        symbols.insert(id);
        CStringArray related;
        if (GetSymbolHub() && GetSymbolHub()->GetRelatedSymbolIDs(id, RelationOfNews, &related))
            symbols.insert(related.begin(), related.end());
    }
}

bool CNewsCriteria::IsInDateRange(const CNewsItem& item) const
{
    // Both ends have to be given; with one of them empty the range isn't checked.
    if (!FilterDate || firstDate.IsEmpty() || lastDate.IsEmpty())
        return true;
    CString date = item.record.Date;
    // Text of the form yyyymmdd sorts as the dates do, and both ends count as inside.
    return firstDate <= date && date <= lastDate;
}

bool CNewsCriteria::Accepts(const CNewsItem& item) const
{
    auto isFrom = [&](auto& provider) {
        return provider.isSelected && std::strcmp(provider.code, item.record.ProviderID) == 0;
    };
    auto isOf = [&](auto& category) {
        return category.isSelected && std::ranges::find(item.categories, category.code) != item.categories.end();
    };
    // A provider, category or symbol filter that is on with nothing chosen lets nothing through.
    return (!FilterFlag || item.flag) && (!FilterProvider || std::ranges::any_of(providers, isFrom))
        && (!FilterCat || std::ranges::any_of(categories, isOf))
        && (!FilterSymbol || ContainsAny(symbols, item.symbols)) && IsInDateRange(item);
}
