/*
 * Starts the terminal for one user after another on the same folder and checks whose settings are
 * read, kept or overwritten. Files in a folder under User named after someone are that user's,
 * those directly under User are for all. What one run saves is there for the next, so the order of
 * users matters within a test. The fixture is itself a Terminal, which is why the tests call its
 * steps directly and hand themselves to the ladder's helpers.
 */
#include "platform/file/file.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/LadderEntry.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

const auto Menu = Class("CXTPPopupBar");
const auto Quotes = Class("CQuotePaneWnd");

// Two people at one machine.
class UserFiles : public testing::Test, protected Terminal {
protected:
    void OpenFor(const std::string& user)
    {
        Start();
        SignIn(user);
        WaitFor(Text("2330.TW").In(Quotes));
    }
    void ChooseIn(const char* menu, int command)
    {
        Choose({ Command(MenuButton), Command(menu).In(Menu), Command(command).In(Menu) });
    }
    static constexpr int ByAccountBox = 1202;
    // Clicks the box whatever its state, so this reverses the setting rather than choosing a known
    // one.
    void SwitchSettingsByAccount()
    {
        ChooseIn("設定", SystemParameters);
        Click(Control(ByAccountBox));
        Click(Control(IDOK).Reading("確定"));
    }
    std::filesystem::path GetUserFile(const std::string& name) { return GetFolder() + "/User/" + name; }
};

}

