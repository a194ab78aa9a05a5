/*
 * Loads the symbols behind a list id and tells which of them a notification concerns. Setup
 * settles the id and calls Reload, which reads the ids through the virtual ReadSource, turns each
 * into an entry and renumbers them. Notifications are matched through a table that is built when
 * first needed and emptied by each renumbering. Edits go to the list manager first and to the
 * entries only when it accepts them. Group lists replace the source, and rankings also reload
 * themselves when a notification says so.
 */
#include "services/StockList.h"

#include "libs/market/Fields.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/text/Texts.h"
#include "platform/text/mbcs.h"
#include "services/QocMgr.h"
#include "services/StockMgr.h"

namespace {

constexpr std::size_t CodeSize = 20; // of callers' buffers

std::string ListKeyOf(std::string_view id)
{
    // For an empty or blank id find_last_not_of gives npos, and npos + 1 is 0, so the key is
    // empty. Only ASCII letters are changed; other bytes stay as they are.
    std::string key(id.substr(0, id.find_last_not_of(' ') + 1));
    for (auto& character : key) {
        if (character >= 'a' && character <= 'z')
            character = static_cast<char>(character - 'a' + 'A');
    }
    return key;
}

int SymbolResult(int index)
{
    // The added 1 keeps a match at index 0 apart from no match: index 0 gives 1, index 3 gives
    // 196609.
    return index < 0 ? 0 : (index << 16) + 1;
}

bool IsUserList(int type)
{
    return type == ListDefault || type == ListUser;
}

}

std::vector<CString> ResolveSymbols(const CString& ids)
{
    std::vector<CString> symbols;
    for (auto& attributes : RwGetBaseAttrs(ids)) {
        if (attributes.id[0])
            symbols.emplace_back(attributes.id);
    }
    return symbols;
}

std::size_t CStockTable::GetFilterBit(std::string_view id)
{
    constexpr unsigned CaseBit = 0x20;
    std::size_t hash = 0;
    // Ids with the same ListKeyOf must get the same bit, or Lookup would miss them; hence the case
    // bit and the stop at a space. "ab" and "AB" both give 97 * 31 + 98 = 3105. Different ids may
    // share a bit, which only costs a search of the map.
    for (auto character : id.substr(0, id.find(' ')))
        hash = hash * 31 + (static_cast<unsigned char>(character) | CaseBit);
    return hash % FilterBits;
}

void CStockTable::Add(const CString& id, int index)
{
    m_filter.set(GetFilterBit(id));
    auto& indexes = m_indexes[ListKeyOf(id)];
    // An index is kept once per id. The vector is never left empty, so Lookup can take its front.
    if (std::ranges::find(indexes, index) == indexes.end())
        indexes.push_back(index);
}

int CStockTable::Lookup(const char* id, CArray<int>* indexes) const
{
    if (!m_filter[GetFilterBit(id)])
        return -1;
    auto found = m_indexes.find(ListKeyOf(id));
    if (found == m_indexes.end())
        return -1;
    if (indexes) {
        for (auto index : found->second)
            indexes->Add(index);
    }
    return found->second.front();
}

CStockInfo::CStockInfo(const RwSymbolInfo& symbol, bool isSelected)
    : symbol(symbol)
    , isSelected(isSelected)
{
}
// These are defined here because the header only declares CStockKey, and unique_ptr needs the
// complete type to delete it.
CStockInfo::CStockInfo(CStockInfo&&) noexcept = default;
CStockInfo& CStockInfo::operator=(CStockInfo&&) noexcept = default;
CStockInfo::~CStockInfo() = default;

// Position in the stored list and text of each heading.
static std::vector<std::pair<int, CString>> ReadHeadings(CQOSymbolListMgr* lists, const CListID& id)
{
    std::vector<std::pair<int, CString>> headings;
    CQOSymbolList* list = nullptr;
    if (!lists || !IsUserList(id.GetType()) || !lists->GetSymbolList(id.GetID(), list, id.GetType()))
        return headings;
    for (std::size_t i = 0; i < list->entries.size(); ++i) {
        // The entries "#Banks", "A", "#Oil" give (0, "Banks") and (2, "Oil"), as symbols count in
        // the position.
        if (list->entries[i].Find('#') == 0)
            headings.emplace_back(static_cast<int>(i), list->entries[i].Mid(1));
    }
    return headings;
}

