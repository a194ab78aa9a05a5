#pragma once

#include "platform/text/string.h"

#include <functional>
#include <memory>

// Named pipes that carry whole messages between processes of the same user; each message has a connection of its own.
constexpr int LargestPipeMessage = 128 * 1024;

// Takes messages on a thread of its own. A client that says nothing, too much or leaves is dropped, and the others are
// served meanwhile.
class PipeServer {
public:
    using Receiver = std::function<void(CString message)>; // on that thread

    PipeServer();
    ~PipeServer(); // no message is delivered afterwards
    PipeServer(const PipeServer&) = delete;
    PipeServer& operator=(const PipeServer&) = delete;

    bool Open(std::string_view name, Receiver receiver); // false: another process has this name
    void Close();

private:
    struct Thread;
    std::unique_ptr<Thread> m_thread;
};

// False when nobody listens there, or nobody takes it in time.
bool SendToPipe(std::string_view name, std::string_view message, int waitMs);
