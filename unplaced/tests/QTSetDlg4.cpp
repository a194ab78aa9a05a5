/*
 * Checks how the quick trade options treat the quantity when OK is pressed. Answers are queued
 * before DoModal, because that call doesn't return until the dialog has closed.
 */
#include "unplaced/QTSetDlg4.h"
#include "demo/testing/TestDealing.h"
#include "platform/ctl/button.h"
#include "platform/testing/modal.h"

#include <gtest/gtest.h>

namespace {

struct QuickTradeOptions : TestQuotes, testing::Test {
    CQTModeData4 settings;
    ModalUser answers;
};

}

TEST_F(QuickTradeOptions, RefuseAQuantityThatIsTooLarge)
{
    // 499 is the largest quantity accepted; 0 and an empty field pass too.
    for (auto [text, fits] : { std::pair("499", true), { "500", false }, { "0", true }, { "", true } }) {
        answers.OnNext([&](CWnd& dialog) {
            dialog.SetDlgItemText(1128, text);
            dialog.SendDlgItemMessage(IDOK, BM_CLICK);
        });
        // A refusal opens a message box, which needs an answer of its own.
        if (!fits)
            answers.AnswerNext(IDOK);
        EXPECT_EQ(CQTSetDlg4(nullptr, settings).DoModal() == IDOK, fits) << text;
        EXPECT_TRUE(answers.IsDone());
    }
}

TEST_F(QuickTradeOptions, MayGoWithALogoutWhileARefusalStandsOpen)
{
    CWnd* open = nullptr;
    answers.OnNext([&](CWnd& dialog) {
        open = &dialog;
        dialog.SetDlgItemText(1128, "500");
        dialog.SendDlgItemMessage(IDOK, BM_CLICK);
    });
    answers.OnNext([&](CWnd& box) {
        // Destroys the dialog beneath its own message box; closing the box then returns to code
        // whose window is gone.
        open->DestroyWindow();
        box.SendMessage(WM_COMMAND, IDOK);
    });
    EXPECT_NE(CQTSetDlg4(nullptr, settings).DoModal(), IDOK);
    EXPECT_TRUE(answers.IsDone());
}
