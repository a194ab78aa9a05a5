/*
 * Checks the news windows of the terminal against a market clock that the tests move on. One test
 * saves an article as a file and logs out, one narrows the news to a chosen source and goes on to
 * the next day, and one cuts the quote line over a night to see that the morning's news is made up
 * for. Texts that begin with a date tell which day a headline belongs to.
 */
#include "platform/file/file.h"
#include "services/ManagerCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(News, AreReadInTheirWindowAndSavedUntilALogout)
{
    const auto Bar = Class("CEazyToolBar"), Menu = Class("CXTPPopupBar");
    constexpr int SaveButton = 9590, CloseButton = 9596;
    constexpr const char* Title = "早盤焦點：電子權值股表現活絡";
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("資訊").In(Bar), Command("即時新聞").In(Menu) });

    // The list of one category has no text below it.
    terminal.Click(Text(Title));
    terminal.Click(Control(SaveButton));
    terminal.WaitFor(Class("CFileDialog"));
    auto file = terminal.GetFolder() + "/news.htm";
    terminal.Press("ctrl+a");
    terminal.Type(file);
    terminal.Press("Return");
    // A file that is missing or still without the title counts as not saved yet, so the wait
    // covers the time between the dialog and the finished write.
    terminal.WaitUntil(
        "the saved page", [&] { return ReadWholeFile(file).value_or("").find(Title) != std::string::npos; });
    terminal.SendTrayCommand(manager_command::Logout);
    terminal.Click(Control(IDYES));
    // The close button belongs to the open article, and its going shows that the logout has taken
    // the article away.
    terminal.WaitUntilGone(Control(CloseButton));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(News, OfChosenSourcesGoOnOverANight)
{
    constexpr int Content = 1278, SourceTree = 1315;
    const auto News = Class("CNewsTitleWnd");
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.Click(Text("全部新聞"));
    terminal.RightClick(TextWith("01/05").In(News));
    terminal.Choose({ Command("設定...").In(Class("CXTPPopupBar")) });
    terminal.Click(Control(Content).In(Window("即時新聞設定")));
    terminal.Press("Down Return");
    terminal.Click(Control(IDOK).In(Window("Oryx"))); // no source is chosen yet
    terminal.Click(Control(SourceTree).In(Window("RSS新聞設定")));
    // Goes to the first entry of the tree and ticks it, so that one source is chosen when the
    // dialog is confirmed.
    terminal.Press("Home space");
    // The inner dialog is confirmed before the one that opened it.
    terminal.Click(Control(IDOK).In(Window("RSS新聞設定")));
    terminal.Click(Control(IDOK).In(Window("即時新聞設定")));
    terminal.WaitFor(TextWith("【模擬"));
    terminal.KeepPicture("chosen-1");

    terminal.MoveMarketOn("20260106100000");
    terminal.Press("F5");
    // The zero after the date asks for an hour before ten. "01/06 09:15" would do and "01/06
    // 10:00" would not, so the list must hold news from the hours that the clock skipped.
    terminal.WaitFor(TextWith("01/06 0").In(News));
    terminal.KeepPicture("chosen-2");
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(News, OfAMorningIsListedWhenTheLineComesBackBeforeTheMarket)
{
    const auto News = Class("CTickNewsWnd");
    Terminal terminal;
    terminal.SetMarketStart("20260107150000");
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(TextWith("01/07").In(News));
    terminal.CutQuoteLine();
    // The clock may move on only after the terminal has noticed the cut. Otherwise the morning's
    // news could still come over the open line, and the return of the line would not be tested.
    terminal.WaitFor(Window("報價 : 未連線"));
    terminal.MoveMarketOn("20260108074000");
    // Passing false joins the line again, now at 07:40 of the next day.
    terminal.CutQuoteLine(false);
    terminal.WaitFor(TextWith("01/08").In(News));
    terminal.KeepPicture("morning");
    EXPECT_EQ(terminal.Quit(), 0);
}
