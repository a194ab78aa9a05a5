#include "app/frame/manager/ProgramClock.h"

#include "app/App.h"
#include "app/frame/ConnectionDisplay.h"
#include "app/OldFiles.h"
#include "libs/alerts/HitHistory.h"
#include "libs/alerts/SymbolAlertData.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/ServerMoment.h"
#include "modules/qoRSS/RssNewsMgr.h"
#include "platform/sys/timechange.h"
#include "services/LoginControl.h"
#include "services/LoginSetting.h"
#include "services/MgrGx2.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "shell/AppValues.h"
#include "shell/FrameMessages.h"
#include "util/ProgramLog.h"
#include "util/Services.h"

#include <atomic>

namespace {

constexpr UINT DailyResetMs = 180'000;
constexpr DWORD SecondMs = 1000;
constexpr DWORD StarvedMs = 1600; // the notice paints when the timer can't
constexpr UINT AutoLogoutText = 37210;

// How far the windows' thread falls behind its timer; counted on two threads, for the log only.
struct TimerShift {
    static constexpr DWORD BusyGapMs = 250;
    static constexpr DWORD LoggedGapMs = 2000;
    static constexpr int EventsPerLine = 300;
    static constexpr int LeastTicks = 100;

    void OnTimer(DWORD now)
    {
        DWORD gap = lastTick ? now - lastTick : 0;
        ++ticks;
        if (gap > BusyGapMs)
            ++busy;
        lastGap = gap;
        lastTick = now;
    }

    void OnServerEvent()
    {
        if (auto gap = lastGap.load(); gap >= LoggedGapMs) {
            WriteProgramLog(LogInformation, "TimerShift equal %d s (record when more than 2 seconds)", gap / 1000);
            lastGap = 0;
        }
        if (events >= EventsPerLine) {
            int count = ticks.exchange(0), late = busy.exchange(0);
            if (count < LeastTicks || late * 10 > count * 3)
                WriteProgramLog(
                    LogInformation, "TimerShift WM_TIMER count : %d , WM_TIMER busy count : %d", count, late);
            events = 0;
        }
        ++events;
    }

    std::atomic<DWORD> lastTick = 0;
    std::atomic<DWORD> lastGap = 0;
    std::atomic<int> ticks = 0;
    std::atomic<int> busy = 0;
    std::atomic<int> events = 0;
} timerShift;

std::atomic<HWND> clockWindow = nullptr; // none: the clock doesn't run

CTime ToTime(int date, int clock)
{
    return { date / 10000, date / 100 % 100, date % 100, clock / 10000, clock / 100 % 100, clock % 100 };
}

// On the service's thread.
void OnDataServiceTimeEvent(long date, long time)
{
    timerShift.OnServerEvent();
    if (auto window = clockWindow.load())
        ::PostMessage(window, WM_FRAMEMGR_SERVERTIME, static_cast<WPARAM>(date), time);
}

}

REGISTER_FEATURE(CProgramClock, 1) // so that it is the first to end

BEGIN_MESSAGE_MAP(CProgramClock, CFrameMgrFeature)
ON_WM_TIMER()
ON_WM_TIMECHANGE()
ON_MESSAGE(WM_FRAMEMGR_SERVERTIME, OnServerTimeNotice)
END_MESSAGE_MAP()

bool CProgramClock::Init()
{
    m_lastSecondStep = GetTickCount();
    if (int interval = AppValues().Options().systemTimeIntervalMs; interval > 0)
        ManagerWnd()->SetTimer(m_systemTimeTimer, static_cast<UINT>(interval));
    ManagerWnd()->SetTimer(m_dailyResetTimer, DailyResetMs);
    WatchTimeChange(ManagerWnd()->GetSafeHwnd());
    return true;
}

void CProgramClock::Term()
{
    ManagerWnd()->KillTimer(m_systemTimeTimer);
    ManagerWnd()->KillTimer(m_dailyResetTimer);
    if (clockWindow.exchange(nullptr))
        RwRemoveTimerEvent(OnDataServiceTimeEvent);
    m_browserRecycler.DeleteAll();
}

void CProgramClock::StartServerClock()
{
    clockWindow = ManagerWnd()->GetSafeHwnd();
    ServerTimeTick();
    RwAddTimerEvent(OnDataServiceTimeEvent);
}

long long CProgramClock::GetServerTime()
{
    if (!clockWindow)
        return 0;
    auto [date, time] = GetServerMoment();
    return (date ? ToTime(date, time) : CTime::GetCurrentTime()).GetTime();
}

