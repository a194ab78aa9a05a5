/*
 * Presses more keys than an order needs and checks with the broker that no order is sent beyond
 * those that were meant. The settings are stored before trading starts, so that an order normally
 * leaves without a question. Return in the quantity field then moves to the send button, and
 * Return there sends.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

// Whoever presses twice means once, also where nothing is asked before an order leaves.
TEST(HurriedHands, ASecondReturnRepeatsNoOrderAndEscapeEndsNothing)
{
    constexpr int QuantityField = 105;
    const auto send = Control(SendButton).In(Class("CTradeBar"));
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    // No confirmation, and nothing is cleared.
    terminal.StoreSettings("TradeSetting.xml", R"(<TradeSetting StockOptions="1024"/>)");
    terminal.StartTrading();
    FillInBuy(terminal, "2330", "872");
    // Refused orders are left out, so the count stays at 1 through the refusal that is provoked
    // below.
    auto countAccepted = [&] {
        auto orders = broker.Orders();
        return std::ranges::count_if(orders, [](auto& order) { return !order.IsRefused(); });
    };
    terminal.Click(Class("CNumEdit").In(Control(QuantityField).In(Class("CTradeBar"))));
    terminal.Press("Return");
    // Until the button has the focus, the next Return could still go to the quantity field.
    terminal.WaitFor(send.Focused());
    terminal.Press("Return Return");
    terminal.WaitFor(TextWith("委託成功").In(Class("CTradeBar")));
    EXPECT_EQ(countAccepted(), 1);

    const auto refusal = Window("委託結果");
    broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
    terminal.Click(send);
    terminal.WaitFor(refusal);
    // One Return closes the message. If the other reached the send button behind it, another order
    // would leave.
    terminal.Press("Return Return");
    terminal.WaitUntilGone(refusal);
    EXPECT_EQ(countAccepted(), 1);

    terminal.Press("alt+F4");
    terminal.WaitFor(TextWith("確定離開"));
    terminal.Press("Escape");
    terminal.WaitUntilGone(TextWith("確定離開"));
    EXPECT_EQ(terminal.Quit(), 0);
}

// He expects no question, and types on: for the next order, which would confirm this one.
TEST(HurriedHands, KeysForTheNextOrderAnswerNoQuestionAboutTheLast)
{
    constexpr int SymbolField = 102, QuantityField = 105;
    const auto bar = Class("CTradeBar"), question = Window("交易確認"), send = Control(SendButton).In(bar);
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StoreSettings("TradeSetting.xml", R"(<TradeSetting StockOptions="1024"/>)");
    terminal.StartTrading();
    terminal.Click(Text("零股").In(bar));
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(bar)));
    auto order = [&](const char* code, const char* quantity) {
        terminal.Type(code);
        terminal.Press("Return b");
        terminal.Click(Class("CNumEdit").In(Control(QuantityField).In(bar)));
        terminal.Type(quantity);
        terminal.Press("Return");
        terminal.WaitFor(send.Focused());
        terminal.Press("Return");
    };
    order("0050", "5");
    terminal.WaitFor(TextWith("委託成功").In(bar));
    terminal.Click(Text("興櫃").In(bar)); // in lots
    // This order does raise a question, in spite of the setting that let the one before it pass.
    order("6700", "200");
    terminal.WaitFor(question);
    terminal.Type("2881A");
    // The keys end in Return, which would confirm the order if the question took it. It must stay
    // open until Escape.
    terminal.Press("Return b Return");
    terminal.KeepPicture("typed-on");
    EXPECT_TRUE(terminal.Shows(question));
    terminal.Press("Escape");
    terminal.WaitUntilGone(question);
    // Only the order for 0050 has arrived; the one for 6700 ended with its question.
    EXPECT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(terminal.Quit(), 0);
}
