#include "platform/testing/app.h"

#include "platform/backend/display.h"
#include "platform/gdi/recorder.h"

#include <chrono>
#include <cstdlib>
#include <stdexcept>

namespace {

// Not the program's clock, which the test may hold.
using Clock = std::chrono::steady_clock;

}

TestApp::TestApp()
{
    setenv("QT_QPA_PLATFORM", "offscreen", 0);
    GetDisplay();
    RecordDrawnTexts(true);
}

TestApp::~TestApp()
{
    RecordDrawnTexts(false);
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
