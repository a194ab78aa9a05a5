/*
 * Tests the two questions put to a file before it is imported: whether its name is one of the
 * program's settings files, and whether its content may come in under that name. The name decides
 * how the content is judged, so each content test passes both. Stores are built as real SQLite
 * files in the test's folder and read back as bytes.
 */
#include "libs/files/ImportJudge.h"

#include "libs/files/SqlStore.h"
#include "platform/file/tests/folder.h"

class ImportJudge : public InFolder {
protected:
    std::string MakeStore(const char* content)
    {
        // Each content starts from a new store; rows or views of the previous case would otherwise
        // decide the result.
        DeleteFile(In("store"));
        // The store is closed at the end of this statement, so the bytes read next are those of a
        // finished file.
        EXPECT_TRUE(RunSql(OpenSqlStore(In("store"), BlobTable).get(), content)) << content;
        return *ReadWholeFile(In("store"));
    }
};

TEST_F(ImportJudge, TakesTheProgramsOwnKindsOfFilesAlone)
{
    for (auto* name : { "Data/SysParam.xml", "Data/QoSysFileSQLiteTW.db", "Data/StockValues.db", "Page/My account.qop",
             "Page/看盤/盤中/Desk.QOP", "Layout/mine.qos", "Favorite/sub/a.qol", "Recent/a.qol", "Sound/Alert.wav" })
        EXPECT_TRUE(IsSettingsFile(name)) << name;
    // Refused are names that leave their folder, hidden names, control characters, files in a
    // folder named like a file, and kinds that aren't settings; letter case makes no difference to
    // the last.
    for (auto* name : { "", "Data", "Data/", "SysParam.xml", "/Data/SysParam.xml", "Data/../Page/a.qop",
             "Page/..\\a.qop", "Page/./a.qop", "Page/.a.qop", "Page/a\x01.qop", "Page/a.qop/b.qop", "Data/a.xml/b.xml",
             "Data/LoginInfo.xml", "Data/a.desktop", "Data/SysParam.xml.new", "Data/StockValues.db-journal",
             "Data/HtmlDataTW.db", "Data/StrategyHistory.xml", "data/strategyhistory.XML", "Data/MatchReport.xml",
             "Data/WaitingOrders.txt", "Cloud/cloud.xml", "Plugin/a.so", "other/Data/SysParam.xml" })
        EXPECT_FALSE(IsSettingsFile(name)) << name;
    EXPECT_FALSE(IsSettingsFile("Page/" + std::string(300, 'a') + ".qop"));
}

TEST_F(ImportJudge, TakesNoDocumentThatKeepsItsReadersBusy)
{
    auto repeat = [](std::string_view text, int count) {
        std::string all;
        for (int i = 0; i < count; ++i)
            all += text;
        return all;
    };
    EXPECT_TRUE(MayComeIn("Data/TitleList.xml", "<TitleList>" + repeat("<Title/>", 5000) + "</TitleList>"));
    EXPECT_FALSE(MayComeIn("Data/TitleList.xml", "<TitleList>" + repeat("<Title/>", 40'000) + "</TitleList>"));
    EXPECT_FALSE(MayComeIn("Data/BookMark.xml", repeat("<a>", 100'000) + repeat("</a>", 100'000)));
    EXPECT_TRUE(MayComeIn("Data/RSSNewsSetting.xml", "<RSSNews Items='" + repeat("CNA,", 1000) + "'/>"));
    EXPECT_FALSE(MayComeIn("Data/RSSNewsSetting.xml", "<RSSNews Items='" + repeat("CNA,", 100'000) + "'/>"));
    // No single element has more than 9000 children here, but 200 times 9000 makes 1.8 million
    // elements in all, so the limit has to count the whole document.
    EXPECT_FALSE(MayComeIn("Data/BookMark.xml", "<a>" + repeat("<b>" + repeat("<c/>", 9000) + "</b>", 200) + "</a>"));
    EXPECT_FALSE(MayComeIn("Data/SysParam.xml", "<SysParam"));
    // The same kind of broken text is refused for a file in Data and let in for a page.
    EXPECT_TRUE(MayComeIn("Page/a.qop", "<Page")) << "it opens with what it still has";
}

TEST_F(ImportJudge, TakesStoresOfTablesWhoseNamesLeadNowhere)
{
    constexpr auto Name = "Data/QoSysFileSQLiteTW.db";
    EXPECT_TRUE(MayComeIn(Name, MakeStore("INSERT INTO tn_string_data VALUES('Watch.qop', x'00')")));
    // In order: a row name with a path in it, a row without a name, 5000 rows, a view beside the
    // table, no table at all, and a schema entry that is no valid statement.
    for (auto* content :
        { "INSERT INTO tn_string_data VALUES('..\\..\\.config\\autostart\\a.desktop', x'00')",
            "INSERT INTO tn_string_data VALUES(NULL, x'00')",
            "WITH RECURSIVE row(n) AS (SELECT 1 UNION ALL SELECT n + 1 FROM row LIMIT 5000) INSERT INTO tn_string_data "
            "SELECT n, n FROM row",
            "CREATE VIEW more AS SELECT * FROM tn_string_data", "DROP TABLE tn_string_data",
            "PRAGMA writable_schema = ON; INSERT INTO sqlite_master VALUES('table', 'a', 'a', 0, 'CREATE nothing')" })
        EXPECT_FALSE(MayComeIn(Name, MakeStore(content))) << content;
    auto store = MakeStore("");
    EXPECT_FALSE(MayComeIn(Name, store.substr(0, store.size() / 2)));
    EXPECT_FALSE(MayComeIn(Name, ""));
}
