/*
 * Tests the settings of a tick page: saving and loading them as XML, repairing bad values, reading
 * an address, and keeping benchmarks for each symbol. Most tests write with one object and read
 * into a second, so nothing passes except through the stored text. The last test is separate and
 * checks the window of minutes behind the inner and outer volumes.
 */
#include "libs/files/AttrSet.h"
#include "pages/pane/ModeTemplate.h"
#include "pages/pane/PaneData.h"
#include "panes/tick/InOutVolumes.h"
#include "panes/tick/tests/TickWorld.h"

namespace {

class TickSettings : public testing::Test, public TickWorld {
protected:
    void SetUp() override
    {
        ASSERT_TRUE(stored.LoadText("<Mode/>"));
        set = CXmlAttrSet::Create(stored, TRUE);
        saved.SetInit(1);
    }

    // Declared before the attribute set that is made over it, so it is destroyed after it.
    XmlDocument stored;
    AttrSetPtr set;
    CTickModeData saved, loaded;
};

TEST_F(TickSettings, ComeBackAsTheyWereSaved)
{
    saved.SetActiveSymbol("2330.TW", TRUE);
    saved.SetLayout(LayoutChartAbove);
    saved.SetShowAvgLine(0);
    saved.SetSelectRotatePaneIDs({ 3, 5 });
    saved.SetGridSortState(4, 1, ChildReferences);
    saved.SetOddPrice(true);
    ASSERT_TRUE(saved.Save(set.get(), 116));
    // A setting that was left alone is not written.
    EXPECT_FALSE(set->GetNode().HasAttribute("PVHZoom"));

    ASSERT_TRUE(loaded.Load(set.get(), 116));
    EXPECT_EQ(loaded.GetSymbolID(), "2330.TW");
    EXPECT_EQ(loaded.GetLayout(), LayoutChartAbove);
    EXPECT_EQ(loaded.GetShowAvgLine(), 0);
    EXPECT_EQ(loaded.GetRotateList(), (std::vector<UINT> { 3, 5 }));
    EXPECT_EQ(loaded.GetGridSortState(ChildReferences).column, 4);
    EXPECT_TRUE(loaded.GetOddPrice());
    EXPECT_EQ(loaded.GetBestBuySellQdtType(), 3);
    // The number is the version the text is read as. The same stored value comes back as 3 for 116
    // and as 4 for 109.
    ASSERT_TRUE(loaded.Load(set.get(), 109));
    EXPECT_EQ(loaded.GetBestBuySellQdtType(), 4);
}

TEST_F(TickSettings, ComeBackAsTheUsersDefaults)
{
    // Looks the defaults up on each call, as loading them may put another object in their place.
    auto getDefaults = [] { return dynamic_cast<CTickModeData*>(GetModeTemplate()->GetModeData(ModeTick)); };
    saved.SetShowInd(1);
    getDefaults()->CopyFrom(saved);
    ASSERT_TRUE(WriteDefaultPageXml() && LoadUserDefaults());
    EXPECT_EQ(getDefaults()->GetShowInd(), 1);
    EXPECT_EQ(getDefaults()->GetBestBuySellQdtType(), saved.GetBestBuySellQdtType());
}

TEST_F(TickSettings, RepairWhatADamagedPageSays)
{
    // A node without any settings is refused.
    EXPECT_FALSE(loaded.Load(set.get(), 116));
    saved.Save(set.get(), 116);
    // Below every valid range, so each value has to be replaced. Loading still succeeds, and only
    // the damaged settings change.
    for (auto* key : { "Layout", "Subchart", "CycleTime", "PVHZoom", "FreqType" })
        set->GetNode().SetAttribute(key, "-9");
    ASSERT_TRUE(loaded.Load(set.get(), 116));
    EXPECT_EQ(std::tuple(loaded.GetLayout(), loaded.GetSubchart(), loaded.GetCycleTime(), loaded.GetPVHZoom(),
                  loaded.GetFreqType()),
        std::tuple(4, 3, 5, 0, 8));
}

TEST_F(TickSettings, TakeSymbolAndListOfAnAddress)
{
    struct {
        const char* parameter;
        bool isLocked;
        const char *symbol, *list;
    } cases[] = {
        { "2317.TW;PG", false, "2317.TW", "" },
        { "2317.TW|5,2454.TW,2317.TW", false, "2317.TW", "2454.TW,2317.TW" },
        { "|5,2454.TW,2317.TW", false, "2454.TW", "2454.TW,2317.TW" },
        { "2317.TW|5,2454.TW", true, "2330.TW", "2454.TW" },
        { "NOSUCH.TW", false, "2330.TW", "" },
    };
    for (auto& c : cases) {
        CTickModeData settings;
        settings.SetActiveSymbol("2330.TW", TRUE);
        settings.SetLockSymbol(c.isLocked);
        settings.ApplyParam(c.parameter, TRUE);
        EXPECT_EQ(settings.GetSymbolID(), c.symbol) << c.parameter;
        EXPECT_EQ(settings.GetStoredListID().GetID(), c.list) << c.parameter;
    }
}

TEST_F(TickSettings, EachSymbolRemembersItsBenchmarks)
{
    SetSymbol("2330.TW");
    // A reference, because the same list is filled again whenever the symbol changes.
    auto& list = *host.settings.GetBenchmarkList(CBenchList::Relative);
    ASSERT_GT(list.GetCount(), 0);
    list.SetChecked(0, !list.IsChecked(0));
    list.SetCustomSymbol(1, "2317.TW");
    list.SetCustomChecked(1, true);
    // A copy, since the list itself is about to hold those of another symbol.
    auto chosen = list;
    list.SaveList(&Key());
    list.SaveCustom(&Key());
    SetSymbol("2454.TW");
    EXPECT_EQ(list.GetCustomCheckedCount(), 0);
    SetSymbol("2330.TW");
    EXPECT_TRUE(list == chosen);
}

TEST(MinuteBars, SumTheLastSixteenMinutes)
{
    MinuteBars bars;
    int index = 0;
    auto trade = [&](int time, int volume) {
        bars.AddTrade(index++, time, 100, volume, { volume, 0 });
        return bars.GetRecentInOut().inner;
    };
    // Times are seconds of the day: 86340 is 23:59:00, and 30 is half a minute past midnight.
    EXPECT_EQ(trade(86340, 1), 1);
    EXPECT_EQ(trade(30, 2), 3) << "past midnight";
    EXPECT_EQ(trade(86350, 4), 7) << "a late one";
    // The late trade joined the bar of 23:59 instead of opening a third.
    EXPECT_EQ(bars.GetBars().size(), 2u);
    // At 00:15 the window begins at 00:00, so 1 and 4 drop out and 2 + 8 = 10 remain.
    EXPECT_EQ(trade(15 * 60, 8), 10) << "23:59 has left the window";
    EXPECT_EQ(trade(40 * 60, 16), 16);
}

}
