#include "pages/pane/PaneCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

TEST(OldPrices, AreMarkedWhereverTheyStandAlone)
{
    constexpr int ValueEdit = 1122, AddButton = 1101;
    auto delayedIn = [](const Match& place) {
        return TextWith("d").In(place).Where("a delayed price", [](const Seen& seen) {
            return seen.text.ends_with('d') && seen.text.find_first_not_of("0123456789.") == seen.text.size() - 1;
        });
    };
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn("delayed");
    terminal.WaitFor(delayedIn(Class("CTAChartWnd"))); // on its axis
    terminal.SignInToTrading();
    terminal.Choose({ Command("交易帳務"), Command("閃電下單") });
    terminal.WaitFor(delayedIn(Class("CQTQotReportCtrl4")));
    terminal.Press("alt+F4");
    terminal.WaitUntilGone(Class("CQuickTradeDlg"));

    terminal.RightClick(Text("2330.TW").In(Class("CQuoteGrid")));
    terminal.Choose({ Command(CmdSymbolAlert).In(Class("CXTPPopupBar")) });
    terminal.Click(Control(ValueEdit).In(Window("警示")));
    terminal.Type("1");
    terminal.Click(Control(AddButton).In(Window("警示")));
    terminal.Click(Control(IDOK).In(Window("警示")));
    terminal.WaitFor(delayedIn(Window("警示提示")));
    terminal.Click(Control(IDCANCEL).In(Window("警示提示")));

    terminal.Press("ctrl+F1");
    terminal.WaitFor(delayedIn(Class("MiniWindow")));
    terminal.PressAnywhere("ctrl+F1");
    terminal.WaitUntilGone(Class("MiniWindow"));
    EXPECT_EQ(terminal.Quit(), 0);
}
