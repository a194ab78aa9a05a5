#include "alerts/monitor/tests/MonitorWorld.h"
#include "libs/alerts/SymbolAlertData.h"
#include "platform/testing/clock.h"

#include <benchmark/benchmark.h>
#include <fstream>

// A monitor over the whole screen, to which the service tells 10,000 hits a second: of trades for its two tables, or of
// alerts. One iteration is a second of it. `busy` is the part of that second that the user-interface thread needs.

namespace {

constexpr const char* Codes[] = { "2330", "2317", "2454" };

long GetResidentKB()
{
    constexpr long PageKB = 4;
    long all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * PageKB;
}

void RunStorm(
    benchmark::State& state, MonitorWorld& world, int secondsBefore, const std::function<void(int number)>& hit)
{
    constexpr int StepMs = 20, HitsOfAStep = 200, StepsOfASecond = 1000 / StepMs;
    TestClock clock;
    int number = 0;
    std::int64_t busy = 0;
    auto second = [&] {
        for (int step = 0; step < StepsOfASecond; ++step) {
            for (int count = 0; count < HitsOfAStep; ++count)
                hit(number++);
            auto start = GetThreadTime();
            clock.Advance(world.app, StepMs, StepMs);
            busy += GetThreadTime() - start;
        }
    };
    while (secondsBefore-- > 0)
        second();
    auto memory = GetResidentKB();
    busy = 0;
    for (auto _ : state)
        second();
    state.counters["busy"] = static_cast<double>(busy) / 1e6 / static_cast<double>(state.iterations());
    state.counters["growthKB"] = static_cast<double>(GetResidentKB() - memory);
}

void MonitorUnderStorm(benchmark::State& state)
{
    MonitorWorld world;
    RecordDrawnTexts(false);
    world.frame.MoveWindow(0, 0, 1920, 1080);
    world.Open("UIType='0' Type='1' Column='2'");
    RunStorm(state, world, 1,
        [&](int number) { world.Trade(Codes[number % 3], 95000 + number % 100 * 100, number % 3600); });
}
BENCHMARK(MonitorUnderStorm)->Iterations(20)->Unit(benchmark::kMillisecond);

// It begins when as many alerts are there as are kept.
void AlertsUnderStorm(benchmark::State& state)
{
    MonitorWorld world;
    InitWVSymbolAlertData(world.owner->GetAlertMgrInterface());
    RecordDrawnTexts(false);
    world.frame.MoveWindow(0, 0, 1920, 1080);
    world.Open("UIType='1'");
    RunStorm(state, world, static_cast<int>(MostAlertHits) / 10'000 + 2, [](int number) {
        auto hit = std::make_shared<WVSymbolAlertCenterDataItem>();
        hit->triggerDate = 20260105;
        hit->triggerTime = 90000 + number % 60;
        hit->symbol = CString(Codes[number % 3]) + ".TW";
        hit->alertName = "storm";
        hit->source = "一般警示";
        hit->price = 1000;
        AddPushedAlertHit(hit);
    });
    world.frame.DestroyWindow();
    FinitWVSymbolAlertData();
}
BENCHMARK(AlertsUnderStorm)->Iterations(5)->Unit(benchmark::kMillisecond);

}