void CProgramClock::ServerTimeTick()
{
    if (!clockWindow)
        return;
    auto time = GetServerTime();
    ShowServerTime(time);
    CheckAutoLogout(time);
}

void CProgramClock::AddServerTimeNotify(IServerTimeNotify* listener)
{
    if (listener)
        m_timeListeners.insert(listener);
}

void CProgramClock::ShowServerTime(long long time)
{
    for (auto* frame : GetFeatureFrames())
        frame->GetFeatures().Find<CConnectionDisplay>()->ShowClock(time);
}

void CProgramClock::OnTimer(UINT_PTR id)
{
    if (id == m_dailyResetTimer)
        CheckDailyReset();
    if (id != m_systemTimeTimer)
        return;
    timerShift.OnTimer(GetTickCount());
    OnClockTick();
    if (GetTickCount() - m_lastSecondStep < SecondMs)
        return;
    RunOneSecondStep();
    // A listener may leave, or make others leave.
    for (auto* listener : std::vector(m_timeListeners.begin(), m_timeListeners.end())) {
        if (!m_timeListeners.contains(listener))
            continue;
        try {
            listener->OnServerTimeNotify();
        } catch (const std::exception& exception) {
            WriteProgramLog(LogError, "OnServerTimeNotify: %s", exception.what());
        }
    }
}

void CProgramClock::RunOneSecondStep()
{
    for (auto* frame : GetFeatureFrames())
        frame->GetWnd()->UpdateWindow();
    m_lastSecondStep = GetTickCount();
}

void CProgramClock::OnClockTick()
{
    constexpr int MemoryLogSeconds = 600;
    auto now = CTime::GetCurrentTime();
    int second = now.GetHour() * 3600 + now.GetMinute() * 60 + now.GetSecond();
    if (Manager().GetMainFrameCount() == 0 || std::exchange(m_lastClockSecond, second) == second)
        return;
    m_browserRecycler.OnClockTick(second);
    if (second % MemoryLogSeconds == 0)
        LogMemoryStatus();
    if (std::exchange(m_recordDay, now.GetDay()) != now.GetDay())
        DeleteOldRecords();
}

void CProgramClock::RecycleBrowserWindow(HWND window)
{
    if (auto* browser = CWnd::FromHandlePermanent(window)) {
        browser->ShowWindow(SW_HIDE);
        browser->SetParent(ManagerWnd()); // so that it outlives its own parent
    }
    m_browserRecycler.Add(window);
}

LRESULT CProgramClock::OnServerTimeNotice(WPARAM date, LPARAM clock)
{
    auto day = static_cast<int>(date), second = static_cast<int>(clock);
    if (day < 19000101 || second < 0)
        return 0;
    auto told = ToTime(day, second);
    if (told.Format("%Y%m%d%H%M%S") != CString(FormatText("%08d%06d", day, second)))
        return 0; // a thirteenth month would run over into next year, and log the user out
    auto time = told.GetTime();
    ShowServerTime(time);
    CheckDailyReset();
    if (GetTickCount() - m_lastSecondStep >= StarvedMs)
        RunOneSecondStep();
    CheckAutoLogout(time);
    return 0;
}

void CProgramClock::CheckAutoLogout(long long time)
{
    auto* settings = GetLoginSetting();
    auto limit = settings ? settings->AutoLogoutTime() : CString();
    if (limit.IsEmpty() || CTime(time).Format("%Y%m%d-%H%M%S") <= limit)
        return;
    // A login under way would go on and open the pages after the logout; a later second finds it finished.
    if (!GetMgrQos()->IsLoginFinished())
        return;
    Logout(1);
    CString text;
    text.LoadString(AutoLogoutText);
    TellHost(&IConnectionHost::ShowLogoutNotice, text);
}

// Once in the early morning, or as soon as a machine that slept then is awake.
void CProgramClock::CheckDailyReset()
{
    auto day = GetAlertDay();
    if (day == 0 || day == m_alertDay)
        return;
    bool isNewDay = m_alertDay != 0;
    auto* alerts = isNewDay ? GetIWVSymbolAlertDataHandle() : nullptr;
    if (isNewDay && !alerts)
        return;
    m_alertDay = day;
    if (!alerts)
        return;
    alerts->ResetDay();
    if (IsLoggedIn())
        TellHost(&IAlertHost::InitAlertCentre); // some of the new day may be there already
}

void CProgramClock::OnTimeChange()
{
    if (auto* trading = GetMgrGx2())
        trading->WakeDateKeepers();
    if (auto* news = Services().GetQocMgr() ? Services().GetQocMgr()->GetRssNewsMgr() : nullptr)
        news->SetServerTime(-1, -1);
}
