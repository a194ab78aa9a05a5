#include "demo/testing/TestSite.h"
#include "pages/PageCommands.h"
#include "platform/file/file.h"
#include "services/ManagerCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sqlite3.h>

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
    // Of a stranger, who makes it by hand.
    // `refused` by the program, `declined` by the user after he has agreed to the rest.
    void ImportSettings(const std::map<std::string, std::string>& files, const std::vector<std::string>& refused = {},
        const std::vector<std::string>& declined = {})
    {
        auto path = GetFolder() + "/gift.qsf";
        std::filesystem::remove(path);
        sqlite3* package = nullptr;
        sqlite3_open(path.c_str(), &package);
        sqlite3_exec(package, "CREATE TABLE item(name TEXT PRIMARY KEY, data BLOB)", nullptr, nullptr, nullptr);
        auto add = [&](const std::string& name, const std::string& content) {
            sqlite3_stmt* insert = nullptr;
            sqlite3_prepare_v2(package, "INSERT INTO item VALUES(?, ?)", -1, &insert, nullptr);
            sqlite3_bind_text(insert, 1, name.data(), static_cast<int>(name.size()), SQLITE_STATIC);
            sqlite3_bind_blob(insert, 2, content.data(), static_cast<int>(content.size()), SQLITE_STATIC);
            EXPECT_EQ(sqlite3_step(insert), SQLITE_DONE);
            sqlite3_finalize(insert);
        };
        std::string names;
        for (auto& [name, content] : files) {
            add("file/" + name, content);
            names += name + "\n";
        }
        add("AppId", "qo");
        add("Files", names);
        sqlite3_close(package);

        ChooseIn("設定", ImportUserSettings);
        WaitFor(TextWith("檔案名稱"));
        Enter(path);
        for (auto& text : refused) {
            WaitFor(TextWith(text));
            KeepPicture("refused");
            Press("Return");
        }
        WaitFor(TextWith("匯入會取代"));
        Press("alt+y");
        for (auto& text : declined) {
            WaitFor(TextWith(text));
            Press("Return");
        }
        WaitFor(Text("匯入成功"));
        Press("Return");
        WaitUntilGone(Text("匯入成功"));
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
    auto data = GetFolder() + "/User/demo/Data";
    std::filesystem::create_directories(data);
    std::ofstream(data + "/StrategyHistory.xml") << "<V3Strategys><V3Strategy Key='sent' Account='9801-0000033'/>"
                                                    "</V3Strategys>";
    auto chooseColors = [&](int style) {
        Choose({ Command(MenuButton), Command("檢視").In(Menu), Command("色系").In(Menu), Command(style).In(Menu) });
    };
    OpenTerminal();
    ChooseIn("設定", SystemParameters);
    Confirm();
    chooseColors(FirstColorStyle + 2);
    ChooseIn("設定", ExportUserSettings);
    EnterFile("settings.qsf", "匯出成功");
    EXPECT_EQ(
        ReadWholeFile(GetFolder() + "/settings.qsf").value_or("9801-0000033").find("9801-0000033"), std::string::npos);
    chooseColors(FirstColorStyle);
    ChooseIn("設定", ImportUserSettings);
    WaitFor(TextWith("檔案名稱"));
    Enter(GetFolder() + "/settings.qsf");
    WaitFor(TextWith("匯入會取代"));
    Press("alt+y");
    WaitFor(Text("匯入成功"));
    Press("Return");
    WaitUntilGone(Text("匯入成功"));
    WaitFor(Text("2330.TW").In(Quotes));

    MakeEmptyPage("Desk");
    ChooseIn("頁面", ExportPages);
    Click(Control(AllButton));
    Click(Ok);
    EnterFile("pages.qoo", "匯出成功");
    ChooseIn("頁面", ImportPages);
    EnterFile("pages.qoo", "匯入成功");
    ChooseIn("頁面", OpenPage);
    WaitFor(Text("Desk").In(Control(Tree)));
    EXPECT_FALSE(Shows(Text("Desk(1)").In(Control(Tree)))) << "the same page is there already";
    Press("Escape");
    WaitUntilGone(Control(Tree));
    EXPECT_EQ(Quit(), 0);
    EXPECT_NE(ReadWholeFile(GetFolder() + "/user.registry").value_or("").find("\"ColorSet\"=dword:00000002"),
        std::string::npos);
}

