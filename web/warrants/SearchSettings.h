#pragma once

#include "platform/text/string.h"

#include <vector>

enum SearchItemId : int { CustomSearchItem = 25220, OwnWarrantsItem = 25221, StatisticsItem = 25225 };

struct SearchItem {
    int id = 0;
    CString address; // empty for the user's own warrants
    bool operator==(const SearchItem&) const = default;
};

// Of a page rule: "kind_address,kind_address".
std::vector<SearchItem> ReadSearchItems(const CString& text);

// Each search page keeps one filter in "query?filter;query?filter", under the query of its address.
CString GetSearchFilter(const CString& filters, const CString& address);
CString SetSearchFilter(const CString& filters, const CString& address, const CString& filter);
