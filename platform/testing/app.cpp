#include "platform/testing/app.h"

#include "platform/backend/display.h"
#include "platform/file/path.h"
#include "platform/gdi/recorder.h"

#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <dlfcn.h>
#include <stdexcept>
#include <unistd.h>

namespace {

// Not the program's clock, which the test may hold.
using Clock = std::chrono::steady_clock;

// Test programs that run at the same time must not meet in their files.
class OwnFolder {
public:
    OwnFolder()
    {
        if (!mkdtemp(m_path.data()))
            return;
        for (auto* variable : { "TMPDIR", "XDG_RUNTIME_DIR" })
            setenv(variable, m_path.c_str(), 1);
    }
    ~OwnFolder() { Delete(); }

    void Delete()
    {
        if (getpid() == m_process)
            DeleteFolder(m_path);
    }

private:
    int m_process = getpid(); // a death test's child has the same folder
    std::string m_path = GetTempFolder().Std() + "/test-XXXXXX";
} theFolder;

// The browser engine's threads run on, and would meet what static objects leave behind.
void EndBeforeTheEngine()
{
    static bool isSet = false;
    if (isSet || !dlsym(RTLD_DEFAULT, "CreateNativeBrowser"))
        return;
    isSet = true;
    on_exit(
        [](int code, void*) {
            theFolder.Delete();
            std::fflush(nullptr);
            _exit(code);
        },
        nullptr);
}

}

TestApp::TestApp()
{
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    unsetenv("WAYLAND_DISPLAY");
    GetDisplay();
    RecordDrawnTexts(true);
    Pump(); // it tells its size first, to which open windows would shrink
}

TestApp::~TestApp()
{
    RecordDrawnTexts(false);
    EndBeforeTheEngine();
}

void TestApp::Pump()
{
    auto end = Clock::now() + std::chrono::seconds(10);
    MSG message;
    while (PeekMessage(&message, nullptr, 0, 0, PM_REMOVE)) {
        if (message.message == WM_QUIT)
            return;
        ServeMessage(message);
        if (Clock::now() > end)
            throw std::runtime_error("the program never comes to rest");
    }
}

bool TestApp::PumpUntil(const std::function<bool()>& condition, int timeoutMs)
{
    auto end = Clock::now() + std::chrono::milliseconds(timeoutMs);
    while (true) {
        Pump();
        if (condition())
            return true;
        if (Clock::now() > end)
            return false;
        WaitForMessages(5);
    }
}
