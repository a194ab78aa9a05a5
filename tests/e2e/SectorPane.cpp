/*
 * Drives the running terminal through its table of sectors and reads the result off the screen.
 * The first test picks an industry, sees the tick pane follow it, then restarts to find both the
 * industry and the row order again; the second builds the same kind of page with the wizard.
 */
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

const auto Menu = Class("CXTPPopupBar");

Match InTable(const std::string& text)
{
    return Text(text).In(Class("CSectorGrid"));
}

}

TEST(SectorPane, LeadsFromTheMoneyFlowToAnIndustryAndComesBackToItSorted)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("資金流向").In(Menu) });
    terminal.Click(InTable("光電"));
    terminal.WaitFor(TextWith("光電指數").In(Class("CTickPaneWnd")));
    terminal.Click(Text("成交比重圖").In(Class("CSectorTab")));
    terminal.Click(InTable("指數"));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(TextWith("光電指數").In(Class("CTickPaneWnd")));
    // Nothing in the table is clicked in this run, so the order must come with the restored page.
    // A smaller top is higher on the screen.
    EXPECT_LT(terminal.WaitFor(InTable("金融控股")).rect.top, terminal.WaitFor(InTable("半導體")).rect.top);
}

TEST(SectorPane, IsMadeByTheWizard)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.BeginPage("資金流向");
    terminal.WaitFor(Control(1276));
    terminal.Click(Control(1276));
    terminal.Press("End Return");
    terminal.Click(Control(12324));
    terminal.WaitFor(Control(1199));
    terminal.Click(Control(12324));
    terminal.WaitFor(Control(1277));
    terminal.Click(Control(12325));
    terminal.WaitFor(InTable("指數名稱"));
}
