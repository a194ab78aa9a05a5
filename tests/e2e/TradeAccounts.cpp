/*
 * Runs a whole terminal against a test broker and checks which client a window, an order or a
 * message belongs to while several clients sign in, turn away and sign out. Each test puts its
 * settings in place first, then starts the broker and last the terminal. It acts by mouse and
 * keyboard on what matchers find, and judges by what the screen shows or by the orders the broker
 * has recorded. Most actions are answered only after a while, so a wait for a visible result
 * stands between a step and the next one that relies on it.
 */
#include "demo/broker/TestBroker.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/LadderEntry.h"
#include "tests/e2e/OrderEntry.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

// Walks down three menu levels. The last entry may itself be a submenu, as 身分證號 is: it then stays
// open, and the caller goes on with a click on one of its commands.
void ChooseTradeSetting(Terminal& terminal, const char* command)
{
    terminal.Choose({ Command("選單"), Command("交易設定"), Command(command) });
}

// Answers a message box by keyboard. The last wait keeps a following key from reaching the same
// box, and it needs a text that stands nowhere else on the screen, or it would not come to its
// end.
void Acknowledge(Terminal& terminal, const char* message)
{
    terminal.WaitFor(TextWith(message));
    terminal.Press("Return");
    terminal.WaitUntilGone(TextWith(message));
}

// 示範二號, beside the first one
void SignInSecond(Terminal& terminal)
{
    ChooseTradeSetting(terminal, "帳號登入");
    // The click puts the caret in the account field and the tab moves it on to the password.
    // Before the tab stands only the end of the account number: 58 leads to 9800-0000058.
    terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
    terminal.Type("58\tdemo0002");
    terminal.Press("Return");
    // Return merely begins the login. Callers take the second client as present, so the dialog has
    // to be gone first.
    terminal.WaitUntilGone(Class("RIRReLoginDlg"));
}

// Holds two entries separated by a comma, one for each client of these tests. With it stored
// before the start, a question that still comes up has another reason than the ordinary
// confirmation.
constexpr auto NeitherWantsConfirmations
    = R"(<TradeSetting StockOff="2edd99553a3d26a87ad8c20843b61524,fb150effcae71ba8314be2586ab9a41d"/>)";

// Goes through the folder with all its subfolders and returns the paths of the regular files whose
// bytes contain the text. A file that can't be opened reads as empty and so isn't found, which is
// why a caller that expects no match should also look for something known to be there.
std::vector<std::string> FindFilesWith(const std::string& folder, const std::string& text)
{
    std::vector<std::string> found;
    for (auto& entry : std::filesystem::recursive_directory_iterator(folder)) {
        std::ifstream file(entry.path());
        // The type is asked first, so that a directory, for which a stream was made as well, is
        // not read.
        if (entry.is_regular_file()
            && std::string(std::istreambuf_iterator<char>(file), {}).find(text) != std::string::npos)
            found.push_back(entry.path());
    }
    // The order is that of the directory iterator and not defined, so callers should compare it
    // only with an empty list or sort it.
    return found;
}

// Signs the declaration that follows the first trade login of this id, once refused for the
// missing tick and once complete, then signs in anew and expects to be spared it.
TEST(TradeAccounts, ADeclarationIsSignedOnce)
{
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.SendTrayCommand(manager_command::FirstConnect);
    terminal.EnterTradeLogin("K200000011", "demo0011");
    terminal.Click(Control(IDOK).In(Class("LoginAlertDlg")));
    auto page = terminal.WaitFor(Class("CKycWebWnd")).rect;
    // The probe can't look into the page: its button is the only thing there that isn't white.
    CPoint button(page.CenterPoint().x - 100, page.bottom - 40), box(page.CenterPoint().x, page.bottom - 95);
    // Compares the button's place with a blank one at the same height, so the wait ends when the
    // page has been drawn. For a page from x = 200 to 800 that ends at y = 700, the button is
    // taken at (400, 660), the box at (500, 605) and the blank place at (220, 660).
    terminal.WaitUntil(
        "the declaration", [&] { return terminal.ColorAt(button) != terminal.ColorAt({ page.left + 20, button.y }); });
    // The box is left alone at first: the button has to refuse until it is ticked, and only the
    // second round signs.
    terminal.ClickAt(button);
    Acknowledge(terminal, "請先勾選");
    terminal.ClickAt(box);
    terminal.ClickAt(button);
    Acknowledge(terminal, "美股簽屬完成");
    // A complete new login of the same id. If the signature had not been kept, the declaration
    // would come up again after it.
    terminal.SignIn();
    terminal.SignInToTrading("K200000011");
    EXPECT_FALSE(terminal.Shows(Class("CKycWebDlg")));
    EXPECT_EQ(terminal.Quit(), 0);
}

