/*
 * Round trips and tables pin down how the tabs of a cell are stored as XML, what is dropped when
 * the stored text is damaged, and how settings, user lists and drawn tools travel with a tab. The
 * tests on the fixture feed text to Load, change or copy the resulting objects, and compare what
 * Save or a getter gives back. The tests of tools and layout that do without it work on a single
 * object.
 */
#include "libs/files/AttrSet.h"
#include "libs/symbols/SymbolListMgr.h"
#include "pages/pane/PaneSplitWnd.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/pane/tests/ProbePane.h"

namespace {

class PaneRecordTest : public testing::Test, protected PageWorld {
protected:
    // Passes on the cell's own verdict, which the damage table expects to be false when no tab is
    // left. Losses are reported through lostTabs, so a test that loads several times sets the
    // counter back itself.
    bool Load(CMultiPaneDataSet& cell, const CString& xml)
    {
        XmlDocument stored;
        EXPECT_TRUE(stored.LoadText(xml)) << xml;
        return cell.Load(CXmlAttrSet::Create(stored, FALSE).get(), 116, false, &lostTabs);
    }
    static CString Save(const CMultiPaneDataSet& cell)
    {
        XmlDocument stored;
        EXPECT_TRUE(cell.Save(CXmlAttrSet::Create(stored.CreateRoot("Cell"), TRUE).get(), 116));
        return Plain(stored.GetXml());
    }
    static CString Plain(CString xml)
    {
        // Apostrophes and closed-up empty tags let the stored text be compared, character by
        // character, with literals that need no escapes.
        xml.Replace("\"", "'");
        xml.Replace(" />", "/>");
        return xml;
    }
    // The text in rest goes on inside the start tag of Param, so it has to close that tag itself.
    // It may add attributes first, or append Mode elements after the "/>".
    static CString StoredTab(int index, int mode, const CString& rest = "/>")
    {
        return FormatText(
            "<Modes Index='%d'><Param Rect='1,1,99,99' Mode='%d' SyncID='2'%s</Modes>", index, mode, rest);
    }
    static ProbeModeData& SettingsOf(CPaneData& tab, int mode = ModeTick)
    {
        // The pointer is used unchecked, so the tab needs data for that mode before the call, for
        // instance from ProvideModeData.
        return *static_cast<ProbeModeData*>(tab.GetModeData(mode));
    }

    int lostTabs = 0;
};

}

TEST_F(PaneRecordTest, WritesWhatItReadAlsoOfKindsThatItLacks)
{
    auto xml = "<Cell ModeNo='5' Active='1' RotateTime='5' PRIndex='0' MultiSync='1' ShowTab='1' Rotate='1'>"
        + StoredTab(
            0, ModeTick, " ToolDataCommand='[A]x' PaneName='盤勢'/><Mode Index='1' Init='1' SymbolID='2330.TW'/>")
        + StoredTab(1, ModeSector, "/><Mode Index='9' Init='1' Kind='a&amp;b'><Child Size='3'/></Mode>")
        + StoredTab(2, ModeWVTrade, "/><Mode Index='17' Choice='1'/>")
        + StoredTab(3, 99, "/><Mode Index='99' New='1'/>") + StoredTab(4, ModeUnassigned) + "</Cell>";
    CMultiPaneDataSet cell;
    ASSERT_TRUE(Load(cell, xml));
    EXPECT_EQ(Save(cell), xml);
    // A copy has to carry the XML of the missing kinds too, not just the settings that were
    // parsed.
    EXPECT_EQ(Save(CMultiPaneDataSet(cell)), xml);

    // The second tab keeps its number 9 although its kind is missing, while the tabs stored with
    // ModeWVTrade and 99 report 0. The flag alone tells those two from the last tab, which really
    // is unassigned.
    const std::pair<int, bool> kinds[] = { { 1, false }, { 9, true }, { 0, true }, { 0, true }, { 0, false } };
    for (int index = 0; auto kind : kinds) {
        auto* tab = cell.GetTab(index++);
        EXPECT_EQ(std::pair(tab->GetModeNo(), tab->IsKindMissing()), kind) << index;
    }
    // The tab already reports 0, so the stored XML has to go even though the reported number
    // doesn't change.
    cell.GetTab(3)->SetModeNo(ModeUnassigned);
    EXPECT_LT(Save(cell).Find("99' New"), 0) << "the user has emptied it";
}

