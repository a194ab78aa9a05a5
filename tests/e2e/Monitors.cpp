/*
 * Runs the program on two monitors with a frame on each, and checks that windows, settings, pages,
 * accounts and messages belong to the right one. The fixture is itself a Terminal, and its helpers
 * take a monitor number that FrameOn turns into a Match, through which menus, tabs and fields are
 * found. Many tests end the program and open it again in the same environment, so that what was
 * stored by the first run decides what the second one shows. The last two tests use a plain
 * Terminal and open their second frame from the menu.
 */
#include "demo/broker/TestBroker.h"
#include "pages/PageCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/LadderEntry.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

constexpr int ThisFrameRadio = 1178, WholeProgramRadio = 1179;

// A frame belongs to the monitor that holds its centre. If monitors were 1000 wide, a frame from
// 1000 to 2000 would have its centre at 1500, and 1500 / 1000 gives monitor 1. The width may
// differ from the monitor's by less than 20, so a frame that doesn't fill it is no match.
Match FrameOn(int monitor)
{
    return Class("CMainFrame").Where("filling monitor " + std::to_string(monitor), [=](auto& seen) {
        return seen.rect.CenterPoint().x / Terminal::MonitorSize.cx == monitor
            && std::abs(seen.rect.Width() - Terminal::MonitorSize.cx) < 20;
    });
}

Match PageOn(int monitor, const std::string& title)
{
    return Class("CChildFrame").Reading(title).In(FrameOn(monitor));
}

// Deriving from Terminal lets the tests call its steps directly. The fixture is made anew for each
// test, so neither stored settings nor an unplugged monitor carry over.
class Monitors : public testing::Test, protected Terminal {
protected:
    Monitors()
        : Terminal(2)
    {
    }
    void OpenTerminal()
    {
        Start();
        SignIn();
    }
    // Returns only when the page is up in that frame, so callers may act on it at once.
    void ChooseTab(int monitor, const std::string& caption)
    {
        Click(Text(caption).In(Class("CZoltFlatTabCtrl").In(FrameOn(monitor))));
        WaitFor(PageOn(monitor, caption));
    }
    void ChooseIn(int monitor, const char* menu, int command)
    {
        // Just the menu button is looked up within the frame; the entries it opens are looked up
        // without it.
        Choose({ Command(MenuButton).In(FrameOn(monitor)), Command(menu), Command(command) });
    }
    // Answers the dialog that asks how much to close. For one frame, callers then wait until that
    // frame is gone; for the whole program, they wait for its end. A last remaining frame brings a
    // yes or no question instead, which this doesn't answer.
    void Close(int monitor, int radio)
    {
        ChooseIn(monitor, "設定", ExitCommand);
        Click(Control(radio));
        Click(Control(IDOK).In(Window("程式關閉")));
    }
    // The copy has to come up as 未命名1 before ctrl+s, or the page it was taken from would be saved.
    // Selecting everything first makes the new name replace the proposed one.
    void SaveCopyOfPage(int monitor, const char* name)
    {
        constexpr int NameEdit = 1121;
        ChooseIn(monitor, "頁面", page_command::CopyAsNewPage);
        WaitFor(PageOn(monitor, "未命名1"));
        Press("ctrl+s");
        WaitFor(Control(NameEdit).Focused());
        Press("ctrl+a");
        Type(name);
        Press("Return");
        WaitFor(PageOn(monitor, name));
    }
    // Counts in a single look, so a caller first waits for a frame it expects.
    std::size_t CountFrames() { return Class("CMainFrame").FindAll(Look()).size(); }
};

}

