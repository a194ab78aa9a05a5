#include "charts/kchart/tests/KChartWorld.h"
#include "libs/market/SymbolTypes.h"

#include <benchmark/benchmark.h>
#include <fstream>

// The real pane at 1600 x 900 with its three sub charts: 250 of at least 10,000 one-minute bars. The argument is the
// width of its lines. Each time is that of the processor, from the event to the painted pixels.
namespace {

double GetThreadSeconds()
{
    timespec time {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

double GetResidentMegabytes()
{
    long size = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> size >> resident;
    return static_cast<double>(resident * sysconf(_SC_PAGESIZE)) / (1 << 20);
}

struct Desk : KChartWorld {
    Desk()
    {
        RecordDrawnTexts(false);
        frame.MoveWindow(0, 0, 1600, 900);
    }
    bool ShowMinutes(benchmark::State& state)
    {
        constexpr int LeastBars = 10000;
        ShowChart("2330.TW", FreqMin1, FormatText("StatusIdx='2' LineWidth='%d'", static_cast<int>(state.range(0))));
        ChartWnd().ScrollBars(-LeastBars);
        ChartWnd().ScrollBars(2 * LeastBars);
        app.Pump();
        state.counters["bars"] = Chart().GetSeries().GetCount();
        state.counters["shown"] = Chart().GetView().GetCapacity();
        return Chart().GetSeries().GetCount() >= LeastBars;
    }
};

void KChartPan(benchmark::State& state)
{
    Desk desk;
    if (!desk.ShowMinutes(state))
        return state.SkipWithError("too few bars");
    for (int step = -7; auto _ : state) {
        if (!desk.ChartWnd().ScrollBars(step))
            desk.ChartWnd().ScrollBars(step = -step);
        desk.ChartWnd().UpdateWindow();
    }
}
BENCHMARK(KChartPan)->Arg(1)->Arg(2)->Unit(benchmark::kMillisecond);

// Counts the moments at which trades have changed the newest bar, with those that move a scale.
void KChartLastBar(benchmark::State& state)
{
    Desk desk;
    if (!desk.ShowMinutes(state))
        return state.SkipWithError("too few bars");
    auto& series = desk.Chart().GetSeries();
    for (auto _ : state) {
        for (bool hasChanged = false; !hasChanged;) {
            int count = series.GetCount();
            auto before = series[count - 1];
            desk.Market().Advance(250);
            double start = GetThreadSeconds();
            desk.app.Pump();
            desk.ChartWnd().UpdateWindow();
            hasChanged = series.GetCount() == count && series[count - 1] != before;
            if (hasChanged)
                state.SetIterationTime(GetThreadSeconds() - start);
        }
    }
}
BENCHMARK(KChartLastBar)->Arg(1)->Arg(2)->Iterations(400)->UseManualTime()->Unit(benchmark::kMillisecond);

// From the page's file to the painted chart of ten years of days, each time of a symbol that wasn't shown before.
void KChartOpen(benchmark::State& state)
{
    Desk desk;
    desk.ShowChart("2330.TW");
    auto& world = desk.Market().TheWorld();
    std::vector<CString> symbols;
    for (auto& symbol : world.universe.symbols) {
        if (symbol.type == market::TypeStock && world.InstrumentAt(symbol.number).listedDays >= 2500)
            symbols.push_back(symbol.id);
    }
    for (size_t next = 0; auto _ : state) {
        if (!desk.ShowChart(symbols[symbols.size() - ++next]) || desk.Chart().GetSeries().GetCount() < 2400)
            state.SkipWithError("the chart did not open");
        desk.ChartWnd().UpdateWindow();
    }
}
BENCHMARK(KChartOpen)->Iterations(5)->Unit(benchmark::kMillisecond);

// Pages of changing sizes, one after the other: the memory after the first hundred, and at the end.
void KChartReopen(benchmark::State& state)
{
    Desk desk;
    for (int round = 0; auto _ : state) {
        desk.frame.MoveWindow(0, 0, 1600 - round * 37 % 600, 900 - round * 53 % 300);
        desk.ShowChart("2330.TW");
        if (++round == 100)
            state.counters["earlyMB"] = GetResidentMegabytes();
    }
    state.counters["lateMB"] = GetResidentMegabytes();
}
BENCHMARK(KChartReopen)->Iterations(400)->Unit(benchmark::kMillisecond);

}
