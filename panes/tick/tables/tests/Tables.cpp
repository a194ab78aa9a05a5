/*
 * Runs the table windows in a simulated market and checks what they draw, how they follow new
 * ticks and what their buttons change. A test shows a child in the host, moves the market with
 * Seek or Advance, then compares the drawn texts with values read directly from the stock key.
 * Where a window keeps running totals, these are held against the key's own total or against an
 * analysis built afresh. Settings live in the host, so a test can see there whether a click was
 * stored.
 */
#include "libs/quotes/ExchAuth.h"
#include "panes/tick/tables/BrokerData.h"
#include "panes/tick/tables/PVHAnalysisWnd.h"
#include "panes/tick/tables/TickBATableWnd.h"
#include "panes/tick/tables/TickPVHTableWnd.h"
#include "panes/tick/tables/TickRSInfoWnd.h"
#include "panes/tick/tables/TickTSModuleWnd.h"
#include "panes/tick/tables/TickTSOddWnd.h"
#include "panes/tick/tables/TickTSWnd.h"
#include "panes/tick/tests/TickWorld.h"
#include "platform/testing/inject.h"
#include "platform/win/hand.h"
#include "shell/AppValues.h"

using namespace market;

namespace {

// The world is a base class, so each test has its own market, host and settings, starting at
// 10:00:00.
struct Tables : testing::Test, TickWorld {
    Tables() { Seek(100000); }
    ~Tables() override
    {
        // The rights and the options are global and would otherwise reach the tests that run next.
        SetExchAuthTable({});
        AppValues().SetOptions({});
    }

