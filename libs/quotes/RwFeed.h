#pragma once

#include "libs/quotes/DataService.h"

#include <algorithm>
#include <string_view>

// What the functions of the quote service share.
namespace rw {

constexpr std::size_t IdWidth = 19; // of the entries of id lists, blank-filled

inline market::Feed& Feed()
{
    return DataService::Get().Market();
}

template <class Visitor> void ForEachId(std::string_view list, Visitor visit)
{
    while (!list.empty()) {
        auto end = std::min(list.find(','), list.size());
        if (end > 0)
            visit(list.substr(0, end));
        list.remove_prefix(std::min(end + 1, list.size()));
    }
}

}
