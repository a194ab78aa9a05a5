#pragma once

#include "platform/dlg/dialog.h"

#include <functional>

// A box that comes by itself, for an answer, a timer or a server. It takes none of the user's keys, stops no window,
// lies over no dialog and no order form as long as there is room elsewhere, and stands until he clicks it. The button
// is 0 when the program ends before.
HWND ShowUnasked(CWnd* owner, const CString& text, UINT style = MB_OK, std::function<void(int button)> onAnswer = {},
    const CString& caption = {}); // empty: the program's title
// For whoever can't go on without the answer: serves messages until then. 0 when its frame or the program ends before,
// or when the user has answered a dialog that was open already: an order that he has confirmed leaves at once.
int AskUnasked(CWnd* owner, const CString& text, UINT style, const CString& caption = {});
bool EndUnaskedWaits(); // at the program's end; whether there were any

// Any other dialog in the same way, made if there is none yet. It is hidden when it was closed, and one that
// is still open stays where the user has put it.
void ShowUnasked(CDialog& dialog, CWnd* owner);

// For one that only its client may see.
void RevealUnasked(HWND box, bool isRevealed);
void RevealWaiting(); // when the program is seen again: what came while it hid

void UncoverOrderForms(); // when one has opened: what stands there unread moves off it
// When a frame was hidden for good: what stands there unread goes on to another one.
void MoveUnasked(const CWnd& frame);
