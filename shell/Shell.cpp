/*
 * Keeps the program's one pointer to its frame manager and finds the main frame that a window
 * belongs to. The pointer is null until SetFrameMgr is called, and nothing here deletes it.
 */
#include "shell/IFrameMgr.h"
#include "shell/IMainFrame.h"

namespace {

IFrameMgr* frameMgr = nullptr;

}

IFrameMgr* GetFrameMgr()
{
    return frameMgr;
}
void SetFrameMgr(IFrameMgr* object)
{
    frameMgr = object;
}

void BringWindowToFront(CWnd* window)
{
    if (window->IsIconic())
        window->ShowWindow(SW_SHOWMAXIMIZED);
    window->SetForegroundWindow();
}

IMainFrame* GetMainFrameOf(const CWnd* window)
{
    if (!window)
        return frameMgr ? frameMgr->GetMainFrame(0) : nullptr;
    for (auto handle = window->GetSafeHwnd(); handle;) {
        auto* object = CWnd::FromHandlePermanent(handle);
        if (auto* frame = dynamic_cast<IMainFrame*>(object))
            return frame;
        auto* parent = object ? object->GetParent() : nullptr;
        auto* owner = object ? object->GetOwner() : nullptr;
        auto* next = parent ? parent : owner;
        // A window that is its own owner would hold the loop for ever, hence the check against
        // object. From there, and from handles that have no CWnd, the system's own parent leads
        // on.
        handle = next && next != object ? next->GetSafeHwnd() : GetParent(handle);
    }
    return nullptr;
}

bool IsMainFrameDispMode2(const CWnd* window)
{
    auto* frame = GetMainFrameOf(window);
    return frame && frame->IsDispMode2();
}
