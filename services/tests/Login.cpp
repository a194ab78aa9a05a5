#include "services/tests/World.h"

#include "libs/alerts/AlertMgr.h"
#include "libs/market/Exchanges.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/RwProxy.h"
#include "libs/quotes/StockKey.h"
#include "libs/symbols/SymbolListMgr.h"
#include "platform/file/file.h"
#include "platform/res/module.h"
#include "platform/sys/sound.h"
#include "platform/testing/modal.h"
#include "platform/testing/sound.h"
#include "services/LoginControl.h"
#include "services/LoginDialogs.h"
#include "services/LoginSetting.h"
#include "services/LoginState.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"

#include <filesystem>

namespace {

// Logs in without asking anybody.
class FakeDialogs : public ILoginDialogs {
public:
    explicit FakeDialogs(World& world)
        : m_world(world)
    {
    }
    int RunServerLogin(const CString& userId, const CString&) override
    {
        Receiver dialog;
        int answer = -1;
        dialog.onNotify = [&](UINT, int, LPARAM code) { answer = static_cast<int>(code); };
        auto* login = GetMgrQos();
        if (!login->HandleConn(userId, "demo", dialog, ""))
            return -1;
        m_world.app.PumpUntil([&] { return answer != -1; });
        if (answer == QOSR_Accepted)
            login->CompleteLogin(&dialog);
        return answer;
    }

private:
    World& m_world;
};

class LoginTest : public testing::Test {
protected:
    LoginTest()
        : dialogs(world)
    {
        world.owner->SetLoginDialogs(&dialogs);
    }
    void LogIn(const char* user)
    {
        GetLoginSetting()->UserID(user);
        ToggleLogin(0);
        world.app.Pump();
    }
    World world;
    FakeDialogs dialogs;
};

}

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
    CStockKey* key = nullptr;
    ASSERT_TRUE(world.hub->CreateStockKey("2330.TW", &key));
    std::unique_ptr<CStockKey> keyOwner(key);
    key->UpdateQuote();
    DataService::Get().Market().Advance(60'000);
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
    } cases[] = { { "2330.TW", "d20" }, { "TSE.TW", "d20" }, { "FITX*1.TF", "c" }, { "0700.HK", "e" } };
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
    for (auto& c : cases)
        EXPECT_EQ(rightOf(c.id), "") << c.id;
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
        if (result != QOSR_Maintenance && result != QOSR_OldVersion)
            text.LoadString(GetLoginResultText(result, mayRetry));
        EXPECT_TRUE(!text.IsEmpty() && texts.insert(text).second) << result;
    }
}

TEST_F(LoginTest, ADamagedFileOfAccountsLetsNobodyIn)
{
    ASSERT_TRUE(WriteWholeFile(GetProgramFolder() + "/demo.xml", "<Accounts Default='demo'><Account ID='demo' "));
    ASSERT_TRUE(world.Start());
    EXPECT_EQ(dialogs.RunServerLogin("demo", ""), QOSR_Maintenance);
    EXPECT_GE(GetMgrQos()->GetMaintenanceNotice().Find("demo.xml"), 0);
    DeleteFile(GetProgramFolder() + "/demo.xml");
    CreateFolder(GetProgramFolder() + "/demo.xml");
    EXPECT_EQ(dialogs.RunServerLogin("demo", ""), QOSR_Maintenance);
    EXPECT_FALSE(IsLoggedIn());
}