// Adds a third id to the first one's login, lets a password be remembered and signs the second
// client in, so that passwords have passed through several dialogs before the files are searched
// for them.
TEST(TradeAccounts, AreManagedAndNoPasswordIsLeftInTheClear)
{
    Terminal terminal;
    // Written before the start, since the log must be readable for the search at the end to mean
    // anything. The unnamed stream is closed at the end of the statement, so the file is complete
    // by then.
    std::ofstream(terminal.GetFolder() + "/qo.ini") << "[App]\nLogEncrypt=0\n";
    terminal.StartBroker(true);
    terminal.StartTrading();

    ChooseTradeSetting(terminal, "多帳號設定");
    terminal.Click(Control(1101).In(Class("CMultiAccount")));
    terminal.Click(Control(1121).In(Class("CMultiAccSetDlg")));
    terminal.Type("k200000003\tdemo0003");
    terminal.Press("Return");
    Acknowledge(terminal, "才會加入");
    // The new id joins only after this OK, which makes the program sign out. That is why the login
    // dialog is used next without being opened from a menu.
    terminal.Click(Control(IDOK).In(Class("CMultiAccSetDlg")));
    terminal.WaitFor(TextWith("程式將自動登出"));
    Acknowledge(terminal, "程式將自動登出");

    terminal.Click(Control(1200).In(Class("CLoginTrade2Dlg"))); // remembers the password
    terminal.EnterTradeLogin("K200000001", "demo0001");
    // Only the first id was typed, so the account 9800-0000066 in this list shows that the added
    // one has come along.
    terminal.WaitFor(TextWith("9800-0000066").In(Class("LoginAlertDlg")));
    terminal.WaitOutTradeLogin(); // with a signature of the new id

    ChooseTradeSetting(terminal, "帳號登入");
    terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
    terminal.Type("58\tdemo0002");
    terminal.Press("Return");
    terminal.WaitUntilGone(Class("RIRReLoginDlg"));
    // Leaves the submenu open: its entry for the second client must be ticked and marked as signed
    // in before the command beside it is clicked.
    ChooseTradeSetting(terminal, "身分證號");
    terminal.WaitFor(Command("K20****002 (已登入)").Checked());
    terminal.Click(Command("身分證號設定"));
    terminal.WaitFor(Class("CIDSetupDlg"));
    terminal.Click(Control(1102).In(Class("CIDSetupDlg")));

    // The program ends before the search, so that what it writes on its way out is searched too.
    EXPECT_EQ(terminal.Quit(), 0);
    // Proves that the search reaches a readable log. Without it, the empty result below could also
    // come from a log that can't be read.
    EXPECT_FALSE(FindFilesWith(terminal.GetFolder(), "AddUIDItem").empty()) << "the log is not searched";
    // The text is the common beginning of the passwords typed above. Comparing with an empty
    // vector instead of asking empty() makes a failure print the paths of the files.
    EXPECT_EQ(FindFilesWith(terminal.GetFolder(), "demo000"), std::vector<std::string>());
}

// Makes another account the default one and looks for it in the bar, the reports and the ladder.
// Then it leaves an order and its message behind, and signs in a different client who must see
// neither.
TEST(TradeAccounts, TheDefaultOneHoldsEverywhereAndTheNextUserSeesNothingOfTheLast)
{
    constexpr int LadderAccount = 101;
    auto bar = Class("CTradeBar"), reports = Class("CTradeReportPane"), settings = Class("CMultiAccount");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    broker.SetPrice("2330", 900);
    terminal.StartTrading();
    terminal.WaitFor(TextWith("9800-0000017").In(bar));

    ChooseTradeSetting(terminal, "多帳號設定");
    // The heading gives the x and the account's row the y of the cell to click. The former default
    // comes first and the new one last, so 9800-0000025 is the one that has to hold.
    auto column = terminal.WaitFor(Text("預設").In(settings)).rect.CenterPoint().x;
    for (auto* account : { "9800-0000017", "9800-0000025" })
        terminal.ClickAt({ column, terminal.WaitFor(Text(account).In(settings)).rect.CenterPoint().y });
    terminal.Click(Control(IDOK).In(settings));
    // The new default is seen only after a new login, for which the program signs out by itself.
    Acknowledge(terminal, "程式將自動登出");
    terminal.EnterTradeLogin("K200000001", "demo0001");
    terminal.WaitOutTradeLogin();
    terminal.WaitFor(TextWith("9800-0000025").In(bar));
    terminal.WaitFor(TextWith("9800-0000025").In(reports));
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    terminal.WaitFor(TextWith("9800-0000025").In(Control(LadderAccount).In(Class("CQuickTradeDlg"))));
    terminal.Press("alt+F4");

    // Fills the bar with a symbol and a message of success, so that there is something the next
    // client could wrongly see.
    terminal.Click(Class("CEdit").In(Control(102).In(bar)));
    terminal.Type("2330");
    terminal.Click(Text("買進").In(Control(125).In(bar)));
    SendAndConfirm(terminal);
    terminal.WaitFor(TextWith("委託成功").In(bar));
    terminal.SendTrayCommand(manager_command::FirstDisconnect);
    terminal.Click(Control(IDYES));
    // The first client has to be gone before the next one signs in, or the checks below might
    // still meet his panes.
    terminal.WaitUntilGone(reports);
    terminal.SignInToTrading("K200000002");
    // Waits for the new client's account first. Before that, the absence of the old texts could
    // just mean that the bar was still changing.
    terminal.WaitFor(TextWith("9800-0000058").In(bar));
    EXPECT_FALSE(terminal.Shows(TextWith("委託成功")));
    EXPECT_FALSE(terminal.Shows(TextWith("2330").In(bar)));
    EXPECT_EQ(terminal.Quit(), 0);
}

