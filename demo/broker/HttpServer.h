#pragma once

#include <atomic>
#include <condition_variable>
#include <cstdint>
#include <functional>
#include <map>
#include <mutex>
#include <set>
#include <string>
#include <thread>
#include <utility>
#include <vector>

namespace broker {

struct HttpRequest {
    std::string method;
    std::string path; // without the query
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
    std::int64_t excess = 0; // added to the length that is announced
    std::uint64_t endlessBytes = 0; // of blanks after the body, without any length
};

// Serves HTTP/1.1 on the loopback address, one request on each connection.
class HttpServer {
public:
    using Handler = std::function<HttpReply(const HttpRequest&)>;
    using HeadHandler = std::function<bool(const HttpRequest&)>; // false: close without an answer, the body unread

    HttpServer(std::uint16_t port, HeadHandler acceptHead, Handler handler); // throws std::runtime_error
    ~HttpServer(); // closes every connection; handlers must come back soon
    std::uint16_t Port() const { return m_port; }
    int Connections() const { return m_count; }

private:
    struct Worker {
        int socket; // -1: it rests
        std::condition_variable called;
    };

    void Accept();
    void Work(int socket);
    void Serve(int socket);

    HeadHandler m_acceptHead;
    Handler m_handler;
    int m_listener = -1;
    std::uint16_t m_port = 0;
    std::atomic<bool> m_isStopping = false;
    std::atomic<int> m_count = 0;
    std::mutex m_lock;
    std::set<int> m_served;
    std::vector<Worker*> m_resting;
    std::vector<std::thread> m_workers; // made when all others are busy
    std::thread m_acceptor;
};

}
