#pragma once

#include "libs/controls/Balloon.h"
#include "libs/web/HtmlMessageWnd.h"
#include "platform/sec/secret.h"
#include "trade/login/LoginForm.h"

struct PasswordLengths {
    int shortest = 0;
    int longest = 0;

    bool AreSet() const { return shortest && longest; }
};

// Why the firm takes no such new password. Empty when it does.
CString FindPasswordFault(const CString& password, const CString& current, PasswordLengths lengths = {});

// Changes the password of the login service or of a trade service. Ends with IDOK when the service has taken the new
// one.
class CPswDlg : public CLoginForm {
public:
    DECLARE_DYNAMIC(CPswDlg)

    CPswDlg(CString account, bool isFirstLogin, CWnd* parent);

    void SetTradeService(int index) { m_index = index; } // the account is then a user id of it
    void SetCurrentPassword(const CString& password) { m_current = password; }
    const CString& GetNewPassword() const { return m_new; }

    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;

private:
    bool Validate();
    void ShowRules(const CString& tsid);
    CString GetShownAccount() const;
    CString Change(); // why it failed
    void OnMove(int x, int y);
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);

    CString m_account;
    bool m_isFirstLogin;
    int m_index = -1;
    bool m_isWaiting = false;
    PasswordLengths m_lengths;
    CSecret m_current;
    CSecret m_new;
    CBalloonEdit m_oldEdit;
    CBalloonEdit m_newEdit;
    CBalloonEdit m_confirmEdit;
    CHtmlMessageWnd m_explanation;

    DECLARE_MESSAGE_MAP()
};