// Begins an order in the small form and leaves another one open in the ladder, then signs in a
// second client while the broker's lists are slow. Both forms must look the same right after the
// login.
TEST(TradeAccounts, AnotherClientsLoginLeavesWhatWasBegun)
{
    constexpr int AccountField = 101, SymbolField = 102, SideField = 125, BuyAtTyped = 25106;
    auto entry = Class("CMiniTradeDlgReport"), ladder = Class("CQTQotReportCtrl4");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("看盤"), Command("九宮格") });
    terminal.Click(Control(AccountField).In(entry));
    terminal.Click(Command("9800-0000025").In(Class("CXTPPopupBar")));
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(entry)));
    terminal.Type("2330");
    terminal.Click(Text("買進").In(Control(SideField).In(entry)));
    terminal.WaitFor(Text("買進下單").In(entry));

    OpenLadder(terminal);
    // At the lowest price of the day a buy order stays open, so its mark can stand in the ladder
    // during the login.
    terminal.Click(Text("872").In(ladder)); // the day's lower limit
    terminal.Click(Control(BuyAtTyped));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    terminal.WaitFor(Text("1(0)").In(ladder));

    ChooseTradeSetting(terminal, "帳號登入");
    terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
    terminal.Type("58\tdemo0002");
    // Set only now, so that the queries before were quick and those of the new login take five
    // seconds each. With hits at -1 the fault lasts until ClearFaults.
    broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "5000", .page = "eQueryAll*", .hits = -1 });
    terminal.Press("Return");
    terminal.WaitUntilGone(Class("RIRReLoginDlg"));
    // Looked at as soon as the dialog has gone, while the lists are still held back. Waiting for
    // the texts instead would also accept a ladder that was emptied and filled again.
    EXPECT_TRUE(terminal.Shows(Text("1(0)").In(ladder))) << "it couldn't be cancelled";
    EXPECT_TRUE(terminal.Shows(Text("買進下單").In(entry)));
    EXPECT_TRUE(terminal.Shows(TextWith("9800-0000025").In(entry)));
    // Otherwise the slow answers would last into the end of the program.
    broker.ClearFaults();
    EXPECT_EQ(terminal.Quit(), 0);
}

