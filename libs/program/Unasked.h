#pragma once

#include "platform/dlg/dialog.h"

#include <functional>

// A box that comes by itself, for an answer, a timer or a server. It takes none of the user's keys, stops no window,
// lies over no dialog and no order form, and stands until he clicks it. When its frame is closed, a question goes with
// whoever asked it; what is only to be read moves to another frame. The button is 0 when it has gone unanswered.
void ShowUnasked(CWnd* owner, const CString& text, UINT style = MB_OK, std::function<void(int button)> onAnswer = {},
    const CString& caption = {}); // empty: the program's title
// For whoever can't go on without the answer: serves messages until then.
int AskUnasked(CWnd* owner, const CString& text, UINT style, const CString& caption = {});

// Any other dialog in the same way. It is hidden when it was closed.
void ShowUnasked(CDialog& dialog, CWnd* owner);
