#include "app/StartTimes.h"

#include "platform/base/clock.h"

#include <cstdio>
#include <ctime>
#include <fstream>
#include <sstream>
#include <unistd.h>
#include <vector>

namespace {

struct Step {
    const char* name;
    std::int64_t time;
};

std::int64_t lastTime = 0;
std::int64_t firstTime = 0;
std::vector<Step> steps;

// Microseconds since the system made this process.
std::int64_t GetAge()
{
    constexpr int StartTimeField = 22, FieldAfterName = 3;
    std::ifstream file("/proc/self/stat");
    std::string text((std::istreambuf_iterator<char>(file)), {});
    std::istringstream fields(text.substr(std::min(text.size(), text.rfind(')') + 1)));
    std::string field;
    for (int i = FieldAfterName; i <= StartTimeField && fields >> field; ++i) { }
    timespec now {};
    if (!fields || clock_gettime(CLOCK_BOOTTIME, &now) != 0)
        return 0;
    auto started = std::atoll(field.c_str()) * 1'000'000 / sysconf(_SC_CLK_TCK);
    return std::max<std::int64_t>(0, now.tv_sec * 1'000'000ll + now.tv_nsec / 1000 - started);
}

}

void BeginTimes()
{
    firstTime = lastTime = GetSteadyTime() - GetAge();
    MarkTime("loading the program");
}

void MarkTime(const char* step)
{
    if (!firstTime)
        return;
    auto now = GetSteadyTime();
    steps.push_back({ step, now - std::exchange(lastTime, now) });
}

void PrintTimes(const char* title)
{
    if (!firstTime)
        return;
    std::int64_t total = 0;
    for (auto& step : steps) {
        total += step.time;
        std::printf("%8.1f ms  %s\n", static_cast<double>(step.time) / 1000, step.name);
    }
    std::printf("%8.1f ms  %s\n", static_cast<double>(total) / 1000, title);
    std::fflush(stdout);
    steps.clear();
}
