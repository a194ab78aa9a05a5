#pragma once

#include "libs/market/Feed.h"

#include <span>

namespace market {

// Listed companies of Taiwan belong to a part of their industry. Part n of industry i has the index "TSE%02d%c.TW" with
// the n-th letter.
std::span<const char* const> SubIndustriesOf(int industry); // their names
int SubIndustryOf(const Symbol& company);
bool IsSubIndustry(const Symbol&); // such an index
bool IsInSubIndustry(const Symbol& company, const Symbol& index);

}
