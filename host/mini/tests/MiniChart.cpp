/*
 * Tests the floating chart and the window inside it: fading, resizing by the corner, a change of
 * main frame, a stock that changes its id, and new colors. The tests move the mouse and the clock
 * themselves and pump the messages, so the fade levels can be told exactly. A small mini window
 * records what the chart tells it.
 */
#include "host/mini/MiniChartDlg.h"
#include "libs/mini/MiniWV.h"
#include "panes/tick/tests/TickWorld.h"
#include "shell/Messages.h"

namespace {

class QuoteWindow : public CWnd, public IMiniWindow {
public:
    // The mouse is put at 700, 650 later on, which lies inside this rectangle.
    QuoteWindow() { CreateEx(0, nullptr, "mini", WS_POPUP | WS_VISIBLE, CRect(650, 600, 750, 700), nullptr, 0); }
    ~QuoteWindow() override { DestroyWindow(); }

    HWND GetWindow() override { return m_hWnd; }
    void Show(BOOL) override { }
    // The test owns the object on its stack, so there is nothing to free.
    void Release() override { }
    HWND GetMainWindow() override { return nullptr; }
    void Attach(const mInitParameter*) override { }
    const CListID& GetListID() override { return list; }
    void SetFading(int value) override { alpha = value; }
    void OnChartHidden() override { isChartShown = false; }

    CListID list { ListUser, "Mine" };
    int alpha = 0;
    bool isChartShown = true;
};

struct ColoredFrame : PlainMainFrame {
    ColoredFrame() { colors.ApplyStyle(0); }
    CColorSet* GetColorSet() override { return &colors; }

    CColorSet colors;
};

struct ChangingFrames : PlainFrameMgr {
    // The object is the frame manager as long as it lives, and GetMainFrame gives whatever frame
    // it holds at that moment.
    ChangingFrames() { SetFrameMgr(this); }
    ~ChangingFrames() override { SetFrameMgr(nullptr); }
    IMainFrame* GetMainFrame(int) override { return frame.get(); }

    std::unique_ptr<ColoredFrame> frame = std::make_unique<ColoredFrame>();
};

}

TEST(MiniChart, FadesWithTheQuotesWhileTheMouseIsElsewhere)
{
    TickWorld world;
    QuoteWindow quotes;
    CMiniWVChartDlg chart;
    ASSERT_TRUE(chart.Create(&world.frame));
    chart.SetMiniWindow(&quotes);
    chart.SetSymbol("2330.TW");
    chart.ShowBeside({ 300, 200 }, MiniChartSide::Choose);
    world.app.Pump();

    auto wait = [&](int steps) { world.clock.Advance(world.app, 50 * steps, 50); };
    SetCursorPos(10, 10);
    chart.SetFadeLimit(6);
    wait(3);
    // The level rises by one every 50 ms, so three steps lead from 0 to 3.
    EXPECT_EQ(chart.GetFadeLevel(), 3);
    wait(9);
    // Twelve steps have passed, but the limit stops the level at 6 of 10: 255 * (10 - 6) / 10 =
    // 102.
    EXPECT_EQ(quotes.alpha, 102);
    SetCursorPos(700, 650);
    // Six steps would be enough for the way back; the others show that it ends at 255.
    wait(12);
    EXPECT_EQ(quotes.alpha, 255);

    CRect place;
    chart.GetWindowRect(place);
    SetCursorPos(place.right - 2, place.bottom - 2);
    auto corner = MAKELPARAM(place.right - 2, place.bottom - 2);
    chart.SendMessage(WM_NCLBUTTONDOWN, chart.SendMessage(WM_NCHITTEST, 0, corner), corner);
    // From right - 2 to right + 48 are 50 pixels, and from bottom - 2 to bottom + 28 are 30, by
    // which the window must grow.
    SetCursorPos(place.right + 48, place.bottom + 28);
    chart.SendMessage(WM_MOUSEMOVE);
    chart.SendMessage(WM_LBUTTONUP);
    CRect wider;
    chart.GetWindowRect(wider);
    EXPECT_EQ(wider, CRect(place.left, place.top, place.right + 50, place.bottom + 30));

    // Closing only hides the chart, so the test still has to destroy the window.
    chart.SendMessage(WM_CLOSE);
    EXPECT_FALSE(chart.IsWindowVisible());
    EXPECT_FALSE(quotes.isChartShown);
    chart.DestroyWindow();
}

TEST(MiniChart, OutlivesTheFrameWhoseColorsItHad)
{
    TickWorld world;
    ChangingFrames frames;
    QuoteWindow quotes;
    CMiniWVChartDlg chart;
    // The owner is the mini window and not the frame, so the chart's window stays when the frame
    // goes.
    ASSERT_TRUE(chart.Create(&quotes));
    chart.SetSymbol("2330.TW");
    chart.ShowBeside({ 300, 200 }, MiniChartSide::Choose);
    world.app.Pump();
    chart.ShowWindow(SW_HIDE);
    auto next = std::make_unique<ColoredFrame>();
    // After the swap the old frame is in next, and the reset destroys it. Shown again, the chart
    // has to take its colors from the new frame.
    frames.frame.swap(next);
    next.reset();
    chart.ShowBeside({ 300, 200 }, MiniChartSide::Choose);
    world.app.Pump();
    EXPECT_FALSE(DrawnTexts(chart).empty());
    chart.DestroyWindow();
}

TEST(MiniChart, FollowsItsStockToTheNewBoard)
{
    TickWorld world;
    auto& market = TestMarket();
    market.Seek(market.TheWorld().options.date, 103900);
    world.clock.Advance(world.app, 500, 500);
    CMiniWVChartWnd chart;
    ASSERT_TRUE(chart.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 300, 300), &world.frame, 1));
    chart.SetSymbol(market::ScriptSymbols::EmergingBefore);
    // The market moves on first; the clock then lets the program take in the news, and the chart
    // changes its id without another SetSymbol.
    market.Advance(120'000);
    world.clock.Advance(world.app, 500, 500);
    CString id;
    chart.GetStockKey()->GetID(id);
    EXPECT_EQ(id, market::ScriptSymbols::ListedLate);
    chart.DestroyWindow();
}

TEST(MiniChart, IsPaintedAnewInOtherColors)
{
    TickWorld world;
    CMiniWVChartWnd chart;
    ASSERT_TRUE(chart.Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 300, 300), &world.frame, 1));
    chart.SetSymbol("2330.TW");
    chart.ShowChildren(true);
    world.app.Pump();
    // The first round shows that nothing waits to be painted, so what the second one finds comes
    // from the message.
    for (bool isAsked : { false, true }) {
        if (isAsked)
            world.frame.SendMessageToDescendants(WM_PANE_COLORSCHANGED);
        // This walks through all child windows, so the name is checked along with the chart and
        // the quotes.
        for (auto* child = chart.GetWindow(GW_CHILD); child; child = child->GetWindow(GW_HWNDNEXT))
            EXPECT_EQ(child->GetUpdateRect(nullptr), isAsked);
    }
    chart.DestroyWindow();
}
