#include "platform/net/proxy.h"

#include "platform/qt/application.h"

#include <QNetworkProxyFactory>
#include <QUrl>

CString AskDesktopForProxy(const CString& address)
{
    auto proxy = QNetworkProxyFactory::systemProxyForQuery(QNetworkProxyQuery(QUrl(ToQt(address)))).value(0);
    if (proxy.hostName().isEmpty())
        return {};
    QUrl url;
    url.setScheme(proxy.type() == QNetworkProxy::Socks5Proxy ? "socks5h" : "http");
    url.setHost(proxy.hostName());
    url.setPort(proxy.port());
    url.setUserName(proxy.user(), QUrl::DecodedMode);
    url.setPassword(proxy.password(), QUrl::DecodedMode);
    return FromQt(url.toString(QUrl::FullyEncoded));
}
