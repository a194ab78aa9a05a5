#pragma once

#include "libs/broker/GxProxy2.h"
#include "platform/afx.h"

#include <map>
#include <mutex>
#include <optional>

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

// After a fill, or a gap in the reports: the broker's lists may lag behind what nobody can hold them against. They are
// asked for again, for some ten seconds.
class FillEcho {
public:
    void Start()
    {
        m_pause.Reset();
        m_left = Questions;
    }
    std::optional<UINT> GetNextMs() { return m_left > 0 ? --m_left, std::optional(m_pause.GetNextMs()) : std::nullopt; }

private:
    static constexpr int Questions = 5;
    LagPause m_pause { 4000 };
    int m_left = 0;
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
