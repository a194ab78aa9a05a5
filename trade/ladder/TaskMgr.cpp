#include "trade/ladder/TaskMgr.h"

#include "libs/broker/gxorders.h"
#include "libs/market/Calendar.h"
#include "libs/market/Fields.h"
#include "libs/orders/DealMgr.h"
#include "libs/orders/OrderUtil.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeMessages.h"
#include "libs/orders/TradingHours.h"
#include "libs/program/QoLogMgr.h"
#include "libs/quotes/DataNotify.h"
#include "libs/quotes/StockSource.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "trade/ladder/TouchPrice.h"
#include "ui/intraday/TimeAxis.h"
#include "util/Services.h"

namespace {

constexpr UINT WM_SEND_DUE = WM_USER + 1;
constexpr UINT OccasionText = 64173;
enum QuoteNotice { NewDay = 1, Trade = 3 };

CTaskRecord Describe(const ITradeTask& task)
{
    return { task.GetID(), task.GetOrder(), task.GetTouchPrice(), task.GetDirection() };
}

// What has sent the order: it stands beside the result.
CString DescribeOccasion(const CTaskRecord& task)
{
    CString text;
    text.Format(OccasionText, FormatTouch(task.touchPrice, task.direction), FormatClock(task.touchedAt));
    return text;
}

// The quote may be behind it.
int GetLastTradeTime(CStockKey& key)
{
    return key.GetTickField(market::SetTrades, key.UpdateTick(market::SetTrades) - 1, market::FieldTime);
}

// The market was there only while nobody could see it, as when the computer slept or the line was lost. The last trade
// counts however old it is: the price still stands there.
bool HasPassed(const CTaskRecord& task)
{
    constexpr int Day = 86400, LatestSeconds = 60;
    PooledKey pooled(task.order.symbol);
    auto* key = pooled.Get();
    int trade = key ? key->UpdateTick(market::SetTrades) : 0;
    if (!trade)
        return false;
    int now = market::SecondsOf(stock_source::GetFeed()->NowOf(key->GetSymbolNo()));
    // Trades have the time of the exchange, whose clock may be a little ahead.
    auto isOld = [now](int time) { return (now - time + LatestSeconds + Day) % Day > 2 * LatestSeconds; };
    if (!isOld(task.touchedAt))
        return false;
    do {
        double price = key->GetDoubleTickField(market::SetTrades, --trade, market::FieldPrice);
        if (price > 0 && IsTouched(task.touchPrice, task.direction, price))
            return false;
    } while (trade > 0 && !isOld(key->GetTickField(market::SetTrades, trade - 1, market::FieldTime)));
    return true;
}

// The exchange says so, or the broker's clock and date, unless they lag behind the market.
bool HasClosed(const COrder& order)
{
    PooledKey pooled(order.symbol);
    auto* key = pooled.Get();
    if (key && key->GetField(market::FieldState) == market::StateClosed)
        return true;
    auto service = DealMgr()->GetTSObject(order.TSID);
    CTime now(service ? service->GetServerTime() : 0);
    int second = (now.GetHour() * 60 + now.GetMinute()) * 60 + now.GetSecond();
    return key && atoi(now.Format("%Y%m%d")) == key->GetTradingDate() && second >= GetLastTradeTime(*key)
        && GetTradingDate(DateTypeOf(order.market), order.TSID) >= key->GetTradingDate() && !IsMarketOpen(order);
}

void LogTask(const CString& text)
{
    if (auto* log = Services().GetLogMgr())
        log->WriteLog("CTaskMgr", "Touch", text);
}

}

bool IsAccountLoggedIn(const CString& serviceId, const CString& account, int accountKind)
{
    auto service = DealMgr()->IsConnected(serviceId) ? DealMgr()->GetTSObject(serviceId) : nullptr;
    return service && service->FindAccount(account, accountKind);
}

BEGIN_MESSAGE_MAP(CTaskMgr, CWnd)
ON_MESSAGE(WM_SEND_DUE, OnSendDue)
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotice)
ON_MESSAGE(WM_TRADE_ACTION, OnTradeAction)
END_MESSAGE_MAP()

BOOL CTaskMgr::Init()
{
    if (!m_hWnd && !CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0))
        return FALSE;
    GetTradeHub()->AddNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Add(m_hWnd);
    return TRUE;
}

void CTaskMgr::Shutdown()
{
    for (auto& task : m_due)
        LogTask("The program ends before this touched order was sent: " + task.order.symbol);
    m_due.clear();
    m_tasks.clear();
    if (!m_hWnd)
        return;
    GetTradeHub()->RemoveNotifyWnd(m_hWnd);
    DealMgr()->GetForms().Remove(m_hWnd);
    DestroyWindow();
}

int CTaskMgr::AddTasks(std::vector<std::unique_ptr<ITradeTask>> tasks)
{
    std::vector<CTaskRecord> added;
    for (auto& task : tasks) {
        auto isThere = [&](auto& other) { return other.task->GetID() == task->GetID(); };
        auto& order = task->GetOrder();
        if (!m_hWnd || std::ranges::any_of(m_tasks, isThere) || !IsAccountLoggedIn(order))
            continue;
        added.push_back(Describe(*task));
        m_tasks.push_back({ std::move(task), PriceBasis(order.symbol) });
    }
    Report(TasksAdded, added);
    return static_cast<int>(added.size());
}

template <class Condition> int CTaskMgr::RemoveIf(Condition isUnwanted, TaskReport report)
{
    std::vector<CTaskRecord> removed;
    std::erase_if(m_tasks, [&](auto& waiting) {
        if (!isUnwanted(waiting))
            return false;
        removed.push_back(Describe(*waiting.task));
        return true;
    });
    Report(report, removed);
    return static_cast<int>(removed.size());
}

