#include "alerts/monitor/tests/MonitorWorld.h"
#include "platform/testing/clock.h"

#include <benchmark/benchmark.h>
#include <fstream>

// A monitor of two tables over the whole screen, to which the service tells 10,000 trades a second. One iteration is a
// second of it. `busy` is the part of that second that the user-interface thread needs.

namespace {

std::int64_t GetThreadTime()
{
    timespec time {};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
    return time.tv_sec * 1'000'000LL + time.tv_nsec / 1000;
}

long GetResidentKB()
{
    constexpr long PageKB = 4;
    long all = 0, resident = 0;
    std::ifstream("/proc/self/statm") >> all >> resident;
    return resident * PageKB;
}

void MonitorUnderStorm(benchmark::State& state)
{
    constexpr int StepMs = 20, HitsOfAStep = 200, StepsOfASecond = 1000 / StepMs;
    constexpr const char* Codes[] = { "2330", "2317", "2454" };
    MonitorWorld world;
    TestClock clock;
    RecordDrawnTexts(false);
    world.frame.MoveWindow(0, 0, 1920, 1080);
    world.Open("Type='1' Column='2'");
    int number = 0;
    std::int64_t busy = 0;
    auto second = [&] {
        for (int step = 0; step < StepsOfASecond; ++step) {
            for (int hit = 0; hit < HitsOfAStep; ++hit, ++number)
                world.Trade(Codes[number % 3], 95000 + number % 100 * 100, number % 3600);
            auto start = GetThreadTime();
            clock.Advance(world.app, StepMs, StepMs);
            busy += GetThreadTime() - start;
        }
    };
    second();
    auto memory = GetResidentKB();
    busy = 0;
    for (auto _ : state)
        second();
    state.counters["busy"] = static_cast<double>(busy) / 1e6 / static_cast<double>(state.iterations());
    state.counters["growthKB"] = static_cast<double>(GetResidentKB() - memory);
}
BENCHMARK(MonitorUnderStorm)->Iterations(20)->Unit(benchmark::kMillisecond);

}
