/*
 * A chart with fixed, easily computed geometry stands on a pane while FakeTools takes the place of
 * the real drawing tools, so that hits, snapping, mouse capture and drawing order can be checked
 * with exact numbers. The fixture links the two through the frame and loads the tools of one
 * symbol; the tests then add records as text and send messages or call the host's methods. Keys,
 * records and masks are tested without windows.
 */
#include "pages/pane/PaneData.h"
#include "pages/pane/tests/FakeTools.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/pane/tests/ProbePane.h"
#include "pages/pane/ToolKey.h"
#include "shell/PaneKinds.h"

TEST(IsSameAreaKey, TellsAreasApartByParametersSymbolsAndItems)
{
    // A further number after the parameters is ignored, as in "1004,12,26,9,2", but a changed
    // parameter makes another area. Symbols are compared without regard to case. A 1 in the
    // symbol's place matches any symbol, though just under the same leading number: 37 and 39 stay
    // apart.
    struct {
        const char *one, *other;
        bool isSame;
    } cases[] = {
        { "1004,12,26,9", "1004,12,26,9,2", true },
        { "1004,12,26,9", "1004,12,20,9", false },
        { "37,TSE.TW,0,0", "37,tse.tw,0,0,3", true },
        { "37,TSE.TW,0,0", "37,OTC.TW,0,0,3", false },
        { "37,1,0,0", "37,OTC.TW,0,0,3", true }, // from before the symbol stood there
        { "39,1,0,0", "37,OTC.TW,0,0,3", false },
        { "2", "37,OTC.TW,0,0,3", false },
    };
    for (auto& [one, other, isSame] : cases)
        EXPECT_EQ(IsSameAreaKey(one, other), isSame) << one << " " << other;
}

namespace {

// Ten bars of ten pixels in two areas of a hundred rows; bar n closes at 50 + n.
struct TwoAreas : CToolPaneBase {
    UINT GetToolPaneKind() const override { return PaneKindKChart; }
    int GetAreaCount() const override { return 2; }
    std::optional<AreaInfo> GetAreaInfo(int area) const override
    {
        return AreaInfo { .Rect = CRect(0, area * 100, 100, area * 100 + 100), .Frequency = 8 };
    }
    // Records in the tests reach an area through these keys: "2" for the upper one and
    // "1001,9,3,3" for the lower one.
    CString GetToolKey(int area) const override { return area == 0 ? "2" : "1001,9,3,3"; }
    BarSpan GetShownBars() const override { return { 0, 9 }; }
    std::optional<LogicPoint> GetBar(int bar) const override
    {
        // The quarter tells a value taken from a close apart from one computed from a pixel row,
        // which is whole.
        return LogicPoint { .BarIndex = bar, .Date = 20240101 + bar, .Close = 50.25 + bar };
    }
    // The middle of the bar, so that XToBar leads back to it: bar 2 gives 25, and 25 / 10 is 2.
    int BarToX(int bar) const override { return bar * 10 + 5; }
    int XToBar(int x) const override { return x / 10; }
    // The fraction is cut off, so the close 52.25 of bar 2 lies on row 48 of the upper area.
    int ValueToY(int area, double value) const override { return area * 100 + 100 - static_cast<int>(value); }
    double YToValue(int area, int y) const override { return area * 100 + 100 - y; }
};

struct TickArea : TwoAreas {
    UINT GetToolPaneKind() const override { return PaneKindTickChart; }
};

struct ToolHostTest : testing::Test, PageWorld {
    ToolHostTest()
    {
        frame.tools = &tools;
        EXPECT_TRUE(Show({ { { Tab(ModeUnassigned) } }, { { Tab(ModeUnassigned) } } }));
        chart.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 100, 200), Pane(), 1);
        // Tools are kept by symbol, so one has to be loaded before Add can store records under it.
        chart.GetPaneData()->LoadToolData("2330.TW");
    }
    // The frame belongs to the base and outlives the member tools, so it must let go of the
    // pointer first.
    ~ToolHostTest() { chart.DestroyWindow(), frame.tools = nullptr; }

    void Add(std::initializer_list<const char*> records)
    {
        for (auto* record : records)
            chart.GetPaneData()->AddTool(record);
    }

    FakeTools tools;
    TwoAreas chart;
};

}

