#include "platform/backend/browser.h"

#include "platform/base/constants.h"
#include "platform/file/care.h"
#include "platform/file/path.h"
#include "platform/net/cookies.h"
#include "platform/net/proxy.h"
#include "platform/qt/keys.h"
#include "platform/qt/leavingqt.h"
#include "platform/qt/pointer.h"
#include "platform/qt/printserver.h"
#include "platform/qt/qtwindow.h"
#include "platform/qt/windowbody.h"
#include "platform/text/format.h"
#include "platform/text/time.h"
#include "platform/win/aside.h"
#include "platform/win/wnd.h"

#include <QApplication>
#include <QAuthenticator>
#include <QBuffer>
#include <QDeadlineTimer>
#include <QJsonArray>
#include <QJsonDocument>
#include <QKeyEvent>
#include <QLoggingCategory>
#include <QNetworkCookie>
#include <QNetworkProxy>
#include <QPainter>
#include <QPointer>
#include <QSslCertificate>
#include <QSslError>
#include <QTimer>
#include <QWebEngineCertificateError>
#include <QWebEngineCookieStore>
#include <QWebEngineDownloadRequest>
#include <QWebEngineHttpRequest>
#include <QWebEngineLoadingInfo>
#include <QWebEngineNewWindowRequest>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineUrlRequestInterceptor>
#include <QWebEngineUrlRequestJob>
#include <QWebEngineUrlScheme>
#include <QWebEngineUrlSchemeHandler>
#include <QWebEngineView>

#include <mutex>
#include <thread>
#include <unistd.h>

namespace {

// Pages expect their answer at once, and prompt() is the one call that waits for the program. The engine cuts its text
// at 10 KB, so a long call comes in pieces.
constexpr QLatin1StringView CallMark("\x01"
                                     "call:"),
    UserCallMark("\x01"
                 "user:"),
    PieceMark("\x01"
              "more:");
constexpr qsizetype LongestCall = 4 << 20;
// While a message box of a page's own stands inside the engine, no other page goes on. So the page tells its text, gets
// a number, and waits for the answer as for a file of that name.
constexpr QLatin1StringView AlertMark("\x01"
                                      "alert:"),
    ConfirmMark("\x01"
                "confirm:");
constexpr const char* AnswerScheme = "answer";
// What a new document tells before any script of its own.
constexpr QLatin1StringView ArrivalMark("\x01"
                                        "here");
constexpr const char* BridgeScript = R"js((() => {
    if (window == top)
        console.info('\x01here');
    const ask = window.prompt.bind(window);
    const call = (...values) => {
        let text = JSON.stringify(values.map(value => String(value ?? '')))
            .replace(/[\ud800-\udfff]/g, half => '\\u' + half.charCodeAt(0).toString(16));
        for (; text.length > 8000; text = text.slice(8000))
            ask('\x01more:' + text.slice(0, 8000));
        const answer = ask((navigator.userActivation.isActive ? '\x01user:' : '\x01call:') + text);
        return answer ? JSON.parse(answer)[0] : undefined;
    };
    const tell = (name, inEngine) => (text = '') => {
        const number = ask(`\x01${name}:` + text);
        try {
            const answer = new XMLHttpRequest;
            answer.open('GET', 'answer:' + number, false);
            answer.send();
            return name == 'confirm' ? answer.responseText == '1' : undefined;
        } catch {
            return inEngine(text);
        }
    };
    window.alert = tell('alert', window.alert.bind(window));
    window.confirm = tell('confirm', window.confirm.bind(window));
    let external;
    Object.defineProperty(window, 'external', { configurable: true, get: () => external ??=
        Object.fromEntries((call() ?? []).map(name => [name, (...values) => call(name, ...values)])) });
})())js";

// Paper has no ground, on which white would be read, and the engine only makes it a pale grey. Such texts get a dark
// shade of their color, in print alone. The page also prepares itself here: were it to crash or hang when the engine
// asks it to, the program would end.
constexpr const char* InkScript = R"js((() => {
    dispatchEvent(new Event('beforeprint'));
    addEventListener('beforeprint', event => event.isTrusted && event.stopImmediatePropagation(),
        { capture: true, once: true });
    const rules = new Map;
    for (const element of document.querySelectorAll('body, body *')) {
        const isFigure = element instanceof SVGElement;
        if (isFigure && !(element instanceof SVGTextContentElement))
            continue;
        const color = getComputedStyle(element)[isFigure ? 'fill' : 'color'];
        const [red, green, blue] = (color.match(/^rgb.([\d.]+), ([\d.]+), ([\d.]+)/) ?? [0, 0, 0, 0]).slice(1).map(Number);
        if (!rules.has(color)) {
            const brightness = 0.3 * red + 0.59 * green + 0.11 * blue, readable = 110;
            const flip = Math.min(0, 255 - Math.max(red, green, blue) - Math.min(red, green, blue));
            const ink = [red, green, blue].map(part => Math.max(0, part + flip));
            const shade = Math.min(1, readable / (0.3 * ink[0] + 0.59 * ink[1] + 0.11 * ink[2] || 1));
            const dark = `rgb(${ink.map(part => part * shade)}) !important`;
            rules.set(color, brightness > readable && `{ color: ${dark}; fill: ${dark} }`);
        }
        if (rules.get(color))
            element.setAttribute('print-ink', color);
        else
            element.removeAttribute('print-ink');
    }
    const sheet = globalThis.printInk ??= new CSSStyleSheet;
    if (!document.adoptedStyleSheets.includes(sheet))
        document.adoptedStyleSheets = [...document.adoptedStyleSheets, sheet];
    sheet.replaceSync('@media print { ' + [...rules].filter(rule => rule[1])
        .map(([color, rule]) => `[print-ink="${color}"] ${rule}`).join(' ') + ' }');
})())js";

int theCallDepth = 0;

// Around what the engine's handlers tell the program.
class LeavingEngine : LeavingQt {
public:
    LeavingEngine() { ++theCallDepth; }
    ~LeavingEngine() { --theCallDepth; }
};

