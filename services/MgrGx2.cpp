/*
 * Holds the trade services and everything that happens to their logins: starting, logging in and
 * out, changing passwords and passing on notices. A service is addressed by its index in
 * m_services, its users through m_accounts by the service's id. Requests go through Await, which
 * leaves the outcome in the m_last fields for the callers to read. Other work may run during such
 * a wait, so callers look the service up by index again afterwards. A login goes from TryLogin to
 * TakeLogin and on to RefreshAccounts, which starts the trade data; LogOut takes it all back.
 */
#include "services/MgrGx2.h"

#include "libs/broker/gxactions.h"
#include "libs/login/QOSProxy.h"
#include "libs/orders/StockMgr2.h"
#include "libs/orders/TradeCenter.h"
#include "libs/program/SingleDBChecker.h"
#include "libs/program/Unasked.h"
#include "libs/quotes/DataService.h"
#include "libs/text/StrUtil.h"
#include "libs/text/Texts.h"
#include "platform/file/ini.h"
#include "platform/net/http.h"
#include "platform/sec/certstore.h"
#include "platform/sys/shell.h"
#include "platform/win/menu.h"
#include "services/accounts/AccountFilter.h"
#include "services/accounts/AccountMgr.h"
#include "services/accounts/LoginNotices.h"
#include "services/accounts/TradeCertificates.h"
#include "services/LoginControl.h"
#include "services/LoginDialogs.h"
#include "services/LoginSetting.h"
#include "services/ManagerCommands.h"
#include "services/MgrMsg.h"
#include "services/MgrQos.h"
#include "services/QocMgr.h"
#include "services/ServiceHost.h"
#include "services/WaitingOrders.h"
#include "util/Config.h"
#include "util/ProgramLog.h"
#include "util/Services.h"

namespace {

// How long Await gives a request before it counts as timed out.
constexpr int PatienceSeconds = 120;

enum Text : UINT {
    NoConfigurationText = 37060,
    UnsafeServerText = 37364,
    NoServerText = 37365,
    UnreadConfigurationText = 37366,
    StartFailedText = 37367,
    ConfigurationRefusedText = 37368,
    TimedOutText = 37063,
    FuturesText = 37498,
    SessionEndedText = 37960,
    PasswordUnclearText = 37965,
    PasswordOutdatedText = 37966,
    FuturesPasswordOutdatedText = 37967,
    FirstPasswordText = 37968,
    ConnectText = 65189,
    DisconnectText = 65190,
};

int GetLotSize(const CString& code)
{
    // Looked up first with the suffix, so "1234" becomes "1234.TW", and then as a trade id. 0
    // tells the caller that neither is known.
    auto symbols = DataService::Get().SharedMarket()->Symbols();
    auto number = symbols->Find((code + ".TW").Std());
    if (number == market::NoSymbol)
        number = symbols->FindTradeId(-1, code.Std());
    return number == market::NoSymbol ? 0 : symbols->At(number).unitShares;
}

int StartTradeLayer()
{
    // The folder is set before GxInitData starts the layer, and only when the site names one.
    if (auto folder = GetSiteSetting("Certificates"); !folder.IsEmpty())
        SetCertificateFolder(folder);
    return GxInitData({ .server = GetSiteSetting("TradeServer"), .getLotSize = GetLotSize });
}

CString InOneLine(CString text)
{
    // For the program log: "a\nb" becomes "a b".
    text.Replace("\n", " ");
    return text;
}

int ShowMessage(const CString& text, CWnd* owner, UINT style)
{
    auto* host = GetServiceHost();
    // Without a host no box can be shown, and the caller goes on as if the user had agreed.
    return host ? host->ShowAppMessage(text, owner, style) : IDYES;
}

// The login form asks only for the branch of a securities account.
CString GetBranch(int loginKind, const ITSConfig& config)
{
    // A futures login takes the configured branch of kind "F". Where there is none it uses the
    // branch of the login setting, as a securities login does. The other kinds get an empty
    // branch.
    auto futures = std::ranges::find(config.branches, CString("F"), &GXP_BRANCH::kind);
    if (loginKind == LoginByFutureAccount && futures != config.branches.end())
        return futures->code;
    return loginKind == LoginByStockAccount || loginKind == LoginByFutureAccount ? GetLoginSetting()->BranchID()
                                                                                 : CString();
}

// A paragraph; nothing when he has read all.
CString DescribeUnreadResults(ITSObject& service, const CString& client)
{
    std::vector<CString> lines;
    // A result names an account but not its user, so the user is found through the service.
    // Results of accounts it doesn't know are left out.
    for (auto& result : DealMgr()->ListUnreadResults()) {
        auto account = service.FindAccount(result.account, result.accountKind);
        if (account && client == account->uid)
            lines.push_back(result.text);
    }
    return lines.empty() ? CString() : "\n\n" + DescribeWaitingOrders(HaveEndedText, lines);
}

void AskTradeWindowsToQuery()
{
    // Posted rather than sent, so the caller goes on at once and the windows query when the
    // message is handled.
    if (GetTradeHub()->GetSafeHwnd())
        GetTradeHub()->PostMessage(WM_TRADE_REQUERY);
    if (auto* center = DealMgr()->GetTradeCenter())
        center->SetQueryData();
}

}

CString DescribeServiceFailures()
{
    CString text;
    for (auto& failure : GxListFailures()) {
        // Each failure gives a line with the service's name and the reason, and the detail, if
        // there is one, in brackets below it. Without failures the text stays empty, which
        // TakeServices relies on.
        auto reason = failure.error == GxNoServer     ? NoServerText
            : failure.error == GxUnsafeServer         ? UnsafeServerText
            : failure.error == GxNoConfiguration      ? UnreadConfigurationText
            : failure.error == GxConfigurationRefused ? ConfigurationRefusedText
                                                      : StartFailedText;
        text += (text.IsEmpty() ? "" : "\n") + failure.service + " " + GetString(reason);
        if (!failure.detail.IsEmpty())
            text += "\n[" + failure.detail + "]";
    }
    return text;
}

BEGIN_MESSAGE_MAP(CMgrGx2, CMgrObj)
ON_MESSAGE(WM_TRADESESSION, OnNotify)
END_MESSAGE_MAP()

CMgrGx2::CMgrGx2()
    : CMgrObj("Gx")
{
}

CMgrGx2::~CMgrGx2() = default;

// ---- Start and end ----

