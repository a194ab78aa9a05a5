/*
 * The tests put a side bar next to the ladder and check its sums, its lists of symbols and how it
 * shares the keyboard with the ladder. The desk is the owner of both: a click in the bar comes
 * back to it as a new symbol or a request to refresh, and the bar's lists are kept in the desk's
 * settings. What the account holds comes from the desk's held text, which tests change before they
 * let the bar look again.
 */
#include "trade/ladder/QTSideBar4.h"

#include "libs/login/QOSProxy.h"
#include "libs/orders/StockMgr2.h"
#include "trade/ladder/tests/QuickTradeDesk.h"

#include <gtest/gtest.h>

namespace {

// Serves the bars for futures and for stocks alike. The desk grows to 760 so that the bar's 200
// fit beside the ladder's 560.
template <class Bar> struct BarDesk : QuickTradeDesk {
    explicit BarDesk(const char* symbol)
        : QuickTradeDesk(symbol)
    {
        MoveWindow(0, 0, 760, 620);
        bar.Create(this, 2, this);
        bar.MoveWindow(560, 0, 200, 620);
        bar.SetSymbol(symbol, DealKindOf(*FindSymbol(symbol)));
        bar.LoadProducts();
        app.Pump();
    }
    // Hides the desk's own Shows, so in these tests a text is looked for in the bar and not in the
    // grid.
    bool Shows(const char* text) { return ShowsText(*bar.GetDlgItem(11062), text); }

    Bar bar;
};

COrder Make(GX_BS side, int quantity, int filled, int cancelled, bool isRefused = false)
{
    COrder order;
    order.side = order.leg1Side = side;
    order.origQty = quantity;
    order.filledQty = filled;
    order.cancelQty = cancelled;
    if (isRefused)
        order.result.Refuse("");
    return order;
}

}

TEST(QuickTradeSideBar, SumsOrdersAndPositions)
{
    auto sum = DaySum::Of({ Make(GX_BS_BUY, 5, 2, 1), Make(GX_BS_BUY, 5, 0, 2, true), Make(GX_BS_SELL, 9, 9, 0),
                              Make(GX_BS_BUY, 1, 1, 0) },
        true);
    // Purchases alone count. Ordered is 5 + 1, without the refused order, and filled is 2 + 1.
    // Open is 5 - 2 - 1 = 2, and the refused order adds 5 - 2 = 3 to failed.
    EXPECT_EQ(std::tuple(sum.ordered, sum.cancelled, sum.open, sum.filled, sum.failed), std::tuple(6, 1, 2, 3, 3));
    // Twice this is 3,000,000,000, more than a 32-bit int can hold, so the sum needs a wider type.
    constexpr int Many = 1'500'000'000; // shares
    EXPECT_EQ(DaySum::Of({ Make(GX_BS_BUY, Many, Many, 0), Make(GX_BS_BUY, Many, 0, 0) }, true).ordered, 2LL * Many);

    BarDesk<CQTSideBar4> desk(QuickTradeDesk::Future);
    auto position = Make(GX_BS_BUY, 2, 0, 0);
    COrderUtil::SetSymbol(position, desk.symbol);
    // Set from the current price, so the expected profit doesn't depend on the quote.
    position.avgPrice = desk.PriceNow() - 10;
    desk.bar.UpdatePositions({ position });
    desk.app.Pump();
    EXPECT_TRUE(desk.Shows("4,000")) << "10 points of 200 for each of 2";
    KeepPicture(desk, "futures");
    position.side = position.leg1Side = GX_BS_SELL;
    // Now 2 are sold and 1 is bought, and the bar says so in words.
    desk.bar.UpdatePositions({ position, Make(GX_BS_BUY, 1, 0, 0) });
    desk.app.Pump();
    EXPECT_TRUE(desk.Shows("多空同時存在"));

    GXP_NOTIFY notice { .kind = GXP_NOTIFY_STATE, .code = GXP_STATE_RECONNECTED };
    // SendMessage returns after the notice has been handled, so a pointer to a local one will do.
    GetTradeHub()->SendMessage(WM_TRADESESSION, notice.kind, reinterpret_cast<LPARAM>(&notice));
    desk.app.Pump();
    desk.user.Click(*desk.bar.GetDlgItem(1110));
    EXPECT_EQ(desk.refreshes, 1);
    EXPECT_TRUE(desk.bar.GetDlgItem(1110)->IsWindowVisible()) << "until the broker has answered";
    // Even an empty answer is an answer and hides the button.
    desk.bar.UpdatePositions({});
    EXPECT_FALSE(desk.bar.GetDlgItem(1110)->IsWindowVisible());
}

TEST(QuickTradeSideBar, TurnsToRecentSymbols)
{
    BarDesk<CQTSideBar4> futures(QuickTradeDesk::Future);
    EXPECT_EQ(futures.bar.GetSymbols().size(), 5u);
    futures.bar.SetSymbol("FITX*2.TF", GX_DEAL_FUTURES);
    // The symbol moves to the front of the list without making it longer.
    EXPECT_EQ(futures.bar.GetSymbols().size(), 5u);
    EXPECT_EQ(futures.settings.futures.front(), "FITX*2.TF");
    futures.user.Click(*futures.bar.GetDlgItem(1103));
    EXPECT_EQ(futures.symbol, futures.settings.futures[1]);

    futures.settings.futures = { "FITX99.TF", "FITX*2.TF" }; // the last day of the first is over
    futures.bar.LoadProducts();
    // The ended contract is dropped and the list is filled up to five again.
    EXPECT_EQ(futures.bar.GetSymbols().size(), 5u);
    EXPECT_EQ(futures.bar.GetSymbols().front(), "FITX*2.TF");
}

