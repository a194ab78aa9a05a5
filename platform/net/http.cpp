/*
 * Sends blocking HTTP requests through curl and turns the outcome into an HttpReply. Send handles
 * one address after another and follows redirects itself; for each, SendOnce builds the headers
 * and goes through the possible proxies; TryWay makes one attempt, in which Prepare sets up the
 * curl handle, Run drives it and Transfer collects what arrives. The handles live as long as the
 * session, which lets connections be used again. The start time is taken once in Send, so the
 * total limit spans all redirects and proxies.
 */
#include "platform/net/http.h"

#include "platform/net/proxy.h"
#include "platform/net/store.h"

#include <algorithm>
#include <atomic>
#include <chrono>
#include <ctime>
#include <curl/curl.h>
#include <netinet/in.h>
#include <netinet/tcp.h>
#include <sys/socket.h>

namespace {

// The network's own time, whatever a test does with the program's. It goes on while the machine sleeps: whoever was
// silent for so long won't answer any more.
struct BootClock {
    using duration = std::chrono::nanoseconds;
    using rep = duration::rep;
    using period = duration::period;
    using time_point = std::chrono::time_point<BootClock>;

    static time_point now()
    {
        timespec time {};
        clock_gettime(CLOCK_BOOTTIME, &time);
        return time_point(std::chrono::seconds(time.tv_sec) + std::chrono::nanoseconds(time.tv_nsec));
    }
};

// Ten redirects are followed, which makes eleven requests at most; one more fails.
constexpr int MaximumRedirects = 10;
// For one reply: the count starts again at each status line.
constexpr std::size_t MaximumHeaderBytes = 256 << 10;
constexpr long ReceiveBufferBytes = 256 << 10;
constexpr int FirstRefusal = 400; // of HTTP's statuses

// A deleter that carries curl's own free function, so that a unique_ptr can own curl's objects.
// The function has to be passed along with the pointer.
template <class Function> struct Freeing {
    Function* free;
    template <class T> void operator()(T* object) const { free(object); }
};

bool EqualNoCase(std::string_view a, std::string_view b)
{
    return CString(a).CompareNoCase(b) == 0;
}

// Two of curl's codes are too coarse, and the handle is asked for details. It must still hold the
// results of the same transfer, so this has to run before the next Prepare resets it.
int ErrorOf(CURLcode code, CURL* handle)
{
    switch (code) {
    case CURLE_OK:
        return HttpOk;
    case CURLE_OPERATION_TIMEDOUT:
        return HttpTimedOut;
    case CURLE_URL_MALFORMAT:
        return HttpInvalidAddress;
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_RESOLVE_PROXY:
        return HttpNameNotResolved;
    case CURLE_COULDNT_CONNECT:
        return HttpCannotConnect;
    case CURLE_SEND_ERROR:
        return HttpConnectionReset;
    case CURLE_RECV_ERROR: {
        long refusal = 0; // of a proxy on the way to a secure server
        curl_easy_getinfo(handle, CURLINFO_HTTP_CONNECTCODE, &refusal);
        // A proxy that answers CONNECT with 407 yields 407 here instead of a connection reset, so
        // the result can be an HTTP status as well as an HttpError.
        return refusal >= FirstRefusal ? static_cast<int>(refusal) : HttpConnectionReset;
    }
    case CURLE_GOT_NOTHING:
    case CURLE_PARTIAL_FILE:
        return HttpConnectionAborted;
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_SSL_CIPHER:
        return HttpSecureChannel;
    case CURLE_UNSUPPORTED_PROTOCOL: // not HTTP what came
    case CURLE_WRITE_ERROR:
    case CURLE_BAD_CONTENT_ENCODING:
    case CURLE_WEIRD_SERVER_REPLY:
        return HttpInvalidReply;
    case CURLE_PEER_FAILED_VERIFICATION: {
        constexpr long NotYetValid = 9;
        constexpr long Expired = 10;
        long result = 0;
        curl_easy_getinfo(handle, CURLINFO_SSL_VERIFYRESULT, &result);
        // 0 says that the certificate chain itself passed, so it was the name that didn't fit.
        return result == 0                               ? HttpCertificateOfOther
            : result == NotYetValid || result == Expired ? HttpCertificateExpired
                                                         : HttpCertificateUnknown;
    }
    default:
        return HttpInternalError;
    }
}

// "<local>;*.example.com" as curl reads it.
CString BypassList(const CString& hosts)
{
    CString list;
    int start = 0;
    while (start >= 0) {
        auto host = hosts.Tokenize("; ,", start);
        if (host == "<local>")
            host = "localhost,127.0.0.1";
        else if (host.Left(2) == "*.")
            host = host.Mid(1);
        if (!host.IsEmpty())
            list += (list.IsEmpty() ? "" : ",") + host;
    }
    return list;
}

// The system would go on for minutes to bring what was on its way when its request was given up.
int LimitTravel(void* request, curl_socket_t socket, curlsocktype)
{
    auto& sent = *static_cast<const HttpRequest*>(request);
    // With lostAfterMs 0 and a total limit of 60000, unacknowledged data is given up after 60000
    // ms; with both 0 the system's own limit holds. curl calls this only for a new socket, so a
    // kept connection stays with the limit of the request that opened it.
    int longestMs = sent.lostAfterMs > 0 ? sent.lostAfterMs : sent.totalTimeoutMs;
    setsockopt(socket, IPPROTO_TCP, TCP_USER_TIMEOUT, &longestMs, sizeof longestMs);
    return CURL_SOCKOPT_OK;
}

// What one attempt gathers. curl holds a pointer to it during Run, and its callbacks come on the
// thread that runs Run, so the fields need no lock.
struct Transfer {
    const HttpRequest& request;
    HttpReply& reply;
    // The last time anything moved. Arriving data renews it here, outgoing data in Run, which
    // measures the silence from it.
    BootClock::time_point lastSign = BootClock::now();
    std::int64_t received = 0;
    int status = 0;
    bool isConnected = false;
    // Tells a caller who has had enough from a reply that is too long: to curl both are the same
    // write error.
    bool hasEnded = false; // by the caller's onData