    CString TradeText(int index, int field, int set = SetTrades) { return GetRecordText(Key(), { set, index }, field); }
    int TradeCount(int set = SetTrades) { return Key().GetTickCurrentIndex(set); }
    // Adds up the rows as double, since emerging stocks trade fractions of a lot.
    static double SumOf(const PriceVolumes& rows)
    {
        double sum = 0;
        for (int position = 0; position < rows.GetCount(); ++position)
            sum += rows.At(position).volume;
        return sum;
    }
    // The control must exist on the shown child, because the pointer is used without a check.
    void Click(UINT id) { TestUser(app).Click(*host.child->GetDlgItem(static_cast<int>(id))); }
    bool Shows(const CString& text)
    {
        // The whole child is painted anew, so this says nothing about partial repaints.
        // ExpectUpToDate has to be asked before it.
        host.child->Invalidate();
        return ShowsText(*host.child, text);
    }
};

TEST_F(Tables, EachShowsItsDataAndKeepsUpWithTheMarket)
{
    // The list number goes to SetHTType, and only the CTickHTCTableWnd cases set it.
    struct {
        const char *name, *symbol, *text;
        int list = 0;
    } cases[] = {
        { "CTickTSWnd", "2330.TW", "單量" },
        { "CTickTSWnd", "TSE.TW", "指數" },
        { "CTickTSWnd", "TWD.FX", "銀行" },
        { "CTickTSWnd", "0700.HK", "總量" },
        { "CTickTSWnd", "1218.TW", "成交" },
        { "RIRBaseWnd", "0700.HK", "總量" },
        { "CTickTSModuleWnd", "BILL.TW", "更正" },
        { "CTickTSOddWnd", "2330.TW", "總股數" },
        { "CTickTSOddWnd", "FITX*1.TF", "本商品不支援零股明細頁面" },
        { "CTickStockSimulate", "2330.TW", "試撮價" },
        { "CTickStockSimulate", "TSE.TW", "本商品不提供模擬試撮" },
        { "CTickPMSTSWnd", "FITX*1.TF", "08:44:55" },
        { "CTickDerivedOrdersWnd", "FITX*1.TF", "委買價" },
        { "CTickHTCTableWnd", "FITX*1.TF", "委買", 1 },
        { "CTickHTCTableWnd", "FITX*1.TF", "口數", 2 },
        { "CTickHTCTableWnd", "FITX*1.TF", "賣", 3 },
        { "CTickHTCTableWnd", "FITX*1.TF", "成交", 4 },
        { "CTickPVHTableWnd", "FITX*1.TF", "總量" },
        { "CTickPVHTableWnd1", "2330.TW", "總量" },
        { "CTickPVHChartWnd", "2330.TW", "0" },
        { "CTickPVHChartWnd", "FITX*1.TF", "0" },
        { "CTickPVHChartWnd", "BILL.TW", "本商品無分價圖" },
        { "CPVHAnalysisWnd", "2330.TW", "賣1" },
        { "CTickRSInfoWnd", "2330.TW", "現價" },
        { "CTickRSInfoWnd", "1819.TW", "昨收" },
        { "CTickBATableWnd", "2330.TW", "前委買" },
        { "CTickBATableWnd", "TSE.TW", "開盤委買" },
        { "CTickBATableWnd", "FITX*1.TF", "成筆" },
        { "CTickBATableWnd", "0700.HK", "經紀名稱" },
        { "CTickBATableWnd", "AAPL.US", "買進" },
        { "CTickBATableWnd", "6700.TE", "推薦證券商" },
        { "CTickBATableWnd", "A98101.TE", "券商/賣出" },
        { "CTickBATableWnd", "TWD.FX", "本商品無委買賣明細" },
        { "CTickMatchStatisticsWnd", "TSE.TW", "創新板" },
        { "CTickMatchStatisticsWnd", "2330.TW", "本商品不提供成交統計!" },
    };
    Seek(101500);
    host.settings.SetLayout(LayoutSingle);
    // The 35 cases are numbered 10 to 44, so the names of the pictures all have two digits and
    // sort in this order.
    for (int number = 10; auto& c : cases) {
        host.settings.SetHTType(c.list);
        auto* made = static_cast<CTickChildWnd*>(CRuntimeClass::FromName(c.name)->CreateObject());
        auto& child = ShowChild(std::unique_ptr<CTickChildWnd>(made), c.symbol, { 560, 340 });
        CString what = FormatText("%d %s %s", number++, c.name, c.symbol);
        // Lets ticks arrive after the first painting, so the check covers the updates and not just
        // the initial drawing.
        Advance(6000);
        ExpectUpToDate(what);
        EXPECT_TRUE(Shows(c.text)) << what;
        SavePictureOf(child, what);

        // Without a symbol nothing may remain of the one before.
        host.settings.ClearActiveSymbol();
        child.ChangeSymbol();
        EXPECT_TRUE(DrawnTexts(child).empty()) << what;
        for (auto* symbol : { c.symbol, "1819.TW" }) { // the second has no trade
            SetSymbol(symbol);
            // Nothing is compared here. The sizes, down to nothing at all, only have to be
            // survived, with and without trades.
            for (CSize size : { CSize(70, 45), CSize(3, 200), CSize(0, 0), CSize(300, 200) })
                Resize(size);
        }
    }
}

TEST_F(Tables, TradesFollowTheNewestUntilTheUserScrollsBack)
{
    auto& list = ShowChild<CTickTSWnd>("FITX*1.TF");
    // The click at the end of the first pass turns the order round, which the second pass relies
    // on and asserts first.
    for (int latestAtTop : { 0, 1 }) {
        ASSERT_EQ(host.settings.GetLatestAtTop(), latestAtTop);
        int before = TradeCount();
        // Waits for a real trade, since a list that had merely been painted once would also show
        // the newest.
        while (TradeCount() == before)
            Advance(500);
        ExpectUpToDate("following");
        auto newest = FindText(list, TradeText(TradeCount() - 1, FieldVolume));
        ASSERT_TRUE(newest);
        EXPECT_EQ(newest->rect.top < 100, latestAtTop);

        // Pages away from the newest trade: down when it is at the top, up when it is at the
        // bottom.
        list.SendMessage(WM_KEYDOWN, latestAtTop ? VK_NEXT : VK_PRIOR);
        int top = list.GetView().RowAt(0);
        Advance(3000);
        // New trades must not push the rows the user is reading, so the same row stays in the
        // first place.
        EXPECT_EQ(list.GetView().RowAt(0), top);
        ExpectUpToDate("scrolled back");
        EXPECT_FALSE(Shows(TradeText(TradeCount() - 1, FieldVolume)));

        list.OnScroll(5);
        EXPECT_TRUE(Shows(TradeText(5, FieldVolume)));
        // Together with the click this has to bring the list back to the newest trade, where the
        // next pass expects it.
        list.OnReload();
        Click(39464);
    }
    EXPECT_EQ(host.changeLevel, 1);
}

TEST_F(Tables, NarrowTradesAreSmallerRatherThanCut)
{
    auto& list = ShowChild<CTickTSWnd>("FITX*1.TF");
    auto findNewest = [&] { return FindText(list, TradeText(TradeCount() - 1, FieldTime)).value_or(DrawnText()).rect; };
    auto wide = findNewest();
    Resize({ 260, 400 });
    EXPECT_LT(findNewest().Height(), wide.Height());
    // Narrow columns must be met by a smaller font, never by an ellipsis.
    EXPECT_FALSE(Shows("..."));
    Resize({ 640, 400 });
    // The exact rectangle comes back, so the smaller font is not kept once there is room.
    EXPECT_EQ(findNewest(), wide);
}

TEST_F(Tables, TradesShowACorrectionAndBeginAgainAtSunrise)
{
    auto& list = ShowChild<CTickTSWnd>("2609.TW");
    // The correction comes just after this time. Trade 5 is scrolled into sight first, so the mark
    // has to appear on a row that is already on show.
    Seek(101458);
    list.OnScroll(5);
    EXPECT_FALSE(Shows("*"));
    Advance(3000);
    EXPECT_TRUE(Shows("*"));
    // Counting in trading days rather than calendar days lands on a day with a market. At 8:50 it
    // has no trades yet, so yesterday's rows must be gone.
    Market().Seek(TradingDate(TradingDayNumber(Key().GetTradingDate()) + 1), 85000);
    Advance(500);
    EXPECT_EQ(list.GetView().GetRowCount(), 0);
}

TEST_F(Tables, EmergingStocksTradePartsOfLots)
{
    Seek(143000);
    ShowChild<CTickTSWnd>("6700.TE");
    CString volume;
    // The text is used because it carries the fraction, which the first check makes sure is there.
    Key().GetFieldString(FieldVolume, volume);
    EXPECT_GE(volume.Find('.'), 0);
    EXPECT_TRUE(Shows(volume));
    PriceAnalysis analysis;
    analysis.Update(Key());
    // Sums of fractions are not exact in binary, hence the tolerance.
    EXPECT_NEAR(analysis.GetTotalVolume(), std::atof(volume), 1e-6);
    EXPECT_NEAR(SumOf(ShowChild<CTickPVHTableWnd>("6700.TE").GetRows()), std::atof(volume), 1e-6);
}

TEST_F(Tables, HongKongTradesAreFoundAndListedOnce)
{
    // Positions count from 0 and trade numbers from 1, so position 40 has to show number 41. A
    // trade lost or listed twice before it would shift this.
    ShowChild<CTickTSWnd>("0700.HK").OnScroll(40);
    EXPECT_EQ(
        Key().GetTickField(SetFullTrades, static_cast<CTickTSWnd&>(*host.child).GetView().RowAt(0), FieldTradeNumber),
        41);

    auto& merged = ShowChild<RIRBaseWnd>("0700.HK");
    ASSERT_GT(TradeCount(SetSpecialTrades), 0);
    // There are special trades, yet the merged list is no longer than the ordinary one, so none of
    // them adds a second row.
    EXPECT_EQ(merged.GetView().GetRowCount(), TradeCount());
    merged.OnScroll(Key().GetTickField(SetSpecialTrades, 0, FieldPosition));
    EXPECT_TRUE(Shows(TradeText(0, FieldMark, SetSpecialTrades)));
}

TEST_F(Tables, BillsTakeTheirFilter)
{
    auto& list = ShowChild<CTickTSModuleWnd>("BILL.TW");
    CString filter = "0,1,180-4-2,1";
    // The message carries a pointer to a local string, which is fine because SendMessage returns
    // only after it has been handled.
    list.SendMessage(WM_BILLS_FILTER, 0, reinterpret_cast<LPARAM>(&filter));
    EXPECT_TRUE(Shows("NCD"));
    EXPECT_FALSE(Shows("CP1") || Shows("賣斷"));
    EXPECT_EQ(list.GetModuleParam(), "16&2");
}

TEST_F(Tables, OddLotsSwitchToTheTrialsAndSetTheLastTradeApart)
{
    Seek(143500);
    auto& list = ShowChild<CTickTSOddWnd>("2330.TW");
    EXPECT_TRUE(Shows("整股盤後定價"));
    // One row fewer than there are trades, because the last one stands apart from the list.
    EXPECT_EQ(list.GetView().GetRowCount(), TradeCount(SetOddLotTrades) - 1);
    SavePictureOf(list, "odd lots");
    Click(1102);
    EXPECT_TRUE(host.settings.GetOddTSSimulate());
    EXPECT_EQ(host.changeLevel, 1);
    EXPECT_TRUE(Shows("試撮股數"));
    EXPECT_FALSE(Shows("整股盤後定價"));
}

TEST_F(Tables, BlockTradesAreForEditorsOfSystemPages)
{
    // Makes a new window for each call, as the option is set between the two.
    auto show = [&] {
        auto* made = static_cast<CTickChildWnd*>(FindTickChildClass(ChildBlockSingles)->CreateObject());
        ShowChild(std::unique_ptr<CTickChildWnd>(made), "FITX*1.TF");
    };
    show();
    // Without the option there is a notice in place of the trades.
    EXPECT_TRUE(Shows(GetString(40123)));
    AppValues().SetOptions({ .editSystemPage = 1 });
    show();
    Click(1102);
    EXPECT_TRUE(Shows(TradeText(0, FieldTime, SetBlockTrades)));
    SavePictureOf(*host.child, "block trades");
}

TEST_F(Tables, PriceVolumesAddUpThroughTicksZoomAndReload)
{
    // The window is too low for all the prices, so finding the latest one shows that the table
    // opened around it.
    auto& table = ShowChild<CTickPVHTableWnd>("FITX*1.TF", { 200, 200 });
    auto total = [&] { return SumOf(table.GetRows()); };
    EXPECT_TRUE(Shows(TradeText(TradeCount() - 1, FieldPrice))) << "centred";
    Advance(5000);
    // Ticks were added one by one to the rows, and the sum must still equal the volume that the
    // key reports.
    EXPECT_EQ(total(), Key().GetField(FieldVolume));

    int rows = table.GetRows().GetCount();
    // Fewer rows means that neighbouring prices share one. The choice is stored in the settings
    // and must outlast a reload, without losing any volume.
    Click(CTickPVHWnd::FewerRowsId);
    EXPECT_LT(table.GetRows().GetCount(), rows);
    EXPECT_NE(host.settings.GetPVHZoom(), 0);
    table.OnReload();
    EXPECT_LT(table.GetRows().GetCount(), rows);
    EXPECT_EQ(total(), Key().GetField(FieldVolume));
    Click(CTickPVHWnd::AutomaticRowsId);
    // The market has not moved since the rows were counted, so the automatic number must be the
    // same again.
    EXPECT_EQ(table.GetRows().GetCount(), rows);

    Click(CTickPVHWnd::TenDaysId);
    EXPECT_EQ(host.settings.GetPVHFreq(), 2);
    // Only earlier days can lift the sum this far above today's volume.
    EXPECT_GT(total(), 3.0 * Key().GetField(FieldVolume));
    // The share of the earlier days has to stay fixed while today's grows. If today were counted
    // twice, or left out after a Seek, the difference would change.
    double earlier = total() - Key().GetField(FieldVolume);
    for (int time : { 101500, 150000 }) {
        Seek(time);
        EXPECT_EQ(total() - Key().GetField(FieldVolume), earlier) << time;
    }
    // The price of a spread can be negative, and the sign must apply to the whole number.
    EXPECT_EQ(ParsePrice(Key(), "-12"), -ParsePrice(Key(), "12")) << "of a spread";
}

TEST_F(Tables, APriceRowHasATipAndPrintsAsItShows)
{
    // Opens the protected tip to the test without changing how the table behaves.
    struct Table : CTickPVHTableWnd {
        using CTickPVHTableWnd::m_toolTip;
    };
    frame.colors.ApplyStyle(1);
    auto& table = ShowChild<Table>("2330.TW");
    auto price = TradeText(0, FieldPrice);
    TestUser(app).Move(table, FindText(table, price)->rect.CenterPoint());
    // Moves the clock in steps of 100 so that the timer behind the tip gets its turn.
    clock.Advance(app, 1000, 100);
    ASSERT_TRUE(table.m_toolTip.IsWindowVisible());
    // Zero means that the tip begins with this text.
    EXPECT_EQ(DrawnTexts(table.m_toolTip).at(0).text.Find("價位 : " + price), 0);
    // The tip is a window of its own and would stay on the screen if hiding the table did not take
    // it along.
    table.ShowChild(false);
    EXPECT_FALSE(table.m_toolTip.IsWindowVisible());
    table.ShowChild(true);

    CWnd paper;
    paper.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 640, 400), &frame, 2);
    // The paper paints itself first, so that its own painting cannot wipe out the print later.
    app.Pump();
    {
        // The scope gives the device context back before the window is read.
        CClientDC dc(&paper);
        table.Print(&dc, 1);
    }
    EXPECT_TRUE(ShowsText(paper, price));
    SavePictureOf(paper, "printed");
    paper.DestroyWindow();
}

