/*
 * Measures the signed-in terminal with a full page open: how long opening takes, how it keeps up
 * with a storm of trades and with alerts, and how its memory grows over days. One Program, made in
 * main, serves all benchmarks through theProgram. Each of them makes a Desk, opens its page, and
 * drives the message loop while the market moves. Where hooks are set on the program they capture
 * locals of the benchmark, so they are cleared before it returns.
 */
#include "tests/desk/bench/Program.h"

#include "alerts/monitor/trades/RIRMatchGrids.h"
#include "app/frame/MainFrame.h"
#include "libs/alerts/AlertMgr.h"
#include "libs/market/Calendar.h"
#include "libs/quotes/Frequency.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/tests/TickStorm.h"
#include "libs/symbols/SymbolListMgr.h"
#include "pages/PageViewWnd.h"
#include "pages/pane/PaneFrame.h"
#include "pages/pane/PaneWnd.h"
#include "platform/backend/inject.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/testing/clock.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/StockMgr.h"
#include "util/Config.h"
#include "util/Services.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

// A trader's whole screen in the running program: watch lists, tick pages, charts, an option chain, the monitor and the
// day's orders.
namespace {

constexpr int Side = 4, LargeSide = 5;
constexpr CSize Screen { 2560, 1440 };
constexpr int CellSide = 250; // on the page's own scale
constexpr int StormSymbols = 2000;

Program* theProgram = nullptr;

// Each number gets its own 40 symbols: number 2 asks for the 120 most traded and skips the first
// 80. There must be at least number * 40 of them, or the subspan would start past the end.
CString MakeWatchList(int number)
{
    constexpr int Symbols = 40;
    CString symbols;
    auto all = GetMostTraded((number + 1) * Symbols);
    for (auto& id : std::span(all).subspan(static_cast<std::size_t>(number * Symbols)))
        symbols += symbols.IsEmpty() ? id : "," + id;
    CString name = FormatText("desk%d", number);
    GetSymbolHub()->GetSymbolListMgr()->AddSymbolList(name, ListUser, name, symbols);
    return CListID(ListUser, name).ToString();
}

// The text starts inside the Param tag that MakePage has opened: it adds the last attribute,
// closes that tag and goes on with the Mode element. The other pane texts do the same. Making one
// also registers its watch list.
CString Watch(int number)
{
    return FormatText("Mode='4'/><Mode Index='4' Init='1' ShowTitle='1' LockSymbol='0' LockGroup='0' Column='1' "
                      "CycleMode='0' CycleTime='3' SortColumn='-1' Ascending='0' UseUserList='1' ListID='%s' "
                      "TitleListID='SYS01'/>",
        MakeWatchList(number));
}
CString Tick(const char* symbol, int layout, int child)
{
    return FormatText("Mode='1'/><Mode Index='1' Init='1' SymbolID='%s' ShowTitle='1' ShowGroupInfo='0' "
                      "LockSymbol='0' Layout='%d' Subchart='%d' ShowTab='1' Chart='1' YScale='1' Percent='5' "
                      "YScaleL='0' YScaleU='0' YLabel='1' LineColor='1' ShowBenchmark='1' ShowMaxMinPrice='1' "
                      "Volume='2' VolumeScale='1' Ind='0'/>",
        symbol, layout, child);
}
CString Chart(const char* symbol, int frequency)
{
    return FormatText("Mode='10'/><Mode Index='10' Init='1' SymbolID='%s' ShowTitle='1' LockSymbol='0' Freq='%d' "
                      "ShowHighLowPrice='1' ShowDR='1'/>",
        symbol, frequency);
}

// A larger one has some of the panes twice.
CString MakePage(int side)
{
    const CString panes[] = { Watch(0), Watch(1), Tick("2330.TW", 1, 1), Tick("FITX*1.TF", 4, 1), Watch(2), Watch(3),
        Tick("2317.TW", 1, 3), Tick("2454.TW", 4, 3), Chart("2330.TW", FreqMin1), Chart("FITX*1.TF", FreqMin5),
        Chart("2317.TW", FreqDay), Chart("2454.TW", FreqMin1),
        "Mode='6'/><Mode Index='6' Init='1' SymbolID='TXO00.TF' CycleMode='0' TitleID='49,50,48,78,52,142,137'/>",
        "Mode='5'/><Mode Index='5' Init='1' UIType='0' Type='1' Column='2' SortField='0' MarqueeData='3'/>",
        "Mode='15'/><Mode Index='15' Layout='0'/>", Watch(4) };
    static_assert(std::size(panes) == Side * Side);
    CString xml = FormatText(
        "<Page Version='116'><PageData Index='0' Active='0' Size='%d,%d'>", side * CellSide, side * CellSide);
    // With side 4, cell 6 lies in column 2 of row 1 and gets the rectangle 501,251,749,499, one
    // unit inside its borders. With side 5, cells 16 to 24 repeat the panes 0 to 8.
    for (int index = 0; index < side * side; ++index) {
        auto left = index % side * CellSide, top = index / side * CellSide;
        xml.AppendFormat("<Cell Index='%d' ModeNo='1' Active='0'><Modes Index='0'><Param SyncID='-1' "
                         "Rect='%d,%d,%d,%d' %s</Modes></Cell>",
            index, left + 1, top + 1, left + CellSide - 1, top + CellSide - 1, panes[index % std::size(panes)]);
    }
    return xml + "</PageData></Page>";
}

class Desk {
public:
    // The page file is written while the members are initialized, which already needs theProgram
    // to be set and signed in, as the watch lists go to its symbol hub.
    explicit Desk(int side = Side)
        : cells(side * side)
        , m_file(Store("Desk.qop", MakePage(side)))
    {
        program.Frame().MoveWindow(CRect(CPoint(), Screen));
        program.ServeAll();
    }

