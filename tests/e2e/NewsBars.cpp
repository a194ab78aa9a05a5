/*
 * Checks the bar that runs the headlines and the notices that pop up over the window. The first
 * test moves away from the newest headline, hides the bar, lets time pass and shows it again. The
 * second follows notices from their popups to the board that keeps them, over a night and over a
 * restart. Bars are switched through the same menu path for showing and hiding, so the number of
 * switches decides what is on screen.
 */
#include "services/ManagerCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(NewsBars, ABarThatIsShownAgainBeginsAtTheNewest)
{
    constexpr int MenuButton = 6260, ToggleNewsBar = 6253, CloseArticle = 9596;
    const auto Menu = Class("CXTPPopupBar"), Bar = Class("CDockNewsBar");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    // One command both shows and hides the bar. The three calls in this test show it, hide it and
    // show it again, so adding or dropping a call turns the later ones round.
    auto toggle = [&] {
        terminal.Choose({ Command(MenuButton), Command("檢視").In(Menu), Command("工具列").In(Menu),
            Command(ToggleNewsBar).In(Menu) });
    };
    toggle();
    terminal.Click(TextWith("煦毅").In(Bar));
    terminal.Click(Control(CloseArticle));
    // The article must be closed before the arrow keys are pressed, so that they do not go to it.
    terminal.WaitUntilGone(Control(CloseArticle));
    // Moves the bar off the headline it began with. A bar that kept this place when it is shown
    // again would fail the last wait.
    terminal.Press("Down Down Down");
    terminal.WaitUntilGone(TextWith("煦毅").In(Bar));
    toggle();
    // The bar has to be gone before the clock moves, so that the newer headline comes while it is
    // hidden.
    terminal.WaitUntilGone(Bar);
    terminal.MoveMarketOn("20260105101100");
    toggle();
    terminal.WaitFor(TextWith("美元指數").In(Bar));
    EXPECT_EQ(terminal.Quit(), 0);
}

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
    // Both places are read afresh in each try, since popups and bars may still be moving. The
    // notice must end at or above the upper edge of the report bar: with that edge at 700, a
    // notice that ends at 700 passes and one that ends at 701 does not.
    terminal.WaitUntil("the notice leaves the reports free",
        [&] { return terminal.WaitFor(Notice).rect.bottom <= terminal.WaitFor(Reports).rect.top; });

    // After a night only the last few stand there.
    terminal.MoveMarketOn("20260106085000");
    terminal.WaitFor(TextWith("2026/01/06 08:45").In(Notice));
    terminal.KeepPicture("notices");
    // The count must be exactly three, so the wait goes on while a fourth notice is still fading.
    terminal.WaitUntil("three notices", [&] { return Notice.FindAll(terminal.Look()).size() == 3; }); // others fade
    // This notice has no popup left but must still be found on the board, which is opened next
    // from the tray.
    EXPECT_FALSE(terminal.Shows(Text("系統公告").In(Notice)));
    terminal.SendTrayCommand(manager_command::Notices);
    terminal.WaitFor(Text("系統公告").In(Board));
    terminal.Press("Escape");
    terminal.WaitUntilGone(Board);
    EXPECT_EQ(terminal.Quit(), 0);

    // The start time is set while the terminal is down and holds from the next start. This time
    // the news bar is awaited without the menu, so it must have been kept over the restart, and
    // the board must list the notice without its popup having been awaited.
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
