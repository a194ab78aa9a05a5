#include "platform/win/remote.h"
#include "platform/net/localsocket.h"
#include "platform/win/tests/fake.h"

#include <sys/socket.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

constexpr UINT TakesAPointer = WM_USER + 0x1bb;

// The text has no closing zero, and the command runs after the sender has its answer.
class CInstance : public CWnd {
public:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message == WM_COPYDATA) {
            auto& data = *reinterpret_cast<const COPYDATASTRUCT*>(lParam);
            m_commands.emplace_back(static_cast<const char*>(data.lpData), data.cbData);
            return 42;
        }
        if (message >= WM_USER)
            m_posted.emplace_back(message, wParam);
        return CWnd::WindowProc(message, wParam, lParam);
    }

    std::vector<std::string> m_commands;
    std::vector<std::pair<UINT, WPARAM>> m_posted;
};

// Starts this program again, to do what a second start does; answers its exit code.
int RunSecondStart(const std::string& className)
{
    auto child = fork();
    if (child == 0) {
        setenv("SECOND_START", className.c_str(), 1);
        if (!freopen("/dev/null", "w", stdout))
            _exit(98);
        execl("/proc/self/exe", "win_tests", "--gtest_filter=SecondStart.*", nullptr);
        _exit(99);
    }
    int status = -1;
    while (waitpid(child, &status, WNOHANG) == 0) {
        PumpWaitingMessages();
        WaitForMessages(5);
    }
    return WEXITSTATUS(status);
}

}

TEST(SecondStart, CallsTheRunningInstance)
{
    auto* className = std::getenv("SECOND_START");
    if (!className)
        return; // the second process of the next test
    ReplaceDisplay(nullptr);
    auto* running = CWnd::FindWindow(className, nullptr);
    ASSERT_TRUE(running);
    std::string command = "ShellCmd:page,";
    COPYDATASTRUCT data { 0, static_cast<DWORD>(command.size()), command.data() };
    EXPECT_EQ(running->SendMessage(WM_COPYDATA, 0, reinterpret_cast<LPARAM>(&data)), 42);
    EXPECT_TRUE(running->PostMessage(WM_ANOTHERSTART, 7));
    running->PostMessage(TakesAPointer, 7);
    running->SendMessage(TakesAPointer, 7);
    // Without this side's manners: the message with its parameters, as they once crossed.
    auto attacker = ConnectLocalSocket(GetLocalSocketPath(std::string(className) + ".window"), SOCK_STREAM, 1000);
    std::uint32_t raw[8] = { 0, TakesAPointer, 7 };
    EXPECT_EQ(send(attacker.Get(), raw, sizeof raw, MSG_NOSIGNAL), static_cast<ssize_t>(sizeof raw));
}

TEST(PublicWindow, IsFoundAndCalledByAnotherProcess)
{
    ReplaceDisplay(nullptr);
    WNDCLASS properties;
    properties.lpszClassName.Format("TestInstance%d", getpid());
    properties.isPublic = true;
    AfxRegisterClass(properties);
    EXPECT_EQ(CWnd::FindWindow(properties.lpszClassName, nullptr), nullptr);

    CInstance instance;
    ASSERT_TRUE(instance.CreateEx(0, properties.lpszClassName, "", WS_POPUP, CRect(), nullptr, 0));
    EXPECT_EQ(RunSecondStart(properties.lpszClassName.Std()), 0);
    PumpWaitingMessages();
    EXPECT_EQ(instance.m_commands, std::vector<std::string> { "ShellCmd:page," });
    EXPECT_EQ(instance.m_posted, (std::vector<std::pair<UINT, WPARAM>> { { WM_ANOTHERSTART, 0 } }));

    instance.DestroyWindow();
    EXPECT_NE(RunSecondStart(properties.lpszClassName.Std()), 0);
}

// A notification arrives under the loop that the same handler runs, and enters that handler again.
TEST(ModalLoop, ServesEverythingMeanwhile)
{
    ReplaceDisplay(nullptr);
    struct COpener : CWnd {
        LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
        {
            if (message == WM_TIMER)
                log += "timer ";
            if (message != WM_USER)
                return CWnd::WindowProc(message, wParam, lParam);
            log += "in" + std::to_string(wParam) + " ";
            if (wParam == 1) {
                ::PostMessage(m_hWnd, WM_USER, 2, 0);
                SetTimer(1, 1);
                while (log.find("timer") == std::string::npos)
                    PumpMessage();
                KillTimer(1);
            }
            log += "out" + std::to_string(wParam) + " ";
            return 0;
        }
        std::string log;
    } window;
    window.CreateEx(0, nullptr, "", WS_POPUP, CRect(), nullptr, 0);
    window.SendMessage(WM_USER, 1);
    EXPECT_EQ(window.log, "in1 in2 out2 timer out1 ");
}

// Resources and the program write these as numbers.
TEST(Styles, HaveTheirNumbers)
{
    EXPECT_EQ(WS_CHILD | WS_VISIBLE | WS_TABSTOP, 0x50010000u);
    EXPECT_EQ(WS_OVERLAPPEDWINDOW | WS_CLIPCHILDREN, 0x02CF0000u);
    EXPECT_EQ(WS_POPUP | WS_CAPTION | WS_SYSMENU | DS_MODALFRAME | DS_SETFONT, 0x80C800C0u);
    EXPECT_EQ(WM_USER + 0x65 - WM_COMMAND, 0x354u);
    EXPECT_EQ(ID_WIZFINISH, 12325u);
}
