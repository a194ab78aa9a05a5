/*
 * Drives real windows with injected input and window manager events, and checks what they receive,
 * report and show. A pane writes down the mouse, key and character messages it gets as short
 * texts, so a test can compare its log with the expected messages in their exact order. The
 * fixture opens a frame with a child pane inside it and pumps once before the test begins. Events
 * come in through the user object or the lower injection calls, and the latter need a pump or a
 * further user action before the result is read.
 */
#include "platform/backend/control.h"
#include "platform/backend/inject.h"
#include "platform/ctl/edit.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/win/hand.h"
#include "platform/win/ime.h"
#include "platform/win/record.h"

#include <gtest/gtest.h>

#include <future>
#include <semaphore>
#include <thread>
#include <unistd.h>

namespace {

class Pane : public CWnd {
public:
    std::vector<CString> log;
    COLORREF color = RGB(40, 60, 90);
    std::function<void()> onDown;

    BOOL Open(CWnd* parent, const CRect& rect)
    {
        // CS_DBLCLKS is what lets double clicks arrive: without it the second press would come as
        // a plain one. The rectangle counts from the parent's client area, or from the screen when
        // there is no parent.
        return CreateEx(0, AfxRegisterWndClass(CS_DBLCLKS), "pane",
            (parent ? WS_CHILD : WS_OVERLAPPEDWINDOW) | WS_VISIBLE, rect, parent, 7);
    }

private:
    void OnPaint()
    {
        CPaintDC dc(this);
        CRect rect;
        GetClientRect(rect);
        dc.FillSolidRect(rect, color);
        dc.SetTextColor(RGB(255, 255, 0));
        dc.SetBkMode(TRANSPARENT);
        dc.TextOut(10, 10, "台甲電 1085.00");
    }
    void Note(const char* what, CPoint point)
    {
        log.push_back(CString(FormatText("%s %d,%d", what, point.x, point.y)));
    }
    void OnLButtonDown(UINT, CPoint point)
    {
        // Noted before the callback, which may destroy this very window; nothing of the pane is
        // touched after it.
        Note("down", point);
        if (onDown)
            onDown();
    }
    void OnLButtonUp(UINT, CPoint point) { Note("up", point); }
    void OnLButtonDblClk(UINT, CPoint point) { Note("double", point); }
    BOOL OnMouseWheel(UINT, short delta, CPoint)
    {
        // The comma expression logs first and then returns TRUE, so the wheel counts as handled.
        return log.push_back(CString(FormatText("wheel %d", static_cast<int>(delta)))), TRUE;
    }
    void OnKeyDown(UINT key, UINT, UINT) { log.push_back(CString(FormatText("key %d", key))); }
    void OnChar(UINT character, UINT, UINT) { log.push_back(CString(FormatText("char %d", character))); }

    DECLARE_MESSAGE_MAP()
};

BEGIN_MESSAGE_MAP(Pane, CWnd)
ON_WM_PAINT()
ON_WM_LBUTTONDOWN()
ON_WM_LBUTTONUP()
ON_WM_LBUTTONDBLCLK()
ON_WM_MOUSEWHEEL()
ON_WM_KEYDOWN()
ON_WM_CHAR()
END_MESSAGE_MAP()

class WindowOnScreen : public testing::Test {
protected:
    void SetUp() override
    {
        // A failed assertion here keeps the test body from running. The child begins at 100,100 of
        // the frame, which the converted positions below depend on.
        ASSERT_TRUE(frame.Open(nullptr, { 50, 50, 450, 350 }));
        ASSERT_TRUE(child.Open(&frame, { 100, 100, 300, 200 }));
        child.color = RGB(120, 30, 30);
        app.Pump();
    }
    // Also runs after tests that have destroyed the frame themselves.
    void TearDown() override { frame.DestroyWindow(); }

