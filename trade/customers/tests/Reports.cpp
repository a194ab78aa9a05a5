/*
 * Tests how report lines are read into items, and how the store and the ticker keep and order
 * these. StockLine and FuturesLine turn into fixed-width text, so a test sets just the fields that
 * matter to it, and Message packs such lines for one account. ReadReportLine takes single lines,
 * while the store and the ticker lists take whole messages. The fixture connects the quotes first,
 * as an item also has things that its line lacks, such as the name of the symbol.
 */
#include "demo/broker/FeedPrices.h"
#include "libs/market/Fields.h"
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "pages/pane/tests/PageWorld.h"
#include "services/MgrMsg.h"
#include "trade/customers/ItemStore.h"

#include <gtest/gtest.h>

namespace {

using Item = CMatchReportShowItem;

struct StockLine {
    int kind = 88;
    // Hours, minutes and seconds as one number, written with six digits: 93005 becomes 093005 and
    // reads 09:30:05.
    int time = 93005;
    int sequence = 1;
    const char* trade = "00B"; // kind of trade and credit, side
    // In hundredths: 60000 reads as 600.
    int price = 60000;
    int date = 20260105;

    // Each field is filled up to its width, which makes a record of 77 characters. Cut off at 76,
    // it is no longer a report.
    operator CString() const
    {
        return FormatText(
            "10%02d1234567A0001%s2330  %08d%08d%14s%08d%06d%08d", kind, trade, price, 2, "", date, time, sequence);
    }
};

struct Leg {
    std::string code;
    char side = 'B';
    // Ten digits, the last three behind the decimal point: 0017600000 reads as 17600 and
    // 0000023500 as 23.5.
    const char* price = "0017600000";

    std::string Text() const
    {
        // A leg that isn't there still takes up its 21 characters, 10 for the code, 1 for the side
        // and 10 for the price. The fields behind it would move otherwise.
        return code.empty() ? std::string(21, ' ') : FormatText("%-10s%c%s", code, side, price);
    }
};

struct FuturesLine {
    int kind = 88;
    Leg first, second;
    const char* conditions = "BLR0";

    operator CString() const
    {
        return FormatText("11F%02d0045678A0002%s%s%s%04d%5s2026010510150000000007", kind, conditions, first.Text(),
            second.Text(), 3, "");
    }
};

struct Reports : testing::Test, PageWorld {
    Reports()
    {
        RwConnect(RwRealTime);
        // The codes come from the demonstration's own price list, so their names can be looked up.
        // Options and instruments with possible negative prices are left out. The tests use the
        // first two.
        auto prices = broker::MakeFeedPrices(DataService::Get().SharedMarket(), false);
        for (auto& instrument : prices->List(broker::Market::Futures)) {
            if (!instrument.canBeNegative && !instrument.isOption)
                codes.push_back(instrument.code);
        }
    }

    // Makes a message in which all the lines count as new. The account is the message's key and
    // isn't compared with the one inside the lines.
    static CMsgSymbol Message(const std::vector<CString>& lines, const char* account = "1234567")
    {
        CMsgSymbol message;
        message.id = "TDF1";
        message.key = account;
        for (auto& line : lines)
            message.lines.Add(line);
        message.newCount = message.lines.GetSize();
        return message;
    }

    std::vector<std::string> codes;
};

}

TEST_F(Reports, ReadsTheLinesOfSecurities)
{
    // Beside a plain fill, the cases have a price of 0, which reads as a market order, and a
    // deletion, whose quantity gets an @ in front.
    struct Case {
        StockLine line;
        const char *kind, *side, *price, *quantity;
    } cases[] = {
        { {}, "成", "買進(現)", "600", "2" },
        { { .kind = 2, .trade = "13S", .price = 0 }, "委", "委賣(資)", "市價", "2" },
        { { .kind = 4, .trade = "24S" }, "刪", "委賣(券)", "600", "@2" },
    };
    for (auto& c : cases) {
        auto items = ReadReportLine(c.line, ReportLegs::Apart);
        ASSERT_EQ(items.size(), 1u) << c.kind;
        auto& item = items[0];
        EXPECT_EQ(item.kindText, c.kind);
        EXPECT_EQ(item.sideText, c.side);
        EXPECT_EQ(item.priceText, c.price);
        EXPECT_EQ(item.quantityText, c.quantity);
        EXPECT_EQ(item.accountText + item.orderNumber + item.timeText, "1234567A000109:30:05");
        EXPECT_EQ(item.symbol + item.symbolName, "2330.TW晶圓代工");
    }

    // A limit price holds for one day. With the date of the limits and the limit as its price, a
    // report is at the limit; with the same price and another date it isn't.
    long today = 0;
    hub->LookUpSymbolGetValue(market::FieldTableLimitDate, "2330.TW", today);
    StockLine atLimit { .date = static_cast<int>(today) };
    atLimit.price = ReadReportLine(atLimit, ReportLegs::Apart)[0].upLimit;
    EXPECT_TRUE(ReadReportLine(atLimit, ReportLegs::Apart)[0].IsAtUpLimit());
    // Taking one from a date in this form need not give a real day. It just has to differ.
    --atLimit.date;
    EXPECT_FALSE(ReadReportLine(atLimit, ReportLegs::Apart)[0].IsAtUpLimit());

    // No reports: kinds that there are not, prices changed, a private trade that is cut off, less than a record,
    // numbers that are none.
    for (CString line : { CString(StockLine { .kind = 5 }), CString(StockLine { .kind = 6 }),
             CString(StockLine { .trade = "30B" }), CString(StockLine()).Left(76), CString("1"), CString(),
             CString(StockLine { .price = -1 }), CString(FuturesLine { .first = { "TXF", 'B', "001760O000" } }) })
        EXPECT_TRUE(ReadReportLine(line, ReportLegs::Apart).empty()) << line;
}

