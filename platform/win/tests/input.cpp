/*
 * Tests which window gets mouse and keyboard input, and which input is dropped. A test arranges
 * windows on the fake screen, reports events through DisplayEvents or the fixture's Mouse and Key,
 * pumps messages and compares a log or a state with what it expects. The tests go from mouse
 * routing, wheel, menu and cursor through keys to presses that come too soon after the windows
 * have changed, and end with where activation and focus go when a window closes, is hidden or is
 * disabled. Many steps depend on held time, so the order of MoveClock, window changes and input
 * matters.
 */
#include "platform/win/keyboardstays.h"
#include "platform/win/modal.h"
#include "platform/win/tests/fake.h"
#include "platform/win/thread.h"

namespace {

// Two listeners fill the top window side by side: L from 0 to 200, R from 200 to 400. The log is
// declared before them because they hold a reference to it, and it is cleared last in the
// constructor to drop whatever creation has written.
class Input : public OnFakeScreen {
protected:
    Input()
    {
        m_left.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 200, 300), &m_top, 1);
        m_right.Create(nullptr, "", WS_VISIBLE, CRect(200, 0, 400, 300), &m_top, 2);
        m_log.clear();
    }

    std::string m_log;
    CListener m_left { "L", m_log }, m_right { "R", m_log };
};

}

TEST_F(Input, TheMouseGoesToWhatLiesUnderItUnlessCaptured)
{
    Mouse(Kind::Press, { 10, 10 }, VK_LBUTTON);
    Mouse(Kind::Release, { 210, 10 }, VK_LBUTTON);
    // Without capture the release goes to R although the press was in L. 201 is WM_LBUTTONDOWN and
    // 202 WM_LBUTTONUP.
    EXPECT_EQ(m_log, "L:201 R:202");

    m_log.clear();
    m_left.SetCapture();
    Mouse(Kind::Move, { 250, 10 });
    EXPECT_EQ(m_log, "L:200");
    m_log.clear();
    // Disabling it ends its drag, and its parent gets the mouse from now on.
    m_left.EnableWindow(FALSE);
    EXPECT_EQ(CWnd::GetCapture(), nullptr);
    Mouse(Kind::Press, { 10, 10 }, VK_LBUTTON);
    // 215 is WM_CAPTURECHANGED, caused by the disabling. The press itself leaves no entry, as the
    // parent is no listener.
    EXPECT_EQ(m_log, "L:215");

    struct Tip : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            return message == WM_NCHITTEST ? HTTRANSPARENT : CWnd::WindowProc(message, wParam, lParam);
        }
    } tip;
    tip.CreateEx(WS_EX_NOACTIVATE, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(300, 100, 400, 200), &m_top, 0);
    m_log.clear();
    // Mouse would name m_top, so the event is reported for the tip directly. HTTRANSPARENT passes
    // it on to what lies below: (350, 150) on the screen is (250, 50) in the top window, hence R.
    DisplayEvents::Mouse(tip, Kind::Press, VK_LBUTTON, 0, { 350, 150 });
    PumpWaitingMessages();
    EXPECT_EQ(m_log, "R:201");
}

TEST_F(Input, ASecondPressIsADoubleClickOnlyWhereTheClassWantsIt)
{
    CListener plain("P", m_log);
    // A class with style 0 lacks CS_DBLCLKS, so the second press arrives as a plain 201. The point
    // (10, 100) lies below this 50 x 50 child, and there L gets 203, WM_LBUTTONDBLCLK.
    plain.Create(AfxRegisterWndClass(0), "", WS_VISIBLE, CRect(0, 0, 50, 50), &m_left, 1);
    for (auto at : { CPoint(10, 10), CPoint(10, 100) }) {
        Mouse(Kind::Press, at, VK_LBUTTON);
        Mouse(Kind::Release, at, VK_LBUTTON);
        Mouse(Kind::DoubleClick, at, VK_LBUTTON);
        Mouse(Kind::Release, at, VK_LBUTTON);
    }
    EXPECT_EQ(m_log, "P:201 P:202 P:201 P:202 L:201 L:202 L:203 L:202");
}

