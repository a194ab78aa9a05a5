/*
 * Keeps the program's cookies in one curl share object, and reads and changes them through
 * short-lived curl handles attached to it. Reading turns curl's text lines into Cookie values,
 * drops the expired ones and, for an address, those that don't fit its host, path and scheme.
 * Writing goes the other way, from a Cookie to one text line. The share is made on first use,
 * which also starts curl, so GetCookieShare has to come before other curl work.
 */
#include "platform/net/cookies.h"

#include "platform/base/clock.h"
#include "platform/net/http.h"
#include "platform/net/store.h"

#include <algorithm>
#include <array>
#include <csignal>
#include <curl/curl.h>
#include <mutex>

namespace {

struct Store {
    Store()
    {
        std::signal(SIGPIPE, SIG_IGN); // a peer that hangs up is an error, not the end of the program
        curl_global_init(CURL_GLOBAL_DEFAULT);
        share = curl_share_init();
        curl_share_setopt(share, CURLSHOPT_SHARE, CURL_LOCK_DATA_COOKIE);
        curl_share_setopt(share, CURLSHOPT_USERDATA, this);
        curl_share_setopt(
            share, CURLSHOPT_LOCKFUNC,
            +[](CURL*, curl_lock_data, curl_lock_access, void* store) { static_cast<Store*>(store)->lock.lock(); });
        curl_share_setopt(
            share, CURLSHOPT_UNLOCKFUNC,
            +[](CURL*, curl_lock_data, void* store) { static_cast<Store*>(store)->lock.unlock(); });
    }

    CURLSH* share;
    // Serves for every kind of data that curl names in its callbacks. Recursive, so that a thread
    // holding it for one kind can take it for another.
    std::recursive_mutex lock;
    std::function<void()> updateCopies;
};

// Never freed: requests may still run while the program ends.
Store& GetStore()
{
    static auto& store = *new Store;
    return store;
}

// The share has to be attached before the action runs: the action then works on the common
// cookies, and they outlive the handle.
template <class Action> void WithHandle(Action action)
{
    auto* handle = curl_easy_init();
    curl_easy_setopt(handle, CURLOPT_SHARE, GetStore().share);
    // An empty name reads no file but switches on the handle's cookie engine.
    curl_easy_setopt(handle, CURLOPT_COOKIEFILE, "");
    action(handle);
    curl_easy_cleanup(handle);
}

// Seven columns: domain, whole domain, path, secure, expiry, name, value.
Cookie ReadLine(std::string_view line)
{
    Cookie cookie;
    constexpr std::string_view HttpOnly = "#HttpOnly_";
    if (line.starts_with(HttpOnly)) {
        cookie.isHttpOnly = true;
        line.remove_prefix(HttpOnly.size());
    }
    std::array<std::string_view, 7> columns;
    // A missing column ends up empty. The last one takes all that is left, tabs included.
    for (auto& column : columns) {
        auto end = &column == &columns.back() ? line.npos : line.find('\t');
        column = line.substr(0, end);
        line.remove_prefix(end == line.npos ? line.size() : end + 1);
    }
    cookie.domain = columns[0];
    cookie.path = columns[2];
    cookie.isSecure = columns[3] == "TRUE";
    cookie.expires = std::strtoll(CString(columns[4]), nullptr, 10);
    cookie.name = columns[5];
    cookie.value = columns[6];
    return cookie;
}

bool IsForHost(const Cookie& cookie, const HttpAddress& address)
{
    auto host = CString(address.host).MakeLower();
    auto domain = CString(cookie.domain).MakeLower();
    return domain[0] == '.' ? "." + host == domain || host.Std().ends_with(domain.Std()) : host == domain;
}

bool IsFor(const Cookie& cookie, const HttpAddress& address)
{
    auto path = CString(address.path).SpanExcluding("?");
    auto& below = cookie.path;
    // A cookie for "/shop" goes to "/shop" and "/shop/cart" but not to "/shopping".
    bool isPath = path == below
        || (path.Std().starts_with(below.Std()) && (below.Right(1) == "/" || path[below.GetLength()] == '/'));
    return IsForHost(cookie, address) && isPath && (!cookie.isSecure || address.scheme == "https");
}

std::vector<Cookie> FindCookies(const CString& address)
{
    HttpAddress parts;
    if (!SplitHttpAddress(address, parts))
        return {};
    auto cookies = ListCookies();
    std::erase_if(cookies, [&](auto& cookie) { return !IsFor(cookie, parts); });
    // Longer paths come first and equal lengths keep the store's order, so GetCookie returns the
    // most specific match.
    std::stable_sort(
        cookies.begin(), cookies.end(), [](auto& a, auto& b) { return a.path.GetLength() > b.path.GetLength(); });
    return cookies;
}

}

