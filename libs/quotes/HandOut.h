#pragma once

#include "libs/quotes/DataService.h"

#include <algorithm>
#include <string_view>
#include <vector>

// What the functions of the quote service share: arrays and texts that the caller frees with delete[].
namespace rw {

constexpr std::size_t IdWidth = 19; // of the entries of id lists, blank-filled

inline market::Feed& Feed()
{
    return DataService::Get().Market();
}

template <class Record> int HandOut(const std::vector<Record>& records, Record** out, int* count)
{
    *count = static_cast<int>(records.size());
    *out = records.empty() ? nullptr : new Record[records.size()];
    if (*out)
        std::ranges::copy(records, *out);
    return 1;
}

inline int HandOutText(std::string_view text, char** out, int* length)
{
    *length = static_cast<int>(text.size());
    *out = new char[text.size() + 1];
    std::ranges::copy(text, *out);
    (*out)[text.size()] = '\0';
    return 1;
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
