#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

// From the gallery to the broker, with both legs in one order.
TEST(Strategies, AreComparedAndSentAsAWhole)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("交易帳務"), Command("選擇權策略") });
    terminal.WaitFor(Class("CViewStrategy"));
    terminal.Click(Control(IDOK).In(Class("CDialog"))); // that all this is only advice

    constexpr int CompareSpread = 745, PlaceOrder = 742, Send = 740;
    terminal.Click(Control(CompareSpread).In(Class("CViewStrategy")));
    terminal.Click(Control(PlaceOrder).In(Class("CStrategyLookDlg")));
    constexpr int Quantity = 1121;
    auto confirmation = Class("CStrategyConfirmOrderDlg");
    auto send = [&](const char* quantity) {
        terminal.DoubleClick(Control(Quantity).In(confirmation));
        terminal.Type(quantity);
        terminal.Click(Control(Send).In(confirmation));
    };
    send("250"); // lots are never changed in silence
    terminal.WaitFor(Text("委託數量輸入錯誤"));
    terminal.Press("Return");
    send("3");
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitUntilGone(Class("CStrategyLookDlg"));

    auto orders = broker.Orders();
    ASSERT_EQ(orders.size(), 1u);
    EXPECT_EQ(orders[0].original, 3);
    EXPECT_TRUE(orders[0].side == "B" && orders[0].side2 == "S");
    EXPECT_LT(orders[0].symbol, orders[0].symbol2); // the call that is bought has the lower strike
    EXPECT_EQ(terminal.Quit(), 0);
}
