/*
 * Exercises docked and floating panes around a site window, from the sharing of an extent to drags
 * and the end of the site. PaneSite plays the program: it answers the manager's messages,
 * attaching a content window when a pane shows, and logging or refusing what the user does.
 * DockingTest holds that site and turns panes into coordinates to compare or click. The tests
 * install a manager, create panes, act by calls or by the mouse, then check places, log and
 * visibility. The managers are locals of the tests, so they go before the site object.
 */
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/docking/PaneManager.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/toolkit/tests/site.h"

TEST(ShareExtent, GivesTheRestToOneOrSharesInProportion)
{
    using Parts = std::vector<XTPPaneExtent>;
    using Sizes = std::vector<int>;
    // A part gives the wanted extent, the least, the most, and whether it takes the rest. In the
    // first case the middle part gets 1000 - 200 - 100 = 700. In the third none takes the rest, so
    // 800 is split 100 to 300, into 200 and 600. When both parts stop at 50 and 300 must be
    // filled, the last goes beyond its limit, to 250.
    struct {
        Parts parts;
        int total;
        Sizes sizes;
    } cases[] = {
        { { { 200, 20, 900 }, { 0, 0, 900, true }, { 100, 20, 900 } }, 1000, { 200, 700, 100 } },
        { { { 200, 20, 900 }, { 0, 50, 900, true } }, 100, { 50, 50 } }, // what is wanted gives way
        { { { 100, 20, 900 }, { 300, 20, 900 } }, 800, { 200, 600 } },
        { { { 100, 20, 900 }, { 300, 20, 400 } }, 800, { 400, 400 } }, // a limit leaves the rest to the other
        { { { 100, 80, 80 }, { 300, 20, 900 } }, 200, { 80, 120 } },
        { { { 100, 80, 900 }, { 100, 80, 900 } }, 100, { 80, 20 } }, // too little for both: the last is cut off
        { { { 100, 20, 50 }, { 100, 20, 50 } }, 300, { 50, 250 } },
        { { { 100, 20, 900, true } }, 0, { 0 } },
    };
    for (auto& c : cases)
        EXPECT_EQ(ShareExtent(c.parts, c.total), c.sizes) << c.total;
}

namespace {

// A site without bars that attaches windows when their panes show, and may refuse what the user does.
class PaneSite : public CWnd {
public:
    PaneSite()
    {
        CreateEx(
            0, AfxRegisterWndClass(0), "Panes", WS_OVERLAPPEDWINDOW | WS_VISIBLE, 100, 100, 800, 600, nullptr, nullptr);
        // Measured once. A later MoveWindow doesn't update it, so after resizing the site a test
        // has to measure anew.
        GetClientRect(client);
    }
    // The window goes while the object is still a PaneSite, so WM_DESTROY reaches the WindowProc
    // below with its members alive. A test that has destroyed the window itself leaves m_hWnd
    // null, and onDestroy, which may refer to that test's locals, isn't called again.
    ~PaneSite() override
    {
        if (m_hWnd)
            DestroyWindow();
    }

    // Empties the log as it reads it, so a check sees only the actions since the last one.
    CString Take() { return std::exchange(log, CString()); }

    CRect client;
    CString log;
    bool refuses = false;
    // Indexed by pane ID without a check, so the IDs in these tests must lie between 0 and 7.
    CWnd contents[8];
    std::function<void()> onDestroy;

protected:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // Called before the default handling, at a time when the manager must still have its
        // panes.
        if (message == WM_DESTROY && onDestroy)
            onDestroy();
        if (message != WM_XTP_DOCKINGPANE)
            return CWnd::WindowProc(message, wParam, lParam);
        // Here lParam is the pane that needs its content; with the other codes it is an action.
        // The content window is created at the first request and attached again at later ones, so
        // a pane that was hidden gets the same window back.
        if (wParam == 1) {
            auto* pane = reinterpret_cast<CXTPDockingPane*>(lParam);
            auto& content = contents[pane->GetID()];
            if (!content.m_hWnd)
                content.Create(AfxRegisterWndClass(0), "", WS_CHILD, CRect(), this, 0);
            pane->Attach(&content);
        } else {
            auto* action = reinterpret_cast<XTPDOCKINGPANEACTION*>(lParam);
            // Logged as action and pane ID, so "2:1 " is action 2 on pane 1. Refused actions are
            // logged too.
            log += CString(FormatText("%d:%d ", action->action, action->pane->GetID()));
            action->isCancelled = refuses;
        }
        return 1;
    }
};

