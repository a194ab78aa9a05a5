/*
 * Takes orders through their lives by way of the client and compares the records it returns with
 * the broker's own list after the steps. Single orders, batches, standing orders and calls over
 * several markets are placed, changed and cancelled, mostly with ids and numbers taken from an
 * earlier answer, so the steps of a test can't change places. Two more tests follow a balance
 * collected over several calls and a signed order whose secrets must stay out of the logs. The
 * last fixture sends nothing: it has the service build a request, puts a handwritten reply in its
 * place and lets the service read that.
 */
#include "demo/broker/Certificates.h"
#include "modules/tsOryx/tests/Trading.h"

using broker::State;

// Buys 5 lots, cuts them to 3, raises the price to 592, has one lot filled and cancels the other
// two. Each step starts from the state the one before it left.
TEST_F(Trading, LeadsASecuritiesOrderThroughItsDay)
{
    LogInEverywhere();
    ASSERT_EQ(Run(Stocks, 1, { StockOrder("2330", "1", "5", "590") }), TSRUN_SUCCESS) << result.GetString();
    auto& placed = At<CResultOrder>(0);
    // A copy, so the id and number can go into later requests while the broker's entry changes.
    auto order = broker.Orders().back();
    EXPECT_EQ(placed.OrderNo, order.number);
    EXPECT_EQ(placed.OID, order.id);
    EXPECT_EQ(order.clientId, "客戶");
    // The broker counts lots and the record counts shares, so 5 here is 5000 in the next checks.
    EXPECT_EQ(order.original, 5);
    EXPECT_EQ(placed.Qoriginal, "5000");
    EXPECT_EQ(placed.Qopen, "5000");
    EXPECT_EQ(placed.StateFlag, "0");
    EXPECT_EQ(placed.BS, "1");

    // The first text says what to change: 1 the quantity, 2 the price, 0 cancels. The rest names
    // the order, and the field that doesn't apply stays empty.
    auto change = [&](const char* what, const char* quantity, const char* price) {
        return TSTexts { what, "20260105", "0", "0", order.id, order.number, "2330", "1", "5", "5", "0", "0", quantity,
            price, "0", "0" };
    };
    // The quantity is what shall remain, not what is taken off: 3 lots leave 3000 shares current
    // and 2000 reduced.
    ASSERT_EQ(Run(Stocks, 2, { change("1", "3", "") }), TSRUN_SUCCESS) << result.GetString();
    EXPECT_EQ(At<CResultOrder>(0).Qcurrent, "3000");
    EXPECT_EQ(At<CResultOrder>(0).Qreduced, "2000");
    ASSERT_EQ(Run(Stocks, 2, { change("2", "", "592") }), TSRUN_SUCCESS);
    EXPECT_EQ(At<CResultOrder>(0).Price, "592");

    // 591 lies below the order's limit of 592, so the buy order can be filled.
    broker.SetPrice("2330", 591, 1); // one lot at a time
    broker.Advance(300);
    ASSERT_EQ(Run(Stocks, 3, { { "" } }), TSRUN_SUCCESS);
    auto& listed = At<CResultOrder>(0);
    EXPECT_EQ(listed.Qmatched, "1000");
    // 3000 current less 1000 matched.
    EXPECT_EQ(listed.Qopen, "2000");
    EXPECT_EQ(listed.Permissions, "7");
    // One detail for each step so far: the placing, the two changes and the fill, which stands
    // last.
    ASSERT_EQ(listed.Details.size(), 4u);
    auto& fill = dynamic_cast<CResultStockOrderDetail&>(*listed.Details.back());
    EXPECT_EQ(fill.Action, "5");
    EXPECT_EQ(fill.QtyMatch, "1000");
    EXPECT_EQ(fill.OMID, broker.Fills().back().id);
    EXPECT_EQ(set->KeyMap().size(), 2u);
    EXPECT_EQ(set->LatestDate, 20260105);

    ASSERT_EQ(Run(Stocks, 2, { change("0", "", "") }), TSRUN_SUCCESS);
    // One lot had already been filled, so only the rest could be cancelled and the state isn't
    // plain Cancelled.
    EXPECT_EQ(broker.Orders().back().state, State::PartlyCancelled);
    // The outcome tells that the request was carried out and answered. Whether the order was
    // really cancelled has to be read from the record's code.
    ASSERT_EQ(Run(Stocks, 2, { change("0", "", "") }), TSRUN_SUCCESS);
    EXPECT_EQ(At<CResultOrder>(0).Code, "E130"); // it's too late, and the record says so
    EXPECT_NE(result.Find("F5='0' F6='E130'"), -1);
}

