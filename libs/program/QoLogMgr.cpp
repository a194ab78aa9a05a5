/*
 * Writes messages and timed steps to the log given to Init, and does nothing without one. A step's
 * start time waits in a map until the same thread ends it.
 */
#include "libs/program/QoLogMgr.h"

#include "platform/base/clock.h"
#include "platform/sync/queue.h"

void CQoLogMgr::WriteLog(const char* classText, const char* codeText, const char* message)
{
    if (m_log)
        (*m_log)(LogInformation).Write("[%s::%s] %s", classText, codeText, message);
}

void CQoLogMgr::WriteProcStart(const char* name)
{
    if (!m_log)
        return;
    {
        std::lock_guard lock(m_lock);
        // A second start of the same name in one thread replaces the first time.
        m_started[{ name, GetCurrentThreadId() }] = GetSteadyTime();
    }
    (*m_log)(LogInformation).Write("ProcStart %s", name);
}

void CQoLogMgr::WriteProcEnd(const char* name)
{
    if (!m_log)
        return;
    LONGLONG milliseconds = 0;
    {
        std::lock_guard lock(m_lock);
        auto found = m_started.find({ name, GetCurrentThreadId() });
        // An end without a start writes nothing.
        if (found == m_started.end())
            return;
        milliseconds = (GetSteadyTime() - found->second) / 1000;
        m_started.erase(found);
    }
    (*m_log)(LogInformation).Write("ProcEnd %s %d ms", name, milliseconds);
}
