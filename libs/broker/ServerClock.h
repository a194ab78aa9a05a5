#pragma once

#include <atomic>
#include <cstdint>
#include <mutex>
#include <optional>

namespace gxp {

// The broker's clock, as his replies tell it. He refuses forms whose stamp is far from it, so that a reply that differs
// from the others is believed only when another confirms it. Any thread.
class ServerClock {
public:
    // Replies overtake each other, so each says when its request left: what `Ask` gave then. One that left before
    // another that was heard since is old news.
    int Ask() { return ++m_asked; }
    void Hear(std::int64_t time, int asked); // seconds since 1970
    void Forget(); // one of the clocks was set: the next reply is believed

    std::int64_t GetTime() const;
    int GetOffset() const; // seconds, the local clock less the broker's

private:
    std::atomic<int> m_asked = 0;
    mutable std::mutex m_lock;
    int m_heard = 0; // the latest of those asked
    int m_offset = 0;
    bool m_isConfirmed = false;
    std::optional<int> m_doubted;
};

}
