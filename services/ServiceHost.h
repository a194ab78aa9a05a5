#pragma once

#include "platform/afx.h"

class CListID;
class CNewsCriteria;
class CQOSymbolListMgr;
class CRssNewsMgr;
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
    virtual int FillCriteria(CNewsCriteria* criteria) { return 0; }
    virtual std::string GetDetail(const RwNewsHeadline& headline) { return {}; }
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
    virtual void SetSymbolListMgr(CQOSymbolListMgr* lists) = 0; // of the user who has logged in
    virtual void OnListsChanged() = 0; // by the user
};

// A notice in the corner of the screen.
struct SystemNotice {
    CString text;
    CString title;
    CString date;
    CString address; // of more about it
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
    CString idType; // "1": of the system
    CString sequence;
};

// What the page of updates does when it opens.
enum UpgradeOption : int { UpgradeNone = 0, UpgradeDownload = 1, UpgradeCheck = 2 };

// What the services ask of the program above them, by subject. The program is an IServiceHost. Each other subject is
// answered by a feature of its frame manager, else by the frame manager itself, or by nobody: see GetHost.
class IServiceHost {
public:
    virtual ~IServiceHost() = default;

    virtual CWnd* GetWnd() = 0; // the frame manager's
    virtual std::vector<CObject*> ListSubjectHosts() const = 0;
    virtual BOOL SendToAllMainFrames(UINT message, WPARAM wParam = 0, LPARAM lParam = 0, bool onlyWhenReady = false)
        = 0;
    virtual int ShowAppMessage(const CString& text, CWnd* owner, UINT style) = 0;
    virtual void ShowInMainFrames(const CString& text) = 0;
    virtual void CloseSplash() = 0;
    virtual void SetExiting(bool isExiting) = 0;
};

class IClockHost {
public:
    virtual ~IClockHost() = default;

    virtual long long GetServerTime() = 0; // seconds since 1970
};

// States are LoginState.
class IConnectionHost {
public:
    virtual ~IConnectionHost() = default;

    virtual void SetLoginState(int state, const CString& text) = 0;
    virtual void SetConnStatus(int code) = 0; // a ConnCode
    virtual int GetConnStatus() const = 0;
    virtual void UpdateCommStatusState(int state) = 0;
    virtual void ShowLogoutNotice(const CString& text) = 0;
    virtual void QueueNotice(int log, const CString& text, int value = 0) = 0; // 0 quote, 1 report
    virtual void SetReloginAfterLogout() = 0; // for the next logout only
    // After a logout: ends the companion program and the trust page. True: log in again.
    virtual bool EndLoginExtras() = 0;
};

class IReportTrayHost {
public:
    virtual ~IReportTrayHost() = default;

    virtual void EnableReportTray() = 0; // there is a channel for order reports
};

// What a login brings: system files, products, settings of the server.
class ISessionHost {
public:
    virtual ~ISessionHost() = default;

    // Refreshes the system files in a dialog that leaves the owner hidden, then connects the quote service. False:
    // nothing was done.
    virtual bool RunFirstRefresh(CWnd* owner) = 0;
    virtual void RunRefreshDialog(CWnd* owner) = 0;
    virtual void LoadProductCatalogue() = 0; // of this user, with reminders of what expires
    virtual bool HasExpiredProducts() const = 0; // until the login that renews them is done
    virtual void UpdateAppInitState() = 0;
    virtual void LoadServerSettings() = 0;
};

// Newer versions of the program.
class IUpdateHost {
public:
    virtual ~IUpdateHost() = default;

    virtual void CheckAddOnUpdates() = 0;
    virtual void CheckAddOnVersionsXml(const CString& versions) = 0; // a broker's list
    virtual void UpgradeContinue(int option) = 0;
    // A login takes no program this old any more; an empty reason gets a general one.
    virtual void ShowForceVersionPrompt(const CString& reason) = 0;
};

// The user's files, and what the frames show of them.
class IUserFilesHost {
public:
    virtual ~IUserFilesHost() = default;

    virtual void LoadPageNumbers(const CString& folder) = 0;
    virtual void ReloadMainConfiguration() = 0;
    virtual void ReloadDefaults() = 0; // def.xml
    virtual void RebuildCommandBars() = 0;
    virtual void RefreshColors() = 0;
    virtual void ShowHKUpdateCommand(bool isOn) = 0;
    // Dialogs over a window; non-zero when something has changed.
    virtual int EditSymbolLists(HWND owner, int listType) = 0;
    virtual int EditTitles(HWND owner) = 0;
    virtual std::unique_ptr<IAutoPlayList> CreateAutoPlayList() = 0;
};

