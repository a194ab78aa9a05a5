#pragma once

#include "platform/text/string.h"

class CWnd;

// Shows an address of the web outside the program, and tells the user when the desktop has no browser.
void ShowInDesktopBrowser(CWnd* parent, const CString& address);
// The same for an address that lets its holder in: other users see what a program is started with, so the browser gets
// a page that only this user can read, and that leads it there.
void ShowTokenInDesktopBrowser(CWnd* parent, const CString& address);
