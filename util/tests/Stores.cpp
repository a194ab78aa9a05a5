#include "libs/files/RegConfig.h"
#include "libs/quotes/DataService.h"
#include "libs/quotes/StockKey.h"
#include "libs/quotes/StockSource.h"
#include "platform/file/care.h"
#include "platform/file/file.h"
#include "platform/text/mbcs.h"
#include "util/Config.h"
#include "util/FontMgr2.h"
#include "util/RecentSymbols.h"
#include "util/Services.h"
#include "util/SqlCloth.h"
#include "util/SysParam.h"

#include "platform/file/path.h"

#include <filesystem>
#include <gtest/gtest.h>
#include <thread>
#include <unistd.h>

namespace {

class StoresTest : public testing::Test {
protected:
    StoresTest() { DeleteFolder(m_folder); }
    ~StoresTest() override { DeleteFolder(m_folder); }
    CString m_folder = GetTempFolder() + FormatText("/util-stores%d", ::getpid());
};

// Of a store with one table and its index. The sheets behind name the index again, and each one the next sixty times.
std::string MakeListOfTablesEndless(std::string store)
{
    constexpr int SheetBytes = 512, FileHeader = 100, ListHeader = 12, Levels = 8, Branches = 60;
    constexpr int Cell = SheetBytes - 5;
    auto first = store.substr(0, SheetBytes);
    auto fork = [](std::string& sheet, int header, int branches, int child, int last) {
        std::fill(sheet.begin() + header, sheet.end(), '\0');
        auto put = [&](int place, int value) {
            sheet[static_cast<std::size_t>(place)] = static_cast<char>(value >> 8);
            sheet[static_cast<std::size_t>(place + 1)] = static_cast<char>(value);
        };
        put(header, 0x500);
        put(header + 3, branches);
        put(header + 5, Cell);
        put(header + 10, last);
        for (int i = 0; i < branches; ++i)
            put(header + ListHeader + 2 * i, Cell);
        put(Cell + 2, child);
    };
    auto add = [&](const std::string& sheet) {
        store += sheet;
        return static_cast<int>(store.size()) / SheetBytes;
    };
    auto leaf = first;
    leaf.replace(0, ListHeader, first, FileHeader, ListHeader);
    int tables = add(leaf);
    leaf[4] = 1;
    leaf.replace(8, 2, leaf, 10, 2);
    int last = add(leaf);
    for (int level = 0; level < Levels; ++level) {
        std::string sheet(SheetBytes, '\0');
        fork(sheet, 0, Branches, last, last);
        last = add(sheet);
    }
    fork(first, FileHeader, 1, tables, last);
    first.replace(28, 4, 4, '\0'); // the size is that of the file
    return store.replace(0, SheetBytes, first);
}

}

TEST_F(StoresTest, ParametersSurviveAndMissingOnesHaveTheirDefaults)
{
    CSysParam parameters;
    EXPECT_FALSE(parameters.Load(m_folder));
    parameters.GridLineType = 2;
    parameters.HomePageUrl = { "", "港幣@page://HK$$.qop", "我的頁@page://a", "" };
    parameters.UserDefExch.Add(7);
    parameters.FieldColor = "-1,-2";
    EXPECT_TRUE(parameters.SaveAndNotify());

    CSysParam read;
    ASSERT_TRUE(read.Load(m_folder));
    EXPECT_EQ(read.GridLineType, 2);
    EXPECT_EQ(read.HomePageUrl, parameters.HomePageUrl);
    EXPECT_EQ(read.UserDefExch.GetSize(), 1);
    EXPECT_EQ(read.FieldColor, "-1,-2");

    CFile file(m_folder + "/SysParam.xml", CFile::modeCreate | CFile::modeWrite);
    file.Write("<SysParam DefaultFont='x' GridLineType='0'/>", 44);
    file.Close();
    ASSERT_TRUE(read.Load(m_folder));
    EXPECT_EQ(read.DefaultFont, 15);
    EXPECT_EQ(read.GridLineType, 0);
}

