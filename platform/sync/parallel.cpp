/*
 * Spreads numbered pieces of work over the calling thread and a pool of detached helpers. Run
 * queues a job and works on it itself, so it gets through even when the helpers are busy
 * elsewhere. One mutex guards the queue and the counters of the jobs; Work lets go of it only
 * around the call of `run`.
 */
#include "platform/sync/parallel.h"

#include <algorithm>
#include <condition_variable>
#include <deque>
#include <exception>
#include <memory>
#include <mutex>
#include <thread>

namespace {

// Lives until the last thread has looked for more to do.
struct ParallelJob {
    const std::size_t count;
    const std::function<void(std::size_t)>& run;
    std::size_t next = 0, done = 0;
    std::exception_ptr failure;
    std::condition_variable isDone;
};

class ParallelThreads {
public:
    void Run(std::size_t count, const std::function<void(std::size_t)>& run)
    {
        auto job = std::make_shared<ParallelJob>(count, run);
        std::unique_lock guard(m_lock);
        m_jobs.push_back(job);
        // count is at least 2 here, so count - 1 cannot wrap. Threads of earlier calls count too:
        // with m_most at 4, a job of 3 starts two, and a later job of 100 adds two more.
        for (; m_threads < std::min(m_most, count - 1); ++m_threads)
            std::thread([this] { Help(); }).detach();
        m_hasWork.notify_all();
        Work(*job, guard);
        // Nothing is left to start, so helpers must not find the job again; pieces may still be
        // running.
        std::erase(m_jobs, job);
        job->isDone.wait(guard, [&] { return job->done == count; });
        if (job->failure)
            std::rethrow_exception(job->failure);
    }

private:
    void Help()
    {
        std::unique_lock guard(m_lock);
        while (true) {
            m_hasWork.wait(guard, [this] { return !m_jobs.empty(); });
            auto job = m_jobs.front();
            Work(*job, guard);
            std::erase(m_jobs, job);
        }
    }

    static void Work(ParallelJob& job, std::unique_lock<std::mutex>& guard)
    {
        while (job.next < job.count) {
            auto index = job.next++;
            guard.unlock();
            std::exception_ptr failure;
            try {
                job.run(index);
            } catch (...) {
                failure = std::current_exception();
            }
            guard.lock();
            // The first failure stays; the remaining pieces run all the same.
            if (!job.failure)
                job.failure = failure;
            if (++job.done == job.count)
                job.isDone.notify_one();
        }
    }

    std::mutex m_lock;
    std::condition_variable m_hasWork;
    std::deque<std::shared_ptr<ParallelJob>> m_jobs; // with something left to start
    std::size_t m_threads = 0;
    // At least one, as hardware_concurrency may answer 0.
    const std::size_t m_most = std::max(1u, std::thread::hardware_concurrency() / 2);
};

}

void RunParallel(std::size_t count, const std::function<void(std::size_t index)>& run)
{
    static auto& threads = *new ParallelThreads; // they wait until the program is gone
    if (count > 1)
        threads.Run(count, run);
    else if (count == 1)
        run(0);
}