TEST_F(Monitors, EachHasAFrameThatComesBackAsItWasLeft)
{
    OpenTerminal();
    WaitFor(PageOn(0, "自選看盤"));
    WaitFor(Text("2330.TW").In(FrameOn(1)));
    ChooseTab(1, "國際看盤");
    Close(1, WholeProgramRadio);
    EXPECT_EQ(WaitForEnd(), 0);

    OpenTerminal();
    WaitFor(PageOn(0, "自選看盤"));
    WaitFor(PageOn(1, "國際看盤"));
    // Closes one frame for good while the program goes on in the other; the next start must not
    // bring it back.
    Close(0, ThisFrameRadio);
    WaitUntilGone(FrameOn(0));
    ChooseTab(1, "大盤看盤");
    EXPECT_EQ(Quit(), 0);

    // Those that were left open
    OpenTerminal();
    WaitFor(PageOn(1, "大盤看盤"));
    EXPECT_EQ(CountFrames(), 1u);
}

TEST_F(Monitors, ANewFrameOpensOverItsParentAndKeepsThatMonitor)
{
    auto waitForBothOnTheSecond = [&] {
        WaitUntil("two frames on the second monitor", [&] { return FrameOn(1).FindAll(Look()).size() == 2; });
    };
    OpenTerminal();
    // Leaves the frame on the second monitor as the only possible parent. A new frame that opened
    // on the first monitor would make the wait time out.
    Close(0, ThisFrameRadio);
    WaitUntilGone(FrameOn(0));
    ChooseIn(1, "檢視", NewQuoteFrame);
    waitForBothOnTheSecond();
    Close(1, WholeProgramRadio);
    EXPECT_EQ(WaitForEnd(), 0);

    Start();
    // After the restart both frames must be there again, without any command.
    waitForBothOnTheSecond();
}

TEST_F(Monitors, WindowsOfAnUnpluggedOneComeIntoSightAndGoBackWithIt)
{
    const auto Hits = Window("警示提示");
    OpenTerminal();
    Choose({ Command(MenuButton).In(FrameOn(1)), Command("設定"), Command("警示記錄") });
    auto home = WaitFor(Hits).rect;
    // The unplugging proves nothing unless the window lies on the second monitor to begin with.
    ASSERT_GT(home.left, MonitorSize.cx);
    Unplug();
    // Both frames and the right edge of the window must fit on the remaining monitor.
    WaitUntil("all on the first monitor",
        [&] { return FrameOn(0).FindAll(Look()).size() == 2 && WaitFor(Hits).rect.right <= MonitorSize.cx; });
    PlugIn();
    WaitFor(FrameOn(1));
    WaitUntil("the window at home", [&] { return WaitFor(Hits).rect == home; });
    // The second frame went back, rather than a further one being opened there.
    EXPECT_EQ(FrameOn(0).FindAll(Look()).size(), 1u);
}

TEST_F(Monitors, ADialogOpensWhereItIsAskedFor)
{
    OpenTerminal();
    for (auto& [menu, command, dialog] :
        { std::tuple("設定", "警示記錄", "警示提示"), { "說明", "使用者詳情", "使用者詳情" } }) {
        // Going back to 0 at the end shows that the dialog follows the frame that asks, and
        // doesn't stay where it was last open.
        for (int monitor : { 0, 1, 0 }) {
            Choose({ Command(MenuButton).In(FrameOn(monitor)), Command(menu), Command(command) });
            EXPECT_EQ(WaitFor(Window(dialog)).rect.CenterPoint().x / MonitorSize.cx, monitor) << dialog;
            Press("Escape");
            WaitUntilGone(Window(dialog));
        }
    }
}

