/*
 * Checks that CQOTitleMgr stores changed system sets and the user's own sets, and that a second
 * manager reads them back from the same folder.
 */
#include "libs/symbols/Title.h"

#include "platform/file/path.h"

#include <gtest/gtest.h>

TEST(CQOTitleMgr, KeepsOwnSetsBesideThoseOfTheSystem)
{
    auto folder = GetTempFolder() + FormatText("/titles%d", getpid());
    DeleteFolder(folder);
    CQOTitleMgr titles;
    ASSERT_TRUE(titles.Init(folder));
    auto system = titles.GetCount();
    auto list = titles.GetTitleList();
    list.emplace_back(titles.NewUserID(), "我的欄位", "1,48:78,51", 5);
    list.front().ChangeTitleField("2,48");
    ASSERT_TRUE(titles.SaveTitleList(list));

    CQOTitleMgr again;
    ASSERT_TRUE(again.Init(folder));
    EXPECT_EQ(again.GetCount(), system + 1);
    EXPECT_EQ(again.GetTitle(0)->GetFieldList(), "2,48");
    EXPECT_TRUE(again.GetTitle(0)->IsSystemTitle());
    auto* own = again.GetTitle("USR0001");
    ASSERT_TRUE(own);
    EXPECT_EQ(own->GetFieldList(), "1,48:78,51");
    QOTitleField column;
    EXPECT_TRUE(own->GetTitleField(1, &column));
    // Column 1 is the second one, 48:78 in the list, whose two fields share a column; the unused
    // third place is 0.
    EXPECT_EQ(column, (QOTitleField { { 48, 78, 0 } }));

    // Somebody else's file may hold any number.
    constexpr int Many = 20'000;
    list = again.GetTitleList();
    for (int i = 0; i < Many; ++i)
        list.emplace_back(CString(FormatText("USR%d", i)), "", "1");
    // The same sets are saved twice and then read by the first manager, so its count shows that
    // none was lost or doubled.
    EXPECT_TRUE(again.SaveTitleList(list) && again.SaveTitleList(list) && titles.Update());
    EXPECT_EQ(titles.GetCount(), system + 1 + Many);
    DeleteFolder(folder);
}
