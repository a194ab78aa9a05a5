/*
 * Carries one client's books from an evening to the day on which a stock purchase is paid. The
 * test broker supplies the prices and records the fills, while the pages of the program are
 * compared with what must follow from them. The steps build on each other: the order, the closed
 * position and the withdrawal of the evening are looked up again after the market has moved on.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <gtest/gtest.h>

namespace {

const auto page = Class("CViewQuery");

void OpenPage(Terminal& terminal, const std::string& group, const std::string& tab)
{
    // The captions occur more than once on the screen, so they are told apart by height. A group
    // must have its top between 46 and 74, a tab between 171 and 199.
    auto above = [](int y) { return [y](auto& seen) { return seen.rect.top > y && seen.rect.top < y + 30; }; };
    terminal.Click(Text(group).Where("the group", above(45)));
    terminal.Click(Text(tab).Where("the tab", above(170)));
    terminal.KeepPicture(tab);
}

void EnterWithdrawal(Terminal& terminal, const std::string& amount)
{
    // The cell has no text to look for. It lies where the row of the bank crosses the column of
    // the amount, so one coordinate comes from each.
    auto row = terminal.WaitFor(Text("模擬交割銀行").In(page)).rect.CenterPoint().y;
    terminal.ClickAt({ terminal.WaitFor(Text("出金金額").In(page)).rect.CenterPoint().x, row });
    terminal.Type(amount);
    terminal.Press("Return");
    terminal.Click(Text("出金").In(page));
}

}

TEST(Books, StayTrueOverTheNightsUntilTheDayOfSettlement)
{
    const auto grid = Class("CQotReportCtrl"), position = Text("2").In(Class("CModeViewFutOptTFXQueryOI"));
    Terminal terminal;
    terminal.SetMarketStart("20260105210000");
    auto& broker = terminal.StartBroker();
    broker.SetPrice("2330", 990);
    broker.SetPrice("FITXN01", 23000); // above the market: what is sold finds its buyer
    terminal.StartTrading();
    terminal.Click(Text("交易帳務").Where("the tab", [](auto& seen) { return seen.rect.top > 200; }));
    FillInBuy(terminal, "2330", "990"); // for the morning
    SendAndConfirm(terminal);
    OpenPage(terminal, "期權帳務", "平倉損益");
    terminal.WaitFor(Text("查無資料").In(grid));
    OpenPage(terminal, "期權帳務", "未平倉部位");
    terminal.Click(position);
    SendAndConfirm(terminal);
    terminal.WaitUntilGone(position);
    OpenPage(terminal, "期權帳務", "平倉損益");
    // The position was closed in the evening of the 5th, but the night session belongs to the
    // trading day of the 6th.
    terminal.WaitFor(Text("2026/01/06").In(grid));

    OpenPage(terminal, "期權帳務", "出金申請");
    EnterWithdrawal(terminal, "99000000");
    terminal.WaitFor(TextWith("出金金額不得超過"));
    terminal.KeepPicture("limit");
    terminal.Press("Return");
    // The refused amount is still in its cell, and the next entry goes to the same place and has
    // to replace it.
    terminal.WaitFor(Text("99,000,000").In(page));
    EnterWithdrawal(terminal, "25000");
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitFor(Text("出金已受理"));
    terminal.ClickAt(terminal.WaitFor(Text("確定")).rect.CenterPoint());

    terminal.MoveMarketOn("20260106100000");
    OpenPage(terminal, "期權帳務", "歷史出金");
    terminal.WaitFor(Text("25,000").In(page));
    OpenPage(terminal, "期權帳務", "歷史權益");
    terminal.WaitFor(Text("2026/01/05").In(grid));
    OpenPage(terminal, "證券帳務", "銀行餘額");
    // The purchase was filled this morning, as the broker confirms, but isn't paid yet, so the
    // balance is still untouched.
    terminal.WaitFor(Text("50,000,000").In(page));
    EXPECT_EQ(broker.Fills("9800-0000017").size(), 1u);

    // Two trading days after the purchase: 50,000,000 less 990,000 less 1,410 leaves 49,008,590.
    // The withdrawal of 25,000 has no part in this balance.
    terminal.MoveMarketOn("20260108100000");
    terminal.WaitFor(Text("49,008,590").In(page)); // less 990,000 and a fee of 1,410
    terminal.KeepPicture("settled");
    EXPECT_EQ(terminal.Quit(), 0);
}
