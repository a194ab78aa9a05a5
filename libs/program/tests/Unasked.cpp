/*
 * Opens real boxes over two visible frames and checks where they stand, which frame owns them and
 * what they answer. The frames begin in the same place, so a test for the nearest one moves them
 * apart first. Boxes are answered by WM_COMMAND, as a click would do, and timers act from within
 * the message loops that block a test.
 */
#include "libs/program/Unasked.h"
#include "platform/dlg/msgbox.h"
#include "platform/testing/app.h"
#include "platform/testing/modal.h"
#include "platform/toolkit/core/DrawHelpers.h"
#include "platform/toolkit/notice/PopupStack.h"
#include "platform/win/hand.h"
#include "platform/win/modal.h"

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

    // Declared before the frames, so that it is built first and outlives them.
    TestApp app;
    CWnd first, second;
};

}

TEST_F(Unasked, WaitsInAnotherFrameWhenItsOwnIsClosed)
{
    std::vector<int> answers;
    HWND last = nullptr;
    for (auto* text : { "甲", "乙", "丙" })
        last = ShowUnasked(&first, text, MB_OK, [&](int button) { answers.push_back(button); });
    ::ShowWindow(last, SW_HIDE); // until its client comes back
    // Hidden before MoveUnasked, which looks for a visible frame and so finds the second.
    first.ShowWindow(SW_HIDE);
    MoveUnasked(first);
    first.DestroyWindow();
    EXPECT_TRUE(answers.empty());
    ASSERT_TRUE(FindUnasked());
    EXPECT_EQ(FindUnasked()->GetTopLevelOwner(), &second);
    FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    // It has gone to the other frame with the rest, but a box that was hidden must not be shown by
    // the move.
    EXPECT_FALSE(::IsWindowVisible(last));
    second.DestroyWindow();
    // One box was clicked. The other two, the hidden one included, are destroyed with their new
    // owner and answer 0.
    EXPECT_EQ(answers, (std::vector<int> { IDOK, 0, 0 }));
}

TEST_F(Unasked, WaitsWhileTheProgramHides)
{
    // From here on boxes are made but kept in the waiting list instead of being shown.
    HideNotices(true);
    for (auto* frame : { &first, &second })
        frame->ShowWindow(SW_HIDE);
    auto box = ShowUnasked(&first, "甲"), ofAnother = ShowUnasked(&first, "乙");
    RevealUnasked(box, true);
    // Takes the box off the waiting list, so RevealWaiting passes it over. The call before takes
    // its box off too, but puts it back, as it isn't visible yet.
    RevealUnasked(ofAnother, false);
    EXPECT_FALSE(FindUnasked());

    HideNotices(false);
    second.ShowWindow(SW_SHOW);
    RevealWaiting();
    EXPECT_TRUE(::IsWindowVisible(box));
    // The first frame is still hidden, so the box must have changed its owner.
    EXPECT_EQ(CWnd::FromHandle(box)->GetTopLevelOwner(), &second) << "or it would lie below that";
    EXPECT_FALSE(::IsWindowVisible(ofAnother));
}

// As ladders do, of which each frame may have another client's.
TEST_F(Unasked, StandsInTheFrameBelowAWindowThatBelongsToNone)
{
    second.MoveWindow(400, 0, 400, 300);
    CWnd manager, ladder;
    manager.CreateEx(0, nullptr, "", WS_POPUP, CRect(), nullptr, 0);
    // Its owner is invisible, so the owner gives no frame and the overlap has to decide.
    ladder.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(), &manager, 0);
    for (auto* frame : { &first, &second }) {
        // The ladder shares 100 x 100 = 10,000 pixels with the frame it is put on and none with
        // the other.
        ladder.MoveWindow(CXTPWindowRect(frame).left + 50, 50, 100, 100);
        ShowUnasked(&ladder, "甲");
        ASSERT_TRUE(FindUnasked());
        EXPECT_EQ(FindUnasked()->GetTopLevelOwner(), frame);
        FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    }
    manager.DestroyWindow();
}

