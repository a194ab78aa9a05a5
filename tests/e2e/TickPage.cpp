#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(TickPage, OpensForATypedCodeAndKeepsItsSettings)
{
    Terminal terminal;
    auto inPage = [](const std::string& text) { return Text(text).In(Class("CTickPaneWnd")); };
    auto enter = [&](const std::string& code) {
        terminal.Type(code);
        terminal.Press("Return");
    };
    terminal.Start();
    terminal.SignIn();
    enter("2330");
    terminal.WaitFor(inPage("晶圓代工(2330)"));
    terminal.Press("Next");
    terminal.WaitUntilGone(inPage("晶圓代工(2330)"));
    enter("TSE");
    terminal.RightClick(Class("CTickPaneWnd"));
    terminal.WaitFor(Command("設定..."));
    EXPECT_EQ(terminal.Quit(), 0);
}
