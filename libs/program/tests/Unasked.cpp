#include "libs/program/Unasked.h"
#include "platform/testing/app.h"
#include "platform/testing/modal.h"

#include <gtest/gtest.h>

namespace {

struct Unasked : testing::Test {
    Unasked()
    {
        for (auto* frame : { &first, &second })
            frame->CreateEx(0, nullptr, "", WS_OVERLAPPEDWINDOW | WS_VISIBLE, CRect(0, 0, 400, 300), nullptr, 0);
    }
    ~Unasked() override
    {
        first.DestroyWindow();
        second.DestroyWindow();
    }

    TestApp app;
    CWnd first, second;
};

}

TEST_F(Unasked, WaitsInAnotherFrameWhenItsOwnIsClosed)
{
    std::vector<int> answers;
    for (auto* text : { "甲", "乙" })
        ShowUnasked(&first, text, MB_OK, [&](int button) { answers.push_back(button); });
    first.ShowWindow(SW_HIDE);
    MoveUnasked(first);
    first.DestroyWindow();
    EXPECT_TRUE(answers.empty());
    ASSERT_TRUE(FindUnasked());
    EXPECT_EQ(FindUnasked()->GetTopLevelOwner(), &second);
    FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    second.DestroyWindow();
    EXPECT_EQ(answers, (std::vector { IDOK, 0 }));
}

TEST_F(Unasked, KeepsNobodyWaitingWhenTheProgramEnds)
{
    EXPECT_FALSE(EndUnaskedWaits());
    static bool wasWaiting;
    first.SetTimer(1, 1, [](HWND, UINT, UINT_PTR, DWORD) { wasWaiting |= EndUnaskedWaits(); });
    EXPECT_EQ(AskUnasked(&first, "甲", MB_YESNO), 0);
    EXPECT_TRUE(wasWaiting);
}
