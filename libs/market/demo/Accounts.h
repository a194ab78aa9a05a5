#pragma once

#include "libs/market/Directory.h"

#include <optional>

namespace market {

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
