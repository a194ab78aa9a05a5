#pragma once

#include "platform/text/string.h"

class CWnd;

// Shows an address of the web outside the program, and tells the user when the desktop has no browser.
void ShowInDesktopBrowser(CWnd* parent, const CString& address);
