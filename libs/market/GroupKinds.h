#pragma once

namespace market {

// Kinds of symbol groups that hold futures or options, and change when contracts end.
constexpr int ContractGroups[] = { 1, 2, 5 };
constexpr int RankingGroups = 3;

}
