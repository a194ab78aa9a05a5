/*
 * Keeps the latest symbols in a list that its manager holds by value, so a pointer from GetList
 * lives no longer than the manager.
 */
#pragma once

#include "platform/coll/arrays.h"

// The symbols that the user chose last, newest first.
class CRecentSymbolList {
public:
    int GetCount() const { return m_symbols.GetSize(); }
    const CString& GetAt(int index) const { return m_symbols.GetAt(index); }
    void AddHead(const CString& symbol);

    static constexpr int MaximumCount = 20;

private:
    friend class CRecentSymbolMgr;
    CStringArray m_symbols;
};

class CRecentSymbolMgr {
public:
    // Null until the manager has been marked as loaded, so callers must check it.
    CRecentSymbolList* GetList() { return m_isLoaded ? &m_list : nullptr; }
    void Add(const CString& symbol);
    int Reload();
    void Write();
    int GetSymbolWindowHeight() const; // -1 when absent
    void SetSymbolWindowHeight(int height);

private:
    CRecentSymbolList m_list;
    bool m_isLoaded = false;
};
