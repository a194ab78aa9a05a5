#include "host/plugins/WaitingOrders.h"

#include "host/plugins/PluginHost.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/TradeUtility.h"
#include "libs/program/Unasked.h"
#include "libs/quotes/PriceAge.h"
#include "platform/file/file.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/win/hand.h"
#include "services/LoginState.h"
#include "shell/IMainFrame.h"
#include "shell/TradePlaces.h"
#include "trade/ladder/TouchPrice.h"
#include "ui/intraday/TimeAxis.h"
#include "util/Config.h"
#include "util/ProgramLog.h"

#include <sstream>

REGISTER_FEATURE(CWaitingOrders)

BEGIN_MESSAGE_MAP(CWaitingOrders, CFrameMgrFeature)
ON_WM_TIMER()
ON_MESSAGE(WM_QOS_NOTIFY, OnLoginNotify)
END_MESSAGE_MAP()

namespace {

constexpr UINT LoggedOutText = 64180, ProgramEndedText = 64181, TooLateText = 64182;
constexpr UINT NoQuotesText = 64187, ContractEndedText = 64199;
constexpr UINT ShortBreakMs = 5000; // of the quote line
constexpr UINT LookEveryMs = 1000;

CString GetUserFile()
{
    return GetSettingsFolder() + "\\Data\\WaitingOrders.txt";
}

std::vector<CTaskRecord> FindTasks(IMITHost& host, const CString& serviceId, const CString& uid)
{
    auto tasks = host.QueryTasks("", "");
    std::erase_if(tasks, [&](auto& task) {
        auto& order = task.order;
        auto service = order.TSID.IsEmpty() ? DealMgr()->GetActServiceTSID() : order.TSID;
        return (!serviceId.IsEmpty() && service != serviceId) || (!uid.IsEmpty() && order.userId != uid);
    });
    return tasks;
}

UnreadResult DescribeLost(const CTaskRecord& task, UINT reasonId)
{
    auto& order = task.order;
    CString reason;
    reason.Format(reasonId, FormatClock(task.touchedAt)); // which only one of them names
    return { order.TSID, order.account, AccountKindOf(order.market), DescribeTask(task) + "  " + reason };
}

CWnd* FindFrameFor(const UnreadResult& result)
{
    auto service = DealMgr()->GetTSObject(result.service);
    auto account = service ? service->FindAccount(result.account, result.accountKind) : std::nullopt;
    auto* frame = FindFrameOf(account ? account->uid : CString());
    return frame ? frame->GetWnd() : nullptr;
}

// Unless the user has taken it back, or it was sent; else 0.
UINT FindReasonOfEnd(TaskReport report, const COrder& order)
{
    return report == TaskLapsed                               ? TooLateText
        : report == TasksOutdated                             ? OutdatedText
        : report == TasksExpired                              ? ContractEndedText
        : report == TasksRemoved && !IsAccountLoggedIn(order) ? LoggedOutText
                                                              : 0;
}

}

void StoreWaitingOrders(const CString& file, const std::string& content)
{
    if (content.empty())
        return static_cast<void>(DeleteFile(file));
    CreateFolder(GetFolderOf(file));
    // On a full disk the old one would tell of orders that have left since, and its room may be all that is needed.
    if (!WriteWholeFile(file, content) && !(DeleteFile(file) && WriteWholeFile(file, content)))
        WriteProgramLog(LogError, "The list of waiting orders can't be written");
}

IMITHost& CWaitingOrders::Tasks()
{
    return *FindFrameMgrFeature<CPluginHost>()->GetWVApp()->GetMITHost();
}

bool CWaitingOrders::Init()
{
    m_writer.Start();
    Tasks().AddListener(this);
    return true;
}

// The orders still wait now; they end with the plug-ins.
void CWaitingOrders::DestroyWindows()
{
    Tasks().RemoveListener(this);
    ManagerWnd()->KillTimer(m_resultTimer);
    m_writer.Stop(true);
    if (!m_file.IsEmpty())
        StoreWaitingOrders(m_file, GetContent(true));
    DealMgr()->TakeUnreadResults();
}

