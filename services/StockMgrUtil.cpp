/*
 * Turns symbols, list ids, column set ids and catalogue rows into the objects and texts that views
 * work with. Much of it forwards to managers held by the class and answers 0, null or empty text
 * while one is absent. List ids take the longest path: ResolveListID replaces one that is no
 * longer valid, and CreateStockList picks a class for its type and follows redirects from there.
 * Related symbols are read from an opened quote symbol, and the option catalogue is scanned from
 * its first row for each question.
 */
#include "services/StockMgr.h"

#include "libs/market/DataSets.h"
#include "libs/market/Fields.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/Title.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/StockList.h"
#include "services/TitleList.h"

// The symbol universe behind the hub.

namespace {

constexpr const char* FallbackSymbol = "TSE.TW";

// 0 is left out because MakeRelationList takes it to mean the benchmark.
bool IsRelation(int kind)
{
    return kind >= 1 && kind <= 7;
}

// Visits the rows with at least five columns, so visitors may index 0 to 4 without a check. A
// visitor returns false to stop the scan and true to go on.
template <class Visitor> void ForEachCatalogRow(Visitor visit)
{
    auto* rows = CStockKey::GetInfoArray(market::InfoOptionCatalog);
    if (!rows)
        return;
    for (auto* row : *rows) {
        if (row && row->GetSize() > 4 && !visit(*row))
            return;
    }
}

// Keeps the order in which texts first appear.
void AddNew(CStringArray& texts, const CString& text)
{
    if (std::find(texts.begin(), texts.end(), text) == texts.end())
        texts.Add(text);
}

}

// Without a symbol table the result is 0 and value stays as the caller had it. The two lookups
// below do the same.
int CStockMgr::LookUpSymbolGetValue(int field, const CString& symbol, const CString& exchange, long& value)
{
    auto* table = GetSymbolTableMgr();
    return table ? table->LookUpSymbolGetValue(field, symbol, exchange, value) : 0;
}

int CStockMgr::LookUpSymbolGetString(int field, const CString& symbol, const CString& exchange, CString& text)
{
    auto* table = GetSymbolTableMgr();
    return table ? table->LookUpSymbolGetString(field, symbol, exchange, text) : 0;
}

int CStockMgr::LookUpSymbolGetInt(int field, const CString& symbol, const CString& exchange, int& value)
{
    auto* table = GetSymbolTableMgr();
    return table ? table->LookUpSymbolGetInt(field, symbol, exchange, value) : 0;
}

// Gives two separate answers: the result tells whether the lookup found the symbol's exchange,
// isEntitled whether the user may see it. A known symbol can thus come with isEntitled 0.
int CStockMgr::LookUpSymbolClass(const CString& symbol, int* isEntitled)
{
    CString exchange;
    auto isKnown = LookUpSymbolGetString(market::FieldExchange, symbol, {}, exchange);
    *isEntitled = 0;
    if (!exchange.IsEmpty())
        IsExchAuthorized(exchange, isEntitled);
    return isKnown;
}

std::unique_ptr<CStockKey> CStockMgr::CreateStockKey(const char* symbol, int mode)
{
    auto key = std::make_unique<CStockKey>();
    // The tests before Setup keep a null or empty symbol from reaching it. A key whose Setup fails
    // is destroyed on return, so the caller gets either a key that is set up or null.
    bool isKnown = symbol && *symbol && key->Setup(symbol, mode, nullptr, GetApplicationId(), 1, 0);
    return isKnown ? std::move(key) : nullptr;
}

std::unique_ptr<CStockKey> CStockMgr::CreateFixPageKey(const char* symbol)
{
    auto key = std::make_unique<CStockKey>();
    return symbol && *symbol && key->SetupFixPage(symbol) ? std::move(key) : nullptr;
}

CString CStockMgr::NormalizeSymbol(const CString& symbol)
{
    auto* table = GetSymbolTableMgr();
    // While there is no symbol table, the symbol comes back unchanged.
    return table ? table->HandleDefaultExchangeSymbol(symbol) : symbol;
}

CSymbolTableMgr* CStockMgr::GetSymbolTableMgr()
{
    return m_symbolLists ? m_symbolLists->GetSymbolTableMgr() : nullptr;
}