class DockingTest : public testing::Test {
protected:
    CRect PlaceOf(CWnd* window)
    {
        CRect place = CXTPWindowRect(window);
        site.ScreenToClient(place);
        return place;
    }
    CRect PlaceOf(CXTPDockingPane* pane) { return PlaceOf(pane->GetContainer()); }
    // In the container's client coordinates, as the mouse helpers expect. A missing button gives
    // (-1, -1), while one that is listed with an empty rectangle gives (0, 0).
    CPoint ButtonOf(CXTPDockingPane* pane, UINT id)
    {
        for (auto& button : pane->GetContainer()->GetCaptionButtons()) {
            if (button->GetID() == id)
                return button->GetRect().CenterPoint();
        }
        return { -1, -1 };
    }

    // Members are built in this order and destroyed in reverse: the user needs the app, and the
    // site's window goes before both.
    TestApp app;
    TestUser user { app };
    PaneSite site;
};

}

TEST_F(DockingTest, DocksOnFourSidesAroundTheClient)
{
    CXTPDockingPaneManager panes;
    ASSERT_TRUE(panes.InstallDockingPanes(&site));
    auto* left = panes.CreatePane(1, CRect(0, 0, 200, 0), xtpPaneDockLeft);
    auto* bottom = panes.CreatePane(2, CRect(0, 0, 0, 100), xtpPaneDockBottom);
    auto* right = panes.CreatePane(3, CRect(0, 0, 150, 0), xtpPaneDockRight, panes.GetClientPane());
    // A splitter takes 4 pixels beside a pane. The bottom pane is docked after the left one and
    // spans the whole width, so the left one ends at height - 100 - 4. The client begins at 200 +
    // 4 and ends at width - 150 - 4.
    int width = site.client.Width(), height = site.client.Height();
    EXPECT_EQ(PlaceOf(bottom), CRect(0, height - 100, width, height));
    EXPECT_EQ(PlaceOf(left), CRect(0, 0, 200, height - 104));
    EXPECT_EQ(PlaceOf(right), CRect(width - 150, 0, width, height - 104));
    EXPECT_EQ(panes.GetClientRect(), CRect(204, 0, width - 154, height - 104));
    EXPECT_EQ(left->GetChild(), &site.contents[1]);
    EXPECT_EQ(site.Take(), ""); // the program is never asked

    left->Hide();
    EXPECT_TRUE(left->IsHidden() && !site.contents[1].IsWindowVisible());
    // The content returns to the site when its pane hides, so it doesn't depend on a container
    // that may vanish.
    EXPECT_EQ(site.contents[1].GetParent(), &site);
    EXPECT_EQ(panes.GetClientRect().left, 0);
    panes.DockPane(left, xtpPaneDockTop);
    EXPECT_EQ(PlaceOf(left).Width(), width);
    panes.DockPane(left, xtpPaneDockLeft); // as wide as before
    EXPECT_EQ(PlaceOf(left).Width(), 200);

    // Two in one place: a click on its tab brings the other to the front.
    panes.AttachPane(right, left);
    // The pane that is attached comes to the front, but its tab stands second: item 0 still
    // belongs to the left pane.
    EXPECT_TRUE(right->IsSelected() && !site.contents[1].IsWindowVisible());
    auto* container = left->GetContainer();
    user.Click(*container, container->GetItem(0)->GetRect().CenterPoint());
    EXPECT_TRUE(left->IsSelected() && site.contents[1].IsWindowVisible() && !site.contents[3].IsWindowVisible());

    site.MoveWindow(100, 100, 900, 700);
    // Docked panes keep their extent when the site grows, and the client takes the difference.
    EXPECT_EQ(PlaceOf(left).Width(), 200);
    panes.DestroyAll();
    // The content windows belong to the program and outlive the panes.
    EXPECT_TRUE(site.contents[1].m_hWnd);
    EXPECT_EQ(panes.GetClientRect().Width(), panes.GetLayoutRect().Width());
}

TEST_F(DockingTest, NoticesSpareAPaneWithItsCaption)
{
    CXTPDockingPaneManager panes;
    panes.InstallDockingPanes(&site);
    auto* pane = panes.CreatePane(1, CRect(0, 0, 0, 100), xtpPaneDockBottom);
    site.contents[1].ModifyStyleEx(0, WS_EX_KEEPSCLEAR);
    // The style is set on the content alone, yet the whole container is kept clear, caption
    // included.
    EXPECT_EQ(ListKeptClear(), std::vector<CRect> { CXTPWindowRect(pane->GetContainer()) });
}

