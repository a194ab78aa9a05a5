#include "platform/net/http.h"
#include "platform/net/cookies.h"
#include "platform/net/proxy.h"
#include "platform/net/tests/server.h"

#include <arpa/inet.h>
#include <atomic>
#include <cstdlib>
#include <cstring>
#include <dlfcn.h>
#include <fstream>
#include <future>
#include <gtest/gtest.h>
#include <netdb.h>
#include <netinet/in.h>
#include <openssl/ssl.h>
#include <openssl/x509.h>
#include <semaphore>
#include <sys/socket.h>
#include <thread>
#include <unistd.h>

namespace {

struct {
    std::counting_semaphore<> begun { 0 }, end { 0 };
} theLookup;

std::vector<CString> theDesktopsProxies; // empty: those of the environment

// Whether the system still brings there what a closed connection had to say.
bool IsOnItsWay(int port)
{
    constexpr auto Closed = "04"; // FIN_WAIT1
    std::ifstream connections("/proc/net/tcp");
    std::string text(std::istreambuf_iterator<char>(connections), {});
    return text.find(FormatText(" 0100007F:%04X %s", port, Closed)) != text.npos;
}

}

// In the system's place: without a network its name servers keep everybody waiting.
extern "C" int getaddrinfo(const char* name, const char* service, const addrinfo* hints, addrinfo** found)
{
    static auto* ofSystem = reinterpret_cast<decltype(&getaddrinfo)>(dlsym(RTLD_NEXT, "getaddrinfo"));
    if (name && std::string_view(name) == "near.example")
        return ofSystem("127.0.0.1", service, hints, found);
    if (!name || std::string_view(name) != "silent.example")
        return ofSystem(name, service, hints, found);
    theLookup.begun.release();
    theLookup.end.acquire();
    return EAI_AGAIN;
}

// As a company's script names them.
extern "C" char** px_proxy_factory_get_proxies(void* factory, const char* address)
{
    static auto* ofSystem
        = reinterpret_cast<decltype(&px_proxy_factory_get_proxies)>(dlsym(RTLD_NEXT, "px_proxy_factory_get_proxies"));
    if (theDesktopsProxies.empty())
        return ofSystem(factory, address);
    auto** texts = static_cast<char**>(std::calloc(theDesktopsProxies.size() + 1, sizeof(char*)));
    for (std::size_t i = 0; i < theDesktopsProxies.size(); ++i)
        texts[i] = strdup(theDesktopsProxies[i]);
    return texts;
}

