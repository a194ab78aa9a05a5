/*
 * Drives the program from its tray menu, log viewer, login and alerts as a user would, each test
 * with a Terminal of its own. What a test needs beforehand, such as registry entries, files in its
 * folder or changed accounts, is put in place before Start. From then on a click, a key or a tray
 * command is mostly followed by a wait for what it brings to the screen, so that the next step
 * doesn't meet a window that isn't there yet.
 */
#include "platform/file/registry.h"
#include "tests/e2e/harness/Terminal.h"

#include <algorithm>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

constexpr int OtherProgram = 1900, AlertSettings = 1930, AlertHistory = 1931, Login = 1940, Logout = 1941, Exit = 1942;

const auto Menu = Class("CXTPPopupBar");

// ASSERT_TRUE needs a function that returns void. If it fails it leaves only this function, and
// the calling test goes on.
void InstallOtherProgram(const Terminal& terminal)
{
    // Comes before Create, so that the key lands in the registry that belongs to this terminal's
    // folder.
    SetRegistryFolder(terminal.GetFolder());
    CRegKey entry;
    ASSERT_TRUE(entry.Create(HKEY_CURRENT_USER, "Software\\Zolt\\qo\\AppList\\other"));
    entry.SetString("Name", "Other");
    // Names nothing that can be started, which is what brings up the failure message that the test
    // waits for.
    entry.SetString("Executable", "missing");
}

}

TEST(FrameMgr, TheTrayStartsOtherProgramsAndEndsThisOne)
{
    Terminal terminal;
    InstallOtherProgram(terminal);
    terminal.Start();
    terminal.SignIn();
    terminal.ClickTray();
    terminal.WaitFor(Command(Logout).In(Menu).Enabled());
    // The wait above has found the menu on the screen, so a missing Login can't mean a menu that
    // is yet to be drawn.
    EXPECT_FALSE(terminal.Shows(Command(Login).In(Menu).Enabled()));
    terminal.WaitFor(Command("使用說明 Other"));
    terminal.Choose({ Command("應用程式"), Command(OtherProgram) });
    terminal.WaitFor(TextWith("Other 開啟失敗"));
    terminal.Click(Control(IDOK));
    // The frame is enabled again once the message no longer holds it, and only then is the tray
    // clicked a second time.
    terminal.WaitFor(Class("CMainFrame").Enabled());

    terminal.ClickTray();
    terminal.Click(Command(Exit).In(Menu));
    terminal.WaitFor(TextWith("確定關閉"));
    terminal.Click(Control(IDYES));
    EXPECT_EQ(terminal.WaitForEnd(), 0);
}

// Among the logs lies a shortcut to a program, spelled with the other separator.
TEST(FrameMgr, TheLogViewerOpensLogsAndRunsNothing)
{
    constexpr int ShowLogViewer = 1923, OpenButton = 6691;
    Terminal terminal;
    auto folder = terminal.GetFolder(), program = folder + "/program.sh";
    std::ofstream(program) << "#!/bin/sh\ntouch " << folder << "/has-run\n";
    std::filesystem::permissions(program, std::filesystem::perms::owner_all);
    // Done after the script has been written and made executable under its real path. Only the
    // text in the shortcut changes: /a/program.sh is written there as \a\program.sh.
    std::ranges::replace(program, '/', '\\');
    std::ofstream(folder + "/today.desktop") << "[Desktop Entry]\nExec=" << program << "\n";
    std::ofstream(folder + "/today.log") << "text";
    terminal.CatchOpened();
    terminal.Start();
    terminal.SignIn();
    terminal.SendTrayCommand(ShowLogViewer);
    // The shortcut goes first. Once the log after it is known to have been opened, the shortcut
    // has had its chance, and the absence of has-run means something.
    for (auto* name : { "/today.desktop", "/today.log" }) {
        terminal.Click(Control(OpenButton).In(Class("CLogWatcherDlg")));
        terminal.WaitFor(TextWith("檔案名稱"));
        terminal.Press("ctrl+a");
        terminal.Type(folder + name);
        terminal.Press("Return");
        terminal.WaitUntilGone(TextWith("檔案名稱"));
    }
    terminal.WaitUntil("the log", [&] { return terminal.ReadOpened().find("today.log") != std::string::npos; });
    EXPECT_FALSE(std::filesystem::exists(folder + "/has-run"));
}

TEST(FrameMgr, LogsTheUserOutAtTheTimeThatTheServiceSets)
{
    Terminal terminal;
    // The time lies in the past, so the logout is due as soon as demo has signed in.
    terminal.ReplaceInAccounts(R"(ID="demo" FullID)", R"(ID="demo" AutoLogout="20200102-090000" FullID)");
    terminal.Start();
    terminal.EnterLogin("demo", "demo");
    terminal.WaitFor(TextWith("系統自動登出"));
    terminal.SendTrayCommand(Login);
    terminal.WaitFor(Class("CLoginDlg"));
    EXPECT_FALSE(terminal.Shows(Class("CQuotePaneWnd")));
    terminal.SignIn("delayed"); // who has no such time
    terminal.WaitFor(Text("2330.TW").In(Class("CQuotePaneWnd")));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(FrameMgr, AnAlertThatSoundsMarksItsSymbol)
{
    constexpr int SymbolEdit = 1121, ValueEdit = 1122, Add = 1101;
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    // This rectangle serves the whole test, also after the restart, so the row has to come back in
    // the same place.
    auto name = terminal
                    .WaitFor(Text("晶圓代工")
                            .In(Class("CQuotePaneWnd"))
                            .Where("on top", [](auto& seen) { return seen.rect.top < 300; }))
                    .rect;
    // Samples the row to the right of the text, where no letters interfere. With the name ending
    // at 100 it reads x = 102, 107, 112, 117, 122 and 127, and one changed point is enough to make
    // the strings differ.
    auto getColorsBehindName = [&] {
        std::string colors;
        for (int x = name.right + 2; x < name.right + 30; x += 5)
            colors += terminal.ColorAt({ x, name.CenterPoint().y });
        return colors;
    };
    auto unmarked = getColorsBehindName();
    terminal.SendTrayCommand(AlertSettings);
    terminal.Click(Control(SymbolEdit));
    terminal.Type("2330");
    terminal.Click(Control(ValueEdit));
    terminal.Type("5");
    terminal.Click(Control(Add));
    terminal.Click(Control(IDOK));
    terminal.WaitFor(Window("警示提示"));
    terminal.WaitUntil("a mark behind the name", [&] { return getColorsBehindName() != unmarked; });
    auto marked = getColorsBehindName();
    terminal.Click(Control(IDCANCEL));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.WaitUntil("the mark after a restart", [&] { return getColorsBehindName() == marked; });

    const auto hit = TextWith("5").In(Window("警示提示"));
    terminal.SendTrayCommand(AlertHistory);
    // The hit must be seen before the market moves on, or its absence afterwards would prove
    // nothing.
    terminal.WaitFor(hit);
    terminal.MoveMarketOn("20260106050500");
    terminal.WaitUntilGone(hit);
    terminal.KeepPicture("alerts-next-day");
}