// A batch succeeds as a whole although some of its orders are refused, so each record has to tell
// its own fate.
TEST_F(Trading, TellsWhatBecameOfEachOrderOfABatch)
{
    LogInEverywhere();
    // The last argument makes this an order for odd shares: 7 stays 7 in the record, where 2 lots
    // become 2000.
    auto odd = StockOrder("2330", "1", "7", "590", "3");
    auto wrongPrice = StockOrder("2330", "1", "1", "590.1");
    // Spoils the fourth row only, which then reports its error in ErrCode. The wrong price in the
    // third row reports through Code instead; both set the state flag.
    broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "4", .page = "emultiorder" });
    ASSERT_EQ(Run(Stocks, 10,
                  { InBatch(stock, StockOrder("2330", "1", "2", "580")), InBatch(stock, odd),
                      InBatch(stock, wrongPrice), InBatch(stock, odd) }),
        TSRUN_SUCCESS);
    struct {
        const char* quantity;
        const char* code;
        const char* errCode;
        const char* flag;
    } cases[] = {
        { "2000", "", "", "" },
        { "7", "", "", "" },
        { "1000", "E107", "", "1" },
        { "7", "", "E031", "1" },
    };
    for (std::size_t i = 0; i < std::size(cases); ++i) {
        auto& order = At<CResultOrder>(i);
        EXPECT_EQ(order.Qoriginal, cases[i].quantity) << i;
        EXPECT_EQ(order.Code, cases[i].code) << i;
        EXPECT_EQ(order.ErrCode, cases[i].errCode) << i;
        EXPECT_EQ(order.StateFlag, cases[i].flag) << i;
    }
    // Reads the records of the set that is current when it's called. Both rows of the next batch
    // are built before Run starts, so they still see the records of the placed orders.
    auto cancellation = [&](std::size_t i) {
        auto& order = At<CResultOrder>(i);
        return TSTexts { stock.AccountId, order.TDate, order.TT, "0", order.OID, order.OrderNo, "2330", "1", "0" };
    };
    ASSERT_EQ(Run(Stocks, 12, { cancellation(0), cancellation(1) }), TSRUN_SUCCESS);
    EXPECT_EQ(broker.Orders()[0].state, State::Cancelled);
    EXPECT_EQ(broker.Orders()[1].state, State::Cancelled);

    auto split = InBatch(stock, StockOrder("2330", "1", "1", "580"));
    split[10] = "A|B"; // would move the rest of the row
    EXPECT_EQ(Run(Stocks, 10, { split }), TSRUN_FAILURE);
    // Two accepted orders and the refused one with the wrong price. The spoiled fourth row was
    // never booked, and the split row didn't leave the client.
    EXPECT_EQ(broker.Orders().size(), 3u);
}