CString AddressOf(const QUrl& url)
{
    return FromQt(url.toString(QUrl::FullyEncoded));
}

CString OriginOf(const QUrl& url)
{
    return url.host().isEmpty()
        ? CString()
        : AddressOf(url.adjusted(QUrl::RemoveUserInfo | QUrl::RemovePath | QUrl::RemoveQuery | QUrl::RemoveFragment));
}

// A page without a title has its address for one, whose query may hold the user's key.
CString TitleOf(const QWebEnginePage& page)
{
    auto title = page.title(), site = page.url().authority();
    bool isAddress
        = !site.isEmpty() && (title.startsWith(site) || title.startsWith(page.url().scheme() + "://" + site));
    return FromQt(isAddress ? title.section('?', 0, 0) : title);
}

// ---- Cookies ------------------------------------------------------------------------------------------------------

Cookie FromEngine(const QNetworkCookie& cookie)
{
    return { FromQt(cookie.domain()), FromQt(cookie.path()), CString(cookie.name().toStdString()),
        CString(cookie.value().toStdString()), cookie.isSecure(), cookie.isHttpOnly(),
        cookie.isSessionCookie() ? 0 : cookie.expirationDate().toSecsSinceEpoch() };
}

// The engine has a store of its own; each follows the other.
class SharedCookies {
public:
    explicit SharedCookies(QWebEngineCookieStore& store)
        : m_store(store)
    {
        QObject::connect(&store, &QWebEngineCookieStore::cookieAdded, [this](const QNetworkCookie& added) {
            auto cookie = FromEngine(added);
            if (cookie.domain == MarkHost)
                return OnEmptied(added);
            if (m_isEmptying)
                return;
            // The echo of one of ours may be older than what we have by now.
            if (std::erase(m_echoes, cookie) > 0)
                return;
            SetCookie(cookie);
            Replace(m_known, cookie);
        });
        SetCookieCopies([this] {
            if (ListCookies().empty())
                Empty();
            HandOver();
        });
    }

    void HandOver()
    {
        auto cookies = ListCookies();
        for (auto& old : m_known) {
            if (std::ranges::none_of(cookies, [&](auto& now) { return IsSameName(now, old); }))
                m_store.deleteCookie(ToEngine(old), GetPlace(old));
        }
        for (auto& cookie : cookies) {
            if (std::ranges::find(m_known, cookie) != m_known.end())
                continue;
            if (m_echoes.size() == MostEchoes)
                m_echoes.erase(m_echoes.begin()); // of a cookie that the engine didn't take
            m_echoes.push_back(cookie);
            m_store.setCookie(ToEngine(cookie), GetPlace(cookie));
        }
        m_known = std::move(cookies);
    }

private:
    static constexpr const char* MarkHost = "program.invalid"; // which no page can have

    // The engine may yet tell of cookies that it had before. They are over when it tells of the mark behind them.
    void Empty()
    {
        m_store.deleteAllCookies();
        m_known.clear();
        m_echoes.clear();
        m_isEmptying = true;
        m_store.setCookie(QNetworkCookie("emptied", QByteArray::number(++m_emptiedCount)), GetMarkPlace());
    }
    void OnEmptied(const QNetworkCookie& mark)
    {
        if (mark.value().toInt() != m_emptiedCount)
            return;
        m_isEmptying = false;
        m_store.deleteCookie(mark, GetMarkPlace());
    }
    static QUrl GetMarkPlace() { return QUrl(QString("http://%1/").arg(MarkHost)); }

    static bool IsSameName(const Cookie& one, const Cookie& other)
    {
        return one.domain == other.domain && one.path == other.path && one.name == other.name;
    }
    // A session that is renewed each minute keeps one.
    static void Replace(std::vector<Cookie>& cookies, const Cookie& cookie)
    {
        std::erase_if(cookies, [&](auto& old) { return IsSameName(old, cookie); });
        cookies.push_back(cookie);
    }

    static QUrl GetPlace(const Cookie& cookie)
    {
        return QUrl((cookie.isSecure ? "https://" : "http://") + ToQt(CString(cookie.domain).TrimLeft('.')));
    }

    static QNetworkCookie ToEngine(const Cookie& cookie)
    {
        QNetworkCookie made(cookie.name.GetString(), cookie.value.GetString());
        if (cookie.domain[0] == '.')
            made.setDomain(ToQt(cookie.domain));
        made.setPath(ToQt(cookie.path));
        made.setSecure(cookie.isSecure);
        made.setHttpOnly(cookie.isHttpOnly);
        if (cookie.expires)
            made.setExpirationDate(QDateTime::fromSecsSinceEpoch(cookie.expires));
        return made;
    }

    static constexpr std::size_t MostEchoes = 1000;

    QWebEngineCookieStore& m_store;
    std::vector<Cookie> m_known;
    std::vector<Cookie> m_echoes;
    bool m_isEmptying = false;
    int m_emptiedCount = 0;
};

// ---- What pages tell and ask --------------------------------------------------------------------------------------

struct Message {
    CString origin;
    std::function<bool()> show; // serves messages until it is answered
};

// Until their page begins to wait.
class Messages {
public:
    static int Add(Message message)
    {
        constexpr std::size_t MostMessages = 100; // of pages that never begin
        if (s_messages.size() == MostMessages)
            s_messages.erase(s_messages.begin());
        s_messages[++s_last] = std::move(message);
        return s_last;
    }
    static std::optional<Message> Take(int number)
    {
        auto taken = s_messages.extract(number);
        return taken ? std::optional(std::move(taken.mapped())) : std::nullopt;
    }

private:
    static inline std::map<int, Message> s_messages;
    static inline int s_last = 0;
};

class Answers : public QWebEngineUrlSchemeHandler {
public:
    static void Register()
    {
        QWebEngineUrlScheme scheme(AnswerScheme);
        scheme.setSyntax(QWebEngineUrlScheme::Syntax::Path);
        scheme.setFlags(QWebEngineUrlScheme::SecureScheme | QWebEngineUrlScheme::CorsEnabled
            | QWebEngineUrlScheme::ContentSecurityPolicyIgnored);
        QWebEngineUrlScheme::registerScheme(scheme);
    }

