#pragma once

#include "util/ProgramLog.h"

#include <atomic>
#include <optional>

inline std::atomic<bool> PerfTraceSwitch = false;

// While the switch is on, logs a step of painting or of a notification that takes long enough to be felt.
class CPerfTrace {
public:
    explicit CPerfTrace(const char* step)
        : m_step(step)
    {
    }
    ~CPerfTrace()
    {
        constexpr int SlowMs = 10;
        if (!m_start)
            return;
        if (auto ms = static_cast<int>((GetSteadyTime() - *m_start) / 1000); ms > SlowMs)
            WriteProgramLog(LogInformation, "%s\t\tTimeCost: %d", m_step, ms);
    }
    CPerfTrace(const CPerfTrace&) = delete;
    CPerfTrace& operator=(const CPerfTrace&) = delete;

private:
    const char* m_step;
    std::optional<std::int64_t> m_start = PerfTraceSwitch ? std::optional(GetSteadyTime()) : std::nullopt;
};
