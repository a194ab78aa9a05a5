#include "libs/text/Number.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <string>

namespace {

std::optional<double> ReadPlain(std::string_view text)
{
    double number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    bool isWhole = error == std::errc() && end == text.data() + text.size() && std::isfinite(number);
    return isWhole ? std::optional(number) : std::nullopt;
}

}

std::optional<double> ReadNumber(std::string_view text)
{
    if (auto number = ReadPlain(text))
        return number;
    constexpr std::string_view Blanks = " \t\r\n";
    text.remove_prefix(std::min(text.size(), text.find_first_not_of(Blanks)));
    text = text.substr(0, text.find_last_not_of(Blanks) + 1);
    if (text.starts_with('+') && !text.starts_with("+-"))
        text.remove_prefix(1);
    std::string plain;
    auto point = std::min(text.size(), text.find('.'));
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] != ',')
            plain += text[i];
        else if (i == 0 || text[i - 1] < '0' || text[i - 1] > '9' || i > point || (point - i) % 4)
            return {}; // it separates no thousands
    }
    return ReadPlain(plain);
}
