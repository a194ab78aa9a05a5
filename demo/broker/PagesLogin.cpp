/*
 * Handles login, logout, password changes, signature checks and the table of trading hours. Login
 * and ChangePassword both go through Authenticate, which finds the user and keeps the count of
 * failures and the lock in the shared Core. After that, Login checks whether the user may enter,
 * opens the session and writes accounts, server addresses and notices in one reply. A user who
 * must change the password is refused by Login until ChangePassword has cleared the flag.
 */
#include "demo/broker/Pages.h"

#include "demo/broker/Cipher.h"

#include <algorithm>

namespace broker {

namespace {

constexpr int MostFailures = 5;
// Ten minutes in milliseconds, 600000, the unit in which Time is added to.
constexpr std::int64_t LockedMs = 10 * 60 * 1000;

// Accepts a user id or an account id; an account leads to the user who owns it. Gives null when
// neither matches. The [] on core.users would create an empty user for a missing key, so every
// account->user has to be a key of that map.
User* FindUser(Core& core, const std::string& typed)
{
    auto found = core.users.find(typed);
    if (found != core.users.end())
        return &found->second;
    Account* account = core.ledger->FindAccount(typed);
    return account ? &core.users[account->user] : nullptr;
}

// The number is sent to the client as Kind: 1 for stocks, 2 for futures, and 3 for whatever is
// left.
int KindOf(const Account& account)
{
    return account.setup.market == Market::Stocks ? 1 : account.setup.market == Market::Futures ? 2 : 3;
}

void WriteAccounts(PageRequest& request, const UserSetup& user, XmlWriter& xml)
{
    bool needsSignature = false;
    for (auto& account : request.Books().Accounts()) {
        if (account->user != user.id)
            continue;
        int kind = KindOf(*account);
        // With the FuturesLogin notice set, a P(0) of "2" shows only futures accounts and other
        // values show only the rest. Without the notice all accounts of the user are listed.
        if (user.notices.contains("FuturesLogin") && (kind == 2) != (request.P(0) == "2"))
            continue; // each market has a login of its own
        const char* kindName = kind == 1 ? "證券" : kind == 2 ? "期權" : "複委託";
        // Shows three characters at each end, so "ABC12345" becomes "ABC****345". The id needs at
        // least three characters, as size() - 3 is unsigned and would wrap.
        std::string shownId = user.id.substr(0, 3) + "****" + user.id.substr(user.id.size() - 3);
        xml.Element("Account",
            { { "Kind", kind }, { "ID", account->Id() }, { "TradeKey", RandomText(16) }, { "UID", user.id },
                { "DispID", account->Id() + " " + kindName + " " + user.name }, { "DispUID", shownId },
                { "Creator", "" }, { "KeyPrefix", "" }, { "Sign", account->setup.needsSignature ? 1 : 0 },
                { "Stock", kind == 1 ? 1 : 0 }, { "FutOpt", kind == 2 ? 1 : 0 },
                { "SellFirst", account->setup.maySellFirst ? 1 : 0 } });
        needsSignature |= account->setup.needsSignature;
    }
    // Written once, after the loop, if at least one listed account needs a signature. Accounts
    // skipped above do not count.
    if (needsSignature)
        xml.Element("CA",
            { { "Kind", 1 }, { "Required", 1 }, { "Plugin", "CaOryx" }, { "Signer", user.id }, { "SignerKey", user.id },
                { "Params", "" }, { "CheckMode", 0 } });
}

// Five wrong passwords lock the user out.
User* Authenticate(Core& core, const std::string& typed, const std::optional<std::string>& password)
{
    User* user = FindUser(core, typed);
    Time now = Time::LocalNow();
    // Checked before the password, so even the right one is refused while the lock lasts.
    if (user && user->lockedUntil > now)
        throw LockedUser;
    // An unknown user, a field that could not be deciphered and a wrong password end in the same
    // error. Only a known user has failures to count.
    if (!user || !password || *password != user->setup.password) {
        if (user && ++user->failures >= MostFailures) {
            // Starting again from zero gives the user five new tries once the lock is over. The
            // fifth failure already reports the lock and not a wrong password.
            user->failures = 0;
            user->lockedUntil = now + LockedMs;
            throw LockedUser;
        }
        throw PageError { "E001", "帳號或密碼錯誤" };
    }
    user->failures = 0;
    return user;
}

// A program that is too old is told where the new one is.
void RefuseVersion(const Core& core, const UserSetup& user, XmlWriter& xml)
{
    xml.Open("Data", { { "Code", user.loginCode }, { "Msg", Demo("請先更新程式") } });
    xml.Open("qo");
    xml.Element("Version", { { "Lang", "TW" }, { "Ver", "9.0.0" }, { "Url", core.address + "/update/setup" } });
    xml.Close();
    xml.Close();
}

// The checks come before LogIn, so a login refused for its password, a forced password change or
// an old program leaves no session behind.
void Login(PageRequest& request, XmlWriter& xml)
{
    Core& core = request.core;
    User* user
        = Authenticate(core, request.form.Get("u0"), DecipherField(core.options.setup.keys, request.form.Get("u4")));
    if (user->setup.mustChangePassword)
        throw PageError { "E003", "請先變更密碼" };
    if (user->setup.loginCode != "0")
        return RefuseVersion(core, user->setup, xml);

    Session& session = core.LogIn(user->setup.id);
    std::string seed = RandomText(32);
    // The session keeps the key made from the seed, while the client is sent the seed itself, so
    // both must come from the same text.
    session.cipherKey = BlockKey(seed);
    xml.Open("Data",
        { { "Code", 0 }, { "AuthKey", session.authKey }, { "LoginInfo", session.id }, { "Seed", seed },
            { "ChkKey", session.checkKey }, { "UID", user->setup.id },
            { "ReportSeq", std::to_string(core.LastReport(user->setup.id)) },
            { "MultiUID", user->setup.managedIds.size() } });
    WriteAccounts(request, user->setup, xml);
    xml.Element("Server",
        { { "Stock", core.address + "/q/" }, { "StockTrade", core.address + "/o/" }, { "HK", core.address + "/hkq/" },
            { "HKTrade", core.address + "/hko/" }, { "Report", core.address + "/r" } });
    xml.Element("Notice",
        { { "Key", "DemoMessage" },
            { "Msg", Demo("這是示範環境，所有委託、成交與餘額均為虛構，不會送往任何市場。") } });
    xml.Element("Notice", { { "Key", "Name" }, { "Msg", user->setup.name } });
    // A text that starts with a slash is a path on this server and gets the address put in front;
    // other texts go out unchanged.
    for (auto& [key, text] : user->setup.notices)
        xml.Element("Notice", { { "Key", key }, { "Msg", text.starts_with('/') ? core.address + text : text } });
    xml.Close();
    // A salesperson wants to know the whole day of his customers.
    for (auto& entry : request.Books().Entries())
        for (auto& event : entry.order.events)
            core.TellSalesperson(user->setup, entry.order, event);
}

void Logout(PageRequest& request, XmlWriter& xml)
{
    // Sessions are keyed by the value in u9. Erasing a key that does not exist does nothing.
    request.core.sessions.erase(request.form.Get("u9"));
    xml.Element("Data");
}

void ChangePassword(PageRequest& request, XmlWriter& xml)
{
    const Keys& keys = request.core.options.setup.keys;
    // Both passwords are deciphered with the same stamp, built from two fields of the form.
    std::string stamp = request.form.Get("t0") + request.form.Get("s2");
    auto old = DecipherField(keys, request.P(0), stamp);
    auto fresh = DecipherField(keys, request.P(1), stamp);
    // The old password is checked first, so wrong ones count towards the lock. Once this returns,
    // old surely holds a value, and the comparison with *old below depends on that.
    User* user = Authenticate(request.core, request.form.Get("u1"), old);
    if (!fresh || fresh->size() < 6 || fresh->size() > 12 || *fresh == *old)
        throw PageError { "E006", "新密碼須為六至十二個字元，且不得與舊密碼相同" };
    user->setup.password = *fresh;
    // Without clearing this flag, Login would go on refusing with E003. The two notices go as
    // well, so the next login no longer sends them.
    user->setup.mustChangePassword = false;
    user->setup.notices.erase("PwdAlert");
    user->setup.notices.erase("FirstLogin");
    xml.Element("Data", { { "Code", 0 } });
}

// Adding 10000 keeps the leading zero: 845 becomes 10845, and dropping the first digit gives
// "0845".
std::string Hours(int from, int to)
{
    return std::to_string(10000 + from).substr(1) + "-" + std::to_string(10000 + to).substr(1);
}

void TradeDates(PageRequest& request, XmlWriter& xml)
{
    struct Row {
        Market market;
        const char* tradeType;
        int type;
        int from, to;
    };
    // Times are written as hour and minute in one number, so 1330 is half past one. They can be
    // compared with each other, but must be converted to minutes before they are added to a Time.
    constexpr Row rows[]
        = { { Market::Stocks, "0", 1, FirstBoardLotOrder, 1330 }, { Market::Stocks, "1", 1, 1340, 1430 },
              { Market::Stocks, "2", 1, 1400, 1430 }, { Market::Stocks, "3", 1, 900, 1330 },
              { Market::Stocks, "5", 1, 900, 1500 }, { Market::Futures, "0", 2, 845, 1345 },
              { Market::Futures, "1", 2, 845, 1345 }, { Market::HongKong, "99", 3, 930, 1600 } };
    Ledger& books = request.Books();
    Time now = books.Now();
    xml.Open("Data");
    for (auto& row : rows) {
        std::string date = books.TradeDateOf(row.market);
        int minute = now.TimeOfDay() / 100;
        // The closing minute is already outside: a session until 1330 is open at 1329 and closed
        // at 1330.
        bool isOpen = now.DateText() == date && minute >= row.from && minute < row.to;
        // Starts with the opening on the trade date: 930 gives 9 * 60 + 30 = 570 minutes, or
        // 34200000 ms. An open market changes at its closing time instead. If the opening has
        // passed and the market is closed, the next change is the opening on the following trade
        // date.
        Time change = Time::FromText(date) + (row.from / 100 * 60 + row.from % 100) * 60000;
        if (isOpen)
            change = Time::FromText(date) + (row.to / 100 * 60 + row.to % 100) * 60000;
        else if (change <= now)
            change = Time::FromText(NextTradeDate(date)) + (row.from / 100 * 60 + row.from % 100) * 60000;
        xml.Element("Row",
            { { "TT", row.tradeType }, { "TradeTime", Hours(row.from, row.to) }, { "HaltTime", "" }, { "TDate", date },
                { "LastTDate", NextTradeDate(date, -1) }, { "NextTDate", NextTradeDate(date) },
                { "State", isOpen ? 1 : 0 }, { "NextState", isOpen ? 0 : 1 }, { "NextChangTime", change.Text() },
                { "Type", row.type } });
    }
    xml.Close();
}

void NoContent(PageRequest&, XmlWriter& xml)
{
    xml.Element("Data");
}

void CheckSign(PageRequest& request, XmlWriter& xml)
{
    if (!request.core.certificates.IsValid(request.P(0), request.P(1), request.P(2), request.P(3)))
        throw PageError { "E021", "憑證簽章驗證失敗" };
    xml.Element("Data");
}

void CertificateState(PageRequest&, XmlWriter& xml)
{
    xml.Open("Data");
    xml.Element("CA", { { "Type", "0" }, { "Msg", Demo("憑證正常") } });
    xml.Close();
}

constexpr Page LoginPageTable[] = {
    { "check", Anonymous, NoContent },
    { "eLogin", Anonymous, Login },
    { "eLogout", UserOnly, Logout },
    { "eChangePwd", Anonymous, ChangePassword }, // also for whom the login is refused until then
    { "etdate", UserOnly, TradeDates },
    { "eCASignCheck", Anonymous, CheckSign },
    { "eCAStatusCheck", UserOnly, CertificateState },
};

}

std::span<const Page> LoginPages()
{
    return LoginPageTable;
}

}
