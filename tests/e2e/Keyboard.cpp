#include "pages/pane/PaneCommands.h"
#include "services/ManagerCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

const auto Menu = Class("CXTPPopupBar"), Bar = Class("CEazyToolBar"), Quotes = Class("CQuoteGrid"),
           SymbolBox = Class("CFAPSymbolComboBoxEditCtrl"), AlertHistory = Window("警示提示");

// One that the market meets at once.
void SetAlert(Terminal& terminal)
{
    constexpr int ValueEdit = 1122, AddButton = 1101;
    const auto Dialog = Window("警示");
    terminal.RightClick(Text("2330.TW").In(Quotes));
    terminal.Choose({ Command(CmdSymbolAlert).In(Menu) });
    terminal.Click(Control(ValueEdit).In(Dialog));
    terminal.Type("1");
    terminal.Click(Control(AddButton).In(Dialog));
    terminal.Click(Control(IDOK).In(Dialog));
}

}

TEST(Keyboard, StaysWithTheUserWhenAnAlertComes)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Quotes));
    terminal.SendTrayCommand(manager_command::AlertHistory);
    terminal.WaitFor(AlertHistory);
    terminal.Press("Escape");
    terminal.WaitUntilGone(AlertHistory);

    SetAlert(terminal);
    terminal.WaitFor(AlertHistory);
    terminal.KeepPicture("alert");
    EXPECT_FALSE(terminal.Shows(AlertHistory.Where("active", &Seen::isActive)));
    terminal.Type("23");
    terminal.WaitFor(SymbolBox.Reading("23").Focused());
}

TEST(Keyboard, ComesBackToThePageAfterAnUnknownCode)
{
    const auto search = Window("商品查詢");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.WaitFor(Text("2330.TW").In(Quotes));
    terminal.Type("qqqq");
    terminal.Press("Return");
    terminal.WaitFor(search);
    terminal.Press("Escape");
    terminal.WaitUntilGone(search);
    terminal.WaitFor(SymbolBox.Focused());
    terminal.Press("Escape");
    terminal.WaitUntilGone(SymbolBox.Focused());
    terminal.Type("23");
    terminal.WaitFor(SymbolBox.Reading("23").Focused());
}

TEST(Keyboard, WritesIntoTheFilterOfTheAlerts)
{
    constexpr int FilterEdit = 8470;
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("選股").In(Bar), Command("即時監控").In(Menu) });
    terminal.Click(Control(FilterEdit));
    terminal.Type("2330");
    terminal.WaitFor(Control(FilterEdit).Reading("2330"));
    terminal.KeepPicture("filter");
}

TEST(Keyboard, EscapeClosesANewsTextAndNotThePageBehindIt)
{
    constexpr int CloseButton = 9596;
    const auto headline = Text("早盤焦點：電子權值股表現活絡");
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("資訊").In(Bar), Command("即時新聞").In(Menu) });
    terminal.Click(headline);
    terminal.WaitFor(Control(CloseButton));
    terminal.Press("Escape");
    terminal.WaitUntilGone(Control(CloseButton));
    EXPECT_TRUE(terminal.Shows(headline));
}
