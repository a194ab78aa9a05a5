#include "platform/net/proxy.h"

#include <arpa/inet.h>
#include <chrono>
#include <future>
#include <map>
#include <mutex>
#include <thread>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;
constexpr std::chrono::seconds HoldsFor { 30 }, LongestWait { 5 };

bool IsReady(const std::shared_future<CString>& answer)
{
    return answer.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

struct ProxyAnswers {
    std::shared_future<CString> last, next;
    Clock::time_point asked;

    void Ask(const CString& site)
    {
        std::packaged_task<CString()> ask([site] { return AskDesktopForProxy(site); });
        next = ask.get_future().share();
        asked = Clock::now();
        std::thread(std::move(ask)).detach();
    }
};

// Never freed: the desktop may still be asked while the program ends.
struct Proxies {
    std::mutex lock;
    CString own;
    std::map<CString, ProxyAnswers> ofDesktop; // by site
};
Proxies& GetProxies()
{
    static auto& proxies = *new Proxies;
    return proxies;
}

std::optional<CString> FindWithin(const HttpAddress& address, Clock::duration patience)
{
    if (IsThisMachine(address.host))
        return CString();
    auto& proxies = GetProxies();
    std::unique_lock lock(proxies.lock);
    if (!proxies.own.IsEmpty())
        return proxies.own;
    CString site = FormatText("%s://%s:%d/", address.scheme, address.host, address.port);
    auto& answers = proxies.ofDesktop[site];
    if (!answers.next.valid() || (IsReady(answers.next) && Clock::now() - answers.asked > HoldsFor)) {
        answers.last = answers.next;
        answers.Ask(site);
    }
    auto answer = answers.last.valid() && !IsReady(answers.next) ? answers.last : answers.next;
    auto end = answers.asked + LongestWait;
    lock.unlock();
    if (answer.wait_until(std::min(end, Clock::now() + patience)) == std::future_status::ready)
        return answer.get();
    return Clock::now() < end ? std::nullopt : std::optional<CString>("");
}

}

CString FindProxy(const HttpAddress& address)
{
    return FindWithin(address, LongestWait).value_or("");
}

std::optional<CString> FindKnownProxy(const HttpAddress& address)
{
    return FindWithin(address, {});
}

void SetOwnProxy(const CString& proxy)
{
    std::lock_guard lock(GetProxies().lock);
    GetProxies().own = proxy;
}

bool IsThisMachine(const CString& host)
{
    constexpr in_addr_t Loopback = 127;
    in_addr number {};
    if (inet_pton(AF_INET, host, &number) == 1)
        return ntohl(number.s_addr) >> 24 == Loopback;
    char name[HOST_NAME_MAX + 1] {};
    gethostname(name, HOST_NAME_MAX);
    return host == "[::1]" || host.CompareNoCase("localhost") == 0 || host.CompareNoCase(name) == 0;
}