int CMgrGx2::InitPre(int*)
{
    return GxPGetTSCount() > 0 || StartTradeLayer(); // whoever hosts the services may have chosen the broker himself
}

int CMgrGx2::InitPos(CWnd* parent)
{
    if (!CMgrObj::InitPos(parent))
        return 0;
    m_tracker.Init(this);
    m_tracker.SetCancel([](ITSRequest* request) { request->Cancel(); });
    // The program gets a pointer to a member of this object, so TermPre has to take it back.
    Services().Set(&m_accounts);
    TakeServices();
    return 1;
}

void CMgrGx2::RestartServices()
{
    // The keepers go first, for they hold the old service objects. An index taken before the
    // restart may mean another service afterwards, or none.
    m_services.clear();
    StartTradeLayer();
    TakeServices();
}

void CMgrGx2::TakeServices()
{
    for (int i = 0; i < GxPGetTSCount(); ++i) {
        GxTSInfo info;
        CComPtr<ITSObject> service;
        // A service that can't be had is logged and skipped, so its index in m_services may be
        // lower than i: when service 0 fails, service 1 gets index 0.
        if (!GxPGetTSInfo(i, &info) || !GxPGetTSObject(info.id, &service)) {
            WriteProgramLog(LogError, "CMgrGx::InitPos() create CTradeSvcQoc2 fail.");
            continue;
        }
        m_services.push_back({ std::make_unique<CTradeSvcQoc2>(service) });
        m_accounts.AddService(info.id);
        m_accounts.SetServiceName(info.id, info.name);
        QOSAddTS(info.id, info.name);
    }
    if (auto failures = DescribeServiceFailures(); !failures.IsEmpty())
        WriteProgramLog(LogWarning, "Trade service not started: %s", InOneLine(failures));
    // From here on this window is told of notices, which OnNotify then fetches.
    GxSetNotifyWnd(m_hWnd);
}

int CMgrGx2::TermPre()
{
    // Notices are cut off first, so none is announced to this window while the services are taken
    // down.
    GxSetNotifyWnd(nullptr);
    m_tracker.Fini();
    m_services.clear();
    // The cast names the kind of object to clear, which a bare nullptr couldn't.
    Services().Set(static_cast<CTradeSvcAccountVector*>(nullptr));
    return CMgrObj::TermPre();
}

int CMgrGx2::TermPos()
{
    // The trade layer ends only after TermPre has let go of the keepers and their services.
    GxFiniData();
    return CMgrObj::TermPos();
}

// ---- Services ----

CMgrGx2::Service* CMgrGx2::At(int index)
{
    // Null for an index out of range, the -1 of FindTradeServiceIndex included, so the two can be
    // chained. The pointer doesn't outlast a change of m_services, so don't keep it across a wait
    // or a dialog.
    return index >= 0 && index < GetTradeServiceCount() ? &m_services[index] : nullptr;
}

ITSObject* CMgrGx2::GetTSObject(int index) const
{
    return At(index) ? At(index)->keeper->GetTSObject() : nullptr;
}

CString CMgrGx2::GetTSID(int index) const
{
    return At(index) ? At(index)->keeper->TSID() : CString();
}

CString CMgrGx2::GetTradeServiceName(int index) const
{
    return At(index) ? At(index)->keeper->ServiceName() : CString();
}

int CMgrGx2::FindTradeServiceIndex(const CString& id) const
{
    auto found = std::ranges::find_if(m_services, [&](auto& service) { return service.keeper->TSID() == id; });
    return found == m_services.end() ? -1 : static_cast<int>(found - m_services.begin());
}

CString CMgrGx2::GetTradeServiceText(int index, const CString& name) const
{
    // The texts are the extras of the main user's login, put there by TakeLogin and cleared by
    // LogOut. An unknown service or name gives an empty text.
    auto* service = At(index);
    return service && service->texts.contains(name) ? service->texts.at(name) : CString();
}

bool CMgrGx2::GetLoginServer(CString& name, CString& path, int index) const
{
    HttpAddress address;
    // After false, name and path are as the caller left them.
    if (!At(index) || !SplitHttpAddress(GetTSObject(index)->GetConfig()->server, address))
        return false;
    name = address.host;
    path = address.path;
    return true;
}

bool CMgrGx2::NotifyTradeService(const CString& id, int accountKind, const CString& account)
{
    // An empty id marks the holdings of every service and counts as found, even when there are no
    // services. Otherwise the result tells whether the id is known.
    for (auto& service : m_services) {
        if (id.IsEmpty() || id == service.keeper->TSID())
            service.keeper->MarkHoldingsDirty({ .account = account, .accountKind = accountKind });
    }
    return id.IsEmpty() || FindTradeServiceIndex(id) >= 0;
}

bool CMgrGx2::MarkForRefresh(int index, int group, const CString& account)
{
    // Group 4 is marked as GX_ACCOUNT_STOCK; the groups below it are passed on as account kinds. A
    // group outside the range marks nothing, yet the result is still true for a known index.
    constexpr int EmergingGroup = 4;
    if (At(index) && group >= GX_ACCOUNT_STOCK && group <= EmergingGroup)
        At(index)->keeper->MarkHoldingsDirty(
            { .account = account, .accountKind = group == EmergingGroup ? GX_ACCOUNT_STOCK : group });
    return At(index) != nullptr;
}

void CMgrGx2::WakeDateKeepers()
{
    for (auto& service : m_services) {
        service.keeper->GetTSObject()->DoubtServerTime();
        service.keeper->RequestDates();
    }
}

// ---- States ----

int CMgrGx2::GetConnState() const
{
    // The state of the active service, or of the first one when the active one isn't found, since
    // max turns -1 into 0. Higher states are reported as LoggedIn.
    return std::min<int>(TradeConnState(std::max(FindTradeServiceIndex(DealMgr()->GetActServiceTSID()), 0)), LoggedIn);
}

int CMgrGx2::TradeConnState(int index) const
{
    // An unknown index counts as Idle, so callers can test the state without looking for the
    // service first.
    return At(index) ? GetTSObject(index)->GetConnState() : Idle;
}

