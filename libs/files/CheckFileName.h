#pragma once

#include "platform/text/string.h"

class CWnd;

class CCheckFileName {
public:
    // Tells the user, over the window, why a name can't be a file's. Flag 1: of something else that is named like one.
    static BOOL IsValidName(CWnd* window, const CString& name, int flag = 0);
    static bool IsFileName(std::string_view name);
};
