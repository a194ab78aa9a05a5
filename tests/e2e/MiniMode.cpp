#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

const auto Mini = Class("MiniWindow");
const auto Chart = Class("CMiniWVChartDlg");
const auto Pane = Class("CQuotePaneWnd");

}

TEST(MiniMode, TakesThePlaceOfTheProgramAndGivesItBack)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Pane));
    terminal.Press("ctrl+F1");
    terminal.WaitUntilGone(Pane);
    CPoint row;
    terminal.WaitUntil("the mini window in its corner", [&] {
        row = terminal.WaitFor(Text("晶圓代工").In(Mini)).rect.CenterPoint();
        return row.x > 900 && row.y > 500;
    });
    // Its menu closes with Escape and with a click beside it.
    const auto menu = Class("CXTPPopupBar");
    terminal.ClickAt(row, Terminal::RightButton);
    terminal.WaitFor(menu);
    terminal.Press("Escape");
    terminal.WaitUntilGone(menu);
    terminal.ClickAt(row, Terminal::RightButton);
    terminal.WaitFor(menu);
    terminal.ClickAt({ 100, 100 });
    terminal.WaitUntilGone(menu);

    terminal.ClickAt(row);
    terminal.WaitFor(Class("CMiniWVTickChartWnd").In(Chart));
    terminal.KeepPicture("mini");

    // Hidden, only its own key brings back what was there before.
    terminal.PressAnywhere("ctrl+F2");
    terminal.WaitUntilGone(Mini);
    EXPECT_FALSE(terminal.Shows(Chart));
    terminal.PressAnywhere("ctrl+F1");
    terminal.PressAnywhere("ctrl+F2");
    terminal.WaitFor(Text("晶圓代工").In(Mini));
    EXPECT_FALSE(terminal.Shows(Pane));

    terminal.PressAnywhere("ctrl+F1");
    terminal.WaitFor(Text("2330.TW").In(Pane));
    terminal.WaitUntilGone(Mini);
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(MiniMode, HidesNothingThatTheUserCannotBringBack)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Pane));
    terminal.Press("ctrl+F2");
    terminal.WaitUntilGone(Pane);
    EXPECT_EQ(terminal.RunSecond({ "unknown" }), 0);
    terminal.WaitFor(Text("2330.TW").In(Pane));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.SetEnvironment("WAYLAND_DISPLAY", "wayland-0"); // where its key wouldn't arrive
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command(MenuButton), Command("檢視") });
    EXPECT_FALSE(terminal.WaitFor(Command("完全隱藏模式")).isEnabled);
}