void CMgrGx2::SetTradeConnState(int index, int state)
{
    if (!At(index)) {
        WriteProgramLog(LogError, "TradeConnState() SetState fail.");
        return;
    }
    // All states from LoggedIn upwards are one here. A service that is already above LoggedIn is
    // therefore not new when LoggedIn is set again, and the steps of a login don't run twice.
    state = std::min<int>(state, LoggedIn);
    bool isNew = std::min<int>(TradeConnState(index), LoggedIn) != state;
    if (isNew)
        DealMgr()->SetTradeConnState(GetTSID(index), state);
    if (isNew && state == LoggedIn)
        StartTrading(index);
    // The quote manager follows the first service alone, and only in trade login mode. It is told
    // even when the state isn't new.
    if (index == 0 && IsTradeLoginMode())
        GetMgrQos()->SetConnState(state);
    // The state is asked again because the steps above may have ended the login.
    if (isNew && state == LoggedIn && TradeConnState(index) >= LoggedIn
        && DealMgr()->GetTradeSetting()->RemindsOfSettlement)
        GetLoginDialogs().ShowLoginAlert(); // last, for it is modal
}

// Only now the user's folder is known for sure.
void CMgrGx2::StartTrading(int index)
{
    // An active service that is connected keeps its place; this one takes over only when there is
    // none or it has dropped.
    if (auto active = DealMgr()->GetActServiceTSID(); active.IsEmpty() || !DealMgr()->IsConnected(active))
        DealMgr()->SetActService(GetTSID(index));
    if (auto* config = Services().GetConfig())
        DealMgr()->LoadSetting(config->GetUserDataFolder());
    RefreshAccounts(index);
}

void CMgrGx2::RefreshAccounts(int index)
{
    // Needed whenever a user comes or goes. The service gets its account list in any state;
    // DealMgr, the keeper and the message references follow only once it is logged in.
    if (!At(index))
        return;
    HandOverAccounts(index);
    if (TradeConnState(index) < LoggedIn)
        return;
    DealMgr()->UpdateAccount(GetTSID(index));
    At(index)->keeper->StartProcTradeData();
    HearAccounts(index, GetTSObject(index)->GetAccounts());
}

// The service gets the accounts of all who are logged in, without the hidden ones. What a user hides while he is logged
// in goes with his logout: orders may wait for it.
void CMgrGx2::HandOverAccounts(int index)
{
    // The id must belong to a known service, for the result of FindByTSID is used without a check.
    auto& users = *m_accounts.FindByTSID(GetTSID(index));
    auto nameOf
        = [](const AccInfo& account) { return std::tuple(CString(account.uid), CString(account.id), account.kind); };
    // What the service holds now decides about hidden accounts. If A is in its list and B isn't,
    // and both are hidden, A stays and B is left out. Accounts are compared by user, id and kind
    // together, so the same id under another kind is another account. Without a store nothing
    // counts as hidden.
    std::vector<AccInfo> accounts, before = GetTSObject(index)->GetAccounts();
    for (int i = 0; i < users.GetUserCount(); ++i) {
        auto* user = users.GetUserAt(i);
        auto* stored = GetAccountMgr() ? GetAccountMgr()->FindUIDItem(user->GetUID()) : nullptr;
        std::ranges::copy_if(user->GetAccounts(), std::back_inserter(accounts), [&](auto& account) {
            return !stored || !stored->IsAccountHidden(account.id, account.kind)
                || std::ranges::count(before, nameOf(account), nameOf) > 0;
        });
    }
    GetTSObject(index)->SetAccounts(accounts);
}

void CMgrGx2::HearAccounts(int index, const std::vector<AccInfo>& accounts)
{
    auto id = GetTSID(index);
    // New references are added before the old ones are removed, so an account in both lists is
    // never without one. From A, B to B, C, the count of B goes from 1 to 2 and back to 1. An
    // empty list only releases, which LogOut uses.
    auto before = std::exchange(At(index)->heardAccounts, {});
    for (auto& account : accounts) {
        At(index)->heardAccounts.emplace_back(account.id);
        GetMgrMsg()->AddRef(id, account.id);
    }
    for (auto& account : before)
        GetMgrMsg()->RemoveRef(id, account);
}

// ---- Logging in ----

void CMgrGx2::ClearLastError()
{
    // m_lastUid isn't touched: it tells of the last login, not of an error.
    m_lastErrorMsg.Empty();
    m_lastCodeText.Empty();
    m_lastErrorCode = m_lastLoginResult = 0;
}

// Only the broker's own codes are more than the number of the failure.
bool CMgrGx2::WasRefused() const
{
    // Code 12 with the text "12" gives false, for the text is only the number again; code 12 with
    // the text "A12" gives true.
    return m_lastErrorCode > GXP_OK && m_lastCodeText != FormatText("%d", m_lastErrorCode);
}

// Null after a failure, which is then the last error.
CComPtr<ITSResult> CMgrGx2::Await(ITSRequest* request)
{
    ClearLastError();
    // Only one request waits at a time. A second one is turned down without being called, and the
    // first writes its own outcome over this one when it ends.
    if (m_tracker.IsWaiting()) {
        m_lastErrorCode = AlreadyWaiting;
        return {};
    }
    // Starting as Cancelled lets a null request, or one whose Call fails, end as LoginAborted
    // without any wait.
    int status = CRequestTracker::Cancelled;
    CComPtr<ITSResult> result;
    if (request && request->Call(m_tracker.GetNotifyParam()) >= 0)
        m_tracker.Wait(request, PatienceSeconds, status);
    // Only a timeout has a code of its own. Whatever else leaves no result counts as aborted, an
    // answer without a result included. The code text stays empty in both cases.
    if (status != CRequestTracker::Answered || !request->GetResult(&result)) {
        bool isLate = status == CRequestTracker::TimedOut;
        m_lastErrorCode = isLate ? LoginTimedOut : LoginAborted;
        m_lastErrorMsg = GetString(isLate ? TimedOutText : texts::LoginAborted);
        return {};
    }
    // After a refusal the caller gets null but can read the broker's code and words here. The
    // result itself can still be had from the request, as TryLogin does.
    m_lastErrorCode = result->GetResultCode();
    m_lastErrorMsg = result->GetMsgText();
    m_lastCodeText = result->GetCodeText();
    return m_lastErrorCode == GXP_OK ? result : CComPtr<ITSResult>();
}

bool CMgrGx2::HandleConn(int index)
{
    // The index must be valid, for the branch comes from that service's configuration. For a login
    // by person id the serial is put behind the id, so "X" and "2" give "X2". A futures account
    // uses its own password, the other kinds the trade password.
    auto* setting = GetLoginSetting();
    int kind = setting->GetLoginKind();
    return LogIn(index,
        { .kind = static_cast<GXP_LOGINKIND>(kind),
            .branch = GetBranch(kind, *GetTSObject(index)->GetConfig()),
            .account
            = setting->GetAccountText(kind) + (kind == LoginByPersonId ? setting->Trade.LoginSerial : CString()),
            .password = kind == LoginByFutureAccount ? setting->FuturePassword() : setting->TradePassword() });
}