TEST_F(Input, TellsWhenThePointerLeavesOrRests)
{
    Mouse(Kind::Move, { 10, 10 });
    TRACKMOUSEEVENT track;
    track.dwFlags = TME_LEAVE | TME_HOVER;
    track.hwndTrack = m_left;
    track.dwHoverTime = 100;
    TrackMouseEvent(&track);
    m_log.clear();
    // 150 ms exceed the hover time of 100 ms, which gives 2a1. The same request still reports
    // leaving, 2a3, and that comes after R has got its move.
    MoveClock(150'000);
    PumpWaitingMessages();
    Mouse(Kind::Move, { 210, 10 });
    EXPECT_EQ(m_log, "L:2a1 R:200 L:2a3");
}

TEST_F(Input, WholeWheelStepsGoToWhatLiesUnderThePointerAndClimb)
{
    struct CTaker : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message != WM_MOUSEWHEEL)
                return CWnd::WindowProc(message, wParam, lParam);
            deltas.push_back(static_cast<short>(HIWORD(wParam)));
            return TRUE;
        }
        std::vector<int> deltas;
    } taker;
    taker.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 100, 100), &m_right, 1);
    CWnd inner;
    inner.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 10, 10), &taker, 1);
    m_left.SetFocus();
    // The pointer is over inner, which doesn't handle the wheel, so the steps climb to taker. That
    // L has the focus must not matter.
    Mouse(Kind::Move, { 205, 5 });
    // 50 + 50 + 50 makes 150: one step of 120 goes out and 30 is kept. Then -60 drops the 30 and
    // 40 drops the -60, so neither fills a step. The horizontal deltas in between must not enter
    // this sum.
    for (int delta : { 50, 50, 50, -60, 40 }) {
        Wheel(delta); // the change of direction clears the rest
        DisplayEvents::Mouse(m_top, Kind::HorizontalWheel, 0, -3, m_display.pointer);
    }
    // Two steps at once arrive as one message of -240. The two seconds between the following
    // deltas clear the rest; otherwise -100 and -100 would give another -120.
    Wheel(-240);
    MoveClock(2'000'000);
    Wheel(-100);
    MoveClock(2'000'000);
    Wheel(-100);
    EXPECT_EQ(taker.deltas, (std::vector<int> { 120, -240 }));
}

TEST_F(Input, AnUnhandledRightClickAsksForAMenuOfTheParentToo)
{
    struct CMenuOwner : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message != WM_CONTEXTMENU)
                return CWnd::WindowProc(message, wParam, lParam);
            asked = reinterpret_cast<HWND>(wParam);
            at = CPoint(lParam);
            return 0;
        }
        HWND asked = nullptr;
        CPoint at;
    } owner;
    owner.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 400, 300), &m_top, 3);
    owner.BringWindowToTop();
    CWnd inner;
    inner.Create(nullptr, "", WS_VISIBLE, CRect(20, 20, 100, 100), &owner, 1);
    Mouse(Kind::Press, { 30, 35 }, VK_RBUTTON);
    Mouse(Kind::Release, { 30, 35 }, VK_RBUTTON);
    // The owner handles the message, but wParam still names the window that was clicked, and (30,
    // 35) has become a screen position.
    EXPECT_EQ(owner.asked, inner.m_hWnd);
    EXPECT_EQ(owner.at, CPoint(130, 135));
}

TEST_F(Input, ParentsDecideOnThePointersShapeFirst)
{
    struct CHandParent : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message != WM_SETCURSOR || !usesHand)
                return CWnd::WindowProc(message, wParam, lParam);
            ::SetCursor(LoadCursor(IDC_HAND));
            return TRUE;
        }
        bool usesHand = true;
    } parent;
    parent.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 400, 300), &m_top, 3);
    parent.BringWindowToTop();
    CWnd field;
    field.Create(AfxRegisterWndClass(0, LoadCursor(IDC_IBEAM)), "", WS_VISIBLE, CRect(0, 0, 100, 100), &parent, 1);
    Mouse(Kind::Move, { 10, 10 });
    EXPECT_EQ(m_display.cursor, IDC_HAND);
    parent.usesHand = false;
    Mouse(Kind::Move, { 11, 10 });
    EXPECT_EQ(m_display.cursor, IDC_IBEAM);
}

TEST_F(Input, AClickOnACaptionThatIsOverByNowDragsNothing)
{
    // False has to come first, because the fake doesn't clear isDragged. What decides is whether
    // the display says that the button is down now, not the message.
    for (bool isDown : { false, true }) {
        if (isDown)
            m_display.keys.insert(VK_LBUTTON);
        m_top.SendMessage(WM_NCLBUTTONDOWN, HTCAPTION);
        EXPECT_EQ(m_display.windows[m_top]->isDragged, isDown);
    }
}

TEST_F(Input, KeysGoToTheFocusAsItIsWhenTheirTurnComes)
{
    struct CField : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_CHAR)
                typed += static_cast<char>(wParam);
            if (message == WM_KEYDOWN && wParam == VK_TAB)
                next->SetFocus();
            return CWnd::WindowProc(message, wParam, lParam);
        }
        std::string typed;
        CWnd* next = nullptr;
    } first, second;
    first.Create(nullptr, "", WS_VISIBLE, CRect(), &m_top, 3);
    second.Create(nullptr, "", WS_VISIBLE, CRect(), &m_top, 4);
    first.next = &second;
    first.SetFocus();
    // Three keys wait before the first is handled. Tab moves the focus while B is still queued, so
    // B reaches the second field; a target fixed on arrival would have given it to the first.
    for (auto [key, text] : { std::pair(int('A'), "a"), std::pair(VK_TAB, ""), std::pair(int('B'), "b") })
        DisplayEvents::Key(m_top, true, key, 0, false, text);
    PumpWaitingMessages();
    EXPECT_EQ(first.typed, "a");
    EXPECT_EQ(second.typed, "b");
}