TEST(ToolRecord, SurvivesItsText)
{
    CString line = "5:A:0:1:20250303#93000#21.500000#4;0#0#0.000000#0;0#0#0.000000#0:-1:1#2#3#4";
    EXPECT_EQ(FormatToolRecord(ParseToolRecord(line)), line);
    // The text contains the characters that separate records, fields, points and symbols, and a
    // line break. Each has to come back unchanged.
    ToolData comment { .Type = ToolComment, .Key = "2", .Text = "高點:|;#?\n[a]" };
    EXPECT_EQ(ParseToolRecord(FormatToolRecord(comment)), comment);

    comment.Text = CString('x', 2 * ToolData::LongestText);
    EXPECT_EQ(ParseToolRecord(FormatToolRecord(comment)).Text.GetLength(), ToolData::LongestText);
    // A shorter record: its points have three parts instead of four, the third point is absent,
    // and there is one field less before the last. What isn't given takes the default, -1 for the
    // bar.
    auto old = ParseToolRecord("1:2:8:0:20250303#93000#21.5;0#0#0;1#2");
    EXPECT_EQ(old.Points[0].BarIndex, -1);
    EXPECT_EQ(old.Points[1], ToolPoint());
    EXPECT_EQ(old.Points[2], ToolPoint());
    EXPECT_EQ(old.LineColor, ToolData::NoColor);
}

TEST(ToolMask, DecidesWhereAToolWorks)
{
    // 0x3006 and 0x3007 differ in the lowest bit, 0x3007 and 0x2007 in 0x1000. The tick chart
    // accepts just the one with both bits set.
    EXPECT_TRUE(DoesToolFitPane(0x3006, PaneKindPointAndFigure));
    EXPECT_FALSE(DoesToolFitPane(0x3006, PaneKindTickChart));
    EXPECT_TRUE(DoesToolFitPane(0x3007, PaneKindTickChart));
    EXPECT_TRUE(DoesToolFitPane(0x3417, PaneKindMultiChart));
    EXPECT_FALSE(DoesToolFitPane(0x3417, PaneKindTickChild));
    EXPECT_FALSE(DoesToolFitPane(0x3417, PaneKindNone));
    EXPECT_FALSE(DoesToolFitPane(0x2007, PaneKindTickChart));
}

TEST_F(ToolHostTest, ConvertsPixelsAndSteps)
{
    EXPECT_EQ(chart.HitTestArea({ 500, 150 }), -1);
    // With the flag the column no longer matters, and row 150 lies in the lower area.
    EXPECT_EQ(chart.HitTestArea({ 500, 150 }, true), 1);
    EXPECT_EQ(chart.PixelToLogic(0, { 500, 20 })->BarIndex, 9);
    EXPECT_EQ(chart.PixelToLogic(0, { 25, 20 })->Value, 80);
    // The close is drawn on row 48, and one row above or below still snaps to it. Row 20 above was
    // too far away and gave the plain value 80.
    for (int row : { 47, 48, 49 })
        EXPECT_EQ(chart.PixelToLogic(0, { 25, row })->Value, 52.25) << "within a pixel of the close: " << row;
    auto from = *chart.GetBar(8);
    // Three steps from bar 8 would lead to 11; the point stops at the last bar, 9, and takes its
    // close.
    EXPECT_EQ(chart.SnapPoint(0, from, 3, 0)->Value, 59.25);
}

