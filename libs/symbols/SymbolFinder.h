#pragma once

#include "libs/controls/ListTools.h"
#include "libs/symbols/SymbolTable.h"

class CComboBox;

// A search field, a choice of markets and the list of what fits, which follows the typing. Part of a dialog, which
// tells it about changes of both.
class SymbolFinder {
public:
    void Attach(CDialog& dialog, int editId, int exchangeId, int listId, const CSymbolTableMgr& table);
    void SetText(const CString& text);
    void Update();
    bool TakeKey(const MSG& message) { return m_dialog && PassKeysToList(*m_dialog, message, m_editId, m_list); }
    CListCtrl& GetList() { return m_list; }

    int GetMatchCount() const { return static_cast<int>(m_found.size()); } // of those in the list
    bool HasMore() const { return m_hasMore; }
    std::vector<CString> GetSelectedIds() const;

private:
    CDialog* m_dialog = nullptr;
    const CSymbolTableMgr* m_table = nullptr;
    int m_editId = 0;
    int m_exchangeId = 0;
    CListCtrl m_list;
    std::vector<market::SymbolNo> m_found;
    bool m_hasMore = false;
};
