#include "pages/LinkGridViewWnd.h"
#include "pages/pane/tests/PageWorld.h"
#include "pages/XmlConfigMgr.h"

namespace {

struct Navigation : testing::Test, PageWorld {
    Navigation()
    {
        configuration.Reload();
        Services().Set(&configuration);
    }
    // The service entry points at a member, so it is cleared before that member is destroyed.
    ~Navigation() override { Services().Set(static_cast<CXmlConfigMgr*>(nullptr)); }

    CQOLinkGridWnd* Open(const CString& address)
    {
        if (!document.OnOpenDocument(address))
            return nullptr;
        CCreateContext context { .m_pCurrentDoc = &document };
        auto* view = new CqoView;
        view->Create(nullptr, "", WS_CHILD | WS_VISIBLE, CRect(), &frame, AFX_IDW_PANE_FIRST, &context);
        frame.SetActiveView(view);
        frame.RecalcLayout();
        view->OnInitialUpdate();
        app.Pump();
        // Null when the content window's first child is no link grid, which the tests assert
        // against.
        return dynamic_cast<CQOLinkGridWnd*>(document.GetContentWnd()->GetWindow(GW_CHILD));
    }

    CXmlConfigMgr configuration;
};

}

TEST_F(Navigation, TheChosenPageOfAMapOpensForTheCurrentSymbol)
{
    auto* grid = Open("module://5?1104");
    ASSERT_TRUE(grid);
    ASSERT_EQ(grid->GetItems().size(), configuration.GetModuleMapArray(1104).size());
    EXPECT_EQ(document.GetTitle(), "常用頁面");
    // The symbol changes after the grid is built and still ends the opened address, so it is read
    // on Enter.
    frame.currentSymbol = "2330.TW";
    grid->SetHotItem(1);
    grid->HandleKey(VK_RETURN);
    ASSERT_EQ(frame.opened.size(), 1u);
    EXPECT_TRUE(frame.opened[0].Std().starts_with("62:page://"));
    EXPECT_TRUE(frame.opened[0].Std().ends_with("Symbol.qop?2330.TW"));
}

TEST_F(Navigation, AMapWithoutPagesSaysSoAndTakesNoClicks)
{
    auto* grid = Open("module://5?999999");
    ASSERT_TRUE(grid);
    grid->HandleKey(VK_RETURN);
    EXPECT_TRUE(frame.opened.empty());
}
