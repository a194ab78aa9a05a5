/*
 * Checks the addresses web tabs ask for and the lending of one view between two tabs. The fixture
 * registers a reloaded configuration for the length of each test.
 */
#include "pages/XmlConfigMgr.h"
#include "panes/tick/profile/TickHtmlSink.h"
#include "panes/tick/profile/TickHtmlSinkBaseWnd.h"
#include "panes/tick/tests/TickWorld.h"
#include "util/Services.h"

namespace {

struct WebTabs : testing::Test, TickWorld {
    WebTabs()
    {
        configuration.Reload();
        Services().Set(&configuration);
    }
    ~WebTabs() override
    {
        // The child closes while the configuration is still registered, and the service is cleared
        // before the member it points to is destroyed.
        CloseChild();
        Services().Set(static_cast<CXmlConfigMgr*>(nullptr));
    }

    CXmlConfigMgr configuration;
};

}

TEST_F(WebTabs, AskForTheirPageOfTheSymbol)
{
    SetSymbol("2330.TW");
    auto ask = [&](int type) { return MakeTickPageAddress(GetWebPageOfChild(type), Key(), host.settings, type).Std(); };
    EXPECT_NE(ask(ChildMargin).find("symbolid=2330.TW&funcid=0&modeid=4&st=1&sst="), std::string::npos)
        << ask(ChildMargin);
    // No panes are chosen for rotation yet, so the flag is absent; choosing the margin tab below
    // gives it 1 and the net value tab 0.
    EXPECT_EQ(ask(ChildMargin).find("support"), std::string::npos);
    host.settings.SetSelectRotatePaneIDs({ ChildMargin });
    EXPECT_TRUE(ask(ChildMargin).ends_with("&support=1"));
    EXPECT_TRUE(ask(ChildNetValue).ends_with("&support=0"));

    SetSymbol("FITX*1.TF");
    CString contract;
    Key().GetReadID(contract);
    EXPECT_NE(ask(ChildMajorTraders).find("symbolid=" + contract.Std()), std::string::npos) << ask(ChildMajorTraders);
}

TEST_F(WebTabs, LendOneViewToEachOther)
{
    auto& first = ShowChild<CTickHtmlSinkBaseWnd>("2330.TW");
    auto findView = [](CWnd& tab) { return dynamic_cast<CTickHtmlSink*>(tab.GetWindow(GW_CHILD)); };
    auto* view = findView(first);
    ASSERT_TRUE(view);
    view->SetPaneValue("TickSubMode", "2");
    view->SetPaneValue("Other", "3");
    CString kept;
    view->GetPaneValue("TickSubMode", kept);
    EXPECT_EQ(kept, "2");
    EXPECT_EQ(host.settings.GetHtmlSetting(), "2");

    CTickHtmlSinkBaseWnd second;
    second.SetParentPane(&host);
    second.CreateChild(&host, 1);
    // Hiding comes first: the view must be back under the page for the second tab to find it
    // rather than make its own.
    first.ShowChild(false);
    second.ShowChild(true);
    EXPECT_EQ(findView(second), view);
    EXPECT_FALSE(findView(first));
    second.DestroyWindow();
}
