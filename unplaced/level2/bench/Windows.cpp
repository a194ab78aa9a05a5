/*
 * Measures what a window costs for each second of market time: WindowTakesSecond opens one by its
 * class name, then advances the market and pumps the messages in the timed loop.
 */
#include "panes/tick/tests/TickWorld.h"

#include <benchmark/benchmark.h>

namespace {

// A second of a busy stock, with all that the window reads and paints for it.
void WindowTakesSecond(benchmark::State& state, const char* name)
{
    TickWorld world;
    world.Seek(103000);
    auto* child = static_cast<CTickChildWnd*>(CRuntimeClass::FromName(name)->CreateObject());
    world.ShowChild(std::unique_ptr<CTickChildWnd>(child), "600042.SH", { 900, 420 });
    // Keeping a record of the drawn texts would be timed along with the painting.
    RecordDrawnTexts(false);
    for (auto _ : state) {
        world.Market().Advance(1000);
        world.app.Pump();
    }
}

void ForMinutes(benchmark::internal::Benchmark* benchmark)
{
    // The fixed count gives each window the same 300 seconds, five minutes of market.
    benchmark->Iterations(300)->Unit(benchmark::kMicrosecond);
}

// The base window gives the cost of the market and the pump alone, to compare the others with.
BENCHMARK_CAPTURE(WindowTakesSecond, Nothing, "CTickChildWnd")->Apply(ForMinutes);
BENCHMARK_CAPTURE(WindowTakesSecond, OrderQueue, "CTickBAOrderQueueWnd")->Apply(ForMinutes);
BENCHMARK_CAPTURE(WindowTakesSecond, SingleOrders, "CTickSingleBAOrderWnd")->Apply(ForMinutes);
BENCHMARK_CAPTURE(WindowTakesSecond, StockRanking, "CTotalOrderRank")->Apply(ForMinutes);
BENCHMARK_CAPTURE(WindowTakesSecond, IndustryRanking, "CTransIndustryRank")->Apply(ForMinutes);

}
