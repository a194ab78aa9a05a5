/*
 * Checks that the recycler destroys the windows given to it by the clock, not at once, and copes
 * with a null handle and a window already gone.
 */
#include "app/frame/BrowserRecycler.h"
#include "platform/testing/app.h"

#include <gtest/gtest.h>

TEST(BrowserRecycler, DestroysAWindowAtTheEvenMinuteAfterTheOdd)
{
    TestApp app;
    CWnd first, gone;
    for (auto* window : { &first, &gone })
        window->CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP, CRect(), nullptr, 0);
    CBrowserRecycler recycler;
    for (auto window : { first.m_hWnd, gone.m_hWnd, HWND() })
        recycler.Add(window);
    gone.DestroyWindow();
    // 59 lies in minute 0, 120 and 121 in minute 2, 180 and 239 in minute 3. Only 240 begins an
    // even minute after an odd one was seen.
    for (int second : { 59, 120, 121, 180, 239 })
        recycler.OnClockTick(second);
    EXPECT_NE(first.m_hWnd, nullptr);
    recycler.OnClockTick(240);
    EXPECT_EQ(first.m_hWnd, nullptr);
}
