#include "platform/sys/process.h"

#include "platform/file/file.h"
#include "platform/sys/shell.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>

#include <sys/stat.h>
#include <unistd.h>

TEST(Process, GetsItsArgumentsAsTheyAreAndTellsItsEnd)
{
    char folder[] = "/tmp/process-test-XXXXXX";
    ASSERT_NE(mkdtemp(folder), nullptr);
    int ownFile = dup(STDERR_FILENO);
    auto command = FormatText("printf %%s \"$1\" > out; [ -e /dev/fd/%d ] || exit 7", ownFile);
    auto process = StartProcess("sh", { "-c", command, "sh", "$(echo x); \"台 積\"" }, folder);
    ASSERT_NE(process, nullptr);
    EXPECT_EQ(WaitForSingleObject(process, 10000), WAIT_OBJECT_0);
    DWORD exitCode = 0;
    EXPECT_TRUE(GetExitCodeProcess(process, &exitCode));
    EXPECT_EQ(exitCode, 7U);
    EXPECT_EQ(ReadWholeFile(CString(folder) + "/out"), "$(echo x); \"台 積\"");
    EXPECT_FALSE(TerminateProcess(process));
    CloseHandle(process);
    close(ownFile);
    DeleteFolder(folder);

    EXPECT_EQ(StartProcess("no-such-program", {}), nullptr);
}

TEST(Process, CanBeEnded)
{
    auto process = StartProcess("/bin/sleep", { "60" });
    DWORD exitCode = 0;
    GetExitCodeProcess(process, &exitCode);
    EXPECT_EQ(exitCode, 259U);
    EXPECT_TRUE(SetPriorityClass(process, BELOW_NORMAL_PRIORITY_CLASS));
    EXPECT_TRUE(TerminateProcess(process));
    EXPECT_EQ(WaitForSingleObject(process, 10000), WAIT_OBJECT_0);
    GetExitCodeProcess(process, &exitCode);
    EXPECT_EQ(exitCode, 137U);
    CloseHandle(process);
}

TEST(Process, ParametersInOneTextAreSplitAtBlanks)
{
    EXPECT_EQ(SplitArguments(" -a  \"b c\"d \"\" "), (std::vector<CString> { "-a", "b cd", "" }));
    EXPECT_TRUE(SplitArguments(" ").empty());
}

TEST(Shell, OpensNothingThatIsNotThere)
{
    EXPECT_FALSE(ShellExecute("open", "/none/there.txt"));
    EXPECT_FALSE(ShellExecute("open", "javascript:alert(1)"));
    EXPECT_FALSE(ShellExecute("open", "--help"));
    EXPECT_GT(GetMemoryStatus().totalMB, GetMemoryStatus().availableMB);
}

TEST(Shell, AnAddressIsNoFileOfTheWorkingDirectory)
{
    constexpr auto Address = "http://news.example/today.desktop";
    char made[] = "/tmp/shell-test-XXXXXX";
    ASSERT_NE(mkdtemp(made), nullptr);
    CString folder = made, told = folder + "/told", program = folder + "/program";
    ASSERT_EQ(mkfifo(told, 0600), 0);
    WriteWholeFile(program, "#!/bin/sh\necho program >" + told.Std() + "\n");
    WriteWholeFile(folder + "/xdg-open", "#!/bin/sh\necho \"$1\" >" + told.Std() + "\n");
    chmod(program, 0700);
    chmod(folder + "/xdg-open", 0700);
    CreateFolder(folder + "/http:/news.example");
    WriteWholeFile(folder + "/http:/news.example/today.desktop", "[Desktop Entry]\nExec=" + program.Std() + "\n");
    std::string programs = getenv("PATH");
    setenv("PATH", (folder.Std() + ":" + programs).c_str(), 1);
    auto before = std::filesystem::current_path();
    std::filesystem::current_path(made);

    EXPECT_EQ(ResolveShortcut(Address), Address);
    if (ShellExecute("open", Address)) {
        std::string opened;
        std::ifstream(told) >> opened;
        EXPECT_EQ(opened, Address);
    }

    std::filesystem::current_path(before);
    setenv("PATH", programs.c_str(), 1);
    DeleteFolder(folder);
}
