#pragma once

#include "platform/ctl/datetime.h"
#include "trade/holdings/AccountView.h"
#include "trade/holdings/Statement.h"

// A statement of an account, with its totals under the rows. What a row has buttons for is asked of the broker after a
// question that shows the row, and once.
class CStatementView : public CAccountGridView {
public:
    enum DateControl : int { FirstDay = 672, LastDay = 673 };

    explicit CStatementView(Statement statement);
    ~CStatementView() override { DestroyWindow(); }

private:
    bool Lists(int accountKind) const override { return accountKind == m_statement.GetAccountKind(); }
    bool FollowsOrders() const override { return m_statement.followsOrders; }
    std::vector<int> GetTools() const override;
    CWnd& CreateContent() override;
    CComPtr<ITSRequest> MakeRequest(ITSObject& service, bool isAutomatic) override;
    void ShowAnswer(ITSResult& result) override;
    void ForgetAnswer() override { m_rows.clear(); }
    void AddRows() override;
    bool RenewNumbers(); // false: there are other rows
    bool HasEntries() const;
    void ClearEntries(const Statement::Row& sent);

    void Tell(const CString& text, UINT icon);
    void OnAction(NMHDR* header, LRESULT* result);
    void Send(const Statement::Action& action, CXTPReportRecord& record);

    // The first and the last day.
    using Days = std::pair<CalendarDay, CalendarDay>;
    Days GetUsualDays() const;
    void FollowTradingDay();

    Statement m_statement;
    CDateTimeCtrl m_firstDay, m_lastDay;
    Days m_usualDays; // as they were last set
    std::vector<Statement::Row> m_rows;
    bool m_isAsking = false;

    DECLARE_MESSAGE_MAP()
};