    // Declared first, so that it is built before the user and the panes and destroyed after them.
    TestApp app;
    TestUser user { app };
    Pane frame;
    Pane child;
};

using Log = std::vector<CString>;

TEST_F(WindowOnScreen, ReceivesInputWhereItLies)
{
    user.Click(child, { 20, 30 });
    user.DoubleClick(child, { 20, 30 });
    // The second press of a double click comes as "double" in place of "down", and the single
    // click before it does not count as its first half.
    EXPECT_EQ(child.log, (Log { "down 20,30", "up 20,30", "down 20,30", "up 20,30", "double 20,30", "up 20,30" }));
    EXPECT_TRUE(frame.log.empty());

    user.Click(frame, { 20, 30 });
    EXPECT_EQ(frame.log, (Log { "down 20,30", "up 20,30" }));
}

TEST_F(WindowOnScreen, CapturesTheMouseBeyondItsEdges)
{
    user.Press(child, { 20, 30 });
    child.SetCapture();
    user.Release(frame, { 10, 10 });
    ReleaseCapture();
    // The release at 10,10 of the frame is told in the child's own coordinates: 10 - 100 = -90, so
    // positions must keep their sign.
    EXPECT_EQ(child.log, (Log { "down 20,30", "up -90,-90" }));
}

TEST_F(WindowOnScreen, SendsKeysToTheFocusAndTheWheelToWhatIsUnderThePointer)
{
    child.SetFocus();
    user.Key('A');
    user.Key(VK_F5);
    user.Key('C', { VK_CONTROL });
    user.Wheel(frame, { 5, 5 }, -2);
    // The letter key gives its code 65 and, without Shift, the small letter 97. F5 gives no
    // character, and Ctrl+C gives the control character 3.
    EXPECT_EQ(child.log, (Log { "key 65", "char 97", "key 116", "key 17", "key 67", "char 3" }));
    // Two notches of 120 each, downwards. They reach the frame although the child has the focus.
    EXPECT_EQ(frame.log, (Log { "wheel -240" }));
}

TEST_F(WindowOnScreen, CtrlAndAPrintedKeyTypeNothing)
{
    child.SetFocus();
    InjectKey(true, VK_CONTROL, "");
    InjectKey(true, VK_ADD, "+"); // as the display tells it
    InjectKey(false, VK_ADD, "+");
    InjectKey(false, VK_CONTROL, "");
    // The same key once more without Ctrl: only this press may yield the character 43.
    InjectKey(true, VK_ADD, "+");
    app.Pump();
    EXPECT_EQ(child.log, (Log { "key 17", "key 107", "key 107", "char 43" }));
}

TEST_F(WindowOnScreen, GetsTheKeysThatAnInputMethodReturns)
{
    // The field lies in the child's own display window, so the keys could end up in it instead of
    // in the child's messages.
    auto field = CreateTextEdit(*GetDisplayWindow(*FindRecord(child)), { .isMultiLine = true });
    child.SetFocus();
    app.Pump();
    NoteLook();
    for (int key : { VK_TAB, VK_RETURN })
        InjectReturnedKey(key, CString(static_cast<char>(key)));
    app.Pump();
    // One key and one character for each returned key, neither lost nor doubled.
    EXPECT_EQ(child.log, (Log { "key 9", "char 9", "key 13", "char 13" }));
    EXPECT_EQ(field->GetText(), "");
}

TEST_F(WindowOnScreen, GetsTheKeysBackThatAWindowManagerGivesToAnotherByItself)
{
    Pane ladder, notice, dialog;
    ladder.Open(nullptr, { 500, 50, 600, 150 });
    // Popups owned by the frame. They lack WS_VISIBLE and stay hidden until the steps below show
    // them.
    for (auto* window : { &notice, &dialog })
        window->CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(500, 200, 600, 300), &frame, 0);
    app.Pump();

    // It chooses the next window after one that has closed.
    frame.SetActiveWindow();
    dialog.ShowWindow(SW_SHOW);
    app.Pump();
    dialog.ShowWindow(SW_HIDE);
    app.Pump();
    // The ladder is activated without any act of the user, so the next key must still reach the
    // frame.
    InjectActivation(ladder);
    user.Key(VK_RIGHT);
    EXPECT_EQ(CWnd::GetActiveWindow(), &frame);

