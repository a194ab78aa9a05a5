#include "util/ServerClock.h"

#include "libs/quotes/RwProxy.h"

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
    auto date = RwGetServerDate();
    auto time = RwGetServerTime();
    if (date < 1 || time < 0)
        return false;
    CTime server(static_cast<int>(date / 10000), static_cast<int>(date / 100 % 100), static_cast<int>(date % 100),
        static_cast<int>(time / 10000), static_cast<int>(time / 100 % 100), static_cast<int>(time % 100));
    m_local = m_lastSync = CTime::GetCurrentTime().GetTime();
    m_server = server.GetTime();
    m_offset = m_server - m_local;
    return true;
}
