/*
 * Checks that work handed to RunWhenFree, and a caller in WaitUntilTyped, are both held back after
 * a key is typed, on a clock that the test advances.
 */
#include "shell/WhenFree.h"
#include "platform/testing/app.h"
#include "platform/testing/clock.h"
#include "platform/testing/inject.h"
#include "shell/tests/PlainFrames.h"

#include <gtest/gtest.h>

namespace {

struct Later : CWnd {
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        // The comma yields 0 once run has returned; run must be set before WM_USER arrives, as an
        // empty std::function throws.
        return message == WM_USER ? (run(), 0) : CWnd::WindowProc(message, wParam, lParam);
    }
    std::function<void()> run;
};

}

TEST(RunWhenFree, NeverTakesTheKeysThatTheUserIsTyping)
{
    TestApp app;
    TestClock clock;
    TestUser user(app);
    struct Frames : PlainFrameMgr {
        Frames()
        {
            window.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 100, 100), nullptr, 0);
            SetFrameMgr(this);
        }
        ~Frames() override
        {
            SetFrameMgr(nullptr);
            window.DestroyWindow();
        }
        CWnd* GetWnd() override { return &window; }
        Later window;
    } frames;
    frames.window.SetForegroundWindow();
    bool isDone = false;
    user.Type("6");
    RunWhenFree([&] { isDone = true; });
    // At the last check the first key is 9000 old and the work still waits, so each key has to
    // start the wait anew.
    for (char digit : { '2', '6', '5' }) {
        clock.Advance(app, 3000);
        user.Type({ &digit, 1 });
        EXPECT_FALSE(isDone);
    }
    clock.Advance(app, 6000);
    EXPECT_TRUE(isDone);

    // Whoever awaits an answer waits, too.
    isDone = false;
    user.Type("6");
    frames.window.run = [&] {
        clock.Advance(app, 4000);
        isDone = true;
        clock.Advance(app, 2000);
    };
    // Posted, not sent, so that run is called from within the wait.
    frames.window.PostMessage(WM_USER);
    WaitUntilTyped();
    EXPECT_TRUE(isDone);
}
