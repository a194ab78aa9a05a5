#include "charts/kchart/tests/KChartWorld.h"
#include "panes/multichart/MultiChartPaneWnd.h"
#include "services/StockList.h"
#include "services/StockMgr.h"

#include <benchmark/benchmark.h>

// A trade of one among 16 charts, with the painting that follows.
static void MultiChartTick(benchmark::State& state)
{
    KChartWorld world;
    world.Show({ { { PageWorld::Tab(
        ModeMultiChart, "Init='1' Col='4' Row='4' VolChart='1' ListID='2,G00010,G10010050'") } } });
    RecordDrawnTexts(false);
    auto& pane = *world.Pane<CMultiChartPaneWnd>();
    CString symbol;
    pane.GetGrid().GetList()->GetSymbolCodeText(5, symbol);
    GetSymbolHub()->RemoveNotifyWnd(pane); // it hears of that one symbol alone, and from here
    RwTick tick {};
    strncpy(tick.id, symbol, sizeof tick.id - 1);
    state.counters["charts"] = pane.GetGrid().GetAreaCount();
    for (auto _ : state) {
        state.PauseTiming();
        world.Market().Advance(5000); // an index is calculated
        world.app.Pump();
        state.ResumeTiming();
        pane.SendMessage(WM_RW_NOTIFY, RWS_SymbolTick, reinterpret_cast<LPARAM>(&tick));
        pane.GetGrid().UpdateWindow();
    }
    world.frame.GetActiveView()->DestroyWindow();
}
BENCHMARK(MultiChartTick)->Iterations(500)->Unit(benchmark::kMicrosecond);
