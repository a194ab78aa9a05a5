#include "platform/net/proxy.h"

#include "platform/qt/application.h"

#include <QUrl>

// Of the library that Qt itself asks. But Qt's answer always ends with the direct way, whether the desktop allows it or
// not. Where Qt does without the library, there is none.
extern "C" {
struct pxProxyFactory;
[[gnu::weak]] pxProxyFactory* px_proxy_factory_new();
[[gnu::weak]] char** px_proxy_factory_get_proxies(pxProxyFactory* factory, const char* address);
[[gnu::weak]] void px_proxy_factory_free_proxies(char** proxies);
}

namespace {

// "http://host:80", "socks5://host:1080", "direct://"
std::optional<CString> ReadProxy(const char* text)
{
    constexpr int HttpPort = 80, SocksPort = 1080;
    auto url = QUrl::fromEncoded(text);
    bool isSocks = url.scheme().startsWith("socks");
    if (url.scheme() == "direct")
        return CString();
    if ((url.scheme() != "http" && !isSocks) || url.host().isEmpty())
        return {};
    if (isSocks)
        url.setScheme("socks5h");
    url.setPort(url.port(isSocks ? SocksPort : HttpPort));
    return FromQt(url.toString(QUrl::FullyEncoded | QUrl::RemovePath));
}

}

Proxies AskDesktopForProxies(const CString& address)
{
    static auto* factory = px_proxy_factory_new ? px_proxy_factory_new() : nullptr;
    auto** texts = factory ? px_proxy_factory_get_proxies(factory, address) : nullptr;
    Proxies proxies;
    for (auto** text = texts; text && *text; ++text) {
        if (auto proxy = ReadProxy(*text))
            proxies.push_back(*proxy);
    }
    if (texts)
        px_proxy_factory_free_proxies(texts);
    return proxies.empty() ? Proxies { "" } : proxies;
}
