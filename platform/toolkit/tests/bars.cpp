/*
 * Drives pop-up menus, bars and saved layouts through simulated mouse and keyboard input and
 * checks what reaches the site window. A menu runs its own message loop, so the pop-up tests hand
 * Track a step that a timer runs from inside that loop, and check the result once the loop has
 * ended. The bar tests need no such step: they add bars, send input, pump messages and then look.
 * site.Take() yields the commands recorded so far and clears them, so each check sees only what
 * came after the one before.
 */
#include "platform/testing/clock.h"
#include "platform/toolkit/popup/MenuTracker.h"
#include "platform/toolkit/tests/site.h"
#include "platform/win/adapt.h"

// ---- Pop-ups ----------------------------------------------------------------------------------------------------

class PopupTest : public BarTest {
protected:
    // Builds a menu with one item of each kind: plain, grey, separator, submenu, and one whose
    // state the site supplies. The separator gets no place among the pop-up's controls, so First,
    // Second and More are at 0, 1 and 2; the mouse test below counts on that.
    PopupTest()
    {
        menu.CreatePopupMenu();
        menu.AppendMenu(0, 11, "&First");
        menu.AppendMenu(MF_GRAYED, 12, "&Second");
        menu.AppendMenu(MF_SEPARATOR);
        CMenu below;
        below.CreatePopupMenu();
        below.AppendMenu(0, 21, "&Inner");
        // Detach gives the handle to the outer menu, which destroys its submenus along with
        // itself. Without it, below would destroy the submenu at the end of this constructor and
        // leave a dead handle in the item.
        menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(below.Detach()), "&More");
        menu.AppendMenu(0, 91, "&Updated");
    }

    // Runs the step once the menu is open and waits for its loop.
    UINT Track(UINT flags, std::function<void()> step, CPoint at = { 200, 200 })
    {
        // The step is kept in a static because the timer takes a plain function pointer, and a
        // lambda can only become one if it captures nothing.
        theStep = std::move(step);
        // The timer is set before the menu opens, since TrackPopupMenu returns only when the menu
        // has closed. Its tick is delivered by the menu's own loop.
        site.SetTimer(77, 1, [](HWND window, UINT, UINT_PTR id, DWORD) {
            ::KillTimer(window, id);
            // Empties theStep before the call, while the temporary keeps the callable alive until
            // it returns. The timer is stopped first because a step may pump messages, and a
            // second tick would then call an empty function.
            std::exchange(theStep, nullptr)();
        });
        return CXTPCommandBars::TrackPopupMenu(&menu, flags, at.x, at.y, &site);
    }

    CMenu menu;
    static inline std::function<void()> theStep;
};

TEST_F(PopupTest, SendsOrReturnsTheChosenCommand)
{
    auto clickFirst = [&] { ClickControl(FindPopup(), 11); };
    // Without TPM_RETURNCMD the command is both sent to the site and returned; with both flags
    // below it is only returned.
    EXPECT_EQ(Track(0, clickFirst), 11u);
    EXPECT_EQ(site.Take(), "11");
    EXPECT_EQ(Track(TPM_RETURNCMD | TPM_NONOTIFY, clickFirst), 11u);
    EXPECT_EQ(site.Take(), "");
    auto clickBeforeItIsShown = [&] { // the display names what lay there
        auto at = FindPopup()->GetControls()->GetAt(0)->GetRect().CenterPoint();
        FindPopup()->ClientToScreen(&at);
        site.ScreenToClient(&at);
        user.Click(site, at);
    };
    EXPECT_EQ(Track(TPM_RETURNCMD, clickBeforeItIsShown), 11u);
    // The notification takes the command's place.
    site.takesNotification = true;
    EXPECT_EQ(Track(0, clickFirst), 11u);
    EXPECT_EQ(site.Take(), "");
    EXPECT_FALSE(FindPopup());
}