// Lists

int CStockMgr::ResolveListID(CQOSymbolListMgr* lists, CListID* id)
{
    if (!lists || !id)
        return 0;
    switch (id->GetType()) {
    case ListExplicit:
        return 1;
    case ListHolding: // one that was chosen stays, even while its client is away
        if (id->GetID().IsEmpty())
            *id = lists->GetShownList(*id);
        return 1;
    case ListDefault:
    case ListUser:
        // The order matters: a valid id stays, a renamed list is followed to its new name, and
        // only then does the default list or, failing that, the first group with symbols take
        // over. The caller's id is rewritten in place and may change from a user list to a group.
        if (auto isValid = lists->CheckValidSymbolList(id->GetID(), id->GetType()))
            return isValid;
        if (auto name = lists->GetNewName(id->GetID()); !name.IsEmpty()) {
            id->SetData(ListUser, name);
            return 1;
        }
        return SetDefaultListID(lists, id) ? 1 : SetFirstGroupListID(lists, id);
    default:
        return 0;
    }
}

int CStockMgr::SetDefaultListID(CQOSymbolListMgr* lists, CListID* id)
{
    // Starts out negative, so a manager that leaves it alone counts as having no default list.
    int index = -1;
    QOSymbolListInfo list;
    if (!lists || !id)
        return 0;
    lists->GetDefaultListIdx(index);
    if (index < 0 || !lists->GetQOSymbolListInfo(index, &list, ListUser))
        return 0;
    id->SetData(ListUser, list.id);
    return 1;
}

// Walks the groups and their subgroups and takes the first subgroup that holds symbols. When there
// is none, it returns 0 and leaves the id as it was.
int CStockMgr::SetFirstGroupListID(CQOSymbolListMgr* lists, CListID* id)
{
    constexpr int SystemGroups = 1;
    for (int i = 0; lists && id && i < lists->GetGroupCount(SystemGroups); ++i) {
        GroupInfo group, sub;
        void* handle = nullptr;
        // A group that can't be read is passed over and doesn't end the search.
        if (!lists->GetGroupInfo(SystemGroups, nullptr, i, &group)
            || !lists->GetGroupHandle(SystemGroups, group.id, &handle))
            continue;
        for (int j = 0; j < lists->GetGroupCount(SystemGroups, handle); ++j) {
            void* subHandle = nullptr;
            if (!lists->GetGroupInfo(SystemGroups, handle, j, &sub))
                continue;
            // The same "group,sub" text serves to find the subgroup's handle and becomes the id.
            CString text = FormatText("%s,%s", group.id, sub.id);
            if (!lists->GetGroupHandle(SystemGroups, text, &subHandle) || lists->GetGroupSymbolCount(subHandle) == 0)
                continue;
            id->SetData(ListGroup, text);
            return 1;
        }
    }
    return 0;
}

int CStockMgr::AddUserSymbolList(CListID* id, int flag)
{
    if (!m_symbolLists || !id || id->GetType() != ListUser)
        return 0;
    return m_symbolLists->AddSymbolList(id->GetID(), ListUser, id->GetName(), id->GetSymbols(), flag);
}

// Null for a type without a class, which CreateStockList reports as a failure.
static std::unique_ptr<CStockList> NewListOfType(int type)
{
    switch (type) {
    case ListGroup:
    case ListFeatureGroup:
    case ListCloud:
        return std::make_unique<CGroupList>();
    case ListSpecial:
        return std::make_unique<CSpecialList>();
    case ListDefault:
    case ListUser:
    case ListAll:
    case ListExplicit:
    case ListHolding:
        return std::make_unique<CStockList>();
    default:
        return nullptr;
    }
}

std::unique_ptr<CStockList> CStockMgr::CreateStockList(CListID* id)
{
    if (!IsWindow(m_hWnd) || !m_symbolLists || !id)
        return nullptr;
    // An id may lead to the default list and from there to a group, no further.
    for (int attempt = 0; attempt < 3; ++attempt) {
        // The type is read again in each round, since a redirected id may need another class. The
        // list from the round before is dropped.
        auto list = NewListOfType(id->GetType());
        int redirected = 0;
        if (!list || !list->Setup(this, m_symbolLists.get(), id, &redirected))
            return nullptr;
        if (!redirected)
            return list;
    }
    // Reached after three redirects in a row, so ids that lead to each other can't keep the loop
    // running.
    return nullptr;
}

