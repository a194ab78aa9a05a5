/*
 * Checks the lists of orders on the pages for trading. One test builds a page with such a list,
 * cancels the working orders while the broker's list query fails, and saves the page. The other
 * reduces an order and compares the list, the notice and the broker. What the screen says is held
 * against the broker's own orders, which are read directly.
 */
#include "demo/broker/TestBroker.h"
#include "pages/PageCommands.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

constexpr int CancelButton = 740, SelectButton = 742, NameEdit = 1121, OrderGrid = 6947;
constexpr auto Account = "9800-0000017";

}

TEST(OrderReports, APaneListsTheDaysOrdersAndCancelsAllThatAreWorking)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker(true);
    // Asks the broker and not the screen, so that the result does not depend on the list, whose
    // queries are disturbed later.
    auto countWorking = [&] { return std::ranges::count_if(broker.Orders(Account), &broker::Order::IsOpen); };
    terminal.Start();
    terminal.SignIn();
    auto page = terminal.WaitFor(Class("CPageViewWnd")).rect;
    for (int command : { page_command::CopyAsNewPage, page_command::AddPage }) {
        // Right-clicks near the lower left corner of the page, where its tab is.
        terminal.ClickAt({ page.left + 12, page.bottom - 20 }, Terminal::RightButton);
        terminal.Click(Command(command).In(Class("CXTPPopupBar")));
        terminal.WaitFor(TextWith("未命名"));
    }
    terminal.RightClick(Class("CUnassignedPaneWnd"));
    terminal.Click(Command("交易查詢"));
    terminal.Click(Control(ID_WIZFINISH));
    terminal.WaitFor(Class("CQuickReportPane"));

    terminal.SignInToTrading();
    terminal.WaitFor(TextWith("委託成功").In(Control(OrderGrid)));
    // With fewer than two working orders the test could not tell a cancellation of the whole
    // selection from that of one row, so it stops here.
    ASSERT_GT(countWorking(), 1);
    // A list comes empty and the next one hangs: the rows stay, and the cancellations leave at once.
    using broker::FaultKind;
    broker.SetFault({ .kind = FaultKind::NoRows, .page = "eQueryAll" });
    // The skip leaves the first query to the fault above, which returns no rows. The second one
    // then hangs.
    broker.SetFault({ .kind = FaultKind::Slow, .value = "600000", .page = "eQueryAll", .skip = 1 });
    terminal.Click(Control(SelectButton));
    terminal.Click(Command("全部選取"));
    terminal.Click(Control(CancelButton));
    terminal.WaitFor(Control(IDOK).Enabled());
    terminal.Click(Control(IDOK));
    terminal.WaitUntilGone(TextWith("委託成功").In(Control(OrderGrid)));
    // The list may change before the broker has dealt with the last cancellation, so its own count
    // is awaited too.
    terminal.WaitUntil("the cancellations", [&] { return countWorking() == 0; });

    terminal.Press("ctrl+s");
    // The name field must have the focus before the keys are sent, or they would go to the page
    // behind the dialog.
    terminal.WaitFor(Control(NameEdit).Focused());
    terminal.Press("ctrl+a");
    terminal.Type("Orders");
    terminal.Press("Return");
    terminal.WaitFor(Text("Orders").Enabled());
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(OrderReports, AReducedOrderTellsWhatIsLeftInListAndNotice)
{
    constexpr int QuantityField = 105;
    auto views = Class("CQotView"), change = Window("改量");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    FillInBuy(terminal, "2330", "872");
    terminal.Click(Class("CNumEdit").In(Control(QuantityField).In(Class("CTradeBar"))));
    terminal.Type("5");
    SendAndConfirm(terminal);
    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
    terminal.Click(Text("委託回報").In(views));
    auto row = terminal.WaitFor(TextWith("委託成功").In(views)).rect;
    // The click goes where the column for changes crosses the row of the order: x comes from the
    // heading and y from the row.
    terminal.ClickAt({ terminal.WaitFor(Text("刪改").In(views)).rect.CenterPoint().x, row.CenterPoint().y });
    terminal.WaitFor(change);
    // The number is what is taken off, not what is left. Of 5 lots 2 are cancelled, so notice,
    // list and broker must come to 3.
    terminal.Type("2");
    terminal.Press("Return");
    terminal.Click(Control(IDOK).Reading("確認改量"));
    terminal.WaitFor(TextWith("取消 2張, 剩餘 3張").In(Class("CXTPPopupControl")));
    terminal.WaitFor(Text("3").In(views));
    EXPECT_EQ(broker.Orders()[0].current, 3);
    EXPECT_EQ(terminal.Quit(), 0);
}
