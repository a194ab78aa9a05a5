/*
 * Sends a long run of orders while ten faults strike at random, then settles accounts three ways:
 * what the service said, what the broker took and what the list shows. All three are joined by the
 * number given to the order, which the broker keeps as its clientId.
 */
#include "modules/tsOryx/engine/Xml.h"
#include "modules/tsOryx/tests/Terminal.h"

#include <map>

using broker::FaultKind;

// Thousands of orders over a line that breaks in every way. Afterwards both sides must have the same books, and what the
// module said about each order must have been true.
TEST_F(Terminal, KeepsTheBooksThroughAStorm)
{
    // The variable only has to be set; its value plays no part.
    const int count = std::getenv("LONG_TESTS") ? 10'000 : 1'000;
    LogIn("<Encrypt>1</Encrypt><EncryptMethod>M1</EncryptMethod>");
    struct { FaultKind kind; const char* value; } faults[] = {
        { FaultKind::Refuse, "" }, { FaultKind::Cut, "150" }, { FaultKind::Lost, "" }, { FaultKind::Status, "502" }, { FaultKind::BadXml, "0" },
        { FaultKind::WrongKey, "" }, { FaultKind::BadGzip, "" }, { FaultKind::WrongSize, "-5" }, { FaultKind::Error, "E100" }, { FaultKind::BigHead, "" },
    };
    // Ten faults at 0.02 each strike about 18 to 20 orders in 100, and hits = -1 keeps them going
    // until they are cleared.
    for (auto& fault : faults)
        broker.SetFault({ .kind = fault.kind, .value = fault.value, .page = "eorder", .hits = -1, .chance = 0.02 });

    std::map<std::string, int> outcomes; // by the number that each order carries
    std::map<std::string, std::string> prices;
    for (int i = 0; i < count; ++i) {
        auto id = std::to_string(i);
        prices[id] = std::to_string(560 + i % 60);
        outcomes[id] = SendOrder(nullptr, id, prices[id]);
    }
    int hits = broker.FaultHits();
    broker.ClearFaults();

    std::map<std::string, int> taken;
    for (auto& order : broker.Orders())
        ++taken[order.clientId];
    int unclear = 0;
    for (auto& [id, outcome] : outcomes) {
        EXPECT_LE(taken[id], 1) << id;
        if (outcome == TSRUN_UNCLEAR)
            ++unclear;
        else
            ASSERT_EQ(taken[id], outcome == TSRUN_SUCCESS) << id;
    }
    // The storm must really have blown: at least 100 hits in 1000 orders. Unclear stays below the
    // hits, as Error and BigHead lead to a definite word.
    EXPECT_GT(hits, count / 10);
    EXPECT_GT(unclear, count / 20);
    EXPECT_LT(unclear, hits);

    ASSERT_EQ(service->RunBatchByUrl(1, ListCommand, { &account }, nullptr, { {} }, nullptr, result, nullptr), TSRUN_SUCCESS);
    oryx::CXmlDoc list;
    ASSERT_TRUE(list.LoadXml(result));
    for (auto row : oryx::SelectElement(list.Root, "/Result/Data/Records")) {
        std::string id = row.attribute("F3").value();
        // A row listed twice, or one the broker doesn't have, would take the count to -1.
        EXPECT_EQ(--taken[id], 0) << id;
        EXPECT_EQ(row.attribute("F5").value(), prices[id]) << id;
    }
    // A 1 left here is an order that the broker took and the list left out.
    for (auto& [id, count] : taken)
        EXPECT_EQ(count, 0) << id;
}
