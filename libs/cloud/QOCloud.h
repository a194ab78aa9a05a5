#pragma once

#include "libs/cloud/FileSync.h"
#include "libs/cloud/SymbolListFile.h"

#include <memory>

class CDialog;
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

class IQOCloudSyncEvent {
public:
    // Those that found no room when they were edited would later replace what comes now. False: there is still none.
    virtual bool StoreLists() = 0;
    virtual void OnSyncResult(int type, int result) = 0; // CloudChanged: the user's own file is another now
    virtual ~IQOCloudSyncEvent() = default;
};

struct ISyncSetting {
    bool areAlertsSynced = false;
    bool areListsSynced = false;
    bool hasLastSyncFailed = false; // that of the lists
    CString lastSync; // when it last went well; empty: never
};

// Keeps the user's symbol lists and alerts the same in all his programs, by way of his broker. Before symbol lists are
// replaced, a copy goes to the history, from which the user can bring them back. Those of a further client are joined
// with them only once he has said so in the settings. UI thread.
class CQOCloud {
public:
    CQOCloud();
    ~CQOCloud();

    // Lists and alerts of the user have come from elsewhere: what the cloud lacks was not deleted there. Both are
    // joined.
    static void ForgetLastSync(const CString& userFolder);

    int InitQOCloud(ICloudUserInfo* user, IWVCloudAuth* authorization);
    void FiniQOCloud();
    void AddCloudSyncEvent(IQOCloudSyncEvent* listener) { m_listener = listener; }
    void RemoveCloudSyncEvent(IQOCloudSyncEvent* listener);

    const CString& GetUserFolder() const { return m_userFolder; }
    const CString& GetOwner() const { return m_owner; }
    const ISyncSetting& GetISyncSetting() const { return m_setting; }
    int DoSync(int type); // 0: nothing was begun; else the result comes later
    void DoSyncDlg(CWnd* parent);
    void DoSyncHistDlg(CWnd* parent);
    int Save();
    bool GetFirstLogin() const { return m_isFirstLogin; }
    void SetFirstLogin(bool isFirst) { m_isFirstLogin = isFirst; }
    void SetIsSyncUserList(bool isSynced) { m_setting.areListsSynced = isSynced; }
    void SetIsSyncAlerts(bool isSynced) { m_setting.areAlertsSynced = isSynced; }
    CString GetSymbolListLastUpdate() const { return m_lastUpdate; }

    // Names of the copies, newest first.
    std::vector<CString> ListHistory() const;
    std::optional<NamedLists> ReadHistory(const CString& name) const;
    bool Restore(const CString& name); // and the cloud follows

    bool m_bLogin = false;

private:
    void Load();
    void Run(std::shared_ptr<CDialog> dialog);
    void OnSyncEnd(int type, CloudResult result);
    bool StoreLists();
    bool KeepInHistory(const std::string& content);
    CString GetListFile() const { return m_userFolder + "\\Data\\SymbolList.xml"; }
    CString GetSettingFile() const { return m_folder + "\\cloud-" + m_owner + ".xml"; }
    bool IsFurtherClient() const;

    CString m_userFolder;
    CString m_owner; // the client whose cloud it is
    CString m_folder;
    CString m_historyFolder;
    CString m_lastUpdate;
    ISyncSetting m_setting;
    bool m_isFirstLogin = true;
    IWVCloudAuth* m_authorization = nullptr;
    IQOCloudSyncEvent* m_listener = nullptr;
    std::unique_ptr<FileSync> m_lists;
    std::unique_ptr<FileSync> m_alerts;
    std::weak_ptr<CDialog> m_dialog; // that is open
};
