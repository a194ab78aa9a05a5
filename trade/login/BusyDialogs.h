#pragma once

#include "libs/broker/GxProxy2.h"
#include "libs/controls/Progress.h"
#include "platform/ctl/static.h"
#include "trade/login/LoginForm.h"
#include "ui/ColorCtrl.h"

// A moving bar above a line of status, while the broker is asked something. The work begins once it is on the screen.
class CBusyDlg : public CLoginForm {
public:
    using CLoginForm::CLoginForm;

    BOOL OnInitDialog() override;

protected:
    enum Timer : UINT_PTR { WorkTimer = 1, FirstOwnTimer };

    virtual void Work() = 0;
    void BeginWork();
    void ShowStatus(const CString& text); // the dialog grows with it
    void ShowFailures(const CString& lines);
    void OnTimer(UINT_PTR id);

private:
    CProgressCtrlEx m_bar;
    CColorCtrl<CFontCtrlEx<CStatic, FontBold, 12>> m_status;

    DECLARE_MESSAGE_MAP()
};

// To the owner of the dialog below. wParam: 1 before each wait for the broker, 0 after it.
constexpr UINT WM_TRADE_DATA_WAIT = WM_USER + 0x135;

// Asks for the trade data of each account of the active service, tells what the broker refuses, and closes by itself.
class CLoginIDUpdateDlg : public CBusyDlg {
public:
    DECLARE_DYNAMIC(CLoginIDUpdateDlg)

    explicit CLoginIDUpdateDlg(CWnd* parent);
    void SetUIDFilter(const CString& uid) { m_uidFilter = uid; } // empty: all

private:
    void Work() override;
    void QueryNext();
    void EndQueries();
    void SignInAtTrustWeb();
    void SetWaiting(bool isWaiting);
    LRESULT OnAnswer(WPARAM, LPARAM);
    LRESULT OnCloudListsEnd(WPARAM hasFailed, LPARAM reason);
    void CloseSoon();
    void OnTimer(UINT_PTR id);
    void OnDestroy();

    CString m_uidFilter;
    std::deque<AccInfo> m_accounts; // yet to be asked for
    std::vector<int> m_kinds;
    CComPtr<ITSRequest> m_request;
    bool m_isWaiting = false;
    bool m_hasFailed = false;
    bool m_hasEnded = false;

    DECLARE_MESSAGE_MAP()
};

// Lets the broker verify a signature with each certificate. IDOK: none has failed.
class CCASignCheck : public CBusyDlg {
public:
    DECLARE_DYNAMIC(CCASignCheck)

    explicit CCASignCheck(CWnd* parent);
    void SetTSID(const CString& tsid) { m_tsid = tsid; }
    void SetUIDFilter(const CString& uid) { m_uidFilter = uid; } // empty: all

    void OnOK() override { OnCancel(); }
    void OnCancel() override;

private:
    void Work() override;

    CString m_tsid;
    CString m_uidFilter;
    bool m_isChecking = false;
    bool m_isCancelled = false;
};

// At the start: names a trade service that doesn't work, and tries again. Ready: the program can go on.
class CTradeConfigUpdateDlg : public CBusyDlg {
public:
    DECLARE_DYNAMIC(CTradeConfigUpdateDlg)

    static constexpr int Ready = IDYES;

    CTradeConfigUpdateDlg();

    void OnOK() override { Close(IDOK); }
    void OnCancel() override { Close(IDCANCEL); }

private:
    void Work() override;
    void OnRetry();
    void ShowButtons(bool isOn);
    void Close(int result);

    DECLARE_MESSAGE_MAP()
};
