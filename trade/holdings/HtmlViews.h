#pragma once

#include "libs/web/HtmlMessageWnd.h"
#include "trade/holdings/AccountView.h"

// The equity of a futures account. The broker writes a page, whose lines and table are shown as rows.
class CModeViewFutOptPrivilege : public CAccountGridView {
public:
    DECLARE_DYNCREATE(CModeViewFutOptPrivilege)

    static constexpr int PeriodBox = 671;

    CModeViewFutOptPrivilege();
    ~CModeViewFutOptPrivilege() override { DestroyWindow(); }

private:
    bool Lists(int accountKind) const override { return accountKind == GX_ACCOUNT_FUTOPT; }
    std::vector<int> GetTools() const override { return { AccountBox, PeriodBox, QueryButton }; }
    CWnd& CreateContent() override;
    CComPtr<ITSRequest> MakeRequest(ITSObject& service, bool isAutomatic) override;
    void ShowAnswer(ITSResult& result) override;
    void ForgetAnswer() override { m_lines.clear(); }
    void AddRows() override;

    CComboBox m_periodBox;
    std::vector<CString> m_lines; // tabs stand between the cells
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
    std::optional<bool> m_wasConnected;
    CHtmlMessageWnd m_page;
};
