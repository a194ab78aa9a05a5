/*
 * Holds the state of the simulated broker: market clock, sessions, active faults and the numbered
 * report lines of the users. The ledger calls ReportEvent for each event; it builds the text, lets
 * faults change, delay, repeat or drop it, and hands it to AddReport, which numbers it and wakes
 * those waiting on reported. Page requests take their faults through TakeFaults, TakeRefusal and
 * TakeLie, and both ways end in Hit, which alone counts skips and hits. Nothing here locks;
 * AnswerControl, for one, calls in with core.lock held.
 */
#include "demo/broker/Core.h"

#include "demo/broker/Cipher.h"
#include "demo/broker/SalesLines.h"
#include "demo/broker/SampleDay.h"
#include "demo/broker/Text.h"

#include <algorithm>
#include <regex>

namespace broker {

namespace {

constexpr std::size_t KeptReports = 10000;
constexpr std::int64_t SessionMs = 12 * 3600 * 1000;
constexpr std::int64_t StampMs = 10 * 60 * 1000;

// Read in both directions. FaultKindFromText lowers its input before comparing, so the names here
// must be in lower case.
constexpr std::pair<FaultKind, const char*> FaultNames[] = {
    { FaultKind::Slow, "slow" },
    { FaultKind::Refuse, "refuse" },
    { FaultKind::Cut, "cut" },
    { FaultKind::Lost, "lost" },
    { FaultKind::Status, "status" },
    { FaultKind::BadXml, "badxml" },
    { FaultKind::WrongKey, "wrongkey" },
    { FaultKind::WrongMethod, "wrongmethod" },
    { FaultKind::BadGzip, "badgzip" },
    { FaultKind::BigHead, "bighead" },
    { FaultKind::Error, "error" },
    { FaultKind::RowError, "rowerror" },
    { FaultKind::Double, "double" },
    { FaultKind::DupFill, "dupfill" },
    { FaultKind::Reorder, "reorder" },
    { FaultKind::LostLine, "lostline" },
    { FaultKind::Renumber, "renumber" },
    { FaultKind::CutReport, "cutreport" },
    { FaultKind::BarReport, "barreport" },
    { FaultKind::Expire, "expire" },
    { FaultKind::Halt, "halt" },
    { FaultKind::WrongTime, "wrongtime" },
    { FaultKind::Mute, "mute" },
    { FaultKind::Separators, "separators" },
    { FaultKind::OddReport, "oddreport" },
    { FaultKind::Skew, "skew" },
    { FaultKind::WrongSize, "wrongsize" },
    { FaultKind::WrongText, "wrongtext" },
    { FaultKind::Endless, "endless" },
    { FaultKind::Hostile, "hostile" },
    { FaultKind::Lie, "lie" },
    { FaultKind::Late, "late" },
    { FaultKind::Repeat, "repeat" },
    { FaultKind::Busy, "busy" },
    { FaultKind::Foreign, "foreign" },
    { FaultKind::Swap, "swap" },
    { FaultKind::NoIds, "noids" },
    { FaultKind::Stale, "stale" },
    { FaultKind::NoRows, "norows" },
    { FaultKind::Undone, "undone" },
};

// These are taken while ReportEvent builds a report. TakeFaults passes them over, or page requests
// would use up their hits.
bool IsReportFault(FaultKind kind)
{
    return kind == FaultKind::DupFill || kind == FaultKind::Reorder || kind == FaultKind::LostLine
        || kind == FaultKind::Renumber || kind == FaultKind::CutReport || kind == FaultKind::BarReport
        || kind == FaultKind::OddReport;
}

// The tagged form of reports: "tag 0x06 value" joined with 0x07, head and body with 0x05.
class TaggedText {
public:
    // An empty value leaves out the whole tag, which lets ReportText pass "" for what doesn't
    // apply. Add(1, "2").Add(5, "3") gives 1, 0x06, 2, 0x07, 5, 0x06, 3.
    TaggedText& Add(int tag, const std::string& value)
    {
        if (!value.empty())
            m_text += (m_text.empty() ? "" : "\x07") + std::to_string(tag) + "\x06" + value;
        return *this;
    }
    const std::string& Text() const { return m_text; }

private:
    std::string m_text;
};

std::string TradeTypeDigit(const std::string& tradeType)
{
    return tradeType == "1" ? "2" : tradeType == "2" ? "3" : tradeType == "3" ? "7" : tradeType == "5" ? "4" : "0";
}

// Adds back what the event took away: 3 open after a fill of 2 means 5 before it.
Decimal OpenBefore(const Event& event)
{
    return event.open + event.filled + event.cancelled;
}

// Action 5 is a fill; it reports the event's price and a fill id, and other actions report the
// order's price. The type, chosen from market and trade type, decides which tags follow and how
// their values are written.
std::string ReportText(const Order& order, const Event& event)
{
    bool isFill = event.action == 5;
    Decimal price = isFill ? event.price : order.price;
    std::string type = order.market == Market::Futures ? "4"
        : order.market == Market::HongKong             ? "2"
        : order.tradeType == "5"                       ? "6"
                                                       : "3";
    TaggedText head;
    head.Add(1, "2").Add(5, type);
    TaggedText body;
    body.Add(1, std::to_string(event.action)).Add(4, order.number);
    if (type == "3")
        body.Add(5, TradeTypeDigit(order.tradeType));
    body.Add(6, order.market == Market::Stocks ? order.orderType : "");
    bool isMarket = order.priceType == "4";
    // Types 3 and 4 get a letter: M for price type 4, O for 24, L for the rest. The other types
    // pass the number on.
    body.Add(7, type == "3" || type == "4" ? (isMarket ? "M" : order.priceType == "24" ? "O" : "L") : order.priceType);
    // The side moves to tag 15 in type 4, and type 6 writes it as a digit instead of a letter.
    body.Add(type == "4" ? 15 : 8, type == "6" ? (IsBuy(order.side) ? "1" : "2") : IsBuy(order.side) ? "B" : "S");
    if (type == "4") {
        body.Add(10, order.symbol).Add(11, order.symbol2);
        body.Add(12, order.tradeType == "1" || order.tradeType == "2" ? "O" : "F");
        body.Add(14,
                order.offset == "3"       ? "2"
                    : order.offset == "2" ? ""
                                          : order.offset)
            .Add(16,
                order.side2.empty()      ? ""
                    : IsBuy(order.side2) ? "B"
                                         : "S")
            .Add(19, price.ToText())
            .Add(20, isFill && !order.symbol2.empty() ? event.price2.ToText() : "");
    } else {
        // A fill of type 2 carries two prices: its own in tag 18 and the order's in tag 21.
        body.Add(9, order.symbol).Add(18, price.ToText()).Add(21, isFill && type == "2" ? order.price.ToText() : "");
    }
    body.Add(13, std::string(1, order.condition));
    if (type == "2") {
        // The quantity before a cancellation: 600 left after cancelling 400 gives 1000. Fills put
        // the filled quantity in tag 24 instead.
        Decimal before = event.current + event.cancelled;
        body.Add(22, order.original.ToText()).Add(24, isFill ? event.filled.ToText() : before.ToText());
        body.Add(25, order.filled.ToText());
        body.Add(26, event.current.ToText()).Add(42, order.currency);
    } else {
        body.Add(22, event.QuantityIn(order).ToText()).Add(23, OpenBefore(event).ToText());
    }
    body.Add(30, event.time.DateText()).Add(31, event.time.ClockText()).Add(32, event.action > 9 ? "9" : "0");
    body.Add(37, order.id);
    if (isFill)
        body.Add(59, event.time.ClockText()).Add(60, event.fillId);
    return head.Text() + "\x05" + body.Text();
}

// The same of a securities order, at fixed positions.
std::string FixedReportText(const Order& order, const Event& event)
{
    // Pads with zeros on the left: 2500 becomes 00002500.
    auto digits = [](std::int64_t number, std::size_t width = 8) {
        auto text = std::to_string(number);
        return std::string(width - std::min(width, text.size()), '0') + text;
    };
    auto price = event.action == 5 ? event.price : order.price;
    std::string record(130, ' ');
    // Overwrites just as many characters as the text has, so a short symbol leaves blanks behind
    // it and the later positions stay put.
    auto put = [&](std::size_t at, const std::string& text) { record.replace(at, text.size(), text); };
    put(0, "03" + digits(event.action, 2));
    put(15, order.number.substr(0, 5));
    put(20, TradeTypeDigit(order.tradeType) + order.orderType.substr(0, 1));
    put(22, order.symbol.substr(0, 6));
    // In hundredths, so 23.45 is written as 00002345.
    put(28, digits((price * Decimal(100)).Whole()));
    put(36, order.priceType.substr(0, 1) + (IsBuy(order.side) ? "B" : "S"));
    put(38, digits(event.QuantityIn(order).Whole()) + digits(OpenBefore(event).Whole()));
    put(54, event.time.DateText() + event.time.ClockText());
    return record;
}

// With a quantity and a price that no order can have.
std::string MakeOdd(const std::string& report)
{
    // Each pattern starts with the 0x07 before a tag and stops at the next one, so only the value
    // changes; $1 puts the tag back.
    static const std::regex quantity("\x07(22|23|25)\x06[^\x07]*"), price("\x07(18|19)\x06[^\x07]*");
    return std::regex_replace(std::regex_replace(report, quantity, "\x07$1\x06-5"), price, "\x07$1\x06nan");
}

}

// Leaves kind untouched when the name is unknown.
bool FaultKindFromText(const std::string& text, FaultKind& kind)
{
    for (auto& [known, name] : FaultNames) {
        if (name == Lower(text)) {
            kind = known;
            return true;
        }
    }
    return false;
}

const char* FaultKindText(FaultKind kind)
{
    for (auto& [known, name] : FaultNames)
        if (known == kind)
            return name;
    return "";
}

// The first match, as a pointer into the given vector; it holds only as long as that vector lives
// unchanged.
const Fault* FindFault(const std::vector<Fault>& faults, FaultKind kind)
{
    auto found = std::ranges::find(faults, kind, &Fault::kind);
    return found == faults.end() ? nullptr : &*found;
}

Core::Core(Options given)
    : options(std::move(given))
{
    // Must come before Restart, which reads the prices to build the ledger.
    if (!options.prices)
        options.prices = MakeWalkingPrices(options.seed);
    Restart();
}

// Seeds the random numbers again and builds a new ledger from the options. The report lines and
// their numbers are kept, so numbers go on rising for clients that remember the last one they saw.
void Core::Restart()
{
    m_realStart = Time::LocalNow();
    m_start = options.start;
    m_random.seed(options.seed);
    users.clear();
    for (auto& user : options.setup.users)
        users[user.id].setup = user;
    sessions.clear();
    standing.clear();
    withdrawals.clear();
    symbolLists.clear();
    balanceJobs.clear();
    subscriptions.clear();
    arrivals.clear();
    repeats.clear();
    lastAnswers.clear();
    m_faults.clear();
    m_heldBack.clear();
    m_customers = {};
    m_endedSessions.clear();
    faultHits = 0;
    auto setup = options.hasSampleDay ? WithSampleHoldings(options.setup, *options.prices) : options.setup;
    ledger = std::make_unique<Ledger>(
        setup, options.prices, options.seed, options.prices->Clock().value_or(options.start));
    if (options.hasSampleDay) {
        PlaceSampleOrders(*ledger, setup);
        // A sample day needs at least one user in the setup.
        symbolLists[setup.users.front().id] = SampleSymbolLists();
    }
    // Set after the sample orders are placed, so that placing them causes no reports. Each new
    // ledger needs it again.
    ledger->onEvent = [this](const Order& order, const Event& event) { ReportEvent(order, event); };
}

// The clock of the price source goes first. Without one, a speed of zero or less stays at the
// ledger's time, and any other speed scales the real time since m_realStart: at 60, one second
// moves the market by a minute.
Time Core::MarketTime() const
{
    if (auto time = options.prices->Clock())
        return *time;
    if (options.speed <= 0)
        return ledger->Now();
    return m_start + std::int64_t((Time::LocalNow() - m_realStart) * options.speed);
}

void Core::CatchUp()
{
    Time present = MarketTime();
    if (present > ledger->Now())
        ledger->Live(present);
    else if (ledger->Now() - present > 1000)
        ledger->Jump(present);
    LetCustomersTrade();
}

void Core::LetCustomersTrade()
{
    if (options.hasBusyCustomers)
        m_customers.Trade(*ledger, options.setup);
}

void Core::SetTime(Time time)
{
    ledger->Jump(time);
    // Both starting points move together. Otherwise MarketTime would go on counting from the old
    // ones and the next CatchUp would undo the change.
    m_start = time;
    m_realStart = Time::LocalNow();
}

void Core::Advance(std::int64_t ms)
{
    ledger->Live(ledger->Now() + ms);
    LetCustomersTrade();
    m_start = ledger->Now();
    m_realStart = Time::LocalNow();
}

// The value is in seconds, so "-90" gives -90000. This doesn't pass through Hit, so the fault
// stays in force until it is cleared, whatever its hits.
std::int64_t Core::Skew() const
{
    for (auto& active : m_faults)
        if (active.fault.kind == FaultKind::Skew)
            return Decimal::Parse(active.fault.value).Whole() * 1000;
    return 0;
}

// Clients take their stamps from the machine's clock or, when they follow the server's time, from the market's.
bool Core::IsFresh(Time stamp) const
{
    auto isNear = [&](Time clock) { return std::abs(stamp - clock) <= StampMs; };
    return !options.checksStamps || isNear(ServerTime()) || isNear(Time::LocalNow() + Skew());
}

Session& Core::LogIn(const std::string& user)
{
    // Ends the user's earlier sessions first, so each user has at most one.
    EndSessions(user);
    std::string id = RandomText(32);
    Session& session = sessions[id];
    session = {
        .id = id, .user = user, .checkKey = RandomText(24), .authKey = RandomText(32), .started = Time::LocalNow()
    };
    return session;
}

Session* Core::FindSession(const std::string& id)
{
    auto found = sessions.find(id);
    if (found == sessions.end())
        return nullptr;
    // The age counts from the login, and use doesn't extend it. An expired session is simply
    // erased: it isn't noted in m_endedSessions and causes no report.
    if (Time::LocalNow() - found->second.started > SessionMs) {
        sessions.erase(found);
        return nullptr;
    }
    return &found->second;
}

void Core::EndSessions(const std::string& user)
{
    for (auto it = sessions.begin(); it != sessions.end();) {
        if (it->second.user != user) {
            ++it;
            continue;
        }
        // The key must be noted before the session is erased.
        m_endedSessions.emplace_back(user, it->second.authKey);
        it = sessions.erase(it);
        // The empty line takes a number like any other and wakes those who wait for reports.
        AddReport(user, "", "");
    }
}

// Knows the sessions that EndSessions closed since the last Restart, not those that expired.
bool Core::WasLoggedIn(const std::string& user, const std::string& authKey) const
{
    return std::find(m_endedSessions.begin(), m_endedSessions.end(), std::pair(user, authKey)) != m_endedSessions.end();
}

// Faults

void Core::SetFault(const Fault& fault)
{
    // The counters are copies that Hit runs down; the fault itself keeps the numbers it was set
    // with.
    m_faults.push_back({ fault, fault.skip, fault.hits });
    if (fault.kind == FaultKind::Stale)
        NotePast();
}

void Core::ClearFaults()
{
    m_faults.clear();
    ++faultClearings;
}

// Copies accounts and stakes into new objects, so later trading in the ledger doesn't reach them.
// Of an account only setup, user, cash, reserved and stakes are taken over.
void Core::NotePast()
{
    m_past = { .fills = ledger->Fills(), .noted = Time::LocalNow() };
    for (auto& entry : ledger->Entries())
        m_past.orders.push_back(entry.order);
    for (auto& account : ledger->Accounts()) {
        auto& copy = *m_past.accounts.emplace_back(std::make_unique<Account>());
        std::tie(copy.setup, copy.user, copy.cash, copy.reserved)
            = std::tie(account->setup, account->user, account->cash, account->reserved);
        for (auto& stake : account->stakes)
            copy.stakes.push_back(std::make_unique<Stake>(*stake));
    }
}

const PastBooks& Core::PastOf(const Fault& stale)
{
    // The value is the greatest age in milliseconds: with 5000 the copy is renewed once it is
    // older than five seconds. Zero keeps the same copy.
    auto longest = Decimal::Parse(stale.value).Whole();
    if (longest && Time::LocalNow() - m_past.noted > longest)
        NotePast();
    return m_past;
}

// Counts a request that fits the rule; true when it is to be hit.
bool Core::Hit(ActiveFault& active)
{
    // Zero hits means used up, a negative number means without limit. A skip of 2 lets two fitting
    // requests pass, and the third is the first that can be hit.
    if (active.hits == 0 || (active.skip > 0 && active.skip--))
        return false;
    // Makes a number from 0 up to but not including 1 out of 53 random bits. A failed draw uses up
    // no hit, and a chance of 1 or more draws nothing.
    if (active.fault.chance < 1 && double(m_random() >> 11) / double(1ull << 53) >= active.fault.chance)
        return false;
    if (active.hits > 0)
        --active.hits;
    ++faultHits;
    return true;
}

std::vector<Fault> Core::TakeFaults(const std::string& page, const std::string& account)
{
    std::vector<Fault> taken;
    for (auto& active : m_faults) {
        const Fault& fault = active.fault;
        // These have their own ways in: Skew, TakeRefusal and TakeLie.
        bool isOther = fault.kind == FaultKind::Skew || fault.kind == FaultKind::Refuse || fault.kind == FaultKind::Lie;
        bool fits = !IsReportFault(fault.kind) && !isOther && MatchesPattern(fault.page, page)
            && (fault.account.empty() || fault.account == account);
        // Hit changes the counters, so it may be asked only after everything else fits.
        if (fits && Hit(active))
            taken.push_back(fault);
    }
    return taken;
}

bool Core::TakeRefusal(const std::string& page)
{
    return TakePageFault(FaultKind::Refuse, page);
}
bool Core::TakeLie(const std::string& page)
{
    return TakePageFault(FaultKind::Lie, page);
}

// Stops at the first fault that hits, so one call spends at most one hit. The fault's account is
// not compared.
bool Core::TakePageFault(FaultKind kind, const std::string& page)
{
    return std::any_of(m_faults.begin(), m_faults.end(), [&](auto& active) {
        return active.fault.kind == kind && MatchesPattern(active.fault.page, page) && Hit(active);
    });
}

bool Core::TakeReportFault(FaultKind kind, const std::string& account)
{
    return std::any_of(m_faults.begin(), m_faults.end(), [&](auto& active) {
        return active.fault.kind == kind && (active.fault.account.empty() || active.fault.account == account)
            && Hit(active);
    });
}

// Reports

std::int64_t Core::LastReport(const std::string& user) const
{
    // Zero stands for no report yet; the first line gets number 1.
    auto found = m_lastReports.find(user);
    return found == m_lastReports.end() ? 0 : found->second;
}

bool Core::LosesLine(const ReportLine& line)
{
    // Looking also forgets the entry, so a line is lost once and passes when it is asked for
    // again.
    return m_lostLines.erase({ line.user, line.number }) > 0;
}

// Numbers run for each user separately, but the limit on kept lines is shared by all, so a busy
// user can push out another's oldest lines.
void Core::AddReport(
    const std::string& user, const std::string& account, const std::string& text, const std::string& channel)
{
    m_reports.push_back({ ++m_lastReports[user], user, account, text, channel });
    if (m_reports.size() > KeptReports)
        m_reports.pop_front();
    reported.notify_all();
}

void Core::TellSalesperson(const UserSetup& user, const Order& order, const Event& event)
{
    if (std::ranges::count(user.followedAccounts, order.account) == 0)
        return;
    auto& channel = order.market == Market::Futures ? user.salesFuturesChannel : user.salesChannel;
    auto account = SalesAccount(order.account);
    auto line = SalesLine(order, event);
    if (line.empty())
        return;
    // The fault must name the account in the form SalesAccount gives; an empty account, which fits
    // all in TakeReportFault, doesn't fit here.
    bool isLost = std::ranges::any_of(m_faults, [&](auto& active) {
        return active.fault.kind == FaultKind::LostLine && active.fault.account == account && Hit(active);
    });
    // The line's number is known only as the next one, so this must come before AddReport.
    if (isLost)
        m_lostLines.emplace(user.id, LastReport(user.id) + 1);
    AddReport(user.id, account, line, channel);
}

void Core::ReportEvent(const Order& order, const Event& event)
{
    Account* account = ledger->FindAccount(order.account);
    if (!account)
        return;
    for (auto& user : options.setup.users)
        TellSalesperson(user, order, event);
    std::string text = ReportText(order, event);
    // These two look only at the value and spend no hits; the calls of TakeReportFault below
    // decide whether the fault strikes.
    bool isFixed = std::ranges::any_of(
        m_faults, [](auto& active) { return active.fault.kind == FaultKind::OddReport && active.fault.value == "1"; });
    bool isLostOnItsWay = std::ranges::any_of(
        m_faults, [](auto& active) { return active.fault.kind == FaultKind::LostLine && active.fault.value == "1"; });
    if (TakeReportFault(FaultKind::OddReport, order.account))
        text = isFixed ? FixedReportText(order, event) : MakeOdd(text);
    if (TakeReportFault(FaultKind::Renumber, order.account)) {
        // Drops the user's kept lines together with the count, so the next report is number 1
        // again.
        std::erase_if(m_reports, [&](auto& line) { return line.user == account->user; });
        m_lastReports.erase(account->user);
    }
    if (event.action == 1 && TakeReportFault(FaultKind::Reorder, order.account)) {
        // Held without a number; AddReport gives one when the line goes out behind a later report.
        m_heldBack.push_back({ 0, account->user, order.account, text });
        return;
    }
    if (!TakeReportFault(FaultKind::LostLine, order.account)) {
        AddReport(account->user, order.account, text);
        // The copy gets a number of its own, so only its content shows that it is a repeat.
        if (event.action == 5 && TakeReportFault(FaultKind::DupFill, order.account))
            AddReport(account->user, order.account, text);
    } else if (isLostOnItsWay) {
        // With value 1 the line is kept but marked, so LosesLine can drop it once on delivery.
        m_lostLines.emplace(account->user, LastReport(account->user) + 1);
        AddReport(account->user, order.account, text);
    } else {
        ++m_lastReports[account->user];
        reported.notify_all();
    }
    // Sends everything held back, whatever its account. The exchange empties the list while its
    // lines are added.
    for (auto& line : std::exchange(m_heldBack, {}))
        AddReport(line.user, line.account, line.text);
}

// The counter isn't set back by Restart, so ids don't repeat on the same trade date. The first one
// ends in 100001.
std::string Core::NewId(const char* prefix)
{
    return prefix + ledger->TradeDate() + std::to_string(100000 + ++m_lastId);
}

}
