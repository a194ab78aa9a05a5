/*
 * Measures a whole quote page: its first opening, its delay under a flood of trades, and its heap
 * over a trading day. Desk writes the page's XML with one list for each pane, and the benchmarks
 * open it by ShowXml. For the flood, AgeMeter notes when a trade is posted, moves that time to the
 * symbol's grid when the hub's notice arrives, and takes the age once the grid has painted;
 * ServeFor runs the message loop that drives the last two steps.
 */
#include "panes/quote/tests/QuoteWorld.h"

#include "libs/market/Fields.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/tests/TickStorm.h"
#include "shell/Messages.h"

#include <benchmark/benchmark.h>
#include <malloc.h>

// Pages of watch lists on the real services, hub, cells and panes.
namespace {

// `side` times `side` panes, each with a list of its own and the fourteen ordinary columns.
class Desk : public QuoteWorld {
public:
    Desk(CSize screen, int side, int symbolsPerPane, int fontSize)
        : symbols(MostTraded(side * side * symbolsPerPane))
        , paneCount(side * side)
    {
        RecordDrawnTexts(false);
        frame.MoveWindow(CRect(CPoint(), screen));
        constexpr int CellSide = 300;
        page = FormatText(
            "<Page Version='116'><PageData Index='0' Active='0' Size='%d,%d'>", side * CellSide, side * CellSide);
        for (int index = 0; index < paneCount; ++index) {
            // The lists don't overlap: with 50 symbols each, pane 2 gets those from 100 to 149.
            // AgeMeter relies on this, as it keeps one grid for each symbol.
            auto own = std::span(symbols).subspan(
                static_cast<std::size_t>(index * symbolsPerPane), static_cast<std::size_t>(symbolsPerPane));
            auto tab = QuoteTab({ { "ListID", AddList(FormatText("list%d", index), Join(own)) },
                { "FontSize", FormatText("%d", fontSize) } });
            // Fills the page row by row: with four panes a side, index 5 lies at 300, 300 and its
            // rectangle runs from 301 to 599 both ways.
            auto left = index % side * CellSide, top = index / side * CellSide;
            tab.Replace("<Param",
                CString(FormatText(
                    "<Param Rect='%d,%d,%d,%d'", left + 1, top + 1, left + CellSide - 1, top + CellSide - 1)));
            page.AppendFormat("<Cell Index='%d' ModeNo='1' Active='0'><Modes Index='0'>%s</Modes></Cell>", index, tab);
        }
        page += "</PageData></Page>";
    }

    std::vector<CString> symbols;
    int paneCount;
    CString page;
};

// From the page's file to the last painted cell, for the first time. The market has made its trades already.
void OpenPageOf16Panes(benchmark::State& state)
{
    Desk desk({ 1920, 1080 }, 4, 50, 15);
    for (auto _ : state) {
        // Pane 15 is the last of the 16, so rows there show that the page was built to its end.
        if (!desk.ShowXml(desk.page) || desk.ScreenRows(15).empty())
            state.SkipWithError("the page did not open");
    }
}
BENCHMARK(OpenPageOf16Panes)->Iterations(1)->Unit(benchmark::kMillisecond);

// Follows each trade of a symbol on screen from its posting to the painting of its grid.
class AgeMeter : public CWnd {
public:
    explicit AgeMeter(Desk& desk)
        : m_grids(desk.Market().Symbols()->Size())
        , m_posted(m_grids.size())
    {
        // Taken once, so the page must be open before and must not scroll afterwards. Symbols off
        // the screen keep a null grid and are not measured.
        for (int cell = 0; cell < desk.paneCount; ++cell) {
            for (auto& code : desk.ScreenRows(cell))
                m_grids[stock_source::Find(code)] = desk.Grid(0, cell);
        }
        CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        desk.hub->AddNotifyWnd(*this);
    }
    // Destroys the window while the members that WindowProc uses still exist.
    ~AgeMeter() override { DestroyWindow(); }

    void OnPosted(market::SymbolNo symbol, std::int64_t now)
    {
        std::int64_t none = 0;
        // Stores the time only if the slot is 0, so the oldest trade not yet notified counts: of
        // trades at 100 and 130, 100 stays.
        m_posted[symbol].compare_exchange_strong(none, now);
    }
    void OnPainted(HWND grid)
    {
        // Removing the entry makes the next painting count only trades notified after this one. A
        // painting without such trades adds no age.
        if (auto taken = m_unpainted.extract(grid))
            ages.push_back(GetSteadyTime() - taken.mapped());
    }

    std::vector<std::int64_t> ages; // of the oldest trade in each painting
    int notices = 0;

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_RW_NOTIFY || wParam != RWS_SymbolTick)
            return CWnd::WindowProc(message, wParam, lParam);
        ++notices;
        auto symbol = stock_source::Find(reinterpret_cast<const char*>(lParam));
        // Reads and empties the slot in one step, so that a trade posted meanwhile is either in
        // this time or starts a new one.
        if (auto posted = m_posted[symbol].exchange(0); posted && m_grids[symbol]) {
            auto& oldest = m_unpainted.try_emplace(m_grids[symbol], posted).first->second;
            // Notices need not come in the order of the postings, so a later one may bring an
            // older time.
            oldest = std::min(oldest, posted);
        }
        return 0;
    }

    std::vector<HWND> m_grids; // by symbol
    std::vector<std::atomic<std::int64_t>> m_posted;
    std::map<HWND, std::int64_t> m_unpainted;
};

