/*
 * A worker thread runs the timer loop and shares its State with the CTimerThread object through a
 * shared_ptr, so either of the two may end first. Once the thread runs, both sides touch the
 * changing fields under the lock of that State.
 */
#include "unplaced/TimerThread.h"

#include "platform/win/wnd.h"

#include <chrono>
#include <condition_variable>
#include <mutex>
#include <thread>

struct CTimerThread::State {
    std::mutex lock;
    std::condition_variable wake;
    HWND window = nullptr;
    UINT message = 0;
    std::chrono::milliseconds period {};
    int suspensions = 0;
    bool isStopping = false;

    void Run()
    {
        std::unique_lock guard(lock);
        while (!isStopping) {
            // A suspended loop keeps waking at its period without posting, so a resume takes
            // effect at the next wakeup.
            if (suspensions == 0 && !::PostMessage(window, message))
                return; // the window is gone
            // The wait gives up the lock, which lets Stop and Suspend in, and ends early when
            // isStopping is set.
            wake.wait_for(guard, period, [this] { return isStopping; });
        }
    }
};

CTimerThread::CTimerThread() = default;

BOOL CTimerThread::Start(CWnd* window, UINT message, int periodMs)
{
    constexpr int DefaultPeriodMs = 100;
    Stop();
    if (!window || !window->GetSafeHwnd() || message == 0)
        return FALSE;
    m_state = std::make_shared<State>();
    m_state->window = window->GetSafeHwnd();
    m_state->message = message;
    m_state->period = std::chrono::milliseconds(periodMs > 0 ? periodMs : DefaultPeriodMs);
    // The thread owns what it touches and ends by itself: nobody has to wait for it.
    std::thread([state = m_state] { state->Run(); }).detach();
    return TRUE;
}

void CTimerThread::Stop()
{
    if (!m_state)
        return;
    {
        std::lock_guard guard(m_state->lock);
        m_state->isStopping = true;
    }
    m_state->wake.notify_all();
    m_state.reset();
}

int CTimerThread::Suspend()
{
    if (!m_state)
        return 0;
    std::lock_guard guard(m_state->lock);
    return m_state->suspensions++;
}

int CTimerThread::Resume()
{
    if (!m_state)
        return 0;
    std::lock_guard guard(m_state->lock);
    // With two suspensions this returns 2 and leaves 1; at 0 it stays 0.
    return m_state->suspensions > 0 ? m_state->suspensions-- : 0;
}
