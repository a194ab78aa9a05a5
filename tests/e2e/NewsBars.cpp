#include "services/ManagerCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(NewsBars, ANoticeComesAndStaysOnTheBoard)
{
    constexpr int MenuButton = 6260, ToggleNewsBar = 6253, ToggleReportBar = 6262;
    const auto Menu = Class("CXTPPopupBar"), Board = Window("訊息佈告欄"), Bar = Class("CDockNewsBar");
    const auto Notice = Class("CTextPopup"), Reports = Class("CMatchReportBar");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    for (int command : { ToggleNewsBar, ToggleReportBar })
        terminal.Choose(
            { Command(MenuButton), Command("檢視").In(Menu), Command("工具列").In(Menu), Command(command).In(Menu) });
    terminal.WaitFor(Bar);
    terminal.MoveMarketOn("20260105100510");
    terminal.WaitUntil("the notice leaves the reports free",
        [&] { return terminal.WaitFor(Notice).rect.bottom <= terminal.WaitFor(Reports).rect.top; });

    // After a night only the last few stand there.
    terminal.MoveMarketOn("20260106085000");
    terminal.WaitFor(TextWith("2026/01/06 08:45").In(Notice));
    terminal.KeepPicture("notices");
    terminal.WaitUntil("three notices", [&] { return Notice.FindAll(terminal.Look()).size() == 3; }); // others fade
    EXPECT_FALSE(terminal.Shows(Text("系統公告").In(Notice)));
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