TEST_F(Trading, LeadsFuturesAndForeignOrders)
{
    LogInEverywhere();
    // Becomes a spread through columns 9 and 10, which hold the second contract and its side; the
    // 2 there arrives at the broker as S.
    auto spread = FuturesOrder("FITX01", "1", "2", "17000");
    spread[9] = "FITX02";
    spread[10] = "2";
    ASSERT_EQ(
        Run(Futures, 10, { InBatch(futures, FuturesOrder("FITX01", "1", "4", "17000")), InBatch(futures, spread) }),
        TSRUN_SUCCESS)
        << result.GetString();
    EXPECT_EQ(At<CResultTfxOrder>(1).OID, broker.Orders()[1].id);
    EXPECT_EQ(broker.Orders()[1].side2, "S");
    auto first = broker.Orders()[0];
    // A futures change has its own layout. The new quantity is again what remains: 3 of 4
    // contracts, so one counts as cancelled.
    TSTexts change { "1", "20260105", first.id, first.number, "4", "0", "4", "0", "0", "3", "", "0", "", "0", "FITX01",
        "1", "", "" };
    ASSERT_EQ(Run(Futures, 2, { change }), TSRUN_SUCCESS) << result.GetString();
    EXPECT_EQ(At<CResultTfxOrder>(0).Qcurrent, "3");
    EXPECT_EQ(At<CResultTfxOrder>(0).QCancel, "1");
    // Needs nothing but an order's id and leaves another order at the end of the broker's list.
    // That newest order is the one cancelled next, not the first.
    ASSERT_EQ(Run(Futures, 50, { { first.id } }), TSRUN_SUCCESS) << result.GetString();
    EXPECT_EQ(At<CResultTfxOrder>(0).OrderNo, broker.Orders().back().number);
    auto anew = broker.Orders().back();
    ASSERT_EQ(
        Run(Futures, 11, { { futures.AccountId, "20260105", anew.id, anew.number, "5", "0", "0" } }), TSRUN_SUCCESS);
    EXPECT_EQ(broker.Orders().back().state, State::Cancelled);
    // The 1 in this row brings out a selling order, although 1 means buying in the rows above.
    ASSERT_EQ(Run(Futures, 54, { { "FITX01", "1" } }), TSRUN_SUCCESS) << result.GetString();
    EXPECT_EQ(broker.Orders().back().side, "S");

    // Foreign shares can be ordered in fractions, so quantities here can't be treated as whole
    // numbers.
    ASSERT_EQ(Run(HongKong, 1, { HKOrder("AAPL", "1", "0.25", "170.01") }), TSRUN_SUCCESS) << result.GetString();
    EXPECT_EQ(broker.Orders().back().original, 0.25);
    auto foreign = broker.Orders().back();
    EXPECT_EQ(At<CResultHKOrder>(0).OID, foreign.id);
    ASSERT_EQ(
        Run(HongKong, 2, { { "2", "20260105", "HK", "AAPL", foreign.id, foreign.number, "1", "", "0", "169.5", "0" } }),
        TSRUN_SUCCESS);
    EXPECT_EQ(broker.Orders().back().price, 169.5);
    // Command 23 with 0 as its first text cancels, as command 11 does further down with a row that
    // begins with the account.
    ASSERT_EQ(
        Run(HongKong, 23, { { "0", "20260105", "HK", "AAPL", foreign.id, foreign.number, "1", "", "", "", "1" } }),
        TSRUN_SUCCESS);
    EXPECT_EQ(broker.Orders().back().state, State::Cancelled);
    // A single order that is refused makes the call itself fail, and the set carries the code. In
    // a batch the refusal would be left to the record.
    EXPECT_EQ(Run(HongKong, 1, { HKOrder("AAPL", "1", "0", "170") }), TSRUN_FAILURE);
    EXPECT_EQ(set->CodeText, "E105");
    ASSERT_EQ(Run(HongKong, 10, { InBatch(hongKong, HKOrder("0700", "1", "100", "300")) }), TSRUN_SUCCESS);
    auto& last = At<CResultHKOrder>(0);
    // The row takes its own copies of the id and number before Run replaces the set that last
    // refers to.
    ASSERT_EQ(Run(HongKong, 11, { { hongKong.AccountId, "20260105", "HK", "0700", last.OID, last.OrderNo, "1", "0" } }),
        TSRUN_SUCCESS);
    EXPECT_EQ(broker.Orders().back().state, State::Cancelled);
}

