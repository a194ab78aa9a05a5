#include "platform/net/proxy.h"

#include "platform/res/texts.h"

#include <algorithm>
#include <arpa/inet.h>
#include <chrono>
#include <condition_variable>
#include <cstring>
#include <deque>
#include <future>
#include <map>
#include <mutex>
#include <set>
#include <thread>
#include <unistd.h>

namespace {

using Clock = std::chrono::steady_clock;
constexpr std::chrono::seconds HoldsFor { 30 }, LongestWait { 5 };

constexpr DialogText NoProxyText { 61691, "代理伺服器 %s 沒有回應，請洽網路管理人員。" };
constexpr DialogText PasswordText { 61690,
    "代理伺服器 %s 要求正確的代理帳號和密碼，請更正系統的代理設定後重新登入，或洽網路管理人員。" };
constexpr DialogText ForbiddenText { 61692, "代理伺服器 %s 不允許連線到 %s，請洽網路管理人員。" };
constexpr DialogText NoWayText { 61693, "代理伺服器 %s 無法連線到 %s，請洽網路管理人員。" };

bool IsReady(const std::shared_future<Proxies>& answer)
{
    return answer.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

bool HasPassword(const CString& proxy)
{
    return proxy.Find('@') >= 0;
}

struct ProxyAnswers {
    std::shared_future<Proxies> last, next;
    Clock::time_point asked;
};

// Never freed: the desktop may still be asked while the program ends.
struct ProxyMemory {
    std::mutex lock;
    CString own;
    std::map<CString, ProxyAnswers> ofDesktop; // by site
    std::map<CString, int> failures; // by proxy: the last time that another one had to lead in its place
    int failureCount = 0;
    std::set<CString> refused, tried; // with their passwords
    std::deque<std::packaged_task<Proxies()>> questions; // for the desktop
    std::condition_variable hasQuestion;

    // A company's script can be asked only on the thread that has read it.
    ProxyMemory()
    {
        std::thread([this] {
            for (std::unique_lock guard(lock);; guard.lock()) {
                hasQuestion.wait(guard, [this] { return !questions.empty(); });
                auto question = std::move(questions.front());
                questions.pop_front();
                guard.unlock();
                question();
            }
        }).detach();
    }

    void Ask(const CString& site, ProxyAnswers& answers)
    {
        auto& question = questions.emplace_back([this, site] {
            auto proxies = AskDesktopForProxies(site);
            TryPassword(proxies.front(), site);
            return proxies;
        });
        answers = { answers.next, question.get_future().share(), Clock::now() };
        hasQuestion.notify_one();
    }

    // Much begins at once when the user signs in, and each connection would send a wrong password. So one goes first.
    void TryPassword(const CString& proxy, const CString& site)
    {
        constexpr int PatienceMs = 3000; // less than LongestWait
        std::unique_lock guard(lock);
        bool isNew = HasPassword(proxy) && tried.insert(proxy).second;
        guard.unlock();
        if (isNew)
            SendHttp({ .method = "HEAD",
                .address = site,
                .totalTimeoutMs = PatienceMs,
                .proxy = proxy,
                .followsRedirects = false,
                .usesCookies = false });
    }
};
ProxyMemory& GetMemory()
{
    static auto& memory = *new ProxyMemory;
    return memory;
}

CString GetSite(const HttpAddress& address)
{
    return FormatText("%s://%s:%d/", address.scheme, address.host, address.port);
}

// Whoever asks next for the site, or for any, waits for what the desktop says now.
void ForgetAnswers(ProxyMemory& memory, const CString& ofSite = {})
{
    auto isMeant = [&](auto& site) { return ofSite.IsEmpty() || site == ofSite; };
    for (auto& [site, answers] : memory.ofDesktop) {
        if (isMeant(site))
            answers.last = {};
    }
    std::erase_if(memory.ofDesktop, [&](auto& entry) { return isMeant(entry.first) && IsReady(entry.second.next); });
}

Proxies PutAvoidedLast(Proxies proxies)
{
    auto& memory = GetMemory();
    std::lock_guard lock(memory.lock);
    std::ranges::stable_sort(proxies, {}, [&](auto& proxy) {
        auto failure = memory.failures.find(proxy);
        return failure == memory.failures.end() ? 0 : failure->second;
    });
    return proxies;
}

std::optional<Proxies> FindWithin(const HttpAddress& address, Clock::duration patience)
{
    if (IsThisMachine(address.host))
        return Proxies { "" };
    auto& memory = GetMemory();
    std::unique_lock lock(memory.lock);
    if (!memory.own.IsEmpty())
        return Proxies { memory.own };
    auto site = GetSite(address);
    auto& answers = memory.ofDesktop[site];
    if (!answers.next.valid() || (IsReady(answers.next) && Clock::now() - answers.asked > HoldsFor))
        memory.Ask(site, answers);
    auto answer = answers.last.valid() && !IsReady(answers.next) ? answers.last : answers.next;
    auto end = answers.asked + LongestWait;
    lock.unlock();
    if (answer.wait_until(std::min(end, Clock::now() + patience)) == std::future_status::ready)
        return PutAvoidedLast(answer.get());
    return Clock::now() < end ? std::nullopt : std::optional(Proxies { "" });
}

}

Proxies FindProxies(const HttpAddress& address)
{
    return FindWithin(address, LongestWait).value_or(Proxies { "" });
}

std::optional<Proxies> FindKnownProxies(const HttpAddress& address)
{
    return FindWithin(address, {});
}

// That a site alone is down concerns no other: no order waits for the desktop because of it.
void DoubtProxy(const CString& proxy, const HttpAddress& address)
{
    auto& memory = GetMemory();
    std::lock_guard lock(memory.lock);
    ForgetAnswers(memory, proxy.IsEmpty() ? GetSite(address) : CString());
}

// A site that no way leads to tells nothing of the ways, and makes no other wait.
void AvoidProxies(const std::vector<CString>& proxies)
{
    auto& memory = GetMemory();
    std::lock_guard lock(memory.lock);
    for (auto& proxy : proxies)
        memory.failures[proxy] = ++memory.failureCount;
}

CString BlameProxy(const CString& proxy, const HttpAddress& address, int status)
{
    if (status) {
        auto& memory = GetMemory();
        std::lock_guard lock(memory.lock);
        bool isOfPassword = status == ProxyWantsPassword;
        if (isOfPassword && HasPassword(proxy))
            memory.refused.insert(proxy);
        ForgetAnswers(memory, isOfPassword ? CString() : GetSite(address));
    }
    return DescribeProxyFailure(proxy, address.host, status);
}

bool IsProxyPasswordRefused(const CString& proxy)
{
    auto& memory = GetMemory();
    std::lock_guard lock(memory.lock);
    return memory.refused.contains(proxy);
}

void AllowProxyPasswords()
{
    auto& memory = GetMemory();
    std::lock_guard lock(memory.lock);
    memory.refused.clear();
    memory.tried.clear();
    ForgetAnswers(memory);
}

CString DescribeProxyFailure(const CString& proxy, const CString& host, int status)
{
    constexpr int FirstFailure = 500;
    auto name = proxy.Mid(std::max(proxy.ReverseFind('@'), proxy.ReverseFind('/')) + 1); // never its password
    if (!status)
        return FormatText(NoProxyText, name);
    if (status == ProxyWantsPassword)
        return FormatText(PasswordText, name);
    return FormatText(status < FirstFailure ? ForbiddenText : NoWayText, name, host);
}

void SetOwnProxy(const CString& proxy)
{
    std::lock_guard lock(GetMemory().lock);
    GetMemory().own = proxy;
}

void CompleteProxyVariables()
{
    for (auto* name : { "http_proxy", "https_proxy", "HTTP_PROXY", "HTTPS_PROXY" }) {
        auto* value = std::getenv(name);
        if (value && *value && !std::strstr(value, "://"))
            setenv(name, ("http://" + std::string(value)).c_str(), 1);
    }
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
