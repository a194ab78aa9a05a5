/*
 * Checks how the chart settings are loaded, saved, converted from older pages and changed by an
 * address, and how style sets travel through a store and its dialogs. Read and Write wrap a
 * settings object in a small XML document, so a test can state the stored text and the resulting
 * fields side by side. The fixture runs the real windows: steps queued with frame.Then act inside
 * a dialog while the command that opened it has not returned. The last test needs no window and
 * checks two layout functions of the inspector.
 */
#include "charts/kchart/GraSetDialogs.h"
#include "charts/kchart/Inspector.h"
#include "charts/kchart/tests/KChartWorld.h"
#include "libs/files/AttrSet.h"
#include "pages/pane/ModeTemplate.h"
#include "pages/pane/PaneData.h"

namespace {

// The attributes join the root element, the elements become its children. The version is the one
// the page claims to have, and with it the same text can load differently.
CKChartModeData Read(const CString& attributes, const CString& elements, int version)
{
    XmlDocument document;
    document.LoadText("<Mode ShowTitle='1' LockSymbol='0' " + attributes + ">" + elements + "</Mode>");
    CKChartModeData settings;
    EXPECT_TRUE(settings.Load(CXmlAttrSet::Create(document, FALSE).get(), version));
    return settings;
}

// Starts from a bare element, so whatever Save leaves out is missing from the result too.
XmlDocument Write(CKChartModeData& settings)
{
    XmlDocument document;
    document.LoadText("<Mode/>");
    EXPECT_TRUE(settings.Save(CXmlAttrSet::Create(document, TRUE).get(), 116));
    return document;
}

// Keeps the order of the shown slots and skips hidden ones, so one comparison checks both order
// and visibility.
std::vector<int> ShownIndicators(const KChartAreas& areas)
{
    std::vector<int> ids;
    for (int slot : areas.GetShownSlots())
        ids.push_back(areas.subs[slot].GetIndicator());
    return ids;
}

struct KChartSettings : testing::Test, KChartWorld {
    KChartSettings() { clock.reset(); } // the steps in dialogs need timers

    // Reads a store loaded anew, so it sees what was saved and not what a dialog still holds. A
    // checked set a followed by an unchecked b gives "a* b ".
    static CString Names()
    {
        CKChartGraSetMgr store;
        store.Load();
        CString names;
        for (auto& set : store.sets)
            names += set.name + (set.isChecked ? "* " : " ");
        return names;
    }
    // The store isn't loaded first, so the given names replace the stored sets instead of joining
    // them. New sets start checked.
    void StoreSets(std::initializer_list<const char*> names)
    {
        CKChartGraSetMgr store;
        for (auto* name : names)
            store.AddSet(name, {});
        ASSERT_TRUE(store.Save());
    }
};

}

TEST_F(KChartSettings, ComeBackAsTheUsersDefaults)
{
    // Asks the template each time, so that the comparisons below read what loading put there and
    // not a pointer from before.
    auto getDefaults = [] { return dynamic_cast<CKChartModeData*>(GetModeTemplate()->GetModeData(ModeKChart)); };
    auto chosen = *getDefaults();
    chosen.Freq = FreqQuarter;
    chosen.GetAreas(FreqDay).main.BBand[1] = 250;
    chosen.GetAreas(FreqQuarter).subs[0].nParam = { 7, 14, 28, 56 };
    chosen.GetSubSetting(FreqDay, 2)->nParam = { 9, 5, 5, 2 };
    chosen.SetInit(1);
    getDefaults()->CopyFrom(chosen);
    // The order matters: the file has to be written before it is read back.
    ASSERT_TRUE(WriteDefaultPageXml() && LoadUserDefaults());
    EXPECT_EQ(getDefaults()->Freq, FreqQuarter);
    for (int frequency = 1; frequency <= CFrequencyUtility::size; ++frequency)
        EXPECT_EQ(getDefaults()->GetAreas(frequency), chosen.GetAreas(frequency)) << frequency;
}