void* GetCookieShare()
{
    return GetStore().share;
}

std::vector<Cookie> ListCookies()
{
    std::vector<Cookie> cookies;
    WithHandle([&](CURL* handle) {
        curl_slist* lines = nullptr;
        curl_easy_getinfo(handle, CURLINFO_COOKIELIST, &lines);
        for (auto* line = lines; line; line = line->next)
            cookies.push_back(ReadLine(line->data));
        curl_slist_free_all(lines);
    });
    // In seconds, like expires. A cookie goes in the very second it expires, and one with 0 stays.
    auto now = GetWallTime() / 1'000'000;
    std::erase_if(cookies, [&](auto& cookie) { return cookie.expires && cookie.expires <= now; });
    return cookies;
}

CString GetCookies(const CString& address)
{
    CString text;
    for (auto& cookie : FindCookies(address))
        text.AppendFormat(text.IsEmpty() ? "%s=%s" : "; %s=%s", cookie.name, cookie.value);
    return text;
}

CString GetCookie(const CString& address, const CString& name)
{
    for (auto& cookie : FindCookies(address)) {
        if (cookie.name == name)
            return cookie.value;
    }
    return {};
}

void SetCookie(const CString& address, const CString& name, const CString& value)
{
    HttpAddress parts;
    // The domain gets no leading dot, so subdomains don't receive the cookie. An address that
    // can't be split changes nothing.
    if (SplitHttpAddress(address, parts))
        SetCookie({ .domain = parts.host, .name = name, .value = value, .isSecure = parts.scheme == "https" });
}

void SetCookie(const Cookie& cookie)
{
    // A tab would shift the columns and a line break would cut the line, so such a cookie is
    // dropped silently.
    for (auto* text : { &cookie.domain, &cookie.path, &cookie.name, &cookie.value }) {
        if (text->FindOneOf("\t\r\n") >= 0)
            return;
    }
    auto line = FormatText("%s%s\t%s\t%s\t%s\t%d\t%s\t%s", cookie.isHttpOnly ? "#HttpOnly_" : "", cookie.domain,
        cookie.domain[0] == '.' ? "TRUE" : "FALSE", cookie.path, cookie.isSecure ? "TRUE" : "FALSE", cookie.expires,
        cookie.name, cookie.value);
    WithHandle([&](CURL* handle) { curl_easy_setopt(handle, CURLOPT_COOKIELIST, line.c_str()); });
}

void RemoveCookies(const CString& address)
{
    // Setting a cookie again with a time long past makes it expire. 0 wouldn't do, as it means a
    // cookie that lasts as long as the program.
    constexpr std::int64_t LongAgo = 1;
    HttpAddress parts;
    if (!SplitHttpAddress(address, parts))
        return;
    for (auto& cookie : ListCookies()) {
        if (IsForHost(cookie, parts)) {
            cookie.expires = LongAgo;
            SetCookie(cookie);
        }
    }
}

void ClearCookies()
{
    // The store is emptied first, so that an update that reads it finds nothing.
    WithHandle([](CURL* handle) { curl_easy_setopt(handle, CURLOPT_COOKIELIST, "ALL"); });
    UpdateCookieCopies();
}

void SetCookieCopies(std::function<void()> update)
{
    GetStore().updateCopies = std::move(update);
}

void UpdateCookieCopies()
{
    if (auto& update = GetStore().updateCopies)
        update();
}
