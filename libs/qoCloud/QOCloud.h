#pragma once

#include "libs/qoCloud/CloudFiles.h"
#include "libs/qoCloud/SymbolListFile.h"

#include <memory>

class CWnd;

// Who the cloud's user is, and whether he may use it.
class ICloudUserInfo {
public:
    virtual CString GetAppID() = 0;
    virtual CString GetUserID() = 0;
    virtual CString GetLangCode() = 0;
    virtual CString GetUserPath() = 0;
    virtual CString GetHistoryName() = 0; // the folder of what synchronisations have replaced
    virtual ~ICloudUserInfo() = default;
};

class IWVCloudAuth {
public:
    virtual int IsAuthorized() = 0;
    virtual ~IWVCloudAuth() = default;
};

enum CloudFile { CloudSymbolLists = 1, CloudAlerts = 4 };
enum CloudResult { CloudChanged = 0, CloudUnchanged = 1, CloudFailed = 2 };

class IQOCloudSyncEvent {
public:
    virtual void OnSyncResult(int type, int result) = 0; // CloudChanged: the user's own file is another now
    virtual ~IQOCloudSyncEvent() = default;
};

struct ISyncSetting {
    bool areListsSynced = false;
    bool hasLastSyncFailed = false;
    CString lastSync; // when it last went well; empty: never
};

// Keeps the user's symbol lists the same in all his programs, by way of his broker. What two programs change at the
// same time is merged. Before a file is replaced, a copy goes to the history, from which the user can bring it back. UI
// thread.
class CQOCloud {
public:
    CQOCloud();
    ~CQOCloud();

    int InitQOCloud(ICloudUserInfo* user, IWVCloudAuth* authorization);
    void FiniQOCloud();
    void AddCloudSyncEvent(IQOCloudSyncEvent* listener) { m_listener = listener; }
    void RemoveCloudSyncEvent(IQOCloudSyncEvent* listener);

    const ISyncSetting& GetISyncSetting() const { return m_setting; }
    int DoSync(int type, int flag); // 0: nothing was begun; else the result comes later
    void DoSyncDlg(CWnd* parent);
    void DoSyncHistDlg(CWnd* parent);
    int Save();
    bool GetFirstLogin() const { return m_isFirstLogin; }
    void SetFirstLogin(bool isFirst) { m_isFirstLogin = isFirst; }
    void SetIsSyncUserList(bool isSynced) { m_setting.areListsSynced = isSynced; }
    CString GetSymbolListLastUpdate() const { return m_lastUpdate; }

    // Names of the copies, newest first.
    std::vector<CString> ListHistory() const;
    std::optional<NamedLists> ReadHistory(const CString& name) const;
    bool Restore(const CString& name); // and the cloud follows

    bool m_bLogin = false;

private:
    void Load();
    void Fetch();
    void Merge(const CloudCopy& theirs);
    void Adopt(const std::string& merged, int version);
    void Finish(CloudResult result);
    bool KeepInHistory(const std::string& content);
    CString GetListFile() const { return m_userFolder + "\\Data\\SymbolList.xml"; }
    CString GetBaseFile() const; // the lists as this user's cloud and the program last had them both

    CString m_userFolder;
    CString m_folder;
    CString m_historyFolder;
    CString m_lastUpdate;
    ISyncSetting m_setting;
    bool m_isFirstLogin = true;
    IWVCloudAuth* m_authorization = nullptr;
    IQOCloudSyncEvent* m_listener = nullptr;
    std::unique_ptr<CloudFiles> m_files;

    // Of the synchronisation that runs
    bool m_isRunning = false;
    bool m_isDue = false; // again, once it has ended
    int m_attempts = 0;
    std::string m_mine; // the user's file as it was merged
};
