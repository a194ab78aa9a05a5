/*
 * Drives the point-and-figure chart through a simulated program window: menu commands, keys,
 * scroll messages, the mouse and a market clock that the tests move on. The checks read the
 * chart's own series and view, so they compare columns and boxes rather than pixels, and some
 * tests also save pictures. A figure's point on this chart holds a column's index and its sequence
 * within the date, which is why several tests compare Time with Seq.
 */
#include "charts/special/pointfigure/OXChartWnd.h"
#include "charts/tools/Figure.h"
#include "charts/tools/tests/ToolWorld.h"

namespace {

struct PointAndFigure : testing::Test, ToolWorld {
    // Box mode, box value and reversal, in the order of COXSeries::Parameter.
    static inline const CString Boxes = "<Main7 Type='3' OX='%d,%d,%d'/>";

    // The cast to a reference throws if another kind of chart is open, so a test must switch or
    // open this type first.
    COXChartWnd& Window() { return dynamic_cast<COXChartWnd&>(*ChartPane().GetChartWnd()); }
    const COXChart& Chart() { return Window().GetChart(); }
    const std::vector<OXColumn>& Columns() { return Chart().GetSeries().GetColumns(); }
    void Switch()
    {
        // Looks up the position of the type in the offered list, as the menu commands are numbered
        // by position.
        auto place = std::ranges::find(OfferedChartTypes, int(ChartPointAndFigure)) - OfferedChartTypes;
        Command(CmdFirstChartType + static_cast<UINT>(place));
    }
    void Key(int key, std::initializer_list<int> modifiers = {})
    {
        ChartPane().SetFocus();
        user.Key(key, modifiers);
    }
    bool IsOnGrid(double value) { return std::fmod(value, static_cast<double>(Chart().GetSeries().GetBoxSize())) == 0; }
};

}

TEST_F(PointAndFigure, OpensFromTheMenuAndKeepsUpWithTheMarket)
{
    for (int frequency : { FreqDay, FreqWeek, FreqMin1, FreqTick }) {
        Seek(104000, 1);
        ASSERT_TRUE(ShowChart("2330.TW"));
        Switch();
        ChartPane().SetFrequency(frequency); // a page never opens with ticks
        ASSERT_EQ(Chart().GetSeries().GetBars().GetFrequency(), frequency);
        ASSERT_GT(Columns().size(), 3u);
        Advance(600'000, 30'000);
        auto live = Columns();
        EXPECT_EQ(
            live.back().isRising ? live.back().Close >= live.back().Low : live.back().Close <= live.back().High, true);
        // A series loaded from nothing must agree with the one that grew by updates. The
        // parameters have to equal those in use on the chart: a box of 50 ten-thousandths of the
        // price and a reversal of 3.
        COXSeries fresh;
        fresh.Load(*ChartPane().GetStockKey(), Chart().GetSeries().GetBars().GetFrequency(), { 1, 50, 3 },
            static_cast<int>(live.size()));
        // Compares the newest three columns, since the oldest depend on the bar at which loading
        // began. The assertion above makes sure that the chart has more than three.
        auto tail = [](auto& columns) { return std::vector(columns.end() - 3, columns.end()); };
        EXPECT_EQ(tail(live), tail(fresh.GetColumns())) << frequency;
        EXPECT_TRUE(Chart().GetView().ShowsNewest());
        SavePictureOf(frame, FormatText("ox-%d", frequency));
    }
}

