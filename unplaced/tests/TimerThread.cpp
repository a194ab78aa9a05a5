/*
 * Checks that a timer thread refuses to start for a receiver without a window, posts its message
 * again and again once the window exists, and counts its suspensions.
 */
#include "unplaced/TimerThread.h"
#include "platform/win/wnd.h"

#include <gtest/gtest.h>

TEST(CTimerThread, PostsUntilStopped)
{
    class Receiver : public CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            count += message == WM_USER + 1;
            return CWnd::WindowProc(message, wParam, lParam);
        }

    public:
        int count = 0;
    } window;
    CTimerThread timer;
    EXPECT_FALSE(timer.Start(&window, WM_USER + 1, 1));
    ASSERT_TRUE(window.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0));
    ASSERT_TRUE(timer.Start(&window, WM_USER + 1, 1));
    MSG message;
    while (window.count < 3 && GetMessage(&message))
        DispatchMessage(&message);
    // Suspend and Resume are expected to give the count from before the call: 0, 1, then 2. One
    // suspension is therefore still in force when Stop is called.
    EXPECT_EQ(timer.Suspend(), 0);
    EXPECT_EQ(timer.Suspend(), 1);
    EXPECT_EQ(timer.Resume(), 2);
    timer.Stop();
    window.DestroyWindow();
}