    void requestStarted(QWebEngineUrlRequestJob* request) override
    {
        auto message = Messages::Take(request->requestUrl().path().toInt());
        if (!message || message->origin != OriginOf(request->initiator()))
            return request->fail(QWebEngineUrlRequestJob::RequestDenied);
        QTimer::singleShot(0, request, [waiting = QPointer(request), show = message->show] {
            bool isConfirmed = show();
            if (!waiting)
                return;
            auto* answer = new QBuffer(waiting);
            answer->setData(isConfirmed ? "1" : "0");
            waiting->reply("text/plain", answer);
        });
    }
};

// Nothing of it is written to the disk.
QWebEngineProfile* MakeProfile(const BrowserOptions& options)
{
    static std::once_flag isRegistered;
    std::call_once(isRegistered, Answers::Register);
    // The engine refuses to start its sandbox for root.
    if (geteuid() == 0)
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
    // Most holes of an engine are found in its script compiler. It can't be left out for strangers alone, and the
    // firm's pages draw fast enough without it.
    if (qEnvironmentVariableIsEmpty("QTWEBENGINE_CHROMIUM_FLAGS"))
        qputenv("QTWEBENGINE_CHROMIUM_FLAGS",
            "--disable-gpu --log-level=3 --js-flags=\"--jitless --no-expose-wasm\" "
            "--blink-settings=preferredColorScheme="
                + QByteArray(options.prefersDark ? "0" : "1"));
    QLoggingCategory::setFilterRules("qt.webenginecontext.info=false");
    auto* profile = new QWebEngineProfile;
    profile->setHttpAcceptLanguage((options.wantsSimplified ? "zh-CN" : "zh-TW") + QString(",zh;q=0.9,en;q=0.5"));
    profile->installUrlSchemeHandler(AnswerScheme, new Answers);
    auto* settings = profile->settings();
    settings->setUnknownUrlSchemePolicy(QWebEngineSettings::DisallowUnknownUrlSchemes);
    settings->setDefaultTextEncoding("Big5");
    settings->setAttribute(QWebEngineSettings::PluginsEnabled, true); // its only one shows PDF files
    for (auto off : { QWebEngineSettings::FocusOnNavigationEnabled, QWebEngineSettings::ErrorPageEnabled,
             QWebEngineSettings::LocalContentCanAccessFileUrls, QWebEngineSettings::NavigateOnDropEnabled,
             QWebEngineSettings::PrintElementBackgrounds }) // paper is white, and pale texts get darker
        settings->setAttribute(off, false);
    if (auto withholds = options.withholdsCookies) {
        profile->cookieStore()->setCookieFilter(
            [withholds](auto& request) { return !withholds(AddressOf(request.origin)); });
    }
    return profile;
}

// ---- Files --------------------------------------------------------------------------------------------------------

// Of a download the engine wants to know the place at once. So it comes into a private folder while the user is asked.
class ArrivingFile : public std::enable_shared_from_this<ArrivingFile> {
public:
    explicit ArrivingFile(QWebEngineDownloadRequest& request)
        : m_request(&request)
    {
        if (m_folder.IsEmpty())
            return; // the engine drops it
        request.setDownloadDirectory(ToQt(m_folder));
        request.accept();
    }
    ~ArrivingFile()
    {
        if (m_request)
            m_request->deleteLater();
        if (!m_folder.IsEmpty())
            DeleteFolder(m_folder);
    }

    void SaveAs(const CString& path, std::function<void(bool)> done)
    {
        if (!m_request)
            return done(false);
        auto copy = [=, file = shared_from_this()] {
            bool isWhole = file->m_request->state() == QWebEngineDownloadRequest::DownloadCompleted;
            auto source = file->m_folder + "/" + FromQt(file->m_request->downloadFileName());
            file->m_request->deleteLater(); // and with it what waits for its end
            // The user's disk may be slow.
            std::thread([=, file = file]() mutable {
                bool isSaved = isWhole && CopyFile(source, path, FALSE);
                QMetaObject::invokeMethod(qApp, [=, file = std::move(file)] { done(isSaved); });
            }).detach();
        };
        if (m_request->isFinished())
            copy();
        else
            QObject::connect(m_request, &QWebEngineDownloadRequest::isFinishedChanged, m_request, copy);
    }

private:
    QPointer<QWebEngineDownloadRequest> m_request;
    CString m_folder = CreatePrivateFolder();
};

// ---- The page -----------------------------------------------------------------------------------------------------

QWebEngineScript MakeBridge()
{
    QWebEngineScript bridge;
    bridge.setSourceCode(BridgeScript);
    bridge.setInjectionPoint(QWebEngineScript::DocumentCreation);
    bridge.setWorldId(QWebEngineScript::MainWorld);
    bridge.setRunsOnSubFrames(true);
    return bridge;
}

// The engine itself knows the settings of some desktops only, and has one proxy for all pages. It isn't told the
// password: it would send a wrong one again and again.
QUrl theProxy;
CString theProxyText; // as FindProxies names it

void SetProxy(const CString& proxy)
{
    theProxyText = proxy;
    theProxy = QUrl(ToQt(proxy.Find("://") < 0 ? "http://" + proxy : proxy));
    auto type = theProxy.host().isEmpty()       ? QNetworkProxy::NoProxy
        : theProxy.scheme().startsWith("socks") ? QNetworkProxy::Socks5Proxy
                                                : QNetworkProxy::HttpProxy;
    QNetworkProxy::setApplicationProxy(QNetworkProxy(type, theProxy.host(), static_cast<quint16>(theProxy.port())));
}

