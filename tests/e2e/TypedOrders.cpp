#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

// What is typed without a confirmation leaves as it stood in the form, in the windows where orders are typed.
TEST(TypedOrders, WhatStandsInTheFormLeavesAndTheKeyboardIsBackInTheCode)
{
    constexpr int SymbolField = 102, PriceTypeField = 126;
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    std::filesystem::path settings = terminal.GetFolder() + "/User/demo/Data/TradeSetting.xml";
    std::filesystem::create_directories(settings.parent_path());
    std::ofstream(settings) << R"(<TradeSetting StockOptions="1794"/>)"; // no confirmation, and all is cleared
    terminal.StartTrading();
    auto type = [&](const char* text) {
        terminal.Type(text);
        terminal.Press("Return");
    };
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
    type("180");
    terminal.KeepPicture("typed-market");
    terminal.Press("Return");
    type("4");
    expect(4, "2317", "B", 0, 4);
    terminal.KeepPicture("typed-end");
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(keyboard);
    EXPECT_EQ(terminal.Quit(), 0);
}
