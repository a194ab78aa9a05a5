#pragma once

#include "platform/text/string.h"

#include <memory>

class CWnd;

// Who the cloud's user is, and whether he may use it.
class ICloudUserInfo {
public:
    virtual CString GetAppID() = 0;
    virtual CString GetUserID() = 0;
    virtual CString GetLangCode() = 0;
    virtual CString GetUserPath() = 0;
    virtual CString GetHistoryName() = 0;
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
    virtual void OnSyncResult(int type, int result) = 0; // on a worker
    virtual ~IQOCloudSyncEvent() = default;
};

struct ISyncSetting {
    bool areAlertsSynced = false;
    bool areListsSynced = false;
    bool hasLastSyncFailed = false;
};

// Exchanges the user's files with the cloud. There is no cloud behind this program: every synchronisation finds its
// file unchanged. The user's choices are kept in Cloud/cloud.xml of his folder.
class CQOCloud {
public:
    CQOCloud();
    ~CQOCloud();

    int InitQOCloud(ICloudUserInfo* user, IWVCloudAuth* authorization);
    void FiniQOCloud();
    // Neither waits for a call that runs: that call may be waiting for the thread that calls this.
    void AddCloudSyncEvent(IQOCloudSyncEvent* listener);
    void RemoveCloudSyncEvent(IQOCloudSyncEvent* listener);

    const ISyncSetting& GetISyncSetting() const { return m_setting; }
    int DoSync(int type, int flag);
    // Both tell the user that there is no cloud.
    void DoSyncDlg(CWnd* parent);
    void DoSyncHistDlg(CWnd* parent) { DoSyncDlg(parent); }
    int Save();
    bool GetFirstLogin() const { return m_isFirstLogin; }
    void SetFirstLogin(bool isFirst) { m_isFirstLogin = isFirst; }
    void SetIsAlwaysAsk(bool asks) { m_asksAlways = asks; }
    bool GetIsAlwaysAsk() const { return m_asksAlways; }
    void SetIsSyncUserList(bool isSynced) { m_setting.areListsSynced = isSynced; }
    void SetSyncOption(int option) { m_option = option; }
    CString GetSymbolListLastUpdate() const { return m_lastUpdate; }

    bool m_bLogin = false;

private:
    struct Listener;

    void Load();

    CString m_folder;
    CString m_lastUpdate;
    ISyncSetting m_setting;
    bool m_isFirstLogin = true;
    bool m_asksAlways = false;
    int m_option = 0;
    IWVCloudAuth* m_authorization = nullptr;
    std::shared_ptr<Listener> m_listener;
};
