#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

TEST(Fields, TakeWhatIsPastedAndChosenWithTheKeys)
{
    constexpr int SymbolField = 102, PriceField = 104, QuantityField = 105;
    const auto bar = Class("CTradeBar");
    const auto symbol = Class("CEdit").In(Control(SymbolField).In(bar));
    const auto quantity = Class("CNumEdit").In(Control(QuantityField).In(bar));
    const auto price = Class("CNumEdit").In(Control(PriceField).In(bar));
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    terminal.Click(TextWith("9800-0000017").In(bar));
    terminal.Press("Down Return");
    terminal.WaitFor(TextWith("9800-0000025").In(bar));

    auto paste = [&](const char* text) {
        terminal.Click(symbol);
        terminal.Type(text);
        terminal.Press("ctrl+a ctrl+c");
        terminal.Click(quantity);
        terminal.Press("ctrl+v");
    };
    paste("1,234 ");
    terminal.WaitFor(quantity.Reading("1234"));
    paste("12X");
    terminal.WaitFor(Text("請輸入數字。"));
    terminal.KeepPicture("refused-number");
    EXPECT_TRUE(terminal.Shows(quantity.Reading("1234")));

    terminal.Click(price);
    terminal.Type("183.5");
    terminal.DoubleClick(price);
    terminal.Type("180");
    terminal.WaitFor(price.Reading("180"));
    EXPECT_EQ(terminal.Quit(), 0);
}
