/*
 * Drives a real multi-chart pane in a simulated market and checks it by its settings, its list and
 * the texts it draws. The fixture combines a test with KChartWorld: ShowPane opens a page from
 * attributes, and Press, SendSymbol and SendList act on the pane as its users would. Posted work
 * and timers run only when the test pumps messages or advances the clock, so most checks come
 * after one of these. The last two tests need no pane and check plain parsing and arithmetic.
 */
#include "charts/kchart/tests/KChartWorld.h"
#include "charts/tools/FrameToolMgr.h"
#include "libs/files/AttrSet.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/tests/TickStorm.h"
#include "libs/symbols/SymbolListMgr.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "panes/multichart/MultiChartModeData.h"
#include "panes/multichart/MultiChartPaneWnd.h"
#include "platform/testing/modal.h"
#include "services/StockList.h"
#include "util/Values.h"

namespace {

const CString LongList = "ListID='3,L01,L0102' ";

struct MultiChart : testing::Test, KChartWorld {
    // The frame borrows the tool manager. As a member of the fixture it is destroyed before the
    // KChartWorld base, so the destructor must take the pointer back.
    MultiChart() { frame.tools = &tools; }
    ~MultiChart()
    {
        // The view goes first, while the tools it may use still exist.
        if (auto* view = frame.GetActiveView())
            view->DestroyWindow();
        frame.tools = nullptr;
    }

    bool ShowPane(const CString& attributes = {})
    {
        return Show({ { { Tab(ModeMultiChart, "Init='1' " + attributes) } } });
    }
    CMultiChartPaneWnd& MultiPane() { return *Pane<CMultiChartPaneWnd>(); }
    CMultiChartModeData& Settings() { return *MultiPane().GetMultiChartModeData(); }
    CMultiChartBase& Grid() { return MultiPane().GetGrid(); }
    int Count() { return Grid().GetList()->GetCount(); }
    CString SymbolAt(int index)
    {
        CString symbol;
        Grid().GetList()->GetSymbolCodeText(index, symbol);
        return symbol;
    }
    // A chart counts as shown when its title is among the grid's texts.
    bool Shows(int index) { return ShowsText(Grid(), FormatSymbolTitle(SymbolAt(index))); }
    // Pumping at once lets work posted by the key finish before the caller checks anything.
    void Press(UINT key) { MultiPane().SendMessage(WM_KEYDOWN, key), app.Pump(); }
    void Look(const CString& name) { SavePictureOf(frame, name); }

    CFrameToolMgr tools { frame };
};

}

TEST_F(MultiChart, PagesThroughItsListByKeysWheelAndClock)
{
    ASSERT_TRUE(ShowPane(LongList + "VolChart='1'"));
    ASSERT_GT(Count(), 9);
    Look("page1");
    for (int index = 0; index < 9; ++index)
        EXPECT_TRUE(Shows(index)) << SymbolAt(index);
    // The default grid is 3 by 3, so indexes 0 to 8 fill the first page and 9 would begin the
    // second.
    EXPECT_FALSE(Shows(9));

    // The start of the last full page: with 20 symbols it is 11, which shows 11 to 19.
    int last = Count() - 9;
    Press(VK_NEXT);
    // A short list can't move a whole page: with 12 symbols the start stops at 3 instead of 9.
    EXPECT_EQ(Settings().ScreenStart, std::min(9, last));
    Press(VK_DOWN);
    // Enough presses to reach the end from any start, and more than needed: 20 symbols get three,
    // where two would do from the top.
    for (int page = 0; page < Count() / 9 + 1; ++page)
        Press(VK_NEXT);
    EXPECT_EQ(Settings().ScreenStart, last) << "the last page stays full, and keys never begin anew";
    EXPECT_TRUE(Shows(Count() - 1));
    // Half a notch, as WHEEL_DELTA is 120. It must not turn the page.
    MultiPane().SendMessage(WM_MOUSEWHEEL, MAKELONG(0, 60));
    EXPECT_EQ(Settings().ScreenStart, last);
    // Two notches in one message still go back one page only: from 11 to 2.
    MultiPane().SendMessage(WM_MOUSEWHEEL, MAKELONG(0, 240));
    EXPECT_EQ(Settings().ScreenStart, std::max(last - 9, 0));

    Press(VK_SCROLL);
    ASSERT_TRUE(Settings().CycleMode);
    // Brings the last page back, so the clock's next turn has to begin again at 0.
    Press(VK_NEXT);
    Advance(4000);
    EXPECT_EQ(Settings().ScreenStart, 0) << "the clock does";

    // The first page is on show now, so the pane has to move to bring in the last symbol.
    SendSymbol(MultiPane(), SymbolAt(Count() - 1));
    EXPECT_TRUE(Shows(Count() - 1));
}

