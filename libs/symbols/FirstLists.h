#pragma once

#include "platform/text/string.h"

// What a new user's lists began with: one that is still the same says nothing about what he wants.
inline CString GetFirstListsFile(const CString& dataFolder)
{
    return dataFolder + "\\FirstSymbolList.xml";
}