TEST_F(DockingTest, AsksBeforeTheUserCloses)
{
    CXTPDockingPaneManager panes;
    panes.InstallDockingPanes(&site);
    auto* pane = panes.CreatePane(1, CRect(0, 0, 200, 0), xtpPaneDockLeft);
    app.Pump();
    site.refuses = true;
    user.Click(*pane->GetContainer(), ButtonOf(pane, XTP_IDS_DOCKINGPANE_CLOSE));
    // A refused close stops at the question, action 2. Action 3 follows only when the pane has
    // really closed, as further down. In the same way a refused drag logs 4 without 5.
    EXPECT_EQ(site.Take(), "2:1 ");
    EXPECT_FALSE(pane->IsClosed());
    user.Drag(*pane->GetContainer(), { 40, 8 }, { 400, 300 });
    EXPECT_EQ(site.Take(), "4:1 ");
    EXPECT_FALSE(pane->IsFloating());

    site.refuses = false;
    user.Click(*pane->GetContainer(), ButtonOf(pane, XTP_IDS_DOCKINGPANE_CLOSE));
    EXPECT_EQ(site.Take(), "2:1 3:1 ");
    EXPECT_TRUE(pane->IsClosed());
    panes.ShowPane(pane);
    EXPECT_EQ(PlaceOf(pane).Width(), 200);

    pane->SetOptions(xtpPaneNoCloseable);
    // The button stays in the list with an empty rectangle, hence (0, 0) and not the (-1, -1) of a
    // missing one.
    EXPECT_EQ(ButtonOf(pane, XTP_IDS_DOCKINGPANE_CLOSE), CPoint());
    pane->SetOptions(15);
    EXPECT_TRUE(pane->GetContainer()->GetCaptionRect().IsRectEmpty());
    // Without a caption the content fills the whole container.
    EXPECT_EQ(PlaceOf(&site.contents[1]), PlaceOf(pane));
}

TEST_F(DockingTest, SplittersRespectLimits)
{
    CXTPDockingPaneManager panes;
    panes.InstallDockingPanes(&site);
    auto* left = panes.CreatePane(1, CRect(0, 0, 200, 0), xtpPaneDockLeft);
    auto* bottom = panes.CreatePane(2, CRect(0, 0, 0, 100), xtpPaneDockBottom);
    left->SetMaxTrackSize({ 250, 32000 });
    bottom->SetMinTrackSize({ 10, 60 });
    bottom->SetMaxTrackSize({ 32000, 60 });
    int height = PlaceOf(bottom).Height();
    app.Pump();
    // The splitter lies from 200 to 204, so it is grabbed one pixel inside and moved by 30, which
    // makes the pane 230 wide. The next drag would make it 230 + 169 = 399, but the limit holds it
    // at 250.
    user.Drag(site, { 201, 50 }, { 231, 50 });
    EXPECT_EQ(PlaceOf(left).Width(), 230);
    EXPECT_EQ(site.Take(), "14:1 ");
    user.Drag(site, { 231, 50 }, { 400, 50 });
    EXPECT_EQ(PlaceOf(left).Width(), 250);
    // An order bar has one height.
    int top = PlaceOf(bottom).top;
    user.Drag(site, { 50, top - 2 }, { 50, top - 80 });
    EXPECT_EQ(PlaceOf(bottom).Height(), height);

    panes.m_usesSplitterTracker = TRUE;
    user.Press(site, { 251, 50 });
    user.Move(site, { 191, 50 });
    EXPECT_EQ(PlaceOf(left).Width(), 250); // not before it is let go
    // The release applies the whole way at once: 250 + (191 - 251) = 190.
    user.Release(site, { 191, 50 });
    EXPECT_EQ(PlaceOf(left).Width(), 190);
}