TEST_F(Input, AKeyThatTheDisplaySentToAnotherWindowIsNoChoiceOfTheActiveOne)
{
    struct Ladder : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_KEYDOWN)
                log += HasUserChosenWindow() ? "order " : "nothing ";
            return CWnd::WindowProc(message, wParam, lParam);
        }
        std::string log;
    } ladder;
    ladder.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(600, 0, 700, 50), nullptr, 0);
    ladder.SetFocus();
    // The focus stays in the ladder, which therefore gets all three keys. The middle one was
    // reported for m_top, so it doesn't count as the user's choice of the ladder.
    for (HWND window : { ladder.m_hWnd, m_top.m_hWnd, ladder.m_hWnd })
        DisplayEvents::Key(window, true, VK_RIGHT, 0, false, "");
    PumpWaitingMessages();
    EXPECT_EQ(ladder.log, "order nothing order ");

    // That key says nothing of a later click.
    DisplayEvents::Key(m_top, false, VK_RIGHT, 0, false, "");
    for (auto kind : { Kind::Press, Kind::Release })
        DisplayEvents::Mouse(ladder, kind, VK_LBUTTON, 0, { 620, 20 });
    PumpWaitingMessages();
    EXPECT_FALSE(IsAwakeningPress());
    ladder.DestroyWindow();
}

TEST_F(Input, OnlyTheDisplayTellsWhatIsHeldSinceAReleaseMayGetLost)
{
    struct CField : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_KEYDOWN)
                log += HIWORD(lParam) & KF_REPEAT ? "held " : "new ";
            return CWnd::WindowProc(message, wParam, lParam);
        }
        std::string log;
    } field;
    field.Create(nullptr, "", WS_VISIBLE, CRect(), &m_top, 3);
    field.SetFocus();
    // No release comes in between. The third press is new because the display doesn't call it a
    // repeat, although the key was last seen down.
    for (bool isRepeat : { false, true, false })
        DisplayEvents::Key(m_top, true, VK_RETURN, 0, isRepeat, "");
    PumpWaitingMessages();
    EXPECT_EQ(field.log, "new held new ");
}

TEST_F(Input, AHeldKeyDoesNothingInAWindowThatItDidNotBeginIn)
{
    CListener dialog("D", m_log, WM_KEYDOWN, WM_KEYDOWN);
    auto hold = [&](HWND window, bool isRepeat) {
        ::SetFocus(window);
        DisplayEvents::Key(m_top, true, VK_RETURN, 0, isRepeat, "");
        PumpWaitingMessages();
    };
    dialog.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 100, 100), &m_top, 0);
    hold(m_top, false);
    // This repeat belongs to a press that began in m_top, so the dialog must not see it. After a
    // fresh press of its own it gets the repeat too.
    hold(dialog, true);
    EXPECT_EQ(m_log, "");
    hold(dialog, false);
    hold(dialog, true);
    EXPECT_EQ(m_log, "D:100 D:100");
}

TEST_F(Input, APressTellsWhetherItAwakensItsWindow)
{
    auto press = [&](bool isAwakening) {
        for (auto kind : { Kind::Press, Kind::Release })
            DisplayEvents::Mouse(m_top, kind, VK_LBUTTON, 0, { 120, 120 }, isAwakening);
        PumpWaitingMessages();
        return IsAwakeningPress();
    };
    m_top.SetActiveWindow();
    EXPECT_FALSE(press(false));
    EXPECT_TRUE(press(true)) << "reported before the press that caused it";

    // The window manager chooses another window in place of one that was minimised, before or after it says so.
    CWnd frame;
    frame.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(600, 0, 700, 50), nullptr, 0);
    for (bool isEarly : { false, true }) {
        frame.SetActiveWindow();
        EXPECT_TRUE(HasUserChosenWindow());
        // In the early round the activation of m_top is reported before the minimising as well as
        // after it. Both orders must end alike: m_top is active, but not by the user's choice.
        if (isEarly)
            DisplayEvents::Activated(m_top, true);
        DisplayEvents::StateChanged(frame, SIZE_MINIMIZED);
        DisplayEvents::Activated(m_top, true);
        PumpWaitingMessages();
        EXPECT_FALSE(HasUserChosenWindow());
        // This press is what chooses the window, so it counts as awakening although the display
        // didn't mark it so. The next one finds the window chosen.
        EXPECT_TRUE(press(false));
        EXPECT_TRUE(HasUserChosenWindow());
        EXPECT_FALSE(press(false));
        DisplayEvents::StateChanged(frame, SIZE_RESTORED);
    }

    frame.SetActiveWindow();
    DisplayEvents::StateChanged(frame, SIZE_MINIMIZED);
    DisplayEvents::Activated(frame, false);
    PumpWaitingMessages();
    // The program has had no active window for the length of HandDelay, so the next activation is
    // no longer put down to the minimising.
    MoveClock(HandDelay);
    DisplayEvents::Activated(m_top, true);
    PumpWaitingMessages();
    EXPECT_TRUE(HasUserChosenWindow()) << "he comes back from another program";
    frame.DestroyWindow();
}

