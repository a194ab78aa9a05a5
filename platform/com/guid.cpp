/*
 * Makes identifiers from random numbers and writes them as text in braces.
 */
#include "platform/com/guid.h"

#include <random>

GUID CreateGuid()
{
    std::random_device random;
    GUID guid;
    guid.Data1 = random();
    guid.Data2 = static_cast<WORD>(random());
    // The top digit becomes 4, the mark of a random GUID: 0xABCD gives 0x4BCD.
    guid.Data3 = static_cast<WORD>((random() & 0x0FFF) | 0x4000); // made at random
    for (auto& byte : guid.Data4)
        byte = static_cast<BYTE>(random());
    // Sets the top two bits to 10, the standard variant: 0xFF gives 0xBF.
    guid.Data4[0] = static_cast<BYTE>((guid.Data4[0] & 0x3F) | 0x80);
    return guid;
}

CString GuidToText(const GUID& guid)
{
    auto text = FormatText("{%08X-%04X-%04X-", guid.Data1, guid.Data2, guid.Data3);
    // The dash before the third byte splits the eight into two and six.
    for (std::size_t i = 0; i < guid.Data4.size(); ++i)
        text += FormatText(i == 2 ? "-%02X" : "%02X", guid.Data4[i]);
    return text + "}";
}
