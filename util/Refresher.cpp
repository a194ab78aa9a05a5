/*
 * Runs a job on a detached thread and posts its progress and outcome to a window. Start ends the
 * job before it, and Stop waits for the event that the thread sets last.
 */
#include "util/Refresher.h"

#include "platform/sync/waitable.h"
#include "platform/win/wnd.h"

#include <thread>

namespace {

constexpr DWORD RefreshStopTimeoutMs = 15000;

}

void CRefresher::Job::Report(int step)
{
    ::PostMessage(m_window, WM_REFRESHER, RefresherProgress, step);
}

BOOL CRefresher::Start(CWnd* window, std::shared_ptr<Job> job)
{
    Stop();
    if (!window || !job)
        return FALSE;
    job->m_window = window->GetSafeHwnd();
    m_job = job;
    m_ended = std::make_shared<CEvent>(FALSE, TRUE);
    // The captured pointers keep the job and the event alive after Stop has given up waiting.
    std::thread([job, ended = m_ended] {
        auto isFinished = job->Run();
        if (!job->m_isAborted)
            ::PostMessage(job->m_window, WM_REFRESHER, isFinished ? RefresherFinished : RefresherStopped);
        ended->SetEvent();
    }).detach();
    return TRUE;
}

void CRefresher::Stop()
{
    if (!m_job)
        return;
    auto job = std::exchange(m_job, nullptr);
    // Ended by itself: the thread has posted the outcome.
    if (WaitForSingleObject(*m_ended, 0) == WAIT_OBJECT_0)
        return;
    job->m_isAborted = true;
    job->Abort();
    WaitForSingleObject(*m_ended, RefreshStopTimeoutMs);
    ::PostMessage(job->m_window, WM_REFRESHER, RefresherStopped);
}