// Lays two orders ready, takes the tick off one, and lets another id sign in and out. The command
// for the ticked ones must then still send the other one alone.
TEST(TradeAccounts, WhatStandsReadyIsSentAsTickedThoughAnotherIdHasComeAndGone)
{
    constexpr int ClearButton = 107, SendTicked = 753;
    // Both are sought within the trade view, so that a bar elsewhere in the program is not taken
    // for this one.
    const auto view = Class("CQotView"), bar = Class("CTradeBar").In(view), page = Class("CViewTradeM").In(view);
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.Click(Text("交易帳務").In(Class("CQOStatusBar")));
    terminal.Click(Text("下單匣").In(view));
    for (auto* symbol : { "2317", "2330" }) {
        // Empties what the round before has left, so that the second symbol is not added to the
        // first.
        terminal.Click(Control(ClearButton).In(bar));
        terminal.Click(Class("CEdit").In(Control(102).In(bar)));
        terminal.Type(symbol);
        terminal.Press("Return");
        terminal.Click(Text("買進").In(bar));
        terminal.Click(Control(SendButton).In(bar));
        // The row has to stand in the page before the next round clears the bar.
        terminal.WaitFor(TextWith(symbol).In(page));
    }
    // The click chooses the row and the space bar turns its tick. Rows come in ticked, so this
    // takes 2317 out and leaves 2330 in.
    terminal.Click(TextWith("2317").In(page));
    terminal.Press("space"); // its tick

    terminal.Choose({ Command("交易設定").In(Class("CXTPMenuBar")), Command("帳號登入") });
    terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
    terminal.Type("58\tdemo0002");
    terminal.Press("Return");
    terminal.WaitUntilGone(Class("RIRReLoginDlg"));
    terminal.Choose({ Command("交易設定").In(Class("CXTPMenuBar")), Command("身分證號"), Command("身分證號設定") });
    terminal.Click(Control(1107).In(Class("CIDSetupDlg")));
    terminal.Click(Control(IDYES));
    // The id is signed out when this button can be used again. Closing the dialog earlier could
    // send the orders while he is still leaving.
    terminal.WaitFor(Control(1106).In(Class("CIDSetupDlg")).Enabled());
    terminal.Click(Control(1102).In(Class("CIDSetupDlg")));

    terminal.Click(Control(SendTicked).In(page));
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    // The count and the symbol belong together: with the ticks lost there would be two orders,
    // with the ticks exchanged the one order would be for 2317.
    terminal.WaitUntil("the order", [&] { return broker.Orders().size() == 1; });
    EXPECT_EQ(broker.Orders()[0].symbol, "2330");
    EXPECT_EQ(terminal.Quit(), 0);
}

// Tells an account that a window merely shows from one its user has chosen. Only a chosen one is
// handed on to a new ladder, outlasts the logout of its client and comes back with him.
TEST(TradeAccounts, AWindowWorksForWhomItsUserChoseWhileOthersComeAndGo)
{
    constexpr int AccountField = 101, SymbolField = 102, SideField = 125, LogOut = 1107;
    auto bar = Class("CTradeBar"), ladder = Class("CQuickTradeDlg"), ids = Class("CIDSetupDlg");
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    auto signInSecond = [&] {
        ChooseTradeSetting(terminal, "帳號登入");
        terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
        terminal.Type("58\tdemo0002");
        terminal.Press("Return");
        terminal.WaitUntilGone(Class("RIRReLoginDlg"));
    };
    // Picks an account from the popup of the form's account field. It returns only when the field
    // shows the account, so that what follows is entered for the new one.
    auto choose = [&](const Match& form, const char* account) {
        terminal.Click(Control(AccountField).In(form));
        terminal.Click(Command(account).In(Class("CXTPPopupBar")));
        terminal.WaitFor(TextWith(account).In(Control(AccountField).In(form)));
    };
    auto openLadder = [&] { terminal.Choose({ Command("交易帳務"), Command("閃電下單") }); };
    // The bar turns to the newcomer by itself, but that is no choice: the ladder opened next has
    // to ask for an account.
    signInSecond();
    terminal.WaitFor(TextWith("9800-0000058").In(bar));
    openLadder();
    terminal.WaitFor(Text("請選擇交易帳號").In(ladder)); // nobody has chosen him yet
    terminal.KeepPicture("ladder-of-nobody");
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(ladder);
    // The bar shows this account already. Picking it from the popup is what turns it into a
    // choice, which the next ladder takes over.
    choose(bar, "9800-0000058");
    terminal.Click(Class("CEdit").In(Control(SymbolField).In(bar)));
    terminal.Type("2330");
    terminal.Click(Text("賣出").In(Control(SideField).In(bar)));
    terminal.KeepPicture("choice-bar");

    openLadder();
    terminal.WaitFor(TextWith("9800-0000058").In(Control(AccountField).In(ladder)));
    // The ladder gets a choice of its own, which must not reach back into the bar, as the check
    // after its closing shows.
    choose(ladder, "9800-0000017");
    terminal.KeepPicture("choice-ladder");
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(ladder);
    EXPECT_TRUE(terminal.Shows(TextWith("9800-0000058").In(bar)));

    ChooseTradeSetting(terminal, "身分證號");
    terminal.Click(Command("身分證號設定"));
    terminal.KeepPicture("choice-ids");
    terminal.Click(TextWith("K20****002").In(ids));
    terminal.Click(Control(LogOut).In(ids));
    terminal.Click(Control(IDYES));
    terminal.Click(Control(1102).In(ids));
    // With its client gone, the bar asks for an account instead of passing to the one who is still
    // there, while the side entered for the order stays.
    terminal.WaitFor(Text("請選擇交易帳號").In(bar));
    terminal.KeepPicture("choice-away");
    EXPECT_TRUE(terminal.Shows(Text("賣出下單").In(bar)));
    openLadder();
    // The ladder had chosen the first client, who is still signed in, so it opens for him although
    // the bar has nobody.
    terminal.WaitFor(TextWith("9800-0000017").In(Control(AccountField).In(ladder)));
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(ladder);
    signInSecond();
    // The bar takes its client back without a new choice, and the order begun before is still in
    // it.
    terminal.WaitFor(TextWith("9800-0000058").In(bar));
    EXPECT_TRUE(terminal.Shows(Text("賣出下單").In(bar)));
    terminal.KeepPicture("choice-back");
    EXPECT_EQ(terminal.Quit(), 0);
}