bool CMgrGx2::HandleConnUID(const CString& id, const CString& uid, const CString& password)
{
    return LogIn(FindTradeServiceIndex(id), { .account = uid, .password = password });
}

bool CMgrGx2::LogIn(int index, GXP_LOGIN_INFO login)
{
    // The login is a copy, so these additions don't reach the caller's one but do hold for both
    // attempts below.
    login.version = Services().GetQocMgr()->GetStart().version;
    // Without a network adapter the machine stays as the caller gave it.
    if (auto adapters = GetNetworkAdapters(); !adapters.empty())
        login.machine = adapters.front().macAddress;
    login.proxy = GetLoginSetting()->GetNetConfig().GetOwnProxy();

    auto* service = GetTSObject(index);
    // Read once for both attempts: a logout while the password dialog is open has to stop the
    // second one too.
    int serial = service ? service->GetLoginSerial() : 0;
    if (TryLogin(index, login, serial))
        return true;
    // Branch "12" and account "345" make the id "12-345"; without a branch the account is the id.
    CString uid = login.branch.IsEmpty() ? login.account : login.branch + "-" + login.account;
    // Only the demand for a new password leads to a second attempt, and only after the dialog has
    // ended with OK. Any other refusal is final.
    return m_lastCodeText == GXP_CODE_CHANGE_PASSWORD
        && GetLoginDialogs().RunChangeTradePassword(index, uid, true, login.password) == IDOK
        && TryLogin(index, login, serial);
}

// `serial`: of the service when it began. A logout since then holds for this login as well.
bool CMgrGx2::TryLogin(int index, const GXP_LOGIN_INFO& login, int serial)
{
    // These references keep the service and the request alive through the wait, even when
    // m_services is changed meanwhile.
    CComPtr<ITSObject> service(GetTSObject(index));
    CComPtr<ITSRequest> request;
    GxPRequest_Login(service, &request, login);
    // At is asked after Await, since the service may have gone during the wait.
    bool isAccepted = Await(request) && At(index);
    // The broker has agreed, but a logout has come in between. The login is made an aborted one,
    // and the session it opened is dealt with below.
    if (isAccepted && service->GetLoginSerial() != serial) {
        isAccepted = false;
        m_lastErrorCode = LoginAborted;
        m_lastErrorMsg = GetString(texts::LoginAborted);
    }
    // DoTradeConnect looks here for GXP_UPDATE_FIRST. Negative codes become 0.
    m_lastLoginResult = std::max(m_lastErrorCode, 0);
    if (!isAccepted)
        WriteProgramLog(LogWarning, "Trade login failed: %s %s", m_lastCodeText, InOneLine(m_lastErrorMsg));
    CComPtr<ITSResult> result;
    CComPtr<ITSResultLogin> answer;
    // Taken from the request again because Await returns nothing after a refusal, while the
    // versions, and the session of an aborted login, still have to be handled.
    if (!request || !request->GetResult(&result))
        return false;
    if (m_lastLoginResult == GXP_UPDATE_FIRST)
        TellHost(&IUpdateHost::CheckAddOnVersionsXml, GxPResult_Versions(result));
    if (!GxPResult_Login(result, &answer))
        return false;
    auto* users = m_accounts.FindByTSID(GetTSID(index));
    // A session that the broker has opened must not be left without an owner. It is taken over,
    // given to a user who is already in, or closed at once.
    if (isAccepted)
        TakeLogin(index, *answer);
    else if (users && users->IsLoggedIn(answer->uid)) { // he stays in, by the new session
        users->SetAuthKey(answer->uid, answer->authKey);
        AskTradeWindowsToQuery();
    } else
        GxPLogout(service, answer->uid); // the user gave up just as the broker agreed
    return isAccepted;
}

void CMgrGx2::TakeLogin(int index, const ITSResultLogin& login)
{
    auto& users = *m_accounts.FindByTSID(GetTSID(index));
    // Asked before anybody is added. The first user becomes the main one, whose login also decides
    // the texts, the id file and the message channel of the service.
    bool isFirst = users.GetUserCount() == 0;
    if (isFirst)
        users.UID(login.uid);
    for (auto& account : login.accounts) // a login to futures may bring nothing else, and the others stay
        users.AddAccount(&account);
    users.AddUser(login.uid, login.uid); // when it has no accounts
    users.SetAuthKey(login.uid, login.authKey);
    for (auto& certificate : login.certificates)
        users.AddCAInfo(login.uid, certificate);
    users.SetLoggedIn(login.uid, 1);
    // After an unclear change ChangePwd leaves a list of possible passwords. A login that worked
    // with one of them settles the matter: the list is taken out, and its entries give way to the
    // one that worked. With P1 and P2 possible, a login by P2 replaces P1.
    if (auto* first = login.accounts.empty() ? nullptr : &login.accounts.front();
        first && MayBePassword(index, login.uid, first->password)) {
        auto possible = At(index)->possiblePasswords.extract(login.uid);
        users.ReplacePassword(login.uid, possible.mapped(), first->password); // also where this login brought nothing
    }
    m_lastUid = login.uid;
    // Noted until RequireFirstPasswords asks this user for a password of his own.
    if (auto mark = login.extras.find("FirstLogin"); mark != login.extras.end() && mark->second == "Y")
        At(index)->firstLogins.push_back(login.uid);

    // A further user must not change what holds for the whole service.
    if (login.uid == users.UID()) {
        At(index)->texts = login.extras;
        At(index)->texts[""] = login.uid;
        // atoi makes 0 of a missing text, so without an entry "MultiUID" the value is 0.
        users.SetMultiUID(std::atoi(GetTradeServiceText(index, "MultiUID")));
        users.ExchangeUIDFile(TRUE);
        HttpAddress reports;
        SplitHttpAddress(login.reportAddress, reports);
        GetMgrMsg()->OpenChannel(
            GetTSID(index), { GetTradeServiceName(index), reports.host, reports.host, reports.port });
    }
    // The store is loaded with the first user and emptied by LogOut. A further user without an
    // entry gets none here, as LoginFurtherUID adds it after his login.
    if (auto* store = GetAccountMgr()) {
        if (isFirst)
            store->Load(GetSettingsFolder() + "\\Data");
        // The main password is typed at each login, so the file has no need of it.
        if (auto* item = login.uid == users.UID() ? store->AddUIDItem(login.uid, "") : store->FindUIDItem(login.uid))
            item->RenewAccounts(users.FindAccount(login.uid)->GetAccounts());
    }
    // After the store is loaded, because that is where hidden accounts are looked up.
    HandOverAccounts(index);
}

