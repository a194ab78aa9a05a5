/*
 * Times full calculations of single indicators over 10,000 test bars with Google Benchmark. Each
 * entry at the end passes an id and parameters to Indicator, which creates the object once,
 * outside the timed loop.
 */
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
        // Reading the result keeps the compiler from discarding the calculation as unused.
        benchmark::DoNotOptimize(indicator->GetValues(0).data());
    }
    // Bars times iterations per second, inverted: 100 iterations in one second give a microsecond
    // per bar.
    state.counters["bar"]
        = { double(bars.size()), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert };
}

}

BENCHMARK_CAPTURE(Indicator, SMA, IndicatorFirstMA, { 20 });
// Next to SMA this shows whether the cost grows with the period, as KD720 does for KD.
BENCHMARK_CAPTURE(Indicator, SMA2160, IndicatorFirstMA, { 2160 });
BENCHMARK_CAPTURE(Indicator, RSI, IndicatorRSI, { 6, 12 });
BENCHMARK_CAPTURE(Indicator, MACD, IndicatorMACD, { 12, 26, 9 });
BENCHMARK_CAPTURE(Indicator, KD, IndicatorKD, { 9, 3, 3 });
BENCHMARK_CAPTURE(Indicator, KD720, IndicatorKD, { 720, 3, 3 });
BENCHMARK_CAPTURE(Indicator, BBands, IndicatorBBands, { 20, 200, 200, 1 });
BENCHMARK_CAPTURE(Indicator, EMA, IndicatorFirstMA, { 20, 1 });
BENCHMARK_CAPTURE(Indicator, SAR, IndicatorSAR, { 2, 2, 2 });
BENCHMARK_CAPTURE(Indicator, TRIX, 1026, { 9, 15 });
BENCHMARK_CAPTURE(Indicator, RC, 1025, { 12, 12 });
BENCHMARK_CAPTURE(Indicator, MFI, 2011, { 6 });
BENCHMARK_CAPTURE(Indicator, VA, 2004, {});
BENCHMARK_CAPTURE(Indicator, ADOsc, 1017, {});
