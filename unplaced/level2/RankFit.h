#pragma once

#include "platform/base/rect.h"
#include "platform/text/string.h"

#include <vector>

// A line of a ranking window.
struct RankLine {
    enum Kind { Title, Columns, Row };

    Kind kind = Title;
    int list = 0;
    int row = 0;

    bool operator==(const RankLine&) const = default;
};
using RankStack = std::vector<RankLine>; // from top to bottom

// How one or two lists stand in their area: beside each other where both have room, else one below the other.
struct RankFit {
    static RankFit Of(CSize area, CSize line, int firstLines, int secondLines);

    bool isStacked = false;
    bool hasVerticalBar = false, hasHorizontalBar = false;

    bool operator==(const RankFit&) const = default;
};

// A price of that many decimals as it is shown here; the others are cut off.
CString FormatScaledPrice(int price, int decimals, int shownDecimals);