// Each way out must return 0, send nothing and leave no menu open. A step that failed to end the
// menu would keep Track from returning at all.
TEST_F(PopupTest, EndsWithoutACommand)
{
    struct {
        const char* how;
        std::function<void()> step;
    } cases[] = {
        { "Escape", [&] { user.Key(VK_ESCAPE); } },
        { "a click beside it", [&] { user.Click(site, { 5, 200 }); } },
        { "another active window",
            [&] {
                // Opening another top-level window takes the activation away from the site;
                // pumping lets the menu notice before that window goes again.
                BarSite other;
                other.Open();
                app.Pump();
                other.DestroyWindow();
            } },
        { "a second menu",
            [&] {
                CMenu second;
                second.CreatePopupMenu();
                second.AppendMenu(0, 5, "5");
                site.PostMessage(WM_CANCELMODE);
                menu_tracker::CloseAll();
            } },
        { "a grey item, then Escape",
            [&] {
                // A grey item swallows the click and the menu stays, so this case needs Escape to
                // end.
                ClickControl(FindPopup(), 12);
                EXPECT_TRUE(FindPopup());
                user.Key(VK_ESCAPE);
            } },
    };
    for (auto& c : cases) {
        EXPECT_EQ(Track(0, c.step), 0u) << c.how;
        EXPECT_EQ(site.Take(), "") << c.how;
        EXPECT_FALSE(menu_tracker::IsAnyOpen()) << c.how;
    }
}

TEST_F(PopupTest, IsClosedByAPressBesideItAndTheNextOneCountsThere)
{
    struct Button : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            // The comparison adds 1 for a plain button-down and 0 for anything else. A double
            // click's second press comes as WM_LBUTTONDBLCLK to a class with CS_DBLCLKS and would
            // not be counted.
            presses += message == WM_LBUTTONDOWN;
            return CWnd::WindowProc(message, wParam, lParam);
        }
        int presses = 0;
    } button;
    button.Create(AfxRegisterWndClass(CS_DBLCLKS), "", WS_CHILD | WS_VISIBLE, CRect(0, 0, 50, 50), &site.client, 1);
    // The first press only closes the menu. The second must reach the button as an ordinary press
    // and not as the end of a double click, which makes the count exactly 1.
    EXPECT_EQ(Track(0, [&] { user.DoubleClick(button, { 5, 5 }); }), 0u);
    EXPECT_EQ(button.presses, 1);
}

// Runs the same click twice, first hurried and then unhurried. Hurried, it belongs to the double
// click that opened the menu and must choose nothing (0); unhurried, it chooses the first item
// (11).
TEST_F(PopupTest, IsNotForTheSecondClickOfTheDoubleOneThatOpenedIt)
{
    constexpr CSize Tremor { 6, 6 };
    CPoint at(200, 200);
    for (bool isSecond : { true, false }) {
        user.Click(site, at);
        auto clickThere = [&] {
            auto& popup = *FindPopup();
            // The hand moves a little between the clicks: from (200, 200) to (206, 206) in the
            // site's client area. The point is then converted by way of the screen, because Click
            // takes coordinates of the window it is given.
            auto inside = at + Tremor;
            site.ClientToScreen(&inside);
            popup.ScreenToClient(&inside);
            user.isHurried = isSecond;
            user.Click(popup, inside);
            user.isHurried = false;
            // Ends the loop in the hurried round, where the click chose nothing and the menu is
            // still open.
            menu_tracker::CloseAll();
        };
        // Opens the menu with its corner at (190, 195), so that it comes to lie under the pointer
        // and the second click lands 16 right of and 11 below that corner, on the first item.
        auto screen = at - CSize(10, 5);
        site.ClientToScreen(&screen);
        EXPECT_EQ(Track(TPM_RETURNCMD, clickThere, screen), isSecond ? 0u : 11u);
    }
}

TEST_F(PopupTest, SurvivesItsTarget)
{
    // The window that owns the menu goes while the loop is running; the loop must end by itself
    // and return 0 without a command.
    EXPECT_EQ(Track(0, [&] { site.DestroyWindow(); }), 0u);
    EXPECT_FALSE(FindPopup());
}

