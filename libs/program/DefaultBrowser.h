#pragma once

#include "platform/text/string.h"

class CWnd;

class CDefaultBrowserUtil {
public:
    // In the desktop's browser: http and https addresses only, "www." ones included.
    static BOOL OpenDefaultBrowser(const char* address, int = 0);
    // For a click: tells the user when the desktop has no browser.
    static void OpenOrTell(CWnd* parent, const char* address);
    static void TellNoBrowser(CWnd* parent);
};
