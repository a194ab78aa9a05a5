#pragma once

#include "libs/controls/IconButton.h"
#include "libs/orders/AccountChoice.h"
#include "platform/ctl/listbox.h"
#include "trade/login/LoginForm.h"

class CTradeSvcAccount;

// Logs one further user id in: with its stored password or that of the main login, else with one that it asks for.
class CIDMiniDlg : public CLoginForm {
public:
    DECLARE_DYNAMIC(CIDMiniDlg)

    enum Start { ByUser, AtOnce };

    CIDMiniDlg(CTradeSvcAccount& service, const CString& uid, Start start, CWnd* parent);

    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;

private:
    bool LogIn();
    void SetBusy(bool isBusy, const CString& status);
    void OnTimer(UINT_PTR id);

    CTradeSvcAccount& m_service;
    CString m_uid;
    Start m_start;
    bool m_isBusy = false;

    DECLARE_MESSAGE_MAP()
};

// The main frame of that window works for him from now on, after a login when he needs one. False: he isn't in.
bool SwitchLoginId(CTradeSvcAccount& service, const CString& uid, CWnd* parent,
    AccountChoice::Turn turn = AccountChoice::Choice, CIDMiniDlg::Start start = CIDMiniDlg::ByUser);

// The further user ids of a trade service: logs them in and out, removes and arranges them.
class CIDSetupDlg : public CLoginForm {
public:
    DECLARE_DYNAMIC(CIDSetupDlg)

    CIDSetupDlg(CTradeSvcAccount& service, CWnd* parent);

    BOOL OnInitDialog() override;
    void OnOK() override; // logs the typed id in

private:
    void Refresh(int selectedRow);
    void UpdateButtons();
    CString GetSelectedUID() const;
    bool LogOut(const CString& uid);
    bool ConfirmsEndOf(const CString& uid, const CString& question); // of its login
    void OnLogInSelected();
    void OnLogOutSelected();
    void OnDelete();
    void OnMoveRow(UINT button);

    CTradeSvcAccount& m_service;
    std::vector<CString> m_uids; // of the rows
    CListBox m_list;
    CQOIconButton m_upButton, m_downButton, m_deleteButton;

    DECLARE_MESSAGE_MAP()
};
