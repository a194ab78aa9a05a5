#pragma once

#include "platform/afx.h"

class CListID;
class CNewsArray;
class CNewsCriteria;
class CQOSymbolListMgr;
class CRssNewsMgr;
class CStockNewsArray;
class DataNotify;
struct NewsKey;
struct RwNewsHeadline;

// Objects of higher folders that the symbol hub owns, as far as it calls them.
class INewsCage {
public:
    virtual ~INewsCage() = default;
    virtual int OnNotify(const DataNotify& notify) = 0; // 0: no window gets it
    virtual void LoadCategories() { }
    virtual void ReloadProviders() { }
    virtual void ClearHeadlines() { }
    virtual void RemoveProviderHeadlines(const char* provider) { }
    virtual CNewsArray* CopyNewsArray() { return nullptr; } // the caller deletes it
    virtual CNewsCriteria* NewCriteria() { return nullptr; } // filled; the caller deletes it
    virtual int FillCriteria(CNewsCriteria* criteria) { return 0; }
    virtual int GetDetail(const RwNewsHeadline& headline, char** text, int* length) { return 0; }
    virtual int GetStartDate(CString& date) { return 0; }
    virtual int GetLatestDate(CString& date) { return 0; }
    // A symbol's own news; null when it can't be loaded. The caller deletes it.
    virtual CStockNewsArray* NewStockNews(const CString& symbol, int endDate, int days) { return nullptr; }
};

class IAutoPlayList {
public:
    virtual ~IAutoPlayList() = default;
    virtual void Load(const CString& folder) = 0;
};

class ICloudListService {
public:
    virtual ~ICloudListService() = default;
    virtual int Create(CWnd* parent, UINT id) = 0; // succeeds at once when its window exists
    virtual void SetSymbolListMgr(CQOSymbolListMgr* lists) { }
    virtual void OnListsChanged() { }
};

// A notice in the corner of the screen.
struct SystemNotice {
    CString text;
    CString title;
    CString source; // "source,date,address"
    UINT showDelay = 0;
    int animation = 2;
    UINT anchorId = 6541;
};

// A line of the message board.
struct SystemMessage {
    CString id;
    CString applicationId;
    CString title;
    CString source;
    CString date;
    CString address;
    CString content;
};

// What the page of updates does when it opens.
enum UpgradeOption : int { UpgradeNone = 0, UpgradeDownload = 1, UpgradeCheck = 2 };

enum class TradeSessionChange { LoggedIn, LoggedOut };

// What the services ask of the program above them. Every operation has the answer of a program without frames.
class IServiceHost {
public:
    virtual ~IServiceHost() = default;

    virtual CWnd* GetWnd() = 0; // the frame manager's
    virtual long long GetServerTime(int force = 0) { return 0; } // seconds since 1970
    virtual BOOL SendToAllMainFrames(UINT message, WPARAM wParam = 0, LPARAM lParam = 0, bool onlyWhenReady = false)
    {
        return FALSE;
    }
    virtual int ShowAppMessage(const CString& text, CWnd* owner, UINT style) { return 0; }
    virtual void CloseSplash() { }

    // Connection; states are LoginState
    virtual void SetLoginState(int state, const CString& text) { }
    virtual void SetConnStatus(int code) { } // a ConnCode
    virtual int GetConnStatus() const { return 0; }
    virtual void UpdateCommStatusState(int state) { }
    virtual void SetQuoteConnected(bool isConnected) { } // tells plug-ins
    virtual void SetWarning(int kind, bool isOn) { }
    virtual void SetExiting(bool isExiting) { }
    virtual void ConnectNews(bool isOn) { } // the news module, with the user's key
    // After a logout: ends the companion program and the trust page. True: log in again.
    virtual bool EndLoginExtras() { return false; }

    // Notices
    virtual void ShowLogoutNotice(const CString& text) { }
    virtual void ShowSystemNotice(const SystemNotice& notice) { }
    virtual void ShowDelayWarning(const CString& kind, const CString& seconds, const CString& show) { }
    virtual void ShowDelayIndicator(const CString& kind, const CString& seconds, const CString& show) { }
    virtual void QueueNotice(int log, const CString& text, int value = 0) { } // 0 quote, 1 report
    virtual void AddSystemMessage(const SystemMessage& message) { }
    virtual void SetHistoryUrl(const CString& address) { }
    virtual void ShowInMainFrames(const CString& text) { }

    // Updates of the program
    virtual int CheckAddOnVersionsXml(const CString& versions) { return 0; }
    virtual void CheckAddOnUpdates() { }
    virtual void UpgradeContinue(int option) { }
    virtual void ShowForceVersionPrompt() { } // the login service takes no program this old any more
    virtual void ShowCompanionDownload() { }

    // After a login
    // Refreshes the system files in a dialog that leaves the owner hidden, then connects the quote service. False: the
    // program has no such dialog, and nothing was done.
    virtual bool RunFirstRefresh(CWnd* owner) { return false; }
    virtual void LoadProductCatalogue() { } // of this user, with reminders of what expires
    virtual bool HasExpiredProducts() const { return false; } // until the login that renews them is done
    virtual void UpdateAppInitState() { }
    virtual void LoadServerSettings() { }
    virtual void EnableReportTray() { }
    virtual void SetActReportOptions(int twoDigits) { }
    virtual void SetCloudFirstLogin(bool isFirst) { }
    virtual void ChangeTradeBars() { }
    virtual void SetFeeSpecs(const CString& fees, const CString& taxes) { }
    virtual void InitAlertCentre() { }
    virtual void LogoutAlertCentre() { }
    virtual void ConnectCommandService(bool isOn) { }
    virtual void OnCloudLogout() { }
    virtual void SyncCloudFile(int type, int flag) { } // 1 symbol lists, 4 alerts
    virtual CString GetCloudListUpdate() { return {}; }
    virtual void OnUserListsChanged(const CString& text) { } // the cloud's turn
    virtual void RebuildCommandBars() { }
    virtual void RefreshColours() { }
    virtual void ShowHKUpdateCommand(bool isOn) { }
    virtual void ShowSalesTab(bool isOn, int mode) { }
    virtual void LoadPageNumbers(const CString& folder) { }
    virtual void ReloadMainConfiguration() { }
    virtual void ReloadDefaults() { } // def.xml of the user
    virtual void OnMsgData(int16_t type) { }
    virtual void RunRefreshDialog(CWnd* owner) { }
    // Dialogs over a window; non-zero when something has changed.
    virtual int EditSymbolLists(HWND owner, int listType) { return 0; }
    virtual int EditTitles(HWND owner) { return 0; }

    // Trade services
    virtual void ReloadUserTradeFiles(const CString& folder) { }
    virtual void OnTradeSession(TradeSessionChange change) { }
    virtual void SyncHoldingList(const CString& id, const CString& name, const CString& symbols) { }

    // Made here, owned by the symbol hub; null: the program has none.
    virtual std::unique_ptr<INewsCage> CreateNewsCage() { return nullptr; }
    virtual std::unique_ptr<IAutoPlayList> CreateAutoPlayList() { return nullptr; }
    virtual std::unique_ptr<ICloudListService> CreateCloudListService() { return nullptr; }
    // Owned by the service managers.
    virtual std::shared_ptr<CRssNewsMgr> CreateRssNewsMgr() { return nullptr; }
};
