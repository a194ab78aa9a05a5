/*
 * Logs users in at the broker, changes their passwords and tests their signing certificates. The
 * GxPRequest_ functions wrap their arguments in a request object and hand it out; its Work then
 * talks to the broker over a Wire and fills a Result. A login turns the XML reply into a Session
 * of servers, keys, accounts and certificates, which the service gets only once the request
 * concludes. SignText and GetSigningTime serve the certificate test here as well as the signing of
 * orders.
 */
#include "libs/broker/Request.h"

#include "libs/broker/caplugin.h"
#include "libs/broker/gxactions.h"
#include "libs/broker/Reports.h"
#include "libs/program/Script.h"
#include "platform/net/proxy.h"
#include "platform/res/module.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"
#include "platform/xml/dom.h"

namespace gxp {

namespace {

constexpr auto SigningPlugin = "CaOryx"; // whatever name the broker sends, no other library is loaded
constexpr int UnsafeServer = 8004;
constexpr int NoSigningPlugin = 8005;
constexpr int MissingServer = 8006;

// The node carries no password, so the one typed at login is copied into each account.
AccInfo ReadAccount(const XmlNode& node, const CString& password)
{
    AccInfo account;
    account.kind = node.GetAttributeInt("Kind");
    CopyFixed(account.id, node.GetAttribute("ID"));
    CopyFixed(account.tradeKey, node.GetAttribute("TradeKey"));
    CopyFixed(account.dispId, InUsersWords(node.GetAttribute("DispID")));
    CopyFixed(account.uid, node.GetAttribute("UID"));
    CopyFixed(account.dispUid, InUsersScript(node.GetAttribute("DispUID")));
    CopyFixed(account.password, password);
    CopyFixed(account.creator, node.GetAttribute("Creator"));
    CopyFixed(account.keyPrefix, node.GetAttribute("KeyPrefix"));
    account.signFlag = node.GetAttributeInt("Sign");
    account.canStock = node.GetAttributeInt("Stock");
    account.canFutOpt = node.GetAttributeInt("FutOpt");
    account.canSellFirst = node.GetAttributeInt("SellFirst");
    return account;
}

// A login to one market leaves the user's others as they were.
void KeepOthers(Session& session, const Session& older)
{
    for (auto& account : older.accountIds) {
        if (std::ranges::count(session.accountIds, account) == 0)
            session.accountIds.push_back(account);
    }
    for (auto& certificate : older.certificates) {
        // Compared by type alone: where both sessions have a certificate of one type, the newer
        // login's stays and the older is left out.
        if (std::ranges::count(session.certificates, certificate.type, &GXP_CAINFO::type) == 0)
            session.certificates.push_back(certificate);
    }
}

// The plug-in hasn't started.
void FailToStart(const Wire& wire, const ITSConfig& config, Result& result)
{
    result.Fail(config, GXP_INTERNAL_ERROR);
    // Names the key file that couldn't be read, so that the user can tell this cause from others
    // with the same code.
    if (auto file = wire.GetUnreadKeyFile(); !file.IsEmpty())
        result.message += "\n[" + file + "]";
}

// Work leaves m_session set only when the broker has accepted the login and its servers have
// passed. Conclude then gives the session to the service, while CleanUp deals with one that nobody
// took.
class LoginRequest : public Request<> {
public:
    LoginRequest(ITSObject* service, const GXP_LOGIN_INFO& login)
        : Request(service, Workers::Kind::Login)
        , m_login(login)
    {
    }

private:
    void Work(Wire& wire, Result& result) override
    {
        // No session exists yet, hence the null and the login servers instead of a session's own.
        if (!wire.SpeakFor(nullptr, m_service->GetLoginServers(m_login.proxy)))
            return FailToStart(wire, *m_service->GetConfig(), result);
        // The branch is put in front only where the user didn't type it: branch 12 and account 345
        // give 12-345, while an account typed as 12-345 goes out as it is.
        bool hasBranch = (m_login.kind == GXP_LOGIN_STOCK || m_login.kind == GXP_LOGIN_FUTURES)
            && !m_login.branch.IsEmpty() && m_login.account.Find('-') < 0;
        auto identity = IdentityOf(hasBranch ? m_login.branch + "-" + m_login.account : m_login.account);
        identity.password = m_login.password;
        auto* kind = m_login.kind == GXP_LOGIN_ID ? "0"
            : m_login.kind == GXP_LOGIN_STOCK     ? "1"
            : m_login.kind == GXP_LOGIN_FUTURES   ? "2"
                                                  : "9";
        Reply reply;
        wire.RunPage(reply, "eLogin", { identity }, { kind, m_login.branch, m_login.version, m_login.machine });
        XmlDocument document;
        if (result.Take(reply) && document.LoadText(reply.xml))
            Read(wire, document.SelectNode("/Result/Data/Info/Data"), result);
        result.xml.Empty(); // holds the keys
    }

