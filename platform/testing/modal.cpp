/*
 * Answers modal windows from a thread timer, which still fires while a dialog's own message loop
 * holds the thread. Each tick sets the next timer and then looks at the last modal window; a new
 * one uses up one queued step or counts as unexpected. The callback finds its object through
 * `current`, so one ModalUser may live at a time.
 */
#include "platform/testing/modal.h"

#include "platform/win/modal.h"

namespace {

ModalUser* current = nullptr;

}

ModalUser::ModalUser()
{
    current = this;
    Arm();
}

ModalUser::~ModalUser()
{
    ::KillTimer(nullptr, m_timer);
    current = nullptr;
}

void ModalUser::AnswerNext(UINT button)
{
    OnNext([button](CWnd& dialog) { dialog.SendMessage(WM_COMMAND, button); });
}

// A new timer each time: a step may open the next dialog, whose loop then needs one.
void ModalUser::Arm()
{
    m_timer = ::SetTimer(nullptr, 0, 10, [](HWND, UINT, UINT_PTR id, DWORD) {
        ::KillTimer(nullptr, id);
        current->Arm();
        current->Look();
    });
}

void ModalUser::Look()
{
    HWND window = GetModalWindows().empty() ? nullptr : GetModalWindows().back();
    if (!window || std::ranges::count(m_seen, window) > 0)
        return;
    // Noted before the step runs: the next timer is already set and may call Look again inside the
    // step.
    m_seen.push_back(window);
    if (m_steps.empty())
        ++m_unexpected;
    else {
        auto step = std::move(m_steps.front());
        m_steps.pop_front();
        step(*CWnd::FromHandle(window));
    }
    if (::IsWindow(window) && ::IsWindowVisible(window))
        EndModal(window, IDCANCEL);
}

CWnd* FindUnasked()
{
    CWnd* found = nullptr;
    auto look = [](HWND window, LPARAM result) -> BOOL {
        auto* dialog = CWnd::FromHandle(window);
        bool isFound
            = dialog->IsDialog() && dialog->IsWindowVisible() && !std::ranges::count(GetModalWindows(), window);
        if (isFound)
            *reinterpret_cast<CWnd**>(result) = dialog;
        // FALSE ends the enumeration at the first match.
        return !isFound;
    };
    EnumThreadWindows(GetCurrentThreadId(), look, reinterpret_cast<LPARAM>(&found));
    return found;
}