TEST_F(Tables, PriceVolumesWaitForTheCloseWhereTheUserHasTo)
{
    ExchAuthTable rights;
    rights.Add(1, "C");
    SetExchAuthTable(rights);
    auto table = std::make_unique<CTickPVHTableWnd>();
    // The type is set by hand before the table is shown, which is why the table is not made by the
    // template.
    table->SetChildType(ChildPriceTable);
    ShowChild(std::move(table), "2330.TW");
    EXPECT_TRUE(Shows("分價表收盤後提供"));
    // The buttons go along with the table they would act on.
    EXPECT_FALSE(host.child->GetDlgItem(CTickPVHWnd::OneDayId)->IsWindowVisible());
    // The same window has to notice that the close has passed.
    Seek(150000);
    EXPECT_TRUE(Shows("總量"));
}

TEST_F(Tables, AnalysisKeepsThePriceInSightAndDropsColumnsWhenNarrow)
{
    auto& table = ShowChild<CPVHAnalysisWnd>("FITX*1.TF");
    Advance(5000);
    // An analysis that takes all the data at once is the measure for the one in the window, which
    // has been through the ticks.
    PriceAnalysis fresh;
    fresh.Update(Key());
    EXPECT_EQ(fresh.GetTotalVolume(), Key().GetField(FieldVolume));
    EXPECT_EQ(table.GetView().GetRowCount(), std::ssize(fresh.GetRows()));

    // Goes to whichever end is farther from the present position, so that the current price is
    // surely out of sight.
    table.SendMessage(WM_VSCROLL, MAKELPARAM(SB_THUMBTRACK, table.GetView().GetPosition() > 20 ? 0 : 9999));
    Advance(1000);
    // A user who has scrolled away is left there by the next ticks, until he clicks to have the
    // price centred.
    EXPECT_FALSE(Shows("買1"));
    Click(CPVHAnalysisWnd::AutoCenterId);
    EXPECT_TRUE(Shows("買1") && Shows("成交筆數"));
    // At a width of 300 the volume keeps its column and the number of trades gives way.
    ShowChild<CPVHAnalysisWnd>("FITX*1.TF", { 300, 400 });
    EXPECT_TRUE(Shows("成交量"));
    EXPECT_FALSE(Shows("成交筆數"));
}