TEST_F(MultiChart, AllChartsShareOneScaleThatFollowsTheMarket)
{
    ASSERT_TRUE(ShowPane("Col='2' Row='2'"));
    // Turns a height in pixels below an area's top edge back into the value that its scale has
    // there.
    auto percentAt = [&](int area, int y) {
        auto rect = Grid().GetAreaInfo(area)->Rect;
        return Grid().PixelToLogic(area, { rect.CenterPoint().x, rect.top + y })->Value;
    };
    double top = percentAt(0, 0);
    EXPECT_GE(top, 1);
    // Areas 0 and 3 are the first and last of the 2 by 2 grid; equal tops mean that they share a
    // scale.
    EXPECT_NEAR(top, percentAt(3, 0), 0.01);
    EXPECT_TRUE(ShowsText(Grid(), FormatText("%.0f%%", top)));
    EXPECT_TRUE(ShowsText(Grid(), FormatText("-%.0f%%", top)));

    CString symbol = SymbolAt(0), before, after;
    CStockKey key;
    ASSERT_TRUE(key.Setup(symbol));
    key.UpdateQuote();
    key.GetFieldString(market::FieldPrice, before);
    EXPECT_TRUE(ShowsText(Grid(), before));
    // Goes on second by second until the quote differs from the text found before, so the last
    // check can't pass on an unchanged price.
    for (after = before; after == before; key.GetFieldString(market::FieldPrice, after))
        Advance(1000);
    app.Pump();
    EXPECT_TRUE(ShowsText(Grid(), after));
}

TEST_F(MultiChart, ChangedSettingsShowAtOnceAndComeBackAsTheyWere)
{
    ASSERT_TRUE(ShowPane(LongList));
    Press(VK_NEXT);
    // A copy, since auto drops the reference. The pane's own settings stay as they are until
    // OnModeDataChanged gets the edited ones.
    auto edited = Settings();
    edited.Col = 4, edited.Row = 1, edited.Mark = true, edited.MarkID = "TSE.TW", edited.ShowSymbolID = true;
    edited.VolChart = true, edited.LineWidth = 4, edited.CycleTime = 12;
    MultiPane().OnModeDataChanged(&edited);
    app.Pump();
    EXPECT_EQ(Grid().GetAreaCount(), 4);
    // The page was turned before the change, so a start of 0 shows that the pane went back to the
    // top.
    EXPECT_EQ(Settings().ScreenStart, 0);
    EXPECT_TRUE(ShowsText(Grid(), FormatSymbolTitle(SymbolAt(0), {}, TRUE)));
    Look("mark");
    // Right moves by one symbol, not by a page of four.
    Press(VK_RIGHT);
    EXPECT_EQ(Settings().ScreenStart, 1);

    XmlDocument document;
    auto set = CXmlAttrSet::Create(document.CreateRoot("Mode"), TRUE);
    ASSERT_TRUE(Settings().Save(set.get(), 116));
    CMultiChartModeData loaded;
    ASSERT_TRUE(loaded.Load(set.get(), 116));
    XmlDocument again;
    auto second = CXmlAttrSet::Create(again.CreateRoot("Mode"), TRUE);
    // The pane was opened with Init='1', so the loaded settings get the same value before the
    // saved texts are compared.
    loaded.SetInit(1);
    loaded.Save(second.get(), 116);
    // Comparing the whole text catches any attribute that comes back from loading with another
    // value.
    EXPECT_EQ(set->GetXml(), second->GetXml());
}