    void Read(Wire& wire, const XmlNode& data, Result& result)
    {
        // A reply without Code counts as GXP_BROKER_ERROR; only an explicit 0 goes on to the
        // servers and accounts.
        if (int code = data.GetAttributeInt("Code", GXP_BROKER_ERROR)) {
            result.Fail(*m_service->GetConfig(), code);
            // The broker's words replace the text that Fail has just set, which remains where Msg
            // is absent. Fail therefore has to come first.
            result.message = InUsersScript(data.GetAttribute("Msg", result.message));
            result.versions = data.GetXml();
            return;
        }
        auto server = data.GetFirstChild("Server");
        auto session = std::make_shared<Session>();
        // Without overseas addresses of their own, the overseas markets use the domestic ones:
        // query falls back to Stock, orders to StockTrade.
        session->servers = { server.GetAttribute("Stock"), server.GetAttribute("StockTrade"),
            server.GetAttribute("HK", server.GetAttribute("Stock")),
            server.GetAttribute("HKTrade", server.GetAttribute("StockTrade")), m_login.proxy };
        auto& servers = session->servers;
        auto reports = server.GetAttribute("Report");
        // One bad address refuses the whole login, before any of the session is kept. The first in
        // this order is the one named, so a bad Stock that HK has inherited is reported as Stock.
        for (auto& [name, address] : std::initializer_list<std::pair<const char*, CString>> {
                 { "Stock", servers.query }, { "StockTrade", servers.order }, { "HK", servers.overseasQuery },
                 { "HKTrade", servers.overseasOrder }, { "Report", reports } }) {
            if (!IsSafeAddress(address)) {
                result.Fail(*m_service->GetConfig(), address.IsEmpty() ? MissingServer : UnsafeServer);
                result.message += CString(FormatText("\n[Server %s=\"%s\"]", name, address));
                return;
            }
            HttpAddress server;
            if (SplitHttpAddress(address, server))
                FindProxies(server); // now, so that no order waits for it
        }
        // Set only after the address check, so a refused login leaves GxPResult_Login nothing to
        // hand out.
        result.login = ReadLogin(data);
        auto& login = *result.login;
        m_service->TrustPassword(login.uid, m_login.password);
        login.reportAddress = reports;
        session->uid = login.uid;
        session->loginInfo = data.GetAttribute("LoginInfo");
        session->seed = data.GetAttribute("Seed");
        session->checkKey = data.GetAttribute("ChkKey");
        session->certificates = login.certificates;
        for (auto& account : login.accounts)
            session->accountIds.push_back(account.id);
        if (auto older = m_service->FindSession(session->uid))
            KeepOthers(*session, *older);
        m_reports = { m_service->GetTSID(), reports, m_login.proxy, login.uid, login.authKey,
            std::atoll(data.GetAttribute("ReportSeq")) };
        // From here on the login counts as done, even if the dates below can't be had. Set before
        // that query, so that CleanUp finds the session if the user gives up during it.
        m_session = session;

        Reply reply;
        // A request that is no longer busy skips the query; its session is still settled in
        // CleanUp.
        if (IsBusy() && m_service->SpeakFor(wire, session))
            m_service->QueryDates(wire, reply, result.records, *session);
        login.dates.assign(result.records.dates.begin(), result.records.dates.end());
        login.serverTime = m_service->GetServerTime();
    }

