#pragma once

#include <vector>

namespace market {
class Feed;
}

// Of the program-wide tables that CStockKey was asked for, those that the feed tells otherwise now.
std::vector<int> FindChangedInfoTables(const market::Feed& feed);