// Standing orders wait at the broker under an id of their own, IOID, with which they are
// suspended, cancelled and listed.
TEST_F(Trading, KeepsStandingOrders)
{
    LogInEverywhere();
    TSTexts conditional { "20260105", "20260131", "0", "0", "1", "2330", "2", "0", "600", "", "", "", "", "10", "600",
        "1", "1", "60", "TW" };
    TSTexts sliced { "20260105", "0", "0", "2", "2330", "3", "0", "600", "5", "", "", "", "0900", "1", "60" };
    TSTexts ofFutures { "20260105", "20260131", "0", "FITX01", "1", "0", "17000", "2", "0", "0", "", "", "10", "17000",
        "1", "1", "60", "TW", "", "" };
    // Sends any command that answers with a standing order, not just a new one, and returns the id
    // from the first record. Where the order is only changed, the id is dropped.
    auto place = [&](int market, int command, const TSTexts& row) {
        EXPECT_EQ(Run(market, command, { row }), TSRUN_SUCCESS) << result.GetString();
        return market == Futures ? At<CResultTfxIOrder>(0).IOID : At<CResultIOrder>(0).IOID;
    };
    // Asks for the list anew and gives the state at one position. The positions follow the order
    // of placing, so 0 is the first one placed in this test and 1 the second.
    auto stateOf = [&](int market, int command, std::size_t index) {
        EXPECT_EQ(Run(market, command, { { "" } }), TSRUN_SUCCESS);
        return market == Futures ? At<CResultTfxIOrder>(index).State : At<CResultIOrder>(index).State;
    };
    auto first = place(Stocks, 28, conditional);
    EXPECT_EQ(At<CResultIOrder>(0).Qoriginal, "2000");
    auto second = place(Stocks, 28, conditional);
    place(Stocks, 31, { "", "20260105", "0", first });
    EXPECT_EQ(stateOf(Stocks, 29, 0), "10"); // suspended
    place(Stocks, 32, { "20260105", "0", first });
    // Cancels the second order and then, once more, the first. The call succeeds all the same, and
    // record 1, which belongs to the first, says that it came too late.
    EXPECT_EQ(Run(Stocks, 35, { { "20260105", "0", second }, { "20260105", "0", first } }), TSRUN_SUCCESS);
    EXPECT_EQ(At<CResultIOrder>(1).ErrCode, "E130"); // was cancelled before
    EXPECT_EQ(stateOf(Stocks, 29, 1), "60");

    // The inner call runs first, and its id is what the outer one cancels.
    place(Stocks, 55, { place(Stocks, 54, sliced) });
    EXPECT_EQ(Run(Stocks, 56, { { place(Stocks, 54, sliced) } }), TSRUN_SUCCESS);
    // Position 1 is the order cancelled by the batch command just before; 60 is the state of a
    // cancelled one.
    EXPECT_EQ(stateOf(Stocks, 57, 1), "60");
    // Still the set of the listing that stateOf has just asked for.
    EXPECT_EQ(At<CResultIOrder>(0).Details.size(), 1u);

    auto third = place(Futures, 32, ofFutures);
    place(Futures, 38, { "", "20260105", "1", third });
    place(Futures, 39, { "20260105", "1", third });
    // Places another order and cancels it through the batch command, so it stands at position 1
    // behind the third.
    EXPECT_EQ(Run(Futures, 40, { { "20260105", "1", place(Futures, 32, ofFutures) } }), TSRUN_SUCCESS);
    EXPECT_EQ(stateOf(Futures, 33, 1), "60");
}

