/*
 * Times how long a table window takes to follow the market, for six window classes and at two
 * times of the day, so that the cost of a longer list of trades shows. One shared body makes the
 * window by its runtime class name, shows it in a simulated world and steps the market until a
 * trade arrives.
 */
#include "libs/quotes/StockKey.h"
#include "panes/tick/tests/TickWorld.h"

#include <benchmark/benchmark.h>

namespace {

// A step of the market with a trade in it and the painting that follows, at that time of the future's day.
void TableTakesTick(benchmark::State& state, const char* name)
{
    TickWorld world;
    world.Seek(static_cast<int>(state.range(0)));
    auto* child = static_cast<CTickChildWnd*>(CRuntimeClass::FromName(name)->CreateObject());
    world.ShowChild(std::unique_ptr<CTickChildWnd>(child), "FITX*1.TF", { 480, 500 });
    RecordDrawnTexts(false);
    auto count = [&] { return world.Key().GetTickCurrentIndex(market::SetTrades); };
    state.counters["trades"] = count();
    for (auto _ : state) {
        // Steps that bring no trade are timed too, and the count changes at the latest with the
        // next trade.
        for (int before = count(); count() == before;) {
            world.Market().Advance(250);
            world.app.Pump();
        }
    }
}

void EarlyAndLate(benchmark::internal::Benchmark* benchmark)
{
    // A fixed count keeps the library from choosing its own, so each window handles the same
    // stretch of the market.
    benchmark->Arg(90000)->Arg(131500)->Iterations(300)->Unit(benchmark::kMicrosecond);
}

BENCHMARK_CAPTURE(TableTakesTick, Trades, "CTickTSWnd")->Apply(EarlyAndLate);
BENCHMARK_CAPTURE(TableTakesTick, MergedTrades, "RIRBaseWnd")->Apply(EarlyAndLate);
BENCHMARK_CAPTURE(TableTakesTick, PriceTable, "CTickPVHTableWnd")->Apply(EarlyAndLate);
BENCHMARK_CAPTURE(TableTakesTick, PriceChart, "CTickPVHChartWnd")->Apply(EarlyAndLate);
BENCHMARK_CAPTURE(TableTakesTick, PriceAnalysis, "CPVHAnalysisWnd")->Apply(EarlyAndLate);
BENCHMARK_CAPTURE(TableTakesTick, Statistics, "CTickBATableWnd")->Apply(EarlyAndLate);

}
