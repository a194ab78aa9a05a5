/*
 * Sends some ten thousand random orders while the broker spoils part of the traffic, then holds
 * what the client said about each order against the broker's books. GiveOrders makes the rows and
 * files each answer in the shared map under the order's client text, CancelOne draws from that
 * map, and SpoilOrders sets the faults that run until they are cleared. After that the test looks
 * for doubled or misreported orders, and CompareBooks reads the lists back through the client. The
 * lists can only be compared once the faults are gone, as they must succeed.
 */
#include "modules/tsOryx/tests/Trading.h"

#include <map>
#include <random>

using broker::FaultKind;
using broker::State;

namespace {

// A lower bound: the loop stops after the batch that reaches it, so up to 59 orders more can be
// given.
constexpr std::size_t OrderCount = 10'000;

// One order as the terminal gave it, and what it was told.
struct Given {
    int market;
    // The outcome of the whole call, so the orders of one batch share it.
    int outcome;
    // The answer for this order alone. It can be true although the call was a success.
    bool isRefused;
    // Stays empty when no id came back, and then the order can't be cancelled.
    CString id;
};

}

// Whatever breaks on the way: an order is placed once or not at all, what was told is true, what is unclear is called
// so, and a later list tells the same as the broker's own books.
class Money : public Trading {
protected:
    // The fixed seed repeats the same sequence of numbers in each run, so a failure can be looked
    // into again.
    std::mt19937 random { 7 };
    std::map<std::string, Given> given; // by the client's text, which no two orders share

    // Gives 0 to count - 1. The count must be above zero, as it's the divisor.
    int Pick(int count) { return static_cast<int>(random() % static_cast<unsigned>(count)); }

    TSTexts MakeOrder(int market)
    {
        // The number comes from the size of the map, and the empty entry made next raises that
        // size. So the orders of one batch get c0, c1, c2 before any of them has been sent.
        auto client = "c" + std::to_string(given.size());
        given[client] = {};
        auto side = Pick(2) ? "1" : "2";
        auto quantity = std::to_string(1 + Pick(3));
        TSTexts row;
        if (market == Futures) {
            row = FuturesOrder("FITX01", side, quantity.c_str(), std::to_string(17400 + Pick(300)).c_str());
            // The client's text has its own column in each market, and it must be set before the
            // row is made into a batch row.
            row[12] = client;
        } else if (market == HongKong) {
            // Pick(20) is zero once in twenty, so about 5 in 100 of these orders carry the price
            // 300.01.
            row = HKOrder("0700", side, quantity.c_str(), Pick(20) ? "300" : "300.01");
            row[11] = client;
        } else {
            row = StockOrder(
                Pick(20) ? "2330" : "0000", side, quantity.c_str(), std::to_string(570 + Pick(40)).c_str(), "3");
            row[9] = client;
        }
        return row;
    }

    // Tells an order's record by its client text's number.
    template <class Record> void Note(std::size_t number, int market, int outcome, const CResultCache& record)
    {
        // A cast to a reference throws when the record is of another type, so a wrong kind of
        // record can't pass unnoticed.
        auto& order = dynamic_cast<const Record&>(record);
        // An order can be turned down in two ways, by its state flag or by an error code, and
        // either one counts.
        given["c" + std::to_string(number)]
            = { market, outcome, order.StateFlag == "1" || !order.ErrCode.IsEmpty(), order.OID };
    }

    void GiveOrders()
    {
        // Stocks stand here twice and so get about half of the calls.
        constexpr int markets[] = { Stocks, Stocks, Futures, HongKong };
        int market = markets[Pick(4)];
        // Must be read before the rows are made, because MakeOrder lets the map grow. With 120
        // orders known, a batch of three has its records 0 to 2 noted under c120 to c122.
        auto first = given.size();
        bool isBatch = Pick(3) > 0;
        TSRows rows;
        for (int i = isBatch ? 1 + Pick(60) : 1; i > 0; --i)
            rows.push_back(isBatch ? InBatch(AccountOf(market), MakeOrder(market)) : MakeOrder(market));
        int outcome = Run(market, isBatch ? 10 : 1, rows);
        // Each row needs its record even when the call failed or stayed unclear; the loop below
        // pairs them by position.
        ASSERT_EQ(set->Records.size(), rows.size());
        for (std::size_t i = 0; i < rows.size(); ++i) {
            if (market == Futures)
                Note<CResultTfxOrder>(first + i, market, outcome, *set->Records[i]);
            else if (market == HongKong)
                Note<CResultHKOrder>(first + i, market, outcome, *set->Records[i]);
            else
                Note<CResultOrder>(first + i, market, outcome, *set->Records[i]);
        }
    }

    // Takes any order given so far, also one that was refused or cancelled before. The outcome
    // isn't looked at: what counts is that the lists agree with the broker's books afterwards.
    void CancelOne()
    {
        auto& [market, outcome, isRefused, id] = std::next(given.begin(), Pick(static_cast<int>(given.size())))->second;
        if (id.IsEmpty())
            return;
        auto account = AccountOf(market).AccountId;
        if (market == Stocks)
            Run(Stocks, 12, { { account, "20260105", "3", "0", id, "", "2330", "1", "0" } });
        else if (market == Futures)
            Run(Futures, 11, { { account, "20260105", id, "", "5", "0", "0" } });
        else
            Run(HongKong, 11, { { account, "20260105", "HK", "0700", id, "", "1", "0" } });
    }

