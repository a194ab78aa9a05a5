/*
 * Works the customize sheet by its real controls: it sends the buttons' commands to the first page
 * and compares the two lists, or the bar that the page holds. The lists are a working copy, which
 * reaches m_bar with OK. A 0 among the commands is a separator.
 */
#include "ui/ToolBarCustomizeSheet.h"

#include "platform/res/module.h"
#include "platform/testing/app.h"

#include <gtest/gtest.h>

namespace {

using Commands = std::vector<UINT>;
// Ids of the page's dialog controls; each name without a value is one more than the name before
// it, so Chosen is 1226.
enum Control { Add = 1101, Remove, Up, Down, Available = 1225, Chosen };

constexpr UINT AllCommands[] = { 0, 6001, 6002, 6017, 6003, 5031, 5011 };

class CustomizeSheetTest : public testing::Test {
protected:
    CustomizeSheetTest() { AfxSetResourceHandle(LoadLibrary("qoVersion")); }
    ~CustomizeSheetTest() override { sheet.DestroyWindow(); }

    // The commands must be set before Create, which fills the lists from them. The resources
    // loaded by the constructor are needed by then as well.
    void Open(const Commands& commands)
    {
        page().m_bar.commands = commands;
        ASSERT_TRUE(sheet.Create());
    }
    CToolBarCustomizePage& page() { return *sheet.GetPage(0); }
    CCommandsListBox& List(Control id) { return *static_cast<CCommandsListBox*>(page().GetDlgItem(id)); }
    void Press(Control button) { page().SendMessage(WM_COMMAND, button); }
    bool IsEnabled(Control button) { return page().GetDlgItem(button)->IsWindowEnabled(); }

    TestApp app;
    CToolBarCustomizeSheet sheet { nullptr, AllCommands };
};

}

TEST_F(CustomizeSheetTest, CommandsMoveBetweenTheListsAndSeparatorsNeverRunOut)
{
    Open({ 6002, 7071, 0, 9999 });
    // Neither 7071 nor 9999 is among AllCommands, but only 7071 is dropped.
    EXPECT_EQ(List(Chosen).GetCommands(), (Commands { 6002, 0, 9999 }));
    EXPECT_EQ(List(Available).GetCommands(), (Commands { 0, 6001, 6003, 5011 }));

    // A command goes in behind the selected one and is selected next: 0 behind 6002, then 5011
    // behind that 0. The separator stays available, while 5011 leaves and the selection falls back
    // to the new last row, 2.
    Press(Add);
    List(Available).SetCurSel(3);
    Press(Add);
    EXPECT_EQ(List(Chosen).GetCommands(), (Commands { 6002, 0, 5011, 0, 9999 }));
    EXPECT_EQ(List(Available).GetCommands(), (Commands { 0, 6001, 6003 }));
    EXPECT_EQ(List(Available).GetCurSel(), 2);

    // Remove is disabled once the list is empty, which ends the loop. The commands return to the
    // order of AllCommands, the separators add no second 0, and 9999 is not offered.
    while (IsEnabled(Remove))
        Press(Remove);
    EXPECT_EQ(List(Chosen).GetCount(), 0);
    EXPECT_EQ(List(Available).GetCommands(), (Commands { 0, 6001, 6002, 6003, 5011 }));
}

TEST_F(CustomizeSheetTest, TheOrderChangesUpToTheEndsAndCountsOnlyWithOk)
{
    Open({ 6001, 6002 });
    EXPECT_FALSE(IsEnabled(Up));
    Press(Down);
    EXPECT_TRUE(IsEnabled(Up));
    EXPECT_FALSE(IsEnabled(Down));
    // Set before the second page is first shown. Changing pages stores nothing yet; OK then stores
    // the first page and must leave this bar as it is, text setting included.
    sheet.GetPage(1)->m_bar = { { 6003 }, CustomToolBar::TextBelow };
    sheet.SetActivePage(1);
    EXPECT_EQ(page().m_bar.commands, (Commands { 6001, 6002 }));

    sheet.SendMessage(WM_COMMAND, IDOK);
    EXPECT_EQ(page().m_bar.commands, (Commands { 6002, 6001 }));
    EXPECT_EQ(sheet.GetPage(1)->m_bar, (CustomToolBar { { 6003 }, CustomToolBar::TextBelow }));
}
