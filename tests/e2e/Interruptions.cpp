/*
 * Breaks in on the program while it is busy with something else: a second run hands it a page, the
 * tray asks for a logout or an exit, or the system ends it. Where a dialog or a question is to be
 * interrupted, the test first waits until it is on the screen. RunSecond must return 0 by itself,
 * while the page has to appear in the program that was already running. The helpers supply an
 * empty page in a file, or an unsaved copy that makes the program ask before it lets go.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

constexpr int Login = 1940, Logout = 1941, Exit = 1942, CopyAsNewPage = 6117, EditSymbols = 8008;

const auto Quotes = Class("CQuotePaneWnd");

// Looks only among the tabs, because the title of a page can contain the same caption.
Match Tab(const std::string& caption)
{
    return Text(caption).In(Class("CZoltFlatTabCtrl"));
}

// An empty page.
std::string WritePage(const std::string& folder, const std::string& name)
{
    auto path = folder + "/" + name + ".qop";
    // The stream is a temporary and closes at the end of this statement, so the file is complete
    // before its path is handed on.
    std::ofstream(path) << R"(<Page Version="116"><PageData Index="0" Size="1000,1000">
        <Cell Index="0" ModeNo="1" Active="0"><Modes Index="0"><Param Rect="1,1,999,999" Mode="0" SyncID="-1"/></Modes>
        </Cell></PageData></Page>)";
    return path;
}

// Which has no name, and so isn't saved by itself.
void CopyPage(Terminal& terminal)
{
    auto view = terminal.WaitFor(Class("CPageViewWnd"));
    // Opens the page's own menu near the lower left corner, 12 in from the left and 20 up from the
    // bottom.
    terminal.ClickAt({ view.rect.left + 12, view.rect.bottom - 20 }, Terminal::RightButton);
    terminal.Click(Command(CopyAsNewPage));
    terminal.WaitFor(TextWith("未命名"));
}

}

TEST(Interruptions, APageFromOutsideWaitsForTheOpenDialog)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.RightClick(Text("2330.TW").In(Quotes));
    terminal.Click(Command(EditSymbols));
    terminal.WaitFor(Window("編輯商品"));
    // The comma and the space in the name must survive the way from one program to the other. The
    // second run ends although the dialog is still open in the first.
    EXPECT_EQ(terminal.RunSecond({ WritePage(terminal.GetFolder(), "Desk, left") }), 0);
    // The dialog must still have the keyboard: the symbol typed now reaches the quotes, and the
    // page is expected only after Escape.
    terminal.Type("1819");
    terminal.Press("Return");
    terminal.WaitFor(Text("1819.TW").In(Quotes));
    terminal.Press("Escape");
    terminal.WaitFor(Class("CChildFrame").Reading("Desk, left"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Interruptions, APageFromOutsideLeavesTheReportsInTheirPlace)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn("sales");
    terminal.Click(Tab("回報"));
    terminal.WaitFor(Class("CTradeViewWnd"));
    EXPECT_EQ(terminal.RunSecond({ WritePage(terminal.GetFolder(), "Desk") }), 0);
    // The page gets a tab of its own beside the reports, and going back to their tab must still
    // show them.
    terminal.WaitFor(Tab("Desk"));
    terminal.Click(Tab("回報"));
    terminal.WaitFor(Class("CTradeViewWnd"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Interruptions, APageFromOutsideBringsTheProgramBack)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Quotes));
    terminal.Press("ctrl+F1");
    // The quotes are gone, so the program really is out of the way before the page arrives.
    terminal.WaitUntilGone(Quotes);
    EXPECT_EQ(terminal.RunSecond({ WritePage(terminal.GetFolder(), "Desk") }), 0);
    terminal.WaitFor(Class("CChildFrame").Reading("Desk"));
    EXPECT_FALSE(terminal.Shows(Class("MiniWindow")));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Interruptions, TheNextUserGetsNoPageOfTheLast)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    CopyPage(terminal);
    // Leaves the copied page for another, so the question about saving concerns a page that isn't
    // in front.
    terminal.Click(Tab("國際看盤"));
    terminal.SendTrayCommand(Logout);
    terminal.WaitFor(TextWith("是否要登出"));
    terminal.Click(Control(IDYES));
    terminal.WaitFor(TextWith("是否儲存"));
    terminal.SendTrayCommand(Login); // waits for the answer
    terminal.Click(Control(IDCANCEL)); // too late for a logout, and the page is saved

    terminal.SignIn("sales");
    // Saved in the folder of demo, who made the copy, although sales has signed in by now.
    EXPECT_TRUE(std::filesystem::exists(terminal.GetFolder() + "/User/demo/Page/未命名1.qop"));
    terminal.Click(Tab("自選看盤"));
    terminal.WaitFor(Class("CChildFrame").Reading("自選看盤"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Interruptions, PricesFadeAfterALogout)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    // Reads every third point along the middle of the text, so letters and background both count:
    // from 10 to 20 these are 10, 13, 16 and 19. The text is looked up anew each time, in case it
    // has moved.
    auto readColors = [&] {
        auto rect = terminal.WaitFor(Text("2330.TW").In(Quotes)).rect;
        std::string colors;
        for (int x = rect.left; x < rect.right; x += 3)
            colors += terminal.ColorAt({ x, rect.CenterPoint().y });
        return colors;
    };
    auto live = readColors();
    terminal.SendTrayCommand(Logout);
    terminal.WaitFor(TextWith("是否要登出"));
    terminal.Click(Control(IDYES));
    terminal.WaitUntil("the prices to fade", [&] { return readColors() != live; });
    terminal.SendTrayCommand(Login);
    terminal.SignIn();
    // The colours must equal those from before the logout, not merely differ from the faded ones.
    terminal.WaitUntil("the prices to come back", [&] { return readColors() == live; });
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Interruptions, TheTrayEndsTheProgramUnderAnOpenDialog)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Click(Text("2330.TW").In(Quotes));
    // A code that isn't found opens the search, which is the dialog that Exit then meets.
    terminal.Type("99999999");
    terminal.Press("Return");
    terminal.WaitFor(Window("商品查詢"));
    terminal.SendTrayCommand(Exit);
    terminal.Click(Control(IDYES));
    EXPECT_EQ(terminal.WaitForEnd(), 0);
}

TEST(Interruptions, TheSystemEndsTheProgramWhateverItAsks)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    terminal.EnterTradeLogin("K200000001", broker.Password("K200000001"));
    terminal.WaitFor(Class("LoginAlertDlg")); // another follows before the ladder opens
    // Nobody answers the dialog, and the program must end with 0 all the same.
    EXPECT_EQ(terminal.Terminate(), 0);

    // The same terminal starts again for the second case, a question about an unsaved page.
    terminal.Start();
    terminal.SignIn();
    CopyPage(terminal);
    terminal.SendTrayCommand(Exit);
    terminal.Click(Control(IDYES));
    terminal.WaitFor(TextWith("是否儲存"));
    EXPECT_EQ(terminal.Terminate(), 0);
}