TEST_F(PaneRecordTest, LeavesOutDamagedTabsAndKeepsTheShownOne)
{
    auto good = [](int index) { return StoredTab(index, ModeTick); };
    CString seventeen;
    for (int index = 0; index < 17; ++index)
        seventeen += good(index);
    // Each row gives the stored cell, then the tabs kept, the index shown and the tabs lost. In
    // the first row the tab at 0 has no Rect and is dropped, so the shown index 2 becomes 1. In
    // the second the shown tab itself is lost and 0 takes over. Indexes out of range are clamped:
    // -7 to 0, and 99 to 15, the last of the 16 tabs that a cell holds. Without Active, in the
    // last row, no tab is read and none counts as lost.
    struct {
        CString attributes, tabs;
        int count, active, lost;
    } cases[] = {
        { "ModeNo='3' Active='2'", "<Modes Index='0'><Param Mode='1' SyncID='0'/></Modes>" + good(1) + good(2), 2, 1,
            1 },
        { "ModeNo='2' Active='1'", good(0) + StoredTab(1, ModeTick, "/><Mode Index='1' List='?'/>"), 1, 0, 1 },
        { "ModeNo='2' Active='-7' RotateTime='0'", good(0) + good(1), 2, 0, 0 },
        { "ModeNo='2000000000' Active='99' RotateTime='2000000000'", seventeen, 16, 15, 1 },
        { "ModeNo='1' Active='0'", "<Modes Index='0'/>", 0, 0, 1 },
        { "ModeNo='1'", good(0), 0, 0, 0 },
    };
    for (auto& c : cases) {
        CMultiPaneDataSet cell;
        lostTabs = 0;
        EXPECT_EQ(Load(cell, "<Cell " + c.attributes + ">" + c.tabs + "</Cell>"), c.count > 0) << c.attributes;
        EXPECT_EQ(std::tuple(cell.GetTabCount(), cell.Active, lostTabs), std::tuple(c.count, c.active, c.lost))
            << c.attributes;
        // One value serves all rows: a RotateTime that is absent, 0 or two billion ends up as 3.
        EXPECT_EQ(cell.RotateTime, 3);
    }
}

TEST_F(PaneRecordTest, AssigningKeepsTheTargetsPlaceInItsPage)
{
    CMultiPaneDataSet source(CRect(0, 0, 9, 9)), target;
    source.MultiSync = true;
    source.GetTab(0)->ProvideModeData(ModeTick)->SetActiveSymbol("2330.TW", TRUE, FALSE);
    target.PRIndex = 2;
    target.SyncSymbol = "2317.TW";
    target.Assign(source);
    // Changing the source after the assignment shows that the target has its own copy of the
    // settings.
    SettingsOf(*source.GetTab(0)).symbol = "changed";
    EXPECT_EQ(SettingsOf(*target.GetTab(0)).symbol, "2330.TW");
    EXPECT_TRUE(target.MultiSync && target.PRIndex == 2 && target.SyncSymbol == "2317.TW");
}

TEST_F(PaneRecordTest, NewPanesStartFromTheUsersDefaults)
{
    auto file = config.GetUserDataFolder() + "/def.xml";
    CreateFolder(config.GetUserDataFolder());
    // The file holds a Mode 9 element that must still be there after the defaults have been
    // written anew.
    WriteWholeFile(file, "<Page><Param Rect='0,0,0,0' Mode='0' SyncID='-1'/><Mode Index='9' Kept='1'/></Page>");
    ASSERT_TRUE(LoadUserDefaults());
    SettingsOf(*GetModeTemplate()).symbol = "2330.TW";
    // The mark decides what is written as a default. The chart settings below stay without it, so
    // their symbol must not reach new panes.
    SettingsOf(*GetModeTemplate()).SetInit(1);
    SettingsOf(*GetModeTemplate(), ModeKChart).symbol = "never set as the default";
    ASSERT_TRUE(WriteDefaultPageXml());
    ASSERT_TRUE(LoadUserDefaults());

    CPaneData tab;
    EXPECT_TRUE(tab.ProvideModeData(ModeTick)->IsInit() && tab.ProvideModeData(ModeKChart)->IsInit());
    EXPECT_EQ(SettingsOf(tab).symbol, "2330.TW");
    EXPECT_EQ(SettingsOf(tab, ModeKChart).symbol, "");
    XmlDocument stored;
    EXPECT_TRUE(stored.LoadFile(file) && stored.SelectNode("//Mode[@Index='9'][@Kept='1']"));

    // Broken XML has to empty the template as well, or the symbol loaded before would live on.
    WriteWholeFile(file, "<Page><Param");
    EXPECT_FALSE(LoadUserDefaults());
    EXPECT_EQ(SettingsOf(*GetModeTemplate()).symbol, "");
}

