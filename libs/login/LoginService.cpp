#include "libs/login/LoginService.h"

#include "platform/base/log.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/res/texts.h"
#include "platform/sec/cipher.h"
#include "platform/sync/queue.h"

#include <algorithm>
#include <chrono>
#include <cstring>
#include <sys/stat.h>

namespace {

using namespace std::chrono_literals;

constexpr DialogText DamageText { 61672, "示範帳號檔 %s 已損毀，刪除它或重新安裝即可恢復原有的帳號與密碼" };
constexpr auto AnswerDelay = 300ms; // as long as a near server takes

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

CString TextOf(int result)
{
    switch (result) {
    case QOSR_Accepted:
    case QOSR_Maintenance:
    case QOSR_OldVersion:
        return {}; // the program has texts of its own
    case QOSR_WrongPassword:
        return "wrong id or password";
    case QOSR_NoServer:
        return "no server answers";
    default:
        return FormatText("refused with code %d", result);
    }
}

}

LoginService& LoginService::Get()
{
    static auto* service = new LoginService;
    return *service;
}

const market::Account& LoginService::Profile()
{
    static const market::Account none { .id = "demo", .fullId = "demo" };
    if (account)
        return *account;
    return KnownUsers() ? m_accounts->Default() : none;
}

std::shared_ptr<const market::Accounts> LoginService::KnownUsers()
{
    if (m_accounts)
        return m_accounts;
    RenewOwnAccounts();
    if (auto loaded = market::Accounts::Load(ToNativePath(AccountsFile())))
        m_accounts = std::make_shared<market::Accounts>(std::move(*loaded));
    return m_accounts;
}

std::vector<market::Update> LoginService::Updates()
{
    return KnownUsers() ? m_accounts->Updates() : std::vector<market::Update>();
}

void LoginService::SetWindow(HWND window)
{
    std::lock_guard guard(lock);
    m_window = window;
    if (window && !m_waiting.empty())
        PostMessage(window, WM_QOS_NOTIFY, QOSDataWaiting);
}

void LoginService::Notify(int kind, const void* payload, std::size_t size)
{
    std::lock_guard guard(lock);
    auto* bytes = static_cast<const char*>(payload);
    m_waiting.emplace_back(kind, std::vector<char>(bytes, bytes + size));
    if (m_window && m_waiting.size() == 1)
        PostMessage(m_window, WM_QOS_NOTIFY, QOSDataWaiting);
}

std::size_t LoginService::Take(int& kind, void* buffer, std::size_t size)
{
    std::lock_guard guard(lock);
    if (m_waiting.empty())
        return 0;
    auto [ownKind, bytes] = std::move(m_waiting.front());
    m_waiting.pop_front();
    kind = ownKind;
    auto count = std::min(size, bytes.size());
    std::memcpy(buffer, bytes.data(), count);
    return std::max<std::size_t>(count, 1);
}

bool LoginService::Login(Attempt attempt)
{
    Abort();
    std::lock_guard guard(lock);
    connState = 1;
    m_isStopping = false;
    auto number = ++m_attempt;
    m_worker = std::thread([this, attempt = std::move(attempt), number]() mutable {
        {
            std::unique_lock wait(lock);
            m_wake.wait_for(wait, AnswerDelay, [&] { return m_isStopping || number != m_attempt; });
        }
        Answer(attempt, number);
        WipeText(attempt.password);
    });
    return true;
}

void LoginService::Answer(const Attempt& attempt, unsigned number)
{
    market::LoginAnswer answer { QOSR_Maintenance, DescribeDamage(), {} };
    std::shared_ptr<const market::Accounts> known;
    {
        std::lock_guard guard(lock);
        if (number != m_attempt)
            return;
        known = KnownUsers();
    }
    if (known)
        answer = m_isTradeLogin ? known->LoginTradeAccount(attempt.account)
                                : known->Login(attempt.account, attempt.password);
    else
        LogProblem("The file of the demo service's users is missing or damaged.");
    {
        std::lock_guard guard(lock);
        if (number != m_attempt)
            return;
        connState = answer.result == QOSR_Accepted ? 2 : 0;
        lastError = answer.message.empty() ? TextOf(answer.result) : CString(answer.message);
        if (answer.result == QOSR_Accepted) {
            account = std::move(answer.account);
            serviceKey = market::Accounts::MakeServiceKey();
        }
    }
    PostMessage(attempt.notify, WM_QOS_NOTIFY, QOS_LoginAnswer, answer.result);
}

bool LoginService::IsPasswordOf(std::string_view user, std::string_view password)
{
    std::unique_lock guard(lock);
    auto known = KnownUsers();
    guard.unlock();
    return known && known->Login(user, password).result == market::LoginAccepted;
}

bool LoginService::ChangePassword(std::string_view password)
{
    std::lock_guard guard(lock);
    lastError.Empty();
    auto text = account && !password.empty()
        ? market::Accounts::WithPassword(ToNativePath(AccountsFile()), account->id, password)
        : std::nullopt;
    if (!text || !WriteWholeFile(OwnAccountsFile(), *text))
        return false;
    m_accounts.reset();
    return true;
}

void LoginService::Abort()
{
    std::thread worker;
    {
        std::lock_guard guard(lock);
        ++m_attempt;
        m_isStopping = true;
        worker = std::move(m_worker);
        if (connState == 1)
            connState = 0;
    }
    m_wake.notify_all();
    if (worker.joinable())
        worker.join();
}

void LoginService::Logout()
{
    Abort();
    {
        std::lock_guard guard(lock);
        if (!account)
            return;
        account.reset();
        serviceKey.Empty();
        connState = 0;
    }
    std::int32_t result = QOSR_LoggedOut;
    Notify(QOS_LoginAnswer, &result, sizeof result);
}

void LoginService::AddServer(const QosServerEntry& server)
{
    std::lock_guard guard(lock);
    servers.push_back(server);
}

void LoginService::Stop()
{
    Abort();
    SetWindow(nullptr);
    std::lock_guard guard(lock);
    servers.clear();
    account.reset();
    serviceKey.Empty();
    connState = 0;
    m_accounts.reset();
}
