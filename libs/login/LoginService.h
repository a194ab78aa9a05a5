#pragma once

#include "libs/login/QOSProxy.h"
#include "libs/market/Directory.h"
#include "platform/text/string.h"

#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <set>
#include <vector>

// The login service behind the QOS functions: one session for the process.
class LoginService {
public:
    static LoginService& Get();

    void SetWindow(HWND window);
    void Notify(int kind, const void* payload, std::size_t size);
    std::size_t Take(int& kind, void* buffer, std::size_t size);

    struct Attempt {
        HWND notify = nullptr;
        CString account;
        std::string password;
    };
    bool Login(Attempt attempt);
    void Logout();
    void Abort();
    // Of any user of the service, whoever is logged in.
    bool IsPasswordOf(std::string_view user, std::string_view password);
    bool ChangePassword(std::string_view password); // of the user who is logged in

    void SetTradeLogin(bool isOn) { m_isTradeLogin = isOn; } // accounts come from a broker that has accepted them
    void AddServer(const QosServerEntry& server);
    void Stop();

    // Any member below is read and written under this lock.
    std::mutex lock;
    int connState = 0;
    int initState = 0;
    bool checksVersions = true;
    CString lastError;
    std::optional<market::Account> account; // while logged in
    CString serviceKey;
    std::map<std::pair<int, CString>, CString> userItems; // set by the program; before those of the account
    std::map<int, CString> loginItems;
    std::vector<QosServerEntry> servers;

    struct TradeService {
        CString name;
        bool isOn = false;
        std::vector<QOS_ACCOUNTINFO> accounts;
        std::map<int, QOS_TDATE> dates;
        std::map<int, QOS_ACCTDATE> accountDates;
        std::map<std::pair<CString, int>, int> subTypes; // by product and date type
        std::map<int, int> sessions;
        std::map<std::pair<CString, int>, CString> holdings; // by account and kind
    };
    std::map<CString, TradeService> tradeServices;

    // The user's; before any login the guest's.
    const market::Account& Profile();
    std::shared_ptr<market::Directory> Users();

private:
    void Answer(const Attempt& attempt, unsigned number);
    bool EndLogin(); // false: nobody is logged in

    std::shared_ptr<market::Directory> m_users; // shared, so that a login can use it without the lock
    std::optional<market::Account> m_guest;
    bool m_isTradeLogin = false;
    unsigned m_attempt = 0; // an answer to an older one is dropped
    HWND m_window = nullptr;
    std::deque<std::pair<int, std::vector<char>>> m_waiting;
};
