/*
 * Runs modal dialogs as nested message loops on one stack and keeps the list of those running.
 * RunModal disables the other windows, shows the dialog and pumps messages until EndModal marks
 * its run as ended or the window is gone. EndModal doesn't leave the loop itself: RunModal returns
 * only when control is back in its own loop, after the dialogs opened later have returned. Leave
 * enables the other windows again and hides the dialog, and the window that was active before gets
 * its place back unless the user has gone elsewhere.
 */
#include "platform/win/modal.h"

#include "platform/win/dispatch.h"
#include "platform/win/keyboardstays.h"
#include "platform/win/loop.h"

namespace {

struct ModalRun {
    HWND window;
    int result = IDCANCEL;
    bool isEnded = false;
    bool isUserElsewhere = false; // when it went
    // Only windows that this run disabled itself, so that it enables none that somebody else had
    // disabled.
    std::vector<HWND> disabled;
};

std::vector<ModalRun*> theRuns;
std::vector<HWND> theWindows;
// One entry for each living ModalChoice, the innermost last; an entry is empty once a dialog has
// taken its windows.
std::vector<std::optional<std::vector<HWND>>> theChoices;

void EnableAgain(ModalRun& run)
{
    // The list is emptied first, so a second call does nothing.
    for (auto window : std::exchange(run.disabled, {}))
        ::EnableWindow(window, TRUE);
}

// In a window of the program that doesn't belong to the dialog.
bool IsUserBeside(HWND dialog)
{
    auto* active = CWnd::GetActiveWindow();
    auto* owner = active;
    // Climbs from the active window through its owners; meeting the dialog on the way means that
    // the user is still in it or in something opened from it.
    while (owner && owner->m_hWnd != dialog)
        owner = owner->GetOwner();
    return active && !owner;
}

void Leave(ModalRun& run)
{
    bool isShown = ::IsWindow(run.window) && ::IsWindowVisible(run.window);
    // May run twice, from EndModal and again from RunModal. By the second time the dialog is
    // hidden, so the first answer is kept.
    run.isUserElsewhere |= isShown && IsUserBeside(run.window);
    // Done before hiding, so that one of these windows can become active when the dialog goes.
    EnableAgain(run);
    if (isShown)
        ::ShowWindow(run.window, SW_HIDE);
}

HWND GetFrame(HWND window)
{
    auto* object = ::IsWindow(window) ? CWnd::FromHandle(window) : nullptr;
    return object ? object->GetTopLevelOwner()->GetSafeHwnd() : nullptr;
}

bool HasPinnedWindow()
{
    return std::ranges::any_of(GetTopLevels(), [](auto* top) {
        // Pinned windows that don't take activation aren't counted.
        return top->style & WS_VISIBLE && top->exStyle & WS_EX_TOPMOST && !(top->exStyle & WS_EX_NOACTIVATE);
    });
}

// The list of running dialogs and the disabled windows are put right however the loop ends.
class RunScope {
public:
    explicit RunScope(ModalRun& run)
        : m_run(run)
    {
        theRuns.push_back(&run);
        theWindows.push_back(run.window);
    }
    ~RunScope()
    {
        EnableAgain(m_run);
        std::erase(theRuns, &m_run);
        std::erase(theWindows, m_run.window);
    }

private:
    ModalRun& m_run;
};

}

bool ComesBesideUser(const CWnd& dialog)
{
    auto* owner = dialog.GetOwner();
    bool isWaiting = owner && std::ranges::count(theWindows, owner->m_hWnd) && WindowDispatcher::FindFrame(owner);
    return isWaiting && IsUserBeside(owner->m_hWnd);
}

