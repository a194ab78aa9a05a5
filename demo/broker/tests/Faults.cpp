/*
 * Tests the faults that a TestBroker can be told to produce. SetFault arms one, a Client sends
 * ordinary requests, and the test compares what the client saw with what stands in the broker's
 * books, because an answer can be lost although its order was taken. Further tests hold a request
 * back, let four threads run into random faults, and spoil the channel that reports orders and
 * fills.
 */
#include "demo/broker/tests/Client.h"

#include <gtest/gtest.h>

#include <atomic>
#include <thread>

using namespace broker;

namespace {

constexpr const char* Account1 = "9800-0000017";

// Buys a single share as an odd lot. The client id at p9 comes back as CID, which lets a test see
// whose answer it got.
std::vector<std::string> SmallOrder(const std::string& clientId)
{
    return { "20260105", "3", "0", "B", "1101", "1", "0", "40", "5", clientId, "", "", "0", "", "R" };
}

}

TEST(Faults, SpoilTheAnswerAsAsked)
{
    TestBroker server;
    Client client(server);
    // M1 gives WrongKey and WrongMethod an envelope to spoil.
    client.method = "M1";
    client.LogIn("K200000001");
    // Expire stands last because it ends the session, and a case after it would get E005 in place
    // of its own fault. Status 0 is what Client::Read leaves for a reply that is missing, cut off
    // or not as long as announced.
    struct {
        Fault fault;
        std::function<bool(const Answer&)> isSpoilt;
    } cases[] = {
        { { FaultKind::Refuse }, [](auto& answer) { return answer.status == 0; } },
        { { FaultKind::Cut, "200" }, [](auto& answer) { return answer.status == 0; } },
        { { FaultKind::Lost }, [](auto& answer) { return answer.status == 0; } },
        { { FaultKind::Status, "503" }, [](auto& answer) { return answer.status == 503; } },
        { { FaultKind::BadXml, "0" }, [](auto& answer) { return answer.status == 200 && !answer.isXml; } },
        { { FaultKind::WrongKey }, [](auto& answer) { return answer.status == 200 && !answer.isXml; } },
        { { FaultKind::WrongMethod }, [](auto& answer) { return !answer.isXml; } },
        { { FaultKind::BadGzip }, [](auto& answer) { return answer.text.empty(); } },
        { { FaultKind::BigHead }, [](auto& answer) { return answer.isXml && answer.headers.size() > 20; } },
        { { FaultKind::Error, "E100" }, [](auto& answer) { return answer.Error() == "E100"; } },
        { { FaultKind::Halt }, [](auto& answer) { return answer.Get("Code") == "E110"; } },
        { { FaultKind::WrongSize, "50" }, [](auto& answer) { return answer.status == 0; } },
        { { FaultKind::Hostile, "3" }, [](auto& answer) { return answer.text.size() > 1 << 20; } },
        { { FaultKind::Expire }, [](auto& answer) { return answer.Error() == "E005"; } },
    };
    for (auto& c : cases) {
        server.SetFault(c.fault);
        EXPECT_TRUE(c.isSpoilt(client.Ask("eOrder", Account1, SmallOrder("x")))) << FaultKindText(c.fault.kind);
    }
    EXPECT_EQ(server.FaultHits(), int(std::size(cases)));
    // Refused, answered with an error or without a session: no order. Halted: a refused one. All others stand in the
    // books.
    EXPECT_EQ(server.Orders().size(), std::size(cases) - 3);
}

TEST(Faults, MakeAnswersThatAreNotThoseOfTheirOrders)
{
    TestBroker server;
    Client client(server);
    client.LogIn("K200000001");
    auto order = [&](const char* id) { return client.Ask("eOrder", Account1, SmallOrder(id)); };
    auto list = [&] { return client.Ask("eQueryAll", Account1); };
    auto first = order("first").Get("OID");

    // Without a value Repeat gives an earlier answer and takes no order. With "1" the order is
    // taken, and the answer alone is that of an earlier one.
    server.SetFault({ FaultKind::Repeat });
    EXPECT_EQ(order("never").Get("OID"), first);
    EXPECT_EQ(server.Orders().size(), 1u);
    server.SetFault({ FaultKind::Repeat, "1" });
    EXPECT_EQ(order("second").Get("CID"), "first");
    server.SetFault({ FaultKind::Foreign, "1" });
    EXPECT_EQ(order("third").Get("Code"), "E121");
    server.SetFault({ FaultKind::Busy });
    EXPECT_EQ(order("fourth").Error(), "E999");
    // These are first, second, third and fourth; the one called never was not taken.
    EXPECT_EQ(server.Orders().size(), 4u);

    server.SetFault({ FaultKind::Swap });
    EXPECT_EQ(list().Get("CID"), "fourth");
    server.SetFault({ FaultKind::NoIds });
    EXPECT_EQ(list().Get("CID"), "");
    server.SetFault({ FaultKind::NoRows });
    EXPECT_TRUE(list().Rows().empty());
    // Bound to the query's page, so that the order in between does not use the fault up. One query
    // then misses the fifth order, and the next one shows it.
    server.SetFault({ .kind = FaultKind::Stale, .page = "eQueryAll" });
    order("fifth");
    EXPECT_EQ(list().Rows().size(), 4u);
    EXPECT_EQ(list().Rows().size(), 5u);
}

