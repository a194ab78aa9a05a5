/*
 * Feeds hand-written replies to the parsers and checks the records, outcomes and XML that come of
 * them. A Reading does the whole run in its constructor: it finds the request by market and
 * command, wraps the data in a Result element and processes it, and the test then looks into its
 * set and writer. Many cases send the same rows to several commands, because the pages differ in
 * units and in what they add up. The Type of the Data element matters too: command 22 makes orders
 * of rows under Type 0 and holdings of rows under Type 2.
 */
#include "modules/tsOryx/requests/Commands.h"
#include "modules/tsOryx/tests/Terminal.h"

using namespace oryx;

namespace {

// What a reply leaves behind, without a broker.
struct Reading {
    Reading(int market, int command, const std::string& data, bool wantsRowsInXml = true)
    {
        set.WantsRowsInXml = wantsRowsInXml;
        RequestList requests;
        DispatchCommand(0xFF, market, command, requests);
        TSRequestRecord record;
        record.ReplyText = "<Result>" + data + "</Result>";
        // The set has to be attached before the reply is processed, since the parsers leave their
        // records in it by way of the writer.
        writer.AttachResultSet(&set);
        requests.at(0)->ProcessReply(record, writer);
    }
    const CResultHolding& Holding(std::size_t index) const
    {
        return dynamic_cast<const CResultHolding&>(*set.Records.at(index));
    }

    // Declared before the writer, which is given a pointer to it: members go in reverse order, so
    // the set outlives the writer.
    CResultSet set;
    CBrenFmt writer;
};

struct ThousandShares : IUnitSizeProvider {
    int GetUnitSize(const CString& stockId, int* isFound) override
    {
        *isFound = stockId != "9999";
        return 1000;
    }
};

}

TEST_F(Terminal, ReadsALongListWholeWhateverStandsBetweenItsRows)
{
    // Two halves of 1500 rows with a text of 1000 characters in each make a reply of more than
    // three million characters.
    constexpr int Half = 1500, OrdersOfToday = 3;
    auto rows = [](int first, const std::string& text) {
        std::string xml;
        for (int i = first; i < first + Half; ++i)
            xml += FormatText("<Row OID='%d' CodeMsg='%s'><Detail><Subrow OID='%d'/></Detail></Row>", i, text, i);
        return xml;
    };
    auto longText = std::string(1000, 'x');
    // Three of these hold something that looks like a row but is no child of Data: in a comment,
    // in CDATA and one level too deep. Their OIDs are letters, so a row taken by mistake would
    // upset both the count of 3000 and the numbering.
    for (auto* between :
        { "", "<!-- <Row OID='a'/> -->", "<![CDATA[<Row OID='b'/>]]>", "<Group><Row OID='c'/></Group>" }) {
        Reading reading(
            2, OrdersOfToday, "<Data>" + rows(0, longText) + between + rows(Half, longText) + "</Data>", false);
        ASSERT_EQ(reading.set.Records.size(), 2u * Half) << between;
        for (int i = 0; i < 2 * Half; ++i) {
            auto& order = dynamic_cast<const CResultOrder&>(*reading.set.Records[i]);
            ASSERT_EQ(order.OID, std::to_string(i));
            ASSERT_EQ(order.Details.size(), 1u);
        }
    }
    // Here the false rows stand inside an attribute, once escaped and once with a bare bracket,
    // and still must not count.
    Reading hidden(
        2, OrdersOfToday, "<Data>" + rows(0, longText + "&lt;Row &gt;<Row ") + rows(Half, longText) + "</Data>", false);
    EXPECT_EQ(hidden.set.Records.size(), 2u * Half);
    Reading two(
        2, OrdersOfToday, "<Data>" + rows(0, longText) + "</Data><Data>" + rows(Half, longText) + "</Data>", false);
    EXPECT_EQ(two.set.Records.size(), 1u * Half); // the first counts
    // The tag that is opened and never closed spoils the whole reply: the outcome is a failure,
    // even though 1500 good rows came before it.
    Reading broken(2, OrdersOfToday, "<Data>" + rows(0, longText) + "<Row" + rows(Half, longText) + "</Data>", false);
    EXPECT_EQ(broken.writer.GetOutcome(), TSRUN_FAILURE);
}

