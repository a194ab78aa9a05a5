/*
 * Starts a program as a child process and links it to the test by a socket pair, of which the
 * child gets one end. The constructor forks and executes, Send and ReceiveUntil talk over the
 * socket, and WaitForEnd polls for the end and keeps the exit code. Signal and the destructor rely
 * on that kept code.
 */
#include "tests/e2e/harness/Process.h"

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <poll.h>
#include <sys/prctl.h>
#include <sys/socket.h>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

// Read once, before main, so a later change of the variable has no effect.
static std::chrono::seconds ReadPatience()
{
    auto* seconds = std::getenv("E2E_PATIENCE");
    return seconds ? std::chrono::seconds(std::atoi(seconds)) : 60s;
}

const std::chrono::seconds Patience = ReadPatience();

Process::Process(const std::vector<std::string>& command, const Environment& environment, const std::string& log)
{
    int sockets[2];
    if (socketpair(AF_UNIX, SOCK_STREAM | SOCK_CLOEXEC, 0, sockets) != 0 || (m_id = fork()) < 0)
        throw std::runtime_error("can't start " + command[0]);
    m_socket = sockets[0];
    if (m_id > 0) {
        close(sockets[1]);
        return;
    }
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    int output = open(log.c_str(), O_WRONLY | O_CREAT | O_APPEND | O_CLOEXEC, 0600);
    dup2(output, STDOUT_FILENO);
    dup2(output, STDERR_FILENO);
    // Both ends close on exec, but the copy that dup2 makes doesn't, so the program keeps this
    // one.
    dup2(sockets[1], SocketOfProgram);
    for (auto& [name, value] : environment)
        setenv(name.c_str(), value.c_str(), 1);
    std::vector<char*> arguments;
    for (auto& argument : command)
        arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);
    execvp(arguments[0], arguments.data());
    perror(arguments[0]);
    // Unlike exit, this runs none of the exit handlers copied from the test.
    _exit(127);
}

Process::~Process()
{
    Signal(SIGTERM);
    if (!WaitForEnd(5s)) {
        Signal(SIGKILL);
        WaitForEnd();
    }
    close(m_socket);
}

void Process::Send(std::string_view bytes) const
{
    // Without the flag, writing to a program that has gone would end the test with SIGPIPE.
    send(m_socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
}

std::optional<std::string> Process::ReceiveUntil(bool (*isWhole)(const std::string&)) const
{
    std::string text;
    while (!isWhole(text)) {
        pollfd wanted { m_socket, POLLIN, 0 };
        char bytes[16384];
        // The patience starts anew with each piece that arrives.
        auto count = poll(&wanted, 1, static_cast<int>(Patience / 1ms)) > 0 ? read(m_socket, bytes, sizeof bytes) : 0;
        if (count <= 0)
            return {};
        text.append(bytes, static_cast<std::size_t>(count));
    }
    return text;
}

void Process::Signal(int number) const
{
    // Once waitpid has reaped the child, its number may belong to another process.
    if (!m_exitCode)
        kill(m_id, number);
}

std::optional<int> Process::WaitForEnd(std::chrono::milliseconds longest)
{
    auto end = std::chrono::steady_clock::now() + longest;
    while (!m_exitCode) {
        // A longest of 0 still checks once. A program killed by SIGKILL, signal 9, gives 128 + 9 =
        // 137.
        if (int status = 0; waitpid(m_id, &status, WNOHANG) == m_id)
            m_exitCode = WIFEXITED(status) ? WEXITSTATUS(status) : 128 + WTERMSIG(status);
        else if (std::chrono::steady_clock::now() >= end)
            break;
        else
            std::this_thread::sleep_for(2ms);
    }
    return m_exitCode;
}
