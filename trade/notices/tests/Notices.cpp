/*
 * Sends broker reports through conversion, wording, popup cards and the message centre, and checks
 * what the user gets to see. Texts built by Tagged go in through Hear, as the report channel would
 * deliver them, or are converted first and added straight to the popup or the centre. Checks then
 * read the drawn text, the card count or the rows of the centre. Much of this happens by message
 * or timer, so tests pump messages before they look. Services and frame managers that a test
 * registers are its own locals and must be unregistered before it ends.
 */
#include "demo/testing/TestDealing.h"
#include "platform/base/clock.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/testing/modal.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/hand.h"
#include "services/accounts/TradeSvcAccount.h"
#include "services/QocMgr.h"
#include "shell/tests/PlainFrames.h"
#include "shell/TradePlaces.h"
#include "trade/notices/ActReportSettings.h"
#include "trade/notices/ActReportWnd.h"
#include "trade/notices/FillSum.h"
#include "trade/notices/ReportConversion.h"
#include "util/Services.h"

#include <gtest/gtest.h>

namespace {

// "1=5 9=2330" as the report channel writes it.
std::string Tagged(int type, std::string body)
{
    // 0x06 parts a tag from its value and 0x07 one field from the next, so no value in a body may
    // contain a blank or an equals sign.
    std::ranges::replace(body, '=', '\x06');
    std::ranges::replace(body, ' ', '\x07');
    // The head carries tags 1 and 5, the latter with the report type, and ends with 0x05. The body
    // follows, led by the same tag 4 in every text.
    return FormatText("1\x06%d\x07%d\x06%d\x05%s", 2, 5, type, "4\x06W0001\x07" + body);
}

// Builds a record from fields given by offset and fills the gaps with blanks. It ends with the
// furthest field: 14 characters at 22 make a record of 36.
std::string Fixed(std::initializer_list<std::pair<std::size_t, std::string>> fields)
{
    std::string record;
    for (auto& [at, text] : fields) {
        record.resize(std::max(record.size(), at + text.size()), ' ');
        record.replace(at, text.size(), text);
    }
    return record;
}

struct Notices : testing::Test, TestQuotes {
    Notices()
    {
        owner.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        window.Create(&owner);
        // The key is the account to which heard reports belong. Tests with two clients change it
        // before they call Hear.
        channel.key = TestTrading::StockAccount;
    }
    ~Notices() override { owner.DestroyWindow(); }

    void Hear(const std::string& text)
    {
        channel.latest = text;
        window.OnTradeDataUpdate(TradeMsgTaggedReport, &channel);
        // Pumped so that whatever the report has posted is done before the test looks.
        app.Pump();
    }

    std::string Describe(std::optional<COrder> report)
    {
        if (!report)
            return "none";
        // value() throws for a report without wording, so a "none" in the tables means that the
        // conversion itself gave no order.
        auto content = GetReportContent(*report).value();
        return content.title.Std() + "|" + content.detail.Std();
    }

    TestDealing trading;
    // Looked up through DealMgr(), so it has to stand after trading, whose constructor runs first.
    const CActReportConfig* config = GetActReportConfig(DealMgr()->GetActServiceTSID());
    CWnd owner;
    CMsgSymbol channel;
    CActReportWnd window;
    TestUser user { app };
    ModalUser modal;
};

}

