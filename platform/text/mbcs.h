#pragma once

#include "platform/text/string.h"

#include <optional>

// Stored limits, fixed records and peers count in Big5: ASCII takes one unit, everything else two.
int MbLen(std::string_view text);
// The first units of a text; a character is never split.
CString MbLeft(std::string_view text, int units);
// Order of names as lists show them (Big5 bytes, ASCII letters without case).
int MbCompareNoCase(std::string_view a, std::string_view b);

// Code page 950 and GBK. What the target lacks becomes a numeric character reference ("&#128200;").
std::string ToBig5(std::string_view utf8);
CString FromBig5(std::string_view big5);
std::string ToGbk(std::string_view utf8);
CString FromGbk(std::string_view gbk);
// Null when a character is missing in code page 950.
std::optional<std::string> ToBig5Exact(std::string_view utf8);
bool IsValidUtf8(std::string_view text);

// Copies into a fixed field with its closing zero; cuts at a whole character.
void CopyFixed(char* destination, std::size_t size, std::string_view text);
template <std::size_t Size> void CopyFixed(char (&destination)[Size], std::string_view text)
{
    CopyFixed(destination, Size, text);
}

// The character that starts at `position`, which moves behind it; U+FFFD for broken bytes.
char32_t NextCharacter(std::string_view text, std::size_t& position);
void AppendCharacter(std::string& text, char32_t character);
