/*
 * Tests that the market panes open from the toolbar menu and through the wizard, and that a light
 * which the user switched off stays off after a restart. The program is quit in between, and the
 * second run opens the panes from the menu again.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

const auto Menu = Class("CXTPPopupBar");
const auto Lights = Class("CBarPaneWnd"), Leading = Class("CAdvPaneWnd");

}

TEST(MarketPanes, OpenFromTheMenuAndKeepWhatTheUserChose)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("大盤").In(Class("CEazyToolBar")), Command("領先指標").In(Menu) });
    terminal.WaitFor(Text("台股大盤指數").In(Leading));
    terminal.WaitFor(Text("上市內外盤家數比").In(Lights));
    terminal.RightClick(Lights);
    // Choosing a light that is shown takes it away, which is why it was waited for above.
    terminal.Choose({ Command("指示燈").In(Menu), Command("上市內外盤家數比").In(Menu) });
    terminal.WaitUntilGone(Text("上市內外盤家數比").In(Lights));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("大盤").In(Class("CEazyToolBar")), Command("領先指標").In(Menu) });
    // Another light is waited for first, so that the missing one isn't missed merely because the
    // pane is still empty.
    terminal.WaitFor(Text("上市內外盤金額比").In(Lights));
    EXPECT_FALSE(terminal.Shows(Text("上市內外盤家數比").In(Lights)));
}

TEST(MarketPanes, AreMadeByTheWizard)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.BeginPage("領先指標");
    terminal.Click(Control(1179).Reading("開盤至今"));
    terminal.Click(Control(12324));
    terminal.Click(Control(12325));
    terminal.WaitFor(Text("台股大盤指數").In(Leading));
}
