/*
 * Runs the level 2 windows in a simulated market and checks them by the texts they draw, the
 * settings they change and the requests they pass to their host. The Level2 fixture starts at
 * 10:30 and offers Shows, Click and Press for what a user sees and does. RankedStock reads the
 * expected stock from the market data itself, so the tests hold for whatever ranking the market
 * yields. SavePictureOf leaves pictures of the states in between.
 */
#include "panes/tick/tests/TickWorld.h"
#include "platform/testing/inject.h"
#include "unplaced/level2/OrderRanks.h"
#include "unplaced/level2/TickBAOrderQueueWnd.h"
#include "unplaced/level2/TickSingleBAOrderWnd.h"
#include "unplaced/level2/TransIndustryRank.h"
#include "util/Values.h"

namespace {

constexpr const char *Stock = "600000.SH", *BusyStock = "600042.SH";

struct Level2 : testing::Test, TickWorld {
    Level2() { Seek(103000); }

    bool Shows(const CString& text)
    {
        // Without this the search could meet texts from an earlier painting.
        host.child->Invalidate();
        return ShowsText(*host.child, text);
    }
    void Click(const CString& text)
    {
        auto found = FindText(*host.child, text);
        ASSERT_TRUE(found) << text;
        TestUser(app).Click(*host.child, CRect(found->rect).CenterPoint());
    }
    void Press(int id) { TestUser(app).Click(*host.child->GetDlgItem(id)); }
    // What the ranking holds, as the service gives it.
    CString RankedStock(const char* ranking, int set, int index)
    {
        CStockKey key;
        key.Setup(ranking);
        key.UpdateTick(set);
        CString code;
        // The code comes without its market, so the suffix is added to make it a full symbol.
        key.GetTickFieldString(set, index, market::FieldId, code);
        return code + ".SH";
    }
};

TEST_F(Level2, EachWindowShowsItsDataInAnyWidthAndStyle)
{
    struct {
        const char *name, *symbol;
        std::vector<const char*> texts;
    } cases[] = {
        { "CTickBAOrderQueueWnd", Stock, { "委買隊列", "委賣隊列", "賣一", "買二" } },
        { "CTickSingleBAOrderWnd", Stock, { "逐筆明細", "2" } },
        { "CTotalOrderRank", Stock, { "總委買排行", "總委賣排行", "委託總量" } },
        { "CSingleOrderCancelRank", Stock, { "委買撤單排行", "委賣撤單排行", "委託價格" } },
        { "CAccOrderCancelRank", Stock, { "委買撤單", "委賣撤單", "撤單總量" } },
        { "CTransIndustryRank", Stock, { "行業名稱" } },
    };
    for (auto& c : cases) {
        auto* type = CRuntimeClass::FromName(c.name);
        ASSERT_TRUE(type) << c.name;
        for (CSize size : { CSize(900, 420), CSize(300, 420), CSize(120, 60) }) {
            ShowChild(
                std::unique_ptr<CTickChildWnd>(static_cast<CTickChildWnd*>(type->CreateObject())), c.symbol, size);
            for (int style : { 0, 2 }) {
                frame.colors.ApplyStyle(style);
                host.child->OnColorChange();
                SavePictureOf(*host.child, FormatText("%s-%d-%d", c.name, size.cx, style));
            }
            // The texts are looked for at the full width alone; the narrower sizes check that the
            // window can be drawn at all.
            for (auto* text : c.texts)
                EXPECT_TRUE(size.cx < 900 || Shows(text)) << c.name << " " << text;
            Advance(10000);
        }
    }
}

TEST_F(Level2, QueueSettlesItsMarksAndKeepsItsArrangement)
{
    ShowChild<CTickBAOrderQueueWnd>(Stock, { 700, 400 });
    host.settings.SetBAVertical(0);
    bool hasBalloon = false;
    // A trade in the queue comes when the market brings one, so the test waits for up to a minute
    // of market time and stops at the first balloon.
    for (int beat = 0; beat < 60 && !hasBalloon; ++beat) {
        Market().Advance(1000);
        app.Pump();
        // Left counts bytes: the two characters take three each in UTF-8.
        hasBalloon = std::ranges::any_of(
            DrawnTexts(*host.child), [](auto& text) { return CString(text.text).Left(6) == "成交"; });
    }
    EXPECT_TRUE(hasBalloon);
    // The marks last for a second, so 1100 milliseconds are enough to see the balloon gone.
    clock.Advance(app, 1100, 100);
    EXPECT_FALSE(
        std::ranges::any_of(DrawnTexts(*host.child), [](auto& text) { return CString(text.text).Left(6) == "成交"; }));

    // With the price levels off, the two panels still stand side by side, at the same top; the
    // other button then puts the asks below the bids.
    Press(8988);
    EXPECT_FALSE(host.settings.GetBAShow());
    EXPECT_FALSE(Shows("買二"));
    auto top = FindText(*host.child, "委買隊列")->rect.top;
    EXPECT_EQ(FindText(*host.child, "委賣隊列")->rect.top, top);
    Press(8987);
    EXPECT_TRUE(host.settings.GetBAVertical());
    EXPECT_GT(FindText(*host.child, "委賣隊列")->rect.top, top);
}

TEST_F(Level2, StackedQueuesScrollByThemselves)
{
    host.settings.SetBAVertical(1);
    auto& child = ShowChild<CTickBAOrderQueueWnd>(BusyStock, { 260, 300 });
    SavePictureOf(child, "queue-stacked");
    EXPECT_FALSE(Shows("買十"));
    TestUser(app).Move(child, { 50, 100 }); // the bids
    // Far more pages than the queue has, so the view ends at its lowest level whatever the number
    // of orders. The asks must not have moved with it.
    for (int page = 0; page < 20; ++page)
        child.SendMessage(WM_KEYDOWN, VK_NEXT);
    SavePictureOf(child, "queue-scrolled");
    EXPECT_TRUE(Shows("買十"));
    EXPECT_FALSE(Shows("賣十"));

    Resize({ 40, 300 }); // without room for a single order
    SavePictureOf(child, "queue-narrow");
}

TEST_F(Level2, RankingsFollowTheMarketAndPassOnWhatIsClicked)
{
    ShowChild<CTotalOrderRank>(Stock, { 1100, 400 });
    auto stock = RankedStock("01AB.SH", market::SetTrades, 0);
    Click(FormatSymbolTitle(stock, {}, TRUE));
    EXPECT_EQ(host.asked.back(), "link " + stock);

    Press(1102);
    // The button changes the ranking type, and the stocks must then come from the other ranking
    // key.
    EXPECT_EQ(host.settings.GetRankType(), 2);
    auto other = RankedStock("01BB.SH", market::SetTrades, 0);
    EXPECT_TRUE(Shows(FormatSymbolTitle(other, {}, TRUE)));
}

// The places change with the market, also between the two clicks.
TEST_F(Level2, ADoubleClickOpensNoStockThatHasComeThereMeanwhile)
{
    constexpr int Place = 4;
    auto& ranking = ShowChild<CTotalOrderRank>(Stock, { 1100, 400 });
    auto stock = RankedStock("01AB.SH", market::SetTrades, Place);
    // The point is kept from before the click, since the second click has to hit the same place
    // and not the same stock.
    auto place = FindText(ranking, FormatSymbolTitle(stock, {}, TRUE))->rect.CenterPoint();
    Click(FormatSymbolTitle(stock, {}, TRUE));
    // Up to five minutes of market time, in steps of half a second, for another stock to take this
    // place.
    for (int step = 0; step < 600 && RankedStock("01AB.SH", market::SetTrades, Place) == stock; ++step)
        Advance(500);
    // If the place still held the same stock, the check below would prove nothing.
    ASSERT_NE(RankedStock("01AB.SH", market::SetTrades, Place), stock);
    host.asked.clear();
    ranking.SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(place.x, place.y));
    EXPECT_TRUE(host.asked.empty());
}

