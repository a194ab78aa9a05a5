#pragma once

#include "platform/win/wnd.h"

#include <functional>

// Shows a text with the buttons of MB_* and returns the pressed one (IDOK, IDCANCEL, IDYES ...). A null owner means the
// window that is active now.
int MessageBox(CWnd* owner, const char* text, const char* caption, UINT style = MB_OK);
int MessageBox(HWND owner, const char* text, const char* caption, UINT style = MB_OK);
inline int MessageBox(std::nullptr_t, const char* text, const char* caption, UINT style = MB_OK)
{
    return MessageBox(HWND {}, text, caption, style);
}
// One that nobody waits for. It is made hidden, disables nothing, and goes by itself once it is answered; the button is
// 0 when its owner has gone before.
CWnd* CreateMessageBox(
    CWnd* owner, const char* text, const char* caption, UINT style, std::function<void(int button)> onAnswer);
// With the program's title.
int AfxMessageBox(const char* text, UINT style = MB_OK, UINT helpId = 0);
int AfxMessageBox(UINT textId, UINT style = MB_OK, UINT helpId = 0);