class IAlertHost {
public:
    virtual ~IAlertHost() = default;

    virtual void InitAlertCentre() = 0;
    virtual void LogoutAlertCentre() = 0;
    virtual void OnMsgData(int16_t type) = 0;
    virtual void OpenAlertedSymbol(const CString& symbol) = 0; // in the active main frame
};

// The news module.
class IRssHost {
public:
    virtual ~IRssHost() = default;

    virtual std::shared_ptr<CRssNewsMgr> CreateRssNewsMgr() = 0;
    virtual void ConnectNews(bool isOn) = 0; // with the user's key
};

// The headlines of the quote service.
class INewsHost {
public:
    virtual ~INewsHost() = default;

    virtual std::unique_ptr<INewsCage> CreateNewsCage() = 0;
};

class IMessageBoardHost {
public:
    virtual ~IMessageBoardHost() = default;

    virtual void SetHistoryUrl(const CString& address) = 0;
    virtual void AddSystemMessage(const SystemMessage& message) = 0;
};

// Pop-ups in the corner of the screen. False: they are held back just now.
class INoticeHost {
public:
    virtual ~INoticeHost() = default;

    virtual void ShowWarning(const CString& text) = 0; // in a box that stands until it was read
    virtual bool ShowSystemNotice(const SystemNotice& notice) = 0;
    virtual bool ShowCloudNotice(const CString& text) = 0;
    virtual void ShowFileNotice(const CString& text) = 0; // one of the user's can't be read
};

// Quotes come late, or the machine can't keep up.
class IDelayHost {
public:
    virtual ~IDelayHost() = default;

    virtual void SetWarning(int kind, bool isOn) = 0;
    // A pop-up or a line in the frame, as the user has chosen. `value`: the delay in seconds, or an error code.
    virtual void ShowDelayWarning(int kind, int value, bool isOn) = 0;
};

// Windows that serve the accounts of a user.
class ITradeHost {
public:
    virtual ~ITradeHost() = default;

    virtual void OnTradeLogout() = 0; // from the active trade service
};

// Keeps the files that go with the user's accounts.
class ITradeFilesHost {
public:
    virtual ~ITradeFilesHost() = default;

    virtual void ReloadUserTradeFiles(const CString& folder) = 0;
    virtual void SaveUserTradeFiles() = 0;
};

// For a salesman, who sees the accounts of his customers.
class ISalesHost {
public:
    virtual ~ISalesHost() = default;

    virtual void ShowSalesTab(bool isOn, int mode) = 0;
};

class ICloudHost {
public:
    virtual ~ICloudHost() = default;

    virtual std::unique_ptr<ICloudListService> CreateCloudListService() = 0;
    virtual void OnTradeLogin() = 0; // the broker, who keeps the lists, knows the user now
    virtual void OnCloudLogout() = 0;
    virtual CString GetCloudListUpdate() = 0;
    virtual bool SyncCloudFile(int type, int flag) = 0; // 1 symbol lists, 4 alerts; false: nothing was done
    virtual void OnUserListsChanged(const CString& text) = 0;
};

class IPluginHost {
public:
    virtual ~IPluginHost() = default;

    virtual void SetQuoteConnected(bool isConnected) = 0;
    virtual void ConnectCommandService(bool isOn) = 0;
};

class ICompanionHost {
public:
    virtual ~ICompanionHost() = default;

    virtual void ShowCompanionDownload() = 0;
};

IServiceHost* GetServiceHost();

// Null: nobody in the program answers for this subject, or the program has ended.
template <class Subject> Subject* GetHost()
{
    auto* host = GetServiceHost();
    if (!host)
        return nullptr;
    for (auto* candidate : host->ListSubjectHosts()) {
        if (auto* subject = dynamic_cast<Subject*>(candidate))
            return subject;
    }
    return dynamic_cast<Subject*>(host);
}

// Calls the host of the operation's subject, when there is one.
template <class Subject, class... Parameters, class... Arguments>
void TellHost(void (Subject::*operation)(Parameters...), Arguments&&... arguments)
{
    if (auto* host = GetHost<Subject>())
        (host->*operation)(std::forward<Arguments>(arguments)...);
}