// The engine looks for a change of its proxy only at a request, and that one still goes the old way. So one that leads
// nowhere comes before the page's own. False: it is under way.
bool UseProxy(const CString& proxy, QWebEnginePage& page)
{
    constexpr auto Nowhere = "http://127.255.255.255/", LastChange = "lastChange";
    static QPointer<QWebEnginePage> scout;
    static int changes = 0; // until the first the engine asks the desktop itself
    if (scout)
        return false;
    if (changes == 0 || proxy != theProxyText) {
        SetProxy(proxy);
        ++changes;
    }
    auto* profile = page.profile();
    if (profile->property(LastChange).toInt() == changes)
        return true;
    auto end = [profile] {
        profile->setProperty(LastChange, changes);
        scout->deleteLater();
        scout = nullptr;
    };
    scout = new QWebEnginePage(profile, &page);
    QObject::connect(scout, &QWebEnginePage::loadFinished, scout, end, Qt::SingleShotConnection);
    scout->load(QUrl(Nowhere));
    return false;
}

class Page : public QWebEnginePage {
public:
    Page(QWebEngineProfile* profile, QObject* parent, BrowserClient& client)
        : QWebEnginePage(profile, parent)
        , m_client(&client)
    {
        setUrlRequestInterceptor(new Headers(*this));
        // The profile's scripts would be missing after a crash of the page.
        scripts().insert(MakeBridge());
        connect(this, &Page::proxyAuthenticationRequired, this,
            [this](auto&, QAuthenticator* login) { LogInToProxy(*login); });
    }

    void Forget() { m_client = nullptr; }

    // Whoever stops, leaves or deletes a page while the engine prints it ends the program.
    bool IsPrinting() const { return m_print != nullptr; }
    void Print(const QString& file, const QPageLayout& sheet, std::function<void(bool)> done)
    {
        if (m_print)
            return done(false);
        m_print = std::make_shared<PrintOrder>(std::move(done));
        runJavaScript(InkScript, QWebEngineScript::ApplicationWorld, [=, this, given = std::weak_ptr(m_print)](auto&) {
            auto order = given.lock();
            if (!order)
                return;
            order->hasBegun = true;
            printToPdf(file, sheet);
        });
    }
    void EndPrint(bool isDone)
    {
        if (auto order = std::exchange(m_print, nullptr))
            order->done(isDone);
    }

    void TakeFile(QWebEngineDownloadRequest& request)
    {
        auto save = [page = QPointer(this), file = std::make_shared<ArrivingFile>(request)](const CString& path) {
            file->SaveAs(path, [=](bool isThere) {
                if (page)
                    page->Tell([&](auto& client) { client.OnFileSaved(path, isThere); });
            });
        };
        Tell([&](auto& client) { client.OnFile(FromQt(request.downloadFileName()), save); });
    }

    void SetFailure(std::function<void(WebFailure)> fail) { m_fail = std::move(fail); }
    const CString& GetProxyFailure() const { return m_proxyFailure; }
    bool IsWaitingForAnswer() const { return m_shownMessages > 0; }

    template <class Action> void Tell(Action action)
    {
        LeavingEngine leaving;
        if (m_client)
            action(*m_client);
    }

    // While another document is awaited, the one that is there doesn't speak for the window any more.
    bool IsBeingLeft() const { return m_isBeingLeft; }
    void Leave()
    {
        m_isBeingLeft = true;
        m_hasBegun = false;
    }

    // Whether the end of a load is that of the last one. Unless it has failed, the window shows a page: the new one, or
    // still the old one when a file came in its place.
    bool TakeEnd(const QUrl& url, bool hasFailed)
    {
        // What the engine can't load at all, it ends without having asked.
        if ((!m_hasBegun && (m_wish || url != m_wanted)) || isLoading())
            return false;
        m_isBeingLeft = hasFailed;
        if (!hasFailed) {
            m_again = nullptr;
            AvoidProxies(std::exchange(m_triedProxies, {}));
        }
        return true;
    }

    // After a failure that left nothing behind: no machine on the way was reached. False: this was the last way.
    bool TakeOtherWay(const QWebEngineLoadingInfo& info)
    {
        constexpr int ProxyUnreachable = -130, TunnelRefused = -111; // of the engine, as these
        constexpr int Unreached[] = { -102, -104, -105, -106, -109, -118, -120, -137 };
        constexpr int NoWay = 502; // HTTP's; the engine keeps the proxy's own answer to itself
        int error = info.errorCode();
        bool isOfProxy = error == ProxyUnreachable || error == TunnelRefused;
        if (!m_proxy || (isOfProxy ? m_proxy->IsEmpty() : std::ranges::find(Unreached, error) == std::end(Unreached)))
            return false;
        if (isOfProxy && m_proxyFailure.IsEmpty()) // else it has said itself what it wants
            m_proxyFailure = BlameProxy(*m_proxy, m_address, error == TunnelRefused ? NoWay : 0);
        if (error == TunnelRefused)
            return false;
        DoubtProxy(isOfProxy ? *m_proxy : CString(), m_address);
        m_triedProxies.push_back(*m_proxy);
        if (!m_again || info.url() != m_target)
            return false;
        m_wish = m_again;
        GrantWish();
        return true;
    }

    // To another place in the document that is there, which is no load.
    bool TakeMove() { return !m_hasBegun && !m_wish && !isLoading() && std::exchange(m_isBeingLeft, false); }

    // The engine must not be steered from inside its own handlers. Of two loads at once it may show the older one first
    // and never tell how the other ended, so it has to rest before. Only the last wish counts.
    void Steer(std::function<void()> action, const QUrl& target = {})
    {
        constexpr int LongestStopMs = 500;
        m_wish = m_again = std::move(action);
        m_target = target;
        m_proxyOfLogin.Empty();
        m_proxyFailure.Empty();
        m_triedProxies.clear();
        m_stopping.setRemainingTime(LongestStopMs);
        GrantWish();
    }

    void Open(const QWebEngineHttpRequest& request)
    {
        Steer(
            [this, request] {
                m_isOurs = true;
                m_wanted = request.url();
                load(request);
            },
            request.url());
    }

