/*
 * Keeps a login at the broker's trust site in step with the login to the trade service.
 * QueryTrustToken prepares the form and queues the request, and the worker sends it and remembers
 * the server where it succeeded. A logout raises a counter, which voids sign-ins queued or under
 * way, then queues the site's logout and clears the cookies. m_server belongs to the worker until
 * Term has stopped it.
 */
#include "trade/login/OryxTrustWeb.h"

#include "libs/orders/DealMgr.h"
#include "libs/orders/TradeUtility.h"
#include "libs/web/WebRequest.h"
#include "platform/net/cookies.h"
#include "services/LoginState.h"
#include "shell/AppValues.h"
#include "util/ProgramLog.h"
#include "util/TextLists.h"

REGISTER_FEATURE(COryxTrustWeb)

namespace {

enum ViewSetting : int { SignOnServer = 11003, CookieAddress = 11004 };
constexpr auto ConnectPage = "ap/connect", LogoutPage = "amserver/UI/Logout";

// The reply's text is dropped; callers need just the success and the cookies that come with it.
bool Post(const CString& server, const char* page, const CString& body, const CString& cookies = {})
{
    CString reply;
    return CGetHttpContent::HttpsPostData(server, page, body.GetString(), body.GetLength(), reply, cookies) != 0;
}

// For the log: who has them is signed in.
CString HideValues(const CString& cookies)
{
    CString names;
    // "a=1;b=2" is logged as "a=***;b=***;".
    for (auto& cookie : SplitText(cookies, ';'))
        names += cookie.SpanExcluding("=") + "=***;";
    return names;
}

}

bool COryxTrustWeb::Init()
{
    m_worker.Start();
    return true;
}

bool COryxTrustWeb::QueryTrustToken(const CString& loginId, const CString& password)
{
    auto read = [](int setting) {
        auto* view = DealMgr()->GetConfigObject().FindViewSetting(setting);
        return view ? CString(view->text) : CString();
    };
    auto server = read(SignOnServer), cookies = read(CookieAddress);
    if (server.IsEmpty() || cookies.IsEmpty()) {
        WriteProgramLog(LogError, "COryxTrustWeb::QueryTrustToken Domain or cookie isEmpty");
        return false;
    }
    // The scheme is added and trailing slashes are cut, because OnTradeLogout appends a path to
    // this address to look up the cookies.
    m_askedServer = server.Find("://") < 0 ? "https://" + server : server;
    m_askedServer.TrimRight('/');
    m_cookieAddress = cookies;
    auto makeForm = [&](const CString& digest) {
        return CString(FormatText("IDToken1=%s&IDToken2=%s&IDToken3=LZWE_NG", loginId, digest));
    };
    WriteProgramLog(LogInformation, "COryxTrustWeb::QueryTrustToken PostData: %s", makeForm("***"));
    // The count of logouts is taken when queuing, so the task can tell whether one has happened
    // since. Server, cookie address and finished form are copied, and the plain password does not
    // go to the worker.
    m_worker.Push([=, this, logouts = m_logouts.load(), body = makeForm(CUrlReplace::EncryptMD5(password))] {
        if (logouts != m_logouts)
            return;
        if (Post(server, ConnectPage, body)) {
            WriteProgramLog(
                LogInformation, "COryxTrustWeb::QueryTrustToken cookie: %s", HideValues(GetCookies(cookies)));
            m_server = server;
        } else
            WriteProgramLog(LogError, "COryxTrustWeb::QueryTrustToken Hit %s/%s fial", server, ConnectPage);
        // The logout may have cleared the cookies before this answer stored new ones, so they are
        // removed again. Logout empties m_server, which leaves the logout queued meanwhile with
        // nothing to send.
        if (logouts != m_logouts) { // while the site was answering
            Logout({});
            RemoveCookies(cookies);
        }
    });
    return true;
}

void COryxTrustWeb::Logout(const CString& cookies)
{
    // Emptying the member makes a second call do nothing.
    if (auto server = std::exchange(m_server, {}); !server.IsEmpty())
        Post(server, LogoutPage, {}, cookies);
}

void COryxTrustWeb::OnLoginState(int state)
{
    if (state == StateLoggedOut)
        OnTradeLogout();
}

// The site's login ends with that of the trade service.
void COryxTrustWeb::OnTradeLogout()
{
    // Raised before anything else, so that a waiting sign-in finds itself void. The address is
    // then emptied, and a repeated report of the same logout stops at the check below.
    ++m_logouts;
    auto site = std::exchange(m_askedServer, {});
    if (site.IsEmpty())
        return;
    // The store is emptied before the site hears of the logout.
    m_worker.Push([this, cookies = GetCookies(site + "/" + LogoutPage)] { Logout(cookies); });
    for (auto& address : { site, m_cookieAddress }) {
        RemoveCookies(address);
        CString unused;
        AppValues().BuildWebRequestHeaders(address, unused); // the login to the quotes goes on
    }
    UpdateCookieCopies();
}

void COryxTrustWeb::Term()
{
    // The worker must have stopped before this thread touches m_server; what is still signed in is
    // then logged out directly.
    m_worker.Stop(true);
    Logout({});
}
