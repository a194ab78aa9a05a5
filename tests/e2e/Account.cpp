/*
 * Drives the real program through a Terminal and checks what belongs to a user's account: the
 * server group, the password, the data he refreshes and the rights that expire. A test starts the
 * program, signs in, sends a menu or tray command and waits for the text that proves its effect.
 * Where something has to outlast a run, the same Terminal object is ended and started again, and
 * the second run looks for what the first left behind.
 */
#include "services/LoginState.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

enum TrayCommand { UserDetails = 1921, QuoteLog = 1924, ChangePassword = 1927, RefreshSystem = 1932 };

constexpr int SwitchGroupButton = 26136;
constexpr int RefreshButton = 6677;
constexpr int RefreshResult = 6681;

// The program's days are those of Taipei.
bool IsMidnightNear()
{
    // Taipei is eight hours ahead of the clock's epoch, so the remainder is the local time of day.
    // At 15:55 UTC it is 23:55, which is past 23:50, and the answer is true; at 16:00 UTC it is
    // 0:00 and the answer is false.
    constexpr std::chrono::hours Day(24), AheadOfUtc(8);
    constexpr std::chrono::minutes Enough(10);
    return (std::chrono::system_clock::now().time_since_epoch() + AheadOfUtc) % Day > Day - Enough;
}

// Waiting until the box has gone keeps the caller's next keys and clicks from landing in it.
void Answer(Terminal& terminal, const std::string& question)
{
    terminal.WaitFor(TextWith(question));
    terminal.Press("Return");
    terminal.WaitUntilGone(TextWith(question));
}

}

TEST(Account, MovesToAnotherServerGroupAndKeepsALogOfIt)
{
    // The second run reads events of the first, which would be in the log of another day if
    // midnight fell between them.
    if (IsMidnightNear())
        GTEST_SKIP() << "it shows the log of the day";
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.RightClick(Text("報價:"));
    terminal.Click(Command("通訊狀態"));
    terminal.WaitFor(Text("Push - 已連線"));
    terminal.ReportQuoteStatus(ConnNetworkDown);
    terminal.WaitFor(Text("網路斷線"));
    terminal.ReportQuoteStatus(ConnPush);
    terminal.WaitFor(Text("Push - 已連線"));
    terminal.Click(Control(SwitchGroupButton));
    terminal.Click(Control(IDOK).In(Window("機房切換")));
    Answer(terminal, "從 TP 機房切換至 TC 機房");
    terminal.WaitFor(Text("TC[示範台中]"));
    // The next click names no window, so the message has to be gone before IDOK can mean the
    // button of the status dialog.
    terminal.WaitUntilGone(Window("機房切換訊息"));
    terminal.Click(Control(IDOK));
    terminal.WaitUntilGone(Class("CCommStatusDlg"));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.RightClick(Text("報價:"));
    terminal.Click(Command(QuoteLog));
    // The closing of the system can only come from the run that has ended, so the log must have
    // been stored.
    for (auto* event : { "[示範台中] 連線狀態：已連線", "系統關閉" })
        terminal.WaitFor(Text(event).In(Class("CCommLogDlg")));
}

TEST(Account, KeepsAChangedPassword)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.SendTrayCommand(ChangePassword);
    terminal.WaitFor(Class("CPswDlg"));
    // The tabs lead through the old password, the new one and its repetition. After the refusal
    // only the old one is typed again, so the test also relies on the other two staying filled in.
    terminal.Type("wrong\tq7w9e\tq7w9e");
    terminal.Press("Return");
    Answer(terminal, "密碼錯誤");
    terminal.Type("demo");
    terminal.Press("Return");
    Answer(terminal, "密碼變更成功");
    terminal.WaitUntilGone(Class("CPswDlg"));
    // Kill instead of Quit: the new password must already be stored, without the help of an
    // orderly shutdown.
    terminal.Kill();

    terminal.Start();
    // The old password has to be refused before the new one is tried, otherwise a program that
    // takes both would pass.
    terminal.EnterLogin("demo", "demo");
    terminal.WaitFor(TextWith("密碼錯誤"));
    terminal.EnterLogin("demo", "q7w9e");
    terminal.WaitFor(Window("[demo]").Enabled());
}

TEST(Account, RefreshesWhatTheUserChooses)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.SendTrayCommand(RefreshSystem);
    terminal.Click(Text("交易所").In(Class("CRefreshDlg")));
    terminal.Press("space");
    terminal.Click(Control(RefreshButton));
    // That a name is missing means something only once the list has been filled, so the wait for
    // 系統組態 comes first.
    auto result = terminal.WaitFor(Control(RefreshResult).Reading("系統組態"));
    EXPECT_TRUE(result.text.starts_with("新聞分類"));
    EXPECT_EQ(result.text.find("交易所"), std::string::npos);
}

TEST(Account, LogsInAgainWhenARightHasRunOut)
{
    Terminal terminal;
    // This must precede Start. It gives the right an end at 15:30 on 2 January 2020, the time that
    // the list of rights shows below.
    terminal.ReplaceInAccounts(R"(<Exchange ID="20")", R"(<Exchange ID="20" End="202001021530")");
    terminal.Start();
    terminal.SignIn();
    terminal.SendTrayCommand(QuoteLog);
    terminal.WaitUntil(
        "a second login", [&] { return Text("已登入").In(Class("CCommLogDlg")).FindAll(terminal.Look()).size() == 2; });
    terminal.SendTrayCommand(UserDetails);
    terminal.Click(Text("到期日期"));
    terminal.Click(Text("到期日期"));
    terminal.WaitFor(Text("2020/01/02 15:30")); // sorted to the top
}
