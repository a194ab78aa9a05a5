#pragma once

#include "platform/toolkit/popup/PopupBar.h"

// Which bars are open: the first one, then each from the one before. Their keys and mouse come first; all other
// messages flow on. One chain at a time in the process.
namespace menu_tracker {

// Closes what is not among its parents.
void Open(CXTPCommandBar* bar);
// With everything that was opened after it.
void Close(CXTPCommandBar* bar);
void CloseAll();
bool IsAnyOpen();

// The control was chosen. Closes everything; true when a running TrackPopupMenu passes its command on.
bool Choose(CXTPControl* control);
// What the key in hand types, 0 for none.
char32_t GetTypedCharacter();
bool IsRightButtonChoosing();

struct Result {
    UINT id = 0;
    CXTPControl* control = nullptr; // while it lives
};
// Opens the pop-up and serves messages until it has closed. Ends without a result when the target or the pop-up dies.
Result Run(CXTPPopupBar& popup, CPoint at, UINT flags, const CRect& exclude, HWND target);

// They are gone.
void Forget(CXTPCommandBar* bar);
void Forget(CXTPControl* control);

}
