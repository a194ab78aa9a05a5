#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(FillReports, TellASalespersonWhatTheCustomersDo)
{
    constexpr int MenuButton = 6260, ToggleBar = 6262, BarSettings = 6263;
    constexpr int Account = 1121;
    const auto Menu = Class("CXTPPopupBar"), Bar = Class("CMatchReportBar");
    Terminal terminal;
    terminal.StartBroker(true);
    terminal.Start();
    terminal.SignIn("sales");
    terminal.SignInToTrading("K200000020");
    auto choose = [&](int command) {
        terminal.Choose(
            { Command(MenuButton), Command("檢視").In(Menu), Command("工具列").In(Menu), Command(command).In(Menu) });
    };
    choose(ToggleBar);
    terminal.WaitFor(Bar);
    choose(BarSettings);
    terminal.Click(Control(Account));
    terminal.Type("1234567");
    terminal.Press("Return");
    terminal.Type("demo");
    terminal.Press("Return");
    terminal.WaitFor(Text("1234567").In(Control(1225)));
    terminal.Click(Control(IDOK).In(Window("警示回報設定")));
    terminal.WaitFor(Text("1234567").In(Bar));
    EXPECT_NE(terminal.ListFilesWith("9A011234567"), ""); // whatever becomes of the program
    terminal.WaitUntil("the reports", [&] {
        if (!terminal.Shows(Class("CMatchReportToolBar")))
            terminal.DoubleClick(Text("查詢").In(Bar)); // a new fill may move it between the clicks
        return terminal.Shows(Class("CMatchReportToolBar"));
    });
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn("sales");
    terminal.SignInToTrading("K200000020");
    terminal.WaitFor(Text("1234567").In(Bar));
}
