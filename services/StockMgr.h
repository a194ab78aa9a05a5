#pragma once

#include "libs/market/rwtypes.h"
#include "libs/quotes/DataNotify.h"
#include "libs/symbols/ListID.h"
#include "platform/afx.h"

#include <map>
#include <set>

class CColorSet;
class CNewsCriteria;
class CQOSymbolListMgr;
class CQOTitleMgr;
class CStockAttr;
class CStockKey;
class CStockList;
class CSymbolTableMgr;
class CTitleList;
class IAutoPlayList;
class ICloudListService;
class INewsCage;

using CColorSetUtil = CColorSet;

// The symbol hub: one hidden window through which every notification of the services reaches the windows of the
// program. It brings the program's tables up to date first. Panes, settings and plug-ins ask it for all that concerns
// symbols and lists. Non-zero is success; null: there is no such thing.
class CStockMgr : public CWnd {
public:
    CStockMgr();
    ~CStockMgr() override;

    using CWnd::Create;
    BOOL Create(CWnd* parent, UINT id);
    int Init(); // 0: the login service names no host or user
    void Term();
    void ReloadUserFiles(); // the folder of the settings, or the default exchanges, are others now
    void SaveTradeFiles(); // before others take their place
    void ReloadTradeFiles(); // trade settings and what the user has prepared; open windows follow

    int SendNotifyWndMsg(UINT message, WPARAM wParam, LPARAM lParam);

    // Windows that get the notifications of all services, in this order.
    int AddNotifyWnd(HWND window); // 0 when it is there already
    int RemoveNotifyWnd(HWND window);

    // Symbols and lists
    int LookUpSymbolGetValue(int field, const CString& symbol, const CString& exchange, long& value);
    int LookUpSymbolGetString(int field, const CString& symbol, const CString& exchange, CString& text);
    int LookUpSymbolGetInt(int field, const CString& symbol, const CString& exchange, int& value);
    int LookUpSymbolGetValue(int field, const CString& symbol, long& value)
    {
        return LookUpSymbolGetValue(field, symbol, {}, value);
    }
    int LookUpSymbolGetString(int field, const CString& symbol, CString& text)
    {
        return LookUpSymbolGetString(field, symbol, {}, text);
    }
    int LookUpSymbolGetInt(int field, const CString& symbol, int& value)
    {
        return LookUpSymbolGetInt(field, symbol, {}, value);
    }
    int LookUpSymbolClass(const CString& symbol, int* isEntitled); // may the user see the symbol?

    std::unique_ptr<CStockKey> CreateStockKey(const char* symbol, int mode = 0);
    CString NormalizeSymbol(const CString& symbol); // without the suffix of a default exchange

    CQOSymbolListMgr* GetSymbolListMgr() { return m_symbolLists.get(); }
    CSymbolTableMgr* GetSymbolTableMgr();
    CQOTitleMgr* GetTitleMgr() { return m_titles.get(); }

    // Replaces the id of a list that is gone by the default list, or by the first group that has symbols.
    int ResolveListID(CQOSymbolListMgr* lists, CListID* id);
    int SetDefaultListID(CQOSymbolListMgr* lists, CListID* id);
    int SetFirstGroupListID(CQOSymbolListMgr* lists, CListID* id);
    int AddUserSymbolList(CListID* id, int flag = 0);
    std::unique_ptr<CStockList> CreateStockList(CListID* id);
    // The first symbol of the list, or of the default list; the id becomes that of the list it is from.
    int GetFirstListSymbol(CString& symbol, CListID* id);

    int IsTitle(const CString& id);
    int GetDefaultTitleId(CString& id);
    std::unique_ptr<CTitleList> CreateTitleList(const CString& id);

    std::unique_ptr<CStockKey> CreateFixPageKey(const char* symbol);
    std::unique_ptr<CStockList> GetRelatedSymbols(const CStockAttr* symbol, int relation); // 1 to 7
    bool GetRelatedSymbolIDs(const CString& symbol, int relation, CStringArray* ids);
    std::unique_ptr<CStockList> GetBenchmarkList(const CStockAttr* symbol);
    bool GetBenchmarkSymbol(const CString& symbol, CString& benchmark);

    // The option catalogue
    int FindCatalogRow(const CString& itemKey, CStringArray* row);
    int GetCatalogLevels(CStringArray& markets, CStringArray& marketKeys);
    int GetCatalogChildren(const CString& marketKey, CStringArray& groups);
    int GetCatalogItems(const CString& marketKey, const CString& group, CStringArray& items, CStringArray& itemKeys);

    // News
    void RefreshNews(); // the next query fetches the headlines anew
    void RemoveProviderNews(const char* provider);
    int FillNewsCriteria(CNewsCriteria* criteria);
    std::string GetNewsDetail(const RwNewsHeadline& headline); // as the feed encodes it
    void ReloadNewsProviders();

