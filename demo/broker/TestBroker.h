#pragma once

#include "demo/broker/Books.h"
#include "demo/broker/Faults.h"
#include "demo/broker/NewsSource.h"
#include "demo/broker/PriceSource.h"
#include "demo/broker/Setup.h"

#include <functional>
#include <memory>

namespace market {
class Feed;
}

namespace broker {

struct Options {
    std::uint16_t port = 0; // 0 takes a free one
    std::uint64_t seed = 1;
    Time start = Time::FromText("20260105 091500"); // a Monday, fifteen minutes after the opening
    double speed = 0; // market seconds in a second; 0: the clock stands until Advance moves it
    Setup setup = Setup::Default();
    std::shared_ptr<PriceSource> prices; // null: the walking prices of this seed
    std::shared_ptr<NewsSource> news; // null: made-up headlines about them
    std::shared_ptr<const market::Feed> market; // what the web site tells of; null: there is none
    bool hasBusyCustomers = false; // those of salespeople trade by themselves
    bool hasSampleDay = false; // the first user has orders in every state when the day begins
    bool checksStamps = true; // off for tests that move one of the two clocks by hand
    std::string controlToken; // opens /control/ to whoever knows it
};

// A broker and a news server for demonstration and tests, on the loopback address. All operations may be called from
// any thread while clients are connected.
//
//     broker::TestBroker server;
//     server.SetFault({ .kind = broker::FaultKind::Lost, .page = "eOrder" });
//     ... log in at server.Address() as "K200000001" with server.Password("K200000001"), send one order ...
//     EXPECT_EQ(server.Orders().size(), 1u);
//     EXPECT_EQ(server.Orders()[0].arrivals, 1);
//     server.SetPrice("2330", 600);
//     server.Advance(1000);
//     EXPECT_EQ(server.Orders()[0].state, broker::State::Filled);
class TestBroker {
public:
    explicit TestBroker(Options options = {});
    ~TestBroker();
    TestBroker(const TestBroker&) = delete;

    std::uint16_t Port() const;
    std::string Address() const; // "http://127.0.0.1:41000/"
    std::string QueryBase() const; // securities, futures and options; ends in "/"
    std::string OrderBase() const;
    std::string HKQueryBase() const;
    std::string HKOrderBase() const;
    std::string ReportBase() const; // "/report?seq=N" is appended
    std::string NewsHost() const; // "127.0.0.1:41000"

    const Keys& SharedKeys() const; // what client and server must both know to understand each other
    std::string Password(const std::string& user) const;
    std::string Certificate(const std::string& user) const; // key and certificate (PEM) for signing orders
    void SaveCertificates(
        const std::string& folder) const; // of all whose orders must be signed, and the publisher's public key
    std::vector<std::string> Accounts(const std::string& user, Market market) const;

    // Clock and prices.
    Time Now() const;
    void SetTime(Time time); // jumps; orders see nothing of the time between
    void Advance(std::int64_t ms); // lives through it: openings, fills, the night's reset
    void SetPrice(const std::string& code, Decimal price, Decimal size = 1000); // both sides of the book, until reset
    void ClearPrices();

    // Faults.
    void SetFault(const Fault& fault);
    void ClearFaults();
    int FaultHits() const;

    // The exact books.
    std::vector<Order> Orders(const std::string& account = {}) const; // in order of arrival, today's
    std::vector<Fill> Fills(const std::string& account = {}) const;
    std::vector<Arrival> Arrivals() const; // every request since the start, logins and queries included
    Decimal Cash(const std::string& account, const std::string& currency = "TWD") const;
    Decimal Holding(
        const std::string& account, const std::string& code) const; // shares, or contracts (short: negative)
    int Connections() const; // open ones

    void Reset(); // the starting state again: books, clock, prices, faults, sessions

private:
    struct Parts;
    std::unique_ptr<Parts> m_parts;
};

}
