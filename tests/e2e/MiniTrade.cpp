/*
 * Exercises the small order form in its two homes, as a window of its own and as a cell of a page,
 * against a test broker that records what it receives. The tests fill the form by hand or by
 * clicks on quotes, then check what it shows, what it remembers after being closed, and how it
 * follows or leads the order bar. Broker and stored settings have to be in place before the
 * program starts. BeginSale and ExpectSale take the form as a Match, so the same steps serve both
 * homes.
 */
#include "demo/broker/TestBroker.h"
#include "tests/e2e/OrderEntry.h"

#include <fstream>
#include <gtest/gtest.h>

namespace {

// AccountField occurs in the order bar as well as in the small form, so fields are looked up
// within their form; the number alone would be ambiguous.
constexpr int AccountField = 101, SymbolField = 102, QuantityField = 105, SideField = 125;

TEST(MiniTrade, OrderEntryOnAPageFollowsTheListThatItIsJoinedWith)
{
    Terminal terminal;
    terminal.StartBroker();
    // Places cells side by side on a page 1000 wide: index 0 spans 1 to 499, index 1 spans 501 to
    // 999. Both carry the same SyncID, which joins the list with the form.
    auto cell = [](int index, int mode, const char* settings) {
        return FormatText("<Cell Index='%d' ModeNo='1' Active='0'><Modes Index='0'><Param Rect='%d,1,%d,999' Mode='%d' "
                          "SyncID='1'/><Mode Index='%d' Init='1' %s/></Modes></Cell>",
            index, 500 * index + 1, 500 * index + 499, mode, mode, settings);
    };
    auto file = terminal.GetFolder() + "/joined.qop";
    std::ofstream(file) << "<Page Version='116'><PageData Index='0' Active='0' Size='1000,1000'>"
                        << cell(0, 4,
                               "ShowTitle='0' LockSymbol='0' LockGroup='0' Column='1' CycleMode='0' CycleTime='3' "
                               "SortColumn='-1' Ascending='0' ListID='1,Mine'")
                        << cell(1, 15, "Layout='8' SyncTradeBar='1' MiniSyncType='0'") << "</PageData></Page>";
    // The list's ID has to agree with the ListID in the page above, which refers to it as Mine.
    terminal.StoreSettings("SymbolList.xml",
        "<SymbolList Default='0'><List ID='Mine' Name='Mine' Value='2330.TW,2317.TW,2888.TW'/></SymbolList>");
    terminal.Start({ file });
    terminal.SignIn();
    terminal.SignInToTrading();
    auto form = Class("CMiniTradeDlgReport");
    // Two names in turn, so that a form which merely kept its first symbol would fail on the
    // second.
    for (auto* name : { "電子代工", "灣區金控" }) {
        terminal.Click(TextWith(name).In(Class("CQuoteGrid")));
        terminal.WaitFor(TextWith(name).In(form));
    }
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(MiniTrade, OrdersComeFromQuotesOnAPageAndInAWindowOfTheirOwn)
{
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    auto mini = Class("CMiniTradeDlg");
    terminal.Choose({ Command("交易帳務"), Command("迷你下單") }); // which needs a login first
    terminal.EnterTradeLogin("K200000001", broker.Password("K200000001"));
    terminal.WaitOutTradeLogin();
    terminal.WaitFor(mini);
    terminal.Press("Escape");
    terminal.WaitUntilGone(mini);

    auto entry = Class("CMiniTradeDlgReport");
    terminal.Choose({ Command("看盤"), Command("九宮格") });
    terminal.WaitFor(entry);
    terminal.Click(Text("水泥龍頭(1101)"));
    // A double click on an ask price carries the symbol into the form on the same page.
    terminal.DoubleClick(TextWith("33.").In(Class("CPaneAskWnd")));
    terminal.WaitFor(Text("1101").In(entry));

    terminal.Choose({ Command("交易帳務"), Command("迷你下單") });
    auto window = terminal.WaitFor(mini).rect;
    // The button is hit by position, 70 left of the right edge and 12 below the top. With a right
    // edge at 700 that is x 630. The rect is read first because the window's place isn't fixed.
    terminal.ClickAt({ window.right - 70, window.top + 12 }); // its menu
    terminal.Click(Command("報價"));
    terminal.Click(Class("CFAPSymbolComboBoxEditCtrl").In(mini));
    // Typed with its market suffix, but the tab and the order at the broker carry AAPL alone.
    terminal.Type("AAPL.US");
    terminal.Press("Return");
    terminal.WaitFor(Text("AAPL").In(Class("CMiniTradeMainTab").In(mini)));
    terminal.Click(Text("買進").In(Control(SideField).In(mini)));
    terminal.Click(Class("CNumEdit").In(Control(QuantityField).In(mini)));
    terminal.Type("5");
    terminal.Click(Control(SendButton).In(mini));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitFor(TextWith("5 股").In(mini));
    // The wait above lets the order arrive before the count. ASSERT stops the test here if there
    // is none, since the next line reads element 0.
    ASSERT_EQ(broker.Orders().size(), 1u);
    EXPECT_EQ(broker.Orders()[0].symbol, "AAPL");
    terminal.Click(Text("委託").In(Class("CMiniTradeQuoteTab")));
    terminal.WaitFor(TextWith("AAPL").In(Class("CQuickReportWnd")));

    terminal.Press("Escape");
    terminal.WaitUntilGone(mini);
    // With the window closed, a click on a quote must still be harmless; the exit code below shows
    // whether the program survived it.
    terminal.Click(Text("水泥龍頭(1101)"));
    EXPECT_EQ(terminal.Quit(), 0);
}

// The forms of that window.
void BeginSale(Terminal& terminal, const Match& form)
{
    // Fills the form but leaves it unsent: an account, a symbol, the selling side and a quantity.
    // ExpectSale looks for exactly these values, so the two have to change together.
    terminal.Click(Control(AccountField).In(form));
    terminal.Click(Command("9800-0000025").In(Class("CXTPPopupBar")));
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(form)));
    terminal.Type("2330");
    terminal.Click(Text("賣出").In(Control(SideField).In(form)));
    // The double click selects the number already there, so the 4 replaces it instead of being
    // added to it.
    terminal.DoubleClick(Class("CNumEdit").In(Control(QuantityField).In(form)));
    terminal.Type("4");
}

