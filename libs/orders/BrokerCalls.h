#pragma once

#include "libs/broker/GxProxy2.h"
#include "platform/afx.h"

#include <map>
#include <mutex>

// Before a list that was behind or refused is asked for again: ever longer, until something new is told.
class LagPause {
public:
    explicit LagPause(UINT longestMs = 16'000)
        : m_longestMs(longestMs)
    {
    }
    UINT GetNextMs() { return std::exchange(m_ms, std::min(m_ms * 2, m_longestMs)); }
    void Reset() { m_ms = ShortestMs; }

private:
    static constexpr UINT ShortestMs = 500;
    UINT m_longestMs, m_ms = ShortestMs;
};

// A hidden window that runs requests and hands each result to a function, on the UI thread. Requests that still run at
// its end are cancelled.
class BrokerCalls : public CWnd {
public:
    using Receiver = std::function<void(ITSResult& result)>;

    BrokerCalls();
    ~BrokerCalls() override;

    // From any thread; on the UI thread what needs a signature. False: the account is not logged in or its signature
    // failed, and the receiver is never called.
    bool Start(ITSObject& service, ITSRequest* request, const CString& account, int accountKind, Receiver receiver);
    bool IsBusy() const;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override;

private:
    struct Call {
        CComPtr<ITSRequest> request;
        Receiver receiver;
    };

    Call Take(int id);

    mutable std::mutex m_lock;
    std::map<int, Call> m_calls;
};
