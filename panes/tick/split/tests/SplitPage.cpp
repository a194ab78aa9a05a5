/*
 * Opens a split page from XML and checks which symbols and subcharts its cells show after keys,
 * clicks, commands and changes in the list behind it. The fixture finds the view, the cells and
 * their settings; a page test has to call Open first, because the other helpers look into the page
 * that is open. Press runs the message pump before it returns, and tests whose data arrives later
 * pump until it shows. The last test needs no window and pages a CSplitPageSetting directly.
 */
#include "demo/testing/TestMarket.h"
#include "libs/login/QOSProxy.h"
#include "libs/quotes/RwObj.h"
#include "pages/PageCommands.h"
#include "pages/pane/PaneMessages.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/tick/split/SplitPageView.h"
#include "panes/tick/TickCommands.h"
#include "panes/tick/TickModeData.h"
#include "panes/tick/TickPaneWnd.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"
#include "services/StockList.h"

namespace {

struct SplitPage : testing::Test, PageWorld {
    SplitPage() { RwConnect(RwRealTime); }
    ~SplitPage()
    {
        // The window goes while the base classes, which are destroyed after this body, still
        // exist. A test that failed early may have no view.
        if (auto* view = frame.GetActiveView())
            view->DestroyWindow();
    }

    bool Open(const CString& splitData = {})
    {
        // The split data lands inside a quoted attribute, so callers pass its angle bracket and
        // double quotes as entities.
        return ShowXml(
            "<Page Version='116'><PageData Index='0' Active='0' Size='1000,1000'><PageRule Content='SplitPage' "
            "SplitData='"
            + splitData
            + "'/><Cell Index='0' ModeNo='1' Active='0'><Modes Index='0'><Param Rect='1,1,999,999' Mode='0' "
              "SyncID='-1'/></Modes></Cell></PageData></Page>");
    }
    CSplitPageView& Split() { return *dynamic_cast<CSplitPageView*>(View()); }
    CTickModeData& Settings(int cell) { return *Pane<CTickPaneWnd>(cell)->GetTickModeData(); }
    CString SymbolOf(int cell) { return Settings(cell).GetSymbolID(); }
    void Press(UINT key)
    {
        // Keys go to the pane that has the focus, so cell 0 takes it first, whichever cell was
        // active before.
        Pane(0)->SetFocus();
        user.Key(static_cast<int>(key), {});
        app.Pump();
    }
    void Look(const CString& name)
    {
        // Pictures are written only when the environment names a folder; otherwise this does
        // nothing.
        if (auto* folder = std::getenv("PICTURES"))
            SavePicture(frame, CString(folder) + "/" + name + ".png");
    }
};

}

TEST_F(SplitPage, ANewOneShowsTradesAboveChartsOfThreeSymbols)
{
    ASSERT_TRUE(Open());
    ASSERT_EQ(Split().GetPaneFrameCount(), 6);
    Look("split");
    for (int cell = 0; cell < 3; ++cell) {
        EXPECT_EQ(Settings(cell).GetSubchart(), ChildTrades);
        // Cells count along the upper row first, so with three symbols the cell below 0 is 3 and
        // the one below 2 is 5.
        EXPECT_EQ(Settings(cell + 3).GetSubchart(), ChildChart);
        EXPECT_EQ(SymbolOf(cell), SymbolOf(cell + 3));
        EXPECT_TRUE(Settings(cell).GetShowTitle());
    }
    EXPECT_NE(SymbolOf(0), SymbolOf(1));

    // A page forward and a page back have to end at the same symbol.
    auto first = SymbolOf(0);
    Press(VK_NEXT);
    EXPECT_NE(SymbolOf(0), first);
    Press(VK_PRIOR);
    EXPECT_EQ(SymbolOf(0), first);

    // Cell 4 is in the lower row, so the key has to change that whole row, cell 5 included, and
    // leave the trades above alone.
    Split().SetActiveCell(&Cell(4));
    Press(VK_SPACE);
    EXPECT_EQ(Settings(5).GetSubchart(), Split().GetSetting().SubChart2);
    EXPECT_NE(Split().GetSetting().SubChart2, ChildChart);
    EXPECT_EQ(Settings(0).GetSubchart(), ChildTrades);
}

TEST_F(SplitPage, CommandsChangeHowManyItShowsAndASymbolReachesBothRows)
{
    ASSERT_TRUE(Open());
    Split().SetActiveCell(&Cell(1));
    SendSymbol(Split(), "2454.TW");
    EXPECT_EQ(SymbolOf(1), "2454.TW");
    // Cell 4 lies under cell 1 and shows the same symbol; cell 0 belongs to another column and
    // keeps its own.
    EXPECT_EQ(SymbolOf(4), "2454.TW");
    EXPECT_NE(SymbolOf(0), "2454.TW");

    constexpr UINT FourSymbols = 8022;
    Command(FourSymbols);
    // Four panes for four symbols: here there is no second row, so cell 3 is the fourth symbol and
    // no longer lies under cell 0.
    EXPECT_EQ(Split().GetPaneFrameCount(), 4);
    EXPECT_TRUE(StateOf(FourSymbols).isChecked);
    EXPECT_FALSE(StateOf(page_command::SplitCell).isEnabled);
    Look("four");
    Command(CmdTickFirstChild);
    EXPECT_EQ(Settings(3).GetSubchart(), ChildChart);
    Look("fourcharts");
    Command(CmdFontLarger);
    EXPECT_EQ(Settings(3).GetFontSize(), Split().GetSetting().FontSize);
}

