#pragma once

#include "demo/broker/TestBroker.h"
#include "libs/broker/gxlogin.h"
#include "libs/broker/GxObj.h"
#include "libs/broker/gxorders.h"

// The real plug-ins, signed in to a demonstration broker in this process. One at a time.
//
//     TestTrading trading;
//     ... orders for TestTrading::StockAccount through trading.service ...
//     EXPECT_EQ(trading.broker.Orders().size(), 1u);
//
// The broker's clock stands, so nothing fills until `Fill`, or the broker's own SetPrice and Advance.
class TestTrading {
public:
    static constexpr auto User = "K200000001";
    static constexpr auto StockAccount = "9800-0000017";
    static constexpr auto SecondStockAccount = "9800-0000025";
    static constexpr auto FuturesAccount = "9801-0000033";
    static constexpr auto OverseasAccount = "9802-0000041";
    static constexpr auto SigningUser = "K200000003"; // has a certificate here
    static constexpr auto SigningAccount = "9800-0000066";
    static constexpr auto Nobody = "";
    static constexpr auto FirstService = "Oryx", SecondService = "Next";

    // A broker with two dozen symbols of its own (2330, 2317, 0700, AAPL ...), unless the options are `OnMarket`.
    explicit TestTrading(const char* user = User, broker::Options options = {});
    explicit TestTrading(broker::Options options)
        : TestTrading(User, std::move(options))
    {
    }
    ~TestTrading();

    // Symbols and prices of the market that this process shows, from its present moment.
    static broker::Options OnMarket();

    // Its accounts join those of the service. Null when the broker refuses.
    CComPtr<ITSResultLogin> SignIn(const CString& user);
    void SignOut();
    // Only another client is left, whose futures account has the number of StockAccount.
    void LeaveNamesake();
    // The trade layer starts anew, with the plug-in of a second service. Nobody is signed in until `service` is set to
    // one of them.
    void StartTwoServices();

    AccInfo Account(const char* id = StockAccount) const { return service->FindAccount(id).value(); }
    // Moves the symbol to this price and lets the broker work until the orders that it reaches are filled.
    void Fill(const std::string& code, double price);

    GxSetup GetSetup() const; // for whoever starts the trade layer again, as the trade-session manager does

    broker::TestBroker broker;
    CComPtr<ITSObject> service;

private:
    CString m_folder;
};
