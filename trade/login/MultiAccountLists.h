/*
 * Declares the dialogs that edit the stored user ids and the order of accounts, with the grid
 * helpers they share. Both hand their result over by a getter after closing: one tells whether the
 * store was touched, the other gives the new order.
 */
#pragma once

#include "libs/controls/IconButton.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "trade/login/LoginForm.h"

class CAccountMgr;
class CTradeSvcAccount;
struct AccInfo;

ZoltFieldReport MakeAccountColumn(int item, UINT captionId, int width, int alignment = AlignCenter);
void SetUpAccountGrid(CQotReportCtrl& grid, CWnd& dialog, UINT id, std::span<const ZoltFieldReport> columns);
CString GetHolderName(const AccInfo& account);

// Adds user ids to the store, each after a login, and removes them. The store changes at once.
class CMultiAccSetDlg : public CLoginForm {
public:
    DECLARE_DYNAMIC(CMultiAccSetDlg)

    CMultiAccSetDlg(CAccountMgr& store, CTradeSvcAccount& service, CWnd* parent);
    // Ask this instead of the dialog's result, since an idle Cancel ends with IDOK too.
    bool IsChanged() const { return m_isChanged; }

    BOOL OnInitDialog() override;
    void OnOK() override;
    void OnCancel() override;

private:
    void Fill();
    void SetIdle(bool isIdle);
    void Tell(const char* step, const CString& text);
    void Remove(const CString& uid);
    void OnAddAccount();
    void OnDeleteAccount();
    void OnCertificate(NMHDR* notice, LRESULT* result);

    // Both are held by reference and must outlive the dialog.
    CAccountMgr& m_store;
    CTradeSvcAccount& m_service;
    CQotReportCtrl m_grid;
    // False while a login is under way, when OK is ignored and Cancel aborts the login.
    bool m_isIdle = true;
    bool m_isChanged = false;

    DECLARE_MESSAGE_MAP()
};

// The order in which lists show the accounts.
class CMultiAccountSortDlg : public CLoginForm {
public:
    DECLARE_DYNAMIC(CMultiAccountSortDlg)

    explicit CMultiAccountSortDlg(CWnd* parent);
    // Filled by OnOK, so it stays empty after a cancel.
    const CString& GetOrder() const { return m_order; } // account ids, with commas

    BOOL OnInitDialog() override;
    void OnOK() override;

private:
    void OnMoveRows(UINT button);

    CQotReportCtrl m_grid;
    CQOIconButton m_upButton, m_downButton;
    CString m_order;

    DECLARE_MESSAGE_MAP()
};
