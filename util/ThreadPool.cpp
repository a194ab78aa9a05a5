#include "util/ThreadPool.h"

bool CThreadPool::Start(int minimum, int maximum, int)
{
    std::lock_guard lock(m_lock);
    if (minimum <= 0 || minimum > maximum || m_isRunning)
        return false;
    m_isRunning = true;
    m_maximum = static_cast<std::size_t>(maximum);
    for (int i = 0; i < minimum; ++i)
        AddWorker();
    return true;
}

bool CThreadPool::AddTask(std::function<void()> task)
{
    std::lock_guard lock(m_lock);
    if (!m_isRunning)
        return false;
    m_tasks.push_back(std::move(task));
    if (m_idle < m_tasks.size() && m_workers.size() < m_maximum)
        AddWorker();
    m_wake.notify_one();
    return true;
}

void CThreadPool::Work()
{
    std::unique_lock lock(m_lock);
    while (true) {
        ++m_idle;
        m_wake.wait(lock, [this] { return !m_isRunning || !m_tasks.empty(); });
        --m_idle;
        if (!m_isRunning)
            return;
        auto task = std::move(m_tasks.front());
        m_tasks.pop_front();
        lock.unlock();
        task();
        lock.lock();
    }
}

void CThreadPool::Stop()
{
    std::vector<std::thread> workers;
    {
        std::lock_guard lock(m_lock);
        m_isRunning = false;
        m_tasks.clear();
        workers.swap(m_workers);
    }
    m_wake.notify_all();
    for (auto& worker : workers)
        worker.join();
}