// Puts stock, futures and Hong Kong orders into one call, one block for each account, and expects
// an answer for each block by itself.
TEST_F(Trading, OrdersInSeveralMarketsAtOnce)
{
    LogInEverywhere();
    // Side texts that go with each row. The blocks hold pointers to them, so they have to outlive
    // the call.
    const TSTexts marks { "", "0", "0", "0" }, contracts { "", "FITX01", "", "0" };
    auto run = [&](int command, const std::vector<std::pair<const TSAccount*, TSRows>>& blocks) {
        TSBlockMap map;
        for (auto& [account, rows] : blocks) {
            // The size is read before the new entry is made, so the blocks get the keys 0, 1 and
            // 2.
            auto& block = map[map.size()];
            block.Accounts = { account };
            block.Rows = rows;
            // One pointer for each row: the list must be as long as the rows.
            block.RowObjects.assign(rows.size(), account == &futures ? &contracts : &marks);
        }
        set = std::make_unique<CResultSet>();
        return service->RunByUrl(Mix, command, "", { &stock, &futures, &hongKong }, {}, &map, result, set.get());
    };
    auto quoted = StockOrder("2330", "1", "2", "580");
    // Written into an attribute as it is, this text would end the attribute and begin another. It
    // has to reach the broker unchanged.
    quoted[9] = "a' p4='9";
    ASSERT_EQ(run(1,
                  { { &stock, { InBatch(stock, quoted), InBatch(stock, StockOrder("9999", "1", "1", "10")) } },
                      { &futures, { InBatch(futures, FuturesOrder("FITX01", "1", "1", "17000")) } },
                      { &hongKong, { InBatch(hongKong, HKOrder("0700", "1", "100", "300")) } } }),
        TSRUN_SUCCESS)
        << result.GetString();
    auto orders = broker.Orders();
    // The broker's list runs through the blocks in turn: 0 and 1 are stocks, 2 is the futures
    // order and 3 the Hong Kong one.
    ASSERT_EQ(orders.size(), 4u);
    EXPECT_EQ(orders[0].clientId, "a' p4='9");
    // Each block has its own set under Inputs, in the order of the blocks, and the records of a
    // block follow its rows.
    ASSERT_EQ(set->Inputs.size(), 3u);
    auto& placed = dynamic_cast<CResultOrder&>(*set->Inputs[0]->Records[0]);
    EXPECT_EQ(placed.OID, orders[0].id);
    EXPECT_EQ(placed.Qoriginal, "2000");
    // The unknown stock is refused by itself; the other row of its block and the other blocks
    // still go through.
    EXPECT_EQ(dynamic_cast<CResultOrder&>(*set->Inputs[0]->Records[1]).StateFlag, "1");
    EXPECT_EQ(dynamic_cast<CResultTfxOrder&>(*set->Inputs[1]->Records[0]).OID, orders[2].id);
    EXPECT_EQ(dynamic_cast<CResultHKOrder&>(*set->Inputs[2]->Records[0]).OID, orders[3].id);
    EXPECT_EQ(set->Inputs[2]->mk, "HK");
    EXPECT_NE(result.Find("<OrderBlock id='" + futures.AccountId + "' mk='F'>"), -1);

    auto& s = orders[0];
    auto& f = orders[2];
    auto& h = orders[3];
    ASSERT_EQ(run(2,
                  { { &stock,
                        { { stock.AccountId, "0", "20260105", "0", "0", s.id, s.number, "2330", "1", "2", "2", "0", "0",
                            "0" } } },
                      { &futures,
                          { { futures.AccountId, "0", "20260105", f.id, f.number, "1", "0", "1", "0", "0", "", "", "",
                              "", "0", "FITX01", "1", "", "" } } },
                      { &hongKong,
                          { { hongKong.AccountId, "0", "20260105", "HK", "0700", h.id, h.number, "1", "", "", "",
                              "0" } } } }),
        TSRUN_SUCCESS)
        << result.GetString();
    // Order 1 is left out because it was refused when it was placed, so nothing was there to
    // cancel.
    for (std::size_t i : { 0, 2, 3 })
        EXPECT_EQ(broker.Orders()[i].state, State::Cancelled) << i;

    // Nothing leaves when one of the blocks can't be filed.
    auto placedBefore = broker.Orders().size();
    TSBlockMap map;
    // The keys leave a gap on purpose of the test's second block, which is 2 and not 1. Its row
    // gets no side texts, and that is what stops the whole call.
    for (int number : { 0, 2 }) {
        map[number].Accounts = { &futures };
        map[number].Rows = { InBatch(futures, FuturesOrder("FITX01", "1", "1", "17000")) };
        map[number].RowObjects = { number ? nullptr : &marks };
    }
    auto give = [&] { return service->RunByUrl(Mix, 1, "", { &futures }, {}, &map, result, nullptr); };
    EXPECT_EQ(give(), TSRUN_FAILURE);
    EXPECT_EQ(broker.Orders().size(), placedBefore);
    // The same blocks go through once the pointer is there, so the failure above came from it
    // alone.
    map[2].RowObjects = { &marks };
    EXPECT_EQ(give(), TSRUN_SUCCESS);
    EXPECT_EQ(broker.Orders().size(), placedBefore + 2);

    // Any page by its name.
    set = std::make_unique<CResultSet>();
    EXPECT_EQ(
        service->RunByUrl(Mix, 5, "eQuota2", { &stock }, { { "2330" } }, nullptr, result, set.get()), TSRUN_SUCCESS);
    EXPECT_NE(result.Find("<Info><Data><Row><StockID>2330</StockID>"), -1) << result.GetString();
}