TEST_F(Notices, TaggedReportsAreToldInTheUnitsOfTheirMarket)
{
    // At home an order counts in lots and a fill in shares: 22=2 and 22=2000 are both told as 2張,
    // while 5=7 makes 22=50 mean 50 shares. A change from 23=8 to 22=5 took away 3. A spread is
    // told by the difference of its legs, 103.5 - 100 = 3.5 or 115 - 75 = 40.
    struct {
        int type;
        // Overseas changes carry 22 as ordered, 24 before the change and 26 after it. With 10, 9.5
        // and 2.5 this change took 9.5 - 2.5 = 7, and 10 - 2.5 = 7.5 are cancelled in all. In a
        // fill 24 is what it brought, 25 the total filled and 26 what is still in force, so 26=9.5
        // of 10 means 0.5 cancelled.
        const char *body, *told;
    } cases[] = {
        { 3, "1=1 8=B 9=2330 18=0580.50 22=2 13=R 7=L", "委託成功|現股 買進 ROD 晶圓代工(2330) 2張 580.5元" },
        { 3, "1=1 8=S 9=2330 22=50 5=7 7=M", "委託成功|盤中零股 賣出 晶圓代工(2330) 50股 市價" },
        { 3, "1=3 8=B 9=2330 22=5 23=8 6=5", "改量成功|融資 買進 晶圓代工(2330) 取消 3張, 剩餘 5張" },
        { 3, "1=5 8=B 9=2330 18=580 22=2000 33=1", "成交|現股 買進 晶圓代工(2330) 2張 580元" },
        { 3, "1=41 8=B 9=2330 22=1", "刪單失敗|現股 買進 晶圓代工(2330)" },
        { 3, "1=1 8=B 9=2330 22=1 35=1", "none" },
        { 5, "1=1 8=B 9=2330 22=1", "none" },
        { 6, "1=4 8=2 9=X1 22=1500", "委託已取消|興櫃 賣出 X1 取消 1,500股" },
        { 4, "1=1 12=F 10=X1 15=S 14=1 7=O 22=3", "委託成功|賣出 平倉 X1 3口 範圍市價" },
        { 4, "1=5 12=F 10=X1 11=X2 15=S 16=B 8=B 19=100 20=103.5 22=1",
            "成交|期貨複式 買進 自動 賣出 X1 / 買進 X2 1口 3.5點" },
        { 4, "1=5 12=O 10=X1 11=X2 15=B 16=S 8=B 19=115 20=75 22=1",
            "成交|選擇權複式 買進 自動 買進 X1 / 賣出 X2 1口 40點" },
        { 2, "1=3 8=B 9=X1 18=9.5 22=10 24=10 25=2 26=2.5 42=USD",
            "改量成功|買進 X1\n原委託 10股, 9.5 美元   已取消 7.5股, 已成交 2股\n取消股數 7.5股 成功" },
        { 2, "1=3 8=B 9=X1 18=9.5 22=10 24=9.5 25=2 26=2.5 42=USD",
            "改量成功|買進 X1\n原委託 10股, 9.5 美元   已取消 7.5股, 已成交 2股\n取消股數 7股 成功" },
        { 2, "1=4 8=B 9=X1 18=9.5 22=600 24=200 25=0 26=0 42=USD",
            "委託已取消|買進 X1\n原委託 600股, 9.5 美元   已取消 600股, 已成交 0股\n委託單刪除成功" },
        { 2, "1=5 8=B 9=X1 18=9.25 21=9.5 22=10 24=2 25=6 26=9.5 42=USD 60=F1",
            "成交|買進 X1\n原委託 10股, 9.5 美元   已取消 0.5股, 已成交 6股\n本次成交　2股, 成交價 9.25 美元" },
        { 2, "1=5 8=B 9=X1 18=9.25 21=9.5 22=10 24=2 25=6 26=10 42=USD 60=F1",
            "成交|買進 X1\n原委託 10股, 9.5 美元   已取消 0股, 已成交 6股\n本次成交　2股, 成交價 9.25 美元" },
        { 3, "1=1 8=B 9=2330 18=580 22=-5", "none" },
        { 3, "1=1 8=B 9=2330 18=nan 22=5", "none" },
        { 3, "1=1 8=B 9=2330 18=580 22=99999999999", "none" },
        { 3, "1=5 8=B 9=2330 18=580 22=0 60=F1", "none" },
    };
    // The last rows must yield no order: a negative quantity, a price that is not a number, a
    // quantity of eleven digits and a fill of nothing.
    for (auto& c : cases)
        EXPECT_EQ(Describe(ConvertTaggedReport(Tagged(c.type, c.body), config)), c.told) << c.body;
}

TEST_F(Notices, ARefusedCancellationIsToldAlikeWhereverTheOrderWasMade)
{
    // Built by hand, so that CID is all that differs between the two rounds.
    COrder order;
    order.market = GX_DEAL_OVERSEAS;
    order.side = GX_BS_BUY;
    order.symbol = "X1";
    order.SetQty(600);
    order.m_dwOFT = OFT_CANCEL | OFT_FAILED;
    for (auto* ownId : { "C1", "" }) { // none: by telephone
        order.CID = ownId;
        EXPECT_EQ(Describe(order), "刪單失敗|買進 X1 取消: 600股") << ownId;
    }
}

