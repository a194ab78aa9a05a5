#pragma once

#include "platform/text/string.h"

#include <map>
#include <set>
#include <vector>

// Values that the user keeps for a symbol or a kind of symbols: numbers, and lists whose texts and numbers run
// parallel. Read at the first use; written in one transaction.
class StockValues {
public:
    struct Entry {
        std::vector<CString> texts;
        std::vector<int> numbers;
    };
    using Key = std::pair<CString, CString>; // scope (symbol id in capitals, or "type:1") and name

    void SetFile(const CString& path);
    Entry* Find(const CString& scope, const CString& name);
    Entry& Get(const CString& scope, const CString& name); // to be changed; made when missing
    void Remove(const CString& scope, const CString& name);
    bool Save();

private:
    void Load();

    CString m_path;
    bool m_isLoaded = false;
    std::set<Key> m_changed; // only these are written: another program may have stored others
    std::map<Key, Entry> m_entries;
};

StockValues& GetStockValues();
