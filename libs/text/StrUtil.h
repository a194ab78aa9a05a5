#pragma once

#include "platform/text/string.h"

class CStrUtil {
public:
    static CString LoadResourceString(UINT id);
    // Without trailing zeros after the point, and the point itself: "1,234.50" gives "1,234.5".
    static CString TrimNumberString(const CString& text);
    // At most that many Big5 bytes; a longer text ends in "...".
    static CString GetShortText(const CString& text, int bytes);
    // At the first separator: the whole text, and empty, when it is absent.
    static CString GetSubstringBefore(const CString& text, const char* separator);
    static CString GetSubstringAfter(const CString& text, const char* separator);
    // name=value pairs separated by "&", ";" or blanks, the value perhaps in quotes.
    static BOOL GetAttr(const CString& text, const char* name, CString& value);
};

class CNumberUtil {
public:
    // Thousands separators for the leading number; what follows it stays. Decimals -1 keeps those there.
    static CString ConvertNumber(const CString& text, int decimals = -1);
};

class CDataTypeConvert {
public:
    // The nearest whole number, half away from zero, within the range.
    static LONG DoubleToLong(double value);
};

class CUrlEncoder {
public:
    static CString Encode(const CString& text);
    static CString Decode(const CString& text); // what isn't encoded stays
};