    CComPtr<ITSResultLogin> ReadLogin(const XmlNode& data) const
    {
        CComPtr<ITSResultLogin> login(new ITSResultLogin);
        // Falls back in steps: the reply's own UID, then that of its first account, then the
        // account as typed. The certificates below take the result, so it has to be settled before
        // them.
        login->uid = data.GetAttribute("UID", data.GetFirstChild("Account").GetAttribute("UID", m_login.account));
        login->authKey = data.GetAttribute("AuthKey");
        for (auto& node : data.GetChildren("Account"))
            login->accounts.push_back(ReadAccount(node, m_login.password));
        for (auto& node : data.GetChildren("CA"))
            login->certificates.push_back({ node.GetAttributeInt("Kind"), node.GetAttributeInt("Required"), login->uid,
                node.GetAttribute("Plugin"), node.GetAttribute("Signer"), node.GetAttribute("SignerKey"),
                node.GetAttribute("Params"), node.GetAttributeInt("CheckMode") });
        login->extras["MultiUID"] = data.GetAttribute("MultiUID", "0");
        for (auto& node : data.GetChildren("Notice"))
            login->extras[node.GetAttribute("Key")] = InUsersScript(node.GetAttribute("Msg"));
        return login;
    }

    void Conclude(Result&) override
    {
        // The exchange empties m_session, so that a later CleanUp neither renews nor logs out a
        // session the service now holds.
        if (m_session)
            m_service->AddSession(std::exchange(m_session, nullptr), m_reports);
    }

    void CleanUp(Wire& wire) override
    {
        // The user has given the login up meanwhile. Whoever was in already stays, which only this session allows.
        if (m_session && m_service->RenewSession(m_session, m_reports))
            PostNotice({ .tsid = m_service->GetTSID(),
                .uid = m_session->uid,
                .code = GXP_STATE_RECONNECTED,
                .hasFill = true });
        else if (m_session)
            Service::LogOut(wire, m_session);
    }

    GXP_LOGIN_INFO m_login;
    // Empty until Read has accepted the reply, and again after Conclude.
    std::shared_ptr<Session> m_session;
    ReportChannel::Address m_reports;
};

// Until the broker answers, either password may be the valid one. Both are therefore noted as
// possible before the request leaves, and what happens to them depends on whether the answer is a
// success, a refusal or unclear.
class PasswordRequest : public Request<> {
public:
    PasswordRequest(ITSObject* service, const CString& uid, const CString& old, const CString& fresh)
        : Request(service, Workers::Kind::Action)
        , m_uid(uid)
        , m_old(old)
        , m_fresh(fresh)
    {
    }

private:
    void Work(Wire& wire, Result& result) override
    {
        auto session = m_service->FindSession();
        if (!wire.SpeakFor(nullptr, m_service->GetLoginServers(session ? session->servers.proxy : CString())))
            return FailToStart(wire, *m_service->GetConfig(), result);
        auto identity = IdentityOf(m_uid);
        identity.password = m_old;
        Reply reply;
        // The results tell which notes this request added, so that a refusal takes back only those
        // and leaves earlier ones alone.
        bool isOldNew = m_service->AddPossiblePassword(m_uid, m_old);
        bool isNew = m_service->AddPossiblePassword(m_uid, m_fresh);
        m_service->TrustPassword(m_uid, m_fresh);
        wire.RunPage(reply, "eChangePwd", { identity }, { m_old, m_fresh });
        if (result.Take(reply))
            m_service->SetPassword(m_uid, m_fresh);
        else if (reply.outcome == TSRUN_UNCLEAR)
            result.Fail(*m_service->GetConfig(), GXP_UNCLEAR);
        else {
            if (isOldNew)
                m_service->DropPossiblePassword(m_uid, m_old);
            if (isNew)
                m_service->DropPossiblePassword(m_uid, m_fresh);
        }
    }

    CString m_uid;
    CSecret m_old;
    CSecret m_fresh;
};

// Sends a signed text to the broker to see whether the certificate is accepted. Sign has to fill
// m_signature first, or Prepare stops the request.
class SignCheck : public Request<> {
public:
    SignCheck(ITSObject* service, const GXP_CAINFO& certificate, const CString& statement)
        : Request(service, Workers::Kind::List)
        , m_certificate(certificate)
        , m_statement(statement)
    {
    }

