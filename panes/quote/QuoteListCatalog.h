#pragma once

#include "libs/symbols/ListID.h"

#include <optional>
#include <vector>

class CQOSymbolListMgr;

// A family of lists that a pane may switch between: all of the user's, all holdings, or the lists of one group.
struct QuoteCategory {
    int type = ListUser;
    CString group;

    static QuoteCategory Of(const CListID& list);
    bool IsWholeType() const { return type == ListUser || type == ListHolding; }
    bool Holds(const CListID& list) const;
};

struct QuoteListChoice {
    CListID id;
    CString name;

    bool operator==(const QuoteListChoice&) const = default;
};

// None while the category has no lists.
std::optional<CString> GetCategoryName(const CQOSymbolListMgr& lists, const QuoteCategory& category);
std::vector<QuoteListChoice> GetListsOfCategory(const CQOSymbolListMgr& lists, const QuoteCategory& category);

// Whether a pane that shows `current` takes `offered`.
bool IsListChange(const CListID& current, const CListID& offered, bool isGroupLocked);
