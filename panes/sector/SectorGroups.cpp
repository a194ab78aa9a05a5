/*
 * Turns the market and group stored in the settings into a list of industries with live quote
 * keys, and keeps the order in which a pane shows them. ReadCatalog has to run before Load, which
 * gives up on an empty catalog. Load corrects the settings, loads the members and then, by the
 * market code taken from the first of them, the market's indexes. Sorting rearranges m_order
 * alone, a permutation of indexes into m_members, so lookups by position go through it.
 */
#include "panes/sector/SectorGroups.h"

#include "libs/market/DataSets.h"
#include "panes/sector/SectorModeData.h"
#include "platform/text/mbcs.h"
#include "services/QocMgr.h"
#include "util/ProgramLog.h"
#include "util/TextLists.h"

#include <numeric>

namespace {

constexpr UINT QuoteAndData = 1;

struct OldGroup {
    const char *code, *group;
};
constexpr OldGroup OldGroups[]
    = { { "G10010020", "1,1" }, { "G10010025", "1,2" }, { "G10010030", "1,3" }, { "G10010040", "1,4" } };
constexpr const char* MarketOfOldGroups = "1";

void Refresh(CStockKey& key)
{
    key.UpdateQuote();
    key.UpdateTick(market::SetTrades);
}

}

SectorGroups::SectorGroups()
{
    m_memberPool.Init(GetApplicationId());
    m_marketPool.Init(GetApplicationId());
}

void SectorGroups::ReadCatalog()
{
    m_catalog = SectorCatalog::Read();
    if (m_catalog.IsEmpty())
        WriteProgramLog(LogInformation, "CSectorPaneWnd  InitInfoGroupData - Info_MoneyFlow is empty !");
    for (auto& member : m_members)
        member.name = m_catalog.GetMemberName(member.symbol);
}

bool SectorGroups::Load(CSectorModeData& settings)
{
    // Comes before the test below, so that an empty catalog leaves no members of an earlier load
    // behind.
    Unload();
    if (m_catalog.IsEmpty())
        return false;
    // A code from OldGroups becomes a market and a group: G10010030, for instance, gives market 1
    // and group 1,3. The code is cleared even when the table lacks it, so it can't override a
    // later choice.
    if (auto old = settings.GetGroupID(); !old.IsEmpty()) {
        for (auto& [code, group] : OldGroups) {
            if (old.CompareNoCase(code) == 0) {
                settings.SetGroupIdx(MarketOfOldGroups);
                settings.SetGroupSubIdx(group);
            }
        }
        settings.SetGroupID({});
    }
    auto* market = m_catalog.FindMarket(settings.GetGroupIdx());
    auto* group = m_catalog.FindGroup(settings.GetGroupSubIdx());
    if (!market)
        market = &m_catalog.GetMarkets().front();
    // A group can exist and still belong to another market; it counts only when the chosen market
    // lists its key. Otherwise the market's first group takes its place.
    if (!group || std::ranges::none_of(market->groups, [&](auto& each) { return each.key == group->key; }))
        group = &market->groups.front();
    settings.SetGroupIdx(market->id);
    settings.SetGroupSubIdx(group->key);
    settings.SetNationalIndex(!market->hasGroups);

    m_caption = market->name + group->name;
    LoadMembers(*group);
    LoadMarketKeys(market->id);
    return true;
}

void SectorGroups::LoadMembers(const SectorGroup& group)
{
    // A list handle of 0 means that none has been made yet. Later loads refill the same list,
    // since Unload empties it but keeps the handle.
    auto codes = JoinText(group.members);
    if (m_quoteList)
        m_memberPool.UpdateQuoteListWithData(m_quoteList, codes, true, false);
    else
        m_quoteList = m_memberPool.AddQuoteListWithData(codes, true, false);
    // Codes for which the pool has no key are left out, so GetCount can be lower than the group's
    // number of codes.
    for (auto& code : group.members) {
        if (auto* key = m_memberPool.GetPoolStockKey(code)) {
            key->UpdateQuote();
            m_members.push_back({ code, m_catalog.GetMemberName(code), key });
        }
    }
    if (!m_members.empty())
        m_members.front().key->GetSubExchange(m_marketCode);
    ResetOrder();
}

