#pragma once

#include "libs/orders/BrokerCalls.h"
#include "libs/orders/Order.h"
#include "libs/tradegrid/QotReportCtrl.h"
#include "platform/dlg/dialog.h"
#include "trade/reports/ListAccount.h"
#include "trade/reports/ReportView.h"

// What the broker says of one account: the account box, the query button, and the notices that keep the answer current.
// A view that can't be seen asks when it is shown.
class CAccountView : public CDialog, public IReportView {
public:
    enum Control : int { AccountBox = 670, SelectButton = 741, QueryButton = 743, StyleButton = 745 };

    BOOL CreateView(CWnd* parent, const Setup& setup) override;
    void RefreshAfterTradeLogin() override;

    const AccInfo* GetAccount() const { return m_account ? &*m_account : nullptr; }
    bool SelectAccount(const CString& id, int kind);
    bool IsQuerying() const { return m_calls && m_calls->IsBusy(); }

    BOOL OnInitDialog() override;
    void OnOK() override { }
    void OnCancel() override { }

protected:
    explicit CAccountView(UINT templateId);

    virtual bool Lists(int accountKind) const = 0;
    virtual int GetFirstKind() const { return GX_ACCOUNT_NONE; } // of the account that it starts with
    virtual bool FollowsOrders() const { return true; }
    virtual std::vector<int> GetTools() const { return { AccountBox, QueryButton }; } // from left to right
    virtual CWnd& CreateContent() = 0;
    virtual void OnAccountChanged() = 0; // forgets the answer; there may be no account
    virtual CComPtr<ITSRequest> MakeRequest(ITSObject& service, bool isAutomatic) = 0;
    virtual void ShowAnswer(ITSResult& result) = 0;
    virtual void ShowFailure(const CString& text) = 0; // in place of the answer, which may be out of date
    virtual bool ShowsAnything() = 0; // of an answer

    const Setup& GetSetup() const { return m_setup; }
    COrder MakeOrder() const; // empty, of the account
    CString DescribeAbsence() const; // why there is no answer yet
    void QueryAuto();
    void QueryAnew(); // for another question: the answer that is on its way is dropped
    void Arrange();
    void NameShownPart(const CString& part); // on the button with which the user has chosen it

    void OnDestroy();
    DECLARE_MESSAGE_MAP()

private:
    void ShowAccount(int index);
    void ShowChosenAccount();
    void AskIfDue();
    void Ask(bool isAutomatic);
    void OnAnswer(ITSResult& result, bool isAutomatic);

    void OnPaint();
    void OnSize(UINT type, int width, int height);
    void OnTimer(UINT_PTR id);
    void OnQuery();
    void OnAccountChosen();
    LRESULT OnTradeNotice(WPARAM, LPARAM notice);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    LRESULT OnRequery(WPARAM sender, LPARAM accountKind);
    LRESULT OnReload(WPARAM, LPARAM);

    UINT m_templateId;
    Setup m_setup { .place = { {}, {} } };
    std::optional<AccInfo> m_onlyAccount;
    CComboBox m_accountBox;
    CWnd* m_content = nullptr;
    std::optional<ListAccount> m_choice; // from CreateView on, unless it is of one account alone
    CString m_tsid;
    int m_loginSerial = 0;
    std::vector<AccInfo> m_accounts;
    std::optional<AccInfo> m_account;
    std::unique_ptr<BrokerCalls> m_calls;
    LagPause m_retryPause { 120'000 };
    FillEcho m_fillEcho;
    bool m_isDue = false;
};

// A fill may take a row away, and the others move up.
class CHoldingGrid : public CQotReportCtrl {
public:
    CString GetRowName(int row) const override;
};

// One that shows the answer in a grid, whose links lead to the order entry.
class CAccountGridView : public CAccountView {
public:
    CQotReportCtrl& GetGrid() { return m_grid; }

protected:
    using CAccountView::CAccountView;

    CWnd& CreateContent() override;
    void ShowFailure(const CString& text) override;
    bool ShowsAnything() override { return m_grid.GetRecords()->GetCount() > 0; }

    virtual void ForgetAnswer() = 0;
    virtual void AddRows() = 0;
    virtual std::optional<COrder> PrepareOrder(const COrder& row, int item) { return {}; } // for a click on a link

    void OnAccountChanged() override;
    void ShowRows(); // of the answer, anew; the place in the list stays

    DECLARE_MESSAGE_MAP()

    CHoldingGrid m_grid;

private:
    void ShowOnlyText(const CString& text);
    void OnLink(NMHDR* header, LRESULT* result);
    void OnWidened(NMHDR* header, LRESULT* result);
    LRESULT OnColorsChanged(WPARAM, LPARAM);
};