// Pass 0 tries the caller's list and pass 1 the default list; without an id only pass 1 runs. A
// list that is empty and one that can't be created both lead on to the next pass.
int CStockMgr::GetFirstListSymbol(CString& symbol, CListID* id)
{
    int result = 0;
    std::optional<CListID> found;
    CString first;
    for (int pass = id ? 0 : 1; pass < 2 && first.IsEmpty(); ++pass) {
        CListID wanted = id ? *id : CListID(ListUser, "");
        if (pass == 1 && !SetDefaultListID(m_symbolLists.get(), &wanted))
            break;
        auto list = CreateStockList(&wanted);
        // Tells whether the last list tried could be created, not whether it had a symbol.
        result = list != nullptr;
        if (!list)
            continue;
        // The first list that could be created keeps its place. If the caller's list is empty, the
        // symbol comes from the default list, but the caller's id doesn't switch to it.
        if (!found)
            found = wanted;
        list->GetSymbolCodeText(0, first);
    }
    if (id && found)
        *id = *found;
    // A symbol passed in survives when neither list has one; the fallback fills in only for an
    // empty one.
    if (!first.IsEmpty())
        symbol = first;
    else if (symbol.IsEmpty())
        symbol = FallbackSymbol;
    return result;
}

// Column sets

int CStockMgr::IsTitle(const CString& id)
{
    return !id.IsEmpty() && m_titles && m_titles->GetTitle(id);
}

int CStockMgr::GetDefaultTitleId(CString& id)
{
    auto* title = m_titles ? m_titles->GetDefault() : nullptr;
    // Emptied when there is no default, so an old id doesn't linger with the caller.
    id = title ? title->GetID() : CString();
    return !id.IsEmpty();
}

std::unique_ptr<CTitleList> CStockMgr::CreateTitleList(const CString& id)
{
    auto titles = std::make_unique<CTitleList>(this, m_titles.get());
    // LoadByID falls back to the default set, so an unknown id can still give a list. Null means
    // that the window is gone or that no set was found at all.
    return IsWindow(m_hWnd) && titles->LoadByID(id) ? std::move(titles) : nullptr;
}

// Related symbols

std::unique_ptr<CStockList> CStockMgr::MakeRelationList(const CStockAttr* symbol, int relation)
{
    if (!symbol)
        return nullptr;
    CString id;
    symbol->GetID(id);
    // The relation calls below take the opened symbol's raw pointer, so it has to stay alive until
    // they are done.
    auto open = RwGetSymbol(id);
    if (!open)
        return nullptr;
    auto list = std::make_unique<CStockList>();
    // An empty explicit id: Setup ties the list to this manager, and the contents come from the
    // relations instead.
    CListID none(ListExplicit, "");
    list->Setup(this, m_symbolLists.get(), &none, nullptr);
    list->FillFromRelations(relation ? RwGetSymbolRelation(open.get(), relation) : RwGetSymbolBenchmark(open.get()));
    return list;
}

std::unique_ptr<CStockList> CStockMgr::GetRelatedSymbols(const CStockAttr* symbol, int relation)
{
    return IsRelation(relation) ? MakeRelationList(symbol, relation) : nullptr;
}

std::unique_ptr<CStockList> CStockMgr::GetBenchmarkList(const CStockAttr* symbol)
{
    return MakeRelationList(symbol, 0);
}

// True with empty ids means that the symbol was opened but has no such relations. An invalid
// relation returns before ids is emptied.
bool CStockMgr::GetRelatedSymbolIDs(const CString& symbol, int relation, CStringArray* ids)
{
    if (!IsRelation(relation) || !ids)
        return false;
    ids->RemoveAll();
    if (symbol.IsEmpty())
        return false;
    auto open = RwGetSymbol(symbol);
    for (auto& related : RwGetSymbolRelation(open.get(), relation))
        ids->Add(related.id);
    return open != nullptr;
}

