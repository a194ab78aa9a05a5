/*
 * Runs a test broker and the trade library against each other, with keys and certificates in a
 * temporary folder of this process. The constructor prepares the folder, loads the library, takes
 * its first service and signs in; the destructor undoes this in reverse. The other methods bring
 * the accounts, services or broker prices into the state a test needs.
 */
#include "demo/testing/TestTrading.h"

#include "demo/broker/FeedPrices.h"
#include "demo/testing/SecondPlugIn.h"
#include "libs/quotes/DataService.h"
#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/sec/certstore.h"
#include "platform/text/mbcs.h"

#include <stdexcept>
#include <unistd.h>

namespace {

broker::Options ForMovedClocks(broker::Options options)
{
    options.checksStamps = false;
    return options;
}

}

TestTrading::TestTrading(const char* user, broker::Options options)
    : broker(ForMovedClocks(std::move(options)))
    , m_folder(FormatText("%s/trading-%d", GetTempFolder(), getpid()))
{
    // The order matters: the key file lies in this folder, and GxInitData is handed a setup that
    // names it.
    CreateFolder(m_folder);
    broker.SharedKeys().Save(GetSetup().keyFile.Std());
    SetCertificateFolder(m_folder);
    GxInitData(GetSetup());
    GxTSInfo info;
    if (!GxPGetTSInfo(0, &info) || !GxPGetTSObject(info.id, &service))
        throw std::runtime_error("no trade service beside the test program");
    // An empty user leaves the service signed out, for tests that call SignIn themselves.
    if (*user && !SignIn(user))
        throw std::runtime_error("the broker refuses the login");
}

TestTrading::~TestTrading()
{
    // Faults go first, so that none is still set while the library shuts down; the folder goes
    // last, after its users.
    broker.ClearFaults();
    GxFiniData();
    SetCertificateFolder("");
    DeleteFolder(m_folder);
}

broker::Options TestTrading::OnMarket()
{
    auto market = DataService::Get().SharedMarket();
    // The broker starts at the market's present time and takes its prices from the same market, so
    // both agree at the start.
    return { .start = broker::Time::FromMs(market->Now()), .prices = broker::MakeFeedPrices(market, false) };
}

GxSetup TestTrading::GetSetup() const
{
    return { .server = broker.Address(), .keyFile = m_folder + "/keys" };
}

CComPtr<ITSResultLogin> TestTrading::SignIn(const CString& user)
{
    CComPtr<ITSRequest> request;
    CComPtr<ITSResult> result;
    CComPtr<ITSResultLogin> login;
    GxPRequest_Login(service, &request, { .account = user, .password = broker.Password(user.Std()) });
    request->Call();
    while (request->IsBusy()) // by no clock that a test may hold
        usleep(500);
    // A failed login gives a null pointer and leaves accounts and connection state as they were.
    if (!request->GetResult(&result) || !GxPResult_Login(result, &login))
        return {};
    if (!login->certificates.empty())
        broker::WritePrivateFile((m_folder + "/" + user + ".pem").Std(), broker.Certificate(user.Std()));
    // New accounts are appended, so a second user's login keeps those of the first.
    auto accounts = service->GetAccounts();
    accounts.insert(accounts.end(), login->accounts.begin(), login->accounts.end());
    service->SetAccounts(accounts);
    service->SetConnState(GXP_LOGGED_IN);
    return login;
}

void TestTrading::SignOut()
{
    GxPLogout(service);
    service->SetConnState(GXP_IDLE);
}

void TestTrading::LeaveNamesake()
{
    // Leaves one account in the list: the futures account, under the id of the stock account.
    auto account = Account(FuturesAccount);
    CopyFixed(account.id, StockAccount);
    service->SetAccounts({ account });
}

void TestTrading::StartTwoServices()
{
    // Let go before the library is set up anew. It stays empty afterwards, so a caller must fetch
    // the services itself.
    service.Release();
    auto program = GetProgramFolder(), plugins = m_folder + "/Plugin";
    CreateFolder(plugins);
    auto first = FindInstalledFile("Plugin/Oryx.xml");
    WriteWholeFile(plugins + "/First.xml", ReadWholeFile(first).value());
    AddSecondPlugIn(std::filesystem::path(first.Std()).parent_path(), plugins.Std());
    SetProgramFolder(m_folder); // where the second one is looked for
    auto setup = GetSetup();
    setup.pluginFolder = plugins;
    GxInitData(setup);
    // The changed program folder is needed only during GxInitData.
    SetProgramFolder(program);
}

void TestTrading::Fill(const std::string& code, double price)
{
    constexpr int LongEnoughMs = 65'000; // odd lots trade once a minute, and an opening waits for its price
    // The price is set before the clock moves, so that orders meet it as time passes.
    broker.SetPrice(code, broker::Decimal(price));
    broker.Advance(LongEnoughMs);
}