bool CMgrGx2::DoTradeConnect(int index, bool isSilent)
{
    ClearLastError();
    if (!At(index)) {
        m_lastErrorMsg = (GetString(NoConfigurationText) + "\n" + DescribeServiceFailures()).Trim();
        if (!isSilent)
            ShowMessage(m_lastErrorMsg, nullptr, MB_ICONWARNING);
        return false;
    }
    // False means that nothing was started here. It is also the answer when the service is logged
    // in already.
    if (TradeConnState(index) != Idle || GetLoginDialogs().IsLoginDialogOpen(true))
        return false;
    GetLoginSetting()->RecallTrade();
    // A silent login works from the recalled setting and sets the states itself, going back to
    // Idle after a failure. Otherwise the dialog runs the login, provided that CSingleDBChecker
    // agrees.
    if (isSilent) {
        SetTradeConnState(index, LoggingIn);
        SetTradeConnState(index, HandleConn(index) ? LoggedIn : Idle);
    } else if (CSingleDBChecker checker; checker.Check(this)) {
        GetLoginDialogs().RunTradeLogin(index, GetTSObject(index)->GetConfig());
    }
    // The prompt shows the broker's own message, and only if no login has come about.
    if (m_lastLoginResult == GXP_UPDATE_FIRST && TradeConnState(index) == Idle)
        TellHost(&IUpdateHost::ShowForceVersionPrompt, m_lastErrorMsg);
    // The service's state decides, since what the dialog returns isn't looked at.
    return TradeConnState(index) >= LoggedIn;
}

bool CMgrGx2::SwitchTradeLogin(int index, bool on, bool isSilent)
{
    if (!on) {
        // The question is put only when there is a login to lose. LogOut runs for an Idle service
        // too, since it also ends a wait that is under way.
        if (TradeConnState(index) != Idle && !isSilent && !ConfirmLogout(texts::AskLogout, GetTSID(index)))
            return false;
        LogOut(index);
        return true;
    }
    bool isLoggedIn = DoTradeConnect(index, isSilent);
    CDealMgr::bDelayQuery = 0; // the dialog sets it; also after a cancelled login the views ask again
    if (isLoggedIn)
        AskTradeWindowsToQuery(); // for what the user looks at, before the data of all accounts
    if (isLoggedIn && !GetLoginSetting()->IsTestAccount)
        GetLoginDialogs().RunLoginIDUpdate("");
    // Reached after a failed login as well, so the quote manager learns in both cases that the
    // dialog is over.
    GetMgrQos()->EndLoginDialog();
    return isLoggedIn;
}

// A password that the broker has sent is changed before the first trade. False: the main user id keeps its one.
bool CMgrGx2::RequireFirstPasswords(int index)
{
    // The list is emptied before the first question, so nobody is asked twice, and the loop keeps
    // its own copy whatever the dialogs do to the service. The index must be valid.
    for (auto& uid : std::exchange(At(index)->firstLogins, {})) {
        if (AskForNewPassword(index, uid, true))
            continue;
        ShowMessage(FormatText(GetString(FirstPasswordText), uid), nullptr, MB_ICONWARNING);
        // A further user can be logged out alone, and his stored entry goes with him. For the main
        // user the method stops and leaves the decision to its caller.
        if (uid == GetTradeServiceText(index))
            return false;
        LogOutUID(GetTSID(index), uid);
        if (auto* store = GetAccountMgr())
            store->DelUIDItem(uid);
    }
    return true;
}

void CMgrGx2::CheckAccounts(int index)
{
    // When either step returns false the login is taken back. In trade login mode Logout comes
    // first, and the service itself is logged out in either mode.
    if (!At(index) || (RequireFirstPasswords(index) && ShowLoginNotices(*this, index)))
        return;
    if (IsTradeLoginMode())
        Logout(1);
    LogOut(index);
}

void CMgrGx2::SetupCA(int index, const CString& uid)
{
    // One certificate that requires the check is enough; without certificates there is none. The
    // notice about expiry is called for either way.
    if (std::ranges::any_of(ListTradeCertificates(uid), IsCheckRequired))
        GetLoginDialogs().RunSignCheck(index, uid);
    NotifyCertificateExpiry(uid);
}

// ---- While logged in ----

bool CMgrGx2::LoginTradeService(const CString& id, const GXP_LOGIN_INFO& login)
{
    // For logins on top of an existing one. An unknown id becomes -1, which counts as Idle and is
    // turned down here.
    int index = FindTradeServiceIndex(id);
    if (TradeConnState(index) < LoggedIn || !LogIn(index, login))
        return false;
    // Copied, since another login during the dialogs below would change m_lastUid.
    auto uid = m_lastUid;
    auto& users = *m_accounts.FindByTSID(id);
    BeginAccountFilter();
    // A reference into the user list. It must not be used after RequireFirstPasswords, which may
    // remove the user.
    auto& accounts = users.FindAccount(uid)->GetAccounts();
    for (auto& account : accounts)
        AddAccountFilter(account.id);
    auto* stored = GetAccountMgr() ? GetAccountMgr()->FindUIDItem(uid) : nullptr;
    // The main user's password isn't kept in the store, and a futures login may have a password of
    // its own, so neither touches the entry.
    if (stored && uid != users.UID() && login.kind == GXP_LOGIN_ID && !accounts.empty()) {
        stored->SetPassword(accounts.front().password); // it may have been outdated
        GetAccountMgr()->Save();
    }
    users.SaveUIDFile(); // a killed program has no logout that would
    RequireFirstPasswords(index);
    // The filter and the store are ready by now, and users who refused a new password are gone, so
    // the service gets the final list.
    RefreshAccounts(index);
    AskTradeWindowsToQuery();
    SetupCA(index, uid);
    // The broker's consent isn't enough for true: RequireFirstPasswords may have logged him out
    // again.
    return users.IsLoggedIn(uid);
}

