#include "charts/indicators/tests/TestBars.h"

#include <benchmark/benchmark.h>

namespace {

// A full calculation; "bar" is the time for one.
void Indicator(benchmark::State& state, int id, IndicatorParams params)
{
    auto bars = MakeTestBars(10'000);
    auto indicator = CreateIndicator({ .id = id, .params = params });
    for (auto _ : state) {
        indicator->Calculate({ .bars = bars });
        benchmark::DoNotOptimize(indicator->GetValues(0).data());
    }
    state.counters["bar"]
        = { double(bars.size()), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert };
}

}

BENCHMARK_CAPTURE(Indicator, SMA, IndicatorFirstMA, { 20 });
BENCHMARK_CAPTURE(Indicator, SMA2160, IndicatorFirstMA, { 2160 });
BENCHMARK_CAPTURE(Indicator, RSI, IndicatorRSI, { 6, 12 });
BENCHMARK_CAPTURE(Indicator, MACD, IndicatorMACD, { 12, 26, 9 });
BENCHMARK_CAPTURE(Indicator, KD, IndicatorKD, { 9, 3, 3 });
BENCHMARK_CAPTURE(Indicator, KD720, IndicatorKD, { 720, 3, 3 });
BENCHMARK_CAPTURE(Indicator, BBands, IndicatorBBands, { 20, 200, 200, 1 });
