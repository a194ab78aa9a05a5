#pragma once

#include <optional>
#include <string_view>

// The number that the whole text says, perhaps with thousands separators and blanks around it; none for any other text.
std::optional<double> ReadNumber(std::string_view text);
