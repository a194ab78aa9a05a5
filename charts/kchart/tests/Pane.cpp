/*
 * Drives chart panes with keys, mouse, commands and window messages, then checks their bars,
 * settings, areas, drawn texts or pixels. The fixture joins the test framework to the chart world,
 * and its helpers copy or draw what the chart holds at that moment, so a test can compare a state
 * before and after a step. Area 0 is the main chart and the sub charts follow from 1. Time stands
 * still except where a test calls Advance, Seek or the clock itself.
 */
#include "charts/engine/SmallKChart.h"
#include "charts/indicators/SubBase.h"
#include "charts/kchart/Inspector.h"
#include "charts/kchart/tests/KChartWorld.h"
#include "libs/market/DataSets.h"
#include "libs/market/Exchanges.h"
#include "libs/market/Fields.h"
#include "libs/quotes/ExchAuth.h"
#include "libs/quotes/PriceAge.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/tests/FakeTools.h"
#include "pages/pane/TitleSymbolEntry.h"
#include "ui/SymbolEditToolBar.h"
#include "util/FontCommands.h"

namespace {

// In place of the headlines.
class CTANewsGrid : public CWnd, public IChartNews {
public:
    // Lets the window be created through its MFC runtime class.
    DECLARE_DYNCREATE(CTANewsGrid)

    static constexpr COLORREF Color = RGB(1, 2, 3);

    void ShowPeriod(const CString&, int, int) override { }
    // Fills far more than the 1000 by 700 sheet of the printing test, so a missing clip to the
    // news area would show as this colour elsewhere.
    void DrawTo(CDC& dc) override { dc.FillSolidRect(CRect(0, 0, 2000, 2000), Color); }
};

IMPLEMENT_DYNCREATE(CTANewsGrid, CWnd)

struct KChart : testing::Test, KChartWorld {
    // A failed ASSERT can leave a test while the frame still points at that test's local tools, so
    // the pointer is cleared before the base classes are torn down.
    ~KChart() { frame.tools = nullptr; }

    // A copy, so that it stays as it was when later trades change the series.
    std::vector<TABar> Bars() { return { Chart().GetSeries().GetBars().begin(), Chart().GetSeries().GetBars().end() }; }
    std::vector<int> SubCharts()
    {
        std::vector<int> ids;
        // Starts at 1 to leave out the main chart. The IDs come in the order of the areas.
        for (int area = 1; area < Chart().GetAreaCount(); ++area)
            ids.push_back(Chart().GetSubChart(area)->GetID());
        return ids;
    }
    void Key(int key, std::initializer_list<int> modifiers = {})
    {
        // Keys go to the window with the focus, which an earlier click or another pane may have
        // taken.
        ChartPane().SetFocus();
        user.Key(key, modifiers);
    }
    CPoint CentreOf(int area) { return Chart().GetArea(area).body.CenterPoint(); }

    // Pending paint messages are handled first, or the picture would miss the latest changes.
    std::unique_ptr<Surface> Picture() { return app.Pump(), TakePicture(ChartWnd()); }
    // Both pictures must have the same size, since the loops go by that of `a` alone.
    static int CountDifferences(const Surface& a, const Surface& b)
    {
        int count = 0;
        for (int y = 0; y < a.DeviceHeight(); ++y) {
            for (int x = 0; x < a.DeviceWidth(); ++x)
                count += a.Row(y)[x] != b.Row(y)[x];
        }
        return count;
    }
};

}

TEST_F(KChart, ShowsTodayAsTheQuoteHasIt)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqDay, "ShowDR='1' ShowHighLowPrice='1'"));
    auto count = Bars().size();
    EXPECT_GT(count, 2400u);
    Advance(120'000, 3000);
    auto& key = *ChartPane().GetStockKey();
    using enum market::Field;
    // Trades of the same day change the last bar and add none.
    EXPECT_EQ(Bars().size(), count);
    EXPECT_EQ(Bars().back(),
        (TABar { key.GetTradingDate(), 0, key.GetField(FieldOpen), key.GetField(FieldHigh), key.GetField(FieldLow),
            key.GetField(FieldPrice), 1.0 * key.GetField(FieldVolume) }));
    EXPECT_TRUE(ShowsText(ChartWnd(), Chart().FormatPrice(key.GetField(FieldPrice))));
    EXPECT_TRUE(ShowsText(ChartWnd(), "日線圖"));
    SavePictureOf(frame, "day");
}