TEST_F(Unasked, MovesOffAnOrderFormThatOpensBelow)
{
    ShowUnasked(&first, "甲");
    auto* box = FindUnasked();
    ASSERT_TRUE(box);
    CXTPWindowRect before(box);
    NoteLook();
    UncoverOrderForms();
    // Nothing overlaps the box yet, so it must neither move nor count as one that has just come.
    EXPECT_EQ(CXTPWindowRect(box), before);
    EXPECT_FALSE(HasJustCome(*box));

    CWnd form;
    // Takes the very place of the box, so that a box that stands still fails.
    form.CreateEx(WS_EX_KEEPSCLEAR, nullptr, "", WS_POPUP | WS_VISIBLE, before, &first, 0);
    UncoverOrderForms();
    EXPECT_FALSE(CRect().IntersectRect(CXTPWindowRect(box), before));
    EXPECT_TRUE(HasJustCome(*box)) << "whoever presses there now means what it covers";

    auto area = CXTPDrawHelpers::GetWorkArea(&first);
    // Leaves a free strip 20 pixels wide at the left edge, too narrow for the box. It still
    // overlaps the form there, which is why it must become topmost.
    form.MoveWindow(area.left + 20, area.top, area.Width() - 20, area.Height());
    UncoverOrderForms();
    EXPECT_EQ(CXTPWindowRect(box).left, area.left) << "where it hides least of the form";
    EXPECT_TRUE(box->GetExStyle() & WS_EX_TOPMOST) << "which may be pinned";

    constexpr int Gap = 20;
    CWnd lower;
    lower.CreateEx(WS_EX_KEEPSCLEAR, nullptr, "", WS_POPUP | WS_VISIBLE, area, &first, 0);
    form.MoveWindow(area.left, area.top, area.Width(), area.Height() / 2);
    // The forms leave a free band of 20 pixels across the middle. The box is centred on the upper
    // edge of that band, so it covers less of the forms than it would in a corner.
    lower.MoveWindow(area.left, area.CenterPoint().y + Gap, area.Width(), area.Height() / 2);
    before.MoveToXY(area.CenterPoint().x, area.CenterPoint().y - before.Height() / 2);
    box->MoveWindow(before);
    first.SetActiveWindow(); // no form is in use
    UncoverOrderForms();
    EXPECT_EQ(CXTPWindowRect(box), before) << "no corner is better";
    lower.DestroyWindow();
    box->SendMessage(WM_COMMAND, IDOK);
    form.DestroyWindow();
}

// As a page's question does beside the confirmation of an order, which would leave only after its answer.
TEST_F(Unasked, HoldsUpNoDialogThatTheUserHasAnswered)
{
    // Static, since a timer's callback is a plain function and can't capture. The -1 tells a
    // question never asked from the answer 0.
    static int answer;
    answer = -1;
    // Runs in the message loop of the MessageBox below. The IDYES is posted before AskUnasked
    // starts its own loop, so that inner loop delivers it and must then give up with 0.
    first.SetTimer(1, 1, [](HWND window, UINT, UINT_PTR id, DWORD) {
        ::KillTimer(window, id);
        ::PostMessage(GetModalWindows().back(), WM_COMMAND, IDYES, 0);
        answer = AskUnasked(nullptr, "甲", MB_YESNO);
    });
    constexpr UINT LaterMs = 500;
    // A way out if the wait doesn't end: after 500 ms this answers IDYES, and the test fails on
    // `answer` instead of hanging.
    second.SetTimer(1, LaterMs, [](HWND window, UINT, UINT_PTR id, DWORD) {
        ::KillTimer(window, id);
        if (auto* box = FindUnasked())
            box->SendMessage(WM_COMMAND, IDYES);
    });
    EXPECT_EQ(MessageBox(&first, "乙", "", MB_YESNO), IDYES);
    EXPECT_EQ(answer, 0);
    EXPECT_FALSE(FindUnasked());
}

