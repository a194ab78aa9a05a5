#pragma once

#include "platform/text/string.h"

#include <array>

// A name that no two things share.
struct GUID {
    DWORD Data1 = 0;
    WORD Data2 = 0;
    WORD Data3 = 0;
    std::array<BYTE, 8> Data4 {};

    auto operator<=>(const GUID&) const = default;
};
using IID = GUID;
using CLSID = GUID;
using REFIID = const GUID&;

GUID CreateGuid();
CString GuidToText(const GUID& guid); // "{01234567-89AB-CDEF-0123-456789ABCDEF}"
