#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

// Whatever the program needs beyond the two interfaces, or can't do without, shows here.
TEST(Feed, AnotherServiceTakesTheDemonstrationsPlace)
{
    Terminal terminal;
    terminal.Preload(FEED_FILE);
    terminal.Start();
    terminal.EnterLogin("demo", "demo");
    terminal.WaitFor(TextWith("密碼錯誤"));
    terminal.EnterLogin("small", "feed");
    terminal.WaitFor(Text("102.00").In(Class("CQuoteGrid")));
    terminal.WaitFor(Window("報價 : 未連線"));
    terminal.KeepPicture("feed-silent");
    for (auto* place : { "CQuoteGrid", "CTickPaneWnd", "CTAChartWnd" })
        terminal.WaitFor(TextWith("103.50").In(Class(place)));
    terminal.KeepPicture("feed");
    // Pages of what this service doesn't have.
    for (auto* workspace : { "大盤看盤", "期權看盤", "國際看盤" }) {
        terminal.Click(Text(workspace));
        terminal.WaitFor(Class("CChildFrame").Reading(workspace));
        terminal.KeepPicture(workspace);
    }
    EXPECT_EQ(terminal.Quit(), 0);
}
