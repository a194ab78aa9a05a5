/*
 * Gives a test its own broker, its own folder and a service object wired to both. The constructor
 * prepares the folder, the log and the key file before it obtains the service. LogIn then runs the
 * login page, whose results land in theLogin, and feeds them back into the service. After that
 * SendOrder or a direct RunBatchByUrl works with the member account, and ReadLogs shows what was
 * written meanwhile.
 */
#pragma once

#include "demo/broker/TestBroker.h"
#include "libs/broker/tsobj.h"
#include "libs/program/QOLog.h"
#include "modules/tsOryx/engine/Texts.h"
#include "platform/file/path.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sstream>

extern "C" int GetTSObject(ITSObj** object);

// What the pages for tests leave behind: the attributes of the last login's Data element.
extern std::map<std::string, std::string> theLogin;

// Commands of the pages for tests (Pages.cpp), in market 1.
enum TestCommand { LoginCommand = 101, OrderCommand = 102, ListCommand = 103 };

// A terminal that is logged in to a broker of its own, with the module's files in a folder of its own.
class Terminal : public testing::Test {
protected:
    explicit Terminal(broker::Options options = {})
        : broker(std::move(options))
    {
        // A folder left by a process with the same id would otherwise mix its logs into ReadLogs.
        std::filesystem::remove_all(folder);
        std::filesystem::create_directories(folder);
        SetProgramFolder(folder.string());
        QOLogInit((folder / "Log").c_str(), 255, FALSE, 200);
        broker.SharedKeys().Save(folder / "keys");
        // Hands over a reference that the destructor gives back with Release.
        GetTSObject(&service);
    }
    ~Terminal() override
    {
        service->Release();
        std::filesystem::remove_all(folder);
    }

    void Init(const std::string& more = {}, const std::string& port = {})
    {
        // Without a port, queries and orders go to the broker's two addresses. With one, both go
        // to that port on this machine, so a test can put another server in the broker's place.
        auto base = port.empty() ? broker.QueryBase() : "http://127.0.0.1:" + port + "/";
        auto orders = port.empty() ? broker.OrderBase() : base;
        EXPECT_TRUE(service->Init("<TSInitData><KeyFile>" + (folder / "keys").string() + "</KeyFile><StockServer>"
            + base + "</StockServer><StockServerForTrade>" + orders
            + "</StockServerForTrade><HttpTimeout>5</HttpTimeout>" + more + "</TSInitData>"));
    }

    void LogIn(const std::string& settings = {})
    {
        // The account number is not known before the login, so the user's id fills its place until
        // the broker's answer is in.
        account.UserId = account.AccountId = user;
        account.Password = broker.Password(user);
        account.MarketKind = 1;
        service->SetSupportFlags(0xFF);
        service->SetSessionLists({ user }, { user }, "");
        Init("<StockPwdLevel>1</StockPwdLevel>");
        CString result;
        // A failed ASSERT leaves only LogIn. The calling test goes on unless it checks for the
        // failure, and the account then still carries the user's id.
        ASSERT_EQ(service->RunBatchByUrl(
                      1, LoginCommand, { &account }, nullptr, { { "0", "", "1.0", "" } }, nullptr, result, nullptr),
            TSRUN_SUCCESS)
            << result.GetString();

        // From here on the account is the first stock account, and the session lists are set again
        // to match it.
        account.AccountId = broker.Accounts(user, broker::Market::Stocks).at(0);
        service->SetSessionLists({ user }, { account.AccountId }, theLogin["LoginInfo"]);
        // The second Init brings in the caller's settings, which are therefore not yet in force
        // during the login itself.
        Init("<StockPwdLevel>0</StockPwdLevel>" + settings);
        service->SetAesSeed(user, theLogin["Seed"]);
        service->SetUserKey(user, theLogin["ChkKey"]);
        service->SetLoginInfoText(theLogin["LoginInfo"]);
    }

    int SendOrder(CResultSet* set = nullptr)
    {
        // The columns count by position, so an added or dropped one shifts the meaning of those
        // behind it.
        TSRows rows { { "", "0", "0", "1", "2330", "1", "0", "590", "5", "客戶", "", "", "", "", "0" } };
        return service->RunBatchByUrl(1, OrderCommand, { &account }, nullptr, rows, nullptr, result, set);
    }

    // Everything that the module wrote to its logs.
    std::string ReadLogs() const
    {
        std::stringstream text;
        for (auto& entry : std::filesystem::directory_iterator(folder / "Log"))
            text << std::ifstream(entry.path()).rdbuf();
        return text.str();
    }

    // Process id and test name keep tests that run at the same time out of each other's folders.
    const std::filesystem::path folder = std::filesystem::path(testing::TempDir())
        / ("tsOryx" + std::to_string(getpid()) + testing::UnitTest::GetInstance()->current_test_info()->name());
    const std::string user = "K200000001";
    broker::TestBroker broker;
    ITSObj* service = nullptr;
    TSAccount account;
    CString result;
};
