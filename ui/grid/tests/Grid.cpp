/*
 * Drives a real grid window in a GridFrame and checks its columns, hits, notices and paints by
 * exact pixels. PlainGrid fixes the text height and records drawn cells instead of painting them,
 * and Places turns the layout into one comparable text. Invalidated cells are painted when
 * messages are pumped, so Pump has to come before a look at them.
 */
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/inject.h"
#include "ui/grid/tests/GridFrame.h"

#include <gtest/gtest.h>

namespace {

using Notices = std::vector<GridFrame::Notice>;
using Cells = std::vector<std::pair<int, int>>;

constexpr int GridId = 77;

HINSTANCE UseResources()
{
    auto* library = LoadLibrary("qoVersion");
    AfxSetResourceHandle(library);
    return library;
}

// A header of 23 pixels and rows of 20.
class PlainGrid : public CGrid {
public:
    int GetTextHeight() const override { return 17; }

    // "column:left-right" of those in view.
    std::string Places() const
    {
        std::string text;
        for (int column = 0; column < GetColumnCount(); ++column) {
            // A hidden or scrolled out column has an empty rectangle and is left out.
            if (auto rect = GetCellRect(0, column); !rect.IsRectEmpty())
                text += FormatText("%s%d:%d-%d", text.empty() ? "" : " ", column, rect.left, rect.right);
        }
        return text;
    }

    Cells drawn;

protected:
    void DrawBackground(CDC* dc, const CRect& clip) override { dc->FillSolidRect(&clip, RGB(0, 0, 0)); }
    void DrawGridCell(int row, int column, const CRect&, CDC*) override { drawn.emplace_back(row, column); }
};

class GridTest : public testing::Test {
protected:
    // The columns take 500 pixels of a window 300 wide, so some must scroll. Below the header 99
    // pixels remain: four whole rows and 19 over.
    GridTest()
    {
        grid.Create({ 0, 0, 300, 122 }, &frame, GridId);
        for (int width : { 40, 60, 80, 80, 80, 80, 80 })
            grid.AddColumn("", width);
        grid.Layout();
        app.Pump();
    }
    bool Scroll(int command)
    {
        grid.SetLayoutMode(command == GridPageRight ? GridFromRight : GridFromLeft);
        return grid.ScrollColumns(command);
    }
    COLORREF PixelAt(int x, int y) { return CClientDC(&grid).GetPixel(x, y); }

    // Members are built in this order, so the resources are set before the app, the frame and the
    // grid exist.
    HINSTANCE resources = UseResources();
    TestApp app;
    TestUser user { app };
    GridFrame frame { { 700, 300 } };
    PlainGrid grid;
};

}

TEST_F(GridTest, ScrollsItsColumnsBesideTheFrozenOnes)
{
    // Each step starts from the last one's layout. A page to the right is laid out from the right
    // edge: columns 4 and 3 take 80 each, which leaves column 2 only 40 of its 80.
    struct {
        int command;
        const char* places;
    } steps[] = {
        { GridColumnLeft, "0:0-40 1:40-100 2:100-180 3:180-260 4:260-301" },
        { GridPageRight, "0:0-40 1:40-100 2:100-140 3:140-220 4:220-300" },
        { GridPageRight, "0:0-40 1:40-100 3:100-140 4:140-220 5:220-300" },
        { GridPageRight, "0:0-40 1:40-100 4:100-140 5:140-220 6:220-300" },
        { GridPageRight, "0:0-40 1:40-100 4:100-140 5:140-220 6:220-300" },
        { GridColumnLeft, "0:0-40 1:40-100 4:100-180 5:180-260 6:260-301" },
        { GridColumnLeft, "0:0-40 1:40-100 3:100-180 4:180-260 5:260-301" },
    };
    for (auto& step : steps) {
        EXPECT_TRUE(Scroll(step.command));
        EXPECT_EQ(grid.Places(), step.places) << "step " << &step - steps;
    }
    grid.SetFirstScrollColumn(6);
    EXPECT_FALSE(Scroll(GridPageRight));
}

TEST_F(GridTest, AResizeKeepsTheCutColumnAndTheHiddenOnes)
{
    grid.SetColumnShown(5, false);
    Scroll(GridPageRight);
    grid.MoveWindow(0, 0, 360, 122);
    EXPECT_EQ(grid.GetLayoutMode(), GridContinued);
    // The 60 new pixels go to column 6, as 5 is hidden, while column 2 stays cut to 40.
    EXPECT_EQ(grid.Places(), "0:0-40 1:40-100 2:100-140 3:140-220 4:220-300 6:300-361");
    EXPECT_EQ(grid.GetLastVisibleColumn(), 6);
}

