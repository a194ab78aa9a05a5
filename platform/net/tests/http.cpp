#include "platform/net/cookies.h"
#include "platform/net/http.h"

#include <atomic>
#include <arpa/inet.h>
#include <gtest/gtest.h>
#include <netinet/in.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {

// Answers each connection with the next text and keeps what was asked.
class Server {
public:
    using Answer = std::function<void(int socket)>;

    explicit Server(std::vector<std::string> replies)
        : Server([this, replies = std::move(replies), next = std::size_t(0)](int socket) mutable {
            asked.push_back(Receive(socket));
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
        shutdown(m_socket, SHUT_RDWR);
        m_thread.join();
        close(m_socket);
    }

    CString Address(const char* path = "/") const { return FormatText("http://127.0.0.1:%d%s", port, path).c_str(); }

    static std::string Receive(int socket)
    {
        std::string text;
        char buffer[4096];
        for (;;) {
            auto head = text.find("\r\n\r\n");
            auto length = text.find("Content-Length: ");
            auto body = length < head ? std::strtoul(text.c_str() + length + 16, nullptr, 10) : 0;
            if (head != text.npos && text.size() >= head + 4 + body)
                return text;
            auto count = recv(socket, buffer, sizeof buffer, 0);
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

std::string Reply(const std::string& head, const std::string& body = {})
{
    return "HTTP/1.1 " + head + "\r\nConnection: close\r\nContent-Length: " + std::to_string(body.size()) + "\r\n\r\n" + body;
}

}

TEST(Http, SendsWhatItIsGivenAndReadsTheAnswer)
{
    Server server({ Reply("200 OK\r\nX-Kind: a\r\nx-kind: b", "hello") });
    auto reply = SendHttp({ .method = "POST", .address = server.Address("/o/eOrder.aspx?x=1"), .headers = { { "X-B", "2" }, { "X-A", "1\r\nX-Evil: 1" }, { "X-C", "3" } }, .body = "a=1" });
    ASSERT_TRUE(reply) << reply.errorText.GetString();
    EXPECT_EQ(reply.body, "hello");
    EXPECT_EQ(reply.GetHeader("X-KIND"), "a");
    EXPECT_TRUE(server.asked[0].starts_with("POST /o/eOrder.aspx?x=1 HTTP/1.1\r\n"));
    EXPECT_TRUE(server.asked[0].ends_with("\r\n\r\na=1"));
    EXPECT_LT(server.asked[0].find("X-B: 2"), server.asked[0].find("X-C: 3"));
    EXPECT_EQ(server.asked[0].find("X-Evil"), std::string::npos);
}

// Money depends on it: whatever breaks, a post goes out once, and a failure tells whether it may have arrived.
TEST(Http, NeverSendsTwice)
{
    struct { const char* what; std::string reply; int error; } cases[] = {
        { "no answer", "", HttpConnectionAborted },
        { "half an answer", Reply("200 OK", std::string(100, 'x')).substr(0, 90), HttpConnectionAborted },
        { "no HTTP", "SSH-2.0-hello\r\n", HttpInvalidReply },
        { "a refusal", Reply("500 Broken"), HttpOk },
    };
    for (auto& c : cases) {
        Server server({ c.reply });
        HttpSession session;
        auto reply = session.Send({ .method = "POST", .address = server.Address(), .body = "order", .connectRetries = 5 });
        EXPECT_EQ(reply.error, c.error) << c.what << ": " << reply.errorText.GetString();
        EXPECT_FALSE(reply) << c.what;
        EXPECT_TRUE(reply.wasSent) << c.what;
        EXPECT_EQ(server.asked.size(), 1u) << c.what;
    }
    int closedPort = Server({ "" }).port;
    auto reply = SendHttp({ .method = "POST", .address = FormatText("http://127.0.0.1:%d/", closedPort).c_str(), .body = "order" });
    EXPECT_EQ(reply.error, HttpCannotConnect);
    EXPECT_FALSE(reply.wasSent);
}

TEST(Http, EndsInTimeAndWhenCancelled)
{
    std::atomic<int> clients = 0;
    Server silent([&](int socket) {
        ++clients;
        Server::Receive(socket);
        char byte;
        [[maybe_unused]] auto end = recv(socket, &byte, 1, 0);
    });
    EXPECT_EQ(SendHttp({ .address = silent.Address(), .receiveTimeoutMs = 150 }).error, HttpTimedOut);

    HttpSession session;
    std::thread user([&] {
        while (clients < 2)
            std::this_thread::yield();
        session.Cancel();
    });
    EXPECT_EQ(session.Send({ .address = silent.Address() }).error, HttpCancelled);
    user.join();
}

TEST(Http, FollowsRedirectsWithoutTellingOthers)
{
    Server other({ Reply("200 OK", "there") });
    Server server({ Reply("302 Found\r\nLocation: " + other.Address("/next").Std()) });
    auto reply = SendHttp({ .method = "POST", .address = server.Address(), .headers = { { "X-Key", "secret" } }, .body = "form" });
    EXPECT_EQ(reply.body, "there");
    EXPECT_TRUE(other.asked[0].starts_with("GET /next "));
    EXPECT_EQ(other.asked[0].find("secret"), std::string::npos);

    Server local({ Reply("302 Found\r\nLocation: file:///etc/passwd") });
    EXPECT_EQ(SendHttp({ .address = local.Address() }).error, HttpRedirectFailed);
    EXPECT_EQ(SendHttp({ .address = "ftp://127.0.0.1/" }).error, HttpUnknownScheme);
}

TEST(Http, GivesTheBodyInPiecesAndResumes)
{
    Server server({ Reply("206 Partial Content", std::string(300'000, 'x')), Reply("404 Not Found", "no") });
    std::size_t size = 0;
    HttpRequest request { .address = server.Address(), .resumeFrom = 1000, .onData = [&](std::string_view data) { return size += data.size(), true; } };
    EXPECT_EQ(SendHttp(request).status, 206);
    EXPECT_EQ(size, 300'000u);
    EXPECT_NE(server.asked[0].find("Range: bytes=1000-\r\n"), std::string::npos);
    EXPECT_EQ(SendHttp(request).body, "no");
    EXPECT_EQ(size, 300'000u);
}

TEST(Http, KeepsOneStoreOfCookies)
{
    ClearCookies();
    Server server({ Reply("200 OK\r\nSet-Cookie: sid=abc; Path=/app\r\nSet-Cookie: all=1; Path=/"), Reply("200 OK") });
    std::vector<Cookie> heard;
    SetCookieListener([&](auto& cookies) { heard = cookies; });
    SendHttp({ .address = server.Address("/app/login") });
    SetCookieListener({});
    EXPECT_EQ(heard.size(), 2u);
    SetCookie(server.Address(), "mine", "x y");
    EXPECT_EQ(GetCookies(server.Address("/app/page")), "sid=abc; all=1; mine=x y");
    EXPECT_EQ(GetCookie(server.Address("/apple"), "sid"), "");
    EXPECT_EQ(GetCookies("http://other.example/app/"), "");
    SendHttp({ .address = server.Address("/app/page") });
    EXPECT_NE(server.asked[1].find("sid=abc"), std::string::npos);
    ClearCookies();
}

TEST(Http, RefusesACertificateThatNobodyVouchesFor)
{
    auto* key = EVP_EC_gen("P-256");
    auto* certificate = X509_new();
    X509_gmtime_adj(X509_getm_notBefore(certificate), -60);
    X509_gmtime_adj(X509_getm_notAfter(certificate), 3600);
    X509_set_pubkey(certificate, key);
    X509_sign(certificate, key, EVP_sha256());
    auto* context = SSL_CTX_new(TLS_server_method());
    SSL_CTX_use_certificate(context, certificate);
    SSL_CTX_use_PrivateKey(context, key);
    std::string heard;
    {
        Server server([&](int socket) {
            auto* connection = SSL_new(context);
            SSL_set_fd(connection, socket);
            char buffer[100];
            if (SSL_accept(connection) == 1 && SSL_read(connection, buffer, sizeof buffer) > 0)
                heard = buffer;
            SSL_free(connection);
        });
        auto reply = SendHttp({ .method = "POST", .address = FormatText("https://127.0.0.1:%d/", server.port).c_str(), .body = "password" });
        EXPECT_EQ(reply.error, HttpCertificateUnknown);
        EXPECT_FALSE(reply.wasSent);
    }
    EXPECT_EQ(heard, "");
    SSL_CTX_free(context);
    X509_free(certificate);
    EVP_PKEY_free(key);
}