TEST(Faults, HoldARequestUntilTheyAreCleared)
{
    TestBroker server;
    Client client(server);
    client.LogIn("K200000001");
    // Bound to eOrder, so that the query below gets through while the order is held.
    server.SetFault({ .kind = FaultKind::Late, .value = "600000", .page = "eOrder" });
    std::thread sender([&, other = client]() mutable { other.Ask("eOrder", Account1, SmallOrder("late")); });
    // A hit shows that the order has reached the broker. Without this wait the query might come
    // before it and prove nothing.
    while (!server.FaultHits())
        std::this_thread::yield();
    EXPECT_TRUE(client.Ask("eQueryAll", Account1).Rows().empty());
    server.ClearFaults();
    sender.join();
    EXPECT_EQ(server.Orders().size(), 1u);
}

// What a terminal does after a storm: its own notes and the broker's books must agree, whatever happened on the way.
TEST(Faults, LeaveTheBooksExact)
{
    TestBroker server({ .seed = 7 });
    Client login(server);
    login.LogIn("K200000001");
    // Hits of -1 keep a fault in force until it is cleared, and each strikes by chance. The login
    // is already done, so the storm meets orders alone.
    for (auto kind :
        { FaultKind::Refuse, FaultKind::Cut, FaultKind::Lost, FaultKind::Status, FaultKind::BadXml, FaultKind::Double })
        server.SetFault({ .kind = kind, .value = "500", .page = "eOrder", .hits = -1, .chance = 0.05 });
    constexpr int Threads = 4;
    constexpr int OrdersEach = 250;
    std::atomic<int> known = 0;
    std::vector<std::thread> threads;
    for (int t = 0; t < Threads; ++t)
        threads.emplace_back([&, t, client = login]() mutable {
            // An answer that was lost or cannot be read gives "no row", so known counts the orders
            // whose id reached the client.
            for (int i = 0; i < OrdersEach; ++i)
                known += !client.Ask("eOrder", Account1, SmallOrder(std::to_string(t) + "-" + std::to_string(i)))
                              .Get("OID")
                              .starts_with("no row");
        });
    for (auto& thread : threads)
        thread.join();

    std::map<std::string, int> byClientId;
    for (auto& order : server.Orders()) {
        ++byClientId[order.clientId];
        // Double makes two orders out of one request, so each of the two still has a single
        // arrival.
        EXPECT_EQ(order.arrivals, 1);
    }
    // Each request has a client id of its own, so an id missing from the books belongs to a
    // request that was refused.
    int refused = Threads * OrdersEach - int(byClientId.size());
    int spoilt = 0;
    int doubled = 0;
    for (auto& arrival : server.Arrivals()) {
        spoilt += arrival.page == "eorder" && arrival.result != "ok";
        doubled += arrival.orderIds.size() == 2;
    }
    // If, say, 50 of the 1000 requests are refused and 190 answers spoilt, 760 ids must be known.
    EXPECT_EQ(known, Threads * OrdersEach - refused - spoilt);
    EXPECT_EQ(server.Orders().size(), byClientId.size() + doubled);
    // 1000 requests at a chance of 0.05 give about 50 hits for a kind, so these bounds leave room.
    // They make sure that the storm took place at all.
    EXPECT_GT(refused, 20);
    EXPECT_GT(spoilt, 80);
    EXPECT_GT(doubled, 20);

    // Sending the same request again is a second order, and is noticed.
    server.ClearFaults();
    // The form is built once, so that stamp, check value and client id are the same both times.
    std::string form = login.Form(Account1, SmallOrder("again"));
    login.Post("/o/eOrder.aspx", form);
    login.Post("/o/eOrder.aspx", form);
    EXPECT_EQ(server.Orders().back().arrivals, 2);
}

TEST(Faults, ReachTheReportChannel)
{
    TestBroker server;
    server.SetPrice("1101", 40);
    Client client(server);
    client.LogIn("K200000001");
    server.SetFault({ .kind = FaultKind::DupFill });
    // The skip lets the first order's reports pass in their order; those of the second order are
    // the ones that change places.
    server.SetFault({ .kind = FaultKind::Reorder, .skip = 1 });
    client.Ask("eOrder", Account1, SmallOrder("1"));
    // A little over a minute, since odd lots are matched once a minute.
    server.Advance(61000);
    std::string first = client.Report(0).text;
    auto lines = Split(first, '\n');
    // Three reports, namely the order, its fill and the same fill again, and the empty piece after
    // the last line end.
    ASSERT_EQ(lines.size(), 4u) << first;
    EXPECT_EQ(Split(lines[1], '\t')[3], Split(lines[2], '\t')[3]);
    // The literal is split because \x074 would be read as one character.
    EXPECT_NE(lines[1].find("\x07"
                            "4\x06"),
        std::string::npos);

    client.Ask("eOrder", Account1, SmallOrder("2"));
    server.Advance(61000);
    lines = Split(client.Report(3).text, '\n');
    // Reports 4 and 5 and the empty piece at the end.
    ASSERT_EQ(lines.size(), 3u);
    EXPECT_NE(lines[0].find("1\x06"
                            "5\x07"),
        std::string::npos)
        << "the fill comes first";

    // A waiting request is answered as soon as something happens.
    std::string late;
    std::thread reader([&, other = client]() mutable { late = other.Report(5).text; });
    // Waits until the reader is connected, so that the order is placed while its request for
    // reports after 5 is open.
    while (server.Connections() == 0)
        std::this_thread::yield();
    client.Ask("eOrder", Account1, SmallOrder("3"));
    reader.join();
    EXPECT_TRUE(late.starts_with("6\t1\t9800-0000017\t")) << late;
}
