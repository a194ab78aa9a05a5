#include "services/tests/World.h"

#include "libs/RwProxy/RwProxy.h"
#include "libs/qoStock/StockKey.h"
#include "libs/qoSymbol/SymbolListMgr.h"
#include "services/LoginControl.h"
#include "services/LoginDialogs.h"
#include "services/LoginSetting.h"
#include "services/MgrQos.h"
#include "services/MgrRw.h"

namespace {

// Logs in without asking anybody.
class FakeDialogs : public ILoginDialogs {
public:
    explicit FakeDialogs(World& world) : m_world(world) { }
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
    LoginTest() : dialogs(world) { world.owner->SetLoginDialogs(&dialogs); }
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
    CString file = FormatText("<UserMsg><AppID val='%s'/><UserID val='DEMO'/><FileType val='symbollist.XML'/><LastUpdate val='1'/></UserMsg>", GetApplicationId());
    for (int i = 0; i < 2; ++i)
        GetMgrRw()->OnPushMessage(0, message, message.GetLength());
    GetMgrRw()->OnPushMessage(2, file, file.GetLength());
    world.app.PumpUntil([&] { return !world.host.syncedFiles.empty(); });
    EXPECT_EQ(world.host.notices, std::vector<CString> { "first\r\nsecond" });
    EXPECT_EQ(world.host.syncedFiles, std::vector { 1 });
    GetMgrRw()->OnPushMessage(2, file, file.GetLength());
    world.Stop(); // ends while the queue may still work
}