    void StopLoading()
    {
        m_isBeingLeft = m_isBeingLeft && m_hasBegun; // a load that was only wished for has no end
        Steer([] { });
    }

    void Show(const QString& html, const QUrl& base)
    {
        Steer([=, this] {
            m_isOurs = true;
            setHtml(html, base);
        });
    }

protected:
    bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool isMainFrame) override
    {
        static const QStringList Schemes { "http", "https", "about", "data", "blob", "file" };
        if (!Schemes.contains(url.scheme()))
            return false;
        if (!isMainFrame)
            return true;
        if ((type == NavigationTypeTyped && std::exchange(m_isOurs, false)) || type == NavigationTypeReload)
            return Await(), true;
        m_again = nullptr;
        if (type == NavigationTypeRedirect && !m_originWithHeaders.IsEmpty() && OriginOf(url) != m_originWithHeaders) {
            // A redirected request keeps its headers, which were not meant for this site.
            m_originWithHeaders.Empty();
            LeavingEngine leaving;
            if (m_client && url.scheme().startsWith("http") && m_client->AllowNavigation(AddressOf(url))) {
                Leave();
                Open(QWebEngineHttpRequest(url));
            }
            return false;
        }
        bool isAllowed = false;
        Tell([&](auto& client) { isAllowed = client.AllowNavigation(AddressOf(url)); });
        if (isAllowed && !m_wish)
            Await();
        return isAllowed;
    }

    bool javaScriptPrompt(const QUrl& frame, const QString& text, const QString&, QString* answer) override
    {
        for (auto mark : { AlertMark, ConfirmMark }) {
            if (text.startsWith(mark))
                return *answer = KeepMessage(frame, text.mid(mark.size()), mark == ConfirmMark), true;
        }
        bool isPiece = text.startsWith(PieceMark), isByUser = text.startsWith(UserCallMark);
        if (!isPiece && !isByUser && !text.startsWith(CallMark))
            return false;
        auto origin = OriginOf(frame);
        auto& call = m_calls[origin];
        if (call.size() < LongestCall)
            call += text.mid(CallMark.size());
        if (isPiece)
            return false;
        auto values = QJsonDocument::fromJson(call.toUtf8());
        m_calls.erase(origin);
        if (!values.isArray())
            return false;
        QJsonArray result;
        WebCaller caller { origin, m_isBeingLeft, isByUser };
        Tell([&](auto& client) { result.append(Answer(client, caller, values.array())); });
        *answer = QJsonDocument(result).toJson(QJsonDocument::Compact);
        return true;
    }

    void javaScriptAlert(const QUrl& frame, const QString& text) override
    {
        Tell([&](auto& client) { client.ShowMessage(OriginOf(frame), FromQt(text), false); });
    }

    bool javaScriptConfirm(const QUrl& frame, const QString& text) override
    {
        bool isConfirmed = false;
        Tell([&](auto& client) { isConfirmed = client.ShowMessage(OriginOf(frame), FromQt(text), true); });
        if (!isConfirmed && !m_hasBegun && !m_wish) // the user stays, as the page has asked him to
            m_isBeingLeft = false;
        return isConfirmed;
    }

    void javaScriptConsoleMessage(JavaScriptConsoleMessageLevel, const QString& text, int, const QString&) override
    {
        if (text != ArrivalMark || !m_hasBegun)
            return;
        m_isBeingLeft = false;
        Tell([this](auto& client) { client.OnTitle(TitleOf(*this)); }); // it may have no other than its address
    }

