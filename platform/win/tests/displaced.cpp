/*
 * Tests where a top-level window goes when its monitor disappears, and that it goes back when the
 * monitor returns. The fixture edits the fake display's list of monitors and then calls Settle,
 * which reports the change and lets held time pass, so that rectangles can be compared at once.
 * m_far starts on the second monitor and m_top on the first.
 */
#include "platform/win/tests/fake.h"

namespace {

class Unplugged : public OnFakeScreen {
protected:
    Unplugged()
    {
        m_display.monitors.push_back(Second);
        m_far.CreateEx(0, nullptr, "far", WS_POPUP | WS_VISIBLE, Home, nullptr, 0);
        PumpWaitingMessages();
    }
    void Unplug()
    {
        m_display.monitors.pop_back();
        Settle();
    }
    void PlugIn(const Display::Monitor& monitor)
    {
        m_display.monitors.push_back(monitor);
        Settle();
    }
    // The clock is held, so delayed work runs only when time is moved. The last pump handles what
    // the third step has made due.
    void Settle()
    {
        DisplayEvents::ScreensChanged();
        for (int second = 0; second < 3; ++second) {
            PumpWaitingMessages();
            MoveClock(1'000'000);
        }
        PumpWaitingMessages();
    }
    CRect PlaceOf(const CWnd& window)
    {
        CRect rect;
        window.GetWindowRect(&rect);
        return rect;
    }

    const Display::Monitor Second { { 1000, 0, 2000, 800 }, { 1000, 0, 2000, 800 }, "two", 1, false };
    const CRect Home { 1500, 100, 1900, 400 };
    CWnd m_far;
};

}

TEST_F(Unplugged, WindowsOfAMonitorComeIntoSightAndGoBackWithIt)
{
    Unplug();
    // Shifted just far enough to fit: the monitor ends at 1000 and the window is 400 wide, so it
    // starts at 600.
    EXPECT_EQ(PlaceOf(m_far), CRect(600, 100, 1000, 400));
    EXPECT_EQ(PlaceOf(m_top), CRect(100, 100, 500, 400));
    PlugIn(Second);
    EXPECT_EQ(PlaceOf(m_far), Home);
    EXPECT_EQ(PlaceOf(m_top), CRect(100, 100, 500, 400));
}

TEST_F(Unplugged, AWindowGoesHomeAlsoWhenItsRefugeHasGoneToo)
{
    const Display::Monitor third { { 2000, 0, 3000, 800 }, { 2000, 0, 3000, 800 }, "three", 1, false };
    const CRect home { 2500, 100, 2900, 400 };
    PlugIn(third);
    m_far.MoveWindow(home);
    Unplug();
    // The first monitor is the refuge, although the second is still there and nearer.
    EXPECT_EQ(PlaceOf(m_far), CRect(600, 100, 1000, 400));
    const auto first = m_display.monitors.front();
    m_display.monitors.erase(m_display.monitors.begin());
    Settle();
    EXPECT_EQ(PlaceOf(m_far), CRect(1000, 100, 1400, 400));
    PlugIn(first);
    PlugIn(third);
    EXPECT_EQ(PlaceOf(m_far), home);
}

TEST_F(Unplugged, AWindowThatTheUserHasMovedSinceStays)
{
    Unplug();
    m_far.MoveWindow(10, 20, 400, 300);
    PlugIn(Second);
    EXPECT_EQ(PlaceOf(m_far), CRect(10, 20, 410, 320));
}

TEST_F(Unplugged, ADialogOfAPaneOpensOnThatMonitor)
{
    CWnd pane, dialog;
    pane.CreateEx(0, nullptr, "", WS_CHILD | WS_VISIBLE, { 10, 10, 310, 210 }, &m_far, 1);
    dialog.CreateEx(0, nullptr, "", WS_POPUP, { 0, 0, 100, 100 }, &pane, 0);
    dialog.CenterWindow(&pane);
    // The pane's centre is (1660, 210), on the second monitor, though the dialog was created on
    // the first.
    EXPECT_EQ(PlaceOf(dialog).CenterPoint(), PlaceOf(pane).CenterPoint());
}