// Opens three kinds of separate windows. One in which nothing was chosen follows the main window's
// account; after a choice in it, that choice counts, also when the program has been started again.
TEST(TradeAccounts, AWindowOfItsOwnOpensForTheClientOfItsMainWindowUnlessOneWasChosenInIt)
{
    constexpr auto First = "9800-0000017", Second = "9800-0000058";
    constexpr int AccountField = 101;
    // Bound to the main frame, since a separate window may have an account field with the same
    // number.
    const auto bar = Control(AccountField).In(Class("CTradeBar").In(Class("CMainFrame")));
    // Each row names the workspace to go to first, the menu that offers the command there, the
    // command itself and the class of the window it opens.
    struct {
        const char* workspace;
        Match menu;
        const char *command, *window;
    } windows[] = { { "自選看盤", Command("交易帳務"), "迷你下單", "CMiniTradeDlg" },
        { "自選看盤", Command("交易帳務"), "鍵盤下單", "CTradeTypeBarDlg" },
        { "交易帳務", Command("證券").In(Class("CXTPMenuBar")), "浮動下單夾", "COrderFolderDlg" } };
    Terminal terminal;
    terminal.StartBroker();
    // Used for both runs of the program. The broker is started once and serves the second run as
    // well.
    auto start = [&] {
        terminal.StartTrading();
        ChooseTradeSetting(terminal, "帳號登入");
        terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
        terminal.Type("58\tdemo0002");
        terminal.Press("Return");
        terminal.WaitUntilGone(Class("RIRReLoginDlg"));
    };
    auto choose = [&](const Match& account, const char* id) {
        terminal.Click(account);
        terminal.Click(Command(id).In(Class("CXTPPopupBar")));
        terminal.WaitFor(TextWith(id).In(account));
    };
    start();
    for (auto& [workspace, menu, command, name] : windows) {
        const auto window = Class(name), account = Control(AccountField).In(window);
        terminal.Click(Text(workspace).In(Class("CQOStatusBar")));
        auto openFor = [&](const char* id) {
            terminal.Choose({ menu, Command(command) });
            terminal.WaitFor(TextWith(id).In(account));
            terminal.KeepPicture(name);
        };
        auto close = [&] {
            terminal.Press("alt+F4");
            terminal.WaitUntilGone(window);
        };
        // Two rounds without a choice in the window: it opens for the first client and then for
        // the second, just as the bar was set before.
        for (auto* id : { First, Second }) {
            choose(bar, id);
            openFor(id);
            close();
        }
        // Now the first client is chosen inside the window while the bar stays with the second. On
        // the next opening First can therefore only come from the window's own choice.
        openFor(Second);
        choose(account, First);
        close();
        openFor(First);
        close();
        EXPECT_TRUE(terminal.Shows(TextWith(Second).In(bar)));
    }
    EXPECT_EQ(terminal.Quit(), 0);
    start();
    // The bar must be back at the second client first. If it showed the first one, finding him in
    // the windows would prove nothing about their own choices.
    terminal.WaitFor(TextWith(Second).In(bar));
    for (auto& [workspace, menu, command, name] : windows) {
        terminal.Click(Text(workspace).In(Class("CQOStatusBar")));
        terminal.Choose({ menu, Command(command) });
        terminal.WaitFor(TextWith(First).In(Control(AccountField).In(Class(name))));
    }
}

