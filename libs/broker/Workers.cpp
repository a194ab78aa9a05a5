/*
 * Runs jobs on threads that are added on demand, up to a limit for each kind, and that stay until
 * Stop. Push queues a job and may add a thread; each thread loops in Work, where FindEntry tells
 * it which waiting job of its kind is its own. m_lock guards the queue, the workers and the flags,
 * but is released while a job runs. Stop first refuses new jobs, then interrupts all wires and
 * joins.
 */
#include "libs/broker/Workers.h"

#include <algorithm>
#include <utility>

namespace gxp {

using namespace std::chrono_literals;

namespace {

// Together less than the connections that a broker allows.
std::ptrdiff_t GetMostAtOnce(Workers::Kind kind)
{
    switch (kind) {
    case Workers::Kind::Order:
        return 32;
    case Workers::Kind::Check:
        return 8;
    case Workers::Kind::List:
        return 2;
    default:
        return 1;
    }
}

}

Workers::Workers(std::function<std::unique_ptr<Wire>()> openWire, std::function<void()> everyMinute)
    : m_openWire(std::move(openWire))
    , m_everyMinute(std::move(everyMinute))
    , m_nextMinute(std::chrono::steady_clock::now() + 1min)
{
    std::lock_guard guard(m_lock);
    // One thread from the start, so that m_everyMinute runs even if nothing is pushed.
    Add(Kind::List);
}

void Workers::Push(Kind kind, Job job, const void* owner, bool needsLine)
{
    std::lock_guard guard(m_lock);
    if (m_isStopping)
        return;
    m_waiting.push_back({ kind, std::move(job), owner, needsLine });
    for (auto& worker : m_workers) {
        if (needsLine && worker.isGivenUp && worker.kind == kind)
            Interrupt(worker);
    }
    auto count = std::ranges::count(m_workers, kind, &Worker::kind);
    auto free = std::ranges::count_if(m_workers, [&](auto& other) { return other.kind == kind && !other.entry; });
    // A worker still opening its wire counts as free. With one free and two jobs waiting, 1 < 2
    // adds another.
    if (free < std::ranges::count(m_waiting, kind, &Entry::kind) && count < GetMostAtOnce(kind))
        Add(kind);
    m_changed.notify_all();
}

void Workers::Add(Kind kind)
{
    // Threads keep a reference to their worker; growing a deque at its end leaves those valid.
    auto& worker = m_workers.emplace_back(kind);
    worker.thread = std::thread([this, &worker] { Work(worker); });
}

// Under the lock, so that it can't hit the next job.
void Workers::Interrupt(Worker& worker)
{
    if (worker.wire && !std::exchange(worker.isInterrupted, true))
        worker.wire->SetInterrupted(true);
}

void Workers::GiveUp(const void* owner)
{
    std::lock_guard guard(m_lock);
    for (auto& worker : m_workers) {
        if (!worker.entry || worker.entry->owner != owner)
            continue;
        worker.isGivenUp = true;
        // A login without a successor is only marked here; Push interrupts it when the next one
        // comes.
        if (worker.kind != Kind::Login || IsLineNeeded(Kind::Login))
            Interrupt(worker);
    }
}

bool Workers::IsLineNeeded(Kind kind) const
{
    return std::ranges::any_of(m_waiting, [=](auto& entry) { return entry.kind == kind && entry.needsLine; });
}

bool Workers::IsIdle() const
{
    return m_waiting.empty() && std::ranges::none_of(m_workers, [](auto& worker) { return worker.entry.has_value(); });
}

void Workers::Stop()
{
    std::unique_lock guard(m_lock);
    if (std::exchange(m_isStopping, true))
        return;
    auto interrupt = [&](auto fits) {
        for (auto& worker : m_workers) {
            if (fits(worker))
                Interrupt(worker);
        }
    };
    interrupt([](auto& worker) { return worker.kind == Kind::List || worker.kind == Kind::Check; });
    m_changed.wait_for(guard, 1s, [this] { return IsIdle(); });
    m_isOver = true;
    interrupt([](auto&) { return true; });
    m_changed.notify_all();
    guard.unlock();
    // Without the lock, which the threads need to finish. The list can't change: Push adds no
    // worker any more.
    for (auto& worker : m_workers)
        worker.thread.join();
}

// The first free worker takes the first job: its wire is the one that was used last.
std::deque<Workers::Entry>::iterator Workers::FindEntry(const Worker& self)
{
    std::ptrdiff_t freeBefore = 0;
    for (auto& other : m_workers) {
        if (&other == &self)
            break;
        freeBefore += other.kind == self.kind && !other.entry;
    }
    // With two free workers of this kind before it, freeBefore goes 2, 1, 0 and the third job of
    // the kind is taken.
    return std::ranges::find_if(m_waiting, [&](auto& entry) { return entry.kind == self.kind && freeBefore-- == 0; });
}

void Workers::Work(Worker& self)
{
    auto wire = m_openWire();
    std::unique_lock guard(m_lock);
    self.wire = wire.get();
    while (true) {
        // A copy, since another worker may move m_nextMinute while this one waits unlocked.
        auto nextMinute = m_nextMinute;
        m_changed.wait_until(guard, nextMinute, [&] { return m_isOver || FindEntry(self) != m_waiting.end(); });
        if (auto now = std::chrono::steady_clock::now(); now >= m_nextMinute) {
            // Moved on before unlocking, so that only one of the woken workers runs this minute's
            // call.
            m_nextMinute = now + 1min;
            guard.unlock();
            m_everyMinute();
            guard.lock();
        }
        auto entry = FindEntry(self);
        if (entry == m_waiting.end()) {
            if (m_isOver)
                break;
            continue;
        }
        self.entry = std::move(*entry);
        m_waiting.erase(entry);
        // Stop's own round missed this worker if it had no wire yet.
        if (m_isOver)
            Interrupt(self);
        guard.unlock();
        self.entry->job(*wire);
        // Released outside the lock, so that a destructor may call Push.
        self.entry->job = {};
        guard.lock();
        self.entry.reset();
        self.isGivenUp = false;
        if (!m_isStopping && std::exchange(self.isInterrupted, false))
            wire->SetInterrupted(false);
        m_changed.notify_all();
    }
    // Cleared under the lock, before the wire is destroyed, so that Interrupt can't reach a dead
    // one.
    self.wire = nullptr;
}

}
