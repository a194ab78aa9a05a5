#include "platform/net/pipe.h"

#include "platform/net/localsocket.h"

#include <chrono>
#include <mutex>
#include <poll.h>
#include <sys/eventfd.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

using Clock = std::chrono::steady_clock;

namespace {

constexpr std::size_t MostClients = 16;
constexpr auto LongestSilence = std::chrono::seconds(10);

struct Client {
    SystemFile connection;
    Clock::time_point arrival = Clock::now();
};

std::string PathOf(std::string_view name)
{
    return GetLocalSocketPath(std::string(name) + ".pipe");
}

// Nothing when the client has left or sent too much.
std::optional<CString> ReadMessage(int connection)
{
    std::string message(LargestPipeMessage, '\0');
    auto size = recv(connection, message.data(), message.size(), MSG_TRUNC | MSG_DONTWAIT);
    if (size <= 0 || size > LargestPipeMessage)
        return {};
    return CString(message.substr(0, static_cast<std::size_t>(size)));
}

}

struct PipeServer::Thread {
    Thread(std::string_view name, Receiver receiver)
        : listener(PathOf(name))
        , receiver(std::move(receiver))
    {
    }

    void Run()
    {
        std::vector<Client> clients;
        for (;;) {
            std::vector<pollfd> waited { { stop.Get(), POLLIN, 0 }, { listener.Get(), POLLIN, 0 } };
            for (auto& client : clients)
                waited.push_back({ client.connection.Get(), POLLIN, 0 });
            poll(waited.data(), waited.size(), clients.empty() ? -1 : 1000);
            if (waited[0].revents)
                return;
            std::vector<Client> silent;
            for (std::size_t i = 0; i < clients.size(); ++i) {
                if (!waited[i + 2].revents) {
                    if (Clock::now() - clients[i].arrival < LongestSilence)
                        silent.push_back(std::move(clients[i]));
                } else if (auto message = ReadMessage(clients[i].connection.Get()))
                    receiver(*std::move(message));
            }
            clients = std::move(silent);
            if (!waited[1].revents)
                continue;
            Client next;
            if (!listener.Accept(next.connection, 0))
                return;
            if (clients.size() == MostClients)
                clients.erase(clients.begin());
            clients.push_back(std::move(next));
        }
    }

    LocalListener listener;
    Receiver receiver;
    SystemFile stop { eventfd(0, EFD_CLOEXEC) };
    std::thread thread;
};

PipeServer::PipeServer() = default;

PipeServer::~PipeServer()
{
    Close();
}

bool PipeServer::Open(std::string_view name, Receiver receiver)
{
    Close();
    auto thread = std::make_unique<Thread>(name, std::move(receiver));
    if (!thread->listener.Open(SOCK_SEQPACKET))
        return false;
    m_thread = std::move(thread);
    m_thread->thread = std::thread([served = m_thread.get()] { served->Run(); });
    return true;
}

void PipeServer::Close()
{
    if (!m_thread)
        return;
    eventfd_write(m_thread->stop.Get(), 1);
    m_thread->thread.join();
    m_thread->listener.Close();
    m_thread.reset();
}

bool SendToPipe(std::string_view name, std::string_view message, int waitMs)
{
    auto connection = ConnectLocalSocket(PathOf(name), SOCK_SEQPACKET, waitMs);
    return connection && message.size() <= LargestPipeMessage
        && send(connection.Get(), message.data(), message.size(), MSG_NOSIGNAL) == static_cast<ssize_t>(message.size());
}