void ServeFor(AgeMeter& meter, int milliseconds)
{
    constexpr UINT_PTR WakeTimer = 1;
    // GetMessage blocks while nothing arrives; the timer wakes it so that the end is noticed at
    // most about 50 ms late.
    meter.SetTimer(WakeTimer, 50);
    // The clock counts microseconds.
    auto end = GetSteadyTime() + milliseconds * 1000LL;
    for (MSG message; GetSteadyTime() < end && GetMessage(&message, nullptr, 0, 0) > 0;) {
        ServeMessage(message);
        // Checked after the message was served, so the age includes the painting itself.
        if (message.message == WM_PAINT)
            meter.OnPainted(message.hwnd);
    }
    meter.KillTimer(WakeTimer);
}

// Rows whose volume is not the market's.
int CountStaleRows(Desk& desk)
{
    constexpr int VolumeColumn = 8;
    // Desk switched the recording off; the texts have to be drawn again with it on before CellText
    // can read them.
    RecordDrawnTexts(true);
    desk.frame.RedrawWindow(nullptr, nullptr, RDW_INVALIDATE | RDW_ALLCHILDREN);
    auto stale = 0;
    for (int cell = 0; cell < desk.paneCount; ++cell) {
        for (int row = 0; auto& code : desk.ScreenRows(cell)) {
            market::Quote quote;
            desk.Market().Read(stock_source::Find(code), desk.Market().Now(), quote);
            // A negative volume counts as 0, which is also what atoi makes of a blank or a dash.
            stale += std::atoi(desk.CellText(desk.Grid(0, cell), row++, VolumeColumn))
                != std::max(quote.Get(market::FieldVolume), 0);
        }
    }
    return stale;
}

// 100,000 trades a second of 2,000 subscribed symbols, while the market runs ten times as fast as a real one.
void PageUnderStorm(benchmark::State& state)
{
    constexpr int Seconds = 5;
    Desk desk({ 3840, 2600 }, 4, 125, 10);
    desk.ShowXml(desk.page);
    AgeMeter meter(desk);
    ReleaseClock();

    for (auto _ : state) {
        auto start = GetSteadyTime(), threadStart = GetThreadTime();
        std::optional<TickStorm> storm;
        storm.emplace(desk.symbols, [&](auto symbol, auto now) { meter.OnPosted(symbol, now); });
        ServeFor(meter, Seconds * 1000);
        // The share of real time in which this thread used the processor. It is taken before the
        // extra serving below, which would dilute it.
        auto busy = static_cast<double>(GetThreadTime() - threadStart) / static_cast<double>(GetSteadyTime() - start);
        auto sent = storm->GetSent();
        // Ends the trades first and then serves another 100 ms, so that rows still stale
        // afterwards have missed an update and are not just waiting for one.
        storm.reset();
        ServeFor(meter, 100);

        std::ranges::sort(meter.ages);
        state.counters["trades/s"] = static_cast<double>(sent / Seconds);
        state.counters["notified/s"] = meter.notices / Seconds;
        // Three screens of rows for each pane, at most its whole list: 50 rows a screen give 125
        // and not 150, or 2,000 for 16 panes.
        state.counters["subscribed"]
            = std::min(125, 3 * desk.Quotes().GetGrids().GetPaging().GetRowsPerScreen()) * desk.paneCount;
        state.counters["on screen"] = desk.Quotes().GetGrids().GetPaging().GetRowsPerScreen() * desk.paneCount;
        state.counters["busy %"] = 100 * busy;
        state.counters["median age ms"] = static_cast<double>(meter.ages[meter.ages.size() / 2]) / 1000;
        state.counters["oldest ms"] = static_cast<double>(meter.ages.back()) / 1000;
        state.counters["stale rows"] = CountStaleRows(desk);
    }
}
BENCHMARK(PageUnderStorm)->Iterations(1)->Unit(benchmark::kSecond)->UseRealTime();

// From the opening to the close, while the user pages through the lists and switches between them.
void MemoryOverATradingDay(benchmark::State& state)
{
    constexpr int Minutes = 270, Opening = 90000;
    Desk desk({ 1920, 1080 }, 2, 100, 15);
    desk.Market().Seek(desk.Market().TradingDate(stock_source::Find(desk.symbols[0]), desk.Market().Now()), Opening);
    desk.ShowXml(desk.page);
    // Large blocks that malloc maps directly are not part of uordblks, so hblkhd is added.
    auto heapMegabytes = [] { return static_cast<double>(mallinfo2().uordblks + mallinfo2().hblkhd) / 1e6; };
    for (auto _ : state) {
        for (int minute = 1; minute <= Minutes; ++minute) {
            // Twelve steps of 5,000 ms make the minute, for the market and the application's clock
            // alike.
            for (int step = 0; step < 12; ++step) {
                desk.Market().Advance(5000);
                desk.clock.Advance(desk.app, 5000, 5000);
            }
            // Panes 0 to 2 take turns, down in minutes 1 to 8, up in 9 to 17, and so on, while
            // pane 3 goes through the four lists.
            desk.Quotes(minute % 3).SendMessage(WM_VSCROLL, minute / 9 % 2 ? SB_PAGEUP : SB_PAGEDOWN);
            CListID list(ListUser, FormatText("list%d", minute % 4));
            // SendMessage returns only after the pane has handled the message, so a pointer to the
            // local list will do.
            desk.Quotes(3).SendMessage(WM_PANE_LISTCHANGED, reinterpret_cast<WPARAM>(&list));
            // Minute 18 follows the first round down and up, and gives a base for the readings at
            // 90, 180 and 270.
            if (minute % 90 == 0 || minute == 18)
                state.counters[FormatText("MB at %03d min", minute)] = heapMegabytes();
        }
    }
}
BENCHMARK(MemoryOverATradingDay)->Iterations(1)->Unit(benchmark::kSecond);

}
