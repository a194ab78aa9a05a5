/*
 * Drives a pane manager inside a visible window and checks when the help pane opens, which kinds
 * it offers, how wide its column is and how its menu tree behaves. The fixture creates the window,
 * installs the panes and pumps messages. Each test then gives the pane an address and reads the
 * state back. Where the tree wants to navigate, the window receives WM_FRAME_NAVIGATE and collects
 * the address.
 */
#include "app/frame/help/HelpDialog.h"
#include "app/frame/PaneMgr.h"
#include "platform/testing/app.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "shell/FrameMessages.h"

#include <gtest/gtest.h>

namespace {

struct Site : CWnd {
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // The address arrives as a character pointer in wParam. It is copied into a string at
        // once, so the tests can look at it after the message is over.
        if (message == WM_FRAME_NAVIGATE)
            addresses.emplace_back(reinterpret_cast<const char*>(wParam));
        return CWnd::WindowProc(message, wParam, lParam);
    }
    std::vector<std::string> addresses;
};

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
        // The panes go while the window that they were installed in still exists. The members
        // themselves are destroyed only after this body.
        panes.DestroyAll();
        site.DestroyWindow();
    }
    bool IsOpenFor(const char* address)
    {
        // Pumping lets whatever the update has left in the message queue be handled before the
        // state is read.
        panes.UpdateHelpPane(address);
        app.Pump();
        return panes.IsHelpPaneOpen();
    }

    // The order matters: app is constructed first and destroyed last, so the window and the panes
    // exist only within its life.
    TestApp app;
    Site site;
    CWVPaneManager panes;
};

}

TEST_F(PaneTest, WebPagesSayWhetherTheyWantTheNavigation)
{
    // The mark WVHELP at the end of a web address opens the pane; the same address without it
    // closes the pane again.
    EXPECT_TRUE(IsOpenFor("http://server/page?a=1;WVHELP"));
    EXPECT_EQ(panes.GetHelpDialog().GetCurrentKind(), 4);
    EXPECT_EQ(panes.GetHelpDialog().GetKindList().size(), 2u);
    EXPECT_FALSE(IsOpenFor("http://server/page?a=1"));
}

TEST_F(PaneTest, PagesKeepWhatTheUserChose)
{
    EXPECT_FALSE(IsOpenFor("page://a.qop"));
    // The page a.qop doesn't open the pane by itself. After these calls the web address without
    // its mark still closes it, but the next page opens it, with the kind 2 that was set here. So
    // a web page in between doesn't wipe out the choice.
    panes.ShowHelpPane(false);
    panes.SetHelpPaneVisible(true);
    panes.SetPageMemory(2);
    EXPECT_FALSE(IsOpenFor("http://server/page"));
    EXPECT_TRUE(IsOpenFor("page://b.qop"));
    EXPECT_EQ(panes.GetHelpDialog().GetCurrentKind(), 2);
    EXPECT_EQ(panes.GetHelpDialog().GetKindList().size(), 4u);
}

TEST_F(PaneTest, TheColumnShrinksAndComesBack)
{
    enum { Collapse, Expand };
    panes.UpdateHelpPane("page://a.qop");
    panes.ShowHelpPane(false);
    app.Pump();
    auto width = [this] { return CXTPWindowRect(panes.FindPane(CWVPaneManager::HelpPane)->GetContainer()).Width(); };
    // Expand is given 0 below, so the old width must come from what the manager remembers and not
    // from the argument. It is compared with a measured width, since the layout decides how wide
    // the column starts.
    int before = width();
    panes.ResizeHelpPaneColumn(CWVPaneManager::HelpPane, Collapse, 30);
    app.Pump();
    EXPECT_EQ(width(), 30);
    panes.ResizeHelpPaneColumn(CWVPaneManager::HelpPane, Expand, 0);
    app.Pump();
    EXPECT_EQ(width(), before);
}

