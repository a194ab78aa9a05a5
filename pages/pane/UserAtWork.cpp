#include "pages/pane/UserAtWork.h"

#include "platform/ctl/edit.h"
#include "platform/text/time.h"
#include "platform/toolkit/popup/MenuTracker.h"

namespace {

// A caret that was only left in a field holds nothing up for long.
bool IsBeingTypedInto(CWnd& field)
{
    constexpr DWORD PauseMs = 10'000;
    struct State {
        HWND field = nullptr;
        int length = 0;
        LRESULT selection = 0;
        bool operator==(const State&) const = default;
    };
    static State last;
    static DWORD changedAt = 0;
    State now { field.m_hWnd, field.GetWindowTextLength(), field.SendMessage(EM_GETSEL) };
    if (std::exchange(last, now) != now)
        changedAt = GetTickCount();
    return GetTickCount() - changedAt < PauseMs;
}

}

bool IsUserAtWork(const CWnd& part)
{
    auto* focus = CWnd::GetFocus();
    bool isTyping = focus && part.IsChild(focus) && focus->SendMessage(WM_GETDLGCODE) & DLGC_HASSETSEL
        && IsBeingTypedInto(*focus);
    return isTyping || CWnd::GetCapture() || menu_tracker::IsAnyOpen();
}
