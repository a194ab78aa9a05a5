#pragma once

#include <chrono>
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <thread>

// A thread that runs its tasks in their order and, with a period, a tick between them. A tick that takes long is not
// caught up on.
class NewsWorker {
public:
    using Task = std::function<void()>;

    explicit NewsWorker(std::chrono::milliseconds period = {}, Task tick = {});
    NewsWorker(const NewsWorker&) = delete;
    NewsWorker& operator=(const NewsWorker&) = delete;
    ~NewsWorker(); // the running task ends, waiting ones are dropped

    void Add(Task task, int id = 0);
    int Remove(int id); // of those that wait; the number removed
    std::size_t GetLoad() const; // with the running one

private:
    struct Entry {
        Task task;
        int id;
    };
    void Run();

    const std::chrono::milliseconds m_period;
    const Task m_tick;
    mutable std::mutex m_lock;
    std::condition_variable m_wake;
    std::deque<Entry> m_tasks;
    bool m_isBusy = false;
    bool m_isEnding = false;
    std::thread m_thread;
};
