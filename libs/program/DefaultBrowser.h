#pragma once

#include "platform/text/string.h"

class CDefaultBrowserUtil {
public:
    // In the desktop's browser: http and https addresses only, "www." ones included.
    static BOOL OpenDefaultBrowser(const char* address, int = 0);
};