TEST_F(PopupTest, IsSteeredWithTheKeyboard)
{
    EXPECT_EQ(Track(0, [&] { user.Key(VK_DOWN), user.Key(VK_RETURN); }), 11u);
    // The letter marked with & chooses the item at once, without Return.
    EXPECT_EQ(Track(0, [&] { user.Key('F'); }), 11u);
    // Into the menu below, back, and into it again.
    EXPECT_EQ(Track(0,
                  [&] {
                      // FindPopup gives the innermost open menu: after M it holds item 21, and
                      // after Left it is the outer one again. Opened by key, the menu below has
                      // its first item selected, so Return alone runs 21.
                      user.Key('M');
                      EXPECT_TRUE(FindPopup()->GetControls()->FindControl(21u));
                      user.Key(VK_LEFT);
                      EXPECT_FALSE(FindPopup()->GetControls()->FindControl(21u));
                      user.Key(VK_RIGHT);
                      user.Key(VK_RETURN);
                  }),
        21u);
}

TEST_F(PopupTest, OpensTheMenuBelowWhenTheMouseRestsThere)
{
    EXPECT_EQ(Track(0,
                  [&] {
                      auto* outer = FindPopup();
                      user.Move(*outer, outer->GetControls()->GetAt(2)->GetRect().CenterPoint());
                      // The submenu opens only after the mouse has rested for a while, so messages
                      // must be pumped until a different pop-up is in front.
                      ASSERT_TRUE(app.PumpUntil([&] { return FindPopup() != outer; }));
                      ClickControl(FindPopup(), 21);
                  }),
        21u);
}

TEST_F(PopupTest, LetsDataFlowAndAsksForUpdates)
{
    Track(0, [&] {
        auto* popup = FindPopup();
        // Only item 91 is counted as an update. The site's answer leaves it disabled and checked.
        EXPECT_EQ(site.updates, 1);
        EXPECT_FALSE(popup->GetControls()->FindControl(91u)->GetEnabled());
        EXPECT_EQ(popup->GetControls()->FindControl(91u)->GetChecked(), 1);
        // Without a frame for a target, what nobody handles stays usable.
        EXPECT_TRUE(popup->GetControls()->FindControl(11u)->GetEnabled());
        EXPECT_FALSE(popup->GetControls()->FindControl(12u)->GetEnabled());
        // The window behind the menu must still be painted while the menu's loop runs; after
        // pumping, nothing is left to paint.
        site.client.Invalidate();
        app.Pump();
        EXPECT_FALSE(site.client.GetUpdateRect(nullptr));
        menu_tracker::CloseAll();
    });
}

// Where the menu would leave the area it flips instead of shifting. From (990, 690), a size of 100
// by 50 would end at (1090, 740), past 1000 and 700, so the point becomes the lower right corner
// and the place is 890, 640 to 990, 690. What fits neither way, such as a height of 5000, is cut
// to the area, 0 to 700.
TEST(PlacePopup, StaysInTheAreaAndOffTheRectangle)
{
    const CRect area(0, 0, 1000, 700);
    struct {
        CPoint at;
        CSize size;
        CRect exclude;
        // Chooses how the excluded rectangle is avoided. False keeps the menu above or below it:
        // 680 + 50 passes 700, so it ends at the button's top, 660. True keeps it left or right:
        // 950 + 100 passes 1000, so it ends at the rectangle's left edge, 850.
        bool isBeside;
        CRect place;
    } cases[] = {
        { { 10, 10 }, { 100, 50 }, {}, false, { 10, 10, 110, 60 } },
        { { 990, 690 }, { 100, 50 }, {}, false, { 890, 640, 990, 690 } },
        { { 100, 680 }, { 100, 50 }, { 100, 660, 160, 680 }, false, { 100, 610, 200, 660 } }, // above the button
        { { 950, 100 }, { 100, 50 }, { 850, 100, 950, 120 }, true, { 750, 100, 850, 150 } }, // left of the menu
        { { 10, 300 }, { 100, 5000 }, {}, false, { 10, 0, 110, 700 } },
    };
    for (auto& c : cases)
        EXPECT_EQ(PlacePopup(c.at, c.size, area, c.exclude, 0, c.isBeside), c.place);
}

// ---- Bars -------------------------------------------------------------------------------------------------------

TEST_F(BarTest, ExecutesOnReleaseAndOnlyThere)
{
    auto* bar = AddBar(1000, { 1, 2, 3 });
    ClickControl(bar, 2);
    EXPECT_EQ(site.Take(), "2");
    // Pressed on the first control and released on the second: neither may run.
    user.Press(*bar, bar->GetControls()->GetAt(0)->GetRect().CenterPoint());
    user.Release(*bar, bar->GetControls()->GetAt(1)->GetRect().CenterPoint());
    EXPECT_EQ(site.Take(), "");
    bar->GetControls()->GetAt(0)->SetEnabled(FALSE);
    ClickControl(bar, 1);
    EXPECT_EQ(site.Take(), "");
}

