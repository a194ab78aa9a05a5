#pragma once

#include "libs/market/rwtypes.h"
#include "libs/quotes/DataNotify.h"
#include "libs/symbols/ListID.h"
#include "platform/afx.h"

#include <bitset>
#include <string>
#include <unordered_map>

class CQOSymbolListMgr;
class CStockKey;
class CStockMgr;

// The ids of the known ones among symbols that are separated by commas.
std::vector<CString> ResolveSymbols(const CString& ids);

// Symbol ids and the indexes that they stand for in a list or a grid: one id may have many, as an underlying has
// options. Case is ignored.
class CStockTable {
public:
    void Add(const CString& id, int index);
    void RemoveAll() { *this = {}; }
    int Lookup(const char* id, CArray<int>* indexes = nullptr) const; // the first index, -1 when absent
    bool IsEmpty() const { return m_indexes.empty(); }

private:
    // Every pane asks its table about every tick, and mostly in vain: a clear bit says so without a search.
    static constexpr std::size_t FilterBits = 4096;
    static std::size_t GetFilterBit(std::string_view id);

    std::bitset<FilterBits> m_filter;
    std::unordered_map<std::string, std::vector<int>> m_indexes; // by upper-case id
};

// A symbol of a list.
class CStockInfo {
public:
    explicit CStockInfo(const RwSymbolInfo& symbol, bool isSelected = false);
    CStockInfo(CStockInfo&&) noexcept;
    CStockInfo& operator=(CStockInfo&&) noexcept;
    ~CStockInfo();

    RwSymbolInfo symbol {};
    bool isSelected = false;
    std::unique_ptr<CStockKey> key; // made when it is first asked for
};

// The symbols of a list id, in order. "Index" counts symbols; "position" counts the headings of a user's list too.
class CStockList : public CObject {
public:
    CStockList();
    ~CStockList() override;

    // Non-zero: loaded. `redirected` becomes 1 when the id was replaced by that of another kind: make the list anew.
    virtual int Setup(CStockMgr* hub, CQOSymbolListMgr* lists, CListID* id, int* redirected);

    int GetCount() const { return static_cast<int>(m_entries.size()); }
    int GetSymbolCodeText(int index, CString& id) const; // 0 and empty for a bad index
    int GetSymbolCode(int index, char* id) const; // 20 characters
    const RwSymbolInfo* GetSymbolInfo(int index) const;
    int FindSymbol(const CString& id, int& index) const; // -1 when absent
    int Contains(const CString& id) const;
    const CListID& GetListID() const { return m_id; }
    const CListID& GetShownID() const { return m_shownId; } // see CQOSymbolListMgr::GetShownList
    // Position in the stored list and text of each heading.
    const std::vector<std::pair<int, CString>>& GetSections() const { return m_sections; }
    CString GetIDsText() const; // comma list
    virtual CString GetName() const;
    bool IsSelected(int index) const;
    bool IsFixed() const { return m_id.GetType() == ListExplicit; } // list and group changes don't touch it
    void SetShown(bool isShown) { m_isShown = isShown; }
    bool IsShown() const { return m_isShown; }

    // Made on first use; owned by the list. Null for a bad index or an unknown symbol.
    CStockKey* GetStockKey(int index);

    // Data of the entries at these indexes, null = all.
    void RequestQuotes(const CArray<int>* indexes = nullptr, int flag = 1);
    int SubscribeQuotes(const CArray<int>* indexes = nullptr, int flag = 0);

    // Does a notification of the quote service concern the list, and which of its entries? Indexes are appended.
    // Without a table the list's own is asked (BuildIndex).
    virtual int FilterNotify(const DataNotify& notify, CArray<int>* changed = nullptr, CStockTable* table = nullptr);
    void BuildIndex();
    // Non-zero: its source still holds the same symbols; 0: make the list anew.
    virtual int IsCurrent();

    void FillFromRelations(const std::vector<RwRelation>& relations);

    // Changes of a user's list, in memory until it is saved.
    int DeleteSymbol(const CString& list, int position, int index);
    int InsertSymbol(const CString& list, int position, int index, const CString& symbol, int before);
    int ReplaceSymbol(const CString& list, int position, int index, const CString& symbol);
    int SwapSymbols(const CString& list, int positionA, int positionB, int indexA, int indexB);

protected:
    virtual std::vector<CString> ReadSource() const; // the ids that the source holds now
    void Reload();

    CStockMgr* m_hub = nullptr;
    CQOSymbolListMgr* m_lists = nullptr;
    CListID m_id;

private:
    CStockInfo MakeEntry(const CString& id) const;
    void AfterEdit();
    void Renumber();
    void ReadSections();
    int FilterExchange(int exchange, CArray<int>* changed, const CStockTable& table) const;
    int FilterSymbolChange(const RwExchSymbolChange& change, CArray<int>* changed, const CStockTable& table) const;
    int FilterGroup(int kind, const char* group) const;

    CListID m_shownId;
    std::vector<CStockInfo> m_entries;
    std::vector<CString> m_source; // ids as the source had them
    std::unordered_map<std::string, int> m_indexes;
    std::vector<std::pair<int, CString>> m_sections;
    CStockTable m_table;
    unsigned long m_quoteList = 0;
    bool m_isShown = false;
};

// The members of a group of the service, or of a list of the cloud.
class CGroupList : public CStockList {
public:
    CString GetName() const override;

protected:
    std::vector<CString> ReadSource() const override;
};

// A ranking whose members come and go during the day. When they have, it reloads itself and answers a notification with
// non-zero but no index.
class CSpecialList : public CGroupList {
public:
    ~CSpecialList() override;

    int Setup(CStockMgr* hub, CQOSymbolListMgr* lists, CListID* id, int* redirected) override;
    void GetTitle(CString& title) const; // its name, and the time of the ranking once one has come
    int FilterNotify(const DataNotify& notify, CArray<int>* changed = nullptr, CStockTable* table = nullptr) override;

private:
    CString GetRankingSymbol() const;

    int m_time = -1; // hhmmss, of the last ranking
    std::unique_ptr<CStockKey> m_ranking; // the symbol by which some services tell of it
};

// The group kind behind a kind of list; -1 for others.
int GetGroupKindOfList(int listType);
