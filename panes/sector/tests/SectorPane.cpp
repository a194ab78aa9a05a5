/*
 * Drives whole sector panes through clicks, keys and messages on a test page. Open puts a pane up
 * from a settings string, and the tests compare what it reports with its table, its chart and its
 * settings. Sectors are followed by symbol where the order may change, because a position then
 * names another one. Where time matters, the market and the clock are moved by hand, and waiting
 * notifications are taken before results are read.
 */
#include "libs/quotes/RwObj.h"
#include "libs/quotes/RwProxy.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/tests/PageWorld.h"
#include "panes/sector/SectorCommands.h"
#include "panes/sector/SectorModeData.h"
#include "panes/sector/SectorPaneWnd.h"
#include "platform/dlg/sheet.h"
#include "platform/testing/clock.h"

namespace {

struct SectorPane : testing::Test, PageWorld {
    SectorPane() { RwConnect(RwRealTime); }

    // Rotation is switched off, since settings without CycleMode load with it on and the pane
    // could then change by itself during a test.
    CSectorPaneWnd& Open(const CString& settings = "GroupID='' GroupIdx='1' GroupSubIdx='1,1' CycleMode='0'")
    {
        EXPECT_TRUE(Show({ { { Tab(ModeSector, settings, 0) } }, { { Tab(ModeSector, settings, 0) } } }));
        return *Pane<CSectorPaneWnd>();
    }
    CGrid& Table(CSectorPaneWnd& pane) { return static_cast<CGrid&>(*pane.GetDlgItem(SectorTableId)); }
    CSectorChart& Chart(CSectorPaneWnd& pane) { return static_cast<CSectorChart&>(*pane.GetDlgItem(SectorChartId)); }
    void ClickHeader(CSectorPaneWnd& pane, int column)
    {
        user.Click(Table(pane), Table(pane).GetColumnRect(column).CenterPoint());
    }
    static std::vector<CString> GetOrder(CSectorPaneWnd& pane)
    {
        std::vector<CString> symbols;
        for (int position = 0; position < pane.GetGroupCount(); ++position)
            symbols.push_back(pane.GetGroupSymbol(position));
        return symbols;
    }
};

TEST_F(SectorPane, SectorsAddUpToTheirMarket)
{
    auto& pane = Open();
    ASSERT_GT(pane.GetGroupCount(), 20);
    double turnover = 0, share = 0, average = 0;
    for (int position = 0; position < pane.GetGroupCount(); ++position) {
        auto& figures = pane.GetFigures(position);
        turnover += figures.turnover.value_or(0);
        share += figures.share.value_or(0);
        average += figures.averageShare.value_or(0);
    }
    auto& market = *pane.GetMarketKey(0);
    // The shares are percent of the whole FieldVolume, but the sectors cover just these two parts
    // of it. So they add up to the ratio checked below and not to 100, as they do for the markets
    // 2 and 3.
    double stocks = market.GetField(market::FieldStockValue) + market.GetField(market::FieldInnovationValue);
    EXPECT_NEAR(turnover, stocks, stocks * 0.005); // some have no industry
    EXPECT_NEAR(share, stocks * 100 / market.GetField(market::FieldVolume), 0.2);
    EXPECT_NEAR(average, share, 15);

    for (auto* foreign : { "GroupID='' GroupIdx='2'", "GroupID='' GroupIdx='3'" }) {
        auto& other = Open(foreign);
        share = 0;
        for (int position = 0; position < other.GetGroupCount(); ++position)
            share += other.GetFigures(position).share.value_or(0);
        EXPECT_NEAR(share, 100, 0.01) << foreign;
    }
}

// A first click on a heading sorts downwards, a second upwards, and a third gives back the order
// the pane opened with. Another heading starts downwards again, whatever the last one was doing.
TEST_F(SectorPane, EachClickOnAHeadingTurnsTheOrder)
{
    auto& pane = Open();
    auto plain = GetOrder(pane);
    auto turnoverOf = [&](int position) { return pane.GetFigures(position).turnover.value_or(0); };
    int last = pane.GetGroupCount() - 1;
    ClickHeader(pane, SectorIndex);
    EXPECT_GT(pane.GetGroupKey(0)->GetField(market::FieldPrice), pane.GetGroupKey(last)->GetField(market::FieldPrice));
    ClickHeader(pane, SectorTurnover);
    EXPECT_GT(turnoverOf(0), turnoverOf(last));
    ClickHeader(pane, SectorTurnover);
    EXPECT_LT(turnoverOf(0), turnoverOf(last));
    ClickHeader(pane, SectorName);
    ClickHeader(pane, SectorName);
    ClickHeader(pane, SectorName);
    EXPECT_EQ(GetOrder(pane), plain);
    EXPECT_EQ(pane.GetSettings()->GetSortColumn(), -1);
}

TEST_F(SectorPane, IsInItsOrderAllDay)
{
    TestClock clock;
    auto& market = TestMarket();
    // New figures reach the pane through notifications, so these have to be used up before the
    // clock sets off the sort.
    auto takeAll = [&] { app.PumpUntil([] { return RwGetNotifyCount() == 0; }); };
    auto& pane = Open();
    ClickHeader(pane, SectorTurnover);
    auto chosen = pane.GetGroupSymbol(pane.GetSelectedPosition());
    market.NextDay();
    takeAll();
    market.Advance(3 * 60 * 60'000);
    takeAll();
    // One second more than the sort interval, so that a sort is due after the last figures came
    // in.
    clock.Advance(app, (Services().GetSysParam()->FieldAutoSortSecs + 1) * 1000, 500);
    // An empty optional is less than one with a value, so sectors without turnover belong at the
    // end.
    for (int position = 1; position < pane.GetGroupCount(); ++position)
        EXPECT_GE(pane.GetFigures(position - 1).turnover, pane.GetFigures(position).turnover) << position;
    EXPECT_EQ(pane.GetGroupSymbol(pane.GetSelectedPosition()), chosen);
}

TEST_F(SectorPane, AClickOnANameOrABarShowsItEverywhere)
{
    auto& pane = Open();
    auto& table = Table(pane);
    auto third = pane.GetGroupSymbol(2);
    auto row = table.GetCellRect(2, SectorName);
    user.Click(table, { row.right - 2, row.CenterPoint().y }); // beside the name
    EXPECT_EQ(pane.GetSelectedPosition(), 0);
    // Only a hit on the name itself selects; the click before, 2 pixels from the cell's right
    // edge, left position 0 selected.
    user.Click(table, { row.left + 40, row.CenterPoint().y });
    EXPECT_EQ(pane.GetSettings()->GetActiveSymbolID(CSectorModeData::PartTable), third);
    EXPECT_EQ(pane.GetSelectedPosition(), 2);

    auto label = Chart(pane).GetLabelRect(4);
    ASSERT_FALSE(label.IsRectEmpty());
    user.Click(Chart(pane), label.CenterPoint());
    EXPECT_EQ(pane.GetSelectedPosition(), 4);
    user.Key(VK_DOWN);
    EXPECT_EQ(pane.GetSelectedPosition(), 5);
    user.Key(VK_SPACE);
    EXPECT_EQ(pane.GetSettings()->GetType(), CSectorModeData::KindShare);
}

// An emptied table leaves the pane without groups for a while. The choice must outlast that, or
// the refilled table would put the pane back on its first sector.
TEST_F(SectorPane, ACatalogThatComesLateKeepsTheChosenSector)
{
    constexpr int Chosen = 3;
    auto& pane = Open();
    pane.ChooseGroup(Chosen);
    std::int16_t table = market::InfoMoneyFlow;
    auto tell = [&] { pane.SendMessage(WM_RW_NOTIFY, RWS_InfoDataChange, reinterpret_cast<LPARAM>(&table)); };
    CStockKey::GetInfoArray(table)->RemoveAll();
    tell();
    EXPECT_EQ(pane.GetGroupCount(), 0);
    CStockKey::SetInfoData(table);
    tell();
    EXPECT_EQ(pane.GetSelectedPosition(), Chosen);
}

TEST_F(SectorPane, OpensWhatIsLeftOfDamagedSettings)
{
    // In turn: no market, a market that isn't in the catalog, a group from another market, and
    // nothing at all. Just the third keeps its market, 4, which counts as national; the others
    // must open one with groups.
    for (auto settings : { "GroupID='G10010030'", "GroupID='' GroupIdx='99' GroupSubIdx='99,1' ActiveSymbolID='x,'",
             "GroupID='' GroupIdx='4' GroupSubIdx='1,1'", "" }) {
        auto& pane = Open(settings);
        EXPECT_GT(pane.GetGroupCount(), 0) << settings;
        EXPECT_EQ(pane.GetSelectedPosition(), 0) << settings;
        EXPECT_EQ(pane.GetSettings()->GetNationalIndex(), CString(settings).Find("'4'") > 0) << settings;
    }
}

TEST_F(SectorPane, TheSheetTakesMarketAndColumns)
{
    auto& pane = Open();
    // The command sent below doesn't return until the sheet is closed, so the steps to take inside
    // it are handed over beforehand.
    frame.Then([&] {
        auto* page = DYNAMIC_DOWNCAST(CPropertySheet, &Dialog())->GetActivePage();
        auto choose = [&](int box, int index) {
            static_cast<CComboBox*>(page->GetDlgItem(box))->SetCurSel(index);
            // SetCurSel doesn't notify the parent, so the message is sent by hand; without it the
            // choice wouldn't reach the settings.
            page->SendMessage(WM_COMMAND, MAKEWPARAM(box, CBN_SELCHANGE));
        };
        // Position 3 is a market without groups, and 1211 is the box of column 4, the first that
        // needs them.
        choose(1277, 3);
        EXPECT_FALSE(page->GetDlgItem(1211)->IsWindowEnabled());
        choose(1277, 0);
        choose(1275, 1);
        EXPECT_TRUE(page->GetDlgItem(1211)->IsWindowEnabled());
        page->CheckDlgButton(1208, FALSE);
        // CheckDlgButton doesn't clear the other button of a pair, so both are set.
        page->CheckDlgButton(1184, FALSE);
        page->CheckDlgButton(1183, TRUE);
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    pane.SendMessage(WM_COMMAND, CmdPaneSettings);
    EXPECT_EQ(pane.GetSettings()->GetGroupSubIdx(), "1,2");
    EXPECT_EQ(pane.GetGroupCount(), 8);
    // Box 1208, unticked in the sheet, belongs to column flag 1.
    EXPECT_FALSE(Table(pane).IsColumnShown(SectorIndex));
    EXPECT_TRUE(Table(pane).IsColumnShown(SectorBar));
    EXPECT_FALSE(Chart(pane).IsWindowVisible());
}

}