TEST_F(Reports, ReadsTheLegsOfFuturesApartOrTogether)
{
    FuturesLine outright { .first = { codes[0] } };
    auto one = ReadReportLine(outright, ReportLegs::Together);
    ASSERT_EQ(one.size(), 1u);
    EXPECT_EQ(one[0].sideText, "買進(新 ROD)");
    EXPECT_EQ(one[0].priceText, "17600");
    EXPECT_EQ(one[0].market, 5);

    // Sells at 17600 and buys at 17650.5. Apart, each leg is an item of its own; together they are
    // one item whose price is the difference, 50.5.
    FuturesLine spread { .first = { codes[0], 'S' }, .second = { codes[1], 'B', "0017650500" } };
    auto legs = ReadReportLine(spread, ReportLegs::Apart);
    ASSERT_EQ(legs.size(), 2u);
    EXPECT_TRUE(!legs[0].isSecondLeg && legs[1].isSecondLeg);
    // Six bytes are two of these characters in UTF-8, which leaves out the conditions in brackets.
    EXPECT_EQ(legs[0].sideText.Left(6) + legs[1].sideText.Left(6), "賣出買進");
    auto strategy = ReadReportLine(spread, ReportLegs::Together);
    ASSERT_EQ(strategy.size(), 1u);
    EXPECT_EQ(strategy[0].symbolName, legs[0].symbolName + "賣/" + legs[1].symbolName + "買");
    EXPECT_EQ(strategy[0].priceText, "50.5");

    spread.kind = 1; // an order has its price and quantity once
    EXPECT_TRUE(ReadReportLine(spread, ReportLegs::Apart)[1].quantityText.IsEmpty());
    // A code that isn't known still gets its price read, while a price of zero under these
    // conditions leaves the text empty.
    FuturesLine unknown { .first = { "NONE", 'B', "0000023500" } },
        none { .first = { codes[0], 'B', "0000000000" }, .conditions = "B R0" };
    EXPECT_EQ(ReadReportLine(unknown, ReportLegs::Apart)[0].priceText, "23.5");
    EXPECT_EQ(ReadReportLine(none, ReportLegs::Apart)[0].priceText, "");
}

TEST_F(Reports, KeepsTheNewestOnceEach)
{
    CMatchReportItemStore store;
    StockLine order { .kind = 1 }, fill, later { .time = 100000, .sequence = 2 };
    store.AddMessageLines(Message({ order, StockLine { .trade = "90B" }, fill, later }));
    // The same fill once more: five lines have come in by now, and three items stay.
    store.AddMessageLines(Message({ fill }));
    ASSERT_EQ(store.GetCount(), 3);
    EXPECT_EQ(store.GetItem(0)->timeText, "10:00:00");
    EXPECT_EQ(store.GetItem(1)->kind, Item::Fill);
    // One past the end gives null.
    EXPECT_EQ(store.GetItem(3), nullptr);

    auto changed = Message({ order, later }); // the first line reads otherwise now
    changed.firstNew = 1;
    changed.newCount = 0;
    changed.replaced.Add(0);
    store.AddMessageLines(changed);
    EXPECT_EQ(store.GetCount(), 2);

    // One more than the store keeps, and all later than the two items in it. The last place, 299,
    // then reads 11:00:00, so the two older items have been pushed out.
    std::vector<CString> many;
    for (int i = 0; i < 301; ++i)
        many.push_back(StockLine { .time = 110000, .sequence = 10 + i });
    store.AddMessageLines(Message(many));
    EXPECT_EQ(store.GetCount(), 300);
    EXPECT_EQ(store.GetItem(299)->timeText, "11:00:00");
    // Another account's key leaves these items alone.
    store.RemoveItems("TDF1", "0045678");
    EXPECT_EQ(store.GetCount(), 300);
    store.RemoveItems("TDF1", "1234567");
    EXPECT_EQ(store.GetCount(), 0);
}

TEST_F(Reports, TheEveningBeforeIsOlderThanTheDay)
{
    CMatchReportItemStore store;
    CMatchReportTickerLists ticker;
    // All four have the same date, and neither the clock nor the sequence alone gives their order.
    // From old to new they are 22:00, 00:30, 09:00 and 13:30.
    auto message = Message({ StockLine { .time = 220000, .sequence = 1 }, StockLine { .time = 90000, .sequence = 2 },
        StockLine { .time = 3000, .sequence = 3 }, StockLine { .time = 133000, .sequence = 4 } });
    store.AddMessageLines(message);
    ticker.AddMessageLines(message);
    // Both give the newest first: the store by index, the ticker by one call after another.
    for (int i = 0; int time : { 133000, 90000, 3000, 220000 }) {
        EXPECT_EQ(store.GetItem(i++)->time, time);
        EXPECT_EQ(ticker.PopNext().time, time);
    }
}

TEST_F(Reports, ATickerShowsTheLastTenInTurn)
{
    CMatchReportTickerLists lists;
    // Empty lists still hand out an item, whose remark says that there are no reports.
    EXPECT_EQ(lists.PopNext().remark, "尚無警示回報資料");
    std::vector<CString> lines;
    for (int i = 0; i < 12; ++i)
        lines.push_back(StockLine { .time = 100000 + i, .sequence = i });
    lists.AddMessageLines(Message(lines));
    // Of the times 100000 to 100011 the last ten remain, handed out from 100011 down to 100002.
    // The second turn shows that the ticker then starts again at the newest.
    for (int turn = 0; turn < 2; ++turn) {
        for (int i = 11; i >= 2; --i)
            EXPECT_EQ(lists.PopNext().time, 100000 + i);
    }
}