TEST_F(GridTest, ColumnsThatAllFitStayWhereTheyAre)
{
    grid.MoveWindow(0, 0, 600, 122);
    auto before = grid.Places();
    EXPECT_TRUE(Scroll(GridPageRight));
    EXPECT_EQ(grid.Places(), before);
}

TEST_F(GridTest, CountsAndHitsWholeRowsOnly)
{
    EXPECT_EQ(grid.GetVisibleRowCount(), 4);
    // Row 0 starts at 23, so 22 is still header; 43 is the first pixel of row 1, and 103 lies
    // below the fourth whole row.
    EXPECT_FALSE(grid.HitTest({ 50, 22 }));
    EXPECT_EQ(grid.HitTest({ 40, 43 })->rect, CRect(40, 43, 100, 63));
    EXPECT_FALSE(grid.HitTest({ 50, 103 }));
    frame.isCompact = true;
    EXPECT_EQ(grid.GetVisibleRowCount(), 5);
    grid.ShowHeader(false);
    EXPECT_EQ(grid.HitTest({ 0, 0 })->row, 0);

    // Ends once AddColumn refuses a column, which it does at 200.
    while (grid.AddColumn("", 10) > 0) { }
    EXPECT_EQ(grid.GetColumnCount(), 200);
    grid.RemoveAllColumns();
    EXPECT_TRUE(grid.GetRowRect(0).IsRectEmpty());
}

TEST_F(GridTest, TellsItsParentOfClicksAndDrags)
{
    user.Click(grid, { 120, 10 });
    // A drag that starts away from a border tells nothing.
    user.Drag(grid, { 120, 10 }, { 200, 10 });
    user.Click(grid, { 20, 70 });
    user.Click(grid, { 20, 115 });
    EXPECT_EQ(std::exchange(frame.notices, {}),
        (Notices { { GridHeaderClicked, GridId, 2 }, { GridRowClicked, GridId, 2 }, { GridRowClicked, 0, -1 } }));

    // The new width runs from the column's left edge to the release: 130 - 40 = 90. The second
    // drag would give 30 - 100, so it ends at the least width of 10. It still finds the border of
    // column 2 at 180, since the grid reports a width without applying it.
    user.Drag(grid, { 101, 10 }, { 130, 50 });
    user.Drag(grid, { 180, 10 }, { 30, 10 });
    EXPECT_EQ(std::exchange(frame.notices, {}),
        (Notices { { GridResizing, GridId, 1 }, { GridResizing, GridId, 0 }, { GridColumnResized, 90, 1 },
            { GridResizing, GridId, 1 }, { GridResizing, GridId, 0 }, { GridColumnResized, 10, 2 } }));

    grid.EnableColumnResize(false);
    user.DoubleClick(grid, { 39, 10 });
    EXPECT_EQ(frame.notices, (Notices { { GridHeaderClicked, GridId, 0 }, { GridBorderDoubleClicked, GridId, 0 } }));
}

TEST_F(GridTest, TheTrackerSurvivesPaintsAndACancelledDragLeavesNothing)
{
    user.Press(grid, { 100, 10 });
    user.Move(grid, { 150, 10 });
    grid.InvalidateCell(1, 2);
    app.Pump();
    // This pixel lies in the cell just repainted, so the tracker line must have been drawn over it
    // again.
    EXPECT_EQ(PixelAt(150, 50), RGB(255, 255, 255));

    grid.SendMessage(WM_CANCELMODE);
    EXPECT_EQ(PixelAt(150, 50), RGB(0, 0, 0));
    user.Release(grid, { 150, 10 });
    EXPECT_FALSE(grid.IsResizeActive());
    EXPECT_EQ(frame.notices, (Notices { { GridResizing, GridId, 1 }, { GridResizing, GridId, 0 } }));
}

TEST_F(GridTest, PaintsTheInvalidatedCellsAndNoneBetweenThem)
{
    grid.ShowWindow(SW_HIDE);
    grid.InvalidateCell(2, 2);
    grid.ShowWindow(SW_SHOW);
    app.Pump();
    // Showing the window paints it all, so the list starts anew here. Of the cells below, row 9,
    // row -1 and column 6 are out of view, and the repeated one is drawn once.
    grid.drawn.clear();
    for (auto [row, column] : Cells { { 9, 0 }, { -1, 1 }, { 0, 0 }, { 3, 4 }, { 3, 4 }, { 1, 6 }, { 1, 2 } })
        grid.InvalidateCell(row, column);
    app.Pump();
    EXPECT_EQ(grid.drawn, (Cells { { 0, 0 }, { 1, 2 }, { 3, 4 } }));
}