TEST_F(StoresTest, ColoursStayWhileTheKindsOfSymbolsAreOnTheirWay)
{
    CSysParam parameters;
    parameters.SymbolColor = "255,-1,-1";
    bool wasOpen = stock_source::GetFeed() != nullptr; // for other tests
    stock_source::Close();
    CStockKey::FreeInfoData();
    EXPECT_FALSE(parameters.CheckColorSections());
    EXPECT_EQ(parameters.SymbolColor, "255,-1,-1");
    if (wasOpen)
        stock_source::Open(DataService::Get().SharedMarket(), DataService::Get().Queue());
}

TEST_F(StoresTest, AnEditedCopyLeavesWhatOthersHaveSetMeanwhile)
{
    CSysParam parameters;
    parameters.HomePageUrl = { "舊名@page://a", "另一頁@page://b", "", "" };
    parameters.UserDefExch.Add(7);
    auto opened = parameters, edited = parameters;
    edited.GridLineType = 2;
    edited.UserDefExch.RemoveAll();
    edited.HomePageUrl[1] = "新選@page://c";
    parameters.AlertHistDlgShow = false;
    parameters.HomePageUrl[0] = "新名@page://a";
    parameters.TakeEdited(opened, edited);
    EXPECT_FALSE(parameters.AlertHistDlgShow);
    EXPECT_EQ(parameters.GridLineType, 2);
    EXPECT_TRUE(parameters.UserDefExch.IsEmpty());
    EXPECT_EQ(parameters.HomePageUrl[0], "新名@page://a");
    EXPECT_EQ(parameters.HomePageUrl[1], "新選@page://c");
}

TEST_F(StoresTest, NoFileOfTheUserIsLostToItsFaults)
{
    auto declared
        = [](const char* encoding) { return "<?xml version='1.0' encoding='" + std::string(encoding) + "' ?>\n"; };
    const std::string sound = "<SysParam TextFont='標楷體'/>";
    struct {
        const char* what;
        std::string bytes;
        const char* face;
        bool isKeptBeside;
    } cases[] = {
        { "empty", "", "新細明體", true },
        { "cut off", sound.substr(0, 22), "新細明體", true },
        { "zeros", std::string(64, '\0'), "新細明體", true },
        { "another file", "<Page TextFont='x'/>", "新細明體", true },
        { "newer", "<SysParam Version='200' TextFont='標楷體' Unheard='1'/>", "標楷體", true },
        { "UTF-8 that says Big5", declared("big5") + sound, "標楷體", false },
        { "Big5 that says UTF-8", declared("utf-8") + ToBig5(sound), "標楷體", false },
        { "of the simplified edition", declared("gb2312") + ToGbk(sound), "標楷體", false },
    };
    for (auto& c : cases) {
        DeleteFolder(m_folder);
        ASSERT_TRUE(CreateFolder(m_folder) && WriteWholeFile(m_folder + "/SysParam.xml", c.bytes));
        CSysParam parameters;
        parameters.Load(m_folder);
        EXPECT_EQ(parameters.TextFont, c.face) << c.what;
        EXPECT_EQ(parameters.DefaultFont, 15) << c.what;
        EXPECT_TRUE(parameters.SaveAndNotify());
        auto isKept = false;
        for (auto& file : std::filesystem::directory_iterator(m_folder.Std()))
            isKept |= ReadWholeFile(file.path().string()) == c.bytes;
        EXPECT_EQ(isKept, c.isKeptBeside) << c.what;
    }
}

TEST_F(StoresTest, AbsurdFontSizesGiveWayToTheUsualOnes)
{
    CreateFolder(m_folder);
    WriteWholeFile(m_folder + "/SysParam.xml", "<SysParam DefaultFont='2147483647' NewsFont='-5'/>");
    WriteWholeFile(m_folder + "/FontSetting.xml",
        "<FontSetting TabSize='65536'><Range ID='14'><Item Size='99999'/></Range></FontSetting>");
    CSysParam parameters;
    CFontMgr2 fonts;
    parameters.Load(m_folder);
    fonts.Load(m_folder);
    EXPECT_EQ(parameters.DefaultFont, 15);
    EXPECT_EQ(parameters.NewsFont, 15);
    EXPECT_EQ(fonts.GetFontSettingSize(), -1);
    EXPECT_EQ(fonts.GetRangeSize(14), 16);
}

