/*
 * Destroying the frame must close the shown notice and must not bring up the one queued behind it.
 */
#include "libs/web/PageNotices.h"

#include "platform/testing/app.h"
#include "platform/testing/modal.h"

#include <gtest/gtest.h>

TEST(PageNotices, GoWithTheLastFrame)
{
    TestApp app;
    CWnd frame;
    frame.CreateEx(0, nullptr, "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    PageNotices notices(frame);
    notices.Add("甲", "");
    notices.Add("乙", "");
    ASSERT_TRUE(FindUnasked());
    frame.DestroyWindow();
    EXPECT_FALSE(FindUnasked());
}
