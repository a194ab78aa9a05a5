#pragma once

#include "platform/base/types.h"

#include <memory>

class CWnd;

// Posts a message to a window, at once and then at a fixed period.
class CTimerThread {
public:
    CTimerThread();
    ~CTimerThread() { Stop(); }

    BOOL Start(CWnd* window, UINT message, int periodMs); // 0: 100 ms; restarts a running one
    void Stop();
    // The number of suspensions before the call; they nest.
    int Suspend();
    int Resume();

private:
    struct State;
    std::shared_ptr<State> m_state;
};