int CTaskMgr::RemoveTasks(const std::vector<CString>& ids)
{
    return RemoveIf([&](auto& waiting) { return std::ranges::count(ids, waiting.task->GetID()) > 0; });
}

// Orders that wait end with the login of their account.
LRESULT CTaskMgr::OnTradeAction(WPARAM action, LPARAM)
{
    if (static_cast<int>(action) != ActionConnectionChanged)
        return 0;
    auto hasEnded = [](auto& waiting) { return !IsAccountLoggedIn(waiting.task->GetOrder()); };
    if (int count = RemoveIf(hasEnded))
        LogTask(FormatText("Took back %d of accounts that are logged out", count));
    return 0;
}

int CTaskMgr::RemoveAllTasks()
{
    std::vector<CTaskRecord> removed;
    for (auto& waiting : std::exchange(m_tasks, {}))
        removed.push_back(Describe(*waiting.task));
    Report(AllTasksRemoved, removed);
    return static_cast<int>(removed.size());
}

std::vector<CTaskRecord> CTaskMgr::QueryTasks(const CString& account, const CString& product) const
{
    std::vector<CTaskRecord> found;
    for (auto& [task, basis] : m_tasks) {
        auto& order = task->GetOrder();
        if (account.IsEmpty() || product.IsEmpty()
            || (order.account == account && COrderUtil::IsOrderOf(order, product)))
            found.push_back(Describe(*task));
    }
    return found;
}

void CTaskMgr::Report(TaskReport report, const std::vector<CTaskRecord>& tasks)
{
    if (tasks.empty())
        return;
    for (auto* listener : std::vector(m_listeners)) {
        if (std::ranges::count(m_listeners, listener)) // one may leave while another is told
            listener->OnTaskReport(report, tasks);
    }
}

// An order waits on when the window that made it shows another symbol, or is closed.
LRESULT CTaskMgr::OnQuoteNotice(WPARAM kind, LPARAM payload)
{
    auto notice = DataNotify::FromMessage(kind, payload);
    auto isOfIt = [&](auto& waiting) { return waiting.task->GetOrder().symbol == notice.GetSymbolID(); };
    if ((notice.AsTick() || notice.AsSunrise()) && std::ranges::any_of(m_tasks, isOfIt))
        PostQuote(notice.GetSymbolID());
    return 0;
}

void CTaskMgr::OnSunrise(const CString& symbol, int notice, int position, int)
{
    if (notice == NewDay || (notice == Trade && position >= 0))
        PostQuote(symbol);
}

// A touched task leaves before its order is sent, and the sending waits until the notice of the trade is over: it runs
// messages, and more trades come meanwhile. A task may take back others, or itself, while it is asked.
void CTaskMgr::PostQuote(const CString& symbol)
{
    if (m_tasks.empty())
        return;
    auto contract = CDealMgr::GetTfxNID(symbol);
    auto isOfIt = [&](auto& waiting) { return waiting.task->GetOrder().symbol == contract; };
    auto isOutdated = [&](auto& waiting) { return isOfIt(waiting) && waiting.basis.HasChanged(); };
    auto hasEnded = [&](auto& waiting) {
        return isOfIt(waiting) && HasContractEnded(waiting.task->GetOrder(), PooledKey(contract).Get());
    };
    if (int count = RemoveIf(isOutdated, TasksOutdated))
        LogTask(FormatText("Took back %d of %s, which begins at other prices today", count, symbol));
    if (int count = RemoveIf(hasEnded, TasksExpired))
        LogTask(FormatText("Took back %d of %s, whose last day is over", count, symbol));
    std::vector<std::shared_ptr<ITradeTask>> asked;
    for (auto& [task, basis] : m_tasks) {
        if (task->GetOrder().symbol == contract)
            asked.push_back(task);
    }
    std::vector<CTaskRecord> touched;
    for (auto& task : asked) {
        auto isIt = [&](auto& waiting) { return waiting.task == task; };
        auto time = std::ranges::any_of(m_tasks, isIt) ? task->CheckTask() : std::nullopt;
        if (!time)
            continue;
        auto record = Describe(*task);
        record.touchedAt = *time;
        if (HasPassed(record) && !HasClosed(record.order))
            LogTask(FormatText("%s has left %g again: the order waits on", symbol, record.touchPrice));
        else if (std::erase_if(m_tasks, isIt))
            touched.push_back(std::move(record));
    }
    for (auto& task : touched) {
        task.order.CID = GxPNewClientOrderID(); // by which listeners know it on its way
        LogTask(FormatText("%s has reached %g, the order's price is %g", symbol, task.touchPrice, task.order.price));
        m_due.push_back(task);
        PostMessage(WM_SEND_DUE);
    }
    Report(TaskTriggered, touched);
}

// The order was confirmed when it was made, and leaves without a question. After the close it doesn't leave: it would
// become a reservation, which nobody has confirmed.
LRESULT CTaskMgr::OnSendDue(WPARAM, LPARAM)
{
    if (m_due.empty())
        return 0;
    auto task = std::move(m_due.front());
    m_due.erase(m_due.begin());
    if (HasClosed(task.order)) {
        LogTask("The market has closed before this touched order was sent: " + task.order.symbol);
        Report(TaskLapsed, { task });
        return 0;
    }
    COrderArray orders;
    orders.Add(&task.order);
    WindowGuard alive(this);
    auto* frame = FindFrameOf(task.order.userId); // where a refusal is told
    DealMgr()->SendSpecialOrder(
        orders, nullptr, frame ? frame->GetWnd() : nullptr, AUTH_NEWORDER, DescribeOccasion(task));
    if (alive)
        Report(TaskSent, { task });
    return 0;
}
