#include "util/Config.h"
#include "util/SqlCloth.h"
#include "util/SysParam.h"

#include "platform/file/path.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

class StoresTest : public testing::Test {
protected:
    StoresTest() { DeleteFolder(m_folder); }
    ~StoresTest() override { DeleteFolder(m_folder); }
    CString m_folder = GetTempFolder() + FormatText("/util-stores%d", ::getpid());
};

}

TEST_F(StoresTest, ParametersSurviveAndMissingOnesHaveTheirDefaults)
{
    CSysParam parameters;
    EXPECT_FALSE(parameters.Load(m_folder));
    parameters.GridLineType = 2;
    parameters.HomePageUrl[2] = "我的頁@page://a";
    parameters.UserDefExch.Add(7);
    parameters.FieldColor = "-1,-2";
    EXPECT_TRUE(parameters.SaveAndNotify());

    CSysParam read;
    ASSERT_TRUE(read.Load(m_folder));
    EXPECT_EQ(read.GridLineType, 2);
    EXPECT_EQ(read.HomePageUrl[2], "我的頁@page://a");
    EXPECT_EQ(read.UserDefExch.GetSize(), 1);
    EXPECT_EQ(read.FieldColor, "-1,-2");

    CFile file(m_folder + "/SysParam.xml", CFile::modeCreate | CFile::modeWrite);
    file.Write("<SysParam DefaultFont='x' GridLineType='0'/>", 44);
    file.Close();
    ASSERT_TRUE(read.Load(m_folder));
    EXPECT_EQ(read.DefaultFont, 15);
    EXPECT_EQ(read.GridLineType, 0);
}

TEST_F(StoresTest, BlobsTakeAnyKeyAsData)
{
    CSqlCloth store;
    CString error;
    CMemFile content("page", 4), read;
    EXPECT_FALSE(store.ReadBlob("a", read, error));
    EXPECT_EQ(error, "sqlcloth err : database not exists");
    ASSERT_TRUE(store.Open(m_folder, "blobs.db"));
    EXPECT_FALSE(store.InsertBlob("a", content, error));
    EXPECT_EQ(error, "sqlcloth err : table not exists");
    ASSERT_TRUE(store.EnsureTable());
    constexpr const char* Key = "x'; DROP TABLE tn_string_data; --";
    EXPECT_TRUE(store.InsertBlob(Key, content, error));
    CMemFile newer("newer", 5);
    EXPECT_TRUE(store.UpdateBlob(Key, newer, error));
    EXPECT_TRUE(store.ReadBlob(Key, read, error));
    EXPECT_EQ(read.GetLength(), 5u);
    EXPECT_EQ(read.GetPosition(), 0u);
    EXPECT_TRUE(store.Delete(Key, error));
    EXPECT_FALSE(store.ReadBlob(Key, read, error));
}

TEST(CConfig, KeepsUserNamesBelowTheUserFolder)
{
    CConfig config;
    config.SetRoot();
    EXPECT_FALSE(config.SetUserFolderName(".."));
    EXPECT_FALSE(config.SetUserFolderName("a/../../b"));
    EXPECT_FALSE(config.SetUserFolderName("a\\b"));
    EXPECT_TRUE(config.SetUserFolderName("A123-demo_1"));
    EXPECT_EQ(config.GetUserDataFolder(), config.GetRootFolder() + "\\User\\A123-demo_1\\Data");
    EXPECT_TRUE(config.SetUserFolderName(""));
    EXPECT_EQ(config.GetUserFolder(), config.GetRootFolder() + "\\User");
}
