/*
 * Runs the column set dialogs with a scripted user and checks what the title manager holds and
 * stores. The steps are registered before the call that opens a dialog, because that call returns
 * only when the dialog is closed.
 */
#include "libs/symbols/TitleDialogs.h"
#include "libs/controls/ListTools.h"
#include "platform/ctl/button.h"
#include "platform/file/care.h"
#include "platform/file/path.h"
#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/fulldisk.h"
#include "platform/testing/inject.h"
#include "platform/testing/modal.h"
#include "platform/testing/owner.h"
#include "platform/win/modal.h"

#include <gtest/gtest.h>

TEST(TitleDialogs, MakeChangeAndStoreColumnSets)
{
    TestApp app;
    TestUser user(app);
    Owner owner;
    AfxSetResourceHandle(LoadLibrary("qoVersion"));
    auto folder = GetTempFolder() + FormatText("/title-dialogs%d", getpid());
    DeleteFolder(folder);
    CQOTitleMgr titles;
    titles.Init(folder);
    int count = titles.GetCount();
    // Needs an open dialog, since back() on an empty list is undefined; so it is called only from
    // steps.
    auto top = [] { return static_cast<CDialog*>(CWnd::FromHandle(GetModalWindows().back())); };
    auto click = [&](int id) { top()->SendDlgItemMessage(id, BM_CLICK); };
    auto save = [&](const char* name) {
        if (auto* place = getenv("GALLERY"))
            SavePicture(*top(), (std::string(place) + "/" + name + ".png").c_str());
    };

    owner.Then([&] {
        top()->SetDlgItemText(1121, "我的欄位");
        top()->SetDlgItemText(1122, "成交值");
        click(1101); // behind the first column
        click(1102); // and below itself
        save("title-edit");
        click(static_cast<int>(IDOK));
    });
    ASSERT_TRUE(titles.DoTitleNewUI(&owner));
    ASSERT_EQ(titles.GetCount(), count + 1);
    EXPECT_EQ(titles.GetTitle(count)->GetName(), "我的欄位");
    // The new set starts as 1,2,48,78,79,52. The first click puts 158 behind column 1, the second
    // puts it below itself, which makes 158:158.
    EXPECT_EQ(titles.GetTitle(count)->GetFieldList(), "1,158:158,2,48,78,79,52");

    owner.Then([&] {
        // SYS02 is changed while SYS01 is being edited. Saving the edit must keep both, as the two
        // checks after it show.
        titles.SaveSysTitleList({ "SYS02", "", "1,2" }); // in another frame
        click(1105);
        // With the focus in this field, the first Enter adds the column and the next one closes
        // the dialog.
        top()->GetDlgItem(1122)->SetFocus();
        top()->SetDlgItemText(1122, "成交值");
        user.Key(VK_RETURN); // adds it
        user.Key(VK_RETURN);
    });
    EXPECT_TRUE(titles.DoTitleEditUI("SYS01", &owner));
    EXPECT_EQ(titles.GetTitle(0)->GetFieldList().Find("2,158,"), 0);
    EXPECT_EQ(titles.GetTitle(1)->GetFieldList(), "1,2");
    owner.Then([&] {
        save("title-list");
        user.Key(VK_ESCAPE);
    });
    EXPECT_FALSE(titles.DoTitleListUI(&owner));

    CQOTitleMgr again;
    again.Init(folder);
    EXPECT_EQ(again.GetCount(), count + 1);
    DeleteFolder(folder);
}

TEST(TitleDialogs, WhatCouldNotBeStoredGoesWithTheirCancel)
{
    constexpr int List = 1225, DeleteButton = 1104;
    TestApp app;
    AfxSetResourceHandle(LoadLibrary("qoVersion"));
    auto folder = CreatePrivateFolder();
    CQOTitleMgr titles;
    titles.Init(folder);
    auto sets = titles.GetTitleList();
    // The count before the new set is added is also the row where that set will stand.
    int last = titles.GetCount();
    sets.emplace_back("USR0001", "我的欄位", "1,2");
    ASSERT_TRUE(titles.SaveTitleList(sets));
    ModalUser user;
    user.OnNext([&](CWnd& dialog) {
        SelectRow(dynamic_cast<CListCtrl&>(*dialog.GetDlgItem(List)), last);
        // The answer is set up before the message is sent, because SendMessage returns only after
        // the question has been answered.
        user.AnswerNext(IDOK);
        dialog.SendMessage(WM_COMMAND, DeleteButton);
        // Saving fails while this object lives. OK therefore brings up a message, which the
        // prepared answer closes, and leaves the dialog open for the cancel.
        FullDisk disk;
        user.AnswerNext(IDOK);
        dialog.SendMessage(WM_COMMAND, IDOK);
        dialog.SendMessage(WM_COMMAND, IDCANCEL);
    });
    EXPECT_FALSE(titles.DoTitleListUI(nullptr));
    EXPECT_TRUE(user.IsDone());
    // The deleted set is there again, since the failed OK made the manager read its stored sets.
    EXPECT_EQ(titles.GetCount(), last + 1);
    EXPECT_FALSE(titles.HasUnsavedTitles()); // which the program's end would store
    DeleteFolder(folder);
}