TEST_F(Input, AKeyThatClosesAWindowIsHeldNoLongerThoughItsReleaseIsLost)
{
    struct Closing : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_KEYDOWN)
                ShowWindow(SW_HIDE);
            return CWnd::WindowProc(message, wParam, lParam);
        }
    } dialog;
    dialog.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(100, 100, 200, 200), &m_top, 0);
    dialog.SetFocus();
    // Without the delay the key could be dropped as coming too soon after the dialog appeared.
    MoveClock(HandDelay);
    DisplayEvents::Key(dialog, true, 'K', 0, false, "");
    PumpWaitingMessages();
    ASSERT_FALSE(dialog.IsWindowVisible());
    // GetKeyState is negative while a key is down. As no release is reported here, the hiding of
    // the window has to clear the state.
    EXPECT_GE(GetKeyState('K'), 0);
}

TEST_F(Input, AHandMeansWhatTheUserSawWhenItMoved)
{
    constexpr int Hurry = 100'000;
    struct Pressed : CWnd {
        Pressed(const char* name, std::string& log, bool closes = false)
            : name(name)
            , log(log)
            , closes(closes)
        {
        }
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            bool isPress = message == WM_LBUTTONDOWN || message == WM_KEYDOWN;
            if (isPress || message == WM_CONTEXTMENU)
                log += name;
            // Down is spared so that the test has a key that reaches the dialog without closing
            // it.
            if (isPress && closes && wParam != VK_DOWN)
                ShowWindow(SW_HIDE);
            return CWnd::WindowProc(message, wParam, lParam);
        }
        std::string name;
        std::string& log;
        bool closes;
    };
    Pressed owner("owner", m_log), dialog("dialog", m_log, true), menu("menu", m_log);
    m_left.DestroyWindow();
    m_right.DestroyWindow();
    owner.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 300, 300), &m_top, 1);
    dialog.CreateEx(0, nullptr, "", WS_POPUP, CRect(100, 100, 200, 200), &m_top, 0);
    menu.CreateEx(WS_EX_NOACTIVATE, nullptr, "", WS_POPUP, CRect(600, 0, 700, 50), &m_top, 0);
    // Skips NoteLook and names no window for the mouse, so the target follows from the point.
    // (110, 110) is over the dialog or the moved menu while one is shown there, otherwise over the
    // owner. The log is cleared first, so the result covers one press.
    auto press = [&](int key, CPoint at = { 110, 110 }) {
        m_log.clear();
        if (key == VK_LBUTTON || key == VK_RBUTTON) {
            DisplayEvents::Mouse(nullptr, Kind::Press, key, 0, at);
            DisplayEvents::Mouse(nullptr, Kind::Release, key, 0, at);
        } else {
            DisplayEvents::Key(m_top, true, key, 0, false, "");
            DisplayEvents::Key(m_top, false, key, 0, false, "");
        }
        PumpWaitingMessages();
        return m_log;
    };
    // Runs once for the mouse and once for the space bar. A press a tenth of a second after the
    // dialog appears is lost, though Down gets through. After HandDelay the press closes the
    // dialog, and the same press repeated at once is dropped instead of reaching the owner.
    for (int key : { VK_LBUTTON, VK_SPACE }) {
        owner.SetFocus();
        MoveClock(RepeatDelay);
        dialog.ShowWindow(SW_SHOW);
        dialog.SetFocus();
        MoveClock(Hurry);
        EXPECT_EQ(press(key), "") << "nobody can have read it";
        EXPECT_EQ(press(VK_DOWN), "dialog");
        MoveClock(HandDelay);
        EXPECT_EQ(press(key), "dialog");
        ASSERT_FALSE(dialog.IsWindowVisible());
        MoveClock(Hurry);
        EXPECT_EQ(press(key), "") << "the rest of a double press";
        // Another key, or a click elsewhere, is no second half of a double press. Once these have
        // come, the first key counts as a new press too.
        EXPECT_EQ(press(VK_RETURN), "owner") << "which was there all the time";
        EXPECT_EQ(press(VK_LBUTTON, { 300, 300 }), "owner");
        EXPECT_EQ(press(key), "owner") << "he has gone on";
        MoveClock(RepeatDelay);
        EXPECT_EQ(press(key), "owner");
    }
    // Neither a menu nor a window that was disabled for a moment keeps a quick hand waiting.
    menu.ShowWindow(SW_SHOWNOACTIVATE);
    m_top.EnableWindow(FALSE);
    m_top.EnableWindow(TRUE);
    EXPECT_EQ(press(VK_LBUTTON, { 610, 10 }), "menu");
    EXPECT_EQ(press(VK_LBUTTON), "owner");
    // But what lies below it doesn't get the rest of a double press either, be it gone or only smaller.
    for (bool isGone : { false, true }) {
        // Puts the menu under the point that was just pressed: it covers 100 to 200 across and 100
        // to 150 down. In the second round this also undoes the smaller size from the first.
        menu.SetWindowPos(nullptr, 100, 100, 100, 50, SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
        EXPECT_EQ(press(VK_LBUTTON), "") << "the first one has opened it";
        MoveClock(RepeatDelay);
        EXPECT_EQ(press(VK_LBUTTON), "menu");
        // The smaller menu starts at 130, so a press at y = 110 is over the owner in both cases.
        if (isGone)
            menu.ShowWindow(SW_HIDE);
        else
            menu.MoveWindow(100, 130, 100, 20);
        EXPECT_EQ(press(VK_LBUTTON), "");
        MoveClock(RepeatDelay);
        EXPECT_EQ(press(VK_LBUTTON), "owner");
    }

    // Nor the keyboard, which the window manager has given it for that press.
    menu.SetWindowPos(nullptr, 100, 100, 100, 50, SWP_NOZORDER | SWP_NOACTIVATE | SWP_SHOWWINDOW);
    CWnd ladder;
    ladder.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(600, 0, 700, 50), &m_top, 0);
    ASSERT_EQ(CWnd::GetActiveWindow(), &ladder);
    MoveClock(RepeatDelay);
    EXPECT_EQ(press(VK_LBUTTON), "menu");
    menu.ShowWindow(SW_HIDE);
    // Plays the window manager: the ladder loses the activation, m_top gets it, and a press marked
    // as awakening follows. That press is the rest of a double press, so it must not leave m_top
    // active; the ladder becomes active again.
    DisplayEvents::Activated(ladder, false);
    DisplayEvents::Activated(m_top, true);
    DisplayEvents::Mouse(m_top, Kind::Press, VK_LBUTTON, 0, { 110, 110 }, true);
    PumpWaitingMessages();
    EXPECT_EQ(CWnd::GetActiveWindow(), &ladder);
    ladder.DestroyWindow();

    // Only a window that has come by itself takes no press. Whoever sends or deletes by one asks what has changed
    // around.
    MoveClock(RepeatDelay);
    // The owner is a child window and takes the press even when just replaced; HasJustCome lets
    // its code find out. For m_top, a top-level window, the same note makes the press get lost.
    NoteReplaced(owner);
    EXPECT_EQ(press(VK_LBUTTON), "owner");
    EXPECT_TRUE(HasJustCome(owner));
    EXPECT_FALSE(HasJustCome(m_top));
    NoteReplaced(m_top);
    EXPECT_EQ(press(VK_LBUTTON), "");
    // Pressed logs WM_LBUTTONDOWN but not WM_LBUTTONDBLCLK, so the entry proves that the double
    // click was turned into a plain press. Through Mouse the point is (210, 210) on the screen,
    // still inside the owner.
    Mouse(Kind::DoubleClick, { 110, 110 }, VK_LBUTTON);
    EXPECT_EQ(m_log, "owner") << "after one that was lost it is a first press";

    dialog.ShowWindow(SW_SHOW);
    MoveClock(HandDelay);
    // The pointer is set before the request because closing counts like a press at that point: the
    // next one there is taken for its second half until RepeatDelay has passed.
    m_display.pointer = { 110, 110 };
    DisplayEvents::CloseRequested(dialog); // by the cross in its caption
    EXPECT_EQ(press(VK_LBUTTON), "");
    MoveClock(RepeatDelay);
    EXPECT_EQ(press(VK_LBUTTON), "owner");
}