TEST_F(Notices, FixedReportsAreReadByPositionAndNeverPastTheirEnd)
{
    // The quantity of 2 lots becomes 2000 shares, and the price has two implied decimals: 00004321
    // is 43.21.
    auto stock = Fixed({ { 0, "0305" }, { 22, "2330  00004321" }, { 37, "S00000002" }, { 54, "20260105100000" } });
    EXPECT_EQ(ConvertFixedReport(stock, config)->filledQty, 2000);
    EXPECT_EQ(ConvertFixedReport(stock, config)->price, 43.21);
    // The wide price at 180 has four implied decimals: 43215000 is 4321.5.
    auto futures = Fixed({ { 0, "04F01" }, { 28, "X1" }, { 78, "20260105100000" }, { 180, "000043215000" } });
    EXPECT_EQ(ConvertFixedReport(futures, config)->price, 4321.5);
    // If the wide price is blank or zero, the narrow one at 39 counts. It has three implied
    // decimals, so 4321500 is again 4321.5.
    for (auto* noWidePrice : { "            ", "000000000000" }) {
        futures.replace(180, 12, noWidePrice);
        futures.replace(39, 10, "0004321500");
        EXPECT_EQ(ConvertFixedReport(futures, config)->price, 4321.5);
    }
    // Six implied decimals here.
    auto overseas = Fixed({ { 0, "01" }, { 38, "20260105100000" }, { 63, "0000987654321" } });
    EXPECT_EQ(ConvertFixedReport(overseas, config)->price, 987.654321);
    // One record breaks off before its time at 54, one is 500 characters too long, and one has a
    // month 13.
    for (auto& bad : { stock.substr(0, 40), stock + std::string(500, ' '), Fixed({ { 0, "03" }, { 54, "20261305" } }) })
        EXPECT_FALSE(ConvertFixedReport(bad, config));
}

TEST_F(Notices, CardsComeForReportsButNotForPreOrdersAndFillsOfAnOrderShareOne)
{
    // The first report is a pre-order and gets no card. The order a1, its two fills together and
    // the fill of a2 make three.
    for (auto* body : { "1=9 8=B 9=2330 22=1", "1=1 8=B 9=2330 22=5 37=a1", "1=5 8=B 9=2330 18=580 22=2000 33=1 37=a1",
             "1=5 8=S 9=2317 18=175 22=1000 33=1 37=a2", "1=5 8=B 9=2330 18=581 22=1000 33=1 37=a1" })
        Hear(Tagged(3, body));
    auto& popup = window.GetPopup();
    EXPECT_EQ(popup.CountCards(), 3u);
    // The shared card tells the weighted mean: (2000 × 580 + 1000 × 581) / 3000 = 580.33.
    EXPECT_TRUE(ShowsText(popup, "現股 買進 晶圓代工(2330) 3張 580.33元（均價）"));

    for (auto* body : { "1=1 8=B 9=2330 22=1 37=a3", "1=41 8=B 9=2330 22=1 37=a4" })
        Hear(Tagged(3, body));
    // Of the five cards three are shown, and the averaged one is among the two that wait.
    EXPECT_TRUE(ShowsText(popup, "還有 2 則"));
    EXPECT_FALSE(ShowsText(popup, "580.33"));
    CRect place;
    popup.GetWindowRect(place);
    SetCursorPos(place.left + 10, place.top + 10);
    Hear(Tagged(3, "1=1 8=S 9=2317 22=7 37=a5")); // nothing moves under the mouse
    EXPECT_FALSE(ShowsText(popup, "還有 3 則"));
    user.Click(popup, popup.FindItem(CActPopupControl::CloseItem)->GetRect().CenterPoint());
    // The report that came under the mouse is held though the popup did not change for it, so
    // closing one of six leaves five.
    EXPECT_EQ(popup.CountCards(), 5u);
    EXPECT_FALSE(ShowsText(popup, "刪單失敗")); // which was on top
    user.Click(popup, popup.FindItem(CActPopupControl::CloseAllItem)->GetRect().CenterPoint());
    EXPECT_FALSE(popup.m_hWnd);
}

TEST_F(Notices, WithOrderNoticesOffOnlyWhatTheUserDoesNotExpectIsTold)
{
    CQocMgr services; // they hold the settings
    Services().Set(&services);
    ActReportSettings { .showsOrders = false, .pulsesTray = false, .rings = false }.Save();
    auto& popup = window.GetPopup();
    struct {
        const char* body;
        bool isTold;
    } cases[] = { { "1=1 8=S 9=2330 22=5 13=I 37=a1", false }, { "1=4 8=S 9=2330 22=5 13=R 37=a2", false },
        { "1=4 8=S 9=2330 22=0 13=I 37=a3", false }, { "1=4 8=S 9=2330 22=3 13=I 37=a4", true },
        { "1=4 8=S 9=2330 22=5 13=F 37=a5", true }, { "1=41 8=S 9=2330 22=5 13=R 37=a6", true } };
    for (auto& c : cases) {
        auto before = popup.CountCards();
        Hear(Tagged(3, c.body));
        EXPECT_EQ(popup.CountCards() > before, c.isTold) << c.body;
    }
    // services is a local, so the registration must go before it does.
    Services().Set(static_cast<CQocMgr*>(nullptr));
}