TEST_F(ToolHostTest, HoldsTheMouseForAToolOnlyInTheActivePane)
{
    tools.tool = 1;
    tools.answer = ToolResult::Capture;
    chart.SendMessage(WM_LBUTTONDOWN);
    EXPECT_EQ(CWnd::GetCapture(), &chart);
    // Cancelling must end the tool mode and release the mouse together.
    chart.SendMessage(WM_CANCELMODE);
    EXPECT_FALSE(chart.IsToolMode());
    EXPECT_EQ(CWnd::GetCapture(), nullptr);

    tools.answer = ToolResult::Ignored;
    // The space key counts as handled even when the tool ignores it, while a letter is passed on.
    EXPECT_TRUE(chart.DispatchToolKey(WM_KEYDOWN, VK_SPACE, 1, 0));
    EXPECT_FALSE(chart.DispatchToolKey(WM_KEYDOWN, 'A', 1, 0));
    Pane(1)->ActivatePaneFrame();
    EXPECT_FALSE(chart.CanUseTool());
}

TEST_F(ToolHostTest, DrawsEachFigureInItsAreaAndPass)
{
    // The fields are figure, area key, frequency and a mark for sharing. Figure 3 has a key that
    // neither area has, and figure 4 has frequency 9 where the areas have 8, so neither is drawn.
    Add({ "1:2:8:0", "17:2:8:0", "3:4:8:0", "4:2:9:0", "5:1001,9,3,5:8:0", "2:1001,9,3,3:8:1", "9:2:8:1" });
    CClientDC dc(&chart);
    for (int area : { 0, 1 }) {
        chart.DrawFilledTools(dc, area);
        chart.DrawLineTools(dc, area);
        chart.DrawSharedTools(dc, area);
        tools.drawn += "| ";
    }
    // Filled figures come first, hence 17 before 1. Figure 5 is drawn below although its last
    // parameter differs from the area's. Figure 2 belongs to the lower area but appears in both,
    // while 9, marked the same way, stays in its own.
    EXPECT_EQ(tools.drawn, "17 1 2 9 | 5 2 | ");
    EXPECT_EQ(chart.GetTools()[0].LineColor, 7u);
}

TEST_F(ToolHostTest, ErasesWhatIsHitAndKeepsUnknownFigures)
{
    Add({ "1:2:8:0", "1:1001,9,3,3:8:0", "3:2:8:0", "40:2:8:0" });
    EXPECT_EQ(chart.EraseTools(0, { 1, 0 }), 1);
    // The rest of the area goes, except figure 40: its kind is unknown, so it is kept in the text
    // along with the tool of the other area.
    EXPECT_EQ(chart.EraseTools(0, {}, CToolPaneBase::Erase::WholeArea), 1);
    EXPECT_EQ(chart.GetPaneData()->GetToolDataCommand(), "[2330.TW]1:1001,9,3,3:8:0|40:2:8:0");
}

TEST(ToolHost, PutsAwayWhatTheNextPaneCantUse)
{
    constexpr int Line = 1;
    PageWorld world;
    FakeTools tools;
    world.frame.tools = &tools;
    auto tab = world.Tab(ModeTick, "SymbolID='A'");
    ASSERT_TRUE(world.Show({ { { tab } }, { { tab } }, { { tab } } }));
    TwoAreas first, second;
    TickArea third;
    for (int cell = 0; TwoAreas * chart : std::initializer_list<TwoAreas*> { &first, &second, &third }) {
        chart->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 100, 200), world.Pane(cell), 1);
        world.Pane<ProbePane>(cell++)->target = chart;
    }
    tools.tool = Line;
    // The second chart is of the same kind as the first, so the tool stays chosen. The tick chart
    // can't use it, and the pointer comes back.
    for (auto [cell, tool] : { std::pair(1, Line), { 2, ToolPointer } }) {
        world.Pane(cell)->ActivatePaneFrame();
        EXPECT_EQ(tools.tool, tool);
    }
    for (auto* chart : std::initializer_list<CWnd*> { &first, &second, &third })
        chart->DestroyWindow();
    // The tools are declared after the world and are destroyed before it, so the frame must not
    // keep their address.
    world.frame.tools = nullptr;
}