    // Dialogs over a window; non-zero when something has changed.
    int ShowSymbolListUI(HWND owner);
    int ShowCloudSymbolListUI(HWND owner);
    int ShowTitleListUI(HWND owner);
    void ShowInMainFrames(const CString& text); // any thread

    CColorSetUtil* GetColorSetUtil() { return m_pColorSet; }
    void SetColorSet(CColorSetUtil* colors) { m_pColorSet = colors; }
    bool IsHKUpdateEnabled() const { return false; } // the frames ask; quotes of Hong Kong come by themselves
    bool IsQuoteConnected() const { return m_bQuoteConnected != 0; }
    void SetQuoteConnected() { m_bQuoteConnected = 1; }
    const CString& GetHtmlServer() const { return m_strHtmlServer; }
    void SetHtmlServer(const CString& host) { m_strHtmlServer = host; }
    const CString& GetUserId() const { return m_strUserId; }
    ICloudListService* GetAttachedObject() { return m_cloudLists.get(); }
    IAutoPlayList* GetAutoPlayList() { return m_autoPlayList.get(); }
    INewsCage* GetNewsCage() { return m_newsCage.get(); }

    // Entitlements, by exchange code ("TW")
    int LoadExchAuthMap();
    void ClearExchAuthMap() { m_entitlements.clear(); }
    int IsExchAuthorized(const CString& exchange, int* isEntitled);
    int IsAnyExchAuthorized(const CString& exchanges, int* isEntitled);
    const QosAuth* GetExchAuth(const CString& exchange) const;

    // Salespeople see the accounts that they serve.
    int GetVelInfoText(CString& id, CString& second, int entry, int onlyWhenLoggedIn);
    int SetSalesMessageSubscription(const CString& id, const CString& key, bool isAdded);
    int RefreshSalesMessage(const CString& id, const CString& key);
    int RefreshVelMode();
    int RefreshSalesAuthorization(int mode); // 0 ends it, 2 after a login
    int ReloadSalesAccountFilter(int onlyWhenLoggedIn);
    int IsSalesAccountAllowed(const CString& account) const;
    int GetSalesAccountFilterText(CString& accounts) const;

private:
    LRESULT OnRwNotify(WPARAM kind, LPARAM payload);
    LRESULT OnQOSNotify(WPARAM kind, LPARAM payload);
    LRESULT OnMsgNotify(WPARAM kind, LPARAM payload);
    LRESULT OnVelNotify(WPARAM kind, LPARAM payload);
    LRESULT OnMsgNotify2(WPARAM kind, LPARAM payload);
    LRESULT OnShowText(WPARAM, LPARAM text);

    bool PrepareQuoteNotify(const DataNotify& notify); // false: no window gets it
    void OnSystemStatus(int code);
    void OnInfoDataChange(int table);
    void OnServerTime();
    void OnLoggedIn();
    void OnLoggedOut();
    void OnTradeService(const QosTSState& state);
    void OnHolding(const QosHolding& holding);
    void OnCommand(const QosCommand& command);
    void OnLoginCommand(const QosCommand& command);
    void OnStateCommand(int state);

    int InitSymbolListMgr();
    void ApplyInitRule();
    void RegisterExcelAddinPath();
    void UseUserFolder();
    void PrepareSystemFiles();
    void ReadRealTimeSort();
    std::unique_ptr<CStockList> MakeRelationList(const CStockAttr* symbol, int relation);
    bool GetSalesAccounts(bool fromServer, int onlyWhenLoggedIn, CStringArray& accounts);
    void SetSalesAccountFilter(const CStringArray& accounts);
    void RegisterSalesAccounts(int mode);

    // One that leaves during a pass keeps its place until the end of it, so that no other is left out.
    struct NotifyWnd {
        HWND window;
        bool hasLeft = false;
    };
    std::vector<NotifyWnd> m_notifyWnds;
    int m_runningPasses = 0;
    std::unique_ptr<CQOSymbolListMgr> m_symbolLists;
    std::unique_ptr<CQOTitleMgr> m_titles;
    std::unique_ptr<INewsCage> m_newsCage;
    std::unique_ptr<IAutoPlayList> m_autoPlayList;
    std::unique_ptr<ICloudListService> m_cloudLists;
    CString m_strHtmlServer;
    CString m_strUserId;
    CString m_userOfTradeFiles;
    CString m_features; // given to the symbol lists at the login
    CString m_uiFunctions;
    std::set<CString> m_salesAccounts;
    int m_bSalesAuthValid = 1;
    int m_velMode = 0;
    std::map<CString, QosAuth> m_entitlements;
    CColorSetUtil* m_pColorSet = nullptr;
    int m_bQuoteConnected = 0;

    DECLARE_MESSAGE_MAP()
};

using CStockMgrUtil = CStockMgr;

// Null before the frame manager made it and after its end.
CStockMgr* GetSymbolHub();
CQOSymbolListMgr* GetSymbolLists();
std::optional<int> GetSymbolType(const CString& symbol); // nothing for an unknown one