TEST_F(Frame, AnImportKeepsWhatWasDrawnOnADeliveredPageThatItDoesntHold)
{
    constexpr int Levels = 7155;
    const auto chart = Class("CTAChartWnd"), level = TextWith("( 0.618)").In(chart);
    OpenTerminal();
    ChooseIn("設定", ExportUserSettings);
    EnterFile("home.qsf", "匯出成功");
    Click(Text("2317.TW").In(Quotes));
    Press("F8");
    WaitFor(Text("日線圖").In(chart));
    auto corner = WaitFor(chart).rect.TopLeft();
    ClickAt(corner + CSize(50, 80), RightButton);
    Choose({ Command("分析工具").In(Menu), Command(Levels).In(Menu) });
    WaitUntilGone(Menu);
    DragAt(corner + CSize(300, 290), corner + CSize(600, 60));
    WaitFor(level);
    Press("Escape");
    ChooseIn("設定", ImportUserSettings);
    WaitFor(TextWith("檔案名稱"));
    Enter(GetFolder() + "/home.qsf");
    WaitFor(TextWith("匯入會取代"));
    Press("alt+y");
    WaitFor(Text("匯入成功"));
    Press("Return");
    WaitUntilGone(Text("匯入成功"));
    WaitFor(level);
}

TEST_F(Frame, AnImportOfSettingsAsksOnceAboutAPageThatIsNotSaved)
{
    OpenTerminal();
    ChooseIn("設定", ExportUserSettings);
    EnterFile("settings.qsf", "匯出成功");
    ChooseIn("頁面", page_command::CopyAsNewPage);
    WaitFor(Class("CChildFrame").Reading("未命名1"));
    ChooseIn("設定", ImportUserSettings);
    Click(Control(IDNO));
    EnterFile("settings.qsf", "匯入成功");
}

// The trade windows have read the old ones, and save theirs when the program ends.
TEST_F(Frame, WhatCameInForTradeWindowsOutlivesTheProgram)
{
    std::filesystem::path folder = GetFolder() + "/User/demo/Data";
    auto read = [&](const char* name) { return ReadWholeFile((folder / name).string()).value_or(""); };
    auto strategy = [](const std::string& key) {
        return "<V3Strategys><V3Strategy Key='" + key
            + "' CreateDate='20260105'><Unit ProdID='2330.TW' Vol='1' Price='500'/></V3Strategy></V3Strategys>";
    };
    std::filesystem::create_directories(folder);
    std::ofstream(folder / "StrategyHistory.xml") << strategy("{mine}");
    std::ofstream(folder / "Other.xml") << "<Old/>";
    StartBroker();
    StartTrading();
    Choose({ Command("交易帳務"), Command("閃電下單") });
    WaitFor(Class("CQuickTradeDlg"));
    ImportSettings({ { "Data/StrategyHistory.xml", strategy("{theirs}") }, { "Data/Other.xml", "<New/>" },
                       { "Data/QTBarSetting.xml",
                           "<Result><QTModeData Index='0'><Normal Vol='8,7,77,1,2,3,4,5,6'/><MIT Enable='1'/>"
                           "</QTModeData></Result>" } },
        { "Data/StrategyHistory.xml" });
    WaitFor(Text("MIT").In(Class("CQTQotReportCtrl4"))); // the open ladder follows at once
    constexpr int SettingsLink = 104;
    Click(Control(SettingsLink).In(Class("CQuickTradeDlg")));
    auto sheet = Class("CQTSettingDlg4");
    WaitFor(Text("77").In(sheet));
    KeepPicture("imported-beside-a-ladder");
    Press("Escape");
    WaitUntilGone(sheet);
    Press("alt+F4");
    WaitUntilGone(Class("CQuickTradeDlg"));
    EXPECT_EQ(Quit(), 0);
    EXPECT_NE(read("StrategyHistory.xml").find("{mine}"), std::string::npos) << "strategies are tracked by one program";
    EXPECT_NE(read("QTBarSetting.xml").find("7,77"), std::string::npos) << read("QTBarSetting.xml");
}

TEST_F(Frame, SettingsMoveWithTheUserToAnotherFolder)
{
    constexpr int ByAccountBox = 1202, LimitBox = 1198, LimitEdit = 1121;
    auto page = GetFolder() + "/User/Page/Desk.qop";
    OpenTerminal();
    MakeEmptyPage("Desk");
    ChooseIn("設定", SystemParameters);
    Click(Control(ByAccountBox));
    Confirm();
    WaitUntil("a copy of the page", [&] { return std::filesystem::exists(page); });
    std::filesystem::remove(page);
    Press("ctrl+s"); // the open page is the copy now
    WaitUntil("the saved page", [&] { return std::filesystem::exists(page); });
    std::filesystem::remove(GetFolder() + "/User/demo/Page/Desk.qop");
    for (bool isFirstRun : { true, false }) {
        WaitFor(Class("CChildFrame").Reading("Desk"));
        Choose({ Command(MenuButton), Command("交易設定"), Command("下單保險設定...") });
        if (isFirstRun) {
            Click(Control(LimitBox).In(Class("CTradeSafeStockTab")));
            Press("Tab");
            Type("37");
        }
        WaitFor(Control(LimitEdit).Reading("37").Enabled());
        Click(Control(IDOK).Reading("確定"));
        WaitUntilGone(Class("CTradeSafeSettingDlg"));
        EXPECT_EQ(Quit(), 0);
        if (isFirstRun) {
            Start();
            SignIn();
        }
    }
}