bool CStockMgr::GetBenchmarkSymbol(const CString& symbol, CString& benchmark)
{
    auto open = RwGetSymbol(symbol);
    auto relations = RwGetSymbolBenchmark(open.get());
    if (relations.empty())
        return false;
    // Only the first benchmark counts. Without one, the caller's text isn't touched.
    benchmark = relations[0].id;
    return true;
}

// The option catalogue: rows of market, market key, group, item and item key

int CStockMgr::FindCatalogRow(const CString& itemKey, CStringArray* out)
{
    // Takes the first row with this item key. The row is appended to what `out` already holds, and
    // a null `out` just asks whether there is one.
    int isFound = 0;
    ForEachCatalogRow([&](const CStringArray& row) {
        if (row[4] != itemKey)
            return true;
        if (out)
            out->Append(row);
        isFound = 1;
        return false;
    });
    return isFound;
}

int CStockMgr::GetCatalogChildren(const CString& marketKey, CStringArray& groups)
{
    ForEachCatalogRow([&](const CStringArray& row) {
        // Many rows share a group, so it is added once. The caller's array isn't emptied first.
        if (row[1] == marketKey)
            AddNew(groups, row[2]);
        return true;
    });
    return 1;
}

int CStockMgr::GetCatalogLevels(CStringArray& markets, CStringArray& marketKeys)
{
    // Kept apart from the caller's arrays, which may already hold entries that would hide a
    // market.
    CStringArray seen;
    ForEachCatalogRow([&](const CStringArray& row) {
        // AddNew doesn't say whether it added, so the growth of `seen` does. Rows with A/1, A/1
        // and B/2 give the markets A, B and the keys 1, 2, and the two arrays stay parallel.
        auto count = seen.GetSize();
        AddNew(seen, row[0]);
        if (seen.GetSize() > count) {
            markets.Add(row[0]);
            marketKeys.Add(row[1]);
        }
        return true;
    });
    return 1;
}

int CStockMgr::GetCatalogItems(
    const CString& marketKey, const CString& group, CStringArray& items, CStringArray& itemKeys)
{
    ForEachCatalogRow([&](const CStringArray& row) {
        // The sixth column is optional: a row without it is shown, and a 1 in it hides the row.
        auto isHidden = row.GetSize() > 5 && std::atoi(row[5]) == 1;
        if (!isHidden && row[1] == marketKey && row[2] == group) {
            // Both arrays grow together, so an index fits the item and its key alike.
            items.Add(row[3]);
            itemKeys.Add(row[4]);
        }
        return true;
    });
    return 1;
}

// News

int CStockMgr::FillNewsCriteria(CNewsCriteria* criteria)
{
    return m_newsCage ? m_newsCage->FillCriteria(criteria) : 0;
}

std::string CStockMgr::GetNewsDetail(const RwNewsHeadline& headline)
{
    return m_newsCage ? m_newsCage->GetDetail(headline) : std::string();
}

void CStockMgr::ReloadNewsProviders()
{
    if (m_newsCage)
        m_newsCage->ReloadProviders();
}

void CStockMgr::RefreshNews()
{
    // Starts no request here; it only has the headlines cleared.
    if (m_newsCage)
        m_newsCage->ClearHeadlines();
}

void CStockMgr::RemoveProviderNews(const char* provider)
{
    if (m_newsCage)
        m_newsCage->RemoveProviderHeadlines(provider);
}

// Dialogs

int CStockMgr::ShowSymbolListUI(HWND owner)
{
    // The dialogs live in the host, so without one that offers them the answer is 0 and nothing
    // opens. The two functions below work alike.
    auto* host = GetHost<IUserFilesHost>();
    return m_symbolLists && host ? host->EditSymbolLists(owner, ListUser) : 0;
}

int CStockMgr::ShowCloudSymbolListUI(HWND owner)
{
    auto* host = GetHost<IUserFilesHost>();
    return m_symbolLists && host ? host->EditSymbolLists(owner, ListCloud) : 0;
}

int CStockMgr::ShowTitleListUI(HWND owner)
{
    auto* host = GetHost<IUserFilesHost>();
    return m_titles && host ? host->EditTitles(owner) : 0;
}
