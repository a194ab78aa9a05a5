#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <thread>

namespace gxp {

// The one thread that calls a plug-in.
class Worker {
public:
    enum class Rank {
        Order, // goes first
        Action, // in its turn, once
        Login, // as an action, but GiveUpLogin breaks it off
        Query, // gives way to an order, even when it is under way, and is then asked again
    };
    // False: it was interrupted and has no result.
    using Job = std::function<bool()>;

    // `interrupt`: breaks the exchange under way and all later ones off, or lets them through again. `everyMinute`
    // runs as a query.
    Worker(std::function<void(bool)> interrupt, Job everyMinute);
    ~Worker() { Stop(); }

    void Push(Rank rank, Job job);
    void GiveUpLogin();
    bool IsInterrupted() const;
    // What waits gets a moment to leave; the rest fails at once.
    void Stop();

private:
    struct Entry {
        Rank rank;
        Job job;
    };

    void Work();
    void Interrupt(Rank rank);

    std::function<void(bool)> m_interrupt;
    Job m_everyMinute;
    mutable std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<Entry> m_waiting;
    std::optional<Rank> m_running;
    bool m_isInterrupted = false;
    bool m_isStopping = false;
    std::thread m_thread;
};

}
