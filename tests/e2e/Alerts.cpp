#include "pages/pane/PaneCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

const auto Menu = Class("CXTPPopupBar"), Quotes = Class("CQuoteGrid"), Alerts = Class("CAlertGrid"),
           Inspector = Class("CAlertInspector");

}

TEST(Alerts, ShowBesideTheSymbolInTheInspectorAndInTheMonitor)
{
    constexpr int ValueEdit = 1122, AddButton = 1101;
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.RightClick(Text("2330.TW").In(Quotes));
    terminal.Choose({ Command(CmdSymbolAlert).In(Menu) });
    terminal.Click(Control(ValueEdit).In(Window("警示")));
    terminal.Type("1");
    terminal.Click(Control(AddButton).In(Window("警示")));
    terminal.Click(Control(IDOK).In(Window("警示")));

    // The mark stands at the end of the name.
    std::optional<CPoint> mark;
    terminal.WaitUntil("a mark beside the symbol", [&] {
        constexpr int Nearest = 144, Farthest = 180, Step = 4; // less than a mark is wide
        auto code = terminal.WaitFor(Text("2330.TW").In(Quotes)).rect;
        for (int x = Nearest; !mark && x < Farthest; x += Step) {
            CPoint point(code.left + x, code.CenterPoint().y);
            if (terminal.ColorAt(point) != terminal.ColorAt(point - CSize(0, code.Height() / 2)))
                mark = point;
        }
        return mark.has_value();
    });
    terminal.ClickAt(*mark);
    terminal.WaitFor(TextWith("≥ 1").In(Inspector));

    terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("即時監控").In(Menu) });
    terminal.WaitUntilGone(Inspector);
    terminal.WaitFor(TextWith("≥ 1").In(Alerts));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("即時監控").In(Menu) });
    terminal.WaitFor(TextWith("≥ 1").In(Alerts));
}
