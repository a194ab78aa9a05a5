/*
 * Checks the rules for the hot keys and for the chart's place as tables of cases. Both are plain
 * functions of their arguments, so no window is needed.
 */
#include "host/mini/DisplayState.h"
#include "host/mini/MiniChartPlace.h"

#include <gtest/gtest.h>

TEST(DisplayState, FollowsTheKeys)
{
    using enum DisplayState;
    struct {
        HotkeyKind key;
        DisplayState now, before;
        std::optional<DisplayState> next;
    } cases[] = {
        { MiniModeKey, Normal, Normal, Mini },
        { MiniModeKey, Mini, Normal, Normal },
        { MiniModeKey, Hidden, Mini, {} },
        { HiddenModeKey, Normal, Mini, Hidden },
        { HiddenModeKey, Mini, Normal, Hidden },
        { HiddenModeKey, Hidden, Mini, Mini },
        { HiddenModeKey, Hidden, Normal, Normal },
    };
    // All rows share this check, so the text has to tell which of them failed.
    for (auto& c : cases)
        EXPECT_EQ(GetStateAfterKey(c.key, c.now, c.before), c.next)
            << "key " << c.key << " in state " << static_cast<int>(c.now);
}

TEST(MiniChart, StandsOnItsMonitorBesideTheMiniWindow)
{
    constexpr CSize Size(300, 200);
    // The monitor begins at x 1000, so a place worked out from 0 would be noticed.
    const CRect monitor(1000, 0, 2000, 800);
    using enum MiniChartSide;
    // At the right edge, 1900 - 16 - 300 = 1584. Over a mini window at 1500 there are 500 pixels
    // free on its left, so the chart goes to 1500 - 300 = 1200. At 1100 only 100 are free, and it
    // goes to the right edge at 1300.
    struct {
        const char* what;
        CPoint anchor;
        CRect mini;
        MiniChartSide side;
        CPoint corner;
    } cases[] = {
        { "room enough", { 1100, 100 }, { 1700, 500, 1900, 700 }, Choose, { 1100, 100 } },
        { "cut at the bottom", { 1100, 700 }, { 1700, 100, 1900, 200 }, Choose, { 1100, 484 } },
        { "cut at the right", { 1900, 100 }, { 1200, 500, 1400, 700 }, Choose, { 1584, 100 } },
        { "over the mini window", { 1550, 300 }, { 1500, 200, 1700, 600 }, Choose, { 1200, 300 } },
        { "no room on its left", { 1150, 300 }, { 1100, 200, 1300, 600 }, Choose, { 1300, 300 } },
        { "the right is wanted", { 1550, 300 }, { 1500, 200, 1700, 600 }, RightOfMini, { 1700, 300 } },
    };
    for (auto& c : cases)
        EXPECT_EQ(PlaceMiniChart(Size, c.anchor, monitor, c.mini, c.side), c.corner) << c.what;
}
