/*
 * Drives the drawing tools of a real chart pane with mouse, keys, menus and dialogs, and checks
 * the stored records, the shapes made of them and the pixels on the window. The fixture shows a
 * chart before each test; Draw then makes a figure by gestures, Figures reads the records back and
 * Shown resolves one of them against the present view. Where gestures cannot produce a state, such
 * as a damaged or very distant figure, a test writes record texts straight into the list of the
 * pane data. Line breaking is tested without a window, and the period tool by handing it its mouse
 * messages directly.
 */
#include "charts/tools/BrokersPage.h"
#include "charts/tools/FigurePainter.h"
#include "charts/tools/PlacementTool.h"
#include "charts/tools/tests/ToolWorld.h"
#include "pages/pane/PaneData.h"
#include "pages/pane/PaneMessages.h"
#include "platform/testing/modal.h"

namespace {

constexpr int FigureTypes[] = { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 15, 16, 17, 18 };

struct Tools : testing::Test, ToolWorld {
    // A fatal failure here keeps the test body from running, so the tests may rely on a chart.
    void SetUp() override { ASSERT_TRUE(ShowChart("2330.TW")); }

    // Equal points make a press and release on one spot, which is how the tools with a single
    // point are used. Parallels need a third point for their distance, here a click 60 pixels
    // below the start.
    void Draw(int type, CPoint from, CPoint to)
    {
        Take(type);
        user.Drag(ChartWnd(), from, to);
        if (type == ToolParallels)
            user.Click(ChartWnd(), from + CSize(0, 60));
    }
    // The pixels hold for the view at the time of the call, so call it again after scrolling,
    // zooming or moving the figure.
    Figure Shown(int index = 0) { return Figure::Resolve(ChartWnd(), Figures().at(index)).value(); }
    // Reads what is on the window now, without causing a paint. Every third pixel both ways, a
    // ninth of all, keeps the many GetPixel calls bearable.
    std::vector<COLORREF> GetPixels()
    {
        CClientDC dc(&ChartWnd());
        std::vector<COLORREF> pixels;
        auto rect = ChartWnd().GetChartRect();
        for (int y = rect.top; y < rect.bottom; y += 3) {
            for (int x = rect.left; x < rect.right; x += 3)
                pixels.push_back(dc.GetPixel(x, y));
        }
        return pixels;
    }
    // Compares what partial painting and inverting have left with a full repaint; a trace that was
    // left behind makes them differ. The repaint also removes such a trace, so a second call would
    // not find it again.
    bool LooksAsRepainted()
    {
        auto before = GetPixels();
        ChartWnd().Invalidate();
        app.Pump();
        return before == GetPixels();
    }
};

}

TEST_F(Tools, EveryFigureIsPlacedWithoutTracesAndErasedWhereItIsDrawn)
{
    // Each round must end with an empty chart, because the next one counts on exactly one figure.
    for (int type : FigureTypes) {
        SCOPED_TRACE(type);
        Draw(type, At(30, 30), At(60, 70));
        ASSERT_EQ(Figures().size(), 1u);
        EXPECT_EQ(Figures()[0].Type, type);
        EXPECT_FALSE(ChartWnd().IsToolMode());
        SavePictureOf(ChartWnd(), FormatText("figure-%02d", type));

        auto shape = Shown().GetShape();
        ASSERT_FALSE(shape.strokes.empty());
        auto& line = shape.strokes[shape.strokes.size() / 2].points;
        Take(ToolEraser);
        // Clicks a quarter of the way along a segment, on the line itself: ends at x 100 and 200
        // give 125.
        user.Click(ChartWnd(), { (3 * line[0].x + line[1].x) / 4, (3 * line[0].y + line[1].y) / 4 });
        ASSERT_TRUE(Figures().empty());
    }
    Take(ToolGannFan);
    user.Press(ChartWnd(), At(20, 20));
    for (int across : { 40, 70, 10 })
        user.Move(ChartWnd(), At(across, 90 - across));
    // The button is still down here, so this compares the preview of an unfinished figure.
    EXPECT_TRUE(LooksAsRepainted());
    // Escape drops the placement but keeps the tool, and the release that follows must not place
    // anything.
    user.Key(VK_ESCAPE);
    user.Release(ChartWnd(), At(50, 50));
    EXPECT_TRUE(Figures().empty());
    EXPECT_EQ(tools.GetCurrentToolId(), ToolGannFan);
}