TEST_F(SplitPage, ItIsAsTheUserLeftIt)
{
    // Two symbols in two rows make four panes. The second subchart is no number, which must not
    // keep the page from opening.
    ASSERT_TRUE(Open("&lt;data SymbolCount=&quot;2&quot; SubChart1=&quot;1&quot; SubChart2=&quot;x&quot;/>"));
    EXPECT_EQ(Split().GetPaneFrameCount(), 4);
    EXPECT_EQ(Settings(0).GetSubchart(), ChildChart);
    auto data = Split().GetPageData()->Rule.SplitData;
    // Parsing the text that the page holds has to give back the settings in use, or a saved page
    // would open differently.
    EXPECT_EQ(CSplitPageSetting::Parse(data), Split().GetSetting());
}

TEST_F(SplitPage, TheNineGridSurroundsAnOverview)
{
    ASSERT_TRUE(Open("&lt;data Extra=&quot;QNVSPPage&quot; WatchListID=&quot;3,L01,L0102&quot;/>"));
    ASSERT_EQ(Split().GetPaneFrameCount(), 9);
    Look("ninegrid");
    EXPECT_EQ(Settings(3).GetSubchart(), ChildChart) << "a warrant has no integrated quote";
    // A click on a cell of the grid hands its symbol to cell 3, which the next checks rely on.
    user.Click(*Pane(2), { 50, 60 });
    EXPECT_EQ(SymbolOf(3), SymbolOf(2));
    auto first = SymbolOf(0);
    Press(VK_SPACE);
    EXPECT_EQ(Settings(0).GetSubchart(), ChildChart);
    auto chosen = SymbolOf(3);
    // Paging moves the grid around cell 3 but not the symbol chosen there.
    Press(VK_NEXT);
    EXPECT_NE(SymbolOf(0), first);
    EXPECT_EQ(SymbolOf(3), chosen) << "as in the order entry beside it";
}

TEST_F(SplitPage, ARankingThatMovesLeavesTheStockThatTheUserTyped)
{
    ASSERT_TRUE(Open("&lt;data BaseSymbolIndex=&quot;6&quot; WatchListID=&quot;3,L01,L0101&quot;/>"));
    Split().SetActiveCell(&Cell(1));
    SendSymbol(Split(), "2454.TW");
    // The cells on both sides of the typed one show whether the ranking has moved.
    auto others = [&] { return std::pair(SymbolOf(0), SymbolOf(2)); };
    auto before = others();
    // Stops at the first change. The limit of 120 steps ends the test with a failure if the
    // ranking stands still.
    for (int minute = 0; minute < 120 && others() == before; ++minute) {
        TestMarket().Advance(60'000);
        app.Pump();
    }
    EXPECT_NE(others(), before);
    EXPECT_EQ(SymbolOf(1), "2454.TW");
    EXPECT_EQ(SymbolOf(4), "2454.TW");
    Press(VK_NEXT);
    EXPECT_NE(SymbolOf(1), "2454.TW");
}

TEST_F(SplitPage, ShowsWhatTheUserHoldsOnceItIsKnown)
{
    ASSERT_TRUE(Open("&lt;data WatchListID=&quot;6,&quot;/>"));
    QOSAddTS("broker", "Broker");
    QOSSetTSStatus("broker", 1);
    // The second round drops the first stock, so cell 0 has to move from 2330.TW to 2317.TW: a
    // changed list must replace the old one.
    for (auto* held : { "2330.TW,2317.TW", "2317.TW" }) {
        QOSSetAccountHolding("broker", "9800001", 1, held);
        EXPECT_TRUE(app.PumpUntil([&] { return SymbolOf(0) == CString(held).SpanExcluding(","); })) << SymbolOf(0);
    }
    // One holding is left, so the second column has nothing to show.
    EXPECT_EQ(SymbolOf(1), "Blank");
}

TEST_F(SplitPage, KeepsItsPlaceInAListThatIsNotKnownYet)
{
    // The list is still empty when the page opens. Index 3 has to survive until four holdings
    // arrive, and then names the last of them; a reset to 0 would show 2330.TW.
    ASSERT_TRUE(Open("&lt;data BaseSymbolIndex=&quot;3&quot; WatchListID=&quot;6,&quot;/>"));
    QOSAddTS("broker", "Broker");
    QOSSetTSStatus("broker", 1);
    QOSSetAccountHolding("broker", "9800001", 1, "2330.TW,2317.TW,2454.TW,1101.TW");
    EXPECT_TRUE(app.PumpUntil([&] { return SymbolOf(0) == "1101.TW"; })) << SymbolOf(0);
}

TEST(SplitPageSetting, PagesThroughTheWholeList)
{
    // Going forward past the end starts again at 0: 8 + 4 is beyond 10. Going back from 0 leads to
    // the start of the last page, 8 of 10 but 4 of 8, where the pages come out even. An empty
    // list, or one shorter than a page, stays at 0.
    const struct {
        int count, list, from;
        bool isForward;
        int to;
    } cases[] = {
        { 4, 10, 0, true, 4 },
        { 4, 10, 8, true, 0 },
        { 4, 10, 0, false, 8 },
        { 4, 8, 0, false, 4 },
        { 4, 0, 0, true, 0 },
        { 9, 3, 0, false, 0 },
    };
    for (auto& c : cases) {
        CSplitPageSetting setting { .SymbolCount = c.count, .BaseSymbolIndex = c.from };
        setting.MovePage(c.isForward, c.list);
        EXPECT_EQ(setting.BaseSymbolIndex, c.to) << c.count << " of " << c.list;
    }
}