TEST_F(BarTest, ControlsMayRemoveThemselvesWhenTheyRun)
{
    auto* bar = AddBar(1000, { 1, 2 });
    struct Vanishing : CXTPControlButton {
        void OnExecute() override
        {
            // Takes this very control off the bar while its OnExecute is still on the stack.
            GetParent()->GetControls()->RemoveAll();
            // Writes to the control after its removal. Whoever calls OnExecute must hold on to the
            // control until it returns, or this would touch freed memory.
            SetCaption("still here");
        }
    };
    bar->GetControls()->Add(new Vanishing, 3);
    app.Pump();
    ClickControl(bar, 3);
    EXPECT_EQ(bar->GetControls()->GetCount(), 0);
}

TEST_F(BarTest, AsksTheSiteForControlsOfItsOwn)
{
    // The site may supply a control of its own, as for 2, or leave the control to the bar and only
    // set its style, as for 1.
    site.onCreateControl = [](XTPCREATECONTROL& request) {
        if (request.id == 2)
            request.control = new CXTPControlPopup;
        else
            request.style = xtpButtonIconAndCaption;
    };
    auto* bar = AddBar(1000, { 1, 2 });
    EXPECT_EQ(bar->GetControls()->FindControl(2u)->GetType(), xtpControlPopup);
    EXPECT_EQ(bar->GetControls()->FindControl(1u)->GetStyle(), xtpButtonIconAndCaption);
    // The site also fills what opens; an empty pop-up stays closed.
    ClickControl(bar, 2);
    EXPECT_FALSE(FindPopup());
    site.onPopup = [](CXTPPopupBar* popup) {
        // Fills the pop-up only while it is empty, so that a further call does not add the item
        // twice.
        if (!popup->GetControls()->GetCount())
            popup->GetControls()->Add(xtpControlButton, 31, -1, "Filled");
    };
    ClickControl(bar, 2);
    ASSERT_TRUE(FindPopup());
    ClickControl(FindPopup(), 31);
    EXPECT_EQ(site.Take(), "31");
}

TEST_F(BarTest, PutsWhatFindsNoRoomBehindTheChevron)
{
    // Twenty buttons are more than the site's width holds. Number 19 is hidden by hand, to tell
    // controls hidden on purpose from those that merely found no room.
    auto* bar = AddBar(1000, { 1, 2, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17, 18, 19, 20 });
    bar->GetControls()->FindControl(19u)->SetVisible(FALSE);
    app.Pump();
    auto* last = bar->GetControls()->FindControl(20u);
    ASSERT_EQ(last->GetHideFlags(), xtpHideNoRoom);
    CRect client;
    bar->GetClientRect(&client);
    // The chevron sits at the right end of the bar; 6 pixels from the edge is within it.
    user.Click(*bar, { client.right - 6, client.bottom / 2 });
    auto* popup = FindPopup();
    ASSERT_TRUE(popup);
    // The pop-up lists only what lacks room: not 19, which was hidden on purpose, nor 1, which is
    // on the bar.
    EXPECT_FALSE(popup->GetControls()->FindControl(19u));
    EXPECT_FALSE(popup->GetControls()->FindControl(1u));
    ClickControl(popup, 20);
    EXPECT_EQ(site.Take(), "20");

    // At a width of 1900 everything fits, and the new layout must clear the flag again.
    site.SetWindowPos(nullptr, 0, 0, 1900, 300, SWP_NOMOVE | SWP_NOZORDER);
    app.Pump();
    EXPECT_EQ(last->GetHideFlags(), 0u);
}

