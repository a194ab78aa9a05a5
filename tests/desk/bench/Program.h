#pragma once

#include "platform/afx.h"

#include <functional>
#include <memory>

class CMainFrame;
class DialogAnswers;
namespace broker {
class TestBroker;
}

// The terminal itself, signed in to quotes and trading, on a market that moves when it is told to. It runs in this
// process, so that a benchmark can look at its windows and at the time of its thread.
class Program {
public:
    Program();
    ~Program();

    CMainFrame& Frame() const;
    // The program's own message loop, until the condition holds; false when it doesn't in time.
    bool ServeUntil(const std::function<bool()>& condition, int timeoutMs = 60'000);
    void ServeFor(int milliseconds);
    bool ServeAll()
    {
        return ServeUntil([] { return !HasWaitingMessages(); });
    }

    // Around each message of the loop.
    std::function<void()> onBefore;
    std::function<void(const MSG& message)> onServed;

private:
    void UseOwnFolder();
    void StartBroker();
    void SignIn();

    CString m_folder;
    std::unique_ptr<broker::TestBroker> m_broker;
    std::unique_ptr<DialogAnswers> m_answers;
};
