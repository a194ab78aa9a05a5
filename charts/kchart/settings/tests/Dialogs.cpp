/*
 * Works the chart's dialogs as a user would and checks the settings they leave behind. A test
 * queues a step with modal and then gives the command that opens the dialog; the step runs inside
 * it, and the settings are compared once the command has returned. An answer to a message box is
 * likewise queued before the action that brings it up. TearDown expects nothing to be left in the
 * queue.
 */
#include "charts/kchart/settings/ModePS_K.h"
#include "charts/kchart/tests/KChartWorld.h"
#include "pages/pane/PaneCommands.h"
#include "pages/wizard/WizardPropertySheet.h"
#include "platform/ctl/listbox.h"
#include "platform/testing/modal.h"
#include "util/SymbolSearch.h"

namespace {

// The order in which CModePS_K adds its pages; it holds for the full sheet, not for the one with
// overlays alone.
enum SheetPage { MainChartPage, SubChartsPage, AveragesPage, OverlaysPage, SymbolPage, FontPage };

struct KChartDialogs : testing::Test, KChartWorld {
    void SetUp() override
    {
        ASSERT_TRUE(ShowChart("2330.TW"));
        clock.reset();
        modal.emplace();
    }
    void TearDown() override { EXPECT_TRUE(modal->IsDone()); }

    // The step works the dialog that the command opens for that area.
    void Run(kb_command::Command command, int area, ModalUser::Step step)
    {
        // The command looks at the selected area and returns only after the dialog has closed, so
        // both area and step are set before it.
        Settings().SelChartIndex = area;
        modal->OnNext(std::move(step));
        command(ChartPane());
    }
    void RunSheet(const std::function<void(CPropertySheet&)>& step)
    {
        modal->OnNext([&](CWnd& sheet) { step(dynamic_cast<CPropertySheet&>(sheet)); });
        Command(CmdMainChartSettings);
    }
    static CWnd& Turn(CPropertySheet& sheet, int page)
    {
        EXPECT_TRUE(sheet.SetActivePage(page));
        return *sheet.GetActivePage();
    }
    void Click(CWnd& dialog, int id) { user.Click(*dialog.GetDlgItem(id)); }
    static void Press(CWnd& dialog, UINT button = IDOK) { dialog.SendMessage(WM_COMMAND, button); }
    void ExpectRefusal(CWnd& dialog, UINT button = IDOK)
    {
        // Pressing the button blocks until the message box is answered, so the answer comes first;
        // IsDone then proves that a box appeared.
        modal->AnswerNext(IDOK);
        Press(dialog, button);
        EXPECT_TRUE(modal->IsDone());
    }
    static void Choose(CWnd& page, int list, const char* text)
    {
        auto& box = static_cast<CComboBox&>(*page.GetDlgItem(list));
        EXPECT_NE(box.SetCurSel(box.FindStringExact(-1, text)), CB_ERR) << text;
        // A selection made from code sends no notification, so the page is told by hand.
        page.SendMessage(WM_COMMAND, MAKEWPARAM(list, CBN_SELCHANGE), reinterpret_cast<LPARAM>(box.GetSafeHwnd()));
    }
    static void ChooseFrequency(CWnd& page, int list, int frequency)
    {
        Choose(page, list, CFrequencyUtility::GetDlgString(frequency));
    }
    static CString TextOf(CWnd& dialog, int id = 0)
    {
        CString text;
        (id ? dialog.GetDlgItem(id) : &dialog)->GetWindowText(text);
        return text;
    }
    static bool Shows(CWnd& dialog, int id) { return dialog.GetDlgItem(id)->IsWindowVisible(); }
    static CListBox& ListOf(CWnd& dialog) { return static_cast<CListBox&>(*dialog.GetDlgItem(1225)); }
    static void ChooseNumber(CWnd& dialog, int number)
    {
        ListOf(dialog).SetCurSel(number - 1);
        dialog.SendMessage(
            WM_COMMAND, MAKEWPARAM(1225, LBN_SELCHANGE), reinterpret_cast<LPARAM>(ListOf(dialog).GetSafeHwnd()));
    }
    CKChartSubSetting& Sub(int slot, int frequency = FreqDay) { return Settings().GetAreas(frequency).subs[slot]; }
    void Look(CWnd& window, const CString& name) { app.Pump(), SavePictureOf(window, name); }

