#pragma once

#include "platform/base/constants.h"

#include <atomic>
#include <memory>

class CWnd;

constexpr UINT WM_REFRESHER = WM_USER + 0x1a7;
constexpr WPARAM RefresherStopped = 0;
constexpr WPARAM RefresherFinished = 1;
constexpr WPARAM RefresherProgress = 2; // the step in lParam

// A piece of work on a thread of its own that reports to a window. What the work touches belongs to the job, so that a
// job that doesn't stop in time harms nobody.
class CRefresher {
public:
    class Job {
    public:
        virtual ~Job() = default;
        virtual bool Run() = 0; // true: finished
        virtual void Abort() { } // any thread: makes a blocking call return

    protected:
        bool IsAborted() const { return m_isAborted; }
        void Report(int step);

    private:
        friend class CRefresher;
        HWND m_window = nullptr;
        std::atomic<bool> m_isAborted = false;
    };

    ~CRefresher() { Stop(); }
    BOOL Start(CWnd* window, std::shared_ptr<Job> job);
    void Stop();

private:
    std::shared_ptr<Job> m_job;
    std::shared_ptr<class CEvent> m_ended;
};