    static std::size_t OnHeader(char* data, std::size_t, std::size_t size, void* self)
    {
        // Taking fewer bytes than offered makes curl stop the transfer with a write error, which
        // ErrorOf reports as HttpInvalidReply.
        return static_cast<Transfer*>(self)->AddHeader({ data, size }) ? size : 0;
    }

    static std::size_t OnBody(char* data, std::size_t, std::size_t size, void* self)
    {
        return static_cast<Transfer*>(self)->AddBody({ data, size }) ? size : 0;
    }

    bool AddHeader(std::string_view line)
    {
        lastSign = BootClock::now();
        if (line.starts_with("HTTP/")) { // a new reply: after "100 Continue" or a proxy's own
            reply.headers.clear();
            reply.rawHeaders.Empty();
            // In "HTTP/1.1 200 OK" the number starts at 9, after the space. Without a space, npos
            // + 1 wraps to 0 and atoi reads the line from its start, which gives 0.
            status = std::atoi(CString(line.substr(std::min(line.size(), line.find(' ') + 1))));
        }
        if (reply.rawHeaders.GetLength() + line.size() > MaximumHeaderBytes)
            return false;
        reply.rawHeaders += line;
        auto colon = line.find(':');
        // Status lines and lines without a name before the colon stay in rawHeaders only.
        if (colon != line.npos && colon > 0 && !line.starts_with("HTTP/"))
            reply.headers.emplace_back(line.substr(0, colon), CString(line.substr(colon + 1)).Trim());
        return true;
    }

    bool AddBody(std::string_view data)
    {
        lastSign = BootClock::now();
        received += std::ssize(data);
        // A reply of exactly maximumBytes still passes. Inflated bytes count, since curl unpacks
        // before it calls, and so do those that go to onData.
        if (received > request.maximumBytes)
            return false;
        // The body of an error or a redirect goes into the reply even when there is an onData,
        // which sees successful content only.
        if (!request.onData || status / 100 != 2) {
            if (reply.body.empty())
                ReserveBody();
            reply.body += data;
            return true;
        }
        hasEnded = !request.onData(data);
        return !hasEnded;
    }