TEST_F(Trading, CollectsABankBalanceInSteps)
{
    LogInEverywhere();
    // The balance isn't ready in one call. This outcome asks for another, and the text says which
    // command to send and what to hand back.
    ASSERT_EQ(Run(HongKong, 19, {}), TSRUN_AGAIN) << result.GetString();
    // Goes on while the text still asks for command 20, but five times at most, so an answer that
    // never ends can't hang the test.
    for (int i = 0; i < 5 && result.Find("<Request Cmd='5' SubCmd= '20'>") >= 0; ++i) {
        // The 4 is the length of the tag itself. The text between the tags is cut out before Run
        // writes the next answer into result.
        auto start = result.Find("<P1>") + 4;
        Run(HongKong, 20, { { "0", result.Mid(start, result.Find("</P1>") - start) } });
    }
    // The outcomes of the steps aren't checked one by one; the code after the last step decides.
    EXPECT_EQ(set->Code, "0") << result.GetString();
    EXPECT_NE(result.Find("F0='9802-0000041'"), -1) << result.GetString();
    EXPECT_NE(result.Find("F5='1500000'"), -1);
    // A text that was never handed out fails, and so does a row without one.
    EXPECT_EQ(Run(HongKong, 20, { { "0", "unknown" } }), TSRUN_FAILURE);
    EXPECT_EQ(Run(HongKong, 20, { { "0" } }), TSRUN_FAILURE);
}

TEST_F(Trading, SignsOrdersAndTellsNoSecret)
{
    LogInEverywhere();
    Init("<StockPwdLevel>1</StockPwdLevel>");
    const std::string signer = "K200000003";
    // Kept before the change further down, because the old password is one of the texts looked for
    // in the logs.
    const std::string password = broker.Password(signer);
    TSAccount account { .AccountId = signer, .Password = password, .UserId = signer, .MarketKind = 1 };
    // Takes the account by reference, so the account number set after the login counts for the
    // later calls.
    auto ask = [&](const char* page, const TSTexts& row) {
        return service->RunByUrl(Mix, 5, page, { &account }, { row }, nullptr, result, nullptr);
    };
    ASSERT_EQ(ask("eLogin", { "0", "", "1.0", "" }), TSRUN_SUCCESS) << result.GetString();
    std::vector<std::string> secrets;
    // The leading space and the quote make sure that a whole attribute name is found, not the end
    // of a longer one.
    for (std::string name : { " LoginInfo=\"", " Seed=\"", " ChkKey=\"", " AuthKey=\"" }) {
        auto start = result.Find(name) + static_cast<int>(name.size());
        secrets.push_back(result.Mid(start, result.Find('"', start) - start).Std());
        // A very short text could turn up in the logs by chance, so each has to be longer than 5
        // characters.
        ASSERT_GT(secrets.back().size(), 5u) << name;
    }
    account.AccountId = broker.Accounts(signer, broker::Market::Stocks).at(0);
    service->SetSessionLists({ signer }, { account.AccountId }, secrets[0]);

    auto text = account.AccountId + "|20260105|2330|B|1|570|5|20260105100000";
    // The record carries the text and the signature made over it, so both must come from the same
    // string.
    TSCARecord signature { text, broker::SignText(broker.Certificate(signer), text.Std()), "20260105100000", signer };
    auto order = [&](const TSCARecord* ca) {
        return service->RunBatchByUrl(
            Stocks, 1, { &account }, ca, { StockOrder("2330", "1", "1", "570") }, nullptr, result, nullptr);
    };
    // The same order is sent without and with the signature, so only the signature can make the
    // difference.
    EXPECT_EQ(order(nullptr), TSRUN_FAILURE);
    EXPECT_EQ(order(&signature), TSRUN_SUCCESS) << result.GetString();
    EXPECT_EQ(
        service->RunBatchByUrl(AccountPages, 8, { &account }, &signature, {}, nullptr, result, nullptr), TSRUN_SUCCESS)
        << result.GetString();

    EXPECT_EQ(ask("eChangePwd", { password, "another1" }), TSRUN_SUCCESS) << result.GetString();
    EXPECT_EQ(broker.Password(signer), "another1");
    // Adds both passwords and the signature itself to the texts taken from the login.
    secrets.insert(secrets.end(), { password, "another1", signature[1].Std() });
    auto logs = ReadLogs();
    // Shows that the calls really were logged. With an empty log the search below would find no
    // secret and prove nothing.
    EXPECT_NE(logs.find("eChangePwd.aspx?"), std::string::npos);
    for (auto& secret : secrets)
        EXPECT_EQ(logs.find(secret), std::string::npos) << secret;
}