TEST_F(Input, WhoOpensADialogMayAnswerItAtOnceButNotByTheSamePress)
{
    struct Opener : CWnd {
        explicit Opener(CWnd& dialog)
            : dialog(dialog)
        {
        }
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_KEYDOWN || message == WM_LBUTTONUP)
                dialog.ShowWindow(SW_SHOW);
            return CWnd::WindowProc(message, wParam, lParam);
        }
        CWnd& dialog;
    };
    CListener dialog("D", m_log, WM_KEYDOWN, WM_KEYDOWN);
    Opener opener(dialog);
    dialog.CreateEx(0, nullptr, "", WS_POPUP, CRect(100, 100, 200, 200), &m_top, 0);
    opener.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 50, 50), &m_left, 1);
    auto press = [&](int key) {
        m_log.clear();
        DisplayEvents::Key(m_top, true, key, 0, false, "");
        DisplayEvents::Key(m_top, false, key, 0, false, "");
        PumpWaitingMessages();
        return !m_log.empty();
    };
    for (int key : { VK_DELETE, VK_RETURN }) {
        dialog.ShowWindow(SW_HIDE);
        opener.SetFocus();
        MoveClock(RepeatDelay);
        press(key);
        ASSERT_EQ(CWnd::GetFocus(), &dialog);
        // Opened by Delete, the dialog takes Return at once. Opened by Return, it refuses another
        // Return until RepeatDelay has passed, since that may belong to the same movement.
        EXPECT_EQ(press(VK_RETURN), key == VK_DELETE);
        MoveClock(RepeatDelay);
        EXPECT_TRUE(press(VK_RETURN));
    }

    // Nor by the rest of a slow double click.
    CListener button("B", m_log, WM_LBUTTONDOWN, WM_LBUTTONDOWN);
    button.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 100, 100), &dialog, 1);
    for (CPoint answer : { CPoint(110, 110), CPoint(150, 150) }) {
        dialog.ShowWindow(SW_HIDE);
        MoveClock(RepeatDelay);
        m_log.clear();
        // The opener shows the dialog on the first release, and the second press follows half a
        // HandDelay later. At the same point it is the end of a double click and is dropped; at
        // (150, 150) it is an answer and reaches the button, which covers 100 to 200 on the
        // screen.
        for (auto [kind, at] : { std::pair(Kind::Press, CPoint(110, 110)), { Kind::Release, CPoint(110, 110) },
                 { Kind::Press, answer }, { Kind::Release, answer } }) {
            DisplayEvents::Mouse(nullptr, kind, VK_LBUTTON, 0, at);
            PumpWaitingMessages();
            MoveClock(HandDelay / 2);
        }
        EXPECT_EQ(m_log, answer == CPoint(110, 110) ? "" : "B:201");
    }
}