// Opens the keyboard window for the first client, then lets a login turn the main window to the
// second. Hiding and showing the windows must not change that, and the settings opened from each
// window must be those of its own client.
TEST(TradeAccounts, AWindowOfItsOwnStaysWithItsClientAndOpensHisSettings)
{
    constexpr auto First = "9800-0000017", Second = "9800-0000058";
    constexpr int AccountField = 101;
    const auto bar = Control(AccountField).In(Class("CTradeBar").In(Class("CMainFrame")));
    const auto keyboard = Class("CTradeTypeBarDlg");
    Terminal terminal;
    terminal.StartBroker();
    terminal.StartTrading();
    terminal.Choose({ Command("交易帳務"), Command("鍵盤下單") });
    terminal.WaitFor(TextWith(First).In(keyboard));
    ChooseTradeSetting(terminal, "帳號登入"); // which turns the main window
    terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
    terminal.Type("58\tdemo0002");
    terminal.Press("Return");
    terminal.WaitFor(TextWith(Second).In(bar));
    // The first press hides the keyboard window and the second brings it back. The wait between
    // them makes sure that they count as two.
    terminal.PressAnywhere("ctrl+F1");
    terminal.WaitUntilGone(keyboard);
    terminal.PressAnywhere("ctrl+F1");
    terminal.WaitFor(TextWith(Second).In(bar));
    terminal.WaitFor(TextWith(First).In(Control(AccountField).In(keyboard)));
    terminal.KeepPicture("keyboard-after-hiding");

    const auto settings = Class("CTradeSettingDlg");
    // Expects the settings to be open already, looks for the client's name on the personal page
    // and leaves by Escape, so the next call finds the dialog closed.
    auto expectTickOf = [&](const char* client) { // that he wants no confirmation
        terminal.Click(TextWith("個人化").In(settings));
        terminal.WaitFor(TextWith(client).In(settings));
        terminal.Press("Escape");
        terminal.WaitUntilGone(settings);
    };
    terminal.Click(Text("下單設定").In(keyboard));
    expectTickOf("示範一號");
    // The same dialog, but opened from the main window, which the login has turned to the second
    // client.
    ChooseTradeSetting(terminal, "下單設定...");
    expectTickOf("示範二號");
}

// Follows the account of the order form and that of the report list, which move together except
// while a refused order is being corrected. Confirmations are turned off for both clients, so each
// question here comes from a change of client that its user has not yet confirmed.
TEST(TradeAccounts, EachOrderIsForWhomItsWindowShowsWithoutConfirmationsToo)
{
    constexpr auto First = "9800-0000017", Second = "9800-0000058";
    constexpr int AccountField = 101, SymbolField = 102, SideField = 125, ListAccount = 1275;
    auto bar = Class("CTradeBar"), list = Class("CTradeReportPane");
    Terminal terminal;
    terminal.StoreSettings("TradeSetting.xml", NeitherWantsConfirmations);
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    auto expect = [&](const char* inForm, const char* inList) {
        terminal.WaitFor(TextWith(inForm).In(Control(AccountField).In(bar)));
        terminal.WaitFor(TextWith(inList).In(Control(ListAccount).In(list)));
    };
    auto lookAt = [&](const char* account) {
        terminal.Click(Control(ListAccount).In(list));
        terminal.Click(TextWith(account).In(Class("CListBox")));
    };
    auto typeCode = [&](const char* code) {
        terminal.Click(Class("CEdit").In(Control(SymbolField).In(bar)));
        terminal.Type(code);
    };
    auto send = [&] {
        terminal.Click(Text("買進").In(Control(SideField).In(bar)));
        terminal.Click(Control(SendButton).In(bar));
    };
    // Waits until the newest order has this code and then checks its account. The code must differ
    // from that of the order before, or the wait would be content with the old one. The test for
    // empty comes first because back() needs an element.
    auto expectOrder = [&](const char* code, const char* account) {
        terminal.WaitUntil(code, [&] { return !broker.Orders().empty() && broker.Orders().back().symbol == code; });
        EXPECT_EQ(broker.Orders().back().account, account);
    };
    ChooseTradeSetting(terminal, "帳號登入");
    terminal.Click(Control(1121).In(Class("RIRReLoginDlg")));
    terminal.Type("58\tdemo0002");
    terminal.Press("Return");
    terminal.WaitUntilGone(Class("RIRReLoginDlg"));
    expect(Second, Second);
    // Looking at another account in the list turns the form as well, as long as nothing stands in
    // the way.
    lookAt(First);
    expect(First, First);
    typeCode("2330");
    send();
    terminal.Click(Control(IDOK).In(Window("交易確認"))); // nobody was chosen yet
    expectOrder("2330", First);

    // No hits are given, and the fault is spent on this one order: 2412 goes through later without
    // ClearFaults.
    broker.SetFault({ .kind = broker::FaultKind::RowError, .value = "1", .page = "eOrder" });
    typeCode("2317");
    send();
    terminal.WaitFor(TextWith("處理失敗").In(bar));
    lookAt(Second);
    expect(First, Second); // what was refused may still be corrected
    terminal.KeepPicture("client-refused");
    terminal.Click(Text("關閉").In(Window("委託結果")));
    // A new code gives up the refused order, so the form catches up with the list and passes from
    // the first client to the second.
    typeCode("2412");
    expect(Second, Second);
    send();
    terminal.WaitFor(TextWith(Second).In(Window("交易確認"))); // he has only looked at him
    terminal.KeepPicture("client-asked");
    terminal.Click(Control(IDOK).In(Window("交易確認")));
    expectOrder("2412", Second);
    terminal.Type("1101"); // blind
    // No question is expected: the order before was confirmed for the same client. If one came up,
    // this order would not arrive and the wait would fail.
    send();
    expectOrder("1101", Second);
    lookAt(First); // as before, but his user has turned to the other one since
    typeCode("2317");
    send();
    // The first client was confirmed at the start, but the orders since then were for the second,
    // so going back asks again.
    terminal.WaitFor(TextWith(First).In(Window("交易確認")));
    terminal.KeepPicture("client-asked-again");
    terminal.Press("Escape");
    terminal.WaitUntilGone(Window("交易確認"));
    lookAt(Second);

    // Begins a sale to see that it is kept. Picking an id in the menu then has to move the form
    // and the list together, with the side still set.
    typeCode("2330");
    terminal.Click(Text("賣出").In(Control(SideField).In(bar)));
    ChooseTradeSetting(terminal, "身分證號");
    terminal.Click(Command("K20****001 (已登入)"));
    expect(First, First);
    terminal.WaitFor(Text("賣出下單").In(bar));
    terminal.KeepPicture("client-chosen");
    EXPECT_EQ(terminal.Quit(), 0);
}