// Of whoever has logged in now.
void CWaitingOrders::UseUserFile()
{
    auto file = GetUserFile();
    if (file == m_file)
        return;
    if (!m_file.IsEmpty()) {
        for (auto& result : DealMgr()->TakeUnreadResults())
            m_lost.push_back({ result });
        Save();
    }
    m_file = file;
    m_lost.clear();
    std::istringstream stored(ReadWholeFile(file).value_or(""));
    for (std::string service, account, text;
        std::getline(stored, service, '\t') && std::getline(stored, account, '\t') && std::getline(stored, text);) {
        auto end = text.rfind('\t'); // older files have no kind behind it
        int kind = end == text.npos ? GX_ACCOUNT_NONE : std::atoi(text.c_str() + end + 1);
        m_lost.push_back({ { service, account, kind, text.substr(0, end) } });
    }
}

// An order that is still told in the old place, or by its copy, might be entered once more when it has long been sent.
void CWaitingOrders::OnUserFolderMoved()
{
    if (m_file.IsEmpty())
        return;
    m_writer.Push([file = std::exchange(m_file, GetUserFile()), content = GetContent(false)] {
        StoreWaitingOrders(file, content);
    });
    Save();
}

void CWaitingOrders::Save()
{
    m_writer.Push([file = m_file, content = GetContent(true)] { StoreWaitingOrders(file, content); });
}

std::string CWaitingOrders::GetContent(bool withWaiting) const
{
    std::string content;
    auto add = [&](const UnreadResult& lost) {
        content += FormatText("%s\t%s\t%s\t%d\n", lost.service, lost.account, lost.text, lost.accountKind);
    };
    std::ranges::for_each(m_lost, add);
    if (!withWaiting)
        return content;
    auto tasks = Tasks().QueryTasks("", "");
    std::ranges::copy(m_leaving, std::back_inserter(tasks));
    for (auto& task : tasks)
        add(DescribeLost(task, ProgramEndedText));
    std::ranges::for_each(DealMgr()->ListUnreadResults(), add);
    return content;
}

// ---- Before -------------------------------------------------------------------------------------------------------

std::vector<CString> CWaitingOrders::ListWaitingOrders(const CString& serviceId, const CString& uid)
{
    std::vector<CString> lines;
    std::ranges::transform(FindTasks(Tasks(), serviceId, uid), std::back_inserter(lines), DescribeTask);
    return lines;
}

void CWaitingOrders::EndWaitingOrders(const CString& serviceId, const CString& uid)
{
    std::vector<CString> ids;
    std::ranges::transform(FindTasks(Tasks(), serviceId, uid), std::back_inserter(ids), &CTaskRecord::id);
    Tasks().RemoveTasks(ids);
}

// ---- After --------------------------------------------------------------------------------------------------------

void CWaitingOrders::OnTaskReport(TaskReport report, const std::vector<CTaskRecord>& tasks)
{
    FollowLeaving(report, tasks);
    for (auto& task : tasks) {
        if (UINT reason = FindReasonOfEnd(report, task.order))
            m_lost.push_back({ DescribeLost(task, reason), true });
    }
    if (report == TasksAdded)
        OnTasksAdded(tasks);
    Save();
    TellLost();
}

void CWaitingOrders::FollowLeaving(TaskReport report, const std::vector<CTaskRecord>& tasks)
{
    if (report == TaskTriggered)
        m_leaving.insert(m_leaving.end(), tasks.begin(), tasks.end());
    else if (report == TaskSent || report == TaskLapsed)
        std::erase_if(
            m_leaving, [&](auto& leaving) { return std::ranges::count(tasks, leaving.id, &CTaskRecord::id) > 0; });
}

void CWaitingOrders::OnTasksAdded(const std::vector<CTaskRecord>& tasks)
{
    if (!AreQuotesLive()) // while they were confirmed
        ManagerWnd()->SetTimer(m_lineTimer, ShortBreakMs);
    // The last frame closes when the user has agreed to the end. Something may hold that up.
    if (!Manager().IsExiting() && Manager().GetMainFrameCount())
        return;
    for (auto& task : tasks) {
        m_lost.push_back({ DescribeLost(task, ProgramEndedText), true });
        Tasks().RemoveTasks({ task.id });
    }
}

