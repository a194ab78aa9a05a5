#pragma once

#include "platform/text/string.h"

#include <optional>

class CMultiPageData;

// The address that leads to the page itself, whatever the user was looking at before.
CString WithoutPageReference(const CString& address);

// What the query of a page's address asks of the page.
struct PageParameters {
    CString paneText; // "<symbol>[|<list id>][;<options>]", for every tab
    CString carriedSymbol; // of the page that the user came from
    std::optional<int> page;
    std::optional<int> tab; // of the active cell
    std::optional<bool> syncsPages;

    static PageParameters Parse(const CString& query);
    void ApplyTo(CMultiPageData& pages) const; // before they have windows

    bool operator==(const PageParameters&) const = default;
};