TEST_F(KChart, LiveBarsAreThoseThatAFreshLoadGives)
{
    for (auto* symbol : { "2330.TW", "FITX*1.TF" }) {
        for (int frequency : { FreqTick, FreqMin1, FreqMin120, FreqWeek, FreqAdjustedMonth, FreqYear }) {
            // Each of the 12 rounds starts on a new trading day at 10:43:30.
            Seek(104330, 1);
            ASSERT_TRUE(ShowChart(symbol));
            // The chart is first shown by day, so the bars under test come from a change of
            // frequency.
            ChartPane().SetFrequency(frequency);
            auto before = Bars();
            Advance(120'000, 20'000);
            auto live = Bars();
            // Without any change the comparison below would prove nothing about live updates.
            EXPECT_NE(live, before);
            BarSeries fresh;
            // Loads as many bars as the live series has, and compares just that many from the
            // newest end, so the two line up at the last bar.
            fresh.Load(*ChartPane().GetStockKey(), Chart().GetSeries().GetFrequency(), std::ssize(live));
            EXPECT_TRUE(std::ranges::equal(live, fresh.GetBars().last(live.size()))) << symbol << " " << frequency;
        }
    }
}

TEST_F(KChart, ATradeLeavesThePictureAsAFullPaintingWould)
{
    for (auto* attributes : { "LineWidth='1' ShowHighLowPrice='1'", "LineWidth='3' StatusIdx='0'" }) {
        ASSERT_TRUE(ShowChart("2330.TW", FreqMin5, attributes, "<Main2 bBBand='1' bSAR='1'/>"));
        for (int round = 0; round < 6; ++round) {
            Advance(10'000, 2000);
            // What the chart painted by itself after five steps of trades. The second picture
            // follows an Invalidate of the whole window, and not one pixel may differ.
            auto pieced = Picture();
            ChartWnd().Invalidate();
            EXPECT_EQ(CountDifferences(*pieced, *Picture()), 0) << attributes << " " << round;
        }
    }
    SavePictureOf(frame, "minutes");
}

TEST_F(KChart, ScrollsToTheOldestBarAndBack)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqMin5, "", "<Sub2 Index='1' SubChart='0'/><Sub2 Index='2' SubChart='0'/>"));
    auto newest = Picture();
    auto loaded = Bars().size();
    Key(VK_HOME);
    EXPECT_GT(Bars().size(), 3 * loaded);
    // Home has to load everything there is, not just go to the first bar already loaded.
    EXPECT_FALSE(Chart().GetSeries().HasOlder());
    EXPECT_EQ(Chart().GetShownBars().first, 0);
    // With less_equal as the order, two neighbours with the same date and time count as unsorted.
    // The check thus also finds bars doubled where an older piece was joined on.
    EXPECT_TRUE(
        std::ranges::is_sorted(Bars(), std::less_equal(), [](auto& bar) { return std::pair(bar.date, bar.time); }));
    Key(VK_END);
    // Pixel for pixel the first picture, though the series has more than tripled.
    EXPECT_EQ(CountDifferences(*newest, *Picture()), 0);

    Key(VK_ADD);
    EXPECT_EQ(Chart().GetBarWidth(), 10);
    EXPECT_TRUE(Chart().GetView().ShowsNewest());
    // With Ctrl, Home changes the bar width, here from 10 to 8.
    Key(VK_HOME, { VK_CONTROL });
    EXPECT_EQ(Chart().GetBarWidth(), 8);

    // One step left takes the view off the newest bar, so it should no longer follow the market.
    Key(VK_LEFT);
    // The bar is kept by value, as an index alone wouldn't show whether the view still starts at
    // the same bar. Ten minutes are enough for new 5-minute bars.
    auto shown = Bars()[Chart().GetShownBars().first];
    Advance(600'000, 60'000);
    EXPECT_EQ(Bars()[Chart().GetShownBars().first], shown) << "new bars don't move a view of the past";
}

TEST_F(KChart, FollowsTheThumbOfItsScrollBar)
{
    ASSERT_TRUE(ShowChart("2330.TW"));
    int newest = Chart().GetShownBars().first;
    // The horizontal bar is told from a vertical one by being wider than it is high.
    for (auto* child = ChartPane().GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT)) {
        CRect bar;
        child->GetClientRect(bar);
        // Presses four pixels before the end part of the bar, where the thumb lies while the
        // newest bars are shown, and drags to the middle.
        if (child->IsKindOf(RUNTIME_CLASS(CFlatScrollbar)) && bar.Width() > bar.Height())
            user.Drag(*child, { bar.right - ScrollBarPart::Thickness - 4, 8 }, { bar.right / 2, 8 });
    }
    // Half way along the bar is about half of the first position: 2000 would have to become 1000,
    // give or take 200.
    EXPECT_NEAR(Chart().GetShownBars().first, newest / 2, newest / 10);
    EXPECT_EQ(ChartPane().GetScrollInfo(SB_HORZ).nPos, Chart().GetShownBars().first);
}