// Of any order: the program may be killed before the user reads them.
void CWaitingOrders::FollowResults()
{
    auto results = DealMgr()->ListUnreadResults();
    if (std::exchange(m_results, results) != results)
        Save();
}

void CWaitingOrders::OnLoginState(int state)
{
    if (state != StateLoggedIn)
        return;
    for (auto& lost : m_lost)
        lost.isOfThisUser = false;
}

// Tells the user when orders wait for prices that no longer come.
void CWaitingOrders::OnTimer(UINT_PTR id)
{
    if (id == m_resultTimer) {
        FollowResults();
        if (std::exchange(m_wereQuotesLive, AreQuotesLive()) && !AreQuotesLive())
            ManagerWnd()->SetTimer(m_lineTimer, ShortBreakMs);
        if (AreQuotesLive() || !AreOrdersWaiting())
            CloseBlindBox();
    }
    if (id != m_lineTimer)
        return;
    ManagerWnd()->KillTimer(id);
    auto waiting = ListWaitingOrders({}, {});
    if (AreQuotesLive() || waiting.empty())
        return;
    CloseBlindBox(); // it may name fewer
    m_blindBox = ShowUnasked(ActiveFrameWnd(),
        DescribeWaitingOrders(NoQuotesText, waiting) + CTradeUtility::GetBrokerTime().Format("\n\n（%m/%d %H:%M:%S）"),
        MB_OK | MB_ICONWARNING);
}

void CWaitingOrders::CloseBlindBox()
{
    if (!IsWindow(m_blindBox))
        return;
    NoteUncovered(CXTPWindowRect(CWnd::FromHandle(m_blindBox)));
    DestroyWindow(m_blindBox);
}

LRESULT CWaitingOrders::OnLoginNotify(WPARAM kind, LPARAM payload)
{
    if (kind == QOS_TradeService && payload && reinterpret_cast<const QosTSState*>(payload)->on) {
        UseUserFile();
        ManagerWnd()->SetTimer(m_resultTimer, LookEveryMs);
        TellLost();
    }
    return 0;
}

void CWaitingOrders::TellLost()
{
    std::map<CWnd*, std::vector<Lost>> due; // by the frames of their clients
    auto isTold = [&](const Lost& lost) { // its client may have moved to another frame since
        return std::ranges::any_of(m_telling, [&](auto& box) { return std::ranges::count(box.second, lost) > 0; });
    };
    for (auto& lost : m_lost) {
        if ((lost.isOfThisUser || IsAccountLoggedIn(lost.service, lost.account, lost.accountKind)) && !isTold(lost))
            due[FindFrameFor(lost)].push_back(lost);
    }
    for (auto& [frame, shown] : due) {
        if (!m_telling.contains(frame)) // else the next box there names them
            TellIn(frame, std::move(shown));
    }
}

void CWaitingOrders::TellIn(CWnd* frame, std::vector<Lost> shown)
{
    std::vector<CString> lines;
    std::ranges::transform(
        shown, std::back_inserter(lines), [](auto& lost) { return lost.text + "  " + lost.account; });
    shown.resize(std::min(shown.size(), MostNamedOrders)); // the next box names the others
    m_telling[frame] = std::move(shown);
    ShowUnasked(frame, DescribeWaitingOrders(HaveEndedText, lines), MB_OK | MB_ICONWARNING, [frame](int button) {
        auto* orders = FindFrameMgrFeature<CWaitingOrders>();
        if (!orders)
            return;
        auto box = orders->m_telling.extract(frame);
        if (button == IDOK) // else the end of the program took it from the screen unread
            orders->OnLostRead(box.mapped());
    });
}

void CWaitingOrders::OnLostRead(const std::vector<Lost>& read)
{
    for (auto& lost : read) { // the next user may have brought another list
        auto known = std::ranges::find(m_lost, lost);
        if (known != m_lost.end())
            m_lost.erase(known);
    }
    Save();
    TellLost(); // of what has come meanwhile
}
