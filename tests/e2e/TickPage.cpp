#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

const auto Menu = Class("CXTPPopupBar");
const auto FirstWorkspace
    = Text("個股看盤").In(Class("CZoltFlatTabCtrl")).Where("first", [](auto& tab) { return tab.rect.left < 50; });

Match InPage(const std::string& text)
{
    return Text(text).In(Class("CTickPaneWnd"));
}

}

TEST(TickPage, OpensFromAListAndForATypedCodeAndKeepsItsTab)
{
    Terminal terminal;
    auto enter = [&](const std::string& code, const std::string& title) {
        terminal.Type(code);
        terminal.Press("Return");
        terminal.WaitFor(InPage(title));
    };
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("報價").In(Class("CEazyToolBar")), Command("產業一覽").In(Menu) });
    terminal.Click(Text("半導體").In(Class("CLinkViewWnd")));
    terminal.DoubleClick(Text("晶圓代工").In(Class("CQuoteGrid")));
    terminal.WaitFor(InPage("晶圓代工(2330)"));
    terminal.Press("Next");
    terminal.WaitUntilGone(InPage("晶圓代工(2330)"));
    enter("2317", "電子代工(2317)");

    // The page of another workspace, which has changed earlier, is saved after this one.
    terminal.Click(Text("大盤看盤"));
    enter("2317", "電子代工(2317)");
    enter("2330", "晶圓代工(2330)");
    terminal.Click(FirstWorkspace);
    terminal.WaitFor(InPage("電子代工(2317)"));
    terminal.Click(InPage("分價表"));
    terminal.WaitFor(Class("CTickPVHTableWnd"));
    EXPECT_EQ(terminal.Quit(), 0);

    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("看盤").In(Class("CEazyToolBar")), Command("個股看盤").In(Menu) });
    terminal.WaitFor(Class("CTickPVHTableWnd"));

    terminal.DoubleClick(Class("CTickChartWnd"));
    terminal.WaitFor(Class("CInspector"));
    enter("2330", "晶圓代工(2330)");
}

TEST(TickPage, IsMadeByTheWizard)
{
    Terminal terminal;
    terminal.Start();
    terminal.SignIn();
    terminal.BeginPage("商品盤勢");
    terminal.Click(Control(12324));
    terminal.Click(Control(1104));
    terminal.Click(Control(12325));
    terminal.WaitFor(Class("CTickChartWnd"));
}
