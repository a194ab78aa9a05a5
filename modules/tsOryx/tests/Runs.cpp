/*
 * Runs the whole service against the fixture's broker, which can be told to spoil its answers on a
 * given page. A test logs in with the settings it needs, sends orders or lists, and then compares
 * what the service says with what the broker has noted. The outcomes follow one rule: a failure is
 * reported only if the broker has no such order, a success only if it has it, and all else is
 * unclear. Two tests take the other way in, where the service only builds a packet and the caller
 * carries it.
 */
#include "modules/tsOryx/tests/Terminal.h"
#include "platform/net/tests/server.h"

using broker::FaultKind;

TEST_F(Terminal, SpeaksEveryCipher)
{
    for (std::string cipher : { "M1", "M2", "" }) {
        LogIn(cipher.empty() ? "<Encrypt>0</Encrypt>"
                             : "<Encrypt>1</Encrypt><EncryptMethod>" + cipher + "</EncryptMethod>");
        CResultSet set;
        ASSERT_EQ(SendOrder(&set), TSRUN_SUCCESS) << cipher << result.GetString();
        ASSERT_EQ(set.Records.size(), 1u);
        auto& order = dynamic_cast<CResultOrder&>(*set.Records[0]);
        EXPECT_EQ(order.OrderNo, broker.Orders().back().number) << cipher;
        // Text beyond ASCII has to survive the way there and back under each cipher.
        EXPECT_EQ(order.CID, "客戶") << cipher;
        EXPECT_EQ(set.KeyMap().size(), 1u);
        // Only an enciphered answer can have the wrong key.
        broker.SetFault({ .kind = FaultKind::WrongKey, .page = "eorder" });
        // The order may well have been taken although its answer can't be read, so the outcome is
        // unclear and not a failure.
        EXPECT_EQ(SendOrder(), cipher.empty() ? TSRUN_SUCCESS : TSRUN_UNCLEAR) << cipher;
    }
}

TEST_F(Terminal, ALineTellsTheBrokerOfNobodyButTheLoginThatItSpeaksFor)
{
    auto* line = service->OpenLine();
    line->SetSupportFlags(0xFF);
    TSApiPacket packet;
    // One line and one packet serve both logins in turn, so whatever the second run failed to
    // replace would still show the first login in the log text.
    for (auto* id : { "K200000001", "K200000002" }) {
        account.UserId = account.AccountId = id;
        line->SetSessionLists({ id }, { CString(id) + "-1" }, "");
        line->Init("<TSInitData><KeyFile>" + (folder / "keys").string() + "</KeyFile></TSInitData>");
        line->RunByApi(2, 1, { &account }, nullptr,
            { { "20260105", "0", "0", "1", "2330", "1", "0", "590", "5", "1", "", "", "0", "", "0" } }, nullptr, packet,
            result, nullptr);
    }
    EXPECT_NE(packet.BodyForLog.Find("K200000002-1"), -1) << packet.BodyForLog;
    EXPECT_EQ(packet.BodyForLog.Find("K200000001"), -1) << packet.BodyForLog;
    // A line that was opened is given back by its user.
    line->Release();
}