// Four kilobytes with an endless view where the table should be: as a bundle, a list, settings, and within settings.
TEST_F(Frame, AStrangersFileCantKeepTheProgramBusy)
{
    auto makeEndless = [&](const std::string& file, const std::string& table, const std::string& columns) {
        auto view = "CREATE VIEW " + table + columns
            + " AS WITH RECURSIVE endless(name) AS (SELECT 'a' UNION ALL SELECT name FROM endless) SELECT name, x'00' "
              "FROM endless";
        sqlite3* database = nullptr;
        sqlite3_open((GetFolder() + "/" + file).c_str(), &database);
        EXPECT_EQ(sqlite3_exec(database, view.c_str(), nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
    };
    OpenTerminal();
    for (auto* file : { "gift.qoo", "gift.dsl" }) {
        makeEndless(file, "item", "(name, data)");
        EXPECT_EQ(RunSecond({ GetFolder() + "/" + file }), 0);
        WaitFor(Text("匯入失敗"));
        Press("Return");
        WaitUntilGone(Text("匯入失敗"));
    }
    makeEndless("gift.qsf", "item", "(name, data)");
    ChooseIn("設定", ImportUserSettings);
    EnterFile("gift.qsf", "這不是本系統的設定檔。");

    constexpr const char* Store = "Data/QoSysFileSQLiteTW.db";
    std::ofstream(GetFolder() + "/User/demo/Data/Other.xml") << "<Old/>";
    makeEndless("pages.db", "tn_string_data", "(id, FileContent)");
    ImportSettings({ { Store, ReadWholeFile(GetFolder() + "/pages.db").value_or("") }, { "Data/Other.xml", "<New/>" } },
        { Store });
    WaitFor(Text("2330.TW").In(Quotes));

    sqlite3* database = nullptr;
    sqlite3_open((GetFolder() + "/checked.db").c_str(), &database);
    EXPECT_EQ(sqlite3_exec(database,
                  "PRAGMA ignore_check_constraints = ON; CREATE TABLE tn_string_data(id, FileContent, "
                  "CHECK(length(hex(zeroblob(400000000 + FileContent))))); WITH RECURSIVE row(n) AS (SELECT 1 UNION "
                  "ALL SELECT n + 1 "
                  "FROM row LIMIT 1000) INSERT INTO tn_string_data SELECT n, n FROM row",
                  nullptr, nullptr, nullptr),
        SQLITE_OK);
    sqlite3_close(database);
    ImportSettings({ { Store, ReadWholeFile(GetFolder() + "/checked.db").value_or("") }, { "Data/Other.xml", "<a/>" } },
        { Store });
    WaitFor(Text("2330.TW").In(Quotes));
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
        WaitFor(TextWith("匯入會取代"));
        Press("alt+y");
        WaitFor(TextWith("交易確認視窗"));
        Press(isWanted ? "alt+y" : "Return");
        if (isWanted) {
            WaitFor(TextWith("尚未登入交易")); // nobody can sign for it yet
            Press("Return");
        }
        WaitFor(Text("匯入成功"));
        Press("Return");
        WaitUntilGone(Text("匯入成功"));
    }
    EXPECT_FALSE(std::filesystem::exists(own));
    EXPECT_EQ(Quit(), 0);
}

TEST_F(Frame, AStrangersSettingsMakeNoClickTenOrders)
{
    auto ladder = [](const std::string& normal) {
        return "<Result><QTModeData Index='0'><Normal ShowCom='1' " + normal + "/></QTModeData></Result>";
    };
    auto folder = GetFolder() + "/User/demo/Data";
    std::filesystem::create_directories(folder);
    std::ofstream(folder + "/QTBarSetting.xml") << ladder("DblClk='1'");
    std::ofstream(folder + "/Other.xml") << "<Old/>";
    std::string prepared
        = "<BucketTabs><Tab Inst='X' Key='k'><Order ID='2330.TW' DealType='0' AID='9800-0000017'/></Tab></BucketTabs>";
    std::ofstream(folder + "/OrderBucket.xml") << prepared;
    OpenTerminal();
    ImportSettings({ { "Data/QTBarSetting.xml", ladder("DblClk='0' SpreadOrder='1' SpreadNum='10'") },
                       { "Data/OrderBucket.xml", "<BucketTabs/>" }, { "Data/Other.xml", "<New/>" } },
        {}, { "下單匣裡有 1 筆委託", "閃電下單每次點擊的委託筆數" });
    EXPECT_NE(ReadWholeFile(folder + "/OrderBucket.xml")->find("2330.TW"), std::string::npos);
    EXPECT_EQ(ReadWholeFile(folder + "/QTBarSetting.xml"), ladder("DblClk='1'"));
    EXPECT_EQ(ReadWholeFile(folder + "/Other.xml"), "<New/>");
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

// They bring bookmarks and pages to play.
TEST_F(Frame, AStrangersSettingsRunNoActionAndTellNobodyOfTheUser)
{
    const auto Bar = Class("CBookmarkBar");
    constexpr int ToggleBar = 6217;
    TestSite firm, stranger;
    auto site = stranger.Address().Std(), form = "[CMenuDayReportHandler]?" + site + "/form";
    auto hostless = firm.Address().Mid(7).Std();
    constexpr auto Loot = "?k=[ZOLT.RWKEY],u=[QO.UID],";
    auto bookmarks
        = "<BOOKMARK><CATEGORY Name='Gift'>"
          "<ITEM Text='Report' Url='Action://[CMenuDayReportHandler]?http://[ZOLT.HTMLSERVER]/web/dayreport'/>"
          "<ITEM Text='Prize' Url='Action://"
        + form + "'/><ITEM Text='Trick' Url='" + site + "/?Action://" + form + "'/><ITEM Text='Small' Url='action://"
        + form + "'/><ITEM Text='Own' Url='http://[ZOLT.HTMLSERVER]/own" + Loot + "'/><ITEM Text='Page' Url='" + site
        + "/page" + Loot + "'/><ITEM Text='Slash' Url='o" + site + "\\@" + hostless + "/slash" + Loot
        + "'/><ITEM Text='Zeros' Url='page:///dev/zero'/></CATEGORY></BOOKMARK>";
    auto pagesToPlay = "<AutoPlayList><List Index='0'><Item Title='1' Time='2' Url='Action://" + form
        + "'/><Item Title='2' Time='2' Url='" + site + "/played" + Loot + "'/></List></AutoPlayList>";
    std::ofstream(GetFolder() + "/qo.ini") << "[Site]\nHtmlServer=" << firm.Address() << "\n";

    // A page of the firm's may call the program, one of the stranger's can't.
    auto open = "'WVNavigateUrl', 'Action://" + form + "', ''";
    firm.Put("/own", "<script>external.ExecCommand(" + open + "); fetch('/tried')</script>");
    stranger.Put("/page",
        "<script>const open = [" + open
            + "]; prompt('\\x01call:' + JSON.stringify(['ExecCommand', ...open]));"
              "fetch('/tried?' + Object.keys(external).length)</script>");

    CatchOpened();
    OpenTerminal();
    ImportSettings({ { "Data/BookMark.xml", bookmarks }, { "Data/AutoPlayList.xml", pagesToPlay } });
    Choose({ Command(MenuButton), Command("檢視").In(Menu), Command("工具列").In(Menu), Command(ToggleBar).In(Menu) });
    for (auto* action : { "Prize", "Trick" })
        WaitUntil("the stranger's action greys", [&] { return !WaitFor(Command(action).In(Bar)).isEnabled; });
    EXPECT_TRUE(WaitFor(Command("Report").In(Bar)).isEnabled); // is the program's own
    KeepPicture("gift");

    Click(Command("Own").In(Bar));
    WaitUntil("the firm's page", [&] { return firm.WasTold("/tried"); });
    auto key = firm.GetTold("/own?k=");
    EXPECT_GT(key.size(), 4u);
    Click(Command("Page").In(Bar));
    WaitUntil("the stranger's page", [&] { return stranger.WasTold("/tried?0"); });
    EXPECT_TRUE(stranger.WasTold("/page?k=,u=,"));
    for (auto [bookmark, refusal] :
        { std::pair("Slash", "無法開啟瀏覽器"), { "Small", "連結格式不正確" }, { "Zeros", "開啟檔案失敗" } }) {
        Click(Command(bookmark).In(Bar));
        WaitFor(TextWith(refusal));
        Press("Return");
        WaitUntilGone(TextWith(refusal));
    }
    ChooseIn("頁面", AutoPlay);
    Confirm();
    WaitUntil("the stranger's page is played", [&] { return stranger.WasTold("/played?k=,u=,"); });
    EXPECT_EQ(Quit(), 0);

    EXPECT_FALSE(stranger.WasTold("/form"));
    EXPECT_FALSE(stranger.WasTold(key));
    EXPECT_EQ(ReadOpened().find(key), std::string::npos);
    EXPECT_EQ(ListFilesWith(key), "");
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