TEST_F(Input, AltIsReleasedWhereItWasPressedUnlessItLedElsewhereMeanwhile)
{
    CListener beside("B", m_log, WM_SYSKEYUP, WM_SYSKEYUP), page("P", m_log, WM_SYSKEYUP, WM_SYSKEYUP);
    beside.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
    page.Create(nullptr, "", WS_VISIBLE, CRect(), &m_top, 1);
    auto press = [&](bool isDown, bool isLate = false) {
        DisplayEvents::Key(m_top, isDown, VK_MENU, 0, isLate, "");
        PumpWaitingMessages();
    };
    page.SetFocus();
    press(true);
    press(false);
    EXPECT_EQ(std::exchange(m_log, ""), "P:105");
    press(true);
    press(false, true); // told with the next key, after a look at the windows with Alt+Tab
    press(true);
    beside.SetActiveWindow();
    m_top.SetActiveWindow();
    press(false);
    beside.SetActiveWindow();
    press(true);
    m_top.SetActiveWindow();
    press(false);
    // Three cases must give no 105, WM_SYSKEYUP: a release told late, Alt held while another
    // window was active for a time, and Alt pressed before m_top became active.
    EXPECT_EQ(m_log, "");
}

TEST_F(Input, AltAloneAndF10AskTheTopLevelWindowForItsMenu)
{
    CListener dialog("D", m_log, WM_SYSCOMMAND, WM_SYSCOMMAND);
    CWnd field;
    dialog.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
    field.Create(nullptr, "", WS_VISIBLE, CRect(0, 0, 50, 50), &dialog, 1);
    field.SetFocus();
    auto press = [&](int key, bool isDown) {
        auto kind = isDown ? Kind::Press : Kind::Release;
        key == VK_LBUTTON ? DisplayEvents::Mouse(dialog, kind, key, 0, { 10, 10 })
                          : DisplayEvents::Key(dialog, isDown, key, 0, false, "");
        PumpWaitingMessages();
    };
    struct {
        const char* what;
        std::vector<int> keys; // each is held until the last one has been pressed
        const char* log;
    } cases[] = {
        { "Alt", { VK_MENU }, "D:112" },
        { "Alt with a key", { VK_MENU, 'X' }, "" },
        { "Alt with a click", { VK_MENU, VK_LBUTTON }, "" },
        { "Shift+Alt", { VK_SHIFT, VK_MENU }, "" },
        { "F10", { VK_F10 }, "D:112" },
        { "Shift+F10", { VK_SHIFT, VK_F10 }, "" },
    };
    // Keys go down in order and come up in reverse, so X is released before Alt. Alt alone gives
    // 112, WM_SYSCOMMAND, but not if something else was pressed with it. The focus is in the
    // child, yet the request goes to the dialog.
    for (auto& c : cases) {
        for (int key : c.keys)
            press(key, true);
        for (auto key = c.keys.rbegin(); key != c.keys.rend(); ++key)
            press(*key, false);
        EXPECT_EQ(std::exchange(m_log, ""), c.log) << c.what;
    }
}