TEST_F(KChart, ThePriceAboveTheChartTellsHowFreshItIs)
{
    ASSERT_TRUE(ShowChart("2330.TW"));
    // Makes sure that no other text of the chart is a "d", on which the next check relies.
    EXPECT_FALSE(ShowsText(ChartWnd(), "d"));
    ExchAuthTable rights;
    rights.Add(market::ExchangeTaiwan, "D20");
    SetExchAuthTable(rights);
    // The table was changed behind the chart's back, so the test asks for the repaint itself.
    ChartWnd().Invalidate();
    EXPECT_TRUE(ShowsText(ChartWnd(), "d"));
    SavePictureOf(frame, "delayed");
    // Clears the table again, so that the next symbol is shown without that right.
    SetExchAuthTable({});
    ASSERT_TRUE(ShowChart("2509.TW"));
    Seek(101000);
    EXPECT_TRUE(ShowsText(ChartWnd(), "!")) << "suspended";
    Key(VK_HOME);
    EXPECT_FALSE(ShowsText(ChartWnd(), "!")) << "an old bar's close is no price of now";
}

TEST_F(KChart, AddsChangesSizesMagnifiesAndRemovesAreas)
{
    ASSERT_TRUE(ShowChart("2330.TW"));
    user.Click(ChartWnd(), CentreOf(1));
    // The new chart, 1001, goes right below the clicked area 1 and pushes 1004 from area 2 to 3.
    Command(CmdAddIndicator + int(IndicatorRSI));
    EXPECT_EQ(SubCharts(), (std::vector { 2001, 1001, 1004, 1002 }));
    // Space moves the choice on to the next area, so the command replaces 1004 and leaves the new
    // 1001 alone.
    Key(VK_SPACE);
    Command(CmdSetIndicator + int(IndicatorCCI));
    EXPECT_EQ(SubCharts(), (std::vector { 2001, 1001, 1016, 1002 }));

    Key(VK_F9);
    // A magnified area hides the other sub charts and fills the plot, but it's found at index 1
    // here, as index 0 stays with the main chart.
    EXPECT_EQ(SubCharts(), std::vector { 1016 });
    EXPECT_EQ(Chart().GetArea(1).rect, Chart().GetFrame().plot);
    Key(VK_F9);
    // The typed text removes the chosen area, 1016, after the second F9 has brought the others
    // back.
    EXPECT_TRUE(ChartPane().HandleKeyText("/05"));
    EXPECT_EQ(SubCharts(), (std::vector { 2001, 1001, 1002 }));

    // The top of area 1 is the divider between it and the main chart.
    int divider = Chart().GetArea(1).rect.top, below = Chart().GetArea(2).rect.top;
    user.Drag(ChartWnd(), { 100, divider }, { 100, divider - 60 });
    ChartPane().SetFrequency(FreqWeek);
    EXPECT_EQ(SubCharts(), (std::vector { 2001, 1004, 1002 })) << "each frequency has its own";
    ChartPane().SetFrequency(FreqDay);
    // The moved divider survives the trip to another frequency and back. Area 2 hasn't moved, so
    // area 1 took its 60 pixels from the main chart alone.
    EXPECT_EQ(Chart().GetArea(1).rect.top, divider - 60);
    EXPECT_EQ(Chart().GetArea(2).rect.top, below);
    EXPECT_EQ(document.GetChangeLevel(), 2);

    Command(CmdHideMainChart);
    // A hidden main chart keeps index 0 but has no area info.
    EXPECT_FALSE(Chart().GetAreaInfo(0));
    ChartPane().ExecuteKBCommand(9242);
    EXPECT_EQ(Chart().GetArea(0).rect, Chart().GetFrame().plot);
    // From here the test runs without its clock, so no Advance or Seek may follow.
    clock.reset();
    Answer(IDOK);
    Command(CmdRemoveArea);
    EXPECT_TRUE(Chart().GetAreaInfo(0)) << "the last one stays";
}

