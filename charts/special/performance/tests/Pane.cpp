/*
 * Runs whole performance panes in a test frame on a simulated market. A test opens a pane with
 * ShowPane, moves time with Advance or acts as the user through commands, keys and dialogs, then
 * compares the settings, the lines and the text on show. Look saves a picture along the way, which
 * no expectation here depends on. The accessors reach into the open pane, so ShowPane must have
 * succeeded first.
 */
#include "charts/kchart/tests/KChartWorld.h"
#include "charts/special/performance/EffectMenu.h"
#include "charts/special/performance/EffectPaneWnd.h"
#include "charts/tools/FrameToolMgr.h"
#include "libs/files/AttrSet.h"
#include "libs/market/Fields.h"
#include "libs/quotes/Frequency.h"
#include "pages/pane/PaneCommands.h"
#include "pages/pane/PaneMessages.h"
#include "pages/wizard/WizardPropertySheet.h"
#include "platform/testing/modal.h"
#include "services/StockList.h"
#include "util/DatePeriods.h"
#include "util/Values.h"

namespace {

// A comma follows each symbol, the last one too.
const CString SixOthers = "OthersID='OTC.TW,TSE23.TW,TSE28.TW,HSI.HK,2317.TW,2454.TW,'";

struct Performance : testing::Test, KChartWorld {
    Performance() { frame.tools = &tools; }
    // The view goes first, while the tools still exist, and the frame lets go of them before this
    // member is destroyed.
    ~Performance()
    {
        if (auto* view = frame.GetActiveView())
            view->DestroyWindow();
        frame.tools = nullptr;
    }

    // Attributes come after the common ones, so a test adds only what matters to it. By default
    // 2330.TW is compared with the six others.
    bool ShowPane(const CString& attributes = SixOthers, const CString& symbol = "2330.TW")
    {
        return Show({ { { Tab(
            ModePerformance, FormatText("Init='1' SymbolID='%s' RangeType='5' %s", symbol, attributes)) } } });
    }
    CEffectPaneWnd& EffectPane() { return *Pane<CEffectPaneWnd>(); }
    CEffectModeData& Settings() { return *EffectPane().GetEffectModeData(); }
    CEffectCompareWnd& Chart() { return EffectPane().GetCompareWnd(); }
    const PerformanceLines& Lines() { return EffectPane().GetComparison().GetLines(); }
    void Look(const CString& name) { SavePictureOf(frame, name); }

    CFrameToolMgr tools { frame };
};

}