TEST_F(Tools, SayThatAChartIsFull)
{
    clock.reset();
    auto& records = *ChartWnd().GetPaneData();
    // The texts are bare numbers and no figure records: the limit goes by entries in the list,
    // readable or not.
    for (int i = 0; i < CPaneData::MostTools; ++i)
        records.GetToolList().push_back(FormatText("%d", i));
    for (int type : { int { ToolTrendLine }, int { ToolComment } }) {
        ModalUser reader;
        reader.AnswerNext(IDOK);
        Draw(type, At(30, 30), At(60, 70));
        EXPECT_TRUE(reader.IsDone()) << type;
        EXPECT_EQ(records.GetToolCount(), CPaneData::MostTools);
    }
}

TEST_F(Tools, RefuseWhatWouldBeInvisibleOrDouble)
{
    // A line without length, a retracement without height and a regression outside the price area
    // each leave nothing.
    Draw(ToolTrendLine, At(30, 30), At(30, 30));
    Draw(ToolRetracement, At(30, 30), At(60, 30));
    Draw(ToolRegression, At(30, 60, 1), At(60, 70, 1));
    Take(ToolParallels);
    user.Drag(ChartWnd(), At(30, 30), At(60, 30));
    // Two pixels are too little distance for parallels, so this click must not complete them.
    user.Click(ChartWnd(), At(45, 30) + CSize(0, 2));
    EXPECT_TRUE(Figures().empty());
    user.Drag(ChartWnd(), At(30, 30), At(60, 30));
    // Above the client area the click still completes the figure, but only one line of it is left
    // to draw.
    user.Click(ChartWnd(), { At(45, 30).x, -20 }); // on a tool bar
    ASSERT_EQ(Figures().size(), 1u);
    EXPECT_EQ(Shown().GetShape().strokes.size(), 1u);
    ChartWnd().EraseTools(0, At(45, 30), CToolPaneBase::Erase::All);
    // Same height on another bar, and below the same bar at another height: the position that such
    // a line ignores does not make it a new one. Four gestures leave two figures.
    for (int across : { 20, 50 })
        Draw(ToolHorizontalLine, At(across, 40), At(across, 40));
    for (int down : { 20, 50 })
        Draw(ToolVerticalLine, At(70, down), At(70, down));
    EXPECT_EQ(Figures().size(), 2u);
}

TEST_F(Tools, KeysStepSnapAndPlace)
{
    Take(ToolSegment);
    // This click sets no lasting point, as the first one stored lies three bars further on.
    user.Click(ChartWnd(), At(30, 50));
    MovePointerTo(ChartWnd(), At(30, 50));
    int bar = ChartWnd().XToBar(At(30, 50).x);
    // The pointer goes 3 bars with Shift and 20 with Control, hence bar + 3 and bar + 23. Q takes
    // the high of the bar and A its low; Return and the space bar each set a point.
    user.Key(VK_RIGHT, { VK_SHIFT });
    user.Key('Q', { VK_CONTROL });
    user.Key(VK_RETURN);
    user.Key(VK_RIGHT, { VK_CONTROL });
    user.Key('A');
    user.Key(VK_SPACE);
    ASSERT_EQ(Figures().size(), 1u);
    auto start = *ChartWnd().GetBar(bar + 3), end = *ChartWnd().GetBar(bar + 23);
    EXPECT_EQ(Figures()[0].Points[0], (ToolPoint { start.Date, start.Time, start.High, bar + 3 }));
    EXPECT_EQ(Figures()[0].Points[1], (ToolPoint { end.Date, end.Time, end.Low, bar + 23 }));
}

