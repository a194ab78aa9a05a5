#pragma once

#include "libs/broker/Wire.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <thread>

namespace gxp {

// The threads that talk with a broker, each over a wire of its own. An order leaves at once, whatever else is under
// way, and a few checks and lists do; of any other kind one job is, and the rest waits its turn.
class Workers {
public:
    enum class Kind {
        Order, // and what else the user has confirmed
        Check, // only reads, for an order that waits for it
        Login, // and logouts
        List, // only reads
        Action, // passwords, and pages, since nothing says that one only reads
    };
    using Job = std::function<void(Wire& wire)>;

    // `everyMinute` may push jobs.
    Workers(std::function<std::unique_ptr<Wire>()> openWire, std::function<void()> everyMinute);
    ~Workers() { Stop(); }

    // What needs no line only waits its turn: nothing is broken off for it.
    void Push(Kind kind, Job job, const void* owner = nullptr, bool needsLine = true);
    // Breaks off what the owner's job is exchanging, so that the next one needn't wait for a silent broker. A login
    // goes on until there is a next one: only its answer tells how to log out again.
    void GiveUp(const void* owner);
    // What waits gets a moment to leave; the rest fails at once.
    void Stop();

private:
    struct Entry {
        Kind kind;
        Job job;
        const void* owner;
        bool needsLine;
    };
    struct Worker {
        Kind kind;
        Wire* wire = nullptr;
        std::optional<Entry> entry = {}; // under way
        bool isGivenUp = false;
        bool isInterrupted = false;
        std::thread thread = {};
    };

    void Add(Kind kind);
    void Work(Worker& self);
    void Interrupt(Worker& worker);
    std::deque<Entry>::iterator FindEntry(const Worker& self);
    bool IsIdle() const;
    bool IsLineNeeded(Kind kind) const; // by a job that waits

    std::function<std::unique_ptr<Wire>()> m_openWire;
    std::function<void()> m_everyMinute;
    std::mutex m_lock;
    std::condition_variable m_changed;
    std::deque<Entry> m_waiting;
    std::deque<Worker> m_workers;
    std::chrono::steady_clock::time_point m_nextMinute;
    bool m_isStopping = false; // takes no more
    bool m_isOver = false; // every exchange fails
};

}