TEST_F(Tables, ADoubleClickOrdersAtThePriceThatWasPressedThoughRowsHaveMoved)
{
    frame.takesOrders = true;
    auto& table = ShowChild<CPVHAnalysisWnd>("FITX*1.TF");
    // The key counts in hundredths and the table shows whole points, so this is the text to look
    // for.
    auto price = [&] { return FormatText("%d", Key().GetField(FieldPrice) / 100); };
    for (bool isLate : { false, true }) { // or they have just done so when he presses
        auto pressed = price();
        auto at = CRect(FindText(table, pressed).value().rect).CenterPoint();
        auto press = [&](UINT message) { table.SendMessage(message, MK_LBUTTON, MAKELPARAM(at.x, at.y)); };
        // Marks what the user has seen up to here. The price under this point is the one he means,
        // whatever moves there afterwards.
        NoteLook();
        if (!isLate)
            press(WM_LBUTTONDOWN);
        // Moves the market until another price is current, while the point to click stays where it
        // was.
        while (price() == pressed)
            Advance(500);
        table.UpdateWindow();
        if (isLate)
            press(WM_LBUTTONDOWN);
        press(WM_LBUTTONDBLCLK);
        // Exactly one order at the old price is expected, and the exchange empties the record for
        // the second pass.
        EXPECT_EQ(std::exchange(frame.orderedPrices, {}), std::vector { std::atof(pressed.c_str()) });
    }
    // What stood there before the table was hidden is no longer meant.
    NoteLook();
    host.ShowWindow(SW_HIDE);
    // The price changes while nobody can see the table, so after it is shown again the click has
    // to mean the new one.
    for (auto old = price(); price() == old;)
        Advance(500);
    host.ShowWindow(SW_SHOW);
    table.UpdateWindow();
    auto at = CRect(FindText(table, price()).value().rect).CenterPoint();
    for (auto message : { WM_LBUTTONDOWN, WM_LBUTTONDBLCLK })
        table.SendMessage(message, MK_LBUTTON, MAKELPARAM(at.x, at.y));
    EXPECT_EQ(frame.orderedPrices, std::vector { std::atof(price().c_str()) });
}