    std::optional<ModalUser> modal;
};

}

TEST_F(KChartDialogs, ChooseFrequencyAndTypeByNumber)
{
    Run(kb_command::FrequencySetting, 0, [&](CWnd& dialog) {
        EXPECT_EQ(ListOf(dialog).GetCurSel(), 14);
        Look(dialog, "frequency");
        // The 9 selects the ninth item, 91 is cut to 1 and the 6 makes it 16, one row after the
        // selection at the start.
        user.Type("916"); // 91 is too large
        user.Key(VK_RETURN);
    });
    EXPECT_EQ(ChartPane().GetShownFrequency(), FreqWeek);

    Run(kb_command::MainChartTypeSetting, 0, [&](CWnd& dialog) {
        Look(dialog, "type");
        user.Type("7");
        Press(dialog);
    });
    // The chart shows the week by now, so this proves that the type reaches other frequencies too.
    EXPECT_EQ(Settings().GetMainSetting(FreqMin5).Type, ChartHidden);
}

TEST_F(KChartDialogs, ParametersAreCheckedAndOnlyOkTakesThem)
{
    // Area 0 is the main chart, so the area 2 given below is slot 1.
    auto before = Sub(1);
    Run(kb_command::TAIndexParamSetting, 2, [&](CWnd& dialog) {
        Look(dialog, "parameters");
        user.Type("30");
        ExpectRefusal(dialog); // the long period is 26
        Press(dialog, IDCANCEL);
    });
    EXPECT_EQ(Sub(1), before);

    Run(kb_command::TAIndexParamSetting, 1, [&](CWnd& dialog) {
        dialog.SetDlgItemText(1123, "0");
        Click(dialog, 1201);
        Press(dialog);
    });
    EXPECT_EQ(Sub(0).nParam, (IndicatorParams { 5, 10, 0, 60 }));
    EXPECT_EQ(Sub(0).ShowLine, (std::array { 1, 1, 0, 1 }));
}

TEST_F(KChartDialogs, ANewSubChartRemembersWhatWasTypedAndNeedsAChoice)
{
    Run(kb_command::AddTASubChart, 0, [&](CWnd& dialog) {
        EXPECT_EQ(TextOf(dialog), "新增副圖指標設定");
        EXPECT_EQ(ListOf(dialog).GetCount(), 137);
        // The 0 clears the selection, so OK has nothing to take and the dialog stays open.
        user.Type("0");
        Press(dialog);
        EXPECT_FALSE(Shows(dialog, 1121));
        ChooseNumber(dialog, 30);
        dialog.SetDlgItemText(1121, "14");
        Click(dialog, 1179);
        Click(dialog, 1201);
        Look(dialog, "kdj");
        // Passing through every item shows that the 14 typed for item 30 outlasts the choice of
        // others.
        for (int number = 1; number <= 137; ++number)
            ChooseNumber(dialog, number);
        EXPECT_FALSE(Shows(dialog, 1201) || Shows(dialog, 1179) || Shows(dialog, 1125));
        ChooseNumber(dialog, 30);
        Press(dialog);
    });
    EXPECT_EQ(Sub(0).GetIndicator(), IndicatorKDJ);
    EXPECT_EQ(Sub(0).nParam, (IndicatorParams { 14, 3, 3, 2 }));
    EXPECT_TRUE(Sub(0).ShowLine[3]);
    EXPECT_EQ(Chart().GetAreaCount(), 5);
}

TEST_F(KChartDialogs, ASubChartFollowsATypedSymbolOrAPickedItem)
{
    Run(kb_command::TAIndexSetting, 3, [&](CWnd& dialog) {
        ChooseNumber(dialog, 75);
        // Without a symbol OK opens the search. Cancelling that returns to the dialog, where a
        // symbol can still be typed.
        dialog.SetDlgItemText(1125, "");
        modal->AnswerNext(IDCANCEL); // the search
        Press(dialog);
        app.Pump(); // the focus comes back
        Click(dialog, 1125);
        user.Type("2317");
        user.Key(VK_RETURN);
        Click(dialog, 1189);
        Look(dialog, "compare");
        Press(dialog);
    });
    EXPECT_EQ(Sub(2).Param, "2317.TW");
    EXPECT_EQ(Sub(2).nParam, (IndicatorParams { 2, 2, 2, 2 }));

    Run(kb_command::TAIndexSetting, 3, [&](CWnd& dialog) {
        ChooseNumber(dialog, 84);
        modal->OnNext([&](CWnd& search) { Look(search, "items"), Press(search, IDCANCEL); });
        user.Key('X', { VK_MENU });
        Press(dialog);
    });
    // The search was cancelled, so the item is still the first one.
    EXPECT_EQ(Sub(2).Param, GetStockInfoFirstText(24));
}

