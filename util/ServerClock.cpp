/*
 * Answers with the local clock plus an offset measured against the service. Refresh measures it
 * again when forced, unknown, too old, or when the local clock was set back.
 */
#include "util/ServerClock.h"

#include "libs/quotes/ServerMoment.h"

namespace {

constexpr time_type SyncEverySeconds = 300;

}

CTime CServerClock::GetTime(bool force)
{
    Refresh(force);
    return IsKnown() ? CTime(m_server) : CTime::GetCurrentTime();
}

void CServerClock::Refresh(bool force)
{
    auto now = CTime::GetCurrentTime().GetTime();
    auto ranBackwards = now < m_local;
    if (force || !IsKnown() || now - m_lastSync >= SyncEverySeconds || ranBackwards)
        Sync();
    m_local = now;
    m_server = now + m_offset;
}

bool CServerClock::Sync()
{
    auto [date, time] = GetServerMoment();
    if (date < 1 || time < 0)
        return false;
    // Both numbers hold decimal digit pairs: 20240315 and 93005 give 2024-03-15 09:30:05.
    CTime server(date / 10000, date / 100 % 100, date % 100, time / 10000, time / 100 % 100, time % 100);
    m_local = m_lastSync = CTime::GetCurrentTime().GetTime();
    m_server = server.GetTime();
    m_offset = m_server - m_local;
    return true;
}
