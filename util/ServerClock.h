#pragma once

#include "platform/text/time.h"

// The time of the quote service, carried on by the local clock between two questions.
class CServerClock {
public:
    // Local time while the service's is unknown.
    CTime GetTime(bool force = false);
    void Refresh(bool force);
    bool Sync(); // false while the service doesn't know

    bool IsKnown() const { return m_lastSync != 0; }

private:
    time_type m_local = 0;
    time_type m_offset = 0;
    time_type m_server = 0;
    time_type m_lastSync = 0;
};
