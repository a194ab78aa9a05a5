#pragma once

#include <atomic>
#include <cstdint>
#include <functional>
#include <list>
#include <map>
#include <mutex>
#include <string>
#include <thread>
#include <utility>
#include <vector>

namespace broker {

struct HttpRequest {
    std::string method;
    std::string path;  // without the query
    std::string query;
    std::map<std::string, std::string> headers; // names in lower case
    std::string body;

    std::string Header(const std::string& lowerName) const;
};

struct HttpReply {
    int status = 200;
    std::vector<std::pair<std::string, std::string>> headers;
    std::string body;
    std::string contentType = "text/xml; charset=big5";
    std::int64_t cutAfter = -1; // bytes of the whole reply; -1: all of it
    std::uint64_t endlessBytes = 0; // sent after the body, with a length that doesn't tell
};

// Serves HTTP/1.1 on the loopback address, one thread for each connection and one request in each.
class HttpServer {
public:
    using Handler = std::function<HttpReply(const HttpRequest&)>;
    using HeadHandler = std::function<bool(const HttpRequest&)>; // false: close without an answer, the body unread

    HttpServer(std::uint16_t port, HeadHandler acceptHead, Handler handler); // throws std::runtime_error
    ~HttpServer(); // closes every connection; handlers must come back soon
    std::uint16_t Port() const { return m_port; }
    int Connections() const { return m_count; }

private:
    struct Connection {
        int socket;
        std::thread thread;
        std::atomic<bool> isDone = false;
    };
    void Accept();
    void Serve(Connection& connection);
    void Reap(bool all);

    HeadHandler m_acceptHead;
    Handler m_handler;
    int m_listener = -1;
    std::uint16_t m_port = 0;
    std::atomic<bool> m_isStopping = false;
    std::atomic<int> m_count = 0;
    std::mutex m_lock;
    std::list<Connection> m_connections;
    std::thread m_acceptor;
};

}
