/*
 * Lets one thread wait for a call that ends on another. Both sides share a TrackedAnswer:
 * GetNotifyParam makes a fresh one for the request, NotifyRequestEnd ends it, and Wait sleeps on
 * its event and then reads the status. GetNotifyParam has to come before the request leaves, Wait
 * after it.
 */
#include "libs/broker/RequestTracker.h"

#include "platform/sync/queue.h"
#include "platform/win/thread.h"

struct TrackedAnswer {
    std::mutex lock;
    CEvent ended { FALSE, TRUE };
    bool isExpected = false; // the answer may come before the wait begins
    bool isWaiting = false;
    int status = CRequestTracker::Answered;
    std::shared_ptr<void> result;

    void End(int code, std::shared_ptr<void> received)
    {
        std::lock_guard guard(lock);
        if (!isWaiting && !isExpected)
            return; // a late answer
        status = code;
        result = std::move(received);
        isWaiting = isExpected = false;
        ended.SetEvent();
    }
};

void NotifyRequestEnd(const GXP_NOTIFYPARAM& notify, std::shared_ptr<void> result)
{
    if (notify.answer)
        notify.answer->End(CRequestTracker::Answered, std::move(result));
    if (notify.window)
        PostMessage(notify.window, notify.message, 0, static_cast<LPARAM>(notify.value));
}

CRequestTracker::CRequestTracker()
    : m_answer(std::make_shared<TrackedAnswer>())
{
}

void CRequestTracker::Init(CWnd*, int)
{
    m_answer = std::make_shared<TrackedAnswer>();
}
void CRequestTracker::Fini()
{
    Abort(Cancelled);
}

GXP_NOTIFYPARAM CRequestTracker::GetNotifyParam()
{
    GXP_NOTIFYPARAM notify;
    // While a wait runs the parameter stays empty, so the answer to a second request can't end the
    // wait for the first.
    if (IsWaiting())
        return notify;
    m_answer = std::make_shared<TrackedAnswer>(); // answers to earlier requests go to the old one
    m_answer->isExpected = true;
    notify.answer = m_answer;
    return notify;
}

BOOL CRequestTracker::Wait(ITSRequest* request, int seconds, int& status)
{
    auto answer = m_answer; // lives on when the tracker dies in the nested loop
    auto cancel = m_cancel;
    {
        std::lock_guard guard(answer->lock);
        if (answer->isWaiting)
            return FALSE;
        answer->isWaiting = true;
    }
    auto ended = WaitWithMessages(answer->ended, static_cast<DWORD>(seconds) * 1000) == WAIT_OBJECT_0;
    {
        // The outcome was settled above: an answer that slips in between the time-out and this
        // lock still counts as TimedOut. With both flags cleared, End drops whatever comes later.
        std::lock_guard guard(answer->lock);
        answer->isWaiting = answer->isExpected = false;
        answer->ended.ResetEvent();
        status = ended ? answer->status : TimedOut;
    }
    // Without the lock: the request may be giving its answer just now.
    if (status != Answered && request && cancel)
        cancel(request);
    return ended;
}

void CRequestTracker::Abort(int code)
{
    // Has an effect only while an answer is expected or waited for; after that End ignores it.
    m_answer->End(code, nullptr);
}

BOOL CRequestTracker::IsWaiting() const
{
    std::lock_guard guard(m_answer->lock);
    return m_answer->isWaiting;
}

std::shared_ptr<void> CRequestTracker::GetResult() const
{
    std::lock_guard guard(m_answer->lock);
    return m_answer->result;
}
