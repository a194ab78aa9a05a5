/*
 * Writes logs into a temporary folder named after the process and reads the files back. The tests
 * cover the limit on size, the mask of levels, the blotting out of secrets and the enciphered
 * lines. Both delete the folder before and after, so that files of an earlier run don't count.
 */
#include "libs/program/QOLog.h"

#include "platform/file/file.h"
#include "platform/file/path.h"
#include "platform/sec/cipher.h"
#include "platform/sec/protect.h"
#include "platform/testing/clock.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

// Reads only the first file that matches; no match gives no lines.
std::vector<CString> LinesOf(const CString& pattern)
{
    std::vector<CString> lines;
    CFileFind find;
    if (!find.FindFile(pattern))
        return lines;
    // CFileFind has no path to give until the first FindNextFile.
    find.FindNextFile();
    std::istringstream text(ReadWholeFile(find.GetFilePath()).value_or(""));
    for (std::string line; std::getline(text, line);)
        lines.push_back(CString(line).TrimRight('\r'));
    return lines;
}

}

TEST(CQOLog, ADayThatWritesWithoutEndKeepsItsNewest)
{
    TestClock clock;
    constexpr int MostMb = 1;
    auto folder = GetTempFolder() + FormatText("/qolog-large%d", getpid());
    DeleteFolder(folder);
    QOLogInit(folder, 255, FALSE, MostMb);
    CQOLog log;
    log.storage(folder, "QO", "Qo", FALSE);
    // Fifty lines of 100,000 characters are about 5 MB against a limit of 1, and two files may be
    // left.
    for (int i = 0; i < 50; ++i)
        log(LogInformation).Write(CString(std::string(100'000, static_cast<char>('a' + i % 26))));
    QOLogFini();
    int files = 0;
    CFileFind find;
    for (BOOL more = find.FindFile(folder + "/QO_*.log"); more; ++files)
        more = find.FindNextFile();
    EXPECT_EQ(files, 2);
    DeleteFolder(folder);
}

TEST(CQOLog, WritesEarlyLinesFilteredAndSealed)
{
    TestClock clock;
    auto folder = GetTempFolder() + FormatText("/qolog-test%d", getpid());
    DeleteFolder(folder);
    CQOLog early, other, trade;
    // Written before QOLogInit and before the log has a name, yet expected as the first line and
    // under "Qo".
    early(LogInformation).Write("before %d", 1);
    QOLogInit(folder, 255, TRUE, 200);
    early.storage(folder, "QO", "Qo", FALSE);
    other.storage(folder, "QO", "Other", FALSE);
    trade.storage(folder, "TS", "Qo", TRUE);
    early(LogDebug).Write("not in the mask");
    other(LogError).Write(CString("two\nlines\n"));
    other(LogWarning).Content("body Key=\"secret\"\nKey\n=\r\n'secret'", "reply", { "Key" });
    trade(LogInformation).Write("order 2330");

    auto lines = LinesOf(folder + "/QO_*.log");
    // One line for "before 1", two for "two\nlines\n" and five for the content: its heading and
    // four lines of body. The debug line is missing.
    ASSERT_EQ(lines.size(), 8u);
    EXPECT_GT(lines[0].Find("[64] Qo "), 0);
    EXPECT_GT(lines[0].Find(" before 1"), 0);
    EXPECT_GT(lines[1].Find("[8] Other "), 0);
    EXPECT_EQ(lines[2], "    lines");
    EXPECT_EQ(lines[4], "\tbody Key=\"*\"");
    EXPECT_EQ(lines[7], "\t'*'") << "on a line of its own";

    auto sealed = LinesOf(folder + "/TS_*.log");
    ASSERT_EQ(sealed.size(), 1u);
    EXPECT_EQ(sealed[0].Find("E1:"), 0);
    EXPECT_EQ(sealed[0].Find("2330"), -1);
    // Mid(3) cuts off the "E1:" mark; the rest is Base64 of the enciphered line.
    auto opened = DecipherAesGcm(GetUserKey(), *DecodeBase64(sealed[0].Mid(3)));
    ASSERT_TRUE(opened);
    EXPECT_GT(CString(*opened).Find("order 2330"), 0);

    CString list('x', 100'000); // written behind
    trade(LogInformation).Content(list, "orders");
    // Has to come before the file is read again, or the long content might not be there yet.
    QOLogFini();
    sealed = LinesOf(folder + "/TS_*.log");
    ASSERT_EQ(sealed.size(), 2u);
    opened = DecipherAesGcm(GetUserKey(), *DecodeBase64(sealed[1].Mid(3)));
    ASSERT_TRUE(opened);
    EXPECT_GT(CString(*opened).Find("orders\n\t" + list), 0);
    DeleteFolder(folder);
}
