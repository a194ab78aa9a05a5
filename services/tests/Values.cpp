/*
 * Checks rules about values with tables of cases and with settings that are written and read back:
 * price ticks, login data, the server file, alert records, alert conditions and the times of
 * history jobs. The first three tests create a World before anything else, because it turns the
 * registry and the program folder to a temporary place. The other tests work on their arguments
 * alone.
 */
#include "services/tests/World.h"

#include "libs/alerts/AlertMgr.h"
#include "platform/file/file.h"
#include "platform/sec/cipher.h"
#include "platform/text/time.h"
#include "services/HistSchedule.h"
#include "services/LoginInfo.h"
#include "services/LoginSetting.h"
#include "services/push/PushMsgData.h"
#include "services/SpreadRuleTable.h"

TEST(CSpreadRuleTable, TakesTheBandOfThePriceWhateverItsDecimals)
{
    World world;
    constexpr int16_t Stocks = 1, IndexFutures = 4, Unknown = 99;
    // Prices are whole numbers with implied decimals, and ticks use the same scale: 1000 with 2
    // decimals is 10.00, and its tick of 5 is 0.05. At 100 with 1 decimal the price is also 10.0,
    // but 0.05 does not fit one decimal, so the tick is 1 and two decimals are shown. The price of
    // two billion would overflow 32 bits if it were scaled up. An unknown rule gives a tick of 1
    // and leaves the decimals alone.
    struct {
        int16_t rule;
        int price, decimals, tick, shown;
    } cases[] = {
        { IndexFutures, 1, 2, 100, 0 },
        { Stocks, 999, 2, 1, 2 },
        { Stocks, 1000, 2, 5, 2 },
        { Stocks, 9995, 3, 10, 2 },
        { Stocks, 500, 1, 1, 1 },
        { Stocks, 100, 1, 1, 2 },
        { Stocks, 2000000000, 0, 5, 0 },
        { Unknown, 5000, 3, 1, 3 },
    };
    auto& table = CSpreadRuleTable::GetInstance();
    for (auto& c : cases) {
        EXPECT_EQ(table.GetTick(c.price, c.decimals, c.rule), c.tick) << c.price << " with " << c.decimals;
        EXPECT_EQ(table.GetShownDecimals(c.price, c.decimals, c.rule), c.shown) << c.price << " with " << c.decimals;
    }
}