TEST_F(LoginTest, AnAlertSetInItsDialogSoundsOnce)
{
    constexpr int SymbolEdit = 1121, ValueEdit = 1122, Add = 1101;
    constexpr UINT AlertSound = 825;
    SoundSink sink;
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    auto* alerts = GetMgrAlert();
    auto trade = [&] {
        DataService::Get().Market().Advance(60'000);
        world.app.PumpUntil([] { return RwGetNotifyCount() == 0; });
    };
    ModalUser user;
    user.OnNext([&](CWnd& dialog) {
        dialog.SetDlgItemText(SymbolEdit, "2330");
        dialog.SetDlgItemText(ValueEdit, "500");
        dialog.SendMessage(WM_COMMAND, Add);
        dialog.SetDlgItemText(ValueEdit, "５,000"); // OK asks about it
        user.AnswerNext(IDYES);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    ASSERT_TRUE(CQoAlertMgr::SetupAlert({}, alerts, {}, world.host.GetWnd()));
    // It is met while the dialog is open again, whose copy must not arm it anew.
    user.OnNext([&](CWnd& dialog) {
        trade();
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    ASSERT_TRUE(CQoAlertMgr::SetupAlert({}, alerts, {}, world.host.GetWnd()));
    trade();

    auto hits = alerts->getAlertMgr()->GetTodaysHits();
    ASSERT_EQ(hits.size(), 1u);
    EXPECT_EQ(hits[0]->message, "成交 ≥ 500");
    EXPECT_GT(hits[0]->price, 500);
    EXPECT_LT(hits[0]->price, 5000);
    auto wave = AfxFindResourceHandle(ResourceKind::Wave, AlertSound)->FindResource(ResourceKind::Wave, AlertSound);
    auto samples = ReadWave({ reinterpret_cast<const std::uint8_t*>(wave.data()), wave.size() }).data.size();
    EXPECT_TRUE(world.app.PumpUntil([&] { return sink.GetHeardBytes() == samples; }));
    alerts->AlertParamUpdate();
    auto& stored = alerts->AlertMap().at("2330.TW").conditions;
    EXPECT_TRUE(!stored.at(0).active && stored.at(1).active);
}

// One notification stands for ten minutes of trades. The line breaks at noon, and a night goes by.
TEST_F(LoginTest, AlertsHitWhatTheTradesOfTwoDaysTouched)
{
    ASSERT_TRUE(world.Start());
    LogIn("demo");
    auto& market = DataService::Get().Market();
    auto* alerts = GetMgrAlert();
    std::vector<AlertHit> hits;
    alerts->getAlertMgr()->SetHitListener([&](AlertHit hit) { hits.push_back(std::move(hit)); });

    constexpr const char* Symbol = "2330.TW";
    auto& conditions = alerts->AlertMap()[Symbol].conditions;
    CStockKey key;
    ASSERT_TRUE(key.Setup(Symbol) && key.UpdateQuote());
    CString text;
    auto price = key.GetDoubleTickField(market::SetTrades, key.UpdateTick(market::SetTrades) - 1, market::FieldPrice);
    for (int step = -40; step <= 40; ++step)
        conditions.push_back({ .priceText = FormatText("%g", price + step) });
    for (int volume = 10; volume <= 5000; volume = volume * 3 / 2)
        conditions.push_back(
            { .field = market::FieldLastVolume, .kind = AlertAtLeast, .priceText = FormatText("%d", volume) });
    auto watched = conditions;
    alerts->GetNewStockKey();

    struct Trade {
        int time; // as a hit tells it
        double price, volume;
    };
    std::vector<Trade> trades;
    auto readTrades = [&](int first) {
        for (int trade = first; trade < key.UpdateTick(market::SetTrades); ++trade) {
            auto seconds = key.GetTickField(market::SetTrades, trade, market::FieldTime);
            trades.push_back({ seconds / 3600 * 10000 + seconds / 60 % 60 * 100 + seconds % 60,
                key.GetDoubleTickField(market::SetTrades, trade, market::FieldPrice),
                static_cast<double>(key.GetTickField(market::SetTrades, trade, market::FieldLastVolume)) });
        }
    };
    auto trade = [&](int steps) {
        for (int step = 0; step < steps; ++step) {
            market.Advance(10 * 60'000);
            world.app.PumpUntil([] { return RwGetNotifyCount() == 0; });
        }
    };
    auto firstTrade = key.UpdateTick(market::SetTrades);
    trade(12);
    market.Reconnect();
    trade(10);
    readTrades(firstTrade);
    market.NextDay();
    trade(12);
    readTrades(0);

    std::multiset<std::string> expected, found;
    for (auto& condition : watched) {
        auto limit = std::atof(condition.priceText);
        double last = price;
        for (auto [time, tradePrice, volume] : trades) {
            auto hasPassed = (last <= limit && limit <= tradePrice) || (tradePrice <= limit && limit <= last);
            auto isMet = condition.kind == AlertAtLeast ? volume >= limit : hasPassed;
            last = tradePrice;
            if (isMet) {
                expected.insert(FormatText("%s at %g, %06d", condition.Describe(), tradePrice, time));
                break;
            }
        }
    }
    for (auto& hit : hits)
        found.insert(FormatText("%s at %g, %06d", hit->message, hit->price, hit->time));
    EXPECT_GT(expected.size(), 10u);
    EXPECT_LT(expected.size(), watched.size());
    std::vector<std::string> missed, unfounded;
    std::ranges::set_difference(expected, found, std::back_inserter(missed));
    std::ranges::set_difference(found, expected, std::back_inserter(unfounded)); // or told twice
    EXPECT_EQ(missed, std::vector<std::string>());
    EXPECT_EQ(unfounded, std::vector<std::string>());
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