TEST_F(Monitors, TheDeskIsAsItWasAlsoAfterAnEndOnTheLaptop)
{
    OpenTerminal();
    WaitFor(FrameOn(1));
    Close(1, WholeProgramRadio);
    EXPECT_EQ(WaitForEnd(), 0);

    OpenTerminal();
    WaitFor(FrameOn(1));
    Unplug();
    WaitUntil("both on one", [&] { return FrameOn(0).FindAll(Look()).size() == 2; });
    // Both frames fill monitor 0 now, so FrameOn(0) couldn't tell them apart; the key goes to the
    // active one instead.
    Press("alt+F4");
    Click(Control(WholeProgramRadio));
    Click(Control(IDOK).In(Window("程式關閉")));
    EXPECT_EQ(WaitForEnd(), 0);
    OpenTerminal();
    // On a single monitor one frame opens, although two were open at the end. This run and its end
    // must not wipe out the arrangement for two monitors.
    EXPECT_EQ(CountFrames(), 1u);
    EXPECT_EQ(Quit(), 0);

    PlugIn();
    OpenTerminal();
    WaitFor(FrameOn(0));
    // The frame of the second monitor returns with it, after two endings without that monitor.
    WaitFor(FrameOn(1));
}

TEST_F(Monitors, ImportedSettingsReachThePagesOfEveryFrameAndSpareWhatTheyDontBring)
{
    const auto Exported = Class("CTickNewsWnd").In(FrameOn(1));
    // Export and import begin alike, with a file dialog that is ready once its name label shows.
    auto begin = [&](int command) {
        ChooseIn(0, "設定", command);
        WaitFor(TextWith("檔案名稱"));
    };
    // Both directions use the same file, so an import reads what the export wrote. An import asks
    // for a confirmation first, which isAsked answers with yes.
    auto end = [&](const char* answer, bool isAsked = false) {
        Press("ctrl+a");
        Type(GetFolder() + "/settings.qsf");
        Press("Return");
        if (isAsked)
            Click(Control(IDYES));
        WaitFor(Text(answer));
        Press("Return");
        WaitUntilGone(Text(answer));
    };
    OpenTerminal();
    WaitFor(Exported);
    begin(ExportUserSettings);
    end("匯出成功");
    // Turns away from the exported page, so that its return after the import can only come from
    // the file.
    Click(Text("全部新聞").In(FrameOn(1)));
    WaitUntilGone(Exported);
    begin(ImportUserSettings);
    end("匯入成功", true);
    WaitFor(Exported);

    SaveCopyOfPage(1, "Desk");
    // The dialog is opened before the frame beside it is changed. The import must then leave the
    // new page Desk alone, as the file was written before that page existed.
    begin(ImportUserSettings);
    Click(Text("全部新聞").In(FrameOn(1)));
    WaitUntilGone(Exported);
    // Brings the keyboard back to the dialog; without it, end would type the path into the other
    // frame.
    Click(TextWith("檔案名稱"));
    end("匯入成功", true);
    EXPECT_FALSE(Shows(Exported));
}

TEST_F(Monitors, AnImportSparesWhatIsChangedInAnotherFrameAndNotSavedByItself)
{
    const auto AddedPage = Class("CUnassignedPaneWnd").In(FrameOn(1));
    auto finish = [&](const char* answer) {
        // The keyboard may be in the other frame after addPage, so the dialog is clicked before
        // the path is typed.
        Click(TextWith("檔案名稱"));
        Press("ctrl+a");
        Type(GetFolder() + "/settings.qsf");
        Press("Return");
        WaitFor(Text(answer));
        Press("Return");
        WaitUntilGone(Text(answer));
    };
    // Written before the program starts. With automatic saving off, a changed page stays unsaved
    // until the user is asked.
    std::filesystem::path settings = GetFolder() + "/User/demo/Data/SysParam.xml";
    create_directories(settings.parent_path());
    std::ofstream(settings) << "<SysParam AutoSavePage='0'/>";
    OpenTerminal();
    ChooseIn(0, "設定", ExportUserSettings);
    finish("匯出成功");
    SaveCopyOfPage(1, "Desk");
    auto addPage = [&] {
        // The click goes 12 in from the left edge and 20 up from the bottom of the view, taken
        // from its present rect.
        auto page = WaitFor(Class("CPageViewWnd").In(FrameOn(1))).rect;
        ClickAt({ page.left + 12, page.bottom - 20 }, RightButton);
        Click(Command(page_command::AddPage));
        WaitFor(AddedPage);
    };
    // This change raises the question whether to save. The second one is made after that question
    // was answered, with the file dialog already open, and is the one the import must spare.
    addPage();
    ChooseIn(0, "設定", ImportUserSettings);
    Click(Control(IDNO)); // it isn't to be saved as it is
    WaitFor(TextWith("檔案名稱"));
    addPage();
    finish("匯入成功");
    KeepPicture("imported-beside-a-change");
    EXPECT_TRUE(Shows(AddedPage));
}