TEST_F(Input, KeysOfAWindowThatWasDisabledGoToTheOneAroundIt)
{
    CListener button("B", m_log, WM_KEYDOWN, WM_KEYDOWN), outer("O", m_log, WM_KEYDOWN, WM_KEYDOWN);
    outer.Create(nullptr, "", WS_VISIBLE, CRect(), &m_top, 3);
    button.Create(nullptr, "", WS_VISIBLE, CRect(), &outer, 1);
    button.SetFocus();
    Key(VK_ESCAPE);
    button.EnableWindow(FALSE);
    Key(VK_ESCAPE);
    m_top.EnableWindow(FALSE);
    Key(VK_ESCAPE);
    // Three Escapes, two entries: the first goes to the button, the second to the window around
    // it, and with the top-level window disabled the third reaches neither.
    EXPECT_EQ(m_log, "B:100 O:100");
}

TEST_F(Input, KeysAreOfferedUpwardsAndThenToTheMainWindow)
{
    std::string asked;
    struct COffered : CWnd {
        COffered(const char* name, std::string& asked)
            : name(name)
            , asked(asked)
        {
        }
        BOOL PreTranslateMessage(MSG* message) override
        {
            if (message->message == WM_KEYDOWN)
                asked += name;
            return FALSE;
        }
        const char* name;
        std::string& asked;
    };
    struct CThread : CWinThread {
        // The main window is found through the thread object, so this one has to take over the
        // current thread.
        CThread() { AdoptThisThread(); }
    } thread;
    auto main = std::make_unique<COffered>("M", asked);
    COffered outer("O", asked), inner("I", asked);
    thread.m_pMainWnd = main.get();
    main->CreateEx(0, nullptr, "", WS_POPUP, CRect(), nullptr, 0);
    outer.Create(nullptr, "", WS_VISIBLE, CRect(), &m_top, 1);
    inner.Create(nullptr, "", WS_VISIBLE, CRect(), &outer, 1);
    inner.SetFocus();
    Key('A');
    // The order is the focus, its parents, then the main window, which is no parent of these.
    // m_top leaves no letter, being a plain CWnd.
    EXPECT_EQ(asked, "IOM");
    // Deletes the main window while the thread lives on; the next key must not be offered to it.
    main.reset();
    Key('B');
    EXPECT_EQ(asked, "IOMIO");
}

TEST_F(Input, TheFocusReturnsWithItsWindow)
{
    m_right.SetFocus();
    CWnd dialog;
    dialog.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), &m_top, 0);
    EXPECT_EQ(CWnd::GetFocus(), &dialog);
    dialog.DestroyWindow();
    EXPECT_EQ(CWnd::GetActiveWindow(), &m_top);
    // The focus goes back to the child that had it, not to the top-level window itself.
    EXPECT_EQ(CWnd::GetFocus(), &m_right);
}

TEST_F(Input, KeysReturnToTheWindowThatHadThemAndNotToOneThatLiesOnTop)
{
    CWnd onTop, notice;
    // Being topmost, onTop lies above m_top when the notice is hidden, so a choice by stacking
    // order would activate it.
    for (auto* window : { &onTop, &notice })
        window->CreateEx(WS_EX_TOPMOST, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
    m_right.SetFocus();
    notice.SetActiveWindow();
    notice.ShowWindow(SW_HIDE);
    EXPECT_EQ(CWnd::GetActiveWindow(), &m_top);
    EXPECT_EQ(CWnd::GetFocus(), &m_right);
}

TEST_F(Input, KeysReturnToTheWindowThatHadThemThoughTheNoticeBelongsToItsOwner)
{
    for (CWnd* owner : { static_cast<CWnd*>(&m_top), static_cast<CWnd*>(nullptr) }) { // as that of a ladder
        CWnd form, notice;
        // Created before the form, so that the form is active when the notice takes over. The
        // notice belongs to m_top, yet hiding it must lead back to the form.
        notice.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), &m_top, 0);
        form.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), owner, 0);
        notice.SetActiveWindow();
        notice.ShowWindow(SW_HIDE);
        EXPECT_EQ(CWnd::GetActiveWindow(), &form);
        form.ShowWindow(SW_HIDE);
        EXPECT_EQ(CWnd::GetActiveWindow(), &m_top);
    }
}

TEST_F(Input, AWindowThatIsDisabledForAMomentKeepsTheKeysFromThoseBesideIt)
{
    CWnd notice;
    notice.CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 50, 50), &m_top, 0);
    notice.ShowWindow(SW_SHOWNOACTIVATE);
    auto activate = [&] {
        DisplayEvents::Activated(m_top, true);
        PumpWaitingMessages();
    };
    m_right.SetFocus();
    m_top.EnableWindow(FALSE);
    // A disabled m_top stays active when the display says so, instead of handing over to the
    // notice, which is enabled.
    activate();
    EXPECT_EQ(CWnd::GetActiveWindow(), &m_top);
    notice.SetActiveWindow();
    activate();
    // While disabled, m_top can be active but has no focus to give; m_right gets it back on
    // enabling.
    EXPECT_EQ(CWnd::GetFocus(), nullptr);
    m_top.EnableWindow(TRUE);
    EXPECT_EQ(CWnd::GetFocus(), &m_right);
}