    bool Open() { return Show(m_file, cells); }
    bool OpenSmallPage() { return Show(m_smallFile, 1); }
    CPageViewWnd* Page() { return program.Frame().GetActivePageView(); }
    CWnd* Pane(int cell) { return Page()->GetPaneFrameAt(cell)->GetActivePane(); }

    Program& program = *theProgram;
    const int cells;

private:
    static CString Store(const char* name, const CString& page)
    {
        auto path = GetProgramFolder() + "/" + name;
        WriteWholeFile(path, page.Std());
        return path;
    }
    // The parameter hides the member, since the small page has one pane whatever the size of the
    // desk. The order matters: the page is looked at after the loop has worked off what opening it
    // set going.
    bool Show(const CString& file, int cells)
    {
        return program.Frame().OpenUrl(file) && program.ServeAll() && Page() && Page()->GetPaneFrameCount() == cells;
    }

    CString m_file;
    CString m_smallFile = Store("Small.qop",
        "<Page Version='116'><PageData Index='0' Active='0' Size='100,100'><Cell Index='0' ModeNo='1' "
        "Active='0'><Modes Index='0'><Param SyncID='-1' Rect='1,1,99,99' "
            + Chart("2330.TW", FreqDay) + "</Modes></Cell></PageData></Page>");
};

// How old the oldest trade is that a window shows, from its arrival at the quote service until the window is painted.
class AgeMeter : public CWnd {
public:
    // The page must be open: its windows, nested ones too, are listed once here, and any created
    // later are not measured. The slots for arrival times cover all symbols, so that a symbol's
    // number can serve as the index.
    explicit AgeMeter(Desk& desk)
        : m_posted(static_cast<std::size_t>(DataService::Get().Market().Symbols()->Size()))
    {
        EnumChildWindows(
            *desk.Page(),
            [](HWND window, LPARAM windows) -> BOOL {
                reinterpret_cast<std::vector<HWND>*>(windows)->push_back(window);
                return TRUE;
            },
            reinterpret_cast<LPARAM>(&m_windows));
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        GetSymbolHub()->AddNotifyWnd(*this);
    }
    ~AgeMeter() override
    {
        GetSymbolHub()->RemoveNotifyWnd(*this);
        DestroyWindow();
    }