    // It gives them to what comes by itself, but the user may go there.
    notice.ShowWindow(SW_SHOWNOACTIVATE);
    InjectActivation(notice);
    user.Key(VK_RIGHT);
    EXPECT_EQ(CWnd::GetActiveWindow(), &frame);
    EXPECT_EQ(frame.log, (Log { "key 39", "key 39" }));
    // A click is the user's own choice, and so it does activate the notice.
    user.Click(notice, { 5, 5 });
    EXPECT_EQ(CWnd::GetActiveWindow(), &notice);
    EXPECT_TRUE(ladder.log.empty());
}

TEST_F(WindowOnScreen, GetsTheNextKeyAfterADialogThatClosedBeforeTheDisplayActivatedIt)
{
    Pane dialog;
    dialog.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(500, 200, 600, 300), &frame, 0);
    dialog.ShowWindow(SW_SHOW);
    // No pump since it was shown, so the display's answer to the showing can only come after the
    // window has gone.
    dialog.DestroyWindow();
    frame.SetActiveWindow();
    user.Key(VK_RIGHT);
    EXPECT_EQ(frame.log, (Log { "key 39" }));
}

TEST_F(WindowOnScreen, ShowsWhatWasPaintedAndChildrenAbove)
{
    EXPECT_TRUE(ShowsText(child, "台甲電 1085.00"));
    auto picture = TakePicture(frame);
    ASSERT_TRUE(picture);
    // Takes window coordinates and multiplies them by the scale: at scale 2, point 105,105 is read
    // at row 210, column 210. The picture is captured by reference, so the later one is read after
    // it is replaced.
    auto colorAt = [&](int x, int y) { return ToColor(picture->Row(y * picture->Scale())[x * picture->Scale()]); };
    EXPECT_EQ(colorAt(5, 5), frame.color);
    // Point 105,105 of the frame is 5,5 of the child, outside the text that starts at 10,10.
    EXPECT_EQ(colorAt(105, 105), child.color);

    child.ShowWindow(SW_HIDE);
    app.Pump();
    picture = TakePicture(frame);
    EXPECT_EQ(colorAt(105, 105), frame.color);
}

TEST_F(WindowOnScreen, FollowsItsEdgeWhileTheUserDragsIt)
{
    auto isAsWideAs = [this](int width) {
        CRect client;
        frame.GetClientRect(client);
        return client.Width() == width;
    };
    // Width 470 - 50 = 420. This first change may take several pumps, while each of the later ones
    // must be there after a single one.
    InjectBounds(frame, { 50, 50, 470, 350 });
    EXPECT_TRUE(app.PumpUntil([&] { return isAsWideAs(420); }));
    for (int width : { 440, 460, 430 }) {
        InjectBounds(frame, { 50, 50, 50 + width, 350 });
        app.Pump();
        EXPECT_TRUE(isAsWideAs(width)) << width;
    }
}

TEST_F(WindowOnScreen, IsWhereTheWindowManagerLeavesItInSilence)
{
    CRect before, after;
    frame.GetClientRect(before);
    frame.ClientToScreen(before);
    frame.SetWindowPos(nullptr, 0, 0, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    app.Pump();
    // The window asked for 0,0 but is told its old place, and must report that one again.
    InjectRefusedBounds(frame, before);
    EXPECT_TRUE(app.PumpUntil([&] {
        frame.GetClientRect(after);
        frame.ClientToScreen(after);
        return after == before;
    }));
}

TEST_F(WindowOnScreen, KeepsAFixedSizeWhenTheWindowManagerChangesIt)
{
    CWnd dialog;
    dialog.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_CAPTION, { 100, 100, 500, 400 }, &frame, 0);
    dialog.ShowWindow(SW_SHOW);
    app.Pump();
    auto getPlace = [&] {
        CRect place;
        dialog.GetWindowRect(place);
        return place;
    };
    auto before = getPlace();
    int width = TakePicture(dialog)->Width();
    InjectBounds(dialog, { 150, 120, 400, 300 });
    // Waits for the move, since the size would pass the checks below even before the event had
    // arrived.
    EXPECT_TRUE(app.PumpUntil([&] { return getPlace().TopLeft() != before.TopLeft(); }));
    EXPECT_EQ(getPlace().Size(), before.Size());
    EXPECT_EQ(TakePicture(dialog)->Width(), width);
}