TEST_F(UserFiles, EachUserHasHisOwnBars)
{
    constexpr int AddButton = 1101, RemoveButton = 1102, ChosenList = 1226, AnalysisToggle = FirstBarToggle + 1;
    const auto Sheet = Window("自訂工具列");
    const auto OwnBar = Class("CQOToolBar").Reading("自訂一");
    const auto OwnButton = Command("另存新頁").In(OwnBar);
    auto countBars = [&] { return Class("CQOToolBar").FindAll(Look()).size(); };
    auto edit = [&](int button, const Match& item) {
        RightClick(Command(MenuButton));
        Click(Command(CustomizeBars).In(Menu));
        Click(item.In(Sheet));
        Click(Control(button).In(Sheet));
        Click(Control(IDOK).In(Sheet));
        WaitUntilGone(Sheet);
    };
    OpenFor("demo");
    edit(AddButton, Text("另存新頁"));
    WaitFor(OwnButton);
    // Counted once the new button shows, so the user's own bar is already included.
    auto delivered = countBars();
    RightClick(Command(MenuButton));
    Click(Command(AnalysisToggle).In(Menu));
    // The toggle may show or hide the bar, depending on how it was, so the count only has to
    // differ.
    WaitUntil("the bar to come or go", [&] { return countBars() != delivered; });
    auto bars = countBars();
    EXPECT_EQ(Quit(), 0);

    // Nobody
    Start();
    // Leaves at the login, so this run ends without a user; demo's bars have to survive that as
    // well.
    WaitFor(Class("CLoginDlg"));
    Press("Escape");
    WaitUntilGone(Class("CLoginDlg"));
    EXPECT_EQ(Quit(), 0);

    OpenFor("basic");
    KeepPicture("bars-basic");
    // Either way basic ends up with something changed and saved. Demo must later find the button
    // still there and 開啟舊頁 not on the bar.
    if (Shows(OwnButton))
        edit(RemoveButton, Text("另存新頁").In(Control(ChosenList)));
    else
        edit(AddButton, Text("開啟舊頁"));
    EXPECT_EQ(Quit(), 0);

    OpenFor("demo");
    WaitFor(OwnButton);
    KeepPicture("bars-demo");
    EXPECT_EQ(countBars(), bars);
    EXPECT_FALSE(Shows(Command("開啟舊頁").In(OwnBar)));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(UserFiles, SettingsByAccountPutNobodysOverAnothers)
{
    // The slash belongs to the user: "demo/" leads to User/demo/Page/Desk.qop, while the copy for
    // all is User/Page/Desk.qop.
    auto keep = [&](const std::string& user, const std::string& text) {
        std::filesystem::create_directories(GetUserFile(user + "Page"));
        std::ofstream(GetUserFile(user + "Page/Desk.qop")) << text;
    };
    auto read = [&](const std::string& user) {
        // A file that isn't there yet reads as empty, so the wait for the copy can simply ask
        // again.
        return ReadWholeFile(GetUserFile(user + "Page/Desk.qop").string()).value_or("");
    };
    keep("demo/", "demo's");
    keep("basic/", "basic's");
    OpenFor("demo");
    SwitchSettingsByAccount();
    WaitUntil("a copy for all", [&] { return read("") == "demo's"; });
    EXPECT_EQ(Quit(), 0);

    for (auto* answer : { "alt+n", "alt+y" }) {
        OpenFor("basic");
        SwitchSettingsByAccount();
        WaitFor(TextWith("另一份使用者設定"));
        KeepPicture("other-settings");
        Press(answer);
        WaitUntilGone(TextWith("另一份使用者設定"));
        // Written after the question is answered and before Quit, so a terminal that saved basic's
        // page over the common one on closing would be caught. Both texts are compared in one
        // string, the common one first.
        keep("", "everybody's");
        EXPECT_EQ(Quit(), 0);
        EXPECT_EQ(read("") + read("basic/"), "everybody'sbasic's");
    }
    OpenFor("basic");
    ChooseIn("設定", SystemParameters);
    EXPECT_TRUE(WaitFor(Control(ByAccountBox)).isChecked);
    Press("Escape");
    EXPECT_EQ(Quit(), 0);
    EXPECT_EQ(read("") + read("basic/"), "everybody'sbasic's");
}

// An order that is told as ended though it was sent might be entered once more.
TEST_F(UserFiles, WhatIsOpenIsKeptWhereTheSettingsHaveMoved)
{
    const std::string waiting = "Data/WaitingOrders.txt", ladder = "Data/QTBarSetting.xml";
    auto exists = [&](const std::string& name) { return std::filesystem::exists(GetUserFile(name)); };
    StartBroker();
    StartTrading();
    OpenTouchLadder(*this);
    ClickTouchPrice(*this, TouchColumn::Buy, "1020");
    ConfirmTouchPrice(*this);
    WaitUntil("the waiting order", [&] { return exists("demo/" + waiting); });
    SwitchSettingsByAccount();
    WaitUntil("a copy for all", [&] { return exists(waiting); });
    KeepPicture("moved-while-waiting");
    // The ladder is still open. With the copied file gone, a new one can only come from the ladder
    // writing to the place the settings have moved to.
    std::filesystem::remove(GetUserFile(ladder));

    SwitchTouchOrders(*this);
    // This is the order clicked at 1020 above; it has to be known still, though its file has
    // moved.
    WaitFor(TextWith("漲至 1020"));
    Click(Control(IDYES));
    WaitUntil("the ladder's settings", [&] { return exists(ladder); });
    CloseLadder(*this);
    EXPECT_EQ(Quit(), 0);
    // Once the order is ended, neither the old place nor the new one may still list it.
    EXPECT_FALSE(exists(waiting) || exists("demo/" + waiting));
}

TEST_F(UserFiles, ANoticeThatIsUnwantedStaysAwayThoughALogoutTakesItFromTheScreen)
{
    constexpr int NoMore = 9606;
    const auto Notice = Window("公告");
    StartBroker();
    Start();
    SignIn();
    SignInToTrading("K200000016");
    Click(Control(NoMore).In(Notice));
    WaitFor(Control(NoMore).Checked());
    KeepPicture("notice");
    // The logout removes the notice without anyone closing it, so the ticked box has to be saved
    // on this way too.
    SendTrayCommand(manager_command::FirstDisconnect);
    WaitFor(TextWith("登出"));
    Press("alt+y");
    WaitUntilGone(Notice);
    EXPECT_EQ(Quit(), 0);
    // Looks for the saved value itself, after Quit. A missing file reads as empty and fails the
    // test.
    EXPECT_NE(ReadWholeFile(GetFolder() + "/user.registry").value_or("").find("\"NotNotice\"=dword:00000001"),
        std::string::npos);
}