private:
    struct PrintOrder {
        std::function<void(bool)> done;
        bool hasBegun = false; // the engine, after the page was prepared
    };

    void Await() { m_isBeingLeft = m_hasBegun = true; }

    // The engine asks again when it was refused.
    void LogInToProxy(QAuthenticator& login)
    {
        if (theProxy.userName().isEmpty() || m_proxyOfLogin == theProxyText || IsProxyPasswordRefused(theProxyText)) {
            m_proxyFailure = BlameProxy(theProxyText, m_address, ProxyWantsPassword);
            login = {}; // else the engine goes on with an empty one
            return;
        }
        m_proxyOfLogin = theProxyText;
        login.setUser(theProxy.userName(QUrl::FullyDecoded));
        login.setPassword(theProxy.password(QUrl::FullyDecoded));
    }

    // Only top-level documents get headers: the redirects of pictures and frames can't be stopped.
    class Headers : public QWebEngineUrlRequestInterceptor {
    public:
        explicit Headers(Page& page)
            : QWebEngineUrlRequestInterceptor(&page)
            , m_page(page)
        {
        }

        void interceptRequest(QWebEngineUrlRequestInfo& request) override
        {
            if (request.resourceType() != QWebEngineUrlRequestInfo::ResourceTypeMainFrame)
                return;
            HttpHeaders headers;
            m_page.Tell([&](auto& client) { headers = client.GetHeaders(AddressOf(request.requestUrl())); });
            m_page.m_originWithHeaders = headers.empty() ? CString() : OriginOf(request.requestUrl());
            for (auto& [name, value] : headers)
                request.setHttpHeader(name.GetString(), value.GetString());
        }

    private:
        Page& m_page;
    };

    QString KeepMessage(const QUrl& frame, const QString& text, bool isQuestion)
    {
        auto origin = OriginOf(frame);
        auto show = [page = QPointer(this), origin, text = FromQt(text), isQuestion] {
            if (!page || !page->m_client)
                return false;
            LeavingQt leaving;
            ++page->m_shownMessages;
            bool isConfirmed = page->m_client->ShowMessage(origin, text, isQuestion);
            if (page)
                --page->m_shownMessages;
            return isConfirmed;
        };
        return QString::number(Messages::Add({ origin, show }));
    }

    static QJsonValue Answer(BrowserClient& client, const WebCaller& caller, const QJsonArray& values)
    {
        if (values.isEmpty()) {
            QJsonArray names;
            for (auto& name : client.GetOperations(caller.origin))
                names.append(ToQt(name));
            return names;
        }
        std::vector<CString> arguments;
        for (qsizetype i = 1; i < values.size(); ++i)
            arguments.push_back(FromQt(values[i].toString()));
        auto answer = client.Call(caller, FromQt(values[0].toString()), arguments);
        return answer.isNumber ? QJsonValue(ToQt(answer.text).toInt()) : QJsonValue(ToQt(answer.text));
    }

    bool IsStopping()
    {
        if (!isLoading() || m_stopping.hasExpired())
            return false;
        triggerAction(Stop);
        return true;
    }

    // What is printed is printed to its end, unless the page doesn't even answer.
    bool IsHeldByPrint()
    {
        constexpr int LongestReturnMs = 5000; // the page is laid out for the screen again before it hears of a stop
        if (m_print && m_print->hasBegun)
            return m_stopping.setRemainingTime(LongestReturnMs), true;
        if (m_print && !m_stopping.hasExpired())
            return true;
        EndPrint(false);
        return false;
    }

    // False: the way to the target isn't known yet.
    bool ChooseProxy()
    {
        m_proxy.reset();
        if (!SplitHttpAddress(AddressOf(m_target), m_address) || IsThisMachine(m_address.host))
            return true; // the engine knows the way
        auto proxies = FindKnownProxies(m_address);
        if (!proxies)
            return false;
        std::erase_if(*proxies, [this](auto& proxy) { return std::ranges::count(m_triedProxies, proxy) > 0; });
        if (!proxies->empty() && !UseProxy(m_proxy.emplace(proxies->front()), *this))
            return false;
        if (m_proxy && !m_proxy->IsEmpty())
            m_proxyFailure.Empty(); // of the one before
        if (m_proxy && IsProxyPasswordRefused(*m_proxy))
            m_proxyFailure = BlameProxy(*m_proxy, m_address, ProxyWantsPassword);
        else if (m_proxy)
            return true;
        m_wish = [this] { m_fail(WebFailure::Unreachable); };
        return true;
    }

    void GrantWish()
    {
        constexpr int RetryMs = 5;
        if (theCallDepth > 0 || (m_wish && (IsHeldByPrint() || IsStopping() || !ChooseProxy())))
            QTimer::singleShot(RetryMs, this, [this] { GrantWish(); });
        else if (auto wish = std::exchange(m_wish, nullptr); wish && m_client)
            wish();
    }

    BrowserClient* m_client;
    std::function<void()> m_wish;
    QUrl m_target; // of the wish
    HttpAddress m_address; // the same
    std::map<CString, QString> m_calls; // unfinished, by origin
    CString m_originWithHeaders; // of the request that is under way
    QUrl m_wanted; // by the program
    QDeadlineTimer m_stopping;
    bool m_isBeingLeft = false;
    bool m_hasBegun = false; // the engine to load what was asked for last
    bool m_isOurs = false; // the next navigation
    std::function<void(WebFailure)> m_fail;
    std::function<void()> m_again; // the last wish, while the engine has got no further than to its first request
    std::optional<CString> m_proxy; // on the way to the target; none when the engine knows the way
    std::vector<CString> m_triedProxies; // in vain, for the last wish
    CString m_proxyOfLogin; // since the last wish: after a login the engine begins anew
    CString m_proxyFailure;
    std::shared_ptr<PrintOrder> m_print;
    int m_shownMessages = 0; // that its scripts wait for
};

// ---- The view -----------------------------------------------------------------------------------------------------

Qt::KeyboardModifiers GetModifiers()
{
    Qt::KeyboardModifiers modifiers;
    modifiers.setFlag(Qt::ShiftModifier, ::GetKeyState(VK_SHIFT) < 0);
    modifiers.setFlag(Qt::ControlModifier, ::GetKeyState(VK_CONTROL) < 0);
    return modifiers;
}

class QtBrowser : public NativeBrowser {
public:
    QtBrowser(DisplayWindow& window, BrowserClient& client, const BrowserOptions& options)
    {
        auto* profile = options.sharesCookies
            ? nullptr
            : MakeProfile({ .wantsSimplified = options.wantsSimplified, .prefersDark = options.prefersDark });
        if (!profile) {
            // Never deleted: windows of static objects may outlive main.
            static auto* shared = MakeProfile(options);
            static auto* cookies = new SharedCookies(*shared->cookieStore());
            profile = shared;
            m_cookies = cookies;
        }
        auto& body = GetBody(window);
        m_view = new QWebEngineView(body.widget);
        m_page = new Page(profile, m_view, client);
        if (!options.sharesCookies)
            QObject::connect(m_page, &QObject::destroyed, profile, &QObject::deleteLater);
        m_view->setPage(m_page);
        m_view->setContextMenuPolicy(Qt::PreventContextMenu);
        m_view->setAcceptDrops(false);
        m_view->setGeometry(body.widget->rect());
        body.focusTarget = m_view.data();
        Listen();
    }

    ~QtBrowser() override
    {
        if (!m_view)
            return;
        m_page->Forget();
        m_view->hide();
        m_view->setParent(nullptr);
        Dismiss(m_view, m_page);
    }

    void Load(const CString& address, const std::string& postData) override
    {
        QUrl url(ToQt(address));
        m_page->Leave();
        bool leadsNowhere = url.host().isEmpty() && url.path().isEmpty(); // "http://"
        if (!url.isValid() || leadsNowhere) // the engine would show nothing, without a word
            return Fail(*m_page, *m_view, WebFailure::Unreachable);
        QWebEngineHttpRequest request { url };
        if (!postData.empty()) {
            request.setMethod(QWebEngineHttpRequest::Post);
            request.setHeader("Content-Type", "application/x-www-form-urlencoded");
            request.setPostData(QByteArray::fromStdString(postData));
        }
        Prepare();
        m_page->Open(request);
    }

    void SetHtml(const CString& html, const CString& baseAddress) override
    {
        m_page->Leave();
        Prepare();
        m_page->Show(ToQt(html), QUrl(ToQt(baseAddress)));
    }

    void Stop() override { m_page->StopLoading(); }