TEST(QuickTradeSideBar, ShowsWhatTheChosenAccountHolds)
{
    BarDesk<CQTSideBar4Stk> stocks(QuickTradeDesk::Stock);
    // Turns the list to the holdings, which FollowAccount then reads afresh.
    stocks.user.Click(*stocks.bar.GetDlgItem(1102));
    stocks.held = "2454.TW";
    stocks.bar.FollowAccount();
    EXPECT_EQ(stocks.bar.GetSymbols(), std::vector<CString> { "2454.TW" });
    stocks.held = "";
    stocks.bar.FollowAccount(); // his login has ended
    stocks.held = "2454.TW";
    // Brings the holdings back without another FollowAccount: the bar listens to the hub itself.
    GetTradeHub()->SendMessage(WM_QOS_NOTIFY, QOS_Holding); // he is back
    EXPECT_EQ(stocks.bar.GetSymbols(), std::vector<CString> { "2454.TW" });
    // A symbol chosen from outside joins the list in front; from then on a change of holdings no
    // longer replaces it.
    stocks.bar.SetSymbol("2317.TW", GX_DEAL_STOCK);
    stocks.held = "2330.TW";
    stocks.bar.FollowAccount(); // the list is the user's by now
    EXPECT_EQ(stocks.bar.GetSymbols(), (std::vector<CString> { "2317.TW", "2454.TW" }));
    EXPECT_EQ(stocks.settings.stocks, std::vector<CString> { "2317.TW" }) << "the next user sees nothing of his";
}

TEST(QuickTradeSideBar, ListsStocksAlone)
{
    BarDesk<CQTSideBar4Stk> stocks(QuickTradeDesk::Stock);
    EXPECT_EQ(stocks.bar.GetSymbols(), (std::vector<CString> { "2330.TW", "2317.TW" }));
    EXPECT_FALSE(stocks.Shows("0")) << "the broker hasn't answered";
    stocks.bar.SetStockBalances(12000, 0, 5);
    stocks.app.Pump();
    EXPECT_TRUE(stocks.Shows("12,000"));
    KeepPicture(stocks, "stocks");
    for (int time = 0; time < 2; ++time) { // and again after the owner has turned to another symbol
        // A y of 25 meets the second row, and 8, further down, the first. Turning to another
        // symbol must not reorder the rows, or the second round would hit a different stock.
        stocks.user.Click(*stocks.bar.GetDlgItem(1225), { 20, 25 });
        EXPECT_EQ(stocks.symbol, "2317.TW");
        for (auto* symbol : { "2317.TW", "2330.TW" }) {
            stocks.SelectSymbol(symbol, GX_DEAL_STOCK);
            stocks.bar.SetSymbol(symbol, GX_DEAL_STOCK);
        }
    }
    stocks.user.Click(*stocks.bar.GetDlgItem(1101));
    // The desk's GetSymbolList also offers 0700.HK, which is left out.
    EXPECT_EQ(stocks.settings.stocks, std::vector<CString> { "2454.TW" });
    EXPECT_EQ(stocks.bar.GetSymbols(), std::vector<CString> { "2454.TW" });
    stocks.user.Click(*stocks.bar.GetDlgItem(1225), { 20, 8 });
    EXPECT_EQ(stocks.symbol, "2454.TW");
}

TEST(QuickTradeSideBar, KeysThatLeadThroughTheListOrderNothingOnTheWay)
{
    BarDesk<CQTSideBar4Stk> stocks(QuickTradeDesk::Stock);
    stocks.settings.isKeyboardOn = 1;
    stocks.Apply();
    stocks.held = "2330.TW,2317.TW,2454.TW";
    stocks.user.Click(*stocks.bar.GetDlgItem(1102));
    // Two steps down lead from 2330 to 2454, the digit picks the second quantity, and the left
    // arrow would order if the ladder took it already.
    for (int key : { VK_DOWN, VK_DOWN, VK_NUMPAD0 + 2, VK_LEFT })
        stocks.user.Key(key);
    EXPECT_EQ(stocks.symbol, "2454.TW");
    EXPECT_EQ(stocks.CountAtBroker(), 0u) << "the ladder hasn't shown yet that it takes the keys";
    stocks.user.Key(VK_LEFT);
    ASSERT_EQ(stocks.CountAtBroker(), 1u);
    EXPECT_EQ(stocks.trading.broker.Orders()[0].symbol, "2454");
    EXPECT_EQ(stocks.quantity, stocks.settings.GetVol()[1]);

    // The count goes from 1 to 2 and then 3: one order for each click and arrow, with no key lost
    // in between.
    for (auto sent : { 2u, 3u }) { // a click has led back at once, also one on the stock that is shown
        stocks.user.Click(*stocks.bar.GetDlgItem(1225), { 20, 25 });
        EXPECT_EQ(stocks.symbol, "2317.TW");
        stocks.user.Key(VK_LEFT);
        EXPECT_EQ(stocks.CountAtBroker(), sent);
    }
}
