#pragma once

#include "platform/ctl/datetime.h"
#include "trade/holdings/AccountView.h"
#include "trade/holdings/Statement.h"

// A statement of an account, with its totals under the rows.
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
    void OnAccountChanged() override;
    CComPtr<ITSRequest> MakeRequest(ITSObject& service, bool isAutomatic) override;
    void ShowAnswer(ITSResult& result) override;
    void ForgetAnswer() override { m_rows.clear(); }
    void AddRows() override;

    Statement m_statement;
    CDateTimeCtrl m_firstDay, m_lastDay;
    bool m_hasDates = false;
    std::vector<Statement::Row> m_rows;
};