// A page reads its controls back when it is stored, so a value that they cannot show would be
// changed by mere looking.
TEST_F(KChartDialogs, LookingAtEveryPageChangesNoChart)
{
    ChartPane().Edit([](CKChartModeData& settings) {
        settings.ApplyOptionParam("S0_1001_6_12,S1_48_5_20,S2_1002_9_3_3");
        settings.ShowDR = 1;
        settings.Freq = FreqMin5;
        settings.GetAreas().SetLayoutFocus(1);
    });
    // This must be a copy; a reference would follow the settings and compare them with themselves.
    auto before = Settings();
    RunSheet([&](CPropertySheet& sheet) {
        for (int page = 0; page <= FontPage; ++page)
            Turn(sheet, page), Look(sheet, FormatText("sheet%d", page));
        ChooseFrequency(Turn(sheet, SubChartsPage), 1285, FreqDay);
        Press(sheet);
    });
    for (int frequency = 1; frequency <= CFrequencyUtility::size; ++frequency)
        EXPECT_TRUE(Settings().GetAreas(frequency) == before.GetAreas(frequency)) << frequency;
    // The mark of a changed layout survives because WriteRecord resets it only when other areas
    // are shown.
    EXPECT_TRUE(Settings().ShowDR && Settings().GetAreas().IsLayoutChanged());
}

TEST_F(KChartDialogs, ValuesGoToTheFrequencyThatShowedThem)
{
    RunSheet([&](CPropertySheet& sheet) {
        auto& averages = Turn(sheet, AveragesPage);
        // The 0 is out of range, so the change to the month is refused and the 7 typed next still
        // belongs to the day.
        averages.SetDlgItemText(1121, "0");
        modal->AnswerNext(IDOK);
        ChooseFrequency(averages, 1275, FreqMonth);
        averages.SetDlgItemText(1121, "7");
        averages.SetDlgItemText(1128, "0"); // of a line that is off
        Choose(averages, 1276, "EMA");
        modal->OnNext([&](CWnd& apply) { Click(apply, 1198 + 15), Look(apply, "apply"), Press(apply); });
        Click(averages, 1101);

        auto& symbol = Turn(sheet, SymbolPage);
        ChooseFrequency(symbol, 1275, FreqWeek);
        symbol.SetDlgItemText(1121, "2317");
        // The frequency chosen on the symbol page holds here too: the 4 is the week's, and the 6
        // goes to the week.
        EXPECT_EQ(TextOf(Turn(sheet, AveragesPage), 1121), "4");
        averages.SetDlgItemText(1121, "6");

        auto& subs = Turn(sheet, SubChartsPage);
        Click(subs, 1201);
        // Lists count by slot: 1283 and 1278 are category and indicator of slot 3, 1284 and 1279
        // those of slot 4. Edit 1126 is the second one of slot 1.
        Choose(subs, 1283, "市場指標");
        Choose(subs, 1278, "ADR");
        Choose(subs, 1275, "成交值");
        Choose(subs, 1276, "BBand width");
        EXPECT_EQ(TextOf(subs, 1126), "2.00");
        Choose(subs, 1277, "KDJ");
        Choose(subs, 1284, "商品指標");
        Choose(subs, 1279, "比較商品");
        Look(sheet, "subs");
        Press(sheet);
    });
    for (auto [frequency, period] : { std::pair(FreqDay, 7), { FreqMonth, 7 }, { FreqWeek, 6 }, { FreqTick, 5 } }) {
        EXPECT_EQ(Settings().GetMainSetting(frequency).MA[0], period) << frequency;
        // EMA has the value 1 and was chosen together with the 7, so records with another period
        // must still have 0.
        EXPECT_EQ(Settings().GetMainSetting(frequency).MACalcType[0], period == 7) << frequency;
    }
    EXPECT_EQ(Settings().GetMainSetting(FreqDay).MA[7], 360);
    EXPECT_EQ(Sub(3, FreqWeek).ID, (std::array { 100, 24 }));
    EXPECT_FALSE(Sub(3, FreqDay).SubChart);
    EXPECT_EQ(Settings().SymbolID, "2317.TW");
    EXPECT_EQ(Chart().GetAreaCount(), 5);
}

