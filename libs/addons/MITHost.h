#pragma once

#include "libs/orders/Order.h"

#include <memory>
#include <optional>
#include <vector>

// Orders that wait until the market trades at a price, for plug-ins and quick-trade windows. User-interface thread.

// A waiting order. It has read every trade of its symbol since it was made, and none before.
class ITradeTask {
public:
    enum Direction : int { UpToPrice = 1, DownToPrice = 2 }; // it is due when the market has come there

    virtual ~ITradeTask() = default;

    // The symbol has traded, or begins its day. The time of the trade that makes the order due, in seconds of its day;
    // nobody asks again then, unless the market has long left its price. Empty: it waits on.
    virtual std::optional<int> CheckTask() = 0;
    virtual const CString& GetID() const = 0;
    virtual const COrder& GetOrder() const = 0; // as it is to be sent
    virtual double GetTouchPrice() const = 0;
    virtual Direction GetDirection() const = 0;
};

struct CTaskRecord {
    CString id;
    COrder order;
    double touchPrice = 0;
    ITradeTask::Direction direction = ITradeTask::UpToPrice;
    int touchedAt = 0; // as CheckTask has told
};

enum TaskReport : int {
    TaskTriggered = 1, // it has left, and its order is on the way to the broker
    TasksAdded = 2,
    TaskLapsed = 3, // after TaskTriggered: the market has closed, so the order wasn't sent
    TaskSent = 4, // after TaskTriggered: its order has an outcome
    TasksRemoved = 5,
    TasksOutdated
    = 6, // they have left: since they were made the stock begins at other prices, as on an ex-dividend day
    TasksExpired = 7, // with the last day of their contract
    AllTasksRemoved = 9,
};

class IMITListener {
public:
    virtual void OnTaskReport(TaskReport report, const std::vector<CTaskRecord>& tasks) = 0;

protected:
    ~IMITListener() = default;
};

class IMITHost {
public:
    // How many it took: not those whose id is there already, or whose account isn't logged in.
    virtual int AddTasks(std::vector<std::unique_ptr<ITradeTask>> tasks) = 0;
    virtual int RemoveTasks(const std::vector<CString>& ids) = 0;
    virtual int RemoveAllTasks() = 0;
    // Those of an account and a product; without either all.
    virtual std::vector<CTaskRecord> QueryTasks(const CString& account, const CString& product) const = 0;
    virtual void PostQuote(const CString& symbol) = 0;
    // A notice as quick-trade windows get it: 1 a new day, 3 a trade with its place in the list.
    virtual void OnSunrise(const CString& symbol, int notice, int position, int count) = 0;
    virtual int GetTaskCount() const = 0;
    virtual void AddListener(IMITListener* listener) = 0;
    virtual void RemoveListener(IMITListener* listener) = 0;

protected:
    ~IMITHost() = default;
};