TEST_F(Tools, ThePointerMovesReshapesAndDeletesTheTopmostFigure)
{
    Draw(ToolParallels, At(30, 30), At(60, 30));
    Draw(ToolRectangle, At(50, 40), At(40, 20));
    Take(ToolPointer);
    auto parallels = Figures()[0];
    // The upper parallel also runs through this spot, at 30 down, but the rectangle was drawn
    // later and gets the click.
    user.Click(ChartWnd(), At(43, 30));
    // Grips the second corner of the rectangle; the first has to stay where it is.
    user.Drag(ChartWnd(), At(40, 20), At(35, 10));
    EXPECT_EQ(Shown(1).pixels[1].x, At(35, 10).x);
    EXPECT_NEAR(Shown(1).pixels[1].y, At(35, 10).y, 1);
    EXPECT_EQ(Shown(1).pixels[0].x, At(50, 40).x);
    SavePictureOf(ChartWnd(), "selected");
    // The character code of a full stop is 46, the same number as VK_DELETE, so taking characters
    // for keys would delete the figure here.
    user.Type(".");
    EXPECT_EQ(Figures().size(), 2u);
    ChartPane().SetFocus();
    user.Key(VK_DELETE);
    // Equal to the copy from before, so neither the click nor the drag over the parallels changed
    // them.
    ASSERT_EQ(Figures(), std::vector { parallels });

    auto step = GetParallelStep(Shown().pixels);
    // Gripped between its points the figure moves as a whole: to a later date and a lower price,
    // with the distance of its lines unchanged. One pixel of tolerance allows for the way through
    // stored prices and back.
    user.Drag(ChartWnd(), At(45, 30), At(55, 45));
    EXPECT_NEAR(Shown().pixels[0].y, At(0, 45).y, 1);
    EXPECT_GT(Figures()[0].Points[2].Date, parallels.Points[2].Date);
    EXPECT_NEAR(GetParallelStep(Shown().pixels)->cy, step->cy, 1);

    auto far = parallels;
    far.Type = ToolTrendLine;
    // Moving such a point by way of its pixels would lose its value. Both ends must change by the
    // same price, so their difference is compared and not their places.
    far.Points[1].Value = 1e9; // above all that pixels can tell
    ChartWnd().GetPaneData()->GetToolList() = { FormatToolRecord(far) };
    auto line = Shown().GetShape().strokes.at(0).points;
    CPoint middle((line[0].x + line[1].x) / 2, (line[0].y + line[1].y) / 2);
    user.Drag(ChartWnd(), middle, middle + CSize(0, 20));
    auto moved = Figures().at(0).Points;
    EXPECT_LT(moved[0].Value, far.Points[0].Value);
    EXPECT_NEAR(moved[1].Value - moved[0].Value, far.Points[1].Value - far.Points[0].Value, 0.001);
}