int GetGroupKindOfList(int listType)
{
    switch (listType) {
    case ListGroup:
        return 1;
    case ListSpecial:
        return 3;
    case ListFeatureGroup:
        return 101;
    case ListCloud:
        return 201;
    default:
        return -1;
    }
}

CStockList::CStockList() = default;

CStockList::~CStockList()
{
    if (m_quoteList)
        RwRemoveQuote(m_quoteList);
}

int CStockList::Setup(CStockMgr* hub, CQOSymbolListMgr* lists, CListID* id, int* redirected)
{
    m_hub = hub;
    m_lists = lists;
    if (!lists || !id)
        return 0;
    if (hub && (IsUserList(id->GetType()) || id->GetType() == ListHolding)) {
        auto wanted = *id;
        // ResolveListID may change the id in place, so the copy shows whether it did.
        if (!hub->ResolveListID(lists, id))
            return 0;
        // Nothing is loaded in this case, and the caller finds the new id in *id. A caller that
        // passes no `redirected` gets the replacing id loaded instead.
        if (!(wanted == *id) && redirected) {
            *redirected = 1;
            return 1;
        }
    }
    m_id = *id;
    Reload();
    return 1;
}

std::vector<CString> CStockList::ReadSource() const
{
    std::vector<CString> ids;
    if (!m_lists)
        return ids;
    if (m_id.GetType() == ListAll) {
        for (auto exchange : m_lists->GetSymbolTableMgr()->GetDefaultExchanges()) {
            auto own = m_lists->GetSymbolTableMgr()->GetSymbolIDs(exchange);
            ids.insert(ids.end(), own.begin(), own.end());
        }
        return ids;
    }
    CStringArray symbols;
    // What is read is the shown list, which may differ from m_id. If that fails, the list is
    // empty.
    if (m_lists->GetSymbolListIDs(m_id.GetType(), m_lists->GetShownList(m_id).GetID(), nullptr, &symbols))
        ids.assign(symbols.begin(), symbols.end());
    return ids;
}

CStockInfo CStockList::MakeEntry(const CString& id) const
{
    RwSymbolInfo symbol {};
    if (RwGetSymbolInfo(id, &symbol))
        return CStockInfo(symbol);
    // A stock may have gone to another market since its id was stored.
    if (CString current; m_lists && m_lists->GetSymbolTableMgr()->LookUpSymbolGetString(market::FieldId, id, current)
        && RwGetSymbolInfo(current, &symbol))
        return CStockInfo(symbol);
    // Unknown ids stay, so that places match the text that the list was made from.
    symbol = {};
    // The id serves as the name too, and the other fields stay zero.
    CopyFixed(symbol.id, id);
    CopyFixed(symbol.name, id);
    return CStockInfo(symbol);
}

void CStockList::Reload()
{
    // Needs m_lists, so it may run only after Setup has accepted the list. Remaking the entries
    // ends the pointers that GetStockKey gave out.
    m_shownId = m_lists->GetShownList(m_id);
    m_source = ReadSource();
    m_entries.clear();
    m_entries.reserve(m_source.size());
    for (auto& id : m_source)
        m_entries.push_back(MakeEntry(id));
    ReadSections();
    Renumber();
}

void CStockList::ReadSections()
{
    m_sections = ReadHeadings(m_lists, m_id);
}

void CStockList::Renumber()
{
    m_indexes.clear();
    // For an id that occurs twice, FindSymbol answers the first index; m_table holds them all.
    for (std::size_t i = 0; i < m_entries.size(); ++i)
        m_indexes.try_emplace(ListKeyOf(m_entries[i].symbol.id), static_cast<int>(i));
    // The table still has the former indexes. Once empty, it is rebuilt by the next FilterNotify
    // that is given no table.
    m_table.RemoveAll();
}

void CStockList::BuildIndex()
{
    m_table.RemoveAll();
    for (int i = 0; i < GetCount(); ++i) {
        CString id(m_entries[i].symbol.id);
        // Ids without a dot are left out, so notifications matched through this table don't find
        // them.
        if (id.Find('.') >= 0)
            m_table.Add(id, i);
    }
}

const RwSymbolInfo* CStockList::GetSymbolInfo(int index) const
{
    return index >= 0 && index < GetCount() ? &m_entries[index].symbol : nullptr;
}

int CStockList::GetSymbolCodeText(int index, CString& id) const
{
    auto* symbol = GetSymbolInfo(index);
    id = symbol ? symbol->id : "";
    return !id.IsEmpty();
}

