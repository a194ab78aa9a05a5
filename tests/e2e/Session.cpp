/*
 * Runs the terminal as a user would from login to exit and checks what outlives a run: the
 * account, the open page, the hidden status bar, the automatic login, and stores that were damaged
 * beforehand. It also covers refused logins, a start without a display, second starts and the
 * simplified Chinese interface. A test works in the folder of its own Terminal object, so what has
 * to be there at startup is written before Start, and a later Start on the same object finds what
 * the earlier run left. The small helpers only describe windows; the Terminal looks for them on
 * the screen when asked.
 */
#include "platform/file/file.h"
#include "platform/text/simplified.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {

constexpr int AccountField = 6510;
constexpr int AutoLoginBox = 6515;
constexpr int LoginMessages = 6516;

const auto Frame = Class("CMainFrame");
const auto Login = Class("CLoginDlg");
const auto Menu = Class("CXTPPopupBar");

Match Page(const std::string& title)
{
    return Class("CChildFrame").Reading(title);
}
Match Tab(const std::string& caption)
{
    return Text(caption).In(Class("CZoltFlatTabCtrl"));
}

}

TEST(Session, SignsInWorksQuitsAndComesBack)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();

    terminal.Click(Command("看盤"));
    terminal.WaitFor(Command("自選看盤").In(Menu));
    terminal.Press("Down");
    terminal.WaitFor(Command("自選看盤").Focused());
    terminal.Press("Escape");
    terminal.WaitUntilGone(Menu);
    terminal.Click(Tab("國際看盤"));
    terminal.WaitFor(Page("國際看盤"));
    terminal.Click(Tab("自選看盤"));
    terminal.Choose({ Command("看盤"), Command("大盤看盤") });
    // The tabs change with the chosen page, so the lost tab shows that the switch is complete
    // before the program is closed on it.
    terminal.WaitUntilGone(Tab("自選看盤"));

    terminal.Press("alt+F4");
    terminal.WaitFor(TextWith("確定離開"));
    // The first answer is No, and the frame must take input again afterwards; only then does Quit
    // close it for good.
    terminal.Click(Control(IDNO));
    terminal.WaitFor(Frame.Enabled());
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    // The account is read before SignIn can type it, so it has to come from the first run.
    terminal.WaitFor(Control(AccountField).Reading("demo"));
    terminal.SignIn();
    terminal.WaitFor(Page("大盤看盤"));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(Session, ComesBackToItsWorkspaceWithoutTheStatusBar)
{
    Terminal terminal;
    auto toggleStatusBar = [&] {
        terminal.Choose({ Command(MenuButton), Command("檢視").In(Menu), Command(ToggleStatusBar).In(Menu) });
    };
    terminal.Start();
    terminal.SignIn();
    terminal.Click(Tab("國際看盤"));
    terminal.WaitFor(Page("國際看盤"));
    toggleStatusBar();
    // The tabs sit in the status bar and go with it, so a missing tab stands for the hidden bar.
    terminal.WaitUntilGone(Tab("期權看盤"));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Page("國際看盤"));
    // Absence means something only after the page has been waited for: while the frame is still
    // being built, the tab would be missing anyway.
    EXPECT_FALSE(terminal.Shows(Tab("期權看盤")));
    toggleStatusBar();
    terminal.WaitFor(Tab("期權看盤"));
}

TEST(Session, SaysWhyALoginIsRefused)
{
    struct {
        const char *user, *password, *reason;
    } cases[] = {
        { "demo", "wrong", "帳號ID或是密碼錯誤" },
        { "test02", "demo", "帳號已過期，請洽您的營業員。" },
        { "test10", "demo", "系統維護中" },
        { "test98", "demo", "無法連接伺服器" },
    };
    Terminal terminal;
    terminal.Start();
    // All tries go through one open dialog. The reasons differ from one another, so a message left
    // over from the previous try cannot satisfy the next wait.
    for (auto& c : cases) {
        terminal.EnterLogin(c.user, c.password);
        terminal.WaitFor(Control(LoginMessages).Reading(c.reason));
    }
    terminal.WaitFor(TextWith("登入備援主機伺服器"));
    // A point 60 to the right of and 40 below the corner of the login. Its colour is taken before
    // the click on the frame, because a frame that came to the front would cover it and change the
    // colour.
    auto banner = terminal.WaitFor(Login).rect.TopLeft() + CSize(60, 40);
    auto color = terminal.ColorAt(banner);
    terminal.ClickAt(terminal.WaitFor(Frame).rect.TopLeft() + CSize(60, 600));
    EXPECT_EQ(terminal.ColorAt(banner), color) << "the login has gone behind the frame";
    // Declines the backup host, which was offered after the last refusal, so that the ordinary
    // login can follow in the same dialog.
    terminal.Click(Control(IDNO));
    terminal.SignIn();
}

TEST(Session, KeepsItsLoginThroughAKill)
{
    Terminal terminal;
    terminal.Start();
    // The box is ticked before signing in. Kill leaves the program no orderly exit, so a login
    // that was stored only on quitting would be lost here.
    terminal.Click(Control(AutoLoginBox).In(Login));
    terminal.SignIn();
    terminal.Kill();

    terminal.Start();
    terminal.WaitFor(Frame.Reading("[demo]").Enabled());
    EXPECT_FALSE(terminal.Shows(Login));
}