TEST_F(DockingTest, FloatsAndDocksByDragging)
{
    struct TopAndBottomOnly : CXTPDockingPaneContext {
        BOOL AcceptsTarget(const XTPDOCKTARGET& target) override
        {
            return target.direction == xtpPaneDockTop || target.direction == xtpPaneDockBottom;
        }
    };
    CXTPDockingPaneManager panes;
    panes.InstallDockingPanes(&site);
    panes.SetDockingContext(new TopAndBottomOnly);
    auto* pane = panes.CreatePane(1, CRect(0, 0, 0, 100), xtpPaneDockBottom);
    app.Pump();
    // Takes its target in the site's client coordinates and converts it to the container's, in
    // which the drag is given. The container is looked up at each call, since floating and docking
    // put the pane into another one.
    auto drag = [&](CPoint to) {
        auto* container = pane->GetContainer();
        CPoint target = to;
        site.ClientToScreen(&target);
        container->ScreenToClient(&target);
        user.Drag(*container, { 60, 8 }, target);
    };
    drag({ 300, 100 });
    ASSERT_TRUE(pane->IsFloating());
    EXPECT_EQ(site.Take(), "4:1 5:1 ");
    EXPECT_EQ(panes.GetClientRect().Height(), site.client.Height());
    EXPECT_TRUE(site.contents[1].IsWindowVisible());
    drag({ 3, 300 }); // the left edge is refused
    EXPECT_TRUE(pane->IsFloating());
    drag({ 300, 3 });
    ASSERT_FALSE(pane->IsFloating());
    EXPECT_EQ(pane->GetDirection(), xtpPaneDockTop);
    EXPECT_EQ(PlaceOf(pane).top, 0);

    panes.FloatPane(pane, CRect(200, 200, 500, 400));
    auto* floating = pane->GetContainer()->GetTopLevelParent();
    EXPECT_EQ(CXTPWindowRect(floating).Size(), CSize(300, 200));
    floating->SetFocus(); // as when the user comes back to it by a key
    // The floating frame passes the focus on to the content of its pane.
    EXPECT_EQ(CWnd::GetFocus(), &site.contents[1]);
    pane->Close();
    EXPECT_FALSE(site.contents[1].IsWindowVisible());
}

TEST_F(DockingTest, DragsNarrowPanesAndLetsGoOfThoseThatVanish)
{
    CXTPDockingPaneManager panes;
    panes.InstallDockingPanes(&site);
    auto* narrow = panes.CreatePane(1, CRect(0, 0, 30, 0), xtpPaneDockLeft);
    auto* other = panes.CreatePane(2, CRect(0, 0, 0, 100), xtpPaneDockBottom);
    app.Pump();
    user.Press(*narrow->GetContainer(), { 4, 8 });
    // Ten pixels each way are enough to start a drag, even in a pane only 30 wide.
    user.Move(*narrow->GetContainer(), { 14, 18 });
    EXPECT_TRUE(panes.GetDockingContext()->IsDragging());
    narrow->Close(); // as a logout does
    EXPECT_FALSE(panes.GetDockingContext()->IsDragging());
    // The rest of the gesture arrives at another pane, which must not take over the drag that has
    // ended.
    user.Move(*other->GetContainer(), { 50, 50 });
    user.Release(*other->GetContainer(), { 50, 50 });
    EXPECT_FALSE(other->IsFloating());
}

TEST_F(DockingTest, EndsWithItsSite)
{
    CXTPDockingPaneManager panes;
    panes.InstallDockingPanes(&site);
    panes.CreatePane(1, CRect(0, 0, 200, 0), xtpPaneDockLeft);
    panes.CreatePane(2, CRect(0, 0, 0, 100), xtpPaneDockBottom);
    panes.CreatePane(3, CRect(0, 0, 0, 100), xtpPaneDockBottom)->Hide();
    panes.FloatPane(panes.CreatePane(4, CRect(0, 0, 100, 100), xtpPaneDockRight));
    CString shown;
    site.onDestroy = [&] { // saves what shows
        for (auto& pane : panes.GetPanes())
            shown += pane->IsHidden() ? "-" : "+";
    };
    site.DestroyWindow();
    // One sign for each pane in the order created. The hidden third gives the minus; the floating
    // fourth still counts as shown while the site is being destroyed.
    EXPECT_EQ(shown, "++-+");
    EXPECT_EQ(panes.GetPanes().size(), 0u);
}

TEST_F(BarTest, ManagersShareTheRoomThatBarsLeave)
{
    AddBar(1000, { 1, 2, 3 });
    CXTPDockingPaneManager trade, navigation;
    trade.InstallDockingPanes(&site);
    navigation.InstallDockingPanes(&site);
    trade.CreatePane(1, CRect(0, 0, 0, 60), xtpPaneDockBottom);
    navigation.CreatePane(2, CRect(0, 0, 120, 0), xtpPaneDockLeft);
    app.Pump();
    // What both managers leave is the client's place: 120 + 4 from the left, 60 + 4 from the
    // bottom, and below the bar at the top. The manager installed last reports the same rectangle,
    // and it grows when a pane of the first one hides.
    CRect client = CXTPWindowRect(&site.client), whole = CXTPClientRect(&site);
    site.ScreenToClient(client);
    EXPECT_EQ(client, navigation.GetClientRect());
    EXPECT_GT(client.top, 10);
    EXPECT_EQ(client.left, 124);
    EXPECT_EQ(client.bottom, whole.bottom - 64);
    trade.FindPane(1)->Hide();
    EXPECT_EQ(navigation.GetClientRect().bottom, whole.bottom);
}
