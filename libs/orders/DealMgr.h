#pragma once

#include "libs/broker/GxProxy2.h"
#include "libs/orders/NotifyWindows.h"
#include "libs/orders/Order.h"
#include "libs/orders/PlaceMemory.h"
#include "libs/orders/TradeColor.h"
#include "libs/orders/TradeMessages.h"
#include "libs/orders/TradeSetting.h"
#include "libs/orders/Verdict.h"

class BrokerActions;
class CTradeCenter;
class OrderGate;
struct BrokerAction;

// The program's store of the user's logins and accounts.
class IAccountMgr {
public:
    virtual ~IAccountMgr() = default;
    virtual CString GetDefAccount(const CString& kindKey) = 0; // "S", "F" or "H"; empty for none
    virtual void GetUIDList(CStringArray* userIds) = 0;
    virtual void GetAccountSort(CStringArray* accountIds) = 0;
};

// The accounts of a trade service, in the user's order. Pointers to them hold until the next UpdateAccount.
class CTradeServiceQot {
public:
    const std::vector<AccInfo>& GetAccounts() const { return m_accounts; }
    std::vector<const AccInfo*> GetAccountsFor(GX_DEAL market) const;
    const AccInfo* FindAccount(const CString& id, GX_DEAL market = GX_DEAL_NONE) const;
    bool HasMarketGroup(int accountKind) const;
    // Of the client who signed in first: what he has at the broker beside trading is his alone. Null: nobody is in.
    const AccInfo* GetMainAccount() const;
    PlaceMemory& GetPlaces() { return m_places; } // of the windows that trade there

private:
    friend class CDealMgr;

    std::vector<AccInfo> m_accounts;
    PlaceMemory m_places;
};

// Whether a send asks the user first.
enum OrderConfirmation : int {
    ConfirmAlways = 0,
    ConfirmBySettings = 1, // not when he has switched it off for the market of every order
    ConfirmedAlready = 2, // the caller has asked, or has a switch of its own
};

// What went wrong with an order, in one line.
struct UnreadResult {
    CString service, account;
    int accountKind = GX_ACCOUNT_NONE; // several markets may have one number; none: any of them
    CString text;
    bool operator==(const UnreadResult& other) const = default;
};

// Trade services, their accounts, the user's trade settings, and the way to the order gate. UI thread. An unknown
// service id gives an empty answer; an empty one means the active service.
class CDealMgr {
public:
    static inline int bDelayQuery = 0; // 1 while a login runs: views start no query
    static inline DWORD dwResetFlag = 0;
    static inline CTradeColor oColor;
    // The account last traded with, and last looked at.
    static inline CString strAccLastTradeID, strAccLastTradeIDFutOpt, strAccLastTradeIDHK;
    static inline int nAccLastType = GX_ACCOUNT_NONE;
    static CString& LastTradeAccount(int accountKind);

    CDealMgr();
    ~CDealMgr();

    // After GxInitData; the first service becomes the active one.
    BOOL Init(CWnd* owner, int = 0, const char* = "", int = 1);
    void Term();

    // Sending. The orders stay the caller's and get their outcome (COrder::GetOutcome); refusals and unclear answers
    // have been shown to the user. Non-zero when any was accepted or is unclear. Messages run meanwhile. The windows
    // of AddNotifyWnd and the view get WM_ORDER_NOTICE. `openReport`: the user may be led to them, since he has turned
    // to nothing else meanwhile. `onLeaving` runs just before the broker gets them, for whoever has to store that
    // first; only if it says that they may do they leave.
    int SendOrder(const COrderArray& orders, int option, int* openReport, CWnd* owner, CWnd* view,
        int confirmation = ConfirmBySettings, const std::function<Verdict()>& onLeaving = {});
    // The same for what nobody clicked for: not confirmed and not split, but within the safety limits.
    // Those that were approved to wait kept them then. The occasion stands above whatever the user has to read of them.
    int SendSpecialOrder(const COrderArray& orders, int* openReport, CWnd* owner, AUTH_OPTION option = AUTH_NEWORDER,
        const CString& occasion = {});
    // For an order that waits in the program until the condition holds, which names that price, and goes as a special
    // one then. What can be judged already is judged as for one that is sent, before the user is asked. The order then
    // names its service. A warning is always shown.
    bool ApproveWaitingOrder(COrder& order, const CString& condition, double touchPrice, CWnd* owner,
        OrderConfirmation confirmation, const CString& warning = {});
    // For a stored order that is unclear: asks the broker, and tells with WM_ORDER_NOTICE.
    void SettleUnclearOrder(const COrder& order);
    std::vector<COrder> ListUnclearOrders() const; // new ones that the broker may have, wherever they were given
    // What else the broker does once for an account: asks the user by `confirm`, sends it, and tells its outcome
    // whatever has become of the window.
    void SendAction(const BrokerAction& action, const std::function<bool()>& confirm, CWnd* owner);
    bool IsSending() const; // whoever sends needs the accounts, even when his window is gone
    bool IsAnyOutcomeUnread() const; // a box that the user should read before he goes still stands
    std::vector<UnreadResult> ListUnreadResults() const; // whose box the user hasn't closed himself
    std::vector<UnreadResult> TakeUnreadResults(); // and their boxes go
    void GetOrderTDate(COrder* order) const; // and sets or clears ORDER_SUSPENDED
    // Signs and runs any other request, with the windows alive. Null without an answer.
    CComPtr<ITSResult> HandleRequest(ITSRequest* request, int seconds = 30);
    void CancelRequest(); // the one that HandleRequest waits for