// Two people trade, each in a window of his own.
TEST(TradeAccounts, AMainWindowThatOpensAnewAsksBeforeItsFirstOrder)
{
    constexpr auto First = "9800-0000017", Second = "9800-0000058";
    constexpr int AccountField = 101, SymbolField = 102, SideField = 125;
    // Means whichever main window is in front at the moment. The bar, the account and the helpers
    // below build on it, so the same calls work on the new window after openFrame.
    const auto frame = Class("CMainFrame").Where("in front", &Seen::isActive), bar = Class("CTradeBar").In(frame);
    const auto account = Control(AccountField).In(bar), question = Window("交易確認");
    Terminal terminal;
    terminal.StoreSettings("TradeSetting.xml", NeitherWantsConfirmations);
    auto& broker = terminal.StartBroker();
    auto choose = [&](const char* id) {
        terminal.Click(account);
        terminal.Click(Command(id).In(Class("CXTPPopupBar")));
        terminal.WaitFor(TextWith(id).In(account));
    };
    // Sends an order from the window in front and checks whose it is. Without isAsked a question
    // would hold the order back and the wait for it would fail, so that case proves that none
    // came. Each call needs a new code for the same reason.
    auto order = [&](const char* code, const char* id, bool isAsked) {
        terminal.WaitFor(TextWith(id).In(account));
        terminal.Click(Class("CEdit").In(Control(SymbolField).In(bar)));
        terminal.Type(code);
        terminal.Click(Text("買進").In(Control(SideField).In(bar)));
        terminal.Click(Control(SendButton).In(bar));
        if (isAsked) {
            terminal.WaitFor(TextWith(id).In(question));
            terminal.KeepPicture("window-asks");
            terminal.Click(Control(IDOK).In(question));
        }
        terminal.WaitUntil(code, [&] { return !broker.Orders().empty() && broker.Orders().back().symbol == code; });
        EXPECT_EQ(broker.Orders().back().account, id);
    };
    auto openFrame = [&] {
        terminal.Choose({ Command(MenuButton).In(frame), Command("檢視"), Command(NewQuoteFrame) });
        // Both windows must exist before the next step, or it would still go to the old one.
        terminal.WaitUntil("two frames", [&] { return Class("CMainFrame").FindAll(terminal.Look()).size() == 2; });
    };
    terminal.StartTrading();
    SignInSecond(terminal);
    choose(First);
    order("2330", First, false);
    openFrame();
    // The choice in the second window has to leave that of the first alone, which shows after the
    // second is closed.
    choose(Second);
    order("2317", Second, false);
    terminal.Choose({ Command(MenuButton).In(frame), Command("設定"), Command(ExitCommand) });
    terminal.Click(Control(IDOK).In(Window("程式關閉"))); // this window alone
    terminal.WaitUntil("one frame", [&] { return Class("CMainFrame").FindAll(terminal.Look()).size() == 1; });
    order("2412", First, false);
    openFrame();
    // The new window remembers the second client from the one that was closed, but its user has
    // not confirmed him here. So the first order asks and the next one doesn't.
    order("1101", Second, true);
    order("1216", Second, false);
}