// The promise about money: one order at most, and never a wrong word about it.
TEST_F(Terminal, SendsAnOrderOnceWhateverBreaks)
{
    // Nearly all faults spoil the answer to an order that may already be with the broker, hence
    // unclear. Only an answer that can be read in full gives a definite word: BigHead and Endless
    // still end in success, and a clear error code in failure.
    struct {
        FaultKind kind;
        const char* value;
        int outcome;
    } cases[] = {
        { FaultKind::Slow, "1500", TSRUN_UNCLEAR },
        { FaultKind::Refuse, "", TSRUN_UNCLEAR },
        { FaultKind::Cut, "0", TSRUN_UNCLEAR },
        { FaultKind::Cut, "300", TSRUN_UNCLEAR },
        { FaultKind::Lost, "", TSRUN_UNCLEAR },
        { FaultKind::Status, "503", TSRUN_UNCLEAR },
        { FaultKind::Status, "302", TSRUN_UNCLEAR },
        { FaultKind::BadXml, "0", TSRUN_UNCLEAR },
        { FaultKind::BadXml, "1", TSRUN_UNCLEAR },
        { FaultKind::BadXml, "2", TSRUN_UNCLEAR },
        { FaultKind::WrongKey, "", TSRUN_UNCLEAR },
        { FaultKind::WrongMethod, "0", TSRUN_UNCLEAR },
        { FaultKind::BadGzip, "", TSRUN_UNCLEAR },
        { FaultKind::WrongSize, "10", TSRUN_UNCLEAR },
        { FaultKind::WrongSize, "-10", TSRUN_UNCLEAR },
        { FaultKind::Hostile, "0", TSRUN_UNCLEAR },
        { FaultKind::Hostile, "1", TSRUN_UNCLEAR },
        { FaultKind::Hostile, "2", TSRUN_UNCLEAR },
        { FaultKind::BigHead, "", TSRUN_SUCCESS },
        { FaultKind::Endless, "100000", TSRUN_SUCCESS },
        { FaultKind::Error, "E100", TSRUN_FAILURE },
    };
    LogIn("<TradeHttpTimeout>1</TradeHttpTimeout><Encrypt>1</Encrypt><EncryptMethod>M1</EncryptMethod>");
    for (auto& c : cases) {
        auto what = std::string(FaultKindText(c.kind)) + " " + c.value;
        // The broker's books grow from case to case, so each case looks at the difference only.
        auto orders = broker.Orders().size();
        auto arrivals = broker.Arrivals().size();
        broker.SetFault({ .kind = c.kind, .value = c.value, .page = "eorder" });
        CResultSet set;
        int outcome = SendOrder(&set);
        broker.ClearFaults();
        auto taken = broker.Orders().size() - orders;
        EXPECT_EQ(outcome, c.outcome) << what << result.GetString();
        EXPECT_EQ(set.IsUnclear, outcome == TSRUN_UNCLEAR) << what;
        EXPECT_EQ(set.Code == "0", outcome == TSRUN_SUCCESS) << what;
        // A second arrival would mean that the order was sent again, which could buy twice.
        EXPECT_LE(broker.Arrivals().size() - arrivals, 1u) << what;
        // If unclear, the broker may have the order or not. Otherwise the count must match
        // exactly: 1 after a success, 0 after a failure.
        EXPECT_TRUE(outcome == TSRUN_UNCLEAR || taken == (outcome == TSRUN_SUCCESS)) << what;
    }
}

TEST_F(Terminal, CallsAFailureWhatNeverLeft)
{
    LogIn();
    // The login went to the broker, but from here on the service is pointed at port 1. Without a
    // connection no order can have left, so failure is the right word here and not unclear.
    Init("", "1");
    EXPECT_EQ(SendOrder(), TSRUN_FAILURE);
    EXPECT_NE(result.Find("12029"), -1) << result.GetString();
    Server silent([](int) { });
    silent.LosePackets();
    // With a timeout of 600 for the whole request, it is the short patience for connecting that
    // ends the wait.
    Init("<TradeHttpTimeout>600</TradeHttpTimeout>", std::to_string(silent.port));
    service->SetPatience({ .connecting = 1 });
    EXPECT_EQ(SendOrder(), TSRUN_FAILURE);
    EXPECT_NE(result.Find("12002"), -1) << result.GetString();
    service->SetPatience({});
    Server proxy({ "HTTP/1.1 407 Proxy Authentication Required\r\nContent-Length: 0\r\n\r\n" });
    // The proxy must be named as the cause for plain and for encrypted addresses alike.
    for (auto* address : { "http://broker.example/", "https://broker.example/" }) {
        service->Init(
            FormatText("<TSInitData><KeyFile>%s</KeyFile><StockServerForTrade>%s</StockServerForTrade></TSInitData>",
                (folder / "keys").string(), address));
        service->SetLoginContext(FormatText("127.0.0.1:%d", proxy.port), "", "", "");
        SendOrder();
        EXPECT_TRUE(result.Find("[407]") > 0 && result.Find("代理伺服器") > 0) << result.GetString();
    }
    Init();
    // Two columns are too few for a page that reads up to index 14, so the run stops before
    // anything is sent.
    EXPECT_EQ(service->RunBatchByUrl(
                  1, OrderCommand, { &account }, nullptr, { { "too", "short" } }, nullptr, result, nullptr),
        TSRUN_FAILURE);
    EXPECT_NE(result.Find("<Result Code='8001'>"), -1);
    // No command is known for this market, which has a code of its own.
    EXPECT_EQ(service->RunBatchByUrl(7, 1, { &account }, nullptr, {}, nullptr, result, nullptr), TSRUN_FAILURE);
    EXPECT_NE(result.Find("<Result Code='8003'>"), -1);
    // Holds for all the attempts above together.
    EXPECT_TRUE(broker.Orders().empty());
}

