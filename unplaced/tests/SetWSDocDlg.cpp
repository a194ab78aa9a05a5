/*
 * Checks that the dialog reports its answer a single time and then hides.
 */
#include "unplaced/SetWSDocDlg.h"
#include "platform/ctl/button.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/owner.h"

#include <gtest/gtest.h>

TEST(SetWSDocDlg, OffersTheLastPagesOnce)
{
    TestApp app;
    // The dialog's template is looked up in this module, so it must be set before Create.
    AfxSetResourceHandle(LoadLibrary("qoVersion"));
    Owner owner;
    int answers = 0;
    bool opens = false;
    CSetWSDocDlg dialog([&](bool opensPages) {
        ++answers;
        opens = opensPages;
    });
    ASSERT_TRUE(dialog.Create(CSetWSDocDlg::TemplateId, &owner));
    dialog.ShowWindow(SW_SHOW);
    app.Pump();
    dialog.SendDlgItemMessage(IDOK, BM_CLICK);
    // Comes after the answer was given, so it must neither count again nor turn it into a no.
    dialog.SendDlgItemMessage(IDCANCEL, BM_CLICK);
    EXPECT_EQ(answers, 1);
    EXPECT_TRUE(opens);
    EXPECT_FALSE(dialog.IsWindowVisible());
    dialog.DestroyWindow();
}
