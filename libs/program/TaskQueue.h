#pragma once

#include <condition_variable>
#include <deque>
#include <functional>
#include <memory>
#include <mutex>
#include <string>
#include <thread>

// Runs short jobs one after another on a thread of its own. Any thread may push; jobs may push further ones.
class CTaskQueue {
public:
    using Task = std::function<void()>;

    explicit CTaskQueue(std::string name)
        : m_name(std::move(name))
    {
    } // for error reports
    ~CTaskQueue() { Stop(true); }
    CTaskQueue(const CTaskQueue&) = delete;
    CTaskQueue& operator=(const CTaskQueue&) = delete;

    void Push(Task task); // before Start they wait
    void Start();
    // The running job is finished, the others are dropped. `wait` not from within a job.
    void Stop(bool wait);
    void Clear();

private:
    struct List {
        std::mutex lock;
        std::condition_variable filled;
        std::deque<Task> tasks;
        unsigned serving = 0; // number of the thread that may take tasks; 0 = none
    };

    static void Work(std::shared_ptr<List> list, unsigned number, std::string name);

    std::string m_name;
    std::mutex m_startLock;
    std::shared_ptr<List> m_list = std::make_shared<List>(); // outlives a queue whose thread was let go
    unsigned m_starts = 0;
    std::thread m_worker;
};