TEST_F(PointAndFigure, ScrollsBothWaysAndZooms)
{
    // A box of 10 ten-thousandths and a reversal of 1 turn often, which gives enough columns to
    // scroll through.
    ASSERT_TRUE(ShowChart("2330.TW", FreqMin1, "", "<Main1 Type='3' OX='1,10,1'/>"));
    int first = Chart().GetView().GetFirst();
    // Goes by date, because an index shifts when older columns are added in front.
    auto shownDate = [&] { return Columns()[Chart().GetView().GetFirst()].Date; };
    int newest = shownDate();
    for (int page = 0; page < 40; ++page)
        ChartPane().SendMessage(WM_HSCROLL, SB_LEFT);
    EXPECT_LT(shownDate(), newest);
    EXPECT_FALSE(Chart().GetView().ShowsNewest());
    // A copy, so that it can be compared by value after the columns have changed.
    auto shown = Columns()[Chart().GetView().GetFirst()];
    ChartPane().Activate(false);
    Advance(120'000, 30'000);
    ChartPane().Activate(true);
    EXPECT_EQ(Columns()[Chart().GetView().GetFirst()], shown) << "after it was hidden";
    for (int page = 0; page < 50; ++page)
        ChartPane().SendMessage(WM_HSCROLL, SB_RIGHT);
    EXPECT_TRUE(Chart().GetView().ShowsNewest());
    EXPECT_GE(Chart().GetView().GetFirst(), first);

    ChartPane().SendMessage(WM_VSCROLL, SB_TOP);
    EXPECT_EQ(Chart().GetFirstRow(), 0);
    ChartPane().SendMessage(WM_VSCROLL, SB_BOTTOM);
    EXPECT_EQ(Chart().GetFirstRow(), Chart().GetLastFirstRow());
    ChartPane().SendMessage(WM_VSCROLL, SB_LINEUP);
    // The maximum covers a chart whose rows fit in the window, where there is no line to go up.
    EXPECT_EQ(Chart().GetFirstRow(), std::max<std::int64_t>(Chart().GetLastFirstRow() - 1, 0));

    std::vector<int> widths;
    for (UINT command : { CmdZoomIn, CmdZoomIn, CmdZoomDefault, CmdZoomOut, CmdZoomOut, CmdZoomOut, CmdZoomOut }) {
        Command(command);
        widths.push_back(Chart().GetBarWidth());
        app.Pump();
        SavePictureOf(frame, FormatText("zoom-%d", widths.back()));
    }
    // The repeated commands test both limits: the second zoom in stays at 12, the default returns
    // to 8, and the last zoom out stays at 1.
    EXPECT_EQ(widths, (std::vector { 12, 12, 8, 4, 2, 1, 1 }));
}

TEST_F(PointAndFigure, FiguresStandOnColumnsAndBoxes)
{
    ASSERT_TRUE(ShowChart("2330.TW"));
    Switch();
    Take(ToolTrendLine);
    user.Drag(Window(), At(30, 30), At(60, 70));
    ASSERT_EQ(Figures().size(), 1u);
    auto figure = Figures()[0];
    EXPECT_EQ(figure.Key, "3");
    for (int index : { 0, 1 }) {
        // Wherever the mouse was, the value must lie on a box, and the point must lie at the x
        // position of the drag.
        auto& point = figure.Points[index];
        EXPECT_TRUE(IsOnGrid(point.Value));
        EXPECT_EQ(Columns()[point.BarIndex].Seq, point.Time);
        EXPECT_EQ(Window().LogicToPixel(0, *FindToolPoint(Window(), point)).x, At(index ? 60 : 30, 0).x);
    }
    Take(ToolVerticalLine);
    user.Drag(Window(), At(45, 30), At(45, 30));
    EXPECT_EQ(Figures().size(), 2u);
    SavePictureOf(frame, "figures");

    Take(ToolPointer);
    auto pixels = Figure::Resolve(Window(), figure)->pixels;
    CPoint middle((pixels[0].x + pixels[1].x) / 2, (pixels[0].y + pixels[1].y) / 2);
    // Grabbing the line between its ends moves the whole figure. At the default cell of 8 pixels,
    // 24 to the right are 3 columns and 40 up are 5 boxes. The copy taken earlier still holds the
    // old points.
    user.Drag(Window(), middle, middle + CSize(24, -40));
    EXPECT_EQ(Figures()[0].Points[0].BarIndex, figure.Points[0].BarIndex + 3);
    EXPECT_EQ(Figures()[0].Points[0].Value,
        figure.Points[0].Value + 5 * static_cast<double>(Chart().GetSeries().GetBoxSize()));

    Command(CmdFirstChartType + 1);
    for (auto& record : Figures())
        EXPECT_FALSE(Figure::Resolve(ChartWnd(), record)) << "on another kind of chart";
}

