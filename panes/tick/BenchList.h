#pragma once

#include "platform/text/string.h"

#include <vector>

class CStockKey;

// The symbols that the intraday chart can draw beside a symbol, and which of them the user has checked. Kept per
// symbol.
class CBenchList {
public:
    enum Kind { Relative = 0, Absolute = 1 }; // drawn by their change, or by their value
    static constexpr int CustomRows = 5; // typed by the user; only Relative lists store them
    static constexpr const char* StoredIndexName = "BenchmarkType"; // of a symbol: the kind that is drawn

    struct Entry {
        CString symbol;
        bool isChecked = false;
        bool operator==(const Entry&) const = default;
    };

    explicit CBenchList(int kind)
        : m_kind(kind)
    {
    }
    bool operator==(const CBenchList&) const = default;

    int GetKind() const { return m_kind; }

    int GetCount() const { return static_cast<int>(m_entries.size()); }
    const CString& GetSymbol(int index) const { return m_entries[index].symbol; }
    bool IsChecked(int index) const { return m_entries[index].isChecked; }
    void SetChecked(int index, bool isChecked) { m_entries[index].isChecked = isChecked; }
    int GetCheckedCount() const;
    std::vector<Entry>& GetEntries() { return m_entries; }

    // Safe for any row.
    CString GetCustomSymbol(int row) const;
    bool IsCustomChecked(int row) const;
    int GetCustomCheckedCount() const;
    void SetCustomSymbol(int row, const CString& symbol);
    void SetCustomChecked(int row, bool isChecked);

    // What is drawn, in order: checked entries, then checked custom rows that name a symbol.
    std::vector<CString> GetCheckedSymbols() const;
    // Gives its marks to the same symbols of a list of its kind.
    bool ApplyChecksTo(CBenchList* other) const;

    // All do nothing without a key.
    void LoadStored(CStockKey* key);
    void LoadFromService(CStockKey* key);
    void SaveList(CStockKey* key) const;
    void SaveCustom(CStockKey* key) const;
    // The service's symbols with the marks that the symbol has stored, or with those of this list; then saved.
    void Refresh(CStockKey* key, bool takesStoredMarks);

private:
    const char* GetStoredName() const;

    int m_kind;
    std::vector<Entry> m_entries;
    std::vector<Entry> m_custom { CustomRows };
};