    void AddNotifyWnd(HWND window) { m_windows.Add(window); }
    void RemoveNotifyWnd(HWND window) { m_windows.Remove(window); }
    void SendNotifyWndMsg(UINT message, WPARAM wParam, LPARAM lParam, HWND also = nullptr);
    // The order forms, which hear of accounts, settings and each other through WM_TRADE_ACTION.
    NotifyWindows& GetForms() { return m_forms; }
    CTradeCenter* GetTradeCenter() const { return m_center.get(); } // null before Init
    void ActReportNotify(const COrder* report); // its account is read anew

    // Services
    CString GetActServiceTSID() const { return m_activeId; }
    BOOL SetActService(const char* tsid);
    CComPtr<ITSObject> GetTSObject(const char* tsid = "") const;
    ITSConfig& GetConfigObject(const char* tsid = "") const; // an unknown service has an empty one
    int TradeConnState(const char* tsid = "") const;
    bool IsConnected(const char* tsid = "") const { return TradeConnState(tsid) >= GXP_LOGGED_IN; }
    void SetTradeConnState(const char* tsid, int state);
    int IsTradeSimType() const { return m_simulation == 2; }
    void SetTradeSimType(int type) { m_simulation = type; } // 0 off, 1 off by the configuration, 2 on

    // Accounts
    void SetAccMgrIF(IAccountMgr* store) { m_accountStore = store; }
    IAccountMgr* GetAccMgrIF() const { return m_accountStore; }
    // Where it lies for whom order windows work, until the next start of the program. Null: nowhere.
    void SetPlaceStore(CRegConfig* settings) { m_placeStore = settings; }
    // After a login, a logout or a change of the accounts: reads them anew and tells the order forms.
    BOOL UpdateAccount(const char* tsid = "");
    CTradeServiceQot* GetTradeService(const char* tsid = "");
    CTradeServiceQot& GetLogins(const char* tsid = ""); // the same, but an unknown service has an empty one
    const AccInfo* FindAccountOf(const COrder& order); // null: its client isn't signed in
    DWORD GetAccountSupportTrade(const char* tsid) const;
    BOOL IsSupportedTradeSymbolType(const char* tsid, int symbolType) const;
    // The one last traded with, else the user's default, else the first. Null: none for that market.
    const AccInfo* GetDefaultAccount(GX_DEAL market, const char* tsid = "");
    bool IsDefaultAccount(const AccInfo& account) const; // the user has ticked it
    BOOL BuildRequestAccInfo(ITSObject* service, GXP_ACCOUNT_INFO& info, const char* account, const char* source = "5",
        int accountKind = GX_ACCOUNT_NONE) const;
    int CanHedge(const CString& symbol, const AccInfo* account) const; // 0 no, 1 buying first, 2 both ways

    // Settings
    CTradePriceSetting* GetTradeSetting() { return &m_setting; }
    BOOL LoadSetting(const char* folder);
    BOOL SaveTradeSetting(); // and the order forms follow

    // Symbols
    static CString GetTfxNID(const CString& symbol); // the contract that a continuous one stands for; others stay
    static BOOL IsAllDayTradeSymbol(int exchange, const CString& symbol, CString& dayTwin);
    static BOOL IsInGroup(const CString& symbol, int kind, const CString& product, const char* = "");
    static std::vector<GX_OFFSET> GetOffSetAry(int market);

private:
    CString Resolve(const char* tsid) const { return tsid && *tsid ? CString(tsid) : m_activeId; }
    void TellForms();
    const AccInfo* FindChosenDefault(GX_DEAL market, const char* tsid);
    void TakeDefaultAccounts(const std::vector<AccInfo>& before);

    CString m_activeId;
    std::map<CString, CTradeServiceQot> m_services;
    CTradePriceSetting m_setting;
    CString m_settingPath;
    IAccountMgr* m_accountStore = nullptr;
    CRegConfig* m_placeStore = nullptr;
    int m_simulation = 0;
    NotifyWindows m_windows, m_forms;
    CComPtr<ITSRequest> m_pending;
    std::unique_ptr<CTradeCenter> m_center;
    std::shared_ptr<OrderGate> m_gate; // a running send holds it too
    std::shared_ptr<BrokerActions> m_actions; // as well
};

CDealMgr* DealMgr(); // never null
