/*
 * Carries a value together with a tag that tells its kind. The constructors set vt and the field
 * that belongs to it; the other field keeps its default.
 */
#pragma once

#include "platform/text/string.h"

// Texts and numbers as modules and pages hand them over.
using BSTR = const char*;
using CComBSTR = CString;
using VARTYPE = WORD;
constexpr VARTYPE VT_EMPTY = 0;
constexpr VARTYPE VT_I4 = 3;
constexpr VARTYPE VT_BSTR = 8;
constexpr VARTYPE VT_BOOL = 11;

struct VARIANT {
    VARTYPE vt = VT_EMPTY;
    LONG lVal = 0; // VT_BOOL: 0 or -1
    CString bstrVal;

    VARIANT() = default;
    VARIANT(int number)
        : vt(VT_I4)
        , lVal(number)
    {
    }
    VARIANT(bool on)
        : vt(VT_BOOL)
        , lVal(on ? -1 : 0)
    {
    }
    // Without this overload a literal would turn into bool, which C++ prefers to a conversion
    // through CString.
    VARIANT(const char* text)
        : vt(VT_BSTR)
        , bstrVal(text)
    {
    }
    VARIANT(const CString& text)
        : vt(VT_BSTR)
        , bstrVal(text)
    {
    }
    // Compares the tag too, so the number 0 and false differ although lVal is 0 in both.
    bool operator==(const VARIANT&) const = default;
};
using CComVariant = VARIANT;
