/*
 * Holds what the requests to one broker share: sessions with their report channels, accounts,
 * passwords to try, trading dates, and marks of replies and orders already seen. Work for the
 * broker is pushed as jobs to the workers, which hand each job a Wire to speak through. Jobs and
 * callers meet in the members under m_lock, which is taken for short spells and not held during an
 * exchange. A session is added after a login, checked by KeepUp and by its channel, and taken out
 * by EndSessions, which queues the logout. Stop comes last, after which Push refuses jobs.
 */
#include "libs/broker/Service.h"

#include "libs/broker/ReportedOrders.h"
#include "libs/broker/Reports.h"
#include "libs/program/Common.h"
#include "platform/base/clock.h"
#include "platform/text/mbcs.h"
#include "platform/text/time.h"
#include "platform/xml/dom.h"

#include <algorithm>
#include <ranges>

GXP_ACCOUNT_INFO::GXP_ACCOUNT_INFO(const AccInfo& info, const char* orderSource)
    : uid(info.uid)
    , account(info.id)
    , tradeKey(info.tradeKey)
    , password(info.password)
    , creator(info.creator)
    , accountKind(info.kind)
    , source(orderSource)
{
}

int ITSObject::GetAccountCount() const
{
    return static_cast<int>(GetAccounts().size());
}

int ITSObject::GetAccount(int index, AccInfo& account) const
{
    auto accounts = GetAccounts();
    if (index < 0 || index >= std::ssize(accounts))
        return 0;
    account = accounts[index];
    return 1;
}

// The first match wins; GX_ACCOUNT_NONE as the kind accepts an account of whatever kind.
std::optional<AccInfo> ITSObject::FindAccount(const CString& id, int kind) const
{
    for (auto& account : GetAccounts()) {
        if (id == account.id && (kind == GX_ACCOUNT_NONE || kind == account.kind))
            return account;
    }
    return {};
}

