/*
 * Answers two questions from an account's own lists: which exchanges are switched on, and what
 * text an extra key holds.
 */
#include "libs/market/Directory.h"

#include <algorithm>
#include <strings.h>

namespace market {

std::string Account::ExchangeList() const
{
    std::string list;
    for (auto& exchange : exchanges)
        if (exchange.isOn)
            list += (list.empty() ? "" : ",") + exchange.id;
    return list;
}

std::string Account::ExtraValue(std::string_view key) const
{
    auto found = std::ranges::find_if(extraValues, [&](auto& value) {
        // Sizes are compared first, so a key never matches a longer one that begins with it.
        return value.first.size() == key.size() && strncasecmp(value.first.data(), key.data(), key.size()) == 0;
    });
    return found == extraValues.end() ? std::string() : found->second;
}

}