int CStockList::GetSymbolCode(int index, char* id) const
{
    auto* symbol = GetSymbolInfo(index);
    CopyFixed(id, CodeSize, symbol ? symbol->id : "");
    return *id != '\0';
}

int CStockList::FindSymbol(const CString& id, int& index) const
{
    auto found = m_indexes.find(ListKeyOf(id));
    // A miss is tried again under the id on the other board, so the entry found may have another
    // id than the one asked for.
    if (found == m_indexes.end())
        found = m_indexes.find(ListKeyOf(market::GetIdOnOtherBoard(id)));
    index = found == m_indexes.end() ? -1 : found->second;
    return index >= 0;
}

int CStockList::Contains(const CString& id) const
{
    int index;
    return FindSymbol(id, index);
}

bool CStockList::IsSelected(int index) const
{
    return GetSymbolInfo(index) && m_entries[index].isSelected;
}

CString CStockList::GetIDsText() const
{
    CString text;
    for (auto& entry : m_entries)
        text += (text.IsEmpty() ? "" : ",") + CString(entry.symbol.id);
    return text;
}

CString CStockList::GetName() const
{
    CString name;
    if (m_id.GetType() == ListAll)
        name.LoadString(texts::AllSymbols);
    else if (m_lists && m_id.GetType() != ListExplicit)
        m_lists->GetQOSymbolListName(m_shownId.GetID(), name, m_id.GetType());
    return name;
}

CStockKey* CStockList::GetStockKey(int index)
{
    if (!GetSymbolInfo(index))
        return nullptr;
    auto& entry = m_entries[index];
    if (!entry.key) {
        auto key = std::make_unique<CStockKey>();
        // Only a key that could be set up is kept; for an unknown symbol each call tries again.
        if (key->Setup(entry.symbol.id, 0, nullptr, GetApplicationId()))
            entry.key = std::move(key);
    }
    return entry.key.get();
}

namespace {

template <class Visitor> CString JoinIDs(const CStockList& list, const CArray<int>* indexes, Visitor isWanted)
{
    CString ids, id;
    auto count = indexes ? indexes->GetSize() : list.GetCount();
    for (int i = 0; i < count; ++i) {
        auto index = indexes ? indexes->GetAt(i) : i;
        // An index outside the list gives no id and is skipped before isWanted is asked, so a
        // visitor may use the index on m_entries unchecked.
        if (list.GetSymbolCodeText(index, id) && isWanted(index))
            ids += (ids.IsEmpty() ? "" : ",") + id;
    }
    return ids;
}

}

void CStockList::RequestQuotes(const CArray<int>* indexes, int flag)
{
    auto ids = JoinIDs(*this, indexes, [this](int index) {
        // Entries whose key already has a valid quote are left out. One without a key is
        // requested, but no key is made for it.
        auto& key = m_entries[index].key;
        return !key || !key->IsQuoteValid();
    });
    if (!ids.IsEmpty())
        RwUpdateData(ids, flag, "");
}

int CStockList::SubscribeQuotes(const CArray<int>* indexes, int flag)
{
    auto ids = JoinIDs(*this, indexes, [](int) { return true; });
    // With nothing to subscribe to, the present subscription stays.
    if (ids.IsEmpty())
        return 0;
    // The new subscription is made before the former one is removed, so symbols in both stay
    // covered.
    auto replaced = std::exchange(m_quoteList, RwAddQuote(ids, flag, 0));
    if (replaced)
        RwRemoveQuote(replaced);
    return m_quoteList != 0;
}

// 0 means not concerned. Otherwise the result is SymbolResult of the first index, or a plain 1
// when the list is concerned as a whole. As a match at index 0 gives 1 too, only `changed` tells
// the two apart.
int CStockList::FilterNotify(const DataNotify& notify, CArray<int>* changed, CStockTable* given)
{
    if (!given && m_table.IsEmpty())
        BuildIndex();
    auto& table = given ? *given : m_table;
    switch (notify.GetKind()) {
    case RWS_Sunrise:
    case RWS_SymbolChange:
    case RWS_SymbolTick:
    case RWS_SymbolTickListChange:
        return SymbolResult(table.Lookup(notify.GetSymbolID(), changed));
    case RWS_ExchChange:
        return FilterExchange(*notify.GetExchange(), changed, table);
    case RWS_ExchSymbolChage:
        return FilterSymbolChange(*notify.AsExchSymbolChange(), changed, table);
    case RWS_GropTypeChange:
        return FilterGroup(*notify.GetGroupKind(), nullptr);
    case RWS_GroupChange: {
        auto& change = *notify.AsGroupChange();
        return FilterGroup(change.kind, change.groupId);
    }
    case RWS_ProductTradeInfoChange:
    case RWS_ProductExtendedDataChange:
        // Products are matched by the kind of an entry, and no indexes are appended.
        return std::ranges::any_of(m_entries, [&](auto& entry) { return entry.symbol.kind == notify.GetProduct(); });
    case RWS_ExtendedDataChange:
    case RWS_InfoDataChange:
        return 1;
    default:
        return 0;
    }
}