    void Reload() override
    {
        Prepare();
        m_page->Steer(
            [page = m_page] { page->triggerAction(QWebEnginePage::ReloadAndBypassCache); }, m_page->requestedUrl());
    }

    void Run(const CString& script, std::function<void(std::optional<CString>)> done) override
    {
        if (!done)
            return m_page->runJavaScript(ToQt(script));
        m_page->runJavaScript(ToQt(script), [done](const QVariant& value) {
            done(value.isValid() ? std::optional(FromQt(value.toString())) : std::nullopt);
        });
    }

    bool IsWaitingForUs() const override { return theCallDepth > 0 || m_page->IsWaitingForAnswer(); }
    bool IsBeingLeft() const override { return m_page->IsBeingLeft(); }
    CString GetAddress() const override { return AddressOf(m_page->url()); }
    CString GetTitle() const override { return TitleOf(*m_page); }
    bool HasSelection() const override { return m_page->hasSelection(); }
    bool IsEditing() const override { return GetTarget()->testAttribute(Qt::WA_InputMethodEnabled); }
    void Copy() override { m_page->triggerAction(QWebEnginePage::Copy); }

    // The engine shows it in a window of its own, the only one of this kind.
    bool HasOpenList() const override
    {
        return std::ranges::any_of(QApplication::topLevelWidgets(),
            [](auto* window) { return window->isVisible() && window->inherits("QQuickWidget"); });
    }

    CSize GetDocumentSize() const override
    {
        auto size = m_page->contentsSize().toSize();
        return { size.width(), size.height() };
    }

    int GetCursor() const override
    {
        auto shape = GetTarget()->cursor().shape();
        return shape == Qt::PointingHandCursor ? IDC_HAND : shape == Qt::IBeamCursor ? IDC_IBEAM : IDC_ARROW;
    }

    void SetBackground(COLORREF color) override
    {
        m_page->setBackgroundColor(QColor(GetRValue(color), GetGValue(color), GetBValue(color)));
    }

    void ShowScrollBars(bool show) override
    {
        m_page->settings()->setAttribute(QWebEngineSettings::ShowScrollBars, show);
    }

    void HandleInput(const MSG& message) override
    {
        LeavingQt leaving;
        switch (message.message) {
        case WM_KEYDOWN:
        case WM_KEYUP:
        case WM_CHAR:
            return HandleKey(message);
        case WM_MOUSELEAVE: {
            QEvent event(QEvent::Leave);
            return Send(event);
        }
        default:
            HandleMouse(message);
        }
    }

    void PaintTo(Surface& target) override
    {
        auto image = ViewSurface(target);
        QPainter painter(&image);
        m_view->render(&painter);
    }

    void Print(const PrinterSettings& settings, std::function<void(bool)> done) override
    {
        auto orientation = settings.isLandscape ? QPageLayout::Landscape : QPageLayout::Portrait;
        if (!settings.file.IsEmpty()) {
            constexpr qreal MarginPoints = 36;
            QPageLayout sheet(QPageSize(QPageSize::A4), orientation, QMarginsF() + MarginPoints);
            return m_page->Print(ToQt(settings.file), sheet, done);
        }
        QPointer<Page> page = m_page;
        PrintedFile printed { GetRuntimeFolder(), GetTitle(), settings.copies, settings.collates };
        auto sheet = AskAside([name = settings.printer] { return AskForSheet(name); }).value_or(PrinterSheet());
        if (!page || sheet.printer.IsEmpty() || printed.path.IsEmpty()) // a page may show accounts
            return done(false);
        sheet.layout.setOrientation(orientation);
        printed.path += CString(FormatText("/%u-print.pdf", GetTickCount()));
        page->Print(ToQt(printed.path), sheet.layout, [=, printer = sheet.printer](bool isWritten) {
            if (!isWritten)
                return done(false);
            // Inside the engine's handler nothing can be waited for.
            std::thread([=] { done(HandToPrinter(printer, printed)); }).detach();
        });
    }

private:
    // Its last scripts run meanwhile. One of them may be what closed it and wait for us in a dialog.
    static void Dismiss(QWebEngineView* view, Page* page)
    {
        constexpr int FarewellMs = 100;
        QTimer::singleShot(
            FarewellMs, view, [=] { page->IsPrinting() ? Dismiss(view, page) : BuryWidgetAtRest(view); });
    }

    void Prepare()
    {
        if (m_cookies)
            m_cookies->HandOver();
        m_view->show();
    }

    // Both outlive the browser for a moment.
    static void Fail(Page& page, QWebEngineView& view, WebFailure failure)
    {
        if (failure == WebFailure::Crashed)
            page.EndPrint(false);
        view.hide();
        page.Tell([&](auto& client) { client.OnFailed(failure, page.GetProxyFailure()); });
    }

    // A site that has no such page may say so in a page, or send nothing.
    static void TakeRefusal(Page& page, const QUrl& url, std::function<void(WebFailure)> fail)
    {
        page.runJavaScript("!document.body?.innerHTML.trim()", QWebEngineScript::ApplicationWorld,
            [=, &page](const QVariant& isEmpty) {
                if (!isEmpty.isValid() || page.IsBeingLeft()) // it is gone, or soon will be
                    return;
                if (isEmpty.toBool())
                    return fail(WebFailure::Unreachable);
                page.Tell([&](auto& client) { client.OnLoaded(AddressOf(url)); });
            });
    }