namespace gxp {

GXP_ACCOUNT_INFO IdentityOf(const CString& uid)
{
    GXP_ACCOUNT_INFO identity;
    identity.uid = identity.account = uid;
    identity.accountKind = GX_ACCOUNT_STOCK;
    return identity;
}

Service::Service(ITSObj& plugin, const ServiceFile& file, const GxSetup& setup)
    : m_file(file)
    , m_getLotSize(setup.getLotSize)
    , m_wires { plugin, setup.keyFile, file.settings, file.config->supportTrade }
    , m_workers([this] { return std::make_unique<Wire>(m_wires); }, [this] { KeepUp(); })
{
    plugin.GetTSID(&m_tsid);
    plugin.LoadTextResources();
    plugin.SetUnitSizeProvider(this);
    auto has = [&](DWORD support, DWORD type) { return file.config->supportTrade & support ? type : 0; };
    serviceType = has(GX_SUPPORT_STOCK, GX_SERVICE_STOCK)
        | has(GX_SUPPORT_FUTURES | GX_SUPPORT_OPTION, GX_SERVICE_FUTOPT)
        | has(GX_SUPPORT_OVERSEAS, GX_SERVICE_OVERSEAS);
}

void Service::Stop()
{
    // Comes before the flag is set, because the logouts it queues would be refused by Push
    // afterwards.
    EndSessions({});
    {
        std::lock_guard guard(m_lock);
        m_isStopped = true;
    }
    // Without the lock, since jobs take it themselves while they run. The plugin is released only
    // after this, as the wires were built on it.
    m_workers.Stop();
    m_state = GXP_IDLE;
    std::lock_guard guard(m_lock);
    m_wires.plugin.SetUnitSizeProvider(nullptr);
    m_wires.plugin.Release();
}

bool Service::Push(Workers::Kind kind, Workers::Job job, const void* owner, bool needsLine)
{
    // The flag is read and the job queued under one lock, so nothing can enter the queue once Stop
    // has set the flag.
    std::lock_guard guard(m_lock);
    if (!m_isStopped)
        m_workers.Push(kind, std::move(job), owner, needsLine);
    return !m_isStopped;
}

int Service::GetUnitSize(const CString& stockId, int* isFound)
{
    constexpr int Usual = 1000;
    // Without a lookup function 1000 counts as found. When the lookup gives 0, the caller still
    // gets 1000, but isFound is 0.
    int size = m_getLotSize ? m_getLotSize(stockId) : Usual;
    *isFound = size > 0;
    return size > 0 ? size : Usual;
}

std::vector<AccInfo> Service::GetAccounts() const
{
    std::lock_guard guard(m_lock);
    return m_accounts;
}

void Service::SetAccounts(const std::vector<AccInfo>& accounts)
{
    std::lock_guard guard(m_lock);
    auto given = accounts;
    for (auto& account : given) {
        // An account that comes without a password keeps the one it had, or takes that of the
        // user's first known account. The search runs over the old list, which is therefore
        // replaced only after the loop.
        if (auto* known = FindAccountOf(account.uid, account.id, account.kind); known && !*account.password)
            CopyFixed(account.password, known->password);
    }
    m_accounts = std::move(given);
}

void Service::SetPassword(const CString& uid, const CString& password)
{
    std::lock_guard guard(m_lock);
    // The tries end here, whatever their result. If A and B were possible, an account that holds A
    // gets the new password, while one that holds C keeps C.
    auto former = std::exchange(m_possiblePasswords[uid], {});
    for (auto& account : m_accounts) {
        CSecret own(account.password); // of its market alone, if it isn't one of them
        if (uid == account.uid && (own.IsEmpty() || std::ranges::count(former, own)))
            CopyFixed(account.password, password);
    }
}

// Prefers the very account and falls back on the user's first one; null when the user has none.
// Call it under the lock: the pointer is good only while m_accounts stays as it is.
const AccInfo* Service::FindAccountOf(const CString& uid, const CString& id, int kind) const
{
    const AccInfo* found = nullptr;
    for (auto& account : m_accounts) {
        if (uid != account.uid)
            continue;
        if (id == account.id && kind == account.kind)
            return &account;
        if (!found)
            found = &account;
    }
    return found;
}

void Service::ReplacePassword(const CString& uid, const CString& old, const CString& fresh)
{
    std::lock_guard guard(m_lock);
    for (auto& account : m_accounts) {
        // Accounts that no longer hold the old password are left alone, so one that was changed in
        // the meantime, or differs by market, isn't overwritten.
        if (uid == account.uid && old == account.password)
            CopyFixed(account.password, fresh);
    }
}

bool Service::AddPossiblePassword(const CString& uid, const CString& password)
{
    std::lock_guard guard(m_lock);
    auto& possible = m_possiblePasswords[uid];
    // A repeated password keeps its place in the list; FindPassword tries the list from its end,
    // the newest first.
    bool isNew = std::ranges::count(possible, password) == 0;
    if (isNew)
        possible.push_back(password);
    return isNew;
}

void Service::DropPossiblePassword(const CString& uid, const CString& password)
{
    std::lock_guard guard(m_lock);
    std::erase(m_possiblePasswords[uid], password);
}

// Asks the user for a password, by a notice, only when none is left that could be tried.
bool Service::RequirePassword(const GXP_ACCOUNT_INFO& account)
{
    if (FindPassword(account))
        return true;
    PostNotice({ .tsid = m_tsid,
        .uid = account.uid,
        .account = account.account,
        .accountKind = account.accountKind,
        .code = GXP_STATE_PASSWORDREFUSED });
    return false;
}

void Service::NoteRefusedPassword(const GXP_ACCOUNT_INFO& account)
{
    std::lock_guard guard(m_lock);
    // Kept by user and kind of account: a password refused for one market may still be tried for
    // another.
    m_refusedPasswords[{ account.uid, account.accountKind }].push_back(account.password);
}

void Service::TrustPassword(const CString& uid, const CString& password)
{
    std::lock_guard guard(m_lock);
    // Unlike a refusal, trust holds for all the user's kinds of account.
    for (auto& [owner, passwords] : m_refusedPasswords) {
        if (owner.first == uid)
            std::erase(passwords, password);
    }
}

// Gives the next password worth trying, or nothing when all were refused for this kind of account.
// With A known, B and then C possible and A refused, it gives C; once C is refused too, B.
std::optional<CSecret> Service::FindPassword(const GXP_ACCOUNT_INFO& account) const
{
    std::lock_guard guard(m_lock);
    auto* known = FindAccountOf(account.uid, account.account, account.accountKind);
    std::vector<CSecret> passwords { known ? CString(known->password) : account.password };
    if (auto possible = m_possiblePasswords.find(account.uid); possible != m_possiblePasswords.end())
        std::ranges::copy(possible->second | std::views::reverse, std::back_inserter(passwords));
    auto refused = m_refusedPasswords.find({ account.uid, account.accountKind });
    auto next = std::ranges::find_if(passwords, [&](auto& password) {
        return refused == m_refusedPasswords.end() || std::ranges::count(refused->second, password) == 0;
    });
    return next == passwords.end() ? std::nullopt : std::optional(*next);
}

// True the first time a number is seen for its account and day, false for a repeat, so that one
// order isn't taken twice. The order's own date stands in when the answer has none.
bool Service::TakeOrderNumber(const GXP_ORDER& order, const GXP_ORDER_ANSWER& answer)
{
    std::lock_guard guard(m_lock);
    int date = answer.tradeDate ? answer.tradeDate : order.tradeDate; // each day may begin with the same numbers
    return m_orderNumbers.insert(FormatText("%s %d %s", order.account, date, answer.oid)).second;
}

std::optional<std::int64_t> Service::TakeReply(const Reply& reply)
{
    if (!reply.set.ReplyMark)
        return {};
    std::lock_guard guard(m_lock);
    auto now = GetSteadyTime();
    // The first sighting stays in the map, so a third copy of a reply is also measured from the
    // first. Nothing is returned for a new reply or one without a mark.
    auto [known, isNew] = m_replies.try_emplace(reply.set.ReplyMark, now);
    return isNew ? std::nullopt : std::optional(now - known->second);
}

// An order that was placed elsewhere has no name of its sender's.
static CString NameUnanswered(const GXP_ORDER& order)
{
    return order.cid.IsEmpty() ? order.account + " " + order.oid : order.cid;
}

void Service::NoteMissingAnswer(const GXP_ORDER& order)
{
    std::lock_guard guard(m_lock);
    m_unanswered.insert(NameUnanswered(order));
}

bool Service::MissesAnswer(const GXP_ORDER& order) const
{
    std::lock_guard guard(m_lock);
    return m_unanswered.contains(NameUnanswered(order));
}

int Service::GetCAInfo(int accountKind, GXP_CAINFO& info, const CString& uid) const
{
    std::lock_guard guard(m_lock);
    for (auto& login : m_logins) {
        auto& certificates = login.session->certificates;
        auto found = std::ranges::find(certificates, accountKind, &GXP_CAINFO::type);
        // With an empty uid the first session that has a certificate of this kind will do.
        if (found != certificates.end() && (uid.IsEmpty() || uid == login.session->uid)) {
            info = *found;
            return 1;
        }
    }
    return 0;
}

int Service::GetConnState() const
{
    // Read once, so that the test and the returned value agree even if the state changes in
    // between.
    int state = m_state;
    return state == GXP_LOGGED_IN && HearsReports() ? GXP_WITH_REPORTS : state;
}

bool Service::HearsReports() const
{
    std::lock_guard guard(m_lock);
    // The check for an empty list is needed because all_of is true of no logins. One silent
    // channel among several makes the whole answer false.
    return !m_logins.empty() && std::ranges::all_of(m_logins, [](auto& login) { return login.reports->IsUp(); });
}

int Service::GetLoginSerial(const CString& uid) const
{
    std::lock_guard guard(m_lock);
    auto user = m_userSerials.find(uid);
    // For a user, the serial at which a session of his last ended, or 0 if none has; an empty uid
    // gives the latest serial of all. A caller that kept an earlier value can tell that a session
    // ended since.
    return uid.IsEmpty() ? m_loginSerial : user == m_userSerials.end() ? 0 : user->second;
}

// A machine that has slept over the change of the day hasn't asked since.
std::optional<GXP_TDATE> Service::GetTDate(int dateType) const
{
    auto now = GetServerTime();
    std::lock_guard guard(m_lock);
    auto found = std::ranges::find(m_dates, dateType, &GXP_TDATE::dateType);
    if (found == m_dates.end())
        return {};
    // Works on a copy; m_dates changes only when the broker answers. If the date is Monday's and
    // the next Tuesday's, then on Tuesday after the change time Tuesday becomes the date and
    // Monday the last one.
    auto dates = *found;
    if (dates.changeTime <= now && atoi(CTime(now).Format("%Y%m%d")) == dates.nextDate)
        dates.lastDate = std::exchange(dates.date, dates.nextDate);
    return dates;
}

bool Service::IsHalted(int dateType) const
{
    auto date = GetTDate(dateType);
    // Unknown dates count as not halted; a halted date gives true whatever the hour.
    if (!date || date->isHalted)
        return date.has_value();
    if (date->haltFrom == date->haltUntil)
        return false;
    CTime now(GetServerTime());
    // Hours and minutes as one number: 13:45 becomes 1345. The end is excluded, so a halt from
    // 1330 until 1345 still holds at 1344 and is over at 1345.
    int minute = now.GetHour() * 100 + now.GetMinute();
    return minute >= date->haltFrom && minute < date->haltUntil;
}

// Neither of the two touches what runs use.
CString Service::GetTextResource(int index) const
{
    std::lock_guard guard(m_lock);
    return m_isStopped ? "" : m_wires.plugin.GetTextResource(index);
}

HBITMAP Service::LoadLogo() const
{
    std::lock_guard guard(m_lock);
    return m_isStopped ? nullptr : m_wires.plugin.LoadLogoBitmap();
}

// ---- Sessions ----

std::shared_ptr<Session> Service::FindSession(const CString& uid) const
{
    std::lock_guard guard(m_lock);
    for (auto& login : m_logins) {
        if (uid.IsEmpty() || uid == login.session->uid)
            return login.session;
    }
    return {};
}

// The channel's callbacks share ownership of the session, which thus lives at least as long as
// they do. They hold the service by a plain pointer, so the channel must not outlive it.
Service::Login Service::OpenLogin(std::shared_ptr<Session> session, const ReportChannel::Address& reports)
{
    return { session,
        std::make_unique<ReportChannel>(
            reports, [this, session] { TellSessionEnded(*session); }, [this, session] { Check(session); }) };
}

void Service::AddSession(std::shared_ptr<Session> session, const ReportChannel::Address& reports)
{
    if (RenewSession(session, reports))
        return;
    // Declared ahead of the guard: if the service has stopped, the unused channel is destroyed
    // after the lock is released, and so can't block on it.
    auto login = OpenLogin(session, reports);
    std::lock_guard guard(m_lock);
    if (!m_isStopped)
        m_logins.push_back(std::move(login));
}

bool Service::RenewSession(std::shared_ptr<Session> session, const ReportChannel::Address& reports)
{
    if (!FindSession(session->uid))
        return false;
    auto login = OpenLogin(session, reports);
    std::lock_guard guard(m_lock);
    // Looked up again, because the session may have ended while the new channel was being made
    // without the lock. AddSession then appends the login instead.
    auto older = std::ranges::find_if(m_logins, [&](auto& other) { return other.session->uid == session->uid; });
    if (older == m_logins.end())
        return false;
    // Jobs that still hold the older session are turned away by SpeakFor from now on. The swap
    // leaves its channel in `login`, which is destroyed after the guard.
    older->session->hasEnded = true;
    std::swap(*older, login);
    return true;
}

// Ends one user's sessions, or everyone's when uid is empty. The logins are moved out under the
// lock, and their channels closed after it, since a channel's callbacks may want the lock
// themselves.
void Service::EndSessions(const CString& uid)
{
    bool wereHeard = HearsReports();
    std::vector<Login> ended;
    {
        std::lock_guard guard(m_lock);
        auto ends = [&](const char* owner) { return uid.IsEmpty() || uid == owner; };
        for (auto& login : m_logins) {
            if (ends(login.session->uid))
                ended.push_back(std::move(login));
        }
        // Moving a login out left its session pointer empty, which marks exactly those taken
        // above.
        std::erase_if(m_logins, [](auto& login) { return !login.session; });
        ++m_loginSerial;
        for (auto& login : ended)
            m_userSerials[login.session->uid] = m_loginSerial;
        std::erase_if(m_accounts, [&](auto& account) { return ends(account.uid); });
        std::erase_if(m_possiblePasswords, [&](auto& entry) { return ends(entry.first); });
        std::erase_if(m_refusedPasswords, [&](auto& entry) { return ends(entry.first.first); });
        // An empty list also tells QueryDates that the next dates are the first ones and not a new
        // day.
        if (m_logins.empty())
            m_dates.clear();
    }
    for (auto& login : ended) {
        // Set before the channel goes and the logout is queued, so that other jobs stop using the
        // session first.
        login.session->hasEnded = true;
        login.reports.reset();
        for (auto& account : login.session->accountIds)
            ForgetReports(m_tsid, account);
        Push(Workers::Kind::Login, [session = login.session](Wire& wire) { LogOut(wire, session); });
    }
    if (!wereHeard && HearsReports()) // only a channel that has gone was silent
        PostChannelState(true);
}

// In its turn: a login that is under way may be what has ended the session, and then replaces it.
void Service::TellSessionEnded(Session& lost)
{
    // The report channel and refused requests may both notice the loss; the exchange lets only the
    // first of them go on.
    if (lost.isKnownLost.exchange(true))
        return;
    Push(
        Workers::Kind::Login,
        [this, uid = lost.uid](Wire&) {
            // Looks at the user's session of this moment, not at the lost one: after a renewal it
            // is another object, whose flag is clear, and no notice is made.
            if (auto session = FindSession(uid); session && session->isKnownLost)
                PostNotice({ .tsid = m_tsid, .uid = uid, .code = GXP_STATE_SESSIONENDED });
        },
        nullptr, false);
}

// ---- Within jobs ----

std::optional<std::int64_t> Service::RunWithPassword(Wire& wire, Reply& reply, oryx::Market market, int command,
    GXP_ACCOUNT_INFO account, const TSRows& rows, const TSCARecord* signature, const TSPatience& patience)
{
    std::optional<std::int64_t> age;
    std::optional<CSecret> outdated;
    // Looked up each time: the answer to a change may come while one is on its way.
    while (auto password = FindPassword(account)) {
        account.password = *password;
        reply = {};
        wire.Run(reply, market, command, account, rows, signature, patience);
        age = TakeReply(reply);
        if (reply.set.CodeText != GXP_CODE_WRONG_LOGIN) {
            // An unclear outcome proves nothing about the password, so the old one stays.
            if (reply.outcome != TSRUN_UNCLEAR && outdated)
                ReplacePassword(account.uid, *outdated, *password);
            return age;
        }
        NoteRefusedPassword(account);
        if (!outdated)
            outdated = password;
    }
    // Every password was already known to be refused, so the reply is filled in here as if the
    // broker had refused it, and callers need handle only one case.
    if (!outdated) { // nothing was sent
        reply = {};
        reply.set.CodeText = GXP_CODE_WRONG_LOGIN;
        reply.set.Message = m_file.config->GetErrorText(GXP_PASSWORD_REFUSED);
    }
    RequirePassword(account);
    return age;
}

Servers Service::GetLoginServers(const CString& proxy) const
{
    auto base = m_file.server + m_file.loginPath;
    return { base, base, base, base, proxy };
}

bool Service::SpeakFor(Wire& wire, const std::shared_ptr<Session>& session)
{
    // The tests of the session come first, so the wire isn't turned to one that is missing or
    // over.
    return session && !session->hasEnded && wire.SpeakFor(session, session->servers);
}

void Service::LogOut(Wire& wire, const std::shared_ptr<Session>& session)
{
    Reply reply;
    // Goes to the wire directly, because the service's own SpeakFor would refuse a session that
    // EndSessions has marked as ended. One the broker has already dropped needs no logout.
    if (!session->isKnownLost && wire.SpeakFor(session, session->servers))
        wire.RunPage(reply, "eLogout", { IdentityOf(session->uid) }, {});
}

void Service::Heed(Wire& wire, Session& session, const Reply& reply)
{
    constexpr auto StaleStamp = "E010";
    if (reply.set.CodeText == GXP_CODE_SESSION_ENDED)
        TellSessionEnded(session);
    if (Reply time; reply.set.CodeText == StaleStamp) { // a refusal doesn't tell the time
        // Without this a time far from the present offset would only be doubted, and forms would
        // go on being stamped with the old one until a second reply agreed.
        m_wires.clock.Forget();
        wire.RunPage(time, "check", { IdentityOf(session.uid) }, {});
    }
}

void Service::QueryDates(Wire& wire, Reply& reply, Records& records, const Session& session)
{
    wire.RunDates(reply, IdentityOf(session.uid));
    XmlDocument document;
    if (reply.outcome != TSRUN_SUCCESS || !document.LoadText(reply.xml))
        return;
    records.AddDates(document.GetRoot());
    if (records.dates.empty()) // those that are known hold on
        return;
    std::lock_guard guard(m_lock);
    // The lists are compared by date alone, so a changed halt is stored without being announced.
    // The first dates after a login make no new day either.
    bool isNewDay
        = !m_dates.empty() && !std::ranges::equal(m_dates, records.dates, {}, &GXP_TDATE::date, &GXP_TDATE::date);
    m_dates = records.dates;
    if (!isNewDay)
        return;
    GetReportedOrders().Forget();
    PostNotice({ .tsid = m_tsid, .code = GXP_STATE_NEWDAY });
}

// Dates, halts and the broker's clock; and whether it still knows the session.
void Service::Check(const std::shared_ptr<Session>& session)
{
    Push(Workers::Kind::List, [this, session](Wire& wire) {
        Reply reply;
        Records records;
        // Asked when the job runs, as the session may have ended or been replaced while it stood
        // in the queue.
        if (session->isKnownLost || !SpeakFor(wire, session))
            return;
        QueryDates(wire, reply, records, *session);
        Heed(wire, *session, reply);
    });
}

// Once a minute; the order line stays warm, too.
void Service::KeepUp()
{
    // The first session stands for all: the dates are shared.
    auto session = FindSession();
    if (!session || session->isKnownLost)
        return;
    Check(session);
    Push(Workers::Kind::Order, [session](Wire& wire) {
        for (auto market : { oryx::Market::Stock, oryx::Market::HongKong }) {
            // Asked anew for each market, since the session may end during the first check.
            if (SpeakFor(wire, session))
                wire.CheckTradeConnection(market);
        }
    });
}

}
