#include "platform/sys/crash.h"

#include "platform/file/file.h"

#include <gtest/gtest.h>
#include <thread>

namespace {

int Descend(int depth)
{
    volatile int kept = depth;
    return depth < 0 ? 0 : Descend(depth + 1) + kept;
}

}

TEST(CrashDeathTest, EachLeavesAReportInTheFileOfTheDay)
{
    auto folder = GetTempFolder() + FormatText("/crash-test%d", getpid());
    EXPECT_DEATH((InstallCrashReporter(folder, "qo"), std::thread([] { throw 1; }).join()), "Unhandled Exception");
    EXPECT_DEATH((InstallCrashReporter(folder, "qo"), Descend(0)), "Unhandled Exception");

    CString reports = ReadWholeFile(folder + "/qo" + CTime::GetCurrentTime().Format("%Y%m%d") + ".rpt").value_or("");
    auto second = reports.Find("ACCESS_VIOLATION");
    EXPECT_GT(reports.Find("NONCONTINUABLE_EXCEPTION"), 0);
    EXPECT_GT(second, 0);
    EXPECT_GT(reports.Find("sys_tests", second), 0) << reports.Std(); // in the call stack
    for (auto [pattern, content] :
        { std::pair("/qo*.dmp", "[stack]"), { "/unhanded_exception_logs/*.log", "sys_tests" } }) {
        CFileFind found;
        ASSERT_TRUE(found.FindFile(folder + pattern)) << pattern;
        found.FindNextFile();
        EXPECT_GT(CString(*ReadWholeFile(found.GetFilePath())).Find(content), 0) << pattern;
    }
    DeleteFolder(folder);
}