TEST_F(Monitors, APlayedPageLeavesTheKeyboardToADialogOfAnotherFrame)
{
    constexpr int Tree = 1315, AddButton = 1104, SecondsEdit = 1121, ValueEdit = 1122;
    OpenTerminal();
    ChooseIn(1, "頁面", AutoPlay);
    // Two pages of two seconds each alternate in the second frame. The quote pane comes and goes
    // with them, which gives the loop below its beat.
    for (auto* page : { "即時新聞", "自選報價與市場概況" }) {
        Click(Text(page).In(Control(Tree)));
        Click(Control(AddButton).Enabled());
        Click(Control(SecondsEdit).Enabled());
        Press("ctrl+a");
        Type("2");
    }
    Click(Control(IDOK).Enabled());
    WaitUntilGone(Control(Tree));
    Choose({ Command(MenuButton).In(FrameOn(0)), Command("設定"), Command("警示設定") });
    Click(Control(ValueEdit));
    std::string typed;
    const auto Quotes = Class("CQuotePaneWnd").In(FrameOn(1));
    // One digit is typed while the quotes are away and one after they are back. The field must
    // read 12 after the first turn and 1212 after the second, with the focus still in it; a page
    // change that took the keyboard would lose a digit.
    for (int turn = 0; turn < 2; ++turn) {
        WaitUntilGone(Quotes);
        PressAnywhere("1");
        WaitFor(Quotes);
        PressAnywhere("2");
        WaitFor(Control(ValueEdit).Reading(typed += "12").Focused());
    }
    KeepPicture("played-beside-a-dialog");
}

// Nobody is asked about a frame in which he only looked around, or that followed what he changed for all.
TEST_F(Monitors, AClickInOneFrameSparesWhatWasChangedInTheOther)
{
    constexpr int ListSelector = 1276, FontSizes = 1275;
    const auto Menu = Class("CXTPPopupBar");
    OpenTerminal();
    auto quotes = WaitFor(Class("CQuotePaneWnd").In(FrameOn(0))).rect;
    // Shows the list selector in the first frame. This is the change that must still be there
    // after the restart.
    ClickAt({ quotes.CenterPoint().x, quotes.bottom - 8 }, RightButton);
    Click(Command("顯示欄框標題").In(Menu));
    WaitFor(Control(ListSelector).In(FrameOn(0)));

    // Both frames turn to another page, so the changed one is out of sight when the program ends.
    for (int monitor : { 0, 1 }) {
        Click(Text("全部新聞").In(FrameOn(monitor)));
        WaitUntilGone(Class("CTickNewsWnd").In(FrameOn(monitor)));
    }
    Click(Text("2317.TW").In(FrameOn(1)));
    WaitFor(TextWith("(2317)").In(FrameOn(1)));
    RightClick(Text("買進").In(FrameOn(0)));
    Click(Command("刪除欄位").In(Menu));
    Click(Control(IDYES));
    // The font size is a setting for the whole program, so the second frame follows it without a
    // change of its own.
    ChooseIn(0, "設定", SystemParameters);
    Click(Text("顯示"));
    Click(Control(FontSizes));
    Press("Down Return");
    Click(Control(IDOK).Reading("確定"));
    WaitUntilGone(Control(FontSizes));
    Close(1, WholeProgramRadio);
    // A question about saving would hold up the end, so reaching it with 0 shows that none was
    // asked.
    EXPECT_EQ(WaitForEnd(), 0);

    OpenTerminal();
    WaitFor(Control(ListSelector).In(FrameOn(0)));
}

