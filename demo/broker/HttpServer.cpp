/*
 * Answers HTTP requests on a loopback port, one on each connection, with threads that are made
 * when needed and then used again. The acceptor thread hands a new socket to a resting worker or
 * starts another one; the worker has Serve read, judge and answer the request, closes the socket
 * and rests. `m_lock` guards the lists of sockets and workers through which the threads meet. The
 * destructor stops the acceptor before the workers, since the acceptor adds to them.
 */
#include "demo/broker/HttpServer.h"

#include "demo/broker/Text.h"

#include <algorithm>
#include <arpa/inet.h>
#include <boost/asio/buffer.hpp>
#include <boost/beast/core/flat_buffer.hpp>
#include <boost/beast/http/parser.hpp>
#include <boost/beast/http/read.hpp>
#include <boost/beast/http/string_body.hpp>
#include <cstring>
#include <stdexcept>
#include <sys/socket.h>
#include <unistd.h>

namespace broker {

namespace http = boost::beast::http;

namespace {

constexpr std::size_t LongestHead = 16 * 1024;
constexpr std::size_t LongestBody = 1024 * 1024;
constexpr int MostConnections = 64;
constexpr int RequestSeconds = 30;

// A blocking socket whose reads give up after a while.
class SocketStream {
public:
    explicit SocketStream(int socket)
        : m_socket(socket)
    {
        timeval limit { RequestSeconds, 0 };
        setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
        setsockopt(socket, SOL_SOCKET, SO_SNDTIMEO, &limit, sizeof limit);
    }

    // Fills the first buffer that isn't empty and returns; the parser calls again for more. A
    // timeout, a failure and a closed connection all come out as the same error.
    template <class Buffers> std::size_t read_some(const Buffers& buffers, boost::system::error_code& error)
    {
        for (auto it = boost::asio::buffer_sequence_begin(buffers); it != boost::asio::buffer_sequence_end(buffers);
            ++it) {
            boost::asio::mutable_buffer buffer(*it);
            // For an empty buffer recv returns 0, which would look like a closed connection.
            if (!buffer.size())
                continue;
            ssize_t length = recv(m_socket, buffer.data(), buffer.size(), 0);
            if (length > 0)
                return std::size_t(length);
            error = boost::system::errc::make_error_code(boost::system::errc::connection_aborted);
            return 0;
        }
        return 0;
    }