int CStockList::FilterExchange(int exchange, CArray<int>* changed, const CStockTable& table) const
{
    int first = -1;
    for (auto& entry : m_entries) {
        if (entry.symbol.exch != exchange)
            continue;
        auto index = table.Lookup(entry.symbol.id, changed);
        // An entry that the table doesn't know gives -1, and the next one may still set the first
        // index.
        first = first < 0 ? index : first;
    }
    return SymbolResult(first);
}

int CStockList::FilterSymbolChange(
    const RwExchSymbolChange& change, CArray<int>* changed, const CStockTable& table) const
{
    constexpr int Added = 1;
    int first = -1;
    for (int i = 0; i < std::clamp(change.count, 0, 10); ++i) {
        // An id may fill its field without a closing zero, so the view is bounded by the size of
        // the field and then cut at the first zero, if there is one.
        std::string_view id(change.ids[i], sizeof change.ids[i]);
        auto index = table.Lookup(CString(id.substr(0, id.find('\0'))), changed);
        first = first < 0 ? index : first;
    }
    // A new symbol can't be in the table yet. It concerns the list of all symbols if its exchange
    // is one of the default ones.
    if (first < 0 && change.update == Added && m_id.GetType() == ListAll && m_lists
        && m_lists->IsDefaultExchange(change.exch))
        return 1;
    return SymbolResult(first);
}

int CStockList::FilterGroup(int kind, const char* group) const
{
    if (GetGroupKindOfList(m_id.GetType()) != kind)
        return 0;
    // Without a group the whole kind is meant. Otherwise the part of the id before the comma
    // counts: "7,ABC" matches group "7".
    return !group || m_id.GetID().SpanExcluding(",") == group;
}

int CStockList::IsCurrent()
{
    if (m_id.GetType() == ListHolding && m_lists) {
        auto shown = m_lists->GetShownList(m_id);
        if (!m_lists->CheckSymbolListExist(shown.GetID(), ListHolding))
            return 1; // they come soon after the login
        if (shown != m_shownId)
            return 0;
    }
    // The source is read afresh and compared in order, so a mere move of a symbol counts as a
    // change, as does a renamed or moved heading.
    return IsFixed() || (ReadSource() == m_source && ReadHeadings(m_lists, m_id) == m_sections);
}

void CStockList::FillFromRelations(const std::vector<RwRelation>& relations)
{
    m_entries.clear();
    m_source.clear();
    CString ids;
    for (auto& relation : relations) {
        m_source.emplace_back(relation.id);
        m_entries.push_back(MakeEntry(relation.id));
        m_entries.back().isSelected = relation.selected != 0;
        ids += (ids.IsEmpty() ? "" : ",") + m_source.back();
    }
    // As an explicit list it is fixed: IsCurrent then holds without reading a source, which would
    // not know these symbols.
    m_id.SetData(ListExplicit, ids);
    Renumber();
}

void CStockList::AfterEdit()
{
    // The source is read again so that IsCurrent doesn't take the list's own edit for somebody
    // else's. The entries aren't remade, so the keys of the others survive.
    m_source = ReadSource();
    ReadSections();
    Renumber();
}

// Once somebody else has edited the list, a position may be that of another symbol.
int CStockList::DeleteSymbol(const CString& list, int position, int index)
{
    // The manager's list is changed last in this chain, so a failed test leaves both sides as they
    // were. With "#Banks", "A", "B" stored, B has position 2 but index 1.
    if (!GetSymbolInfo(index) || !IsCurrent() || !m_lists || !m_lists->DeleteSymbolList(list, position))
        return 0;
    m_entries.erase(m_entries.begin() + index);
    AfterEdit();
    return 1;
}