    void OnPosted(market::SymbolNo symbol, std::int64_t now)
    {
        // Sets the time only if none is waiting, so the slot keeps the oldest trade until a notice
        // takes it. Being atomic, this can't clash with the exchange in WindowProc if the call
        // comes from another thread.
        std::int64_t none = 0;
        m_posted[symbol].compare_exchange_strong(none, now);
    }
    void OnServed(const MSG& message)
    {
        if (message.message == WM_PAINT)
            return OnPainted(message.hwnd);
        auto threadTime = GetThreadTime();
        // WindowProc has filled this while the message was served. Taking it out ties these trades
        // to the windows that this message has made out of date.
        auto oldest = std::exchange(m_oldest, 0);
        // This window collects the trades, and works them off when its timer ticks.
        if (message.message == WM_TIMER && dynamic_cast<RIRMatchGrids*>(FromHandlePermanent(message.hwnd)))
            oldest = std::exchange(m_oldestUnmerged, 0);
        for (auto window : m_windows) {
            auto* known = FromHandlePermanent(window);
            // A window with nothing to paint already shows the trades or is gone, so its wait ends
            // here, even when it was painted without a WM_PAINT from this loop.
            if (!known || !known->GetUpdateRect(nullptr))
                OnPainted(window);
            else if (oldest)
                m_unpainted.try_emplace(window, oldest);
        }
        // The benchmark subtracts this from the busy time, so that looking through all windows
        // after each message doesn't count as the program's work.
        ownTime += GetThreadTime() - threadTime;
    }

    // Those that still wait are as old as they are now.
    void CountWaiting()
    {
        // Without this, windows that were never painted would be missing from the ages, and a
        // stuck program would look better than it is.
        std::ranges::for_each(m_windows, [this](auto window) { OnPainted(window); });
    }

    std::vector<std::int64_t> ages; // microseconds, one for each painting
    std::int64_t ownTime = 0; // of the thread, for measuring
    int notices = 0;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_RW_NOTIFY || wParam != RWS_SymbolTick)
            return CWnd::WindowProc(message, wParam, lParam);
        ++notices;
        auto symbol = stock_source::Find(reinterpret_cast<const char*>(lParam));
        // Taking the time also frees the slot for the next trade. Zero means that an earlier
        // notice has already accounted for the trades.
        if (auto posted = m_posted[symbol].exchange(0)) {
            // Both keep the minimum, but they are emptied at different times: one after each
            // message other than a paint, the other when the grids' timer ticks.
            for (auto* oldest : { &m_oldest, &m_oldestUnmerged })
                *oldest = *oldest ? std::min(*oldest, posted) : posted;
        }
        return 0;
    }
    void OnPainted(HWND window)
    {
        // Extracting removes the entry, so a wait is counted once; painting a window that wasn't
        // waiting adds nothing.
        if (auto taken = m_unpainted.extract(window))
            ages.push_back(GetSteadyTime() - taken.mapped());
    }

    std::vector<std::atomic<std::int64_t>> m_posted; // by symbol, 0: nothing waits
    std::vector<HWND> m_windows;
    std::map<HWND, std::int64_t> m_unpainted; // with the time of the oldest trade that it doesn't show
    std::int64_t m_oldest = 0; // of those that the last message brought
    std::int64_t m_oldestUnmerged = 0;
};

// A hand that clicks on one pane after the other, whether or not the program is ready for it.
class Hand {
public:
    explicit Hand(Desk& desk)
        : m_desk(desk)
    {
    }

    void ClickWhenDue()
    {
        constexpr std::int64_t Period = 70'000;
        auto now = GetSteadyTime();
        // One click at a time: the next has to wait until the last has been worked off.
        if (now < m_due || m_since)
            return;
        // The wait counts from when the click was due, not from when the loop got here. Due at
        // 100'000 but reached at 250'000 and worked off at 260'000, it waited 160'000. The next
        // one is then due at 250'000, so missed clicks don't pile up.
        m_since = std::exchange(m_due, std::max(m_due + Period, now));
        CRect rect;
        m_desk.Pane(clicks++ % m_desk.cells)->GetWindowRect(&rect);
        for (auto kind : { DisplayEvents::MouseKind::Press, DisplayEvents::MouseKind::Release })
            InjectMouse(m_desk.program.Frame(), kind, VK_LBUTTON, 0, rect.CenterPoint());
    }
    void OnServed(const MSG& message)
    {
        if (message.message == WM_LBUTTONUP && m_since)
            longestWait = std::max(longestWait, GetSteadyTime() - std::exchange(m_since, 0));
    }

    int clicks = 0;
    std::int64_t longestWait = 0; // from the moment at which the hand wants to click until the click is worked off

private:
    Desk& m_desk;
    // The first click is due at once, so a hand should be made just before the loop is driven;
    // time spent in between would count as waiting.
    std::int64_t m_due = GetSteadyTime();
    std::int64_t m_since = 0; // of the click under way
};