TEST(CLoginSetting, KeepsTheLoginAndItsSecretsApart)
{
    World world;
    auto& setting = *world.owner->LoginSetting();
    // True reads the stored values and false writes them.
    setting.LoadSave(true);
    EXPECT_EQ(setting.GetActReportWarn(), 3);
    setting.UserID("demo");
    // An empty id does not replace the one that is set: demo is what is read back below.
    setting.UserID("");
    setting.Password("secret");
    setting.Trade.TradePID = "A123456789";
    setting.Trade.TradePWD = "trade";
    // With both flags off, neither the trade id nor its password may come back from the registry.
    setting.Trade.TradeRemAcc = setting.Trade.TradeRemPID = 0;
    CNetConfig net;
    net.AutoRT = 0;
    net.NonAutoRTOption = 1;
    net.ProxyPort = 8080;
    setting.SetNetConfig(net);
    setting.LoadSave(false);
    EXPECT_EQ(world.registry.Load("Settings", "Password", ""), ""); // only an automatic login needs it
    setting.AutoPro = AutoLoginOn;
    setting.LoadSave(false);
    net.LoadSave(false);
    // The stored value must not contain the password itself, nor be its mere Base64 form, which
    // anyone could decode.
    EXPECT_EQ(world.registry.Load("Settings", "Password", "").Find("secret"), -1);
    EXPECT_NE(world.registry.Load("Settings", "Password", ""), EncodeBase64("secret").c_str());

    CLoginSetting read;
    read.LoadSave(true);
    EXPECT_EQ(read.UserID(), "demo");
    EXPECT_EQ(read.Password(), "secret");
    EXPECT_EQ(read.Trade.TradePID, "");
    EXPECT_EQ(read.Trade.TradePWD, ""); // nobody asked to have it kept
    // The choice made through NonAutoRTOption comes back as ManualRT of the login, while the net
    // settings read 0 for it.
    EXPECT_EQ(read.ManualRT, 1);
    EXPECT_EQ(read.GetNetConfig().ProxyPort, 8080);
    EXPECT_EQ(read.GetNetConfig().NonAutoRTOption, 0);

    // An earlier version had one trade login for all who sign in to the quotes.
    TradeLoginSetting former;
    former.TradeMethod = LoginByPersonId;
    former.TradePID = "A123456789";
    former.TradePIDPWD = "trade";
    former.TradeKeepPass = 1;
    former.LoadSave(false);
    CLoginSetting next;
    next.LoadSave(true);
    // The order matters: demo is offered the former password, another user is not, and the switch
    // to that user must not lose it for demo.
    for (auto [user, offered] : { std::pair("demo", "trade"), { "another", "" }, { "demo", "trade" } }) {
        next.UserID(user);
        next.RecallTrade();
        EXPECT_EQ(next.TradePassword(), offered) << user;
    }

    // An earlier version kept passwords in plain Base64, and a broken value means the automatic mode.
    world.registry.Save("Settings", "Password", EncodeBase64("older").c_str());
    world.registry.Save("Settings", "AutoRT", EncodeBase64("abc").c_str());
    // This id is read without its blanks and takes the place of the demo saved earlier.
    world.registry.Save("Qos", "UserAuto", " u1 ");
    CLoginSetting again;
    again.LoadSave(true);
    EXPECT_EQ(again.Password(), "older");
    EXPECT_EQ(again.GetNetConfig().AutoRT, 1);
    EXPECT_EQ(again.UserID(), "u1");
    EXPECT_EQ(again.AutoPro, 2);
}

TEST(CLoginInfo, WritesItsFileOnceAndReadsWhatIsComplete)
{
    World world;
    CLoginInfo servers;
    servers.SetFolder(GetProgramFolder());
    CRegKey installed;
    ASSERT_TRUE(installed.Create(HKEY_LOCAL_MACHINE, GetApplicationKeyPath() + "\\Qos"));
    ASSERT_TRUE(installed.SetString("Primary", "10.0.0.1/svc"));
    // In the first round there is no Qos.cfg yet and the server comes from the registry, with
    // address and path split at the slash. The second round must give that one server again and
    // not add another.
    for (int start : { 1, 2 }) {
        ASSERT_TRUE(servers.Load());
        ASSERT_EQ(servers.GetServers().size(), 1u) << start;
        EXPECT_STREQ(servers.GetServers()[0].IP, "10.0.0.1") << start;
    }
    // Without the file, Load does not return to the registry value. It comes up with two other
    // servers and writes them to a new file, whose exact text is compared below.
    DeleteFile(GetProgramFolder() + "/Qos.cfg");
    ASSERT_TRUE(servers.Load());
    ASSERT_EQ(servers.GetServers().size(), 2u);
    EXPECT_EQ(servers.GetServers()[1].Backup, 1);
    EXPECT_EQ(ReadWholeFile(GetProgramFolder() + "/Qos.cfg"),
        "<?xml version='1.0' encoding='big5' ?>\r\n<Config>\r\n<Server EnableHostSel='0' EnableSSL='1' >\r\n"
        "<Qos Name='' IP='127.0.0.1:4001' Path='qossvr' Backup='0' />\r\n"
        "<Qos Name='' IP='127.0.0.1:4002' Path='qossvr' Backup='1' />\r\n</Server>\r\n</Config>");
    CFile file(GetProgramFolder() + "/Qos.cfg", CFile::modeCreate | CFile::modeWrite);
    // The second entry has no Path and is left out. The first is taken although its tag is not
    // Qos, and its Backup of 1x is read as 1.
    CString text = "<Config><Server EnableHostSel='1'><A IP='h' Path='p' Backup='1x'/><A IP='h'/></Server></Config>";
    file.Write(text.GetString(), static_cast<UINT>(text.GetLength()));
    file.Close();
    ASSERT_TRUE(servers.Load());
    ASSERT_EQ(servers.GetServers().size(), 1u);
    EXPECT_EQ(servers.GetServers()[0].Backup, 1);
    EXPECT_EQ(servers.EnableHostSel, 1);
}

