/*
 * Answers logins, password changes and update queries of the demonstration from an XML file of
 * accounts. A changed password is written to demo.xml in the program folder, which from then on is
 * read in place of the delivered one. Read() loads the file once and keeps the result in m_known
 * until ChangePassword() drops it; m_lock guards both.
 */
#include "libs/connect/Connect.h"
#include "libs/market/demo/Accounts.h"
#include "platform/base/log.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/res/texts.h"

#include <chrono>
#include <mutex>
#include <sys/stat.h>
#include <thread>

namespace {

using namespace std::chrono_literals;

constexpr auto AnswerDelay = 300ms; // as long as a near server takes
constexpr DialogText DamageText { 61672, "示範帳號檔 %s 已損毀，刪除它或重新安裝即可恢復原有的帳號與密碼" };

CString OwnAccountsFile()
{
    return GetProgramFolder() + "/demo.xml";
}

// There is one of the user's own once he has changed a password.
CString AccountsFile()
{
    return PathFileExists(OwnAccountsFile()) ? OwnAccountsFile() : FindInstalledFile("demo.xml");
}

// What an update has brought since then reaches him, too.
void RenewOwnAccounts()
{
    auto own = ToNativePath(OwnAccountsFile()), delivered = ToNativePath(FindInstalledFile("demo.xml"));
    struct stat written {}, installed {};
    // The delivered file may keep an old modification time when it is unpacked, but its status
    // change tells when it came onto this disk. Writing the merged file makes that the newer one,
    // so each update is taken over once. Without an own file stat() fails and nothing is done.
    if (own == delivered || stat(own.c_str(), &written) != 0 || stat(delivered.c_str(), &installed) != 0
        || installed.st_ctim.tv_sec <= written.st_mtim.tv_sec)
        return;
    if (auto text = market::Accounts::WithPasswordsOf(own, delivered))
        WriteWholeFile(own, *text);
}

// The delivered file doesn't step in by itself: that would undo a changed password.
std::string DescribeDamage()
{
    return FormatText(DamageText, AccountsFile());
}

// The users of the demonstration. Whoever has changed a password has a copy of their file.
class DemoDirectory : public market::Directory {
public:
    market::LoginAnswer Login(std::string_view user, std::string_view password) override
    {
        return Answer([&](auto& known) { return known.Login(user, password); });
    }

    market::LoginAnswer LoginTradeAccount(std::string_view account) override
    {
        return Answer([&](auto& known) { return known.LoginTradeAccount(account); });
    }

    market::Account GetGuest() override
    {
        auto known = Read();
        // The caller gets an account even when the file can't be read.
        return known ? known->Default() : market::Account { .id = "demo", .fullId = "demo" };
    }

    bool ChangePassword(std::string_view user, std::string_view password) override
    {
        std::lock_guard guard(m_lock);
        auto text = market::Accounts::WithPassword(ToNativePath(AccountsFile()), std::string(user), password);
        if (!text || !WriteWholeFile(OwnAccountsFile(), *text))
            return false;
        // The next Read() loads the new file. Accounts handed out before live on through their
        // shared_ptr.
        m_known.reset();
        return true;
    }

    std::vector<market::Update> GetUpdates() override
    {
        auto known = Read();
        return known ? known->Updates() : std::vector<market::Update>();
    }

private:
    std::shared_ptr<const market::Accounts> Read() // null without the file
    {
        std::lock_guard guard(m_lock);
        if (m_known)
            return m_known;
        // Has to come before the load, which then finds the merged file. A failed load isn't
        // remembered: m_known stays null and the next call tries again.
        RenewOwnAccounts();
        if (auto loaded = market::Accounts::Load(ToNativePath(AccountsFile())))
            m_known = std::make_shared<market::Accounts>(std::move(*loaded));
        return m_known;
    }

    template <class Login> market::LoginAnswer Answer(Login login)
    {
        // Outside the lock, so that logins at the same time don't wait for one another.
        std::this_thread::sleep_for(AnswerDelay);
        auto known = Read();
        if (!known) {
            LogProblem("The file of the demo service's users is missing or damaged.");
            return { market::LoginMaintenance, DescribeDamage() };
        }
        auto answer = login(*known);
        answer.serviceKey = market::Accounts::MakeServiceKey();
        return answer;
    }

    std::mutex m_lock;
    std::shared_ptr<const market::Accounts> m_known;
};

}

std::shared_ptr<market::Directory> ConnectDirectory()
{
    return std::make_shared<DemoDirectory>();
}
