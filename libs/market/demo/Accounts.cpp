/*
 * Reads user accounts from an XML file, answers logins against salted password hashes, and
 * produces new text for the file when passwords change. Load() keeps only users whose entries pass
 * its checks and gives nothing unless the default user is among them; Login() depends on that.
 * Hashes and salts are handled as hex text throughout, so the stored form and the computed form
 * compare directly. The two functions that change passwords work on the file's XML, not on loaded
 * accounts, and return the text without writing it.
 */
#include "libs/market/demo/Accounts.h"

#include <openssl/crypto.h>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <pugixml.hpp>

#include <algorithm>
#include <array>
#include <filesystem>
#include <sstream>

namespace market {
namespace {

// Load() leaves out users above this limit, which bounds the work one login can cause.
constexpr int MostRounds = 10'000'000;

// Writes two digits a byte, the high half first, so 0x3f becomes "3f" and 32 bytes become 64
// characters.
std::string Hex(const unsigned char* bytes, size_t count)
{
    constexpr char digits[] = "0123456789abcdef";
    std::string text;
    for (size_t i = 0; i < count; ++i)
        text += { digits[bytes[i] >> 4], digits[bytes[i] & 15] };
    return text;
}

std::string Upper(std::string_view text)
{
    std::string upper(text);
    // Changes only ASCII letters, whatever the locale; the bytes of other UTF-8 characters stay as
    // they are.
    std::ranges::transform(upper, upper.begin(), [](char c) { return c >= 'a' && c <= 'z' ? char(c - 'a' + 'A') : c; });
    return upper;
}

// Empty text, dots and slashes fail, so a name that passes can't lead out of its parent folder.
bool IsFolderName(std::string_view text)
{
    return !text.empty() && std::ranges::all_of(text, [](char c) {
        return (c >= '0' && c <= '9') || (c >= 'A' && c <= 'Z') || (c >= 'a' && c <= 'z') || c == '-' || c == '_';
    });
}

std::string TextOf(const pugi::xml_document& document)
{
    std::ostringstream text;
    document.save(text, "  ");
    return text.str();
}

Entitlement ReadEntitlement(const pugi::xml_node& node)
{
    // The order must match the members of Entitlement. A missing attribute gives empty text, but a
    // missing "On" counts as true.
    return { node.attribute("ID").value(), node.attribute("Start").value(), node.attribute("End").value(),
        node.attribute("SubID").value(), node.attribute("Remark").value(), node.attribute("RealTime").value(),
        node.attribute("On").as_bool(true) };
}

// Adds to what the account already holds, so it can be called twice to lay one profile over
// another. Exchanges and news are appended, two and one making three, while items and extra values
// with the same key take the later text.
void ReadProfile(const pugi::xml_node& node, Account& account)
{
    for (auto& child : node.children("Exchange"))
        account.exchanges.push_back(ReadEntitlement(child));
    for (auto& child : node.children("News"))
        account.news.push_back(ReadEntitlement(child));
    for (auto& child : node.children("UserItem"))
        account.userItems[{ child.attribute("No").as_int(), child.attribute("Key").value() }] = child.child_value();
    for (auto& child : node.children("LoginItem"))
        account.loginItems[{ child.attribute("No").as_int(), child.attribute("Key").value() }] = child.child_value();
    for (auto& child : node.children("Extra"))
        account.extraValues[Upper(child.attribute("Key").value())] = child.child_value();
    if (auto sales = node.child("Sales")) {
        // Replaces any earlier sales entry as a whole, with its channels, rather than merging the
        // two.
        account.sales.emplace(Account::Sales { sales.attribute("Branch").value(), sales.attribute("Second").value(),
            sales.attribute("Accounts").value(), sales.attribute("Mode").as_int(), {} });
        for (auto& channel : sales.children("Channel"))
            account.sales->channels.emplace_back(
                channel.attribute("Name").value(), channel.attribute("Number").as_int());
    }
}

}

std::optional<Accounts> Accounts::Load(const std::string& path)
{
    pugi::xml_document document;
    // The error code keeps a missing or unreadable path from throwing; like a folder or broken
    // XML, it ends in an empty result.
    if (std::error_code error; !std::filesystem::is_regular_file(path, error) || !document.load_file(path.c_str()))
        return {};
    auto root = document.child("Accounts");
    Accounts accounts;
    accounts.m_default = root.attribute("Default").value();
    for (auto& node : root.children("Account")) {
        User user;
        user.account.id = node.attribute("ID").value();
        // Falls back to the ID when there is no "FullID".
        user.account.fullId = node.attribute("FullID").as_string(user.account.id.c_str());
        user.account.name = node.attribute("Name").value();
        user.account.tradeService = node.attribute("TradeService").value();
        user.account.autoLogout = node.attribute("AutoLogout").value();
        user.salt = node.attribute("Salt").value();
        user.hash = node.attribute("Hash").value();
        user.rounds = node.attribute("Rounds").as_int();
        user.result = node.attribute("Result").as_int();
        user.message = node.attribute("Message").value();
        // A user without a profile of his own has that of another one.
        auto like = node.attribute("Like")
            ? root.find_child_by_attribute("Account", "ID", node.attribute("Like").value())
            : node;
        ReadProfile(like, user.account);
        if (like != node)
            ReadProfile(node, user.account); // what it has beyond that
        // Other users are left out without a message. The 64 characters are a SHA-256 hash in hex.
        // Where two entries share an ID, the first one accepted stays.
        if (IsFolderName(user.account.fullId) && user.rounds > 0 && user.rounds <= MostRounds && user.hash.size() == 64)
            accounts.m_users.emplace(user.account.id, std::move(user));
    }
    for (auto& node : root.children("Update")) {
        accounts.m_updates.push_back({ node.attribute("App").value(), node.attribute("Version").value(),
            node.attribute("Lang").value(), node.attribute("Url").value(), node.child_value() });
    }
    // Login() looks up the default user without a check, so a default that is absent or was left
    // out above fails the whole load.
    if (!accounts.m_users.contains(accounts.m_default))
        return {};
    return accounts;
}

std::optional<std::string> Accounts::WithPassword(
    const std::string& path, const std::string& user, std::string_view password)
{
    pugi::xml_document document;
    // Full parsing keeps comments and the declaration, which would otherwise be lost from the
    // returned text.
    document.load_file(path.c_str(), pugi::parse_full);
    auto node = document.child("Accounts").find_child_by_attribute("Account", "ID", user.c_str());
    if (!node)
        return {};
    auto salt = MakeServiceKey();
    // Changes attributes that are already there; pugixml ignores an assignment to a missing one.
    // The number of rounds stays as it is.
    node.attribute("Salt") = salt.c_str();
    node.attribute("Hash") = HashPassword(password, salt, node.attribute("Rounds").as_int()).c_str();
    return TextOf(document);
}

std::optional<std::string> Accounts::WithPasswordsOf(const std::string& older, const std::string& path)
{
    pugi::xml_document before, document;
    if (!before.load_file(older.c_str()) || !document.load_file(path.c_str(), pugi::parse_full))
        return {};
    for (auto& node : document.child("Accounts").children("Account")) {
        // Salt, rounds and hash must move together, since a hash can be checked only with the
        // other two. A user unknown to the older file gives a null node and keeps the values of
        // the newer one.
        auto known = before.child("Accounts").find_child_by_attribute("Account", "ID", node.attribute("ID").value());
        for (auto* name : { "Salt", "Rounds", "Hash" }) {
            if (auto value = known.attribute(name))
                node.attribute(name) = value.value();
        }
    }
    return TextOf(document);
}

LoginAnswer Accounts::Login(std::string_view id, std::string_view password) const
{
    // An unknown name takes as long as a wrong password.
    auto found = m_users.find(id);
    auto& user = found == m_users.end() ? m_users.at(m_default) : found->second;
    // For an unknown name this uses the default user's salt and rounds.
    auto hash = HashPassword(password, user.salt, user.rounds);
    // The sizes are compared first because CRYPTO_memcmp reads the same length from both. Its time
    // doesn't depend on where they differ, and an empty hash from a failed computation can't match
    // the 64 characters Load() demands.
    bool isRight = hash.size() == user.hash.size() && CRYPTO_memcmp(hash.data(), user.hash.data(), hash.size()) == 0;
    // The second test is needed too: an unknown name with the default user's password would
    // otherwise pass.
    if (!isRight || found == m_users.end())
        return {};
    // A stored refusal and its message are given only after the right password.
    if (user.result != LoginAccepted)
        return { user.result, user.message, {} };
    return { LoginAccepted, {}, user.account };
}

// Answers with a copy of the default account under the given id, which need not be among the
// loaded users; only its characters are tested.
LoginAnswer Accounts::LoginTradeAccount(std::string_view id) const
{
    if (!IsFolderName(id))
        return {};
    LoginAnswer answer { LoginAccepted, {}, Default() };
    answer.account.id = answer.account.fullId = id;
    return answer;
}

// Gives 16 random bytes as 32 hex characters, or empty text if the generator fails. WithPassword()
// uses it for salts as well.
std::string Accounts::MakeServiceKey()
{
    std::array<unsigned char, 16> bytes;
    return RAND_bytes(bytes.data(), int(bytes.size())) == 1 ? Hex(bytes.data(), bytes.size()) : std::string();
}

std::string Accounts::HashPassword(std::string_view password, std::string_view salt, int rounds)
{
    std::array<unsigned char, 32> hash;
    // The salt goes in as its hex text, not decoded to bytes. Changing that would make every
    // stored hash fail.
    int isMade
        = PKCS5_PBKDF2_HMAC(password.data(), int(password.size()), reinterpret_cast<const unsigned char*>(salt.data()),
            int(salt.size()), rounds, EVP_sha256(), int(hash.size()), hash.data());
    return isMade == 1 ? Hex(hash.data(), hash.size()) : std::string();
}

}
