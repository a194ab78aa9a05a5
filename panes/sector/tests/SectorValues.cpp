/*
 * Checks the parts of the sector pane that work without a window, from figures and catalog to
 * layout and settings. The tables of cases pair an input with its expected result and pin down
 * what gives way when room runs short. Text is measured by a simple rule, so the label results
 * don't depend on a font. The settings are saved and loaded again, then loaded from damaged
 * values.
 */
#include "libs/files/AttrSet.h"
#include "panes/sector/SectorBars.h"
#include "panes/sector/SectorCatalog.h"
#include "panes/sector/SectorColumns.h"
#include "panes/sector/SectorFigures.h"
#include "panes/sector/SectorLayout.h"
#include "panes/sector/SectorModeData.h"

#include <gtest/gtest.h>

#include <cmath>
#include <numeric>

namespace {

TEST(SectorFigures, WhatReadsZeroHasNoSign)
{
    // 1.003 less 1.007 is -0.004, which reads zero at two decimals and must not be shown with a
    // minus.
    EXPECT_FALSE(std::signbit(SubtractShares(1.003, 1.007)));
    EXPECT_DOUBLE_EQ(SubtractShares(1.5, 1.7), -0.2);
}

TEST(SectorCatalog, GroupsTheRowsOfTheTable)
{
    CInfoArray rows;
    // The table holds plain pointers, so the rows must be kept alive until the catalog has been
    // built from it.
    std::vector<std::unique_ptr<CStringArray>> owned;
    for (auto text : { "台灣,1,1,上市,1,TSE01,水泥", "台灣,1,1,上市,1,TSE02,食品", "台灣,1,1", "台灣,1,1,上櫃,2,OTC13,",
             "國際,4,0,各國,7,HSI,香港", "國際,4,0,別國,8,SPX,美國" }) {
        auto& row = owned.emplace_back(std::make_unique<CStringArray>());
        // A text that ends in a comma has an empty last field. The second condition lets the loop
        // run once more to add it, which gives the OTC13 row its seventh field.
        for (CString rest = text; !rest.IsEmpty() || std::string_view(text).ends_with(",");) {
            int comma = rest.Find(',');
            row->Add(comma < 0 ? rest : rest.Left(comma));
            if (comma < 0)
                break;
            rest = rest.Mid(comma + 1);
        }
        rows.Add(row.get());
    }
    SectorCatalog catalog(&rows);
    ASSERT_EQ(catalog.GetMarkets().size(), 2u);
    EXPECT_EQ(catalog.FindMarket("1")->groups.size(), 2u);
    EXPECT_EQ(catalog.FindGroup("1,1")->members, (std::vector<CString> { "TSE01", "TSE02" }));
    // Market 4 has 0 in its third field, so its rows go into one group with an empty number,
    // whatever their own 7 and 8.
    EXPECT_EQ(catalog.FindGroup("4,")->members, (std::vector<CString> { "HSI", "SPX" }));
    EXPECT_FALSE(catalog.FindGroup("4,7"));
    EXPECT_EQ(catalog.GetMemberName("TSE02"), "食品");
    EXPECT_EQ(catalog.GetMemberName("OTC13"), "OTC13");
    EXPECT_TRUE(SectorCatalog(nullptr).IsEmpty());
}

TEST(SectorScale, RunsAsFarDownAsUp)
{
    // The value furthest from zero, rounded up, sets both ends: 2.3 gives -3 to 3, while nothing
    // but zeros gives -5 to 5. Shares run from 0 to 100. The third figure falls with the height,
    // from 11 at 300 to 3 at 60 and 0 at 59.
    struct {
        std::vector<double> values;
        bool isShare;
        int height;
        SectorScale scale;
    } cases[] = {
        { { 2.3, -0.4 }, false, 300, { -3, 3, 11 } },
        { { 1, 4.5 }, false, 100, { -5, 5, 5 } },
        { { -2 }, false, 60, { -2, 2, 3 } },
        { { 0, 0 }, false, 300, { -5, 5, 11 } },
        { { 31 }, true, 300, { 0, 100, 11 } },
        { { 1 }, false, 59, { -1, 1, 0 } },
    };
    for (auto& c : cases)
        EXPECT_EQ(MakeSectorScale(c.values, c.isShare, c.height, 10), c.scale) << "case " << &c - cases;
}

TEST(SectorLabels, GiveWayStepByStep)
{
    std::vector<CString> names { "半導體業", "電子零件", "生技醫療", "光電通訊" };
    // A character of these names takes three bytes and counts as 10 wide, so a name of four is 40
    // wide.
    auto measure = [](const CString& text) { return text.GetLength() / 3 * 10; };
    struct {
        int width, rowCount;
        CString second;
    } cases[] = { { 200, 1, "電子零件" }, { 110, 2, "電子零件" }, { 70, 2, "電子" }, { 40, 2, "電" }, { 20, 1, "" } };
    // Four slots in 200 are 50 wide each and hold a name of 40. At 110 they are 27.5 wide and the
    // names need two rows; at 70 and 40 they are shortened as well, and at 20 there are none.
    for (auto& c : cases) {
        auto labels = FitSectorLabels(names, MakeSectorSlots(4, 0, c.width), c.width, measure);
        EXPECT_EQ(labels.rowCount, c.rowCount) << c.width;
        EXPECT_EQ(labels.labels.empty() ? CString() : labels.labels[1].text, c.second) << c.width;
    }
    names = { "上證能源業", "上證材料業" };
    // What both names have in common, 上證 in front and 業 at the end, is left out, so the part that
    // tells them apart remains.
    EXPECT_EQ(FitSectorLabels(names, MakeSectorSlots(2, 0, 45), 45, measure).labels[1].text, "材料");
}

TEST(SectorColumns, LessImportantOnesGiveWay)
{
    // The widths add up to 500. At 400 the columns 1 and 3 go; at 150 just 0 and 2 stay, which
    // need 140, and the other 10 are given out too, as the sums below show.
    std::vector<int> widths { 80, 50, 60, 50, 50, 60, 50, 50, 50, 0 };
    auto shown = [](const std::vector<int>& fitted) {
        std::vector<int> columns;
        for (int column = 0; column < std::ssize(fitted); ++column) {
            if (fitted[column] > 0)
                columns.push_back(column);
        }
        return columns;
    };
    EXPECT_EQ(FitSectorColumns(widths, 500), widths);
    EXPECT_EQ(shown(FitSectorColumns(widths, 400)), (std::vector { 0, 2, 4, 5, 6, 7, 8 }));
    EXPECT_EQ(shown(FitSectorColumns(widths, 150)), (std::vector { 0, 2 }));
    EXPECT_EQ(FitSectorColumns(widths, 100)[SectorName], 100);
    for (int room : { 150, 333, 400, 807 }) {
        auto fitted = FitSectorColumns(widths, room);
        EXPECT_EQ(std::accumulate(fitted.begin(), fitted.end(), 0), room);
    }
}

TEST(SectorLayout, EveryPartHasItsPlace)
{
    SectorWishes wishes { .client = { 800, 600 },
        .captionHeight = 30,
        .lineHeight = 15,
        .headerHeight = 20,
        .rowHeight = 18,
        .rowCount = 5,
        .tabsHeight = 18 };
    auto below = ArrangeSectorPane(wishes);
    // The tabs take the lowest 18, from 582 to 600, and the chart gets what is left between them
    // and the table.
    EXPECT_EQ(below.table, CRect(0, 30, 800, 170));
    EXPECT_EQ(below.chart, CRect(0, 170, 800, 582));
    EXPECT_EQ(below.tabs, CRect(0, 582, 800, 600));

    auto side = wishes;
    side.showsPanels = side.showsScatter = true;
    // The first pair puts the divider at 401 of 800. The gap is 4 wide, so the right side starts
    // at 403.
    side.dividers = SectorDividers::FromPairs({ 401, 800, 100, 200 }, true, true);
    auto places = ArrangeSectorPane(side);
    EXPECT_EQ(places.table.right, places.fundFlow.left - 4);
    EXPECT_EQ(places.fundFlow.top, 30);
    EXPECT_EQ(places.indexInfo.top, places.fundFlow.bottom + 4);
    EXPECT_EQ(places.scatter, CRect(403, places.indexInfo.bottom + 4, 800, 600));

    // Without room for a readable chart there is none, and no tabs to switch it.
    wishes.client = { 300, 120 };
    auto small = ArrangeSectorPane(wishes);
    EXPECT_EQ(small.table, CRect(0, 30, 300, 120));
    EXPECT_TRUE(small.chart.IsRectEmpty() && small.tabs.IsRectEmpty());

    // Damaged pairs don't push a part out of the pane.
    EXPECT_EQ(SectorDividers::FromPairs({ 900, 0 }, false, true).left, 0.5);
    // 900 of 100 would be 9 and is held at 1; the pair before has a total of 0, which gives no
    // ratio, and gets the middle.
    EXPECT_EQ(SectorDividers::FromPairs({ 900, 100 }, false, true).left, 1);
}

TEST(SectorSettings, ComeBackAsTheyWereSaved)
{
    XmlDocument stored;
    ASSERT_TRUE(stored.LoadText("<Mode/>"));
    auto set = CXmlAttrSet::Create(stored, TRUE);
    CSectorModeData saved, loaded;
    saved.SetSortColumn(4); // without a direction there is none
    EXPECT_EQ(saved.GetSortColumn(), -1);
    saved.SetGroupSubIdx("1,3");
    saved.SetShowField(2, 0);
    saved.SetShowField(8, 0);
    // The direction has to come before the column this time, as a column set without one is
    // dropped.
    saved.SetSortType(CSectorModeData::SortAscending);
    saved.SetSortColumn(4);
    saved.SetActiveSymbolID(CSectorModeData::PartIndexInfo, "2330.TW");
    saved.SetSeparateRate({ 300, 800 });
    ASSERT_TRUE(saved.Save(set.get(), 116));
    EXPECT_FALSE(set->GetNode().HasAttribute("Layout"));
    ASSERT_TRUE(loaded.Load(set.get(), 116));
    EXPECT_EQ(loaded.GetGroupSubIdx(), "1,3");
    EXPECT_EQ(loaded.GetShowField(1), 1);
    EXPECT_EQ(loaded.GetShowField(2), 0);
    EXPECT_EQ(loaded.GetSortColumn(), 4);
    EXPECT_EQ(loaded.GetActiveSymbolID(CSectorModeData::PartTable), "");
    EXPECT_EQ(loaded.GetActiveSymbolID(CSectorModeData::PartIndexInfo), "2330.TW");
    EXPECT_EQ(loaded.GetSeparateRate(), (std::vector<UINT> { 300, 800 }));
    EXPECT_EQ(loaded.GetCycleMode(), 0);

    ASSERT_TRUE(stored.LoadText("<Mode GroupID='' Layout='9' Type='77' CycleSec='-5' ShowField='0'/>"));
    set = CXmlAttrSet::Create(stored, TRUE);
    ASSERT_TRUE(loaded.Load(set.get(), 116));
    // Layout 9 and kind 77 don't exist and are replaced, and -5 seconds is read as 5. The missing
    // CycleMode counts as on, and the single flag in ShowField leaves field 7 shown.
    EXPECT_EQ(loaded.GetLayout(), CSectorModeData::LayoutBelow);
    EXPECT_EQ(loaded.GetType(), CSectorModeData::KindChange);
    EXPECT_EQ(loaded.GetCycleSec(), 5);
    EXPECT_EQ(loaded.GetCycleMode(), 1);
    EXPECT_EQ(loaded.GetShowField(7), 1);
}

}
