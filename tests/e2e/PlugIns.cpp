/*
 * Runs the terminal with add-on libraries in its plug-in folder and a test broker behind it, and
 * follows the orders that an add-on's window sends or holds back. What was really sent is read
 * from the broker's own list, and what the user is told from the boxes on the screen. Orders that
 * still wait leave a trace in WaitingOrders.txt, which two of the tests write to themselves before
 * a start, so that a later login has lost orders to report.
 */
#include "demo/broker/TestBroker.h"
#include "platform/file/file.h"
#include "services/ManagerCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <gtest/gtest.h>

namespace {

void Install(Terminal& terminal, const std::string& name)
{
    std::filesystem::create_directories(terminal.GetFolder() + "/Plugin");
    // The same library is copied whatever the name, so two add-ons differ only in their file
    // names. Without options copy_file throws if the target exists: each name can be installed
    // once per folder.
    std::filesystem::copy_file(ADDON_FILE, terminal.GetFolder() + "/Plugin/lib" + name + ".so");
}

// In the box that tells of it.
Match OkBelow(const std::string& text)
{
    // Several boxes can be open at once, each with its OK. The right one is known by a sibling:
    // something with the same parent whose text contains the words. The text is captured by value
    // because the match is used after this call has returned.
    return { "the OK below " + text, [text](auto& sight, auto& seen) {
                auto tells = [&](auto& other) {
                    return other.parent == seen.parent && other.text.find(text) != std::string::npos;
                };
                return seen.kind == Seen::Window && seen.id == IDOK && std::ranges::any_of(sight, tells);
            } };
}

TEST(PlugIns, ReadQuotesBuyAndTakeTheOrderBack)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    for (auto* name : { "qoSagelot", "qoQuickTrade" })
        Install(terminal, name);
    terminal.Start();
    terminal.SignIn();
    terminal.SendTrayCommand(manager_command::FirstConnect);
    terminal.EnterTradeLogin("K200000001", broker.Password("K200000001"));
    terminal.WaitUntil("the question about waiting orders", [&] {
        // This box may come up while the question is awaited, so the condition itself clicks it
        // away and then looks again.
        if (terminal.Shows(Class("LoginAlertDlg")))
            terminal.Click(Control(IDOK).In(Class("LoginAlertDlg")));
        return terminal.Shows(TextWith("尚有特殊下單任務"));
    });
    terminal.Click(Control(IDYES));
    terminal.WaitOutTradeLogin();
    auto window = Class("CAddOnWnd");
    terminal.WaitFor(Text("trading").In(window));
    terminal.WaitFor(TextWith("2317.TW 1").In(window));

    terminal.Click(Text("Buy").In(window));
    terminal.WaitFor(Text("working").In(window));
    terminal.Click(Text("Take back").In(window));
    terminal.WaitFor(Text("gone").In(window));
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].state, broker::State::Cancelled);

    terminal.Press("alt+F4");
    terminal.WaitUntilGone(window);
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    terminal.WaitFor(window);
    terminal.Click(Text("Wait").In(window));
    // The cancelled order stays in the broker's list, so the one that was due is the second entry.
    terminal.WaitUntil("the order that was due", [&] { return broker.Orders().size() == 2; });
    terminal.Click(Class("CQOStatusBar"));
    EXPECT_EQ(terminal.Quit(), 0); // with a window of the add-on, and an order that still waits
    EXPECT_EQ(broker.Orders().size(), 2u);
}

TEST(PlugIns, OrdersThatWaitNeverEndSilently)
{
    auto window = Class("CAddOnWnd"), willEnd = TextWith("將一併取消"), haveEnded = TextWith("並未送出");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    Install(terminal, "qoQuickTrade");
    terminal.Start();
    terminal.SignIn();
    auto addWaitingOrder = [&] {
        terminal.SignInToTrading();
        if (!terminal.Shows(window))
            terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
        // Orders of earlier rounds stay in the list, so the count is taken before the click and
        // one more is awaited.
        auto before = broker.Orders().size();
        terminal.Click(Text("Wait").In(window));
        terminal.WaitUntil("the order that was due", [&] { return broker.Orders().size() == before + 1; });
    };

    addWaitingOrder();
    terminal.SendTrayCommand(manager_command::FirstDisconnect);
    terminal.WaitFor(willEnd);
    // The answer is No, so the connection stands until the Expire fault ends it without asking.
    terminal.Click(Control(IDNO));
    broker.SetFault({ .kind = broker::FaultKind::Expire });
    for (auto* told : { "交易連線已失效", "並未送出" }) { // side by side
        terminal.Click(OkBelow(told));
        terminal.WaitUntilGone(TextWith(told));
    }

    addWaitingOrder();
    broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
    terminal.Click(Text("Buy").In(window));
    terminal.WaitFor(TextWith("委託失敗"));
    // Kill leaves the program no time to save anything, so the message has to be on the disk
    // before.
    terminal.WaitUntil("word of it on the disk", [&] { return !terminal.ListFilesWith("委託失敗").empty(); });
    terminal.Kill();
    auto file = terminal.GetFolder() + "/User/demo/Data/WaitingOrders.txt";
    auto lines = ReadWholeFile(file).value_or("");
    // Copies the file's start up to the first tab, 1 and line end, and adds another ending. A line
    // like "\t9800-0000017\tlost 1\t1" would come back as "\t9800-0000017\tlost 1 older", without
    // the last field.
    WriteWholeFile(file, lines + lines.substr(0, lines.find("\t1\n")) + " older\n");
    terminal.Start();
    terminal.SignIn();
    EXPECT_FALSE(terminal.Shows(haveEnded)); // it is another user's, perhaps
    terminal.SendTrayCommand(manager_command::FirstConnect);
    terminal.EnterTradeLogin("K200000001", broker.Password("K200000001"));
    terminal.WaitUntil("word of the order", [&] {
        if (terminal.Shows(Class("LoginAlertDlg")))
            terminal.Click(Control(IDOK).In(Class("LoginAlertDlg")));
        return terminal.Shows(haveEnded);
    });
    EXPECT_TRUE(terminal.Shows(TextWith("委託失敗"))) << "he hadn't read it";
    EXPECT_TRUE(terminal.Shows(TextWith("older")));
    terminal.Click(OkBelow("並未送出"));
    terminal.WaitUntilGone(haveEnded);
    terminal.WaitOutTradeLogin();
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(PlugIns, LostOrdersBeyondTheFirstBoxAreNamedInTheNext)
{
    Terminal terminal;
    terminal.StartBroker();
    auto file = terminal.GetFolder() + "/User/demo/Data/WaitingOrders.txt";
    // The file is written before the first start, so its folder has to be made here.
    std::filesystem::create_directories(std::filesystem::path(file).parent_path());
    std::string lines;
    for (int i = 1; i <= 14; ++i)
        lines += FormatText("\t9800-0000017\tlost %d\t1\n", i);
    WriteWholeFile(file, lines);
    terminal.StartTrading();
    terminal.WaitFor(TextWith("共 14 筆"));
    // Number 13 is missing from the first box and, below, number 12 from the second: the cut lies
    // after the twelfth of the 14 orders.
    EXPECT_FALSE(terminal.Shows(TextWith("lost 13")));
    terminal.Click(OkBelow("並未送出"));
    terminal.WaitFor(TextWith("lost 14"));
    EXPECT_FALSE(terminal.Shows(TextWith("lost 12")));
    EXPECT_EQ(terminal.Quit(), 0);
}

}
