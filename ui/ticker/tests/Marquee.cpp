/*
 * Tests the arithmetic of the line on its own, and the ticker as a window driven by a test clock
 * and a simulated user. The window tests run at the slowest speed, where a tick moves one pixel,
 * so their expected positions are counts of ticks.
 */
#include "ui/ticker/tests/TestTicker.h"

#include "platform/testing/app.h"
#include "platform/testing/clock.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "util/Services.h"

#include <gtest/gtest.h>

namespace {

int LeftOfFirst(const MarqueeLine& line)
{
    auto places = line.FindAll(-1000, 1000);
    return places.empty() ? -1 : places.front().left;
}

}

TEST(MarqueeLine, RepeatsBehindItsEndAndForgetsWhatHasPassed)
{
    MarqueeLine line;
    line.SetViewWidth(250);
    line.SetWidths({ 100, 60 });
    line.Restart();
    EXPECT_FALSE(line.Find(249));
    // After these 159 steps the view's right edge stands at content 159. Only from 160, the end of
    // the items, does one more step show the second round.
    for (int step = 0; step < 159; ++step) {
        EXPECT_FALSE(line.IsRepeating(1)) << step;
        line.Advance(1);
    }
    line.Advance(1);
    EXPECT_TRUE(line.IsRepeating(1));
    line.Advance(140); // the second repetition's first item begins at 110
    EXPECT_EQ(line.Find(111)->item, 0);
    EXPECT_EQ(line.Find(109)->item, 1);
    EXPECT_EQ(line.Find(111)->left, 110);

    // The offset is now -250 + 300 = 50, just the width of the first item, and an item that ends
    // exactly at the left edge has passed. With fewer than 10 items CountPassed would answer 0.
    std::vector<int> many(12, 50);
    line.SetWidths(many);
    EXPECT_EQ(line.CountPassed(), 1);
    auto before = line.Find(0);
    line.RemoveFirst(1);
    EXPECT_EQ(line.Find(0)->left, before->left);
    EXPECT_EQ(line.CountPassed(), 0);
}

TEST(MarqueeLine, IsDraggedRoundInBothDirectionsButNotOutOfTheRightEdge)
{
    MarqueeLine line;
    line.SetViewWidth(200);
    line.SetWidths({ 300 });
    line.Restart();
    line.Advance(50);
    // The offset goes from -150 to -200 and no further, so only 50 of the 80 are taken.
    EXPECT_EQ(line.Drag(80), 50);
    EXPECT_EQ(LeftOfFirst(line), 200);
    EXPECT_EQ(line.Drag(-230), -230);
    EXPECT_EQ(line.Find(0)->left, -30);
    // The offset 30 becomes -10 and wraps to 290.
    EXPECT_EQ(line.Drag(40), 40);
    EXPECT_EQ(line.Find(0)->left, -290);
    line.SetViewWidth(100);
    line.Restart();
    line.SetViewWidth(60);
    EXPECT_EQ(LeftOfFirst(line), 60);
}

TEST(MarqueeData, RefusesUnknownSpeeds)
{
    CMarqueeData data;
    // Levels end at 6, so 7 is refused and Medium stays with its 2 pixels. Stored speed 1 is level
    // 0, and setting it returns the old level 3.
    EXPECT_EQ(data.SetSpeed(7), -1);
    EXPECT_EQ(data.GetStepPixels(), 2);
    EXPECT_EQ(data.SetSpeed(*CMarqueeData::LevelOfStored(1)), 3);
    EXPECT_EQ(data.GetStepPixels(), 4);
    EXPECT_FALSE(CMarqueeData::LevelOfStored(4));
}

class MarqueeTest : public testing::Test {
protected:
    MarqueeTest()
    {
        ticker.Create(&parent, 1);
        ticker.SetSpeed(CMarqueeData::Slow);
        ticker.MoveWindow(0, 0, 400, 40);
        app.Pump();
    }
    // 20 ms is the ticker's own interval, so a step here is one tick.
    void Run(int steps) { clock.Advance(app, steps * 20, 20); }
    // Of the item's cell, in which the text stands in the middle.
    int LeftOf(const char* text)
    {
        ticker.Invalidate(); // what scrolled isn't written down
        auto drawn = FindText(ticker, text);
        return drawn ? drawn->rect.left - (Headline::Width - Headline::Gap - drawn->rect.Width()) / 2 : -1;
    }

