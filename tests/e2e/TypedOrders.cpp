/*
 * Plays a user who types and clicks orders into the terminal, and compares what reaches the demo
 * broker with what was entered. The first test goes through two order windows, the second stays in
 * the trade bar while answers, quotes and pages change around it. Both store their trade settings
 * before trading starts. The steps build on each other: order counts run on and forms keep their
 * contents, so a step added or moved changes what later ones must expect.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

constexpr int SymbolField = 102, PriceField = 104, QuantityField = 105, SideField = 125, PriceTypeField = 126;

// The setting is pasted in unescaped as a child of TradeSetting, so it has to be well-formed XML,
// like the Kind-0 element in the second test.
void StartWithoutConfirmations(Terminal& terminal, const char* setting = "")
{
    auto clearsAll = R"(<TradeSetting StockOptions="1794">)" + std::string(setting) + "</TradeSetting>";
    terminal.StoreSettings("TradeSetting.xml", clearsAll);
    terminal.StartTrading();
}

}

// What is typed without a confirmation leaves as it stood in the form, in the windows where orders are typed.
TEST(TypedOrders, WhatStandsInTheFormLeavesAndTheKeyboardIsBackInTheCode)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    StartWithoutConfirmations(terminal);
    auto type = [&](const char* text) {
        terminal.Type(text);
        terminal.Press("Return");
    };
    // The count is the total since the broker started, so each call passes one more than the last.
    // An order sent twice would upset this wait or the next one.
    auto expect = [&](std::size_t count, const char* symbol, const char* side, double price, int lots) {
        terminal.WaitUntil("the order", [&] { return broker.Orders().size() == count; });
        auto order = broker.Orders().back();
        EXPECT_EQ(std::tuple(order.symbol, order.side, order.price, order.original),
            std::tuple(std::string(symbol), std::string(side), broker::Decimal(price), broker::Decimal(lots)));
    };

    const auto mini = Class("CMiniTradeDlg"), code = Class("CEdit").In(Control(SymbolField).In(mini));
    terminal.Choose({ Command("交易帳務"), Command("迷你下單") });
    terminal.WaitFor(code.Focused());
    for (auto* text : { "2330", "b", "900", "2", "" })
        type(text);
    expect(1, "2330", "B", 900, 2);
    terminal.WaitFor(code.Focused());
    // These two Returns must send nothing: the next order is expected to be number 2 and for 2317.
    terminal.Press("Return Return");
    terminal.KeepPicture("typed-mini");
    for (auto* text : { "2317", "s", "190", "1", "" })
        type(text);
    expect(2, "2317", "S", 190, 1);
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(mini);

    const auto keyboard = Class("CTradeTypeBarDlg"), typed = Class("CEdit").In(Control(SymbolField).In(keyboard));
    terminal.Choose({ Command("交易帳務"), Command("鍵盤下單") });
    terminal.WaitFor(typed.Focused());
    for (auto* text : { "2330", "b", "901", "3" })
        type(text);
    expect(3, "2330", "B", 901, 3);
    terminal.WaitFor(typed.Focused());
    terminal.KeepPicture("typed-keyboard");
    type("2317");
    terminal.Click(Control(PriceTypeField).In(keyboard));
    terminal.Click(Command("市價").In(Class("CXTPPopupBar")));
    terminal.Click(Text("買進").In(keyboard));
    // 180 is typed although 市價 was chosen, yet the order is expected with price 0 and 4 lots: it
    // must become neither.
    type("180");
    terminal.KeepPicture("typed-market");
    terminal.Press("Return");
    type("4");
    expect(4, "2317", "B", 0, 4);
    terminal.KeepPicture("typed-end");
    terminal.Click(Text("庫存部位").In(keyboard));
    terminal.Click(Text("8").In(Class("CModeViewStockHolding").In(keyboard)));
    terminal.WaitFor(typed.Reading("1101"));
    terminal.KeepPicture("typed-holding");
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(keyboard);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(TypedOrders, WhatWasEnteredStaysWhateverIsAnsweredOrClickedMeanwhile)
{
    const auto bar = Class("CTradeBar"), question = Window("交易確認");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    StartWithoutConfirmations(terminal, R"(<Kind-0 DefBuySell="66"/>)"); // he usually buys
    auto enter = [&](int field, const char* text) {
        // Typing after the click must replace what stands there: 905 is entered over 900 below,
        // and the field has to read 905.
        terminal.Click(Class(field == SymbolField ? "CEdit" : "CNumEdit").In(Control(field).In(bar)));
        terminal.Type(text);
    };
    auto expect = [&](int field, const char* text) {
        terminal.WaitFor(Class("CNumEdit").In(Control(field).In(bar)).Reading(text));
    };
    enter(SymbolField, "2330");
    // The settings prefer buying, so the S expected of the second order can only come from this
    // click, and has to outlast the first order's answer.
    terminal.Click(Text("賣出").In(Control(SideField).In(bar)));
    enter(PriceField, "900");
    // Set before the click on the send button, so that the first order is still unanswered while
    // the next price and quantity are typed.
    broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "60000", .page = "eOrder" });
    terminal.Click(Control(SendButton).In(bar));
    enter(PriceField, "905");
    terminal.Press("Return");
    terminal.Type("2");
    broker.ClearFaults(); // now it answers
    terminal.WaitFor(TextWith("委託成功").In(bar));
    terminal.KeepPicture("typed-meanwhile");
    expect(PriceField, "905");
    // This Return only moves on to the send button and the next one presses it. Without the wait
    // between them the second could come too early.
    terminal.Press("Return");
    terminal.WaitFor(Control(SendButton).In(bar).Focused());
    terminal.Press("Return");
    terminal.WaitUntil("the second order", [&] { return broker.Orders().size() == 2; });
    auto second = broker.Orders().back();
    EXPECT_EQ(std::tuple(second.side, second.price, second.original),
        std::tuple(std::string("S"), broker::Decimal(905), broker::Decimal(2)));

    terminal.Click(Text("零股").In(bar));
    enter(SymbolField, "2330");
    enter(QuantityField, "50");
    // The same stock again: the unit stays 股 and the 50 is kept. With another stock, 2317, the
    // unit goes back to 張 and the quantity to 1, as 50 shares must not turn into 50 lots.
    DoubleClickAsk(terminal, "2330.TW");
    terminal.WaitFor(Text("股").In(bar));
    expect(QuantityField, "50");
    terminal.KeepPicture("typed-shares");
    DoubleClickAsk(terminal, "2317.TW");
    terminal.WaitFor(Text("張").In(bar));
    expect(QuantityField, "1");
    terminal.Click(Control(SendButton).In(bar));
    terminal.Click(Control(IDCANCEL).In(question));
    terminal.WaitUntilGone(question);
    EXPECT_EQ(broker.Orders().size(), 2u);

    DoubleClickAsk(terminal, "TSE.TW");
    terminal.WaitFor(TextWith("此商品不能在這裡下單").In(bar));
    terminal.KeepPicture("typed-index");
    terminal.Type("6999.TE");
    terminal.Press("Return");
    auto bids = terminal.WaitFor(Text("買進").In(Class("CTickQuoteWnd"))).rect.CenterPoint();
    // The best bid is found by its place: a text with a dot that covers the point its own height
    // plus 5 below the middle of the 買進 heading. For a text 16 high, that is 21 below.
    terminal.DoubleClick(TextWith(".").Where(
        "the best bid", [&](auto& seen) { return seen.rect.PtInRect(bids + CSize(0, seen.rect.Height() + 5)); }));
    terminal.WaitFor(Text("賣出下單").In(bar));
    terminal.WaitFor(Class("CEdit").In(Control(SymbolField).In(bar)).Reading("6999"));
    terminal.KeepPicture("typed-emerging");
    terminal.Type("2317"); // a look at its page
    terminal.Press("Return");
    terminal.WaitFor(Text("電子代工(2317)"));
    // Checked only after the page shows 2317; earlier, 6999 would stand there anyway and prove
    // nothing.
    terminal.WaitFor(Class("CEdit").In(Control(SymbolField).In(bar)).Reading("6999"));
    EXPECT_EQ(terminal.Quit(), 0);
}
