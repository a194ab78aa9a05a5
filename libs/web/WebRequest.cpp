/*
 * Sends the program's web requests and keeps the list of sites that may see the session. Sites are
 * kept as origins, in one list set by the program and one for passing hosts, and a lock guards
 * both. An address is turned into an origin before it is looked up, so its path and the case of
 * its letters don't matter. Both request functions refuse an address that IsSafeAddress rejects
 * before anything is sent.
 */
#include "libs/web/WebRequest.h"

#include "platform/net/http.h"
#include "platform/win/aside.h"

#include <functional>
#include <mutex>

namespace {

constexpr int TimeoutMs = 15'000;

std::mutex theHostsLock;
std::vector<CString> theHosts, thePassingHosts;

// The projection is applied to the stored origins, not to the value: with HostOf, a bare host is
// compared with the host of each entry.
template <class Projection = std::identity> bool IsAmongHosts(const CString& value, Projection projection = {})
{
    std::scoped_lock lock(theHostsLock);
    return std::ranges::find(theHosts, value, projection) != theHosts.end()
        || std::ranges::find(thePassingHosts, value, projection) != thePassingHosts.end();
}

CString HostOf(const CString& address)
{
    HttpAddress parts;
    return SplitHttpAddress(address, parts) ? parts.host.MakeLower() : CString();
}

HttpReply SendWithMessages(HttpRequest request)
{
    request.totalTimeoutMs = TimeoutMs;
    auto send = [request = std::move(request)] { return SendHttp(request); };
    // The wait is a second longer than the request's own limit, 16 seconds against 15, so the
    // request normally reports its own error first.
    return AskAside(std::move(send), TimeoutMs + 1000).value_or(HttpReply { .error = HttpTimedOut });
}

}

bool IsSafeAddress(const CString& address)
{
    HttpAddress parts;
    if (!SplitHttpAddress(address, parts))
        return false;
    return parts.scheme == "https" || parts.host == "127.0.0.1" || parts.host == "localhost" || parts.host == "[::1]";
}

CString GetSiteAddress(const CString& server)
{
    auto site = server.Find("://") < 0 ? "http://" + server : server;
    return site.TrimRight('/');
}

CString GetOrigin(const CString& address)
{
    HttpAddress parts;
    if (address.Find("://") < 0 || !SplitHttpAddress(address, parts))
        return {};
    return CString(FormatText("%s://%s:%d", parts.scheme, parts.host, parts.port)).MakeLower();
}

void AddSessionHost(const CString& host)
{
    auto origin = GetOrigin(host.Find("://") < 0 ? "https://" + host : host);
    std::scoped_lock lock(theHostsLock);
    if (!origin.IsEmpty() && std::ranges::find(theHosts, origin) == theHosts.end())
        theHosts.push_back(origin);
}

void SetSessionHosts(std::vector<CString> hosts)
{
    {
        // Released before the loop, because AddSessionHost takes the same lock and std::mutex
        // can't be locked twice by one thread.
        std::scoped_lock lock(theHostsLock);
        theHosts.clear();
    }
    for (auto& host : hosts)
        AddSessionHost(host);
}

bool IsSessionHost(const CString& address)
{
    return IsAmongHosts(GetOrigin(address));
}

PassingSessionHost::PassingSessionHost(const CString& address)
    : m_origin(GetOrigin(address))
{
    std::scoped_lock lock(theHostsLock);
    if (!m_origin.IsEmpty())
        thePassingHosts.push_back(m_origin);
}

PassingSessionHost::~PassingSessionHost()
{
    std::scoped_lock lock(theHostsLock);
    if (auto own = std::ranges::find(thePassingHosts, m_origin); own != thePassingHosts.end())
        thePassingHosts.erase(own);
}

bool IsBesideSessionHost(const CString& address)
{
    if (IsSessionHost(address))
        return false;
    // Web sockets carry cookies too.
    return IsAmongHosts(HostOf(address.Left(2) == "ws" ? "http" + address.Mid(2) : address), HostOf);
}

CString CURLRespStrUtil::GetRespStr(const CString& address, CString& error, const CString& key)
{
    error.Empty();
    if (!IsSafeAddress(address)) {
        error = "Not an https address";
        return {};
    }
    HttpRequest request { .address = address };
    if (!key.IsEmpty() && IsSessionHost(address))
        request.headers.push_back({ "RW-COOKIE", key });
    auto reply = SendWithMessages(std::move(request));
    // The transport's failure comes before the status, and the body is returned even when error is
    // set.
    if (reply.error != HttpOk)
        error = reply.errorText.IsEmpty() ? CString("Error ") + std::to_string(reply.error) : reply.errorText;
    else if (!reply)
        error = CString("Status ") + std::to_string(reply.status);
    return reply.body;
}

int CGetHttpContent::HttpsPostData(
    const CString& server, const CString& page, const void* body, int length, CString& reply, const CString& cookies)
{
    CString site = server.Find("://") >= 0 ? server : "https://" + server;
    site.TrimRight("/");
    // The reply is left as it was here; after a request it is overwritten even when that failed.
    if (!IsSafeAddress(site))
        return 0;
    HttpRequest request {
        .method = "POST",
        .address = site + "/" + page,
        .headers = { { "Content-Type", "application/x-www-form-urlencoded" } },
        .totalTimeoutMs = TimeoutMs,
        .usesCookies = cookies.IsEmpty(),
    };
    if (!cookies.IsEmpty())
        request.headers.push_back({ "Cookie", cookies });
    if (body && length > 0)
        request.body.assign(static_cast<const char*>(body), static_cast<std::size_t>(length));
    auto answer = SendHttp(request);
    reply = answer.body;
    return answer ? 1 : 0;
}