// Waits for each value BeginSale entered, as a reopened form may fill only after it appears. The
// side is read from the caption that goes with selling.
void ExpectSale(Terminal& terminal, const Match& form)
{
    terminal.WaitFor(TextWith("9800-0000025").In(Control(AccountField).In(form)));
    terminal.WaitFor(Class("CEdit").In(Control(SymbolField).In(form)).Reading("2330"));
    terminal.WaitFor(Class("CNumEdit").In(Control(QuantityField).In(form)).Reading("4"));
    terminal.WaitFor(Text("賣出下單").In(form));
}

TEST(MiniTrade, ComesBackAsItWasLeft)
{
    const auto mini = Class("CMiniTradeDlg"), entry = Class("CMiniTradeDlgReport");
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    auto openMini = [&] { terminal.Choose({ Command("交易帳務"), Command("迷你下單") }); };
    openMini();
    BeginSale(terminal, mini);
    terminal.Press("alt+F4");
    // Without this wait ExpectSale could be satisfied by the old window, before it has closed. The
    // same holds for the page further down.
    terminal.WaitUntilGone(mini);
    openMini();
    ExpectSale(terminal, mini);
    terminal.KeepPicture("mini-back");
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(mini);

    terminal.Choose({ Command("看盤"), Command("九宮格") });
    BeginSale(terminal, entry);
    // Turning to another page takes the form away without closing the program, and the way back
    // must restore the entries just as reopening the window does.
    terminal.Choose({ Command("看盤"), Command("大盤看盤") });
    terminal.WaitUntilGone(entry);
    terminal.Choose({ Command("看盤"), Command("九宮格") });
    ExpectSale(terminal, entry);
    terminal.KeepPicture("nine-back");
    EXPECT_EQ(terminal.Quit(), 0);
}