TEST_F(KChartSettings, StoreOnlyWhatDiffersFromTheDefaults)
{
    CKChartModeData settings;
    EXPECT_EQ(ShownIndicators(settings.GetAreas()), (std::vector { 2001, 1004, 1002 }));
    EXPECT_EQ(settings.GetAreas(FreqAdjustedWeek).subs[1].nParam, (IndicatorParams { 9, 18, 5, 2 }));
    // Settings equal to the defaults leave no element for any main chart.
    EXPECT_EQ(Write(settings).GetXml().Find("<Main"), -1);

    settings.GetAreas().main.MA[0] = 7;
    settings.GetAreas().main.bCtrlCost = true;
    settings.GetAreas(FreqQuarter).subs[4] = MakeSubSetting(FreqQuarter, 37);
    auto document = Write(settings);
    // The number in an element's name is the frequency: 7 for days, 13 for quarters.
    auto day = document.GetRoot().GetFirstChild("Main7");
    // One changed average stores the whole list, while the untouched bMA beside it stays out.
    EXPECT_EQ(day.GetAttribute("MA"), "7,10,20,60,120,240,300,360");
    EXPECT_FALSE(day.HasAttribute("bMA"));
    CKChartModeData again;
    ASSERT_TRUE(again.Load(CXmlAttrSet::Create(document, FALSE).get(), 116));
    for (int frequency = 1; frequency <= CFrequencyUtility::size; ++frequency)
        EXPECT_EQ(again.GetAreas(frequency), settings.GetAreas(frequency)) << frequency;
}

TEST_F(KChartSettings, ConvertOlderPages)
{
    // At version 111 Main13 belongs to 20 minutes and Main16 to quarters; at 112 Main13 means
    // quarters. So type 2, bars, goes to the 20 minutes in the first case and to the quarters in
    // the second, where type 0, candles, stood before.
    CString quarters = "<Main13 Type='2'/><Main16 Type='0'/>";
    auto old = Read("Freq='14'", quarters, 111);
    EXPECT_EQ(old.Freq, FreqMin20);
    EXPECT_EQ(old.GetMainChartType(), ChartBars);
    EXPECT_EQ(old.GetAreas(FreqQuarter).main.Type, ChartCandles);
    EXPECT_EQ(Read("Freq='14'", quarters, 112).GetAreas(FreqQuarter).main.Type, ChartBars);
    EXPECT_EQ(Read("Freq='1'", "", 116).Freq, FreqMin1);

    CString common = "<Main MA='1,2,3,4,5,6' BBand='20,2,2' MACalcType='3,1,0,0,0,0'/>";
    auto weeks = Read("Freq='9'", common, 107).GetAreas().main;
    // Six stored averages are filled up to eight with 300 and 360. The band widths 2 and 2 become
    // 200 and 200, and the calculation type 3 becomes 0.
    EXPECT_EQ(weeks.MA, (std::array { 1, 2, 3, 4, 5, 6, 300, 360 }));
    EXPECT_EQ(weeks.BBand, (std::array { 20, 200, 200, 1 }));
    EXPECT_EQ(weeks.MACalcType, (std::array { 0, 1, 0, 0, 0, 0, 0, 0 }));
    // The same list at 109 gives weeks its fourth number as the first average, where 107 gave the
    // first.
    EXPECT_EQ(Read("Freq='9'", common, 109).GetAreas().main.MA[0], 4);

    // Each case loads the same parameters, 9,5,5,2, with all four lines shown. Params is what must
    // come out for that version and indicator, lastLine whether the fourth line is still shown.
    struct {
        int version, id;
        IndicatorParams params;
        int lastLine;
    } cases[] = { { 112, 1002, { 9, 3, 3, 2 }, 0 }, { 109, 1002, { 9, 5, 5, 2 }, 1 }, { 113, 1002, { 9, 5, 5, 2 }, 0 },
        { 112, 1030, { 9, 3, 3, 5 }, 0 }, { 112, 2001, { 9, 5, 20, 60 }, 0 }, { 114, 37, { 1, 5, 5, 2 }, 1 },
        { 107, 1016, { 9, 28, 42, 3 }, 1 } };
    for (auto& c : cases) {
        auto sub = Read(
            "Freq='8'", FormatText("<Sub7 Index='0' ID='0,%d' nParam='9,5,5,2' ShowLine='1,1,1,1'/>", c.id), c.version)
                       .GetAreas()
                       .subs[0];
        EXPECT_EQ(std::pair(sub.nParam, sub.ShowLine[3]), std::pair(c.params, c.lastLine)) << c.version << " " << c.id;
    }
}