TEST_F(KChart, ADividerIsLetGoWhenAnAreaBesideItVanishes)
{
    ASSERT_TRUE(ShowChart("2330.TW"));
    CPoint divider(100, Chart().GetArea(1).rect.top);
    // The button stays down while the command takes away the area above the divider. The move that
    // follows must not bring that area back.
    user.Press(ChartWnd(), divider);
    Command(CmdHideMainChart);
    user.Move(ChartWnd(), divider - CSize(0, 60));
    EXPECT_FALSE(Chart().GetAreaInfo(0));
    user.Release(ChartWnd(), divider);
    EXPECT_FALSE(Chart().GetAreaInfo(0));

    divider.y = Chart().GetArea(2).rect.top;
    user.Press(ChartWnd(), divider);
    // Shrinks the window one pixel at a time down to a height of 1 with the divider still held, so
    // areas run out of room in the middle of a drag. There is nothing to compare: the chart just
    // has to get through it.
    for (int height = divider.y + 100; height > 0; --height) {
        ChartWnd().SetWindowPos(nullptr, 0, 0, 400, height, SWP_NOMOVE | SWP_NOZORDER);
        for (int move = 0; move < 2; ++move)
            ChartWnd().SendMessage(WM_MOUSEMOVE, MK_LBUTTON, MAKELPARAM(divider.x, divider.y));
    }
}

TEST_F(KChart, ShowsTheFirstOfItsListWhereADeliveredPageNamesNoSymbol)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqDay, "UseUserList='1' WatchListID='0,'"));
    Settings().ApplyUserOptions();
    // The user options have emptied the symbol, which is the state that Initialize has to fill.
    ASSERT_EQ(Settings().SymbolID, "");
    ChartPane().Initialize();
    // Asks for some symbol, not a certain one, since the page doesn't spell out the list.
    EXPECT_NE(Settings().SymbolID, "");
    EXPECT_FALSE(Bars().empty());
}

TEST_F(KChart, FollowsStepsAndRotatesThroughItsList)
{
    CString list = "WatchListID='5,2330.TW,2317.TW,TSE.TW' SymbolCycleTime='2'";
    // Both charts have SyncID 0, so the second follows the first. Only the first has a list and a
    // cycle time.
    ASSERT_TRUE(
        Show({ { { ChartTab("2330.TW", FreqDay, list, "", 0) } }, { { ChartTab("2330.TW", FreqWeek, "", "", 0) } } }));
    Advance(1000);
    Key(VK_PRIOR);
    // A step back from the first entry wraps round to the last, and the follower goes along.
    EXPECT_EQ(Settings(1).SymbolID, "TSE.TW");
    ChartPane().Edit([](CKChartModeData& settings) { settings.SymbolRotate = true; });
    // One cycle of two seconds leads from the last entry on to the first.
    Advance(2000);
    EXPECT_EQ(Settings().SymbolID, "2330.TW");
    ChartWnd(1).SetCapture(); // the user draws on the chart that follows
    // Time for two more cycles, which would have changed the symbol twice if the rotation didn't
    // wait for the mouse to be released.
    Advance(4000);
    EXPECT_EQ(Settings(1).SymbolID, "2330.TW");
    ReleaseCapture();

    SendSymbol(ChartPane(), "NOSUCH.TW");
    // The unknown symbol is refused for itself. The lock then has to refuse one that exists and is
    // in the list.
    Settings().LockSymbol = true;
    SendSymbol(ChartPane(), "2317.TW");
    EXPECT_EQ(Settings().SymbolID, "2330.TW");
    // This message gets past the lock. The text can be passed as a bare pointer because
    // SendMessage returns only after it was handled.
    ChartPane().SendMessage(WM_PANE_FORCESYMBOL, reinterpret_cast<WPARAM>("2317.TW;M_0_2"));
    ChartPane().Edit([](CKChartModeData& settings) { settings.GetAreas().SetLayoutFocus(1); });
    // Nothing stands before the semicolon, so 2317.TW stays. The three sub charts named here and
    // the main chart make the 4 areas.
    ChartPane().SendMessage(WM_PANE_FORCESYMBOL, reinterpret_cast<WPARAM>(";S0_1001,S1_2001_7,S2_1004"));
    EXPECT_EQ(Chart().GetAreaCount(), 4) << "what the address names isn't hidden by a magnified area";
    EXPECT_TRUE(Chart().GetSeries().GetKey()->IsMyID("2317.TW"));
    EXPECT_TRUE(Chart().GetArea(0).scale.IsLogarithmic());
}

