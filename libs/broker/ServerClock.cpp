/*
 * Keeps the difference between the machine's clock and the broker's, in whole seconds, and derives
 * the broker's time from it. Hear updates it from each reply, under the lock that readers share.
 */
#include "libs/broker/ServerClock.h"

#include "platform/text/time.h"

#include <cstdlib>
#include <utility>

namespace gxp {

void ServerClock::Hear(std::int64_t time, int asked)
{
    constexpr int NearSeconds = 30; // replies take their time
    if (time <= 0)
        return;
    auto offset = static_cast<int>(ReadMachine() - time);
    auto isNear = [offset](int other) { return std::abs(offset - other) <= NearSeconds; };
    std::lock_guard guard(m_lock);
    if (asked < m_heard)
        return;
    m_heard = asked;
    auto doubted = std::exchange(m_doubted, std::nullopt);
    bool isConfirmed = isNear(m_offset) || (doubted && isNear(*doubted));
    // With a confirmed offset of 5, a reply that gives 100 is only remembered; if the next gives
    // 110, within 30 of it, 110 becomes the offset.
    if (m_isConfirmed && !isConfirmed) {
        m_doubted = offset;
        return;
    }
    m_offset = offset;
    m_isConfirmed = isConfirmed;
}

void ServerClock::Forget()
{
    std::lock_guard guard(m_lock);
    m_isConfirmed = false;
}

std::int64_t ServerClock::GetTime() const
{
    std::lock_guard guard(m_lock);
    return ReadMachine() - m_offset;
}

int ServerClock::GetOffset() const
{
    return static_cast<int>(CTime::GetCurrentTime().GetTime() - GetTime());
}

std::int64_t ServerClock::ReadMachine() const
{
    return (m_machineStart + GetSleeplessTime()) / 1'000'000;
}

}
