#include "services/ManagerCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(NewsBars, ANoticeComesAndStaysOnTheBoard)
{
    constexpr int MenuButton = 6260, ToggleNewsBar = 6253;
    const auto Menu = Class("CXTPPopupBar"), Board = Window("訊息佈告欄"), Bar = Class("CDockNewsBar");
    Terminal terminal;
    terminal.SetMarketStart("20260105100450");
    terminal.Start();
    terminal.SignIn();
    terminal.Choose(
        { Command(MenuButton), Command("檢視").In(Menu), Command("工具列").In(Menu), Command(ToggleNewsBar).In(Menu) });
    terminal.WaitFor(Bar);
    terminal.SendTrayCommand(manager_command::Notices);
    terminal.WaitFor(Text("系統公告").In(Board));
    terminal.Press("Escape");
    terminal.WaitUntilGone(Board);
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.SetMarketStart("20260105110000");
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Bar);
    terminal.SendTrayCommand(manager_command::Notices);
    terminal.WaitFor(TextWith("例行維護").In(Board));
    terminal.Press("Escape");
    terminal.WaitUntilGone(Board);
    EXPECT_EQ(terminal.Quit(), 0);
}
