#include "util/PageDialogs.h"
#include "util/ColorListCtrl.h"

#include "platform/res/module.h"
#include "platform/testing/app.h"
#include "platform/testing/drawn.h"
#include "platform/testing/inject.h"
#include "platform/testing/owner.h"
#include "platform/toolkit/dialogs/ColorPicker.h"

#include <gtest/gtest.h>

namespace {

constexpr UINT Click = 0xF5;

class PageDialogTest : public testing::Test {
protected:
    PageDialogTest() { AfxSetResourceHandle(LoadLibrary("qoVersion")); }

    static void Save(CWnd& window, const char* name)
    {
        if (auto* folder = getenv("GALLERY"))
            SavePicture(window, (std::string(folder) + "/" + name + ".png").c_str());
    }

    TestApp app;
    TestUser user { app };
    Owner owner;
};

}

TEST_F(PageDialogTest, PrescribesOnlyWhatThePaneHas)
{
    CPageSetDlg dialog(&owner, 10);
    dialog.UseUserList = dialog.UserSubMode = true;
    owner.Then([&] {
        Save(dialog, "pageset");
        EXPECT_FALSE(dialog.GetDlgItem(1201)->IsWindowEnabled());
        for (int id : { 1198, 1200, 1202 })
            dialog.SendDlgItemMessage(id, Click);
        user.Key(VK_RETURN);
    });
    EXPECT_EQ(dialog.DoModal(), static_cast<INT_PTR>(IDOK));
    EXPECT_TRUE(dialog.UseUserFont && dialog.UserDualSymbol);
    EXPECT_FALSE(dialog.UseUserList);
    EXPECT_TRUE(dialog.UserSubMode) << "not a matter of this pane";
}

TEST_F(PageDialogTest, OrdersTitlesWithTheirPlaces)
{
    CStringArray titles;
    CUIntArray order;
    for (auto* title : { "走勢圖", "技術分析", "報價" }) {
        order.Add(static_cast<UINT>(titles.GetSize()));
        titles.Add(title);
    }
    for (bool isCancelled : { true, false }) {
        CChangeColOrderDlg dialog(titles, order, &owner);
        dialog.SetCurrent(2);
        owner.Then([&] {
            dialog.SendDlgItemMessage(1101, Click);
            Save(dialog, "order");
            dialog.SendDlgItemMessage(1101, Click);
            dialog.SendDlgItemMessage(1101, Click); // is at the top already
            user.Key(isCancelled ? VK_ESCAPE : VK_RETURN);
        });
        dialog.DoModal();
        EXPECT_EQ(titles[0] == "報價", !isCancelled);
        EXPECT_EQ(order[0], isCancelled ? 0u : 2u);
    }
    EXPECT_EQ(titles[1], "走勢圖");
    EXPECT_EQ(order[1], 0u);
}

TEST_F(PageDialogTest, AsksForSecondsOnlyWhileRotating)
{
    for (bool rotates : { true, false }) {
        CSetMultiPageRotateDlg dialog(&owner, !rotates, 5);
        owner.Then([&] {
            dialog.SendDlgItemMessage(1198, Click);
            EXPECT_EQ(dialog.GetDlgItem(1121)->IsWindowEnabled() != 0, rotates);
            dialog.SetDlgItemText(1121, rotates ? "12" : "");
            Save(dialog, rotates ? "rotate" : "norotate");
            user.Key(VK_RETURN);
        });
        EXPECT_EQ(dialog.DoModal(), static_cast<INT_PTR>(IDOK));
        EXPECT_EQ(dialog.IsRotating(), rotates);
        EXPECT_EQ(dialog.GetSeconds(), rotates ? 12 : 5);
    }
}

TEST_F(PageDialogTest, ChoosesTheColorOfACell)
{
    CColorListCtrl list;
    ASSERT_TRUE(list.Create(WS_CHILD | WS_VISIBLE | LVS_REPORT | LVS_SINGLESEL, CRect(0, 0, 300, 200), &owner, 7));
    list.InsertColumn(0, "欄位", LVCFMT_LEFT, 100);
    list.InsertColumn(1, "顏色", LVCFMT_LEFT, 100);
    list.SetColumnEditable(1);
    for (int row = 0, values[] = { RGB(10, 20, 30), -1, -2, -3 }; int value : values) {
        list.InsertItem(row, "成交價");
        list.SetCellValue(row, 0, value); // not editable
        list.SetCellValue(row++, 1, value);
    }
    app.Pump();
    Save(owner, "colorlist");
    int value = 0;
    EXPECT_EQ(list.GetItemText(0, 0), "成交價");
    EXPECT_TRUE(list.GetCellValue(0, 1, value));
    EXPECT_EQ(value, static_cast<int>(RGB(10, 20, 30)));
    EXPECT_FALSE(list.GetCellValue(1, 1, value));

    std::pair<int, int> told { -1, -1 };
    owner.onCommand = [&](WPARAM wParam) {
        if (HIWORD(wParam) == XTN_COLORCHOSEN)
            told = { list.GetEditedRow(), list.GetEditedColumn() };
    };
    list.EditCell(2, 1);
    app.Pump();
    user.Key(VK_RIGHT);
    user.Key(VK_RETURN);
    app.Pump();
    EXPECT_EQ(told, std::pair(2, 1));
    EXPECT_TRUE(list.GetCellValue(2, 1, value));
    EXPECT_GE(value, 0);
    EXPECT_EQ(list.GetEditedRow(), -1);
}
