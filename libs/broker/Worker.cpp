/*
 * Runs jobs one after another on a single thread. Push queues them; Work takes the front one, runs
 * it without the lock and puts it back if it returns false. m_lock guards the queue and the flags,
 * and Interrupt, called with it held, reports at most once for each job until Work lifts the
 * interruption.
 */
#include "libs/broker/Worker.h"

#include <algorithm>
#include <utility>

namespace gxp {

using namespace std::chrono_literals;

// m_thread is declared last, so Work starts when the members it uses exist.
Worker::Worker(std::function<void(bool)> interrupt, Job everyMinute)
    : m_interrupt(std::move(interrupt))
    , m_everyMinute(std::move(everyMinute))
    , m_thread([this] { Work(); })
{
}

void Worker::Push(Rank rank, Job job)
{
    std::lock_guard guard(m_lock);
    if (m_isStopping)
        return;
    auto place = m_waiting.end();
    if (rank == Rank::Order) {
        // Orders keep their own sequence: C pushed onto order A and query B gives A, C, B.
        place = std::ranges::find_if(m_waiting, [](auto& entry) { return entry.rank != Rank::Order; });
        Interrupt(Rank::Query);
    }
    m_waiting.insert(place, { rank, std::move(job) });
    m_changed.notify_all();
}

// Under the lock, so that it can't hit the next job.
void Worker::Interrupt(Rank rank)
{
    if (m_running == rank && !std::exchange(m_isInterrupted, true))
        m_interrupt(true);
}

void Worker::GiveUpLogin()
{
    std::lock_guard guard(m_lock);
    Interrupt(Rank::Login);
}

bool Worker::IsInterrupted() const
{
    std::lock_guard guard(m_lock);
    return m_isInterrupted;
}

void Worker::Stop()
{
    if (!m_thread.joinable())
        return;
    std::unique_lock guard(m_lock);
    Interrupt(Rank::Query);
    m_changed.wait_for(guard, 1s, [this] { return !m_running && m_waiting.empty(); });
    m_isStopping = true;
    m_interrupt(true);
    m_changed.notify_all();
    guard.unlock();
    m_thread.join();
}

void Worker::Work()
{
    auto nextMinute = std::chrono::steady_clock::now() + 1min;
    std::unique_lock guard(m_lock);
    while (!m_isStopping || !m_waiting.empty()) {
        m_changed.wait_until(guard, nextMinute, [this] { return m_isStopping || !m_waiting.empty(); });
        if (auto now = std::chrono::steady_clock::now(); now >= nextMinute) {
            // Counted from now, so a long job isn't followed by a burst of overdue minutes.
            nextMinute = now + 1min;
            m_waiting.push_back({ Rank::Query, m_everyMinute });
        }
        if (m_waiting.empty())
            continue;
        auto entry = std::move(m_waiting.front());
        m_waiting.pop_front();
        m_running = entry.rank;
        guard.unlock();
        bool isDone = entry.job();
        if (isDone)
            entry.job = {};
        guard.lock();
        m_running.reset();
        // Once stopping, the interruption stays on for the jobs that are left.
        if (std::exchange(m_isInterrupted, false) && !m_isStopping)
            m_interrupt(false);
        if (!isDone) {
            // Back behind the orders, before the rest: order A and action B with query Q give A,
            // Q, B.
            auto place = std::ranges::find_if(m_waiting, [](auto& other) { return other.rank != Rank::Order; });
            m_waiting.insert(place, std::move(entry));
        }
        m_changed.notify_all();
    }
}

}
