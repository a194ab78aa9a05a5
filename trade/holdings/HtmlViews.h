/*
 * Declares two views of what the broker writes itself. One takes part in the query cycle of
 * CAccountView through its overrides and keeps the markup last shown; the other is a plain dialog
 * that loads a web address and remembers the connection state it was loaded for.
 */
#pragma once

#include "libs/web/HtmlMessageWnd.h"
#include "trade/holdings/AccountView.h"

// The equity of a futures account, as the broker writes it.
class CModeViewFutOptPrivilege : public CAccountView {
public:
    DECLARE_DYNCREATE(CModeViewFutOptPrivilege)

    static constexpr int PeriodBox = 671;

    CModeViewFutOptPrivilege();
    // Destroys the window while the members still exist; in a base destructor the child controls
    // would already be gone.
    ~CModeViewFutOptPrivilege() override { DestroyWindow(); }

private:
    bool Lists(int accountKind) const override { return accountKind == GX_ACCOUNT_FUTOPT; }
    std::vector<int> GetTools() const override { return { AccountBox, PeriodBox, QueryButton }; }
    CWnd& CreateContent() override;
    void OnAccountChanged() override { ShowFailure(DescribeAbsence()); }
    CComPtr<ITSRequest> MakeRequest(ITSObject& service, bool isAutomatic) override;
    void ShowAnswer(ITSResult& result) override;
    void ShowFailure(const CString& text) override;
    // False after a failure, which clears m_html, and also for a statement that came back empty.
    bool ShowsAnything() override { return m_html && !m_html->IsEmpty(); }

    CComboBox m_periodBox;
    CHtmlMessageWnd m_page;
    std::optional<CString> m_html; // of the statement that is shown
};

// The broker's own web page of orders or of fills.
class CModeViewHtmlDlg : public CDialog, public IReportView {
public:
    DECLARE_DYNCREATE(CModeViewHtmlDlg)

    ~CModeViewHtmlDlg() override { DestroyWindow(); }

    BOOL CreateView(CWnd* parent, const Setup& setup) override;
    void RefreshAfterTradeLogin() override;

    void OnOK() override { }
    void OnCancel() override { }

private:
    void ShowPage();
    void OnDestroy();
    void OnSize(UINT type, int width, int height);
    LRESULT OnTradeAction(WPARAM action, LPARAM);
    LRESULT OnRequery(WPARAM sender, LPARAM);
    DECLARE_MESSAGE_MAP()

    bool m_showsFills = false;
    // Has no value until the first page is loaded.
    std::optional<bool> m_wasConnected;
    CHtmlMessageWnd m_page;
};
