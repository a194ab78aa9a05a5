#include "demo/testing/TestMarket.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/option/OptionPaneWnd.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"

#include <benchmark/benchmark.h>

namespace {

// Forty strikes with prices and Greeks, from the quote of the underlying to the last painted cell. The contracts have
// traded meanwhile, too.
void OptionChainFrame(benchmark::State& state)
{
    PageWorld world;
    RwConnect(RwRealTime);
    RecordDrawnTexts(false);
    world.frame.MoveWindow(CRect(0, 0, 1900, 1400));
    world.Show(
        { { { PageWorld::Tab(ModeOption, "SymbolID='TXO00.TF' CycleMode='0' TitleID='49,50,48,142,137,138,139,140'") },
            {} } });
    world.app.Pump();
    auto* chain = world.Pane<COptionPaneWnd>();
    if (!chain || chain->GetVisibleRowCount() < 40)
        return state.SkipWithError("the rows are not there");
    world.hub->RemoveNotifyWnd(*chain); // hears of the underlying alone, and when the clock runs
    RwTick tick {};
    CopyFixed(tick.id, "TXO00.TF");
    for (auto _ : state) {
        state.PauseTiming();
        TestMarket().Advance(1000);
        world.app.Pump();
        state.ResumeTiming();
        chain->SendMessage(WM_RW_NOTIFY, RWS_SymbolTick, reinterpret_cast<LPARAM>(&tick));
        chain->RedrawWindow(nullptr, nullptr, RDW_UPDATENOW | RDW_ALLCHILDREN);
    }
}
BENCHMARK(OptionChainFrame)->Unit(benchmark::kMillisecond);

}
