/*
 * Sends HTTPS requests and waits for the reply while window messages go on. Both public calls
 * check or build the address and hand the request to SendWithMessages, which runs it on a worker
 * thread. GetRespStr adds the key only for hosts in the list that SetSessionHosts replaces under a
 * lock.
 */
#include "libs/qoUtil/WebRequest.h"

#include "platform/net/http.h"
#include "platform/sync/thread.h"
#include "platform/sync/waitable.h"

#include <mutex>
#include <thread>

namespace {

constexpr int TimeoutMs = 15'000;

std::mutex theHostsLock;
std::vector<CString> theHosts;

CString HostOf(const CString& address)
{
    HttpAddress parts;
    // An address without a scheme is read as https, so "A.tw/x" gives "a.tw". One that can't be
    // split gives an empty name.
    bool isAddress = SplitHttpAddress(address.Find("://") < 0 ? "https://" + address : address, parts);
    return isAddress ? parts.host.MakeLower() : CString();
}

// On a worker, since the request blocks. The wait ends with the request or its time-out, whichever comes first.
HttpReply SendWithMessages(HttpRequest request)
{
    // Shared by the worker and the waiter. If the waiter gives up, the worker still writes to live
    // memory, and whoever lets go last closes the event.
    struct Work {
        HttpReply reply;
        HANDLE done = CreateEvent(TRUE, FALSE);
        ~Work() { CloseHandle(done); }
    };
    auto work = std::make_shared<Work>();
    request.totalTimeoutMs = TimeoutMs;
    std::thread([work, request = std::move(request)] {
        work->reply = SendHttp(request);
        SetEvent(work->done);
    }).detach();
    // The extra second lets the request's own time-out report first. After 16 seconds the reply
    // isn't touched, since the worker may still be writing it.
    if (WaitWithMessages(work->done, TimeoutMs + 1000) != WAIT_OBJECT_0)
        return { .error = HttpTimedOut };
    return work->reply;
}

}

void SetSessionHosts(std::vector<CString> hosts)
{
    for (auto& host : hosts)
        host = HostOf(host);
    // An address that can't be split also has an empty host, and would match an empty entry in
    // IsSessionHost.
    std::erase_if(hosts, [](const CString& host) { return host.IsEmpty(); });
    std::scoped_lock lock(theHostsLock);
    theHosts = std::move(hosts);
}

bool IsSessionHost(const CString& address)
{
    auto host = HostOf(address);
    std::scoped_lock lock(theHostsLock);
    return std::ranges::find(theHosts, host) != theHosts.end();
}

CString CURLRespStrUtil::GetRespStr(const CString& address, CString& error, const CString& key)
{
    error.Empty();
    HttpAddress parts;
    if (!SplitHttpAddress(address, parts) || parts.scheme != "https") {
        error = "Not an https address";
        return {};
    }
    HttpRequest request { .address = address };
    if (!key.IsEmpty() && IsSessionHost(address))
        request.headers.push_back({ "RW-COOKIE", key });
    auto reply = SendWithMessages(std::move(request));
    // A failure status sets the error, but the body that came with it is still returned.
    if (reply.error != HttpOk)
        error = reply.errorText.IsEmpty() ? CString("Error ") + std::to_string(reply.error) : reply.errorText;
    else if (!reply)
        error = CString("Status ") + std::to_string(reply.status);
    return reply.body;
}

int CGetHttpContent::HttpsPostData(
    const CString& server, const CString& page, const void* body, int length, CString& reply)
{
    HttpAddress parts;
    CString host = server;
    if (host.Find("://") >= 0)
        host = SplitHttpAddress(host, parts) ? host.Mid(host.Find("://") + 3) : CString();
    host.TrimRight("/");
    if (host.IsEmpty())
        return 0;
    HttpRequest request {
        .method = "POST",
        .address = "https://" + host + "/" + page,
        .headers = { { "Content-Type", "application/x-www-form-urlencoded" } },
    };
    if (body && length > 0)
        request.body.assign(static_cast<const char*>(body), static_cast<std::size_t>(length));
    auto answer = SendWithMessages(std::move(request));
    reply = answer.body;
    return answer ? 1 : 0;
}
