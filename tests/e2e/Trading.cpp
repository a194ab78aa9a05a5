#include "tests/e2e/harness/Terminal.h"

#include "demo/broker/TestBroker.h"

#include <gtest/gtest.h>

namespace {

TEST(Trading, Look)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker(true);
    terminal.Start();
    terminal.SignIn();
    terminal.SavePicture("/tmp/tf/0.png");
    terminal.Click(Control(5069));
    terminal.EnterTradeLogin("K200000001", broker.Password("K200000001"));
    terminal.WaitFor(Class("CTradeBar"));
    terminal.SavePicture("/tmp/tf/0.png"); auto ask = terminal.WaitFor(Text("賣出").In(Class("CQuotePaneWnd")).Enabled());
    auto row = terminal.WaitFor(Text("2330.TW").In(Class("CQuotePaneWnd")).Where("seen", [](auto& seen) { return !seen.rect.IsRectEmpty(); }));
    terminal.DoubleClick(TextWith(".").In(Class("CQuotePaneWnd")).Where("the ask", [&](auto& seen) {
        return seen.rect.PtInRect(CPoint(ask.rect.right - 6, row.rect.CenterPoint().y));
    }));
    terminal.SavePicture("/tmp/tf/1.png");
    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
    terminal.WaitFor(Class("CQotView"));
    terminal.SavePicture("/tmp/tf/2.png");
    terminal.Click(Control(5077));
    terminal.WaitFor(Class("CTradeBookDlg"));
    terminal.SavePicture("/tmp/tf/3.png");
    EXPECT_EQ(terminal.Quit(), 0);
}

}