    // A long reply need not be moved while it grows. What a server only claims takes no more than this.
    void ReserveBody()
    {
        constexpr std::int64_t MostReserved = 16 << 20;
        // A missing length reads as 0 and reserves nothing; a claim of 1 GB reserves 16 MB.
        std::int64_t claimed = std::atoll(FindHeader(reply.headers, "Content-Length"));
        reply.body.reserve(static_cast<std::size_t>(std::clamp<std::int64_t>(claimed, 0, MostReserved)));
    }
};

// One route to the address: straight or through one proxy, with its share of the time for
// connecting.
struct Way {
    const HttpAddress& address;
    // curl takes an empty string as no proxy at all, even when the environment names one.
    CString proxy; // empty: the direct one
    int connectTimeoutMs = 0;
};

Proxies FindWays(const HttpRequest& request, const HttpAddress& address)
{
    // A proxy set in the request is the only way, with no fallback to others. For this machine it
    // is passed over.
    if (request.proxy.IsEmpty() || IsThisMachine(address.host))
        return FindProxies(address);
    return { request.proxy };
}

bool IsOver(BootClock::time_point since, int limitMs) // 0: without a limit
{
    return limitMs > 0 && BootClock::now() - since > std::chrono::milliseconds(limitMs);
}

}

struct HttpSession::Impl {
    CURLM* multi = curl_multi_init();
    CURL* easy = curl_easy_init();
    // Set by Cancel from another thread and not set back, which is why later requests end as well.
    std::atomic<bool> isCancelled = false;

    ~Impl()
    {
        // curl wants the easy handle gone before the multi handle. TryWay has already taken it out
        // of there.
        curl_easy_cleanup(easy);
        curl_multi_cleanup(multi);
    }

    void Prepare(const HttpRequest& request, const Way& way, curl_slist* headers, Transfer& transfer);
    CURLcode Run(const HttpRequest& request, Transfer& transfer, BootClock::time_point start);
    // False: nothing on this way can be reached.
    bool TryWay(
        const HttpRequest& request, const Way& way, curl_slist* headers, HttpReply& reply, BootClock::time_point start);
    void SendOnce(
        const HttpRequest& request, const HttpAddress& address, HttpReply& reply, BootClock::time_point start);
};

// Sets up the handle from scratch for one attempt, so nothing of the previous request carries
// over, while open connections survive the reset. curl keeps mere pointers to the body, the header
// list, the request and the transfer: all of them have to live until Run is over.
void HttpSession::Impl::Prepare(const HttpRequest& request, const Way& way, curl_slist* headers, Transfer& transfer)
{
    auto set = [this](CURLoption option, auto value) { curl_easy_setopt(easy, option, value); };
    set(CURLOPT_COOKIEFILE, static_cast<const char*>(nullptr)); // a reset alone loses the list of files unfreed
    curl_easy_reset(easy);
    set(CURLOPT_URL, way.address.canonical.GetString());
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    set(CURLOPT_HTTP_VERSION, static_cast<long>(CURL_HTTP_VERSION_1_1));
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_QUICK_EXIT, 1L); // it waits for no name server that doesn't answer
    set(CURLOPT_BUFFERSIZE, ReceiveBufferBytes);
    set(CURLOPT_SSL_VERIFYPEER, 1L);
    set(CURLOPT_SSL_VERIFYHOST, 2L);
    set(CURLOPT_HTTPHEADER, headers);
    set(CURLOPT_CONNECTTIMEOUT_MS, static_cast<long>(way.connectTimeoutMs));
    set(CURLOPT_SOCKOPTFUNCTION, &LimitTravel);
    set(CURLOPT_SOCKOPTDATA, const_cast<HttpRequest*>(&request));
    if (request.lostAfterMs > 0) {
        // Probes go out after half the allowed silence: 10000 ms gives 5 seconds. Below 2000 the
        // division yields 0, hence the minimum of 1.
        auto pause = std::max(1L, request.lostAfterMs / 2000L); // seconds
        set(CURLOPT_TCP_KEEPALIVE, 1L);
        set(CURLOPT_TCP_KEEPIDLE, pause);
        set(CURLOPT_TCP_KEEPINTVL, pause);
    }
    set(CURLOPT_SHARE, request.usesCookies ? GetCookieShare() : nullptr);
    // The share alone isn't enough: the handle's own cookie engine has to be on.
    if (request.usesCookies)
        set(CURLOPT_COOKIEFILE, "");
    // An empty string offers every compression that this curl can unpack, and has it unpack the
    // reply.
    if (request.inflates)
        set(CURLOPT_ACCEPT_ENCODING, "");
    if (!request.user.IsEmpty()) {
        set(CURLOPT_USERNAME, request.user.GetString());
        set(CURLOPT_PASSWORD, request.password.GetString());
    }
    set(CURLOPT_PROXY, way.proxy.GetString());
    set(CURLOPT_PROXYAUTH, static_cast<long>(CURLAUTH_DIGEST | CURLAUTH_BASIC));
    set(CURLOPT_NOPROXY, BypassList(request.proxyBypass).GetString());
    // With 500 bytes already there this asks for "500-", from byte 500 to the end.
    if (request.resumeFrom > 0)
        set(CURLOPT_RANGE, FormatText("%d-", request.resumeFrom).c_str());

    // curl sends a request again when a kept connection turns out to be dead: that is for questions only.
    if (request.method == "HEAD") {
        set(CURLOPT_NOBODY, 1L);
    } else if (request.method != "GET") {
        set(CURLOPT_POSTFIELDSIZE_LARGE, static_cast<curl_off_t>(request.body.size()));
        set(CURLOPT_POSTFIELDS, request.body.c_str());
        set(CURLOPT_CUSTOMREQUEST, request.method.GetString());
        set(CURLOPT_FRESH_CONNECT, 1L);
        set(CURLOPT_FORBID_REUSE, 1L);
    }
    set(CURLOPT_HEADERFUNCTION, &Transfer::OnHeader);
    set(CURLOPT_HEADERDATA, &transfer);
    set(CURLOPT_WRITEFUNCTION, &Transfer::OnBody);
    set(CURLOPT_WRITEDATA, &transfer);
}

