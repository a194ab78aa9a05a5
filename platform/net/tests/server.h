/*
 * Runs a small HTTP server on the loopback address for tests. One thread accepts a client, hands
 * its socket to the answer function and closes it before taking the next. With a list of replies,
 * that function puts the request into `asked` before it sends the reply, so a test that has the
 * reply finds its request there.
 */
#pragma once

#include "platform/text/string.h"

#include <arpa/inet.h>
#include <functional>
#include <linux/filter.h>
#include <netinet/in.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>
#include <vector>

// Answers each connection with the next text and keeps what was asked.
class Server {
public:
    using Answer = std::function<void(int socket)>;

    explicit Server(std::vector<std::string> replies)
        : Server([this, replies = std::move(replies), next = std::size_t(0)](int socket) mutable {
            asked.push_back(Receive(socket));
            // The last reply repeats: with two, three connections get 0, 1 and 1. The list must
            // not be empty, or `at` throws.
            auto& reply = replies.at(std::min(next++, replies.size() - 1));
            [[maybe_unused]] auto sent = send(socket, reply.data(), reply.size(), MSG_NOSIGNAL);
        })
    {
    }

    explicit Server(Answer answer)
        : m_socket(socket(AF_INET, SOCK_STREAM, 0))
    {
        sockaddr_in address {};
        address.sin_family = AF_INET;
        address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
        socklen_t size = sizeof address;
        bind(m_socket, reinterpret_cast<sockaddr*>(&address), size);
        // Port 0 let the system choose a free one; this call tells which.
        getsockname(m_socket, reinterpret_cast<sockaddr*>(&address), &size);
        port = ntohs(address.sin_port);
        listen(m_socket, 8);
        m_thread = std::thread([this, answer = std::move(answer)]() mutable {
            for (int client; (client = accept(m_socket, nullptr, nullptr)) >= 0; close(client))
                answer(client);
        });
    }

    ~Server()
    {
        // Wakes the thread from `accept`, which then fails and ends the loop. The socket is closed
        // after the join, so its number can't go to another file while the thread uses it.
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        close(m_socket);
    }

    CString Address(const char* path = "/") const { return FormatText("http://127.0.0.1:%d%s", port, path).c_str(); }

    // The network loses all packets for the socket that are longer, and nobody hears of it: 0 keeps a listener's
    // clients from connecting, `Handshake` from asking.
    static constexpr unsigned Handshake = 60;
    static void LosePackets(int socket, unsigned longest = 0)
    {
        // Loads the packet's length, then drops the packet if that is greater than `longest`, else
        // skips one step and keeps it whole. With 60, 61 bytes are lost and 60 pass.
        sock_filter steps[]
            = { BPF_STMT(BPF_LD | BPF_W | BPF_LEN, 0), BPF_JUMP(BPF_JMP | BPF_JGT | BPF_K, longest, 0, 1),
                  BPF_STMT(BPF_RET | BPF_K, 0), BPF_STMT(BPF_RET | BPF_K, ~0u) };
        sock_fprog program { std::size(steps), steps };
        setsockopt(socket, SOL_SOCKET, SO_ATTACH_FILTER, &program, sizeof program);
    }
    void LosePackets(unsigned longest = 0) const { LosePackets(m_socket, longest); }

    static std::string Receive(int socket)
    {
        std::string text;
        char buffer[4096];
        for (;;) {
            auto head = text.find("\r\n\r\n");
            auto length = text.find("Content-Length: ");
            // Counts only a length found before the blank line, not one in the body. With `head`
            // at 50 and a body of 10, the request is whole at 64 bytes.
            auto body = length < head ? std::strtoul(text.c_str() + length + 16, nullptr, 10) : 0;
            if (head != text.npos && text.size() >= head + 4 + body)
                return text;
            auto count = recv(socket, buffer, sizeof buffer, 0);
            // The client closed or the read failed: what came so far is returned, perhaps nothing.
            if (count <= 0)
                return text;
            text.append(buffer, static_cast<std::size_t>(count));
        }
    }

    int port = 0;
    std::vector<std::string> asked;

private:
    int m_socket;
    std::thread m_thread;
};

inline std::string Reply(const std::string& head, const std::string& body = {})
{
    return "HTTP/1.1 " + head + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n"
        + body;
}
