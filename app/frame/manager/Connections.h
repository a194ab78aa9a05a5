#pragma once

#include "services/ServiceHost.h"
#include "shell/FrameMgrFeature.h"

struct LoginWindows;

// Logging in and out, and what the program shows of its connections.
class CConnections : public CFrameMgrFeature, public IConnectionHost {
public:
    explicit CConnections(IFeatureFrameMgr& manager);
    ~CConnections() override;

    void CreateWindows();
    LoginWindows* GetWindows() const { return m_windows.get(); } // null before and after
    bool ShowLoginWindow(UINT command); // false: the command names none
    bool MayShowPopup() const;
    int GetLoginStateShown() const { return m_loginState; } // a LoginState
    int GetQuoteStateShown() const { return m_connectLogState; } // the last one that was of the quotes; -1: none yet
    static CString GetLoginStateText(int state);
    void SetConnectLogText(int state, const CString& text); // one line in the log for each change

    void SetLoginState(int state, const CString& text) override;
    void SetConnStatus(int code) override;
    int GetConnStatus() const override { return m_connStatus; }
    void UpdateCommStatusState(int state) override;
    void ShowLogoutNotice(const CString& text) override;
    void QueueNotice(int log, const CString& text, int value = 0) override;
    void SetReloginAfterLogout() override { m_isReloginDue = true; }
    bool EndLoginExtras() override { return std::exchange(m_isReloginDue, false); }

    void DestroyWindows() override;
    void Term() override;

private:
    void LogInWhenDialogsAreClosed();
    void ShowStateInLoginWindows(int state);
    void ShowNetworkSettings();

    void OnTimer(UINT_PTR id);
    LRESULT OnLaunchBridge(WPARAM kind, LPARAM text);
    void OnLoginCommand(UINT id);
    void OnUpdateLoginCommand(CCmdUI* command);
    void OnTogglePopups();
    void OnUpdateTogglePopups(CCmdUI* command);
    void OnChangePassword();
    void OnUpdateChangePassword(CCmdUI* command);
    void OnLoginWindow(UINT id) { ShowLoginWindow(id); }
    void OnUpdateWindowOfUser(CCmdUI* command);
    void OnConnectService(UINT id);
    void OnUpdateConnectService(CCmdUI* command);
    void OnUpdateAlways(CCmdUI* command) { command->Enable(); }

    const UINT_PTR m_loginTimer = MakeTimerId();
    std::unique_ptr<LoginWindows> m_windows; // from the start until the close
    int m_loginState = 0;
    int m_connStatus = 0;
    int m_connectLogState = -1;
    bool m_isReloginDue = false; // after the next logout

    DECLARE_MESSAGE_MAP()
};
