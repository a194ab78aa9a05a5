#pragma once

#include "libs/orders/BrokerCalls.h"
#include "trade/rows/Columns.h"

#include <set>

// Asks the broker for the orders or the fills of one account. One round of queries is under way at a time; what
// becomes due meanwhile is asked for after it, and after a failure everything again. Answers end with the feed.
class ReportFeed : public BrokerCalls {
public:
    struct Answer {
        ITSResult& result;
        bool isWhole; // what it doesn't show is gone
        bool lacksRows; // a list of all that doesn't show what was told
        bool isForUser;
    };
    using AnswerHandler = std::function<void(const Answer&)>; // may end the feed

    // Nothing is asked while `viewer` can't be seen. The whole list is due at first.
    ReportFeed(CString tsid, const AccInfo& account, ReportKind kind, const CWnd& viewer, AnswerHandler onAnswer);

    void WantOrder(const CString& oid); // empty: all
    void WantAll();
    void WantAllAfterGap(); // in the reports
    void WantAllForUser();
    void AskWhatIsDue();
    bool IsUserWaiting() const { return m_isUserWaiting; }

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    bool Ask(ITSObject& service, const CString& oid, bool isForUser);
    void OnAnswer(const CString& oid, const Answer& answer);

    CString m_tsid, m_account;
    int m_accountKind;
    ReportKind m_kind;
    const CWnd& m_viewer;
    AnswerHandler m_onAnswer;
    std::set<CString> m_dueOrders;
    std::set<CString> m_behind; // asked for again in a moment; empty: all
    LagPause m_lagPause;
    FillEcho m_fillEcho;
    bool m_isAllDue = true;
    bool m_isUserWaiting = false;
    bool m_isResting = false;
};