TEST_F(Tools, TheMenuOfAFigureRestylesIt)
{
    Draw(ToolSegment, At(30, 30), At(60, 30));
    Take(ToolPointer);
    // Queues the answers before the right click, because the menu and the dialog run while that
    // call is still under way.
    auto choose = [&](int row, std::function<void()> answer) {
        frame.Then([=, this] {
            // The first press of Down reaches row 0, so row 1 takes two.
            for (int step = 0; step <= row; ++step)
                user.Key(VK_DOWN);
            user.Key(VK_RETURN);
        });
        frame.Then(answer);
        user.RightClick(ChartWnd(), At(45, 30));
    };
    clock.reset();
    choose(1, [&] {
        // The lists count from 0: entry 2 is expected back as width 3, entry 1 as style 1.
        Dialog().SendDlgItemMessage(1275, CB_SETCURSEL, 2);
        Dialog().SendDlgItemMessage(1276, CB_SETCURSEL, 1);
        SavePictureOf(Dialog(), "line-style");
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    choose(0, [&] {
        EXPECT_FALSE(Dialog().GetDlgItem(1102)->IsWindowEnabled());
        user.Click(*Dialog().GetDlgItem(1101));
        // The open palette holds the mouse capture, which is how the test finds its window.
        user.Click(*CWnd::GetCapture(), { 15, 60 }); // the palette
        SavePictureOf(Dialog(), "colors");
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    // Looked at after both dialogs, so that choosing a color must also have kept the width and
    // style set before.
    EXPECT_EQ(Figures()[0].PenWidth, 3);
    EXPECT_EQ(Figures()[0].PenStyle, 1);
    EXPECT_EQ(Figures()[0].LineColor, RGB(255, 0, 0));
}

TEST_F(Tools, ACommentShowsWhileItIsTypedAndCancelRestoresIt)
{
    // Queued ahead of the gesture that opens the editor, as that gesture returns only when the
    // editor has closed. The text is looked up in the record before the button is pressed, while
    // the dialog is still open.
    auto type = [&](const CString& text, UINT button) {
        frame.Then([=, this] {
            user.Commit(text);
            Dialog().SendMessage(WM_COMMAND, 25006);
            EXPECT_GE(Figures().at(0).Text.Find(text), 0);
            SavePictureOf(Dialog(), "comment-editor");
            Dialog().SendMessage(WM_COMMAND, button);
        });
    };
    clock.reset();
    // Cancelling a comment that is new takes the whole figure away; further down, cancelling one
    // that exists brings back its former text and flags.
    type("不要", IDCANCEL);
    Draw(ToolComment, At(30, 20), At(60, 60));
    EXPECT_TRUE(Figures().empty());
    // The colon also parts the fields of a record, so it must survive being stored and read.
    type("突破:頸線|", IDOK);
    Draw(ToolComment, At(30, 20), At(60, 60));
    EXPECT_TRUE(ShowsText(ChartWnd(), "突破:頸線|"));
    SavePictureOf(ChartWnd(), "figure-19");

    auto stored = Figures();
    EXPECT_EQ(stored.at(0).TextFlags, TextBold);
    Take(ToolPointer);
    type("失敗", IDCANCEL);
    user.DoubleClick(ChartWnd(), At(40, 30));
    EXPECT_EQ(Figures(), stored);
    type("成功", IDOK);
    user.DoubleClick(ChartWnd(), At(40, 30));
    EXPECT_GE(Figures().at(0).Text.Find("成功"), 0);

    frame.Then([&] {
        user.Commit("留在原商品");
        // The pane changes its symbol under the open editor. The comment must go to the symbol it
        // was drawn on, which is why the chart is empty until that symbol returns.
        SendSymbol(ChartPane(), "2317.TW"); // as an alert does
        Dialog().SendMessage(WM_COMMAND, IDOK);
    });
    Draw(ToolComment, At(30, 70), At(60, 90));
    EXPECT_TRUE(Figures().empty());
    SendSymbol(ChartPane(), "2330.TW");
    ASSERT_EQ(Figures().size(), 2u);
    EXPECT_EQ(Figures()[1].Text, "留在原商品");
}

TEST(Comments, BreakBetweenCharactersAndEndWithTheirBox)
{
    auto lines = [](const char* text, int bytes) {
        return BreakIntoLines(text, 3, [=](const CString& line) { return line.GetLength() <= bytes; });
    };
    // A Han character takes three bytes here: "a頸" has 4, and the next one would make it 7 of the
    // 5 allowed.
    EXPECT_EQ(lines("a頸線b\nc", 5), (std::vector<CString> { "a頸", "線b", "c" }));
    // An empty line counts as one of the three, so the fourth piece is dropped.
    EXPECT_EQ(lines("1\n\n3\n4", 5), (std::vector<CString> { "1", "", "3" }));
    // Not even one character fits, so nothing is ever used up; the limit of three lines is what
    // ends it.
    EXPECT_EQ(lines("頸", 2), (std::vector<CString> { "", "", "" }));

    int measured = 0;
    auto isShort = [&](const CString& line) { return ++measured, line.GetLength() <= 100'000; };
    EXPECT_EQ(BreakIntoLines(CString('x', 200'000), 3, isShort).size(), 2u);
    // Two lines in under 100 measurements rule out growing a line by single characters, which
    // would take 100,000. Halving the range needs about 18 for each line.
    EXPECT_LT(measured, 100);
}

TEST_F(Tools, FiguresKeepTheirDatesAndTheirProportions)
{
    Draw(ToolTimeZones, At(70, 30), At(70, 30));
    Draw(ToolRetracement, At(70, 80), At(90, 60));
    Draw(ToolRegression, At(90, 50), At(60, 50));
    auto stored = Figures();
    ChartWnd().SendMessage(WM_CANCELMODE);
    // Zoom and scroll change all pixel positions, so what follows can only hold if the figures are
    // laid out from their dates and prices.
    Command(CmdZoomIn);
    ChartWnd().ScrollBars(-2);
    int anchor = *ChartWnd().FindBar(stored[0].Points[0].Date, stored[0].Points[0].Time);
    auto zones = Shown(0).GetShape().strokes;
    // The gaps between the zones are 1, 1, 2, 3 and 5 bars, Fibonacci numbers.
    for (size_t index = 0; int bars : { 0, 1, 2, 4, 7, 12 })
        EXPECT_EQ(zones.at(index++).points[0].x, ChartWnd().BarToX(anchor + bars));

    // From 100 to 110 this gives 116.18. The hit is tried at 10 hundredths across, far left of
    // where the figure was drawn, so the level has to run on to there.
    double from = stored[1].Points[0].Value, golden = from + 1.618 * (stored[1].Points[1].Value - from);
    EXPECT_TRUE(Shown(1).GetShape().IsHitBy({ At(10, 0).x, ChartWnd().ValueToY(0, golden) }));

    auto channel = Shown(2).GetShape();
    auto bars = ChartWnd().GetBarRange(stored[2].Points[0].BarIndex, stored[2].Points[1].BarIndex);
    for (auto price : { &LogicPoint::High, &LogicPoint::Low }) {
        // Keeps a single edge of the channel, or another of its strokes could answer the hit. The
        // upper edge must touch the high of some bar in the period, and the lower one a low.
        auto edge = channel;
        edge.strokes = { channel.strokes.at(price == &LogicPoint::High ? 1 : 2) };
        EXPECT_TRUE(std::ranges::any_of(bars, [&](auto& bar) {
            return edge.IsHitBy({ ChartWnd().BarToX(bar.BarIndex), ChartWnd().ValueToY(0, bar.*price) });
        }));
    }
}

TEST_F(Tools, AFigureOfPastDaysStaysWhereItWasDrawn)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqMin1));
    Draw(ToolSegment, At(60, 30), At(80, 60));
    ASSERT_EQ(Figures().size(), 1u);
    auto record = Figures()[0];
    auto [from, to, unused] = record.Points;
    // Later the market has no minutes of that day any more.
    for (bool isLoaded : { true, false }) {
        Seek(100000, isLoaded ? 12 : 70);
        ASSERT_TRUE(ShowChart("2330.TW", FreqMin1));
        ChartWnd().GetPaneData()->GetToolList() = { FormatToolRecord(record) };
        ChartWnd().RefreshAll();
        auto points = Shown().points;
        EXPECT_EQ(points[0].BarIndex >= 0, isLoaded);
        EXPECT_EQ(ChartWnd().FindBar(from.Date, from.Time).has_value(), isLoaded);
        EXPECT_TRUE(points[0].Date == from.Date && points[1].Time == to.Time);
        EXPECT_NEAR(points[1].BarIndex - points[0].BarIndex, to.BarIndex - from.BarIndex, 1);
    }
}

TEST_F(Tools, ANewDayLeavesFiguresViewAndCrossHairOnTheirBars)
{
    constexpr int Days = 4;
    ASSERT_TRUE(ShowChart("2330.TW", FreqMin1));
    // Leaves the newest bars, so that the view has a place of its own to keep.
    ChartWnd().ScrollBars(-1000);
    Draw(ToolSegment, At(30, 30), At(60, 60));
    Take(ToolInspector);
    user.Click(ChartWnd(), At(50, 50));
    // Compares times and not indexes, since the index of a bar may change when a day is added.
    auto timeOf = [&](int bar) { return ChartWnd().FormatBarTime(*ChartWnd().GetBar(bar)); };
    auto getPlaces = [&] {
        return std::tuple(timeOf(Chart().GetCurrentBar()), timeOf(ChartWnd().GetShownBars().first),
            timeOf(Shown().points[0].BarIndex));
    };
    auto before = getPlaces();
    for (int day = 0; day < Days; ++day) {
        Seek(100000, 1);
        EXPECT_EQ(getPlaces(), before) << day;
    }
}

TEST_F(Tools, WhatIsDrawnOnRestoredPricesFollowsThemThroughADividend)
{
    constexpr int MostSteps = 40, Step = 10;
    auto show = [&] { ASSERT_TRUE(ShowChart("2330.TW", FreqAdjustedDay, {}, "<Main10 bCtrlCost='1'/>")); };
    show();
    Draw(ToolSegment, At(60, 30), At(80, 60));
    ASSERT_EQ(Figures().size(), 1u);
    auto record = Figures()[0];
    auto getClose = [&] { return ChartWnd().GetBar(*ChartWnd().FindBar(record.Points[0].Date, 0))->Close; };
    double before = getClose(), after = before;
    // Goes on ten days at a time until the close of the day of the drawing changes, and gives up
    // after 400 days. The assertion below then reports that no dividend came.
    for (int step = 0; step < MostSteps && after == before; ++step) {
        Seek(100000, Step);
        show();
        after = getClose();
    }
    ASSERT_LT(after, before);
    // The record still has the old prices, and reading it must bring them to the new ones: if the
    // close went from 100 to 97, a point at 200 reads 194.
    ChartWnd().GetPaneData()->GetToolList() = { FormatToolRecord(record) };
    for (int index : { 0, 1 })
        EXPECT_NEAR(Figures()[0].Points[index].Value / record.Points[index].Value, after / before, 1e-4);
    ChartWnd().RefreshAll();
    ChartWnd().ScrollToBar(*ChartWnd().FindBar(record.Points[0].Date, 0));
    app.Pump();
    SavePictureOf(frame, "dividend");
}

TEST_F(Tools, NothingDrawnCoversTheValuesInTitles)
{
    auto title = Chart().GetTitleRects()[0];
    // Samples 55 by 11 pixels inside the title. The line drawn at 8 below its top would cross
    // them.
    auto getTitle = [&] {
        CClientDC dc(&ChartWnd());
        std::vector<COLORREF> pixels;
        for (int x = title.left + 5; x < title.left + 60; ++x) {
            for (int y = title.top + 3; y < title.top + 14; ++y)
                pixels.push_back(dc.GetPixel(x, y));
        }
        return pixels;
    };
    app.Pump();
    auto before = getTitle();
    Draw(ToolHorizontalLine, { At(20, 0).x, title.top + 8 }, { At(20, 0).x, title.top + 8 });
    Draw(ToolRectangle, { title.left + 3, title.top + 2 }, At(30, 50));
    // Ends whatever the tools still show for the moment, so that only the stored figures can
    // differ from the first sample.
    ChartWnd().SendMessage(WM_CANCELMODE);
    Take(ToolPointer);
    app.Pump();
    EXPECT_EQ(Figures().size(), 2u);
    SavePictureOf(frame, "titles");
    EXPECT_EQ(getTitle(), before);
}

TEST_F(Tools, ColorsOfAStyleFollowItAndThoseOfTheUserStay)
{
    constexpr int LineColor = 271, WhiteStyle = 2;
    for (int down : { 40, 60 })
        Draw(ToolHorizontalLine, At(20, down), At(20, down));
    // Only the second line gets a color of its own; the first must take the one of the new style.
    auto own = Figures()[1];
    own.LineColor = RGB(1, 2, 3);
    ChartWnd().GetPaneData()->GetToolList()[1] = FormatToolRecord(own);
    frame.colors.ApplyStyle(WhiteStyle);
    ChartPane().SendMessage(WM_PANE_COLORSCHANGED);
    app.Pump();
    CClientDC dc(&ChartWnd());
    EXPECT_EQ(dc.GetPixel(At(20, 0).x, Shown(0).pixels[0].y), frame.colors.GetColor(LineColor));
    EXPECT_EQ(dc.GetPixel(At(20, 0).x, Shown(1).pixels[0].y), own.LineColor);
    SavePictureOf(ChartWnd(), "white");
}

TEST_F(Tools, ALabelOfTheAxisThatALineWouldCutGoesAltogether)
{
    auto label = Chart().GetTimeLabels().at(1);
    ASSERT_TRUE(ShowsText(ChartWnd(), label.text));
    // Five pixels beside the label and on a bar, where the line will stand. The line itself misses
    // the label, but its own axis label is wider and reaches over it, as the check of left against
    // right confirms.
    CPoint beside(ChartWnd().BarToX(ChartWnd().XToBar(label.right + 5)), At(0, 50).y);
    Draw(ToolVerticalLine, beside, beside);
    ASSERT_EQ(ChartWnd().GetAxisLabelsOfTools(0).size(), 1u);
    EXPECT_LT(ChartWnd().GetAxisLabelsOfTools(0)[0].left, label.right);
    EXPECT_FALSE(ShowsText(ChartWnd(), label.text));
    Take(ToolEraser);
    user.Click(ChartWnd(), beside);
    EXPECT_TRUE(ShowsText(ChartWnd(), label.text));
}

TEST_F(Tools, TheLastPriceLiesOverTheLabelOfALineBesideIt)
{
    auto axis = ChartWnd().GetAreaInfo(0)->ValueAxis;
    auto& series = Chart().GetSeries();
    int y = ChartWnd().ValueToY(0, series[series.GetCount() - 1].close);
    auto getTag = [&] { return CClientDC(&ChartWnd()).GetPixel(axis.left + 1, y); };
    auto before = getTag();
    // Without a tag in this place the later comparison would only find the same background twice.
    EXPECT_NE(before, frame.colors.GetColor(ColorPaneBack));
    // Two pixels lower, so that the label of the line overlaps the tag of the price.
    Draw(ToolHorizontalLine, { At(20, 0).x, y + 2 }, { At(20, 0).x, y + 2 });
    ASSERT_EQ(Figures().size(), 1u);
    Take(ToolPointer);
    app.Pump();
    EXPECT_EQ(getTag(), before);
}

TEST_F(Tools, DamagedAndFarFiguresHarmNothing)
{
    auto near = ToToolPoint(*ChartWnd().PixelToLogic(0, At(40, 40))), old = ToToolPoint(*ChartWnd().GetBar(0));
    auto& texts = ChartWnd().GetPaneData()->GetToolList();
    // None of these can be read as a figure. Erasing others must leave such entries as they are.
    texts = { "???", "22:2:8:0:1#2#3#4:-1:0#1#2#3", "5:2:8:0:x;y" };
    for (int type = 1; type <= ToolComment; ++type) {
        // Each type is tried near and extremely far up and down, with an oversized font and pen,
        // to reach the limits of pixel arithmetic while painting and hit testing.
        for (double value : { near.Value, 1e15, -1e15 }) {
            old.Value = value;
            for (auto& other : { near, old }) {
                texts.push_back(FormatToolRecord({ .Type = type,
                    .Key = "2",
                    .Frequency = FreqDay,
                    .Points = { other, near, old },
                    .Text = "遠",
                    .FontSize = 1 << 30,
                    .PenStyle = 1,
                    .PenWidth = 99 }));
            }
        }
    }
    ChartWnd().RedrawWindow();
    Take(ToolEraser);
    user.Click(ChartWnd(), At(40, 40));
    EXPECT_EQ(texts.at(1), "22:2:8:0:1#2#3#4:-1:0#1#2#3");
    EXPECT_EQ(texts.at(2), "5:2:8:0:x;y");
}

TEST_F(Tools, TheCrossHairFollowsButtonAndKeysAndLeavesNothingBehind)
{
    Draw(ToolParallels, At(10, 60), At(60, 10)); // also through the titles
    Take(ToolInspector);
    int newest = Chart().GetCurrentBar();
    user.Move(ChartWnd(), At(40, 40));
    // Moving without the button does not take the cross-hair along.
    EXPECT_EQ(Chart().GetCurrentBar(), newest);
    user.Drag(ChartWnd(), At(20, 20), At(40, 60, 1));
    int bar = ChartWnd().XToBar(At(40, 0).x);
    EXPECT_EQ(Chart().GetCurrentBar(), bar);
    EXPECT_EQ(tools.GetCurrentArea(), 1);
    user.Key(VK_LEFT, { VK_CONTROL, VK_SHIFT });
    Advance(5000);
    // The keys go 20 bars, and five seconds of market updates neither move the cross-hair nor
    // leave traces of it.
    EXPECT_EQ(Chart().GetCurrentBar(), bar - 20);
    EXPECT_TRUE(LooksAsRepainted());
    ChartWnd().ScrollBars(-5);
    // The cross-hair keeps its place on the window while the bars pass beneath it: 20 + 5 bars
    // back.
    EXPECT_EQ(Chart().GetCurrentBar(), bar - 25);
    Take(ToolTrendLine);
    // Another tool removes the cross-hair, and the last bar in view becomes the current one.
    EXPECT_EQ(Chart().GetCurrentBar(), ChartWnd().GetShownBars().last);
    EXPECT_TRUE(LooksAsRepainted());
}

TEST_F(Tools, AMarkedPeriodAsksForItsBrokersAndLeavesNoFigure)
{
    struct : IBrokersPageFeature {
        void ShowBrokersPage(const CString& symbol, const CString& start, const CString& end) override
        {
            asked = symbol + " " + start + " " + end;
        }
        CString asked;
    } page;
    CPlacementTool tool(*FigureKind::Find(ToolPeriodBrokers), &page);
    auto on = [&](int date) { return CPoint(ChartWnd().BarToX(*ChartWnd().FindBar(date, 0)), At(0, 50).y); };
    // Pressed on the later day and released on the earlier: the page must still be asked with the
    // start first.
    tool.OnMouse(ChartWnd(), WM_LBUTTONDOWN, 0, on(20240903));
    tool.OnMouse(ChartWnd(), WM_LBUTTONUP, 0, on(20240805));
    EXPECT_EQ(page.asked, "2330.TW 2024-08-05 2024-09-03");
    EXPECT_TRUE(Figures().empty());
}
