#pragma once

#include "libs/market/rwtypes.h"
#include "libs/symbols/ListID.h"
#include "libs/symbols/SymbolTable.h"

#include <map>
#include <memory>
#include <vector>

class CWnd;
class XmlDocument;

// A user's list: symbol ids in order, with headings "#text" between them. Positions count headings, indexes do not.
struct CQOSymbolList {
    CString id; // its name
    std::vector<CString> entries;
    int flags = 0;

    std::vector<CString> GetSymbols() const;
    CString GetText() const;
    void SetText(const CString& text);
};

// Symbol lists of the user, of the trade accounts and of the cloud, and the groups of the service. One object, owned by
// the symbol hub.
class CQOSymbolListMgr {
public:
    CSymbolTableMgr* GetSymbolTableMgr() { return &m_table; }

    // Reads the lists of that folder; repeated after every login.
    int Init(const CString& dataFolder, const CStringArray& defaultSymbols);
    // Reads the file again, unless changes of the user wait to be saved; what is in memory takes the place of a damaged
    // one.
    int UpdateQOSymbolList();
    int RevertSymbolLists(); // to those of the file, without these changes

    // Lists; type 1 user, 6 holdings, 8 cloud
    int GetQOSymbolListCount(int type = ListUser) const;
    int GetQOSymbolListInfo(int index, QOSymbolListInfo* info, int type = ListUser) const;
    int GetQOSymbolListName(const CString& id, CString& name, int type = ListUser) const;
    void GetDefaultListIdx(int& index) const; // -1 = none
    int GetSymbolList(const CString& id, CQOSymbolList*& list, int type = ListUser);
    int GetSymbolListIDs(int type, const CString& id, CString* text, CStringArray* ids) const;
    int GetSymoblIDList(const CString& id, CString& symbols, int type = ListUser) const;
    int GetSymbolListName(const CString& id, CString& name, int type = ListUser) const
    {
        return GetQOSymbolListName(id, name, type);
    }
    int GetSymbolListCount(int type = ListUser) const { return GetQOSymbolListCount(type); }
    int GetSymbolListInfo(int index, CString& id, CString& name, CString& symbols, int type = ListUser) const;
    int CheckValidSymbolList(const CString& id, int type = ListUser) const;
    int CheckSymbolListExist(const CString& id, int type = ListUser) const { return CheckValidSymbolList(id, type); }

    // Changes of user lists; memory only, until they are saved.
    int AddSymbolList(const CString& id, int type, const CString& name, const CString& symbols, int flags = 0);
    int RemoveSymbolList(const CString& id);
    int RenameSymbolList(const CString& id, const CString& name);
    // What the user list of that former name is called now; empty when there is none.
    CString GetNewName(const CString& formerName) const;
    // Has the user renamed or deleted a list of that name? Pages that were saved before still carry it.
    bool IsFormerName(const CString& name) const { return m_newNames.contains(name); }
    int MoveSymbolList(int from, int to);
    int InsertSymbolList(const CString& id, int position, const CString& symbol, int before);
    int ReplaceSymbolList(const CString& id, int position, const CString& symbol);
    int DeleteSymbolList(const CString& id, int position);
    int SwapSymbolList(const CString& id, int a, int b);
    int SetDefaultList(int index);
    int SaveSymbolList();
    // A list that a page has brought while the changes of a dialog wait: it waits with them, and outlives their revert.
    int SaveWithChanges(const CString& id);
    bool HasUnsavedLists() const { return !m_isSaved; }
    static void ReplaceSymbolListExchID(CString& id, const char* from, const char* to); // the suffix, in place

    // Groups of the service. A handle stays valid until the next change of its kind has been handled.
    int GetGroupCount(int kind, void* handle = nullptr) const;
    int GetGroupInfo(int kind, void* handle, int index, GroupInfo* info) const;
    int GetGroupName(int kind, const CString& id, CString& name) const; // "group" or "group,subgroup"
    int GetGroupName(int kind, void* handle, CString& name) const;
    int GetGroupHandle(int kind, const CString& id, void** handle) const; // ids first, then names
    int GetGroupSymbolCount(void* handle) const;
    int GetGroupSymbolInfo(void* handle, int index, RwSymbolInfo* info) const;
    int GetGroupListIDs(void* handle, CString& ids) const;
    // As the service has them now: rankings change without a change of their group.
    int ReadGroupSymbols(int kind, const CString& id, std::vector<CString>& symbols) const;
    std::vector<RwBaseAttr> GetBaseAttrs(int market, int kind) const;
    int UpdateGroupType(int kind);
    int UpdateGroup(int kind, const char*) { return UpdateGroupType(kind); }