// Each round asks for 91 and 92 but not for 1, so the count goes from 2 to 4. The first round
// changes states and leaves something to paint; the second finds them unchanged and must leave the
// bar untouched.
TEST_F(BarTest, UpdatesPaintOnlyWhatChanged)
{
    auto* bar = AddBar(1000, { 1, 91, 92 });
    Bars().UpdateCommandBars();
    EXPECT_EQ(site.updates, 2);
    EXPECT_TRUE(bar->GetUpdateRect(nullptr));
    app.Pump();
    Bars().UpdateCommandBars();
    EXPECT_EQ(site.updates, 4);
    EXPECT_FALSE(bar->GetUpdateRect(nullptr));
    // Changes one control only. Whatever this and the next update mark for painting must stay
    // within its rectangle.
    bar->GetControls()->FindControl(92u)->SetChecked(1);
    Bars().UpdateCommandBars();
    CRect painted;
    bar->GetUpdateRect(&painted);
    EXPECT_EQ(painted, bar->GetControls()->FindControl(92u)->GetRect());
}

TEST_F(BarTest, MenuBarOpensByKeyAndFollowsTheMouse)
{
    CMenu menu, file, view;
    menu.CreateMenu(), file.CreatePopupMenu(), view.CreatePopupMenu();
    file.AppendMenu(0, 41, "&Open");
    view.AppendMenu(0, 42, "&Zoom");
    menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(file.Detach()), "&File");
    menu.AppendMenu(MF_POPUP, reinterpret_cast<UINT_PTR>(view.Detach()), "&View");
    auto* bar = Bars().SetMenu("Menu", &menu);
    site.SetFocus();
    app.Pump();

    // Alt with the marked letter opens View, and Z then chooses Zoom, command 42.
    user.Key('V', { VK_MENU });
    user.Key('Z');
    EXPECT_EQ(site.Take(), "42");
    // F10 selects File without opening it, Right goes on to View, Down opens it and Return runs
    // its first item.
    user.Key(VK_F10);
    user.Key(VK_RIGHT);
    user.Key(VK_DOWN);
    user.Key(VK_RETURN);
    EXPECT_EQ(site.Take(), "42");

    user.Click(*bar, bar->GetControls()->GetAt(0)->GetRect().CenterPoint());
    ASSERT_TRUE(FindPopup() && FindPopup()->GetControls()->FindControl(41u));
    // While one menu is open, moving onto its neighbour is enough to switch. A click on the title
    // of the open menu then closes it, and no command is sent.
    user.Move(*bar, bar->GetControls()->GetAt(1)->GetRect().CenterPoint());
    ASSERT_TRUE(FindPopup() && FindPopup()->GetControls()->FindControl(42u));
    user.Click(*bar, bar->GetControls()->GetAt(1)->GetRect().CenterPoint());
    EXPECT_FALSE(FindPopup());
    EXPECT_EQ(site.Take(), "");
}

TEST_F(BarTest, AltReachesTheToolBarThatStandsInForAHiddenMenuBar)
{
    CMenu menu;
    menu.CreateMenu();
    Bars().SetMenu("Menu", &menu)->SetVisible(FALSE);
    auto* bar = AddBar(1000, { 1 });
    auto* popup = static_cast<CXTPControlPopup*>(bar->GetControls()->Add(xtpControlPopup, 2));
    popup->SetCaption("看盤");
    popup->SetStyle(xtpButtonCaption);
    popup->GetPopupBar()->GetControls()->Add(xtpControlButton, 42)->SetCaption("Zoom");
    site.SetFocus();
    app.Pump();

    // Alt selects the first button, Right goes to the pop-up, Down opens it and Return runs Zoom.
    for (int key : { VK_MENU, VK_RIGHT, VK_DOWN, VK_RETURN })
        user.Key(key);
    EXPECT_EQ(site.Take(), "42");
    // The second Alt leaves the keyboard mode that the first one entered.
    user.Key(VK_MENU);
    user.Key(VK_MENU);
    EXPECT_FALSE(menu_tracker::IsAnyOpen());
}