TEST_F(Notices, AFailureStandsOnTopUntilItWasSeen)
{
    auto& popup = window.GetPopup();
    auto add = [&](const char* body) { popup.Add(&owner, ConvertTaggedReport(Tagged(3, body), config).value(), 1); };
    // The clock stands still, so no card runs out before the test moves it.
    HoldClock(GetWallTime());
    SetCursorPos(0, 0);
    // The failure comes first, and three later orders would fill all three places, yet it stays in
    // sight.
    for (auto* body : { "1=11 8=S 9=2330 22=5", "1=1 8=B 9=2330 22=1", "1=1 8=B 9=2330 22=2", "1=1 8=B 9=2330 22=3" })
        add(body);
    EXPECT_TRUE(ShowsText(popup, "委託失敗"));

    CRect place;
    popup.GetWindowRect(place);
    SetCursorPos(place.left + 10, place.top + 10); // nothing moves under the mouse
    add("1=11 8=S 9=2317 22=5");
    user.Click(popup, popup.FindItem(CActPopupControl::CloseAllItem)->GetRect().CenterPoint());
    // Closing all spares the failure that came while the pointer lay on the popup, since it had
    // not been shown yet. The four others go.
    ASSERT_EQ(popup.CountCards(), 1u);
    EXPECT_TRUE(ShowsText(popup, "委託失敗"));

    SetCursorPos(0, 0);
    add("1=1 8=B 9=2330 22=4");
    // Enough time for the new order's card to run out, while the failure stays.
    MoveClock(2'000'000);
    EXPECT_TRUE(app.PumpUntil([&] { return popup.CountCards() == 1; }, 60'000));
    EXPECT_TRUE(ShowsText(popup, "委託失敗"));

    // Ten failures are more than there are places. The pointer is elsewhere this time, so the
    // waiting ones are known to the popup and go with the rest.
    for (int more = 0; more < 9; ++more)
        add("1=11 8=S 9=2330 22=5");
    user.Click(popup, popup.FindItem(CActPopupControl::CloseAllItem)->GetRect().CenterPoint());
    EXPECT_EQ(popup.CountCards(), 0u) << "also of those that have no room";
    ReleaseClock();
}

TEST_F(Notices, FailuresLeaveTheNewestFillAPlace)
{
    auto& popup = window.GetPopup();
    auto add = [&](const char* body) { popup.Add(&owner, ConvertTaggedReport(Tagged(3, body), config).value(), 0); };
    for (int failures = 0; failures < 120; ++failures) // more than are kept
        add("1=11 8=S 9=2330 22=5");
    add("1=5 8=B 9=2317 18=175 22=6000 33=1 37=a1");
    // A failure that comes after the fill must not push it out either.
    add("1=11 8=S 9=2330 22=5");
    EXPECT_TRUE(ShowsText(popup, "現股 買進 電子代工(2317) 6張 175元"));
    add("1=5 8=B 9=2317 18=175 22=7000 33=1 37=a2");
    EXPECT_TRUE(ShowsText(popup, "委託失敗"));
    EXPECT_TRUE(ShowsText(popup, "現股 買進 電子代工(2317) 7張 175元"));
    // The three shown and 96 more make 99 held, although 123 were added.
    EXPECT_TRUE(ShowsText(popup, "還有 96 則"));
}

TEST_F(Notices, AFurtherFillOfAnOrderKeepsNobodyFromItsCard)
{
    auto& popup = window.GetPopup();
    HoldClock(GetWallTime());
    user.isHurried = true;
    // The pointer first leaves the popup, so that it may rearrange itself. With the clock held, no
    // time passes between the report and the click.
    auto closeAfter = [&](const char* body) {
        SetCursorPos(0, 0);
        Hear(Tagged(3, body));
        user.Click(popup, popup.FindItem(CActPopupControl::CloseItem)->GetRect().CenterPoint());
        return popup.CountCards();
    };
    Hear(Tagged(3, "1=5 8=S 9=2317 18=175 22=1000 33=1 37=a2"));
    // The card of a1 has only just appeared, so a click at this moment was meant for what was
    // there before and closes nothing.
    EXPECT_EQ(closeAfter("1=5 8=B 9=2330 18=580 22=1000 33=1 37=a1"), 2u) << "the other one was there";
    MoveClock(HandDelay);
    // This fill only changes a card that has stood for HandDelay, so the click counts and one of
    // the two cards goes.
    EXPECT_EQ(closeAfter("1=5 8=B 9=2330 18=580 22=2000 33=1 37=a1"), 1u);
    ReleaseClock();
}

TEST(FillSum, NumbersBeginAnewWithEachTradingDay)
{
    auto fill = [](int day, int hour) {
        COrder report;
        // Kind and number are the same in all of these, so only the time can tell two orders
        // apart.
        std::tie(report.m_dwOFT, report.orderNo, report.orderTime)
            = std::tuple(OFT_FILL, "a0001", CTime(2026, 1, day, hour, 0, 0));
        return report;
    };
    EXPECT_TRUE(IsFillOfSameOrder(fill(5, 9), fill(5, 13)));
    EXPECT_FALSE(IsFillOfSameOrder(fill(5, 9), fill(6, 9)));
    // The evening belongs to another trading day than the afternoon before it, and it runs on past
    // midnight: 16:00 and 4:00 of the next date are one.
    EXPECT_FALSE(IsFillOfSameOrder(fill(5, 13), fill(5, 16)));
    EXPECT_TRUE(IsFillOfSameOrder(fill(5, 16), fill(6, 4)));
}

TEST(FillSum, TheAverageOfManyFillsIsThatOfAll)
{
    auto fill = [](double price) {
        COrder report;
        std::tie(report.price, report.priceDecimals, report.filledQty) = std::tuple(price, 2, 1000);
        return report;
    };
    auto sum = fill(100);
    // AddFill adds the earlier sum to the newer report, which then carries the total. One fill at
    // 100 and 49 at 99.5 give 4975.5 / 50 = 99.51. A mean rounded to two decimals at each step
    // could drift away from that.
    for (int i = 1; i < 50; ++i) {
        auto next = fill(99.5);
        EXPECT_TRUE(AddFill(next, sum));
        sum = next;
    }
    EXPECT_DOUBLE_EQ(sum.price, 99.51);
}

TEST_F(Notices, WhereThereIsLittleRoomFewerCardsAreShownRatherThanNone)
{
    constexpr int Room = 150; // for one
    for (auto* body : { "1=1 8=B 9=2330 22=1 37=a1", "1=1 8=B 9=2317 22=1 37=a2", "1=41 8=B 9=2330 22=1 37=a3" })
        Hear(Tagged(3, body));
    auto& popup = window.GetPopup();
    EXPECT_FALSE(ShowsText(popup, "還有"));
    auto area = CXTPDrawHelpers::GetWorkArea(&popup);
    CWnd orders;
    // The popup keeps off windows with WS_EX_KEEPSCLEAR. This one leaves a strip of 150 pixels at
    // the bottom of the work area.
    orders.CreateEx(WS_EX_KEEPSCLEAR, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, area.left, area.top,
        area.Width(), area.Height() - Room, nullptr, nullptr);
    // No report comes here, so the popup has to notice the other window by itself, and again when
    // that window is gone.
    EXPECT_TRUE(app.PumpUntil([&] { return ShowsText(popup, "還有 2 則"); }, 60'000));
    EXPECT_TRUE(popup.IsWindowVisible());
    // The one place goes to the failure.
    EXPECT_TRUE(ShowsText(popup, "刪單失敗"));
    orders.DestroyWindow();
    EXPECT_TRUE(app.PumpUntil([&] { return !ShowsText(popup, "還有"); }, 60'000));
}

TEST_F(Notices, NoOtherNoticeLiesOverTheCards)
{
    auto& popup = window.GetPopup();
    Hear(Tagged(3, "1=1 8=B 9=2330 22=1 37=a1"));
    CXTPWindowRect cards(&popup);
    auto area = CXTPDrawHelpers::GetWorkArea(&owner);
    constexpr int PointerRoom = 60;
    CXTPPopupControl others[2]; // only one has room beside them
    for (auto& other : others) {
        // Each is as high as the work area and nearly as wide as the space left of the cards, so
        // the second finds no free place. It must still appear, and not over the cards.
        other.SetPopupSize({ cards.left - area.left - PointerRoom, area.Height() });
        other.SetPopupAnimation(xtpPopupNoAnimation);
        other.Show(&owner);
        EXPECT_TRUE(other.IsWindowVisible());
        EXPECT_FALSE(CRect().IntersectRect(cards, CXTPWindowRect(&other)));
    }
}

TEST_F(Notices, WhereOrderWindowsFillTheScreenOnlyFailuresAndTheCentreAreShown)
{
    auto& popup = window.GetPopup();
    auto area = CXTPDrawHelpers::GetWorkArea(&owner);
    CWnd orders;
    // Covers the whole work area, so there is no place left that is clear of it.
    orders.CreateEx(WS_EX_KEEPSCLEAR, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, area.left, area.top,
        area.Width(), area.Height(), nullptr, nullptr);
    // This card is held but not shown. The failure after it brings the popup up all the same, and
    // once that is closed the popup hides again with one card left.
    Hear(Tagged(3, "1=1 8=B 9=2330 22=1 37=a1"));
    EXPECT_FALSE(popup.IsWindowVisible());
    Hear(Tagged(3, "1=41 8=B 9=2330 22=1 37=a2"));
    EXPECT_TRUE(popup.IsWindowVisible());
    EXPECT_TRUE(ShowsText(popup, "刪單失敗"));
    user.Click(popup, popup.FindItem(CActPopupControl::CloseItem)->GetRect().CenterPoint());
    EXPECT_EQ(popup.CountCards(), 1u);
    EXPECT_FALSE(popup.IsWindowVisible());
    // The centre is opened on request and so appears even here.
    window.GetCentre().Show();
    EXPECT_TRUE(window.GetCentre().IsWindowVisible());
    orders.DestroyWindow();
}

TEST_F(Notices, TheCentreKeepsTheNewestAndThoseOfFormerDaysHaveTheirDate)
{
    auto& centre = window.GetCentre();
    // Today is the day of the trading server, not that of this computer's clock.
    CTime now(trading.service->GetServerTime());
    auto report = ConvertTaggedReport(Tagged(3, "1=1 8=B 9=2330 22=1"), config).value();
    // Two more than the centre keeps, and the last one is dated a day back. The date should stand
    // only with that one.
    for (int i = 0; i < 1002; ++i) {
        // Cleared so that the time told is orderTime, which the next line sets.
        report.matchTime = 0;
        report.orderTime = i == 1001 ? now - CTimeSpan(1, 0, 0, 0) : now;
        centre.AddReport(report, *GetReportContent(report));
    }
    centre.Show();
    // The count is written by the delayed rebuild, so the test waits for it.
    ASSERT_TRUE(app.PumpUntil([&] { return ShowsText(*centre.GetDlgItem(CWinActReportDlg::AllButton), "全部 1000"); }));
    auto& list = *centre.GetDlgItem(CQotReportCtrl::UsualId);
    EXPECT_TRUE(ShowsText(list, "訊息時間: " + report.orderTime.Format("%m/%d %H:%M:%S")));
    EXPECT_TRUE(ShowsText(list, "訊息時間: " + now.Format("%H:%M:%S")));

    auto& popup = window.GetPopup(); // which may have stood over the weekend
    popup.Add(&owner, report, 0);
    app.Pump();
    EXPECT_TRUE(ShowsText(popup, "訊息時間: " + report.orderTime.Format("%m/%d %H:%M:%S")));
}

TEST_F(Notices, ThoseOfAClientWhoSignsOutGoWithHim)
{
    constexpr auto Second = "K200000002", SecondAccount = "9800-0000058";
    trading.SignIn(Second);
    DealMgr()->UpdateAccount();
    auto& popup = window.GetPopup();
    auto& centre = window.GetCentre();
    for (auto* account : { TestTrading::StockAccount, SecondAccount }) {
        channel.key = account;
        for (auto* body : { "1=1 8=B 9=2330 22=1", "1=11 8=B 9=2330 22=1" }) // a failure is kept in the centre, too
            Hear(Tagged(3, body));
    }
    // Two reports for each of two accounts. After the second client has signed out the popup keeps
    // two, and the centre, which received only the failures, keeps one.
    EXPECT_EQ(popup.CountCards(), 4u);
    GxPLogout(trading.service, Second);
    DealMgr()->UpdateAccount();
    EXPECT_EQ(popup.CountCards(), 2u);
    EXPECT_EQ(centre.GetShowData(0)->report.account, TestTrading::StockAccount);
    EXPECT_FALSE(centre.GetShowData(1));
}

TEST_F(Notices, AFailureThatNobodyHasReadWaitsForItsClient)
{
    CQocMgr services; // they hold the settings
    Services().Set(&services);
    // The account manager is updated after the sign-out and again after the sign-in, so that it
    // sees both changes, even when the same client returns.
    auto signIn = [&](const char* client) {
        trading.SignOut();
        DealMgr()->UpdateAccount();
        trading.SignIn(client);
        DealMgr()->UpdateAccount();
        app.Pump();
    };
    auto& popup = window.GetPopup();
    auto& centre = window.GetCentre();
    auto listTitles = [&] {
        // The filter command rebuilds the list at once, so the rows are current without waiting
        // for the timer. They are then read until the first null.
        centre.SendMessage(WM_COMMAND, CWinActReportDlg::AllButton);
        std::vector<CString> titles;
        while (auto* message = centre.GetShowData(static_cast<int>(titles.size())))
            titles.push_back(message->content.title);
        return titles;
    };
    for (bool usesCentre : { false, true }) {
        SCOPED_TRACE(usesCentre);
        ActReportSettings { .usesCentre = usesCentre, .pulsesTray = false, .rings = false }.Save();
        auto isShown = [&] { return usesCentre ? centre.IsWindowVisible() != 0 : popup.CountCards() > 0; };
        // Only the second is kept for the client's return. The successful order is not, so a
        // single title is expected later.
        for (auto* body : { "1=1 8=B 9=2330 22=1", "1=4 8=S 9=2330 22=5 13=F 37=a5" })
            Hear(Tagged(3, body));
        signIn("K200000002");
        EXPECT_FALSE(isShown());
        EXPECT_TRUE(listTitles().empty());
        signIn(TestTrading::User);
        EXPECT_TRUE(isShown());
        EXPECT_EQ(listTitles(), std::vector<CString> { "委託已取消" });
        // A click anywhere in the centre is enough to count as read, whereas in the popup the card
        // is closed.
        if (usesCentre)
            user.Click(centre, { 1, 1 }); // as he works on, and leaves it open
        else
            user.Click(popup, popup.FindItem(CActPopupControl::CloseItem)->GetRect().CenterPoint());
        signIn(TestTrading::User);
        EXPECT_FALSE(isShown()) << "he has read it";
    }
    Services().Set(static_cast<CQocMgr*>(nullptr));
}

TEST_F(Notices, DetailsOpenInTheFrameOfTheirClient)
{
    struct Frame : PlainMainFrame {
        explicit Frame(int number)
            : number(number)
        {
            window.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
        }
        ~Frame() override { window.DestroyWindow(); }
        CWnd* GetWnd() override { return &window; }
        int FrameNumber() const override { return number; }
        bool OpenUrl(const CString& address, int) override { return opened = address, true; }

        int number;
        CWnd window;
        CString opened;
    };
    struct Manager : PlainFrameMgr {
        int GetMainFrameCount() const override { return static_cast<int>(std::size(frames)); }
        IMainFrame* GetMainFrame(int index) override { return &frames[index]; }
        Frame frames[2] { Frame(1), Frame(2) };
    };
    constexpr auto Second = "K200000002", SecondAccount = "9800-0000058";
    trading.SignIn(Second);
    DealMgr()->UpdateAccount();
    CTradeSvcAccountVector services;
    services.AddService(DealMgr()->GetActServiceTSID());
    Services().Set(&services);
    Manager manager;
    SetFrameMgr(&manager);
    constexpr const char* Accounts[] = { TestTrading::StockAccount, SecondAccount };
    // A frame belongs to the client whose account is chosen in its order bar, so each frame gets
    // one of the two.
    for (int i : { 0, 1 })
        AccountChoice("", GetOrderBarPlace(&manager.frames[i]), { GX_ACCOUNT_STOCK }).Choose(Accounts[i]);
    auto& popup = window.GetPopup();
    for (int i : { 0, 1 }) {
        channel.key = Accounts[i];
        Hear(Tagged(3, "1=5 8=B 9=2330 18=580 22=2000 33=1"));
        user.Click(popup, popup.FindItem(CActPopupControl::DetailsItem)->GetRect().CenterPoint());
        EXPECT_GE(manager.frames[i].opened.Find(Accounts[i]), 0);
        // In the second round the first frame still holds the address of the first, so only the
        // account of this round is looked for.
        EXPECT_EQ(manager.frames[1 - i].opened.Find(Accounts[i]), -1);
    }
    SetFrameMgr(nullptr);
    Services().Set(static_cast<CTradeSvcAccountVector*>(nullptr));
}

TEST_F(Notices, AMessageThatHasJustComeIsNotDeletedForAnother)
{
    auto& centre = window.GetCentre();
    auto& list = static_cast<CQotReportCtrl&>(*centre.GetDlgItem(CQotReportCtrl::UsualId));
    // Rebuilds and paints at once, so that the new card is on the screen before the next click.
    auto add = [&](const char* body) {
        auto report = ConvertTaggedReport(Tagged(3, body), config).value();
        centre.AddReport(report, *GetReportContent(report));
        centre.SendMessage(WM_COMMAND, CWinActReportDlg::AllButton);
        list.UpdateWindow();
    };
    auto newest = [&] { return centre.GetShowData(0) ? centre.GetShowData(0)->report.symbol : CString(); };
    add("1=1 8=B 9=2330 22=1");
    centre.Show();
    app.Pump();
    // The centre of the top card's delete mark: its corner lies 25 pixels from the right and 9
    // from the top, and it is 16 wide and high.
    CPoint mark(list.GetReportRectangle().right - 17, 17);
    HoldClock(GetWallTime());
    NoteLook();
    user.isHurried = true;
    // The new message takes the top row just 1 after the user's look was noted. The click was
    // aimed at the older one, so neither may be deleted.
    MoveClock(1);
    add("1=11 8=B 9=2317 22=1");
    user.Click(list, mark);
    EXPECT_EQ(newest(), "2317.TW");
    EXPECT_TRUE(centre.GetShowData(1));
    ReleaseClock();

    // A third message arrives while the question is open. Confirming deletes the two that were
    // listed before and leaves this one.
    modal.OnNext([&](CWnd& question) {
        add("1=11 8=B 9=2317 22=1");
        question.SendMessage(WM_COMMAND, IDOK);
    });
    user.isHurried = false;
    user.Click(*centre.GetDlgItem(CWinActReportDlg::DeleteAllButton));
    EXPECT_EQ(newest(), "2317.TW");
    EXPECT_FALSE(centre.GetShowData(1));
}

TEST_F(Notices, TheCentreCountsFiltersDeletesAndForgetsAtTheLogout)
{
    auto& centre = window.GetCentre();
    for (auto* body : { "1=1 8=B 9=2330 22=1", "1=5 8=S 9=2317 22=1", "1=11 8=B 9=2330 22=1" }) {
        auto report = ConvertTaggedReport(Tagged(3, body), config).value();
        centre.AddReport(report, *GetReportContent(report));
    }
    centre.Show();
    auto& all = *centre.GetDlgItem(CWinActReportDlg::AllButton);
    ASSERT_TRUE(app.PumpUntil([&] { return ShowsText(all, "全部 3"); }, 60'000));
    EXPECT_EQ(centre.GetShowData(0)->content.title, "委託失敗");
    user.Click(*centre.GetDlgItem(CWinActReportDlg::FillsButton));
    EXPECT_EQ(centre.GetShowData(0)->report.symbol, "2317.TW");
    EXPECT_FALSE(centre.GetShowData(1));

    user.Click(*centre.GetDlgItem(CWinActReportDlg::OrdersButton)); // the filter hides what isn't deleted
    modal.AnswerNext(IDOK);
    // Under this filter the order and the failure are deleted, and the hidden fill is the one that
    // remains.
    user.Click(*centre.GetDlgItem(CWinActReportDlg::DeleteAllButton));
    EXPECT_FALSE(centre.GetShowData(0));
    EXPECT_TRUE(ShowsText(all, "全部 1"));
    user.Click(*centre.GetDlgItem(CWinActReportDlg::FillsButton));

    auto& list = static_cast<CQotReportCtrl&>(*centre.GetDlgItem(CQotReportCtrl::UsualId));
    user.Click(list, { list.GetReportRectangle().right - 17, 17 });
    EXPECT_FALSE(centre.GetShowData(0));
    EXPECT_TRUE(ShowsText(all, "全部"));

    trading.SignOut();
    DealMgr()->UpdateAccount();
    EXPECT_FALSE(centre.IsWindowVisible());
    // Rebuilds the list, to make sure that nothing of the former client is left to come back.
    centre.SendMessage(WM_COMMAND, CWinActReportDlg::AllButton);
    EXPECT_FALSE(centre.GetShowData(0));
}