TEST_F(Terminal, AddsUpTheRowsOfAStock)
{
    // Seven rows become four records. The 2330 rows that have a type merge into one; the row
    // without a stock, the one of 1101 and the 2330 row with an empty type stay apart.
    const std::string rows
        = "<Row StockID='2330' Type='0' Qty0Info1='3000' Qty3Info1='200' DayTradeQty='4' QtyToday='3200'/>"
          "<Row StockID='' Type='0'/>"
          "<Row StockID='1101' Type='9' Qty1Info1='10' Qty1Info4='3' Qty1Info5='2' Qty2Info5='1'/>"
          "<Row StockID='2330' Type='1' Qty1Info1='2000' Qty0Info1='7' QtyToday='2000'/>"
          "<Row StockID='2330' Type='15' Qty0Info1='1000' DayTradeQty='5'/>"
          "<Row StockID='2330' Type='4' Qty0Info1='1000'/>"
          "<Row StockID='2330' Type='' Qty0Info1='1'/>";
    for (auto& [command, data] : std::map<int, std::string> { { 18, "<Data>" }, { 22, "<Data Type='2'>" } }) {
        Reading reading(2, command, data + rows + "</Data>");
        ASSERT_EQ(reading.set.Records.size(), 4u) << command; // without a type, a row stays on its own
        EXPECT_EQ(reading.Holding(1).StockID, "1101");
        EXPECT_EQ(reading.Holding(1).Qty1.NetQty, "10");
        // The merged record comes after 1101, although a row of 2330 was the first to arrive.
        auto& merged = reading.Holding(2);
        // 3000 plus 1000. The 7 of the type 1 row is left out, as that type counts in Qty1, and
        // only one of the two later rows with 1000 adds to the sum.
        EXPECT_EQ(merged.Qty0.Info1, "4000");
        EXPECT_EQ(merged.Qty1.Info1, "2000");
        EXPECT_EQ(merged.Qty3.NetQty, "200");
        EXPECT_EQ(merged.DayTradeQty, "9");
        EXPECT_EQ(merged.QtyToday, "5200");
    }
}

// The page for several accounts has the fills of margin positions the other way round.
TEST_F(Terminal, CountsMarginPositionsAsEachPageTellsThem)
{
    // The figures fit Info1 plus what Info4 exceeds the short sales by, if anything, less Info5.
    // Command 22 gives 10 + (3 - 1) - 2 = 10, and 10 + 0 - 2 = 8 once 5 were sold short. Command
    // 50 swaps Info4 and Info5: 10 + (2 - 1) - 3 = 8, and 10 + 0 - 3 = 7.
    const std::tuple<int, int, const char*> cases[]
        = { { 22, 1, "10" }, { 22, 5, "8" }, { 50, 1, "8" }, { 50, 5, "7" } };
    for (auto& [command, soldShort, net] : cases) {
        Reading reading(2, command,
            FormatText("<Data Type='2'><Row StockID='1101' Qty1Info1='10' Qty1Info4='3' Qty1Info5='2' "
                       "Qty2Info5='%d'/></Data>",
                soldShort));
        EXPECT_EQ(reading.Holding(0).Qty1.NetQty, net) << command << " " << soldShort;
    }
}

// The two pages that list holdings mean different figures by the same type.
TEST_F(Terminal, AddsWhatTheTypeOfARowTells)
{
    // Two rows with the values 1 and 2 are merged. A 3 therefore means that the figure is added
    // up, and a 1 that the first row's figure stands and the second is passed over.
    struct {
        int command;
        int type;
        const char* spare; // of the margin figures for type 9, else of the whole units
        const char* dayTrade;
        const char* today;
    } cases[] = {
        { 18, 0, "3", "3", "3" },
        { 22, 0, "1", "3", "3" },
        { 18, 5, "1", "3", "3" },
        { 22, 5, "1", "1", "3" },
        { 18, 9, "3", "1", "3" },
        { 22, 9, "3", "1", "1" },
        { 18, 15, "3", "3", "3" },
        { 22, 15, "3", "3", "3" },
    };
    for (auto& c : cases) {
        auto row = [&](int value) {
            return FormatText("<Row StockID='2330' Type='%d' Qty0Info6='%d' Qty1Info6='%d' DayTradeQty='%d' "
                              "QtyToday='%d'/>",
                c.type, value, value, value, value);
        };
        Reading reading(2, c.command, "<Data Type='2'>" + row(1) + row(2) + "</Data>");
        auto& merged = reading.Holding(0);
        EXPECT_EQ(c.type == 9 ? merged.Qty1.Info6 : merged.Qty0.Info6, c.spare) << c.command << " " << c.type;
        EXPECT_EQ(merged.DayTradeQty, c.dayTrade) << c.command << " " << c.type;
        EXPECT_EQ(merged.QtyToday, c.today) << c.command << " " << c.type;
    }
}