TEST_F(KChartSettings, TakeTheParameterOfAnAddress)
{
    CKChartModeData settings;
    // S7 and the bare S are passed over without spoiling the rest, and slots that aren't named are
    // hidden: slot 1 alone remains.
    settings.ApplyParam("2330.TW|;M_6_2,S1_1004_12_26_9_0,S7_1001,S", TRUE);
    EXPECT_EQ(settings.SymbolID, "2330.TW");
    EXPECT_EQ(std::pair(settings.GetMainChartType(), settings.GetAreas().main.Coord), std::pair(6, 2));
    EXPECT_EQ(settings.GetAreas().GetShownSlots(), std::vector { 1 });
    EXPECT_EQ(settings.GetAreas().subs[1].nParam, (IndicatorParams { 12, 26, 9, 0 }));
    settings.ApplyParam(";S1_1004,S4_2001_7", TRUE);
    EXPECT_EQ(settings.GetAreas().subs[1].nParam, (IndicatorParams { 12, 26, 9, 2 })) << "what isn't told is usual";
    EXPECT_EQ(settings.GetAreas().subs[4].nParam, (IndicatorParams { 7, 10, 20, 60 }));
    EXPECT_TRUE(settings.GetAreas().subs[4].ShowLine[0]) << "the slot showed an indicator without averages";

    // Neither call may change the symbol: the first names an unknown one, the second meets the
    // lock. One check below covers both.
    settings.ApplyParam("NOSUCH.TW", TRUE);
    settings.LockSymbol = true;
    settings.ApplyParam("2317.TW", TRUE);
    EXPECT_EQ(settings.SymbolID, "2330.TW");
    // With FALSE the symbol changes although the lock is still set.
    settings.ApplyParam("5,2317.TW,2330.TW", FALSE);
    EXPECT_EQ(settings.SymbolID, "2317.TW") << "the first of the list";
}

TEST_F(KChartSettings, InsertASubChartBehindTheSelectedArea)
{
    // A copy, so it outlives the temporary settings it comes from.
    auto areas = CKChartModeData().GetAreas();
    areas.subs[1].SubChart = false;
    // Areas count the main chart as 0. With slot 1 hidden, 2001 and 1002 are left: 1016 goes in
    // front of them as area 1, 1012 behind area 2 as area 3, and 1001, asked for behind area 6,
    // becomes the last, area 5.
    EXPECT_EQ(areas.InsertSubChart(0, MakeSubSetting(FreqDay, 1016)), 1);
    EXPECT_EQ(areas.InsertSubChart(2, MakeSubSetting(FreqDay, 1012)), 3);
    EXPECT_EQ(areas.InsertSubChart(6, MakeSubSetting(FreqDay, 1001)), 5);
    EXPECT_EQ(ShownIndicators(areas), (std::vector { 1016, 2001, 1012, 1002, 1001 }));
    EXPECT_EQ(areas.InsertSubChart(0, {}), std::nullopt);
}

