#pragma once

#include "platform/base/clock.h"

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>

namespace gxp {

// The broker's clock, as his replies tell it. He refuses forms whose stamp is far from it, so that a reply that differs
// from the others is believed only when another confirms it. Whoever sets the machine's clock doesn't change it. Any
// thread.
class ServerClock {
public:
    // Replies overtake each other, so each says when its request left: what `Ask` gave then. One that left before
    // another that was heard since is old news.
    int Ask() { return ++m_asked; }
    void Hear(std::int64_t time, int asked); // seconds since 1970
    void Forget(); // it was set: the next reply is believed

    std::int64_t GetTime() const;
    int GetOffset() const; // seconds, the local clock less the broker's

private:
    std::int64_t ReadMachine() const; // as if nobody had set its clock

    const std::int64_t m_machineStart = GetWallTime() - GetSleeplessTime();
    std::atomic<int> m_asked = 0;
    mutable std::mutex m_lock;
    int m_heard = 0; // the latest of those asked
    int m_offset = 0; // of that clock
    bool m_isConfirmed = false;
    std::optional<int> m_doubted;
};

}