TEST_F(Unasked, StandsBesideTheDialogThatItComesFrom)
{
    CWnd dialog;
    // Fills the whole work area, so the box can't avoid it and has to be topmost.
    dialog.CreateEx(0, nullptr, "", WS_POPUP | WS_VISIBLE, CXTPDrawHelpers::GetWorkArea(&first), &first, 0);
    ShowUnasked(&dialog, "甲");
    ASSERT_TRUE(FindUnasked());
    EXPECT_TRUE(FindUnasked()->GetExStyle() & WS_EX_TOPMOST) << "where there is no room beside it";
    FindUnasked()->SendMessage(WM_COMMAND, IDOK);

    // Now there is room beside the dialog, so the box may not touch it.
    dialog.MoveWindow(0, 0, 400, 300);
    ShowUnasked(&dialog, "乙");
    EXPECT_FALSE(CRect().IntersectRect(CXTPWindowRect(FindUnasked()), CXTPWindowRect(&dialog)));
    FindUnasked()->SendMessage(WM_COMMAND, IDOK);
    dialog.DestroyWindow();
}

TEST_F(Unasked, ADialogStaysWhereTheUserHasPutIt)
{
    CWnd form;
    form.CreateEx(WS_EX_KEEPSCLEAR, nullptr, "", WS_POPUP | WS_VISIBLE, CRect(0, 0, 400, 300), &first, 0);
    CDialog dialog;
    ASSERT_TRUE(dialog.CreateIndirect({ .rect = { 0, 0, 100, 50 }, .style = WS_POPUP | WS_CAPTION }, &first));
    ShowUnasked(dialog, &first);
    EXPECT_FALSE(CRect().IntersectRect(CXTPWindowRect(&dialog), CXTPWindowRect(&form)));
    // Puts the dialog back over the form by hand. As it is visible, the second ShowUnasked must
    // leave it there.
    dialog.SetWindowPos(nullptr, 100, 100, 0, 0, SWP_NOSIZE | SWP_NOZORDER);
    CXTPWindowRect chosen(&dialog);
    ShowUnasked(dialog, &first);
    EXPECT_EQ(CXTPWindowRect(&dialog), chosen);
    dialog.DestroyWindow();
    form.DestroyWindow();
}

TEST_F(Unasked, ADialogThatCanBeSizedIsRatherLowerThanOverAnOrderForm)
{
    struct Sizable : CDialog {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            // Windows asks by this message how small the window may become; 100 is the least
            // height.
            if (message == WM_GETMINMAXINFO)
                reinterpret_cast<MINMAXINFO*>(lParam)->ptMinTrackSize.y = 100;
            return CDialog::WindowProc(message, wParam, lParam);
        }
    } dialog;
    auto area = CXTPDrawHelpers::GetWorkArea(&first);
    CWnd form;
    form.CreateEx(WS_EX_KEEPSCLEAR, nullptr, "", WS_POPUP | WS_VISIBLE, area, &first, 0);
    ASSERT_TRUE(dialog.CreateIndirect({ .rect = { 0, 0, 100, 50 }, .style = WS_POPUP | WS_THICKFRAME }, &first));
    // The dialog is 300 high. With 150 free it shrinks to 150; with 90 it stops at its minimum of
    // 100 and covers 10 pixels of the form.
    for (int room : { 150, 90 }) {
        form.MoveWindow(area.left, area.top + room, area.Width(), area.Height() - room);
        // ShowUnasked places only a dialog that isn't visible, so it is hidden for each round.
        dialog.ShowWindow(SW_HIDE);
        dialog.MoveWindow(area.left, area.top, 200, 300);
        ShowUnasked(dialog, &first);
        CXTPWindowRect place(&dialog);
        EXPECT_EQ(place.top, area.top);
        EXPECT_EQ(place.Height(), std::max(room, 100));
    }
    dialog.DestroyWindow();
    form.DestroyWindow();
}

TEST_F(Unasked, KeepsNobodyWaitingWhenTheProgramEnds)
{
    EXPECT_FALSE(EndUnaskedWaits());
    static bool wasWaiting;
    // Fires inside the loop of AskUnasked and destroys its question, which ends the wait with 0.
    // The |= keeps the first success, as later ticks may find no question.
    first.SetTimer(1, 1, [](HWND, UINT, UINT_PTR, DWORD) { wasWaiting |= EndUnaskedWaits(); });
    EXPECT_EQ(AskUnasked(&first, "甲", MB_YESNO), 0);
    EXPECT_TRUE(wasWaiting);
}
