/*
 * Tries the text as it stands first, and only if that fails tries the plain form that
 * ToPlainNumber makes of it.
 */
#include "libs/text/Number.h"

#include "platform/text/number.h"

#include <charconv>
#include <cmath>

namespace {

std::optional<double> ReadPlain(std::string_view text)
{
    double number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    // from_chars stops at the first character it can't use and accepts "nan" and "inf", hence all
    // three checks.
    bool isWhole = error == std::errc() && end == text.data() + text.size() && std::isfinite(number);
    return isWhole ? std::optional(number) : std::nullopt;
}

}

std::optional<double> ReadNumber(std::string_view text)
{
    auto number = ReadPlain(text);
    return number ? number : ReadPlain(ToPlainNumber(text));
}
