/*
 * Checks a status bar on a visible window: when its notice takes the place of the message in the
 * first pane, and how tabs are added, selected, removed and captioned. The fixture sets the
 * library with the resources before it creates the bar. Time moves through a test clock, so each
 * expectation about the message builds on the seconds that the earlier ones have used up.
 */
#include "app/frame/StatusBar.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/clock.h"

#include <gtest/gtest.h>

namespace {

constexpr UINT NoticeText = 43784, IdleText = 57345;

class StatusBarTest : public testing::Test {
protected:
    StatusBarTest()
    {
        AfxSetResourceHandle(LoadLibrary("qoVersion"));
        site.CreateEx(0, AfxRegisterWndClass(0), "Bar", WS_OVERLAPPEDWINDOW, 0, 0, 800, 600, nullptr, nullptr);
        site.ShowWindow(SW_SHOW);
        bar.CreateBar(&site, 4);
    }
    ~StatusBarTest() override { site.DestroyWindow(); }

    CString MessageAfter(int seconds)
    {
        clock.Advance(app, seconds * 1000, 500);
        return bar.FindPane(0)->GetText();
    }

    TestApp app;
    TestClock clock;
    CWnd site;
    CQOStatusBar bar;
};

}

TEST_F(StatusBarTest, TheNoticeComesFromTimeToTimeAndGivesWayToMessages)
{
    auto notice = GetString(NoticeText), idle = GetString(IdleText);
    bar.SetNoticeInterval(100);
    bar.SetNoticeText(NoticeText);
    // With an interval of 100 the notice is absent at 98 seconds, there at 101 and still at 109,
    // gone at 112 and back at 212. The idle text set meanwhile doesn't push it away but shows once
    // it ends.
    EXPECT_NE(MessageAfter(98), notice);
    EXPECT_EQ(MessageAfter(3), notice);
    bar.SetWindowText(idle);
    EXPECT_EQ(MessageAfter(8), notice);
    EXPECT_EQ(MessageAfter(3), idle);
    EXPECT_EQ(MessageAfter(100), notice);

    // Any text but the idle one replaces the notice at once and holds it off for 20 seconds: still
    // "saved" after 18, the notice after 21.
    bar.SetWindowText("saved");
    EXPECT_EQ(MessageAfter(18), "saved");
    EXPECT_EQ(MessageAfter(3), notice); // after a fifth of the interval
}

TEST_F(StatusBarTest, TabsComeOnceAndTheSelectionLeavesOneThatGoes)
{
    constexpr int Wealth = 6, Reports = 4;
    EXPECT_FALSE(bar.AddReportTab(0));
    EXPECT_TRUE(bar.AddReportTab(1));
    EXPECT_FALSE(bar.AddReportTab(1));
    EXPECT_TRUE(bar.AddWealthTab(Wealth));
    // Both calls must return false: 6 stands there already, and 9 is refused though it was never
    // added.
    EXPECT_FALSE(bar.AddWealthTab(Wealth) || bar.AddWealthTab(9));
    bar.SelectTabById(Wealth);
    EXPECT_EQ(bar.GetCurrentTabIndex(), 6);
    EXPECT_EQ(bar.GetItemState(Reports), WorkReports);
    // The removed tab is the selected one, so the selection has to move, here to the tab with id
    // 0.
    EXPECT_TRUE(bar.RemoveTab(Wealth));
    EXPECT_EQ(bar.GetCurrentTabId(), 0);
}

TEST_F(StatusBarTest, TabsTellTheirPagesApart)
{
    auto item = [&](int index) {
        return static_cast<CXTPTabControl*>(bar.GetDlgItem(CQOStatusBar::TabsPane))->GetItem(index);
    };
    auto caption = [&](int index) { return item(index)->GetCaption(); };
    // Equal captions are numbered from the second on. Once tab 0 has another caption, tab 1 gets
    // the plain one when it is set again.
    for (int index : { 0, 1, 2 })
        bar.SetQuoteTabCaption(index, "大盤看盤");
    EXPECT_EQ(caption(0), "大盤看盤");
    EXPECT_EQ(caption(1), "大盤看盤 (2)");
    EXPECT_EQ(caption(2), "大盤看盤 (3)");
    bar.SetQuoteTabCaption(0, "自選看盤");
    bar.SetQuoteTabCaption(1, "大盤看盤");
    EXPECT_EQ(caption(1), "大盤看盤");

    // A caption that is too long ends in dots, and the tooltip keeps the whole.
    bar.SetQuoteTabCaption(0, "基本分析頁面-速覽");
    EXPECT_EQ(caption(0), "基本分析頁面-...");
    EXPECT_EQ(item(0)->GetTooltip(), "基本分析頁面-速覽");
}