TEST(Session, EndsInOrderWithoutADisplay)
{
    Terminal terminal;
    // No display can be opened under this name. The start must end by itself with code 1 and leave
    // the reason in the log.
    terminal.SetEnvironment("DISPLAY", ":none");
    EXPECT_EQ(terminal.RunSecond({}), 1);
    EXPECT_NE(terminal.ReadLog().find("no X display"), std::string::npos);
}

TEST(Session, OpensTheFilesOfItsOwnStartAndOfASecond)
{
    Terminal terminal;
    // Copies the same page under another name; the waits below expect that file name as the page
    // title. copy_file fails if the target exists, so a title can be used once per folder.
    auto writePage = [&](const std::string& title) {
        auto file = terminal.GetFolder() + "/" + title + ".qop";
        std::filesystem::copy_file(SYSTEM_PAGES "/Watch.qop", file);
        return file;
    };
    terminal.Start({ writePage("first") });
    terminal.SignIn();
    terminal.WaitFor(Page("first"));
    EXPECT_EQ(terminal.RunSecond({ writePage("second") }), 0);
    terminal.WaitFor(Page("second"));
    // The second start has handed its file over and ended with 0, so both pages belong to the one
    // frame.
    EXPECT_EQ(Frame.FindAll(terminal.Look()).size(), 1u);
}

TEST(Session, OpensAnotherFrameForASecondStartOnceSomebodyHasSignedIn)
{
    Terminal terminal;
    terminal.Start();
    terminal.WaitFor(Login); // of two starts at once either one may go on
    EXPECT_EQ(terminal.RunSecond({}), 0);
    terminal.SignIn();
    EXPECT_EQ(Frame.FindAll(terminal.Look()).size(), 1u);
    // The exit code is 0 before and after the login alike; only the number of frames tells the two
    // cases apart.
    EXPECT_EQ(terminal.RunSecond({}), 0);
    terminal.WaitUntil("a second frame", [&] { return Frame.FindAll(terminal.Look()).size() == 2; });
}

TEST(Session, SpeaksSimplifiedChinese)
{
    constexpr bool HasSampleDay = true;
    Terminal terminal;
    std::filesystem::create_directories(terminal.GetFolder());
    // The language has to be set before the first start, so the folder is made by hand here.
    WriteWholeFile(terminal.GetFolder() + "/qo.ini", "[App]\nLang=2\n");
    terminal.StartBroker(HasSampleDay);
    for (int start = 0; start < 2; ++start) { // the second reads what the first has written in its encoding
        terminal.Start();
        terminal.SignIn();
        terminal.WaitFor(Tab("自选看盘"));
        terminal.WaitFor(Text("涨跌").In(Class("CQuotePaneWnd")));
        terminal.WaitFor(Text("权值股").In(Class("CQuotePaneWnd")));
        if (start == 1) {
            terminal.SignInToTrading();
            terminal.WaitFor(TextWith("成交").In(Class("CTradeReportPane")));
            terminal.Click(Text("期货期权").In(Class("CTradeReportPane")));
            terminal.WaitFor(TextWith(" 期货期权 ").In(Class("CTradeReportPane"))); // his account there
        }
        terminal.SendTrayCommand(manager_command::ConnectionStatus);
        terminal.WaitFor(TextWith("示范").In(Class("CCommStatusDlg")));
        // Converting text that is already simplified changes nothing, so a difference betrays a
        // traditional character. A leftover 看盤 would become 看盘 and fail. The status dialog is
        // still open and is checked along with the rest.
        for (auto& seen : terminal.Look())
            EXPECT_EQ(seen.text, ToSimplified(seen.text));
        terminal.Click(Control(IDOK).In(Class("CCommStatusDlg")));
        // Closes step by step instead of through Quit, so that the wording of the question is
        // checked in simplified characters too.
        terminal.Press("alt+F4");
        terminal.WaitFor(TextWith("确定离开"));
        terminal.Click(Control(IDYES));
        EXPECT_EQ(terminal.WaitForEnd(), 0);
    }
}

TEST(Session, StartsWithDamagedStoresAndKeepsThem)
{
    const std::string rubbish(5000, 'x');
    Terminal terminal;
    std::filesystem::path root = terminal.GetFolder();
    std::array kept { root / "Qos.cfg", root / "User/demo/Data/QoSysFileSQLiteTW.db" };
    // Three files are damaged, but only the two in kept are examined at the end; the temporary
    // store merely must not stop the start.
    for (auto& file : { kept[0], kept[1], root / "Config/QoTempFileSQLiteTW.db" }) {
        std::filesystem::create_directories(file.parent_path());
        WriteWholeFile(file.string(), rubbish);
    }
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Class("CQuotePaneWnd")));
    EXPECT_EQ(terminal.Quit(), 0);
    // Read after Quit, when the program no longer writes. The path itself must hold something new,
    // while the damaged bytes must live on unchanged in some file of the same folder. Its name is
    // left open, so any regular file there may match.
    for (auto& file : kept) {
        EXPECT_NE(ReadWholeFile(file.string()), rubbish) << file;
        EXPECT_TRUE(std::ranges::any_of(std::filesystem::directory_iterator(file.parent_path()), [&](auto& beside) {
            return beside.is_regular_file() && ReadWholeFile(beside.path().string()) == rubbish;
        })) << file;
    }
}
