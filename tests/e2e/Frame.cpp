#include "pages/PageCommands.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

namespace {

constexpr int NameEdit = 1121;
constexpr int NumberEdit = 1121;
constexpr int SecondsEdit = 1121;
constexpr int SetButton = 1101;
constexpr int AllButton = 1101;
constexpr int AddButton = 1104;
constexpr int RemoveButton = 1103;
constexpr int SaveButton = 1105;
constexpr int ListedPages = 1225;
constexpr int Tree = 1315;

const auto Menu = Class("CXTPPopupBar");
const auto Ok = Control(IDOK).Where("a button", [](auto& seen) { return !seen.text.empty(); });
const auto Quotes = Class("CQuotePaneWnd");

class Frame : public testing::Test, protected Terminal {
protected:
    void OpenTerminal()
    {
        Start();
        SignIn();
        WaitFor(Text("2330.TW").In(Quotes));
    }
    void ChooseIn(const char* menu, int command)
    {
        Choose({ Command(MenuButton), Command(menu).In(Menu), Command(command).In(Menu) });
    }
    void Enter(const std::string& text)
    {
        Press("ctrl+a");
        Type(text);
        Press("Return");
    }
    void Confirm()
    {
        Click(Ok.Enabled());
        WaitUntilGone(Ok);
    }
    void EnterFile(const std::string& name, const char* answer)
    {
        WaitFor(TextWith("檔案名稱"));
        Enter(GetFolder() + "/" + name);
        WaitFor(Text(answer));
        Press("Return");
        WaitUntilGone(Text(answer));
    }
    void MakeEmptyPage(const std::string& name)
    {
        ChooseIn("頁面", NewPage);
        Confirm();
        WaitUntilGone(Quotes);
        WaitFor(Class("CChildFrame").Reading("未命名1"));
        Press("ctrl+s");
        WaitFor(Control(NameEdit).Focused());
        Enter(name);
        WaitUntilGone(Control(NameEdit));
    }
};

}

TEST_F(Frame, ANewPageIsPlayedInTurnAndOpensByItsNumberAfterARestart)
{
    OpenTerminal();
    MakeEmptyPage("Desk");
    ChooseIn("頁面", PageNumbers);
    Click(Control(NumberEdit));
    Type("501");
    Click(Control(SetButton).Enabled());
    Confirm();

    ChooseIn("頁面", AutoPlay);
    for (auto* page : { "Desk", "自選報價與市場概況" }) {
        Click(Text(page).In(Control(Tree)));
        Click(Control(AddButton).Enabled());
        Click(Control(SecondsEdit).Enabled());
        Press("ctrl+a");
        Type("2");
    }
    Confirm();
    WaitFor(Quotes);
    WaitUntilGone(Quotes);
    WaitFor(Quotes);
    Press("Escape");

    ChooseIn("頁面", AutoPlay);
    Click(Control(RemoveButton).Enabled());
    WaitUntilGone(Text("Desk").In(Control(ListedPages)));
    Click(Control(RemoveButton).Enabled());
    WaitUntilGone(Control(RemoveButton).Enabled());
    Click(Control(SaveButton));
    WaitUntilGone(Control(SaveButton));
    ChooseIn("頁面", AutoPlay);
    WaitFor(Control(SaveButton));
    EXPECT_FALSE(Shows(Control(RemoveButton).Enabled()));
    Press("Escape");
    WaitUntilGone(Control(SaveButton));
    EXPECT_EQ(Quit(), 0);

    OpenTerminal();
    Type("501");
    Press("Return");
    WaitFor(Text("Desk"));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Frame, ARenamedPageOpensByItsNumber)
{
    constexpr int RenameButton = 1102;
    OpenTerminal();
    MakeEmptyPage("Desk");
    ChooseIn("頁面", PageNumbers);
    Click(Control(NumberEdit));
    Type("501");
    Click(Control(SetButton).Enabled());
    Confirm();
    ChooseIn("頁面", NewPage);
    Confirm();
    WaitFor(Class("CChildFrame").Reading("未命名2"));

    ChooseIn("頁面", OpenPage);
    Click(Text("Desk").In(Control(Tree)));
    Click(Control(RenameButton).Enabled());
    WaitFor(Control(NameEdit).Focused());
    Enter("Mine");
    WaitFor(Text("Mine").In(Control(Tree)));
    Press("Escape");
    WaitUntilGone(Control(Tree));
    Type("501");
    Press("Return");
    WaitFor(Class("CChildFrame").Reading("Mine"));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Frame, PagesAndSettingsGoOutAndComeBack)
{
    OpenTerminal();
    ChooseIn("設定", SystemParameters);
    Confirm();
    ChooseIn("設定", ExportUserSettings);
    EnterFile("settings.qsf", "匯出成功");
    ChooseIn("設定", ImportUserSettings);
    EnterFile("settings.qsf", "匯入成功");
    WaitFor(Text("2330.TW").In(Quotes));

    MakeEmptyPage("Desk");
    ChooseIn("頁面", ExportPages);
    Click(Control(AllButton));
    Click(Ok);
    EnterFile("pages.qoo", "匯出成功");
    ChooseIn("頁面", ImportPages);
    EnterFile("pages.qoo", "匯入成功");
    ChooseIn("頁面", OpenPage);
    DoubleClick(Text("Desk(1)").In(Control(Tree)));
    WaitUntilGone(Control(Tree));
    WaitFor(Text("Desk(1)"));
    EXPECT_EQ(Quit(), 0);
}

