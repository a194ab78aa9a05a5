#pragma once

#include <string_view>
#include <vector>

// The fields that a change of a fixed page names: numbers in pairs of first field and count. None: the whole page.
class CParamParser {
public:
    struct Range {
        int first = 0;
        int count = 0;
        bool operator==(const Range&) const = default;
    };

    explicit CParamParser(std::string_view text);
    const std::vector<Range>& GetRanges() const { return m_ranges; }

private:
    std::vector<Range> m_ranges;
};
