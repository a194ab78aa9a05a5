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
    terminal.SavePicture("/tmp/site/1.png");
    terminal.Press("Down Right");
    terminal.Click(TextWith("(2317.TW)").In(Tree));
    terminal.SavePicture("/tmp/site/2.png");

    terminal.Choose({ Command("資訊").In(Bar), Command("操作說明").In(Menu) });
    terminal.Click(Text("易點靈側欄").In(Tree));
    terminal.WaitFor(Class("CChildFrame").Reading("易點靈側欄"));
    terminal.SavePicture("/tmp/site/3.png");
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
    terminal.WaitFor(TextWith("找不到"));
    terminal.SavePicture("/tmp/site/5.png");
    terminal.Click(Text("自訂條件"));
    terminal.WaitUntilGone(TextWith("找不到"));
    terminal.Click(Text("030001.TW").In(Class("CQuoteGrid")));
    terminal.SavePicture("/tmp/site/4.png");
    terminal.Click(Control(FoldButton));
    terminal.WaitUntilGone(Text("市場統計"));
    terminal.SavePicture("/tmp/site/6.png");
    terminal.Choose({ Command("個股").In(Bar), Command("基本分析").In(Menu) });
    terminal.WaitFor(Class("CBaseAttrViewWnd"));
    terminal.SavePicture("/tmp/site/7.png");
    EXPECT_EQ(terminal.Quit(), 0);
}

}