TEST_F(BarTest, EachFrameHasItsOwnSchemeWithItsDialogs)
{
    auto surfaceIn = [](CWnd& window) {
        // The DC is handed to nobody: the color lookup must find the window's scheme from its
        // being open.
        CClientDC dc(&window);
        return XTPPaintManager()->GetColor(xtpColorSite);
    };
    BarSite other;
    other.Open();
    CWnd menu, dialog;
    // Both windows are pop-ups owned by the site, not children of it, and must still take the
    // scheme of their owner.
    menu.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(0, 0, 50, 50), &site, 0);
    dialog.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_CAPTION, CRect(0, 0, 50, 50), &site, 0);
    SetWindowScheme(site, ColorScheme::Dark);
    SetWindowScheme(other, ColorScheme::Blue);
    std::pair<CWnd*, ColorScheme> cases[] = { { &site.client, ColorScheme::Dark }, { &menu, ColorScheme::Dark },
        { &dialog, ColorScheme::Dark }, { &other.client, ColorScheme::Blue } };
    for (auto [window, scheme] : cases)
        EXPECT_EQ(surfaceIn(*window), GetSchemeColor(scheme, xtpColorSite));
    other.DestroyWindow();

    {
        CClientDC dc(&dialog);
        EXPECT_EQ(theme::Adapt(theme::Face), GetSchemeColor(ColorScheme::Dark, xtpColorSite));
        EXPECT_EQ(theme::AdaptGround(RGB(0, 0, 0)), RGB(0, 0, 0)) << "a dark ground stays";
        // The expected tint is what each channel of the pale red has above its lowest: 255 - 225 =
        // 30, 228 - 225 = 3 and 225 - 225 = 0, added to the dark window color.
        EXPECT_EQ(
            theme::AdaptGround(RGB(255, 228, 225)), GetSchemeColor(ColorScheme::Dark, xtpColorWindow) + RGB(30, 3, 0))
            << "a pale red becomes a dark one";
        EXPECT_EQ(theme::AdaptText(RGB(255, 255, 255)), RGB(255, 255, 255));
        EXPECT_EQ(theme::AdaptText(theme::Text, RGB(255, 225, 96)), theme::Text) << "a light row keeps its dark text";
    }
    CClientDC dc(&site.client);
    EXPECT_EQ(theme::Adapt(theme::Face), theme::Face) << "controls in panes follow only where that is asked for";
    site.client.ModifyStyleEx(0, WS_EX_FOLLOWSFRAME);
    EXPECT_EQ(theme::Adapt(theme::Face), GetSchemeColor(ColorScheme::Dark, xtpColorSite));
    // As long as this object lives, drawing is on pale ground, so even a window that follows the
    // frame gets the color unchanged.
    theme::OnGround paleRow(RGB(255, 228, 225));
    EXPECT_EQ(theme::Adapt(theme::Face), theme::Face);
}

// ---- Layout -----------------------------------------------------------------------------------------------------

TEST_F(BarTest, RestoresTheSavedLayout)
{
    Bars().EnableDocking();
    auto* first = AddBar(1000, { 1, 2 });
    auto* second = AddBar(1001, { 3, 4 });
    Bars().DockCommandBar(second, xtpBarLeft);
    first->SetVisible(FALSE);
    app.Pump();
    // Saved with the first bar hidden and the second docked at the left. What follows changes both
    // and adds a third, so that restoring has something to undo.
    auto state = Bars().GetState();

    first->SetVisible(TRUE);
    Bars().FloatCommandBar(second, { 300, 300, 301, 301 });
    auto* third = AddBar(1002, { 5 });
    EXPECT_TRUE(Bars().ApplyState(state));
    EXPECT_FALSE(first->IsWindowVisible());
    EXPECT_EQ(second->GetPosition(), xtpBarLeft);
    EXPECT_TRUE(third->IsWindowVisible()); // the state does not know it
    // The new state must begin with the old text, unaltered; anything about bar 1002 may only come
    // after it.
    EXPECT_EQ(Bars().GetState().Find(state), 0);
}