TEST_F(Terminal, CountsTheSharesOfAnOrderOnce)
{
    // Command 22 turns 2 units into 2000 shares, while command 50 takes the 2 as it is. Were the
    // open quantity worked out from a figure already converted and then converted again, it would
    // read 2000000.
    for (auto [command, quantity] : { std::pair(22, "2000"), { 50, "2" } }) {
        Reading reading(2, command, "<Data Type='0'><Row TT='0' StockID='2330' Qoriginal='2' Qcurrent='2'/></Data>");
        auto& order = dynamic_cast<const CResultOrder&>(*reading.set.Records.at(0));
        EXPECT_EQ(order.Qoriginal, quantity) << command;
        EXPECT_EQ(order.Qopen, quantity) << command;
    }
}

TEST_F(Terminal, CountsOddSharesThatMakeWholeUnits)
{
    ThousandShares units;
    service->SetUnitSizeProvider(&units);
    auto row = [](const char* stock, const char* market) {
        return FormatText("<Data><Row StockID='%s' Market='%s' Qty0Info1='2500' Qty3Info1='700' Qty0Info4='1000' "
                          "Qty3Info4='300' Qty3Info5='1800'/></Data>",
            stock, market);
    };
    // All four cases hold 2700 shares in the end. Unsplit, that is 2500 + 1000 = 3500 whole and
    // 700 + 300 - 1800 = -800 odd; split by units of 1000, it is 2000 and 700. In the last case
    // 1000 of the 1800 odd shares sold are moved to the whole ones, which is why wholeSold is 1000
    // there.
    struct {
        int command;
        const char* stock;
        const char* market;
        const char* whole;
        const char* odd;
        const char* wholeSold;
    } cases[] = {
        { 6, "2330", "", "2000", "700", "0" }, { 6, "9999", "", "3500", "-800", "0" }, // nobody knows its unit
        { 18, "2330", "", "3500", "-800", "0" }, { 18, "6999", "r", "2000", "700", "1000" }, // an emerging stock
    };
    for (auto& c : cases) {
        Reading reading(2, c.command, row(c.stock, c.market));
        auto& holding = reading.Holding(0);
        EXPECT_EQ(holding.Qty0.NetQty, c.whole) << c.command << c.stock;
        EXPECT_EQ(holding.Qty3.NetQty, c.odd) << c.command << c.stock;
        // Compared as numbers, because atoi makes 0 of an empty text as well as of "0".
        EXPECT_EQ(std::atoi(holding.Qty0.Info5), std::atoi(c.wholeSold)) << c.command << c.stock;
    }
    // The provider is a local of this test, so the service must let go of its pointer before the
    // test ends.
    service->SetUnitSizeProvider(nullptr);
}

TEST_F(Terminal, CallsAnOrderUnclearThatNoAnswerTellsOf)
{
    // An order number or a code in the row settles the matter. A row with neither, or no row at
    // all, leaves it open, and so does an error code such as E999, whereas E121 is a plain
    // refusal.
    struct {
        const char* data;
        bool isUnclear;
    } cases[] = {
        { "<Data><Row OrderNo='a0001' Code='000000'/></Data>", false },
        { "<Data><Row Code='E105'/></Data>", false },
        { "<Data><Row Mode='1'/></Data>", true },
        { "<Data/>", true },
        { "<Error Code='E121'/>", false },
        { "<Error Code='E999'/>", true },
    };
    for (auto& c : cases) {
        EXPECT_EQ(Reading(2, 1, c.data).writer.GetOutcome() == TSRUN_UNCLEAR, c.isUnclear) << c.data;
        EXPECT_EQ(Reading(4, 1, c.data).writer.GetOutcome() == TSRUN_UNCLEAR, c.isUnclear) << c.data;
    }
}