TEST_F(PointAndFigure, FiguresAreStillThereAfterTheChartWasHidden)
{
    ASSERT_TRUE(ShowChart("2330.TW", FreqMin1, "", "<Main1 Type='3' OX='1,10,1'/>"));
    for (int page = 0; page < 40; ++page)
        ChartPane().SendMessage(WM_HSCROLL, SB_LEFT);
    Take(ToolSegment);
    user.Drag(Window(), At(30, 30), At(60, 60));
    ASSERT_EQ(Figures().size(), 1u);
    Window().ScrollBars(1 << 20);
    ChartPane().Activate(false);
    Seek(100000, 1);
    // The columns are read again for the new time, and the figure must still find those on which
    // it was drawn.
    ChartPane().Activate(true);
    EXPECT_TRUE(Figure::Resolve(Window(), Figures()[0]));
}

TEST_F(PointAndFigure, TheKeyboardRunsAlongTheEndsOfColumns)
{
    ASSERT_TRUE(ShowChart("2330.TW"));
    Switch();
    Take(ToolInspector);
    user.Click(Window(), At(50, 50));
    auto shown = [&] { return Chart().GetCurrentColumn(); };
    int start = shown();
    Key(VK_RIGHT);
    EXPECT_EQ(shown(), start + 1);
    auto point = *Window().GetBar(shown());
    // Two steps down lower the value by two boxes, without leaving the column.
    auto stepped = *Window().SnapPoint(0, point, 0, 2);
    EXPECT_EQ(stepped.Value, point.Value - 2 * static_cast<double>(Chart().GetSeries().GetBoxSize()));
    // A step far past the start must stop at the first column, and the view must follow it there.
    auto far = *Window().SnapPoint(0, point, -100000, 0);
    EXPECT_EQ(far.BarIndex, 0);
    EXPECT_EQ(Chart().GetView().GetFirst(), 0);
    auto items = Window().GetInspectItems(0, far);
    EXPECT_EQ(items.back().name, "游標");
    // Time stands for the sequence here. No column matches 99, so the point must give no items
    // instead of those of another column.
    far.Time = 99;
    EXPECT_TRUE(Window().GetInspectItems(0, far).empty()) << "the column is another now";
}

// Apart from the chart opening, nothing is asserted: the test passes if extreme settings, an
// unknown symbol and a tiny window get through all the keys and scroll messages.
TEST_F(PointAndFigure, BearsEveryBoxSymbolAndSize)
{
    struct {
        int mode, value, reversal;
    } boxes[] = { { 0, 1, 1 }, { 0, 2'000'000'000, 3 }, { 1, 0, -5 }, { 7, 500, 3 } };
    for (auto* symbol : { "2330.TW", "TSE.TW", "0700.HK", "NOSUCH.TW" }) {
        for (auto [mode, value, reversal] : boxes) {
            ASSERT_TRUE(ShowChart(symbol, FreqDay, "", FormatText(Boxes, mode, value, reversal)));
            for (CSize size : { CSize(40, 30), CSize(1000, 700) }) {
                frame.MoveWindow(CRect(CPoint(), size));
                for (int key : { VK_LEFT, VK_SUBTRACT, VK_ADD, VK_PRIOR, VK_NEXT })
                    Key(key);
                for (int code : { SB_TOP, SB_BOTTOM, SB_PAGEUP, SB_PAGEDOWN, SB_LINEDOWN })
                    ChartPane().SendMessage(WM_VSCROLL, static_cast<WPARAM>(code));
                Advance(2000);
            }
        }
    }
}