// Drives the transfer on the calling thread until it ends, runs out of time or is cancelled. The
// time limits are checked here and not by curl, apart from the one for connecting.
CURLcode HttpSession::Impl::Run(const HttpRequest& request, Transfer& transfer, BootClock::time_point start)
{
    curl_multi_add_handle(multi, easy);
    // Stays when the loop ends through isCancelled.
    auto result = CURLE_ABORTED_BY_CALLBACK;
    curl_off_t sent = 0;
    while (!isCancelled) {
        int running = 0;
        curl_multi_perform(multi, &running);
        if (!running) {
            int left = 0;
            // With nothing running any more, the outcome waits in the queue of messages.
            while (auto* message = curl_multi_info_read(multi, &left)) {
                if (message->msg == CURLMSG_DONE)
                    result = message->data.result;
            }
            break;
        }
        // Silence counts from the moment the connection stands; a long body that still goes out is no silence.
        curl_off_t connected = 0;
        curl_off_t now = 0;
        curl_easy_getinfo(easy, CURLINFO_PRETRANSFER_TIME_T, &connected);
        curl_easy_getinfo(easy, CURLINFO_SIZE_UPLOAD_T, &now);
        if ((connected && !transfer.isConnected) || now != sent)
            transfer.lastSign = BootClock::now();
        transfer.isConnected = connected > 0;
        sent = now;
        // The total limit also covers connecting. Silence counts only on a standing connection, as
        // connecting has a limit of its own.
        if (IsOver(start, request.totalTimeoutMs)
            || (transfer.isConnected && IsOver(transfer.lastSign, request.receiveTimeoutMs))) {
            result = CURLE_OPERATION_TIMEDOUT;
            break;
        }
        // Returns early when data moves or Cancel wakes it; otherwise the limits are looked at
        // again after 100 ms.
        curl_multi_poll(multi, nullptr, 0, 100, nullptr);
    }
    return result;
}

bool HttpSession::Impl::TryWay(
    const HttpRequest& request, const Way& way, curl_slist* headers, HttpReply& reply, BootClock::time_point start)
{
    Transfer transfer { request, reply };
    Prepare(request, way, headers, transfer);
    auto code = Run(request, transfer, start);

    long status = 0, answerOfProxy = 0;
    curl_off_t connected = 0;
    const char* firstMachine = nullptr;
    curl_easy_getinfo(easy, CURLINFO_RESPONSE_CODE, &status);
    curl_easy_getinfo(easy, CURLINFO_HTTP_CONNECTCODE, &answerOfProxy);
    curl_easy_getinfo(easy, CURLINFO_PRETRANSFER_TIME_T, &connected);
    curl_easy_getinfo(easy, CURLINFO_PRIMARY_IP, &firstMachine);
    // Once true it stays true over further attempts and redirects, because they all share the
    // reply.
    reply.wasSent |= connected > 0;
    reply.status = static_cast<int>(status);
    // Cancelling goes before curl's code, which would call the same end a write error.
    reply.error = isCancelled || transfer.hasEnded ? HttpCancelled : ErrorOf(code, easy);
    reply.errorText = reply.error ? curl_easy_strerror(code) : "";
    // The handle has to leave before the next attempt can add it again.
    curl_multi_remove_handle(multi, easy);
    // Counts as reached, so that SendOnce tries no other way.
    if (reply.error == HttpCancelled)
        return true;
    // For plain http the proxy's demand is the status of the reply itself and not an answer to
    // CONNECT.
    if (status == ProxyWantsPassword)
        answerOfProxy = status;
    // Firewalls take connections, too, and then cut or swallow them.
    bool hasCertificate = reply.error >= HttpCertificateExpired && reply.error <= HttpCertificateUnknown;
    // A rejected certificate shows that someone answered, although curl never came to sending the
    // request and connected is still 0.
    bool isReached = connected > 0 || answerOfProxy > 0 || hasCertificate;
    if (isReached)
        reply.proxyFailure.Empty();
    else // a proxy that has taken the connection may only be waiting for the site
        DoubtProxy(firstMachine && *firstMachine ? CString() : way.proxy, way.address);
    // Has to come after the clearing above: a proxy that answers CONNECT with 502 counts as
    // reached and is still to blame.
    if (!way.proxy.IsEmpty() && (answerOfProxy >= FirstRefusal || !isReached))
        reply.proxyFailure = BlameProxy(way.proxy, way.address, static_cast<int>(answerOfProxy));
    return isReached;
}

