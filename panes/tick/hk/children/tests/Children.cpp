/*
 * Tests the child windows of Hong Kong stocks by the texts they draw, and the functions that make
 * their rows by plain numbers. The fixture creates a window from the name of its class, so that
 * one table of cases can cover many classes. Each case goes through the passing of time, a click,
 * the loss of its symbol, and then other symbols and sizes.
 */
#include "panes/tick/hk/children/HKBrokerRows.h"
#include "panes/tick/hk/children/HKQuoteRows.h"
#include "panes/tick/tables/TickRowsWnd.h"
#include "panes/tick/tests/TickWorld.h"
#include "platform/testing/inject.h"

using namespace market;

namespace {

struct HKChildren : testing::Test, TickWorld {
    HKChildren() { Seek(101500); }

    CTickRowsWnd& Show(const char* name, CSize size, const char* symbol = "0700.HK")
    {
        // The name must be that of a class with IMPLEMENT_DYNCREATE that is linked in, as FromName
        // finds no other. The new object belongs to the unique_ptr, which passes it on to
        // ShowChild.
        auto* made = static_cast<CTickChildWnd*>(CRuntimeClass::FromName(name)->CreateObject());
        return static_cast<CTickRowsWnd&>(ShowChild(std::unique_ptr<CTickChildWnd>(made), symbol, size));
    }
    bool Shows(const CString& text)
    {
        host.child->Invalidate();
        return ShowsText(*host.child, text);
    }
};

}

TEST_F(HKChildren, EachShowsItsDataAndKeepsUpWithTheMarket)
{
    struct {
        const char* name;
        CSize size;
        const char* text;
    } cases[] = {
        { "CTickQuoteHKModule_1Wnd", { 260, 480 }, "20日MA" },
        { "CTickQuoteHKModule_1Wnd", { 260, 200 }, "成交價" },
        { "CTickQuoteHKModuleWnd", { 260, 50 }, "內" },
        { "CTickTSHKModuleWnd", { 260, 200 }, "走勢" },
        { "CTickBidAskWnd", { 260, 160 }, "買入價" },
        { "CTickBidAskWnd", { 260, 90 }, "賣出價" },
        { "CTickHKBrokerWnd", { 420, 240 }, "賣出經紀" },
        { "CTickRSInfoHKModuleWnd", { 260, 200 }, "現價" },
        { "CTickHKModulePVHTableWnd1", { 260, 200 }, "總量" },
    };
    // The number tells apart the cases that show one class in two sizes, in the messages and in
    // the names of the pictures.
    for (int number = 10; auto& c : cases) {
        auto& child = Show(c.name, c.size);
        CString what = FormatText("%d %s", number++, c.name);
        Advance(6000);
        ExpectUpToDate(what);
        EXPECT_TRUE(Shows(c.text)) << what;
        SavePictureOf(child, what);

        TestUser(app).Click(child, { 20, 40 });
        // The exchange empties the list, so that each case sees only what its own click has asked
        // for.
        EXPECT_EQ(std::exchange(host.asked, {}), std::vector<CString> { "end tool" }) << what;
        host.settings.ClearActiveSymbol();
        child.ChangeSymbol();
        EXPECT_TRUE(DrawnTexts(child).empty()) << what;
        for (auto* symbol : { "0700.HK", "2330.TW" }) {
            SetSymbol(symbol);
            // Nothing is compared here: the windows just have to get through sizes too small for
            // their content, down to nothing at all.
            for (CSize size : { CSize(70, 45), CSize(3, 200), CSize(0, 0), CSize(300, 200) })
                Resize(size);
        }
    }
}

TEST_F(HKChildren, BrokersStandBehindTheirPrices)
{
    CTickHKBrokerData queue;
    // Two bid and three ask levels, each with its price first and its count of brokers last, then
    // the brokers in the same order. So 12 and 345 stand at 500, nobody at 490, and 7, 8 and 9 at
    // 510, 520 and 530.
    ASSERT_TRUE(queue.ParseQueue(std::vector { 2, 3, 500, 10, 2, 490, 10, 0, 510, 5, 1, 520, 5, 1, 530, 5, 1, //
        12, 345, 7, 8, 9 }));
    auto texts = [&](BookSide side) {
        CString all;
        for (auto& row : ListBrokers(queue, side))
            all += row.text + (row.isStep ? "|" : " ");
        return all;
    };
    // The blank after the step is a row with no text: the second bid level has no brokers.
    EXPECT_EQ(texts(BidSide), "0012 0345 -1s| ");
    EXPECT_EQ(texts(AskSide), "0007 +1s|0008 +2s|0009 ");

    EXPECT_EQ(CountGridLines(25, 10, 4), 10);
    EXPECT_EQ(CountGridLines(85, 10, 4), 25);
    EXPECT_EQ(CountGridLines(12, 10, 1), 12);
    EXPECT_EQ(CountGridLines(12, 0, 4), 0);
}

TEST_F(HKChildren, AnAverageCountsTodayOnce)
{
    const std::vector<double> closes { 10, 20, 30 };
    EXPECT_EQ(GetAverageClose({}, closes, 3), 20);
    // Today's price takes the place of the oldest close: 40, 10 and 20 make 70, so the closes run
    // from the newest. Without it the closes alone must fill the count, and three can't make an
    // average of four.
    EXPECT_EQ(GetAverageClose(40, closes, 3), 70.0 / 3);
    EXPECT_EQ(GetAverageClose(40, closes, 4), 25);
    EXPECT_EQ(GetAverageClose({}, closes, 4), std::nullopt);
}

TEST_F(HKChildren, ACheapStockIsValuedByItsWholeEarnings)
{
    // The place of the row in the list of ReadHKQuoteRows; it has to move along when a row is put
    // in before it.
    constexpr std::size_t PriceEarnings = 17;
    Show("CTickQuoteHKModule_1Wnd", { 260, 480 }, "0005.HK");
    CString text;
    double expected = Key().GetDoubleFieldString(FieldPriceEarnings, text);
    EXPECT_NEAR(std::atof(ReadHKQuoteRows(Key())[PriceEarnings].text), expected, 0.001);
}

TEST_F(HKChildren, BrokersShowWithTheirNamesOrInAGrid)
{
    auto& brokers = Show("CTickHKBrokerWnd", { 420, 240 });
    CTickHKBrokerData queue;
    ASSERT_TRUE(queue.Parse(Key()));
    auto first = ListBrokers(queue, BidSide).front();
    EXPECT_TRUE(Shows(first.name));
    constexpr UINT OnlyNumbers = 8901;
    // Sent and not posted, so that the handler has run before the next lines look at the window.
    brokers.SendMessage(WM_COMMAND, OnlyNumbers);
    EXPECT_FALSE(Shows(first.name));
    EXPECT_TRUE(Shows(first.text));
    SavePictureOf(brokers, "30 grid");
}