TEST_F(Performance, ComparesSevenSymbolsLive)
{
    ASSERT_TRUE(ShowPane());
    EXPECT_GT(Lines().GetCount(), 230);
    // Each symbol has a value in the last column, so none is missing or has stopped early.
    for (auto& line : Lines().GetLines())
        EXPECT_NE(line.values.back(), TANoValue);
    Look("seven");
    for (auto* symbol : { "2330.TW", "OTC.TW", "HSI.HK" })
        EXPECT_TRUE(ShowsText(Chart(), FormatSymbolTitle(symbol, {}, TRUE))) << symbol;

    auto before = Lines().GetLines().front().values.back();
    Advance(120'000);
    // Fetched anew, because the lines may have been rebuilt while time moved on; before is a plain
    // number for the same reason.
    auto& line = Lines().GetLines().front();
    auto& key = *EffectPane().GetStockKey();
    EXPECT_NE(line.values.back(), before);
    // The first bar is the base: with a close of 500, a price of 550 would give 10.
    EXPECT_DOUBLE_EQ(
        line.values.back(), (key.GetField(market::FieldPrice) - line.bars[0].close) * 100.0 / line.bars[0].close);
    CString price;
    key.GetPriceString(key.GetField(market::FieldPrice), price);
    // Lets the windows repaint before their text is looked at.
    app.Pump();
    EXPECT_TRUE(ShowsText(Chart(), price));
    EXPECT_TRUE(ShowsText(EffectPane(), price));
}

TEST_F(Performance, ARangeThatHasEndedKeepsItsLastPriceAndChange)
{
    int today = GetMarketToday();
    // Mode 2 runs between two dates, and here the second lies before today.
    ASSERT_TRUE(ShowPane(
        FormatText("RangeMode='2' StartDate='%d' EndDate='%d'", *GetPeriodStart(6, today), *GetPeriodStart(1, today))));
    auto& bars = Lines().GetLines().front().bars;
    ASSERT_FALSE(bars.empty());
    int price = bars.back().close;
    // If the market still stood at the range's last close, the checks below couldn't tell the two
    // prices apart.
    EXPECT_NE(price, EffectPane().GetStockKey()->GetField(market::FieldPrice));
    EXPECT_TRUE(ShowsText(Chart(), FormatPriceOf(*EffectPane().GetStockKey(), price)));
    // Measured from the base to the range's last close, with its sign.
    EXPECT_TRUE(ShowsText(Chart(), FormatText("(%+.2f%%)", (price * 1.0 / bars.front().close - 1) * 100)));
    Look("ended");
    EXPECT_EQ(FormatChangeOf(*EffectPane().GetStockKey(), 0), "0.00") << "a price that hasn't moved";
}

TEST_F(Performance, FollowsTheNightAndKeepsWhatRests)
{
    // In the evening the future trades while the stock rests.
    Seek(200000);
    ASSERT_TRUE(ShowPane("OthersID='2330.TW,,,,,,'", "FITXN*1.TF"));
    Advance(600'000, 60'000);
    auto& tonight = Lines().GetLines().front().bars.back();
    // The night's bar belongs to the trading date, which need not be the calendar's.
    EXPECT_EQ(tonight.date, EffectPane().GetStockKey()->GetTradingDate());
    EXPECT_EQ(tonight.close, EffectPane().GetStockKey()->GetField(market::FieldPrice));
    // The last column, and in it the last item, which is the performance of the last symbol
    // compared.
    auto items = Chart().GetInspectItems(0, *Chart().GetBar(Lines().GetCount() - 1));
    EXPECT_EQ(items.back().name, "區間表現");
    EXPECT_NE(items.back().value, "N/A") << "the stock's of today";
    Look("night");
}

TEST_F(Performance, CommandsChangeWhatItShows)
{
    ASSERT_TRUE(ShowPane());
    auto days = Lines().GetCount();
    Command(CEffectMenu::CmdFirstFrequency + 1);
    // A week has about five trading days, so a quarter is a generous limit.
    EXPECT_LT(Lines().GetCount(), days / 4);
    EXPECT_TRUE(StateOf(CEffectMenu::CmdFirstFrequency + 1).isChecked);
    Look("weeks");
    Command(CEffectMenu::CmdFirstFrequency + 5);
    // The range touches 13 calendar months, and the base month before it makes 14.
    EXPECT_EQ(Lines().GetCount(), 14);
    Look("months");
    // Back to days first, or the count below would be one of months.
    Command(CEffectMenu::CmdFirstFrequency);
    Command(CPFTimeWnd::FirstPeriodCommand);
    // A month has at most 23 weekdays; the base adds one column.
    EXPECT_LT(Lines().GetCount(), 28);
    EXPECT_TRUE(StateOf(CPFTimeWnd::FirstPeriodCommand).isChecked);
    // The text is a child of the bar, so it takes two steps to find it.
    constexpr int RangeBar = 9207, RangeText = 60065;
    CString range;
    EffectPane().GetDlgItem(RangeBar)->GetDlgItem(RangeText)->GetWindowText(range);
    int today = GetMarketToday();
    EXPECT_EQ(range, FormatDate(*GetPeriodStart(1, today)) + " - " + FormatDate(today));
    Look("onemonth");

    CRect narrow;
    Chart().GetWindowRect(narrow);
    // Switches the header off, and the chart gains its height.
    Command(CEffectMenu::CmdShowHeader);
    CRect whole;
    Chart().GetWindowRect(whole);
    EXPECT_GT(whole.Height(), narrow.Height());
    Command(CEffectMenu::CmdHidePrices);
    // The text is checked after a repaint, so a price still standing from before can't spoil the
    // result.
    app.Pump();
    CString price;
    EffectPane().GetStockKey()->GetPriceString(EffectPane().GetStockKey()->GetField(market::FieldPrice), price);
    EXPECT_FALSE(ShowsText(Chart(), price));
    Look("bare");
}

TEST_F(Performance, SymbolsAreComparedOnce)
{
    clock.reset();
    // 2317.TW comes twice, and 2330.TW is the main symbol already.
    ASSERT_TRUE(ShowPane("OthersID='2317.TW,,2317.TW,2330.TW,,,'"));
    EXPECT_TRUE(app.PumpUntil([] { return FindUnasked(); }));
    // The first of the doubles stays, while the second and the main symbol are cleared.
    EXPECT_EQ(Settings().OthersID, (CEffectModeData::Others { "2317.TW", "", "", "", "", "" }));

    EffectPane().SetFocus();
    user.Key(VK_DELETE, {}); // the frame's box is empty: nothing is named
    EXPECT_EQ(Settings().OthersID[0], "2317.TW");
}

TEST(PerformanceSettings, AnAddressedSymbolIsNotComparedWithItself)
{
    CEffectModeData settings;
    settings.OthersID = { "OTC.TW", "TSE23.TW", "", "", "", "" };
    // The new main symbol was among the others and has to leave them.
    settings.ApplyParam("TSE23.TW", FALSE);
    EXPECT_EQ(settings.SymbolID, "TSE23.TW");
    EXPECT_EQ(settings.OthersID, (CEffectModeData::Others { "OTC.TW", "", "", "", "", "" }));
}

TEST_F(Performance, TheWizardShowsWhatIsLeftOfDoubles)
{
    // The comparison comes one place later here than in the settings sheet, where its index is 1.
    constexpr int ComparedPage = 2, FirstCompared = 1121;
    clock.reset();
    ASSERT_TRUE(ShowPane());
    CWizardPropertySheet wizard(&frame);
    wizard.StartWith(ModePerformance);
    ModalUser modal;
    // Run doesn't return until the wizard closes, so what the user does in it is arranged
    // beforehand.
    modal.OnNext([&](CWnd&) {
        wizard.GoToStep(ComparedPage);
        auto& page = *wizard.GetPage(ComparedPage);
        // Typed without a market; the page completes both to 2317.TW and only then sees that they
        // are the same.
        page.SetDlgItemText(FirstCompared, "2317");
        page.SetDlgItemText(FirstCompared + 1, "2317");
        // The message appears inside GoToStep, so its answer must be ready before that call.
        modal.AnswerNext(IDOK);
        wizard.GoToStep(ComparedPage + 1);
        // The failed check keeps the wizard on the page.
        EXPECT_EQ(wizard.GetActiveIndex(), ComparedPage);
        // Finishing succeeds now, as the fields already show the list without the double.
        wizard.SendMessage(WM_COMMAND, ID_WIZFINISH);
    });
    ASSERT_TRUE(wizard.Run());
    EXPECT_TRUE(modal.IsDone());
    EXPECT_EQ(dynamic_cast<CEffectModeData&>(*wizard.GetModeData(ModePerformance)).OthersID,
        (CEffectModeData::Others { "2317.TW", "", "", "", "", "" }));
}

TEST_F(Performance, ItsSettingsSpareTheSymbolWhoseTurnItIs)
{
    constexpr int ComparedPage = 1;
    clock.reset();
    // The main symbol is also among the others, which is allowed while the symbols rotate.
    ASSERT_TRUE(ShowPane("OthersID='2330.TW,2317.TW,,,,,' Rotate='1'"));
    ModalUser modal;
    modal.OnNext([](CWnd& sheet) {
        // The comparison is validated as the active page, so it is brought to the front before OK.
        dynamic_cast<CPropertySheet&>(sheet).SetActivePage(ComparedPage);
        sheet.SendMessage(WM_COMMAND, IDOK);
    });
    Command(CmdPaneSettings);
    EXPECT_TRUE(modal.IsDone());
    EXPECT_EQ(Settings().OthersID, (CEffectModeData::Others { "2330.TW", "2317.TW", "", "", "", "" }));
}

TEST_F(Performance, ItsSymbolFollowsThePageItsListAndTheClock)
{
    ASSERT_TRUE(ShowPane({}));
    SendSymbol(EffectPane(), "2317.TW");
    EXPECT_EQ(Settings().SymbolID, "2317.TW");

    auto& list = *EffectPane().GetListHolder();
    ASSERT_GT(list.GetCount(), 2);
    CString first, last;
    list.GetSymbolCodeText(0, first);
    list.GetSymbolCodeText(list.GetCount() - 1, last);
    SendSymbol(EffectPane(), last);
    // After the last symbol of the list comes the first, and before the first the last.
    Command(CmdNextSymbol);
    EXPECT_EQ(Settings().SymbolID, first);
    Command(CmdPreviousSymbol);
    EXPECT_EQ(Settings().SymbolID, last);
    // The symbol that comes next is also compared, so its turn as the main one can be watched.
    EffectPane().Edit([&](CEffectModeData& settings) {
        settings.Rotate = true, settings.CycleTime = 3;
        settings.OthersID[0] = first;
    });
    EXPECT_FALSE(Lines().GetLines()[1].bars.empty());
    // Longer than one turn of three seconds and shorter than two.
    Advance(4000);
    EXPECT_EQ(Settings().SymbolID, first);
    // While it is the main symbol its second line is empty, yet the setting keeps it.
    EXPECT_TRUE(Lines().GetLines()[1].bars.empty());
    EXPECT_EQ(Settings().OthersID[0], first) << "it is compared again when the turn is over";

    // A locked pane ignores both a symbol sent to it and the clock, though rotation is still on.
    EffectPane().Edit([](CEffectModeData& settings) { settings.LockSymbol = true; });
    SendSymbol(EffectPane(), "2317.TW");
    Advance(4000);
    EXPECT_EQ(Settings().SymbolID, first);
    EXPECT_FALSE(StateOf(CmdNextSymbol).isEnabled);
}

TEST_F(Performance, TheInspectorTellsOfEverySymbol)
{
    ASSERT_TRUE(ShowPane());
    Command(CmdSelectTool + static_cast<UINT>(ToolInspector));
    auto area = Chart().GetAreaInfo(0);
    ASSERT_TRUE(area);
    int bar = Chart().XToBar(area->Rect.CenterPoint().x);
    // A column's position must lead back to the same column, or the points used below would be of
    // another date.
    EXPECT_EQ(Chart().XToBar(Chart().BarToX(bar)), bar);
    auto point = Chart().PixelToLogic(0, { Chart().BarToX(bar), area->Rect.CenterPoint().y });
    ASSERT_TRUE(point);
    auto items = Chart().GetInspectItems(0, *point);
    // One item for the date and four for each of seven symbols, 29 in all.
    ASSERT_EQ(items.size(), 1u + 7 * 4);
    EXPECT_EQ(items[0].value, Chart().FormatBarTime(*point));
    // Items 1 to 4 are the main symbol's, its percentage last.
    EXPECT_EQ(items[4].value, CString(FormatText("%.2f%%", Lines().GetLines()[0].values[bar])));

    // Same column, another height: the text must not change.
    auto higher = *point;
    higher.Value += 5;
    EXPECT_EQ(Chart().GetSymbolInfoText(0, higher), Chart().GetSymbolInfoText(0, *point)) << "of the date alone";

    EXPECT_TRUE(Chart().IsToolTracking());
    user.Drag(Chart(), { Chart().BarToX(bar), 200 }, { Chart().BarToX(bar + 20), 200 });
    // Time enough to show that tracking doesn't resume by itself after the drag.
    Advance(5000);
    EXPECT_FALSE(Chart().IsToolTracking()) << "it stays where the user has put it";
    Look("inspector");
    EXPECT_FALSE(Chart().CanUseTool(1)) << "lines belong to one symbol's prices";
}

TEST_F(Performance, ShowsWhatFitsAndNothingWithoutData)
{
    ASSERT_TRUE(ShowPane());
    for (int style = 1; style < ColorStyleCount; ++style) {
        frame.colors.ApplyStyle(style);
        // The pane learns of the new colors through this message.
        EffectPane().SendMessage(WM_PANE_COLORSCHANGED);
        app.Pump();
        Look(FormatText("style%d", style));
    }
    // Down to widths that leave no room for a chart; the layout has to cope with each.
    for (int width : { 500, 260, 90, 20 }) {
        frame.SetWindowPos(nullptr, 0, 0, width, width * 3 / 4, SWP_NOMOVE | SWP_NOZORDER);
        app.Pump();
        Look(FormatText("width%d", width));
    }
    // The frame is still 20 pixels wide from the loop.
    frame.SetWindowPos(nullptr, 0, 0, 1000, 700, SWP_NOMOVE | SWP_NOZORDER);
    ASSERT_TRUE(ShowPane({}, "NONE.TW"));
    Look("unknown");
    // An unknown symbol has no bars, hence no columns and no chart area to ask about.
    EXPECT_EQ(Lines().GetCount(), 0);
    EXPECT_FALSE(Chart().GetAreaInfo(0));
}

TEST_F(Performance, ItsLegendLeavesTheChartRoom)
{
    // Seven symbols in very large letters would fill these small frames with the legend alone.
    ASSERT_TRUE(ShowPane(SixOthers + " FontSize='96'"));
    for (CSize size : { CSize(426, 310), CSize(320, 200), CSize(640, 200) }) {
        frame.SetWindowPos(nullptr, 0, 0, size.cx, size.cy, SWP_NOMOVE | SWP_NOZORDER);
        app.Pump();
        Look(FormatText("largest-%d-%d", size.cx, size.cy));
        auto area = Chart().GetAreaInfo(0);
        ASSERT_TRUE(area) << size.cx;
        EXPECT_GT(area->Rect.Height(), 0) << size.cx;
    }
}

TEST_F(Performance, SettingsComeBackAsTheyWere)
{
    ASSERT_TRUE(ShowPane(SixOthers
        + " FreqType='4' RangeMode='2' StartDate='20240229' EndDate='20250630' HistDate='20230230' Rotate='1' "
          "CycleTime='7' "
          "HidePrice='1' DrawGrid='0' LineWidth='3' WordFont='標楷體'"));
    EXPECT_EQ(Settings().GetRange(GetMarketToday()), (DateRange { 20240229, 20250630 }));
    // 30 February doesn't exist, so today takes its place.
    EXPECT_EQ(Settings().HistDate, GetMarketToday());
    EXPECT_EQ(Settings().GetTextFontFace(), "標楷體");

    XmlDocument document;
    // Saved, loaded and saved again: a setting that Save writes but Load drops makes the two
    // documents differ.
    auto set = CXmlAttrSet::Create(document.CreateRoot("Mode"), TRUE);
    ASSERT_TRUE(Settings().Save(set.get(), 116));
    CEffectModeData loaded;
    ASSERT_TRUE(loaded.Load(set.get(), 116));
    XmlDocument again;
    auto second = CXmlAttrSet::Create(again.CreateRoot("Mode"), TRUE);
    // ShowPane gave the first one Init='1', and the whole documents are compared.
    loaded.SetInit(1);
    loaded.Save(second.get(), 116);
    EXPECT_EQ(set->GetXml(), second->GetXml());
}

TEST(PerformanceSettings, RefuseARangeOfLessThanTwoBars)
{
    // Types three apart count the same periods. Weeks begin on Sunday, so 1 to 7 January 2023 is a
    // single one, while Saturday the 7th and Sunday the 8th fall in two. Neighbouring days are
    // enough for months too if a month ends between them. A range that runs backwards is refused.
    const struct {
        int freqType, start, end;
        bool isLongEnough;
    } cases[] = {
        { 0, 20230105, 20230105, false },
        { 0, 20230105, 20230106, true },
        { 3, 20230106, 20230105, false },
        { 1, 20230101, 20230107, false }, // Sunday to Saturday
        { 4, 20230107, 20230108, true },
        { 1, 20221231, 20230101, true },
        { 2, 20230331, 20230401, true },
        { 5, 20230301, 20230331, false },
    };
    for (auto& c : cases)
        EXPECT_EQ(HasSeveralBars(c.freqType, { c.start, c.end }), c.isLongEnough) << c.start;
}

TEST_F(Performance, FollowsStocksToTheirNewBoard)
{
    // Starts just before the stock changes boards, so that it moves while the pane is open.
    Market().Seek(Market().TheWorld().options.date, 103900);
    ASSERT_TRUE(ShowPane(FormatText("OthersID='%s,,,,,,'", market::ScriptSymbols::EmergingBefore)));
    Advance(120'000, 10'000);
    CString id;
    // Symbol 0 is the main one, so 1 is the first of the others.
    EffectPane().GetComparison().GetSymbols()[1].key->GetID(id);
    EXPECT_EQ(id, market::ScriptSymbols::ListedLate);
    // The setting is renamed as well, not just the line.
    EXPECT_EQ(Settings().OthersID[0], id) << "by which the user names it now";
    Look("listed");
}
