/*
 * Checks which tabs FitTabRun puts in sight and which tab a point belongs to. The first test is
 * plain arithmetic; the second builds a control with three tabs and measures its text, so that the
 * points hold for whatever font is there.
 */
#include "ui/ZuvaroTabCtrl.h"

#include "platform/testing/app.h"
#include "platform/testing/inject.h"

#include <gtest/gtest.h>

TEST(FitTabRun, KeepsTheSelectedTabInViewAndFillsTheRoom)
{
    const std::vector<int> widths { 50, 50, 50, 50, 50, 50 };
    // A run is the first tab and the number of tabs, a cut one included. In 120 two tabs of 50 fit
    // and a third shows 20. With tab 5 selected, 70 would stay free to its right, so tab 4 joins
    // it, but tab 3 would not fit.
    struct {
        const char* what;
        int first, selected;
        TabRun run;
    } cases[] = {
        { "stays, with a cut last tab", 0, 1, { 0, 3 } },
        { "a cut tab comes to the front", 0, 2, { 2, 3 } },
        { "goes back", 3, 1, { 1, 3 } },
        { "grows to the left at the end", 0, 5, { 4, 2 } },
    };
    for (auto& c : cases)
        EXPECT_EQ(FitTabRun(widths, 120, c.first, c.selected), c.run) << c.what;
    // Without room the run is empty but still starts at the selected tab.
    EXPECT_EQ(FitTabRun(widths, -5, 0, 3), (TabRun { 3, 0 }));
}

TEST(ZuvaroTabCtrl, ClicksOnSeparatorsGoToTheTabThatShowsThere)
{
    TestApp app;
    TestUser user(app);
    CWnd parent;
    parent.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, 0, 0, 400, 100, nullptr, nullptr);
    CZuvaroTabCtrl tabs;
    tabs.Create(WS_VISIBLE, { 0, 0, 400, 20 }, &parent, 1);
    for (auto* text : { "走勢", "明細", "分價" })
        tabs.InsertTab(tabs.GetTabCount(), text);
    // Separators are 10 wide and begin at multiples of this value, as the three texts are taken to
    // be equally wide.
    int second = 10 + tabs.MeasureTabText(0, FALSE, "走勢").cx; // where its separator begins
    // The same point can change hands: 5 into the second separator, at the top, belongs to tab 0
    // or tab 1, whichever is selected. At the bottom the middle of a separator belongs to neither.
    struct {
        int selected;
        CPoint point;
        int hit;
    } cases[] = {
        { 0, { 1, 1 }, 0 },
        { 0, { 9, 19 }, -1 },
        { 0, { second + 5, 1 }, 0 },
        { 1, { second + 5, 1 }, 1 },
        { 1, { second + 1, 10 }, 0 },
        { 2, { second + 9, 10 }, 1 },
        { 2, { second + 5, 19 }, -1 },
        { 0, { 3 * second + 1, 1 }, 2 },
        { 0, { 3 * second + 9, 19 }, -1 },
    };
    for (auto& c : cases) {
        tabs.SetCurSel(c.selected);
        CRect rect;
        EXPECT_EQ(tabs.HitTestTab(c.point, rect), c.hit) << c.point.x << "," << c.point.y;
    }
    user.Click(tabs, { second + 15, 10 });
    EXPECT_EQ(tabs.GetCurSel(), 1);
    parent.DestroyWindow();
}