TEST_F(Monitors, AFrameWithAnUnsavedPageMayStayWhenAllAreClosed)
{
    OpenTerminal();
    ChooseIn(1, "頁面", page_command::CopyAsNewPage);
    WaitFor(PageOn(1, "未命名"));
    // The frame on monitor 0 has nothing unsaved and closes; the cancelled question keeps the
    // other one open.
    Close(0, WholeProgramRadio);
    WaitFor(TextWith("是否儲存"));
    Click(Control(IDCANCEL));
    WaitUntilGone(FrameOn(0));
    // Enabled matters: a page still blocked by the question would be in sight as well.
    WaitFor(PageOn(1, "未命名").Enabled());

    // The end was given up: the next close asks again.
    ChooseIn(1, "設定", ExitCommand);
    WaitFor(TextWith("確定離開"));
    Click(Control(IDYES));
    WaitFor(TextWith("是否儲存"));
    // Declining to save lets the program end normally.
    Click(Control(IDNO));
    EXPECT_EQ(WaitForEnd(), 0);
}

TEST_F(Monitors, TheListsOfAFrameBelongToTheClientWhomItsUserChoseThere)
{
    constexpr int AccountField = 101, ListAccount = 1275;
    constexpr auto First = "9800-0000017", Second = "9800-0000058";
    auto formOn = [](int monitor) { return Class("CTradeBar").In(FrameOn(monitor)); };
    auto listOn = [](int monitor) { return Class("CTradeReportPane").In(FrameOn(monitor)); };
    auto& broker = StartBroker();
    StartTrading();
    Choose({ Command(MenuButton).In(FrameOn(1)), Command("交易設定"), Command("帳號登入") });
    Click(Control(1121).In(Class("RIRReLoginDlg")));
    // The tab in the text moves from the client's field to the next one.
    Type("58\tdemo0002");
    Press("Return");
    WaitUntilGone(Class("RIRReLoginDlg"));

    Click(Control(AccountField).In(formOn(1)));
    Click(Command(Second).In(Class("CXTPPopupBar")));
    WaitFor(TextWith(Second).In(Control(ListAccount).In(listOn(1))));
    // The choice in the second frame must leave the list in the first as it was.
    EXPECT_TRUE(Shows(TextWith(First).In(Control(ListAccount).In(listOn(0)))));
    // Each frame sends the same order through its own form. The counts below tell the clients
    // apart: one order for each of the two, not two for one.
    for (int monitor : { 0, 1 }) {
        Click(Class("CEdit").In(Control(102).In(formOn(monitor))));
        Type("2330");
        Press("Return");
        Click(Text("買進").In(Control(125).In(formOn(monitor))));
        Click(Control(106).In(formOn(monitor)));
        Click(Control(IDOK).In(Window("交易確認")));
        WaitFor(TextWith("2330").In(listOn(monitor)));
    }
    KeepPicture("lists-of-two");
    EXPECT_EQ(broker.Orders(First).size(), 1u);
    EXPECT_EQ(broker.Orders(Second).size(), 1u);
    EXPECT_TRUE(Shows(TextWith(First).In(Control(ListAccount).In(listOn(0)))));
    EXPECT_TRUE(Shows(TextWith(Second).In(Control(ListAccount).In(listOn(1)))));

    auto keyboardBar = Control(AccountField).In(Class("CTradeTypeBarDlg")); // which the program has once
    // The single bar takes the client of the frame from which it was called, first one and then
    // the other.
    for (auto [monitor, client] : { std::pair(0, First), { 1, Second } }) {
        Choose({ Command("交易帳務").In(FrameOn(monitor)), Command("鍵盤下單") });
        WaitFor(TextWith(client).In(keyboardBar));
    }
    // A choice within the bar changes the bar's own account, while the form in the second frame
    // keeps its client.
    Click(Control(ListAccount).In(Class("CTradeTypeBarDlg")));
    Press("Home Return");
    WaitFor(TextWith(First).In(keyboardBar));
    EXPECT_TRUE(Shows(TextWith(Second).In(Control(AccountField).In(formOn(1)))));
}

