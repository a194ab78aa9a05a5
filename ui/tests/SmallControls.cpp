/*
 * Types into the edit box and clicks on the link as a user would, then looks at the text left in
 * the box or at the messages that reached the parent. Parent notes the two kinds of click message
 * before it passes them on to CWnd.
 */
#include "ui/HyperlinkStatic.h"
#include "ui/UIEditBox.h"

#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"

#include <gtest/gtest.h>

namespace {

class Parent : public CWnd {
public:
    Parent() { CreateEx(0, AfxRegisterWndClass(0), "", WS_POPUP | WS_VISIBLE, 0, 0, 300, 100, nullptr, nullptr); }
    // Destroyed here, while the override of WindowProc and the list of clicks still exist.
    ~Parent() override { DestroyWindow(); }
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_HYPERLINK_CLICKED || message == WM_LBUTTONDOWN)
            clicks.push_back({ message, wParam, lParam });
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::vector<std::tuple<UINT, WPARAM, LPARAM>> clicks;
};

}

TEST(UIEditBox, TakesNoLettersAndChangesNoNumber)
{
    TestApp app;
    TestUser user(app);
    Parent parent;
    CUIEditBox box;
    box.Create(WS_VISIBLE, { 0, 0, 100, 20 }, &parent, 1);
    auto type = [&](const char* text) {
        box.SetWindowText("");
        user.Click(box);
        user.Type(text);
        CString typed;
        box.GetWindowText(typed);
        return typed;
    };
    EXPECT_EQ(type(".5"), ".5");
    // The minus, the letter and the space are dropped, while the comma and both dots stay: what
    // remains need not be a number.
    EXPECT_EQ(type("-1,2a .5.7"), "1,2.5.7");
    // A character that arrives through Commit must leave the text as it was, too.
    user.Commit("二");
    CString text;
    box.GetWindowText(text);
    EXPECT_EQ(text, "1,2.5.7");
    EXPECT_EQ(box.SendMessage(WM_PRINT), 0);
}

TEST(HyperlinkStatic, TellsItsParentWhatWasClicked)
{
    TestApp app;
    TestUser user(app);
    Parent parent;
    CHyperlinkStatic link;
    link.Create("", WS_CHILD | WS_VISIBLE, { 10, 10, 110, 40 }, &parent, 7);
    link.SetText("設定 & 條件");
    // The ampersand has to show as itself and not turn into an underline.
    EXPECT_TRUE(ShowsText(link, "設定 & 條件"));
    user.Click(link, { 20, 5 });
    // A link that can't be clicked lets the parent have the plain button message. Its point is
    // still 20, 5, counted from the link's corner and not from the parent's.
    link.SetClickable(false);
    user.Click(link, { 20, 5 });
    ASSERT_EQ(parent.clicks.size(), 2U);
    EXPECT_EQ(parent.clicks[0], std::tuple(WM_HYPERLINK_CLICKED, 7U, reinterpret_cast<LPARAM>(&link)));
    EXPECT_EQ(parent.clicks[1], std::tuple(WM_LBUTTONDOWN, WPARAM(MK_LBUTTON), MAKELPARAM(20, 5)));
}