// Tries the ways one by one until one is reached. Going on is harmless even for a POST, since
// TryWay returns false only when the request hasn't gone out.
void HttpSession::Impl::SendOnce(
    const HttpRequest& request, const HttpAddress& address, HttpReply& reply, BootClock::time_point start)
{
    std::unique_ptr<curl_slist, Freeing<decltype(curl_slist_free_all)>> headers(nullptr, { curl_slist_free_all });
    // Appending returns the same head again, so it has to be released first: reset would otherwise
    // free the list that it is given.
    auto add = [&](const std::string& line) { headers.reset(curl_slist_append(headers.release(), line.c_str())); };
    for (auto& [name, value] : request.headers) {
        // curl reads "Name:" as an order to leave the header out, and "Name;" as a header with an
        // empty value.
        if (name.FindOneOf("\r\n") < 0 && value.FindOneOf("\r\n") < 0) // one header stays one
            add(value.IsEmpty() ? FormatText("%s;", name) : FormatText("%s: %s", name, value));
    }
    add("Expect:"); // no waiting for a "100 Continue"
    // Otherwise curl would label every body as form data.
    if (FindHeader(request.headers, "Content-Type").IsEmpty())
        add("Content-Type:");

    using std::chrono::milliseconds;
    auto ways = FindWays(request, address);
    // One deadline for connecting over all ways and retries together.
    auto end = BootClock::now() + milliseconds(request.connectTimeoutMs);
    if (request.totalTimeoutMs > 0)
        end = std::min(end, start + milliseconds(request.totalTimeoutMs));
    int retries = request.connectRetries;
    for (Proxies tried;;) {
        auto leftMs = static_cast<int>(std::chrono::duration_cast<milliseconds>(end - BootClock::now()).count());
        // The first way gets its chance even when no time is left. Later the reply keeps the error
        // of the last attempt.
        if (!tried.empty() && leftMs <= 0)
            return;
        auto proxy = ways.front();
        if (IsProxyPasswordRefused(proxy)) {
            reply.error = ProxyWantsPassword;
            reply.proxyFailure = BlameProxy(proxy, address, ProxyWantsPassword);
            return;
        }
        // With 30000 ms left and three ways each gets 10000; if the first uses that up, the second
        // gets 20000 / 2. At least 1, because curl takes 0 for its own default.
        Way way { address, proxy, std::max(1, leftMs / static_cast<int>(ways.size())) };
        if (TryWay(request, way, headers.get(), reply, start)) {
            // Removes every entry of this proxy, so that one which answers at a retry isn't
            // reported among the failed ones.
            std::erase(tried, proxy); // at an earlier attempt
            if (!reply.error)
                AvoidProxies(tried);
            return;
        }
        tried.push_back(proxy);
        ways = FindWays(request, address);
        // Only ways that haven't failed yet remain of the new list.
        std::erase_if(ways, [&](auto& other) { return std::ranges::count(tried, other) > 0; });
        // Retries are used up only when no new way is left: connectRetries 2 gives the last way
        // two more attempts.
        if (ways.empty() && retries-- <= 0)
            return;
        if (ways.empty())
            ways = { proxy };
    }
}

// Impl creates its curl handles as it is built, so the share, whose creation initializes curl, has
// to come first.
HttpSession::HttpSession()
    : m_impl((GetCookieShare(), std::make_unique<Impl>())) // which starts curl
{
}