// Replies that the demonstration broker never sends.
class CarriedOrders : public Trading {
protected:
    // RunByApi builds the request into the packet, and RunByApi3 reads a reply out of it into the
    // same set. Between the two, the headers are cleared and the given data is put in as the
    // reply.
    int Carry(int market, int command, const TSRows& rows, const std::string& data)
    {
        set = std::make_unique<CResultSet>();
        packet = {};
        // A row that can't be made into a request ends here, and its reply is never read.
        if (int built = service->RunByApi(
                market, command, { &AccountOf(market) }, nullptr, rows, nullptr, packet, result, set.get());
            built != TSRUN_SUCCESS)
            return built;
        packet.Headers.clear();
        packet.Data = "<Result>" + data + "</Result>";
        return service->RunByApi3(market, command, packet, result, set.get());
    }

    // A member, so that a test can look at the body of the request afterwards.
    TSApiPacket packet;
};

TEST_F(CarriedOrders, EndAsTheirRepliesSay)
{
    LogInEverywhere();
    auto order = StockOrder("2330", "1", "1", "590");
    auto row = InBatch(stock, order);
    // As many texts as command 28 takes; their content doesn't matter, since the reply is written
    // by hand.
    TSTexts conditional(19, "1");
    // An error in the reply is a failure. A reply that is empty, or has one row for three orders,
    // leaves open what became of them and must be called unclear. The last case expects a failure
    // for side 7 although its reply names an order.
    struct {
        int market, command;
        TSRows rows;
        const char* data;
        int outcome;
    } cases[] = {
        { Stocks, 1, { order }, "<Data><Row ErrMsg='no'/></Data>", TSRUN_FAILURE },
        { Stocks, 28, { conditional }, "<Data><Row IOID='1' Code='E1' CodeMsg='no'/></Data>", TSRUN_FAILURE },
        { Stocks, 10, { row, row, row }, "<Data><Row OID='1'/></Data>", TSRUN_UNCLEAR },
        { Offers, 3, { { "2330" } }, "", TSRUN_UNCLEAR },
        { Stocks, 1, { StockOrder("2330", "7", "1", "590") }, "<Data><Row OID='1'/></Data>", TSRUN_FAILURE },
    };
    for (auto& c : cases)
        EXPECT_EQ(Carry(c.market, c.command, c.rows, c.data), c.outcome) << c.command << c.data;

    // 50 odd shares stay 50 and aren't multiplied as lots would be.
    ASSERT_EQ(Carry(Stocks, 1, { StockOrder("2330", "1", "50", "590", "3") },
                  "<Data><Row OID='1' Mode='1' Qoriginal='50' Qcurrent='50' Qmatched='50'/></Data>"),
        TSRUN_SUCCESS);
    EXPECT_EQ(At<CResultOrder>(0).Qmatched, "50");
    EXPECT_NE(result.Find("F0='0' F1=''"), -1) << result.GetString();
    ASSERT_EQ(
        Carry(Stocks, 10, { row }, "<Data><Row OID='1' Mode='1' Qcurrent='1000' Qmatched='0'/></Data>"), TSRUN_SUCCESS);
    EXPECT_EQ(At<CResultOrder>(0).Qopen, "1000"); // a batch is answered in shares

    TSTexts cancelPreOrder { "0", "20260105", "0", "0", "1", "", "2330", "1", "1", "1", "0", "1", "", "", "", "" };
    ASSERT_EQ(Carry(Stocks, 2, { cancelPreOrder }, "<Data><Row OID='1' IsPreOrder='N'/></Data>"), TSRUN_SUCCESS);
    EXPECT_EQ(At<CResultOrder>(0).PreOrder, "1"); // the request knows better

    // Only the request matters here. The empty second text keeps its place as p1, so the 7 still
    // goes out as p2.
    Carry(Futures, 39, { { "20260105", "", "7" } }, "");
    EXPECT_TRUE(packet.Body.ends_with("&p1=&p2=7")) << packet.Body;

    // The last column of a batch row must also be the last thing in the body, behind a bar, which
    // is written there as %7C.
    row.back() = "I";
    Carry(Stocks, 10, { row }, "");
    EXPECT_TRUE(packet.Body.ends_with("%7CI")) << packet.Body;
}