TEST_F(KChart, ADoubleClickOnTheNameIsForTheSymbolThatWasPressed)
{
    ASSERT_TRUE(Show({ { { ChartTab("2330.TW") } }, { { ChartTab("1101.TW") } } }));
    auto& chart = ChartWnd();
    auto place = FindText(chart, "晶圓代工(2330)")->rect.CenterPoint();
    chart.SendMessage(WM_LBUTTONDOWN, 0, MAKELPARAM(place.x, place.y));
    // Changes the symbol between the press and the double click, as a rotating list may do under
    // the user's hand.
    ChartPane().SendMessage(WM_PANE_SETSYMBOL, reinterpret_cast<WPARAM>("2317.TW")); // it goes through its list
    chart.SendMessage(WM_LBUTTONDBLCLK, 0, MAKELPARAM(place.x, place.y));
    app.Pump();
    // With no page opened, the loop below would pass without checking anything.
    ASSERT_FALSE(frame.opened.empty());
    for (auto& page : frame.opened)
        EXPECT_GE(page.Find("2330.TW"), 0) << page;
}

TEST_F(KChart, CatchesUpWithWhatHappenedWhileItWasHidden)
{
    ASSERT_TRUE(Show({ { { ChartTab("2330.TW"), Tab(ModeUnassigned) } } }));
    auto& pane = ChartPane();
    auto count = Bars().size();
    pane.Activate(false);
    // Two trading days pass while the pane is inactive, hence two more day bars once it's active
    // again.
    Seek(100000, 2);
    pane.Activate(true);
    EXPECT_EQ(Bars().size(), count + 2);
    EXPECT_TRUE(Chart().GetView().ShowsNewest());
}

TEST_F(KChart, TellsTheInspectedBarEverywhere)
{
    FakeTools tools;
    frame.tools = &tools;
    ASSERT_TRUE(ShowChart("2330.TW"));
    user.DoubleClick(ChartWnd(), CentreOf(0));
    EXPECT_EQ(tools.tool, ToolInspector);
    ChartPane().SendMessage(WM_PANE_SHOWTOOL, ToolInspector, TRUE);
    // The point under the centre of area 2 supplies the date and prices that all the windows below
    // must agree on.
    auto point = *ChartWnd().PixelToLogic(2, CentreOf(2));
    // Called directly, so the test doesn't depend on how the mouse leads here.
    ChartWnd().OnPointInspected(2, &point);
    app.Pump();
    auto date = ChartWnd().FormatBarTime(point);
    EXPECT_TRUE(ShowsText(ChartWnd(), date));
    EXPECT_TRUE(ShowsText(*ChartPane().GetInspectWnd(), date));
    EXPECT_TRUE(ShowsText(*ChartPane().GetInspectWnd(), Chart().FormatPrice(point.Low)));
    SavePictureOf(frame, "inspected");

    // The key is made of the indicator's ID, its parameters and, last, its area.
    EXPECT_EQ(ChartWnd().GetToolKey(2), "1004,12,26,9,2");
    Command(CmdAddIndicator + int(IndicatorRSI));
    // The added chart moves 1004 from area 2 to 3. The key is looked up without its last number,
    // so the indicator is found by what it is, not by where it was.
    EXPECT_EQ(ChartWnd().ParseToolKey("1004,12,26,9"), 3) << "a figure follows its indicator";

    CInspector bar;
    ASSERT_TRUE(bar.Create(frame, 44300, 59425));
    bar.UpdateItems(ChartWnd(), CentreOf(0), ChartWnd().GetInspectItems(0, point));
    app.Pump();
    EXPECT_TRUE(ShowsText(bar, date));
    SavePictureOf(*bar.GetFloatingFrame(), "floating");
    // The floating frame outlives WM_CLOSE, which hands the pointer tool back, so the test
    // destroys it itself.
    bar.GetFloatingFrame()->SendMessage(WM_CLOSE);
    EXPECT_EQ(tools.tool, ToolPointer);
    bar.GetFloatingFrame()->DestroyWindow();
    // `tools` is about to go out of scope.
    frame.tools = nullptr;
}

TEST_F(KChart, AreasOfOtherSymbolsKeepTheirFiguresApart)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqDay, "",
        "<Sub7 Index='0' SubChart='1' ID='0,37' nParam='1,0,0,0' Param='TSE.TW'/>"
        "<Sub7 Index='1' SubChart='1' ID='0,37' nParam='1,0,0,0' Param='OTC.TW'/>"));
    // Both areas show indicator 37 with equal numbers, so the symbol in the key is what tells them
    // apart.
    EXPECT_EQ(ChartWnd().GetToolKey(1), "37,TSE.TW,0,0,1");
    EXPECT_EQ(ChartWnd().GetToolKey(2), "37,OTC.TW,0,0,2");
    EXPECT_EQ(ChartWnd().ParseToolKey("37,OTC.TW,0,0"), 2);
}