int CStockList::InsertSymbol(const CString& list, int position, int index, const CString& symbol, int before)
{
    if (!IsCurrent() || !m_lists || !m_lists->InsertSymbolList(list, position, symbol, before))
        return 0;
    // The index needs no check, as the place is clamped. Among 3 entries, index 2 gives place 2
    // before and 3 after; index 9 gives 3.
    auto place = std::clamp(before ? index : index + 1, 0, GetCount());
    m_entries.insert(m_entries.begin() + place, MakeEntry(symbol));
    AfterEdit();
    return 1;
}

int CStockList::ReplaceSymbol(const CString& list, int position, int index, const CString& symbol)
{
    if (!GetSymbolInfo(index) || !IsCurrent() || !m_lists || !m_lists->ReplaceSymbolList(list, position, symbol))
        return 0;
    // The new entry starts unselected and without a key, and a pointer to the former key ends
    // here.
    m_entries[index] = MakeEntry(symbol);
    AfterEdit();
    return 1;
}

int CStockList::SwapSymbols(const CString& list, int positionA, int positionB, int indexA, int indexB)
{
    if (!GetSymbolInfo(indexA) || !GetSymbolInfo(indexB) || !IsCurrent() || !m_lists
        || !m_lists->SwapSymbolList(list, positionA, positionB))
        return 0;
    // Keys move with their entries, so pointers from GetStockKey stay good.
    std::swap(m_entries[indexA], m_entries[indexB]);
    AfterEdit();
    return 1;
}

std::vector<CString> CGroupList::ReadSource() const
{
    std::vector<CString> ids;
    auto& id = m_id.GetID();
    CStringArray own; // what the broker keeps comes in place of a group with that name
    // For "5,Tech" the list "Tech" is asked for. Without a comma Find gives -1, and Mid(0) takes
    // the whole id. Only if this fails is the group read.
    if (m_lists && m_id.GetType() == ListCloud
        && m_lists->GetSymbolListIDs(ListCloud, id.Mid(id.Find(',') + 1), nullptr, &own))
        ids.assign(own.begin(), own.end());
    else if (m_lists)
        m_lists->ReadGroupSymbols(GetGroupKindOfList(m_id.GetType()), id, ids);
    return ids;
}

CString CGroupList::GetName() const
{
    CString name;
    if (!m_lists)
        return name;
    auto& id = m_id.GetID();
    // Here the group comes first, and the name of the stored list is used only when the group has
    // none.
    if (!m_lists->GetGroupName(GetGroupKindOfList(m_id.GetType()), id, name) && m_id.GetType() == ListCloud)
        m_lists->GetQOSymbolListName(id.Mid(id.Find(',') + 1), name, ListCloud);
    return name;
}

CSpecialList::~CSpecialList() = default;

int CSpecialList::Setup(CStockMgr* hub, CQOSymbolListMgr* lists, CListID* id, int* redirected)
{
    if (!CGroupList::Setup(hub, lists, id, redirected))
        return 0;
    auto ranking = std::make_unique<CStockKey>();
    // A ranking symbol that can't be set up doesn't fail the list; m_ranking just stays null.
    if (ranking->Setup(GetRankingSymbol())) {
        ranking->UpdateQuote();
        m_ranking = std::move(ranking);
    }
    return 1;
}

CString CSpecialList::GetRankingSymbol() const
{
    auto& id = m_id.GetID();
    return id.Mid(id.Find(',') + 1);
}

void CSpecialList::GetTitle(CString& title) const
{
    title = GetName();
    // For 93015 the hour is 93015 / 10000 = 9 and the minute 930 % 100 = 30, shown as 09:30.
    if (m_time >= 0)
        title += CString(FormatText(" %02d:%02d", m_time / 10000, m_time / 100 % 100));
}

int CSpecialList::FilterNotify(const DataNotify& notify, CArray<int>* changed, CStockTable* table)
{
    if (notify.AsSunrise() || notify.AsTickListChange()) {
        if (GetRankingSymbol().CompareNoCase(notify.GetSymbolID()) == 0) {
            // With the same members in the same order there is nothing to redraw, and the time
            // stays too.
            if (IsCurrent())
                return 0;
            m_time = static_cast<int>(RwGetServerTime());
            Reload();
            // No index is given, as the reload has renumbered the entries.
            return 1;
        }
    }
    auto result = CGroupList::FilterNotify(notify, changed, table);
    // The base class has matched the group by now, so the reload can't disturb its answer.
    if (result && notify.AsGroupChange()) {
        m_time = static_cast<int>(RwGetServerTime());
        Reload();
    }
    return result;
}
