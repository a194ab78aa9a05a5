/*
 * Two tests follow the panels beside the main page: the symbol tree, whose content is exchanged
 * for the manual's contents while a manual page is open, and the warrant search, which fills a
 * quote list. Both move by menus, tabs and clicks and wait for the neighbouring window to react
 * before the next step.
 */
#include "shell/DocumentCommands.h"
#include "shell/FrameCommands.h"
#include "tests/e2e/harness/Terminal.h"

#include <gtest/gtest.h>

namespace {

constexpr int FoldButton = 25222;
const Match Menu = Class("CXTPPopupBar"), Bar = Class("CEazyToolBar"), Tree = Control(1315);

TEST(SidePanel, ChoosesASymbolAndLeadsThroughTheManual)
{
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command(MenuButton), Command("檢視").In(Menu), Command("易點靈").In(Menu) });
    terminal.Click(Text("我的商品組合").In(Tree));
    // Down moves from the clicked entry to the next one and Right unfolds it, which brings the
    // symbol into view.
    terminal.Press("Down Right");
    terminal.Click(TextWith("(2317.TW)").In(Tree));

    terminal.Choose({ Command("資訊").In(Bar), Command("操作說明").In(Menu) });
    terminal.Click(Text("易點靈側欄").In(Tree));
    terminal.WaitFor(Class("CChildFrame").Reading("易點靈側欄"));

    // Its menu comes back with the page.
    terminal.Click(Text("大盤看盤").In(Class("CQOStatusBar")));
    terminal.WaitUntilGone(Text("易點靈側欄").In(Tree));
    terminal.Click(Text("易點靈側欄").In(Class("CQOStatusBar")));
    terminal.WaitFor(Text("易點靈側欄").In(Tree));
    terminal.Click(Command(document_command::GoBack));
    terminal.WaitFor(Class("CChildFrame").Reading("認識本程式"));
    // The first step back stays inside the manual, so its contents remain in the tree. This second
    // one leaves the manual, and the contents must go; GoForward brings them back.
    terminal.Click(Command(document_command::GoBack));
    terminal.WaitUntilGone(Text("易點靈側欄").In(Tree));
    terminal.Click(Command(document_command::GoForward));
    terminal.WaitFor(Text("易點靈側欄").In(Tree));
    EXPECT_EQ(terminal.Quit(), 0);
}

TEST(WarrantSearch, FillsTheListBesideIt)
{
    Terminal terminal;
    terminal.StartBroker();
    terminal.Start();
    terminal.SignIn();
    terminal.Choose({ Command("權證").In(Bar), Command("權證搜尋").In(Menu) });
    terminal.Click(Text("我的權證"));
    // The search for the user's own warrants finds none. The message has to show first, or its
    // disappearance after the next click would prove nothing.
    terminal.WaitFor(TextWith("找不到"));
    terminal.Click(Text("自訂條件"));
    terminal.WaitUntilGone(TextWith("找不到"));
    terminal.Click(Text("030001.TW").In(Class("CQuoteGrid")));
    terminal.Click(Control(FoldButton));
    terminal.WaitUntilGone(Text("市場統計"));
    terminal.Choose({ Command("個股").In(Bar), Command("基本分析").In(Menu) });
    terminal.WaitFor(Class("CBaseAttrViewWnd"));
    terminal.Type("2330");
    terminal.Press("Return");
    terminal.WaitFor(Text("晶圓代工(2330)").In(Class("CBaseAttrViewWnd")));
    EXPECT_EQ(terminal.Quit(), 0);
}

}
