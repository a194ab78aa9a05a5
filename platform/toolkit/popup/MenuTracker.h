#pragma once

#include "platform/toolkit/popup/PopupBar.h"

// Which bars are open: the menu bar or nothing, then each pop-up from the one before. Their keys and mouse come first; all
// other messages flow on. One at a time in the process.
namespace menu_tracker {

void Open(CXTPCommandBar* bar);
// With everything that was opened after it.
void Close(CXTPCommandBar* bar);
void CloseAll();
bool IsOpen(const CXTPCommandBar* bar);
bool IsAnyOpen();
CXTPCommandBar* GetTopmost();
// The control was chosen. Closes everything; true when a running TrackPopupMenu sends or returns its command itself.
bool Choose(CXTPControl* control);

struct Result {
    UINT id = 0;
    CXTPControl* control = nullptr;
};
// Opens the pop-up and serves messages until it has closed. Ends with 0 when the target or the pop-up dies.
Result Run(CXTPPopupBar& popup, CPoint at, UINT flags, const CRect& exclude, HWND target);

}
