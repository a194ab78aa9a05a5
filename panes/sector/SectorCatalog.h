#pragma once

#include "libs/quotes/StockKey.h"

#include <map>

struct SectorGroup {
    CString key; // "<market id>,<group id>"
    CString name;
    std::vector<CString> members;
};

struct SectorMarket {
    CString id;
    CString name;
    bool hasGroups = true; // false: its one group has no name, and no turnover
    std::vector<SectorGroup> groups;
};

// The markets and industry groups of the service's money-flow table.
class SectorCatalog {
public:
    SectorCatalog() = default;
    explicit SectorCatalog(const CInfoArray* rows);
    static SectorCatalog Read();

    bool IsEmpty() const { return m_markets.empty(); }
    const std::vector<SectorMarket>& GetMarkets() const { return m_markets; }
    // Null for none. Letter case is ignored.
    const SectorMarket* FindMarket(const CString& id) const;
    const SectorGroup* FindGroup(const CString& key) const;
    CString GetMemberName(const CString& code) const; // the code itself when it has none

private:
    void AddRow(const CStringArray& row);

    std::vector<SectorMarket> m_markets;
    std::map<CString, CString> m_memberNames;
};
