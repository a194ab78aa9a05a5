#include "libs/login/VelProxy.h"

#include "libs/login/LoginService.h"
#include "libs/program/TaskQueue.h"
#include "platform/sync/queue.h"

#include <map>
#include <set>

namespace {

// Customers are verified against the accounts that the login names for the salesperson.
class SalesService {
public:
    static SalesService& Get()
    {
        static auto* service = new SalesService;
        return *service;
    }

    struct Request final : IVelVerify {
        VelVerdict verdict;
        bool isAnswered = false;
        const VelVerdict& GetVerdict() const override { return verdict; }
    };

    std::mutex lock;
    HWND window = nullptr;
    bool isConnected = false;
    unsigned long lastHandle = 0;
    std::map<unsigned long, std::unique_ptr<Request>> requests;
    std::set<CString> registered;
    CTaskQueue queue { "VelVerify" };
};

std::vector<CString> GetServedAccounts(const char* branch)
{
    auto info = QOSGetVelInfo();
    std::vector<CString> accounts;
    CString text(info.branch == branch ? info.accounts : "");
    for (int start = 0; start >= 0 && start < text.GetLength();)
        accounts.push_back(text.Tokenize(",", start));
    return accounts;
}

void Answer(unsigned long handle, const VelParamVerify& customer)
{
    CString asked(customer.account);
    asked.TrimLeft('0'); // callers fill numbers up
    auto accounts = GetServedAccounts(customer.bid);
    auto served = std::ranges::find_if(accounts, [&](CString account) { return account.TrimLeft('0') == asked; });
    bool isServed = served != accounts.end();
    bool isRight = isServed && LoginService::Get().IsPasswordOf(*served, customer.password);
    auto& service = SalesService::Get();
    std::lock_guard guard(service.lock);
    auto found = service.requests.find(handle);
    if (found == service.requests.end())
        return;
    auto& request = *found->second;
    request.verdict.status = !isServed ? VelNoAccount : isRight ? VelAccepted : VelWrongPassword;
    request.isAnswered = true;
    PostMessage(
        service.window, WM_VEL_NOTIFY, service.isConnected ? VelAnswered : VelNoServer, static_cast<LPARAM>(handle));
}

}

int VelVerify(const VelParamVerify* customer, unsigned long* handle)
{
    auto& service = SalesService::Get();
    {
        std::lock_guard guard(service.lock);
        *handle = ++service.lastHandle;
        service.requests[*handle] = std::make_unique<SalesService::Request>();
    }
    service.queue.Start();
    service.queue.Push([number = *handle, customer = *customer] { Answer(number, customer); });
    return 1;
}

IVelVerify* VelGetInterfaceVerify(unsigned long handle)
{
    auto& service = SalesService::Get();
    std::lock_guard guard(service.lock);
    auto found = service.requests.find(handle);
    return found != service.requests.end() && found->second->isAnswered ? found->second.get() : nullptr;
}

void VelRelease(unsigned long handle)
{
    auto& service = SalesService::Get();
    std::lock_guard guard(service.lock);
    service.requests.erase(handle);
}

VelSalesAuth VelGetSalesAuth(const VelParamSales& sales)
{
    auto accounts = GetServedAccounts(sales.bid);
    return { accounts.empty() ? VelSalesAuth::None : VelSalesAuth::Accounts, std::move(accounts) };
}

int VelUniqueAID(const char* account, int isRegistered)
{
    auto& service = SalesService::Get();
    std::lock_guard guard(service.lock);
    return isRegistered ? service.registered.insert(account).second : service.registered.erase(account) > 0;
}

int VelAsyncTDFReady(const char*)
{
    return 0;
}
void VelSetServerTime(long, long) { } // for a live service

void VelSetNotifyWnd(HWND window)
{
    std::lock_guard guard(SalesService::Get().lock);
    SalesService::Get().window = window;
}

int VelConnect()
{
    std::lock_guard guard(SalesService::Get().lock);
    SalesService::Get().isConnected = true;
    return 1;
}

void VelDisconnect()
{
    auto& service = SalesService::Get();
    service.queue.Stop(true);
    std::lock_guard guard(service.lock);
    service.isConnected = false;
    service.requests.clear();
}
