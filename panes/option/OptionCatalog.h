#pragma once

#include "platform/text/string.h"

#include <optional>
#include <vector>

// The option products of the catalogue: markets, groups and items. Only markets that the user may see count.

struct CatalogEntry {
    CString text;
    CString key;
    bool operator==(const CatalogEntry&) const = default;
};

// Where a product stands, as the settings keep it: "<market key>,<group>,<item key>".
struct CatalogPlace {
    static std::optional<CatalogPlace> Parse(const CString& text); // none unless there are three parts
    CString Format() const { return market + "," + group + "," + item; }

    CString market;
    CString group;
    CString item;
};

std::vector<CatalogEntry> GetCatalogMarkets();
std::vector<CString> GetCatalogGroups(const CString& market);
std::vector<CatalogEntry> GetCatalogItems(const CString& market, const CString& group);

CString GetDefaultGroupInfo(); // the first product; empty without one
// Brings a stored place onto the catalogue: what is gone gives way to the first of its kind. Empty stays empty.
CString NormalizeGroupInfo(const CString& text);

std::optional<CatalogPlace> FindCatalogPlace(const CString& product);
CString GetCatalogItemName(const CString& product); // empty for an unknown one
