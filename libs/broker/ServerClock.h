#pragma once

#include <cstdint>
#include <mutex>
#include <optional>

namespace gxp {

// The broker's clock, as his replies tell it. He refuses forms whose stamp is far from it, so that a reply that differs
// from the others is believed only when another confirms it. Any thread.
class ServerClock {
public:
    void Hear(std::int64_t time); // seconds since 1970
    void Forget(); // one of the clocks was set: the next reply is believed

    std::int64_t GetTime() const;
    int GetOffset() const; // seconds, the local clock less the broker's

private:
    mutable std::mutex m_lock;
    int m_offset = 0;
    bool m_isConfirmed = false;
    std::optional<int> m_doubted;
};

}
