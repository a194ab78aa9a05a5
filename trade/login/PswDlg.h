#pragma once

#include "libs/qoUI/Balloon.h"
#include "platform/dlg/dialog.h"

#include <optional>

// Why the firm takes no such new password: the id of a text. Nothing when it does.
std::optional<UINT> FindPasswordFault(const CString& password, const CString& current);

// Changes the password of the login service. Ends with IDOK when the service has taken the new one.
class CPswDlg : public CDialog {
public:
    DECLARE_DYNAMIC(CPswDlg)

    CPswDlg(CString account, bool isFirstLogin, CWnd* parent);

    void SetCurrentPassword(const CString& password) { m_current = password; }
    const CString& GetNewPassword() const { return m_new; }

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    bool Validate();
    bool Refuse(const CString& text, CEdit& field);
    void OnMove(int x, int y);
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);

    CString m_account;
    bool m_isFirstLogin;
    CString m_current;
    CString m_new;
    CBalloonEdit m_oldEdit;
    CBalloonEdit m_newEdit;
    CBalloonEdit m_confirmEdit;

    DECLARE_MESSAGE_MAP()
};
