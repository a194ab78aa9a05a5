#pragma once

#include "platform/base/types.h"

#include <span>
#include <vector>

struct SectorPanelColumn {
    int field;
    UINT title;
};

// Shown in the column of the usual share: what the turnover share differs from it.
constexpr int ShareDifferenceColumn = 177;
constexpr UINT StoredShareDifference = static_cast<UINT>(-1034); // as pages store it

// The columns of a panel beside the sector table. A page that isn't there has none.
using SectorPanelPage = std::span<const SectorPanelColumn>;
SectorPanelPage GetConstituentPage(int page); // 0 has no tab
SectorPanelPage GetFundFlowPage(int page);
bool ShowsShares(SectorPanelPage page);

// Shares the room among the columns, each at least as wide as it needs. Where they don't fit, the last ones go: their
// width is 0. The first two stay.
std::vector<int> FitPanelColumns(std::vector<int> needs, int room);