TEST_F(KChart, OffersASymbolBoxWhenTheMouseRestsOnTheName)
{
    Services().GetSysParam()->SymbolToolBar = true;
    ASSERT_TRUE(ShowChart("2330.TW"));
    user.Move(ChartWnd(), { 50, 12 });
    // The clock alone moves, which lets the mouse rest for 2.1 seconds without any trade.
    clock->Advance(app, 2100);
    auto* bar = dynamic_cast<CQOSymbolEditToolBar*>(ChartWnd().GetDlgItem(PaneSymbolBarId));
    ASSERT_TRUE(bar && bar->IsWindowVisible());
    EXPECT_EQ(bar->GetSymbolText(), "2330.TW");
    SavePictureOf(frame, "entry");
    user.Key(VK_ESCAPE);
    EXPECT_FALSE(bar->IsWindowVisible());

    // One pixel further is a new movement, from which the mouse can come to rest again after
    // Escape.
    user.Move(ChartWnd(), { 51, 12 });
    clock->Advance(app, 2100);
    user.Type("2317.TW");
    user.Key(VK_RETURN);
    // The typed text has replaced the old symbol in the box, not been added to it.
    EXPECT_EQ(Settings().SymbolID, "2317.TW");
    EXPECT_FALSE(bar->IsWindowVisible());
}

TEST_F(KChart, BearsEverySizeSymbolAndSetting)
{
    // Zero, negative and huge periods, unknown IDs and a gap in the indexes, as a damaged or
    // foreign page might hold them.
    CString absurd = "<Main7 Type='3' Coord='2' MA='0,-5,2000000000,1,1,1' bIKH='1' IKH='0,99999,0' YRatio='-1'/>"
                     "<Sub7 Index='0' ID='0,999'/><Sub7 Index='5' SubChart='1'/>";
    for (auto* symbol : { "2330.TW", "NOSUCH.TW", "TSE.TW", "0700.HK" }) {
        ASSERT_TRUE(
            ShowChart(symbol, FreqDay, "StatusIdx='77' LineWidth='900' NullSize='-4' FixedShowInspectWnd='1'", absurd));
        for (CSize size : { CSize(40, 30), CSize(200, 120), CSize(1000, 700) }) {
            frame.MoveWindow(CRect(CPoint(), size));
            // F9, Space, F9 magnifies an area, moves the choice on while magnified and goes back,
            // at each size down to 40 by 30.
            for (int key : { VK_HOME, VK_F9, VK_SPACE, VK_F9, VK_SUBTRACT, VK_END })
                Key(key);
            Advance(2000);
        }
        // A symbol without a key must show no bars, and one with a key must show some.
        EXPECT_EQ(Bars().empty(), !ChartPane().GetStockKey()) << symbol;
    }
}

TEST_F(KChart, TitlesGiveWayToWhatTheyName)
{
    ASSERT_TRUE(ShowChart("2330.TW"));
    for (int height = 160; height < 480; height += 8) {
        frame.MoveWindow(CRect(0, 0, 600, height));
        app.Pump();
        for (int index = 0; index < Chart().GetAreaCount(); ++index) {
            auto& area = Chart().GetArea(index);
            // An area either keeps at least the lowest height for its body or gives up its title,
            // in which case the body is the whole area but one pixel.
            EXPECT_TRUE(area.body.Height() >= CTASubBase::LowestArea || area.body.Height() == area.rect.Height() - 1)
                << index << " at " << height;
        }
    }
}