TEST_F(Level2, IndustryOpensItsLeadingStocks)
{
    ShowChild<CTransIndustryRank>(Stock, { 500, 300 });
    // The stock records begin with those of the first industry, so record 0 belongs to the
    // industry that is clicked below.
    auto title = FormatSymbolTitle(RankedStock("02A.SH", market::SetSpecialTrades, 0), {}, TRUE);
    auto industry = RankedStock("02A.SH", market::SetTrades, 0);
    // RankedStock has added ".SH", which is no part of an industry's code; the last three
    // characters go again.
    industry = industry.Left(industry.GetLength() - 3);
    EXPECT_FALSE(Shows(title));
    Click(industry);
    EXPECT_TRUE(Shows("股票名稱"));
    SavePictureOf(*host.child, "industry-open");
    Click(title);
    EXPECT_EQ(host.asked.back(), "link " + RankedStock("02A.SH", market::SetSpecialTrades, 0));
    Click(industry);
    EXPECT_FALSE(Shows(title));

    // One near the lower edge moves up, until all its stocks can be seen.
    constexpr int Low = 8;
    industry = RankedStock("02A.SH", market::SetTrades, Low);
    Click(industry.Left(industry.GetLength() - 3));
    CStockKey key;
    key.Setup("02A.SH");
    key.UpdateTick(market::SetTrades);
    // Each stock title ends its symbol with ".SH)", so counting these texts counts the stocks in
    // sight. They must equal the members that the ranking gives for this industry.
    auto texts = DrawnTexts(*host.child);
    EXPECT_EQ(std::ranges::count_if(texts, [](auto& text) { return text.text.Find(".SH)") > 0; }),
        key.GetTickField(market::SetTrades, Low, market::FieldRankMembers));
}

}
