/*
 * Splits, merges, scales and drags a layout of panes and compares the rectangles, written as text
 * by Describe. The first tests work on CArea alone, starting from the single pane that OneCell
 * builds out of four frame lines. The last one puts such an area into a real split window, gives
 * each pane a window and moves the bars with the mouse. There the window's area and its pane
 * windows have to stay in step.
 */
#include "libs/controls/SplitWnd.h"
#include "platform/testing/app.h"
#include "platform/testing/inject.h"

#include <gtest/gtest.h>

namespace {

CArea OneCell(int width, int height)
{
    CArea area;
    area.SetBar(2);
    area.SetBorder(1);
    // The frame lies one pixel inside the size, so 202 x 102 gives a pane of 1,1,201,101.
    CLine frame[] = { { 1, 1, 1, height - 1 }, { 1, 1, width - 1, 1 }, { width - 1, 1, width - 1, height - 1 },
        { 1, height - 1, width - 1, height - 1 } };
    area.SetAreaSize({ width, height });
    area.LinesToLayout(frame, 4);
    return area;
}

std::string Describe(const CArea& area)
{
    std::string text;
    for (int pane = 0; pane < area.GetPaneCount(); ++pane) {
        auto& rect = area.GetPaneRect(pane);
        text += (text.empty() ? "" : " | ") + std::to_string(rect.left) + "," + std::to_string(rect.top) + ","
            + std::to_string(rect.right) + "," + std::to_string(rect.bottom);
    }
    return text;
}

class Pane : public CWnd {
public:
    DECLARE_DYNCREATE(Pane)

protected:
    // Pane windows are created through their runtime class, so nobody else holds an object to
    // delete.
    void PostNcDestroy() override { DeleteSelf(); }
};
IMPLEMENT_DYNCREATE(Pane, CWnd)

}

TEST(CArea, SplitsAndTakesPanesBack)
{
    auto area = OneCell(202, 102);
    EXPECT_EQ(Describe(area), "1,1,201,101");
    // Of the 100 pixels of height the bar takes 2, and each half gets 49: 1 to 50 and 52 to 101.
    ASSERT_TRUE(area.Split(0, AreaSplitBelow));
    EXPECT_EQ(Describe(area), "1,1,201,50 | 1,52,201,101");
    ASSERT_TRUE(area.Split(1, AreaSplitBeside));
    EXPECT_EQ(Describe(area), "1,1,201,50 | 1,52,100,101 | 102,52,201,101");
    // Each way, two panes of one pixel, the bar of 2 between them and a border of 1 on both sides.
    EXPECT_EQ(area.GetSmallestSize(), CSize(1 + 2 + 1 + 2, 1 + 2 + 1 + 2));

    EXPECT_TRUE(area.Absorb(1, 1).empty()) << "the pane above is wider";
    auto merged = area;
    // The two lower panes together are as wide as the upper one, so both go at once. A copy is
    // used because Absorb changes the area.
    EXPECT_EQ(merged.Absorb(0, 3), (std::vector { 1, 2 }));
    EXPECT_EQ(Describe(merged), "1,1,201,101");
    ASSERT_TRUE(area.Remove(1));
    EXPECT_EQ(Describe(area), "1,1,201,50 | 1,52,201,101");

    // Alternates the direction until a split is refused, be it for lack of room or for the number
    // of panes.
    while (area.Split(area.GetPaneCount() - 1, area.GetPaneCount() % 2)) { }
    EXPECT_LE(area.GetPaneCount(), CArea::MaximumPanes);
    EXPECT_TRUE(area.IsValid());
}

TEST(CArea, LinesHoldTheWholeLayout)
{
    auto area = OneCell(202, 102);
    area.Split(0, AreaSplitBelow);
    CLine lines[128];
    // Four frame lines and one bar.
    ASSERT_EQ(area.LayoutToLines(lines, 128), 5);
    EXPECT_EQ(std::pair(lines[0].x1, lines[0].y2), std::pair(1, 101)) << "the left frame line first";
    EXPECT_EQ(std::pair(lines[3].y1, lines[3].y2), std::pair(50, 50)) << "the bar fourth";

    // A wheel of five panes, which no straight cut divides.
    CLine wheel[] = { { 1, 1, 1, 100 }, { 1, 1, 100, 1 }, { 100, 1, 100, 100 }, { 1, 100, 100, 100 }, { 1, 30, 70, 30 },
        { 70, 1, 70, 70 }, { 30, 70, 100, 70 }, { 30, 30, 30, 100 } };
    auto turned = OneCell(101, 101);
    ASSERT_TRUE(turned.LinesToLayout(wheel, 8));
    ASSERT_EQ(turned.GetPaneCount(), 5);
    auto before = Describe(turned);
    int count = turned.LayoutToLines(lines, 128);
    // Reading back the lines just written must give the same panes in the same order.
    ASSERT_TRUE(turned.LinesToLayout(lines, count));
    EXPECT_EQ(Describe(turned), before);
    EXPECT_FALSE(turned.Remove(3)) << "no neighbour of the middle one is as long as it";

    auto scaled = turned;
    scaled.ScaleTo({ 701, 503 });
    EXPECT_TRUE(scaled.IsValid());
    // Rounding on the way up must not shift a bar on the way back.
    scaled.ScaleTo({ 101, 101 });
    EXPECT_EQ(Describe(scaled), before);
}

TEST(CQOSplitWnd, DragsItsBarsAndMergesWhatIsDraggedAway)
{
    class Split : public CQOSplitWnd {
    public:
        std::vector<int> actions;
        using CQOSplitWnd::m_area;

    private:
        void OnAction(int action) override { actions.push_back(action); }
        int GetLeastPaneSize() const override { return 16; }
    };
    TestApp app;
    TestUser user(app);
    CWnd host;
    host.CreateEx(0, nullptr, "host", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    Split split;
    split.m_area = OneCell(202, 102);
    split.m_area.Split(0, AreaSplitBelow);
    split.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 202, 102), &host, 1);
    split.SetPaneClass(RUNTIME_CLASS(Pane));
    for (int index : { 0, 1 }) {
        ASSERT_TRUE(split.CreatePaneWindow(index, split.m_area.GetPaneRect(index), split.GetNextPaneID(), nullptr));
        split.GetPaneWnd(index)->ShowWindow(SW_SHOW);
    }
    split.SaveLastArea();

    // The bar's upper edge goes from 50 to 70, so the lower pane begins at 72, below the bar's 2
    // pixels.
    user.Drag(split, { 90, 50 }, { 90, 70 });
    CRect lower;
    split.GetPaneWnd(1)->GetWindowRect(lower);
    split.ScreenToClient(lower);
    EXPECT_EQ(lower, CRect(1, 72, 201, 101));
    // The upper pane doubles from 69 to 138 pixels, while the bar stays 2 thick.
    split.MoveWindow(0, 0, 402, 202);
    EXPECT_EQ(Describe(split.m_area), "1,1,401,139 | 1,141,401,201");

    // This would leave the lower pane about one pixel, under the least size of 16, so it is merged
    // into the upper one.
    user.Drag(split, { 90, 140 }, { 90, 198 });
    EXPECT_EQ(split.GetPaneWndCount(), 1);
    EXPECT_EQ(Describe(split.m_area), "1,1,401,201");
    // The drag that merges reports only the merge, not a moved bar as well.
    EXPECT_EQ(split.actions,
        (std::vector { static_cast<int>(SplitActionBarMoved), static_cast<int>(SplitActionResized),
            static_cast<int>(SplitActionMerged) }));
}
