/*
 * Tests where windows go when monitors are unplugged, plugged in or replaced. The fixture adds a
 * second monitor to a fake display and opens a window on it. Its helpers alter the fake's monitors
 * or window bounds directly, then raise the matching display event and pump the messages, so that
 * the expectations see the settled result.
 */
#include "platform/win/tests/fake.h"

namespace {

class Monitors : public OnFakeScreen {
protected:
    Monitors()
    {
        PlugIn(Second);
        m_far.CreateEx(0, nullptr, "far", WS_POPUP | WS_VISIBLE, Home, nullptr, 0);
        PumpWaitingMessages();
    }
    void Unplug()
    {
        // Takes the monitor added last, so the order in which a test plugs them in decides which
        // one goes.
        m_display.monitors.pop_back();
        Report();
    }
    void PlugIn(const Display::Monitor& monitor)
    {
        m_display.monitors.push_back(monitor);
        Report();
    }
    void Report()
    {
        DisplayEvents::ScreensChanged();
        PumpWaitingMessages();
    }
    // The user or the window manager does it.
    void Change(CRect bounds, CRect frame, int state)
    {
        auto& shown = *m_display.windows[m_far];
        shown.bounds = bounds;
        shown.frame = frame;
        DisplayEvents::StateChanged(m_far, state);
        DisplayEvents::Moved(m_far);
        PumpWaitingMessages();
    }
    CRect PlaceOf(const CWnd& window)
    {
        CRect rect;
        window.GetWindowRect(&rect);
        return rect;
    }

    const Display::Monitor Second { { 1000, 0, 3000, 1000 }, { 1000, 0, 3000, 1000 }, "two", 1, false };
    const CRect Home { 1500, 100, 1900, 400 };
    CWnd m_far;
};

}

TEST_F(Monitors, AWindowComesIntoSightAndGoesBack)
{
    Unplug();
    // Moved only as far as needed: the window keeps its width of 400 and its top, and its right
    // edge comes to 1000.
    EXPECT_EQ(PlaceOf(m_far), CRect(600, 100, 1000, 400));
    EXPECT_EQ(PlaceOf(m_top), CRect(100, 100, 500, 400));
    PlugIn(Second);
    EXPECT_EQ(PlaceOf(m_far), Home);
    EXPECT_EQ(PlaceOf(m_top), CRect(100, 100, 500, 400));

    const CRect wide { 1200, 100, 2900, 900 };
    m_far.MoveWindow(wide);
    m_far.ShowWindow(SW_HIDE);
    m_display.monitors.pop_back();
    m_display.monitors.push_back({ { 1000, 0, 1800, 600 }, { 1000, 0, 1800, 580 }, "small", 1, false });
    Report();
    // The window was 1700 by 800 and is cut to the small monitor's second rectangle, 580 high
    // instead of 600. It is hidden, and is still moved.
    EXPECT_EQ(PlaceOf(m_far), CRect(1000, 0, 1800, 580));
    m_display.monitors.pop_back();
    PlugIn(Second);
    EXPECT_EQ(PlaceOf(m_far), wide);
}

TEST_F(Monitors, EachSetOfThemHasPlacesOfItsOwn)
{
    const Display::Monitor left { { -1000, 0, 0, 800 }, { -1000, 0, 0, 800 }, "three", 1, false };
    const CRect onOne { 10, 20, 410, 320 }, onThree { -900, 100, -500, 400 };
    Unplug();
    m_far.MoveWindow(onOne);
    PlugIn(Second);
    EXPECT_EQ(PlaceOf(m_far), Home);
    PlugIn(left);
    EXPECT_EQ(PlaceOf(m_far), Home);
    m_far.MoveWindow(onThree);
    // Removes `left`, which leaves the pair with the place Home; the next Unplug leaves the first
    // monitor alone, with onOne.
    Unplug();
    EXPECT_EQ(PlaceOf(m_far), Home);
    Unplug();
    EXPECT_EQ(PlaceOf(m_far), onOne);
    m_display.monitors.push_back(left); // in another order, and both at once
    PlugIn(Second);
    EXPECT_EQ(PlaceOf(m_far), onThree);
}

TEST_F(Monitors, AWindowThatWasMaximisedComesBackNoLarger)
{
    // The frames hold four widths, not corners: with its frame, `tiled` spans 1500, 100 to 1900,
    // 700.
    const CRect frame { 1, 20, 1, 6 }, frameOfMaximised { 0, 20, 0, 0 }, tiled { 1501, 120, 1899, 694 };
    Change(tiled, frame, SIZE_RESTORED);
    Unplug();
    Change({ 0, 20, 1000, 770 }, frameOfMaximised, SIZE_MAXIMIZED);
    // The window was maximised on the other monitor meanwhile, yet must get back the bounds from
    // before that.
    PlugIn(Second);
    EXPECT_EQ(m_display.windows[m_far]->bounds, tiled);

    Change(tiled, frame, SIZE_RESTORED);
    m_far.ShowWindow(SW_SHOWMAXIMIZED);
    Change({ 1000, 20, 3000, 1000 }, frameOfMaximised, SIZE_MAXIMIZED);
    m_far.ShowWindow(SW_RESTORE);
    EXPECT_EQ(m_display.windows[m_far]->bounds, tiled);
}

TEST_F(Monitors, AWaylandDesktopMovesWindowsItself)
{
    const CRect onFirst { 500, 100, 900, 400 };
    setenv("WAYLAND_DISPLAY", "wayland-0", 1);
    // In the second round both sets of monitors have been seen before. A remembered place, if
    // applied, would now override the desktop's move.
    for (int i = 0; i < 2; ++i) {
        Change(onFirst, {}, SIZE_RESTORED);
        Unplug();
        EXPECT_EQ(PlaceOf(m_far), onFirst);
        Change(Home, {}, SIZE_RESTORED);
        PlugIn(Second);
        EXPECT_EQ(PlaceOf(m_far), Home);
    }
    // The variable belongs to the whole process and would otherwise reach later tests.
    unsetenv("WAYLAND_DISPLAY");
}

TEST_F(Monitors, ADialogOfAPaneOpensOnItsMonitor)
{
    CWnd pane, dialog;
    pane.CreateEx(0, nullptr, "", WS_CHILD | WS_VISIBLE, { 10, 10, 310, 210 }, &m_far, 1);
    // The dialog starts at 0, 0 on the first monitor, and its owner is a child of a window on the
    // second. Centring must therefore go by the pane's monitor, not by where the dialog is.
    dialog.CreateEx(0, nullptr, "", WS_POPUP, { 0, 0, 100, 100 }, &pane, 0);
    dialog.CenterWindow(&pane);
    EXPECT_EQ(PlaceOf(dialog).CenterPoint(), PlaceOf(pane).CenterPoint());
}
