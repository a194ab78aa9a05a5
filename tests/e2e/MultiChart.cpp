#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

constexpr int PaneSettings = 6115, RowsBox = 1123;

const auto Menu = Class("CXTPPopupBar");
const auto Charts = Class("CMultiChartBase");

}

TEST(MultiChart, IsPagedThroughOnTheDeliveredPageAndKeepsItsSettings)
{
    Terminal terminal;
    auto openPage = [&] {
        terminal.Start();
        terminal.SignIn();
        terminal.Choose({ Command("選股").In(Class("CEazyToolBar")), Command("多圖比較").In(Menu) });
    };
    openPage();
    terminal.WaitFor(Text("電子類指數").In(Charts));
    terminal.Click(Charts);
    terminal.Press("Next");
    terminal.WaitUntilGone(Text("電子類指數").In(Charts));
    terminal.Press("Prior");
    terminal.WaitFor(Text("電子類指數").In(Charts));

    auto sheet = Window("多圖比較設定");
    terminal.RightClick(Charts);
    terminal.Click(Command(PaneSettings).In(Menu));
    terminal.Click(Control(RowsBox).In(sheet));
    terminal.Press("ctrl+a");
    terminal.Type("1");
    terminal.Click(Control(IDOK).In(sheet));
    terminal.WaitUntilGone(Text("機械指數").In(Charts));
    EXPECT_EQ(terminal.Quit(), 0);

    openPage();
    terminal.WaitFor(Text("電子類指數").In(Charts));
    EXPECT_FALSE(terminal.Shows(Text("機械指數").In(Charts))) << "one row";
    EXPECT_EQ(terminal.Quit(), 0);
}
