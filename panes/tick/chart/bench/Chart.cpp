/*
 * Measures the intraday chart on a simulated market: the cost of one new trade with its painting,
 * and that of opening the chart. Both set the same indicator and price options, seek to a given
 * time and wait for the worker, so that loading before the loop isn't counted.
 */
#include "libs/quotes/StockKey.h"
#include "panes/tick/chart/TickChartWnd.h"
#include "panes/tick/tests/TickWorld.h"

#include <benchmark/benchmark.h>

namespace {

constexpr const char* Busiest = "FITX*1.TF";

void SetUp(TickWorld& world, const benchmark::State& state)
{
    world.Seek(static_cast<int>(state.range(0)));
    world.host.settings.SetChart(static_cast<int>(state.range(1)));
    world.host.settings.SetShowInd(1);
    world.host.settings.SetInd(1);
    world.host.settings.SetShowMaxMinPrice(1);
    // Keeps the recording of drawn texts, which only tests need, out of the measured time.
    RecordDrawnTexts(false);
}

void WaitForWorker(TickWorld& world, const CTickChartWnd& chart)
{
    // Pumps at least once, so waiting messages are handled even if loading is already over.
    do
        world.app.Pump();
    while (chart.GetChart()->GetSeries().IsLoading());
}

// A step of the market with a trade in it and the painting that follows.
void ChartTakesTick(benchmark::State& state)
{
    TickWorld world;
    SetUp(world, state);
    WaitForWorker(world, world.ShowChild<CTickChartWnd>(Busiest, { 1000, 600 }));
    auto count = [&] { return world.Key().GetTickCurrentIndex(market::SetTrades); };
    state.counters["trades"] = count();
    for (auto _ : state) {
        // The market moves in steps until the number of trades changes, so one iteration may hold
        // several steps.
        for (int before = count(); count() == before;) {
            world.Market().Advance(250);
            world.app.Pump();
        }
    }
}

// From hidden to painted whole, the worker's pass included.
void ChartOpens(benchmark::State& state)
{
    TickWorld world;
    SetUp(world, state);
    auto& chart = world.ShowChild<CTickChartWnd>(Busiest, { 1000, 600 });
    state.counters["trades"] = world.Key().GetTickCurrentIndex(market::SetTrades);
    for (auto _ : state) {
        // Hiding drops the chart's data, so each showing has to load it all again.
        chart.ShowChild(false);
        chart.ShowChild(true);
        WaitForWorker(world, chart);
    }
}

const std::vector<std::int64_t> Styles { CTickModeData::StyleBand, CTickModeData::StyleSeconds,
    CTickModeData::StyleTicks };

// Each time is combined with each style, six runs here. As every iteration moves the market on,
// the fixed count makes runs cover a like stretch.
BENCHMARK(ChartTakesTick)->ArgsProduct({ { 84800, 133500 }, Styles })->Iterations(500)->Unit(benchmark::kMicrosecond);
BENCHMARK(ChartOpens)->ArgsProduct({ { 134400 }, Styles })->Iterations(20)->Unit(benchmark::kMillisecond);

}