// Begins an order for the second client and then turns the report list to the first. The form
// keeps its account, so sending has to ask, and to ask again after a refusal, until the order has
// gone.
TEST(TradeAccounts, AnOrderForAnotherAccountThanItsWindowShowsAsksUntilItHasLeft)
{
    constexpr auto First = "9800-0000017", Second = "9800-0000058";
    constexpr int AccountField = 101, SymbolField = 102, PriceField = 104, QuantityField = 105, ListAccount = 1275;
    const auto bar = Class("CTradeBar"), list = Class("CTradeReportPane"), question = Window("交易確認");
    Terminal terminal;
    terminal.StoreSettings("TradeSetting.xml", NeitherWantsConfirmations);
    auto& broker = terminal.StartBroker();
    auto enter = [&](const char* code, const char* price, const char* quantity) {
        // The first pair is spelled out so that the type of the list is known; the others can then
        // be bare braces.
        for (auto& [field, text] :
            { std::pair(SymbolField, code), { PriceField, price }, { QuantityField, quantity } }) {
            // The double click selects what stands in the field, so that typing replaces it. The
            // symbol is in another kind of edit control than the two numbers.
            terminal.DoubleClick(Class(field == SymbolField ? "CEdit" : "CNumEdit").In(Control(field).In(bar)));
            terminal.Type(text);
        }
    };
    terminal.StartTrading();
    SignInSecond(terminal);
    terminal.Click(Control(AccountField).In(bar));
    terminal.Click(Command(Second).In(Class("CXTPPopupBar")));
    terminal.WaitFor(TextWith(Second).In(Control(AccountField).In(bar)));
    terminal.Click(Text("買進").In(bar));
    enter("2317", "180", "3");
    terminal.Click(Control(ListAccount).In(list)); // the first one calls
    terminal.Click(TextWith(First).In(Class("CListBox")));
    terminal.WaitFor(TextWith(First).In(Control(ListAccount).In(list)));
    enter("1101", "33", "2");
    terminal.KeepPicture("begun-for-another");
    // Cancel comes first: it must send nothing and must not count as an answer, so the second try
    // asks once more before OK lets the order go.
    for (int button : { IDCANCEL, IDOK }) {
        terminal.Click(Control(SendButton).In(bar));
        terminal.WaitFor(TextWith(Second).In(question));
        terminal.KeepPicture("begun-asks");
        EXPECT_TRUE(broker.Orders().empty());
        terminal.Click(Control(button).In(question));
        terminal.WaitUntilGone(question);
    }
    terminal.WaitUntil("the order", [&] { return broker.Orders().size() == 1; });
    EXPECT_EQ(broker.Orders()[0].account, Second);
    terminal.Click(Text("買進").In(bar));
    enter("2412", "12", "1");
    terminal.Click(Control(SendButton).In(bar));
    // Reached without a click on a question: once the order has left, the one after it goes out
    // directly.
    terminal.WaitUntil("the next order", [&] { return broker.Orders().size() == 2; });
}

// A refusal stands on the screen when its client is signed out. The next user must not see it, and
// it has to be told to the first one when he comes back.
TEST(TradeAccounts, ARefusalThatWasNotReadWaitsForItsUserWhileTheNextOneTrades)
{
    auto outcome = Window("委託結果"), reports = Class("CTradeReportPane");
    Terminal terminal;
    auto& broker = terminal.StartBroker();
    terminal.StartTrading();
    terminal.WaitFor(reports);
    // Both faults meet the same order: the answer takes two and a half seconds and is then a
    // refusal.
    broker.SetFault({ .kind = broker::FaultKind::Slow, .value = "2500", .page = "eOrder" });
    broker.SetFault({ .kind = broker::FaultKind::Halt, .page = "eOrder" });
    DoubleClickAsk(terminal, "2317.TW");
    SendAndConfirm(terminal);
    // The window is left open on purpose, since closing it would count as having read it.
    terminal.WaitFor(outcome);
    // First the trade login ends, then the login to the program itself. Both ask before they do
    // so.
    for (int command : { manager_command::FirstDisconnect, manager_command::Logout }) {
        terminal.SendTrayCommand(command);
        terminal.Click(Control(IDYES));
        terminal.WaitUntilGone(reports);
    }
    terminal.WaitFor(Class("CMainFrame").Reading("未登入"));
    terminal.SendTrayCommand(manager_command::Login);
    terminal.SignIn("sales");
    terminal.SignInToTrading("K200000002");
    terminal.WaitFor(reports);
    EXPECT_FALSE(terminal.Shows(outcome));
    // Ended without the client having seen the message, so that it must outlast the program to be
    // told in the next run.
    EXPECT_EQ(terminal.Terminate(), 0);
    terminal.StartTrading();
    terminal.WaitFor(TextWith("委託失敗").In(Window("Oryx")));
    EXPECT_EQ(terminal.Quit(), 0);
}

}
