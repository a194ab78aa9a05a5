#pragma once

#include "libs/addons/MITHost.h"
#include "libs/orders/TradeSymbols.h"
#include "platform/afx.h"
#include "trade/ladder/PriceBasis.h"

// An empty id: the active service. Accounts in several markets may have one number.
bool IsAccountLoggedIn(const CString& serviceId, const CString& account, int accountKind);
inline bool IsAccountLoggedIn(const COrder& order)
{
    return IsAccountLoggedIn(order.TSID, order.account, AccountKindOf(order.market));
}

// Keeps the waiting orders and sends each at most once. None outlives the login of its account, its contract, the
// prices that it was made for, nor the program: a start sends nothing.
class CTaskMgr : public CWnd, public IMITHost {
public:
    ~CTaskMgr() { Shutdown(); }

    BOOL Init();
    void Shutdown();

    int AddTasks(std::vector<std::unique_ptr<ITradeTask>> tasks) override;
    int RemoveTasks(const std::vector<CString>& ids) override;
    int RemoveAllTasks() override;
    std::vector<CTaskRecord> QueryTasks(const CString& account, const CString& product) const override;
    void PostQuote(const CString& symbol) override;
    void OnSunrise(const CString& symbol, int notice, int position, int count) override;
    int GetTaskCount() const override { return static_cast<int>(m_tasks.size()); }
    void AddListener(IMITListener* listener) override { m_listeners.push_back(listener); }
    void RemoveListener(IMITListener* listener) override { std::erase(m_listeners, listener); }

private:
    struct Waiting {
        std::shared_ptr<ITradeTask> task;
        PriceBasis basis; // of its touch price
    };

    template <class Condition> int RemoveIf(Condition isUnwanted, TaskReport report = TasksRemoved);
    void Report(TaskReport report, const std::vector<CTaskRecord>& tasks);
    LRESULT OnSendDue(WPARAM wParam, LPARAM lParam);
    LRESULT OnQuoteNotice(WPARAM kind, LPARAM payload);
    LRESULT OnTradeAction(WPARAM action, LPARAM);

    std::vector<Waiting> m_tasks;
    std::vector<CTaskRecord> m_due; // touched, and not sent yet
    std::vector<IMITListener*> m_listeners;

    DECLARE_MESSAGE_MAP()
};