TEST_F(KChart, TheLargestLettersLeaveItMostOfItsCell)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqDay, "Init='1' FontSize='96' ShowHighLowPrice='1'"));
    for (CSize size : { CSize(1000, 700), CSize(426, 310), CSize(300, 240) }) {
        frame.MoveWindow(CRect(CPoint(), size));
        app.Pump();
        SavePictureOf(frame, FormatText("largest-%d", size.cx));
        auto& plot = Chart().GetFrame().plot;
        // At 426 by 310, for example, the plot must be wider than 213 and higher than 155.
        EXPECT_GT(plot.Width(), size.cx / 2);
        EXPECT_GT(plot.Height(), size.cy / 2);
    }
    EXPECT_EQ(Settings().GetFontSize(), 96) << "that of the settings stays";
    // The shown font is cut down to what the cell has room for, while the setting keeps its 96.
    int shown = Settings().GetShownFont().GetSize();
    // The step has to start from the shown size. One step down from 96 would still be cut to the
    // same size, and the user would see nothing happen.
    Settings().ChangeFontSize(CmdFontSmaller);
    EXPECT_LT(Settings().GetShownFont().GetSize(), shown) << "a step that is seen";

    Settings().SetFontSize(0);
    EXPECT_EQ(Settings().GetShownFont().GetSize(), 0) << "the default has room";
    // A large default font is held to the same limit as one set on the pane, so the result equals
    // the earlier size.
    Services().GetSysParam()->DefaultFont = 96;
    EXPECT_EQ(Settings().GetShownFont().GetSize(), shown);
}

TEST_F(KChart, ItsTitleIsBrightAgainWithLiveQuotes)
{
    auto set = [&](bool areLive) {
        // The flag is set before the style, so that the colours are made anew with it.
        SetQuotesLive(areLive);
        frame.colors.ApplyStyle(0);
    };
    set(false);
    ASSERT_TRUE(ShowChart("TSE.TW", FreqWeek));
    app.Pump();
    set(true);
    // The colours changed in the frame, and the pane has to be told.
    ChartPane().SendMessage(WM_PANE_COLORSCHANGED);
    app.Pump();
    CClientDC chart(&ChartWnd());
    auto wanted = GetSymbolColor("TSE.TW", &frame.colors);
    int bright = 0;
    // Looks at the strip above the plot, where the title stands. Blended edges of letters don't
    // match exactly, so a single pixel of the full colour is enough.
    for (int y = 0; y < Chart().GetFrame().plot.top; ++y) {
        for (int x = 0; x < 100; ++x)
            bright += chart.GetPixel(x, y) == wanted;
    }
    EXPECT_GT(bright, 0);
}

TEST_F(KChart, PrintsWhatItShows)
{
    ASSERT_TRUE(ShowChart("TSE.TW", FreqWeek, "FixedShowInspectWnd='1'"));
    for (int style : { 1, 2 }) {
        frame.colors.ApplyStyle(style);
        ChartPane().SendMessage(WM_PANE_COLORSCHANGED);
        app.Pump();
        SavePictureOf(frame, FormatText("style%d", style));
    }
    Command(CmdShowNews);
    app.Pump();
    CClientDC screen(&ChartPane());
    CDC paper;
    CBitmap sheet;
    paper.CreateCompatibleDC(&screen);
    // Made to match the screen, not `paper`: a new memory DC holds a monochrome bitmap, and one
    // compatible with it would have no colours.
    sheet.CreateCompatibleBitmap(&screen, 1000, 700);
    paper.SelectObject(&sheet);
    ChartPane().Paint(&paper, 1);
    CClientDC chart(&ChartWnd());
    CPoint corner;
    // Gives the chart window's corner in the pane's coordinates, in which the sheet was painted.
    ChartWnd().MapWindowPoints(&ChartPane(), &corner, 1);
    // One row through the middle of the main chart stands for the whole, and the first pixel that
    // differs ends the test.
    for (int x = 0, y = CentreOf(0).y; x < Chart().GetFrame().plot.right; ++x)
        ASSERT_EQ(paper.GetPixel(corner.x + x, y), chart.GetPixel(x, y)) << x;
    auto news = Chart().GetFrame().areas.back();
    EXPECT_EQ(paper.GetPixel(corner.x + news.CenterPoint().x, news.CenterPoint().y), CTANewsGrid::Color);
    // Five pixels above the news area its colour must be gone, so the news stayed within its
    // place.
    EXPECT_NE(paper.GetPixel(corner.x + news.CenterPoint().x, news.top - 5), CTANewsGrid::Color);
}

