#include "services/tests/LoginWorld.h"

#include "libs/market/demo/Accounts.h"
#include "libs/market/Exchanges.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "libs/symbols/Title.h"
#include "platform/file/file.h"
#include "services/LoginState.h"
#include "services/MgrRw.h"

#include <filesystem>

TEST_F(LoginTest, ConnectsServesAndLogsOut)
{
    ASSERT_TRUE(world.Start());
    EXPECT_FALSE(IsLoggedIn());
    LogIn("demo");
    EXPECT_EQ(GetLoginState(), 2);
    EXPECT_EQ(GetMgrRw()->GetConnState(), 3);
    EXPECT_EQ(world.host.states, (std::vector { 4, 2, 3 }));
    EXPECT_TRUE(world.hub->IsQuoteConnected());
    EXPECT_EQ(GetLoginSetting()->ExchID(), "1,2,3,7,8,9,20");
    int isEntitled = 0;
    world.hub->IsAnyExchAuthorized("US,HK", &isEntitled);
    EXPECT_TRUE(isEntitled);

    Receiver pane;
    world.hub->AddNotifyWnd(pane);
    auto key = world.hub->CreateStockKey("2330.TW");
    ASSERT_TRUE(key);
    key->UpdateQuote();
    TestMarket().Advance(60'000);
    world.app.Pump();
    EXPECT_GT(pane.Count(WM_RW_NOTIFY, RWS_SymbolTick), 0);

    world.host.answer = IDNO;
    ToggleLogin(0);
    EXPECT_TRUE(IsLoggedIn());
    world.host.answer = IDYES;
    world.host.states.clear();
    world.host.statusTexts.clear();
    ToggleLogin(0);
    world.app.Pump(); // what the services post meanwhile changes nothing
    EXPECT_FALSE(IsLoggedIn());
    EXPECT_EQ(world.host.states, std::vector { 0 });
    EXPECT_EQ(world.host.statusTexts, std::vector<int> {});
    world.hub->IsAnyExchAuthorized("HK", &isEntitled);
    EXPECT_EQ(pane.Count(WM_QOS_NOTIFY, QOS_LoginAnswer), 1);
}

TEST_F(LoginTest, ASecondUserGetsHisOwnListsAndRights)
{
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    auto* lists = world.hub->GetSymbolListMgr();
    lists->AddSymbolList("mine", ListUser, "mine", "2317.TW");
    lists->SaveSymbolList();
    ToggleLogin(1);
    world.app.Pump();

    LogIn("sales");
    EXPECT_EQ(world.config.GetUserSubFolder(FALSE), "sales");
    EXPECT_FALSE(lists->CheckSymbolListExist("mine"));
    EXPECT_EQ(GetVelMode(), 4);
    EXPECT_TRUE(world.hub->IsSalesAccountAllowed("0045678"));
    EXPECT_FALSE(world.hub->IsSalesAccountAllowed("45678"));
    ToggleLogin(1);
    world.app.Pump();

    LogIn("demo");
    EXPECT_TRUE(lists->CheckSymbolListExist("mine"));
    CString customers;
    EXPECT_FALSE(world.hub->GetSalesAccountFilterText(customers)) << customers;
}

TEST_F(LoginTest, WhatCouldNotBeStoredIsStoredAtTheLogoutIfThereIsRoomByThen)
{
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    auto& lists = *world.hub->GetSymbolListMgr();
    auto& titles = *world.hub->GetTitleMgr();
    std::vector<CString> obstacles;
    for (auto* name : { "\\SymbolList.xml", "\\TitleList.xml" }) {
        obstacles.push_back(world.config.GetUserDataFolder() + name);
        DeleteFile(obstacles.back());
        ASSERT_TRUE(CreateFolder(obstacles.back()));
    }
    lists.AddSymbolList("mine", ListUser, "mine", "2317.TW");
    EXPECT_FALSE(lists.SaveSymbolList());
    auto sets = titles.GetTitleList();
    auto own = titles.NewUserID();
    sets.emplace_back(own, "mine", "1,48", 5);
    EXPECT_FALSE(titles.SaveTitleList(sets));
    std::ranges::for_each(obstacles, [](auto& path) { DeleteFolder(path); });
    ToggleLogin(1);
    world.app.Pump();

    LogIn("sales");
    EXPECT_FALSE(lists.CheckSymbolListExist("mine"));
    ToggleLogin(1);
    world.app.Pump();
    LogIn("demo");
    EXPECT_TRUE(lists.CheckSymbolListExist("mine"));
    EXPECT_TRUE(std::ranges::count(titles.GetTitleList(), own, &CQOTitle::GetID));
}

TEST_F(LoginTest, ALogoutMayLeadStraightToTheNextLogin)
{
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    world.host.logsInAgain = true;
    ToggleLogin(1);
    world.app.Pump();
    EXPECT_EQ(GetLoginState(), 2);
    EXPECT_EQ(GetMgrRw()->GetConnState(), 3);
    EXPECT_NE(world.hub->GetExchAuth("TW"), nullptr) << "the news of the logout came after the login";
}

TEST_F(LoginTest, RightsFollowTheUserAndTheClassOfTheSymbol)
{
    ASSERT_TRUE(world.Start());
    auto rightOf = [](const char* id) -> CString {
        CStockKey key;
        key.Setup(id);
        auto exchange = key.GetExchID(), auth = key.GetField(714);
        if (auto [isDelayed, minutes] = CExchAuthUtil::IsDelay(exchange, auth); isDelayed)
            return FormatText("d%d", minutes);
        return CExchAuthUtil::IsEOD(exchange, auth) ? "e" : CExchAuthUtil::IsTWClose(exchange, auth) ? "c" : "";
    };
    struct {
        const char *id, *right;
    } cases[] = { { "2330.TW", "d20" }, { "TSE.TW", "d20" }, { "FITX*1.TF", "c" }, { "0700.HK", "e" },
        { "600000.SH", "e" }, { "AAPL.US", "e" } };
    auto logIn = [&](const char* user) {
        LogIn(user);
        QOSCall("", -1, QOSC_State, "2 "); // as the frame manager does
        world.app.Pump();
    };
    logIn("delayed");
    for (auto& c : cases)
        EXPECT_EQ(rightOf(c.id), c.right) << c.id;
    EXPECT_EQ(CStockKey::ModifyHKTickID(9), 29);
    ExchAuthTable table;
    table.Add(1, "D15,2:1");
    SetExchAuthTable(table);
    EXPECT_EQ(rightOf("2330.TW") + rightOf("TSE.TW"), "d15");
    ToggleLogin(1);
    world.app.Pump();

    logIn("demo");
    for (auto& c : cases) {
        EXPECT_EQ(rightOf(c.id), "") << c.id;
        int isEntitled = 0;
        world.hub->LookUpSymbolClass(c.id, &isEntitled);
        EXPECT_TRUE(isEntitled) << c.id;
    }
    EXPECT_EQ(CStockKey::ModifyHKTickID(9), 9);
}

TEST_F(LoginTest, ANewUserBeginsWithTheListsOfTheService)
{
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    auto* lists = world.hub->GetSymbolListMgr();
    ASSERT_EQ(lists->GetQOSymbolListCount(), 3);
    CString id, name, symbols;
    for (int index = 0; lists->GetSymbolListInfo(index, id, name, symbols); ++index) {
        for (int start = 0; start >= 0;) {
            auto symbol = symbols.Tokenize(",", start);
            EXPECT_TRUE(symbol.IsEmpty() || CStockKey().Setup(symbol)) << symbol;
        }
    }
}

TEST_F(LoginTest, SearchesLookAtTheUsersExchangesFirst)
{
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    auto first = [&] { return world.hub->GetSymbolTableMgr()->GetSearchOrder().at(0); };
    EXPECT_NE(first(), market::ExchangeHongKong);
    world.parameters.UserDefExchMode = 1;
    world.parameters.UserDefExch.Add(market::ExchangeHongKong);
    world.hub->ReloadUserFiles();
    EXPECT_EQ(first(), market::ExchangeHongKong);
}

TEST_F(LoginTest, DamagedFilesOfAUserArePutAside)
{
    ASSERT_TRUE(world.Start());
    auto folder = world.config.GetUserFolder(CString("demo")) + "\\Data\\";
    CreateFolder(folder);
    std::set<std::string> damaged;
    for (std::string name : { "SymbolList", "TitleList", "AlertList" }) {
        damaged.insert("<" + name + "><Entry Value='2330.TW");
        ASSERT_TRUE(WriteWholeFile(folder + CString(name) + ".xml", "<" + name + "><Entry Value='2330.TW"));
    }
    LogIn("demo");
    EXPECT_TRUE(IsLoggedIn());
    EXPECT_GT(world.hub->GetSymbolListMgr()->GetQOSymbolListCount(), 0);
    for (auto& file : std::filesystem::directory_iterator(ToNativePath(folder))) {
        if (file.path().extension().string().starts_with(".damaged"))
            damaged.erase(ReadWholeFile(file.path().string()).value_or(""));
    }
    EXPECT_EQ(damaged, std::set<std::string>());
}

TEST_F(LoginTest, EveryResultHasAUserAndATextOfItsOwn)
{
    ASSERT_TRUE(world.Start());
    std::set<CString> texts;
    for (int result : { 1, 2, 3, 4, 5, 6, 10, 17, 50, 98, 99, 100 }) {
        Receiver dialog;
        int answer = -1;
        dialog.onNotify = [&](UINT, int, LPARAM code) { answer = static_cast<int>(code); };
        QOSLogin(dialog, CString(FormatText("test%02d", result)), "demo", "", "", "", "", "");
        ASSERT_TRUE(world.app.PumpUntil([&] { return answer == result; }, 20000)) << result;
        bool mayRetry = false;
        CString text = GetMgrQos()->GetLastError();
        if (result != market::LoginMaintenance && result != market::LoginOldVersion)
            text.LoadString(GetLoginResultText(result, mayRetry));
        EXPECT_TRUE(!text.IsEmpty() && texts.insert(text).second) << result;
    }
}

TEST_F(LoginTest, ADamagedFileOfAccountsLetsNobodyIn)
{
    ASSERT_TRUE(WriteWholeFile(GetProgramFolder() + "/demo.xml", "<Accounts Default='demo'><Account ID='demo' "));
    ASSERT_TRUE(world.Start());
    EXPECT_EQ(dialogs.RunServerLogin("demo", ""), market::LoginMaintenance);
    EXPECT_GE(GetMgrQos()->GetMaintenanceNotice().Find("demo.xml"), 0);
    DeleteFile(GetProgramFolder() + "/demo.xml");
    CreateFolder(GetProgramFolder() + "/demo.xml");
    EXPECT_EQ(dialogs.RunServerLogin("demo", ""), market::LoginMaintenance);
    EXPECT_FALSE(IsLoggedIn());
}

TEST_F(LoginTest, AnUpdateBringsItsUsersAndLeavesTheirPasswords)
{
    auto own = GetProgramFolder() + "/demo.xml", delivered = FindInstalledFile("demo.xml");
    CString older = market::Accounts::WithPassword(delivered.Std(), "demo", "changed").value();
    ASSERT_GT(older.Replace("TaxRate", "OldRate"), 0);
    ASSERT_TRUE(WriteWholeFile(own, older));
    std::filesystem::last_write_time(own.Std(), std::filesystem::file_time_type::clock::now() - std::chrono::years(10));
    ASSERT_TRUE(world.Start());
    EXPECT_EQ(dialogs.RunServerLogin("demo", ""), market::LoginWrongPassword);
    EXPECT_GE(CString(ReadWholeFile(own).value()).Find("TaxRate"), 0);
}

TEST_F(LoginTest, ARefusedReloginTellsWhy)
{
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    GetLoginSetting()->UserID("test10");
    GetLoginSetting()->Password("demo");
    GetMgrQos()->ReLogin();
    world.app.PumpUntil([&] { return !world.host.notices.empty(); });
    EXPECT_EQ(world.host.notices, std::vector<CString> { "系統維護中，請於上午七時後再登入" });
    EXPECT_FALSE(IsLoggedIn());
}

TEST_F(LoginTest, TheSameLoginElsewhereEndsThisOne)
{
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    DataService::Get().Post(RWS_DifferentSession, "", 1);
    world.app.Pump();
    EXPECT_FALSE(IsLoggedIn());
    EXPECT_EQ(world.host.notices, std::vector<CString> { "帳號重複登入" });
    EXPECT_EQ(world.host.states.back(), 0);
}

TEST_F(LoginTest, PushedMessagesReachTheBoardOnceAndTheCloud)
{
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    CString message = "<Msg ID='7' Title='t'>first\nsecond</Msg>";
    CString file = FormatText(
        "<UserMsg><AppID val='%s'/><UserID val='DEMO'/><FileType val='symbollist.XML'/><LastUpdate val='1'/></UserMsg>",
        GetApplicationId());
    for (int i = 0; i < 2; ++i)
        GetMgrRw()->OnPushMessage(0, message, message.GetLength());
    GetMgrRw()->OnPushMessage(2, file, file.GetLength());
    world.app.PumpUntil([&] { return !world.host.syncedFiles.empty(); });
    EXPECT_EQ(world.host.notices, std::vector<CString> { "first\r\nsecond" });
    EXPECT_EQ(world.host.syncedFiles, std::vector { 1 });
    GetMgrRw()->OnPushMessage(2, file, file.GetLength());
    world.Stop(); // ends while the queue may still work
}

TEST_F(LoginTest, TheNetworkSettingChoosesTheWayOfTheQuotes)
{
    ASSERT_TRUE(world.Start());
    for (auto [isAutomatic, code] : { std::pair(0, ConnHttp), { 1, ConnPush } }) {
        CNetConfig config;
        config.AutoRT = isAutomatic;
        GetLoginSetting()->SetNetConfig(config);
        LogIn("demo");
        EXPECT_EQ(world.host.connStatus, code);
        ToggleLogin(1);
        world.app.Pump();
    }
}

TEST(ConnCodes, PricesAreLiveFromAConnectionUntilAnyCut)
{
    struct {
        int code;
        bool live, old; // afterwards, from either state
    } const cases[] = {
        { ConnPush, true, true },
        { ConnPolling, true, true },
        { ConnHttp, true, true },
        { ConnPushLost, false, false },
        { ConnPollingLost, false, false },
        { ConnHttpLost, false, false },
        { ConnNetworkDown, false, false },
        { ConnNetworkBroken, false, false },
        { ConnNetworkAbsent, false, false },
        { ConnServerCheck, true, false },
        { 110, true, false },
    };
    for (auto [code, live, old] : cases) {
        EXPECT_EQ(AreQuotesLiveAfter(code, true), live) << code;
        EXPECT_EQ(AreQuotesLiveAfter(code, false), old) << code;
    }
}
