#pragma once

#include "platform/text/string.h"

// As searches compare texts: in capitals, and with 臺 for 台. Every place stays where it was.
CString ToSearched(CString text);

inline bool Finds(const CString& part, const CString& text)
{
    return ToSearched(text).Find(ToSearched(part)) >= 0;
}
