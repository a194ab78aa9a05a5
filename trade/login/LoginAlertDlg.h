#pragma once

#include "libs/broker/GxProxy2.h"
#include "trade/login/LoginForm.h"

// What an account has to pay or gets, from the broker's answer. Empty when that is no list of settlements.
CString FormatAccountBlock(const CString& account, const CString& infoXml);

// Reminds of the settlements of the user's securities accounts.
class LoginAlertDlg : public CLoginForm {
public:
    DECLARE_DYNAMIC(LoginAlertDlg)

    explicit LoginAlertDlg(CWnd* parent);
    bool HasAccounts() const { return !m_accounts.empty(); }

    BOOL OnInitDialog() override;

private:
    void QueryNext();
    bool SendQuery(const AccInfo& account);
    void Fail(UINT textId);
    LRESULT OnAnswer(WPARAM, LPARAM);
    void OnTimer(UINT_PTR id);
    void OnDestroy();

    std::deque<AccInfo> m_accounts; // the first is being asked for
    CComPtr<ITSRequest> m_request;
    CString m_text;

    DECLARE_MESSAGE_MAP()
};
