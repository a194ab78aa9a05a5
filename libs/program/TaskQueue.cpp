/*
 * Hands tasks from the pushing threads to one worker through a shared List, which its own lock
 * guards. Start gives each worker a new number, and a worker takes tasks only while `serving`
 * equals it. Start, Stop and Clear lock m_startLock before the list, and that order must stay.
 */
#include "libs/program/TaskQueue.h"

#include <cstdio>

void CTaskQueue::Push(Task task)
{
    {
        std::lock_guard lock(m_list->lock);
        m_list->tasks.push_back(std::move(task));
    }
    m_list->filled.notify_one();
}

void CTaskQueue::Start()
{
    std::lock_guard start(m_startLock);
    std::lock_guard lock(m_list->lock);
    if (m_list->serving)
        return;
    m_list->serving = ++m_starts;
    m_worker = std::thread(Work, m_list, m_starts, m_name);
}

void CTaskQueue::Stop(bool wait)
{
    std::lock_guard start(m_startLock);
    {
        std::lock_guard lock(m_list->lock);
        if (!m_list->serving)
            return;
        m_list->serving = 0;
        m_list->tasks.clear();
    }
    m_list->filled.notify_all();
    if (wait)
        m_worker.join();
    else
        m_worker.detach();
}

void CTaskQueue::Clear()
{
    std::lock_guard start(m_startLock);
    std::lock_guard lock(m_list->lock);
    m_list->tasks.clear();
}

// Static, with its own share of the list and a copy of the name, so that a detached worker touches
// no member of a queue that is gone.
void CTaskQueue::Work(std::shared_ptr<List> list, unsigned number, std::string name)
{
    for (;;) {
        Task task;
        {
            std::unique_lock lock(list->lock);
            list->filled.wait(lock, [&] { return list->serving != number || !list->tasks.empty(); });
            // After a quick Stop and Start `serving` is 2, so worker 1 leaves the new tasks to
            // worker 2.
            if (list->serving != number)
                return;
            task = std::move(list->tasks.front());
            list->tasks.pop_front();
        }
        try {
            if (task)
                task();
        } catch (const std::exception& exception) {
            std::fprintf(stderr, "%s %s exception\n", name.c_str(), exception.what());
        } catch (...) {
            std::fprintf(stderr, "%s unknown exception\n", name.c_str());
        }
    }
}