void SectorGroups::LoadMarketKeys(const CString& market)
{
    std::vector<const char*> codes;
    if (market == "1")
        codes = { m_marketCode == "O" ? "OTC.TW" : "TSE.TW" };
    else if (market == "2")
        codes = { "000001.SH", "399106.SZ" };
    else if (market == "3")
        codes = { "HSI.HK" };
    for (auto* code : codes) {
        if (m_marketPool.AddPoolStockKey(code))
            m_marketKeys.push_back(m_marketPool.GetPoolStockKey(code));
    }
    // All or none: with one of two indexes missing, the turnover of the other would pass for the
    // whole market's. The empty list makes HasMarketQuote false.
    if (m_marketKeys.size() != codes.size())
        m_marketKeys.clear();
    for (auto* key : m_marketKeys)
        Refresh(*key);
}

void SectorGroups::Unload()
{
    // The members hold bare pointers to keys of the pools, so they go before the pools are told to
    // drop anything.
    m_order.clear();
    m_members.clear();
    m_marketKeys.clear();
    m_marketCode.Empty();
    m_caption.Empty();
    if (m_quoteList)
        m_memberPool.UpdateQuoteListWithData(m_quoteList, "", false, false);
    m_marketPool.ClearPoolStockKey();
}

const SectorGroups::Member* SectorGroups::At(int position) const
{
    return position >= 0 && position < GetCount() ? &m_members[m_order[position]] : nullptr;
}

CStockKey* SectorGroups::GetKey(int position) const
{
    return At(position) ? At(position)->key : nullptr;
}

CString SectorGroups::GetName(int position) const
{
    return At(position) ? At(position)->name : CString();
}

CString SectorGroups::GetSymbol(int position) const
{
    return At(position) ? At(position)->symbol : CString();
}

int SectorGroups::FindPosition(const CString& symbol) const
{
    for (int position = 0; position < GetCount(); ++position) {
        if (At(position)->symbol.CompareNoCase(symbol) == 0)
            return position;
    }
    return -1;
}

CStockKey* SectorGroups::GetMarketKey(int index) const
{
    return index >= 0 && index < std::ssize(m_marketKeys) ? m_marketKeys[index] : nullptr;
}

bool SectorGroups::HasMarketQuote() const
{
    return !m_marketKeys.empty() && std::ranges::all_of(m_marketKeys, [](auto* key) { return key->IsQuoteValid(); });
}

void SectorGroups::ResetOrder()
{
    m_order.resize(m_members.size());
    std::iota(m_order.begin(), m_order.end(), 0);
}

void SectorGroups::SortByName(bool isDescending)
{
    auto nameOf = [this](int member) -> const CString& { return m_members[member].name; };
    // Both directions compare strictly instead of reversing an ascending result, which would turn
    // equal names round too.
    std::ranges::stable_sort(m_order, [&](int a, int b) {
        int order = MbCompareNoCase(nameOf(a), nameOf(b));
        return isDescending ? order > 0 : order < 0;
    });
}

void SectorGroups::SortByValue(const std::vector<double>& values, bool isDescending)
{
    if (std::ssize(values) != GetCount())
        return;
    // Each value is paired with the member now at its position, then the pairs are sorted by value
    // alone. With m_order 2, 0, 1 and values 5, 9, 7, ascending, the pairs come out as 5, 7, 9 and
    // m_order becomes 2, 1, 0.
    std::vector<std::pair<double, int>> rows;
    for (std::size_t position = 0; position < values.size(); ++position)
        rows.emplace_back(values[position], m_order[position]);
    std::ranges::stable_sort(
        rows, [&](auto& a, auto& b) { return isDescending ? b.first < a.first : a.first < b.first; });
    std::ranges::transform(rows, m_order.begin(), [](auto& row) { return row.second; });
}

void SectorGroups::ReloadData()
{
    auto reload = [](CStockKey& key) {
        key.ClearBuffer(QuoteAndData);
        Refresh(key);
        key.UpdateData(QuoteAndData);
    };
    for (auto* key : m_marketKeys)
        reload(*key);
    for (auto& member : m_members)
        reload(*member.key);
}

void SectorGroups::OnDataNotify(const DataNotify& notify)
{
    m_memberPool.DoRwSDataNotify(notify);
    m_marketPool.DoRwSDataNotify(notify);
}
