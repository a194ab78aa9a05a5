/*
 * Keeps the process's login session and a queue of notifications for a window. A login runs on its
 * own thread: Login numbers the attempt, Answer asks the directory without the lock and stores the
 * result only if the number is still current. The mutex isn't recursive, so methods that take it
 * are called before locking or after unlocking, while Profile and Users expect it to be held.
 */
#include "libs/login/LoginService.h"

#include "libs/connect/Connect.h"
#include "platform/sec/cipher.h"
#include "platform/sync/queue.h"

#include <algorithm>
#include <cstring>
#include <thread>

namespace {

CString TextOf(int result)
{
    switch (result) {
    case market::LoginAccepted:
    case market::LoginMaintenance:
    case market::LoginOldVersion:
        return {}; // the program has texts of its own
    case market::LoginWrongPassword:
        return "wrong id or password";
    case market::LoginNoServer:
        return "no server answers";
    default:
        return FormatText("refused with code %d", result);
    }
}

// A login that was accepted and that nobody uses.
void Leave(market::Directory& users, const market::LoginAnswer& answer)
{
    if (answer.result == market::LoginAccepted)
        users.Logout(answer.serviceKey);
}

}

LoginService& LoginService::Get()
{
    // Not deleted, because a detached login thread may still use it while the process ends.
    static auto* service = new LoginService;
    return *service;
}

const market::Account& LoginService::Profile()
{
    if (account)
        return *account;
    // The guest is fetched once and kept until Stop. The reference returned here lasts only while
    // the lock is held.
    if (!m_guest)
        m_guest = Users()->GetGuest();
    return *m_guest;
}

std::shared_ptr<market::Directory> LoginService::Users()
{
    if (!m_users)
        m_users = ConnectDirectory();
    return m_users;
}

void LoginService::SetWindow(HWND window)
{
    std::lock_guard guard(lock);
    m_window = window;
    // What was queued without a window has had no message yet, so the new window is told now.
    if (window && !m_waiting.empty())
        PostMessage(window, WM_QOS_NOTIFY, QOSDataWaiting);
}

void LoginService::Notify(int kind, const void* payload, std::size_t size)
{
    std::lock_guard guard(lock);
    auto* bytes = static_cast<const char*>(payload);
    m_waiting.emplace_back(kind, std::vector<char>(bytes, bytes + size));
    // Only the first entry of an empty queue posts a message, so the receiver must call Take until
    // it returns 0.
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
    // An entry longer than the buffer is cut, and its rest is lost, as it has already left the
    // queue.
    auto count = std::min(size, bytes.size());
    std::memcpy(buffer, bytes.data(), count);
    // 0 means that nothing waits, so an entry without bytes counts as 1.
    return std::max<std::size_t>(count, 1);
}

bool LoginService::Login(Attempt attempt)
{
    // Makes an earlier attempt outdated, and takes the lock itself, so it comes first.
    Abort();
    std::lock_guard guard(lock);
    connState = 1;
    std::thread([this, attempt = std::move(attempt), number = m_attempt]() mutable {
        Answer(attempt, number);
        WipeText(attempt.password);
    }).detach(); // a slow service holds nobody up who has given up, or ends the program
    return true;
}

void LoginService::Answer(const Attempt& attempt, unsigned number)
{
    std::shared_ptr<market::Directory> users;
    {
        std::lock_guard guard(lock);
        if (number != m_attempt)
            return;
        // This pointer keeps the directory alive during the request, even if Stop drops the
        // service's own.
        users = Users();
    }
    auto answer
        = m_isTradeLogin ? users->LoginTradeAccount(attempt.account) : users->Login(attempt.account, attempt.password);
    std::unique_lock guard(lock);
    // Aborted or replaced during the request. The directory may have opened a session all the
    // same, which has to be closed there.
    if (number != m_attempt) {
        guard.unlock();
        Leave(*users, answer);
        return;
    }
    // 0 is logged out, 1 a login under way, 2 logged in.
    connState = answer.result == market::LoginAccepted ? 2 : 0;
    lastError = answer.message.empty() ? TextOf(answer.result) : CString(answer.message);
    if (answer.result == market::LoginAccepted) {
        account = std::move(answer.account);
        serviceKey = answer.serviceKey;
    }
    PostMessage(attempt.notify, WM_QOS_NOTIFY, QOS_LoginAnswer, answer.result);
}

bool LoginService::IsPasswordOf(std::string_view user, std::string_view password)
{
    std::unique_lock guard(lock);
    auto users = Users();
    guard.unlock();
    // Opens a session of its own and closes it again; the current login isn't touched.
    auto answer = users->Login(user, password);
    Leave(*users, answer);
    return answer.result == market::LoginAccepted;
}

bool LoginService::ChangePassword(std::string_view password)
{
    std::unique_lock guard(lock);
    lastError.Empty();
    if (!account || password.empty())
        return false;
    auto users = Users();
    auto user = account->id;
    guard.unlock();
    return users->ChangePassword(user, password);
}

void LoginService::Abort()
{
    std::lock_guard guard(lock);
    ++m_attempt;
    // Only a login under way is reset; a finished one stays at 2.
    if (connState == 1)
        connState = 0;
}

bool LoginService::EndLogin()
{
    // Without this, a login still under way could set the account again after it was cleared.
    Abort();
    std::unique_lock guard(lock);
    if (!account)
        return false;
    account.reset();
    connState = 0;
    auto key = std::exchange(serviceKey, {});
    auto users = Users();
    guard.unlock();
    users->Logout(key.Std());
    return true;
}

void LoginService::Logout()
{
    std::int32_t result = market::LoggedOut;
    if (EndLogin())
        Notify(QOS_LoginAnswer, &result, sizeof result);
}

void LoginService::AddServer(const QosServerEntry& server)
{
    std::lock_guard guard(lock);
    servers.push_back(server);
}

void LoginService::Stop()
{
    // Comes before the directory is dropped, since logging out needs it.
    EndLogin();
    SetWindow(nullptr);
    std::lock_guard guard(lock);
    servers.clear();
    connState = 0;
    m_guest.reset();
    m_users.reset();
}
