#pragma once

#include <map>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

namespace market {

// One exchange or news provider that a user may see. Dates are yyyymmdd or yyyymmddhhmm, empty = no end.
struct Entitlement {
    std::string id, start, end, subId, remark;
    std::string realTime; // as ExchAuthTable::Add reads it; empty = end-of-day data only
    bool isOn = true;
};

struct Account {
    std::string id;
    std::string fullId; // names the user's folder as well
    std::string name;
    std::vector<Entitlement> exchanges, news;
    std::map<std::pair<int, std::string>, std::string> userItems, loginItems; // number and key
    std::map<std::string, std::string> extraValues; // by upper-case key
    std::string tradeService; // the trading service that knows the user too
    std::string autoLogout; // yyyymmdd-hhmmss; empty: never
    struct Sales {
        std::string branch, second, accounts;
        int mode = 0;
        std::vector<std::pair<std::string, int>> channels;
    };
    std::optional<Sales> sales;

    std::string ExchangeList() const; // "1,2,3"
    std::string ExtraValue(std::string_view key) const; // case ignored
};

enum LoginResult : int {
    LoginAccepted = 0,
    LoginWrongPassword = 1,
    LoginExpired = 2,
    LoginRepeated = 3,
    LoginSuspended = 4,
    LoginNoRight = 5,
    LoginFull = 6,
    LoginMaintenance = 10,
    LoginOldVersion = 17,
    LoginEnded = 50,
    LoginUnreachable = 98,
    LoginNoServer = 99,
    LoginConnectionFailed = 100,
    LoggedOut = 999, // later, and no answer
};

struct LoginAnswer {
    int result = LoginWrongPassword;
    std::string message; // for maintenance and the like
    Account account; // when accepted
    std::string serviceKey; // the same; new for each login, by which the firm's pages know it
};

// The newest version of one of the firm's programs.
struct Update {
    std::string application, version, language, address, description;
};

// Who the users of the program are and what they may see. All functions may be called from any thread. A login has one
// of its own and may take its time; the user interface waits for the others.
class Directory {
public:
    virtual ~Directory() = default;

    virtual LoginAnswer Login(std::string_view user, std::string_view password) = 0;

    // ---- Where a service has nothing of the kind, these stay as they are.

    // Where the trade login is the only one: the broker has accepted the account.
    virtual LoginAnswer LoginTradeAccount(std::string_view account) { return { LoginNoServer }; }
    virtual void Logout(std::string_view serviceKey) { } // after each accepted login, also one that came too late
    virtual Account GetGuest() { return { .id = "guest", .fullId = "guest" }; } // what answers before any login
    virtual bool ChangePassword(std::string_view user, std::string_view password) { return false; }
    virtual std::vector<Update> GetUpdates() { return {}; }
};

}
