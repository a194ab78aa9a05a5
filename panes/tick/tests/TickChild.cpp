/*
 * Tests what the common base of the children does for each of them: passing on ticks, holding data
 * sets while shown and drawing notices in place of content. A small child that counts its
 * paintings stands in for a real one. Its drawing tries the notices first and writes its own text
 * only if neither applies.
 */
#include "libs/quotes/ExchAuth.h"
#include "panes/tick/tests/TickWorld.h"

namespace {

// Lists the symbol's odd-lot trades by their number.
class CountingChild : public CTickChildWnd {
public:
    // Being shown counts as a change of symbol, so the subscription is made again after each
    // hiding.
    void OnShowChild(bool isShown) override { isShown ? OnSymbolChange() : void(); }
    void OnSymbolChange() override
    {
        Subscribe(market::SetOddLotTrades);
        Repaint();
    }
    void OnDraw(CDC* dc) override
    {
        ++paints;
        if (!DrawUnsupportedNotice(dc) && !DrawRealtimeNotice(dc, GetStockKey()))
            DrawNotice(dc, "content");
    }
    int paints = 0;
};

struct TickChild : testing::Test, TickWorld { };

TEST_F(TickChild, RepaintsForItsOwnSymbolOnly)
{
    auto& child = ShowChild<CountingChild>("2330.TW");
    SavePictureOf(child, "child");
    auto notify = [&](const char* symbol) {
        RwTick tick {};
        CopyFixed(tick.id, symbol);
        int before = child.paints;
        host.SendMessage(WM_RW_NOTIFY, RWS_SymbolTick, reinterpret_cast<LPARAM>(&tick));
        // The painting is only due after the message, so the queue must run before the count is
        // compared.
        app.Pump();
        return child.paints > before;
    };
    EXPECT_TRUE(notify("2330.TW"));
    EXPECT_FALSE(notify("2317.TW"));
}

TEST_F(TickChild, HoldsItsDataSetsWhileShown)
{
    auto& child = ShowChild<CountingChild>("2330.TW");
    EXPECT_GE(Key().GetTickCurrentIndex(market::SetOddLotTrades), 0);
    // The page holds this set as well, so hiding the child may end only the child's own claim. A
    // negative index means that a set is not held.
    child.Subscribe(market::SetTrades);
    child.ShowChild(false);
    EXPECT_LT(Key().GetTickCurrentIndex(market::SetOddLotTrades), 0);
    EXPECT_GE(Key().GetTickCurrentIndex(market::SetTrades), 0) << "the page's own";
}

TEST_F(TickChild, ShowsANoticeInPlaceOfWhatItMayNotShow)
{
    Seek(100000);
    auto& child = ShowChild<CountingChild>("2330.TW");
    // It is 10:00, during trading. The first two rights let the content through, an empty one
    // refuses the day's data, and C puts it off until the close.
    for (auto [rights, text] : { std::pair { "1", "content" }, { "D20", "content" }, { "", "走勢圖不提供當日資訊" },
             { "C", "走勢圖收盤後提供" } }) {
        ExchAuthTable table;
        table.Add(Key().GetExchID(), rights);
        SetExchAuthTable(table);
        child.Invalidate();
        EXPECT_TRUE(ShowsText(child, text)) << rights;
    }
    SetExchAuthTable({});
    host.isAvailable = false;
    child.Invalidate();
    EXPECT_TRUE(ShowsText(child, "本商品不支援明細頁面"));
}

}
