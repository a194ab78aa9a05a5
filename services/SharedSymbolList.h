#pragma once

#include "services/StockList.h"

#include <mutex>

// A list that several threads read: trades are matched on the service's thread without waiting for a change that the
// user interface makes. Without a list everything answers 0 or empty.
class CSharedSymbolList {
public:
    explicit CSharedSymbolList(std::unique_ptr<CStockList> list);

    int FindSymbol(const CString& id, int& index) const; // any thread, never blocks; -1 when absent
    int GetSymbolCode(int index, CString& id) const;
    int GetSymbolCode(int index, char* id) const; // 20 characters
    CString GetSymbolsText(CStringArray* ids = nullptr) const;
    int GetCount() const;
    CListID GetListID() const;
    void BuildIndex();
    void IndexSymbols(); // after a change of the list
    int IsCurrent();
    int ForwardNotify(const DataNotify& notify, CArray<int>* indexes = nullptr);

private:
    using Indexes = std::unordered_map<std::string, int>;

    mutable std::mutex m_lock;
    std::unique_ptr<CStockList> m_list;
    std::shared_ptr<const Indexes> m_indexes; // replaced, never changed
};