    template <class Buffers> std::size_t read_some(const Buffers& buffers)
    {
        boost::system::error_code error;
        return read_some(buffers, error);
    }

private:
    int m_socket;
};

// send may take just a part of the bytes, hence the loop. With MSG_NOSIGNAL a client that has gone
// causes an error instead of a SIGPIPE, which by default ends the process.
bool SendAll(int socket, std::string_view bytes)
{
    while (!bytes.empty()) {
        ssize_t length = send(socket, bytes.data(), bytes.size(), MSG_NOSIGNAL);
        if (length <= 0)
            return false;
        bytes.remove_prefix(std::size_t(length));
    }
    return true;
}

void SendReply(int socket, const HttpReply& reply)
{
    std::string text = "HTTP/1.1 " + std::to_string(reply.status) + (reply.status == 200 ? " OK" : " Error")
        + "\r\nConnection: close\r\n";
    if (!reply.contentType.empty())
        text += "Content-Type: " + reply.contentType + "\r\n";
    // Endless replies announce no length, so the client reads until the connection closes.
    // Otherwise a body of 10 bytes with an excess of 5 is announced as 15, and with one of -20 as
    // 0.
    if (!reply.endlessBytes)
        text += "Content-Length: "
            + std::to_string(std::max<std::int64_t>(0, std::int64_t(reply.body.size()) + reply.excess)) + "\r\n";
    for (auto& [name, value] : reply.headers)
        text += name + ": " + value + "\r\n";
    text += "\r\n";
    // A short reply goes in one piece; a long one is not copied.
    constexpr std::size_t FirstBytes = 65536;
    std::string_view rest = reply.body;
    text += rest.substr(0, FirstBytes);
    rest.remove_prefix(std::min(rest.size(), FirstBytes));
    if (reply.cutAfter >= 0) {
        // The cut counts the head, too: with `cutAfter` at 100 and a head of 150 bytes, 100 bytes
        // of the head go out and nothing of the body.
        text.resize(std::min(text.size(), std::size_t(reply.cutAfter)));
        rest = rest.substr(0, std::size_t(reply.cutAfter) - text.size());
    }
    if (!SendAll(socket, text) || !SendAll(socket, rest))
        return;
    std::string filling(16384, ' ');
    for (std::uint64_t left = reply.endlessBytes; left > 0;) {
        auto part = std::min<std::uint64_t>(left, filling.size());
        if (!SendAll(socket, std::string_view(filling).substr(0, part)))
            return;
        left -= part;
    }
}

HttpRequest Translate(const http::request<http::string_body>& message)
{
    HttpRequest request;
    request.method = std::string(message.method_string());
    std::string target(message.target());
    auto mark = target.find('?');
    request.path = target.substr(0, mark);
    if (mark != target.npos)
        request.query = target.substr(mark + 1);
    for (auto& field : message)
        request.headers[Lower({ field.name_string().data(), field.name_string().size() })] = std::string(field.value());
    request.body = message.body();
    return request;
}

// Ends the connection in an orderly way: the client reads the whole reply even when it still had something to send.
void CloseGently(int socket)
{
    shutdown(socket, SHUT_WR);
    timeval limit { 1, 0 };
    setsockopt(socket, SOL_SOCKET, SO_RCVTIMEO, &limit, sizeof limit);
    char rest[4096];
    // Closing a socket with unread input resets the connection, and the client may lose the end of
    // the reply. At most 64 reads take up to 256 KiB, and a second of silence ends them.
    for (int i = 0; i < 64 && recv(socket, rest, sizeof rest, 0) > 0; ++i) { }
}

}

std::string HttpRequest::Header(const std::string& lowerName) const
{
    auto found = headers.find(lowerName);
    return found == headers.end() ? std::string() : found->second;
}

HttpServer::HttpServer(std::uint16_t port, HeadHandler acceptHead, Handler handler)
    : m_acceptHead(std::move(acceptHead))
    , m_handler(std::move(handler))
{
    m_listener = socket(AF_INET, SOCK_STREAM | SOCK_CLOEXEC, 0);
    int on = 1;
    setsockopt(m_listener, SOL_SOCKET, SO_REUSEADDR, &on, sizeof on);
    sockaddr_in address {};
    address.sin_family = AF_INET;
    address.sin_addr.s_addr = htonl(INADDR_LOOPBACK);
    address.sin_port = htons(port);
    socklen_t length = sizeof address;
    // For port 0 the system chooses a free one, which getsockname then writes into `address`.
    if (bind(m_listener, reinterpret_cast<sockaddr*>(&address), length) || listen(m_listener, 256)
        || getsockname(m_listener, reinterpret_cast<sockaddr*>(&address), &length)) {
        std::string reason = std::strerror(errno);
        close(m_listener);
        throw std::runtime_error("port " + std::to_string(port) + ": " + reason);
    }
    m_port = ntohs(address.sin_port);
    m_acceptor = std::thread([this] { Accept(); });
}

HttpServer::~HttpServer()
{
    m_isStopping = true;
    // Makes the waiting accept4 fail, so that the loop sees the flag. The descriptor is closed
    // after the join, or its number could go to another socket while Accept still uses it.
    shutdown(m_listener, SHUT_RDWR);
    m_acceptor.join();
    close(m_listener);
    {
        std::lock_guard guard(m_lock);
        for (int socket : m_served)
            shutdown(socket, SHUT_RDWR);
        for (auto* worker : m_resting)
            worker->called.notify_one();
    }
    for (auto& worker : m_workers)
        worker.join();
}

void HttpServer::Accept()
{
    while (!m_isStopping) {
        int socket = accept4(m_listener, nullptr, nullptr, SOCK_CLOEXEC);
        if (socket < 0) {
            // Without free descriptors accept4 fails at once while the connection stays queued;
            // the pause keeps the loop from spinning.
            if (errno == EMFILE || errno == ENFILE)
                std::this_thread::sleep_for(std::chrono::milliseconds(10));
            continue;
        }
        std::lock_guard guard(m_lock);
        if (m_count >= MostConnections) {
            close(socket);
            continue;
        }
        ++m_count;
        m_served.insert(socket);
        if (m_resting.empty()) {
            m_workers.emplace_back([this, socket] { Work(socket); });
            continue;
        }
        // The one that served last: it still has memory for a long reply.
        auto* worker = m_resting.back();
        m_resting.pop_back();
        worker->socket = socket;
        worker->called.notify_one();
    }
}

void HttpServer::Work(int socket)
{
    // Lives on this thread's stack while `m_resting` points to it, so it has to leave that list
    // before the loop ends.
    Worker worker { socket, {} };
    std::unique_lock guard(m_lock);
    while (worker.socket >= 0) {
        guard.unlock();
        Serve(worker.socket);
        guard.lock();
        // Erased and closed under one lock: the destructor shuts down the numbers in `m_served`,
        // and a number that is already closed could belong to another connection.
        m_served.erase(worker.socket);
        close(worker.socket);
        --m_count;
        worker.socket = -1;
        m_resting.push_back(&worker);
        worker.called.wait(guard, [&] { return m_isStopping || worker.socket >= 0; });
        std::erase(m_resting, &worker); // at the end nobody has taken it
    }
}

void HttpServer::Serve(int socket)
{
    SocketStream stream(socket);
    boost::beast::flat_buffer buffer;
    http::request_parser<http::string_body> parser;
    parser.header_limit(LongestHead);
    parser.body_limit(LongestBody);
    boost::system::error_code error;
    http::read_header(stream, buffer, parser, error);
    // The head is judged before the body is read. A refusal, a head or body beyond its limit and a
    // timeout all end without a reply.
    if (!error && m_acceptHead(Translate(parser.get()))) {
        http::read(stream, buffer, parser, error);
        if (!error) {
            HttpReply reply;
            try {
                reply = m_handler(Translate(parser.get()));
            } catch (const std::exception& failure) {
                reply = { .status = 500, .body = failure.what(), .contentType = "text/plain" };
            }
            // 0 sends nothing, a positive cut ends the connection right after its bytes, and -1
            // lets the client read to the end.
            if (reply.cutAfter != 0)
                SendReply(socket, reply);
            if (reply.cutAfter < 0)
                CloseGently(socket);
        }
    }
    shutdown(socket, SHUT_RDWR);
}

}
