#pragma once

#include "libs/login/QOSProxy.h"
#include "services/LoginState.h"
#include "services/MgrObj.h"

#include <atomic>
#include <optional>
#include <thread>

// The login service.
class CMgrQos : public CMgrObj {
public:
    CMgrQos();
    ~CMgrQos() override;

    int InitPre(int* go) override;
    int InitPos(CWnd* parent) override;
    int TermPre() override;
    int TermPos() override;

    // On: the login dialog, non-zero when the user is logged in afterwards. Off: the user is asked for reason 0, and 0
    // is returned when he declines.
    int Connect(int on, int reason) override;
    int GetConnState() const override; // 0 idle, 1 logging in, 2 logged in
    void SetConnState(int state) override;
    // The service accepts a login before its dialog has taken over the user's data and files.
    bool IsLoginFinished() const { return m_shownState == StateLoggedIn; }

    // Starts a login. The answer comes to the window (null = this one) as WM_QOS_NOTIFY, QOS_LoginAnswer with the
    // result as a plain number.
    int HandleConn(const CString& account, const CString& password, HWND notify, const CString& text);
    // After an accepted login: first the hub gets the notification, then this takes the user's data over. 2: they are
    // of another kind than before, the user was told to start the program again, and the login is to be given up.
    int OnLoginSucceeded(CWnd* owner);
    int TakeLoginInfo();
    void ReLogin(); // entitlements ran out; happens after the calling message, or after the login dialog
    void EndLoginDialog(); // it has gone, and nothing holds that back any more
    // All that follows an accepted login, in order; false when it was given up.
    bool CompleteLogin(CWnd* owner);
    void Abort() { QOSAbort(); }

    // Servers
    int GetLoginServer(CString& address, CString& path) const;
    int SelectServerGroup(bool useDefault, const CString& id);
    int SelectBackupServer(int number); // from 1; 0 leaves the current one
    int GetServerCount() const { return static_cast<int>(m_servers.size()); }
    const QosServerEntry* GetServer(int index) const;
    int GetCurrent() const { return m_current; } // -1 = the typed address
    void SetCurrent(int index);
    const CString& GetTypedAddress() const { return m_typedAddress; }
    void SetTypedAddress(const CString& address) { m_typedAddress = address; }
    int GetRwSInfo(RwSInfo* servers) const { return servers && QOSGetRwSInfo(servers); }

    void SetAppInitState(int state); // an AppInitState
    CString GetLastError() const { return QOSLastError(); }
    CString GetMaintenanceNotice() const;
    CString GetDefaultLoginText() const;
    void ShowWarningDialog();

    // Updates of the program
    int CheckVersion();
    bool IsCheckPending() const { return m_isCheckPending; }
    void ClearCheckPending() { m_isCheckPending = false; }
    std::optional<QosUpdateInfo> GetUpdateInfo(const CString& application) const;

    int ChangePassword(const CString& password);
    int DoChangePassword();

    // Tells the other programs on the login that this one ends, and closes the frame manager when they have gone.
    void NotifyExitAndWait();
    bool IsBusy() const { return m_isBusy; }

protected:
    bool TakeNotify() override;

private:
    LRESULT OnNotify(WPARAM kind, LPARAM lParam);
    LRESULT OnReLogin(WPARAM, LPARAM);
    LRESULT OnExitWaitEnd(WPARAM allGone, LPARAM);
    void OnLoginAnswer(int result);
    void OnCommand(const QosCommand& command);
    void OnVersionsKnown();
    void EndExitWait();
    int LogIn();
    int LogOut(int reason);

    std::vector<QosServerEntry> m_servers;
    int m_current = 0;
    CString m_typedAddress;
    int m_shownState = StateLoggedOut;
    bool m_isReLoginDue = false;
    bool m_isCheckPending = false;
    std::atomic<bool> m_isBusy = false;
    std::jthread m_exitWait;

    DECLARE_MESSAGE_MAP()
};

// The text for a refused login; `mayRetry`: another server may accept it.
UINT GetLoginResultText(int result, bool& mayRetry);
