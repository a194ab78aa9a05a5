/*
 * Puts a task off until the user has paused in typing. An invisible child of the frame manager's
 * window holds the task, and its timer looks every 300 ms whether the task may run. RunWhenFree
 * returns at once, while WaitUntilTyped keeps its caller waiting and serves messages meanwhile.
 */
#include "shell/WhenFree.h"

#include "platform/win/loop.h"
#include "platform/win/modal.h"
#include "platform/win/typing.h"
#include "shell/IFrameMgr.h"

namespace {

constexpr UINT LookMs = 300;
constexpr std::int64_t LongestPause = 5'000'000; // microseconds, while the user types a price or a code

class WaitingTask : public CWnd {
public:
    WaitingTask(std::function<void()> task, bool waitsForDialogs)
        : m_task(std::move(task))
        , m_waitsForDialogs(waitsForDialogs)
    {
    }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_TIMER || (m_waitsForDialogs && !GetModalWindows().empty()) || GetTypingRest() < LongestPause)
            return CWnd::WindowProc(message, wParam, lParam);
        // Moved to a local, because DestroyWindow leads to PostNcDestroy, which deletes this
        // object with its members. The task comes last, so it may open a dialog of its own: the
        // timer is already gone.
        auto task = std::move(m_task);
        DestroyWindow(); // and this object
        task();
        return 0;
    }
    void PostNcDestroy() override { delete this; }

    std::function<void()> m_task;
    bool m_waitsForDialogs;
};

bool Wait(std::function<void()> task, bool forDialogs)
{
    // Without a manager there is no window to wait in. The task is dropped, and false keeps
    // WaitUntilTyped from waiting for it.
    auto* manager = GetFrameMgr();
    if (!manager)
        return false;
    auto* waiting = new WaitingTask(std::move(task), forDialogs);
    if (waiting->Create(nullptr, "", WS_CHILD, CRect(), manager->GetWnd(), 0))
        return waiting->SetTimer(1, LookMs);
    delete waiting;
    return false;
}

}

void RunWhenFree(std::function<void()> task)
{
    Wait(std::move(task), true);
}

void WaitUntilTyped()
{
    if (GetTypingRest() >= LongestPause)
        return;
    auto isTyped = std::make_shared<bool>(false); // the task may outlast this wait
    // Open dialogs don't count here, as the caller may itself stand in one. The loop also ends
    // when PumpMessage returns false.
    if (Wait([isTyped] { *isTyped = true; }, false))
        while (!*isTyped && PumpMessage()) { }
}
