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
    std::string fullId; // names the user's folder as well: letters, digits, "-" and "_"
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
    LoginRepeated = 3,
    LoginMaintenance = 10,
    LoginOldVersion = 17,
    LoginEnded = 50,
    LoginNoServer = 99,
};

struct LoginAnswer {
    int result = LoginWrongPassword;
    std::string message; // for maintenance and the like
    Account account; // when accepted
};

// The newest version of one of the firm's programs.
struct Update {
    std::string application, version, language, address, description;
};

// The users of the demo service, from its file.
class Accounts {
public:
    // Nothing when the file can't be read or names no default user.
    static std::optional<Accounts> Load(const std::string& path);

    LoginAnswer Login(std::string_view user, std::string_view password) const;
    // A trade account that its broker has accepted uses the default profile.
    LoginAnswer LoginTradeAccount(std::string_view account) const;
    const Account& Default() const { return m_users.at(m_default).account; }
    const std::vector<Update>& Updates() const { return m_updates; }

    // The text of the file with another password for the user; nothing when it has no such user.
    static std::optional<std::string> WithPassword(
        const std::string& path, const std::string& user, std::string_view password);
    // The text of the file with the passwords that users of the older one have there; nothing when either is damaged.
    static std::optional<std::string> WithPasswordsOf(const std::string& older, const std::string& path);

    static std::string MakeServiceKey(); // random, new for each login
    static std::string HashPassword(std::string_view password, std::string_view salt, int rounds);

private:
    struct User {
        Account account;
        std::string salt, hash;
        int rounds = 0;
        int result = LoginAccepted;
        std::string message;
    };

    std::string m_default;
    std::map<std::string, User, std::less<>> m_users;
    std::vector<Update> m_updates;
};

}