TEST_F(PaneTest, FoldedItIsNoMoreThanItsArrow)
{
    panes.UpdateHelpPane("page://a.qop");
    panes.ShowHelpPane(false);
    app.Pump();
    // This is what a click on the button sends, without need of a mouse position.
    panes.GetHelpDialog().SendMessage(WM_COMMAND, CWVHelpDialog::CollapseButton);
    app.Pump();
    auto* column = panes.FindPane(CWVPaneManager::HelpPane)->GetContainer();
    EXPECT_EQ(CXTPWindowRect(column).Width(), CWVHelpDialog::CollapsedWidth);
    EXPECT_FALSE(column->IsTitleVisible());
}

TEST_F(PaneTest, ADoubleClickOpensAFolder)
{
    IsOpenFor("http://s/1;WVHELP");
    panes.LocateInHelpPane(
        IHelpPanes::MenuXml, R"(<Menu><PopupMenu Text="A"><MenuItem Text="one" Url="http://s/1"/></PopupMenu></Menu>)");
    auto& tree = *static_cast<CTreeCtrl*>(panes.GetHelpDialog().GetDlgItem(CWVHelpTreeCtrl::ControlId));
    CRect folder;
    tree.GetItemRect(tree.GetRootItem(), &folder, TRUE);
    // Windows reports a double click as down, up, double click, up. All four are sent because the
    // end state counts: a folder that opened and closed again on the way would fail.
    for (UINT click : { WM_LBUTTONDOWN, WM_LBUTTONUP, WM_LBUTTONDBLCLK, WM_LBUTTONUP })
        tree.SendMessage(click, 0, MAKELPARAM(folder.CenterPoint().x, folder.CenterPoint().y));
    EXPECT_TRUE(tree.GetItemState(tree.GetRootItem(), TVIS_EXPANDED) & TVIS_EXPANDED);
}

TEST_F(PaneTest, TheMenuOfAPageMarksItsEntryAndLeadsToTheOthers)
{
    // Beside good entries the menu holds a code that is no number, an entry without an address and
    // a folder without a text. Four entries reach the tree.
    constexpr auto Menu = R"(<Menu><PopupMenu Text="A"><MenuItem Text="one" Url="http://s/1" Code="1"/>
        <MenuItem Text="odd" Url="http://s/x" Code="12a"/><MenuItem Text="no address" Code="3"/></PopupMenu>
        <PopupMenu><MenuItem Text="lost" Url="u"/></PopupMenu><MenuItem Text="two" Url="http://s/2" Code="0012"/></Menu>)";
    IsOpenFor("page://a.qop");
    EXPECT_FALSE(panes.LocateInHelpPane(IHelpPanes::MenuXml, Menu));
    IsOpenFor("http://s/1");
    EXPECT_TRUE(panes.LocateInHelpPane(IHelpPanes::MenuXml, Menu));
    EXPECT_TRUE(panes.LocateInHelpPane(IHelpPanes::MenuCode, "1"));
    EXPECT_TRUE(panes.IsHelpPaneOpen());

    auto& tree = *static_cast<CTreeCtrl*>(panes.GetHelpDialog().GetDlgItem(CWVHelpTreeCtrl::ControlId));
    EXPECT_EQ(tree.GetCount(), 4u);
    EXPECT_EQ(tree.GetItemText(tree.GetSelectedItem()), "one");
    // The first step down from "one" yields no address, the second yields that of "two". Selecting
    // by keyboard navigates, but only where there is somewhere to go.
    tree.SendMessage(WM_KEYDOWN, VK_DOWN);
    EXPECT_TRUE(site.addresses.empty());
    tree.SendMessage(WM_KEYDOWN, VK_DOWN);
    EXPECT_EQ(site.addresses, std::vector<std::string> { "http://s/2" });

    // A menu that can't be parsed is refused and closes the pane that was open until now.
    EXPECT_FALSE(panes.LocateInHelpPane(IHelpPanes::MenuXml, "<Menu><broken"));
    EXPECT_FALSE(panes.IsHelpPaneOpen());
}
