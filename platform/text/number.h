#pragma once

#include "platform/text/string.h"

#include <optional>

// A number as people type and paste it ("１２３．５", "1,234 "), in the program's own writing: digits, one point, a
// minus. Any other text stays as it is.
CString ToPlainNumber(std::string_view typed);
// Whether it is one in that writing.
bool IsPlainNumber(std::string_view text);
// The number that the whole text says, perhaps with thousands separators and blanks around it; none for any other text.
std::optional<double> ReadNumber(std::string_view text);
// Codes of symbols in the same writing ("２３３０　"). Names stay as they are, but for the blanks between them.
CString ToPlainCodes(std::string_view typed);
