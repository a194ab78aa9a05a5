/*
 * Tests package files, which are SQLite databases with a table of named items, through the handle
 * that ssFileOpen gives. The first test follows a package from creation to reading. The others
 * build databases with SQLite itself and expect the opening to fail, before any item is read.
 */
#include "libs/files/PackageFile.h"

#include "platform/file/file.h"
#include "platform/file/path.h"

#include <gtest/gtest.h>
#include <sqlite3.h>
#include <unistd.h>

TEST(ssFileOpen, ReplacesAFileOnlyWhenReleasedWhole)
{
    // The process id keeps test runs at the same time from sharing a file.
    auto path = GetTempFolder() + FormatText("/package-%d.qoo", getpid());
    DeleteFile(path);
    SSFILEHANDLE package;
    ASSERT_GE(ssFileOpen(path, "Test", 0, SSFILE_CREATE, package), 0);
    // The quote and the dashes would end the text and start a comment in SQL, so this only works
    // if the name is passed as a value.
    EXPECT_TRUE(package->Write("頁/一'; --", "page", 4));
    EXPECT_FALSE(PathFileExists(path));
    package.reset();

    ASSERT_GE(ssFileOpen(path, "Test", 0, SSFILE_READ, package), 0);
    char text[8] = {};
    EXPECT_EQ(package->GetSize("頁/一'; --"), 4);
    // Four bytes go into a zeroed buffer of eight, which leaves the terminator that the next
    // comparison needs.
    EXPECT_EQ(package->Read("頁/一'; --", text, 8), 4);
    EXPECT_STREQ(text, "page");
    EXPECT_FALSE(package->Exists("other"));
    EXPECT_FALSE(package->Write("other", "x", 1));
    package.reset();
    EXPECT_LT(ssFileOpen(path + ".missing", "Test", 0, SSFILE_READ, package), 0);
    DeleteFile(path);
}

// Four kilobytes that would keep the program busy for ever.
TEST(ssFileOpen, RunsNothingThatAFileSays)
{
    auto path = GetTempFolder() + FormatText("/hostile-%d.qoo", getpid());
    // The view yields rows without end, and the computed column would make 800 million characters
    // for each row.
    for (auto* content : { "CREATE VIEW item AS WITH RECURSIVE endless(name) AS (SELECT 'a' UNION ALL SELECT name FROM "
                           "endless) SELECT name, x'00' AS data FROM endless",
             "CREATE TABLE item(name TEXT PRIMARY KEY, data AS (hex(zeroblob(400000000))))" }) {
        DeleteFile(path);
        sqlite3* database = nullptr;
        sqlite3_open(path, &database);
        EXPECT_EQ(sqlite3_exec(database, content, nullptr, nullptr, nullptr), SQLITE_OK);
        sqlite3_close(database);
        SSFILEHANDLE package;
        EXPECT_LT(ssFileOpen(path, "Test", 0, SSFILE_READ, package), 0) << content;
    }
    DeleteFile(path);
}

// A few megabytes that would be read as many gigabytes.
TEST(ssFileOpen, RefusesAFileWhoseItemsShareTheirBytes)
{
    // A value too long for its page goes on in overflow pages, each starting with the four-byte
    // number of the next. Both values have 4000 characters, so each fills several pages of 512
    // bytes.
    constexpr std::size_t PageSize = 512, NextSize = 4;
    auto path = GetTempFolder() + FormatText("/shared-%d.qoo", getpid());
    DeleteFile(path);
    sqlite3* database = nullptr;
    sqlite3_open(path, &database);
    EXPECT_EQ(sqlite3_exec(database,
                  "PRAGMA page_size = 512; CREATE TABLE item(name TEXT PRIMARY KEY, data BLOB); INSERT INTO item "
                  "VALUES('a', replace(hex(zeroblob(2000)), '0', 'a')), ('b', replace(hex(zeroblob(2000)), '0', 'b'))",
                  nullptr, nullptr, nullptr),
        SQLITE_OK);
    sqlite3_close(database);
    auto bytes = ReadWholeFile(path).value_or("");
    auto findPage = [&](char content) {
        std::size_t page = 0;
        while (
            bytes.substr(page * PageSize + NextSize, PageSize - NextSize) != std::string(PageSize - NextSize, content))
            ++page;
        return page;
    };
    SSFILEHANDLE package;
    // The file opens while unchanged, so the later refusal is due to the changed link alone.
    EXPECT_GE(ssFileOpen(path, "Test", 0, SSFILE_READ, package), 0);
    package.reset();
    // A page of b now names the page that follows one of a, so both values run on through the same
    // pages.
    bytes.replace(findPage('b') * PageSize, NextSize, bytes, findPage('a') * PageSize, NextSize);
    WriteWholeFile(path, bytes);
    EXPECT_LT(ssFileOpen(path, "Test", 0, SSFILE_READ, package), 0);
    DeleteFile(path);
}
