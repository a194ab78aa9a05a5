/*
 * Tests a bid/ask pane from the outside: its rows, texts, commands, keys, printing, saved settings
 * and settings sheet. The fixture starts with the market at 10:32:00, and most expected counts
 * follow from that time and a first row at nine. Tests show a pane with chosen attributes, act on
 * it, and read the result from its settings, its rows or the text it draws.
 */
#include "charts/tools/FrameToolMgr.h"
#include "libs/files/AttrSet.h"
#include "libs/market/Calendar.h"
#include "libs/quotes/RwObj.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/bidask/BidAskPaneWnd.h"
#include "platform/dlg/sheet.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"

namespace {

// A bid/ask pane on the demo market. Market and clock stand still until a test moves them.
struct BidAsk : testing::Test, PageWorld {
    // The market is put at its time before a test shows a pane, so the first load already ends at
    // 10:32.
    BidAsk()
    {
        RwConnect(RwRealTime);
        frame.tools = &tools;
        Seek(103200);
    }
    ~BidAsk()
    {
        // Windows are destroyed before the frame loses its tools, which are a member here and go
        // before the frame does.
        if (auto* view = frame.GetActiveView())
            view->DestroyWindow();
        frame.tools = nullptr;
    }

    static market::DemoMarket& Market() { return TestMarket(); }
    void Advance(int milliseconds)
    {
        for (constexpr int Step = 1000; milliseconds > 0; milliseconds -= Step) {
            // One second at a time, market before clock, so a timer that fires in a step sees the
            // data of that second.
            Market().Advance(Step);
            clock->Advance(app, Step, Step);
        }
    }
    void Seek(int hhmmss)
    {
        Market().Seek(market::DateOf(Market().Now()), hhmmss);
        // The half second lets the pane's timers answer the jump.
        clock->Advance(app, 500, 500);
    }
    bool ShowPane(const CString& attributes = "ID='TSE.TW' Freq='105'")
    {
        return Show({ { { Tab(ModeBidAsk, "Init='1' " + attributes) } } });
    }
    CBidAskPaneWnd& BidAskPane() { return *Pane<CBidAskPaneWnd>(); }
    CBidAskModeData& Settings() { return *BidAskPane().GetBidAskModeData(); }
    CBidAskSplitWnd& Parts() { return BidAskPane().GetSplitWnd(); }
    void Look(const CString& name)
    {
        if (auto* folder = std::getenv("PICTURES"))
            SavePicture(frame, CString(folder) + "/" + name + ".png");
    }

    // Optional, so that a test which opens a dialog can end it early.
    std::optional<TestClock> clock { std::in_place };
    CFrameToolMgr tools { frame };
};

}

