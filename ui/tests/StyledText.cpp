/*
 * Shows ten short paragraphs in a window too low for them, follows a link with the mouse and
 * scrolls with keys. What is in sight is judged by the text drawn, and the address of the link by
 * the message that the parent gets.
 */
#include "libs/web/HtmlCtrl.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "ui/StyledTextWnd.h"

#include <gtest/gtest.h>

TEST(StyledText, KeysScrollItAndAClickedLinkGoesToTheParent)
{
    struct Parent : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_HTML_OPENOUTSIDE)
                opened = reinterpret_cast<const char*>(wParam);
            return CWnd::WindowProc(message, wParam, lParam);
        }
        CString opened;
    };
    TestApp app;
    TestUser user { app };
    Parent parent;
    parent.CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, 0, 0, 300, 100, nullptr, nullptr);
    CStyledTextWnd text;
    ASSERT_TRUE(text.Create(parent, 1));
    text.MoveWindow(0, 0, 300, 100);
    text.SetHtml("<p><a href='http://a/'>first</a></p><p>2<p>3<p>4<p>5<p>6<p>7<p>8<p>9<p>last</p>");
    auto shows = [&](const char* line) {
        // Pending messages go first, so that the look is at the window after its last change.
        app.Pump();
        return ShowsText(text, line);
    };
    EXPECT_TRUE(shows("first") && !shows("last"));
    user.Click(text, { 12, 16 });
    EXPECT_EQ(parent.opened, "http://a/");
    // More pages than the text has; scrolling must stop at the end with the last line in sight.
    for (int page = 0; page < 5; ++page)
        text.ScrollByKey(VK_NEXT);
    EXPECT_TRUE(shows("last") && !shows("first"));
    text.ScrollByKey(VK_UP);
    EXPECT_TRUE(shows("9"));
}
