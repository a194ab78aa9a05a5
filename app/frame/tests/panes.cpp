#include "app/frame/PaneMgr.h"
#include "platform/testing/app.h"
#include "platform/toolkit/core/DrawHelpers.h"

#include <gtest/gtest.h>

namespace {

// Stands for the dialog that the web part of the program brings.
class CWVHelpDialog : public CWnd, public IWVHelpDialog {
public:
    DECLARE_DYNCREATE(CWVHelpDialog)

    BOOL CreateIn(CWnd* frame, CWVPaneManager*) override
    {
        last = this;
        return Create(nullptr, "", WS_CHILD, CRect(), frame, 1);
    }
    CWnd* GetWnd() override { return this; }
    int GetPage() const override { return page; }
    void SelectPage(int kind) override { page = kind; }
    void SetPages(const std::vector<int>& kinds) override { pageCount = static_cast<int>(kinds.size()); }
    void SetDisplayFlag(int) override { }
    bool LocateItem(int, const CString& text) override { return text == "2330"; }
    void RefreshPages() override { }
    void ApplyFonts() override { }

    int page = 0;
    int pageCount = 0;
    static CWVHelpDialog* last;
};
CWVHelpDialog* CWVHelpDialog::last = nullptr;
IMPLEMENT_DYNCREATE(CWVHelpDialog, CWnd)

class PaneTest : public testing::Test {
protected:
    PaneTest()
    {
        site.CreateEx(0, AfxRegisterWndClass(0), "Panes", WS_OVERLAPPEDWINDOW, 0, 0, 800, 600, nullptr, nullptr);
        site.ShowWindow(SW_SHOW);
        panes.InstallPanes(&site, 0);
        app.Pump();
    }
    ~PaneTest() override
    {
        panes.DestroyAll();
        site.DestroyWindow();
    }
    bool IsOpenFor(const char* address)
    {
        panes.UpdateHelpPane(address);
        app.Pump();
        return panes.IsHelpPaneOpen();
    }

    TestApp app;
    CWnd site;
    CWVPaneManager panes;
};

}

TEST_F(PaneTest, WebPagesSayWhetherTheyWantTheNavigation)
{
    EXPECT_TRUE(IsOpenFor("http://server/page?a=1;WVHELP"));
    EXPECT_EQ(CWVHelpDialog::last->page, 4);
    EXPECT_EQ(CWVHelpDialog::last->pageCount, 2);
    EXPECT_FALSE(IsOpenFor("http://server/page?a=1"));
}

TEST_F(PaneTest, PagesKeepWhatTheUserChose)
{
    EXPECT_FALSE(IsOpenFor("page://a.qop"));
    panes.ShowHelpPane(false);
    panes.SetHelpPaneVisible(true);
    panes.SetPageMemory(2);
    EXPECT_FALSE(IsOpenFor("http://server/page"));
    EXPECT_TRUE(IsOpenFor("page://b.qop"));
    EXPECT_EQ(CWVHelpDialog::last->page, 2);
    EXPECT_EQ(CWVHelpDialog::last->pageCount, 4);
}

TEST_F(PaneTest, TheColumnShrinksAndComesBack)
{
    enum { Collapse, Expand };
    panes.UpdateHelpPane("page://a.qop");
    panes.ShowHelpPane(false);
    app.Pump();
    auto width = [this] { return CXTPWindowRect(panes.FindPane(CWVPaneManager::HelpPane)->GetContainer()).Width(); };
    int before = width();
    panes.ResizeHelpPaneColumn(CWVPaneManager::HelpPane, Collapse, 30);
    app.Pump();
    EXPECT_EQ(width(), 30);
    panes.ResizeHelpPaneColumn(CWVPaneManager::HelpPane, Expand, 0);
    app.Pump();
    EXPECT_EQ(width(), before);
}