int RunModal(CWnd& window, const std::vector<HWND>& windowsToDisable)
{
    HWND handle = window.GetSafeHwnd();
    if (!::IsWindow(handle))
        return IDCANCEL;
    // A drag or other capture under way is called off, as its window is about to be disabled.
    if (auto capture = ::GetCapture())
        ::SendMessage(capture, WM_CANCELMODE);
    HWND active = ::GetActiveWindow();
    ModalRun run { handle };
    // The dialogs of other frames wait too: what they decide could only happen once this one is done.
    auto others = windowsToDisable;
    others.insert(others.end(), theWindows.begin(), theWindows.end());
    // Stands before the first window is disabled, so its destructor enables them again on every
    // way out.
    RunScope scope(run);
    for (auto other : others) {
        // Windows already disabled are left out. If an outer dialog had disabled the frame, the
        // end of this one mustn't enable it.
        if (other == handle || !::IsWindow(other) || !::IsWindowEnabled(other))
            continue;
        run.disabled.push_back(other);
        ::EnableWindow(other, FALSE);
    }
    if (HasPinnedWindow()) // which could hide what has to be answered
        window.SetWindowPos(&CWnd::wndTopMost, 0, 0, 0, 0, SWP_NOMOVE | SWP_NOSIZE | SWP_NOACTIVATE);
    if (!::IsWindowVisible(handle))
        ::ShowWindow(handle, ComesBesideUser(window) ? SW_SHOWNOACTIVATE : SW_SHOW);

    int idleCount = 0;
    while (!run.isEnded && ::IsWindow(handle)) {
        if (!HasWaitingMessages()) {
            ::SendMessage(handle, WM_KICKIDLE, 0, idleCount++);
            // The idle handler may have ended the dialog, and PumpMessage would then wait for a
            // message that needn't come.
            if (run.isEnded || !::IsWindow(handle))
                break;
        }
        if (!PumpMessage())
            break;
    }

    Leave(run);
    // The window that was active before the question is active after it.
    bool mayReturn = !run.isUserElsewhere && active != handle && ::IsWindow(active);
    if (mayReturn && ::IsWindowVisible(active) && ::IsWindowEnabled(active))
        CWnd::FromHandle(active)->SetActiveWindow();
    return run.result;
}

void EndModal(HWND window, int result)
{
    auto found = std::find_if(theRuns.begin(), theRuns.end(), [window](auto* run) { return run->window == window; });
    // A second call for the same dialog is ignored, so the first result stands.
    if (found == theRuns.end() || (*found)->isEnded)
        return;
    auto& run = **found;
    run.isEnded = true;
    run.result = result;
    // What was opened from here goes first.
    std::vector<HWND> inner;
    std::transform(found + 1, theRuns.end(), std::back_inserter(inner), [](auto* later) { return later->window; });
    bool isWaiting = false;
    for (auto later : inner) {
        // Later dialogs of the same frame are cancelled. One of another frame goes on, and its
        // loop lies above this one on the stack, so this dialog stays in place until that loop has
        // returned.
        if (GetFrame(later) == GetFrame(window))
            EndModal(later, IDCANCEL);
        else
            isWaiting = true;
    }
    if (!isWaiting)
        Leave(run);
}

HWND FindDialogOver(HWND window)
{
    auto waits = [](auto* run, HWND window) { return std::ranges::count(run->disabled, window) > 0; };
    HWND dialog = nullptr;
    for (auto* run : theRuns) { // a later one may have disabled the dialog
        // Follows the chain: if dialog A disabled the frame and dialog B disabled A, asking for
        // the frame gives B.
        if (waits(run, dialog ? dialog : window))
            dialog = run->window;
    }
    return dialog;
}

bool IsDialogHeldUp()
{
    // True from the moment the innermost dialog is ended until its RunModal has returned.
    return !theRuns.empty() && theRuns.back()->isEnded;
}

const std::vector<HWND>& GetModalWindows()
{
    return theWindows;
}

ModalChoice::ModalChoice(std::vector<HWND> windowsToDisable)
{
    theChoices.emplace_back(std::move(windowsToDisable));
}

ModalChoice::~ModalChoice()
{
    theChoices.pop_back();
}

std::vector<HWND> TakeWindowsToDisable(const CWnd* owner)
{
    if (!theChoices.empty() && theChoices.back()) {
        auto choice = std::move(*theChoices.back());
        // A choice serves one dialog. The next one within the same ModalChoice falls back to its
        // owner's top-level window.
        theChoices.back().reset();
        return choice;
    }
    auto* top = owner ? owner->GetTopLevelParent() : nullptr;
    return top ? std::vector<HWND> { top->GetSafeHwnd() } : std::vector<HWND> {};
}

CWnd* GetDefaultDialogOwner()
{
    // The innermost visible dialog comes first, as the windows behind it are likely to be
    // disabled.
    for (auto window = theWindows.rbegin(); window != theWindows.rend(); ++window) {
        if (::IsWindow(*window) && ::IsWindowVisible(*window))
            return CWnd::FromHandle(*window);
    }
    if (auto* active = CWnd::GetActiveWindow())
        return active;
    return AfxGetMainWnd();
}