// From the address to the last painted window. `first ms` is the first time, when the market has yet to make its
// trades.
void TradersDeskOpen(benchmark::State& state)
{
    // Leaves time for paints that come after the page has opened. The wait itself isn't measured,
    // since the result ends at the last paint.
    constexpr int QuietMs = 300;
    Desk desk;
    std::int64_t lastPaint = 0;
    int paints = 0;
    desk.program.onServed = [&](const MSG& message) {
        // Paints outside the page, such as those of the main frame, don't count.
        if (message.message == WM_PAINT && desk.Page() && desk.Page()->IsChild(CWnd::FromHandle(message.hwnd))) {
            lastPaint = GetSteadyTime();
            ++paints;
        }
    };
    auto measure = [&] {
        auto start = GetSteadyTime();
        paints = 0;
        if (!desk.Open())
            state.SkipWithError("the page did not open");
        desk.program.ServeFor(QuietMs);
        // Microseconds to seconds, which is what SetIterationTime takes.
        return static_cast<double>(lastPaint - start) / 1e6;
    };
    state.counters["first ms"] = measure() * 1000;
    for (auto _ : state) {
        // Replaces the large page, so that the next round has to open it anew. This stays out of
        // the result, as only the manually set time counts.
        desk.OpenSmallPage();
        state.SetIterationTime(measure());
    }
    state.counters["paints"] = paints;
    desk.program.onServed = nullptr;
}
BENCHMARK(TradersDeskOpen)->Iterations(5)->Unit(benchmark::kMillisecond)->UseManualTime();

void TradersDesk(benchmark::State& state)
{
    constexpr int Seconds = 10;
    Desk desk;
    if (!desk.Open())
        return state.SkipWithError("the page did not open");
    // Made after the page has opened, because it lists the page's windows.
    AgeMeter meter(desk);
    Hand hand(desk);
    desk.program.onBefore = [&] { hand.ClickWhenDue(); };
    desk.program.onServed = [&](const MSG& message) {
        hand.OnServed(message);
        meter.OnServed(message);
    };
    auto symbols = GetMostTraded(StormSymbols);
    for (auto _ : state) {
        auto start = GetSteadyTime(), threadStart = GetThreadTime();
        TickStorm storm(symbols, [&](auto symbol, auto now) { meter.OnPosted(symbol, now); });
        // The last message can run past the limit, so the rates below divide by the time that
        // really went by.
        desk.program.ServeFor(Seconds * 1000);
        auto elapsed = static_cast<double>(GetSteadyTime() - start);
        // With 4 s of thread time, 0.5 s of it for measuring, and 10 s elapsed, this gives 35.
        state.counters["busy %"] = static_cast<double>(GetThreadTime() - threadStart - meter.ownTime) / elapsed * 100;
        state.counters["trades/s"] = static_cast<double>(storm.GetSent()) / elapsed * 1e6;
    }
    desk.program.onBefore = nullptr;
    desk.program.onServed = nullptr;
    meter.CountWaiting();
    // Sorted, the middle element is the median and the last the oldest; of four ages, the third is
    // taken as the median.
    std::ranges::sort(meter.ages);
    auto toMs = [](std::int64_t time) { return static_cast<double>(time) / 1000; };
    state.counters["notified/s"] = meter.notices / Seconds;
    state.counters["median age ms"] = toMs(meter.ages[meter.ages.size() / 2]);
    state.counters["oldest ms"] = toMs(meter.ages.back());
    state.counters["clicks"] = hand.clicks;
    state.counters["longest click ms"] = toMs(hand.longestWait);
}
// A single iteration, as the notices are summed over the whole run but divided by the seconds of
// one storm.
BENCHMARK(TradersDesk)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();

