/*
 * Lets several threads share one stock list. Calls that touch the list take a single mutex, while
 * searches by id read a separate map that is replaced whole and so needs no mutex. After a change
 * of the list IndexSymbols has to run, or searches go on answering from the former map.
 */
#include "services/SharedSymbolList.h"

#include "libs/quotes/RwProxy.h"

namespace {

std::string KeyOf(const CString& id)
{
    CString key = id;
    return key.MakeUpper().Std();
}

}

CSharedSymbolList::CSharedSymbolList(std::unique_ptr<CStockList> list)
    : m_list(std::move(list))
{
    // From here on m_indexes is never null, even without a list, so FindSymbol can use it
    // unchecked.
    IndexSymbols();
}

int CSharedSymbolList::FindSymbol(const CString& id, int& index) const
{
    auto indexes = std::atomic_load(&m_indexes);
    auto found = indexes->find(KeyOf(id));
    index = found == indexes->end() ? -1 : found->second;
    return index >= 0;
}

void CSharedSymbolList::IndexSymbols()
{
    auto indexes = std::make_shared<Indexes>();
    {
        std::lock_guard guard(m_lock);
        CString id;
        for (int i = 0; m_list && i < m_list->GetCount(); ++i) {
            // try_emplace keeps the first index when an id occurs twice.
            if (m_list->GetSymbolCodeText(i, id))
                indexes->try_emplace(KeyOf(id), i);
        }
    }
    // A reader still holding the former map keeps it alive through its own shared_ptr.
    std::atomic_store(&m_indexes, std::shared_ptr<const Indexes>(std::move(indexes)));
}

int CSharedSymbolList::GetSymbolCode(int index, CString& id) const
{
    std::lock_guard guard(m_lock);
    id.Empty();
    return m_list && m_list->GetSymbolCodeText(index, id);
}

int CSharedSymbolList::GetSymbolCode(int index, char* id) const
{
    std::lock_guard guard(m_lock);
    *id = '\0';
    return m_list && m_list->GetSymbolCode(index, id);
}

CString CSharedSymbolList::GetSymbolsText(CStringArray* ids) const
{
    std::lock_guard guard(m_lock);
    if (!m_list)
        return {};
    CString id;
    for (int i = 0; ids && i < m_list->GetCount(); ++i) {
        m_list->GetSymbolCodeText(i, id);
        ids->Add(id);
    }
    return m_list->GetIDsText();
}

int CSharedSymbolList::GetCount() const
{
    std::lock_guard guard(m_lock);
    return m_list ? m_list->GetCount() : 0;
}

CListID CSharedSymbolList::GetListID() const
{
    std::lock_guard guard(m_lock);
    return m_list ? m_list->GetListID() : CListID();
}

void CSharedSymbolList::BuildIndex()
{
    std::lock_guard guard(m_lock);
    if (m_list)
        m_list->BuildIndex();
}

int CSharedSymbolList::IsCurrent()
{
    std::lock_guard guard(m_lock);
    return m_list && m_list->IsCurrent();
}

int CSharedSymbolList::ForwardNotify(const DataNotify& notify, CArray<int>* indexes)
{
    int result = 0;
    {
        std::lock_guard guard(m_lock);
        result = m_list ? m_list->FilterNotify(notify, indexes) : 0;
    }
    // IndexSymbols takes m_lock itself, and std::mutex isn't recursive, so the guard above must
    // have ended. A match at index 0 also gives 1, as (0 << 16) + 1, and just costs a rebuild.
    if (result == 1 && (notify.AsSunrise() || notify.AsTickListChange()))
        IndexSymbols(); // a ranking has reloaded itself
    return result;
}