TEST_F(StoresTest, TwoWritersOfOneStoreLoseNothing)
{
    constexpr int Count = 20;
    auto write = [this](char writer) {
        CSqlCloth store;
        CString error;
        CMemFile content("page", 4);
        EXPECT_TRUE(store.Open(m_folder, "blobs.db") && store.EnsureTable());
        for (int i = 0; i < Count; ++i)
            EXPECT_TRUE(store.InsertBlob(FormatText("%c%d", writer, i), content, error)) << error.GetString();
    };
    std::thread other(write, 'a');
    write('b');
    other.join();

    CSqlCloth store;
    CString error;
    CMemFile read;
    ASSERT_TRUE(store.Open(m_folder, "blobs.db"));
    for (int i = 0; i < 2 * Count; ++i)
        EXPECT_TRUE(store.ReadBlob(FormatText("%c%d", 'a' + i % 2, i / 2), read, error)) << i;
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

TEST_F(StoresTest, ADamagedStoreIsKeptAndWhatCanBeReadGoesOn)
{
    constexpr int Count = 20, SheetBytes = 4096;
    struct {
        const char* name;
        void (*damage)(std::string&);
        bool keepsFirst;
    } cases[] = {
        { "no store at all",
            [](std::string& bytes) { bytes = "<Page/>, and enough behind it to be taken for a header"; }, false },
        { "cut off", [](std::string& bytes) { bytes.resize(bytes.size() - 3 * SheetBytes); }, true },
        { "overwritten", [](std::string& bytes) { std::fill(bytes.end() - SheetBytes, bytes.end(), 'x'); }, true },
    };
    for (auto& c : cases) {
        SCOPED_TRACE(c.name);
        DeleteFolder(m_folder);
        CSqlCloth store;
        CString error;
        std::string page(SheetBytes / 3, 'p');
        CMemFile content(page.data(), static_cast<UINT>(page.size())), read;
        ASSERT_TRUE(store.Open(m_folder, "blobs.db") && store.EnsureTable());
        for (int i = 0; i < Count; ++i)
            store.InsertBlob(FormatText("%d", i), content, error);
        store.Close();
        auto bytes = *ReadWholeFile(m_folder + "/blobs.db");
        c.damage(bytes);
        WriteWholeFile(m_folder + "/blobs.db", bytes);

        ASSERT_TRUE(store.Open(m_folder, "blobs.db") && store.EnsureTable());
        EXPECT_EQ(store.ReadBlob("0", read, error), c.keepsFirst);
        EXPECT_TRUE(store.InsertBlob("new", content, error) && store.ReadBlob("new", read, error));
        EXPECT_TRUE(std::ranges::any_of(std::filesystem::directory_iterator(m_folder.Std()),
            [&](auto& file) { return ReadWholeFile(file.path().string()) == bytes; }));
    }
}

TEST_F(StoresTest, NothingRunsThatAnImportedStoreSays)
{
    for (auto* content : { "CREATE VIEW tn_string_data AS WITH RECURSIVE endless(id, FileContent) AS (SELECT 'a', 1 "
                           "UNION ALL SELECT id, FileContent FROM endless) SELECT * FROM endless",
             "CREATE TABLE tn_string_data(id char(128), FileContent blob); CREATE TRIGGER wipe AFTER INSERT ON "
             "tn_string_data BEGIN DELETE FROM tn_string_data; END",
             "CREATE TABLE tn_string_data(id char(128), FileContent AS (hex(zeroblob(400000000))))",
             "CREATE TABLE tn_string_data(id char(128), FileContent blob, more DEFAULT (hex(zeroblob(400000000))))",
             "CREATE TABLE tn_string_data(id char(128), FileContent blob); CREATE TABLE more(a NOT NULL, "
             "b AS (hex(zeroblob(400000000))) NOT NULL)",
             "CREATE TABLE tn_string_data(id char(128), FileContent blob); CREATE INDEX slow ON "
             "tn_string_data(hex(zeroblob(400000000)))",
             "PRAGMA ignore_check_constraints = ON; CREATE TABLE tn_string_data(id char(128), FileContent blob, "
             "CHECK(length(hex(zeroblob(400000000 + FileContent))))); WITH RECURSIVE row(n) AS (SELECT 1 UNION ALL "
             "SELECT n + 1 FROM "
             "row LIMIT 1000) INSERT INTO tn_string_data SELECT n, n FROM row" }) {
        DeleteFolder(m_folder);
        CreateFolder(m_folder);
        auto path = m_folder + "/blobs.db";
        ASSERT_TRUE(RunSql(OpenSqlFile(path, BlobTable).get(), content)) << content;
        CSqlCloth store;
        CString error;
        CMemFile page("page", 4), read;
        EXPECT_TRUE(store.Open(m_folder, "blobs.db") && store.EnsureTable());
        EXPECT_TRUE(store.InsertBlob("a", page, error) && store.ReadBlob("a", read, error)) << content;
        std::filesystem::directory_iterator files(m_folder.Std());
        EXPECT_EQ(std::distance(begin(files), end(files)), 2) << content; // it was put aside
    }
}

// The entry that can't be read keeps the list of tables from being asked.
TEST_F(StoresTest, NothingRunsInADamagedStore)
{
    CreateFolder(m_folder);
    auto path = m_folder + "/blobs.db";
    ASSERT_TRUE(RunSql(OpenSqlFile(path, BlobTable).get(),
        "CREATE VIEW tn_string_data AS WITH RECURSIVE endless(id, FileContent) AS (SELECT 'a', '' UNION ALL SELECT id, "
        "FileContent FROM endless) SELECT * FROM endless WHERE id = 'b'; PRAGMA writable_schema = ON; "
        "INSERT INTO sqlite_master VALUES('table', 'more', 'more', 0, 'CREATE nothing')"));
    CSqlCloth store;
    CString error;
    CMemFile page("page", 4);
    EXPECT_TRUE(store.Open(m_folder, "blobs.db") && store.EnsureTable() && store.InsertBlob("a", page, error));
}

TEST_F(StoresTest, AnImportedStoreCantLeadInCircles)
{
    CreateFolder(m_folder);
    auto path = m_folder + "/blobs.db";
    ASSERT_TRUE(RunSql(OpenSqlFile(path, BlobTable).get(),
        "PRAGMA page_size = 512; CREATE TABLE tn_string_data(id PRIMARY KEY, FileContent)"));
    WriteWholeFile(path, MakeListOfTablesEndless(*ReadWholeFile(path)));
    CSqlCloth store;
    CString error;
    CMemFile page("page", 4);
    EXPECT_TRUE(store.Open(m_folder, "blobs.db") && store.EnsureTable() && store.InsertBlob("a", page, error));
}

TEST(CRecentSymbolMgr, KeepsWhatWasChosenSinceItsLastLoad)
{
    auto folder = CreatePrivateFolder();
    SetRegistryFolder(folder);
    CRegConfig settings;
    settings.Init(HKEY_CURRENT_USER, "Software\\Test");
    Services().Set(&settings);
    CRecentSymbolMgr recent;
    recent.Reload();
    recent.Add("2330.TW");
    recent.Reload(); // at each login
    ASSERT_EQ(recent.GetList()->GetCount(), 1);
    EXPECT_EQ(recent.GetList()->GetAt(0), "2330.TW");
    Services().Set(static_cast<CRegConfig*>(nullptr));
    SetRegistryFolder("");
    DeleteFolder(folder);
}

TEST(CConfig, GivesEachUserAFolderBelowThatOfAll)
{
    CConfig config;
    config.SetRoot();
    for (auto [user, folder] : { std::pair("A123-demo_1", "A123-demo_1"), { "a@firm.tw", "a=40firm.tw" },
             { "..", "=2E=2E" }, { "a/../../b", "a=2F..=2F..=2Fb" }, { "a\\b", "a=5Cb" } }) {
        config.SetUserFolderName(user);
        EXPECT_EQ(config.GetUserDataFolder(), config.GetRootFolder() + "\\User\\" + folder + "\\Data");
        EXPECT_EQ(config.GetUserFolder(), config.GetUserFolder(CString(user)));
    }
    config.SetUserFolderName("");
    EXPECT_EQ(config.GetUserFolder(), config.GetRootFolder() + "\\User");
}