TEST_F(BarTest, TakesWhatItCanFromADamagedLayout)
{
    auto* bar = AddBar(1000, { 1 });
    // Each of these must be refused as a whole and leave the bar visible: among them an empty
    // text, one without the leading line, a record that ends early, an id too large for its type
    // and the id of a bar that does not exist.
    for (auto* state : { "", "nonsense", "bars 2\n1000 0 0 0 0 0 0 0 0", "bars 1\n1000 0 0",
             "bars 1\n1000 0 9 0 0 0 0 0 0", "bars 1\n99999999999999 0 0 0 0 0 0 0 0", "bars 1\n77 0 0 0 0 0 0 0 0" }) {
        EXPECT_FALSE(Bars().ApplyState(state)) << state;
        EXPECT_TRUE(bar->IsWindowVisible()) << state;
    }
    // Saved on a screen that is gone.
    EXPECT_TRUE(Bars().ApplyState("bars 1\nbroken\n1000 1 4 0 0 -9000 90000 -8900 90100\n"));
    // The unreadable line before the record was skipped and the record still used. Its rectangle,
    // from (-9000, 90000) to (-8900, 90100), lies far outside the work area, so the frame has to
    // be brought back.
    auto area = CXTPDrawHelpers::GetWorkArea(CPoint(0, 0));
    CXTPWindowRect frame(bar->GetParent());
    // A rectangle equal to its intersection with the area lies wholly inside. An all-zero one
    // would pass too, hence the next check.
    EXPECT_EQ(frame & area, frame);
    EXPECT_FALSE(frame.IsRectEmpty());
}

TEST_F(BarTest, BarsAreDraggedOffAndBack)
{
    Bars().EnableDocking();
    auto* bar = AddBar(1000, { 1, 2 });
    auto* other = AddBar(1001, { 3 });
    user.Drag(*bar, { 4, 12 }, { 300, 150 });
    EXPECT_TRUE(bar->IsFloating());
    EXPECT_TRUE(bar->IsWindowVisible());
    ClickControl(bar, 2);
    EXPECT_EQ(site.Take(), "2");

    // By its caption to the right of the other bar.
    CRect target;
    other->GetWindowRect(&target);
    // Keeps the bare handle, because docking destroys the floating frame and its window object can
    // no longer be asked afterwards.
    auto frame = bar->GetParent()->GetSafeHwnd();
    CPoint to { target.right + 20, target.CenterPoint().y };
    // The drop point is meant on the screen, 20 pixels right of the other bar, but input to the
    // site takes its client coordinates.
    site.ScreenToClient(&to);
    user.Press(frame, { 20, 8 });
    user.Move(site, to);
    user.Release(site, to);
    EXPECT_TRUE(bar->IsDocked());
    EXPECT_FALSE(::IsWindow(frame));
    CRect place;
    bar->GetWindowRect(&place);
    // The same top edge shows that the bar joined the other one's row and did not start a new one.
    EXPECT_EQ(place.top, target.top);
    EXPECT_GT(place.left, target.left);
}

TEST_F(BarTest, ABarThatHidesWhenItLosesTheKeyboardIsDocked)
{
    struct HidingBox : CXTPControlComboBox {
        void OnKillFocus() override
        {
            CXTPControlComboBox::OnKillFocus();
            // Hides the bar from within the loss of focus, which happens in the middle of docking.
            static_cast<CXTPToolBar*>(GetParent())->SetVisible(FALSE);
        }
    };
    auto* bar = AddBar(1000, { 1 });
    auto* box = new HidingBox;
    box->SetDropDownListStyle(TRUE);
    bar->GetControls()->Add(box, 300);
    Bars().FloatCommandBar(bar, { 300, 150, 301, 151 });
    app.Pump();
    user.Click(*box->GetEditCtrl());
    // Moving the bar takes the keyboard from the field, so the bar is hidden while this call is
    // still at work. It must finish docking and keep the bar hidden.
    Bars().DockCommandBar(bar, xtpBarTop);
    EXPECT_TRUE(bar->IsDocked());
    EXPECT_FALSE(bar->IsVisible());
}

TEST_F(BarTest, LeavesTheRestToTheClientWindow)
{
    CXTPStatusBar status;
    status.Create(&site);
    status.SetCommandBars(&Bars());
    AddBar(1000, { 1 });
    CRect client, bar, below;
    site.client.GetWindowRect(&client);
    Bars().GetToolBar(1000)->GetWindowRect(&bar);
    status.GetWindowRect(&below);
    EXPECT_EQ(client.top, bar.bottom);
    EXPECT_EQ(client.bottom, below.top);
    Bars().GetToolBar(1000)->SetVisible(FALSE);
    app.Pump();
    site.client.GetWindowRect(&client);
    // bar still holds the rectangle from before the hiding, so the client window must now begin
    // where the bar began.
    EXPECT_EQ(client.top, bar.top);
    status.DestroyWindow();
}