TEST_F(Terminal, AWithdrawalIsDoneOnlyWhenItsRowSaysSo)
{
    // A null message means that the text is not compared. On success it must be empty, even where
    // the row brought one, such as "taken". The code and text of a refusal may come under either
    // pair of names.
    struct {
        const char* data;
        TSRUN outcome;
        const char* message;
    } cases[] = {
        { "", TSRUN_UNCLEAR, nullptr },
        { "<Data><Row Code='' Msg='taken' OID='1'/></Data>", TSRUN_SUCCESS, "" },
        { "<Data><Row Code='0000' OID='1'/></Data>", TSRUN_SUCCESS, "" },
        { "<Data><Row Code='E62' Msg='too much'/></Data>", TSRUN_FAILURE, "too much" },
        { "<Data><Row ErrCode='E62' ErrMsg='too late'/></Data>", TSRUN_FAILURE, "too late" },
    };
    for (auto [market, command] : { std::pair(4, 13), { 4, 14 }, { 5, 15 }, { 5, 16 } }) {
        for (auto& c : cases) {
            Reading reading(market, command, c.data);
            EXPECT_EQ(reading.writer.GetOutcome(), c.outcome) << command << c.data;
            EXPECT_TRUE(!c.message || reading.set.Message == c.message) << command << c.data;
        }
    }
}

TEST_F(Terminal, TheNewestForeignFillComesFirstWhateverItsTimeLooksLike)
{
    // The time comes once as 093000 and once as 20260105093000; both must sort alike and lose the
    // date. The rows arrive oldest first, so their order has to be turned round.
    for (auto* date : { "", "20260105" }) {
        auto rows = FormatText("<Data><Row OMID='1' TDate='20260105' MatchTime='%s093000'/>"
                               "<Row OMID='2' TDate='20260105' MatchTime='%s143000'/></Data>",
            date, date);
        Reading reading(5, 5, rows);
        auto& first = dynamic_cast<const CResultHKMatch&>(*reading.set.Records.at(0));
        EXPECT_EQ(first.OMID, "2");
        EXPECT_EQ(first.MatchTime, "143000");

        auto past = Reading(5, 9, rows).writer.WriteXml();
        auto newest = past.Find("F8='143000'");
        EXPECT_GT(newest, 0);
        // This fails as well when the older fill is missing, because Find then gives -1.
        EXPECT_LT(newest, past.Find("F8='093000'"));
    }
}

TEST_F(Terminal, ALongListComesOutAsShortOnesDo)
{
    constexpr int Count = 4321, Stocks = 2, QueryAll = 3;
    // Two rows are special. Row 4320 gets the number a0 again, since 4320 % 4320 is 0, and row
    // 1500 has the time 095959 where the others have 090001.
    auto row = [](int i) {
        return FormatText(
            "<Row OrderNo='a%d' OID='%d' TT='0' StockID='2330' Qoriginal='%d' UpdateTime='20260105 09%04d'>"
            "<Detail><Subrow Price='%d'/></Detail></Row>",
            i % (Count - 1), i, i, i == 1500 ? 5959 : 1, i);
    };
    auto recordsOf = [](const Reading& reading) {
        auto xml = reading.writer.WriteXml().Std();
        auto first = xml.find("<Record ");
        return xml.substr(first, xml.find("</Records>") - first);
    };
    std::string rows, expected;
    for (int i = 0; i < Count; ++i) {
        rows += row(i);
        // Each row is also read in a reply of its own; the texts of those records, put together,
        // are what the long list must give.
        expected += recordsOf(Reading(Stocks, QueryAll, "<Data>" + row(i) + "</Data>"));
    }
    Reading all(Stocks, QueryAll, "<Data>" + rows + "</Data>");
    EXPECT_TRUE(recordsOf(all) == expected);
    // The count has to hold first, because the loop below relies on one record for each number.
    ASSERT_EQ(std::ssize(all.set.Records), Count);
    for (int i = 0; auto& record : all.set.Records) {
        auto& order = dynamic_cast<const CResultOrder&>(*record);
        ASSERT_EQ(order.OID, std::to_string(i++));
        ASSERT_EQ(dynamic_cast<const CResultStockOrderDetail&>(*order.Details.at(0)).Price, order.OID);
    }
    EXPECT_EQ(
        all.set.KeyMap().at("_0_2330_a0_"), all.set.Records.back().get()); // the last row repeats the first number
    // The latest time is the greatest one and not the last: it stems from row 1500, in the middle
    // of the list.
    EXPECT_EQ(all.set.LatestTime, 95959);

    Reading recordsOnly(Stocks, QueryAll, "<Data>" + rows + "</Data>", false);
    EXPECT_EQ(std::ssize(recordsOnly.set.Records), Count);
    EXPECT_EQ(recordsOnly.writer.WriteXml().Find("<Record "), -1);
}
