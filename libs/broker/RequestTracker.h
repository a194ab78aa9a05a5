#pragma once

#include "platform/sync/waitable.h"

#include <memory>
#include <mutex>

class CWnd;
class ITSRequest;

struct TrackedAnswer;

// Where an asynchronous call of the trade proxy reports. Copied by the proxy; it stays valid when the waiter has gone.
struct GXP_NOTIFYPARAM {
    HWND window = nullptr; // gets the message, when there is one
    UINT message = 0;
    WPARAM value = 0;
    std::shared_ptr<TrackedAnswer> answer; // a tracker that waits
};

// Any thread: the call has come to its end.
void NotifyRequestEnd(const GXP_NOTIFYPARAM& notify, std::shared_ptr<void> result);

// Lets the user-interface thread wait for an answer while its windows stay alive. One wait at a time.
class CRequestTracker {
public:
    static constexpr int Answered = 0;
    static constexpr int Cancelled = 1;
    static constexpr int TimedOut = -2;

    CRequestTracker();
    ~CRequestTracker() { Fini(); }
    CRequestTracker(const CRequestTracker&) = delete;
    CRequestTracker& operator=(const CRequestTracker&) = delete;

    void Init(CWnd* owner, int = 1);
    void Fini();
    GXP_NOTIFYPARAM GetNotifyParam(); // for the one request that is waited for next
    // How the proxy gives a request up after an abort or a time-out.
    void SetCancel(void (*cancel)(ITSRequest*)) { m_cancel = cancel; }

    // Non-zero when an answer or an abort ended it; the tracker may be gone then: check the owner.
    BOOL Wait(ITSRequest* request, int seconds, int& status);
    void Abort(int code);
    BOOL IsWaiting() const;
    std::shared_ptr<void> GetResult() const;

private:
    std::shared_ptr<TrackedAnswer> m_answer;
    void (*m_cancel)(ITSRequest*) = nullptr;
};