TEST_F(WindowOnScreen, MayDieInAHandler)
{
    // Destroys the frame, and the child with it, while the child's own handler is still running.
    child.onDown = [this] { frame.DestroyWindow(); };
    user.Click(child, { 20, 30 });
    EXPECT_FALSE(frame.m_hWnd);
    EXPECT_FALSE(child.m_hWnd);
}

}

TEST_F(WindowOnScreen, MayHaveGoneWhenTheScaleChanges)
{
    RunInsideQt([&] {
        frame.DestroyWindow();
        app.Pump();
        // Two different values, so the scale changes at least once whatever it was before.
        for (double dots : { 120, 96 }) {
            InjectDotsPerInch(dots);
            app.Pump();
        }
    });
    EXPECT_FALSE(frame.m_hWnd);
}

TEST_F(WindowOnScreen, HandsACompositionOverToTheFieldThatTakesTheFocus)
{
    CEdit field;
    ASSERT_TRUE(field.Create(WS_CHILD | WS_VISIBLE, CRect(0, 0, 90, 20), &frame, 8));
    child.SetFocus();
    EXPECT_FALSE(DoesFocusCompose());
    // The style is set on the frame, yet it counts for the child that has the focus.
    frame.ModifyStyleEx(0, WS_EX_COMPOSES);
    EXPECT_TRUE(DoesFocusCompose());
    app.Pump();

    user.Commit("晶");
    EXPECT_EQ(child.log, (Log { "char 26230" })) << "no field took over";

    // Begun while the child has the focus. The field takes over the unfinished text and receives
    // the whole result.
    user.Compose("ㄐ");
    field.SetFocus();
    user.Compose("晶ㄩ");
    user.Commit("晶圓");
    user.Type("1");
    CString text;
    field.GetWindowText(text);
    EXPECT_EQ(text, "晶圓1");

    child.SetFocus();
    app.Pump();
    user.Commit("圓");
    EXPECT_EQ(child.log.back(), "char 22291");

    // What was begun stays there.
    CEdit other;
    ASSERT_TRUE(other.Create(WS_CHILD | WS_VISIBLE, CRect(0, 20, 90, 40), &frame, 9));
    user.Compose("ㄐ");
    field.SetFocus();
    user.Compose("晶");
    other.SetFocus();
    app.Pump();
    field.GetWindowText(text);
    // Between two fields nothing moves along: the unfinished character becomes text of the field
    // that is left.
    EXPECT_EQ(text, "晶圓1晶");
    other.GetWindowText(text);
    EXPECT_EQ(text, "");
}

TEST_F(WindowOnScreen, OfABusyThreadStandsThereAllTheSame)
{
    std::binary_semaphore isOpen { 0 }, isShown { 0 };
    auto busy = std::async(std::launch::async, [&] {
        CWnd other;
        other.CreateEx(0, AfxRegisterWndClass(0), "splash", WS_POPUP, { 500, 400, 600, 500 }, nullptr, 0);
        other.ShowWindow(SW_SHOWNA);
        isOpen.release();
        // This thread handles no messages while it waits. If the pump of the main thread depended
        // on it, the wait would end after five seconds with false instead of hanging forever.
        bool isInTime = isShown.try_acquire_for(std::chrono::seconds(5));
        other.DestroyWindow();
        return isInTime;
    });
    isOpen.acquire();
    app.Pump();
    isShown.release();
    EXPECT_TRUE(busy.get());
}

// In a process of its own, where no test has used the display before.
TEST(DisplayDeathTest, WakesInTimeWhenAnotherThreadHadTheFirstWindow)
{
    // This style starts the test program anew for the child process instead of continuing a fork
    // of it.
    GTEST_FLAG_SET(death_test_style, "threadsafe");
    auto waitOften = [] {
        TestApp app;
        std::thread([] { Pane().Open(nullptr, { 50, 50, 450, 350 }); }).join();
        // Ends the process by a signal if a wait never wakes, so the exit code below would not be
        // 0.
        alarm(10);
        for (int i = 0; i < 5; ++i) {
            app.Pump();
            WaitForMessages(20);
        }
        // Leaves at once, without destructors or exit handlers, so the code reports on the waits
        // alone.
        _exit(0);
    };
    EXPECT_EXIT(waitOften(), testing::ExitedWithCode(0), "");
}