bool CMgrGx2::LoginFurtherUID(const CString& id, const CString& uid, const CString& password)
{
    if (!LoginTradeService(id, { .account = uid, .password = password }))
        return false;
    auto* users = m_accounts.FindByTSID(id);
    // m_lastUid comes from the broker's answer and is the id that the user list goes by; the one
    // passed in is what was typed.
    auto* user = users->FindAccount(m_lastUid);
    if (auto* store = GetAccountMgr(); store && user && m_lastUid != users->UID()) {
        // The password may have been changed during the login, so the one in force is read back
        // from the accounts. A user without accounts has none there, and the given one is stored.
        auto current = user->GetAccounts().empty() ? password : GetPassword(FindTradeServiceIndex(id), m_lastUid);
        store->AddUIDItem(m_lastUid, current)->RenewAccounts(user->GetAccounts());
    }
    return true;
}

bool CMgrGx2::SetUIDLogin(
    const CString& id, const CString& uid, const CString& password, CWnd* owner, GXP_LOGINKIND kind)
{
    if (FindTradeServiceIndex(id) < 0 || uid.IsEmpty())
        return false;
    // A given password is tried once, without a question.
    if (!password.IsEmpty())
        return LoginTradeService(id, { .kind = kind, .account = uid, .password = password });
    auto name = kind == GXP_LOGIN_FUTURES ? uid + " " + GetString(FuturesText) : uid;
    // Ends with a login, a cancelled dialog or a failure other than a wrong password. The text is
    // emptied after each round, so a wrong password isn't offered again.
    for (CString typed; GetLoginDialogs().RunPassword(name, typed) == IDOK; typed.Empty()) {
        if (LoginTradeService(id, { .kind = kind, .account = uid, .password = typed }))
            return true;
        if (!WasLoginWrong()) // a locked id would stay locked longer
            break;
        ShowMessage(m_lastErrorMsg, owner, MB_ICONWARNING);
    }
    return false;
}

bool CMgrGx2::LogOutUID(const CString& id, const CString& uid)
{
    int index = FindTradeServiceIndex(id);
    if (index < 0 || uid.IsEmpty())
        return false;
    // The box goes first, so it can't be answered for a user who has left. Its handle is null
    // while RenewPassword is at work, and DestroyWindow then just fails.
    if (auto box = At(index)->passwordBoxes.extract(uid))
        ::DestroyWindow(box.mapped());
    GxPLogout(GetTSObject(index), uid);
    auto& users = *m_accounts.FindByTSID(id);
    users.SetLoggedIn(uid, 0);
    users.RemoveUser(uid, FALSE);
    // After the removal, so that the service gets the list without him.
    RefreshAccounts(index);
    return true;
}

CString CMgrGx2::GetPassword(int index, const CString& uid)
{
    // The user's accounts come first, for ReplacePassword and logins keep them current. Without
    // accounts, the main user and an unknown one get the password of the login setting, a further
    // user the one in the store, or an empty one if he has no entry.
    auto* users = m_accounts.FindByTSID(GetTSID(index));
    auto* user = users ? users->FindAccount(uid) : nullptr;
    if (user && !user->GetAccounts().empty())
        return user->GetAccounts().front().password;
    if (!user || uid == users->UID())
        return GetLoginSetting()->TradePassword();
    auto* stored = GetAccountMgr() ? GetAccountMgr()->FindUIDItem(uid) : nullptr;
    return stored ? stored->GetPassword() : CString();
}

bool CMgrGx2::AskForNewPassword(int index, const CString& uid, bool isFirstLogin)
{
    auto password = GetPassword(index, uid);
    return GetLoginDialogs().RunChangeTradePassword(index, uid, isFirstLogin, password) == IDOK;
}

bool CMgrGx2::MayBePassword(int index, const CString& uid, const CString& password) const
{
    // True only between an unclear change and the login, change or logout that clears the list.
    auto* service = At(index);
    return service && service->possiblePasswords.contains(uid)
        && std::ranges::count(service->possiblePasswords.at(uid), password) > 0;
}

void CMgrGx2::AskForPasswordInForce(int index, const CString& uid, const CSecret& outdated)
{
    auto* user = m_accounts.FindByTSID(GetTSID(index))->FindAccount(uid);
    // One box at a time for each user, however many refusals come in. His entry stays from the
    // showing of the box until RenewPassword or a logout removes it.
    if (!user || !user->IsLoggedIn() || At(index)->passwordBoxes.contains(uid))
        return;
    // Futures may have a login, and so a password, of their own.
    bool isOfFutures = GetPassword(index, uid) != outdated
        && std::ranges::any_of(user->GetAccounts(),
            [&](auto& account) { return account.kind == GX_ACCOUNT_FUTOPT && outdated == account.password; });
    // Futures are meant when the refused password isn't the user's general one but belongs to one
    // of his futures accounts. With P1 in general and P2 for futures, a refused P2 asks for the
    // futures login and a refused P1 for the ordinary one.
    auto kind = isOfFutures ? GXP_LOGIN_FUTURES : GXP_LOGIN_ID;
    // The answer comes later, so the values are captured as copies and the manager is looked up
    // again by then.
    auto onAnswer = [=](int button) {
        if (auto* manager = GetMgrGx2())
            manager->RenewPassword(index, uid, outdated, kind, button == IDOK);
    };
    auto text = GetString(isOfFutures ? FuturesPasswordOutdatedText : PasswordOutdatedText);
    At(index)->passwordBoxes[uid]
        = ShowUnasked(nullptr, FormatText(text, user->GetDispUID()), MB_OKCANCEL | MB_ICONWARNING, onAnswer);
}