TEST_F(Terminal, WritesTheRowsOfAList)
{
    LogIn();
    SendOrder();
    SendOrder();
    CResultSet set;
    ASSERT_EQ(
        service->RunBatchByUrl(1, ListCommand, { &account }, nullptr, { {} }, nullptr, result, &set), TSRUN_SUCCESS);
    auto newest = broker.Orders().back().number;
    // F0 is the order number by the field table, so this shows that the newer of the two orders
    // comes first.
    EXPECT_NE(result.Find("<Records><Record F0='" + newest + "' F1='"), -1) << result.GetString();
    EXPECT_NE(result.Find(" ><Detail F0='1'  /></Record><Record "), -1) << result.GetString();
    // As long as "20260105 093000": eight digits, a space and six more.
    EXPECT_EQ(set.ServerTime.GetLength(), 15);
}

TEST_F(Terminal, LetsTheCallerCarryAnOrder)
{
    LogIn("<SocketEncrypt>1</SocketEncrypt>");
    TSApiPacket packet;
    TSRows rows { { "", "0", "0", "1", "2330", "1", "0", "590", "5", "", "", "", "", "", "0" } };
    ASSERT_EQ(service->RunByApi(1, OrderCommand, { &account }, nullptr, rows, nullptr, packet, result, nullptr),
        TSRUN_SUCCESS);
    EXPECT_EQ(packet.ApiName, "eOrder");
    EXPECT_EQ(packet.Headers[1], "M1");
    // The data outgrows the body by eight: seven characters for the mark that names the cipher,
    // and one more.
    EXPECT_EQ(packet.Data.size(), packet.Body.size() + std::string("&Enc=M1").size() + 1);

    // The answer put in by hand is plain XML, so the headers that name a cipher must not stay.
    packet.Headers.clear();
    packet.Data = "<Result><Data><Row OrderNo='a0001' State='30'/></Data></Result>";
    EXPECT_EQ(service->RunByApi3(1, OrderCommand, packet, result, nullptr), TSRUN_SUCCESS);
    EXPECT_NE(result.Find("F0='a0001'"), -1);
    packet.Data = "<Result><Data/></Result>";
    EXPECT_EQ(service->RunByApi3(1, OrderCommand, packet, result, nullptr), TSRUN_UNCLEAR);
}

TEST_F(Terminal, KeepsSecretsOutOfItsLogs)
{
    LogIn("<StockPwdLevel>1</StockPwdLevel>");
    SendOrder();
    // A login reply that can't be parsed is the hard case, because the log must not give away its
    // raw text.
    broker.SetFault({ .kind = FaultKind::BadXml, .value = "0", .page = "elogin" });
    service->RunBatchByUrl(
        1, LoginCommand, { &account }, nullptr, { { "0", "", "1.0", "" } }, nullptr, result, nullptr);
    auto logs = ReadLogs();
    // These two finds show that the order was logged at all; without them the searches for secrets
    // below would pass on an empty log.
    EXPECT_NE(logs.find("eOrder.aspx?u0=" + account.AccountId.Std()), std::string::npos);
    EXPECT_NE(logs.find("u4=*&"), std::string::npos);
    EXPECT_EQ(logs.find(account.Password.Std()), std::string::npos);
    for (auto* name : { "LoginInfo", "Seed", "ChkKey", "AuthKey" }) {
        // The values come from the last login that was parsed. A missing name would yield an empty
        // text, which find meets at once in any log.
        ASSERT_GT(theLogin[name].size(), 5u) << name;
        EXPECT_EQ(logs.find(theLogin[name]), std::string::npos) << name;
    }
}
