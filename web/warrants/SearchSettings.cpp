/*
 * Reads the search items of a page rule, and keeps the filters of several search pages in one
 * string. Reading and writing find an entry by the same start, the query of the address with a "?"
 * behind it.
 */
#include "web/warrants/SearchSettings.h"

#include "util/TextLists.h"

#include <algorithm>

namespace {

CString GetEntryStart(const CString& address)
{
    // "page?x=1" gives "x=1?", and an address without a query gives "?".
    int question = address.Find('?');
    return (question < 0 ? CString() : address.Mid(question + 1)) + "?";
}

}

std::vector<SearchItem> ReadSearchItems(const CString& text)
{
    enum { CustomKind = 0, StatisticsKind = 2 };
    std::vector<SearchItem> items;
    for (auto& part : SplitText(text, ',')) {
        int separator = part.Find('_'), kind = std::atoi(part);
        SearchItem item { kind == CustomKind ? CustomSearchItem : StatisticsItem, part.Mid(separator + 1) };
        if (separator < 0)
            continue;
        // Without this macro the item stands for the user's own warrants, whatever its kind.
        if (item.address.Find("[ZOLT.HTMLSERVER]") < 0)
            item = { OwnWarrantsItem, {} };
        else if (kind != CustomKind && kind != StatisticsKind)
            continue;
        // A later item replaces one with the same id, so ids stay unique.
        if (auto known = std::ranges::find(items, item.id, &SearchItem::id); known != items.end())
            *known = item;
        else
            items.push_back(item);
    }
    return items;
}

CString GetSearchFilter(const CString& filters, const CString& address)
{
    auto start = GetEntryStart(address);
    CString filter;
    for (auto& entry : SplitText(filters, ';')) {
        if (entry.Find(start) == 0)
            filter = entry.Mid(start.GetLength());
    }
    return filter;
}

// A filter that holds the separator would write into the entries of other pages.
CString SetSearchFilter(const CString& filters, const CString& address, const CString& filter)
{
    // An empty filter also leaves the stored one in place.
    if (filter.IsEmpty() || filter.Find(';') >= 0)
        return filters;
    auto start = GetEntryStart(address);
    CString others;
    for (auto& entry : SplitText(filters, ';')) {
        if (entry.Find(start) != 0)
            others += entry + ";";
    }
    // The new entry goes to the end: "a?1;b?2" with 3 for "a" becomes "b?2;a?3".
    return others + start + filter;
}
