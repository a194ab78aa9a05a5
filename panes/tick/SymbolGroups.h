#pragma once

#include "libs/market/rwtypes.h"
#include "platform/text/string.h"

#include <span>
#include <vector>

class CStockKey;

// An industry, concept or other group with those of its sub-groups that a symbol belongs to.
struct SymbolGroup {
    struct SubGroup {
        CString code, name;
    };

    CString code;
    std::vector<SubGroup> subGroups; // never empty
};

// Those that are shown for symbols of that exchange, in their order. Some sub-groups stand as groups of their own.
std::vector<SymbolGroup> ArrangeSymbolGroups(int exchange, std::span<const GroupInfo> records);
std::vector<SymbolGroup> FindSymbolGroups(const CStockKey& key);