    TestApp app;
    TestClock clock;
    TestUser user { app };
    ColoredWindow parent;
    Ticker ticker;
};

TEST_F(MarqueeTest, AsksForItemsAsTheyComeIntoView)
{
    Run(10);
    EXPECT_EQ(ticker.asked, 0);
    ticker.SetScrollState(true);
    // The first tick only takes the item and the other 80 move it; its cell begins 20 to the right
    // of the item's edge.
    Run(81);
    EXPECT_EQ(ticker.asked, 1);
    EXPECT_EQ(LeftOf("item1"), 400 - 80 + 20);
    Run(100);
    EXPECT_EQ(ticker.asked, 2);
    ticker.ResetItems();
    Run(81);
    EXPECT_EQ(LeftOf("item3"), 400 - 80 + 20);
}

TEST_F(MarqueeTest, StandsStillUnderThePointerAndOpensWhatIsClicked)
{
    ticker.SetScrollState(true);
    Run(200);
    auto left = LeftOf("item1");
    user.Move(ticker, { left + 5, 15 });
    Run(20);
    EXPECT_EQ(LeftOf("item1"), left);
    user.Click(ticker, { left + 5, 15 });
    EXPECT_EQ(ticker.opened, "item1");
    // This is the gap before the text, which belongs to no part, so the line runs on under the
    // pointer and a press here starts a drag.
    user.Move(ticker, { left - 10, 15 });
    Run(5);
    EXPECT_EQ(LeftOf("item1"), left - 5);
    user.Drag(ticker, { left - 10, 15 }, { left - 60, 15 });
    EXPECT_EQ(LeftOf("item1"), left - 55);
}

TEST_F(MarqueeTest, RestsWhileNobodySeesIt)
{
    ticker.SetScrollState(true);
    Run(100);
    struct {
        const char* what;
        std::function<void(bool)> hide;
    } cases[] = {
        { "hidden", [&](bool on) { ticker.ShowWindow(on ? SW_HIDE : SW_SHOW); } },
        { "parent hidden", [&](bool on) { parent.ShowWindow(on ? SW_HIDE : SW_SHOW); } },
        { "minimised", [&](bool on) { parent.ShowWindow(on ? SW_MINIMIZE : SW_RESTORE); } },
        { "suspended", [&](bool on) { ticker.Suspend(on); } },
        { "switched off", [&](bool on) { ticker.SetScrollState(!on); } },
    };
    for (auto& c : cases) {
        auto left = LeftOf("item1");
        c.hide(true);
        Run(20);
        // KillTimer answers FALSE when there is no timer 3, so the ticker must have stopped it
        // itself.
        EXPECT_FALSE(ticker.KillTimer(3)) << c.what;
        c.hide(false);
        // A ticker that was out of sight starts again with its next paint, so waiting messages are
        // handled before ticks are counted.
        app.Pump();
        Run(10);
        EXPECT_EQ(LeftOf("item1"), left - 10) << c.what;
    }
}

TEST(Marquee, ItsLettersAreNoTallerThanTheLine)
{
    struct Fitting : Ticker {
        MarqueeFonts GetFonts() const override
        {
            CFontSize largest;
            largest.SetSize(96);
            return FitFonts(largest);
        }
    };
    TestApp app;
    CFontMgr2 fonts;
    Services().Set(&fonts);
    ColoredWindow window;
    Fitting ticker;
    ASSERT_TRUE(ticker.Create(&window, 1));
    // The lower bound shows that shrinking stops in time: in a line of 40 the text must be 21 to
    // 39 high.
    for (int height : { 150, 40, 20 }) {
        ticker.MoveWindow(0, 0, 400, height);
        EXPECT_LT(ticker.GetFonts().text->GetHeight(), height);
        EXPECT_GT(ticker.GetFonts().text->GetHeight(), height / 2);
    }
    // The window goes while the fonts are still registered, and the registration must not outlive
    // the local font manager.
    ticker.DestroyWindow();
    Services().Set(static_cast<CFontMgr2*>(nullptr));
}
