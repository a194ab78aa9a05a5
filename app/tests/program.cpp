#include "platform/file/file.h"
#include "platform/sys/process.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <sys/stat.h>
#include <unistd.h>

namespace {

// The program itself, with all it writes in a folder of this test.
class ProgramTest : public testing::Test {
protected:
    ProgramTest()
    {
        DeleteFolder(m_root);
        CreateFolder(m_root + "/runtime");
        chmod(m_root + "/runtime", 0700);
        setenv("XDG_RUNTIME_DIR", m_root + "/runtime", 1);
    }
    ~ProgramTest() override { DeleteFolder(m_root); }

    HANDLE Start(std::vector<CString> arguments)
    {
        arguments.insert(arguments.begin(), { "--root", m_root });
        return StartProcess(GetProgramFolder() + "/qo", arguments);
    }

    int Run(std::vector<CString> arguments) { return Wait(Start(std::move(arguments))); }

    static int Wait(HANDLE process)
    {
        constexpr DWORD LongestMs = 60'000;
        DWORD code = 0;
        if (WaitForSingleObject(process, LongestMs) != WAIT_OBJECT_0 || !GetExitCodeProcess(process, &code)) {
            TerminateProcess(process);
            return -1;
        }
        CloseHandle(process);
        return static_cast<int>(code);
    }

    static std::string ReadUmask(DWORD process)
    {
        std::ifstream status("/proc/" + std::to_string(process) + "/status");
        for (std::string line; std::getline(status, line);) {
            if (line.starts_with("Umask:"))
                return line;
        }
        return {};
    }

    CString m_root = GetTempFolder() + FormatText("/program-test%d", getpid());
};

}

TEST_F(ProgramTest, OpensAFrameAndEndsCleanly)
{
    EXPECT_EQ(Run({ "--measure" }), 0);
    EXPECT_TRUE(PathIsDirectory(m_root + "/Log"));
}

TEST_F(ProgramTest, StartsWithALanguageThatItDoesNotHave)
{
    WriteWholeFile(m_root + "/qo.ini", "[App]\nLang=7\n");
    EXPECT_EQ(Run({ "--measure" }), 0);
}

// The second start hands its command over and ends at once, and the first one goes on.
TEST_F(ProgramTest, RunsOnceForAFolder)
{
    auto first = Start({});
    while (!PathIsDirectory(m_root + "/Config") && WaitForSingleObject(first, 50) == WAIT_TIMEOUT) { }
    EXPECT_EQ(Run({ "x,tick,2330.TW" }), 0);
    EXPECT_EQ(WaitForSingleObject(first, 0), WAIT_TIMEOUT);
    // Where a file manager has started it, a stranger's files may lie.
    EXPECT_EQ(std::filesystem::read_symlink("/proc/" + std::to_string(GetProcessId(first)) + "/cwd"), "/");
    // What the user exports is as open as his other files, and what the program keeps is closed.
    EXPECT_EQ(ReadUmask(GetProcessId(first)), ReadUmask(static_cast<DWORD>(getpid())));
    EXPECT_EQ(std::filesystem::status(m_root.Std()).permissions(), std::filesystem::perms::owner_all);
    TerminateProcess(first);
    Wait(first);
}

TEST_F(ProgramTest, TellsWhetherAnInstallerCommandWasDone)
{
    EXPECT_EQ(Run({ "/SetMultiQos", "a,b:2" }), 0);
    EXPECT_EQ(Run({ "/SetQos" }), 1);
    EXPECT_EQ(Run({ "/SetConnLimit" }), 1);
}
