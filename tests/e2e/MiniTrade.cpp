#include "demo/broker/TestBroker.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

TEST(MiniTrade, Look)
{
    auto shot = [n = 0](Terminal& terminal) mutable {
        terminal.SavePicture("/work/shots/minitrade/" + std::to_string(++n) + ".png");
    };
    Terminal terminal;
    terminal.StartBroker(true);
    terminal.Start();
    terminal.SignIn();
    terminal.SignInToTrading();
    terminal.Choose({ Command("看盤"), Command("九宮格") });
    auto entry = Class("CMiniTradeDlgReport");
    terminal.WaitFor(entry);
    terminal.DoubleClick(Text("33.55").In(Class("CTickPaneWnd")));
    shot(terminal);
    terminal.Choose({ Command("交易帳務"), Command("迷你下單") });
    auto mini = Class("CMiniTradeDlg");
    auto rect = terminal.WaitFor(mini).rect;
    terminal.ClickAt({ rect.right - 70, rect.top + 12 });
    terminal.Click(Command("報價"));
    for (auto* symbol : { "0700.HK", "AAPL.US", "FITX*1.TF", "2888" }) {
        terminal.Click(Class("CFAPSymbolComboBoxEditCtrl").In(mini));
        terminal.Press("ctrl+a");
        terminal.Type(symbol);
        terminal.Press("Return");
        terminal.WaitUntil("its quote", [&] { return terminal.Shows(TextWith("成交").In(Class("CTickQuoteWnd"))); });
        shot(terminal);
    }
}

}