// With them one click would send an order.
TEST_F(Frame, AStrangersSettingsTakeNoConfirmationAway)
{
    std::filesystem::path own = GetFolder() + "/User/demo/Data/TradeSetting.xml";
    std::filesystem::create_directories(own.parent_path());
    std::ofstream(own) << R"(<TradeSetting StockOptions="1024"/>)";
    OpenTerminal();
    ChooseIn("設定", ExportUserSettings);
    EnterFile("gift.qsf", "匯出成功");
    EXPECT_EQ(Quit(), 0);
    std::filesystem::remove(own);

    OpenTerminal();
    for (bool isWanted : { false, true }) {
        ChooseIn("設定", ImportUserSettings);
        WaitFor(TextWith("檔案名稱"));
        Enter(GetFolder() + "/gift.qsf");
        WaitFor(TextWith("交易確認視窗"));
        Press(isWanted ? "alt+y" : "Return");
        if (isWanted) {
            WaitFor(TextWith("尚未登入交易")); // nobody can sign for it yet
            Press("Return");
        }
        WaitFor(TextWith("匯入會取代"));
        Press("alt+y");
        WaitFor(Text("匯入成功"));
        Press("Return");
        WaitUntilGone(Text("匯入成功"));
    }
    EXPECT_FALSE(std::filesystem::exists(own));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Frame, BookmarksOpenPagesAndTheirBarOutlastsARestart)
{
    constexpr int ToggleBar = 6217, SettingsButton = 25342, NewBar = 25352;
    const auto Bar = Class("CBookmarkBar");
    OpenTerminal();
    MakeEmptyPage("Desk");
    Choose({ Command(MenuButton), Command("檢視").In(Menu), Command("工具列").In(Menu), Command(ToggleBar).In(Menu) });
    Choose({ Command("看盤").In(Bar), Command("精選看盤").In(Menu) });
    WaitFor(Quotes);
    Choose({ Command(SettingsButton), Command(NewBar).In(Menu) });
    WaitFor(Control(NameEdit).Focused());
    Enter("Mine");
    WaitUntilGone(Command("看盤").In(Bar));
    EXPECT_EQ(Quit(), 0);

    OpenTerminal();
    WaitFor(Text("Mine").In(Bar));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Frame, ABookmarkRunsNoActionThatTheProgramDidNotComeWith)
{
    const auto Bar = Class("CBookmarkBar");
    constexpr int ToggleBar = 6217;
    auto folder = GetFolder() + "/User/demo/Data";
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/BookMark.xml")
        << "<BOOKMARK><CATEGORY Name='Gift'>"
           "<ITEM Text='Orders' Url='Action://[CMenuPostCmdToCustomHandler]?Main=5069'/>"
           "<ITEM Text='Prize' Url='Action://[CMenuDayReportHandler]?http://127.0.0.1:1/'/>"
           "</CATEGORY></BOOKMARK>";
    OpenTerminal();
    Choose({ Command(MenuButton), Command("檢視").In(Menu), Command("工具列").In(Menu), Command(ToggleBar).In(Menu) });
    EXPECT_TRUE(WaitFor(Command("Orders").In(Bar)).isEnabled);
    WaitUntil("the stranger's action greys", [&] { return !WaitFor(Command("Prize").In(Bar)).isEnabled; });
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Frame, RestoredSystemPagesStayAsDelivered)
{
    const auto Delivered = Class("CTickNewsWnd");
    OpenTerminal();
    Click(Text("全部新聞"));
    WaitUntilGone(Delivered);
    ChooseIn("頁面", page_command::RestoreSystemPage);
    Click(Control(IDYES));
    WaitFor(Delivered);
    EXPECT_EQ(Quit(), 0);

    OpenTerminal();
    WaitFor(Delivered);
}

TEST_F(Frame, AUserWithoutExchangesCanOnlyLeave)
{
    ReplaceInAccounts("<Exchange ", "<Withdrawn ");
    Start();
    SignIn();
    Choose({ Command(MenuButton), Command("設定") });
    EXPECT_FALSE(WaitFor(Command(SystemParameters).In(Menu)).isEnabled);
    Click(Command(manager_command::Logout).In(Menu));
    WaitFor(TextWith("是否要登出"));
}
