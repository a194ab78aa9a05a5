#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>
#include <vector>

// Runs short tasks in their order; grows to its maximum while tasks wait. Any thread may add.
class CThreadPool {
public:
    ~CThreadPool() { Stop(); }

    bool Start(int minimum, int maximum, int slots);
    bool AddTask(std::function<void()> task);
    void Stop(); // lets running tasks finish, drops the waiting ones

private:
    void Work();
    void AddWorker()
    {
        m_workers.emplace_back([this] { Work(); });
    }

    std::mutex m_lock;
    std::condition_variable m_wake;
    std::deque<std::function<void()>> m_tasks;
    std::vector<std::thread> m_workers;
    std::size_t m_maximum = 0;
    std::size_t m_idle = 0;
    bool m_isRunning = false;
};