TEST_F(KChart, TellsOfAnExDateUnderTheMouse)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqMonth, "ShowDR='1'"));
    auto& key = *ChartPane().GetStockKey();
    // The last entry is the latest ex-date. Its first string is the date and its second a text
    // that the tip has to contain.
    auto& event = *key.GetDBItemStringArrayAt(market::ItemExDates, key.GetDBItemCount(market::ItemExDates) - 1);
    // On a monthly chart the date falls inside a bar, so the bar is looked up by date rather than
    // matched by its own.
    auto bar = *ChartWnd().GetBar(*ChartWnd().FindBar(std::atoi(event[0]), 0));
    user.Move(ChartWnd(), { ChartWnd().BarToX(bar.BarIndex), ChartWnd().ValueToY(0, bar.High) - 10 });
    // The first window among the frame's siblings is the topmost one, where an open tip lies.
    auto* tip = frame.GetWindow(GW_HWNDFIRST);
    ASSERT_TRUE(tip);
    EXPECT_TRUE(std::ranges::any_of(DrawnTexts(*tip), [&](auto& drawn) { return drawn.text.Find(event[1]) >= 0; }));
    SavePictureOf(*tip, "tip");
}

TEST_F(KChart, TheSmallChartKeepsUpWithItsSymbol)
{
    struct Host : ForwardedGeometry<CToolPaneBase> {
        const IChartGeometry& GetGeometry() const override { return small.GetChart(); }
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            // The chart hears of the notification first, and then it goes on to the base class
            // like other messages.
            if (message == WM_RW_NOTIFY)
                small.OnDataNotify(DataNotify::FromMessage(wParam, lParam));
            if (message != WM_PAINT)
                return CWnd::WindowProc(message, wParam, lParam);
            // WM_PAINT ends here. CPaintDC also validates the window, without which Windows would
            // go on sending the message.
            CPaintDC dc(this);
            return small.Draw(dc, dc.m_ps.rcPaint), 0;
        }
        SmallKChart small { *this, {} };
    };
    // Declared before the host, so it's destroyed after the chart that was given its address.
    CStockKey key;
    ASSERT_TRUE(key.Setup("2330.TW"));
    Host host;
    host.Create(nullptr, "", WS_CHILD | WS_VISIBLE | WS_CLIPCHILDREN, CRect(0, 0, 420, 260), &frame, 1);
    // Without this the host gets no WM_RW_NOTIFY, and the chart would stay at its first bars. It's
    // undone before the window is destroyed.
    hub->AddNotifyWnd(host);
    host.small.Show(&key, CModeData(), FreqMin1);
    Advance(300'000, 30'000);
    EXPECT_EQ(host.GetBar(host.GetShownBars().last)->Close, key.GetField(market::FieldPrice));
    EXPECT_EQ(host.GetAreaCount(), 2);
    SavePictureOf(host, "small");
    hub->RemoveNotifyWnd(host);
    host.DestroyWindow();
}

TEST_F(KChart, ADividendIsNoLossOfTheDay)
{
    constexpr int NextYear = 300;
    auto& world = Market().TheWorld();
    int today = market::TradingDayNumber(market::DateOf(Market().Now()));
    // Looks 300 trading days ahead, so that the last event found lies in the future of the demo
    // market.
    auto& events = world.prices.HistoryBefore(Market().Symbols()->Find("2330.TW"), today + NextYear)->events;
    ASSERT_GT(events.back().day, today);
    // Goes to the ex-date itself: for an event 40 trading days off, Seek moves by 40.
    Seek(100000, events.back().day - today);
    ASSERT_TRUE(ShowChart("2330.TW"));
    Advance(2000);
    auto& key = *ChartPane().GetStockKey();
    auto& series = Chart().GetSeries();
    // On that day the reference price differs from the previous close. If they were equal, a
    // change wrongly counted from the close would go unnoticed.
    ASSERT_NE(key.GetField(market::FieldReference), series[series.GetCount() - 2].close);
    CString ratio;
    key.GetFieldString(market::FieldChangeRatio, ratio);
    // The ratio is drawn in brackets and must be the quote's own, which makes the dividend no part
    // of the day's change.
    EXPECT_TRUE(std::ranges::any_of(DrawnTexts(ChartWnd()), [&](auto& drawn) {
        return drawn.text.Find("(" + ratio + ")") >= 0;
    })) << ratio;
}

TEST_F(KChart, VolumesAreInLotsAsInTheQuote)
{
    for (auto* symbol : { "2330.TW", market::ScriptSymbols::EmergingBefore }) {
        ASSERT_TRUE(ShowChart(symbol));
        CString volume;
        ChartPane().GetStockKey()->GetFieldString(market::FieldVolume, volume);
        auto& series = Chart().GetSeries();
        // The bar's volume times the unit of its series gives the quote's figure. The tolerance of
        // 1 leaves room for rounding in the quote's text.
        EXPECT_NEAR(series.GetBars().back().volume * series.GetVolumeUnit(), std::atof(volume), 1) << symbol;
    }
}
