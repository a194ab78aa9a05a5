#pragma once

#include "libs/broker/GxProxy2.h"
#include "libs/orders/BrokerCalls.h"
#include "trade/views/AccountBox.h"
#include "trade/views/ViewFooterBase.h"

struct GXP_NOTIFY;

// A trade page with a title, a choice of accounts and a query that runs in the background. Its form has those of the
// controls that it wants.
class CViewStrategyTitleBase : public CViewStrategyBaseFooter {
public:
    DECLARE_DYNCREATE(CViewStrategyTitleBase)

    enum Control : int { BodyAnchor = 665, TitleText = 666, AccountBox = 670, FromDate = 1305, ToDate = 1306 };

    using CViewStrategyBaseFooter::CViewStrategyBaseFooter;
    CViewStrategyTitleBase() = default;

    const AccInfo* GetSelectedAccount() const { return m_accountBox.GetAccount(); }
    BOOL SelectAccount(const CString& accountId);

    BOOL StartQuery();
    BOOL StartQueryForUser(); // who hears of a failure, also of a further one
    void StopQuery();

    void OnInitialUpdate() override;
    void EnableDeal(const char* tsid, BOOL enable) override;
    void ResetQuest() override { StopQuery(); }
    void SetQueryData(const CString& accountId, int queries) override;
    void SetQueryData(COrder* order) override;

protected:
    // Accounts
    virtual std::vector<int> GetAccountKinds() const { return {}; } // GX_ACCOUNT, of those to choose from
    virtual void OnAccountSelected() { }

    // The query. MakeRequest hands each of its requests to RunRequest.
    virtual BOOL MakeRequest() { return FALSE; }
    bool RunRequest(ITSRequest* request); // for the selected account
    virtual void OnRequestResult(ITSResult& result) { }
    virtual void OnRequestFailed(const CString& reason) { } // it is asked again; what is shown may be old
    virtual void EnableQueryControls(BOOL enable) { } // while it runs they are disabled
    // Has the page query again when the notice concerns one of its accounts.
    void ProcessTradeNotice(const GXP_NOTIFY* notice);

    void PaintTitleStrip(CDC& dc, const CRect& strip);
    int OnCreate(CREATESTRUCT* create);
    void OnDestroy();
    void OnTimer(UINT_PTR id);
    LRESULT OnTradeAction(WPARAM action, LPARAM payload);
    DECLARE_MESSAGE_MAP()

    CString m_title;
    bool m_queriesByItself = false; // whenever it is shown or its service comes up
    CAccountBox m_accountBox;

private:
    void HideTitleRow();
    void ApplyQueryDateRange();
    void ShowFailure(const CString& text, const CString& reason);
    void AskAgainIn(std::optional<UINT> pauseMs);
    void AskWhenSeen();

    void OnAccountChosen();
    void OnDateDropDown(UINT id, NMHDR* header, LRESULT* result);
    void OnShowWindow(BOOL isShown, UINT status);
    void OnPaint();
    HBRUSH OnCtlColor(CDC* dc, CWnd* control, UINT kind);
    LRESULT OnRequestEnded(WPARAM, LPARAM id);
    LRESULT OnRequery(WPARAM, LPARAM);

    std::map<int, CComPtr<ITSRequest>> m_requests;
    LagPause m_retryPause;
    FillEcho m_fillEcho;
    bool m_isDue = false; // as soon as it can be seen
    bool m_hasToldFailure = false; // since the last answer
    CFont m_titleFont;
};