// At nine o'clock the user's alerts are met at once. They are kept in the cloud, and their window comes by itself.
void AlertsAtOpen(benchmark::State& state)
{
    constexpr int Alerts = 500, Seconds = 5;
    auto folder = Services().GetConfig()->GetUserFolder() + "/Cloud";
    CreateFolder(folder);
    // Written before the host hears of the login, so the settings are in place by then.
    WriteWholeFile(folder + "/cloud.xml", "<Cloud SyncLists='1' SyncAlerts='1'/>");
    TellHost(&ICloudHost::OnTradeLogin);
    Desk desk(LargeSide);
    if (!desk.Open())
        return state.SkipWithError("the page did not open");
    auto symbols = GetMostTraded(StormSymbols);
    // Five seconds before nine, on the day after the one on which the program started.
    TestMarket().Seek(20260106, 85955);
    desk.program.ServeAll();
    auto& alerts = *GetMgrAlert();
    alerts.SetOpensHistory(true);
    // The first 500 symbols are also in the storm, and a price of 1 or more meets the condition,
    // so nearly any trade sets the alert off.
    for (auto& id : std::span(symbols).first(Alerts))
        alerts.AlertMap()[id].conditions.push_back({ .kind = AlertAtLeast, .priceText = "1" });
    alerts.GetNewStockKey();
    alerts.Save();
    // Lets the work that saving sets off run before the measurement starts.
    desk.program.ServeFor(Seconds * 1000);
    Hand hand(desk);
    desk.program.onBefore = [&] { hand.ClickWhenDue(); };
    desk.program.onServed = [&](const MSG& message) { hand.OnServed(message); };
    for (auto _ : state) {
        auto start = GetSteadyTime(), threadStart = GetThreadTime();
        TickStorm storm(symbols, [](auto, auto) { });
        desk.program.ServeFor(Seconds * 1000);
        auto elapsed = static_cast<double>(GetSteadyTime() - start);
        state.counters["busy %"] = static_cast<double>(GetThreadTime() - threadStart) / elapsed * 100;
    }
    desk.program.onBefore = nullptr;
    desk.program.onServed = nullptr;
    auto hits = alerts.getAlertMgr()->GetTodaysHits();
    // The last two digits of the time are seconds: 90112 is 12 on top of the seconds of clock 901.
    auto secondsOf = [](auto& hit) { return market::SecondsOfClock(hit->triggerTime / 100) + hit->triggerTime % 100; };
    state.counters["met"] = static_cast<double>(hits.size());
    // From the first hit to the last, divided by the storm's speed to turn market seconds into
    // real ones. Without hits there is no first or last, and the counter is left out.
    if (!hits.empty())
        state.counters["met in s"]
            = static_cast<double>(secondsOf(hits.back()) - secondsOf(hits.front())) / TickStorm::Speed;
    state.counters["clicks"] = hand.clicks;
    state.counters["longest click ms"] = static_cast<double>(hand.longestWait) / 1000;
}
BENCHMARK(AlertsAtOpen)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();

// Five trading days, each from before its sunrise until after the close, with the page open all the time.
void WeekAtTheDesk(benchmark::State& state)
{
    constexpr int Days = 5, Minutes = 315;
    Desk desk;
    if (!desk.Open())
        return state.SkipWithError("the page did not open");
    auto& market = TestMarket();
    // From here time passes only through MoveClock, so days can be run through in much less time.
    HoldClock(GetWallTime());
    for (auto _ : state) {
        for (int day = 1; day <= Days; ++day) {
            market.NextDay();
            for (int minute = 0; minute < Minutes; ++minute) {
                for (int step = 0; step < 6; ++step) {
                    // Market and clock move by the same ten seconds, one in milliseconds, the
                    // other in microseconds. Six steps make a minute, and 315 minutes a day of
                    // five and a quarter hours.
                    market.Advance(10'000);
                    MoveClock(10'000'000);
                    // The program works off each step before the next, as it would at normal
                    // speed.
                    desk.program.ServeAll();
                }
            }
            auto heap = mallinfo2();
            // Bytes in use on the heap plus those in mapped blocks, less what the simulated market
            // caches, which isn't the terminal's.
            auto own = heap.uordblks + heap.hblkhd - market.TheWorld().GetCachedBytes();
            // A counter for each day, so that steady growth from day to day shows.
            state.counters[FormatText("MB on day %d", day)] = static_cast<double>(own) / 1e6;
        }
    }
    ReleaseClock();
}
BENCHMARK(WeekAtTheDesk)->Iterations(1)->Unit(benchmark::kSecond);

}

int main(int count, char** arguments)
{
    benchmark::Initialize(&count, arguments);
    Program program;
    // Set before the benchmarks run, since each Desk dereferences it. The program lives on this
    // stack frame, so it outlasts them all and is shut down when main returns.
    theProgram = &program;
    benchmark::RunSpecifiedBenchmarks();
}