TEST_F(MultiChart, FollowsARanking)
{
    Seek(90200); // the order changes with each minute
    ASSERT_TRUE(ShowPane("ListID='3,L01,L0101'"));
    std::set<CString> before;
    for (int index = 0; index < 9; ++index)
        before.insert(SymbolAt(index));
    auto name = FindText(Grid(), FormatSymbolTitle(SymbolAt(8)))->rect.CenterPoint();
    user.Click(Grid(), name);
    // Waits for a symbol from outside the first nine. A mere swap among them wouldn't show that
    // the pane takes in newcomers.
    for (int minute = 0; minute < 30 && before.contains(SymbolAt(8)); ++minute)
        Advance(60'000, 60'000);
    ASSERT_FALSE(before.contains(SymbolAt(8)));
    for (int index = 0; index < 9; ++index)
        EXPECT_TRUE(Shows(index)) << SymbolAt(index);
    // Same point as the click above, but the ranking has since put another symbol there, so the
    // two don't make a double click.
    Grid().SendMessage(WM_LBUTTONDBLCLK, MK_LBUTTON, MAKELPARAM(name.x, name.y));
    EXPECT_TRUE(frame.opened.empty()) << "another stock was clicked";
    auto pointer = name;
    // SetCursorPos takes screen coordinates, while the text was found in those of the grid.
    Grid().ClientToScreen(&pointer);
    SetCursorPos(pointer.x, pointer.y);
    ReleaseClock(); // the menus are closed by a timer
    for (bool hasLooked : { false, true }) {
        // The hurried pass comes first: its menu must name no symbol, while the one after a look
        // names the symbol now at index 8.
        user.isHurried = !hasLooked;
        frame.Then([] { menu_tracker::CloseAll(); });
        user.RightClick(Grid(), name);
        EXPECT_EQ(frame.menuSymbol, hasLooked ? SymbolAt(8) : "");
    }
}

TEST_F(MultiChart, FollowsWhatTheUserHolds)
{
    ASSERT_TRUE(ShowPane("ListID='6,'"));
    QOSAddTS("broker", "Broker");
    QOSSetTSStatus("broker", 1);
    // The list appears, grows and then loses its first symbol, so each way of changing is covered.
    for (auto* held : { "2330.TW", "2330.TW,2317.TW", "2317.TW" }) {
        QOSSetAccountHolding("broker", "9800001", 1, held);
        // There may be no list before the first holdings arrive, hence the test for null.
        EXPECT_TRUE(app.PumpUntil([&] { return Grid().GetList() && Grid().GetList()->GetIDsText() == held; })) << held;
        EXPECT_TRUE(Shows(0));
    }
    // Another client's login lets all of them be asked for anew, his perhaps first.
    SetTradeAccounts({ "9800001", "9800002", "9800003" });
    QOSSetAccountHolding("broker", "9800002", 1, "1101.TW");
    QOSSetAccountHolding("broker", "9800003", 1, "1102.TW");
    app.Pump();
    // The answers for the other two accounts must not replace what the first one held before its
    // own answer comes.
    EXPECT_EQ(Grid().GetList()->GetIDsText(), "2317.TW");
    QOSSetAccountHolding("broker", "9800001", 1, "2330.TW");
    EXPECT_TRUE(app.PumpUntil([&] { return Grid().GetList()->GetIDsText() == "2330.TW"; }));
    // With the first account gone, the holdings of the next in order take its place.
    SetTradeAccounts({ "9800002", "9800003" });
    EXPECT_TRUE(app.PumpUntil([&] { return Grid().GetList()->GetIDsText() == "1101.TW"; })) << "of one who has left";
}

TEST_F(MultiChart, ALockedPaneKeepsItsList)
{
    ASSERT_TRUE(ShowPane("LockSymbol='1'"));
    auto list = Settings().ListID;
    SendList(MultiPane(), CListID(ListExplicit, "2330.TW"));
    EXPECT_EQ(Settings().ListID, list);
    // Set directly on the pane's settings, so the same message that was refused is now taken.
    Settings().LockSymbol = false;
    SendList(MultiPane(), CListID(ListExplicit, "2330.TW"));
    app.Pump();
    // One symbol gives one area: the grid isn't padded to nine.
    EXPECT_EQ(Grid().GetAreaCount(), 1);
    EXPECT_TRUE(Shows(0));
}