TEST_F(BidAsk, FollowsTheMarketOfTheDay)
{
    ASSERT_TRUE(ShowPane());
    Look("default");
    auto count = BidAskPane().GetRows().size();
    // Five-minute rows from 9:00 to 10:30 make 19, and 10:32 is the twentieth.
    EXPECT_EQ(count, 20u) << "each five minutes since nine, and the present time";
    EXPECT_TRUE(ShowsText(BidAskPane(), "上市五分鐘買賣累計張數分析圖"));
    EXPECT_TRUE(ShowsText(*Parts().GetTable(), "10:32:00"));
    Advance(240'000);
    // At 10:36 the row for 10:35 has been added, and the last row has moved from 10:32 to 10:36
    // instead of leaving a second one behind.
    EXPECT_EQ(BidAskPane().GetRows().size(), count + 1);
    EXPECT_TRUE(ShowsText(*Parts().GetTable(), "10:36:00"));
}

TEST_F(BidAsk, CommandsAndKeysChangeWhatItShows)
{
    using Pane = CBidAskPaneWnd;
    ASSERT_TRUE(ShowPane("ID='TSE.TW' Freq='105' ChartID='2,5,8' SelectChartID=''"));
    Command(Pane::CmdEveryMinute);
    // From 9:00 to 10:32 there are 93 full minutes, and the present time is one of them, so it
    // adds no row.
    EXPECT_EQ(BidAskPane().GetRows().size(), 93u);
    EXPECT_TRUE(StateOf(Pane::CmdEveryMinute).isChecked);
    Command(int { Pane::CmdFirstStatistic } + StatDifference);
    EXPECT_TRUE(ShowsText(BidAskPane(), "上市一分鐘買賣買賣差分析圖"));

    BidAskPane().SetFocus();
    // Space steps forward through the tabs and wraps: it starts at the difference, the last of the
    // three, and gets back to it after three presses. Backspace goes one back.
    for (UINT expected : { StatOrders, StatTotalOrders, StatDifference }) {
        user.Key(VK_SPACE, {});
        EXPECT_EQ(Settings().GetStatistic(), expected);
    }
    user.Key(VK_BACK, {});
    EXPECT_EQ(Settings().GetStatistic(), StatTotalOrders);

    // Copied while the frequency is still one minute. Space changes the pane's own settings
    // further down, and applying this copy again undoes that, which is why the title at the end
    // still says one minute.
    auto edited = Settings();
    edited.ShowChart = 0;
    BidAskPane().ApplySettings(edited);
    EXPECT_FALSE(Parts().GetChart());
    EXPECT_FALSE(StateOf(Pane::CmdFirstStatistic).isEnabled);
    // Without a chart there are no statistics to step through, so the same key moves on to the
    // next frequency.
    user.Key(VK_SPACE, {});
    EXPECT_EQ(Settings().Freq, EveryRecord);
    edited.ShowChart = edited.Rotate = 1;
    edited.ShowTable = 0;
    edited.CycleTime = 3;
    BidAskPane().ApplySettings(edited);
    ASSERT_TRUE(Parts().GetChart() && !Parts().GetTable());
    auto before = Settings().GetStatistic();
    // Four seconds are enough for one change at a cycle of three.
    Advance(4000);
    EXPECT_NE(Settings().GetStatistic(), before);

    // A stock is not a market this pane can show, so it is ignored; the other board is taken.
    SendSymbol(BidAskPane(), "2330.TW");
    EXPECT_EQ(Settings().ID, "TSE.TW");
    SendSymbol(BidAskPane(), "OTC.TW");
    EXPECT_TRUE(ShowsText(BidAskPane(),
        FormatText("上櫃一分鐘買賣%s分析圖", GetStatisticTabName(Settings().GetStatistic(), Settings()))));
}

TEST_F(BidAsk, CategoriesAddUpToTheMarket)
{
    auto total = [&](int categories) {
        EXPECT_TRUE(ShowPane(FormatText("ID='TSE.TW' Freq='101' DataType='%d'", categories)));
        // The row is returned as a copy, which has to outlast the pane, since the next call shows
        // another.
        return BidAskPane().GetRows().back();
    };
    // 0 asks for the whole market, and 111110 for its first five categories. The last digit is
    // left out because that board belongs to OTC.TW.
    auto whole = total(0), parts = total(111110);
    EXPECT_EQ(whole, parts);
    // Taking one category from the whole must leave the lots of the other four: 111110 less 100 is
    // 111010.
    EXPECT_EQ((whole - total(100)).lots, total(111010).lots);
    auto withoutLimits = total(0);
    // The total above leaves UpDownLimit at its default. Setting it to 0 lowers the bid lots but
    // must not touch the trades.
    ASSERT_TRUE(ShowPane("ID='TSE.TW' Freq='101' UpDownLimit='0'"));
    auto row = BidAskPane().GetRows().back();
    EXPECT_LT(row.lots[Bids], withoutLimits.lots[Bids]);
    EXPECT_EQ(row.lots[Trades], withoutLimits.lots[Trades]);
}

TEST_F(BidAsk, TheInspectorReadsTheLines)
{
    ASSERT_TRUE(ShowPane());
    Command(CmdSelectTool + static_cast<UINT>(ToolInspector));
    auto& chart = *Parts().GetChart();
    auto area = chart.GetAreaInfo(0);
    ASSERT_TRUE(area);
    // Bar 12 at five minutes a bar is one hour after nine, hence 10:00:00 below. The height within
    // the area does not matter for the values.
    auto point = chart.PixelToLogic(0, { chart.BarToX(12), area->Rect.CenterPoint().y });
    ASSERT_TRUE(point);
    auto items = chart.GetInspectItems(0, *point);
    ASSERT_EQ(items.size(), 7u);
    EXPECT_EQ(items[0].value, "10:00:00");
    EXPECT_EQ(items[2].name, "單位 : 萬張");
    // The unit is ten thousand lots, so the row's number is divided by 1e4 before it is compared.
    EXPECT_EQ(items[3].value, FormatBidAskNumber(BidAskPane().GetRows()[12].lots[Bids] / 1e4));
    EXPECT_TRUE(chart.IsToolTracking());
}

TEST_F(BidAsk, TellsWhichSideIsLargest)
{
    // The values are bids, offers and trades. Equal ones keep that order, and 5, 7, 6 reads
    // offers, trades, bids.
    const std::pair<BidAskValues, const char*> cases[]
        = { { { 3, 3, 3 }, "買=賣=成" }, { { 3, 3, 1 }, "買=賣>成" }, { { 1, 1, 3 }, "成>買=賣" },
              { { 1, 3, 3 }, "賣=成>買" }, { { 3, 1, 3 }, "買=成>賣" }, { { 5, 7, 6 }, "賣>成>買" } };
    for (auto& [values, text] : cases)
        EXPECT_EQ(FormatOrdering(values), text);
    constexpr int LotsOrdering = 4;
    BidAskRow row { .lots = { 3, 2, 1 } };
    EXPECT_EQ(MakeBidAskCells(row, 1)[LotsOrdering].text, "買>賣>成");
    // The same row without its flag shows dashes in place of an ordering.
    EXPECT_EQ(MakeBidAskCells(row, 1, false)[LotsOrdering].text, "--") << "the last report, after the close";
}

TEST_F(BidAsk, PrintsWhatItShows)
{
    ASSERT_TRUE(ShowPane());
    CClientDC screen(&BidAskPane());
    CDC paper;
    CBitmap sheet;
    paper.CreateCompatibleDC(&screen);
    // Made to match the screen and not the memory DC, which starts with a monochrome bitmap and
    // would lose the colors.
    sheet.CreateCompatibleBitmap(&screen, 1000, 700);
    paper.SelectObject(&sheet);
    BidAskPane().Paint(&paper, 1);
    for (CWnd* part : std::initializer_list<CWnd*> { Parts().GetChart(), Parts().GetTable() }) {
        CClientDC shown(part);
        CRect client;
        part->GetClientRect(client);
        CPoint corner;
        // Turns the part's own corner into pane coordinates, which are those of the printed
        // picture.
        part->MapWindowPoints(&BidAskPane(), &corner, 1);
        // One line of pixels through the middle of each part is compared, leaving out the width of
        // a scrollbar at the right.
        for (int x = 0, y = client.Height() / 2; x < client.right - CFlatScrollbar::Thickness; ++x)
            ASSERT_EQ(paper.GetPixel(corner.x + x, corner.y + y), shown.GetPixel(x, y)) << x;
    }
}

TEST_F(BidAsk, WithoutDataNothingCounts)
{
    ASSERT_TRUE(ShowPane("ID='NONE.TW' Freq='105'"));
    EXPECT_FALSE(Parts().GetChart()->GetAreaInfo(0));
    EXPECT_TRUE(ShowsText(*Parts().GetTable(), "--"));
    // An absent number must read as dashes and not pass for a zero.
    EXPECT_FALSE(ShowsText(*Parts().GetTable(), "0"));
}

TEST_F(BidAsk, SettingsComeBackAsTheyWere)
{
    // Several of these values are out of range. Loading has to replace type 99 and cycle time 0,
    // and turn the table on, since neither part would be shown.
    ASSERT_TRUE(
        ShowPane("ID='OTC.TW' Freq='1' Type='99' CycleTime='0' DataType='100' ChartID='3,77,1' SelectChartID='1' "
                 "ShowChart='0' ShowTable='0' ShowCol='0,0,1' LineWidth='4' BidAskSet='0,0,0,1,0,0'"));
    EXPECT_EQ(Settings().Freq, EveryMinute);
    EXPECT_EQ(Settings().GetStatistic(), StatTotalLots);
    EXPECT_EQ(Settings().CycleTime, 5);
    EXPECT_TRUE(Settings().ShowTable);
    EXPECT_EQ(Settings().GetEffectiveChartIDs(), CBidAskModeData::Statistics { 1 });
    EXPECT_EQ(GetStatisticTabName(StatLots, Settings()), "張數(百張)");

    // Saves, loads into fresh settings and returns the XML, so that two settings can be compared
    // by all they save.
    auto save = [](CBidAskModeData& settings) {
        XmlDocument document;
        auto set = CXmlAttrSet::Create(document.CreateRoot("Mode"), TRUE);
        EXPECT_TRUE(settings.Save(set.get(), 116));
        CBidAskModeData loaded;
        EXPECT_TRUE(loaded.Load(set.get(), 116));
        EXPECT_EQ(loaded.ChartID, settings.ChartID);
        return set->GetXml();
    };
    auto saved = save(Settings());
    CBidAskModeData copy;
    copy.CopyFrom(Settings());
    EXPECT_EQ(save(copy), saved);
}

TEST_F(BidAsk, TheSheetChangesThePaneAndRefusesWhatShowsNothing)
{
    constexpr int ByCategory = 1186, Stocks = 1215, Funds = 1218, Innovation = 1219, Chart = 1199, Table = 1200;
    ASSERT_TRUE(ShowPane());
    // The held clock is ended before the dialog opens.
    clock.reset();
    auto page = [&]() -> CWnd& { return *dynamic_cast<CPropertySheet&>(Dialog()).GetActivePage(); };
    auto click = [&](int id) { page().GetDlgItem(id)->SendMessage(BM_CLICK); };
    // Posted and not sent, so the step returns before the button opens a message or closes the
    // sheet.
    auto press = [](UINT button) { Dialog().PostMessage(WM_COMMAND, button); };
    // The steps are lined up beforehand, because the command below does not return until the sheet
    // is closed.
    frame.Then([&] {
        Look("sheet");
        EXPECT_FALSE(page().GetDlgItem(Stocks)->IsWindowEnabled());
        click(ByCategory);
        press(IDOK); // no category
    });
    frame.Then([&] { press(IDOK); }); // the message
    frame.Then([&] {
        click(Stocks);
        click(Funds);
        // Shown because the market is TSE.TW.
        EXPECT_TRUE(page().GetDlgItem(Innovation)->IsWindowVisible());
        // Both start ticked, so these clicks switch them off, and OK is refused a second time.
        click(Chart);
        click(Table);
        press(IDOK); // nothing to show
    });
    frame.Then([&] { press(IDOK); });
    frame.Then([&] {
        click(Table);
        press(IDOK);
    });
    Command(CmdPaneSettings);
    // Stocks and funds are the first and fourth category, 100000 + 100.
    EXPECT_EQ(Settings().DataType, 100100);
    EXPECT_EQ(Settings().BidAskSet, (std::vector<int> { 1, 0, 0, 1, 0, 0 }));
    EXPECT_FALSE(Parts().GetChart());
    EXPECT_TRUE(Parts().GetTable());
}
