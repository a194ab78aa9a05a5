/*
 * Checks the terminal's web pages against a demo broker and small sites of the test's own:
 * history, recovery after a crash, the login handed to the firm's pages, and what other users
 * could see. The broker, the addresses and the settings files are prepared before the terminal
 * starts. Results are read from window titles, from the requests that a site has recorded and from
 * what the terminal has opened outside itself.
 */
#include "platform/file/file.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include "demo/broker/TestBroker.h"
#include "demo/testing/TestSite.h"

#include <filesystem>
#include <fstream>

#include <gtest/gtest.h>

TEST(WebPages, FollowTheSymbolKeepTheirHistoryAndFillAPaneOfTheWizard)
{
    const auto Bar = Class("CEazyToolBar"), Menu = Class("CXTPPopupBar");
    auto titled = [](const std::string& title) { return Class("CChildFrame").Reading(title); };
    constexpr int Back = 6201, Forward = 6202, AddressEdit = 1121, Finish = 12325;
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();

    terminal.Choose({ Command("個股").In(Bar), Command("公司速覽").In(Menu) });
    terminal.WaitFor(Class("CF10ProfileView"));
    terminal.Type("2317");
    terminal.Press("Return");
    terminal.WaitFor(Text("電子代工(2317)").In(Class("CF10ProfileView")));

    // Only the page itself knows this title.
    terminal.Choose({ Command("資訊").In(Bar), Command("示範證券").In(Menu) });
    terminal.WaitFor(titled("示範證券"));
    terminal.Click(Command(Back));
    // The profile has to come back with the symbol typed into it, not with the one it was first
    // opened for.
    terminal.WaitFor(titled("速覽(2317)"));
    terminal.Click(Command(Forward));
    terminal.WaitFor(titled("示範證券"));

    // The same control number serves the address in the wizard and in the pane's settings, so the
    // later wait finds the value that the pane has kept.
    terminal.BeginPage("自訂內容");
    terminal.Click(Control(AddressEdit));
    terminal.Press("ctrl+a");
    terminal.Type(broker.Address());
    terminal.Click(Control(Finish));
    terminal.RightClick(Class("CUserPaneWnd"));
    terminal.Click(Command("設定").In(Menu));
    terminal.WaitFor(Control(AddressEdit).Reading(broker.Address()));
    terminal.Click(Control(2).Reading("取消"));

    terminal.Choose({ Command("看盤").In(Bar), Command("個股看盤").In(Menu) });
    terminal.Click(Control(7).Reading("否"));
    terminal.Click(Class("CTickChartWnd"));
    // Each look that does not find the window presses the key once more. The comma expression then
    // yields false, so the wait goes on with the next look.
    terminal.WaitUntil("the tab of the profile",
        [&] { return terminal.Shows(Class("CF10QuickWatchWnd")) || (terminal.Press("KP_Multiply"), false); });
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(WebPages, MayFailWithoutTheTerminal)
{
    const auto Crash = Text("網頁意外停止，請重新整理。"), Page = Class("CChildFrame").Reading("示範證券");
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("資訊").In(Class("CEazyToolBar")), Command("示範證券").In(Class("CXTPPopupBar")) });
    // Three rounds, since a page that recovers once might still fail at the second crash.
    for (int i = 0; i < 3; ++i) {
        terminal.WaitFor(Page);
        terminal.KillWebPages();
        terminal.WaitFor(Crash);
        terminal.Press("F5");
        // The message must be gone before the next round, which would otherwise take the old one
        // for a new crash.
        terminal.WaitUntilGone(Crash);
    }
    terminal.WaitFor(Page);
    // This time the engine is ended rather than its pages. The terminal must show the same
    // message, and its own pages must still open.
    terminal.KillWebEngine();
    terminal.WaitFor(Crash);
    terminal.Press("F5");
    terminal.Choose({ Command("看盤").In(Class("CEazyToolBar")), Command("個股看盤").In(Class("CXTPPopupBar")) });
    terminal.WaitFor(Class("CTickChartWnd"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(WebPages, FixedPagesLeadToTheFirmsOwnProducts)
{
    constexpr int Back = 6201;
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("個股").In(Class("CEazyToolBar")), Command("文字報價頁").In(Class("CXTPPopupBar")) });
    for (auto* product : { "示範投資組合", "示範基金" }) {
        auto link = terminal.WaitFor(Text(product).In(Class("CFixViewExWnd"))).rect; // as wide as the page
        terminal.KeepPicture("fixed-page");
        // The middle of so wide a rectangle may lie beside the words. Thirty pixels from its left
        // edge is on them: for a link from 0 to 1000 that is x = 30 instead of 500.
        terminal.ClickAt({ link.left + 30, link.CenterPoint().y });
        terminal.WaitFor(Class("CChildFrame").Reading(product));
        // Back on the fixed page, where the next product is looked for.
        terminal.Click(Command(Back));
    }
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(WebPages, OfTheBrokerKnowWhoIsLoggedIn)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("資訊").In(Class("CEazyToolBar")), Command("日對帳單").In(Class("CXTPPopupBar")) });
    // This page is greeted with the name of the quote login; the pages of the online service below
    // carry the name of the trading customer.
    terminal.WaitFor(Window("demo 的日對帳單"));
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(Window("demo 的日對帳單"));
    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
    for (auto* page : { "信託專區", "憑證中心", "密碼專區" }) {
        auto greeting = Window(std::string("示範一號的") + page);
        terminal.Choose({ Command("線上服務").In(Class("CXTPMenuBar")), Command(page) });
        terminal.WaitFor(greeting);
        terminal.Press("alt+F4");
        terminal.WaitUntilGone(greeting);
    }
    // Both windows are left open on purpose, as the disconnection further down has to close them.
    auto left = Window("示範一號的密碼專區"), home = Window("示範證券首頁");
    terminal.Choose({ Command("線上服務").In(Class("CXTPMenuBar")), Command("密碼專區") });
    terminal.WaitFor(left);
    terminal.Click(Command("券商首頁"));
    terminal.WaitFor(home);
    terminal.SendTrayCommand(manager_command::FirstDisconnect);
    terminal.Click(Control(IDYES));
    terminal.WaitUntilGone(left);
    terminal.WaitUntilGone(home);
    EXPECT_EQ(terminal.Quit(), 0);
    // Searched after the end, so that files written while quitting are included. No file may hold
    // the password.
    EXPECT_EQ(terminal.ListFilesWith(broker.Password("K200000001")), "");
}