    int Sign() override
    {
        auto time = GetSigningTime(*m_service);
        // Signer ABC with statement OK gives ABC, the time and OK, joined by bars; without a
        // statement the second bar is dropped too.
        auto text = m_certificate.signer + "|" + time + (m_statement.IsEmpty() ? "" : "|" + m_statement);
        return SignText(m_certificate, text, time, m_signature, m_signError);
    }

private:
    // Field 0 is the signed text. It holds at least a bar and the time, so it is empty only if
    // signing failed or never ran.
    bool Prepare() override { return !m_signature[0].IsEmpty(); }

    void Work(Wire& wire, Result& result) override
    {
        constexpr int Command = 8;
        if (!m_service->SpeakFor(wire, m_service->FindSession(m_certificate.uid)))
            return result.Fail(*m_service->GetConfig(), GXP_NOT_LOGGED_IN);
        Reply reply;
        wire.Run(reply, oryx::Market::Account, Command, IdentityOf(m_certificate.uid), {}, &m_signature);
        result.Take(reply);
    }

    GXP_CAINFO m_certificate;
    CString m_statement;
    TSCARecord m_signature;
};

}

CString GetSigningTime(const Service& service)
{
    // The broker's clock and not the local one, as 14 digits from year to second.
    return CTime(service.GetServerTime()).Format("%Y%m%d%H%M%S");
}

bool SignText(
    const GXP_CAINFO& certificate, const CString& text, const CString& time, TSCARecord& signature, CString& error)
{
    CComPtr<ICAPlugin> plugin;
    // The name is compared first, so another one fails before any library is loaded. Both causes
    // give the same message, such as Other (8005), with the name the broker sent.
    if (certificate.plugin != SigningPlugin || !GxPGetCAObject(&plugin)) {
        error = FormatText("%s (%d)", certificate.plugin, NoSigningPlugin);
        return false;
    }
    char* signedData = nullptr;
    char* serial = nullptr;
    int isSigned = plugin->Sign(certificate.signer, certificate.signerKey, text, &signedData, &serial);
    // Both buffers belong to the caller. They are taken over before the result is looked at, so
    // that they are freed on failure as well, and only after the record has been filled from them.
    std::unique_ptr<char[]> owners[] = { std::unique_ptr<char[]>(signedData), std::unique_ptr<char[]>(serial) };
    if (int code = 0; !isSigned)
        plugin->GetLastError(error, &code);
    else
        signature = { text, signedData, time, certificate.signer, NumberText(certificate.type), serial, "" };
    return isSigned;
}

}

int GxPGetCAObject(ICAPlugin** plugin)
{
    // Tried once per process; a failed load is remembered too, and later calls return 0.
    static auto* module = LoadLibrary(gxp::SigningPlugin); // stays: its objects may be held anywhere
    auto* make = module ? GetProcAddress<GetCAPluginFunction>(module, "GetCAPlugin") : nullptr;
    CComPtr<ICAPlugin> made;
    // An object that doesn't initialize is released by made, and the caller's pointer is written
    // only on success. Detach then passes the reference on to the caller.
    if (!make || !make(&made) || !made->Initialize())
        return 0;
    *plugin = made.Detach();
    return 1;
}

int GxPRequest_Login(ITSObject* service, ITSRequest** request, const GXP_LOGIN_INFO& login)
{
    return service && !login.account.IsEmpty() && gxp::HandOut(request, new gxp::LoginRequest(service, login));
}

int GxPResult_Login(ITSResult* result, ITSResultLogin** login)
{
    // Null where the login was refused or the result belongs to another kind of request.
    auto* found = result ? static_cast<gxp::Result*>(result)->login.p : nullptr;
    return found && gxp::HandOut(login, found);
}

CString GxPResult_Versions(ITSResult* result)
{
    // Holds the broker's whole answer node when it refused a login with a code.
    return result ? static_cast<gxp::Result*>(result)->versions : CString();
}

void GxPLogout(ITSObject* service, const CString& uid)
{
    if (service)
        static_cast<gxp::Service*>(service)->EndSessions(uid);
}

int GxPRequest_ChangePassword(
    ITSObject* service, ITSRequest** request, const CString& uid, const CString& old, const CString& fresh)
{
    return service && gxp::HandOut(request, new gxp::PasswordRequest(service, uid, old, fresh));
}

int GxPRequest_CASignCheck(
    ITSObject* service, ITSRequest** request, const GXP_CAINFO& certificate, const CString& statement)
{
    return service && gxp::HandOut(request, new gxp::SignCheck(service, certificate, statement));
}