    void Listen()
    {
        auto* page = m_page;
        auto fail = [page, view = m_view.data()](WebFailure failure) { Fail(*page, *view, failure); };
        page->SetFailure(fail);
        QObject::connect(page, &Page::renderProcessTerminated, page, [fail] { fail(WebFailure::Crashed); });
        QObject::connect(
            page, &Page::pdfPrintingFinished, page, [page](auto&, bool isDone) { page->EndPrint(isDone); });
        QObject::connect(page, &Page::loadingChanged, page, [page, fail](const QWebEngineLoadingInfo& info) {
            constexpr int Aborted = -3, FirstRefusal = 400; // of the engine; of HTTP
            bool hasFailed = info.status() == QWebEngineLoadingInfo::LoadFailedStatus;
            bool isUnreachable = hasFailed && info.errorCode() < 0 && info.errorCode() != Aborted;
            bool hasArrived = !page->IsBeingLeft();
            if (info.status() == QWebEngineLoadingInfo::LoadStartedStatus || !page->TakeEnd(info.url(), isUnreachable))
                return;
            if (!hasArrived && !isUnreachable)
                page->Tell([](auto& client) { client.OnStayed(); });
            if (isUnreachable && page->TakeOtherWay(info))
                return;
            if (isUnreachable || (hasFailed && !page->GetProxyFailure().IsEmpty()))
                fail(WebFailure::Unreachable);
            else if (hasFailed && info.errorCode() >= FirstRefusal)
                TakeRefusal(*page, info.url(), fail);
            else if (info.status() == QWebEngineLoadingInfo::LoadSucceededStatus || (hasFailed && info.errorCode() > 0))
                page->Tell([&](auto& client) { client.OnLoaded(AddressOf(info.url())); });
        });
        QObject::connect(page, &Page::urlChanged, page, [page](const QUrl& url) {
            if (page->TakeMove())
                page->Tell([&](auto& client) { client.OnLoaded(AddressOf(url)); });
        });
        QObject::connect(page, &Page::titleChanged, page, [page] {
            if (!page->IsBeingLeft())
                page->Tell([&](auto& client) { client.OnTitle(TitleOf(*page)); });
        });
        // The engine knows its own authorities and the user's; all else trusts those of the system.
        QObject::connect(page, &Page::certificateError, page, [](QWebEngineCertificateError error) {
            if (error.isOverridable()
                && QSslCertificate::verify(error.certificateChain(), error.url().host()).isEmpty())
                error.acceptCertificate();
        });
        QObject::connect(page, &Page::linkHovered, page,
            [page](const QString& link) { page->Tell([&](auto& client) { client.OnStatus(FromQt(link)); }); });
        QObject::connect(page, &Page::windowCloseRequested, page, [page] {
            if (!page->IsBeingLeft())
                page->Tell([](auto& client) { client.OnCloseWanted(); });
        });
        QObject::connect(page->profile(), &QWebEngineProfile::downloadRequested, page, [page](auto* request) {
            if (request->page() == page)
                page->TakeFile(*request);
        });
        QObject::connect(page, &Page::newWindowRequested, page, [page](QWebEngineNewWindowRequest& request) {
            if (request.isUserInitiated() && request.requestedUrl().scheme().startsWith("http"))
                page->Tell([&](auto& client) { client.OnNewWindow(AddressOf(request.requestedUrl())); });
        });
    }

    QWidget* GetTarget() const { return m_view->focusProxy() ? m_view->focusProxy() : m_view.data(); }
    void Send(QEvent& event) { QCoreApplication::sendEvent(GetTarget(), &event); }

    // A key that types something comes as its character.
    void HandleKey(const MSG& message)
    {
        auto code = static_cast<char32_t>(message.wParam);
        auto modifiers = GetModifiers();
        if (message.message == WM_CHAR) {
            if ((code < ' ' && code != '\r') || code == 0x7F)
                return;
            QKeyEvent event(QEvent::KeyPress, code == '\r' ? Qt::Key_Return : static_cast<int>(QChar::toUpper(code)),
                modifiers & Qt::ShiftModifier, QString::fromUcs4(&code, 1));
            return Send(event);
        }
        int key = ToQtKey(static_cast<int>(code));
        bool types = (key < Qt::Key_Escape || code == VK_RETURN) && !(modifiers & Qt::ControlModifier);
        if (message.message == WM_KEYDOWN && types)
            return;
        QKeyEvent event(message.message == WM_KEYDOWN ? QEvent::KeyPress : QEvent::KeyRelease, key, modifiers);
        Send(event);
    }

    void HandleMouse(const MSG& message)
    {
        constexpr int ClickGapMs = 10;
        QPointF at(GET_X_LPARAM(message.lParam), GET_Y_LPARAM(message.lParam));
        auto global = m_view->mapToGlobal(at);
        Qt::MouseButtons buttons;
        buttons.setFlag(Qt::LeftButton, message.wParam & MK_LBUTTON);
        buttons.setFlag(Qt::RightButton, message.wParam & MK_RBUTTON);
        if (message.message == WM_MOUSEWHEEL) {
            QWheelEvent event(at, global, {}, { 0, static_cast<short>(HIWORD(message.wParam)) }, buttons,
                GetModifiers() & Qt::ShiftModifier, Qt::NoScrollPhase, false);
            return Send(event);
        }
        bool isMove = message.message == WM_MOUSEMOVE;
        bool isRight = message.message >= WM_RBUTTONDOWN && message.message <= WM_RBUTTONDBLCLK;
        bool isUp = message.message == WM_LBUTTONUP || message.message == WM_RBUTTONUP;
        auto type = isMove ? QEvent::MouseMove : isUp ? QEvent::MouseButtonRelease : QEvent::MouseButtonPress;
        auto button = isMove ? Qt::NoButton : isRight ? Qt::RightButton : Qt::LeftButton;
        QMouseEvent event(type, at, global, button, buttons, GetModifiers(), &GetRelayPointer());
        // The engine counts clicks by their times.
        bool isFirstPress = message.message == WM_LBUTTONDOWN || message.message == WM_RBUTTONDOWN;
        m_time += isFirstPress ? 2 * QApplication::doubleClickInterval() : isMove ? 0 : ClickGapMs;
        event.setTimestamp(m_time);
        Send(event);
    }

    QPointer<QWebEngineView> m_view;
    Page* m_page = nullptr; // the view's
    SharedCookies* m_cookies = nullptr;
    quint64 m_time = 0;
};

}

NativeBrowser* CreateNativeBrowser(DisplayWindow& window, BrowserClient& client, const BrowserOptions& options)
{
    return new QtBrowser(window, client, options);
}