TEST_F(Tables, MarketStatisticsFollowSegmentAndLimitOption)
{
    ShowChild<CTickBATableWnd>("TSE.TW");
    // The latest entry of a set, the one the statistics show.
    auto last = [&](int set, int field) { return Key().GetTickField(set, TradeCount(set) - 1, field); };
    auto shows = [&](int value) { return Shows(FormatText("%d", value)); };
    EXPECT_TRUE(shows(last(SetMarketOrders, FieldTotalBidVolume)));
    Click(CTickBATableWnd::WithoutLimitsId);
    EXPECT_EQ(std::exchange(host.changeLevel, 0), 1);
    // The button takes the orders at the price limit out of the total.
    EXPECT_TRUE(shows(last(SetMarketOrders, FieldTotalBidVolume) - last(SetMarketOrders, FieldLimitBidVolume)));
    // The segments count from 1 and their buttons follow one another, hence the minus one.
    Click(UINT { CTickBATableWnd::FirstSegmentId } + SegmentWarrants - 1);
    // Warrants have two sets, calls and puts, and the table shows their sum.
    EXPECT_TRUE(shows(last(SetCallWarrantOrders, FieldTradedLots) + last(SetPutWarrantOrders, FieldTradedLots)));
    EXPECT_EQ(host.changeLevel, 1);
    SavePictureOf(*host.child, "warrants");
    Click(UINT { CTickBATableWnd::FirstSegmentId } + SegmentInnovationBoard - 1);
    // The chosen segment is kept across the change of market, where it goes by another name.
    SetSymbol("OTC.TW");
    EXPECT_TRUE(Shows("戰略新板"));
}

TEST_F(Tables, BothLayoutsOfTheBrokerQueueAgreeAndItsPlaceIsKept)
{
    auto& table = ShowChild<CTickBATableWnd>("0700.HK", { 400, 150 });
    // One row down, which the following ticks must not undo.
    table.SendMessage(WM_KEYDOWN, VK_DOWN);
    Advance(5000);
    EXPECT_EQ(table.GetView().GetPosition(), 1);

    CTickHKBrokerData queue, levels;
    ASSERT_TRUE(queue.Parse(Key()));
    // The levels come from a set of their own that has to be subscribed before it can be parsed.
    table.Subscribe(SetBrokerLevels);
    ASSERT_TRUE(levels.Parse(Key(), SetBrokerLevels));
    for (auto side : { BidSide, AskSide }) {
        EXPECT_EQ(queue.GetEntries(side).at(0).price, levels.GetEntries(side).at(0).price);
        EXPECT_EQ(queue.GetEntries(side).at(2).brokers, levels.GetEntries(side).at(2).brokers);
        EXPECT_EQ(queue.GetLevelOrders(4, side), levels.GetLevelOrders(4, side));
    }
}

}
