#pragma once

#include "platform/sec/secret.h"
#include "platform/toolkit/dialogs/Button.h"
#include "platform/toolkit/dialogs/FlatControls.h"
#include "platform/toolkit/dialogs/ResizeDialog.h"
#include "trade/login/LoginPress.h"

class CMgrQos;

// The box of login servers. Without a choice it shows a text of its own: the backup server that is tried.
class CLoginServerBox : public CXTFlatComboBox {
public:
    void ShowText(const CString& text);

private:
    void OnPaint();

    CString m_text;

    DECLARE_MESSAGE_MAP()
};

// Signs the user in to the data service, reports each step, and offers a backup server when the chosen one fails. Ends
// with IDOK when the user is logged in and the quotes connect.
class CLoginDlg : public CXTResizeDialog {
public:
    DECLARE_DYNAMIC(CLoginDlg)

    explicit CLoginDlg(CWnd* parent = nullptr);

    // Before it runs. With a password and automatic login it starts by itself.
    void SetUserID(const CString& userId) { m_account = userId; }
    void SetPassword(const CString& password) { m_password = password; }
    // The last answer of the login service, a QOSResult; -1 without one.
    int GetResult() const { return m_result; }

    BOOL OnInitDialog() override;
    void OnOK() override; // logs in; while a login runs, gives it up
    void OnCancel() override { EndDialog(static_cast<int>(IDCANCEL)); }

protected:
    void DoDataExchange(CDataExchange* exchange) override;

private:
    void InitControls();
    void FillServerList(bool select);
    void SelectServer(int index, bool isBackup);
    bool ValidateServer();
    bool ValidateCredentials();
    bool TakeTypedAddress();
    void SetIdle(bool isIdle);
    void ShowMessage(const CString& text);
    void ShowMessage(UINT textId);
    void PressLogin();
    void AbortLogin();
    void EndSession();

    void OnAccepted();
    void OnRefused();
    bool AskForBackup();
    void KeepCredentials();
    void Finish();

    void OnAccountChange();
    void OnServerSelChange();
    void OnNetworkSettings();
    LRESULT OnLoginNotify(WPARAM kind, LPARAM result);
    LRESULT OnRefreshResult(WPARAM state, LPARAM);
    void OnDestroy();
    void OnPaint();
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);

    CMgrQos& m_login;
    CString m_account;
    CSecret m_password;
    CString m_rememberedAccount;
    CSecret m_rememberedPassword; // of that account
    LoginPress m_press;
    int m_result = -1;
    int m_backupsLeft = 0;
    int m_attemptsLeft = 1; // on the current server
    bool m_isLoggingIn = false;
    bool m_isCancelled = false; // by the user: an answer that is still under way is ignored
    bool m_isSwitching = false; // to a backup server
    bool m_isAccepted = false;
    bool m_isFinished = false;

    CXTFlatEdit m_accountEdit;
    CXTFlatEdit m_passwordEdit;
    CXTFlatEdit m_addressEdit;
    CXTFlatEdit m_messages;
    CLoginServerBox m_servers;
    CXTButton m_okButton;
    CXTButton m_cancelButton;
    CXTButton m_networkButton;
    CFont m_titleFont;

    DECLARE_MESSAGE_MAP()
};