TEST(WebPages, GetTheLoginOnlyWhereTheAddressLedToTheFirm)
{
    // Both sites serve the same form, so only the address can make the difference.
    constexpr auto Form = "<title>Report</title><form name=form1 method=post action=/taken>"
                          "<input name=CustId><input name=CustPwd></form>";
    TestSite firm, stranger;
    Terminal terminal;
    std::ofstream(terminal.GetFolder() + "/qo.ini") << "[Site]\nHtmlServer=" << firm.Address() << "\n";
    stranger.Put("/form", Form);
    firm.Put("/web/dayreport", Form);
    // The firm's address leads to the stranger for now. The lead is taken away later, and the same
    // menu command then ends at the firm's own form.
    firm.Lead("/web/dayreport", stranger.Address("/form"));
    terminal.Start();
    terminal.SignIn();
    auto open = [&] {
        terminal.Choose({ Command("資訊").In(Class("CEazyToolBar")), Command("日對帳單").In(Class("CXTPPopupBar")) });
    };
    open();
    terminal.WaitFor(Window("Report"));
    terminal.KeepPicture("strange-form");
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(Window("Report"));
    firm.Lead("/web/dayreport", "");
    open();
    // Shows that the login is filled in and sent at all; without this, its absence at the stranger
    // would mean little.
    terminal.WaitUntil("the login", [&] { return firm.WasTold("CustId=demo&CustPwd=demo"); });
    // The stranger's form must have been fetched, or the next check would hold for a page never
    // visited.
    EXPECT_TRUE(stranger.WasTold("/form"));
    EXPECT_FALSE(stranger.WasTold("demo"));
}

TEST(WebPages, ShowOtherUsersNeitherATokenNorAPreview)
{
    constexpr int PreviewCommand = 6007;
    Terminal terminal;
    auto site = terminal.StartBroker().Address() + "store";
    // Written before the start. The {0} in the addresses is the place for a key or token.
    std::ofstream(terminal.GetFolder() + "/StrategyStoreURL.xml")
        << "<Result><StrategyStore val='" << site
        << "'/><StrategyStoreKey val='0123456789abcdef'/><StrategyStoreURL val='"
        << "Token:" << site << "/token?key={0};Home:" << site << "/home?token={0};My:;strategy:'/></Result>";
    terminal.CatchOpened();
    constexpr auto Token = "token-of-the-starter";
    terminal.Start({ "/Token", Token });
    terminal.SignIn();
    std::string commands; // as any user may list them
    // Not every entry in /proc is a process, and a process may end between the listing and the
    // reading. Both give an empty text here.
    for (auto& process : std::filesystem::directory_iterator("/proc"))
        commands += ReadWholeFile(process.path().string() + "/cmdline").value_or("");
    // Finding the terminal's folder proves that its command line was among those read. Only then
    // does the missing token below say something.
    EXPECT_NE(commands.find(terminal.GetFolder()), std::string::npos);
    EXPECT_EQ(commands.find(Token), std::string::npos);
    terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("雲端策略中心").In(Class("CXTPPopupBar")) });
    terminal.Click(Control(IDYES));
    terminal.WaitUntil(
        "the store", [&] { return terminal.ReadOpened().find("?token=demonstration\"") != std::string::npos; });
    EXPECT_NE(terminal.ReadOpened().find("/open.html\n700\n"), std::string::npos) << terminal.ReadOpened();

    terminal.Choose({ Command("資訊").In(Class("CEazyToolBar")), Command("示範證券").In(Class("CXTPPopupBar")) });
    terminal.WaitFor(Class("CChildFrame").Reading("示範證券"));
    terminal.Choose({ Command(MenuButton), Command("頁面").In(Class("CXTPPopupBar")), Command(PreviewCommand) });
    // The name alone is not enough: the content must begin with %PDF, the mark of a written PDF
    // file.
    terminal.WaitUntil(
        "the preview", [&] { return terminal.ReadOpened().find(".pdf\n700\n%PDF") != std::string::npos; });
    EXPECT_EQ(terminal.Quit(), 0);
}
