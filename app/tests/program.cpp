#include "platform/file/file.h"
#include "platform/sys/process.h"

#include <cstdlib>
#include <gtest/gtest.h>

namespace {

// The program itself, with all it writes in a folder of this test.
class ProgramTest : public testing::Test {
protected:
    ProgramTest()
    {
        DeleteFolder(m_root);
        CreateFolder(m_root + "/runtime");
        setenv("XDG_RUNTIME_DIR", m_root + "/runtime", 1);
    }
    ~ProgramTest() override { DeleteFolder(m_root); }

    int Run(std::vector<CString> arguments)
    {
        constexpr DWORD LongestMs = 60'000;
        arguments.insert(arguments.begin(), { "--root", m_root });
        auto process = StartProcess(GetProgramFolder() + "/qo", arguments);
        DWORD code = 0;
        if (WaitForSingleObject(process, LongestMs) != WAIT_OBJECT_0 || !GetExitCodeProcess(process, &code)) {
            TerminateProcess(process);
            return -1;
        }
        CloseHandle(process);
        return static_cast<int>(code);
    }

    CString m_root = GetTempFolder() + "/program-test";
};

}

TEST_F(ProgramTest, OpensAFrameAndEndsCleanly)
{
    EXPECT_EQ(Run({ "--measure" }), 0);
    EXPECT_TRUE(PathIsDirectory(m_root + "/Log"));
}

TEST_F(ProgramTest, TellsWhetherAnInstallerCommandWasDone)
{
    EXPECT_EQ(Run({ "/SetMultiQos", "a,b:2" }), 0);
    EXPECT_EQ(Run({ "/SetQos" }), 1);
    EXPECT_EQ(Run({ "/SetConnLimit" }), 1);
}