TEST_F(PaneRecordTest, CarriesEachUserListOnce)
{
    hub->GetSymbolListMgr()->AddSymbolList("晶片", ListUser, "晶片", "2330.TW,2303.TW");
    XmlDocument page;
    auto root = page.CreateRoot("Page");
    std::set<CString> written;
    // The shared set makes the second mention of the user list add nothing, and the group list is
    // left out because it isn't the user's own.
    for (auto& list : { CListID(ListUser, "晶片"), CListID(ListGroup, "TSE"), CListID(ListUser, "晶片") }) {
        CPaneData tab;
        tab.SetModeNo(ModeTick);
        tab.ProvideModeData(ModeTick)->SetListID(list);
        tab.CollectListID(root, written);
    }
    EXPECT_EQ(Plain(page.GetXml()), "<Page><List ListID='1,晶片|2330.TW,2303.TW'/></Page>");
}

TEST(PaneTools, KeepsEachSymbolsToolsApart)
{
    CPaneData tab;
    // The first symbol ends in the second one, so a loose search for 2330 would find the wrong
    // section.
    tab.SetToolDataCommand("[12330]x[2330]a|b|c[L]z");
    tab.LoadToolData("2330");
    tab.AddTool("b");
    tab.AddTool("d");
    // Adding "b" again changes nothing, so the list is a, b, c, d. Places 0 and 2 go, and 9 is
    // beyond the end and isn't counted.
    EXPECT_EQ(tab.RemoveTools(std::array { 0, 2, 9 }), 2);
    EXPECT_EQ(tab.GetToolDataCommand(), "[12330]x[2330]b|d[L]z");
    EXPECT_EQ(tab.RemoveAllTools(), 2);
    tab.LoadToolData("M");
    tab.AddTool("w");
    // A section without tools disappears from the text, and a new symbol is put at the end.
    EXPECT_EQ(tab.GetToolDataCommand(), "[12330]x[L]z[M]w");
}

TEST(PaneTools, AreNoMoreThanAChartCanDraw)
{
    CPaneData tab;
    // With the 0 in front this makes one record more than MostTools.
    CString records = "[2330]0";
    for (int i = 1; i <= CPaneData::MostTools; ++i)
        records += CString(FormatText("|%d", i));
    tab.SetToolDataCommand(records);
    tab.LoadToolData("2330");
    EXPECT_EQ(tab.GetToolCount(), CPaneData::MostTools);
    tab.AddTool("new");
    EXPECT_EQ(tab.GetToolCount(), CPaneData::MostTools);
}

TEST(PaneTools, StayWithAStockThatGoesToAnotherBoard)
{
    CPaneData tab;
    tab.SetToolDataCommand("[2330.TW]x[6999.TE]a|b[6999.TW]c[L]z");
    tab.LoadToolData("6999.TW");
    // The tools of the exact symbol come first, followed by those stored under its other suffix.
    EXPECT_EQ(tab.GetToolList(), (std::vector<CString> { "c", "a", "b" }));
    tab.AddTool("d");
    // Both sections have become one under the symbol that was loaded, and the neighbours stay as
    // they were.
    EXPECT_EQ(tab.GetToolDataCommand(), "[2330.TW]x[6999.TW]c|a|b|d[L]z");
    tab.LoadToolData("6999.TE");
    EXPECT_EQ(tab.GetToolCount(), 4);
}

TEST(PaneLayout, StacksTwoAreasByWeight)
{
    CPaneLayout layout;
    layout.SetAreaSize({ 200, 100 });
    layout.SplitVertical(true, true, 1, 1);
    // Equal weights give each area 50 of the 100 rows, and a margin of one pixel on all sides
    // leaves 1 to 49 and 51 to 99.
    EXPECT_EQ(layout.GetPaneRect(0), CRect(1, 1, 199, 49));
    EXPECT_EQ(layout.GetPaneRect(1), CRect(1, 51, 199, 99));
    layout.SplitVertical(true, true, 0, 0);
    EXPECT_EQ(layout.GetPaneRect(0), CRect(1, 1, 199, 99));
    layout.SplitVertical(false, true, 1, 1);
    EXPECT_EQ(layout.GetPaneCount(), 1);
}

TEST_F(PaneRecordTest, SplitsAPaneIntoWindowsOfTheirOwnClasses)
{
    CPaneLayout layout;
    layout.SetAreaSize({ 200, 100 });
    layout.SplitVertical(true, true, 3, 1);
    for (bool fails : { false, true }) {
        CPaneSplitWnd split;
        split.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 200, 100), &frame, 1);
        // A null class makes the second window fail. The first one must then remain, visible and
        // counted.
        CRuntimeClass* classes[] = { RUNTIME_CLASS(CPaneWnd), fails ? nullptr : GetPaneWndClass(ModeUnassigned) };
        EXPECT_EQ(split.CreatePanes(layout, nullptr, classes), !fails);
        EXPECT_EQ(split.GetPaneWndCount(), fails ? 1 : 2);
        EXPECT_TRUE(split.GetPaneWnd(0)->IsWindowVisible());
        split.DestroyWindow();
    }
}
