#pragma once

#include "platform/win/wnd.h"

#include <vector>

// The one modal loop. It disables the windows and enables exactly those that it disabled, before the dialog's window is
// destroyed. Posted messages, notifications and timers keep flowing to all windows meanwhile. Ends by EndModal, or with
// IDCANCEL when the window or its owner dies. The window stays; the caller destroys it.
int RunModal(CWnd& window, const std::vector<HWND>& windowsToDisable);
// Hides the window and those opened from it; RunModal returns the result when the current message is done. While a
// later dialog of another frame runs, the window waits for it, disabled: nobody shall take it for done.
void EndModal(HWND window, int result);

// Whether a dialog that has ended waits for the loop from which this is called: what was agreed there happens after it.
bool IsDialogHeldUp();

// The windows that run now, the innermost last. Closing one from outside: send it WM_COMMAND with IDCANCEL.
const std::vector<HWND>& GetModalWindows();

// The dialog for which that window waits; null when it is disabled for another reason, or not at all.
HWND FindDialogOver(HWND window);

// While it lives, the next dialog, sheet or box that runs disables these windows in place of its owner.
class ModalChoice {
public:
    explicit ModalChoice(std::vector<HWND> windowsToDisable);
    ~ModalChoice();
    ModalChoice(const ModalChoice&) = delete;
    ModalChoice& operator=(const ModalChoice&) = delete;
};

// What a dialog with that owner disables: the choice of a ModalChoice, else the owner's top-level window.
std::vector<HWND> TakeWindowsToDisable(const CWnd* owner);
// The owner of a dialog without a given one: the innermost modal window, else the active window, else the main window.
CWnd* GetDefaultDialogOwner();