    void SpoilOrders()
    {
        struct {
            FaultKind kind;
            const char* value;
        } faults[]
            = { { FaultKind::Refuse, "" }, { FaultKind::Lost, "" }, { FaultKind::Cut, "0" }, { FaultKind::Cut, "900" },
                  { FaultKind::Status, "500" }, { FaultKind::BadXml, "0" }, { FaultKind::BadXml, "1" },
                  { FaultKind::BadXml, "2" }, { FaultKind::WrongKey, "" }, { FaultKind::BadGzip, "" },
                  { FaultKind::WrongSize, "50" }, { FaultKind::WrongSize, "-50" }, { FaultKind::BigHead, "" },
                  { FaultKind::Error, "E100" }, { FaultKind::RowError, "1" }, { FaultKind::RowError, "3" } };
        // Each of the 16 faults has a chance of 0.015. If they are drawn independently, about one
        // request in five meets at least one: 1 - 0.985^16 is 0.21.
        for (auto& fault : faults)
            broker.SetFault(
                { .kind = fault.kind, .value = fault.value, .page = "*order", .hits = -1, .chance = 0.015 });
    }

    template <class Record>
    void CompareBooks(int market, int orderCommand, const std::map<std::string, broker::Order>& books, auto compare)
    {
        ASSERT_EQ(Run(market, orderCommand, { { "" } }), TSRUN_SUCCESS) << result.Left(500).GetString();
        std::size_t count = 0;
        // Adds one for each order of this market's account, so an order missing from the list is
        // noticed as well as one too many.
        for (auto& [id, order] : books)
            count += order.account == AccountOf(market).AccountId.Std();
        EXPECT_EQ(set->Records.size(), count);
        for (auto& record : set->Records) {
            auto& listed = dynamic_cast<Record&>(*record);
            // Throws when the list has an id that the broker doesn't know.
            auto& order = books.at(listed.OID.Std());
            // The books count in the order's own unit and the list in shares: 5 lots with a unit
            // of 1000 are listed as 5000.
            auto unit = order.unit;
            EXPECT_EQ(listed.OrderNo, order.number);
            EXPECT_EQ(listed.State, std::to_string(static_cast<int>(order.state)));
            EXPECT_EQ(listed.Price, order.price.ToText());
            EXPECT_EQ(listed.Qoriginal, (order.original * unit).ToText());
            EXPECT_EQ(listed.Qcurrent, (order.current * unit).ToText());
            EXPECT_EQ(listed.Qmatched, (order.filled * unit).ToText());
            EXPECT_EQ(listed.CID, order.clientId);
            compare(listed, order);
        }
    }
};

TEST_F(Money, IsNeverDoubledNorLost)
{
    LogInEverywhere(
        "<TradeHttpTimeout>5</TradeHttpTimeout><MultiTradeHttpTimeout>5</MultiTradeHttpTimeout><LogLevel>0</LogLevel>");
    SpoilOrders();
    while (given.size() < OrderCount) {
        GiveOrders();
        if (Pick(4) == 0)
            CancelOne();
        if (Pick(50) == 0) { // fills; odd shares have one chance a minute
            broker.SetTime(broker.Now() + 60'000);
            broker.Advance(400);
        }
    }
    broker.ClearFaults();

    std::map<std::string, broker::Order> books;
    std::map<std::string, std::vector<const broker::Order*>> byClient;
    // The pointers lead into the map's own entries, which stay where they are while others are
    // added.
    for (auto& order : broker.Orders())
        byClient[order.clientId].push_back(&(books[order.id] = order));
    std::map<int, int> outcomes;
    for (auto& [client, told] : given) {
        auto& taken = byClient[client];
        ++outcomes[told.outcome];
        // An order that never got to the broker has an empty list here, which is allowed; two
        // entries are not.
        ASSERT_LE(taken.size(), 1u) << client << " was doubled";
        bool isInForce = !taken.empty() && !taken[0]->IsRefused();
        // Success and failure are promises about the books. An unclear outcome promises nothing,
        // so such an order is held only to the checks on doubling.
        if (told.outcome == TSRUN_SUCCESS) {
            EXPECT_EQ(isInForce, !told.isRefused) << client;
            EXPECT_TRUE(taken.empty() || told.id == taken[0]->id) << client;
        } else if (told.outcome == TSRUN_FAILURE) {
            EXPECT_FALSE(isInForce) << client;
        }
        EXPECT_TRUE(taken.empty() || taken[0]->arrivals == 1) << client;
    }
    // Without these lower bounds the test could pass although hardly anything was filled or went
    // wrong.
    EXPECT_GT(broker.Fills().size(), 100u);
    for (int outcome : { TSRUN_SUCCESS, TSRUN_FAILURE, TSRUN_UNCLEAR })
        EXPECT_GT(outcomes[outcome], 50) << outcome;

    CompareBooks<CResultOrder>(Stocks, 3, books, [](auto& listed, auto& order) {
        // What is open is the current quantity less the filled one, here in shares; futures below
        // stay in contracts.
        EXPECT_EQ(listed.Qopen, ((order.current - order.filled) * order.unit).ToText());
    });
    CompareBooks<CResultTfxOrder>(Futures, 3, books,
        [](auto& listed, auto& order) { EXPECT_EQ(listed.Qopen, (order.current - order.filled).ToText()); });
    CompareBooks<CResultHKOrder>(HongKong, 24, books, [](auto&, auto&) { });

    ASSERT_EQ(Run(Stocks, 18, { {} }), TSRUN_SUCCESS);
    for (auto& record : set->Records) {
        auto& holding = dynamic_cast<CResultHolding&>(*record);
        auto number = [](const CString& text) { return broker::Decimal::Parse(text); };
        EXPECT_EQ(number(holding.Qty0.NetQty) + number(holding.Qty1.NetQty) + number(holding.Qty3.NetQty),
            broker.Holding(stock.AccountId.Std(), holding.StockID.Std()))
            << holding.StockID;
    }
}