void CMgrGx2::RenewPassword(int index, const CString& uid, const CSecret& outdated, GXP_LOGINKIND kind, bool isAgreed)
{
    if (!At(index))
        return;
    At(index)->passwordBoxes[uid] = nullptr; // no other one comes while he types
    auto& users = *m_accounts.FindByTSID(GetTSID(index));
    CSecret before = GetPassword(index, uid); // a market's own one isn't replaced by it
    // The new password replaces the old one everywhere only if the refused one was the user's
    // general password, or if none is known. Otherwise it belonged to one market, and the general
    // one stays.
    bool isOfAll = kind == GXP_LOGIN_ID && (before.IsEmpty() || before == outdated);
    ClearLastError(); // he may cancel
    bool isRenewed = isAgreed && users.IsLoggedIn(uid) && SetUIDLogin(GetTSID(index), uid, "", nullptr, kind);
    if (isRenewed)
        ClearAccountFilter(); // it has brought no new accounts
    // GetPassword is asked again here and gives the password that the login has just brought.
    if (isRenewed && isOfAll)
        ReplacePassword(index, uid, uid == users.UID(), { outdated }, GetPassword(index, uid));
    else if (isRenewed && kind == GXP_LOGIN_FUTURES && uid == users.UID())
        GetLoginSetting()->ReplaceTradePassword(outdated, users.FindAccount(uid)->GetFuturesPassword());
    // Of a wrong password he has been told.
    bool hasFailed = !isRenewed && m_lastErrorCode != GXP_OK && m_lastErrorCode != LoginAborted && !WasLoginWrong();
    // Failures such as a timeout are shown here and followed by a new question below. GXP_OK and
    // LoginAborted, as after a cancel, end the matter without a word.
    if (hasFailed)
        ShowMessage(m_lastErrorMsg.IsEmpty() ? GetString(texts::LoginFailed) : m_lastErrorMsg, nullptr, MB_ICONWARNING);
    // The service may have gone while the dialogs were open.
    if (!At(index))
        return;
    // Erased before asking again, because AskForPasswordInForce shows nothing while the user has
    // an entry.
    At(index)->passwordBoxes.erase(uid);
    if (hasFailed)
        AskForPasswordInForce(index, uid, outdated);
}

bool CMgrGx2::ChangePwd(int index, const CString& password, const char* old, const CString& uid)
{
    if (!At(index))
        return false;
    // Before anybody is logged in it is the main login that the broker has stopped.
    auto& users = *m_accounts.FindByTSID(GetTSID(index));
    bool isMain = uid == users.UID() || !users.IsLoggedIn(users.UID());
    // After a change without an answer: what is refused isn't in force, and where only the new one is left, it is.
    bool mayBeDone = MayBePassword(index, uid, password);
    // Collects each password that may be in force, without duplicates: first the given or
    // remembered one, then those left from an earlier unclear change.
    std::vector<CSecret> possible { old ? CString(old) : GetPassword(index, uid) };
    for (auto& other : At(index)->possiblePasswords[uid]) {
        if (std::ranges::count(possible, other) == 0)
            possible.push_back(other);
    }
    // The wanted password goes to the end and the others keep their order: P2, P1, P3 with P2
    // wanted becomes P1, P3, P2.
    std::ranges::stable_partition(possible, [&](auto& one) { return one != password; });
    // The full list is kept, since the loop drops what the broker refuses.
    auto before = possible;
    // Each round offers the front entry as the old password. A wrong one is dropped as long as
    // another is left. After an earlier unclear change the wanted one may reach the front, which
    // means that the others were refused and it is in force already: with P1 and P2 possible and
    // P2 wanted, a refused P1 ends the loop as a success without another request.
    while (!mayBeDone || possible.front() != password) {
        CComPtr<ITSRequest> request;
        GxPRequest_ChangePassword(GetTSObject(index), &request, uid, possible.front(), password);
        bool isChanged = Await(request);
        if (!At(index))
            return false;
        if (isChanged)
            break;
        if (WasLoginWrong() && possible.size() > 1) {
            possible.erase(possible.begin());
            continue;
        }
        // Without a clear answer the change may or may not have taken place. The new password
        // therefore joins the possible ones, and the next change or login finds out which one
        // holds.
        if (m_lastErrorCode == GXP_UNCLEAR || m_lastErrorCode == LoginTimedOut || m_lastErrorCode == LoginAborted) {
            m_lastErrorMsg = GetString(PasswordUnclearText);
            ReplacePassword(index, uid, isMain, before, "");
            if (std::ranges::count(possible, password) == 0)
                possible.push_back(password);
            // Nothing is kept for an Idle service: LogOut clears this list, and an entry made
            // after it would outlive the logout.
            if (TradeConnState(index) != Idle)
                At(index)->possiblePasswords[uid] = possible;
        }
        return false;
    }
    At(index)->possiblePasswords.erase(uid);
    // The full list is passed, so refused passwords that are still remembered somewhere are
    // replaced as well.
    ReplacePassword(index, uid, isMain, before, password);
    return true;
}

// Wherever one of the old ones is remembered for this user. An empty one: nothing is sent by itself any more.
void CMgrGx2::ReplacePassword(
    int index, const CString& uid, bool isMain, const std::vector<CSecret>& old, const CString& fresh)
{
    // The user list comes first, because HandOverAccounts builds the service's accounts from it,
    // and DealMgr follows once the service has them.
    m_accounts.FindByTSID(GetTSID(index))->ReplacePassword(uid, old, fresh);
    HandOverAccounts(index);
    DealMgr()->UpdateAccount(GetTSID(index));
    if (isMain) {
        auto& setting = *GetLoginSetting();
        for (auto& one : old)
            setting.ReplaceTradePassword(one, fresh);
        setting.TradePassword(fresh);
        setting.Trade.LoadSave(false);
        if (TradeConnState(index) == Idle) // a logout has come meanwhile
            setting.Trade.ForgetPasswords();
    } else if (auto* stored = GetAccountMgr() ? GetAccountMgr()->FindUIDItem(uid) : nullptr) {
        // Only a further user gets here, for the store keeps no password of the main one.
        stored->ForgetPassword();
        stored->SetPassword(fresh);
        GetAccountMgr()->Save();
    }
}

bool CMgrGx2::SignCheck(ITSObject* service, const GXP_CAINFO& certificate)
{
    // Making the request, signing it and the broker's check can each fail, with a message of their
    // own. In the last case Await's message is put into a longer text, and it is copied first
    // because Format writes to the same string that it reads.
    CComPtr<ITSRequest> request;
    if (!GxPRequest_CASignCheck(service, &request, certificate))
        m_lastErrorMsg = GetString(texts::NoSignRequest);
    else if (!request->Sign())
        m_lastErrorMsg = GetString(texts::NoSignature) + " " + request->GetSignError();
    else if (Await(request))
        return true;
    else
        m_lastErrorMsg.Format(texts::SignCheckFailed, CString(m_lastErrorMsg));
    return false;
}

// ---- Logging out ----

