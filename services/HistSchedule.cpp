/*
 * Fetches history in the background at set times and lists each job with its last and next run.
 * The timer of a hidden window calls RunDueJobs, which asks NextRun about each entry and starts
 * what is due. Notices about running jobs reach the same window and go through OnProgress to the
 * entry with that job id. An entry's jobId is 0 unless its job is running, which keeps a job from
 * being started twice.
 */
#include "services/HistSchedule.h"

#include "libs/quotes/RwProxy.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/text/time.h"
#include "platform/xml/dom.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/StockMgr.h"
#include "util/ProgramLog.h"

namespace {

constexpr UINT DialogId = 379;
constexpr int ListId = 1225;
constexpr UINT_PTR DueTimer = 1;
constexpr UINT DueMs = 10000;
constexpr long long Day = 24 * 60 * 60;

// From KindText on the ids count up by one, to 65188 for RunningText, so a name put in between
// shifts all that follow.
enum TextId : UINT {
    ExchangeText = 37098,
    KindText = 65180,
    NextRunText,
    LastRunText,
    ResultText,
    DayBarsText,
    MinuteBarsText,
    DoneText,
    FailedText,
    RunningText,
};

// The server's time comes first, so that a wrong clock on the computer doesn't move the schedule.
// The local clock serves while there is no host or no server time yet.
long long GetNow()
{
    auto* host = GetHost<IClockHost>();
    auto now = host ? host->GetServerTime() : 0;
    return now > 0 ? now : static_cast<long long>(CTime::GetCurrentTime().GetTime());
}

CString FormatMoment(long long moment)
{
    return moment > 0 ? CTime(static_cast<time_type>(moment)).Format("%m/%d %H:%M") : CString();
}

// The symbols of the user's lists on that exchange.
CString GetListedSymbols(const CString& exchange)
{
    auto* lists = GetSymbolLists();
    // A set, so that a symbol in several lists is asked for only once.
    std::set<CString> found;
    for (int i = 0; lists && i < lists->GetSymbolListCount(); ++i) {
        QOSymbolListInfo info;
        CStringArray symbols;
        if (!lists->GetQOSymbolListInfo(i, &info) || !lists->GetSymbolListIDs(ListUser, info.id, nullptr, &symbols))
            continue;
        for (auto& symbol : symbols) {
            if (CSymbolTableMgr::GetSymbolAndExchID(symbol).second == exchange)
                found.insert(symbol);
        }
    }
    CString ids;
    for (auto& symbol : found)
        ids += (ids.IsEmpty() ? "" : ",") + symbol;
    return ids;
}

}

long long NextRun(const HistJob& job, long long lastRun, long long now)
{
    CTime today(static_cast<time_type>(now));
    // Goes back to midnight and adds the job's time. At 10:20:30 with a time of 830, 37230 seconds
    // are taken off and 30600 added, which gives 08:30:00 today.
    auto dueToday = now - (today.GetHour() * 60 + today.GetMinute()) * 60 - today.GetSecond()
        + (job.time / 100 * 60 + job.time % 100) * 60;
    // Eight days, today included: a job for Mondays only that has already run this Monday finds
    // its next time at days = 7. Runs missed on earlier days aren't made up for, as the search
    // starts today.
    for (int days = 0; days <= 7; ++days) {
        auto due = dueToday + days * Day;
        auto sundayFirst = CTime(static_cast<time_type>(due)).GetDayOfWeek(); // 1 = Sunday
        // Turns Sunday = 1 to Saturday = 7 into Monday = '1' to Sunday = '7': 2 becomes '1', and 1
        // becomes '7'.
        auto weekday = static_cast<char>('0' + (sundayFirst == 1 ? 7 : sundayFirst - 1));
        if (job.weekdays.Find(weekday) >= 0 && lastRun < due)
            return due;
    }
    return 0;
}

std::vector<HistJob> ReadHistJobs(const XmlNode& schedules)
{
    std::vector<HistJob> jobs;
    // The values are in the order of HistJob's fields, so a change there has to be made here too.
    // A job without Days matches no weekday and never runs.
    for (auto& node : schedules.GetChildren("Job"))
        jobs.push_back({ node.GetAttributeInt("Kind", HistJob::DayBars), node.GetAttribute("Exch"),
            node.GetAttributeInt("Time"), node.GetAttribute("Days"), node.GetAttributeInt("Span") });
    return jobs;
}

BEGIN_MESSAGE_MAP(CHistScheduleDlg::CScheduler, CWnd)
ON_WM_TIMER()
ON_MESSAGE(WM_RW_NOTIFY, OnQuoteNotify)
END_MESSAGE_MAP()

bool CHistScheduleDlg::CScheduler::Init()
{
    return CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
}

bool CHistScheduleDlg::CScheduler::Start()
{
    if (auto* hub = GetSymbolHub())
        hub->AddNotifyWnd(m_hWnd);
    return SetTimer(DueTimer, DueMs) != 0;
}

