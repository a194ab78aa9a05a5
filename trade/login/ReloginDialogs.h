#pragma once

#include "libs/broker/gxconfig.h"
#include "platform/sec/secret.h"
#include "platform/toolkit/dialogs/FlatControls.h"
#include "trade/login/LoginForm.h"

// Logs in with another account of the same broker. The entries of the main login stay as they are remembered.
class RIRReLoginDlg : public CFurtherLoginForm {
public:
    DECLARE_DYNAMIC(RIRReLoginDlg)

    explicit RIRReLoginDlg(CWnd* parent);
    void SetContext(ITSConfig* config, const CString& tsid);
    const CString& GetAccountId() const { return m_accountId; } // "branch-account"
    int GetAccountKind() const { return m_accountKind; }

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    int GetLoginKind() const;
    void FillBranchList();
    bool IsAccountLoggedIn() const;

    CComPtr<ITSConfig> m_config;
    CString m_tsid;
    CString m_accountId;
    int m_accountKind = GX_ACCOUNT_NONE;
    CComboBox m_kinds;
    CComboBox m_branches;

    DECLARE_MESSAGE_MAP()
};

// Logs the user's futures account in, which has a password of its own.
class CLoginfutureDlg : public CFurtherLoginForm {
public:
    DECLARE_DYNAMIC(CLoginfutureDlg)

    explicit CLoginfutureDlg(CWnd* parent);
    void SetLoginId(const CString& id) { m_loginId = id; }
    void SetTradeServiceId(const CString& tsid) { m_tsid = tsid; }

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    CString m_loginId;
    CString m_tsid;
};

// Asks for the password of a user id.
class CPwdDlgUID : public CLoginForm {
public:
    DECLARE_DYNAMIC(CPwdDlgUID)

    CPwdDlgUID(const CString& uid, CWnd* parent);
    const CString& GetPassword() const { return m_password; }

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    CString m_uid;
    CSecret m_password;
};
