/*
 * Checks that a pipe server passes on whole messages in the order sent while other clients stay
 * silent, leave at once or send too much. The callback fills a vector under a mutex, and the test
 * waits on a condition variable until both expected messages are there.
 */
#include "platform/net/pipe.h"
#include "platform/net/localsocket.h"

#include <condition_variable>
#include <gtest/gtest.h>
#include <mutex>
#include <sys/socket.h>
#include <unistd.h>
#include <vector>

namespace {

TEST(Pipe, BringsWholeMessagesWhateverOthersDo)
{
    // The process id keeps test runs that go on side by side from meeting on one name.
    auto name = "pipe-test" + std::to_string(getpid());
    std::mutex lock;
    std::condition_variable arrived;
    std::vector<CString> messages;
    PipeServer server, second;
    ASSERT_TRUE(server.Open(name, [&](CString message) {
        std::lock_guard guard(lock);
        messages.push_back(std::move(message));
        arrived.notify_all();
    }));
    EXPECT_FALSE(second.Open(name, [](CString) { }));

    auto path = GetLocalSocketPath(name + ".pipe");
    auto silent = ConnectLocalSocket(path, SOCK_SEQPACKET, 1000),
         hostile = ConnectLocalSocket(path, SOCK_SEQPACKET, 1000);
    ConnectLocalSocket(path, SOCK_SEQPACKET, 1000); // leaves at once
    std::string tooMuch(LargestPipeMessage + 1, 'x');
    // Goes straight to the socket, since SendToPipe refuses this length itself and the server
    // would never see it.
    send(hostile.Get(), tooMuch.data(), tooMuch.size(), MSG_NOSIGNAL);
    EXPECT_FALSE(SendToPipe(name, tooMuch, 1000));
    std::string large(LargestPipeMessage, 'y');
    ASSERT_TRUE(SendToPipe(name, large, 1000));
    ASSERT_TRUE(SendToPipe(name, "second", 1000));
    std::unique_lock guard(lock);
    // The condition is checked before the first wait, so messages that came earlier count too.
    ASSERT_TRUE(arrived.wait_for(guard, std::chrono::seconds(20), [&] { return messages.size() == 2; }));
    EXPECT_EQ(messages[0].Std(), large);
    EXPECT_EQ(messages[1], "second");
    guard.unlock();

    server.Close();
    EXPECT_FALSE(SendToPipe(name, "nobody hears it", 1000));
}

}
