/*
 * Reads pairs of first field and count until a number is missing, malformed or negative.
 */
#include "libs/qoStock/ParamParser.h"

#include <algorithm>
#include <charconv>
#include <optional>

namespace {

std::optional<int> TakeNumber(std::string_view& text)
{
    // With only separators left the search gives npos, which min cuts down to the text's length.
    text.remove_prefix(std::min(text.size(), text.find_first_not_of(",; ")));
    int number = 0;
    auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), number);
    if (error != std::errc() || number < 0)
        return {};
    text.remove_prefix(static_cast<std::size_t>(end - text.data()));
    return number;
}

}

CParamParser::CParamParser(std::string_view text)
{
    while (auto first = TakeNumber(text)) {
        auto count = TakeNumber(text);
        // A first without its count is dropped: "5,2;10" gives only { 5, 2 }.
        if (!count)
            return;
        m_ranges.push_back({ *first, *count });
    }
}