void CHistScheduleDlg::CScheduler::OnTimer(UINT_PTR)
{
    m_owner.RunDueJobs();
}

LRESULT CHistScheduleDlg::CScheduler::OnQuoteNotify(WPARAM kind, LPARAM payload)
{
    if (auto* status = DataNotify::FromMessage(kind, payload).AsJobStatus())
        m_owner.OnProgress(status->jobId, status->done, status->total, status->finished != 0);
    return 0;
}

CHistScheduleDlg::CHistScheduleDlg()
    : CDialog(DialogId)
{
}
CHistScheduleDlg::~CHistScheduleDlg()
{
    StopScheduler();
}

void CHistScheduleDlg::SetJobs(std::vector<HistJob> jobs)
{
    m_entries.clear();
    for (auto& job : jobs)
        m_entries.push_back({ .job = std::move(job) });
    Refresh();
}

void CHistScheduleDlg::StartScheduler()
{
    if (m_scheduler)
        return;
    auto scheduler = std::make_unique<CScheduler>(*this);
    if (!scheduler->Init()) {
        WriteProgramLog(LogWarning, "CHistScheduleDlg HistData Scheduler Init Fail");
        return;
    }
    if (!scheduler->Start()) {
        WriteProgramLog(LogWarning, "CHistScheduleDlg HistData Scheduler Start Fail");
        scheduler->DestroyWindow();
        return;
    }
    m_scheduler = std::move(scheduler);
    // What is already due starts now and not only at the first tick, ten seconds later.
    RunDueJobs();
}

void CHistScheduleDlg::StopScheduler()
{
    auto scheduler = std::move(m_scheduler);
    if (!scheduler)
        return;
    for (auto& entry : m_entries) {
        // The id is cleared as the job is aborted, so a late notice about it finds no entry.
        if (auto job = std::exchange(entry.jobId, 0))
            RwBackProcAbort(job);
    }
    if (auto* hub = GetSymbolHub())
        hub->RemoveNotifyWnd(scheduler->m_hWnd);
    scheduler->DestroyWindow();
}

void CHistScheduleDlg::RunDueJobs()
{
    auto now = GetNow();
    for (auto& entry : m_entries) {
        auto due = NextRun(entry.job, entry.lastRun, now);
        if (!entry.jobId && due > 0 && due <= now)
            Run(entry);
    }
    Refresh();
}

void CHistScheduleDlg::Run(Entry& entry)
{
    // Set before the outcome is known: a job that fails waits for its next time and isn't tried
    // again at every tick.
    entry.lastRun = GetNow();
    auto ids = GetListedSymbols(entry.job.exchange);
    // With no symbols on the exchange there is nothing to fetch, and the job counts as done
    // without a call to the service.
    auto isStarted = ids.IsEmpty() || RwBackProcHist(ids, entry.job.kind, entry.job.spanDays, &entry.jobId);
    if (!entry.jobId) // all data were at hand
        entry.result = GetString(isStarted ? DoneText : FailedText);
}

void CHistScheduleDlg::OnProgress(int jobId, int done, int total, bool isFinished)
{
    auto entry = std::ranges::find(m_entries, jobId, &Entry::jobId);
    // Entries that aren't running all have the id 0, so a notice with 0 would otherwise be taken
    // for the first of them.
    if (jobId == 0 || entry == m_entries.end())
        return;
    if (isFinished) {
        entry->jobId = 0;
        entry->result = GetString(DoneText);
    } else
        entry->result.Format(RunningText, done, total);
    Refresh();
}

BOOL CHistScheduleDlg::OnInitDialog()
{
    CDialog::OnInitDialog();
    m_list.SubclassDlgItem(ListId, this);
    m_list.SetExtendedStyle(LVS_EX_FULLROWSELECT | LVS_EX_GRIDLINES);
    struct {
        UINT text;
        int width;
    } columns[]
        = { { KindText, 60 }, { ExchangeText, 60 }, { NextRunText, 100 }, { LastRunText, 100 }, { ResultText, 120 } };
    int index = 0;
    for (auto& column : columns)
        m_list.InsertColumn(index++, GetString(column.text), LVCFMT_LEFT, column.width);
    Refresh();
    return TRUE;
}

void CHistScheduleDlg::Refresh()
{
    // Jobs are set and run whether or not the dialog is open, and until it is, the list has no
    // window.
    if (!IsWindow(m_list.m_hWnd))
        return;
    m_list.DeleteAllItems();
    int row = 0;
    for (auto& entry : m_entries) {
        m_list.InsertItem(row, GetString(entry.job.kind == HistJob::MinuteBars ? MinuteBarsText : DayBarsText));
        m_list.SetItemText(row, 1, entry.job.exchange);
        m_list.SetItemText(row, 2, FormatMoment(NextRun(entry.job, entry.lastRun, GetNow())));
        m_list.SetItemText(row, 3, FormatMoment(entry.lastRun));
        m_list.SetItemText(row, 4, entry.result);
        ++row;
    }
}