TEST_F(Monitors, AFrameTradesWithItsBrokerAndSellsWhatLiesWithAnotherThere)
{
    constexpr int ChooseBroker = 5070, SecondBroker = 6601, AccountField = 101, ListAccount = 1275;
    constexpr auto First = "9800-0000017", Second = "9800-0000058";
    const auto bar = Class("CTradeBar").In(FrameOn(0)), holdings = Class("CTradeBookDlg");
    const auto listed = TextWith(Second).In(Control(ListAccount).In(Class("CTradeReportPane").In(FrameOn(0))));
    auto& broker = StartBroker();
    // The second broker has to be there before the program starts, so that its command is in the
    // menu.
    AddBroker();
    StartTrading();
    Click(Control(ChooseBroker).In(FrameOn(1)));
    Click(Command(SecondBroker).In(Class("CXTPPopupBar")));
    EnterTradeLogin("K200000002", broker.Password("K200000002"));
    WaitOutTradeLogin();
    WaitFor(listed); // with the broker who was chosen last

    Click(Class("CEdit").In(Control(102).In(bar)));
    Type("2330");
    Click(Text("買進").In(Control(125).In(bar)));
    Click(Control(106).In(bar));
    Click(Control(IDOK).In(Window("交易確認")));
    WaitFor(TextWith("委託成功").In(bar));
    // The order went to the first client, although the list beside the form shows the second: the
    // form trades with the broker of its own frame.
    EXPECT_EQ(broker.Orders(First).size(), 1u);
    EXPECT_TRUE(Shows(listed));

    Click(Text("帳務").In(Class("CQOStatusBar").In(FrameOn(0))));
    // Choosing a holding that lies with the other broker switches the form to that broker's
    // account, still in the first frame.
    Click(Text("2").In(holdings));
    WaitFor(TextWith(Second).In(Control(AccountField).In(bar)));
    KeepPicture("sold-there");
}

