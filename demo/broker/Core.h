#pragma once

#include "demo/broker/Certificates.h"
#include "demo/broker/Faults.h"
#include "demo/broker/Ledger.h"
#include "demo/broker/SampleDay.h"
#include "demo/broker/SignedPackage.h"
#include "demo/broker/TestBroker.h"

#include <condition_variable>
#include <deque>
#include <mutex>
#include <random>
#include <set>

namespace broker {

// One login of a user.
struct Session {
    std::string id;
    std::string user;
    std::string checkKey; // names the user of an enciphered request
    std::string cipherKey; // 32 bytes
    std::string authKey; // opens the report channel
    Time started; // of the real clock
};

struct User {
    UserSetup setup;
    int failures = 0;
    Time lockedUntil;
};

struct ReportLine {
    std::int64_t number; // each user has a row of them without gaps, so that a lost line shows
    std::string user;
    std::string account;
    std::string text; // empty: the session ended because the user logged in elsewhere
    std::string channel = "1"; // that of the user's own accounts
};

// A conditional or time-sliced order that waits at the broker.
struct StandingOrder {
    enum class Kind { Stock, Futures, Sliced };
    Kind kind;
    std::string id;
    std::string account;
    std::string tradeDate;
    std::vector<std::string> parameters;
    Time created;
    Time updated;
    bool isCancelled = false;
    bool isSuspended = false;
};

struct Withdrawal {
    std::string id;
    std::string account;
    std::string tradeDate;
    Time time;
    std::string currency;
    Decimal amount;
    std::string bank;
    std::string bankAccount;
    bool isCancelled = false;
};

// A bank's balance being fetched.
struct BalanceJob {
    std::string account;
    std::string address; // only who asked gets the answer
    int rounds; // until it is there
};

// A file that a user keeps here for all his programs.
struct UserFile {
    int version = 0;
    std::string content; // Base64
};

// What lists tell that lag behind.
struct PastBooks {
    std::vector<Order> orders;
    std::vector<Fill> fills;
    std::vector<std::unique_ptr<Account>> accounts;
    Time noted; // of the real clock
};

// Everything the server knows. Whoever touches it holds the lock.
class Core {
public:
    explicit Core(Options options);

    std::mutex lock;
    std::condition_variable reported;

    Options options;
    std::unique_ptr<Ledger> ledger;
    std::map<std::string, User> users;
    std::map<std::string, Session> sessions; // by id
    Certificates certificates;
    const SignedPackage update { "#!qo-installer\n", "qo 9.0.0" }; // for programs that are too old; installs nothing
    std::vector<StandingOrder> standing;
    std::vector<Withdrawal> withdrawals;
    std::map<std::string, BalanceJob> balanceJobs; // by cookie
    std::map<std::string, std::string> symbolLists; // XML by user
    std::map<std::pair<std::string, std::string>, UserFile> userFiles; // by user and name
    std::map<std::string, std::string> trustTickets; // users, by what their browsers show
    std::map<std::string, std::string> subscriptions; // dates, by "account code" of public offers
    std::vector<Arrival> arrivals;
    std::map<std::string, int> repeats; // how often one and the same order request came
    std::string address; // "http://127.0.0.1:41000"
    bool isStopping = false;

    void Restart(); // the starting state

    // The market's clock: its own, else that of the options.
    Time MarketTime() const;
    void CatchUp(); // lives until the market's present
    void SetTime(Time time); // jumps; has no effect on a market with its own clock
    void Advance(std::int64_t ms); // lives through it
    std::int64_t Skew() const; // ms, of a fault
    Time ServerTime() const { return ledger->Now() + Skew(); }
    bool IsFresh(Time stamp) const;

    Session& LogIn(const std::string& user);
    Session* FindSession(const std::string& id);
    void EndSessions(const std::string& user);
    bool WasLoggedIn(const std::string& user, const std::string& authKey) const; // until somebody else logged in

    std::vector<Fault> TakeFaults(const std::string& page, const std::string& account);
    bool TakeRefusal(const std::string& page);
    bool TakeLie(const std::string& page);
    bool TakeReportFault(FaultKind kind, const std::string& account);
    void SetFault(const Fault& fault);
    void ClearFaults();
    const PastBooks& PastOf(const Fault& stale);
    int faultHits = 0;
    int faultClearings = 0;
    std::map<std::string, std::string> lastAnswers; // to orders, by account

    const std::deque<ReportLine>& Reports() const { return m_reports; }
    std::int64_t LastReport(const std::string& user) const;
    bool LosesLine(const ReportLine& line); // on its way to the client, the first time
    void AddReport(
        const std::string& user, const std::string& account, const std::string& text, const std::string& channel = "1");
    void TellSalesperson(const UserSetup& user, const Order& order, const Event& event); // when it is his customer's
    std::string NewId(const char* prefix);

private:
    struct ActiveFault {
        Fault fault;
        int skip;
        int hits;
    };
    bool Hit(ActiveFault& active);
    bool TakePageFault(FaultKind kind, const std::string& page);
    void NotePast();
    void LetCustomersTrade();
    void ReportEvent(const Order& order, const Event& event);

    std::vector<ActiveFault> m_faults;
    PastBooks m_past;
    std::vector<std::pair<std::string, std::string>> m_endedSessions; // user, key of the report channel
    std::deque<ReportLine> m_reports;
    std::set<std::pair<std::string, std::int64_t>> m_lostLines; // user and number
    BusyCustomers m_customers;
    std::vector<ReportLine> m_heldBack; // comes after the next line
    std::map<std::string, std::int64_t> m_lastReports; // by user
    std::int64_t m_lastId = 0;
    std::mt19937_64 m_random;
    Time m_realStart; // when the market's clock showed `m_start`
    Time m_start;
};

}