TEST_F(KChartDialogs, WhatAlwaysShowsOneSymbolRotatesThroughNone)
{
    enum { Locked = 1178, Free, Rotation = 1199 };
    RunSheet([&](CPropertySheet& sheet) {
        auto& symbol = Turn(sheet, SymbolPage);
        Click(symbol, Free);
        // Rotation has to be on before the lock; otherwise the last expectation would hold without
        // the lock doing anything.
        if (!symbol.IsDlgButtonChecked(Rotation))
            Click(symbol, Rotation);
        Click(symbol, Locked);
        EXPECT_FALSE(symbol.GetDlgItem(Rotation)->IsWindowEnabled());
        Press(sheet);
    });
    EXPECT_TRUE(Settings().LockSymbol);
    EXPECT_FALSE(Settings().SymbolRotate);
}

TEST_F(KChartDialogs, OverlaysRefuseAWrongSarOfAnyFrequency)
{
    Run(kb_command::TAIndexParamSetting, 0, [&](CWnd& window) {
        // For area 0 the command opens the sheet with just the averages and the overlays.
        auto& sheet = dynamic_cast<CPropertySheet&>(window);
        EXPECT_EQ(sheet.GetPageCount(), 2);
        auto& page = Turn(sheet, 1);
        Click(page, 1209);
        // The start is stored as 10 and the maximum as 1, and 10 / 10 is not below 1. Though the
        // week is shown when OK is pressed, the refusal turns the page back to the wrong
        // frequency, so the 0.3 lands there.
        page.SetDlgItemText(1137, "0.10");
        page.SetDlgItemText(1139, "0.1");
        ChooseFrequency(page, 1275, FreqWeek);
        ExpectRefusal(sheet);
        page.SetDlgItemText(1139, "0.3");
        Click(page, 1213);
        // The first kind does not allow 150, while a difference in price may reach 200. Changing
        // the kind brings back the default, so 150 is typed again.
        page.SetDlgItemText(1144, "150");
        ExpectRefusal(sheet);
        Choose(page, 1293, "價差");
        page.SetDlgItemText(1144, "150");
        Press(sheet);
    });
    EXPECT_EQ(Settings().GetAreas().main.SAR, (std::array { 10, 2, 3 }));
    EXPECT_EQ(Settings().GetAreas().main.ZGParam, 150);
}

TEST_F(KChartDialogs, TheWizardLeavesSomethingToShow)
{
    CWizardPropertySheet wizard(&frame);
    wizard.StartWith(ModeKChart);
    modal->OnNext([&](CWnd&) {
        Look(wizard, "wizard1");
        Click(Turn(wizard, 2), 1188);
        auto& subs = Turn(wizard, 5);
        // These are the first three sub charts and the news. With the main chart hidden as well
        // nothing is left to show, so finishing is refused and leads to page 5.
        for (int box : { 1198, 1199, 1200, 1203 })
            Click(subs, box);
        Look(wizard, "wizard5");
        Turn(wizard, 6);
        ExpectRefusal(wizard, ID_WIZFINISH);
        EXPECT_EQ(wizard.GetActiveIndex(), 5);

        auto& main = Turn(wizard, 2);
        Click(main, 1186);
        Click(main, 1184);
        Choose(main, 1277, "絕對數值");
        main.SetDlgItemText(1124, "2.5");
        Look(wizard, "wizard2");
        Press(wizard, ID_WIZFINISH);
    });
    ASSERT_TRUE(wizard.Run());
    auto& record = AsKChart(*wizard.GetModeData(ModeKChart)).GetMainSetting(FreqMin30);
    EXPECT_EQ(record.Type, ChartPointAndFigure);
    EXPECT_EQ(record.Coord, CoordLogarithmic);
    // The 2.5 is stored with four decimals, as 25000.
    EXPECT_EQ(record.OX, (std::array { 0, 25000, 3 }));
}
