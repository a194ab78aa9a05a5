#include "platform/testing/app.h"
#include "ui/ticker/tests/TestTicker.h"

#include <benchmark/benchmark.h>

// One step of a ticker as wide as a screen, until it is on the display. There are 50 a second: 400 us are
// 2 % of a core.
static void TickerStep(benchmark::State& state)
{
    constexpr UINT_PTR StepTimer = 3;
    TestApp app;
    ColoredWindow window;
    window.MoveWindow(0, 0, 1920, 40);
    Ticker ticker;
    ticker.Create(&window, 1);
    ticker.MoveWindow(0, 0, 1920, 40);
    ticker.SetScrollState(true);
    for (int i = 0; i < 1000; ++i)
        ticker.SendMessage(WM_TIMER, StepTimer);
    for (auto _ : state) {
        ticker.SendMessage(WM_TIMER, StepTimer);
        app.Pump();
    }
}
BENCHMARK(TickerStep)->Unit(benchmark::kMicrosecond);