    // Symbols and exchanges
    int GetSymbolInfo(const CString& id, RwSymbolInfo* info) const;
    int IsDefaultExchange(int exchange) const { return m_table.IsDefaultExchange(exchange); }
    void ReLoadDefaultExch();
    void SetUseUserDefExch(int uses) { m_usesOwnExchanges = uses != 0; }
    void UpdateDefaultExch(const CString& ids);
    int GetTradeLotSize(const CString& id) const; // shares per lot
    int UpdateExchSymbolChange(int, const char*, int, int) { return 1; } // lists keep ids alone

    // Holdings of trade accounts, as lists of type 6
    int UpdateTSLogin(const char* service); // those of clients who have left go
    int UpDataTSAccHodling(const char* service, const char* account, int kind);
    // What is shown for a list: the default one for an empty id. For the holdings of a client who has left, others
    // stand in until he is back.
    CListID GetShownList(const CListID& list) const;
    int GetTSSymbolLists(const char* service, int kind, const char* account, CString& symbols) const;
    void AddExtraQOInfo(const CString& features) { m_features = features; }
    void RemoveExtraQOInfo() { m_features.Empty(); }

    int SetCloudeList(const CString& id, const CString& name, const CString& symbols);
    void ClearCloudLists() { m_cloudLists.clear(); }

    // ---- Dialogs (SymbolDialogs.cpp). Non-zero when the user agreed and something changed; the caller tells the
    // others.

    // Out of all lists; the id of a cloud list goes in and out without its group.
    static int DoSelectUI(CQOSymbolListMgr* lists, CSymbolTableMgr* table, CWnd* parent, int& type, CString& id);
    // Which of the user's lists hold the symbol, or many symbols parted by commas.
    static int DoSymbolAddUI(CQOSymbolListMgr* lists, CSymbolTableMgr* table, CWnd* parent, const CString& symbol,
        const CString& currentList);
    static int DoGroupSymbolAdd(CQOSymbolListMgr* lists, CSymbolTableMgr* table, CWnd* parent, const CString& symbols);
    static int DoSearchUI(
        CQOSymbolListMgr* lists, CSymbolTableMgr* table, CWnd* parent, const CString& text, RwSymbolInfo* found);
    // One list of the user, or of the cloud.
    static int DoGroupListUI(CQOSymbolListMgr* lists, CSymbolTableMgr* table, CQOSymbolList* list, CWnd* parent);
    static int DoCloudGroupListUI(CQOSymbolListMgr* lists, CSymbolTableMgr* table, CQOSymbolList* list, CWnd* parent);
    // All of them.
    static int DoSymbolListUI(CQOSymbolListMgr* lists, CSymbolTableMgr* table, CWnd* parent);
    static int DoCloudSymbolListUI(CQOSymbolListMgr* lists, CSymbolTableMgr* table, CWnd* parent);
    // Indicators of the service; name and code stay empty when cancelled.
    static int DoSearchCommIndi(CQOSymbolListMgr* lists, CSymbolTableMgr* table, CWnd* parent, const CString& current,
        CString& name, CString& code, const CString& title, const CString& nameHeading, int infoTable);
    static int DoSearchFinIndi(CQOSymbolListMgr* lists, CSymbolTableMgr* table, CWnd* parent, const CString& current,
        CString& name, CString& code);
    static int DoSearchOptionIndi(CQOSymbolListMgr* lists, CSymbolTableMgr* table, CWnd* parent, const CString& current,
        CString& name, CString& code, CString& number);

private:
    using Lists = std::vector<CQOSymbolList>;

    bool Load();
    bool Read(const XmlDocument& document);
    bool ReadFirstLists();
    int MarkEdited();
    void GiveUpName(const CString& former, const CString& present);
    CString GetFile() const { return m_folder + "\\SymbolList.xml"; }
    const Lists& ListsOf(int type) const;
    Lists& ListsOf(int type) { return const_cast<Lists&>(std::as_const(*this).ListsOf(type)); }
    const CQOSymbolList* Find(const CString& id, int type) const;
    CQOSymbolList* FindUserList(const CString& id) { return const_cast<CQOSymbolList*>(Find(id, ListUser)); }
    const std::vector<market::Group>& Groups(int kind) const;

    CSymbolTableMgr m_table;
    CString m_folder;
    CStringArray m_defaultSymbols;
    Lists m_userLists;
    std::map<CString, CString> m_newNames; // by former name; empty for a deleted list
    Lists m_waitingLists; // to be saved, whatever becomes of the other changes
    Lists m_holdings;
    Lists m_cloudLists;
    int m_defaultList = 0;
    bool m_isSaved = true;
    bool m_usesOwnExchanges = false;
    CString m_features;
    mutable std::map<int, std::shared_ptr<const std::vector<market::Group>>> m_groups;
};