void CMgrGx2::LogOut(int index)
{
    auto* service = At(index);
    if (!service)
        return;
    // Ends a wait that is under way, so its Await returns with LoginAborted.
    m_tracker.Abort(CRequestTracker::Cancelled);
    service->keeper->StopProcTradeData();
    // An empty list releases the references of all accounts, before the channel they belong to is
    // closed.
    HearAccounts(index, {});
    GetLoginDialogs().OnTradeLogout();
    GetMgrMsg()->CloseChannel(GetTSID(index));
    GxPLogout(GetTSObject(index));
    auto& users = *m_accounts.FindByTSID(GetTSID(index));
    // Without users there is nothing to save. Connect logs service 0 out twice in a row, and the
    // second time the store is already empty, so saving it then could wipe the stored entries.
    if (auto* store = GetAccountMgr(); store && users.GetUserCount() > 0) {
        store->Save();
        store->Clear(); // it has passwords
    }
    // Before ClearUsers, since the file is written from the users.
    users.ExchangeUIDFile(FALSE);
    users.ClearUsers(TRUE);
    service->texts.clear();
    service->firstLogins.clear();
    service->possiblePasswords.clear();
    // The map is emptied before the first box goes, so whatever that sets off finds no entries.
    for (auto& [uid, box] : std::exchange(service->passwordBoxes, {}))
        ::DestroyWindow(box);
    ClearAccountFilter();
    // A LogOut without a login leaves the passwords of the setting alone. After a real one they go
    // before the new state is told to others.
    if (TradeConnState(index) != Idle) {
        GetLoginSetting()->Trade.ForgetPasswords();
        GetLoginSetting()->LaunchedBy = {};
        SetTradeConnState(index, Idle);
    }
}

void CMgrGx2::LogoutAll()
{
    for (int i = 0; i < GetTradeServiceCount(); ++i)
        LogOut(i);
}

int CMgrGx2::Connect(int on, int reason)
{
    if (on)
        return SwitchTradeLogin(0, true, false);
    // A reason other than 0 logs out without a question. If the user declines, nothing has changed
    // and the result is 0; otherwise the services go before the quote connection does.
    if (!SwitchTradeLogin(0, false, reason != 0))
        return 0;
    LogoutAll();
    return GetMgrQos()->Connect(0, 1);
}

// Tells the user that he can no longer trade.
void CMgrGx2::OnSessionEnded(int index, const CString& uid)
{
    auto* users = m_accounts.FindByTSID(GetTSID(index));
    // A user who has left already gets no warning, so a second notice about the same session
    // passes unseen.
    if (!users || !users->IsLoggedIn(uid))
        return;
    CString text;
    auto now = CTime(GetTSObject(index)->GetServerTime()).Format("%H:%M"); // he may read it after his next login
    text.Format(SessionEndedText, now, users->FindAccount(uid)->GetDispUID());
    if (uid != users->UID()) // their boxes go with him, and the user stays
        text += DescribeUnreadResults(*GetTSObject(index), uid);
    TellHost(&INoticeHost::ShowWarning, text); // before what else ends with the session
    // A further user goes alone. The end of the main user's session ends the service's login or,
    // in trade login mode, goes through Logout.
    if (uid != users->UID())
        LogOutUID(GetTSID(index), uid);
    else if (IsTradeLoginMode())
        Logout(1);
    else
        LogOut(index);
}

void CMgrGx2::OnPasswordRefused(int index, const GXP_NOTIFY& notice)
{
    // The password that the service holds for this account is taken as the outdated one. An
    // account that it doesn't know is passed over.
    if (auto account = GetTSObject(index)->FindAccount(notice.account, notice.accountKind))
        AskForPasswordInForce(index, notice.uid, CString(account->password));
}

// ---- Menus and notices ----

bool CMgrGx2::FillTradeMenu(CMenu& menu)
{
    CString connect, disconnect;
    connect.LoadString(ConnectText);
    disconnect.LoadString(DisconnectText);
    for (int i = 0; i < GetTradeServiceCount(); ++i) {
        // The commands carry the index: the third service connects by 1950 + 2 = 1952 and
        // disconnects by 1975 + 2 = 1977. Connecting has the numbers from 1950 to 1974, which is
        // room for 25 services.
        CMenu service;
        service.CreatePopupMenu();
        auto isOn = TradeConnState(i) != Idle;
        service.AppendMenu(
            MF_STRING | (isOn ? MF_GRAYED : 0u), manager_command::FirstConnect + static_cast<UINT>(i), connect);
        service.AppendMenu(
            MF_STRING | (isOn ? 0u : MF_GRAYED), manager_command::FirstDisconnect + static_cast<UINT>(i), disconnect);
        // Detach leaves the submenu to the menu it is added to; otherwise the destructor of CMenu
        // would destroy it at the end of this round.
        menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(service.Detach()), GetTradeServiceName(i));
    }
    return GetTradeServiceCount() > 0;
}

void CMgrGx2::AddNotifyWnd(int message, HWND window)
{
    // Other messages are ignored, and a window is entered once, so it gets each notice once.
    // OnNotify passes over windows that have closed since.
    if (message == WM_TRADESESSION && std::ranges::find(m_notifyWnds, window) == m_notifyWnds.end())
        m_notifyWnds.push_back(window);
}

LRESULT CMgrGx2::OnNotify(WPARAM, LPARAM)
{
    // The message only says that something is waiting. The loop empties the queue, so one message
    // may bring several notices and a later one none.
    for (GXP_NOTIFY notice; GxGetNotify(&notice);) {
        int index = FindTradeServiceIndex(notice.tsid);
        // Checked for each notice, since handling the one before may have logged the service out.
        // Notices of an unknown or Idle service are taken from the queue and dropped, so the index
        // is valid below.
        if (TradeConnState(index) == Idle)
            continue;
        // Ended sessions and refused passwords are dealt with by this manager and aren't passed to
        // the windows in m_notifyWnds.
        if (notice.code == GXP_STATE_SESSIONENDED) {
            OnSessionEnded(index, notice.uid);
            continue;
        }
        if (notice.code == GXP_STATE_PASSWORDREFUSED) {
            OnPasswordRefused(index, notice);
            continue;
        }
        if (notice.code == GXP_STATE_RECONNECTED)
            At(index)->keeper->RequestDates(); // lists that are shorter than before are believed only on a new day
        if (notice.code == GXP_STATE_NEWDAY) {
            At(index)->keeper->PublishDates();
            GetMgrMsg()->BeginDay();
        }
        if (notice.hasFill || notice.kind == GXP_NOTIFY_STATE)
            At(index)->keeper->MarkHoldingsDirty(notice);
        // The loop runs on a copy because a window may call AddNotifyWnd while it handles the
        // message. The notice is sent, not posted: it is a local variable, and its address holds
        // only until SendMessage returns.
        for (auto window : std::vector(m_notifyWnds)) {
            if (IsWindow(window))
                ::SendMessage(window, WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
        }
    }
    return 0;
}