TEST_F(KChartSettings, AStyleSetGoesFromOnePaneToAnother)
{
    ASSERT_TRUE(Show({ { { ChartTab("2330.TW", FreqQuarter, "", "<Main13 bSAR='1' CompareSymbol='TSE.TW'/>") } },
        { { ChartTab("2317.TW", FreqDay, "", "<Main7 Type='4' CompareSymbol='2454.TW'/>") } } }));
    EXPECT_NE(Names(), "") << "the delivered ones";
    StoreSets({ "甲" });
    // The blanks are cut off, so the name is taken and a message opens. OK is posted because a
    // sent command wouldn't return until that message is closed by the next step.
    frame.Then([&] { Dialog().SetDlgItemText(1121, " 甲 "), Dialog().PostMessage(WM_COMMAND, IDOK); });
    frame.Then([&] { Dialog().SendMessage(WM_COMMAND, IDOK); }); // the name is in use
    frame.Then([&] { Dialog().SetDlgItemText(1121, "季&简"), Dialog().SendMessage(WM_COMMAND, IDOK); });
    Command(CmdSaveStyleSet);
    EXPECT_EQ(Names(), "甲* 季&简* ");

    ChartPane(1).ActivatePaneFrame();
    // The second set, just saved from the other pane. It brings the frequency and the SAR, while
    // the pane keeps its own symbol and compared symbol.
    Command(CmdFirstStyleSet + 1);
    EXPECT_EQ(Settings(1).SymbolID, "2317.TW");
    EXPECT_EQ(Chart(1).GetSeries().GetFrequency(), FreqQuarter);
    EXPECT_EQ(Settings(1).GetCompareSymbol(), "2454.TW");
    EXPECT_EQ(Settings(1).GetMainSetting(FreqDay).CompareSymbol, "2454.TW");
    EXPECT_TRUE(Settings(1).GetAreas().main.bSAR) << "quarters aren't taken for the 20 minutes of old pages";
}

TEST_F(KChartSettings, StyleSetsAreRenamedMovedAndDeleted)
{
    StoreSets({ "a", "b", "c" });
    CKChartGraSetMgr store;
    store.Load();
    CKChartGraSetDlg dialog(store, &frame);
    // Queued before DoModal, which returns only when the dialog is closed.
    frame.Then([&] {
        // The set a moves down, giving b a c, is renamed to A and loses its check at index 1. Then
        // b at index 0 is deleted, which leaves A and c.
        dialog.SendMessage(WM_COMMAND, 1104);
        dialog.SendMessage(WM_COMMAND, 1101);
        user.Type("A");
        SavePictureOf(dialog, "styles");
        user.Key(VK_RETURN);
        // The cast holds only while the dialog has a CCheckListBox attached to this control.
        auto& list = *static_cast<CCheckListBox*>(dialog.GetDlgItem(1226));
        list.SetCheck(1, FALSE);
        list.SetCurSel(0);
        dialog.SendMessage(WM_COMMAND, 1102);
        dialog.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_EQ(dialog.DoModal(), IDOK);
    EXPECT_EQ(Names(), "A c* ");
}

TEST(InspectorGrid, OffersEachNumberOfRowsOnceAndKeepsClearOfThePoint)
{
    std::vector<InspectorGrid::Widths> items(7, { 20, 50 });
    std::vector<int> rows;
    for (auto& grid : CalcLayouts(items, 15, { 2000, 1000 }))
        rows.push_back(grid.rows);
    // Seven items in 1, 2, 3, 4 or 7 columns need 7, 4, 3, 2 or 1 rows. Five or six columns need 2
    // rows again and aren't offered.
    EXPECT_EQ(rows, (std::vector { 7, 4, 3, 2, 1 }));

    CRect screen(0, 0, 1000, 800);
    // A frame 100 wide fits left of the plot with a gap of 16: 300 - 100 - 16 = 184. Without that
    // room it goes to the left edge, or, when the point at 50 would be covered there, to the
    // right: 1000 - 100 - 16 = 884.
    EXPECT_EQ(CalcFramePos({ 100, 200 }, { 300, 100, 1000, 700 }, 500, screen, screen), CPoint(184, 100));
    EXPECT_EQ(CalcFramePos({ 100, 200 }, { 0, 100, 1000, 700 }, 500, screen, screen), CPoint(0, 100));
    EXPECT_EQ(CalcFramePos({ 100, 200 }, { 0, 100, 1000, 700 }, 50, screen, screen), CPoint(884, 100));
}