TEST(Http, SendsWhatItIsGivenAndReadsTheAnswer)
{
    Server server({ Reply("200 OK\r\nX-Kind: a\r\nx-kind: b", "hello") });
    auto reply = SendHttp({ .method = "POST",
        .address = server.Address("/o/eOrder.aspx?x=1"),
        .headers = { { "X-B", "2" }, { "X-A", "1\r\nX-Evil: 1" }, { "X-C", "3" } },
        .body = "a=1" });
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
    struct {
        const char* what;
        std::string reply;
        int error;
    } cases[] = {
        { "no answer", "", HttpConnectionAborted },
        { "half an answer", Reply("200 OK", std::string(100, 'x')).substr(0, 90), HttpConnectionAborted },
        { "no HTTP", "SSH-2.0-hello\r\n", HttpInvalidReply },
        { "a refusal", Reply("500 Broken"), HttpOk },
    };
    for (auto& c : cases) {
        Server server({ c.reply });
        HttpSession session;
        auto reply
            = session.Send({ .method = "POST", .address = server.Address(), .body = "order", .connectRetries = 5 });
        EXPECT_EQ(reply.error, c.error) << c.what << ": " << reply.errorText.GetString();
        EXPECT_FALSE(reply) << c.what;
        EXPECT_TRUE(reply.wasSent) << c.what;
        EXPECT_EQ(server.asked.size(), 1u) << c.what;
    }
    int closedPort = Server({ "" }).port;
    auto reply = SendHttp(
        { .method = "POST", .address = FormatText("http://127.0.0.1:%d/", closedPort).c_str(), .body = "order" });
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

TEST(Http, EndsWhileNobodyAnswersForAName)
{
    HttpSession session;
    auto sent = std::async(std::launch::async, [&] { return session.Send({ .address = "http://silent.example/" }); });
    theLookup.begun.acquire();
    session.Cancel();
    bool hasEnded = sent.wait_for(std::chrono::seconds(5)) == std::future_status::ready;
    theLookup.end.release();
    EXPECT_TRUE(hasEnded);
    EXPECT_FALSE(sent.get().wasSent);
}

TEST(Http, EndsConnectingInTimeWhateverKeepsIt)
{
    Server lost([](int) {}), silent([](int socket) {
        for (char byte; recv(socket, &byte, 1, 0) > 0;) { }
    });
    lost.LosePackets();
    struct {
        const char* keptBy;
        CString address, proxy;
    } cases[] = {
        { "the network", lost.Address() },
        { "a server that says no hello", FormatText("https://127.0.0.1:%d/", silent.port).c_str() },
        { "a proxy", "https://broker.example/", FormatText("127.0.0.1:%d", silent.port).c_str() },
        { "a name server", "http://silent.example/" },
    };
    for (auto& [keptBy, address, proxy] : cases) {
        auto reply = SendHttp(
            { .method = "POST", .address = address, .body = "order", .connectTimeoutMs = 100, .proxy = proxy });
        EXPECT_EQ(reply.error, HttpTimedOut) << keptBy;
        EXPECT_FALSE(reply.wasSent) << keptBy;
    }
    theLookup.begun.acquire();
    theLookup.end.release();
}

TEST(Http, NoticesThatItsPeerIsGone)
{
    std::binary_semaphore end { 0 };
    Server server([&](int socket) {
        Server::Receive(socket);
        Server::LosePackets(socket);
        end.acquire();
    });
    EXPECT_EQ(SendHttp({ .address = server.Address(), .lostAfterMs = 1000 }).error, HttpConnectionReset);
    end.release();
}

// Else an order would reach the market minutes after its user was told that nothing is known of it.
TEST(Http, WhatIsGivenUpDoesNotArriveLater)
{
    std::binary_semaphore end { 0 };
    Server server([&](int) { end.acquire(); });
    server.LosePackets(Server::Handshake);
    auto reply = SendHttp({ .method = "POST", .address = server.Address(), .body = "order", .totalTimeoutMs = 500 });
    EXPECT_EQ(reply.error, HttpTimedOut);
    EXPECT_TRUE(reply.wasSent);
    bool isOnItsWay = true;
    for (int i = 0; i < 1000 && isOnItsWay; ++i, usleep(10'000))
        isOnItsWay = IsOnItsWay(server.port);
    EXPECT_FALSE(isOnItsWay);
    end.release();
}

TEST(Http, GoesThroughTheProxyThatIsSet)
{
    Server desktops({ Reply("200 OK", "desktop's") }), own({ Reply("200 OK", "own") }),
        here({ Reply("200 OK", "here") });
    setenv("http_proxy", FormatText("127.0.0.1:%d", desktops.port).c_str(), 1);
    unsetenv("no_proxy");
    CompleteProxyVariables();
    EXPECT_EQ(SendHttp({ .address = "http://news.example/" }).body, "desktop's");
    SetOwnProxy(FormatText("user:secret@127.0.0.1:%d", own.port));
    EXPECT_EQ(SendHttp({ .address = "http://news.example/" }).body, "own");
    EXPECT_EQ(own.asked[0].find("Proxy-Authorization"), std::string::npos); // which nobody has asked for
    for (auto* host : { "127.0.0.1", "127.1", "LOCALHOST" })
        EXPECT_EQ(SendHttp({ .address = FormatText("http://%s:%d/", host, here.port) }).body, "here") << host;
    SetOwnProxy("");
    unsetenv("http_proxy");
}

TEST(Http, SendsARefusedProxyPasswordOnce)
{
    struct {
        const char *challenge, *answer;
    } cases[] = {
        { "Basic realm=\"office\"", "Proxy-Authorization: Basic dXNlcjpwQHNz\r\n" },
        { "Digest realm=\"office\", nonce=\"1\", qop=\"auth\"", "Proxy-Authorization: Digest username=\"user\"" },
    };
    for (auto& [challenge, answer] : cases) {
        Server proxy({ Reply("407 Who?\r\nProxy-Authenticate: " + std::string(challenge)) });
        auto countAnswers = [&] {
            return std::ranges::count_if(proxy.asked, [&](auto& asked) { return asked.find(answer) != asked.npos; });
        };
        auto name = FormatText("127.0.0.1:%d", proxy.port);
        SetOwnProxy("user:p%40ss@" + name);
        for (auto* address : { "https://broker.example/", "http://news.example/", "https://broker.example/" }) {
            auto reply = SendHttp({ .method = "POST", .address = address, .body = "order" });
            EXPECT_FALSE(reply);
            EXPECT_GE(reply.proxyFailure.Find(name), 0) << reply.proxyFailure;
            EXPECT_LT(reply.proxyFailure.Find("ss@"), 0) << reply.proxyFailure;
        }
        EXPECT_EQ(countAnswers(), 1) << challenge;
        AllowProxyPasswords();
        SendHttp({ .address = "https://broker.example/" });
        EXPECT_EQ(countAnswers(), 2) << challenge;
    }
    SetOwnProxy("");

    // Much begins at once, and the desktop's proxy gets the password before.
    Server proxy({ Reply("407 Who?\r\nProxy-Authenticate: Basic realm=\"office\"") });
    theDesktopsProxies = { FormatText("http://user:p=a;b@127.0.0.1:%d", proxy.port) };
    for (auto* address : { "https://broker.example/", "https://news.example/" })
        EXPECT_EQ(SendHttp({ .address = address }).error, ProxyWantsPassword);
    EXPECT_EQ(
        std::ranges::count_if(proxy.asked, [](auto& asked) { return asked.find("Proxy-Authorization") != asked.npos; }),
        1);
    theDesktopsProxies.clear();
    AllowProxyPasswords();
}

TEST(Http, TriesTheNextProxyWhenOneCannotBeReached)
{
    int closedPort = Server({ "" }).port;
    auto nameProxy = [](int port) { return CString(FormatText("http://127.0.0.1:%d", port)); };
    auto send = [] { return SendHttp({ .method = "POST", .address = "http://broker.example/", .body = "order" }); };
    Server first({ Reply("200 OK", "first") }), second({ Reply("200 OK", "second") }), silent({ "" });

    theDesktopsProxies = { nameProxy(closedPort), nameProxy(first.port), nameProxy(second.port) };
    EXPECT_EQ(send().body, "first");
    HttpAddress address;
    SplitHttpAddress("http://other.example/", address);
    EXPECT_EQ(FindProxies(address).front(), nameProxy(first.port)); // which has answered

    theDesktopsProxies = { nameProxy(closedPort) };
    AllowProxyPasswords(); // asks the desktop anew
    EXPECT_GE(send().proxyFailure.Find(FormatText("127.0.0.1:%d", closedPort)), 0);
    theDesktopsProxies = { nameProxy(second.port) }; // from one network to another
    EXPECT_EQ(send().body, "second");

    theDesktopsProxies = { nameProxy(silent.port), nameProxy(second.port) };
    AllowProxyPasswords();
    EXPECT_TRUE(send().wasSent);
    EXPECT_EQ(silent.asked.size(), 1u);
    EXPECT_EQ(second.asked.size(), 1u);
    theDesktopsProxies.clear();
    AllowProxyPasswords();
}

// A firewall takes the connection and cuts it, or a proxy does while it restarts.
TEST(Http, TriesTheNextProxyWhenOneTakesTheConnectionAndNoMore)
{
    Server firewall([](int) { }), restarting({ "" }), forbidding({ Reply("403 Forbidden") });
    auto nameProxy = [](auto& proxy) { return CString(FormatText("http://127.0.0.1:%d", proxy.port)); };
    HttpAddress other;
    SplitHttpAddress("https://other.example/", other);
    for (auto& first : { CString("direct://"), nameProxy(restarting) }) {
        theDesktopsProxies = { first, nameProxy(forbidding) };
        AllowProxyPasswords(); // asks the desktop anew
        auto before = FindProxies(other);
        auto reply = SendHttp({ .method = "POST",
            .address = FormatText("https://near.example:%d/", firewall.port).c_str(),
            .body = "order" });
        EXPECT_GE(reply.proxyFailure.Find(FormatText("127.0.0.1:%d", forbidding.port)), 0) << first;
        EXPECT_FALSE(reply.wasSent) << first;
        EXPECT_EQ(FindProxies(other), before) << first; // a site that no way leads to makes no other wait
    }
    EXPECT_EQ(forbidding.asked.size(), 2u);
    theDesktopsProxies.clear();
    AllowProxyPasswords();
}

TEST(Http, FollowsRedirectsWithoutTellingOthers)
{
    Server other({ Reply("200 OK", "there") });
    Server server({ Reply("302 Found\r\nLocation: " + other.Address("/next").Std()) });
    auto reply = SendHttp(
        { .method = "POST", .address = server.Address(), .headers = { { "X-Key", "secret" } }, .body = "form" });
    EXPECT_EQ(reply.body, "there");
    EXPECT_TRUE(other.asked[0].starts_with("GET /next "));
    EXPECT_EQ(other.asked[0].find("secret"), std::string::npos);

    // These ask for the same body again.
    for (auto* status : { "307 Temporary Redirect", "308 Permanent Redirect" }) {
        Server stranger({ Reply("200 OK", "there") });
        Server leading({ Reply(status + ("\r\nLocation: " + stranger.Address("/next").Std())) });
        EXPECT_EQ(
            SendHttp({ .method = "POST", .address = leading.Address(), .body = "secret" }).error, HttpRedirectFailed);
        EXPECT_TRUE(stranger.asked.empty());
        Server within({ Reply(status + std::string("\r\nLocation: /next")), Reply("200 OK", "there") });
        EXPECT_EQ(SendHttp({ .method = "POST", .address = within.Address(), .body = "secret" }).body, "there");
        EXPECT_TRUE(within.asked[1].ends_with("secret"));
    }

    Server local({ Reply("302 Found\r\nLocation: file:///etc/passwd") });
    EXPECT_EQ(SendHttp({ .address = local.Address() }).error, HttpRedirectFailed);
    EXPECT_EQ(SendHttp({ .address = "ftp://127.0.0.1/" }).error, HttpUnknownScheme);
}

TEST(Http, GivesTheBodyInPiecesAndResumes)
{
    Server server({ Reply("206 Partial Content", std::string(300'000, 'x')), Reply("404 Not Found", "no") });
    std::size_t size = 0;
    HttpRequest request { .address = server.Address(), .resumeFrom = 1000, .onData = [&](std::string_view data) {
                             return size += data.size(), true;
                         } };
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
    SendHttp({ .address = server.Address("/app/login") });
    SetCookie(server.Address(), "mine", "x y");
    EXPECT_EQ(GetCookies(server.Address("/app/page")), "sid=abc; all=1; mine=x y");
    EXPECT_EQ(GetCookie(server.Address("/apple"), "sid"), "");
    EXPECT_EQ(GetCookies("http://other.example/app/"), "");
    SendHttp({ .address = server.Address("/app/page") });
    EXPECT_NE(server.asked[1].find("sid=abc"), std::string::npos);
    SetCookie({ .domain = ".site.example", .path = "/app", .name = "shared", .value = "1" });
    RemoveCookies(server.Address("/other"));
    EXPECT_EQ(GetCookies(server.Address("/app/page")), "");
    EXPECT_EQ(GetCookies("http://www.site.example/app"), "shared=1");
    RemoveCookies("https://www.site.example/");
    EXPECT_TRUE(ListCookies().empty());
    SetCookie("https://secure.example/", "key", "1");
    EXPECT_EQ(GetCookies("https://secure.example/"), "key=1");
    EXPECT_EQ(GetCookies("http://secure.example/"), "");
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
        auto reply = SendHttp({ .method = "POST",
            .address = FormatText("https://127.0.0.1:%d/", server.port).c_str(),
            .body = "password" });
        EXPECT_EQ(reply.error, HttpCertificateUnknown);
        EXPECT_FALSE(reply.wasSent);
    }
    EXPECT_EQ(heard, "");
    SSL_CTX_free(context);
    X509_free(certificate);
    EVP_PKEY_free(key);
}