// His neighbour would take it away.
TEST_F(Monitors, WhatBecomesOfAStopIsToldToItsClient)
{
    constexpr auto First = "9800-0000017", Second = "9800-0000058";
    // Goes by the left edge instead of FrameOn, because the messages are windows of their own that
    // don't fill a monitor.
    const auto isOnTheSecond = [](auto& seen) { return seen.rect.left >= MonitorSize.cx; };
    auto& broker = StartTradingAt("20260105132400");
    Choose({ Command("交易帳務").In(FrameOn(0)), Command("閃電下單") });
    WaitFor(Class("CEdit").In(Class("CQuickTradeDlg")).Focused());
    Type("2330");
    SwitchTouchOrders(*this);
    // The first client's stop. The second client sets one at the same price from the other frame,
    // so the messages can be told apart only by where they appear.
    ClickTouchPrice(*this, TouchColumn::Buy, "1000"); // where the market closes
    ConfirmTouchPrice(*this);
    Press("alt+F4");
    Click(Control(IDNO)); // it goes on waiting
    WaitUntilGone(Class("CQuickTradeDlg"));
    Choose({ Command(MenuButton).In(FrameOn(1)), Command("交易設定"), Command("帳號登入") });
    Click(Control(1121).In(Class("RIRReLoginDlg")));
    Type("58\tdemo0002");
    Press("Return");
    WaitUntilGone(Class("RIRReLoginDlg"));
    auto account = Control(101).In(Class("CTradeBar").In(FrameOn(1)));
    Click(account);
    Click(Command(Second).In(Class("CXTPPopupBar")));
    WaitFor(TextWith(Second).In(account));
    Choose({ Command("交易帳務").In(FrameOn(1)), Command("閃電下單") });
    SetLadder(*this, { SingleClick }); // which was for the first one alone
    ClickTouchPrice(*this, TouchColumn::Buy, "1000");
    ConfirmTouchPrice(*this);
    Click(Class("CEdit").In(Control(102).In(Class("CTradeBar").In(FrameOn(0)))));
    // The clock moves from 13:24 to 13:31, past the close, with neither stop sent. Each then
    // yields a message on the monitor of its client.
    MoveMarketOn("20260105133100");
    const auto Lapsed = TextWith("觸價，未能送出");
    WaitFor(Lapsed.Where("on the second monitor", isOnTheSecond));
    WaitFor(Lapsed.Where("on the first monitor", std::not_fn(isOnTheSecond))); // which nobody has read yet
    KeepPicture("stop-of-the-second");
    EXPECT_TRUE(broker.Orders().empty());

    Click(Class("CNumEdit").In(Class("CQuickTradeDlg")));
    CloseLadder(*this);
    // Puts the first client into the second frame as well. His message stays open all the same,
    // while the one on the second monitor is confirmed and goes.
    Click(account);
    Click(Command(First).In(Class("CXTPPopupBar")));
    WaitFor(TextWith(First).In(account)); // who goes on there
    Click(Control(IDOK).Where("on the second monitor", isOnTheSecond));
    WaitUntilGone(Lapsed.Where("on the second monitor", isOnTheSecond));
    KeepPicture("stop-of-the-first");
    // Checked once the other message is gone, so it can only be the first client's.
    EXPECT_TRUE(Shows(Lapsed));
}

// The second frame is opened before the trading login, so it must learn of the connection as it
// happens, and both titles must report it.
TEST(NewFrame, FollowsTheReportChannelFromItsStart)
{
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command(MenuButton), Command("檢視"), Command(NewQuoteFrame) });
    terminal.WaitUntil("two frames", [&] { return Class("CMainFrame").FindAll(terminal.Look()).size() == 2; });
    terminal.SignInToTrading();
    terminal.WaitUntil("two connected frames",
        [&] { return Class("CMainFrame").Reading("主動回報 : 已連線").FindAll(terminal.Look()).size() == 2; });
}

// Here the connection is up before the second frame opens, so the frame has to take over a state
// it didn't see begin. Its docked list must also have the columns of the first.
TEST(NewFrame, ShowsTheReportChannelAndNamesItsTradePage)
{
    const auto Connected = Class("CMainFrame").Reading("主動回報 : 已連線");
    const auto StatusTabs = Class("CZoltFlatTabCtrl");
    Terminal terminal;
    terminal.StartBroker(true);
    terminal.StartTrading();
    terminal.WaitFor(Connected);
    terminal.Choose({ Command(MenuButton), Command("檢視"), Command(NewQuoteFrame) });
    terminal.WaitUntil("two connected frames", [&] { return Connected.FindAll(terminal.Look()).size() == 2; });
    const auto Docked = Class("CTradeReportPane");
    terminal.WaitUntil(
        "two docked lists", [&] { return Text("刪改").In(Docked).FindAll(terminal.Look()).size() == 2; });
    // These two checks don't wait, so they come after both lists are known to be filled with their
    // headings.
    EXPECT_FALSE(terminal.Shows(Text("未成交量").In(Docked))) << "other columns than in the first frame";
    EXPECT_FALSE(terminal.Shows(Text("回報").In(StatusTabs))) << "the workspace of a salesperson";
    terminal.Click(Text("交易帳務").In(StatusTabs));
    // Adds a second condition to the same title: it must name the chosen trade page and still
    // report the connection.
    terminal.WaitFor(Connected.Reading("[委託回報]"));
    terminal.Click(Text("成交回報"));
    terminal.WaitFor(Connected.Reading("[成交回報]"));
}