TEST_F(Input, ANoticeThatClosesBesideADialogGivesTheKeysToTheDialog)
{
    // Static, because the timer callback is a plain function pointer and its lambda can't capture.
    // The active window is noted inside the modal loop, as m_top is active again once RunModal has
    // returned.
    static CWnd *notice, *active;
    CWnd dialog, beside;
    notice = &beside;
    for (auto* window : { &dialog, &beside })
        window->CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 50, 50), &m_top, 0);
    SetTimer(dialog, 1, 0, [](HWND window, UINT, UINT_PTR, DWORD) {
        notice->ShowWindow(SW_SHOW);
        notice->ShowWindow(SW_HIDE);
        active = CWnd::GetActiveWindow();
        EndModal(window, IDOK);
    });
    // Makes the timer due before the loop starts, so the callback runs as soon as RunModal handles
    // messages.
    MoveClock(20'000);
    RunModal(dialog, { m_top });
    EXPECT_EQ(active, &dialog);
    EXPECT_EQ(CWnd::GetActiveWindow(), &m_top);
}

TEST_F(Input, APressBesideAMinimisedDialogBringsItBackWithItsKeys)
{
    struct Dialog : CListener {
        using CListener::CListener;
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            // WM_KICKIDLE comes from the idle modal loop, so the steps below run inside it. The
            // function is taken out before it is called, because it pumps messages itself and
            // could get here again.
            if (message == WM_KICKIDLE && use)
                std::exchange(use, {})();
            return CListener::WindowProc(message, wParam, lParam);
        }
        std::function<void()> use;
    } dialog("D", m_log, WM_KEYDOWN, WM_KEYDOWN);
    dialog.CreateEx(0, nullptr, "", WS_POPUP, CRect(0, 0, 50, 50), &m_top, 0);
    dialog.use = [&] {
        auto& shown = *m_display.windows[dialog];
        DisplayEvents::StateChanged(dialog, SIZE_MINIMIZED);
        DisplayEvents::Activated(dialog, false);
        DisplayEvents::Activated(m_top, true);
        Key(VK_RETURN);
        EXPECT_EQ(m_log, "") << "nobody sees what it asks";
        EXPECT_EQ(shown.state, 0);
        // m_top is disabled during the modal loop, so the press reaches no listener. It makes the
        // program ask the display to restore the dialog instead.
        Mouse(Kind::Press, { 10, 10 }, VK_LBUTTON);
        EXPECT_EQ(shown.state, SW_RESTORE);
        // The fake only notes the request, so the test has to report the new state itself.
        DisplayEvents::StateChanged(dialog, SIZE_RESTORED);
        PumpWaitingMessages();
        MoveClock(HandDelay);
        Key(VK_RETURN);
        EXPECT_EQ(m_log, "D:100");
        EndModal(dialog, IDOK);
    };
    RunModal(dialog, { m_top });
}

TEST_F(Input, AWindowThatWasShownSinceKeepsTheApplicationActive)
{
    std::string log;
    CListener notice("notice", log, WM_ACTIVATEAPP, WM_ACTIVATEAPP);
    notice.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), &m_top, 0);
    // Nothing is pumped between showing the notice and this report. The report is thus out of date
    // when it is handled, and no WM_ACTIVATEAPP may follow from it.
    DisplayEvents::ApplicationActivated(false);
    PumpWaitingMessages();
    EXPECT_EQ(log, "");
}

TEST_F(Input, ANoticeThatIsClosedMeanwhileGivesThemToNoOtherWindow)
{
    CWnd onTop, notice;
    for (auto* window : { &onTop, &notice })
        window->CreateEx(WS_EX_TOPMOST, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), nullptr, 0);
    m_right.SetFocus();
    m_top.EnableWindow(FALSE);
    notice.SetActiveWindow();
    notice.ShowWindow(SW_HIDE);
    // The disabled m_top is preferred to onTop, which is enabled and lies higher. It becomes
    // active without the focus, and enabling it gives the focus back to m_right.
    EXPECT_EQ(CWnd::GetActiveWindow(), &m_top);
    EXPECT_EQ(CWnd::GetFocus(), nullptr);
    m_top.EnableWindow(TRUE);
    EXPECT_EQ(CWnd::GetFocus(), &m_right);
}

TEST_F(Input, AHiddenWindowThatIsReportedActiveTooLateGetsNoKeys)
{
    CWnd notice;
    notice.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 50, 50), &m_top, 0);
    // This report is only queued here. When it is handled the notice is already hidden, so it must
    // not take the activation from m_top.
    DisplayEvents::Activated(notice, true);
    notice.ShowWindow(SW_HIDE);
    PumpWaitingMessages();
    EXPECT_EQ(CWnd::GetActiveWindow(), &m_top);
}
