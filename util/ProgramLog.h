#pragma once

#include "libs/program/QoLogMgr.h"
#include "platform/base/clock.h"
#include "util/Services.h"

// A line of the program's log; nothing while there is none.
template <class... Arguments> void WriteProgramLog(int level, const char* format, const Arguments&... arguments)
{
    if (auto* manager = Services().GetLogMgr(); manager && manager->GetLog())
        (*manager->GetLog())(level).Write(format, arguments...);
}

// Logs how long a step took.
class CTickMeter {
public:
    explicit CTickMeter(const char* name)
        : m_name(name)
    {
    }
    ~CTickMeter()
    {
        WriteProgramLog(LogDebug, "%s\t\tTimeCost: %d", m_name, static_cast<int>((GetSteadyTime() - m_start) / 1000));
    }
    CTickMeter(const CTickMeter&) = delete;
    CTickMeter& operator=(const CTickMeter&) = delete;

private:
    CString m_name;
    std::int64_t m_start = GetSteadyTime();
};
