/*
 * Builds a tree of markets, groups and member codes from a flat table and looks things up in it.
 * AddRow compares a row with the last market and group alone, so rows that belong together must
 * follow one another.
 */
#include "panes/sector/SectorCatalog.h"

namespace {

constexpr int MarketName = 0, MarketId = 1, GroupFlag = 2, GroupName = 3, GroupId = 4, ShortestRow = 5;

}

SectorCatalog SectorCatalog::Read()
{
    return SectorCatalog(CStockKey::GetInfoArray(market::InfoMoneyFlow));
}

SectorCatalog::SectorCatalog(const CInfoArray* rows)
{
    for (int i = 0; rows && i < rows->GetSize(); ++i) {
        // A missing table leaves the catalog empty, and rows that are missing or too short are
        // skipped.
        if (auto* row = rows->GetAt(i); row && row->GetSize() >= ShortestRow)
            AddRow(*row);
    }
}

// The member stands at the end of a row, behind any number of columns.
void SectorCatalog::AddRow(const CStringArray& row)
{
    auto code = row[row.GetSize() - 2];
    // When a code comes again, its last name stays.
    m_memberNames[code] = row[row.GetSize() - 1];

    bool isNewMarket = m_markets.empty() || m_markets.back().id != row[MarketId];
    if (isNewMarket)
        m_markets.push_back({ row[MarketId], row[MarketName], row[GroupFlag] != "0", {} });
    // Taken after push_back, which may move the markets.
    auto& market = m_markets.back();
    // Market 7 and group 12 give "7,12"; a market without groups has the single key "7,".
    auto key = market.id + "," + (market.hasGroups ? row[GroupId] : CString());
    if (market.groups.empty() || market.groups.back().key != key)
        market.groups.push_back({ key, market.hasGroups ? row[GroupName] : CString(), {} });
    market.groups.back().members.push_back(code);
}

const SectorMarket* SectorCatalog::FindMarket(const CString& id) const
{
    auto found = std::ranges::find_if(m_markets, [&](auto& market) { return market.id.CompareNoCase(id) == 0; });
    // Points into the catalog, so it is valid no longer than that.
    return found == m_markets.end() ? nullptr : &*found;
}

const SectorGroup* SectorCatalog::FindGroup(const CString& key) const
{
    for (auto& market : m_markets) {
        for (auto& group : market.groups) {
            if (group.key.CompareNoCase(key) == 0)
                return &group;
        }
    }
    return nullptr;
}

CString SectorCatalog::GetMemberName(const CString& code) const
{
    auto found = m_memberNames.find(code);
    // An unknown code, or one with an empty name, is shown as itself.
    return found == m_memberNames.end() || found->second.IsEmpty() ? code : found->second;
}
