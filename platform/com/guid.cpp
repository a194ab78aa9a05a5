#include "platform/com/guid.h"

#include <charconv>
#include <random>

GUID CreateGuid()
{
    std::random_device random;
    GUID guid;
    guid.Data1 = random();
    guid.Data2 = static_cast<WORD>(random());
    guid.Data3 = static_cast<WORD>((random() & 0x0FFF) | 0x4000); // made at random
    for (auto& byte : guid.Data4)
        byte = static_cast<BYTE>(random());
    guid.Data4[0] = static_cast<BYTE>((guid.Data4[0] & 0x3F) | 0x80);
    return guid;
}

CString GuidToText(const GUID& guid)
{
    auto text = FormatText("{%08X-%04X-%04X-", guid.Data1, guid.Data2, guid.Data3);
    for (std::size_t i = 0; i < guid.Data4.size(); ++i)
        text += FormatText(i == 2 ? "-%02X" : "%02X", guid.Data4[i]);
    return text + "}";
}

std::optional<GUID> ParseGuid(std::string_view text)
{
    if (text.size() == 38 && text.front() == '{' && text.back() == '}')
        text = text.substr(1, 36);
    if (text.size() != 36 || text[8] != '-' || text[13] != '-' || text[18] != '-' || text[23] != '-')
        return {};

    bool isValid = true;
    auto take = [&](std::size_t at, auto& number) {
        auto* end = text.data() + at + sizeof number * 2;
        isValid &= std::from_chars(text.data() + at, end, number, 16).ptr == end;
    };
    GUID guid;
    take(0, guid.Data1);
    take(9, guid.Data2);
    take(14, guid.Data3);
    constexpr std::size_t places[] = { 19, 21, 24, 26, 28, 30, 32, 34 };
    for (std::size_t i = 0; i < guid.Data4.size(); ++i)
        take(places[i], guid.Data4[i]);
    return isValid ? std::optional(guid) : std::nullopt;
}
