#include "shell/WhenFree.h"

#include "platform/win/modal.h"
#include "shell/IFrameMgr.h"

namespace {

constexpr UINT LookMs = 300;

class WaitingTask : public CWnd {
public:
    explicit WaitingTask(std::function<void()> task)
        : m_task(std::move(task))
    {
    }

private:
    LRESULT WindowProc(UINT message, WPARAM wParam, LPARAM lParam) override
    {
        if (message != WM_TIMER || !GetModalWindows().empty())
            return CWnd::WindowProc(message, wParam, lParam);
        auto task = std::move(m_task);
        DestroyWindow(); // and this object
        task();
        return 0;
    }
    void PostNcDestroy() override { delete this; }

    std::function<void()> m_task;
};

}

void RunWhenFree(std::function<void()> task)
{
    auto* manager = GetFrameMgr();
    if (!manager)
        return;
    auto* waiting = new WaitingTask(std::move(task));
    if (waiting->Create(nullptr, "", WS_CHILD, CRect(), manager->GetWnd(), 0))
        waiting->SetTimer(1, LookMs);
    else
        delete waiting;
}