// With this setting the account is kept in step both ways between bar and window, and a choice in
// the report list reaches both. The account alternates, Second, First, Second, so no check can be
// met by the value from the step before.
TEST(MiniTrade, GoesWithTheOrderBarWhereTheUserWantsThat)
{
    constexpr auto First = "9800-0000017", Second = "9800-0000025";
    constexpr int ListAccount = 1275;
    const auto mini = Class("CMiniTradeDlg"), bar = Class("CTradeBar"), list = Class("CTradeReportPane");
    Terminal terminal;
    terminal.StoreSettings("TradeSetting.xml", R"(<TradeSetting ViewSyncAccTrade="1"/>)");
    terminal.StartBroker();
    terminal.StartTrading();
    auto choose = [&](const Match& form, const char* account) {
        terminal.Click(Control(AccountField).In(form));
        terminal.Click(Command(account).In(Class("CXTPPopupBar")));
    };
    auto expect = [&](const Match& form, const char* account) {
        terminal.WaitFor(TextWith(account).In(Control(AccountField).In(form)));
    };
    terminal.Choose({ Command("交易帳務"), Command("迷你下單") });
    auto window = terminal.WaitFor(mini).rect;
    terminal.DragAt({ window.left + 100, window.top + 10 }, { 1000, 10 }); // off the bar
    choose(bar, Second);
    expect(mini, Second);
    choose(mini, First);
    expect(bar, First);
    terminal.KeepPicture("mini-in-step");
    terminal.Click(Control(ListAccount).In(list)); // a look
    terminal.Click(TextWith(Second).In(Class("CListBox")));
    expect(bar, Second);
    expect(mini, Second);
}

// A valid symbol goes in first, so that the refused one has something to clear. If 2888 stayed in
// the field beside the refusal, the next order would go to a symbol the user had not clicked last.
TEST(MiniTrade, AClickOnWhatCannotBeOrderedLeavesNothingToOrder)
{
    const auto mini = Class("CMiniTradeDlg"), code = Class("CEdit").In(Control(SymbolField).In(mini));
    Terminal terminal;
    terminal.StoreSettings("TradeSetting.xml", R"(<TradeSetting QuoteToOrderTarget="1"/>)"); // clicked prices go there
    terminal.StartBroker();
    terminal.StartTrading();
    // The window is not opened beforehand; the double click itself brings it up and fills it.
    DoubleClickAsk(terminal, "2888.TW");
    terminal.WaitFor(code.Reading("2888"));
    auto window = terminal.WaitFor(mini).rect;
    terminal.DragAt({ window.left + 100, window.top + 10 }, { 1000, 200 }); // off the list
    DoubleClickAsk(terminal, "TSE.TW");
    terminal.WaitFor(TextWith("此商品不能在這裡下單").In(mini));
    terminal.WaitFor(code.Where("empty", [](auto& seen) { return seen.text.empty(); }));
    terminal.KeepPicture("mini-index");
}

// The window manager gives it the keyboard then.
TEST(MiniTrade, GetsTheKeysWhenItsFrameIsMinimised)
{
    const auto mini = Class("CMiniTradeDlg"), frame = Class("CMainFrame"), send = Control(SendButton).In(mini);
    // Narrows a match to a window that is active at the moment of the look.
    const auto isActive = [](const Match& window) { return window.Where("active", &Seen::isActive); };
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("交易帳務"), Command("迷你下單") });
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(mini)));
    terminal.Type("2330");
    terminal.Click(Text("買進").In(Control(SideField).In(mini)));
    terminal.Click(Class("CNumEdit").In(Control(QuantityField).In(mini)));
    // No quantity is typed: Return accepts what the field holds and moves the focus to the send
    // button.
    terminal.Press("Return");
    terminal.WaitFor(send.Focused());
    auto place = terminal.WaitFor(frame).rect;
    // Makes the frame active first. Otherwise the mini window would be active already, and the
    // wait after minimising would prove nothing.
    terminal.ClickAt({ place.left + 300, place.top + 12 });
    terminal.WaitFor(isActive(frame));
    terminal.MinimizeWindow();
    terminal.WaitFor(isActive(mini));
    terminal.WaitFor(send.Focused()); // what has the keyboard is what a key presses
    // Space presses the focused button, so the question appears only if the keyboard really went
    // to the send button.
    terminal.Press("space");
    terminal.WaitFor(Window("交易確認"));
}

}
