#pragma once

#include "platform/text/string.h"

// The query service of one web pane: known, with nothing to find.
inline int DoQuery(HWND, const char*, CString& result)
{
    result.Empty();
    return 1;
}