// Defined here because unique_ptr needs the complete Impl to delete it.
HttpSession::~HttpSession() = default;

HttpReply HttpSession::Send(const HttpRequest& request)
{
    auto start = BootClock::now();
    // A copy, since redirects change the address, method, body and credentials.
    auto current = request;
    HttpReply reply;
    for (int redirects = 0;; ++redirects) {
        HttpAddress address;
        if (!SplitHttpAddress(current.address, address)) {
            reply.error = current.address.Find("://") > 0 ? HttpUnknownScheme : HttpInvalidAddress;
            break;
        }
        reply.address = address.canonical;
        m_impl->SendOnce(current, address, reply, start);
        if (!reply.proxyFailure.IsEmpty())
            reply.errorText = reply.proxyFailure;

        char* next = nullptr;
        // curl only names the target here, as it isn't told to follow. Each hop thus passes the
        // checks below and gets the proxies for its own address.
        if (request.followsRedirects && !reply.error)
            curl_easy_getinfo(m_impl->easy, CURLINFO_REDIRECT_URL, &next);
        HttpAddress target;
        if (!next)
            break;
        // Fails at the eleventh redirect, at a target that isn't http or https, and on a step down
        // from https.
        if (redirects == MaximumRedirects || !SplitHttpAddress(next, target)
            || (address.scheme == "https" && target.scheme == "http")) {
            reply.error = HttpRedirectFailed;
            break;
        }
        // Copied at once: the text belongs to the handle, and the next transfer replaces it.
        current.address = next;
        // After 303, or 301 and 302 in answer to a POST, a GET without a body follows. 307 and 308
        // repeat the method and the body.
        if (reply.status == 303 || (reply.status < 303 && current.method == "POST")) {
            current.method = "GET";
            current.body.clear();
        }
        // What the caller told one host is none of another's business.
        if (target.host.CompareNoCase(address.host) != 0 || target.port != address.port) {
            // A body is still there after a 307, for instance. Rather than pass it to another host
            // or port, the request fails.
            if (!current.body.empty()) {
                reply.error = HttpRedirectFailed;
                break;
            }
            current.headers.clear();
            current.user.Empty();
            current.password.Empty();
        }
        // Otherwise the redirect's own page would stand in front of the final body.
        reply.body.clear();
    }
    return reply;
}

void HttpSession::Cancel()
{
    // The flag is set before the wake-up, so that Run finds it when its wait ends. A wake-up that
    // comes before the wait isn't lost: the next one returns at once.
    m_impl->isCancelled = true;
    curl_multi_wakeup(m_impl->multi);
}

HttpReply SendHttp(const HttpRequest& request)
{
    return HttpSession().Send(request);
}

CString FindHeader(const HttpHeaders& headers, std::string_view name)
{
    for (auto& [key, value] : headers) {
        if (EqualNoCase(key, name))
            return value;
    }
    return {};
}

// Lets curl take the address apart, so that its reading and the program's agree. After false,
// parts may be half filled.
bool SplitHttpAddress(const CString& text, HttpAddress& parts)
{
    std::unique_ptr<CURLU, Freeing<decltype(curl_url_cleanup)>> url(curl_url(), { curl_url_cleanup });
    if (curl_url_set(url.get(), CURLUPART_URL, text, CURLU_URLENCODE) != CURLUE_OK)
        return false;
    auto get = [&](CURLUPart part, unsigned flags = 0) {
        char* value = nullptr;
        // A part that the address doesn't have, such as the query, comes back empty.
        if (curl_url_get(url.get(), part, &value, flags) != CURLUE_OK)
            return CString();
        CString result(value);
        curl_free(value);
        return result;
    };
    parts.scheme = get(CURLUPART_SCHEME);
    if (parts.scheme != "http" && parts.scheme != "https")
        return false;
    parts.host = get(CURLUPART_HOST);
    parts.port = static_cast<int>(std::strtol(get(CURLUPART_PORT, CURLU_DEFAULT_PORT), nullptr, 10));
    auto query = get(CURLUPART_QUERY);
    parts.path = get(CURLUPART_PATH) + (query.IsEmpty() ? "" : "?" + query);
    parts.canonical = get(CURLUPART_URL);
    // Browsers read a "\" there as a "/", and would go to another host.
    auto authority = parts.canonical.Mid(parts.canonical.Find("://") + 3).SpanExcluding("/?#");
    return authority.Find('\\') < 0;
}
