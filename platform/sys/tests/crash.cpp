#include "platform/sys/crash.h"

#include "platform/file/file.h"
#include "platform/testing/clock.h"

#include <gtest/gtest.h>
#include <sys/resource.h>
#include <thread>

namespace {

int Descend(int depth)
{
    volatile int kept = depth;
    return depth < 0 ? 0 : Descend(depth + 1) + kept;
}

}

TEST(CrashDeathTest, TakesNoSecretAlong)
{
    auto folder = GetTempFolder() + FormatText("/crash-secret%d", getpid());
    auto crash = [&] {
        InstallCrashReporter(folder, "qo");
        if (rlimit limit {}; getrlimit(RLIMIT_CORE, &limit) != 0 || limit.rlim_cur > 1)
            _exit(0); // the system would keep all of it
        volatile std::uint64_t password[] = { 0x6472'6f77'7373'6170, 0x6472'6f77'7373'6170 };
        abort();
        (void)password[0];
    };
    EXPECT_DEATH(crash(), "Unhandled Exception");
    CFileFind found;
    ASSERT_TRUE(found.FindFile(folder + "/qo*.dmp"));
    found.FindNextFile();
    EXPECT_LT(CString(*ReadWholeFile(found.GetFilePath())).MakeLower().Find("64726f7773736170"), 0);
    DeleteFolder(folder);
}

TEST(CrashDeathTest, EachLeavesAReportInTheFileOfTheDay)
{
    TestClock clock;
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