TEST(ReadAlertTriggerRecord, KeepsInitialValuesForWhatIsMissing)
{
    // Price is a string where a number is expected, so it keeps its initial value, just as the
    // missing ws does. TriggerTime_ms holds a date and milliseconds: 7-5999 gives date 7 and
    // second 5.
    auto hit = ReadAlertTriggerRecord(
        R"({"Symbol":"2330.TW","Price":"12","Vol":3,"TriggerTime_ms":"7-5999","Time":"noon"})");
    EXPECT_EQ(hit->symbol, "2330.TW");
    EXPECT_EQ(hit->price, -2147483648.0);
    EXPECT_EQ(hit->vol, 3);
    EXPECT_EQ(hit->triggerDate, 7);
    EXPECT_EQ(hit->triggerTime, 5);
    EXPECT_EQ(hit->time, 0);
    EXPECT_EQ(hit->ws, INT_MIN);
    EXPECT_EQ(ReadAlertTriggerRecord("no json")->price, 0);
    // Deep nesting must be refused like any other unreadable text and not use up the stack. The
    // result is still a record, with a price of 0.
    EXPECT_EQ(ReadAlertTriggerRecord(std::string(100'000, '['))->price, 0);
    auto message = ReadPushMsg("<XSMsg Type='3'/>");
    ASSERT_TRUE(std::holds_alternative<StrategyStoreData>(message));
    EXPECT_EQ(std::get<StrategyStoreData>(message).hit, nullptr);
}

TEST(IsAlertMet, ComparesWithTheLastValue)
{
    constexpr double None = market::NoNumber;
    // AlertAtLeast looks at the new value alone. AlertReaches needs a last value and a move onto
    // or across 10: 9 to 11 and 11 to 10 count, 11 to 12 does not, and neither does 10 to 11. A
    // missing new value meets nothing.
    struct {
        int kind;
        double last, value;
        bool isMet;
    } cases[] = {
        { AlertAtLeast, None, 10, true },
        { AlertAtLeast, None, 9.9, false },
        { AlertAtMost, None, 9.9, true },
        { AlertReaches, None, 11, false },
        { AlertReaches, 9, 11, true },
        { AlertReaches, 11, 9, true },
        { AlertReaches, 11, 12, false },
        { AlertReaches, 11, 10, true },
        { AlertReaches, 10, 11, false }, // away from it
        { AlertAtMost, None, None, false },
    };
    for (auto& c : cases)
        EXPECT_EQ(IsAlertMet({ .kind = c.kind, .priceText = "10" }, c.last, c.value), c.isMet)
            << c.kind << " at " << c.value;
}

TEST(NextRun, MakesUpForWhatWasMissedToday)
{
    auto at = [](int day, int hour) { return static_cast<long long>(CTime(2024, 3, day, hour, 0, 0).GetTime()); };
    HistJob job { HistJob::DayBars, "TW", 1400, "12345", 5 }; // 2024-03-08 is a Friday
    // A run missed earlier today gives a time already past, 14:00 on Friday at 20:00, so it is due
    // at once. After a run on Friday evening, Monday the 11th is next. On Saturday the run missed
    // on Friday is not made up.
    struct {
        long long last, now, next;
    } cases[] = {
        { 0, at(8, 9), at(8, 14) },
        { at(7, 14), at(8, 20), at(8, 14) },
        { at(8, 20), at(8, 21), at(11, 14) },
        { 0, at(9, 20), at(11, 14) },
    };
    for (auto& c : cases)
        EXPECT_EQ(NextRun(job, c.last, c.now), c.next);
    job.weekdays.Empty();
    // Without weekdays there is no next run, which is told by 0.
    EXPECT_EQ(NextRun(job, 0, at(8, 9)), 0);
}