TEST_F(MultiChart, ItsGroupFollowsFromADeletedListToTheNext)
{
    constexpr int Group = 1;
    auto& lists = *hub->GetSymbolListMgr();
    // Taken from far down the ranking, as the later check needs a symbol that isn't first in the
    // next list too.
    auto gone = GetMostTraded(300).back();
    lists.AddSymbolList("gone", ListUser, "gone", gone);
    lists.SaveSymbolList();
    CString shown = "ListID='" + CListID(ListUser, "gone").ToString() + "' ";
    // Both panes are put in group 1, so the chart in the second must follow the first pane's
    // symbol.
    ASSERT_TRUE(Show({ { { Tab(ModeMultiChart, "Init='1' " + shown, Group) } },
        { { ChartTab(gone, FreqDay, "Watch" + shown, {}, Group) } } }));
    ASSERT_EQ(SymbolAt(0), gone);

    lists.RemoveSymbolList("gone");
    lists.SaveSymbolList();
    // Tells the hub that the lists have changed; the pane is expected to move on after this.
    QosCommand notice { .command = QOSC_SymbolLists };
    hub->SendMessage(WM_QOS_NOTIFY, QOS_Command, reinterpret_cast<LPARAM>(&notice));
    app.Pump();
    ASSERT_NE(SymbolAt(0), gone);
    EXPECT_EQ(KChartWorld::Settings(1).SymbolID, SymbolAt(0));
}

TEST_F(MultiChart, ShowsWhatFitsAndNothingWithoutData)
{
    ASSERT_TRUE(ShowPane(LongList + "VolChart='1' Mark='1' MarkID='TSE.TW'"));
    for (int style = 1; style < ColorStyleCount; ++style) {
        frame.colors.ApplyStyle(style);
        MultiPane().SendMessage(WM_PANE_COLORSCHANGED);
        app.Pump();
        Look(FormatText("style%d", style));
    }
    // Down to a width that can't hold a chart; pictures are taken at each size.
    for (int width : { 700, 400, 150, 20 }) {
        frame.SetWindowPos(nullptr, 0, 0, width, width * 3 / 4, SWP_NOMOVE | SWP_NOZORDER);
        app.Pump();
        Look(FormatText("width%d", width));
    }
    frame.SetWindowPos(nullptr, 0, 0, 1000, 700, SWP_NOMOVE | SWP_NOZORDER);
    // A symbol without data comes first, and the one after it must still be drawn.
    SendList(MultiPane(), CListID(ListExplicit, "NONE.TW,2330.TW"));
    app.Pump();
    Look("unknown");
    EXPECT_TRUE(ShowsText(Grid(), FormatSymbolTitle("2330.TW")));
}

TEST(MultiChartSettings, TakeOnlyWhatMakesSense)
{
    // Each number is judged by itself: in "MC,9,2" the 9 gives way to the default 3 while the 2 is
    // taken. The prefix is case-sensitive.
    const struct {
        CString option;
        int columns, rows;
    } cases[] = {
        { "MC,4,2", 4, 2 },
        { "MC,5", 5, 3 },
        { "MC,,2", 3, 2 },
        { "MC,", 3, 3 },
        { "MC", 3, 3 },
        { "mc,2,2", 3, 3 },
        { "MC,9,2", 3, 2 },
    };
    for (auto& c : cases) {
        CMultiChartModeData settings;
        settings.ApplyOptionParam(c.option);
        EXPECT_EQ(settings.Col, c.columns) << c.option;
        EXPECT_EQ(settings.Row, c.rows) << c.option;
    }
}

TEST(MultiChartAreas, ScalesHaveRoomAboveWhatTheyShow)
{
    // Tops are rounded up to the next hundred: 100 stays 100, but 101 needs 200.
    const std::pair<double, int> changes[] = { { 0, 0 }, { 1, 100 }, { 100, 100 }, { 101, 200 }, { 123.9, 200 } };
    for (auto [change, top] : changes)
        EXPECT_EQ(CalcScaleTop(change), top) << change;
    // Above zero the top is higher than the volume, as 10 gives 12; no volume at all still gives a
    // scale of 6.
    const std::pair<int, int> volumes[] = { { 0, 6 }, { 4, 5 }, { 5, 6 }, { 10, 12 } };
    for (auto [volume, top] : volumes)
        EXPECT_EQ(CalcVolumeTop(volume), top) << volume;
    // An area only 40 high must yield an empty plot, not an inverted rectangle.
    EXPECT_TRUE(MChartAreas::Calc({ CRect(0, 0, 200, 40), 20, CSize(30, 14) }).plot.IsRectEmpty());
}
