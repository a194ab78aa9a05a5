/*
 * Runs queued tasks one after another on a thread of its own, with a periodic tick when none
 * waits. Add, Remove and GetLoad share the queue with Run under one lock, which is released while
 * a task runs, so tasks may call them too.
 */
#include "modules/NewsDepot/Worker.h"

#include "modules/NewsDepot/Records.h"

namespace {

void RunGuarded(const NewsWorker::Task& task)
{
    // An exception that left the thread's function would end the whole program.
    try {
        task();
    } catch (const std::exception& error) {
        NewsLog()(LogError).Write("RwRSSNews: %s", error.what());
    }
}

}

NewsWorker::NewsWorker(std::chrono::milliseconds period, Task tick)
    : m_period(period)
    , m_tick(std::move(tick))
    , m_thread([this] { Run(); })
{
}

NewsWorker::~NewsWorker()
{
    {
        std::lock_guard guard(m_lock);
        m_isEnding = true;
        m_tasks.clear();
    }
    m_wake.notify_all();
    // Waits for the running task, so a worker must not be destroyed by one of its own tasks.
    m_thread.join();
}

void NewsWorker::Add(Task task, int id)
{
    {
        std::lock_guard guard(m_lock);
        m_tasks.push_back({ std::move(task), id });
    }
    m_wake.notify_one();
}

int NewsWorker::Remove(int id)
{
    std::lock_guard guard(m_lock);
    // A running task has already left the queue and is not stopped.
    return static_cast<int>(std::erase_if(m_tasks, [&](const Entry& entry) { return entry.id == id; }));
}

std::size_t NewsWorker::GetLoad() const
{
    std::lock_guard guard(m_lock);
    return m_tasks.size() + m_isBusy;
}

void NewsWorker::Run()
{
    auto hasWork = [this] { return m_isEnding || !m_tasks.empty(); };
    std::unique_lock guard(m_lock);
    auto due = std::chrono::steady_clock::now() + m_period;
    for (;;) {
        if (m_tick)
            m_wake.wait_until(guard, due, hasWork);
        else
            m_wake.wait(guard, hasWork);
        if (m_isEnding)
            return;
        auto task = m_tick;
        if (!m_tasks.empty()) {
            task = std::move(m_tasks.front().task);
            m_tasks.pop_front();
        }
        // Set before the lock is released, so GetLoad never misses a task between queue and run.
        m_isBusy = true;
        guard.unlock();
        RunGuarded(task);
        guard.lock();
        m_isBusy = false;
        // Counted from now, so a tick that took three periods is followed by one tick, not three.
        // A task that ends before the tick is due leaves the time as it was.
        if (m_tick && due <= std::chrono::steady_clock::now())
            due = std::chrono::steady_clock::now() + m_period;
    }
}
